/*
 * Shows the document's material groups as a list of rows and turns what the user does there into
 * changes of the groups and the settings. m_vRows is a flat picture of the groups, in which a row
 * names a group and perhaps one of its objects; the list asks for its rows through it. Whatever
 * adds, removes or reorders groups or rows must therefore call ListRows before a row number is
 * used again. Commands write the settings or give a material, and then all end in Changed().
 */
#include "cutting/ui/window/layers_pane.h"

#include "cutting/ui/form_rows.h"
#include "cutting/ui/run/cut_session.h"
#include "cutting/ui/tools/edit_preset_dialog.h"
#include "cutting/ui/window/job_dialog.h"
#include "document/drawing/thumbnails.h"
#include "document/objects/shown_name.h"
#include "foundation/localized_text.h"
#include "workspace/settings/app_settings.h"
#include "workspace/undo_scope.h"
#include "workspace/workspace.h"

namespace {

enum Texts : unsigned {
  kOneJob = 1450,
  kJobForEach = 1451,
  kAsTheyLie = 1452,
  kByMaterial = 1453,
  kChangeMaterial = 111015,
  kOneObject = 111023,
  kObjects = 111024,
};

using Pane = JOV_VektCutSettings2Pane_Layers;
using Group = JOV_VektCutByMaterialPreset::CUT_MATERIAL_PRESET;
using Material = JOV_VektCutMaterialPreset;

/// Those that will be sent: values set by hand have nothing else to tell them apart.
std::string DescribeValues(const JOV_VektCutter& cutter, const Group& group) {
  const JOV_VektCutterSettings& settings = cutter.GetSettings();
  // A copy of the holder's tool, over which the group's preset is laid. What the preset leaves
  // alone is shown as the holder has it.
  auto tool = group.m_nKind == kDrawTool ? settings.GetDrawTool(group.nTool)
                                         : settings.GetCutTool(group.nTool);
  settings.ApplyObjectPreset(tool, group);
  std::string text;
  if (settings.SendsSpeed())
    text += " · " + cutter.FormatSpeed(cutter.SpeedToSlider(tool.m_nSpeed)).Std();
  if (settings.SendsForce())
    text += " · " + cutter.FormatForce(cutter.ForceToSlider(tool.m_nPressure)).Std();
  const auto add = [&text](const char* words, const std::string& value) {
    text += " · " + TranslateFormWords(words) + " " + value;
  };
  const std::string depth = std::to_string(tool.m_nStartDepth);
  // The end depth matters only when the cut is repeated, so a start of 2 and an end of 5 read
  // "2–5" with several passes and "2" with one.
  const bool bRepeats = settings.Has(CAP_PASSES) && tool.m_nPasses > 1;
  if (settings.Has2(CAP2_DEPTH))
    add("Depth:", bRepeats ? depth + "–" + std::to_string(tool.m_nEndDepth) : depth);
  // The stored depth counts from 0 and is shown from 1, so a stored 3 reads 4.
  if (settings.Has2(CAP2_BLADE_DEPTH_LIST) && tool.m_bAutoBlade)
    add("Blade depth:", std::to_string(tool.m_nBladeDepth + 1));
  if (bRepeats) add("Passes:", std::to_string(tool.m_nPasses));
  return text;
}

}  // namespace

Pane::Groups& Pane::GetGroups() const { return m_Session.jobs.GetMaterialPresetGroups(); }

const Group* Pane::GetChosen() const {
  // The selection can be -1, or lie past the end after the rows have become fewer; both give null.
  // The row of an object answers with its group.
  const long row = m_List.GetSelectedItem();
  return row >= 0 && row < CountRows() ? &GetGroups().GetGroups()[m_vRows[row].nGroup] : nullptr;
}

std::vector<const Material*> Pane::GetMaterials() const {
  // GetChosen() must not be null here. The order matters as well: UpdateControls fills m_Material
  // from this list, and OnCommand takes the selected index back into it.
  auto materials = m_Session.GetSettings().GetMaterialPresets(GetChosen()->nTool).GetShown();
  std::erase_if(materials,
                [&](const Material* preset) { return preset->m_nKind != GetChosen()->m_nKind; });
  return materials;
}

long Pane::ListRows(size_t group) {
  m_vRows = GetGroups().Flatten(true);
  // Finds the first row of the group. If there is none, the answer is the number of rows, which is
  // no valid row.
  return std::ranges::find(m_vRows, group, &Groups::Row::nGroup) - m_vRows.begin();
}

void Pane::UpdateControls() {
  const JOV_VektAppSettings& choices = m_Session.workspace.GetSettings();
  const bool bMerges = m_Session.GetSettings().JoinsMaterials();
  // A setting of 0 means one job, but that is the second line of the list, so the two run opposite
  // ways. Where the cutter can't join materials the list has one line and the first is selected,
  // while the stored setting stays as it is.
  const bool bOneJob = bMerges && choices.cutmpreset_j == 0;
  m_Use.SetCheck(choices.cutmpreset);
  bMerges ? FillList(m_Jobs, {kJobForEach, kOneJob}) : FillList(m_Jobs, {kJobForEach});
  m_Jobs.SetCurSel(bOneJob);
  m_Jobs.Enable(choices.cutmpreset);
  FillList(m_Order, {kAsTheyLie, kByMaterial});
  m_Order.SetCurSel(choices.cutmpreset_jo == 1);
  ShowRow(*this, 'mLlo', choices.cutmpreset && bOneJob);
  // The list reads its rows through m_vRows, so these are renewed before it is told of the change.
  ListRows();
  m_List.ItemsChanged();
  m_List.Enable(choices.cutmpreset);

  const Group* chosen = choices.cutmpreset ? GetChosen() : nullptr;
  m_Material.ResetContent();
  m_Material.Enable(chosen != nullptr);
  m_Edit.Enable(chosen != nullptr);
  if (!chosen) return;
  // Stays -1 if no preset has the group's name and kind, as with a material that this cutter
  // lacks.
  long current = -1;
  for (const Material* preset : GetMaterials())
    if (const long count = m_Material.AddString(TranslateName(preset->m_sName));
        preset->IsSameNameAndKind(*chosen))
      current = count - 1;
  m_Material.SetCurSel(current);
}

