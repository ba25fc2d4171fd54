#include <cstdio>

#include "app/main/start_up.h"
#include "platform/application.h"
#include "platform/folders.h"
#include "platform/start_relay.h"

int main(int argc, char** argv) {
  platform::Application application(argc, argv);
  if (platform::GetFolder(platform::Folder::kResources).empty()) {
    // The texts are among them, so this can't be translated.
    std::fputs("Marlune can't find its folder \"resources\". Install it with cmake --install.\n",
               stderr);
    return 1;
  }
  const std::vector<std::string> arguments(argv + 1, argv + argc);
  platform::StartRelay relay;
  if (AppDelegate::HandOver(relay, arguments)) return 0;
  AppDelegate program(arguments);
  relay.OnLaterStart([&program](const auto& files) { program.OnLaterStart(files); });
  const int result = application.Run();
  relay.Close();  // clearing up takes a while, and would swallow the files of a start
  return result;
}
