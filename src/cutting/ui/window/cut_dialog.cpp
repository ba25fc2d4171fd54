/*
 * Runs the cut window: it ties five tabs, a preview and the machine's buttons to one session. A
 * change in a tab comes in as an event and leads to ShowJobs, which rebuilds the jobs and
 * everything derived from them; slider moves get there through a timer. Buttons that need jobs
 * pass CheckJobs first, and Leave ends the modal loop with the code that Run returns. The window
 * is created once and serves later runs as well.
 */
#include "cutting/ui/window/cut_dialog.h"

#include "cutting/ui/form_rows.h"
#include "cutting/ui/run/cut_session.h"
#include "cutting/ui/run/machine_windows.h"
#include "cutting/ui/window/order_dialog.h"
#include "cutting/ui/window/save_dialog.h"
#include "formats/cut_review.h"
#include "workspace/length_fields.h"

namespace {

enum Texts : unsigned {
  kGeneral = 1192,
  kColors = 1201,
  kTiles = 1202,
  kCopies = 1203,
  kLayers = 1447,
  kThickLines = 135010,
  kOriginMovedOn = 137105,
};

using Dialog = JOV_VektCutSettings2Dialog;

// Timer id. ShowJobs kills the timer that called it, so it fires once for each start.
constexpr long kSliderRests = 'rest';

/// Of a machine that begins each job behind the one before, on a new mat too.
std::string DescribeOrigin(const CutSession& session) {
  const JOV_VektCutterSettings& settings = session.GetSettings();
  const double onwards = settings.GetOriginOffset(JOV_VektCutterSettings::Unit::kInches).y;
  if (!settings.GetProfile().forgetsOriginOffset || onwards <= 0) return {};
  const DocumentUnits units = session.document.GetUnits();
  // The offset was read in inches, so 2 inches appear as 50.8 in a document in millimetres.
  return FormatString(kOriginMovedOn, onwards * GetUnitsPerInch(units), GetUnitName(units)).Std();
}

/// They look like areas, and are cut as one slit.
bool HasThickLines(const std::vector<JOV_VektCutJob>& jobs) {
  return std::ranges::any_of(jobs, [](const JOV_VektCutJob& job) {
    return std::ranges::any_of(job.m_vObjects, [&job](const JOV_VektCutJob::Member& member) {
      const JOV_VektObject& line = *member.pObject;
      // The tool is asked for each member, not once for the job, and only lines under a cutting
      // tool count.
      return job.GetToolOf(member).m_nKind == kCutTool && line.HasStroke() && !line.HasFill() &&
             !line.GetAttachment() && IsThickCut(&line);
    });
  });
}

}  // namespace

Dialog::JOV_VektCutSettings2Dialog(CutSession& session) : m_Session(session) {}

long Dialog::Run(JOV_Dialog* owner) {
  m_Session.bToMarks = false;
  // Later runs find the window still there and skip InitControls with its event handlers, which
  // must be attached once only.
  if (!GetImpl()) CreateModeless("JOVNS_VektCutSettingsWindowController", owner);
  // Jobs come before the controls, as in CutPane::Changed, because panes show figures taken from
  // the job list.
  ShowJobs();
  ShowAll();
  return RunModal();
}

void Dialog::InitControls() {
  const auto addTab = [this](auto& pane, unsigned title) {
    pane.CreateChild(pane.kForm, this);
    m_Tabs.AddTab(pane, title);
  };
  // The page with the scroll view becomes the tab, and the pane goes inside it at 'vAll'. The page
  // has to exist before the pane can be its child.
  const auto addScrolledTab = [this](JOV_Dialog& page, auto& pane, unsigned title) {
    page.CreateChild("JOVNS_VektCutSettingsPane_ScrollViewController", this);
    pane.CreateChild(pane.kForm, &page, 'vAll');
    m_Tabs.AddTab(page, title);
  };
  addScrolledTab(m_GeneralPage, m_General, kGeneral);
  addTab(m_Layers, kLayers);
  addTab(m_Colors, kColors);
  addTab(m_Tiles, kTiles);
  addScrolledTab(m_CopiesPage, m_Copies, kCopies);
  // Selected before the handler below is attached, so this first choice builds nothing; Run does
  // that.
  m_Tabs.SetCurSel(0);
  m_Tabs.m_EventTabChanged.Attach([this](JOV_ControlTab&) {
    m_Session.PrepareJobs();
    if (m_Session.jobs.GetJobs().empty()) ShowJobs();  // new groups have none yet
    ShowAll();
  });
  for (CutPane* pane :
       std::initializer_list<CutPane*>{&m_General, &m_Layers, &m_Colors, &m_Tiles, &m_Copies})
    pane->m_EventChanged.Attach([this](CutPane*) { ShowJobs(); });
  // Rebuilding waits 300 ms instead of following every step of a slider.
  m_General.m_EventSliding.Attach([this](CutPane*) { StartTimer(kSliderRests, 300); });
  m_General.m_EventLeave.Attach(this, &Dialog::Leave);
  // The position is kept even while the target button is off, so that 'bTgt' can show the head at
  // once.
  m_General.GetPad().m_EventMoved.Attach([this](JOV_Point<double> head) {
    m_Head = head;
    if (m_Target.GetCheck()) m_Preview.ShowHead(head);
  });
  m_Preview.m_EventPointClicked.Attach(&m_General.GetPad(), &PlacementPad::MoveHeadTo);
  m_Preview.SetFocus();  // what is typed by mistake must not become the blade's offset
}

