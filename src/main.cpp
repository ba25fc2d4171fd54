#include "app/main/main_window.h"
#include "foundation/localized_text.h"
#include "platform/application.h"

int main(int argc, char** argv) {
  platform::Application application(argc, argv);
  LoadEnglishBundle();
  JOV_VektWorkspaceUI window;
  window.Show(true);
  return application.Run();
}
