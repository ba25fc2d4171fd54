/*
 * Prints the current page and asks the user whatever has to be settled first. PrintCurrentPage
 * works out the options to start with, runs the print dialog, lays out the marks for the paper
 * chosen there and builds the sheet. It then asks about what doesn't fit and about marks that
 * collide with the artwork or leave out cuts, and a worker prints the sheet. At the end the page's
 * printed layout is brought up to date. The same code keeps the document following the printer's
 * paper while the current cutter has marks.
 */
#include "cutting/ui/printing/print_commands.h"

#include <map>

#include "cutting/connection/transport.h"
#include "cutting/models/cutter.h"
#include "cutting/models/page_marks.h"
#include "cutting/models/user_cutters.h"
#include "document/data.h"
#include "document/objects/seen.h"
#include "document/objects/shown_name.h"
#include "document/output/output_tree.h"
#include "document/pages/page.h"
#include "geometry/plane.h"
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
  kCancel = 10027,
  kPrinting = 118900,
  kFailedTitle = 118901,
  kFailed = 118902,
  kMarksTitle = 118903,
  kNoMarks = 118905,
  kPrintAnyway = 118906,
  kEmptyTitle = 118907,
  kEmpty = 118908,
  kCutOffTitle = 131100,
  kMarksAroundAll = 131470,
  kCutOff = 135070,
  kMarksOutside = 135071,
  kTopLeft = 135072,
  kBottomLeft = 135073,
  kFitsAcross = 135074,
  kMarksInArtworkTitle = 143301,
  kMarksInArtwork = 153400,
  kWayBetweenMarks = 153401,
  kCutsOutsideTitle = 153402,
  kCutsOutside = 153403,
};

// Null when no cutter is chosen or when the chosen one has no marks, so callers also use it as a
// yes or no.
const JOV_VektRegMarks* GetCurrentMarks() {
  JOV_VektCutter* cutter = GetUserCutters().GetCurrent();
  return cutter ? cutter->GetRegMarks() : nullptr;
}

// There must be a current cutter with marks. They are laid out in a copy, which leaves the
// cutter's own as they were.
JOV_VektRegMarks LayOutCurrentMarks(const Workspace& workspace) {
  JOV_VektRegMarks marks = *GetCurrentMarks();
  marks.CreateMarks(GetMarkSheet(*workspace.GetCurrentPage(), *GetUserCutters().GetCurrent()));
  return marks;
}

// True only when the user agrees; any other answer is a no. The text goes in as an argument and
// not as the format, so a percent sign in it does no harm.
bool AskToPrintAnyway(JOV_Dialog* owner, unsigned titleId, const JOV_String& text) {
  JOV_MessageBoxOptions question(owner, JOV_MessageBoxOptions::kYesNo);  // Return declines
  question.sDecline = JOV_String(kCancel);
  question.sAgree = JOV_String(kPrintAnyway);
  return question.Show(JOV_String(titleId), "%s", text.GetString()) == 'ok  ';
}

/// What can be printed of the mat, in inches.
JOV_Rect<double> GetPaperOnMat(const JOV_VektData& document) {
  const JOV_Point<double> mat = document.GetMatSizeOriented();
  return Intersect(GetPrintableArea(document), {0, 0, mat.x, mat.y});
}

/// What is too wide for the paper on an upright mat may fit onto it when both lie across.
bool FitsAcross(JOV_Rect<double> box, const JOV_VektData& document) {
  // On paper of 7.5 by 10 inches, a box of 9 by 7 is too wide, but 9 fits into the height and 7
  // into the width, so it would fit across.
  const JOV_Rect<double> area = GetPaperOnMat(document);
  return document.GetOrientation() == JOV_VektData::kVertical && box.Width() > area.Width() &&
         box.Width() <= area.Height() && box.Height() <= area.Width();
}

