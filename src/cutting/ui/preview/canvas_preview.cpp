/*
 * Builds the canvas preview from copies of the page's objects and keeps a small option window in
 * step with it. The command opens that window or ends a running preview. Opening collects the
 * content, hands it to the canvas and only then subscribes to changes, which close the window
 * again. Each check box is bound by its index to an app setting, and a click stores them all and
 * collects the content anew. The canvas reports the end through onEnd, where OnEnded stores the
 * window's position, drops the subscription and hides the window.
 */
#include "cutting/ui/preview/canvas_preview.h"

#include "cutting/models/user_cutters.h"
#include "cutting/ui/run/cut_session.h"
#include "document/current_cutter.h"
#include "document/operations/results.h"
#include "document/operations/sources.h"
#include "document/output/output_tree.h"
#include "document/pages/page.h"
#include "document/pages/page_tiles.h"
#include "document/paths/path_polygons.h"
#include "foundation/system.h"
#include "geometry/units.h"
#include "workspace/canvas/page_previews.h"
#include "workspace/settings/app_settings.h"
#include "workspace/tables/command_table.h"
#include "workspace/workspace.h"

namespace {

using Dialog = JOV_VektPreviewOptionsDialog4;
using Settings = JOV_VektAppSettings;

/// In the order of the check boxes.
constexpr bool Settings::*kChoices[] = {
    &Settings::show_preview_cut,           &Settings::show_preview_draw,
    &Settings::show_preview_print,         &Settings::show_preview_reg_marks,
    &Settings::show_preview_print_margins, &Settings::show_preview_pen_colors,
    &Settings::show_preview_nodes};

bool HasMarks() { return GetCurrentCutter() && GetCurrentCutter()->HasMarks(); }

/// As a cut crops the page now. What is cut in tiles may reach beyond the mat.
JOV_VektCutJobObjects::SETTINGS GetPreviewSettings(const Workspace& workspace) {
  // These settings stay as they are unless tiles are on and really divide the page; only then does
  // the area become the bounds of all tiles, converted from document units to inches.
  auto settings = GetOutputSettings(workspace, GetUserCutters().GetCurrent());
  if (!workspace.GetSettings().cuttiles) return settings;
  const JOV_VektPage& page = *workspace.GetCurrentPage();
  JOV_VektTilingData tiling = page.GetTilingData();  // the page's own are fitted by a cut
  FitTilesToPage(tiling, page);
  if (tiling.IsDivided())
    settings.area = JOV_Rect<double>(tiling.GetCutBounds()) / kDocumentUnitsPerInch;
  return settings;
}

CutPreviewContent CollectContent(Workspace& workspace) {
  JOV_VektObject& root = workspace.GetCurrentPage()->GetRoot();
  CutPreviewContent content{.bNodes = workspace.GetSettings().show_preview_nodes,
                            .bMarks = HasMarks()};
  JOV_VektCutJobObjects output;
  output.AddCuttableObjects(root);
  output.SetUp(GetPreviewSettings(workspace));
  // VisitCut hands over single paths, and a run of paths from one object is gathered into one
  // output object. As last starts as null, the first path always makes one, so paths is set before
  // its first use. Moving the pointer into the vector leaves the object where it is, so paths
  // stays valid while content.cut grows.
  const JOV_VektObject* last = nullptr;
  JOV_VektPathList* paths = nullptr;
  output.VisitCut(output.FilterObjects(output.kSkipImages | output.kSkipPrintOnly),
                  [&](const JOV_VektPath& path, const JOV_VektObject& object) {
                    if (std::exchange(last, &object) != &object) {
                      ObjectPointer rest = MakeOutputLike(object);
                      paths = &rest->GetOwnPaths();
                      content.cut.push_back(std::move(rest));
                    }
                    AddCopy(*paths, path);
                  });
  for (const JOV_VektObject* object : GetSeenLeaves(root, kCollectVisible))
    if (object->GetAppearance().weld && object->CanBeCut())
      content.welded.push_back(object->Clone());
  if (workspace.GetSettings().show_preview_print) {
    content.printed = MakeOutputTree(root, kPrinted);
    WeldMarked(*content.printed);
  }
  return content;
}

const CommandRows kCommands{
    {.code = 'mPrv',
     .run =
         [](Workspace& workspace) {
           ToolCanvas& canvas = *workspace.GetCanvas();
           canvas.IsPreviewing() ? canvas.EndPreview() : workspace.Get<Dialog>().Open();
         },
     .enabled =
         [](Workspace& workspace) { return HasDocument(workspace) && workspace.GetCanvas(); }}};

}  // namespace

