/*
 * Lets the user pick a pattern and lay it on the selection, with each change going straight to the
 * document inside one open undo step. ReadPattern fills m_Pattern at the start, and the controls
 * edit that one value. From there Apply puts it on the selected objects and UpdateControls
 * refreshes the fields and the preview. Photographs take another way, CoverShapes, which fits one
 * to each shape separately. Run commits the step if the user accepts, and then makes the pattern
 * the default for new shapes.
 */
#include "library/views/patterns_dialog.h"

#include "document/objects/looks_in_reach.h"
#include "document/objects/shape.h"
#include "document/pages/selection.h"
#include "document/pictures/image_object.h"
#include "document/text/glyph.h"
#include "geometry/units.h"
#include "ui/dialogs/file_dialog.h"
#include "workspace/length_fields.h"
#include "workspace/tables/command_table.h"
#include "workspace/undo_scope.h"
#include "workspace/workspace.h"

namespace {

using Dialog = JOV_VektMyPatternsDialog;

enum Texts : unsigned {
  kFillPattern = 122030,
  kNoOffset = 122032,
  kRowOffset = 122033,
  kColumnOffset = 122034,
};

constexpr double kSmallestTile = 0.01;
constexpr double kSteepestSkew = 80;

/// A photograph of the user's own, and nothing that is meant to be repeated.
bool IsPhoto(const JOV_VektPatternFill& pattern) {
  // Measured on the picture's own width and not on the tile, so narrowing the tile doesn't turn a
  // photograph into a pattern. Exactly 2 inches is not yet a photograph.
  constexpr double kLeastWidth = 2;
  return pattern.m_pPicture && pattern.m_bTransformSync &&
         pattern.GetImageWidthInches() > kLeastWidth;
}

/// The same picture upright, and not so large that only a corner is seen.
JOV_VektPatternFill GetAfresh(const JOV_VektPatternFill& pattern) {
  constexpr double kLargest = 4;
  // The height follows from the picture's proportions: 12 by 9 inches becomes 4 by 3. Origin,
  // angle, skew, offset and mirroring are not copied and so start at their defaults.
  const double width = std::min(pattern.GetImageWidthInches(), kLargest);
  return {.m_pPicture = pattern.m_pPicture,
          .m_pathSource = pattern.m_pathSource,
          .m_nDpiX = pattern.m_nDpiX,
          .m_nDpiY = pattern.m_nDpiY,
          .m_fWidth = width,
          .m_fHeight = width * pattern.GetImageHeightInches() / pattern.GetImageWidthInches(),
          .m_bTransformSync = pattern.m_bTransformSync};
}

void Fill(JOV_VektObject& object, const JOV_VektPatternFill& pattern) {
  // Setting the pattern and choosing it as the kind of fill are separate; a leaf may own a pattern
  // while its fill type is another.
  object.SetPatternFill(&pattern);
  object.SetFillType(FillType::kPattern);
}

/// What has the picture already keeps it as its shapes are turned until a field is changed.
void FillOthers(JOV_VektObject& object, const JOV_VektPatternFill& pattern) {
  // One leaf that differs is enough to fill the whole object again. Images are passed over, so
  // they don't count as unfilled.
  bool isFilled = true;
  object.VisitLeaves([&](const JOV_VektObject& leaf) {
    const JOV_VektAppearance& look = leaf.GetAppearance();
    isFilled &= leaf.GetKind() == JOV_VektObject::kImage ||
                (look.fillType == FillType::kPattern && look.pattern && *look.pattern == pattern);
  });
  if (!isFilled) Fill(object, pattern);
}

const CommandRows kCommands{
    {.code = 'mFPt', .run = [](Workspace& workspace) { Dialog(workspace).Run(); }}};

}  // namespace

Dialog::JOV_VektMyPatternsDialog(Workspace& workspace)
    : m_Workspace(workspace),
      m_eUnits(workspace.GetCurrentData()->GetUnits()),
      m_Browser(workspace, LibraryKind::kPatterns),
      m_Fields(this, m_eUnits, kSmallestTile) {
  // Has to run before the controls are set up, since InitControls shows the folder of the
  // pattern's source.
  ReadPattern();
  m_Browser.m_EventUse.Attach([this](const JOV_Path& file) { ChooseFile(file); });
}

