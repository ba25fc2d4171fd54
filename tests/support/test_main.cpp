/*
 * Sets up the test home before GoogleMock starts, then runs the tests.
 */
#include <gmock/gmock.h>

#include "support/test_home.h"

int main(int argc, char** argv) {
  UseTestHome();
  testing::InitGoogleMock(&argc, argv);
  return RUN_ALL_TESTS();
}
