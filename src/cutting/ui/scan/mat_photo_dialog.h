#pragma once

#include "ui/controls/button.h"
#include "ui/controls/image_well.h"
#include "ui/controls/static_text.h"
#include "ui/dialog.h"
#include "workspace/preview/object_preview.h"

class JOV_VektPage;

/// Lays a photo of the scanning mat under the design. The page changes only with OK.
class JOV_VektTovakPorvishDialog : public JOV_Dialog {
 public:
  static constexpr char kForm[] = "JOVNS_VektTovakPorvishWindowController";
  explicit JOV_VektTovakPorvishDialog(JOV_VektPage& page);
  ~JOV_VektTovakPorvishDialog() override;

  /// When it can't be read the user is told, and what was read before stays.
  void LoadPhoto(const JOV_String& name, const JOV_Image& photo);

 private:
  void UpdateControls() override;
  bool UpdateData() override;
  bool OnCommand(long id) override;

  JOV_VektPage& m_Page;
  std::unique_ptr<JOV_VektObject> m_pScan;

  JOV_VektControlObjectPreview m_controlPreview{this, 'uPrv'};
  JOV_ControlImage m_Photo{this, 'uImg'};
  JOV_ControlStaticText m_Name{this, 'sNam'};
  JOV_ControlButton m_Remove{this, 'bRem'};
};
