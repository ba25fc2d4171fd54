/*
 * Opens the import and export dialogs, with sample options where they need them. Flags and data
 * are set on a dialog before it runs, since DoModal and RunModal hold the page until the window
 * closes.
 */
#include "app/files/export_dialogs.h"
#include "app/files/export_files.h"
#include "app/files/fcm_batch_dialog.h"
#include "app/files/import_files.h"
#include "app/files/page_choice.h"
#include "app/files/plt_options_dialog.h"
#include "document/objects/root.h"
#include "formats/svg/svg_importer.h"
#include "gallery.h"

namespace {

const GalleryPage s_import("import", [] { JOV_VektImportDialog().DoModal(); });

const GalleryPage s_export("export", [] { JOV_VektExportDialog().DoModal(); });

const GalleryPage s_page("import_page", [] {
  const JOV_Path file(GALLERY_FORM("../../resources/pictures/marlune.svg"));
  // The format is looked up from a file name alone, while the picture shown is an SVG.
  JOV_VektImportPdfDialog dialog(*FindImportFormat("a.pdf"), file, 12, [](int) { return true; });
  dialog.DoModal(dialog.kForm);
});

const GalleryPage s_drawing("export_drawing", [] {
  JOV_VektExportImageOptionsDialog dialog;
  dialog.bOffersCompatible = dialog.bOffersTiles = true;
  dialog.DoModal(dialog.kForm);
});

const GalleryPage s_picture("export_picture", [] {
  JOV_VektObjectRoot page;
  // The drawing is parsed from memory, so no file is needed. The circle reaches 190 + 60 and 120 +
  // 60, which makes the whole 250 by 180.
  page.AddChild(JOV_VektObjectImporterSvg()
                    .ImportBuffer("<svg><rect width='200' height='130' rx='20' fill='teal'/>"
                                  "<circle cx='190' cy='120' r='60' fill='gold'/></svg>")
                    .object);
  const JOV_VektExportOptions options{.fPageWidth = 12, .fPageHeight = 12};
  JOV_VektExportImageOptionsDialog4 dialog(page, options, DocumentUnits::kMillimeter);
  dialog.bOffersTransparent = dialog.data.picture.crop = dialog.data.picture.shadow = true;
  dialog.data.picture.border = {0.25, 0.25};
  dialog.DoModal(dialog.kForm);
});

const GalleryPage s_plotter("export_plotter", [] {
  JOV_VektExportOptions options;
  JOV_VektExportPltOptionsDialog dialog(options);
  dialog.DoModal(dialog.kForm);
});

const GalleryPage s_batch("export_fcm_batch", [] {
  JOV_VektBatchFcmDialog dialog;
  // The window has to exist before a file is dropped on it, so it is created modeless, filled, and
  // only then run with RunModal.
  dialog.CreateModeless(dialog.kForm);
  dialog.OnDropFile("Christmas cards.pdf");
  dialog.RunModal();
});

}  // namespace
