/*
 * Runs a warning, the file replacement question and the printer's page setup, each from its own
 * gallery page and with a null pointer as parent.
 */
#include "gallery.h"
#include "ui/dialogs/printer.h"
#include "ui/dialogs/standard_questions.h"
#include "ui/menu.h"

namespace {

const GalleryPage s_warning("warning", [] {
  bool show = true;
  JOV_WarningDialog::ShowWarning(nullptr, 3189, 3047, show);
});

const GalleryPage s_replace("file_replace",
                            [] { JOV_FileReplaceDialog::Ask(GALLERY_FORM("lists.ui"), nullptr); });

const GalleryPage s_page("page_setup", [] { JOV_Printer().PageSetup(nullptr, false); });

}  // namespace
