// Tells the user when a cutter's settings could not be written, whoever tried to.

#include "cutting/models/user_cutters.h"
#include "ui/dialogs/message_box.h"

namespace {

enum UnsavedCutterTexts : unsigned { kTitle = 105000, kText = 105001 };

[[maybe_unused]] const bool kAttached = [] {
  GetCutterSaveFailedEvent().Attach([](const JOV_VektCutter& cutter) {
    JOV_MessageBox(nullptr, kTitle, kText, cutter.GetCompanyName().GetString());
  });
  return true;
}();

}  // namespace
