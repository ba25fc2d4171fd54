/*
 * Offers the windows around a cutting run as gallery pages filled with sample data. CutPage wraps
 * a callback so that showing the page sets up settings, design, cutter and session in that order,
 * builds the jobs and then hands the session over. The callbacks change settings or jobs first and
 * open their window last, so the window finds its sample state ready. The last three pages need no
 * session and create their dialogs directly.
 */
#include <QApplication>
#include <QTabWidget>
#include <QTimer>
#include <numbers>

#include "cutting/models/user_cutters.h"
#include "cutting/ui/cutters/cutter_manager.h"
#include "cutting/ui/cutters/not_found_dialog.h"
#include "cutting/ui/machine/machine_prompts.h"
#include "cutting/ui/machine/settings_dialog.h"
#include "cutting/ui/preview/canvas_preview.h"
#include "cutting/ui/run/cut_session.h"
#include "cutting/ui/run/progress_dialog.h"
#include "cutting/ui/tools/edit_preset_dialog.h"
#include "cutting/ui/tools/preset_dialogs.h"
#include "cutting/ui/tools/test_cut_dialog.h"
#include "cutting/ui/window/cut_dialog.h"
#include "cutting/ui/window/job_dialog.h"
#include "cutting/ui/window/order_dialog.h"
#include "cutting/ui/window/save_dialog.h"
#include "document/data.h"
#include "document/objects/shape.h"
#include "document/pages/page.h"
#include "gallery.h"
#include "workspace/settings/app_settings.h"
#include "workspace/workspace.h"

