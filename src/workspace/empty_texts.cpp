/*
 * Finds the texts of the current page that have nothing to show and deletes them in one undo step.
 * Each is first freed from any clipping that it frames, and one that runs along a path leaves the
 * path in its place.
 */
#include "workspace/empty_texts.h"

#include "document/objects/artwork.h"
#include "document/objects/clip_groups.h"
#include "document/operations/sources.h"
#include "document/pages/page.h"
#include "document/text/text_on_path.h"
#include "workspace/undo_scope.h"
#include "workspace/workspace.h"

namespace {

enum Texts : unsigned { kDeleteStep = 4032 };

bool IsBlank(const std::unique_ptr<JOV_VektObject>& child) {
  const JOV_VektObjectGlyph* glyph = AsGlyph(child.get());
  return glyph && (glyph->IsLineBreak() || glyph->GetCharacter().Std() == " ");
}

/// What a text frames, alone or in a group of its own, would go with it or be clipped by its line.
void ReleaseFramed(const JOV_VektObject& text) {
  const JOV_VektObject* frame = &text;
  while (!IsClipFrame(*frame)) {
    frame = frame->GetParent();
    if (!frame || !(IsLettering(*frame) || frame->GetChildren().size() == 1)) return;
  }
  ReleaseClip({frame->GetParent()});
}

}  // namespace

// A text group without children counts as empty too, since all_of is true for none.
bool IsEmptyText(const JOV_VektObject& object) {
  return object.IsTextGroup() && std::ranges::all_of(object.GetChildren(), IsBlank);
}

void DeleteEmptyTexts(Workspace& workspace) {
  JOV_VektPage* page = workspace.GetCurrentPage();
  if (!page) return;
  std::vector<JOV_VektObject*> empty;
  // Collected first, because deleting changes the tree that is being visited.
  page->GetRoot().VisitTree([&](JOV_VektObject& object) {
    if (IsEmptyText(object)) empty.push_back(&object);
  });
  if (empty.empty()) return;
  UndoScope step(workspace, kDeleteStep);
  for (JOV_VektObject* text : empty) {
    ReleaseFramed(*text);
    JOV_VektObject& parent = *text->GetParent();
    const auto* pair = parent.GetKind() == JOV_VektObject::kGroupPath
                           ? static_cast<const JOV_VektObjectGroupPath*>(&parent)
                           : nullptr;
    // The line is taken out of the pair and put where the pair was, which removes the pair
    // together with its text.
    if (JOV_VektObject* line = pair ? pair->GetPathChild() : nullptr)
      parent.GetParent()->ReplaceChild(&parent, line->RemoveFromParent());
    else
      page->DeleteObject(text);
  }
  step.Commit(UndoScope::kJoinPrevious);
}
