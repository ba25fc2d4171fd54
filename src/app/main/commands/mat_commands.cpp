/*
 * Supplies the commands that set the mat's size and orientation and the size of the material on
 * it. Presets, the saved list and the custom dialog all end in SetCustomMatSize, and the material
 * commands in SetMaterialSize, so a rule for either belongs there. Check marks are worked out from
 * the current document at each call, with no state kept here.
 */
#include <algorithm>

#include "app/frame/mat_dialogs.h"
#include "document/pages/page.h"
#include "ui/dialogs/message_box.h"
#include "workspace/settings/app_settings.h"
#include "workspace/tables/command_table.h"
#include "workspace/tables/list_table.h"
#include "workspace/undo_scope.h"
#include "workspace/workspace.h"

namespace {

enum Texts : unsigned {
  kTurnMatStep = 110006,
  kMaterialStep = 110007,
  kTurnObjects = 110008,
  kLeaveObjects = 110009
};

bool HasMat(Workspace& workspace, MatSize size) {
  // The document is tested first, so the size isn't asked of one that doesn't exist.
  return HasDocument(workspace) && workspace.GetCurrentData()->GetMatSizeRaw() == size;
}

// The size is copied into both functions, so the row sets and checks the same value. The index
// isn't tested and must lie within kMatPresets.
Command MatPreset(size_t index) {
  const MatSize size = kMatPresets[index].size;
  return {.code = kMatPresets[index].code,
          .run = [size](Workspace& workspace) { SetCustomMatSize(workspace, size); },
          .checked = [size](Workspace& workspace) { return HasMat(workspace, size); }};
}

void OnCustomMatSize(Workspace& workspace) {
  JOV_VektCustomMatSizeDialog dialog(workspace.GetCurrentData()->GetMatSizeRaw(),
                                     workspace.GetCurrentData()->GetUnits());
  const long answer =
      dialog.DoModal("JOVNS_VektCustomMatSizeWindowController", workspace.GetOwner());
  if (answer == 'ok  ') SetCustomMatSize(workspace, dialog.GetSize());
  // Runs after Cancel too, so a change to the list of sizes is kept even if the mat stays as it
  // was.
  workspace.GetSettings().SaveAll();  // with the list of sizes
  workspace.Notify(Workspace::kSettings);
}

// Checks the custom row only when neither a preset nor a saved size matches. With an empty saved
// list the second test is true, and the presets alone decide.
bool HasUnlistedMat(Workspace& workspace) {
  const auto isCurrent = [&workspace](const auto& entry) { return HasMat(workspace, entry.size); };
  return HasDocument(workspace) && std::ranges::none_of(kMatPresets, isCurrent) &&
         std::ranges::none_of(JOV_VektMatSizeList::Get().items, isCurrent);
}

// The entries keep the order of the saved list and leave none out, because ChooseMatSize uses the
// chosen index directly on that list.
std::vector<MenuListEntry> ListMatSizes(Workspace& workspace) {
  std::vector<MenuListEntry> entries;
  for (const JOV_VektMatSizeItem& item : JOV_VektMatSizeList::Get().items)
    entries.push_back({item.GetTitle(), HasMat(workspace, item.size), HasDocument(workspace)});
  return entries;
}

void ChooseMatSize(Workspace& workspace, int index) {
  const JOV_VektMatSizeItem& item = JOV_VektMatSizeList::Get().items[size_t(index)];
  workspace.GetSettings().last_mat_custom = item.name;
  SetCustomMatSize(workspace, item.size);
}

void SetOrientation(Workspace& workspace, JOV_VektData::Orientation orientation) {
  if (workspace.GetCurrentData()->GetOrientation() == orientation) return;
  // Stands if all pages are empty: there is nothing to turn, so no question is asked. Objects on a
  // page other than the current one are enough to bring it up.
  long answer = 'No!!';
  if (!std::ranges::all_of(workspace.GetCurrentData()->GetPages(), &JOV_VektPage::IsEmpty)) {
    JOV_MessageBoxOptions question(workspace.GetOwner(), JOV_MessageBoxOptions::kYesCancelNo);
    question.sAgree = JOV_String(kTurnObjects);
    question.sDecline = JOV_String(kLeaveObjects);
    answer = question.ShowById(1318, 1319);
  }
  // Any other answer cancels. This comes before the undo scope, so cancelling opens no step.
  if (answer != 'ok  ' && answer != 'No!!') return;
  UndoScope step(workspace, kTurnMatStep);
  // The second argument tells whether the objects turn with the mat; only 'ok  ' asks for that.
  workspace.GetCurrentData()->SetOrientation(orientation, answer == 'ok  ');
  step.Commit();
  RememberMat(workspace);
}

Command Orientation(long code, JOV_VektData::Orientation orientation) {
  return {.code = code,
          .run = [orientation](Workspace& workspace) { SetOrientation(workspace, orientation); },
          .checked =
              [orientation](Workspace& workspace) {
                return HasDocument(workspace) &&
                       workspace.GetCurrentData()->GetOrientation() == orientation;
              }};
}

void SetMaterialSize(Workspace& workspace, MatSize size) {
  const MatSize mat = workspace.GetCurrentData()->GetMatSizeRaw();
  UndoScope step(workspace, kMaterialStep);
  // Each side is limited on its own, so the proportions may change: on a mat of 12000 x 12000 a
  // material of 24000 x 12000 is set as 12000 x 12000. Since the check mark compares the exact
  // size, a preset cut down like this doesn't mark its own row.
  workspace.GetCurrentData()->SetMaterialSizeRaw(std::min(size.x, mat.x), std::min(size.y, mat.y));
  step.Commit();
}

Command Material(long code, MatSize size) {
  return {.code = code,
          .run = [size](Workspace& workspace) { SetMaterialSize(workspace, size); },
          .checked =
              [size](Workspace& workspace) {
                return HasDocument(workspace) &&
                       workspace.GetCurrentData()->GetMaterialSizeRaw() == size;
              }};
}

void OnCustomMaterialSize(Workspace& workspace) {
  JOV_VektCustomMaterialSizeDialog dialog;
  // The dialog starts from the present size, and its result passes through the same limit as the
  // presets.
  dialog.size = workspace.GetCurrentData()->GetMaterialSizeRaw();
  if (dialog.DoModal("JOVNS_VektCustomMaterialSizeWindowController", workspace.GetOwner()) ==
      'ok  ')
    SetMaterialSize(workspace, dialog.size);
}

// MatPreset runs while this object is being constructed, so kMatPresets must hold its values by
// then.
const CommandRows kCommands{
    MatPreset(0),
    MatPreset(1),
    MatPreset(2),
    MatPreset(3),
    MatPreset(4),
    MatPreset(5),
    MatPreset(6),
    {.code = 'mSz5', .run = OnCustomMatSize, .checked = HasUnlistedMat},
    Orientation('mMoH', JOV_VektData::kHorizontal),
    Orientation('mMoV', JOV_VektData::kVertical),
    Material('mPz1', {12000, 12000}),
    Material('mPz2', {11000, 8500}),
    Material('mPz3', {8000, 8000}),
    Material('mPz4', {6000, 6000}),
    Material('mPz5', {11690, 8270}),
    Material('mPz6', {24000, 12000}),
    {.code = 'mPz7', .run = OnCustomMaterialSize},
};
const MenuListRow kMatSizes({.tag = 'lMat', .entries = ListMatSizes, .choose = ChooseMatSize});

}  // namespace
