#pragma once

#include "app/files/export_options_data.h"
#include "document/data.h"
#include "ui/color/color_button.h"
#include "ui/controls/button.h"
#include "ui/controls/drop_list.h"
#include "ui/controls/measure_edit_box.h"
#include "ui/controls/static_text.h"
#include "ui/dialog.h"
#include "workspace/preview/object_preview.h"

/// What both export windows have.
class ExportOptionsDialog : public JOV_Dialog {
 public:
  JOV_VektExportImageOptionsData data;
  // What there is to choose.
  bool bHasMarks = true;
  bool bHasSelection = true;

 protected:
  void InitControls() override;
  void UpdateControls() override;
  bool UpdateData() override;

  JOV_ControlDropList m_Resolution{this, 'mDpi'};

 private:
  JOV_ControlCheckBox m_Marks{this, 'cRgm'};
  JOV_ControlCheckBox m_Selection{this, 'cSel'};
};

/// The options of SVG, PDF and EPS files.
class JOV_VektExportImageOptionsDialog : public ExportOptionsDialog {
 public:
  static constexpr const char* kForm = "JOVNS_VektExportImageOptionsWindowController";
  bool bOffersCompatible = false;
  bool bOffersResolution = true;
  /// The page has several tiles, which may go into a file each.
  bool bOffersTiles = false;
  bool bTiles = false;

 private:
  void UpdateControls() override;
  bool UpdateData() override;
  bool OnCommand(long id) override;

  JOV_ControlCheckBox m_Compatible{this, 'cDsp'};
  JOV_ControlCheckBox m_Tiles{this, 'cTil'};
};

/// The options of pictures, with a preview.
class JOV_VektExportImageOptionsDialog4 : public ExportOptionsDialog {
 public:
  static constexpr const char* kForm = "JOVNS_VektExportImageOptions4WindowController";
  /// The objects and the options, with page and marks, stay while the window does.
  JOV_VektExportImageOptionsDialog4(const JOV_VektObject& objects,
                                    const JOV_VektExportOptions& options, DocumentUnits units)
      : m_objects(objects), m_options(options), m_units(units) {}

  bool bOffersTransparent = false;

 private:
  /// A field and the number that it edits.
  struct Field {
    JOV_ControlEditBox& control;
    double& value;
    double factor;  // from the value to what is shown
    int decimals;
    double least, most, step;  // as shown
    bool isEnabled;
  };

  void InitControls() override;
  void UpdateControls() override;
  bool UpdateData() override;
  bool OnCommand(long id) override;
  void OnEditEnd(long id) override;
  std::vector<Field> GetFields();
  JOV_VektExportOptions GetChosenOptions() const;
  void UpdatePreview();

  const JOV_VektObject& m_objects;
  const JOV_VektExportOptions& m_options;
  DocumentUnits m_units;

  JOV_ControlCheckBox m_Crop{this, 'cCrp'};
  JOV_ControlEditBoxMeasure m_BorderX{this, 'eBrx'};
  JOV_ControlEditBoxMeasure m_BorderY{this, 'eBry'};
  JOV_ControlDropList m_Background{this, 'mBgt'};
  JOV_ControlColorButton m_BackgroundColor{this, 'bBgc'};
  JOV_ControlCheckBox m_Shadow{this, 'cShd'};
  JOV_ControlCheckBox m_PerLayer{this, 'cLay'};
  JOV_ControlEditBoxMeasure m_ShadowX{this, 'eShx'};
  JOV_ControlEditBoxMeasure m_ShadowY{this, 'eShy'};
  JOV_ControlEditBox m_Opacity{this, 'eSha'};
  JOV_ControlEditBox m_Blur{this, 'eShb'};
  JOV_ControlColorButton m_ShadowColor{this, 'bShc'};
  JOV_VektControlObjectPreview m_Preview{this, 'uPrv'};
  JOV_ControlCheckBox m_AutoPreview{this, 'cPrv'};
  JOV_ControlStaticText m_Size{this, 'sSiz'};
  JOV_ControlButton m_Export{this, 'ok  '};
};
