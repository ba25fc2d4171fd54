#include "platform/xwayland.h"

#include <QAbstractNativeEventFilter>
#include <QCoreApplication>
#include <QDBusArgument>
#include <QDBusConnection>
#include <QDBusMessage>
#include <QDBusVariant>
#include <cstring>

#include <wayland-client.h>

// After Qt's headers, in whose way their macros would be.
#include <X11/X.h>
#include <X11/extensions/XI2.h>
#include <X11/extensions/XI2proto.h>

namespace platform {
namespace {

constexpr char kChoice[] = "QT_QPA_PLATFORM";

/// Asks a part of GNOME's compositor.
QDBusMessage Ask(QLatin1String part, const char* interface, const char* method,
                 const QVariantList& arguments = {}) {
  QDBusMessage question = QDBusMessage::createMethodCall(
      QLatin1String("org.gnome.Mutter.") + part, QLatin1String("/org/gnome/Mutter/") + part,
      QLatin1String(interface), QLatin1String(method));
  question.setArguments(arguments);
  constexpr int kPatience = 500;  // milliseconds; it takes some 5
  // Not the connection that lasts, which Qt wants to make itself.
  const QString connection = QStringLiteral("screens");
  const QDBusMessage answer = QDBusConnection::connectToBus(QDBusConnection::SessionBus, connection)
                                  .call(question, QDBus::Block, kPatience);
  QDBusConnection::disconnectFromBus(connection);
  return answer;
}

/// How large X11 programs are told to draw. Older versions tell it with the screens.
double GetX11Scale(const QVariantMap& ofScreens) {
  const QVariant told = ofScreens.value(QStringLiteral("legacy-ui-scaling-factor"));
  if (told.isValid()) return told.toDouble();
  const QDBusMessage answer =
      Ask(QLatin1String("X11"), "org.freedesktop.DBus.Properties", "Get",
          {QStringLiteral("org.gnome.Mutter.X11"), QStringLiteral("UiScalingFactor")});
  return answer.signature() == QLatin1String("v")
             ? answer.arguments()[0].value<QDBusVariant>().variant().toDouble()
             : 0;
}

/// Whether GNOME's compositor shows X11 windows pixel by pixel on every screen. It is only asked on
/// Wayland, and on other desktops nobody answers.
bool IsSharpOnXWayland() {
  if (qEnvironmentVariableIsEmpty("WAYLAND_DISPLAY")) return false;
  const QDBusMessage state =
      Ask(QLatin1String("DisplayConfig"), "org.gnome.Mutter.DisplayConfig", "GetCurrentState");
  if (state.signature() != QLatin1String("ua((ssss)a(siiddada{sv})a{sv})a(iiduba(ssss)a{sv})a{sv}"))
    return false;
  const double x11Scale = GetX11Scale(qdbus_cast<QVariantMap>(state.arguments()[3]));
  const auto screens = state.arguments()[2].value<QDBusArgument>();
  bool isSharp = true;
  for (screens.beginArray(); !screens.atEnd(); screens.endStructure()) {
    int x, y;
    double scale;
    screens.beginStructure();
    screens >> x >> y >> scale;
    isSharp &= scale == x11Scale;
  }
  screens.endArray();
  return isSharp;
}

/// Whoever has started the program through Wayland has the pointer busy until a window comes there.
/// GNOME also takes this message, which is the second of the interface.
void EndBusyPointer() {
  static constexpr wl_message kRequests[] = {{"get_gtk_surface", "no", nullptr},
                                             {"set_startup_id", "?s", nullptr}};
  static constexpr wl_message kEvents[] = {{"capabilities", "u", nullptr}};
  static constexpr wl_interface kShell = {"gtk_shell1", 1, 2, kRequests, 1, kEvents};
  static constexpr wl_registry_listener kListener = {
      [](void* shell, wl_registry* registry, uint32_t name, const char* interface, uint32_t) {
        if (std::strcmp(interface, kShell.name) == 0)
          *static_cast<void**>(shell) = wl_registry_bind(registry, name, &kShell, 1);
      },
      [](void*, wl_registry*, uint32_t) {}};

  const QByteArray start = qgetenv("DESKTOP_STARTUP_ID");
  wl_display* desktop = start.isEmpty() ? nullptr : wl_display_connect(nullptr);
  if (!desktop) return;
  void* shell = nullptr;
  wl_registry_add_listener(wl_display_get_registry(desktop), &kListener, &shell);
  wl_display_roundtrip(desktop);
  if (shell) wl_proxy_marshal(static_cast<wl_proxy*>(shell), 1, start.constData());
  wl_display_roundtrip(desktop);
  wl_display_disconnect(desktop);
}

/// XWayland has one device for the pointer's moves and one for the wheel. At each switch Qt takes
/// the wheel's new position for where it was, and the first notch is lost.
class SwitchFilter : public QAbstractNativeEventFilter {
  bool nativeEventFilter(const QByteArray& type, void* message, qintptr*) override {
    if (type != "xcb_generic_event_t") return false;
    const auto& event = *static_cast<const xXIDeviceChangedEvent*>(message);
    return event.type == GenericEvent && event.evtype == XI_DeviceChanged &&
           event.reason == XISlaveSwitch;
  }
};

}  // namespace

void StartOnDesktop(const std::function<void()>& start) {
  if (!qEnvironmentVariableIsEmpty(kChoice) || !IsSharpOnXWayland()) return start();
  EndBusyPointer();
  qputenv(kChoice, "xcb;wayland");
  start();
  qunsetenv(kChoice);  // or the programs that this one starts would go by it
  static SwitchFilter filter;
  QCoreApplication::instance()->installNativeEventFilter(&filter);
}

}  // namespace platform
