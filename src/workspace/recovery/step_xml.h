#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "project/context.h"
#include "workspace/undo/undo_action.h"

/// What an undo step keeps in its file.
struct StoredStep {
  /// Of one of the step's page edits.
  struct Edit {
    int64_t pageId = 0;
    std::vector<PageEdit::ObjectItem> objects;
    std::vector<PageEdit::TransformItem> transforms;
  };

  BeforeAfter<JOV_UndoAction_Vekt::Focus> focus;
  std::vector<Edit> edits;

  size_t CountItems() const;
};

// Any thread. Pictures go to the table instead of into the text:
//
//     <vekt_undo>
//     <select0 pg="1"><select id="7" /></select0>
//     <select1 pg="1"><select id="7" /></select1>
//     <item t="8" pg="1" i="7" n="0"><transform g="96" g2="192" /></item>
//     </vekt_undo>
//
// "t" tells what the item is, "i" its object, and "n" the edit to which it belongs.

std::string WriteItems(const StoredStep& step, PictureTable& pictures);
/// Nothing when any of it is damaged.
std::optional<StoredStep> ReadItems(std::string_view text, size_t editCount,
                                    PictureTable& pictures);
