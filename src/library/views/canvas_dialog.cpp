/*
 * Lets the user choose, size, turn and flip a template in a modal dialog that works directly on
 * the current page. m_Settings is the dialog's working copy of the canvas settings: a handler
 * changes it, then Apply writes it to the canvas, notifies the workspace and fills the controls
 * again. LoadView swaps the canvas object for one read from a file, which has its place and size
 * from m_Settings only after the Apply that follows. Run opens the undo scope before the first
 * change and commits it only when the dialog is closed with 'ok  '.
 */
#include "library/views/canvas_dialog.h"

#include <cmath>

#include "document/pages/page.h"
#include "foundation/localized_text.h"
#include "geometry/plane.h"
#include "geometry/units.h"
#include "ui/dialogs/file_dialog.h"
#include "ui/dialogs/message_box.h"
#include "workspace/settings/app_folders.h"
#include "workspace/settings/app_settings.h"
#include "workspace/tables/command_table.h"
#include "workspace/tools/tool_canvas.h"
#include "workspace/undo_scope.h"
#include "workspace/workspace.h"

namespace {

using Dialog = JOV_VektMyCanvasDialog;
using Folders = JOV_VektAppFolders;

enum Texts : unsigned {
  kProgram = 10000,
  kNoTemplate = 122035,
  kCustomSize = 122036,
  kStep = 125600
};

constexpr double kSmallestSide = 0.1;

/// Templates count their angle to the left, and fields to the right.
double TurnRound(double angle) { return std::fmod(360 - angle, 360); }

/// Along the template's own axes, however it is turned.
void Flip(JOV_VektObjectCanvas& canvas, bool bHorizontal) {
  // The angle isn't put back here. The caller's m_Settings still holds it, and the Apply at the
  // end of OnCommand turns the canvas again.
  JOV_VektCanvasSettings upright = canvas.GetSettings();
  upright.angle = 0;
  canvas.ApplySettings(upright);
  bHorizontal ? canvas.FlipHorizontal() : canvas.FlipVertical();
}

/// Of a shirt, in a view that was fitted to the mat, there would be nothing to see but grey.
void ShowWhole(ToolCanvas& view, const JOV_Rect<double>& bounds, JOV_Point<double> mat) {
  // In inches, like the mat. A template of 20 by 28 centred on a mat of 12 by 12 starts at -4, -8,
  // so the union is 20 by 28 and the view zooms to it. A template within the mat leaves a union of
  // 12 by 12, and the zoom stays as it is.
  const JOV_Rect<double> all =
      Unite(bounds / kDocumentUnitsPerInch, JOV_Rect<double>(0, 0, mat.x, mat.y));
  if (all.Width() <= mat.x && all.Height() <= mat.y) return;
  view.ZoomToRect(Grown(all, std::max(all.Width(), all.Height()) / 30));
}

const CommandRows kCommands{
    {.code = 'mCnv', .run = [](Workspace& workspace) { Dialog(workspace).Run(); }}};

}  // namespace

Dialog::JOV_VektMyCanvasDialog(Workspace& workspace)
    : m_Workspace(workspace),
      m_Catalogue(Folders::GetFile(Folders::kData, "Mats.dat"),
                  Folders::Get(Folders::kDeliveredMats)),
      m_Browser(workspace, LibraryKind::kTemplates),
      m_Fields(this, workspace.GetCurrentData()->GetUnits(), kSmallestSide) {
  // Holds only for a page without a canvas; otherwise the canvas's own settings replace it.
  m_Settings.keepRatio = true;
  if (const JOV_VektObjectCanvas* canvas = GetCanvas()) {
    m_Settings = canvas->GetSettings();
    m_Template = m_Catalogue.Find(canvas->GetSourcePath());
  }
  m_Browser.m_EventUse.Attach(this, &Dialog::ChooseFile);
}

// Looked up anew each time, because LoadView and 'bRem' replace the page's canvas object and a
// kept pointer would dangle.
JOV_VektObjectCanvas* Dialog::GetCanvas() const {
  return m_Workspace.GetCurrentPage()->GetCanvasObject();
}

bool Dialog::Run() {
  JOV_VektPage& page = *m_Workspace.GetCurrentPage();
  UndoScope step(m_Workspace, kStep);
  // The canvas is made visible for the time of the dialog, so that a choice can be seen. If there
  // is none at the end, this decides whether the page goes back to hidden: it stays visible only
  // if it was so without a canvas before, and not when the user has just removed one.
  const bool wasShownWithout = page.IsCanvasVisible() && !GetCanvas();
  page.SetCanvasVisible(true);
  if (GetCanvas()) GetCanvas()->SetVisible(true);
  if (DoModal("JOVNS_VektMyCanvasWindowController", m_Workspace.GetOwner()) != 'ok  ') return false;
  page.SetCanvasVisible(GetCanvas() || wasShownWithout);
  step.Commit();
  if (ToolCanvas* view = m_Workspace.GetCanvas(); view && GetCanvas())
    ShowWhole(*view, GetCanvas()->GetBounds(), m_Workspace.GetCurrentData()->GetMatSizeOriented());
  return true;
}

