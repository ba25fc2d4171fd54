#include "cutting/ui/window/job_dialog.h"

#include "cutting/ui/form_rows.h"
#include "cutting/ui/run/cut_session.h"
#include "foundation/localized_text.h"

namespace {

enum Texts : unsigned {
  kCut = 1060,
  kDraw = 1061,
  kJobNumber = 1449,
  kPutInMaterial = 111025,
  kPutInPen = 111026,
  kPutInBlade = 111034,
};

using Dialog = JOV_VektCutColorJobDialog4;
using Controls = JOV_VektCutSettingsMaterialControls4;

}  // namespace

Dialog::JOV_VektCutColorJobDialog4(CutSession& session, size_t index)
    : m_Session(session),
      m_nIndex(index),
      m_Job(*session.jobs.GetAt(index)),
      m_Cutter(session.cutter),
      m_Tool(session.workspace, m_Cutter,
             Controls::kFixedTool | (m_Job.IsByMaterialPreset() ? Controls::kReadOnly : 0u)) {
  const JOV_VektCutJob::Tool& tool = m_Job.GetToolData(m_Job.m_nToolIndex);
  m_Cutter.GetSettings().SetToolKind(m_Job.m_nToolIndex, tool.m_nKind);
  m_Tool.GetTool() = tool;
}

void Dialog::InitControls() {
  m_Tool.CreateChild(m_Tool.kForm, this, 'vTol');
  m_Preview.SetData(JOV_VektControlCutPreviewData::Of(m_Session, {m_nIndex}));
  const std::vector<size_t> steps = m_Session.GetSteps();
  const auto step = std::ranges::find(steps, m_nIndex);
  m_Number.SetText(FormatById(kJobNumber, int(step - steps.begin()) + 1, int(steps.size())));
  JOV_String name = m_Job.m_sName;
  name.Trim();
  // A job keeps its English name, which goes into those of files.
  if (constexpr std::string_view kWord = "Color"; name.Std().starts_with("Color #"))
    name = TranslateFormWords("Colour") + name.Std().substr(kWord.size());
  m_Title.SetText(TranslateName(name.IsEmpty() ? "<Default>" : name));

  ShowRow(*this, 'uCol', m_Job.m_nFlags & JOV_VektCutJob::kByColor);
  JOV_Image swatch;
  swatch.Create(36, 20, 24);
  m_Job.DrawSwatch(swatch);
  m_Color.SetImage(swatch, true);
  ShowRow(*this, 'uPCl', m_Job.m_Pen.has_value());
  if (const auto& pen = m_Job.m_Pen) {
    m_PenColor.FillColor(pen->color);
    m_PenName.SetText(pen->setName.IsEmpty() ? pen->name
                                             : pen->name.Std() + " / " + pen->setName.Std());
  }
  const bool bAfterPen = step != steps.begin() && m_Session.jobs.GetAt(step[-1])->m_Pen;
  m_Advice.SetTextFromId(m_Job.m_Pen ? kPutInPen : bAfterPen ? kPutInBlade : kPutInMaterial);
  m_Cut.SetTextFromId(m_Job.m_Pen ? kDraw : kCut);
}

bool Dialog::OnCommand(long id) {
  if (m_Preview.OnZoomCommand(id) || (id == 'bCut' && WasInputJustRefused())) return true;
  if (id == 'bCut') m_Job.GetToolData(m_Job.m_nToolIndex) = m_Tool.GetTool();
  EndModal(id);
  return true;
}