Dialog::JOV_VektPreviewOptionsDialog4(Workspace& workspace) : m_Workspace(workspace) {}

void Dialog::Open() {
  if (!GetImpl()) CreateModeless(kForm, m_Workspace.GetOwner());
  UpdateControls();
  // Changes still waiting are delivered before the subscription below exists; otherwise they would
  // reach it and close the preview that has just opened.
  m_Workspace.DeliverNotifications();
  ShowOnCanvas();
  // What is shown are copies, which would no longer be true.
  m_Changes = m_Workspace.Subscribe(
      Workspace::kObjects | Workspace::kPages | Workspace::kMat | Workspace::kCutter,
      [this](unsigned) { OnCommand('ok  '); });

  const Settings& settings = m_Workspace.GetSettings();
  const JOV_Rect<long> screen = SysGetScreenWorkArea();
  // A -1 in either coordinate means that no position is stored. Each coordinate is checked on its
  // own: with a right edge of 1920, a stored x of 2000 becomes 0 while a good y is kept.
  if (settings.preview_window_x != -1 && settings.preview_window_y != -1) {
    const auto keepInSight = [](long at, long end) { return at < 0 || at > end ? 0 : at; };
    SetPos(keepInSight(settings.preview_window_x, screen.right),
           keepInSight(settings.preview_window_y, screen.bottom));
  } else if (const JOV_Dialog* owner = m_Workspace.GetOwner()) {
    JOV_Rect<long> around;
    owner->GetScreenRect(around);
    SetPos(around.right - GetWidth() - 40, around.top + 140);
  }
  Show(true);
}

void Dialog::ShowOnCanvas() {
  ToolCanvas::Preview preview = MakeCutPreview(m_Workspace, CollectContent(m_Workspace));
  preview.onEnd = [this] { OnEnded(); };
  m_Workspace.GetCanvas()->ShowPreview(std::move(preview));
}

void Dialog::OnEnded() {
  JOV_Rect<long> rect;
  GetRect(rect);
  m_Workspace.GetSettings().preview_window_x = int(rect.left);
  m_Workspace.GetSettings().preview_window_y = int(rect.top);
  m_Changes = {};
  Hide();
}

void Dialog::InitControls() {
  m_Colors[0].FillColor(JOV_Color::kRed);
  m_Colors[1].FillColor(JOV_Color::kBlue);
  m_Colors[2].FillColor(JOV_Color::kBlack);
}

void Dialog::UpdateControls() {
  for (size_t i = 0; i < std::size(kChoices); ++i)
    m_Checks[i].SetCheck(m_Workspace.GetSettings().*kChoices[i]);
  // Index 3 is the check box for registration marks in the order of kChoices, so both arrays must
  // change together.
  m_Checks[3].Enable(HasMarks());
}

bool Dialog::OnCommand(long id) {
  // The close box, a change of the document and the button itself all come through here.
  if (id == 'ok  ') {
    if (ToolCanvas* canvas = m_Workspace.GetCanvas()) canvas->EndPreview();
    EndModal(id);
    return true;
  }
  for (size_t i = 0; i < std::size(kChoices); ++i)
    m_Workspace.GetSettings().*kChoices[i] = m_Checks[i].GetCheck();
  if (m_Workspace.GetCanvas()) ShowOnCanvas();
  return true;
}
