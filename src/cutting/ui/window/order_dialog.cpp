/*
 * Lets the user choose how the paths of a job are ordered, and plays that order back over a
 * preview. ShowJob makes the task of the chosen step, and Sort builds the sequence from it and
 * fills both the list of paths and the preview's rows, which share one numbering. m_Position is
 * the clock of the replay: its value divided by the steps per row gives the row, and the remainder
 * gives the phase. SetState runs the timer and rewinds. The options are edited in m_Options, and
 * the document gets them in UpdateData.
 */
#include "cutting/ui/window/order_dialog.h"

#include "cutting/ui/form_rows.h"
#include "cutting/ui/run/cut_session.h"
#include "cutting/ui/window/colors_pane.h"
#include "cutting/ui/window/job_dialog.h"
#include "document/data.h"
#include "document/objects/shown_name.h"
#include "document/pages/page.h"
#include "foundation/localized_text.h"
#include "workspace/length_fields.h"
#include "workspace/workspace.h"

namespace {

enum Texts : unsigned { kPaths = 111045, kUnnamed = 112029 };

using Dialog = JOV_VektCutPathSorterDialog;
using Preview = JOV_VektControlCutPathSorterPreview;
using Point = JOV_Point<double>;

constexpr long kReplay = 1;
// The indices are those of the list that InitControls fills, so the two must be kept in the same
// order.
constexpr int kStepMs[] = {1000, 500, 300};  // by the list of speeds
constexpr double kWidestBand = 1000;         // inches
// Indexed by the nAction of an outline, so the order has to follow that enum and a new action
// needs an entry here. An empty text adds nothing to the name.
constexpr const char* kActions[] = {
    "", "", " (score)", " (flexcut summa)", " (flexcut tovak)", " (crease)"};

Point GetEnd(const JOV_VektPath& path) {
  // A closed path comes back to its first node, which is where the tool is when it is done.
  return (path.IsClosed() ? path.GetNodes().front() : path.GetNodes().back()).Position();
}

}  // namespace

void Preview::ShowStep(Step step) {
  m_Step = step;
  Redraw();
}

void Preview::DrawOverlay(JOV_GfxContext2d& context) {
  constexpr uint32_t kColors[] = {0x000000, 0x70D870, 0x00B000, 0x00B000, 0x0000FF};  // by Phase
  const auto [row, phase, firstDone] = m_Step;
  // Also covers a step kept from a longer list, after the rows have been replaced.
  if (row < 0 || row >= std::ssize(vRows)) return;
  context.Save();
  GetView().ApplyTo(context);
  // The context is scaled by the view, so dividing keeps the line equally wide at each zoom: at a
  // scale of 4 the width is 0.5.
  context.SetLineWidth(2 / GetView().scale);
  // Paths before the current row count as done and take the colour of kCut; the row itself takes
  // that of its phase.
  for (long i = firstDone; i <= row; ++i) {
    vRows[i]->path.AddTo(context);
    context.SetColor(kColors[i < row ? kCut : phase]);
    context.Stroke();
  }
  // The way of the lifted tool, from the end of the path before, or from the origin for the first
  // row. kMoving draws half of it and kArrived all: from 0 to 10 the line ends at 5 and then at
  // 10. No colour is set, so it keeps that of the row drawn last.
  if (phase == kMoving || phase == kArrived) {
    const Point from = row > 0 ? GetEnd(vRows[row - 1]->path) : origin;
    const Point to = from + (vRows[row]->path.GetNodes().front().Position() - from) *
                                (phase == kMoving ? 0.5 : 1);
    context.MoveTo(from.x, from.y);
    context.DashedLineTo(to.x, to.y, 5 / GetView().scale);
    context.Stroke();
  }
  context.Restore();
}

Dialog::JOV_VektCutPathSorterDialog(CutSession& session)
    : m_Session(session), m_Options(session.document.GetCutOrderOptions()) {}