JOV_String GetWayOntoPaper(unsigned textId, const JOV_VektDevicePrinter& sheet,
                           const JOV_VektData& document) {
  // A shift to the right comes with the quarter turn. The corner named in the text depends on it.
  const bool isTurned = GetPageToSheet(document).m31 > 0;  // about the mat's lower corner
  const std::string text =
      FormatString(textId, JOV_String(isTurned ? kBottomLeft : kTopLeft).GetString()).Std();
  if (!FitsAcross(sheet.GetBox(), document)) return text;
  return text + "\n\n" + JOV_String(kFitsAcross).Std();
}

// Open lines count here too, unlike in IsCutOut, since they are also work for the blade.
bool IsForBlade(const JOV_VektObject& leaf) { return leaf.CanBeCut() && !IsWeeding(leaf); }

/// A blade goes around it, printed or not.
bool IsCutOut(const JOV_VektObject& leaf) {
  // Only a closed path can part something from the sheet; an open cut leaves it in place.
  return leaf.GetAppearance().GetLineType().work == CutAction::kCut && !IsWeeding(leaf) &&
         std::ranges::any_of(leaf.GetPathList().GetPaths(),
                             [](const auto& path) { return path->IsClosed(); });
}

/// Some would be printed into what is seen or cut out. Where that lies around all of them, it is
/// meant to. With `bLines` all outlines are seen.
bool LieInArtwork(const JOV_VektRegMarks& marks, const JOV_VektObject& artwork, bool bLines) {
  using Box = JOV_Rect<double>;
  // Marks from a photo or around the design are not checked.
  if (marks.AreFromPhoto() || marks.GetSettings().offsetType == MarkPlacement::kAroundDesign)
    return false;
  std::vector<Box> strokes;
  for (const PrintedMark& mark : marks.GetMarks()) {
    for (const auto* figures : {&mark.lines, &mark.areas})
      for (const auto& figure : *figures)
        for (size_t i = 1; i < figure.size(); ++i)
          strokes.push_back(Grown(BoxBetween(figure[i - 1], figure[i]), 0.5));
    std::ranges::copy(mark.circles, std::back_inserter(strokes));
  }
  // The mark area is in inches, but the objects and strokes are in document units.
  const Box area = marks.GetMarkArea() * kDocumentUnitsPerInch;
  bool bSome = false;
  VisitSeen(artwork, kCollectVisible | kWithPictures | kWithCutFrames, [&](const auto& seen) {
    // Lines of a cut frame are never taken as printed, but they still count when something is cut
    // out along them.
    const bool isPrinted = !seen.isFrameLine && (bLines || IsPrinted(seen.leaf));
    // The visit can't be ended early, so once something is found the remaining leaves are skipped
    // here.
    if (bSome || !(isPrinted || IsCutOut(seen.leaf))) return;
    const Box box = seen.area.GetBounds(seen.leaf);
    // The comparison of boxes comes first and spares most of the work: the clip and the true
    // outline are tested only for strokes that touch the leaf's box.
    bSome = !box.Contains(area) && std::ranges::any_of(strokes, [&](const Box& stroke) {
      JOV_VektPathList edge;
      return box.Touches(stroke) && seen.area.Judge(stroke) != ClipArea::kUnseen &&
             seen.leaf.IntersectsLasso(*edge.AddRect(stroke));
    });
  });
  return bSome;
}

/// The machine goes no further than its marks, and would leave out cuts on the paper beyond them.
/// Like a background, what lies around all of them is passed over.
bool LeaveOutCuts(const JOV_VektRegMarks& marks, const JOV_VektObject& artwork,
                  const JOV_Rect<double>& paper) {
  // Without marks there is no area to compare with.
  if (!marks.GetStyleRow().boundsCuts || marks.GetMarks().empty()) return false;
  using Box = JOV_Rect<double>;
  constexpr double kSlack = 0.5;
  const Box area = marks.GetMarkArea() * kDocumentUnitsPerInch;
  // The paper is made a little smaller, so that a cut that just meets its edge doesn't count as
  // lying on it.
  const Box onPaper = Grown(paper * kDocumentUnitsPerInch, -kSlack);
  bool bSome = false;
  VisitSeen(artwork, kCollectVisible | kWithPictures | kWithCutFrames, [&](const auto& seen) {
    if (bSome || !IsForBlade(seen.leaf)) return;
    const Box box = seen.area.GetBounds(seen.leaf);
    // With marks from 20 to 180 across, a cut from 10 to 100 is reported, as it passes them on one
    // side only. One from 10 to 190 is let through if it encloses them in height as well.
    bSome = onPaper.Touches(box) && !Grown(area, kSlack).Contains(box) &&
            !Grown(box, kSlack).Contains(area);
  });
  return bSome;
}

