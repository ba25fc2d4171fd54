#include <cstdlib>

#include <gmock/gmock.h>

#include "platform/application.h"
#include "support/test_home.h"

int main(int argc, char** argv) {
  UseTestHome();
  setenv("QT_QPA_PLATFORM", "offscreen", 0);
  testing::InitGoogleMock(&argc, argv);
  platform::Application application(argc, argv);
  return RUN_ALL_TESTS();
}
