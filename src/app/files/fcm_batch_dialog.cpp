#include "app/files/fcm_batch_dialog.h"

#include "app/main/edition.h"
#include "ui/dialogs/file_dialog.h"
#include "workspace/settings/app_folders.h"
#include "workspace/settings/app_settings.h"
#include "workspace/tables/command_table.h"
#include "workspace/workspace.h"

namespace {

enum BatchTexts : unsigned { kDoneText = 1052, kChooseText = 120015 };
constexpr long kProgressTimer = 1;

// Until the program ends.
bool s_bIncludeSubfolders = false;
bool s_bPreserveStructure = false;
JOV_VektBatchFcmConverter s_converter;  // knows which drawing each file is of

void OnBatch(Workspace& workspace) {
  JOV_VektBatchFcmDialog dialog;
  dialog.DoModal(dialog.kForm, workspace.GetOwner());
}

const CommandRows kCommands{
    {.code = 'mFCM', .run = OnBatch, .enabled = Always, .shown = [](Workspace&) {
       return GetEdition().ExportsFcmBatch();
     }}};

}  // namespace

JOV_VektBatchFcmDialog::~JOV_VektBatchFcmDialog() {
  m_bClosing = true;
  if (const std::shared_ptr<JOV_Thread> worker = m_pWorker) {
    worker->Cancel();
    worker->WaitUntilFinished();
  }
}

void JOV_VektBatchFcmDialog::InitControls() {
  AcceptDroppedFiles();
  m_output.SetSystemFolder(platform::Folder::kDesktop);
  m_Output.SetText(m_output.GetPathText());
  m_Subfolders.SetCheck(s_bIncludeSubfolders);
  m_Structure.SetCheck(s_bPreserveStructure);
  for (JOV_Control* control : std::array<JOV_Control*, 3>{&m_Status, &m_Progress, &m_Problems})
    control->Show(false);
}

bool JOV_VektBatchFcmDialog::OnCommand(long id) {
  s_bIncludeSubfolders = m_Subfolders.GetCheck();
  s_bPreserveStructure = m_Structure.GetCheck();
  if (id == 'bOut') ChooseOutputFolder();
  return id != 'not!';
}

void JOV_VektBatchFcmDialog::ChooseOutputFolder() {
  JOV_FolderChooseDialog chooser;
  chooser.settings.strTitle = JOV_String(kChooseText);
  chooser.settings.initialPath = m_output;
  if (!chooser.DoModal(this) || !chooser.GetPath().FolderExists()) return;
  m_output = chooser.GetPath();
  m_Output.SetText(m_output.GetPathText());
}

void JOV_VektBatchFcmDialog::OnDropFile(const JOV_String& path) {
  if (!m_output.FolderExists()) ChooseOutputFolder();
  if (!m_output.FolderExists()) return;
  m_waiting.emplace_back(path.Std());
  if (IsConverting()) return;
  m_nWritten = 0;
  m_sProblems = {};
  m_Problems.Show(false);
  m_Status.Show(true);
  m_Progress.Show(true);
  StartTimer(kProgressTimer, 100);
  ConvertNext();
}

void JOV_VektBatchFcmDialog::ConvertNext() {
  const JOV_Path source = m_waiting.front();
  m_waiting.pop_front();
  m_progress = {.name = source.GetFileName()};
  OnTimer(kProgressTimer);
  JOV_VektBatchFcmOptions options{
      .bIncludeSubfolders = m_Subfolders.GetCheck(),
      .bMirrorFolders = m_Structure.GetCheck(),
      .pathOutput = m_output,
      .pathScratch = JOV_VektAppFolders::GetWorkingFolder(),
      .import = {.svgResolution = double(JOV_VektAppSettings::Get().GetSvgDpi())},
      .onFile = [this](size_t index, size_t count, const JOV_Path& file) {
        const std::lock_guard lock(m_mutex);
        m_progress = {long(index), long(count), file.GetFileName()};
      }};
  const auto report = std::make_shared<JOV_VektBatchFcmConverter::Report>();
  auto work = [source, options, report](JOV_Thread& thread) mutable {
    options.import.cancel = Cancel(thread);
    *report = s_converter.Convert(source, options);
  };
  m_pWorker = StartWorkerThread({.work = work, .finish = [this, report] { OnConverted(*report); }});
}

void JOV_VektBatchFcmDialog::OnTimer(long) {
  const std::lock_guard lock(m_mutex);
  m_Progress.SetRange(0, m_progress.count);
  m_Progress.SetPos(m_progress.index);
  m_Status.SetText(m_progress.name);
}

void JOV_VektBatchFcmDialog::OnConverted(const JOV_VektBatchFcmConverter::Report& report) {
  m_pWorker = nullptr;
  if (m_bClosing) return;
  m_nWritten += int(report.nWritten);
  for (const auto& [name, reason] : report.vProblems)
    m_sProblems.AppendString((m_sProblems.IsEmpty() ? "" : "\n") + name.Std() + ": " +
                             reason.Std());
  if (!m_waiting.empty()) return ConvertNext();

  KillTimer(kProgressTimer);
  m_Progress.SetRange(0, 1);
  m_Progress.SetPosToMax();
  m_Status.SetText(FormatString(kDoneText, m_nWritten));
  m_Problems.SetText(m_sProblems);
  m_Problems.Show(!m_sProblems.IsEmpty());
}
