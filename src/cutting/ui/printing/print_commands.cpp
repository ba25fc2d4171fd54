#include "cutting/ui/printing/print_commands.h"

#include "cutting/models/cutter.h"
#include "cutting/models/page_marks.h"
#include "cutting/models/user_cutters.h"
#include "document/data.h"
#include "geometry/units.h"
#include "ui/dialogs/message_box.h"
#include "ui/dialogs/printer.h"
#include "ui/dialogs/progress_hud.h"
#include "workspace/canvas/page_previews.h"
#include "workspace/settings/app_settings.h"
#include "workspace/start_up_steps.h"
#include "workspace/tables/command_table.h"
#include "workspace/workspace.h"

namespace {

enum PrintTexts : unsigned {
  kPrinting = 118900,
  kFailedTitle = 118901,
  kFailed = 118902,
  kMarksTitle = 118903,
  kMarksOutside = 118904,
  kNoMarks = 118905,
  kPrintAnyway = 118906,
  kEmptyTitle = 118907,
  kEmpty = 118908,
};

const JOV_VektRegMarks* GetCurrentMarks() {
  JOV_VektCutter* cutter = GetUserCutters().GetCurrent();
  return cutter ? cutter->GetRegMarks() : nullptr;
}

// Marks may be placed by the paper, so they follow it.
void OnPaperChanged(Workspace& workspace) {
  const JOV_Printer::Geometry& paper = workspace.Get<JOV_Printer>().GetGeometry();
  SetMarkPaper({paper.dWidth, paper.dHeight},
               {paper.dMarginLeft, paper.dMarginTop, paper.dMarginRight, paper.dMarginBottom});
  workspace.Notify(Workspace::kCutter);
}

bool MayPrintMarks(Workspace& workspace, JOV_Dialog* owner, const JOV_VektRegMarks& marks) {
  constexpr double k = kDocumentUnitsPerInch;
  const JOV_Rect<double> area = GetPrintableArea(workspace);
  if (marks.FitsInside({area.left / k, area.top / k, area.right / k, area.bottom / k})) return true;
  JOV_MessageBoxOptions question(owner, JOV_MessageBoxOptions::kOkCancel);
  question.sAgree = JOV_String(kPrintAnyway);
  return question.ShowById(kMarksTitle, marks.GetMarks().empty() ? kNoMarks : kMarksOutside) ==
         'ok  ';
}

bool Print(JOV_Printer& printer, JOV_Dialog* owner, const JOV_VektDevicePrinter& sheet) {
  bool isPrinted = false;
  JOV_ProgressHUD wait(owner, JOV_String(kPrinting));
  StartWorkerThread({.work =
                         [&](JOV_Thread&) {
                           isPrinted = printer.PrintSheet(
                               kDocumentUnitsPerInch,
                               [&](JOV_GfxContext2d& context) { sheet.PrintPage(context); });
                         },
                     .window = &wait});
  if (!isPrinted) JOV_MessageBox(owner, kFailedTitle, kFailed);
  return isPrinted;
}

void OnPageSetup(Workspace& workspace) {
  workspace.Get<JOV_Printer>().PageSetup(workspace.GetOwner());
  OnPaperChanged(workspace);
}

void OnTogglePrintOutlinesOnly(Workspace& workspace) {
  workspace.GetSettings().print_outlines_only ^= true;
  workspace.ApplyPreferences();
}

const CommandRows kCommands{
    {.code = 'prnt',
     .run = [](Workspace& workspace) { PrintCurrentPage(workspace, workspace.GetOwner()); }},
    {.code = 'page', .run = OnPageSetup, .enabled = Always},
    {.code = 'mPrO',
     .run = OnTogglePrintOutlinesOnly,
     .enabled = Always,
     .checked = [](Workspace& workspace) { return workspace.GetSettings().print_outlines_only; }}};

// The print service may be slow to answer: only who has marks to place asks it so early.
const StartUpStepRow kPaper({StartUpPhase::kRunning, "Printer", [](Workspace& workspace) {
                               if (GetCurrentMarks() &&
                                   workspace.Get<JOV_Printer>().LoadDefaultPrinter())
                                 OnPaperChanged(workspace);
                             }});

}  // namespace

bool PrintCurrentPage(Workspace& workspace, JOV_Dialog* owner, bool bForCutting) {
  JOV_VektPrintDialog pane;
  pane.bHasMarks = GetCurrentMarks();
  pane.bHasSelection = HasSelection(workspace);
  pane.options = {.bRegMarks = pane.bHasMarks && (bForCutting || GetCurrentMarks()->IsShown()),
                  .bOutlinesOnly = workspace.GetSettings().print_outlines_only};
  JOV_Printer& printer = workspace.Get<JOV_Printer>();
  if (!pane.CreateChild(pane.kForm) ||
      !printer.RunPrintDialog(owner, workspace.GetCurrentData()->GetTitle(), pane))
    return false;
  OnPaperChanged(workspace);

  JOV_VektPage& page = *workspace.GetCurrentPage();
  std::optional<JOV_VektRegMarks> marks;
  if (pane.options.bRegMarks) {
    marks = *GetCurrentMarks();
    marks->CreateMarks(GetMarkSheet(page, *GetUserCutters().GetCurrent()));
  }
  const JOV_VektDevicePrinter sheet(page, pane.options, marks);
  if (sheet.IsEmpty()) {
    JOV_MessageBoxOptions(owner, JOV_MessageBoxOptions::kOk | JOV_MessageBoxOptions::kNotice)
        .ShowById(kEmptyTitle, kEmpty);
    return false;
  }
  return (!marks || MayPrintMarks(workspace, owner, *marks)) && Print(printer, owner, sheet);
}

void JOV_VektPrintDialog::UpdateControls() {
  m_checkPrintRegMarks.Enable(bHasMarks);
  m_checkPrintRegMarks.SetCheck(options.bRegMarks);
  m_checkPrintOutlines.Enable(!options.bOutlinesOnly);
  m_checkPrintOutlines.SetCheck(options.bOutlines || options.bOutlinesOnly);
  m_checkPrintSelection.Enable(bHasSelection);
  m_checkPrintSelection.SetCheck(options.bSelectionOnly);
}

bool JOV_VektPrintDialog::OnCommand(long) {
  options.bRegMarks = m_checkPrintRegMarks.GetCheck();
  options.bOutlines = m_checkPrintOutlines.GetCheck();
  options.bSelectionOnly = m_checkPrintSelection.GetCheck();
  return true;
}