void Dialog::InitControls() {
  m_Browser.Create(this, 'vLib');
  m_Browser.Watch(true);
  if (GetCanvas()) m_Browser.ShowPath(GetCanvas()->GetSourcePath());
  m_Workspace.Notify(Workspace::kObjects);
}

// Serves both ways: Show displays the values, and Read writes the user's input through them into
// m_Settings. The angle comes from the caller because the fields show it turned round.
PlacementFields::Values Dialog::GetValues(double& angle) {
  return {m_Settings.x, m_Settings.y, m_Settings.width, m_Settings.height, angle};
}

void Dialog::UpdateControls() {
  // Answers the row of the current name, or the number of items if none has it. Names are compared
  // untranslated.
  const auto fill = [](JOV_ControlDropList& list, const auto& items, const JOV_String& current) {
    list.ResetContent();
    for (const auto& item : items) list.AddString(TranslateName(item.name));
    list.Enable(items.size() > 1);
    return std::ranges::find_if(items, [&](auto& item) { return item.name == current; }) -
           items.begin();
  };
  m_View.SetCurSel(fill(m_View, m_Template.views, m_Settings.viewName));
  const long size = fill(m_Size, m_Template.sizes, m_Settings.sizeName);
  // With three listed sizes and none that matches, size is 3, which is also the count. The row
  // added here becomes row 3, so the selection below falls on it.
  if (GetCanvas() && size == m_Size.GetCount()) m_Size.AddStringById(kCustomSize);
  m_Size.SetCurSel(size);
  double angle = TurnRound(m_Settings.angle);
  m_Fields.Show(GetValues(angle));
  m_Fields.keepRatio.SetCheck(m_Settings.keepRatio);
  m_FlipH.SetCheck(m_Settings.flipHorizontal);
  m_FlipV.SetCheck(m_Settings.flipVertical);
  m_Fill.SetCheck(m_Settings.useFillColor);
  m_Color.SetColor(m_Settings.fillColor);

  const bool hasOne = GetCanvas() != nullptr;
  m_Fields.Enable(hasOne);
  for (JOV_Control* control :
       std::initializer_list<JOV_Control*>{&m_FlipH, &m_FlipV, &m_Fill, &m_Remove})
    control->Enable(hasOne);
  m_Color.Enable(hasOne && m_Settings.useFillColor);
}

void Dialog::Apply() {
  if (JOV_VektObjectCanvas* canvas = GetCanvas()) {
    // Both sides are known here, so neither must follow the other.
    JOV_VektCanvasSettings exact = m_Settings;
    exact.keepRatio = false;
    canvas->ApplySettings(exact);
    // Leaves the user's own keepRatio on the canvas, which the exact copy had switched off.
    canvas->SetSettings(m_Settings);
  }
  m_Workspace.Notify(Workspace::kObjects);
  UpdateControls();
}

JOV_VektObjectCanvas* Dialog::LoadView(const MatTemplate::View& view, bool bFlipped) {
  std::unique_ptr<JOV_VektObject> drawing =
      MatTemplate::Load(view, {.svgResolution = double(m_Workspace.GetSettings().GetSvgDpi())});
  if (!drawing) {
    JOV_MessageBox(this, kProgram, kNoTemplate, view.file.GetFileName().c_str());
    return nullptr;
  }
  auto canvas = std::make_unique<JOV_VektObjectCanvas>();
  if (drawing->IsLayer())
    canvas->TakeChildrenOf(*drawing);
  else
    canvas->AddChild(std::move(drawing));
  canvas->SetSourcePath(view.file);
  canvas->SetName(view.file.GetFileName(JOV_Path::kWithoutExtension));
  // The file holds the drawing unflipped. For another view of the same template the flips are kept
  // and done again on the new canvas; for a new template they are cleared first.
  m_Settings.flipHorizontal &= bFlipped;
  m_Settings.flipVertical &= bFlipped;
  if (m_Settings.flipHorizontal) canvas->FlipHorizontal();
  if (m_Settings.flipVertical) canvas->FlipVertical();
  m_Settings.viewName = view.name;
  m_Workspace.GetCurrentPage()->SetCanvasObject(std::move(canvas));
  // The local pointer was moved to the page, which owns the canvas now.
  return GetCanvas();
}

