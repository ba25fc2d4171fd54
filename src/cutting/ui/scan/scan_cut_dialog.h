#pragma once

#include "cutting/ui/scan/scan_preview.h"
#include "ui/controls/button.h"
#include "ui/controls/drop_list.h"
#include "ui/controls/image_well.h"
#include "ui/controls/measure_edit_box.h"
#include "ui/controls/static_text.h"
#include "ui/controls/web_browser.h"
#include "ui/dialog.h"

class Workspace;

/// Puts the photo of a sheet on the page in its true size, and tells the page where the sheet's
/// marks are: the user shows first its corners and then, on the straightened picture, the marks.
class JOV_VektScanCutDialog : public JOV_Dialog {
 public:
  static constexpr char kForm[] = "JOVNS_VektScanCutWindowController";
  explicit JOV_VektScanCutDialog(Workspace& workspace) : m_Workspace(workspace) {}

  /// Starts over with it.
  void SetPhoto(const JOV_String& name, JOV_Image photo);
  JOV_VektControlScanCutPreview& GetPreview() { return m_controlPreview; }

 private:
  enum Step { kCorners, kMarks };

  void InitControls() override;
  void UpdateControls() override;
  bool UpdateData() override;
  bool OnCommand(long id) override;
  void OnEditEnd(long id) override;
  void ShowStep(Step step);
  void ShowSize();
  bool RectifyPhoto();
  void AddToPage(const PhotoCorners& marks);

  Workspace& m_Workspace;
  Step m_nStep = kCorners;
  JOV_Image m_Photo;
  JOV_Image m_Rectified;
  PhotoCorners m_ptCorners;
  JOV_Point<double> m_Size;  // inches

  JOV_ControlScrollView m_controlPreviewScrollView{this, 'uSts'};
  JOV_VektControlScanCutPreview m_controlPreview{this, 'uStv'};
  JOV_VektControlScanCutZoomPreview m_controlZoomPreview{this, 'uZom', m_controlPreview};
  JOV_WebBrowserControl m_controlHelp{this, 'uHlp'};
  JOV_ControlStaticText m_staticName{this, 'sNam'};
  JOV_ControlDropList m_comboActualSize{this, 'mSiz'};
  JOV_ControlEditBoxMeasure m_editMatWidth{this, 'eMtw'};
  JOV_ControlEditBoxMeasure m_editMatHeight{this, 'eMth'};
  JOV_ControlCheckBox m_checkCustomMarks{this, 'cMrk'};
  JOV_ControlStaticText m_OwnMarks{this, 'sOwn'};
  JOV_ControlGroupBox m_Legend{this, 'xMrk'};
  JOV_ControlImage m_Wells[4]{{this, 'bMtl'}, {this, 'bMtr'}, {this, 'bMbr'}, {this, 'bMbl'}};
  JOV_ControlButton m_buttonPrevious{this, 'bPrv'};
  JOV_ControlButton m_buttonOk{this, 'ok  '};
};
