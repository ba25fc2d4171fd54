#include "cutting/ui/scan/scan_cut_dialog.h"

#include "cutting/models/cutter.h"
#include "cutting/models/user_cutters.h"
#include "cutting/ui/scan/photo_file.h"
#include "document/pages/page.h"
#include "document/pictures/image_object.h"
#include "ui/dialogs/message_box.h"
#include "ui/theme.h"
#include "workspace/length_fields.h"
#include "workspace/tables/command_table.h"
#include "workspace/undo_scope.h"
#include "workspace/workspace.h"

namespace {

using Point = JOV_Point<double>;

enum Texts : unsigned {
  kNext = 1050,
  kCustom = 1053,
  kOk = 10026,
  kScanToCut = 117013,
  kCrossedCorners = 117014,
  kImpossibleSize = 117015,
  kCrossedMarks = 117016,
};

constexpr struct {
  const char* name;
  Point inches;
} kSizes[] = {{"8.5\" x 11\"", {8.5, 11}},
              {"12\" x 12\"", {12, 12}},
              {"12\" x 24\"", {12, 24}},
              {"A3", {297 / 25.4, 420 / 25.4}},
              {"A4", {210 / 25.4, 297 / 25.4}}};
constexpr long kCustomSize = std::size(kSizes);

void OnScanToCut(Workspace& workspace) {
  JOV_VektScanCutDialog(workspace).DoModal(JOV_VektScanCutDialog::kForm, workspace.GetOwner());
}

const CommandRows kCommands{{.code = 'mS2C', .run = OnScanToCut}};

}  // namespace

void JOV_VektScanCutDialog::InitControls() {
  for (const auto& size : kSizes) m_comboActualSize.AddString(size.name);
  m_comboActualSize.AddStringById(kCustom);
  m_comboActualSize.SetCurSel(kCustomSize);
  JOV_VektCutter* cutter = GetUserCutters().GetCurrent();
  const JOV_VektRegMarks* marks = cutter ? cutter->GetRegMarks() : nullptr;
  const bool ignoresPhoto = marks && marks->GetStyleRow().scan == MarkStyleRow::kScanIgnored;
  m_OwnMarks.Show(ignoresPhoto);
  m_checkCustomMarks.Show(!ignoresPhoto);
  m_checkCustomMarks.SetCheck(!ignoresPhoto);
  for (size_t i = 0; i < std::size(m_Wells); ++i)
    m_Wells[i].FillColor(JOV_Color(m_controlPreview.kMarkColors[i]));
  m_controlPreview.SetScrollView(&m_controlPreviewScrollView);
  m_controlPreview.SetLook({.background = GetThemeColors().desk, .grid = m_controlPreview.kNoGrid});
  m_Size = m_Workspace.GetCurrentData()->GetMatSizeOriented();
  ShowSize();
  ShowStep(kCorners);
}

void JOV_VektScanCutDialog::UpdateControls() {
  const bool atCorners = m_nStep == kCorners;
  m_comboActualSize.Enable(atCorners);
  m_checkCustomMarks.Enable(atCorners);
  for (auto* field : {&m_editMatWidth, &m_editMatHeight})
    field->Enable(atCorners && m_comboActualSize.GetCurSel() == kCustomSize);
  m_Legend.Show(!atCorners);
  m_buttonPrevious.Enable(!atCorners);
  m_buttonOk.Enable(!m_Photo.IsEmpty());
  m_buttonOk.SetText(JOV_String(atCorners && m_checkCustomMarks.GetCheck() ? kNext : kOk));
}

void JOV_VektScanCutDialog::ShowSize() {
  const DocumentUnits units = m_Workspace.GetCurrentData()->GetUnits();
  ShowLength(m_editMatWidth, units, m_Size.x, 3);
  ShowLength(m_editMatHeight, units, m_Size.y, 3);
}