void Dialog::InitControls() {
  // All titles are collected before the list is filled, since a double can be found only when the
  // later ones are known as well.
  std::vector<std::string> titles;
  for (const size_t step : m_Session.jobs.GetSteps())
    titles.push_back(GetJobTitle(m_Session, step).Std());
  for (const size_t step : m_Session.jobs.GetSteps()) {
    // One string is added for each step, so the count so far is the index of this one.
    std::string title = titles[m_Job.GetCount()];
    // One colour may be drawn on several cards, and with several pens.
    if (std::ranges::count(titles, title) > 1) {
      if (const auto* color = m_Session.jobs.GetColorBelow(step))
        title += " (" + GetColorName(*color).Std() + ")";
      if (const auto* drawn = m_Session.jobs.GetAt(step)->FindDrawn();
          drawn && !drawn->pPen->name.IsEmpty())
        title += ", " + GetPenTitle(*drawn->pPen).Std();
    }
    m_Job.AddString(FormatString("%i. %s", int(m_Job.GetCount()) + 1, title.c_str()));
  }
  m_Job.SetCurSel(0);
  ShowRow(*this, 'mJob', m_Job.GetCount() > 1);
  // The index in this list is stored as nSortType, so the order of the texts is part of the saved
  // option.
  FillList(m_Sort, {123230, 123231, 123232, 123233});
  FillList(m_Speed, {1197, 1009, 1198});
  m_Speed.SetCurSel(1);
  m_Sort.SetCurSel(m_Options.nSortType);
  m_Compound.SetCheck(m_Options.bKeepCompoundPaths);
  m_InnerFirst.SetCheck(m_Options.bInnerPathsFirst);
  m_Bands.SetCheck(m_Options.bMinimizeRoller);
  m_Band.AttachSpinner(0.001, 10 * GetUnitsPerInch(m_Session.document.GetUnits()));
  m_Paths.AppendColumn({.strTitle = JOV_String(kPaths), .nWidth = 290});
  // A click on a row stops a running replay and puts the slider at the row's first step.
  // m_nFirstPlayed moves there too, so that no earlier path is drawn and a replay goes on from
  // here.
  m_Paths.m_EventSelChanged.Attach([this](long row) {
    if (row < 0) return;
    if (m_nState == State::kPlaying) SetState(State::kPaused);
    m_Position.SetPos(row * GetStepsPerRow());
    m_Preview.ShowStep({row, Preview::kChosen, m_nFirstPlayed = row});
  });
  m_Preview.SetLook({.drawFlags = kDrawStroke | kDrawStrokeColor | kDrawHairline | kDrawUnstroked,
                     .stroke = JOV_Color(150, 150, 150),
                     .grid = Preview::kNoGrid});
  ShowJob();
}

void Dialog::ShowJob() {
  const size_t first = m_Session.jobs.GetSteps()[m_Job.GetCurSel()];
  m_Task = m_Session.MakeTask(first);
  m_Preview.origin = JobPlacement(m_Task->cutter, m_Task->layout).GetStart();
  std::vector<JOV_VektObject*> objects;
  // The jobs of a step lie one after another. With first at 2 and three parts, the objects are
  // those of jobs 2, 3 and 4.
  for (size_t i = 0; i < m_Task->vParts.size(); ++i)
    std::ranges::copy(m_Session.jobs.GetAt(first + i)->CollectObjects(),
                      std::back_inserter(objects));
  m_Preview.SetObjects(objects);
  Sort();
}

void Dialog::Sort() {
  // The options must be in the task before the sequence is made from it. The rows come from that
  // sequence, so they are emptied before it is replaced.
  m_Task->order = m_Options;
  m_Preview.vRows.clear();
  m_Paths.DeleteAllItems();
  m_Sequence.emplace(*m_Task);
  for (const auto& [outline, bInner] : m_Sequence->vSteps) {
    // The id may find no object on the page, and the row then gets the text for unnamed ones.
    JOV_VektObject* object = m_Session.page.FindObjectById(outline->nObjectId);
    m_Preview.vRows.push_back(outline);
    m_Paths.AppendItem({.strText = FormatString(
                            "%zu %s%s", m_Preview.vRows.size(),
                            (object ? GetShownName(*object) : JOV_String(kUnnamed).Std()).c_str(),
                            TranslateName(kActions[int(outline->nAction)]).c_str())});
  }
  const DocumentUnits units = m_Session.document.GetUnits();
  // Writes the value in use back to the field, so an entry that was refused or raised is corrected
  // on screen.
  ShowLength(m_Band, units, m_Options.fRollerBand, GetDecimals(units));
  m_Band.Enable(m_Options.bMinimizeRoller);
  // Comes last, as the slider's range is taken from the number of rows.
  SetState(State::kStopped);
}