// Both findings go into a single question, whose title is that of the artwork if both apply. With
// neither, the answer is yes and nothing is shown.
bool AskAboutMarks(JOV_Dialog* owner, bool bInArtwork, bool bLeaveOutCuts) {
  if (!bInArtwork && !bLeaveOutCuts) return true;
  std::string text;
  if (bInArtwork) text += JOV_String(kMarksInArtwork).Std() + "\n\n";
  if (bLeaveOutCuts) text += JOV_String(kCutsOutside).Std() + "\n\n";
  return AskToPrintAnyway(owner, bInArtwork ? kMarksInArtworkTitle : kCutsOutsideTitle,
                          text + JOV_String(kWayBetweenMarks).Std());
}

/// Has lines that only a blade follows around something printed, as stickers have, or letters that
/// are only printed on a shape that is cut, as labels have.
bool IsForPrintAndCut(const JOV_VektObject& artwork) {
  bool isCutOut = false, isSomethingPrinted = false;
  // A letter may be visited before the shape that it lies on, so both are collected and compared
  // only after the visit.
  std::vector<JOV_Rect<double>> shapes, letters;
  VisitSeen(artwork, kCollectVisible | kWithPictures | kWithCutFrames, [&](const auto& seen) {
    const bool isForBlade = IsForBlade(seen.leaf);
    isCutOut |= isForBlade && seen.leaf.GetAppearance().cutDrawType == CutDrawType::kPrintCutCut;
    isSomethingPrinted |= !seen.isFrameLine && IsPrinted(seen.leaf);
    const JOV_Rect<double> box = seen.area.GetBounds(seen.leaf);  // all zeros for a space
    // A letter that the blade follows counts as a shape and not as a letter. Empty boxes are left
    // out, as a shape over the zero point would seem to contain them.
    if (isForBlade)
      shapes.push_back(box);
    else if (seen.leaf.GetKind() == JOV_VektObject::kGlyph && box != JOV_Rect<double>{})
      letters.push_back(box);
  });
  const auto isOnShape = [&shapes](const JOV_Rect<double>& letter) {
    return std::ranges::any_of(shapes, [&](const auto& shape) { return shape.Contains(letter); });
  };
  return (isCutOut && isSomethingPrinted) || std::ranges::any_of(letters, isOnShape);
}

/// Whether the user wants marks on a page for which something else would be offered.
using MarkChoice = std::optional<bool>;

// Kept for each page of each document, and empty until the user departs from what is offered. The
// reference stays valid when other pages are added, as a map doesn't move its entries.
MarkChoice& GetMarkChoice(Workspace& workspace) {
  const std::pair page{workspace.GetCurrentData()->GetSerial(),
                       workspace.GetCurrentPage()->GetPageId()};
  using Choices = std::map<std::pair<int64_t, int64_t>, std::pair<bool, MarkChoice>>;
  auto& [bShown, choice] = workspace.Get<Choices>()[page];
  // Who has the mat show them after a test print without them wants them now.
  const bool bShows = workspace.GetSettings().m_bShowRegMarks;
  // If the user has declined marks and then switches them on for the mat, `bShown` goes from false
  // to true and the refusal is forgotten. Switching them off forgets the choice as well.
  if (std::exchange(bShown, bShows) != bShows) choice.reset();
  return choice;
}

