#pragma once

#include "cutting/job/material_groups.h"
#include "cutting/ui/window/cut_pane.h"
#include "cutting/ui/window/group_list.h"
#include "ui/controls/button.h"
#include "ui/controls/drop_list.h"

/// Cutting by the materials that the objects carry, and giving them others.
class JOV_VektCutSettings2Pane_Layers : public CutPane, CutGroupList::Source {
 public:
  static constexpr char kForm[] = "JOVNS_VektCutSettingsPane_LayersViewController";
  using CutPane::CutPane;

  void UpdateControls() override;

 private:
  using Groups = JOV_VektCutByMaterialPreset::CUT_MATERIAL_PRESET_GROUPS;

  bool OnCommand(long id) override;
  long CountRows() const override { return std::ssize(m_vRows); }
  CutGroupList::Row GetRow(long row) const override;
  void ToggleRow(long row) override;
  void ExpandRow(long row) override;
  long MoveRow(long from, long to) override;

  Groups& GetGroups() const;
  /// Null while no row is chosen.
  const JOV_VektCutByMaterialPreset::CUT_MATERIAL_PRESET* GetChosen() const;
  std::vector<const JOV_VektCutMaterialPreset*> GetMaterials() const;
  /// Lists the rows anew, and answers that of a group.
  long ListRows(size_t group = 0);
  void GiveMaterial(JOV_VektCutMaterialPreset preset);

  std::vector<Groups::Row> m_vRows;
  JOV_ControlCheckBox m_Use{this, 'cLps'};
  JOV_ControlDropList m_Jobs{this, 'mLlv'};
  JOV_ControlDropList m_Order{this, 'mLlo'};
  JOV_ControlDropList m_Material{this, 'mLps'};
  JOV_ControlButton m_Edit{this, 'bLps'};
  CutGroupList m_List{this, 'uLlv', 'uLls', *this};
};
