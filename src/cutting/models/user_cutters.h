#pragma once

#include "cutting/models/cutter_list.h"
#include "foundation/event.h"

// The program's two lists of cutters, for the main thread. The user's is read and written with the
// preferences (see cutting/ui/cutters/), and documents see its current cutter as
// their CurrentCutter. Whoever changes that calls `workspace.Notify(Workspace::kCutter)`.
//
//     AddUserCutter(*GetCutterCatalogue().GetAt(company), model);
//     if (JOV_VektCutter* cutter = GetUserCutters().GetCurrent()) cutter->GetSettings()...

/// Builds the catalogue of an edition anew and empties the user's list: at the start, before the
/// preferences are read. Without it the catalogue has every machine.
void StartCutters(int edition);

/// Dialogs list those of its cutters that are offered.
const JOV_VektCutterList& GetCutterCatalogue();
/// Add to it with AddUserCutter only.
JOV_VektCutterList& GetUserCutters();
/// Until there are folders, no cutter reads or writes a file.
void SetCutterFolders(const CutterFolders& folders);
const CutterFolders& GetCutterFolders();
/// Reads the list, and the files of its cutters.
void LoadUserCutters(const JOV_Settings& store);

/// Lists a cutter of the catalogue with the settings that it had, and makes it current. Without a
/// model it keeps the one that it had.
void AddUserCutter(JOV_VektCutter& cutter, std::optional<int> model = {});

/// Writes the list, and the settings and presets of every cutter that was used in this run.
bool SaveUserCutters();
bool SaveUserCutters(JOV_Settings& store);
/// Raised when that fails, with the cutter whose files are still the old ones.
JOT_Event<const JOV_VektCutter&>& GetCutterSaveFailedEvent();

/// Adds the cutters that an installer has named in a file, saves them and deletes the file.
bool LoadInitFile(const JOV_Path& file);