namespace {

void AddDesign(JOV_VektPage& page) {
  // The page takes ownership of the shape, so the returned path list is good only while the shape
  // stays on the page. Callers add their outlines through it after the name and colour are set.
  const auto add = [&](const char* name, uint32_t color) -> JOV_VektPathList& {
    JOV_VektObject* shape = page.AddObject(std::make_unique<JOV_VektObjectShape>());
    shape->SetName(name);
    shape->SetFillType(FillType::kColor);
    shape->SetFillColor(JOV_Color(color));
    return shape->GetOwnPaths();
  };
  JOV_VektPathList& frame = add("Frame", 0x905020);
  frame.AddRoundedRect({96, 96, 770, 480}, 40);
  // This second outline lies 30 units inside the first on every side, with a corner radius of 20
  // instead of 40.
  frame.AddRoundedRect({126, 126, 740, 450}, 20);
  add("Sun", 0x20B0F0).AddCircle({180, 170, 400, 390});
  auto star = std::make_unique<JOV_VektPath>();
  for (int i = 0; i < 10; ++i) {
    // Even steps are tips at radius 125, odd ones notches at radius 50, each 36 degrees on from
    // the last. Step 0 gives (570, 175), straight above the centre at (570, 300), because y grows
    // downwards; step 1 gives about (599.4, 259.5).
    const double radius = i % 2 ? 50 : 125, angle = i * std::numbers::pi / 5;
    star->LineTo(570 + radius * std::sin(angle), 300 - radius * std::cos(angle));
  }
  star->Close();
  add("Star", 0x3030D0).AddPath(std::move(star));
}

/// A page that shows something of a run on a small sign, with the first cutter that has this
/// driver.
GalleryPage CutPage(const char* name, Driver driver, std::function<void(CutSession&)> show) {
  // Copies driver and show into the closure, since it has to work after CutPage has returned.
  // Everything made inside is local, so each showing starts afresh and changes to the session
  // don't carry over to the next page.
  return {name, [=] {
            Workspace workspace;
            workspace.GetSettings().SetDefaults();
            AddDesign(*workspace.NewDocument().GetCurrentPage());
            const auto& all = GetCutterCatalogue().GetCutters();
            // The first match in catalogue order wins. The driver passed in must belong to some
            // catalogue cutter, because the iterator is dereferenced straight away.
            JOV_VektCutter* cutter = *std::ranges::find(
                all, driver, [](const auto* cutter) { return cutter->GetProfile().driver; });
            AddUserCutter(*cutter);
            CutSession session(workspace, *cutter);
            // Jobs are built before the callback runs. A callback that changes something the jobs
            // are built from has to build them again, as cut_job does.
            session.BuildJobs();
            show(session);
          }};
}

void ShowTab(CutSession& session, int tab) {
  // Run blocks until the dialog closes, so the tab can't be chosen after it. The zero timer is
  // queued first and fires once the dialog's event loop is turning, when the dialog is the active
  // modal widget and its tab widget can be found.
  QTimer::singleShot(0, qApp, [tab] {
    QApplication::activeModalWidget()->findChild<QTabWidget*>()->setCurrentIndex(tab);
  });
  JOV_VektCutSettings2Dialog(session).Run(nullptr);
}

void ShowCut(CutSession& session) { ShowTab(session, 0); }
void ShowSettings(CutSession& session) { JOV_VektCutterSettingsDialog(session).Run(nullptr); }

// Turns tiling on in two places, the workspace setting and the page's own tiling data, with three
// overlapping columns. Call it before opening the window that is to show the tiles.
void MakeTiles(CutSession& session) {
  session.workspace.GetSettings().cuttiles = true;
  session.page.GetTilingData().SetColumns({.nEven = 3, .dOverlap = 0.2, .bOverlap = true});
}

// CutPage only wraps its callback, so filling this table opens no window by itself. The number
// given to ShowTab is the zero-based index of a tab in the cut dialog.
const GalleryPage s_pages[] = {
    CutPage("cut", Driver::kBrenmoor, ShowCut),
    CutPage("cut_lists", Driver::kTovak, ShowCut),
    CutPage("cut_two_holders", Driver::kKnkForce, ShowCut),
    CutPage("cut_mat", Driver::kSilhouetteCameo3, ShowCut),
    CutPage("cut_pad", Driver::kSizzixEclips2,
            [](CutSession& session) {
              session.GetSettings().m_nCutMode = CutMode::kOrigin;
              ShowCut(session);
            }),
    CutPage("cut_layers", Driver::kBrenmoor,
            [](CutSession& session) {
              session.workspace.GetSettings().cutmpreset = true;
              // Runs after the setting is switched on and before the groups are read. Expanding
              // group 0 needs at least one group to be there by then.
              session.PrepareJobs();
              session.jobs.GetMaterialPresetGroups().GetGroups()[0].bExpanded = true;
              ShowTab(session, 1);
            }),
    CutPage("cut_colours", Driver::kBrenmoor, [](CutSession& session) { ShowTab(session, 2); }),
    CutPage("cut_tiles", Driver::kBrenmoor,
            [](CutSession& session) {
              MakeTiles(session);
              ShowTab(session, 3);
            }),
    CutPage("cut_copies", Driver::kBrenmoor,
            [](CutSession& session) {
              session.GetSettings().m_nCutMode = CutMode::kOrigin;
              // Copies are enabled first, then given their area and told to fill it, all before
              // the dialog is created.
              session.jobs.SetCopiesEnabled(true);
              session.jobs.SetCopyArea(24, 18);
              session.jobs.SetCopyFill(true);
              ShowTab(session, 4);
            }),
    CutPage("cut_job", Driver::kBrenmoor,
            [](CutSession& session) {
              session.workspace.GetSettings().cutcolor_j = 1;
              // CutPage has already built the jobs with the old value of cutcolor_j, so they are
              // built again to take in the new one.
              session.BuildJobs();
              JOV_VektCutColorJobDialog4(session, 1).Run(nullptr);
            }),
    CutPage("cut_order", Driver::kBrenmoor,
            [](CutSession& session) { JOV_VektCutPathSorterDialog(session).Run(nullptr); }),
    CutPage("cut_save", Driver::kTovak,
            [](CutSession& session) { JOV_VektCutterSaveCutDialog(session).Run(nullptr); }),
    CutPage("cut_test", Driver::kTovak,
            [](CutSession& session) { JOV_VektCutterTestCutDialog(session).Run(nullptr); }),
    CutPage("cut_tiling", Driver::kBrenmoor,
            [](CutSession& session) {
              MakeTiles(session);
              // Opens the window through the workspace's command code rather than by creating a
              // dialog, so MakeTiles has to have set the columns beforehand.
              session.workspace.Run('mOTl');
            }),
    CutPage("cut_material", Driver::kBrenmoor,
            [](CutSession& session) {
              JOV_VektEditMaterialPresetDialog(session.workspace, session.cutter, 0, kCutTool, {})
                  .Run(nullptr);
            }),
    CutPage("cut_new_material", Driver::kBrenmoor,
            [](CutSession& session) {
              JOV_VektCutAddPreset4Dialog(session.workspace, session.cutter,
                                          {"Glitter vinyl", 5, 60, kCutTool})
                  .Run(nullptr);
            }),
    CutPage("cutter_settings", Driver::kBrenmoor, ShowSettings),
    CutPage("cutter_settings_full", Driver::kSizzixEclips2, ShowSettings),
    CutPage(
        "cutter_manager", Driver::kBrenmoor,
        [](CutSession& session) { JOV_VektCutterManagerDialog(session.workspace).Run(nullptr); }),
    CutPage("cutter_not_found", Driver::kBrenmoor,
            [](CutSession& session) {
              // The device is put into a job before the dialog is given it, so the dialog meets a
              // device that is already at work.
              session.GetDevice().BeginJob();
              JOV_VektCutterNotFoundDialog(session.GetDevice()).Run(nullptr);
            }),
    CutPage(
        "cutter_choose", Driver::kBrenmoor,
        [](CutSession& session) { JOV_VektChooseCutterDialog(session.workspace).Run(nullptr); }),
    CutPage(
        "cutter_add", Driver::kBrenmoor,
        [](CutSession& session) { JOV_VektCutterChooseDialog(session.workspace).Run(nullptr); }),
    CutPage("cutter_port", Driver::kBrenmoor,
            [](CutSession& session) { JOV_VektCutterPortDialog(session).Run(nullptr); }),
    CutPage("cut_paper", Driver::kEcraft,
            [](CutSession& session) {
              JOV_VektEcraftPaperModeDialog(session.GetSettings()).Run(nullptr);
            }),
    CutPage("cut_new_blade", Driver::kBrenmoor,
            [](CutSession& session) {
              JOV_VektCutterSettings& settings = session.GetSettings();
              JOV_VektCutAddBladePreset4Dialog(settings, settings.GetBladePresets(0).GetCurrent())
                  .Run(nullptr);
            }),
    CutPage("cut_preview_options", Driver::kBrenmoor,
            [](CutSession& session) {
              JOV_VektPreviewOptionsDialog4(session.workspace)
                  .DoModal(JOV_VektPreviewOptionsDialog4::kForm);
            }),
    CutPage("send_to_page", Driver::kBrenmoor,
            [](CutSession& session) {
              // The extra page gives the document somewhere to send objects to. Page 0 is then
              // selected again, its objects are selected, and the workspace is told of the
              // selection before the command runs.
              session.document.AppendNewPage();
              session.workspace.SelectPage(0);
              session.page.SelectAll();
              session.workspace.Notify(Workspace::kSelection);
              session.workspace.Run('mLyv');
            }),
    {"cut_repeat", [] { JOV_VektCutRepeatDialog().Run(nullptr); }},
    {"cut_insert_blade", [] { JOV_VektInsertBladeDialog().Run(nullptr); }},
    {"cut_progress",
     [] {
       JOV_VektProgressDialog progress(nullptr);
       progress.SetStatus("Cutting…");
       // The range comes before the value, so 4 is taken on a scale of 0 to 10 and the bar stands
       // at 40 percent.
       progress.SetRange(0, 10);
       progress.SetProgress(4);
       progress.SetCanPause(true);
       // The work never moves the bar. It looks for a cancel every 20 milliseconds and ends only
       // then, which keeps the window open with its progress fixed.
       progress.Run([&] {
         while (!progress.IsCancelled()) std::this_thread::sleep_for(std::chrono::milliseconds(20));
       });
     }},
};

}  // namespace