// Keeps the centre: from x 2 and width 8 to width 4, x becomes 4, and the centre stays at 6. The
// position must be worked out before the old size is overwritten.
void Dialog::Resize(double width, double height) {
  m_Settings.x += (m_Settings.width - width) / 2;
  m_Settings.y += (m_Settings.height - height) / 2;
  m_Settings.width = width;
  m_Settings.height = height;
}

void Dialog::ChooseFile(const JOV_Path& file) {
  MatTemplate chosen = m_Catalogue.Find(file);
  const auto view =
      std::ranges::find_if(chosen.views, [&](auto& v) { return v.file.IsSameFile(file); });
  // Files outside the library have the id 0, so two of them never count as views of one template.
  // Another view keeps place, size, angle and flips.
  const bool isOtherView = chosen.id != 0 && chosen.id == m_Template.id;
  const JOV_VektObjectCanvas* canvas =
      LoadView(view == chosen.views.end() ? chosen.views[0] : *view, isOtherView);
  if (!canvas) return;
  m_Template = std::move(chosen);
  if (isOtherView) return Apply();

  // In its true size, in the middle of the mat.
  const JOV_Point<double> size = canvas->GetSize();
  const JOV_Point<double> mat = m_Workspace.GetCurrentData()->GetMatSizeOriented();
  m_Settings.id = m_Template.id;
  m_Settings.source = m_Template.id ? m_Settings.kLibrary : m_Settings.kFile;
  m_Settings.x = (mat.x - (m_Settings.width = size.x)) / 2;
  m_Settings.y = (mat.y - (m_Settings.height = size.y)) / 2;
  m_Settings.angle = 0;
  // The name is set only if a listed size is within 0.05 on both sides: a file of 8.03 by 6.01
  // passes for 8 by 6. Otherwise it stays empty and the list shows the custom row.
  m_Settings.sizeName.Clear();
  for (const MatTemplate::Size& listed : m_Template.sizes)
    if (std::abs(listed.width - size.x) < 0.05 && std::abs(listed.height - size.y) < 0.05)
      m_Settings.sizeName = listed.name;
  Apply();
}

bool Dialog::OnCommand(long id) {
  // No selection, -1, becomes a huge number here, and the custom row equals the number of sizes,
  // so the one check in 'mSiz' catches both.
  const auto size = size_t(m_Size.GetCurSel());
  switch (id) {
    case 'bFil':
      if (JOV_FileOpenDialog dialog; dialog.DoModal(this)) {
        ChooseFile(dialog.GetPath());
        m_Browser.GetView().SelectItem(-1);
        if (GetCanvas()) m_Browser.ShowPath(GetCanvas()->GetSourcePath());
      }
      break;
    case 'bRem':
      m_Workspace.GetCurrentPage()->SetCanvasObject(nullptr);
      // Otherwise choosing the same template again would count as another view and take over the
      // old place and size.
      m_Template = {};
      m_Browser.GetView().SelectItem(-1);
      break;
    case 'mViw':
      // If the file can't be read, viewName is unchanged, and the Apply below sets the list back
      // to the view on the page.
      LoadView(m_Template.views[size_t(m_View.GetCurSel())], true);
      break;
    case 'mSiz':
      if (size >= m_Template.sizes.size()) break;
      m_Settings.sizeName = m_Template.sizes[size].name;
      Resize(m_Template.sizes[size].width, m_Template.sizes[size].height);
      break;
    case 'cFlH':
    case 'cFlV':
      // Needs a canvas, which holds because UpdateControls enables these boxes only when there is
      // one.
      Flip(*GetCanvas(), id == 'cFlH');
      m_Settings.flipHorizontal = m_FlipH.GetCheck();
      m_Settings.flipVertical = m_FlipV.GetCheck();
      break;
    case 'cKep':
    case 'cFil':
    case 'bCol':
      m_Settings.keepRatio = m_Fields.keepRatio.GetCheck();
      m_Settings.useFillColor = m_Fill.GetCheck();
      m_Settings.fillColor = m_Color.GetColor();
      break;
    default:
      return false;
  }
  Apply();
  return true;
}

void Dialog::OnEditEnd(long id) {
  double angle = TurnRound(m_Settings.angle);
  m_Fields.Read(id, GetValues(angle));
  // 30 in the field is stored as 330. Other fields leave the stored angle untouched.
  if (id == 'eAng') m_Settings.angle = TurnRound(angle);
  if (id == 'eWid' || id == 'eHei') m_Settings.sizeName.Clear();
  Apply();
}
