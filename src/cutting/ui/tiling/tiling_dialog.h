#pragma once

#include "document/tile_editing.h"
#include "ui/controls/button.h"
#include "ui/controls/drop_list.h"
#include "ui/controls/measure_edit_box.h"
#include "ui/controls/static_text.h"
#include "ui/dialog.h"
#include "workspace/preview/object_preview.h"

class JOV_VektPage;
class Workspace;

/// The design with its tiles, which the mouse shapes. A change reaches the dialog's OnCommand.
class JOV_VektControlTilePreview : public JOV_VektControlObjectPreview {
 public:
  enum Tool { kAcross, kAcrossOne, kDown, kDownOne, kRemove };

  JOV_VektControlTilePreview(JOV_Dialog* dialog, long id, JOV_VektTilingData& tiling)
      : JOV_VektControlObjectPreview(dialog, id), m_Tiling(tiling) {}

  Tool nTool = kAcross;
  /// With the tiles as they would be if the mouse were released now.
  JOT_Event<const JOV_VektTilingData&> m_EventDragged;

  void OnMouseDown(const JOV_MouseEvent& event) override;
  void OnMouseMove(const JOV_MouseEvent& event) override;
  void OnMouseUp(const JOV_MouseEvent& event) override;

 private:
  void DrawOverlay(JOV_GfxContext2d& context) override;
  JOV_Point<int64_t> ToPage(const JOV_MouseEvent& event) const;
  std::optional<JOV_VektTilingSeam> FindSeam(const JOV_MouseEvent& event) const;
  void Drop(JOV_VektTilingData& tiling, const JOV_MouseEvent& event) const;
  bool TakesWholeLines() const { return nTool != kAcrossOne && nTool != kDownOne; }

  JOV_VektTilingData& m_Tiling;
  std::optional<JOV_VektTilingSeam> m_Seam;
  std::optional<JOV_Point<double>> m_Pointer;  // while a line is dragged
  JOV_Point<double> m_Press;
  bool m_bMoved = false;
};

/// Divides the current page into tiles. It edits a copy, which OK and Export give to the page.
class JOV_VektTilingDialog : public JOV_Dialog {
 public:
  explicit JOV_VektTilingDialog(Workspace& workspace);
  static constexpr char kForm[] = "JOVNS_VektTilingWindowController";
  void Run(JOV_Dialog* owner);

 private:
  /// The controls of the columns, or of the rows.
  struct Side {
    JOV_ControlDropList type;
    JOV_ControlEditBox count;
    JOV_ControlEditBoxMeasure size;
    JOV_ControlCheckBox overlaps;
    JOV_ControlEditBoxMeasure overlap;
    const JOV_VektTilingData::Division& (JOV_VektTilingData::*get)() const;
    void (JOV_VektTilingData::*set)(const JOV_VektTilingData::Division&);
  };

  void InitControls() override;
  void UpdateControls() override;
  bool UpdateData() override;
  bool OnCommand(long id) override;
  void OnEditEnd(long id) override;
  bool MakePages();

  Workspace& m_Workspace;
  JOV_VektPage& m_Page;
  JOV_VektTilingData m_Tiling;
  JOV_VektControlTilePreview m_Preview{this, 'uPrv', m_Tiling};
  JOV_ControlStaticText m_Sizes{this, 'sSiz'};
  Side m_Sides[2] = {{{this, 'mCol'},
                      {this, 'eCol'},
                      {this, 'eCsz'},
                      {this, 'cCov'},
                      {this, 'eCov'},
                      &JOV_VektTilingData::GetColumns,
                      &JOV_VektTilingData::SetColumns},
                     {{this, 'mRow'},
                      {this, 'eRow'},
                      {this, 'eRsz'},
                      {this, 'cRov'},
                      {this, 'eRov'},
                      &JOV_VektTilingData::GetRows,
                      &JOV_VektTilingData::SetRows}};
  JOV_ControlButtonSticky m_Tools[5] = {
      {this, 'bWnh'}, {this, 'bWsh'}, {this, 'bWnv'}, {this, 'bWsv'}, {this, 'bWrm'}};
};
