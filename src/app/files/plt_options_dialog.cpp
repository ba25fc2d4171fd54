#include "app/files/plt_options_dialog.h"

#include "app/files/export_files.h"
#include "formats/other/plotter/plt_exporter.h"
#include "ui/dialogs/message_box.h"
#include "ui/refused_edit.h"
#include "workspace/workspace.h"

namespace {

enum PltTexts : unsigned {
  kTopLeftText = 120000,
  kTopRightText = 120001,
  kBottomLeftText = 120002,
  kBottomRightText = 120003,
  kLowText = 120004,
  kNormalText = 120005,
  kHighText = 120006,
  kCheckText = 120007,
  kRangesText = 120008,
};

bool AskForPlotterFile(Workspace& workspace, std::string_view, JOV_VektExportOptions& options) {
  options.vTiles.clear();
  options.pMarks = nullptr;
  JOV_VektExportPltOptionsDialog dialog(options);
  return dialog.DoModal(dialog.kForm, workspace.GetOwner()) == 'ok  ';
}

const ExportWindowRow kWindow({{"plt"}, AskForPlotterFile});

}  // namespace

void JOV_VektExportPltOptionsDialog::InitControls() {
  for (const unsigned text : {kTopLeftText, kTopRightText, kBottomLeftText, kBottomRightText})
    m_Origin.AddStringById(text);
  for (const unsigned text : {kLowText, kNormalText, kHighText}) m_Resolution.AddStringById(text);
  m_Units.SetFilter(m_Units.kInteger);
  m_PenWidth.SetFilter(m_PenWidth.kDecimal);
  m_PenVelocity.SetFilter(m_PenVelocity.kInteger);
}

void JOV_VektExportPltOptionsDialog::UpdateControls() {
  m_Origin.SetCurSel(m_options.nPlotterOrigin);
  m_Units.SetInt(m_options.nPlotterUnits);
  m_Resolution.SetCurSel(m_options.nCurveResolution);
  m_PenWidth.SetDouble(m_options.fPenWidth, 3);
  m_PenVelocity.SetInt(m_options.nPenVelocity);
}

bool JOV_VektExportPltOptionsDialog::UpdateData() {
  constexpr long kMostUnits = JOV_VektObjectExporterPlt::kMostUnits;
  const long units = m_Units.GetInt(), velocity = m_PenVelocity.GetInt();
  const JOV_Control* wrong = units < 1 || units > kMostUnits                     ? &m_Units
                             : velocity < 1                                      ? &m_PenVelocity
                             : !m_PenWidth.GetDoubleChecked(m_options.fPenWidth) ? &m_PenWidth
                                                                                 : nullptr;
  if (wrong) {
    JOV_MessageBox(this, kCheckText, kRangesText, kMostUnits);
    RefuseEdit(*this, wrong->GetId());
    return false;
  }
  m_options.nPlotterUnits = units;
  m_options.nPenVelocity = velocity;
  m_options.nPlotterOrigin = JOV_VektExportOptions::Origin(m_Origin.GetCurSel());
  m_options.nCurveResolution = m_Resolution.GetCurSel();
  return true;
}
