/*
 * Prints through a test workspace and checks the outcome from outside: the PDF is rendered by
 * pdftoppm at 300 dpi and searched for ink, or the windows that came up are counted. Run('prnt')
 * blocks while a dialog is open, so the fixture plays the user from a timer that fires inside the
 * dialog's own event loop. That timer leaves what it saw in counters and flags, which the tests
 * read once the command has returned. The counters add up over several prints unless a test resets
 * them.
 */
#include <QLabel>
#include <QLineEdit>
#include <QPrintDialog>
#include <QPrinter>
#include <QTimer>
#include <csignal>

#include <sys/resource.h>

#include "app/files/export_files.h"
#include "cutting/models/cutter.h"
#include "cutting/models/page_marks.h"
#include "cutting/models/user_cutters.h"
#include "document/current_cutter.h"
#include "document/objects/clip_groups.h"
#include "document/objects/shown_name.h"
#include "document/output/printed_sheet.h"
#include "document/text/text_object.h"
#include "editing/text/text_defaults.h"
#include "formats/outside_renderer.h"
#include "geometry/plane.h"
#include "graphics/gfx_context2d.h"
#include "support/test_window.h"
#include "ui/dialogs/printer.h"
#include "ui/native/icon_image.h"
#include "ui/native/printer_impl.h"
#include "workspace/settings/app_settings.h"

namespace {

// The page is measured in units of 96 to the inch, so a millimetre is 96 / 25.4 = 3.78 units.
// kSide is in inches, as AddBox takes them: 100 mm are 3.94 inches.
constexpr double kMillimetre = 96 / 25.4, kSide = 100 / 25.4;

class Printing : public testing::Test, public TestWindow {
 protected:
  // Marks are switched on here, so a test about a page without them has to clear m_bShowRegMarks
  // before it prints.
  Printing() {
    StartCutters(0);
    JOV_VektCutter* cutter = GetCutterCatalogue().FindByCompany("silhouette_cameo");
    AddUserCutter(*cutter);
    workspace.GetSettings().m_bShowRegMarks = true;
    // The user prints into a file, and agrees to whatever is asked after that.
    QObject::connect(&m_user, &QTimer::timeout, [this] {
      QWidget* window = QApplication::activeModalWidget();
      if (auto* dialog = qobject_cast<QPrintDialog*>(window)) {
        auto* marks = static_cast<QAbstractButton*>(Find('cReg', dialog));
        // Read before the click below, so it holds what the program proposed and not what the user
        // made of it.
        offeredMarks = marks->isChecked();
        // With takesMarks empty the offer is taken as it stands. If it is false and the marks are
        // offered, one click clears the box.
        if (takesMarks && *takesMarks != offeredMarks) marks->click();
        dialog->findChild<QLineEdit*>("filename")->setText(QString::fromStdString(file));
        dialog->accept();
      } else if (window) {
        for (auto* button : window->findChildren<QAbstractButton*>())
          if (button->text().remove('&') == "Print Anyway") {
            // Return must not be enough to print in spite of a warning.
            EXPECT_FALSE(button->property("default").toBool());
            // The texts are appended, so a test that looks for words of one print has to clear
            // lastWarning before it.
            for (const QLabel* label : window->findChildren<QLabel*>())
              lastWarning += label->text();
            ++warnings, button->click();
          }
        // Whatever still shows a 'btn3' counts as an error. The visibility check leaves out a
        // window that the click above has already hidden.
        if (Find('btn3', window) && window->isVisible()) ++errors, window->close();
      }
    });
    m_user.start(5);
  }

  // The cutters and the paper are set back, so that a choice made in one test doesn't carry over
  // into the next.
  ~Printing() override {
    StartCutters(0);
    SetPaper({});
  }

  /// What is dark on the sheet in and around a box of the page.
  JOV_Rect<double> FindInk(const JOV_Image& sheet, const JOV_Rect<double>& box) {
    // The box is walked in page units, a quarter unit at a time, and each point is mapped to a
    // pixel. At 300 / 96 = 3.125 dots to the unit a step is 0.78 dots, so no row or column of
    // pixels is skipped. The result is in page units again and can be compared with an object's
    // bounds even if the page is turned on the sheet.
    constexpr double kDots = 300.0 / 96, kAround = 4.125;  // no step on an edge
    const Matrix3x3 toDots = GetPageToSheet(Data()) * Matrix3x3::Scale(kDots, kDots);
    // Starts inside out, so that the first dark point sets all four sides. If there is none it
    // stays that way and its width is -2e9, which is how the tests ask for the absence of ink.
    JOV_Rect<double> ink{1e9, 1e9, -1e9, -1e9};
    for (double y = box.top - kAround; y < box.bottom + kAround; y += 0.25)
      for (double x = box.left - kAround; x < box.right + kAround; x += 0.25)
        if (const Point at = toDots.Map({x, y}); *sheet.GetPixelPtr(long(at.x), long(at.y)) < 190)
          ink = {std::min(ink.left, x), std::min(ink.top, y), std::max(ink.right, x),
                 std::max(ink.bottom, y)};
    return ink;
  }

