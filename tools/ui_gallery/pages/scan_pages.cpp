/*
 * Gallery pages for the dialogs that work on a photo of a sheet or mat. Subclasses of the real
 * dialogs hand over a generated photo while the dialog initialises, so no file has to be picked.
 * Each page makes a workspace with a new document first, and that workspace outlives the dialog.
 */
#include "cutting/ui/scan/mat_photo_dialog.h"
#include "cutting/ui/scan/scan_cut_dialog.h"
#include "gallery.h"
#include "support/mat_photo.h"
#include "workspace/workspace.h"

namespace {

JOV_Image TakePhoto() {
  // The corners form no rectangle: the first side spans 480 across and the opposite one only 380,
  // so the picture is distorted in perspective.
  return MatPhoto{.sight = {{{-90, -100}, {390, -90}, {345, 420}, {-35, 425}}}}.Take();
}

class ScanCutPage : public JOV_VektScanCutDialog {
 public:
  ScanCutPage(Workspace& workspace, bool bMarks)
      : JOV_VektScanCutDialog(workspace), m_bMarks(bMarks) {}
  void OnInitDialog() override {
    JOV_Dialog::OnInitDialog();
    SetPhoto("Sheet.jpg", TakePhoto());
    // This call is the only difference between the pages scan_marks and scan_corners.
    if (m_bMarks) static_cast<JOV_Dialog*>(this)->UpdateData();
  }

 private:
  bool m_bMarks;
};

void ShowScanCut(bool bMarks) {
  Workspace workspace;
  workspace.NewDocument();
  ScanCutPage(workspace, bMarks).DoModal(JOV_VektScanCutDialog::kForm);
}

class MatPhotoPage : public JOV_VektTovakPorvishDialog {
 public:
  using JOV_VektTovakPorvishDialog::JOV_VektTovakPorvishDialog;
  void OnInitDialog() override {
    JOV_Dialog::OnInitDialog();
    LoadPhoto("Mat.jpg", TakePhoto());
  }
};

const GalleryPage s_corners("scan_corners", [] { ShowScanCut(false); });
const GalleryPage s_marks("scan_marks", [] { ShowScanCut(true); });
const GalleryPage s_mat("scan_mat", [] {
  Workspace workspace;
  workspace.NewDocument();
  MatPhotoPage(*workspace.GetCurrentPage()).DoModal(MatPhotoPage::kForm);
});

}  // namespace
