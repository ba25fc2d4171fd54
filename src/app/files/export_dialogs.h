#pragma once

#include "app/files/export_options_data.h"
#include "document/data.h"
#include "ui/controls/button.h"
#include "ui/controls/drop_list.h"
#include "ui/controls/static_text.h"
#include "ui/dialog.h"
#include "workspace/fx_fields.h"
#include "workspace/preview/object_preview.h"

/// What both export windows have.
class ExportOptionsDialog : public JOV_Dialog, protected FxFields {
 public:
  JOV_VektExportImageOptionsData data;
  // What there is to choose.
  bool bHasMarks = true;
  bool bHasSelection = true;

  virtual bool TakesMarks() const { return bHasMarks; }

 protected:
  void InitControls() override;
  void UpdateControls() override;
  bool OnCommand(long id) override;
  void OnEditEnd(long id) override { OnCommand(id); }

  JOV_ControlDropList m_Resolution{this, 'mDpi'};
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

  /// They go around the whole sheet, and in no tile.
  bool TakesMarks() const override { return bHasMarks && !(bOffersTiles && bTiles); }

 private:
  void InitControls() override;
  void UpdateControls() override;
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
  void InitControls() override;
  void UpdateControls() override;
  bool OnCommand(long id) override;
  JOV_VektExportOptions GetChosenOptions() const;
  void UpdatePreview();

  const JOV_VektObject& m_objects;
  const JOV_VektExportOptions& m_options;
  DocumentUnits m_units;

  JOV_VektControlObjectPreview m_Preview{this, 'uPrv'};
  JOV_ControlCheckBox m_AutoPreview{this, 'cPrv'};
  JOV_ControlStaticText m_Size{this, 'sSiz'};
  JOV_ControlButton m_Export{this, 'ok  '};
};
