#pragma once

#include <optional>

#include "document/operations/operation.h"

class Workspace;

// Where commands, tools and dialogs end that compute a change:
//
//     void OnWeld(Workspace& workspace) {
//       RunOnSelection(workspace, kTextWeld, [](Sources sources, const Cancel& cancel) {
//         return Weld(sources, cancel);
//       });
//     }
//
// The text names the undo step. All answer whether the page has changed.

/// Makes a change one undo step of the current page, removes the groups that it empties and selects
/// what it has made; what was made of something selected, with the rest of the selection. A change
/// that names an object which has gone, or a move that can't be made, does nothing at all.
bool Apply(Workspace& workspace, unsigned textId, ObjectChange change);
/// The same with the note in the status bar, or tells the user the refusal.
bool Apply(Workspace& workspace, unsigned textId, OperationResult result);

/// What that does to the page, and a preview to copies of a few of its objects. Answers the ids of
/// what it has made, or nothing when it can't be done; a move may have been made then.
std::optional<std::vector<int64_t>> ApplyToPage(JOV_VektObjectRoot& root, ObjectChange change);

/// The selection as operations take it: back to front, and in place of a layer those of its objects
/// that are neither hidden nor locked. A text's line or a frame is meant itself when it is picked
/// alone; among others it stands for its whole.
std::vector<JOV_VektObject*> GetSelectedSources(const Workspace& workspace);

/// Runs an operation on a worker, over clones of the sources and behind the progress window, and
/// applies its result unless the user cancels. Without a main window it runs at once.
using Operation = std::function<OperationResult(Sources sources, const Cancel& cancel)>;
bool RunOperation(Workspace& workspace, unsigned textId, Sources sources,
                  const Operation& operation);
bool RunOnSelection(Workspace& workspace, unsigned textId, const Operation& operation);
