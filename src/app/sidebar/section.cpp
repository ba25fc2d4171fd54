/*
 * Holds what the sidebar's sections share: reaching the selection, changing it as one undo step,
 * and showing values that may differ between objects. A control's command comes in through
 * OnCommand, which lets the section act in OnUse and then refreshes its controls. The free
 * functions show a missing value as mixed or blank, and TakeLookOfSelection carries the
 * selection's look over to the defaults for new objects.
 */
#include "app/sidebar/section.h"

#include "editing/text/ground.h"
#include "editing/text/text_defaults.h"
#include "editing/tools/drawing/new_shape.h"
#include "ui/controls/button.h"
#include "ui/controls/drop_list.h"
#include "ui/controls/edit_box.h"
#include "workspace/undo_scope.h"
#include "workspace/workspace_window.h"

JOV_VektPropertiesSectionUI4::JOV_VektPropertiesSectionUI4(Workspace& workspace, unsigned changes)
    : WorkspacePane(workspace, changes | Workspace::kPages | Workspace::kMat) {}

JOV_VektSelection* JOV_VektPropertiesSectionUI4::GetSelected() const {
  JOV_VektSelection* selection = GetWorkspace().GetSelection();
  return selection && !selection->IsEmpty() ? selection : nullptr;
}

// The order matters: ending the tool's action may alter the selection, so it is fetched
// afterwards, and the undo step is opened before the change and committed after it. With nothing
// selected, the callback isn't run.
void JOV_VektPropertiesSectionUI4::Change(
    unsigned textId, const std::function<void(JOV_VektSelection&)>& change) const {
  GetWorkspace().GetWindow().EndToolAction();
  JOV_VektSelection* selection = GetSelected();
  if (!selection) return;
  UndoScope step(GetWorkspace(), textId);
  change(*selection);
  step.Commit();
}

// The controls are refreshed even if nothing was done, so that a field whose input was refused or
// corrected shows the real value again.
bool JOV_VektPropertiesSectionUI4::OnCommand(long id) {
  if (GetWorkspace().GetCurrentData()) OnUse(id);
  UpdateControls();
  return true;
}

void ShowChoice(JOV_ControlDropList& list, long count, std::optional<long> choice) {
  const bool mixed = !choice || *choice < 0 || *choice >= count;
  // The dashes are an extra entry at index `count`. With 4 choices they make a fifth; a second
  // mixed value finds 5 entries and adds no more, and a real choice removes the fifth.
  if (mixed && list.GetCount() == count) list.AddString("---------");
  if (!mixed && list.GetCount() > count) list.DeleteLastString();
  list.SetCurSel(mixed ? count : *choice);
}

void ShowNumber(JOV_ControlEditBox& field, std::optional<double> value, int decimals) {
  field.SetDecimals(decimals);
  if (value)
    field.SetDouble(*value, decimals);
  else
    field.JOV_ControlEditBox::SetText({});  // a field for lengths would make a 0 of it
}

void ShowCheck(JOV_ControlCheckBox& box, std::optional<bool> value) {
  box.SetCheckState(value ? *value : int(JOV_ControlCheckBox::kMixed));
}

void TakeLookOfSelection(Workspace& workspace) {
  const JOV_VektSelection& selection = *workspace.GetSelection();
  GetTextDefaults(workspace).GetStyle();  // it follows a selected text only when it is asked
  const JOV_VektObjectGroupText* text = GetSelectedText(workspace);
  if (text && IsSetOffFromGround(workspace, *text)) return;
  JOV_VektAppearance& next = workspace.GetDefaultAppearance();
  // Copies, because `next` refers to the defaults themselves and is overwritten below.
  const JOV_Color fillBefore = next.fillColor, strokeBefore = next.strokeColor;
  if (!selection.CopyAppearanceToDefaults(next)) return;
  if (!(next.fillColor == fillBefore && next.strokeColor == strokeBefore))
    IsNewLookChosen(workspace) = false;
  // Dashes are cut as they are drawn, so they only last until something else is selected.
  const JOV_VektStrokeDash* dashes = selection.GetCommonDashSettings();
  JOV_VektStrokeDash& chosen = GetDefaultLineStyle(workspace);
  // The chosen dashes stay only if the selection has common dash settings equal to them.
  if (!dashes || !dashes->Equals(chosen)) chosen = {};
}
