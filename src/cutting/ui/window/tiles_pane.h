#pragma once

#include "cutting/ui/window/cut_pane.h"
#include "cutting/ui/window/group_list.h"
#include "ui/controls/button.h"
#include "workspace/preview/object_preview.h"

/// The design with its tiles; a click reports where it was, in inches.
class JOV_VektControlCutTilePreview : public JOV_VektControlObjectPreview {
 public:
  using JOV_VektControlObjectPreview::JOV_VektControlObjectPreview;
  JOT_Event<JOV_Point<double>> m_EventClicked;
  void OnMouseDown(const JOV_MouseEvent& event) override;
};

/// Whether the page is cut in tiles, in which of them and in which order.
class JOV_VektCutSettings2Pane_Tiles : public CutPane, CutGroupList::Source {
 public:
  static constexpr char kForm[] = "JOVNS_VektCutSettingsPane_TilesViewController";
  using CutPane::CutPane;

  void UpdateControls() override;
  /// What is cut for the tile that is chosen in the list.
  std::optional<JOV_Rect<int64_t>> GetChosenTile() const;

 private:
  void InitControls() override;
  bool OnCommand(long id) override;
  long CountRows() const override;
  CutGroupList::Row GetRow(long row) const override;
  void ToggleRow(long row) override;
  long MoveRow(long from, long to) override;

  const JOV_VektTilingData& GetTiling() const;
  JOV_VektTilingData& EditTiling();

  std::vector<JOV_VektObject*> m_vObjects;  // the page's; none until tiles are shown
  JOV_ControlCheckBox m_Use{this, 'cTil'};
  JOV_ControlCheckBox m_All{this, 'cCha'};
  JOV_VektControlCutTilePreview m_Preview{this, 'uTlp'};
  CutGroupList m_List{this, 'uTlv', 'uTls', *this, 60};
};
