/*
 * Lets the user edit the export options for plotters. The dialog holds a reference to the caller's
 * options and no copy, so they must outlive it, and each control finds its item in the form by a
 * four-character tag.
 */
#pragma once

#include "ui/controls/drop_list.h"
#include "ui/controls/edit_box.h"
#include "ui/dialog.h"

struct JOV_VektExportOptions;

/// The options of plotter files. They change only when the user goes on.
class JOV_VektExportPltOptionsDialog : public JOV_Dialog {
 public:
  static constexpr char kForm[] = "JOVNS_VektExportPltOptionsWindowController";
  explicit JOV_VektExportPltOptionsDialog(JOV_VektExportOptions& options) : m_options(options) {}

 private:
  void InitControls() override;
  void UpdateControls() override;
  bool UpdateData() override;

  JOV_VektExportOptions& m_options;
  JOV_ControlDropList m_Origin{this, 'mOri'};
  JOV_ControlEditBox m_Units{this, 'eUni'};
  JOV_ControlDropList m_Resolution{this, 'mRes'};
  JOV_ControlEditBox m_PenWidth{this, 'ePnw'};
  JOV_ControlEditBox m_PenVelocity{this, 'ePnv'};
};
