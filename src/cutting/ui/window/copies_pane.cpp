/*
 * Shows the job list's copy grid and writes each edit straight back to it, keeping nothing itself
 * but the typed area while the mat's size replaces it. The job list holds its pairs as length and
 * width, the pane shows them as across and down, and Turned converts both ways. Commands and
 * finished edits end in Changed, which has the window rebuild its jobs before the fields are
 * filled anew.
 */
#include "cutting/ui/window/copies_pane.h"

#include "cutting/ui/form_rows.h"
#include "cutting/ui/run/cut_session.h"
#include "document/data.h"
#include "ui/refused_edit.h"
#include "workspace/length_fields.h"

namespace {

enum Texts : unsigned {
  kBadWidth = 3161,
  kBadHeight = 3162,
  kBadColumns = 3163,
  kBadRows = 3164,
  kBadColumnGap = 3165,
  kBadRowGap = 3166,
};

using Pane = JOV_VektCutSettings2Pane_Weed;
using Point = JOV_Point<double>;
using Counts = JOV_Point<int64_t>;

// Bounds the gaps too, since the read lambda in Store applies it to all four lengths.
constexpr double kLongestMaterial = 1200;  // inches

}  // namespace

// A swap undoes itself, so one method serves both showing and storing: on a horizontal document
// (24, 12) becomes (12, 24), and a second call gives (24, 12) again.
template <class T>
JOV_Point<T> Pane::Turned(JOV_Point<T> pair) const {
  if (m_Session.document.GetOrientation() == JOV_VektData::kHorizontal) std::swap(pair.x, pair.y);
  return pair;
}

void Pane::InitControls() {
  // Ranges and steps are in the document's units. With 25.4 units to the inch the sides run from
  // 25.4 to 25400 in steps of 10; with 2.54 they run from 2.54 to 2540 in steps of 1.
  const double factor = GetUnitsPerInch(m_Session.document.GetUnits());
  for (JOV_ControlEditBox* field : {&m_Width, &m_Height})
    field->AttachSpinner(factor, 1000 * factor, factor > 10 ? 10 : 1);
  for (JOV_ControlEditBox* field : {&m_ColumnGap, &m_RowGap})
    field->AttachSpinner(0, 100 * factor, factor > 10 ? 1 : 0.1);
  for (JOV_ControlEditBox* field : {&m_Columns, &m_Rows}) {
    field->SetFilter(JOV_ControlEditBox::kInteger);
    field->AttachSpinner(1, CopyGrid::kMostPerSide);
  }
}

void Pane::UpdateControls() {
  const JOV_VektCutJobList& jobs = m_Session.jobs;
  const DocumentUnits units = m_Session.document.GetUnits();
  const CopyGrid grid = jobs.GetCopyGrid();
  const bool bOn = jobs.AreCopiesEnabled();
  m_Use.SetCheck(bOn);
  m_Fit.SetCheck(jobs.IsCopyFill());
  const Point area = Turned(jobs.GetCopyArea()), all = Turned(jobs.GetCopiesSize());
  const Point gaps = Turned(Point(grid.dSpacingLength, grid.dSpacingWidth));
  const Counts counts = Turned(Counts(grid.nAlongLength, grid.nAlongWidth));
  ShowLength(m_Width, units, area.x, GetDecimals(units));
  ShowLength(m_Height, units, area.y, GetDecimals(units));
  ShowLength(m_ColumnGap, units, gaps.x, GetDecimals(units));
  ShowLength(m_RowGap, units, gaps.y, GetDecimals(units));
  m_Columns.SetInt(counts.x);
  m_Rows.SetInt(counts.y);
  for (JOV_Control* control :
       std::initializer_list<JOV_Control*>{&m_MatchMat, &m_Fit, &m_ColumnGap, &m_RowGap})
    control->Enable(bOn);
  // The sides are locked while the mat's size stands in for them, and the counts while the job
  // list fits them itself.
  for (JOV_Control* field : {&m_Width, &m_Height}) field->Enable(bOn && !m_MatchMat.GetCheck());
  for (JOV_Control* field : {&m_Columns, &m_Rows}) field->Enable(bOn && !jobs.IsCopyFill());

  // The floor of 0 keeps a total that is smaller than its gaps from being shown as a negative
  // size.
  m_OneSize.SetText(FormatSize(std::max(all.x / double(counts.x) - gaps.x, 0.0),
                               std::max(all.y / double(counts.y) - gaps.y, 0.0), units));
  m_AllSize.SetText(FormatSize(all.x, all.y, units));
  m_Count.SetInt(counts.x * counts.y);
}

