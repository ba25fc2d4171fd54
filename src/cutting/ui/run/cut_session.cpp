#include "cutting/ui/run/cut_session.h"

#include "cutting/ui/cutters/not_found_dialog.h"
#include "cutting/ui/run/progress_dialog.h"
#include "cutting/ui/tiling/tiling_dialog.h"
#include "document/data.h"
#include "document/pages/page.h"
#include "document/pages/page_tiles.h"
#include "ui/dialogs/message_box.h"
#include "workspace/settings/app_folders.h"
#include "workspace/settings/app_settings.h"
#include "workspace/workspace.h"

namespace {

enum Texts : unsigned {
  kLoadMat = 1125,
  kMatIsLoaded = 1126,
  kNothingToCut = 3093,
  kNoMatTitle = 3159,
  kNoMat = 3160,
  kCutTitle = 3005,
  kProgram = 10000,
  kTestTitle = 111003,
  kTestQuestion = 136062,
  kTestSent = 136063,
  kOnlyBoughtDesigns = 111036,
  kCutterTitle = 111037,
  kCutAllTheSame = 126201,
};

using Options = JOV_MessageBoxOptions;

/// A sheet for each material.
bool HasMaterialSheets(const JOV_VektAppSettings& choices, const JOV_VektCutterSettings& settings) {
  return choices.cutmpreset && (choices.cutmpreset_j != 0 || !settings.JoinsMaterials());
}

/// Pens go on with the sheet of the job before.
bool MaterialsShareASheet(JOV_VektObject& first, JOV_VektObject& second,
                          const JOV_VektCutterSettings& settings) {
  JOV_VektCutJobList::MaterialGroups both;
  both.SetObjects({&first, &second}, settings);
  const auto& groups = both.GetGroups();
  return groups.size() < 2 || groups[0].m_nKind == kDrawTool;
}

/// One job for all materials, which goes through them one by one or as the objects lie.
void JoinMaterialJobs(std::vector<JOV_VektCutJob>& jobs, bool bByMaterial) {
  JOV_VektCutJob* first = nullptr;
  for (JOV_VektCutJob& job : jobs) {
    job.m_nFlags |= JOV_VektCutJob::kContinues;
    if (bByMaterial) continue;
    const bool bHasHolder = first && (first->m_nFlags & JOV_VektCutJob::kPaired ||
                                      first->m_nToolIndex == job.m_nToolIndex);
    const bool bJoins = bHasHolder && !job.FindDrawn() && first->CanGoOnTo(job);
    if (!bJoins) {
      first = &job;
      continue;
    }
    first->AbsorbObjects(job);
    first->SortObjects();
  }
}

}  // namespace

JOV_VektCutJobObjects::SETTINGS GetOutputSettings(const Workspace& workspace,
                                                  const JOV_VektCutter* cutter) {
  const JOV_VektAppSettings& choices = workspace.GetSettings();
  JOV_VektCutJobObjects::SETTINGS settings{.area = workspace.GetCurrentData()->GetCutAreaOriented(),
                                           .bFitCurves = choices.auto_simplify,
                                           .fTolerance = choices.auto_simplify_thresh / 100.0};
  if (cutter)
    settings.shareASheet = [&choices, &machine = cutter->GetSettings()](auto& a, auto& b) {
      using JOV_VektCutByColor::HaveOneColor;
      return ShareAHolder(a, b, machine.GetToolCount()) &&
             (choices.cutcolor_j != 1 || HaveOneColor(a, b, choices.cutcolor_c == 1)) &&
             (!HasMaterialSheets(choices, machine) || MaterialsShareASheet(a, b, machine));
    };
  return settings;
}

long AskForMat(JOV_Dialog* owner) {
  Options question(owner, Options::kYesCancelNo | Options::kWarning);
  question.sAgree = JOV_String(kMatIsLoaded);
  question.sDecline = JOV_String(kLoadMat);
  return question.ShowById(kNoMatTitle, kNoMat);
}

std::unique_ptr<JOV_VektDevice> CreateDevice(const Workspace& workspace,
                                             const JOV_VektCutter& cutter) {
  std::unique_ptr<JOV_VektDevice> device = CreateDevice(cutter);
  if (!device) return nullptr;
  device->SetLogFolder(JOV_VektAppFolders::Get(JOV_VektAppFolders::kLogs));
  device->SetNetworkPassword(workspace.GetSettings().networkPassword);
  return device;
}

