/*
 * Prepares the pause before one step of a run and carries what the user sets there into the jobs
 * that follow. The constructor loads the step's tools into a copy of the cutter, on which the tool
 * controls work, so the jobs keep their own values until StoreTools writes to them. InitControls
 * then fills the window with the step's number, title, colours and pen, and with advice put
 * together from the tools, the tile and the sheet. OnCommand ends the dialog with the id of the
 * button, and stores the tools just for 'bCut'. The title functions stand outside the class, as
 * other windows use them too.
 */
#include "cutting/ui/window/job_dialog.h"

#include <algorithm>
#include <optional>
#include <ranges>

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
  kCheckMaterial = 131361,
  kMissingMaterial = 131800,
  kPutInThisPen = 134150,
  kPutInBlade = 134151,
  kPutThisPenInto = 134152,
  kPutBladeInto = 134153,
  kCheckBeforeDrawing = 134154,
  kLiesOn = 134155,
  kSameStart = 135061,
  kPutInPen = 137103,
  kPutPenInto = 137104,
  kLiesOnMaterial = 151100,
};

using Dialog = JOV_VektCutColorJobDialog4;
using Controls = JOV_VektCutSettingsMaterialControls4;

using Tools = std::map<int, JOV_VektCutJob::Tool>;

Tools GetTools(const CutTask& task) {
  // Should two tools name the same holder, emplace keeps the first and drops the later one.
  Tools tools;
  for (const auto& tool : task.vTools) tools.emplace(tool.m_nToolIndex, tool);
  return tools;
}

/// Where the pen goes that the window names.
std::optional<int> FindHolderOfNamedPen(const JOV_VektCutJob& job) {
  const auto* drawn = job.FindDrawn();
  return drawn ? std::optional(job.GetToolOf(*drawn).m_nToolIndex) : std::nullopt;
}

const JOV_VektPen* FindPenIn(const JOV_VektCutJob& job, int holder) {
  // Without a drawn part the optional is empty and equals no holder, so FindDrawn() is
  // dereferenced only where it has answered.
  return FindHolderOfNamedPen(job) == holder ? job.FindDrawn()->pPen.get() : nullptr;
}

/// Another tile goes on with it, say.
bool HasSamePen(const JOV_VektCutJob& job, const JOV_VektCutJob& next, int holder) {
  // Two pens are compared by value, so equal pens held in different objects match. With a pen on
  // one side only, the pointers differ; with none on either, both are null and the holder counts
  // as unchanged.
  const JOV_VektPen *own = FindPenIn(job, holder), *other = FindPenIn(next, holder);
  return own && other ? *own == *other : own == other;
}

/// Where the user sees what the blade does to the material. Its values were left from the job
/// before, while the window names the pen in any case.
int FindHolderToShow(const Tools& tools, const JOV_VektCutJob& job) {
  // The map runs from the lowest holder up, so of two blades the lower one is shown. With a pen in
  // 0 and a blade in 1 the answer is 1; with pens alone it is the holder of the named pen, and 0
  // if there are no tools.
  for (const auto& [holder, tool] : tools)
    if (tool.m_nKind == kCutTool) return holder;
  return FindHolderOfNamedPen(job).value_or(tools.empty() ? 0 : tools.begin()->first);
}

/// Another blade offset would move the jobs that follow against those that are cut already.
unsigned GetOptions(const JOV_VektCutJob& job, const Tools& tools) {
  return Controls::kFixedKind | Controls::kFixedBlade |
         (tools.size() > 1 ? 0u : Controls::kFixedHolder) |
         (job.IsByMaterialPreset() ? Controls::kReadOnly : 0u);
}

}  // namespace

JOV_String GetMaterialTitle(const JOV_VektCutByMaterialPreset::CUT_MATERIAL_PRESET& group,
                            const JOV_VektCutterSettings& settings) {
  JOV_String name = TranslateName(group.m_sName.IsEmpty() ? "< Default >" : group.m_sName);
  auto tool = settings.GetCutTool(group.nTool);
  // The preset is applied to a local copy of the tool, and just the answer counts: whether these
  // settings have a material of that name. An empty name is the default and is not looked up.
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
  // The tile's number is read from behind the last space of the job's name, so a name ending in "
  // 12" gives 12, and the words around it come from the translated text.
  if (const std::string name = job.m_sName.Std(); job.m_rcTile)
    add(FormatString(kTile, std::atoi(name.c_str() + name.rfind(' '))).Std());
  return title.empty() ? TranslateName("<Default>") : title;
}

