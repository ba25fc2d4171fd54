/*
 * Sets the style, palette and icon theme of the program and keeps them in step with the desktop's
 * colour scheme. The constructor starts with light colours, subscribes to the settings portal on
 * the session bus and then asks it once; answers and signals both go through Follow to SetDark. If
 * the user has chosen a style, or there is no desktop or bus, the portal is left alone.
 */
#include "platform/appearance.h"

#include <QApplication>
#include <QDBusConnection>
#include <QDBusError>
#include <QDBusMessage>
#include <QDBusPendingCallWatcher>
#include <QDBusVariant>
#include <QFile>
#include <QIcon>
#include <QPalette>
#include <QStandardPaths>
#include <QStyle>

#include "platform/system.h"
#include "platform/window_style.h"

namespace platform {
namespace {

constexpr char kPortal[] = "org.freedesktop.portal.Desktop";
constexpr char kPortalPath[] = "/org/freedesktop/portal/desktop";
constexpr char kPortalSettings[] = "org.freedesktop.portal.Settings";
// This group and the key below are both what is asked for and what a signal is compared with, so
// the question and the changes concern the same setting.
constexpr char kGroup[] = "org.freedesktop.appearance";
constexpr char kColorScheme[] = "color-scheme";

// Set by the constructor, so that SetDarkMode can reach the one object without being handed it.
Appearance* s_pAppearance = nullptr;

// Both sets below are filled in by position, so a colour that is added or moved here has to be so
// in each of them.
struct Colors {
  QRgb window, base, alternate, text, quiet, button, highlight, highlighted, link, tip;
};
constexpr Colors kLight = {0xfff2f3f4, 0xffffffff, 0xfff7f8f9, 0xff22262a, 0xff666e76,
                           0xfffbfbfc, 0xff2b7a99, 0xffffffff, 0xff1f6f8e, 0xffffffff};
constexpr Colors kDark = {0xff2b2e32, 0xff1f2225, 0xff262a2d, 0xffe8eaec, 0xff989fa6,
                          0xff3a3e43, 0xff2c7f9f, 0xffffffff, 0xff6cc0de, 0xff3a3e43};

// Qt derives the roles that aren't set here, such as the shades of edges, from the button and
// window colours.
QPalette MakePalette(const Colors& colors) {
  QPalette palette{QColor(colors.button), QColor(colors.window)};
  const auto set = [&](QPalette::ColorRole role, QRgb color) {
    palette.setColor(role, QColor(color));
  };
  set(QPalette::WindowText, colors.text);
  set(QPalette::Base, colors.base);
  set(QPalette::AlternateBase, colors.alternate);
  set(QPalette::Text, colors.text);
  set(QPalette::PlaceholderText, colors.quiet);
  set(QPalette::ButtonText, colors.text);
  set(QPalette::BrightText, colors.highlighted);
  set(QPalette::Highlight, colors.highlight);
  set(QPalette::HighlightedText, colors.highlighted);
  set(QPalette::Link, colors.link);
  set(QPalette::LinkVisited, colors.link);
  set(QPalette::ToolTipBase, colors.tip);
  set(QPalette::ToolTipText, colors.text);
  // Has to run after the roles are set, because setting a role without a group overwrites its
  // disabled colour too.
  const auto fade = [&](QPalette::ColorRole role, float share) {
    QColor faded(colors.quiet);
    faded.setAlphaF(share);
    palette.setColor(QPalette::Disabled, role, faded);
  };
  for (const auto role : {QPalette::WindowText, QPalette::Text, QPalette::ButtonText,
                          QPalette::HighlightedText, QPalette::ToolTipText})
    fade(role, 0.75f);
  // The same quiet colour as the text but much fainter, so that disabled text which is selected
  // still stands out from its background.
  fade(QPalette::Highlight, 0.3f);
  return palette;
}

// A variable that is set but empty doesn't count as a choice.
bool UserChoseStyle() {
  return !qEnvironmentVariableIsEmpty("QT_STYLE_OVERRIDE") ||
         !qEnvironmentVariableIsEmpty("QT_QPA_PLATFORMTHEME");
}

// The bus is named by its address or found by its usual socket in the runtime folder. Without
// either, the constructor neither subscribes nor asks.
bool HasSessionBus() {
  return !qEnvironmentVariableIsEmpty("DBUS_SESSION_BUS_ADDRESS") ||
         QFile::exists(qEnvironmentVariable("XDG_RUNTIME_DIR") + QStringLiteral("/bus"));
}

// Used for the blocking question and for the later one, so both ask the same.
QDBusMessage AskForColorScheme() {
  QDBusMessage question =
      QDBusMessage::createMethodCall(QLatin1String(kPortal), QLatin1String(kPortalPath),
                                     QLatin1String(kPortalSettings), QStringLiteral("Read"));
  question << QString::fromLatin1(kGroup) << QString::fromLatin1(kColorScheme);
  return question;
}

// Without a desktop Qt doesn't know where the icon themes are.
void FindIconThemes() {
  QStringList folders = QIcon::themeSearchPaths();
  for (const QString& folder :
       QStandardPaths::locateAll(QStandardPaths::GenericDataLocation, QStringLiteral("icons"),
                                 QStandardPaths::LocateDirectory))
    if (!folders.contains(folder)) folders << folder;
  QIcon::setThemeSearchPaths(folders);
}

}  // namespace

// The icon folders come first, before a theme is named. With a style of the user's the constructor
// returns early: the palette stays as it is and no signal is connected.
Appearance::Appearance() {
  s_pAppearance = this;
  FindIconThemes();
  const bool onDesktop = QGuiApplication::platformName() != QLatin1String("offscreen");
  if (onDesktop && UserChoseStyle()) {
    QApplication::setStyle(new ChosenStyle);
    QIcon::setThemeName(IsDarkMode() ? QStringLiteral("breeze-dark") : QStringLiteral("breeze"));
    return;
  }
  QApplication::setStyle(new WindowStyle);
  // Light is the start, and it stays when the portal is missing, fails or has no such setting.
  SetDark(false);
  if (!onDesktop || !HasSessionBus()) return;
  qRegisterMetaType<QDBusVariant>();  // or the signal isn't connected
  // Connected before the question is asked, so that a change between the answer and the
  // subscription can't be missed.
  QDBusConnection::sessionBus().connect(QLatin1String(kPortal), QLatin1String(kPortalPath),
                                        QLatin1String(kPortalSettings),
                                        QStringLiteral("SettingChanged"), this,
                                        SLOT(OnSettingChanged(QString, QString, QDBusVariant)));
  // The question blocks the start of the program, so this is the longest that a slow portal can
  // delay the first window.
  constexpr int kPatience = 300;  // milliseconds
  const QDBusMessage answer =
      QDBusConnection::sessionBus().call(AskForColorScheme(), QDBus::Block, kPatience);
  if (answer.type() == QDBusMessage::ReplyMessage) Follow(answer.arguments().value(0));
  // Only a timeout is worth a second question; with another error the colours stay light until a
  // signal comes.
  if (QDBusError(answer).type() == QDBusError::NoReply) FollowLater();
}

// The first program after a login finds the portal only just starting.
void Appearance::FollowLater() {
  // Doesn't block: the answer arrives through the event loop, when windows may already be open,
  // and they change colours then.
  const auto call = QDBusConnection::sessionBus().asyncCall(AskForColorScheme());
  auto* answer = new QDBusPendingCallWatcher(call, this);
  connect(answer, &QDBusPendingCallWatcher::finished, this, [this, answer] {
    if (!answer->isError()) Follow(answer->reply().arguments().value(0));
    // The watcher is still sending its signal here, so it may only be deleted once control is back
    // in the loop.
    answer->deleteLater();
  });
}

void Appearance::SetDark(bool dark) {
  QIcon::setThemeName(dark ? QStringLiteral("breeze-dark") : QStringLiteral("breeze"));
  QApplication::setPalette(MakePalette(dark ? kDark : kLight));
}

// The portal sends this signal for all its settings, so the others are dropped here.
void Appearance::OnSettingChanged(const QString& group, const QString& key,
                                  const QDBusVariant& value) {
  if (group == QLatin1String(kGroup) && key == QLatin1String(kColorScheme)) Follow(value.variant());
}

// Read may wrap the value in one variant more than the signal does, so the layers are taken off
// until none is left. Then 1 means dark, and 0 or 2 means light. An empty answer is no value and
// leaves the colours as they are.
void Appearance::Follow(const QVariant& colorScheme) {
  QVariant value = colorScheme;
  while (value.canConvert<QDBusVariant>()) value = value.value<QDBusVariant>().variant();
  if (value.isValid()) SetDark(value.toUInt() == 1);
}

// Does nothing before an Appearance exists. The choice isn't kept: the next signal from the
// desktop replaces it.
void SetDarkMode(bool dark) {
  if (s_pAppearance) s_pAppearance->SetDark(dark);
}

}  // namespace platform