bool Print(JOV_Printer& printer, JOV_Dialog* owner, const JOV_VektDevicePrinter& sheet) {
  bool isPrinted = false;
  JOV_String refusal;
  JOV_ProgressHUD wait(owner, JOV_String(kPrinting));
  // The worker writes to `isPrinted` and `refusal` by reference, and both are read right below.
  // This call must therefore not return before the work is done.
  StartWorkerThread({.work =
                         [&](JOV_Thread&) {
                           isPrinted = printer.PrintSheet(
                               kDocumentUnitsPerInch,
                               [&](JOV_GfxContext2d& context) { sheet.PrintPage(context); },
                               refusal);
                         },
                     .window = &wait});
  const ConnectionFault fault{ConnectionFault::kRefused, printer.GetName(), refusal};
  // The printer's own reason goes before the general message, so the user sees one of them at
  // most.
  if (!refusal.IsEmpty())
    JOV_ReportError(owner, JOV_String(kFailedTitle), "%s", fault.GetText().GetString());
  else if (!isPrinted)
    JOV_MessageBox(owner, kFailedTitle, kFailed);
  return isPrinted;
}

// Page setup can be opened at any time, so there may be no document; that counts as not metric.
bool IsMetric(const JOV_VektData* document) {
  return document && document->GetUnits() != DocumentUnits::kInch;
}

void OnPageSetup(Workspace& workspace) {
  workspace.Get<JOV_Printer>().PageSetup(workspace.GetOwner(),
                                         IsMetric(workspace.GetCurrentData()));
  // Has to come after the dialog, which may have changed the paper.
  FollowPrintersPaper(workspace);
}

// Takes effect at the next print, where PrintCurrentPage reads the setting.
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

/// Marks may be placed by the paper: it is asked for as soon as there is a cutter that has any.
class PaperForMarks {
 public:
  // Listens for changes of the cutter, and calls the handler once itself for the cutter that is
  // already chosen. The subscription is a member, so it lives as long as this object.
  explicit PaperForMarks(Workspace& workspace) {
    const auto follow = [&workspace](unsigned) {
      if (GetCurrentMarks()) FollowPrintersPaper(workspace);
    };
    m_Subscription = workspace.Subscribe(Workspace::kCutter, follow);
    follow(0);
  }

 private:
  Subscription m_Subscription;
};

// Asking the workspace for the object is enough, since its constructor does the work.
const StartUpStepRow kPaper({StartUpPhase::kRunning, "Printer",
                             [](Workspace& workspace) { workspace.Get<PaperForMarks>(); }});

}  // namespace