JOV_String GetPenTitle(const JOV_VektPen& pen) {
  const std::string name = TranslateName(pen.name);
  return pen.setName.IsEmpty() ? name : name + " / " + TranslateName(pen.setName);
}

// The initialisers build on each other in the order of the members: the task gives the tools,
// these give the options, and m_Tool works on m_Cutter. Moving a member in the class would break
// this.
Dialog::JOV_VektCutColorJobDialog4(CutSession& session, size_t index)
    : m_Session(session),
      m_nIndex(index),
      m_Job(*session.jobs.GetAt(index)),
      m_Task(session.MakeTask(index)),
      m_Tools(GetTools(m_Task)),
      m_Cutter(session.cutter),
      m_Tool(session.workspace, m_Cutter, GetOptions(m_Job, m_Tools)) {
  JOV_VektCutterSettings& settings = m_Cutter.GetSettings();
  // GetTool() is not told a holder, so the values are assigned directly after SetToolKind has
  // dealt with the one they belong to.
  for (const auto& [holder, tool] : m_Tools | std::views::reverse) {
    settings.SetToolKind(holder, tool.m_nKind);
    m_Tool.GetTool() = tool;
  }
  // A material may have been replaced before another job.
  if (!m_Job.IsByMaterialPreset()) settings.FollowUserPresets();
  // This comes after the loop, so that whatever the loop left current gives way to the holder that
  // is to be shown.
  settings.SetCurrentTool(FindHolderToShow(m_Tools, m_Job));
}

void Dialog::InitControls() {
  m_Tool.CreateChild(m_Tool.kForm, this, 'vTol');
  m_Preview.SetData(JOV_VektControlCutPreviewData::Of(m_Session, {m_nIndex}));
  m_Preview.SetFocus();  // as in the Cut window
  // A step can span several jobs, so the number is the place of m_nIndex among the beginnings of
  // steps. If they begin at jobs 0, 2 and 3, job 2 is shown as 2 of 3. The index must be such a
  // beginning.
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
  const auto* drawn = m_Job.FindDrawn();
  ShowRow(*this, 'uPCl', drawn);
  if (drawn) {
    const JOV_VektPen& pen = *drawn->pPen;
    m_PenColor.FillColor(pen.color);
    m_PenName.SetText(GetPenTitle(pen));
  }
  m_Advice.SetText(GetAdvice());
  if (OnlyDraws()) m_Cut.SetTextFromId(kDraw);
}

// Asks m_Cutter, which has the tools of this job, and not the settings of the session. A single
// blade, or a pen in a holder that isn't for pens, makes it false.
bool Dialog::OnlyDraws() const {
  return std::ranges::all_of(m_Tools, [this](const auto& own) {
    return own.second.m_nKind == kDrawTool && IsForPens(m_Cutter.GetSettings(), own.first);
  });
}

bool Dialog::IsToBePutIn(int holder, ToolKind kind) const {
  if (!IsForPens(m_Cutter.GetSettings(), holder)) return false;
  if (FindHolderOfNamedPen(m_Job) == holder) return true;
  // What the last job worked with is still in, or else what the Cut window says. But a pen may have
  // been taken out since the last run, and a material's isn't chosen in that window.
  const ToolKind chosen = m_Session.GetSettings().GetToolKind(holder);
  // try_emplace writes the chosen kind into the session when the holder has no entry yet, and
  // otherwise leaves the entry alone. So even this const query can add one. If the entry is a
  // blade and the job draws, the kinds differ and the user is asked to change it.
  return m_Session.inHolders.try_emplace(holder, chosen).first->second != kind ||
         (kind == kDrawTool && m_nIndex == 0 && m_Job.IsByMaterialPreset());
}

