#include "cutting/ui/scan/scan_cut_dialog.h"

#include <ranges>

#include "cutting/models/cutter.h"
#include "cutting/models/user_cutters.h"
#include "cutting/ui/scan/photo_file.h"
#include "document/objects/seen.h"
#include "document/pages/page.h"
#include "document/pictures/image_object.h"
#include "geometry/plane.h"
#include "imaging/codecs/jpeg_image.h"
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

/// Dots per inch: as many as the photo has between the corners, for it may be traced.
double GetResolution(const PhotoCorners& corners, Point inches) {
  constexpr double kFewest = 72, kMost = 300, kMostPixels = 16e6;
  double pixels = 0;
  for (size_t i = 0; i < corners.size(); ++i)
    pixels += Cross(corners[i], corners[(i + 1) % corners.size()]) / 2;
  const double area = inches.x * inches.y;
  return std::clamp(std::floor(std::sqrt(std::clamp(pixels, 0., kMostPixels) / area)), kFewest,
                    kMost);
}

bool HoldsPictureAt(const JOV_VektObject& object, const JOV_Rect<double>& place) {
  bool holds = false;
  VisitSeen(object, kCollectVisible | kWithPictures, [&](const auto& seen) {
    holds |= AsImage(seen.leaf) && seen.area.GetBounds(seen.leaf).Touches(place);
  });
  return holds;
}

const JOV_VektObject* FindTopPicture(const JOV_VektObject& layer, const JOV_Rect<double>& place) {
  const JOV_VektObject* found = nullptr;
  for (const auto& child : layer.GetChildren() | std::views::reverse)
    if (!found)
      found = child->IsLayer()                ? FindTopPicture(*child, place)
              : HoldsPictureAt(*child, place) ? child.get()
                                              : nullptr;
  return found;
}

/// Above the pictures there, as an earlier photo, and below the lines that were drawn on them.
void AddPhoto(JOV_VektPage& page, std::unique_ptr<JOV_VektObject> photo) {
  const JOV_VektObject* covered = FindTopPicture(page.GetRoot(), photo->GetBounds());
  JOV_VektObject& parent = covered ? *covered->GetParent() : page.GetRoot();
  photo->SetLayerColorRecursive(page.NextLayerColor());
  parent.InsertChild(std::move(photo), covered ? covered->GetIndexInParent() + 1 : 0);
}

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
  m_Rectified = WarpScanCutImage(
      m_Photo, {m_ptCorners, m_Size.x, m_Size.y, GetResolution(m_ptCorners, m_Size)});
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
  picture->SetPicture(JOV_VektPicture::FromData(
      JOV_ImageJpg::WriteJpegMemory(m_Rectified, {.nQuality = 90,
                                                  .nResolutionX = m_Rectified.GetResolutionX(),
                                                  .nResolutionY = m_Rectified.GetResolutionY()})));
  picture->ScaleBy(m_Size.x / picture->GetSize().x, m_Size.y / picture->GetSize().y);
  picture->SetLocked(true);  // the marks don't follow it

  UndoScope step(m_Workspace, kScanToCut);
  JOV_VektPage& page = *m_Workspace.GetCurrentPage();
  AddPhoto(page, std::move(picture));
  page.ClearSelection();
  JOV_VektRegistrationArea& area = page.GetRegistration();
  area = {area.kCorners, {}, marks[0], marks[1], marks[2], marks[3], {0, 0, m_Size.x, m_Size.y}};
  area.rect = area.GetBounds();
  step.Commit();
}
