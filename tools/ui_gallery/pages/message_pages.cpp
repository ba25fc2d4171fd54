/*
 * Shows message boxes with different buttons and icons, and the waiting window. The answers are
 * ignored, since the pages are only there to be looked at.
 */
#include "gallery.h"
#include "ui/dialogs/message_box.h"
#include "ui/dialogs/progress_hud.h"

namespace {

using Options = JOV_MessageBoxOptions;

const GalleryPage s_error("message_error", [] {
  JOV_ReportError(nullptr, "The cutter doesn't answer",
                  "Check that it is switched on and that the cable is plugged in at both ends.");
});

const GalleryPage s_question("message_question", [] {
  Options(nullptr, Options::kYesNo | Options::kWarning)
      .Show("Delete the layer “Flowers”?", "The 24 objects on it are deleted too.");
});

const GalleryPage s_save("message_save", [] {
  Options(nullptr, Options::kSaveCancelDontSave | Options::kWarning)
      .Show("Save the changes to “Shop window”?", "They are lost if you don't save them.");
});

const GalleryPage s_notice("message_notice", [] {
  Options(nullptr, Options::kOk | Options::kNotice).Show("Marlune", "The cut is finished.");
});

const GalleryPage s_long("message_long", [] {
  std::string fonts;
  // Sixty lines make the text far longer than a usual message, to show how the box copes with it.
  for (int i = 1; i <= 60; ++i) fonts += "Missing Font " + std::to_string(i) + "\n";
  // The list goes in as an argument for %s, so a percent sign in a font name would be printed as
  // it is.
  Options(nullptr, Options::kOkCancel)
      .Show("Some fonts are missing", "Others take their place:\n%s", fonts.c_str());
});

void ShowWait(long max, long pos) {
  JOV_ProgressHUD wait(nullptr, "Tracing the picture…", JOV_ProgressHUD::kCanCancel);
  wait.SetRange(0, max);
  wait.SetProgress(pos);
  // The worker does nothing but yield until it is cancelled, so the position never changes. The
  // window is a local variable, so ShowWait relies on this call lasting until the work is over.
  StartWorkerThread({.work =
                         [](JOV_Thread& thread) {
                           while (!thread.IsCancelled()) std::this_thread::yield();
                         },
                     .window = &wait});
}

// Uses an empty range, 0 to 0, where the next page stands at 35 of 100.
const GalleryPage s_wait("please_wait", [] { ShowWait(0, 0); });
const GalleryPage s_progress("please_wait_progress", [] { ShowWait(100, 35); });

}  // namespace