// Takes the preset by value, so that it doesn't hang on a list of presets or on the dialog it came
// from.
void Pane::GiveMaterial(Material preset) {
  UndoScope step(m_Session.workspace, kChangeMaterial);
  const size_t group = m_Session.jobs.ApplyPreset(m_vRows[m_List.GetSelectedItem()], &preset);
  step.Commit();
  // The old rows may no longer fit the groups, since the objects can now be in another one.
  // ApplyPreset answers which, and the rows are listed again before that one is selected.
  m_List.SelectItem(ListRows(group));
}

// An id with no line of its own, as when a row was ticked or moved, still goes on to Changed().
bool Pane::OnCommand(long id) {
  JOV_VektAppSettings& choices = m_Session.workspace.GetSettings();
  if (id == 'cLps') choices.cutmpreset = m_Use.GetCheck();
  // The first line, a job for each material, is stored as 1 and the second as 0, the reverse of
  // what UpdateControls reads.
  if (id == 'mLlv') choices.cutmpreset_j = m_Jobs.GetCurSel() == 0;
  if (id == 'mLlo') choices.cutmpreset_jo = int(m_Order.GetCurSel());
  if (id == 'mLps') GiveMaterial(*GetMaterials()[m_Material.GetCurSel()]);
  if (id == 'bLps') {
    const Group& group = *GetChosen();
    JOV_VektEditMaterialPresetDialog dialog(m_Session.workspace, m_Session.cutter, group.nTool,
                                            group.m_nKind, group);
    if (dialog.Run(this) == 'ok  ') GiveMaterial(dialog.GetPreset());
  }
  return Changed();
}

CutGroupList::Row Pane::GetRow(long index) const {
  const Groups::Row row = m_vRows[index];
  const Group& group = GetGroups().GetGroups()[row.nGroup];
  // The painter runs after GetRow has returned, so it holds its own copy of the row.
  const auto picture = [this, row](JOV_GfxContext2d& context, const JOV_Rect<double>& cell) {
    DrawObjectsInRect(GetGroups().CollectObjects(row), context, cell);
  };
  // An object's row leaves bExpanded empty, as it has nothing below it to unfold.
  if (row.nEntry) {
    const Group::Entry& entry = group.vEntries[*row.nEntry];
    return {.bChecked = entry.bEnabled,
            .sText = GetShownName(*m_Session.jobs.GetSource(entry.pObject)),
            .picture = picture,
            .bChild = true};
  }
  const int count = int(group.vEntries.size());
  // While the pane's switch is off the groups' values aren't used, so the row gives just the count
  // of objects.
  const bool bOwnValues = m_Session.workspace.GetSettings().cutmpreset;
  return {.bChecked = group.bEnabled,
          .sText = GetMaterialTitle(group, m_Session.GetSettings()),
          .sDetail = FormatString(count == 1 ? kOneObject : kObjects, count).Std() +
                     (bOwnValues ? DescribeValues(m_Session.cutter, group) : ""),
          .picture = picture,
          .bExpanded = group.bExpanded};
}

void Pane::ToggleRow(long index) {
  const Groups::Row row = m_vRows[index];
  Group& group = GetGroups().GetGroups()[row.nGroup];
  // Ticking a group is left to SetEnabled, while an object is switched alone and its group then
  // follows: it stays ticked as long as one object is. Of two objects with one ticked, unticking
  // that one unticks the group.
  if (!row.nEntry) return group.SetEnabled(!group.bEnabled);
  group.vEntries[*row.nEntry].bEnabled ^= true;
  group.bEnabled = std::ranges::any_of(group.vEntries, &Group::Entry::bEnabled);
}

void Pane::ExpandRow(long row) {
  GetGroups().GetGroups()[m_vRows[row].nGroup].bExpanded ^= true;
  // The objects' rows come or go below this one, so the row numbers behind it change.
  ListRows();
}

// An object goes with its group, and a group lands between two others.
long Pane::MoveRow(long from, long to) {
  const long group = long(m_vRows[from].nGroup);
  long before = std::ssize(GetGroups().GetGroups());
  // Dropping on an object means before its group when moving up and behind it when moving down.
  // With rows A, B, b1, b2, C, moving row 0 to row 3 gives group 1 + 1 = 2, before C. A is then
  // group 1 and its row is 3, which is the answer. A row past the end means behind the last group.
  if (to < CountRows()) before = long(m_vRows[to].nGroup) + (m_vRows[to].nEntry && to > from);
  return GetGroups().MoveGroup(group, before) ? ListRows(GetPlaceAfterMove(group, before)) : from;
}