CutSession::CutSession(Workspace& workspace, JOV_VektCutter& cutter)
    : workspace(workspace),
      document(*workspace.GetCurrentData()),
      page(*workspace.GetCurrentPage()),
      cutter(cutter),
      inHolders(workspace.Get<std::map<const JOV_VektCutter*, std::map<int, ToolKind>>>()[&cutter]),
      m_Choices(workspace.Get<std::map<int64_t, GroupChoices>>()[document.GetSerial()]) {
  m_Choices.TakeMaterialPlaces(page);
  RenewDevice(nullptr);
}

CutSession::~CutSession() {
  if (m_Prepared) m_Choices.Note(jobs);
  if (GroupChoices::StoreMaterialPlaces(jobs, page)) workspace.MarkChanged(0);
  // What has changed the design may be undone yet.
  if (m_FormerTiles && page.GetTilingData() == m_FittedTiles)
    page.GetTilingData() = *m_FormerTiles;
  else
    KeepTiles();
  ReleaseMachine(workspace.GetOwner());
}

void CutSession::KeepTiles() {
  if (!m_FormerTiles) return;
  // A tile that was unticked here was cut earlier, with what has been hidden since.
  JOV_VektTilingData former = *std::exchange(m_FormerTiles, {}), &tiling = page.GetTilingData();
  if (former.GetTiles().size() != tiling.GetTiles().size()) return;
  for (size_t i = 0; i < former.GetTiles().size(); ++i)
    former.GetTiles()[i].bActive = tiling.GetTiles()[i].bActive;
  FitTilesToPage(former, page);
  if (former == tiling) tiling.SetDesign(former.GetDesign());
}

void CutSession::ReleaseMachine(JOV_Dialog* owner) {
  if (!m_pDevice || !m_pDevice->IsConnected()) return;
  RunOnMachine(
      owner,
      [](JOV_VektDevice& device, JOV_VektProgress&) {
        device.StopMoving();
        device.SwitchPointerOff(true);
        return device.Close();
      },
      kCutterTitle);
}

void CutSession::RenewDevice(JOV_Dialog* owner) {
  ReleaseMachine(owner);
  m_pDevice = CreateDevice(workspace, cutter);
}

void CutSession::PrepareJobs() {
  const JOV_VektAppSettings& choices = workspace.GetSettings();
  const bool bTiles = choices.cuttiles && !bToMarks;
  if (bTiles && !(m_Prepared && m_Prepared->bTiles)) {
    JOV_VektTilingData& tiling = page.GetTilingData();
    const bool bFirst = !m_FormerTiles;
    if (bFirst) m_FormerTiles = tiling;
    FitTilesToPage(tiling, page);
    if (bFirst) m_FittedTiles = tiling;
  }
  Grouping grouping{bTiles && page.GetTilingData().IsDivided(),
                    MayHaveSheets() && choices.cutcolor_j == 1,
                    choices.cutcolor_c == 1,
                    MayHaveSheets() && HasMaterialSheets(choices, GetSettings()),
                    GetSettings().Has(CAP_CUT_SELECTION) && GetSettings().m_bCutSelection,
                    cutter.GetModelIndex(),
                    page.GetRoot().GetChangeNumber()};
  for (int holder = 0; choices.cutmpreset && holder < GetSettings().GetToolCount(); ++holder)
    for (const ToolKind kind : {kCutTool, kDrawTool})
      grouping.vUsual.push_back(GetSettings().GetMaterialPresets(holder).GetLastOfKind(kind));
  if (m_Prepared == grouping) return;

  if (m_Prepared) m_Choices.Note(jobs);
  jobs.SetTiles(grouping.bTiles);
  jobs.SetSelectedOnly(grouping.bSelectedOnly);
  jobs.Prepare(document, page, cutter,
               GetOutputSettings(workspace, MayHaveSheets() ? &cutter : nullptr));
  jobs.GetColorGroups().SetColorSource(grouping.bStrokeColors);
  m_Prepared = grouping;
  m_Choices.Restore(jobs);
}

