#include "cutting/ui/window/job_dialog.h"

#include "cutting/ui/form_rows.h"
#include "cutting/ui/run/cut_session.h"
#include "cutting/ui/window/colors_pane.h"
#include "foundation/localized_text.h"
#include "graphics/gfx_context2d.h"

namespace {

enum Texts : unsigned {
  kDraw = 1061,
  kJobNumber = 1449,
  kTile = 111014,
  kPutInPen = 131240,
  kPutInBlade = 131241,
  kCheckMaterial = 131361,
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

JOV_String GetMaterialTitle(const JOV_VektCutByMaterialPreset::CUT_MATERIAL_PRESET& group,
                            const JOV_VektCutterSettings& settings) {
  JOV_String name = TranslateName(group.m_sName.IsEmpty() ? "< Default >" : group.m_sName);
  auto tool = settings.GetCutTool(group.nTool);
  if (!group.m_sName.IsEmpty() && !settings.ApplyObjectPreset(tool, group))
    name = FormatString(kMissingMaterial, name.GetString());
  if (group.nTool > 0) name.Append(TranslateName(" (Holder 2)").c_str());
  return name;
}

// A job keeps its English name, which goes into those of files.
JOV_String GetJobTitle(CutSession& session, size_t step) {
  const JOV_VektCutJob& job = session.jobs.GetJobs()[step];
  std::string title;
  const auto add = [&](const std::string& words) { title += (title.empty() ? "" : ", ") + words; };
  if (job.m_nFlags & job.kByColor) {
    const auto& color = session.jobs.GetColorGroups().GetGroups()[job.m_nColorGroup];
    add((color.nKind == color.kColor ? TranslateFormWords("Colour") + " " : "") +
        GetColorName(color).Std());
  }
  for (const auto* material : session.jobs.GetMaterials(step))
    add(GetMaterialTitle(*material, session.GetSettings()).Std());
  if (const std::string name = job.m_sName.Std(); job.m_rcTile)
    add(FormatString(kTile, std::atoi(name.c_str() + name.rfind(' '))).Std());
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
  m_Preview.SetFocus();  // as in the Cut window
  const std::vector<size_t> steps = m_Session.jobs.GetSteps();
  const auto step = std::ranges::find(steps, m_nIndex);
  m_Number.SetText(FormatString(kJobNumber, int(step - steps.begin()) + 1, int(steps.size())));
  m_Title.SetText(GetJobTitle(m_Session, m_nIndex));

  const bool bByColor = m_Job.m_nFlags & JOV_VektCutJob::kByColor;
  ShowRow(*this, 'uCol', bByColor);
  if (bByColor) {
    JOV_GfxContext2d swatch;
    swatch.Create(36, 20);
    swatch.EraseColor(JOV_Color::kWhite);
    DrawColorSwatch(m_Session.jobs.GetColorGroups().GetGroups()[m_Job.m_nColorGroup], swatch,
                    swatch.GetRect());
    m_Color.SetImage(swatch.CreateImage(), true);
  }
  ShowRow(*this, 'uPCl', m_Job.m_Pen.has_value());
  if (const auto& pen = m_Job.m_Pen) {
    m_PenColor.FillColor(pen->color);
    m_PenName.SetText(pen->setName.IsEmpty() ? pen->name
                                             : pen->name.Std() + " / " + pen->setName.Std());
  }
  const bool bAfterPen =
      m_Job.m_nKind == kCutTool && step != steps.begin() && m_Session.jobs.GetAt(step[-1])->m_Pen;
  m_Advice.SetTextFromId(m_Job.m_Pen ? kPutInPen : bAfterPen ? kPutInBlade : kCheckMaterial);
  if (m_Job.m_Pen) m_Cut.SetTextFromId(kDraw);
}

bool Dialog::OnCommand(long id) {
  if (m_Preview.OnZoomCommand(id)) return true;
  if (id == 'bCut')
    for (const int holder : GetHolders(m_Job))
      m_Job.GetToolData(holder) = m_Cutter.GetSettings().GetToolData(holder);
  EndModal(id);
  return true;
}
