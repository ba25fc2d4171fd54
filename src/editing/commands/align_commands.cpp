// Aligning, distributing, flipping, and fitting to the cutting area.

#include "document/data.h"
#include "document/objects/seen.h"
#include "document/pages/selection.h"
#include "workspace/selection_summary.h"
#include "workspace/settings/app_settings.h"
#include "workspace/tables/command_table.h"
#include "workspace/undo_scope.h"
#include "workspace/workspace.h"

namespace {

using Selection = JOV_VektSelection;
using Settings = JOV_VektAppSettings;
using Rect = JOV_Rect<double>;
using enum Selection::Axis;
using enum Selection::Edge;

// The texts that name the undo steps. Aligning and distributing share kMove.
enum Texts : unsigned { kFlipAcross = 4004, kFlipDown = 4005, kFit = 4006, kMove = 4057 };
// These values are stored in the settings and compared with them, so they must keep their numbers.
enum DistributeMode { kOverMat = 0, kOverSelection = 1, kOverFirst = 2 };

// Makes a command that changes the page's own selection as one undo step. HasSelection is its
// condition, which is why the selection can be dereferenced without a test.
Command Transforming(long code, unsigned textId, std::function<void(Workspace&, Selection&)> work) {
  return {code,
          [=](Workspace& workspace) {
            UndoScope step(workspace, textId);
            work(workspace, *workspace.GetSelection());
            step.Commit();
          },
          HasSelection};
}

// Makes a command that moves things as wholes. The same lookup serves for running and for
// enabling, so the count that is tested is that of the things `work` gets. Without `isForMat`,
// GetThings always decides what one thing is.
Command Arranging(long code, size_t leastCount, std::function<void(Workspace&, Selection&)> work,
                  const bool Settings::*isForMat = nullptr) {
  const auto getThings = [=](Workspace& workspace) -> Selection::Objects {
    if (!HasSelection(workspace)) return {};
    const Selection& selection = *workspace.GetSelection();
    const bool isToMat = isForMat && workspace.GetSettings().*isForMat;
    return isToMat ? selection.GetObjects() : selection.GetThings();  // an import stays whole there
  };
  return {code,
          [=](Workspace& workspace) {
            // A selection of its own, so that sorting or dropping things in `work` leaves the
            // page's selection as it is.
            Selection things;
            for (JOV_VektObject* thing : getThings(workspace)) things.Add(thing, false, true);
            UndoScope step(workspace, kMove);
            work(workspace, things);
            step.Commit();
          },
          [=](Workspace& workspace) { return getThings(workspace).size() >= leastCount; }};
}

// The setting decides what counts as a thing, while their number decides the box: two or more go
// by the box around them, and a single one, which has nothing else to go by, by the cutting area.
// The box is taken once, before the first axis moves anything.
Command Aligning(long code, std::vector<Selection::Axis> axes, Selection::Edge edge) {
  const auto align = [=](Workspace& workspace, Selection& things) {
    const Rect box = things.GetCount() > 1 ? GetRoom(things.GetObjects())
                                           : workspace.GetCurrentData()->GetCutAreaOriented();
    for (const Selection::Axis axis : axes) things.Align(axis, edge, box);
  };
  return Arranging(code, 1, align, &Settings::m_bAlignToPage);
}

// Needs three things when it is enabled. The mode is read when the command runs, so a choice made
// in between counts.
Command Distributing(long code, Selection::Axis axis, Selection::Edge edge) {
  return Arranging(code, 3, [=](Workspace& workspace, Selection& things) {
    const int mode = workspace.GetSettings().m_nDistributeMode;
    const JOV_Point<double> mat = workspace.GetCurrentData()->GetMatSizeOriented();
    // Any mode other than kOverMat starts with the box around the things; kOverFirst replaces it
    // below.
    Rect room = mode == kOverMat ? Rect(0, 0, mat.x, mat.y) : GetRoom(things.GetObjects());
    if (mode == kOverFirst) {
      things.SortByTreeOrder();
      // Things without bounds have no place to measure from and must go before the first one is
      // taken as the room. That may leave fewer than three, or none, in which case GetAt(0) would
      // have nothing to return.
      things.Keep([](const JOV_VektObject& thing) { return thing.GetBounds() != Rect{}; });
      if (things.IsEmpty()) return;
      room = GetRoom(*things.GetAt(0));
    }
    things.Distribute(axis, edge, room, mode == kOverFirst);
  });
}

// T is deduced from the setting alone. That lets an enumerator like kOverMat be given for a
// setting of another type, to which it is converted. Commands for the same setting work like radio
// buttons, as each is checked while the setting has its value. There is no undo step, since no
// document changes.
template <class T>
Command Choosing(long code, T Settings::*setting, std::type_identity_t<T> value) {
  return {
      .code = code,
      .run =
          [=](Workspace& workspace) {
            workspace.GetSettings().*setting = value;
            // Comes after the assignment, so that whoever is told reads the new value.
            workspace.Notify(Workspace::kSettings);
          },
      .checked = [=](Workspace& workspace) { return workspace.GetSettings().*setting == value; }};
}

// Scales the selection into the cutting area, less a sixteenth of an inch on each side, and then
// moves it there. An area 10 inches wide leaves 9.875.
void FitToCutArea(Workspace& workspace, Selection& selection) {
  constexpr double kInset = 0.0625;
  const JOV_VektData& data = *workspace.GetCurrentData();
  const Rect area = data.GetCutAreaOriented();
  Rect box(area.left + kInset, area.top + kInset, area.right - kInset, area.bottom - kInset);
  const JOV_Point<double> material = data.GetMaterialSizeOriented();
  const JOV_Point<double> bare = data.GetMatSizeOriented() - material;
  // The mat may be larger than the material. With 12 inches of mat and 11 of material, a box of
  // 11.5 loses the bare inch and becomes 10.5. In height, the orientation decides at which end it
  // is taken off.
  if (box.Width() > material.x) box.right -= bare.x;
  if (box.Height() > material.y)
    data.GetOrientation() == JOV_VektData::kHorizontal ? box.top += bare.y : box.bottom -= bare.y;
  // The size that is set is that of what is seen.
  const auto getShare = [](double seen, double whole) { return whole > 0 ? seen / whole : 1; };
  const Rect before = GetRoom(selection.GetObjects());
  if (box.IsEmpty() ||
      !selection.SetSize(false, workspace.GetSettings().scale_stroke,
                         box.Width() * getShare(selection.GetSize().x, before.Width()),
                         box.Height() * getShare(selection.GetSize().y, before.Height())))
    return;
  // Measured again, since scaling may have shifted the corner as well. The difference brings the
  // upper left corner to that of the box.
  const Rect after = GetRoom(selection.GetObjects());
  selection.Move(box.left - after.left, box.top - after.top);
}

// Case matters in these codes: 'mODb' distributes by the lower edges, while 'mODB' chooses the
// mode kOverFirst.
const CommandRows kCommands{
    Aligning('mOlL', {kHorizontal}, kStart),
    Aligning('mOlH', {kHorizontal}, kCenter),
    Aligning('mOlR', {kHorizontal}, kEnd),
    Aligning('mOlT', {kVertical}, kStart),
    Aligning('mOlV', {kVertical}, kCenter),
    Aligning('mOlB', {kVertical}, kEnd),
    Aligning('mOlC', {kHorizontal, kVertical}, kCenter),
    // For the buttons of the side bar. The commands above align several things to each other.
    Choosing('mOlP', &Settings::m_bAlignToPage, true),
    Choosing('mOlS', &Settings::m_bAlignToPage, false),

    Distributing('mODl', kHorizontal, kStart),
    Distributing('mODh', kHorizontal, kCenter),
    Distributing('mODr', kHorizontal, kEnd),
    Distributing('mODx', kHorizontal, kSpace),
    Distributing('mODt', kVertical, kStart),
    Distributing('mODv', kVertical, kCenter),
    Distributing('mODb', kVertical, kEnd),
    Distributing('mODy', kVertical, kSpace),
    Choosing('mODp', &Settings::m_nDistributeMode, kOverMat),
    Choosing('mODs', &Settings::m_nDistributeMode, kOverSelection),
    Choosing('mODB', &Settings::m_nDistributeMode, kOverFirst),

    Transforming('mOth', kFlipAcross, [](Workspace&, Selection& all) { all.FlipHorizontal(); }),
    Transforming('mOtv', kFlipDown, [](Workspace&, Selection& all) { all.FlipVertical(); }),
    Transforming('mOtF', kFit, FitToCutArea),
};

}  // namespace
