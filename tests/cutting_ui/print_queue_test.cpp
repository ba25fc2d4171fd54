/*
 * Prints through the app's own dialogs to queues that a PrintService offers, then checks the
 * options, the paper and the pixels that arrive there. Each test starts the service and waits
 * until EnumeratePorts lists its queues, since a queue can be picked only once it is known.
 * Reactions to windows are handed to When before the command that opens the window. The layout
 * tests skip the dialogs: they set up a JOV_Printer themselves, print one sheet and measure the
 * page that pdftoppm makes of it.
 */
#include <QAbstractButton>
#include <QComboBox>
#include <QDoubleSpinBox>
#include <QLabel>
#include <QPageSetupDialog>
#include <QPrintDialog>
#include <QPrinter>

#include "cutting/road/real_ports.h"
#include "formats/outside_renderer.h"
#include "graphics/gfx_context2d.h"
#include "support/waiting_user.h"
#include "ui/dialogs/printer.h"
#include "ui/native/printer_impl.h"

namespace {

struct PrintQueue : WaitingUser {
  // `before` runs while the print dialog is still open with the queue already chosen, so it can
  // open further windows from there.
  void PrintOn(
      const char* queue, const std::function<void()>& before = [] {}) {
    const auto isPrintDialog = [] { return qobject_cast<QPrintDialog*>(Modal()); };
    When(isPrintDialog, [=] {
      auto* printers = Modal()->findChild<QComboBox*>("printers");
      // findText gives -1 for a name that is not listed, and index -1 leaves the box without a
      // choice.
      printers->setCurrentIndex(printers->findText(queue));
      before();
      isPrintDialog()->accept();
    });
    workspace.Run('prnt');
  }
  /// For the queue "large".
  static void LayOutA5(JOV_Printer& printer, QPageLayout::Orientation orientation) {
    JOVNS_Printer_Impl& page = printer.GetImpl();
    // The printer name and the choice are both set before FitTo, and Refresh comes last, before
    // anyone reads the geometry.
    page.m_pJob = std::make_shared<QPrinter>();
    page.m_pJob->setPrinterName("large");
    page.m_Choice = {QPageSize(QPageSize::A5), orientation};
    page.FitTo(*page.m_pJob);
    printer.Refresh();
  }
  /// What comes out of it then.
  static void PrintSheet(const PrintService& service, JOV_Printer& printer, int dotsPerInch,
                         const std::function<void(JOV_GfxContext2d&)>& draw, JOV_ImagePng& sheet) {
    JOV_String refusal;
    // What has come so far is kept, so that an earlier job that also ends in %%EOF cannot end the
    // wait below.
    const std::string before = service.GetReceived();
    EXPECT_TRUE(printer.PrintSheet(1, draw, refusal));
    // A failed ASSERT leaves only this helper; the caller goes on with the sheet as it is. %%EOF
    // closes a PDF, so the file is whole once it has come.
    ASSERT_TRUE(WaitUntil([&] {
      return service.GetReceived() != before && service.GetReceived().ends_with("%%EOF\n");
    }));
    const std::string file = MakeTestFolder() + "/sheet.pdf";
    ASSERT_TRUE(JOV_Path(file).WriteFile(service.GetReceived(), false));
    // Without an output name pdftoppm writes the picture to its standard output.
    ASSERT_TRUE(sheet.LoadMemory(
        RunOutside("pdftoppm -png -r " + std::to_string(dotsPerInch) + " " + file)));
  }
  /// In the window that comes next, which begins with another.
  void ChoosePaper(const QString& shown, const QString& paper, bool bAccept = true) {
    const auto find = [] { return Modal()->findChild<QComboBox*>("pageSizeCombo"); };
    // The print dialog may be the modal window at first, so the wait is for one that has the paper
    // box and is visible.
    When([=] { return find() && Modal()->isVisible(); },
         [=] {
           EXPECT_EQ(find()->currentText(), shown);
           find()->setCurrentIndex(find()->findText(paper));
           auto* window = qobject_cast<QDialog*>(Modal());
           bAccept ? window->accept() : window->reject();
         });
  }
};

/// A driver that sends on what it gets. Its sheets stay blank for 1 inch at the bottom, 1/2 at the
/// top and 1/4 at the sides.
std::string MakePpd(const std::vector<std::tuple<std::string, int, int>>& papers) {
  std::string sizes, areas;
  for (const auto& [name, width, height] : papers) {
    // PPD sizes are in points, 72 to the inch, measured from the lower left. A5 with 420 by 595
    // gives "18 72 402 559".
    const std::string right = std::to_string(width - 18), top = std::to_string(height - 36);
    sizes += "*PageSize " + name + ": \"\"\n";
    areas += "*ImageableArea " + name + ": \"18 72 " + right + " " + top + "\"\n*PaperDimension " +
             name + ": \"" + std::to_string(width) + " " + std::to_string(height) + "\"\n";
  }
  // The first paper is the queue's default, so the list must not be empty.
  const std::string usual = std::get<0>(papers.front());
  return "*PPD-Adobe: \"4.3\"\n*FormatVersion: \"4.3\"\n*FileVersion: \"1\"\n*LanguageVersion: "
         "English\n*LanguageEncoding: ISOLatin1\n*PCFileName: \"T.PPD\"\n*Manufacturer: \"T\"\n"
         "*Product: \"(T)\"\n*ModelName: \"T\"\n*ShortNickName: \"T\"\n*NickName: \"T\"\n"
         "*PSVersion: \"(3010) 0\"\n*cupsFilter: \"application/pdf 0 -\"\n"
         "*OpenUI *PageSize: PickOne\n*DefaultPageSize: " +
         usual + "\n" + sizes + "*CloseUI: *PageSize\n*DefaultImageableArea: " + usual +
         "\n*DefaultPaperDimension: " + usual + "\n" + areas;
}

// The tests lean on the order and the difference: A6 is the default of "large", 6x6 is 432 / 72 =
// 6 inches square, and "small" knows nothing but A7.
const std::vector<PrintService::Queue> kQueues{
    {"large", "State Idle\nAccepting Yes",
     MakePpd({{"A6", 297, 420}, {"A5", 420, 595}, {"6x6", 432, 432}})},
    {"small", "State Idle\nAccepting Yes", MakePpd({{"A7", 210, 298}})}};

TEST_F(PrintQueue, GetsTheSheetAtItsTrueSizeOrTheUserHearsWhyNot) {
  const PrintService service({{"fitting", "State Idle\nAccepting Yes\nOption print-scaling fit"},
                              {"refusing", "State Idle\nAccepting No"}});
  ASSERT_TRUE(WaitUntil([] { return EnumeratePorts(ConnectionType::kPrinter).size() == 2; }));
  QPrinter small;
  small.setPageSize(QPageSize(QPageSize::A6));
  workspace.Get<JOV_Printer>().GetImpl().TakeFrom(small);
  AddBox(1, 1, 1, 1);
  PrintOn("fitting");
  EXPECT_TRUE(WaitUntil([&] { return service.GetReceived().starts_with("%PDF"); }));
  // The queue's own setting is "fit", so the job has to say "none" or the sheet would be scaled.
  EXPECT_NE(service.GetOptions().find("print-scaling=none"), std::string::npos);

  QString told;
  // Set up before PrintOn, because the message comes while the print command is still running.
  When('btn3', [&] {
    for (const QLabel* label : Modal()->findChildren<QLabel*>()) told += label->text();
    ClickOn('ok  ');
  });
  PrintOn("refusing");
  EXPECT_TRUE(told.contains("“refusing” didn't take the job")) << told.toStdString();
}

TEST_F(PrintQueue, GetsThePaperThatWasChosenAndItsOwnOtherwise) {
  const PrintService service(kQueues);
  ASSERT_TRUE(WaitUntil([] { return EnumeratePorts(ConnectionType::kPrinter).size() == 2; }));
  AddBox(1, 1, 1, 1);
  // The blank put in front lets "media=" match as the first option too, but not as the end of a
  // longer name.
  const auto gets = [&](const std::string& paper) {
    return WaitUntil(
        [&] { return (" " + service.GetOptions()).find(" media=" + paper) != std::string::npos; });
  };
  PrintOn("small");
  EXPECT_TRUE(gets("A7"));
  PrintOn("large");
  EXPECT_TRUE(gets("A6"));
  ChoosePaper("A6", "A5");
  workspace.Run('page');
  // A job on "small", which has no A5, must not make "large" forget its A5.
  for (const auto& [queue, paper] : {std::pair("large", "A5"), {"small", "A7"}, {"large", "A5"}}) {
    PrintOn(queue);
    EXPECT_TRUE(gets(paper));
  }
  // The properties are opened twice from the open print dialog: 6x6 is accepted, then shown again
  // while A6 is rejected. So 6x6 is what gets printed.
  PrintOn("large", [&] {
    auto* properties = Modal()->findChild<QAbstractButton*>("properties");
    ChoosePaper("A5", "6x6");
    properties->click();
    ChoosePaper("6x6", "A6", false);
    properties->click();
  });
  EXPECT_TRUE(gets("6x6"));
  ChoosePaper("6x6", "A6", false);
  workspace.Run('page');
  EXPECT_NEAR(workspace.Get<JOV_Printer>().GetGeometry().dWidth, 6, 0.01);
}

TEST_F(PrintQueue, LeavesTheEdgesBlankThatThePageIsSaidToHaveWhicheverWayItLies) {
  const PrintService service(kQueues);
  ASSERT_TRUE(WaitUntil([] { return EnumeratePorts(ConnectionType::kPrinter).size() == 2; }));
  JOV_Printer printer;
  LayOutA5(printer, QPageLayout::Landscape);
  // Kept as a reference, since it is read again after the Refresh at the end.
  const JOV_Printer::Geometry& sheet = printer.GetGeometry();
  EXPECT_NEAR(sheet.dMarginLeft, 0.5, 0.01);
  EXPECT_NEAR(sheet.dMarginRight, 1, 0.01);
  EXPECT_NEAR(sheet.dMarginTop, 0.25, 0.01);
  // Fills just the left margin, 0.5 inch. That edge comes out at the top of the upright A5, where
  // at 72 dots per inch it covers 36 rows: 5 and 30 are dark, 42 and 560 blank.
  const auto drawLeftEdge = [&](JOV_GfxContext2d& context) {
    context.FillRect({0, 0, sheet.dMarginLeft, sheet.dHeight}, 0);
  };
  JOV_ImagePng received;
  PrintSheet(service, printer, 72, drawLeftEdge, received);
  EXPECT_EQ(received.GetHeight(), 595);
  for (const auto& [y, isBlank] : {std::pair(5, false), {30, false}, {42, true}, {560, true}})
    EXPECT_EQ(*received.GetPixelPtr(200, y) > 127, isBlank) << y;

  QPrinter pdf;
  pdf.setOutputFormat(QPrinter::PdfFormat);
  printer.GetImpl().FitTo(pdf);
  printer.Refresh();
  EXPECT_NEAR(sheet.dMarginRight, 1, 0.01) << "it is printed one day too";
}

TEST_F(PrintQueue, AnEdgeGoesOnStraightFromStripToStrip) {
  const PrintService service(kQueues);
  ASSERT_TRUE(WaitUntil([] { return EnumeratePorts(ConnectionType::kPrinter).size() == 2; }));
  for (const auto orientation : {QPageLayout::Portrait, QPageLayout::Landscape}) {
    JOV_Printer printer;
    LayOutA5(printer, orientation);
    const JOV_Printer::Geometry& sheet = printer.GetGeometry();
    // A triangle under the diagonal: the ink in a row changes by the same amount from each row to
    // the next, rising in portrait and falling in landscape.
    const auto drawHalf = [&](JOV_GfxContext2d& context) {
      context.SetColor(0);
      context.MoveTo(0, 0);
      context.LineTo(sheet.dWidth, sheet.dHeight);
      context.LineTo(0, sheet.dHeight);
      context.Fill();
    };
    JOV_ImagePng received;
    PrintSheet(service, printer, 150, drawHalf, received);
    std::vector<double> ink;
    for (long y = 0; y < received.GetHeight(); ++y) {
      ink.push_back(0);
      for (long x = 0; x < received.GetWidth(); ++x)
        ink.back() += 1 - *received.GetPixelPtr(x, y) / 255.0;
    }
    const double slope = (ink[1100] - ink[100]) / 1000;
    // A seam that shifted the edge by one pixel would change a row's ink by about 1, ten times
    // what is allowed here.
    for (size_t y = 100; y < ink.size() - 5; ++y)
      ASSERT_NEAR(ink[y + 3] - ink[y], 3 * slope, 0.1) << y << ", " << orientation;
  }
}

TEST_F(PrintQueue, OnlyTypedMarginsComeAlongToAnotherPaper) {
  std::string ppd = MakePpd({{"A6", 297, 420}, {"A5", 420, 595}});
  const std::string wide = "A6: \"18 72 279 384\"";
  // A6 gets 9 points, or 0.125 inch, on all sides: 297 - 9 = 288 and 420 - 9 = 411. The text
  // looked for must match what MakePpd writes, as replace throws when nothing is found.
  ppd.replace(ppd.find(wide), wide.size(), "A6: \"9 9 288 411\"");
  const PrintService service({{"mixed", "State Idle\nAccepting Yes", ppd}});
  ASSERT_TRUE(WaitUntil([] { return EnumeratePorts(ConnectionType::kPrinter).size() == 1; }));
  JOV_Printer& printer = workspace.Get<JOV_Printer>();
  QPrinter mixed;
  mixed.setPrinterName("mixed");
  printer.GetImpl().FitTo(mixed);
  printer.Refresh();
  const auto visit = [&](const std::function<void(QComboBox&)>& use) {
    const auto papers = [] { return Modal()->findChild<QComboBox*>("pageSizeCombo"); };
    When([=] { return papers() && Modal()->isVisible(); },
         [=] {
           use(*papers());
           qobject_cast<QDialog*>(Modal())->accept();
         });
    printer.PageSetup(nullptr, true);
  };
  const auto shown = [](const char* margin) {
    return Modal()->findChild<QDoubleSpinBox*>(margin)->value();
  };
  // The boxes show millimetres: 1 inch is 25.4 and 0.125 inch about 3.2. Only the left margin is
  // typed, so on A6 it stays 20 while the others become that paper's.
  visit([&](QComboBox& papers) {
    papers.setCurrentIndex(papers.findText("A5"));
    EXPECT_NEAR(shown("bottomMargin"), 25.4, 0.1);
    papers.setCurrentIndex(papers.findText("A6"));
    EXPECT_NEAR(shown("bottomMargin"), 3.2, 0.1);
    papers.setCurrentIndex(papers.findText("A5"));
    auto* left = Modal()->findChild<QDoubleSpinBox*>("leftMargin");
    left->selectAll();
    QTest::keyClicks(left, "20");
  });
  EXPECT_NEAR(printer.GetGeometry().dMarginBottom, 1, 0.01);
  visit([&](QComboBox& papers) {
    EXPECT_NEAR(shown("leftMargin"), 20, 0.1);
    papers.setCurrentIndex(papers.findText("A6"));
    EXPECT_NEAR(shown("leftMargin"), 20, 0.1);
  });
  EXPECT_NEAR(printer.GetGeometry().dMarginLeft, 20 / 25.4, 0.01);
  EXPECT_NEAR(printer.GetGeometry().dMarginBottom, 0.125, 0.01);
  EXPECT_NEAR(printer.GetGeometry().dMarginRight, 0.125, 0.01);
}

}  // namespace
