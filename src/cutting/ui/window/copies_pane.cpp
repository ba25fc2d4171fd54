#include "cutting/ui/window/copies_pane.h"

#include "cutting/ui/form_rows.h"
#include "cutting/ui/run/cut_session.h"
#include "document/data.h"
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

constexpr double kLongestMaterial = 1200;  // inches

}  // namespace

void Pane::InitControls() {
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
  ShowLength(m_Width, units, jobs.GetCopyArea().x, GetDecimals(units));
  ShowLength(m_Height, units, jobs.GetCopyArea().y, GetDecimals(units));
  ShowLength(m_ColumnGap, units, grid.dSpacingLength, GetDecimals(units));
  ShowLength(m_RowGap, units, grid.dSpacingWidth, GetDecimals(units));
  m_Columns.SetInt(grid.nAlongLength);
  m_Rows.SetInt(grid.nAlongWidth);
  for (JOV_Control* control :
       std::initializer_list<JOV_Control*>{&m_MatchMat, &m_Fit, &m_ColumnGap, &m_RowGap})
    control->Enable(bOn);
  for (JOV_Control* field : {&m_Width, &m_Height}) field->Enable(bOn && !m_MatchMat.GetCheck());
  for (JOV_Control* field : {&m_Columns, &m_Rows}) field->Enable(bOn && !jobs.IsCopyFill());

  const JOV_Point<double> all = jobs.GetCopiesSize();
  m_OneSize.SetText(
      FormatSize(std::max(all.x / double(grid.nAlongLength) - grid.dSpacingLength, 0.0),
                 std::max(all.y / double(grid.nAlongWidth) - grid.dSpacingWidth, 0.0), units));
  m_AllSize.SetText(FormatSize(all.x, all.y, units));
  m_Count.SetInt(grid.nAlongLength * grid.nAlongWidth);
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
  if (id == 'cMch') {
    const JOV_Point<double> mat = m_Session.document.GetMatSize();
    if (m_MatchMat.GetCheck()) m_TypedArea = jobs.GetCopyArea();
    m_MatchMat.GetCheck() ? jobs.SetCopyArea(mat.y, mat.x)
                          : jobs.SetCopyArea(m_TypedArea.x, m_TypedArea.y);
  }
  return Changed();
}

unsigned Pane::Store(long id) {
  JOV_VektCutJobList& jobs = m_Session.jobs;
  const CopyGrid grid = jobs.GetCopyGrid();
  const JOV_Point<double> area = jobs.GetCopyArea();
  const auto read = [&](const JOV_ControlEditBoxMeasure& field) {
    double inches = -1;
    ReadLength(field, m_Session.document.GetUnits(), inches);
    return inches <= kLongestMaterial ? inches : -1;
  };
  const auto unless = [](bool bTaken, unsigned refusal) { return bTaken ? 0 : refusal; };
  switch (id) {
    case 'eMtw':
      return unless(jobs.SetCopyArea(read(m_Width), area.y), kBadWidth);
    case 'eMth':
      return unless(jobs.SetCopyArea(area.x, read(m_Height)), kBadHeight);
    case 'eHsp':
      return unless(jobs.SetCopySpacing(read(m_ColumnGap), grid.dSpacingWidth), kBadColumnGap);
    case 'eVsp':
      return unless(jobs.SetCopySpacing(grid.dSpacingLength, read(m_RowGap)), kBadRowGap);
    case 'eCol':
      return unless(jobs.SetCopyCounts(m_Columns.GetInt(), grid.nAlongWidth), kBadColumns);
    default:
      return unless(jobs.SetCopyCounts(grid.nAlongLength, m_Rows.GetInt()), kBadRows);
  }
}

// Copies that don't fit are told under the preview and stop nothing before Cut is pressed: the user
// may be on the way to other values.
void Pane::OnEditEnd(long id) {
  if (const unsigned refusal = Store(id)) RefuseInput(*this, refusal);
  Changed();
}