bool Pane::OnCommand(long id) {
  JOV_VektCutJobList& jobs = m_Session.jobs;
  if (id == 'cCop') jobs.SetCopiesEnabled(m_Use.GetCheck());
  if (id == 'cFit') {
    // The counts that fitted stay to be changed.
    const CopyGrid grid = jobs.GetCopyGrid();
    jobs.SetCopyCounts(grid.nAlongLength, grid.nAlongWidth);
    jobs.SetCopyFill(m_Fit.GetCheck());
  }
  // Ticking stores the area in the job list's own order, not turned, so unticking can hand it back
  // as it is. The mat's y goes first because SetCopyArea takes the length before the width.
  if (id == 'cMch') {
    const JOV_Point<double> mat = m_Session.document.GetMatSize();
    if (m_MatchMat.GetCheck()) m_TypedArea = jobs.GetCopyArea();
    m_MatchMat.GetCheck() ? jobs.SetCopyArea(mat.y, mat.x)
                          : jobs.SetCopyArea(m_TypedArea.x, m_TypedArea.y);
  }
  return Changed();
}

// Each case replaces one half of a pair and passes on the other as it is stored. Pairs are put
// together in the order shown, and the set lambdas turn them back, so no case has to know the
// orientation.
unsigned Pane::Store(long id) {
  JOV_VektCutJobList& jobs = m_Session.jobs;
  const CopyGrid grid = jobs.GetCopyGrid();
  const Point area = Turned(jobs.GetCopyArea());
  const Point gaps = Turned(Point(grid.dSpacingLength, grid.dSpacingWidth));
  const Counts counts = Turned(Counts(grid.nAlongLength, grid.nAlongWidth));
  const auto setArea = [&](Point wanted) {
    return jobs.SetCopyArea(Turned(wanted).x, Turned(wanted).y);
  };
  const auto setGaps = [&](Point wanted) {
    return jobs.SetCopySpacing(Turned(wanted).x, Turned(wanted).y);
  };
  const auto setCounts = [&](Counts wanted) {
    return jobs.SetCopyCounts(Turned(wanted).x, Turned(wanted).y);
  };
  const auto read = [&](const JOV_ControlEditBoxMeasure& field) {
    // Remains -1 if ReadLength stores nothing, and a length above the limit becomes -1 as well.
    // The setter's answer then decides whether a refusal is returned.
    double inches = -1;
    ReadLength(field, m_Session.document.GetUnits(), inches);
    return inches <= kLongestMaterial ? inches : -1;
  };
  const auto unless = [](bool bTaken, unsigned refusal) { return bTaken ? 0 : refusal; };
  switch (id) {
    case 'eMtw':
      return unless(setArea({read(m_Width), area.y}), kBadWidth);
    case 'eMth':
      return unless(setArea({area.x, read(m_Height)}), kBadHeight);
    case 'eHsp':
      return unless(setGaps({read(m_ColumnGap), gaps.y}), kBadColumnGap);
    case 'eVsp':
      return unless(setGaps({gaps.x, read(m_RowGap)}), kBadRowGap);
    case 'eCol':
      return unless(setCounts({m_Columns.GetInt(), counts.y}), kBadColumns);
    // Of the pane's six edit boxes only 'eRow' is left here.
    default:
      return unless(setCounts({counts.x, m_Rows.GetInt()}), kBadRows);
  }
}

// Copies that don't fit are told under the preview and stop nothing before Cut is pressed: the user
// may be on the way to other values.
void Pane::OnEditEnd(long id) {
  // Changed follows a refusal too, so that UpdateControls puts the stored value back in place of
  // the refused one.
  if (const unsigned refusal = Store(id)) RefuseInput(*this, id, refusal);
  Changed();
}
