// Grouping, clipping, hiding, locking and the stacking order.

#include "document/objects/clip_groups.h"
#include "document/pages/page.h"
#include "editing/operations/grouping.h"
#include "workspace/apply.h"
#include "workspace/selection_summary.h"
#include "workspace/tables/command_table.h"
#include "workspace/undo_scope.h"
#include "workspace/workspace.h"

namespace {

using Objects = std::vector<JOV_VektObject*>;
using Handler = std::function<void(Workspace&)>;
using Page = JOV_VektPage;

// kGroup labels more than grouping: clipping through Gathering and OnRelease hand it to their
// UndoScope as well.
enum Texts : unsigned {
  kGroup = 4002,
  kUngroup = 4003,
  kToFront = 4013,
  kForward = 4014,
  kBackward = 4015,
  kToBack = 4016,
};

// Turns a function that makes one object out of many into a command handler. The capture is by
// value because the handler outlives this call. When `gather` returns null the selection stays as
// it was, and the step is still committed.
Handler Gathering(std::function<JOV_VektObject*(Objects)> gather) {
  return [=](Workspace& workspace) {
    UndoScope step(workspace, kGroup);
    if (JOV_VektObject* group = gather(GetSelectedSources(workspace)))
      workspace.GetSelection()->Select({group});
    step.Commit();
  };
}

// The change gets just the page and finds the selection there itself, so that plain member
// functions such as &Page::BringSelectionToFront can be used in the table without a wrapper.
Handler Step(unsigned textId, std::function<void(Page&)> change) {
  return [=](Workspace& workspace) {
    UndoScope step(workspace, textId);
    change(*workspace.GetCurrentPage());
    step.Commit();
  };
}

/// Hiding and locking are saved, but not undone.
Handler Marking(std::function<void(Page&)> change) {
  // There is no UndoScope here, so the handler has to do by hand what follows from a change: tidy
  // the selection, then report both.
  return [=](Workspace& workspace) {
    change(*workspace.GetCurrentPage());
    // What has just been hidden or locked must leave the selection, or the next command would
    // still act on it.
    workspace.GetSelection()->Keep(
        [](const JOV_VektObject& object) { return object.IsVisible() && !object.IsLocked(); });
    workspace.MarkChanged(Workspace::kObjects | Workspace::kSelection);
  };
}

// The group is gone after this, so the selection moves to what UngroupObjects returns.
void OnUngroup(Workspace& workspace) {
  UndoScope step(workspace, kUngroup);
  workspace.GetSelection()->Select(UngroupObjects(GetSelectedSources(workspace)));
  step.Commit();
}

// Both kinds of clip are released here. The handler doesn't look at the kind; only the conditions
// in the table tell them apart.
void OnRelease(Workspace& workspace) {
  UndoScope step(workspace, kGroup);
  ReleaseClip(GetSelectedSources(workspace));
  step.Commit();
}

// With these two, Marking's filter drops the very objects that were changed.
void HideSelection(Page& page) { page.GetSelection().Set(&JOV_VektObject::SetVisible, false); }
void LockSelection(Page& page) { page.GetSelection().Set(&JOV_VektObject::SetLocked, true); }

// One group among the selected objects is enough; the others are handed to UngroupObjects along
// with it.
bool HasGroups(Workspace& workspace) {
  return std::ranges::any_of(GetSelectedSources(workspace),
                             [](const JOV_VektObject* object) { return CanUngroup(*object); });
}
// The clip type is a template argument so that each instance is a plain function that fits into a
// table row.
template <JOV_VektObject::ClipType kType>
bool HasClips(Workspace& workspace) {
  return std::ranges::any_of(GetSelectedSources(workspace), [](const JOV_VektObject* object) {
    return object->GetClipType() == kType;
  });
}
// A single selected object will do if the selection counts as multiple.
bool CanClip(Workspace& workspace) {
  return HasMultipleSelected(workspace) ||
         (HasSelection(workspace) && workspace.GetSelection()->IsMultiple());
}
// The document is checked first, as the page is dereferenced right after. No selection is asked
// for: showing or unlocking must work when nothing can be selected.
bool HasObjects(Workspace& workspace) {
  return HasDocument(workspace) && !workspace.GetCurrentPage()->IsEmpty();
}

// Each row holds a command code, its handler and the condition for it. The handlers dereference
// page and selection unchecked, so a condition has to imply that there is a document.
const CommandRows kCommands{
    {'mObg', Gathering(GroupObjects), HasMultipleSelected},
    {'mObu', OnUngroup, HasGroups},
    {'mCPm', Gathering(MakeClipPath), CanClip},
    {'mCMm', Gathering(MakeClipMask), CanClip},
    {'mCPr', OnRelease, HasClips<JOV_VektObject::kClipPath>},
    {'mCMr', OnRelease, HasClips<JOV_VektObject::kClipMask>},

    {'mObh', Marking(HideSelection), HasSelection},
    {'mObl', Marking(LockSelection), HasSelection},
    {'mObH', Marking([](Page& page) { page.ShowAll(false); }), HasObjects},
    {'mObs', Marking([](Page& page) { page.ShowAll(true); }), HasObjects},
    {'mObL', Marking([](Page& page) { page.LockAll(true); }), HasObjects},
    {'mObk', Marking([](Page& page) { page.LockAll(false); }), HasObjects},

    // The Layers menu has the same four.
    {'mOaF', Step(kToFront, &Page::BringSelectionToFront), HasSelection},
    {'mLy0', Step(kToFront, &Page::BringSelectionToFront), HasSelection},
    {'mOaf', Step(kForward, &Page::BringSelectionForward), HasSelection},
    {'mLy1', Step(kForward, &Page::BringSelectionForward), HasSelection},
    {'mOab', Step(kBackward, &Page::SendSelectionBackward), HasSelection},
    {'mLy2', Step(kBackward, &Page::SendSelectionBackward), HasSelection},
    {'mOaB', Step(kToBack, &Page::SendSelectionToBack), HasSelection},
    {'mLy3', Step(kToBack, &Page::SendSelectionToBack), HasSelection},
};

}  // namespace
