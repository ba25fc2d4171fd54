#include "app/main/start_up.h"
#include "platform/application.h"
#include "platform/start_relay.h"

int main(int argc, char** argv) {
  platform::Application application(argc, argv);
  const std::vector<std::string> arguments(argv + 1, argv + argc);
  platform::StartRelay relay;
  if (AppDelegate::HandOver(relay, arguments)) return 0;
  AppDelegate program(arguments);
  relay.OnLaterStart([&program](const auto& files) { program.OnLaterStart(files); });
  const int result = application.Run();
  relay.Close();  // clearing up takes a while, and would swallow the files of a start
  return result;
}