bool CutSession::BuildJobs(bool bForFile) {
  const bool bBegins = !m_Prepared || m_Prepared->nModel != cutter.GetModelIndex();
  PrepareJobs();
  const JOV_VektAppSettings& choices = workspace.GetSettings();
  // The wizard of print and cut has one material for all. In a file, each keeps its own where they
  // need no jobs of theirs.
  const bool bInFileToMarks = bForFile && bToMarks && GetSettings().JoinsMaterials();
  const bool bByMaterial = choices.cutmpreset && (MayHaveSheets() || bInFileToMarks);
  const bool bMaterialSheets = m_Prepared->bMaterialSheets;
  jobs.SetOrderOptions(document.GetCutOrderOptions());
  jobs.Build({.bByColor = choices.cutcolor_j == 1 && MayHaveSheets(),
              .bByMaterialPreset = bByMaterial,
              .bKeepLayers = bByMaterial,
              .bMaterialSheets = bMaterialSheets,
              .bTickedMaterials = bByMaterial || (bToMarks && choices.cutmpreset),
              .bCopies = !bToMarks,
              .bUndivided = choices.cuttiles && !bToMarks && !m_Prepared->bTiles},
             cutter);
  // Into a file goes what the window says, as nobody is asked.
  if (!bForFile) m_Choices.RestoreTools(jobs, cutter);
  const std::set<int> holders = jobs.FindHolders(GetSettings());
  // The user may look at any other until these change.
  const bool bOthers = std::exchange(m_Holders, holders) != holders;
  if (bBegins || (bOthers && !holders.contains(GetSettings().GetCurrentTool())))
    GetSettings().SetCurrentTool(holders.empty() ? 0 : *holders.begin());
  if (bByMaterial && !bMaterialSheets) JoinMaterialJobs(jobs.GetJobs(), choices.cutmpreset_jo == 1);
  jobs.ApplyRunOptions({.pTiles = &page.GetTilingData(), .bRemoveZList = bForFile});
  return jobs.HasObjectsToCut();
}

bool CutSession::BuildAndCheckJobs(JOV_Dialog* owner, bool bForFile) {
  if (BuildJobs(bForFile)) return true;
  ShowNotice(owner, kProgram, bForFile && BuildJobs() ? kOnlyBoughtDesigns : kNothingToCut);
  return false;
}

bool CutSession::ConfirmShortfall(JOV_Dialog* owner) {
  const CutShortfall shortfall = jobs.FindShortfall(cutter);
  if (shortfall.nWeight == CutShortfall::kRefused) {
    JOV_ReportError(owner, JOV_String(kCutTitle), "%s", shortfall.sText.c_str());
    return false;
  }
  if (told.nWeight >= shortfall.nWeight && told.sText.find(shortfall.sText) != std::string::npos)
    return true;
  const bool bAgreed = Ask(owner, kCutTitle, kCutAllTheSame, shortfall.sText.c_str());
  if (bAgreed) told = shortfall;
  return bAgreed;
}

CutTask CutSession::MakeTask(size_t step) const {
  CutTask task = jobs.MakeTask(step, cutter);
  if (!bToMarks) return task;
  JOV_VektCutterSettings& settings = task.cutter.GetSettings();
  settings.m_bCutMirrorH = settings.m_bCutMirrorV = false;
  settings.m_nCutMode = CutMode::kWysiwyg;
  return task;
}

bool CutSession::RunOnMachine(JOV_Dialog* owner, const Work& work, unsigned titleId) {
  JOV_VektProgressDialog progress(owner, titleId);
  if (titleId) progress.HidePause();
  m_pDevice->SetCutter(cutter);
  m_pDevice->SetProgress(&progress);
  bool bDone = false;
  progress.Run([&] { bDone = work(*m_pDevice, progress); });
  m_pDevice->SetProgress(nullptr);
  return bDone;
}

void ReportDeviceError(const JOV_VektDevice& device, JOV_Dialog* owner) {
  const CutError error = device.GetLastError();
  if (error == CutError::kNone || error == CutError::kCancelled) return;
  // Whoever refuses something was found.
  const ConnectionFault::Kind fault = device.GetConnectionFault().nKind;
  const bool bAnswered = fault == ConnectionFault::kPassword || fault == ConnectionFault::kRefused;
  if (error == CutError::kCannotOpen && !device.GetDumpPath() && !bAnswered)
    return JOV_VektCutterNotFoundDialog(device).Run(owner);
  JOV_ReportError(owner, JOV_String(kProgram), "%s", device.GetErrorText().GetString());
}

void CutSession::TestConnection(JOV_Dialog* owner) {
  if (Options(owner, Options::kOkCancel | Options::kNotice).ShowById(kTestTitle, kTestQuestion) !=
      'ok  ')
    return;
  RenewDevice(owner);
  const CutLayout mat = CutLayout::Of(document);
  const auto test = [&](JOV_VektDevice& device, JOV_VektProgress&) {
    return device.TestConnection(mat);
  };
  if (!RunOnMachine(owner, test, kTestTitle)) return ReportError(owner);
  ShowNotice(owner, kTestTitle, kTestSent);
}