void Dialog::ReadPattern() {
  const JOV_VektSelection& selection = *m_Workspace.GetSelection();
  std::shared_ptr<const JOV_VektPatternFill> present, largest;
  selection.GetCommon(&JOV_VektObject::GetPatternFill, present);
  // Without a pattern common to the selection, the one for new shapes is the starting point.
  if (!present) present = m_Workspace.GetDefaultAppearance().pattern;
  for (const JOV_VektObject* object : selection.GetObjects())
    VisitLooksInReach(*object, [&](const JOV_VektObject& leaf) {
      const auto& own = leaf.GetAppearance().pattern;
      // Among the leaves with the present pattern the widest tile wins. Letters are left out, as
      // CoverShapes doesn't fit the picture to them either.
      if (!AsGlyph(&leaf) && own && present && *own == *present &&
          (!largest || own->m_fWidth > largest->m_fWidth))
        largest = own;
    });
  if (largest) present = largest;
  if (present) m_Pattern = *present;
}

bool Dialog::Run() {
  // Opened before the dialog, because Apply already changes the real objects while it runs.
  // Leaving without Commit gives them up.
  UndoScope step(m_Workspace, kFillPattern);
  const bool isAccepted =
      DoModal("JOVNS_VektMyPatternsWindowController", m_Workspace.GetOwner()) == 'ok  ';
  m_Workspace.Notify(Workspace::kObjects | Workspace::kSettings);
  if (!isAccepted || !m_Pattern.m_pPicture) return false;
  // Reaches objects that no change in the dialog has filled, and spares those that CoverShapes has
  // given their own angle and size.
  for (JOV_VektObject* object : m_Workspace.GetSelection()->GetObjects())
    FillOthers(*object, m_Pattern);
  step.Commit();
  JOV_VektAppearance& defaults = m_Workspace.GetDefaultAppearance();
  // A copy of its own, as m_Pattern ends with the dialog.
  defaults.pattern = std::make_shared<JOV_VektPatternFill>(m_Pattern);
  defaults.fillType = FillType::kPattern;
  return true;
}

void Dialog::InitControls() {
  m_Browser.Create(this, 'vLib');
  m_Browser.Watch(true);
  m_Browser.ShowPath(m_Pattern.m_pathSource);
  m_Fields.keepRatio.SetCheck(true);
  m_Skew.SetFilter(m_Skew.kSignedDecimal);
  // The position in the list is used as the OffsetType value in both directions, so the order of
  // the texts must match that enum.
  for (const unsigned text : {kNoOffset, kRowOffset, kColumnOffset})
    m_OffsetType.AddStringById(text);
}

PlacementFields::Values Dialog::GetValues() {
  // These are references into m_Pattern, so PlacementFields::Read writes the user's entries
  // directly into it.
  return {m_Pattern.m_fOriginX, m_Pattern.m_fOriginY, m_Pattern.m_fWidth, m_Pattern.m_fHeight,
          m_Pattern.m_fRotate};
}

void Dialog::UpdateControls() {
  m_Fields.Show(GetValues());
  m_Skew.SetDouble(m_Pattern.m_fSkew, 1);
  m_OffsetType.SetCurSel(m_Pattern.m_nOffsetType);
  ShowLength(m_Offset, m_eUnits, m_Pattern.m_fOffset);
  m_Offset.Enable(m_Pattern.m_nOffsetType != m_Pattern.kNoOffset);
  m_MirrorH.SetCheck(m_Pattern.m_bMirrorH);
  m_MirrorV.SetCheck(m_Pattern.m_bMirrorV);
  m_Ok.Enable(m_Pattern.m_pPicture != nullptr);

  std::vector<std::unique_ptr<JOV_VektObject>> shown;
  // The preview works on clones, so filling them leaves the document alone. With nothing selected,
  // a rectangle of 4 by 3 inches stands in.
  for (const JOV_VektObject* object : m_Workspace.GetSelection()->GetObjectsInTreeOrder())
    shown.push_back(object->Clone());
  if (shown.empty())
    shown.emplace_back(std::make_unique<JOV_VektObjectShape>())
        ->GetOwnPaths()
        .AddRect({0, 0, 4 * kDocumentUnitsPerInch, 3 * kDocumentUnitsPerInch});
  for (const auto& object : shown)
    m_Pattern.m_pPicture ? FillOthers(*object, m_Pattern)
                         : void(object->SetFillType(FillType::kNone));
  m_Preview.SetObjects(std::move(shown));
}

