#include "app/main/start_up.h"
#include "platform/application.h"

int main(int argc, char** argv) {
  platform::Application application(argc, argv);
  AppDelegate program({argv + 1, argv + argc});
  return application.Run();
}
