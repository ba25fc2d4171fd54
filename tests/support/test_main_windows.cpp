#include <QString>
#include <cstdlib>
#include <iostream>

#include <gmock/gmock.h>

#include "platform/application.h"
#include "support/test_home.h"

namespace {

// The offscreen platform says of every window what it can't do with it.
void LeaveOutPlatformLimits(QtMsgType type, const QMessageLogContext&, const QString& message) {
  if (message.startsWith(QLatin1String("This plugin does not support"))) return;
  std::cerr << message.toStdString() << std::endl;
  if (type == QtFatalMsg) std::abort();
}

}  // namespace

int main(int argc, char** argv) {
  UseTestHome();
  setenv("QT_QPA_PLATFORM", "offscreen", 1);
  // The only settings of a desktop that are wanted, and only when they are asked for.
  for (const auto& [asked, setting] : {std::pair("MARLUNE_TEST_SCALE", "QT_SCALE_FACTOR"),
                                       std::pair("MARLUNE_TEST_THEME", "QT_QPA_PLATFORMTHEME")})
    if (const char* value = std::getenv(asked)) setenv(setting, value, 1);
  qInstallMessageHandler(LeaveOutPlatformLimits);
  testing::InitGoogleMock(&argc, argv);
  platform::Application application(argc, argv);
  return RUN_ALL_TESTS();
}
