#pragma once

#include "ui/dialog.h"
#include "ui/drawn_control.h"

/// What the about box and the splash screen show: a picture with the version and two lines on it.
struct JOV_XAppAboutBoxInfo {
  long nVersionMajor = 0;
  long nVersionMinor = 0;
  long nTextLeft = 10;
  long nTextBottom = 60;  // from the picture's bottom to the baseline of the version
  JOV_String strTitle;    // empty for the form's own
  std::string strPictureFile;

  /// This program's.
  static JOV_XAppAboutBoxInfo GetOwn();
};

/// The picture itself; a click on it is its command.
class AboutPicture : public JOV_DrawnControl {
 public:
  AboutPicture(JOV_Dialog* dialog, long id, JOV_XAppAboutBoxInfo info)
      : JOV_DrawnControl(dialog, id), m_Info(std::move(info)) {}

  const JOV_XAppAboutBoxInfo& GetInfo() const { return m_Info; }
  /// In the bottom right corner.
  void SetText(const JOV_String& message) override;
  void Render(JOV_GfxContext2d& context) override;
  void OnMouseUp(const JOV_MouseEvent&) override { ReportCommand(); }

 private:
  JOV_XAppAboutBoxInfo m_Info;
  JOV_String m_sMessage;
};

/// Tells what the program is and which version runs: "JOVNS_VektAboutBoxBigWindowController".
class JOV_XAppAboutBox : public JOV_Dialog {
 public:
  explicit JOV_XAppAboutBox(JOV_XAppAboutBoxInfo info) : m_Picture{this, 'pict', std::move(info)} {}

 private:
  void InitControls() override;
  bool OnCommand(long id) override;

  AboutPicture m_Picture;
};

/// Is seen from when it is made until it goes.
class JOV_XAppSplashScreen : public JOV_Dialog {
 public:
  explicit JOV_XAppSplashScreen(JOV_XAppAboutBoxInfo info);

  /// It is on the screen when this returns.
  void SetMessage(const JOV_String& text);
  void SetMessageById(unsigned id) { SetMessage(JOV_String(id)); }

 private:
  AboutPicture m_Picture;
};
