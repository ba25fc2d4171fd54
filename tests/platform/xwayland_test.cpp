/*
 * Runs a private session bus with a mocked display service and checks which Qt platform
 * StartOnDesktop puts into the environment while its callback runs. The test describes the screens
 * through Compositor::Show, then reads QT_QPA_PLATFORM inside the callback and again after it.
 * Environment variables belong to the whole process, so three of them are saved before the
 * Compositor is built and put back at the end.
 */
#include "platform/xwayland.h"

#include <QByteArray>
#include <chrono>
#include <thread>

#include <gtest/gtest.h>

#include "platform/process.h"
#include "support/daemon.h"
#include "support/test_home.h"

namespace platform {
namespace {

/// GNOME's compositor, as far as it tells of its screens.
class Compositor {
 public:
  /// With the places and scales of the screens, and the scale of X11 windows.
  bool Show(const std::string& screens, int x11Scale) {
    const std::string code = "ret = (1, [], [" + screens +
                             "], {'legacy-ui-scaling-factor': " + "dbus.Int32(" +
                             std::to_string(x11Scale) + ")})";
    // Adding the method fails until both the bus and the mock answer; 600 tries 100 ms apart allow
    // them a minute.
    for (int attempt = 0; attempt < 600; ++attempt) {  // it takes a while to start
      const auto result = RunProcess(
          "dbus-send",
          {"--session", "--print-reply", "--dest=" + m_sName, "/org/gnome/Mutter/DisplayConfig",
           "org.freedesktop.DBus.Mock.AddMethod", "string:" + m_sName, "string:GetCurrentState",
           "string:", "string:ua((ssss)a(siiddada{sv})a{sv})a(iiduba(ssss)a{sv})a{sv}",
           "string:" + code});
      if (result && result->exitCode == 0) return true;
      std::this_thread::sleep_for(std::chrono::milliseconds(100));
    }
    return false;
  }

 private:
  const std::string m_sName = "org.gnome.Mutter.DisplayConfig";
  // The order of the members matters: the bus needs the address, and the mock must start after the
  // variable is set, or it would look for another bus. They are taken down in reverse, the mock
  // first.
  const std::string m_sAddress = "unix:path=" + MakeTestFolder() + "/bus";
  const Daemon m_Bus{{"dbus-daemon", "--session", "--nofork", "--address=" + m_sAddress}};
  const bool m_bSet = qputenv("DBUS_SESSION_BUS_ADDRESS", m_sAddress.c_str());
  const Daemon m_Service{{"/usr/bin/python3", "-m", "dbusmock", "--session", m_sName,
                          "/org/gnome/Mutter/DisplayConfig", m_sName}};
};

TEST(XWayland, IsChosenOnGnomeWhereItIsSharpAndOnlyForQtsStart) {
  const QByteArray display = qgetenv("WAYLAND_DISPLAY"), bus = qgetenv("DBUS_SESSION_BUS_ADDRESS"),
                   before = qgetenv("QT_QPA_PLATFORM");
  const auto choose = [](const char* byUser = "") {
    qputenv("QT_QPA_PLATFORM", byUser);
    QByteArray chosen;
    StartOnDesktop([&] { chosen = qgetenv("QT_QPA_PLATFORM"); });
    EXPECT_EQ(qgetenv("QT_QPA_PLATFORM"), byUser);
    return chosen;
  };
  Compositor compositor;
  qputenv("WAYLAND_DISPLAY", "wayland-0");
  const std::string one = "(0, 0, 1.0, 0, True, [], {})", two = ", (9, 0, 2.0, 0, False, [], {})";
  ASSERT_TRUE(compositor.Show(one, 1));
  EXPECT_EQ(choose(), "xcb;wayland");
  EXPECT_EQ(choose("wayland"), "wayland");
  // X11 windows share one scale: 1 cannot match screens of 1.0 and 2.0 at once, nor can 2 match
  // 1.5, so both cases stay empty. A lone screen of 2.0 with 2 matches again.
  ASSERT_TRUE(compositor.Show(one + two, 1));
  EXPECT_EQ(choose(), "");
  ASSERT_TRUE(compositor.Show("(0, 0, 1.5, 0, True, [], {})", 2));
  EXPECT_EQ(choose(), "");
  ASSERT_TRUE(compositor.Show("(0, 0, 2.0, 0, True, [], {})", 2));
  EXPECT_EQ(choose(), "xcb;wayland");
  qunsetenv("WAYLAND_DISPLAY");
  EXPECT_EQ(choose(), "");
  qputenv("WAYLAND_DISPLAY", display);
  qputenv("DBUS_SESSION_BUS_ADDRESS", bus);
  qputenv("QT_QPA_PLATFORM", before);
}

}  // namespace
}  // namespace platform
