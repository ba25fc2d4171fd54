#include "cutting/ui/window/job_dialog.h"

#include "cutting/ui/form_rows.h"
#include "cutting/ui/run/cut_session.h"
#include "foundation/localized_text.h"

namespace {

enum Texts : unsigned {
  kDraw = 1061,
  kJobNumber = 1449,
  kTile = 111014,
  kPutInMaterial = 111025,
  kPutInPen = 111026,
  kPutInBlade = 111034,
  kMissingMaterial = 131800,
};

using Dialog = JOV_VektCutColorJobDialog4;
using Controls = JOV_VektCutSettingsMaterialControls4;

std::vector<int> GetHolders(const JOV_VektCutJob& job) {
  if (job.m_nFlags & job.kPaired) return {0, 1};
  return {job.m_nToolIndex};
}

/// Another blade offset would move the jobs that follow against those that are cut already.
unsigned GetOptions(const JOV_VektCutJob& job) {
  return Controls::kFixedKind | Controls::kFixedBlade |
         (job.m_nFlags & job.kPaired ? 0u : Controls::kFixedHolder) |
         (job.IsByMaterialPreset() ? Controls::kReadOnly : 0u);
}

}  // namespace

JOV_String GetMaterialTitle(const JOV_VektCutMaterialPreset& material, int holder,
                            const JOV_VektCutterSettings& settings) {
  if (material.m_sName.IsEmpty()) return TranslateName("< Default >");
  const std::string name = TranslateName(material.m_sName);
  auto tool = settings.GetCutTool(holder);
  if (settings.ApplyObjectPreset(tool, material)) return name;
  return FormatById(kMissingMaterial, name.c_str());
}

// A job keeps its English name, which goes into those of files.
JOV_String GetJobTitle(const JOV_VektCutJob& job, const JOV_VektCutterSettings& settings) {
  std::string title;
  const auto add = [&](const std::string& words) { title += (title.empty() ? "" : ", ") + words; };
  if (job.m_nFlags & job.kByColor)
    add(TranslateFormWords("Colour") + " " + FormatColorHex(job.m_Color.GetPacked()));
  if (const auto& material = job.m_MaterialPreset)
    add(GetMaterialTitle(*material, job.m_nToolIndex, settings).Std());
  if (const std::string name = job.m_sName.Std(); job.m_rcTile)
    add(FormatById(kTile, std::atoi(name.c_str() + name.rfind(' '))).Std());
  return title.empty() ? TranslateName("<Default>") : title;
}

Dialog::JOV_VektCutColorJobDialog4(CutSession& session, size_t index)
    : m_Session(session),
      m_nIndex(index),
      m_Job(*session.jobs.GetAt(index)),
      m_Cutter(session.cutter),
      m_Tool(session.workspace, m_Cutter, GetOptions(m_Job)) {
  JOV_VektCutterSettings& settings = m_Cutter.GetSettings();
  for (const int holder : GetHolders(m_Job)) {
    settings.SetToolKind(holder, m_Job.GetToolData(holder).m_nKind);
    // Other jobs take the cutter's tool as it is now: its material may have been replaced since.
    if (m_Job.IsByMaterialPreset()) m_Tool.GetTool() = m_Job.GetToolData(holder);
  }
  settings.SetCurrentTool(m_Job.m_nToolIndex);
}

void Dialog::InitControls() {
  m_Tool.CreateChild(m_Tool.kForm, this, 'vTol');
  m_Preview.SetData(JOV_VektControlCutPreviewData::Of(m_Session, {m_nIndex}));
  const std::vector<size_t> steps = m_Session.GetSteps();
  const auto step = std::ranges::find(steps, m_nIndex);
  m_Number.SetText(FormatById(kJobNumber, int(step - steps.begin()) + 1, int(steps.size())));
  m_Title.SetText(GetJobTitle(m_Job, m_Session.GetSettings()));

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
  const bool bAfterPen =
      m_Job.m_nKind == kCutTool && step != steps.begin() && m_Session.jobs.GetAt(step[-1])->m_Pen;
  m_Advice.SetTextFromId(m_Job.m_Pen ? kPutInPen : bAfterPen ? kPutInBlade : kPutInMaterial);
  if (m_Job.m_Pen) m_Cut.SetTextFromId(kDraw);
}

bool Dialog::OnCommand(long id) {
  if (m_Preview.OnZoomCommand(id) || (id == 'bCut' && WasInputJustRefused())) return true;
  if (id == 'bCut')
    for (const int holder : GetHolders(m_Job))
      m_Job.GetToolData(holder) = m_Cutter.GetSettings().GetToolData(holder);
  EndModal(id);
  return true;
}