void Dialog::SetState(State state) {
  m_nState = state;
  m_Play.SetImage(state == State::kPlaying ? "pause" : "play");
  // Starting the timer reads the speed anew, which is why OnCommand can set the same state again
  // to change the pace.
  state == State::kPlaying ? StartTimer(kReplay, kStepMs[m_Speed.GetCurSel()]) : KillTimer(kReplay);
  // Pausing keeps the slider, the selection and the picture; the lines below rewind them.
  if (state != State::kStopped) return;
  // With 3 steps per row and 4 rows the range is 0 to 12. The last value belongs to no row: 12 / 3
  // is 4, so ShowPosition leaves the finished picture standing.
  m_Position.SetRange(0, GetStepsPerRow() * std::ssize(m_Preview.vRows));
  m_Position.SetPos(m_nFirstPlayed = 0);
  m_Paths.DeselectAll();
  m_Preview.ShowStep({});
}

void Dialog::ShowPosition(bool bReplaying) {
  const long steps = GetStepsPerRow(), row = m_Position.GetPos() / steps;
  if (row >= std::ssize(m_Preview.vRows)) return;
  // A replay keeps the row it began with, so the paths done since then stay visible. Moving the
  // slider by hand shows the one row alone.
  if (!bReplaying) m_nFirstPlayed = row;
  m_Paths.SelectItem(row);
  m_Paths.EnsureVisible(row);
  // Counts back from kCut, so that a row's last step is the cut whatever the number of steps. With
  // 3 steps the phases are kCut - 2, kCut - 1 and kCut; with 1 it is kCut at once.
  m_Preview.ShowStep({row, Preview::Phase(Preview::kCut + 1 - steps + m_Position.GetPos() % steps),
                      m_nFirstPlayed});
}

void Dialog::OnTimer(long) {
  const long before = m_Position.GetPos();
  // A slider that doesn't move is at its end, so the replay pauses there and the picture stays.
  m_Position.Step(1) == before ? SetState(State::kPaused) : ShowPosition(true);
}

void Dialog::OnEditEnd(long) {
  // Without a valid number the earlier band stays. A smaller one, such as 0, is raised to
  // kNarrowestBand.
  if (const auto inches =
          ReadWithin(m_Band, 0, kWidestBand, GetUnitsPerInch(m_Session.document.GetUnits())))
    m_Options.fRollerBand = std::max(*inches, m_Options.kNarrowestBand);
  Sort();
}

bool Dialog::OnCommand(long id) {
  switch (id) {
    case 'ok  ':
    case 'not!':
      return false;
    case 'mJob':
      ShowJob();
      break;
    case 'mSpd':
      if (m_nState == State::kPlaying) SetState(m_nState);
      break;
    // Stopping also works out the slider's range again from the steps per row.
    case 'bStp':
    case 'cShm':
      SetState(State::kStopped);
      break;
    case 'slPl':
      SetState(State::kPaused);
      ShowPosition(false);
      break;
    case 'bPly':
      // Pressed at the end, the button starts over: stopping sets the position to 0, and the next
      // line then finds a state other than kPlaying and plays.
      if (m_Position.GetPos() / GetStepsPerRow() >= std::ssize(m_Preview.vRows))
        SetState(State::kStopped);
      SetState(m_nState == State::kPlaying ? State::kPaused : State::kPlaying);
      // Shows the position right away instead of after the first tick.
      ShowPosition(true);
      break;
    // Any other id is taken for a change of the sorting options. All four are read again,
    // whichever was touched.
    default:
      m_Options.nSortType = int(m_Sort.GetCurSel());
      m_Options.bKeepCompoundPaths = m_Compound.GetCheck();
      m_Options.bInnerPathsFirst = m_InnerFirst.GetCheck();
      m_Options.bMinimizeRoller = m_Bands.GetCheck();
      Sort();
  }
  return true;
}

bool Dialog::UpdateData() {
  // exchange stores the new options and hands back the former ones, so the document is marked as
  // changed only when they differ.
  if (std::exchange(m_Session.document.GetCutOrderOptions(), m_Options) != m_Options)
    m_Session.workspace.MarkChanged(Workspace::kView);
  return true;
}
