#include "cutting/ui/scan/mat_photo_dialog.h"

#include "cutting/models/cutter.h"
#include "cutting/models/user_cutters.h"
#include "cutting/printcut/sheet_reader.h"
#include "cutting/ui/scan/photo_file.h"
#include "document/data.h"
#include "document/objects/group.h"
#include "document/pages/page.h"
#include "geometry/units.h"
#include "ui/dialogs/message_box.h"
#include "ui/dialogs/progress_hud.h"
#include "workspace/settings/app_settings.h"
#include "workspace/tables/command_table.h"
#include "workspace/undo_scope.h"
#include "workspace/workspace.h"

namespace {

enum Texts : unsigned { kErrorTitle = 117010, kNoMarks = 117011, kMenuTitle = 117012 };

bool HasScanningMat(Workspace&) {
  const JOV_VektCutter* cutter = GetUserCutters().GetCurrent();
  return cutter && cutter->GetProfile().scansMat;
}

void OnCutterScan(Workspace& workspace) {
  JOV_VektTovakPorvishDialog dialog(*workspace.GetCurrentPage());
  UndoScope step(workspace, kMenuTitle);
  if (dialog.DoModal(dialog.kForm, workspace.GetOwner()) != 'ok  ') return;
  step.Commit();
  if (workspace.GetCurrentPage()->GetScanImage()) workspace.GetSettings().m_bShowRegMarks = true;
  workspace.Notify(Workspace::kObjects | Workspace::kMat | Workspace::kSettings);
}

const CommandRows kCommands{{.code = 'mISn',
                             .run = OnCutterScan,
                             .title = [](Workspace&) { return JOV_String(kMenuTitle); },
                             .shown = HasScanningMat}};

}  // namespace

JOV_VektTovakPorvishDialog::JOV_VektTovakPorvishDialog(JOV_VektPage& page)
    : m_Page(page), m_pScan(page.GetScanImage() ? page.GetScanImage()->Clone() : nullptr) {}

JOV_VektTovakPorvishDialog::~JOV_VektTovakPorvishDialog() = default;

void JOV_VektTovakPorvishDialog::LoadPhoto(const JOV_String& name, const JOV_Image& photo) {
  m_Name.SetText(name);
  m_Photo.SetImage(photo);
  JOV_VektTovakPorvishReader reader;
  JOV_ProgressHUD wait(this);
  StartWorkerThread({.work = [&](JOV_Thread&) { reader.ReadScan(photo); }, .window = &wait});
  if (!reader.m_pResult) return JOV_MessageBox(this, kErrorTitle, kNoMarks);
  m_pScan = std::move(reader.m_pResult);
  // The photo shows the mat upright.
  if (const JOV_VektData& data = *m_Page.GetData(); data.GetOrientation() == data.kHorizontal)
    m_pScan->TransformPaths(
        Matrix3x3::Affine(0, -1, 1, 0, 0, data.GetMatSize().y * kDocumentUnitsPerInch));
  UpdateControls();
}

void JOV_VektTovakPorvishDialog::UpdateControls() {
  m_controlPreview.SetObjects(std::vector<JOV_VektObject*>(m_pScan ? 1 : 0, m_pScan.get()));
  m_Remove.Enable(m_pScan != nullptr);
}

bool JOV_VektTovakPorvishDialog::UpdateData() {
  m_Page.SetScanImage(std::move(m_pScan));
  return true;
}

bool JOV_VektTovakPorvishDialog::OnCommand(long id) {
  if (id == 'bRem') {
    m_pScan.reset();
    UpdateControls();
  } else if (id == 'bInp') {
    JOV_Path path;
    if (JOV_Image photo; ChoosePhoto(this, path, photo)) LoadPhoto(path.GetFileName(), photo);
  }
  return id == 'bRem' || id == 'bInp';
}