void JOV_VektScanCutDialog::ShowStep(Step step) {
  m_nStep = step;
  m_controlHelp.ShowHelpPage(step == kCorners ? "scan/intro" : "scan/marks");
  m_controlPreview.SetPreviewImage(step == kCorners ? m_Photo : m_Rectified, step == kMarks);
  UpdateControls();
}

void JOV_VektScanCutDialog::SetPhoto(const JOV_String& name, JOV_Image photo) {
  m_staticName.SetText(name);
  m_Photo = std::move(photo);
  ShowStep(kCorners);
}

bool JOV_VektScanCutDialog::OnCommand(long id) {
  switch (id) {
    case 'bLod': {
      JOV_Path path;
      if (JOV_Image photo; ChoosePhoto(this, path, photo))
        SetPhoto(path.GetFileName(), std::move(photo));
      return true;
    }
    case 'bPrv':
      ShowStep(kCorners);
      m_controlPreview.SetPoints(m_ptCorners);
      return true;
    case 'bZmi':
    case 'bZmo':
    case 'bZmf':
      m_controlPreview.Zoom(id == 'bZmi'   ? m_controlPreview.kZoomIn
                            : id == 'bZmo' ? m_controlPreview.kZoomOut
                                           : m_controlPreview.kFit);
      return true;
    case 'mSiz':
      if (const long chosen = m_comboActualSize.GetCurSel(); chosen < kCustomSize) {
        m_Size = kSizes[chosen].inches;
        ShowSize();
      }
      [[fallthrough]];
    case 'cMrk':
      UpdateControls();
      return true;
  }
  return false;
}

void JOV_VektScanCutDialog::OnEditEnd(long) {
  const DocumentUnits units = m_Workspace.GetCurrentData()->GetUnits();
  ReadLength(m_editMatWidth, units, m_Size.x);
  ReadLength(m_editMatHeight, units, m_Size.y);
  ShowSize();
}

bool JOV_VektScanCutDialog::RectifyPhoto() {
  OnEditEnd(0);
  m_ptCorners = m_controlPreview.GetPoints();
  m_Rectified = WarpScanCutImage(m_Photo, {m_ptCorners, m_Size.x, m_Size.y});
  if (m_Rectified.IsEmpty())
    JOV_MessageBox(this, kScanToCut,
                   AreSheetCorners(m_ptCorners) ? kImpossibleSize : kCrossedCorners);
  return !m_Rectified.IsEmpty();
}

bool JOV_VektScanCutDialog::UpdateData() {
  if (m_nStep == kCorners) {
    if (!RectifyPhoto()) return false;
    if (m_checkCustomMarks.GetCheck()) {
      ShowStep(kMarks);
      return false;
    }
    AddToPage({Point(), Point(m_Size.x, 0), m_Size, Point(0, m_Size.y)});
    return true;
  }
  PhotoCorners marks = m_controlPreview.GetPoints();
  if (!AreSheetCorners(marks)) {
    JOV_MessageBox(this, kScanToCut, kCrossedMarks);
    return false;
  }
  for (Point& mark : marks)
    mark = {mark.x * m_Size.x / double(m_Rectified.GetWidth()),
            mark.y * m_Size.y / double(m_Rectified.GetHeight())};
  AddToPage(marks);
  return true;
}

void JOV_VektScanCutDialog::AddToPage(const PhotoCorners& marks) {
  auto picture = std::make_unique<JOV_VektObjectImage>();
  picture->SetBitmap(m_Rectified);
  picture->ScaleBy(m_Size.x / picture->GetSize().x, m_Size.y / picture->GetSize().y);
  picture->SetLocked(true);  // the marks don't follow it

  UndoScope step(m_Workspace, kScanToCut);
  m_Workspace.AddObjectToPage(std::move(picture));
  JOV_VektRegistrationArea& area = m_Workspace.GetCurrentPage()->GetRegistration();
  area = {area.kCorners, {}, marks[0], marks[1], marks[2], marks[3], {0, 0, m_Size.x, m_Size.y}};
  area.rect = area.GetBounds();
  step.Commit();
}
