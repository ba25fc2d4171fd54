/*
 * Draws the picture that the about box and the splash screen share, and runs both windows. The
 * texts are laid out upwards from the baseline of the version. The about box is modal and ends at
 * its first command, while the splash screen shows itself from its constructor and handles pending
 * events at each new message, so it doesn't need a running event loop to be painted.
 */
#include "app/main/about_box.h"

#include <QCoreApplication>

#include "app/main/edition.h"
#include "imaging/icon.h"
#include "ui/native/dialog_impl.h"

namespace {

enum Texts : unsigned {
  kProgramName = 1373,
  kSecondLine = 10054,
  kFirstLine = 10055,
  kAbout = 11149
};

constexpr double kLineHeight = 18;

}  // namespace

JOV_XAppAboutBoxInfo JOV_XAppAboutBoxInfo::GetOwn() {
  return {kVersionMajor, kVersionMinor, 32, 28, JOV_String(kAbout), "about_marlune"};
}

void AboutPicture::SetText(const JOV_String& message) {
  m_sMessage = message;
  Redraw();
}

void AboutPicture::Render(JOV_GfxContext2d& context) {
  JOV_Icon picture(context.GetWidth(), context.GetHeight());
  if (picture.LoadFile(m_Info.strPictureFile)) context.DrawIcon(picture, context.GetRect());

  const double left = double(m_Info.nTextLeft);
  // In a picture 300 high with nTextBottom 28 the version stands at 272, the second line at 254,
  // the first at 236 and the program's name at 212.
  const double baseline = double(context.GetHeight() - m_Info.nTextBottom);
  context.SetColor(0x48371A);
  context.SetFont({"", 34, true});
  context.TextOut(JOV_String(kProgramName), left - 2, baseline - 2 * kLineHeight - 24);
  context.SetFont({"", 12});
  context.TextOut(FormatString(123204, m_Info.nVersionMajor, m_Info.nVersionMinor), left, baseline);
  context.TextOut(JOV_String(kSecondLine), left, baseline - kLineHeight);
  context.TextOut(JOV_String(kFirstLine), left, baseline - 2 * kLineHeight);
  context.DrawText(m_sMessage, {0, 0, double(context.GetWidth()) - left, baseline}, 2);
}

void JOV_XAppAboutBox::InitControls() {
  if (!m_Picture.GetInfo().strTitle.IsEmpty()) SetTitle(m_Picture.GetInfo().strTitle);
}

bool JOV_XAppAboutBox::OnCommand(long) {
  EndModal('ok  ');
  return true;
}

JOV_XAppSplashScreen::JOV_XAppSplashScreen(JOV_XAppAboutBoxInfo info)
    : m_Picture{this, 'pict', std::move(info)} {
  if (!CreateModeless("JOVNS_VektSplashScreenTransparentWindowController")) return;
  QWidget* window = NativeView<QWidget>(*this);
  // Must come before Show, since changing the flags hides a window that is already visible.
  window->setWindowFlags(Qt::SplashScreen);
  window->setAttribute(Qt::WA_ShowWithoutActivating);
  Show(true);
  SetMessage({});
}

void JOV_XAppSplashScreen::SetMessage(const JOV_String& text) {
  m_Picture.SetText(text);
  // Clicks and keys stay queued meanwhile, so no user input is handled in the middle of the
  // caller's work.
  QCoreApplication::processEvents(QEventLoop::ExcludeUserInputEvents);
}