  // A print that fails would leave the sheet of the print before in this place, so tests that
  // print repeatedly remove it where that could mislead them.
  const std::string file = MakeTestFolder() + "/sheet.pdf";
  int warnings = 0;
  QString lastWarning;
  int errors = 0;
  // Keeps its value from the print before if no print dialog comes up.
  bool offeredMarks = false;
  std::optional<bool> takesMarks;  // what the user makes of that

 private:
  // Declared last and so destroyed first: the timer is gone before the members that its slot uses.
  QTimer m_user;
};

// Goes through both ways of the mat with both ways of the paper. Where they agree the page goes
// onto the sheet as it is, otherwise GetPageToSheet turns it, and FindInk follows the same matrix.
TEST_F(Printing, DesignAndMarksLieTrueOnTheSheetHoweverTheMatIsTurned) {
  JOV_VektObject* square = AddBox(2, 2, kSide, kSide);
  square->SetStrokeType(StrokeType::kNone);
  square->SetFillColor(JOV_Color::kBlack);
  for (const auto& [orientation, paper] :
       {std::pair(JOV_VektData::kVertical, QPageLayout::Portrait),
        {JOV_VektData::kVertical, QPageLayout::Landscape},
        {JOV_VektData::kHorizontal, QPageLayout::Portrait},
        {JOV_VektData::kHorizontal, QPageLayout::Landscape}}) {
    Data().SetOrientation(orientation, true);
    const bool bUnturned =
        (orientation == JOV_VektData::kVertical) == (paper == QPageLayout::Portrait);
    // In the turned rounds the square stays where SetOrientation has left it.
    if (bUnturned) square->SetPosition(2, 2);
    QPrinter printer;
    printer.setPageOrientation(paper);
    workspace.Get<JOV_Printer>().GetImpl().TakeFrom(printer);
    // Without the old file a failed print can't be taken for a good one: there is nothing to
    // render and the load below fails.
    std::remove(file.c_str());
    workspace.Run('prnt');
    JOV_ImagePng sheet;
    ASSERT_TRUE(sheet.LoadMemory(RunOutside("pdftoppm -png -r 300 " + file)));
    EXPECT_EQ(sheet.GetWidth() > sheet.GetHeight(), paper == QPageLayout::Landscape);
    EXPECT_EQ(GetPageToSheet(Data()).IsIdentity(), bUnturned);
    const auto marks = GetCurrentCutter()->MakeMarks(Page());
    ASSERT_GE(marks->GetChildren().size(), 3u);
    for (const JOV_VektObject* object : {square, marks->GetChild(0), marks->GetChild(2)}) {
      const JOV_Rect<double> box = object->GetBounds(), ink = FindInk(sheet, box);
      // The ink of a mark reaches beyond its bounds by its pen, while the square has no stroke.
      // With a pen of 2 units the width may differ by 0.38 + 2 = 2.38 units and the centre by 0.38
      // + 0.5 = 0.88.
      const double pen = object == square ? 0 : object->GetAppearance().strokeWidth;
      EXPECT_NEAR(ink.Center().x, box.Center().x, 0.1 * kMillimetre + pen / 4) << orientation;
      EXPECT_NEAR(ink.Center().y, box.Center().y, 0.1 * kMillimetre + pen / 4) << orientation;
      EXPECT_NEAR(ink.Width(), box.Width(), 0.1 * kMillimetre + pen) << orientation;
      EXPECT_NEAR(ink.Height(), box.Height(), 0.1 * kMillimetre + pen) << orientation;
    }
  }
  EXPECT_EQ(warnings, 0);
}

TEST_F(Printing, PaperOfTheMatsOwnSizeIsNotTurnedAndShowsAPageOfOnlyCutLines) {
  workspace.GetSettings().m_bShowRegMarks = false;
  // These are the sides of A5 in inches, so that mat and paper match once both lie across.
  Data().SetMatSize(148 / 25.4, 210 / 25.4);  // shown with its long side across
  QPrinter printer;
  printer.setPageLayout({QPageSize(QPageSize::A5), QPageLayout::Landscape, {}});
  workspace.Get<JOV_Printer>().GetImpl().TakeFrom(printer);
  workspace.Run('prnt');
  // With the marks off and no object yet there is nothing to print. This one error is still in the
  // count at the end of the test.
  EXPECT_EQ(errors, 1) << "the page is empty";
  AddBox(1, 1, 6.5, 4)->SetCutDrawType(CutDrawType::kPrintCutCut);
  workspace.Run('prnt');
  JOV_ImagePng sheet;
  ASSERT_TRUE(sheet.LoadMemory(RunOutside("pdftoppm -png -r 300 " + file)));
  // The box of 6.5 by 4 inches at (1, 1) in page units: from 96 to 720 across and from 96 to 480
  // down.
  const JOV_Rect<double> box{96, 96, 7.5 * 96, 5 * 96};
  EXPECT_TRUE(AreEdgesNear(FindInk(sheet, box), box, 1));
  EXPECT_EQ(errors + warnings, 1);
}

TEST_F(Printing, WhatIsOffThePaperIsToldWhereThatLiesAndHowItWouldFit) {
  QPrinter printer;
  printer.setPageSize(QPageSize(QPageSize::A4));
  workspace.Get<JOV_Printer>().GetImpl().TakeFrom(printer);
  JOV_VektObject* box = AddBox(1.5, 1.5, 8.5, 4);
  for (const bool hasMarks : {true, false}) {
    workspace.GetSettings().m_bShowRegMarks = hasMarks;
    // The box ends at 1.5 + 8.5 = 10 inches, beyond the 8.27 of upright A4. Turned, the sheet is
    // 11.69 wide and 8.27 high: a height of 4 ends at 5.5 and would fit, one of 8.5 ends at 10 and
    // would not. So the advice to lay both across is expected in the first case alone; in the
    // third the mat lies across already.
    for (const auto& [orientation, height, corner] :
         {std::tuple(JOV_VektData::kVertical, 4., "top left"),
          {JOV_VektData::kVertical, 8.5, "top left"},
          {JOV_VektData::kHorizontal, 4., "bottom left"}}) {
      Data().SetOrientation(orientation, false);
      box->SetSize(8.5, height);
      lastWarning.clear();
      workspace.Run('prnt');
      EXPECT_TRUE(lastWarning.contains(corner)) << lastWarning.toStdString();
      EXPECT_EQ(lastWarning.contains("both lie across"),
                orientation == JOV_VektData::kVertical && height == 4);
    }
  }
}

TEST_F(Printing, TheMatCanShowTheMarksBeforeAnySheetWasPrinted) {
  AddBox(2, 2, 1, 1);
  JOV_GfxContext2d mat;
  mat.Create(400, 400);
  mat.Erase(0xFFFFFF);
  // No print has run before this, so the marks must not depend on what a print leaves behind. The
  // design begins at 2 inches = 192, the mark an inch further out at 96, and pixel 100 is just
  // inside it.
  GetCurrentCutter()->DrawMarks(mat, Page());
  // In the square, which lies an inch outside the design.
  EXPECT_EQ(ShareQImage(mat).pixelColor(100, 100), Qt::black);
}

TEST_F(Printing, WeldedShapesHaveNoLinesBetweenThem) {
  // The boxes reach from 192 to 384 and from 288 to 480, so the edges that welding has to remove
  // are at 288 and 384.
  for (const double x : {2.0, 3.0}) {
    JOV_VektObject* box = AddBox(x, 2, 2, 2);
    box->SetFillColor(JOV_Color::kWhite);
    box->SetStrokeType(StrokeType::kColor);
    box->SetStrokeColor(JOV_Color::kBlack);
    box->SetWeld(true);
  }
  for (const bool bOutlinesOnly : {false, true}) {
    workspace.GetSettings().print_outlines_only = bOutlinesOnly;
    std::remove(file.c_str());
    workspace.Run('prnt');
    JOV_ImagePng sheet;
    ASSERT_TRUE(sheet.LoadMemory(RunOutside("pdftoppm -png -r 300 " + file)));
    // A strip through the middle of both boxes meets the outer outlines, which are 480 - 192 = 288
    // apart. The fill is white and leaves no ink.
    EXPECT_NEAR(FindInk(sheet, {192, 280, 480, 290}).Width(), 288, 3) << bOutlinesOnly;
    // Even with the 4.125 units that FindInk adds, this strip runs from about 206 to 464. It
    // misses the outer outlines but would meet those at 288 and 384.
    EXPECT_LT(FindInk(sheet, {210, 280, 460, 290}).Width(), 0) << bOutlinesOnly;
  }
}

TEST_F(Printing, AFileThatCannotBeWrittenIsToldOf) {
  AddBox(2, 2, 1, 1);
  rlimit usual, small;
  getrlimit(RLIMIT_FSIZE, &usual);
  // The hard limit is kept, because a process without privileges can't raise it again and the
  // usual limit couldn't be restored.
  small = {1000, usual.rlim_max};
  // Writing past the limit raises SIGXFSZ, which ends the process by default. Ignored, it lets the
  // write fail with an error that the program can report.
  const auto handler = std::signal(SIGXFSZ, SIG_IGN);
  setrlimit(RLIMIT_FSIZE, &small);
  workspace.Run('prnt');
  // Restored before the checks, so that their own output isn't cut off by the limit.
  setrlimit(RLIMIT_FSIZE, &usual);
  std::signal(SIGXFSZ, handler);
  EXPECT_EQ(errors, 1);
  // The part that did fit into the 1000 bytes must not be left lying there as if it were a sheet.
  EXPECT_FALSE(JOV_Path(file).FileExists());
}

TEST_F(Printing, MakesNoPartOfTheMainWindowAWindowOfItsOwn) {
  AddBox(2, 2, 1, 1);
  workspace.Run('prnt');
  ASSERT_TRUE(JOV_Path(file).FileExists());
  // A widget inside another normally has no native handle. internalWinId tells whether there is
  // one without creating it, as winId would.
  for (const QWidget* part : Native()->findChildren<QWidget*>())
    EXPECT_TRUE(part->isWindow() || !part->internalWinId()) << part->metaObject()->className();
}

TEST_F(Printing, MarksBeyondThePaperAreNeverPassedOverInSilence) {
  AddBox(6, 2, kSide, kSide);
  workspace.Run('prnt');
  EXPECT_EQ(warnings, 1);
}

TEST_F(Printing, MarksInTheArtworkAreAskedAboutButNotThoseUponABackground) {
  GetUserCutters().GetCurrent()->GetRegMarks()->SetOffsetType(MarkPlacement::kInPrintableArea);
  JOV_VektObject* box = AddBox(3, 3, 2, 2);
  // Resets the count and the text first, so that the number returned belongs to this print alone.
  const auto print = [&] {
    warnings = 0;
    lastWarning.clear();
    std::remove(file.c_str());
    workspace.Run('prnt');
    return warnings;
  };
  EXPECT_EQ(print(), 0);
  // The bounds of the marks are in page units, but SetPosition and AddBox take inches.
  const JOV_Rect<double> area =
      GetCurrentCutter()->MakeMarks(Page())->GetBounds() / kDocumentUnitsPerInch;
  box->SetPosition(area.left, area.top);
  EXPECT_EQ(print(), 1);
  EXPECT_TRUE(lastWarning.contains("into the artwork"));
  // The box in the corner is now only cut, and this one gives the page something to print.
  AddBox(3, 3, 2, 2);
  box->SetCutDrawType(CutDrawType::kPrintCutCut);
  EXPECT_EQ(print(), 1) << "they would stay in a blank corner";
  box->SetName(kWeedingName);
  EXPECT_EQ(print(), 0) << "it is thrown away";
  box->SetName("");
  // The clip begins an inch in from the corner, so nothing of the box is left where the mark
  // stands.
  MakeClipPath({box, AddBox(area.left + 1, area.top + 1, 1, 1)});
  EXPECT_EQ(print(), 0) << "nothing is cut there";
  Page().GetRoot().DeleteAllChildren();
  // A printed box of just the size of the marks' area counts as a background, which they may lie
  // on.
  AddBox(area.left, area.top, area.Width(), area.Height());
  EXPECT_EQ(print(), 0) << lastWarning.toStdString();
}

TEST_F(Printing, CutsOutsideTheMarksAreAskedAboutWhereTheMachineLeavesThemOut) {
  const auto useMarksOnPaper = [] {
    GetUserCutters().GetCurrent()->GetRegMarks()->SetOffsetType(MarkPlacement::kInPrintableArea);
  };
  // Leaves lastWarning as the print made it, so the checks after && look at the text of the same
  // print.
  const auto asks = [&](const char* what) {
    warnings = 0;
    lastWarning.clear();
    std::remove(file.c_str());
    workspace.Run('prnt');
    return lastWarning.contains(what);
  };
  constexpr char kOutside[] = "only cuts between them", kInArtwork[] = "into the artwork";
  useMarksOnPaper();
  AddBox(3, 3, 2, 2);
  // Reaches from 0.4 to 0.9 inches, to the left of the marks but still on the paper.
  JOV_VektObject* box = AddBox(0.4, 4, 0.5, 1);
  EXPECT_TRUE(asks(kOutside) && !lastWarning.contains(kInArtwork));
  JOV_VektObject* onMark = AddBox(1, 1, 1, 1);
  // Both concerns have to come in one window.
  EXPECT_TRUE(asks(kOutside) && lastWarning.contains(kInArtwork) && warnings == 1);
  Page().DeleteObject(onMark);

  box->SetCutDrawType(CutDrawType::kPrintCutPrint);
  EXPECT_FALSE(asks(kOutside)) << "it is only printed";
  box->SetCutDrawType(CutDrawType::kPrintCutCut);
  const JOV_Rect<double> paper = GetPrintableArea(Data());
  // The box is 0.5 wide and goes 0.1 beside the paper, so the mat has to be at least 0.6 wider for
  // the box to be on it.
  ASSERT_GT(Data().GetMatSizeOriented().x, paper.right + 0.6);
  box->SetPosition(paper.right + 0.1, 4);
  EXPECT_FALSE(asks(kOutside)) << "it lies beside the paper";
  JOV_VektObject* frame = AddBox(paper.left, paper.top, paper.Width(), paper.Height());
  EXPECT_FALSE(asks(kOutside)) << "it lies around the marks, too";
  Page().DeleteObject(frame);
  // Back at its first place the box is asked about again, which shows that the silence before was
  // due to where it lay.
  box->SetPosition(0.4, 4);
  EXPECT_TRUE(asks(kOutside));
  AddUserCutter(*GetCutterCatalogue().FindByCompany("graphtec"));
  // The placement belongs to the cutter, so it has to be set again for the new one.
  useMarksOnPaper();
  EXPECT_FALSE(asks(kOutside)) << "this one cuts there";
}

TEST_F(Printing, AFileThatWouldLackMarksIsAskedAboutBeforeItIsWritten) {
  workspace.GetSettings().export_reg_marks = true;
  JOV_VektObject* box = AddBox(2, 2, 1, 1);
  int asked = 0;
  for (const char* name : {"/sheet.svg", "/sheet.png"})
    for (const double x : {2.0, 0.1}) {
      box->SetPosition(x, 2);
      const JOV_Path path = MakeTestFolder() + name;
      Answer('ok  ');
      EXPECT_EQ(ExportCurrentPage(workspace, path), x == 2);
      EXPECT_EQ(path.FileExists(), x == 2);
      // Adds one for each round at 0.1, so the count ends at 2 and the rounds at 2.0 pass without
      // a question.
      EXPECT_EQ(errors, asked += x != 2);
    }
}

TEST_F(Printing, ADesignBeyondThePaperIsToldOfButNotWhatLiesBesideTheMat) {
  workspace.GetSettings().m_bShowRegMarks = false;
  AddBox(2, 2, 1, 1);
  JOV_VektObject* other = AddBox(-5, 2, 1, 1);
  workspace.Run('prnt');
  EXPECT_EQ(warnings, 0);
  // It now ends at 9 inches, beyond the paper but no longer beside the mat.
  other->SetPosition(8, 2);
  std::remove(file.c_str());
  workspace.Run('prnt');
  EXPECT_EQ(warnings, 1);
}

TEST_F(Printing, MarksArePrintedWhereTheMatShowsThemAndOnPagesThatHadThemBefore) {
  GetUserCutters().GetCurrent()->GetRegMarks()->SetShown(true);  // as after a print and cut
  const auto printsMarks = [this] {
    // The new document at the end of the test starts empty, and an empty page would give an error
    // and no sheet.
    if (Page().IsEmpty()) AddBox(2, 2, 1, 1);
    std::remove(file.c_str());
    workspace.Run('prnt');
    JOV_ImagePng sheet;
    EXPECT_TRUE(sheet.LoadMemory(RunOutside("pdftoppm -png -r 300 " + file)));
    return FindInk(sheet, {98, 98, 102, 102}).Width() > 0;
  };
  EXPECT_TRUE(printsMarks());
  workspace.GetSettings().m_bShowRegMarks = false;
  // The design is changed and the setting is off, yet the marks have to stay, since this page had
  // them.
  Page().GetRoot().GetChild(0)->SetFillColor(JOV_Color::kBlue);
  EXPECT_TRUE(printsMarks());
  workspace.NewDocument();
  EXPECT_FALSE(printsMarks());
}

TEST_F(Printing, MarksAreOfferedForStickersUntilTheUserChoosesOtherwiseForThePage) {
  workspace.GetSettings().m_bShowRegMarks = false;
  // Called without an argument it takes the offer as it is, so a refusal needs an explicit false.
  const auto areOffered = [this](std::optional<bool> taken = {}) {
    takesMarks = taken;
    workspace.Run('prnt');
    return offeredMarks;
  };
  AddBox(2, 2, 1, 1);
  EXPECT_FALSE(areOffered());
  // Runs around the printed box with 0.1 inches to spare, like the cut line of a sticker.
  JOV_VektObject* line = AddBox(1.9, 1.9, 1.2, 1.2);
  line->SetCutDrawType(CutDrawType::kPrintCutCut);
  line->SetVisible(false);
  EXPECT_FALSE(areOffered());
  line->SetVisible(true);
  // The user refuses here, and the next call shows that the page remembers it.
  EXPECT_TRUE(areOffered(false));
  EXPECT_FALSE(areOffered());
  workspace.GetSettings().m_bShowRegMarks = true;
  EXPECT_TRUE(areOffered()) << "the mat shows them now";
  workspace.GetSettings().m_bShowRegMarks = false;
  EXPECT_TRUE(areOffered()) << "and they were printed";
  // A new page has no choice of its own yet, so the offer depends on its content again.
  Data().SetCurrentPage(&Data().AppendNewPage());
  AddBox(2, 2, 1, 1)->SetCutDrawType(CutDrawType::kPrintCutCut);
  EXPECT_FALSE(areOffered()) << "nothing is printed";
  AddBox(2, 2, 1, 1);
  EXPECT_TRUE(areOffered());
}

TEST_F(Printing, MarksAreOfferedForLettersThatAreOnlyPrintedOnAShapeThatIsCut) {
  workspace.GetSettings().m_bShowRegMarks = false;
  // The shape covers 2 to 5 inches across: letters at 3 are on it, at 6 beside it, and a space
  // prints nothing. The shape may lie below the letters or above them.
  for (const auto& [text, x, bOnTop, isOffered] : {std::tuple("Jam", 3, true, true),
                                                   {"Jam", 3, false, true},
                                                   {"Jam", 6, true, false},
                                                   {" ", 3, true, false}}) {
    // A fresh page for each case, so that the choice made for one doesn't decide the next.
    Data().SetCurrentPage(&Data().AppendNewPage());
    if (bOnTop) AddBox(2, 2, 3, 2);
    JOV_VektObjectGroupText& letters = AddText(workspace, TextKind::kPlain, {double(x), 3});
    letters.InsertText(text, {.size = 0.5});
    letters.SetCutDrawType(CutDrawType::kPrintCutPrint);
    if (!bOnTop) AddBox(2, 2, 3, 2);
    workspace.Run('prnt');
    EXPECT_EQ(offeredMarks, isOffered) << text << x;
  }
}

TEST_F(Printing, ASheetHasTheMarksUntilThePageIsPrintedWithoutOrChanged) {
  AddBox(2, 2, 1, 1);
  // Without an argument nothing is printed, and the page is merely compared with its last sheet.
  const auto hasMarks = [this](std::optional<bool> printed = {}) {
    takesMarks = printed;
    if (printed) workspace.Run('prnt');
    return HasMarksOnPrint(Page(), *GetUserCutters().GetCurrent());
  };
  EXPECT_FALSE(hasMarks(false));
  EXPECT_TRUE(hasMarks(true));
  JOV_VektObject* other = AddBox(2, 4, 1, 1);
  EXPECT_FALSE(hasMarks()) << "it isn't on the sheet";
  Page().DeleteObject(other);
  // Deleting the addition makes the sheet match again, so a change must not simply discard what is
  // known of the print.
  EXPECT_TRUE(hasMarks());
  EXPECT_FALSE(hasMarks(false));
  EXPECT_TRUE(hasMarks(true));
}

}  // namespace