void Dialog::ShowAll() {
  for (CutPane* pane :
       std::initializer_list<CutPane*>{&m_General, &m_Layers, &m_Colors, &m_Tiles, &m_Copies})
    pane->UpdateControls();
}

void Dialog::ShowJobs() {
  // A rebuild still waiting for the slider is covered by this one.
  KillTimer(kSliderRests);
  m_Session.BuildJobs();
  m_Layers.UpdateControls();  // its rows are places among the groups
  const auto& jobs = m_Session.jobs.GetJobs();
  std::vector<size_t> steps = m_Session.jobs.GetSteps();
  // Counted before the other tiles are dropped: with 4 tiles of 3 steps each the preview gets 3
  // steps but a count of 12.
  const size_t count = steps.size();
  // All tiles are cut at the same place, so one is shown: the chosen one, else the first.
  if (!jobs.empty() && jobs[0].m_rcTile) {
    auto tile = m_Tiles.GetChosenTile();
    // The chosen tile may have gone with the last rebuild, and filtering by it would leave no
    // steps at all.
    if (std::ranges::count(jobs, tile, &JOV_VektCutJob::m_rcTile) == 0) tile = jobs[0].m_rcTile;
    std::erase_if(steps, [&](size_t step) { return jobs[step].m_rcTile != tile; });
  }
  const JOV_VektCutterSettings& settings = m_Session.GetSettings();
  m_Preview.SetData(JOV_VektControlCutPreviewData::Of(m_Session, steps, settings.GetCurrentTool()),
                    count);
  const CutShortfall shortfall = m_Session.jobs.FindShortfall(m_Session.cutter);
  // The text of this shortfall goes under the preview below, so the session records it as told.
  if (shortfall.nWeight == CutShortfall::kTold) m_Session.told = shortfall;
  // Empty notes are dropped and the others get a line each, with no line break before the first.
  std::string notes;
  for (const std::string& note :
       {DescribeOrigin(m_Session), shortfall.sText,
        HasThickLines(jobs) ? JOV_String(kThickLines).Std() : std::string()})
    if (!note.empty()) notes += (notes.empty() ? "" : "\n") + note;
  m_Misfit.SetText(notes);
  m_Misfit.Show(!notes.empty());

  const auto has = [&](long window) {
    return FindMachineWindow(window, m_Session.cutter) != nullptr;
  };
  ShowView(*this, 'bTct', settings.Has(CAP_TEST_CUT_BUTTON));
  // Here and for 'bPct' the capability is not enough: a window for this machine must be found too.
  ShowView(*this, 'bOrg', settings.Has(CAP_ORIGIN_BUTTON) && has('bOrg'));
  ShowView(*this, 'bLzr', settings.GetProfile().placedByPad);
  ShowView(*this, 'bSav', settings.Has(CAP_SAVE_BUTTON));
  ShowView(*this, 'bPct', settings.Has(CAP_PRINT_AND_CUT) && has('bPct'));
  ShowView(*this, 'bCut', !settings.Has2(CAP2_NO_CUT));
  m_Target.Show(m_General.HasPad());
  // The cut mode can take the pad away while the window is open, so the button is released and the
  // head's mark removed.
  if (m_General.HasPad()) return;
  m_Target.SetCheck(false);
  m_Preview.ShowHead({});
}

bool Dialog::CheckJobs(bool bForFile) {
  // Otherwise the timer could rebuild the jobs while a dialog opened after this check is working
  // with them.
  KillTimer(kSliderRests);
  const bool bSomething = m_Session.BuildAndCheckJobs(this, bForFile);
  m_Layers.UpdateControls();
  return bSomething;
}

// The window outlives the run, so its timer and the pad are stopped before the modal loop ends.
void Dialog::Leave(long code) {
  KillTimer(kSliderRests);
  m_General.GetPad().Pause();
  EndModal(code);
}

bool Dialog::OnCommand(long id) {
  if (m_Preview.OnZoomCommand(id)) return true;
  switch (id) {
    case 'bTgt':
      m_Preview.ShowHead(m_Target.GetCheck() ? std::optional(m_Head) : std::nullopt);
      break;
    case 'bPrv':
      if (CheckJobs()) JOV_VektCutPathSorterDialog(m_Session).Run(this);
      break;
    case 'bSav':
      // Evaluated from left to right: the save dialog opens only once the jobs are checked and the
      // shortfall is confirmed. A no at any stage leads to the rebuild below.
      if (CheckJobs(true) && m_Session.ConfirmShortfall(this) &&
          JOV_VektCutterSaveCutDialog(m_Session).Run(this) == 'ok  ')
        Leave(id);
      else
        ShowJobs();  // they were built for the file
      break;
    case 'bCut':
    case 'bLzr':
      if (CheckJobs() && m_Session.ConfirmShortfall(this)) Leave(id == 'bCut' ? 'ok  ' : id);
      break;
    case 'bPct':
      if (CheckJobs()) Leave(id);
      break;
    default:
      // Buttons without a case of their own, and 'not!' from OnClose, end the run with their id as
      // its result.
      Leave(id);
  }
  return true;
}
