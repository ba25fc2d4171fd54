/*
 * Opens the print dialog with the application's own options pane inside; the pane's flags are set
 * before its form is created.
 */
#include "cutting/ui/printing/print_commands.h"
#include "gallery.h"
#include "ui/dialogs/printer.h"

namespace {

const GalleryPage s_print("print", [] {
  JOV_VektPrintDialog pane;
  pane.bHasMarks = pane.options.bRegMarks = true;
  pane.CreateChild(pane.kForm);
  JOV_Printer().RunPrintDialog(nullptr, "Stickers", pane, true);
});

}  // namespace