bool PrintCurrentPage(Workspace& workspace, JOV_Dialog* owner, bool bToBeCut) {
  JOV_VektPage& page = *workspace.GetCurrentPage();
  JOV_VektPrintDialog pane;
  pane.bHasMarks = GetCurrentMarks();
  pane.bHasSelection = HasSelection(workspace);
  // A reference, so that the assignment after the dialog is remembered for the page.
  MarkChoice& choice = GetMarkChoice(workspace);
  // The user's earlier choice decides if there is one. Otherwise marks shown on the mat, an
  // earlier print with marks or artwork made for print and cut will switch them on.
  const bool bUsuallyMarked =
      choice.value_or(workspace.GetSettings().m_bShowRegMarks || page.GetPrintedLayout().size > 0 ||
                      IsForPrintAndCut(page.GetRoot()));
  // A page that is only cut would give an empty sheet, so its outlines are on from the start. A
  // sheet that is to be cut next ignores the setting for outlines only, as it needs its print.
  pane.options = {.bOutlines = IsOnlyCut(page.GetRoot()),
                  .bRegMarks = pane.bHasMarks && (bToBeCut || bUsuallyMarked),
                  .bOutlinesOnly = !bToBeCut && workspace.GetSettings().print_outlines_only};
  JOV_Printer& printer = workspace.Get<JOV_Printer>();
  const JOV_VektData& document = *workspace.GetCurrentData();
  if (!pane.CreateChild(pane.kForm) ||
      !printer.RunPrintDialog(owner, NamePage(document), pane, IsMetric(&document)))
    return false;
  // Only an answer that differs from the usual one is stored. If marks were usual and the user
  // clears the box, `choice` becomes false and the next dialog starts without them.
  if (pane.bHasMarks && pane.options.bRegMarks != bUsuallyMarked) choice = pane.options.bRegMarks;
  // The dialog may have changed the paper. The layout of the marks and the printable area depend
  // on it, so this goes before both.
  FollowPrintersPaper(workspace);

  std::optional<JOV_VektRegMarks> marks;
  if (pane.options.bRegMarks) marks = LayOutCurrentMarks(workspace);
  const JOV_VektDevicePrinter sheet(page, pane.options, marks);
  // Marks alone don't count as something to print.
  if (sheet.IsEmpty()) {
    ShowNotice(owner, kEmptyTitle, kEmpty);
    return false;
  }
  bool bGoOn = true;
  // One question at most about what fits: where the marks don't, the cut-off design isn't asked
  // about as well.
  if (marks && !marks->FitsInside(GetPrintableArea(document)))
    bGoOn = AskToPrintAnyway(owner, kMarksTitle,
                             marks->GetMarks().empty() ? JOV_String(kNoMarks)
                             : pane.options.bSelectionOnly
                                 ? JOV_String(kMarksAroundAll)
                                 : GetWayOntoPaper(kMarksOutside, sheet, document));
  else if (sheet.IsCutOff())
    bGoOn = AskToPrintAnyway(owner, kCutOffTitle, GetWayOntoPaper(kCutOff, sheet, document));
  const bool bLines = pane.options.bOutlines || pane.options.bOutlinesOnly;
  if (bGoOn && marks) {
    // Made without kPrinted, unlike the sheet's tree, because lines that are only cut matter to
    // both checks.
    const auto artwork =
        MakeOutputTree(page.GetRoot(), pane.options.bSelectionOnly ? unsigned(kSelectionOnly) : 0);
    bGoOn = AskAboutMarks(owner, LieInArtwork(*marks, *artwork, bLines),
                          LeaveOutCuts(*marks, *artwork, GetPaperOnMat(document)));
  }
  if (!bGoOn || !Print(printer, owner, sheet)) return false;
  if (marks)
    RememberMarks(workspace);
  else if (PrintedLayout& printed = page.GetPrintedLayout();
           printed.size > 0 && std::exchange(printed.isLatest, false))
    workspace.MarkChanged(Workspace::kDocuments);
  return true;
}

// Lays the marks out afresh for the test and drops them again; the page isn't touched.
bool AreMarksOnMat(const Workspace& workspace) {
  const JOV_Point<double> mat = workspace.GetCurrentData()->GetMatSizeOriented();
  return LayOutCurrentMarks(workspace).FitsInside({0, 0, mat.x, mat.y});
}

void RememberMarks(Workspace& workspace) {
  JOV_VektPage& page = *workspace.GetCurrentPage();
  const PrintedLayout layout = GetPrintedLayout(page, LayOutCurrentMarks(workspace));
  // The new layout is stored in either case, but an equal one doesn't mark the document as
  // changed.
  if (std::exchange(page.GetPrintedLayout(), layout) == layout) return;
  workspace.MarkChanged(Workspace::kDocuments);
}

// With outlines only, the box for outlines is ticked and locked, whatever bOutlines says.
void JOV_VektPrintDialog::UpdateControls() {
  m_checkPrintRegMarks.Enable(bHasMarks);
  m_checkPrintRegMarks.SetCheck(options.bRegMarks);
  m_checkPrintOutlines.Enable(!options.bOutlinesOnly);
  m_checkPrintOutlines.SetCheck(options.bOutlines || options.bOutlinesOnly);
  m_checkPrintSelection.Enable(bHasSelection);
  m_checkPrintSelection.SetCheck(options.bSelectionOnly);
}

// Reads all the boxes whichever was clicked. With outlines only, the locked box sets bOutlines
// too, which changes nothing on the sheet.
bool JOV_VektPrintDialog::OnCommand(long) {
  options.bRegMarks = m_checkPrintRegMarks.GetCheck();
  options.bOutlines = m_checkPrintOutlines.GetCheck();
  options.bSelectionOnly = m_checkPrintSelection.GetCheck();
  return true;
}