std::string Dialog::GetAdvice() const {
  const auto& holders = m_Cutter.GetProfile().holders;
  std::string advice;
  for (const auto& [holder, tool] : m_Tools) {
    if (!IsToBePutIn(holder, tool.m_nKind)) continue;
    // Picks a pair of texts: one for a cutter with a single holder, where naming it would tell
    // nothing, and one that takes the holder's name. The named pen has its own pair, because the
    // window shows which one is meant.
    const auto [intoTheOnly, into] =
        tool.m_nKind != kDrawTool               ? std::pair(kPutInBlade, kPutBladeInto)
        : FindHolderOfNamedPen(m_Job) == holder ? std::pair(kPutInThisPen, kPutThisPenInto)
                                                : std::pair(kPutInPen, kPutPenInto);
    advice += holders.size() == 1
                  ? JOV_String(intoTheOnly).Std()
                  : FormatString(into, TranslateName(holders[holder]).c_str()).Std();
    advice += "\n";
  }
  // The first job's tile is the measure, so the hint about the start can't appear while the run is
  // still on that tile.
  const bool bNextTile = m_Job.m_rcTile != m_Session.jobs.GetJobs()[0].m_rcTile;
  if (bNextTile && !m_Task.bSheetBegun && m_Session.GetSettings().m_nAfterCut != AfterCut::kAdvance)
    advice += JOV_String(kSameStart).Std() + "\n";
  // At most one hint about the sheet is given. The material is asked for only when there is no
  // colour below or the job lies on its own colour.
  if (const auto* color = m_Session.jobs.GetColorBelow(m_nIndex);
      color && m_Job.m_Sheet.nColor != m_Job.m_nColorGroup)
    advice += FormatString(kLiesOn, GetColorName(*color).GetString()).Std() + "\n";
  else if (const std::string material = GetNameOfMaterialBelow(); !material.empty())
    advice += FormatString(kLiesOnMaterial, material.c_str()).Std() + "\n";
  return advice + JOV_String(OnlyDraws() ? kCheckBeforeDrawing : kCheckMaterial).Std();
}

std::string Dialog::GetNameOfMaterialBelow() const {
  const int sheet = m_Job.m_Sheet.nMaterial;
  if (sheet < 0) return {};
  const auto& material = m_Session.jobs.GetMaterialPresetGroups().GetGroups()[sheet];
  // Materials are compared by what they are and not by their index, since the groups of two
  // holders may share one.
  const auto isBelow = [&](const auto* own) { return own->IsSameMaterial(material); };
  const auto isElsewhere = [sheet](const JOV_VektCutJob& job) {
    return job.m_Sheet.nMaterial >= 0 && job.m_Sheet.nMaterial != sheet;
  };
  // Where the title has one name, for one holder or for both, that is the one.
  if (std::ranges::all_of(m_Session.jobs.GetMaterials(m_nIndex), isBelow) ||
      std::ranges::none_of(m_Session.jobs.GetJobs(), isElsewhere))
    return {};
  // A material set by hand, or one named "Cut", would tell the user nothing about the sheet, so no
  // hint is given.
  const bool bNameless = material.IsByHand() || material.m_sName == "Cut";
  return bNameless ? std::string() : TranslateName(material.m_sName);
}

void Dialog::StoreTools() {
  for (const auto& [holder, former] : m_Tools) {
    // m_Tools still has the values from before the dialog, and a later job takes the new ones only
    // if it had exactly those. If jobs 2, 3 and 4 have a force of 10, 10 and 12 and the user sets
    // 15 in job 2, job 3 follows and job 4 keeps its 12. Colour, sheet and the pen in this holder
    // must match too.
    const JOV_VektCutJob::Tool& now = m_Cutter.GetSettings().GetToolData(holder);
    m_Job.GetToolData(holder) = now;
    // Begins behind this job, so jobs that are done keep their values. After the last job the
    // range is empty.
    for (JOV_VektCutJob& next : m_Session.jobs.GetJobs() | std::views::drop(m_nIndex + 1))
      if (next.m_nColorGroup == m_Job.m_nColorGroup && next.m_Sheet == m_Job.m_Sheet &&
          HasSamePen(m_Job, next, holder) && next.GetToolData(holder) == former)
        next.GetToolData(holder) = now;
  }
  // Called after the loop, when m_Job has the new values of all its holders.
  m_Session.KeepTool(m_Job);
}

bool Dialog::OnCommand(long id) {
  // The preview gets each command first, because any id that it doesn't take closes the dialog.
  if (m_Preview.OnZoomCommand(id)) return true;
  if (id == 'bCut') StoreTools();
  EndModal(id);
  return true;
}