void Dialog::Apply() {
  if (m_Pattern.m_pPicture)
    for (JOV_VektObject* object : m_Workspace.GetSelection()->GetObjects())
      Fill(*object, m_Pattern);
  m_Workspace.Notify(Workspace::kObjects);
  UpdateControls();
}

bool Dialog::CoverShapes() {
  // Each shape's former angle is noted before the whole object is filled, because that fill
  // overwrites it. A shape whose pattern was turned by 30 degrees along with it gets the new
  // photograph at 30; one with a pattern that doesn't follow the shape gets 0. Letters keep the
  // plain fill of the object.
  const JOV_VektPatternFill afresh = GetAfresh(m_Pattern);
  bool hasShapes = false;
  for (JOV_VektObject* object : m_Workspace.GetSelection()->GetObjectsInTreeOrder()) {
    std::vector<std::pair<JOV_VektObject*, double>> shapes;
    object->VisitLeaves([&](JOV_VektObject& leaf) {
      const auto& former = leaf.GetAppearance().pattern;
      if (!AsGlyph(&leaf) && !AsImage(leaf))
        shapes.emplace_back(&leaf, former && former->m_bTransformSync ? former->m_fRotate : 0);
    });
    Fill(*object, afresh);
    for (const auto& [shape, angle] : shapes) {
      JOV_VektPatternFill pattern = afresh;
      pattern.m_fRotate = angle;
      pattern.Cover(shape->GetPathList());
      Fill(*shape, pattern);
      hasShapes = true;
    }
  }
  // The tiles now differ from shape to shape, so the fields have to take up the largest.
  if (hasShapes) ReadPattern();
  return hasShapes;
}

void Dialog::ChooseFile(const JOV_Path& file, bool bOwnPicture) {
  // Work goes on in a copy, so a file that can't be read leaves the present pattern as it was.
  JOV_VektPatternFill chosen = m_Pattern;
  if (!chosen.SetImageFile(file)) return JOV_FileDialog::ShowOpenError(file);
  // IsPhoto depends on this flag, so it must be set before the tests below.
  chosen.m_bTransformSync = bOwnPicture;
  // Trying one pattern after another keeps the size that the user has found.
  if (!m_Pattern.m_pPicture) chosen.m_fWidth = GetAfresh(chosen).m_fWidth;
  // A photograph's size and angle were fitted to a shape and would not suit a repeated pattern.
  if (IsPhoto(m_Pattern) && !IsPhoto(chosen)) chosen = GetAfresh(chosen);
  // The width is kept and the height follows the new picture: a tile 3 wide with a picture of 6 by
  // 4 becomes 2 high.
  chosen.m_fHeight = chosen.m_fWidth * chosen.GetImageHeightInches() / chosen.GetImageWidthInches();
  m_Pattern = std::move(chosen);
  // After CoverShapes has succeeded Apply must not run, as it would lay one and the same tile on
  // all the shapes. With nothing but letters, or no selection, Apply does the work.
  if (!IsPhoto(m_Pattern) || !CoverShapes()) return Apply();
  m_Workspace.Notify(Workspace::kObjects);
  UpdateControls();
}

bool Dialog::OnCommand(long id) {
  if (id == 'bFil') {
    if (JOV_FileOpenDialog dialog; dialog.DoModal(this)) ChooseFile(dialog.GetPath(), true);
    return true;
  }
  if (id != 'mOfs' && id != 'cMrH' && id != 'cMrV') return false;
  m_Pattern.m_nOffsetType = JOV_VektPatternFill::OffsetType(m_OffsetType.GetCurSel());
  // An offset of 0 would make the chosen type invisible, so half a tile is the start: 1.5 for a
  // width of 3. A distance already entered stays.
  if (id == 'mOfs' && m_Pattern.m_fOffset == 0) m_Pattern.m_fOffset = m_Pattern.m_fWidth / 2;
  m_Pattern.m_bMirrorH = m_MirrorH.GetCheck();
  m_Pattern.m_bMirrorV = m_MirrorV.GetCheck();
  Apply();
  return true;
}

void Dialog::OnEditEnd(long id) {
  m_Fields.Read(id, GetValues());
  if (id == 'eSkw')
    m_Pattern.m_fSkew = std::clamp(m_Skew.GetDouble(), -kSteepestSkew, kSteepestSkew);
  if (id == 'eOfs') ReadLength(m_Offset, m_eUnits, m_Pattern.m_fOffset);
  // Runs even if the entry was refused, so that the field shows the value still in force.
  Apply();
}
