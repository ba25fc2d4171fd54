/*
 * Checks that page geometry is given in inches, follows the orientation and stays as it was when
 * page setup is cancelled. Settings pass between JOV_Printer and a QPrinter through TakeFrom and
 * ApplyTo, and Refresh brings the geometry up to date after a TakeFrom.
 */
#include "ui/dialogs/printer.h"

#include <QPageSetupDialog>
#include <QPrinter>

#include "ui/native/printer_impl.h"
#include "ui/user.h"

TEST(Printer, MeasuresThePageAsItIsTurned) {
  JOV_Printer printer;
  EXPECT_EQ(printer.GetGeometry().dResolutionX, 300);
  EXPECT_EQ(printer.GetGeometry().dWidth, 1);
  printer.Refresh();
  EXPECT_EQ(printer.GetGeometry().dWidth, 1) << "no page is known yet";

  QPrinter device;
  device.setOutputFormat(QPrinter::PdfFormat);
  device.setResolution(600);
  device.setPageLayout({QPageSize(QPageSize::Letter), QPageLayout::Landscape,
                        QMarginsF(0.25, 0.5, 0.75, 1), QPageLayout::Inch});
  printer.GetImpl().TakeFrom(device);
  printer.Refresh();
  const JOV_Printer::Geometry& page = printer.GetGeometry();
  EXPECT_EQ(page.dResolutionY, 600);
  // Letter is 8.5 by 11 inches, so turned to landscape it is 11 wide. The margins belong to the
  // turned page and aren't swapped.
  EXPECT_NEAR(page.dWidth, 11, 0.01);
  EXPECT_NEAR(page.dHeight, 8.5, 0.01);
  EXPECT_NEAR(page.dMarginLeft, 0.25, 0.01);
  EXPECT_NEAR(page.dMarginTop, 0.5, 0.01);
  EXPECT_NEAR(page.dMarginRight, 0.75, 0.01);
  EXPECT_NEAR(page.dMarginBottom, 1, 0.01);
  EXPECT_EQ(page.nOrientation, JOV_Printer::kLandscape);

  QPrinter other;
  printer.GetImpl().ApplyTo(other);
  EXPECT_EQ(other.pageLayout().orientation(), QPageLayout::Landscape);
}

TEST(Printer, KeepsThePageWhenTheUserCancels) {
  JOV_Printer printer;
  const auto setUp = [&](Qt::Key key) {
    Later([key] { QTest::keyClick(QApplication::activeModalWidget(), key); });
    printer.PageSetup(nullptr, false);
  };
  setUp(Qt::Key_Escape);
  EXPECT_EQ(printer.GetGeometry().dWidth, 1);
  setUp(Qt::Key_Return);
  // The width is 1 until a page is known, so a larger one shows that the accepted page was taken.
  EXPECT_GT(printer.GetGeometry().dWidth, 5);
}
