/*
 * Brings drawings, plotter files, PDFs and projects into a test workspace, sends pages out again,
 * and checks where things land, how many undo steps they make and which windows ask or tell
 * something. Those windows run their own event loop inside the call under test, so the answers are
 * set up before the call, either as Answer objects that poll for a button or as a function given
 * to Later. Positions of objects are in units of 96 to the inch, whereas drop points, mats and
 * origins are in inches.
 */
#include <QAbstractButton>
#include <QLineEdit>
#include <QTimer>

#include <gmock/gmock.h>

#include "app/files/export_dialogs.h"
#include "app/files/export_files.h"
#include "app/files/import_files.h"
#include "app/projects/project_files.h"
#include "formats/format_table.h"
#include "foundation/localized_text.h"
#include "geometry/plane.h"
#include "imaging/media_importer.h"
#include "support/test_home.h"
#include "support/test_workspace.h"
#include "ui/user.h"
#include "workspace/file_openers.h"

namespace {

// A failed write is reported but doesn't stop the test, and the path is returned in either case.
JOV_Path MakeFile(const char* name, const char* text) {
  const JOV_Path file = MakeTestFolder() + "/" + name;
  EXPECT_TRUE(file.WriteFile(text, true));
  return file;
}

/// Presses a button of the next window that has it.
class Answer {
 public:
  // The timer also fires within the loop of a modal window, which is how the button gets pressed
  // while the tested call is waiting. A given `after` holds this answer back until that one is
  // done. The object is captured by its address, as is `after`, so both must stay in place and
  // alive until then.
  explicit Answer(const char* tag, const Answer* after = nullptr) {
    QObject::connect(&m_timer, &QTimer::timeout, [this, tag, after] {
      QWidget* window = QApplication::activeModalWidget();
      if (!window || (after && !after->IsGiven())) return;
      for (auto* button : window->findChildren<QAbstractButton*>())
        if (button->isVisible() && (button->property("tag") == tag || button->text() == tag)) {
          // Stopped before the click, because the click may open the next window and not return
          // until that is closed. The timer would otherwise fire again in there and press a second
          // button.
          m_timer.stop();
          return button->click();
        }
    });
    m_timer.start(5);
  }
  // The timer runs from the constructor on and stops only when the button is found, so a stopped
  // timer means an answer.
  bool IsGiven() const { return !m_timer.isActive(); }

 private:
  QTimer m_timer;
};

TEST(Files, ADroppedDrawingIsOneStepAtItsPoint) {
  TestWorkspace test;
  // With no document open, the import has to make one, with a page.
  test.workspace.CloseDocument(test.Data());
  test.workspace.GetSettings().svg_dpi = 2;
  const JOV_Path file = MakeFile("a.SVG", "<svg><rect width='96' height='48'/></svg>");
  ImportFileIntoPage(test.workspace, file, JOV_Point<double>(2, 3));
  ASSERT_TRUE(test.workspace.GetCurrentPage());
  // The point 2, 3 times 96 is the corner 192, 288. The drawing's 96 by 48 are taken as one inch
  // by a half, which gives 288 and 336 for the other edges.
  EXPECT_EQ(test.Page().GetRoot().GetBounds(), JOV_Rect<double>(192, 288, 288, 336));
  EXPECT_TRUE(test.Undo());
  EXPECT_TRUE(test.Page().IsEmpty());
}

TEST(Files, ALargeDrawingDoesNotHangOverTheEdge) {
  TestWorkspace test;
  test.Data().SetMatSize(12, 12);
  test.Data().SetOrigin(3, 3);
  const JOV_Rect<double> area = test.Data().GetCutAreaOriented();
  ImportChosenFile(test.workspace,
                   MakeFile("a.svg", "<svg><rect width='10in' height='1in'/></svg>"));
  // From the origin at 3 inches, a width of 10 would reach 13. The drawing is shifted left until
  // it ends 0.3 inches before the area's right edge, while its top stays at the origin.
  EXPECT_NEAR(test.Page().GetRoot().GetBounds().right, (area.right - 0.3) * 96, 1e-6);
  EXPECT_NEAR(test.Page().GetRoot().GetBounds().top, 3 * 96, 1e-6);
  ImportChosenFile(test.workspace,
                   MakeFile("b.svg", "<svg><rect width='1in' height='30in'/></svg>"));
  // 30 inches fit nowhere, so the drawing starts at the top of the area and hangs over at the
  // bottom only.
  EXPECT_NEAR(test.Page().GetRoot().GetBounds().top, area.top * 96, 1e-6);
}

TEST(Files, AChosenPlotterFileLiesInTheCorner) {
  TestWorkspace test;
  test.Data().SetOrigin(1, 1);
  // 1016 plotter units are an inch, so this line spans one inch. A right edge at 96 means that it
  // starts at 0: neither the 500 units of offset in the file nor the mat's origin counts.
  ASSERT_TRUE(ImportChosenFile(test.workspace, MakeFile("a.plt", "PU500,500;PD1516,1516;")));
  EXPECT_NEAR(test.Page().GetRoot().GetBounds().right, 96, 1e-6);
}

TEST(Files, ANewVersionStepsAsideAndOtherFilesDoNot) {
  TestWorkspace test;
  test.workspace.GetSettings().svg_dpi = 2;
  const auto import = [&](const JOV_Path& file) {
    EXPECT_TRUE(ImportChosenFile(test.workspace, file));
    // An import selects what it brought in, so the selection's left edge is that of the newest
    // drawing.
    return test.Selection().GetBounds().left;
  };
  const double first = import(MakeFile("a.svg", "<svg><rect width='9' height='9'/></svg>"));
  test.Page().GetRoot().GetChild(0)->SetSourcePath({});  // as when the project was saved since
  const char* newer = "<svg><path d='M0 0h5v5z'/></svg>";
  // Each further version of the same file moves by 24 units, a quarter of an inch, so that it
  // doesn't cover the one before. A file of another name goes to the usual place.
  EXPECT_NEAR(import(MakeFile("a.svg", newer)), first + 24, 1e-6);
  EXPECT_NEAR(import(MakeFile("a.svg", newer)), first + 48, 1e-6);
  EXPECT_NEAR(import(MakeFile("b.svg", newer)), first, 1e-6);
}

TEST(Files, FilesChosenTogetherLieSideBySideFromTheCornerIfAPlotterIsFirst) {
  TestWorkspace test;
  test.workspace.GetSettings().svg_dpi = 2;
  const std::string folder = MakeTestFolder();
  for (const char* name : {"/a.plt", "/b.plt"})
    ASSERT_TRUE(JOV_Path(folder + name).WriteFile("PU0,0;PD1016,1016;", true));
  ASSERT_TRUE(
      JOV_Path(folder + "/c.svg").WriteFile("<svg><rect width='9' height='96'/></svg>", true));
  Later([&] {
    QWidget* window = QApplication::activeModalWidget();
    auto* name = window->findChild<QLineEdit*>("fileNameEdit");
    // arg replaces every %1 with the folder. Quoted names next to each other are how the file
    // window takes several files in one field.
    name->setText(
        QString::fromStdString(R"("%1/a.plt" "%1/b.plt" "%1/c.svg")").arg(folder.c_str()));
    QTest::keyClick(name, Qt::Key_Return);
  });
  ASSERT_TRUE(test.Run('mImp'));
  const auto& files = test.Page().GetRoot().GetChildren();
  ASSERT_EQ(files.size(), 3u);
  for (size_t i = 0; i < files.size(); ++i) {
    // Each plotter file is an inch wide and 0.1 inches are left between neighbours, so the left
    // edges are 0, 105.6 and 211.2. The drawing that comes last follows the corner of the plotter
    // files too.
    EXPECT_NEAR(files[i]->GetBounds().left, double(i) * 1.1 * 96, 1e-6);
    EXPECT_NEAR(files[i]->GetBounds().top, 0, 1e-6);
  }
}

TEST(Files, TheWindowsListTheFormatsInTheirOrder) {
  ASSERT_TRUE(LoadEnglishBundle());
  const auto list = [](const JOV_FileDialog& dialog) {
    std::string titles;
    // Ends at the first index for which there is no filter.
    for (long index = 0; const auto* filter = dialog.settings.filters.GetFilter(index); ++index)
      titles += filter->strTitle.Std() + '|';
    return titles;
  };
  EXPECT_THAT(
      list(JOV_VektExportDialog()),
      testing::StartsWith("SVG (*.svg)|Bitmap (*.bmp)|JPEG (*.jpg)|PNG (*.png)|"
                          "TIFF (*.tiff)|ScanNCut (*.fcm)|PDF (*.pdf)|HPGL Plotter (*.plt)|"));
  // The project format must not be offered as an export.
  EXPECT_THAT(list(JOV_VektExportDialog()), testing::Not(testing::HasSubstr("mlu5")));
  EXPECT_THAT(
      list(JOV_VektImportDialog()),
      AllOf(
          testing::StartsWith("All Readable Files|Scalable Vector Graphic (*.svg, *.svgz)|"),
          testing::HasSubstr("PDF (*.pdf)|Brother (*.pec)|Brother (*.pes)|PLT (*.plt, *.hpgl)|")));
}

TEST(Files, DrawingsDroppedTogetherLieInRows) {
  TestWorkspace test;
  test.workspace.GetSettings().svg_dpi = 2;
  OpenFiles(
      test.workspace,
      {MakeFile("a.svg", "<svg><rect width='192' height='96'/></svg>"),
       MakeFile("b.svg", "<svg><rect width='96' height='288'/><rect width='9' height='9'/></svg>"),
       MakeFile("c.svg", "<svg><rect width='864' height='96'/></svg>")},
      JOV_Point<double>(1, 1));
  const auto getCorner = [&](size_t file) {
    const JOV_Rect<double> box = test.Page().GetRoot().GetChild(file)->GetBounds();
    return JOV_Point(std::round(box.left), std::round(box.top));
  };
  // The first drawing ends at 288, and a gap of 9.6 gives 297.6, rounded to 298. The third would
  // start at 403.2 and end at 1267.2, over 13 inches, so it begins a new row under the tallest of
  // the first: 96 + 288 + 9.6 is 393.6, rounded to 394.
  EXPECT_EQ(getCorner(1), JOV_Point(298.0, 96.0));
  EXPECT_EQ(getCorner(2), JOV_Point(96.0, 394.0));
  const JOV_VektObject& layer = *test.Page().GetRoot().GetChild(1);
  // What lies inside a drawing takes the layer colour of the whole.
  EXPECT_EQ(layer.GetChild(0)->GetLayerColor(), layer.GetLayerColor());
  ASSERT_TRUE(test.Run('undV'));
  EXPECT_TRUE(test.Page().IsEmpty()) << "they came in and moved in one step";
}

TEST(Files, WhatADrawingHidesFarAwayTakesNoRoom) {
  TestWorkspace test;
  const auto line = [](const char* layer, const char* from, const char* to) {
    return std::string("0\nLINE\n8\n") + layer + "\n10\n" + from + "\n20\n0\n11\n" + to +
           "\n21\n25.4\n";
  };
  // In DXF a negative colour number, here -7 after code 62, switches the layer off. Its line of
  // 180000 units would push the next file far away if it counted towards the size.
  const std::string drawing = "0\nSECTION\n2\nTABLES\n0\nLAYER\n2\nFRAME\n62\n-7\n0\nENDSEC\n" +
                              std::string("0\nSECTION\n2\nENTITIES\n") + line("0", "0", "25.4") +
                              line("FRAME", "-90000", "90000") + "0\nENDSEC\n0\nEOF\n";
  OpenFiles(test.workspace,
            {MakeFile("a.dxf", drawing.c_str()),
             MakeFile("b.svg", "<svg width='1in' height='1in'><path d='M0 0h72v72z'/></svg>")},
            JOV_Point<double>(1, 2));
  std::vector<JOV_VektObject*> seen;
  test.Page().GetRoot().CollectCuttable(seen);
  ASSERT_EQ(seen.size(), 2u);
  EXPECT_TRUE(AreEdgesNear(seen[0]->GetBounds(), {96, 192, 192, 288}, 1e-6));
  // The visible line is 25.4 millimetres, one inch, and ends at 192. With the gap of 9.6 the
  // second drawing starts at 201.6, and its 72 units make an inch here, as svg_dpi is left as it
  // was.
  EXPECT_TRUE(AreEdgesNear(seen[1]->GetBounds(), {201.6, 192, 297.6, 288}, 1e-6));
}

// Needs Ghostscript's gs on the search path; any exit status but 0 fails the test.
JOV_Path MakePdf(const char* program) {
  const std::string source = MakeFile("a.ps", program).GetPathText(), file = source + ".pdf";
  EXPECT_EQ(std::system(("gs -q -sDEVICE=pdfwrite -o " + file + ' ' + source).c_str()), 0);
  return file;
}

TEST(Files, OfSeveralPagesTheChosenOneComesIn) {
  TestWorkspace test;
  ASSERT_TRUE(LoadEnglishBundle());
  const JOV_Path file = MakePdf("0 0 72 72 rectfill showpage 0 0 144 72 rectfill showpage");
  // Both buttons are in the same window, so the second answer waits for the first. Otherwise the
  // first page could be taken before the last one is chosen.
  const Answer last("bLst"), import("ok  ", &last);
  ASSERT_TRUE(ImportFileIntoPage(test.workspace, file));
  // The last page is 144 points wide, which is 2 inches or 192 units; the first would give 96.
  EXPECT_NEAR(test.Page().GetRoot().GetBounds().Width(), 192, 1e-6);
}

TEST(Files, APageThatFailsIsToldAtOnceAmongOtherFilesToo) {
  TestWorkspace test;
  // The chain follows the windows: the empty first page is accepted, its message is closed, the
  // last page is chosen and accepted, and a final OK closes the message about the unreadable
  // a.dxf. That file comes first but is told only at the end, while the page's failure is told
  // while another page can still be chosen.
  ASSERT_TRUE(LoadEnglishBundle());
  const Answer empty("ok  "), told("OK", &empty), last("bLst", &told), import("ok  ", &last),
      end("OK", &import);
  OpenFiles(test.workspace,
            {MakeFile("a.dxf", "rubbish"), MakePdf("showpage 0 0 144 72 rectfill showpage"),
             MakeFile("b.svg", "<svg><path d='M0 0h9v9z'/></svg>")});
  EXPECT_TRUE(end.IsGiven());
  EXPECT_EQ(test.Selection().GetObjects().size(), 2);
  EXPECT_TRUE(test.Undo());
  EXPECT_TRUE(test.Page().IsEmpty());
}

TEST(Files, WhatComesInTogetherIsOneStepAndOneSelectionWithOneMessage) {
  ASSERT_TRUE(LoadEnglishBundle());
  const std::vector<JOV_Path> files{MakeFile("a.svg", "<svg><path d='M0 0h9v9z'/></svg>"),
                                    MakeFile("b.dxf", "rubbish"), MakeFile("c.dxf", "rubbish"),
                                    MakeFile("d.svg", "<svg><path d='M0 0h9v9z'/></svg>"),
                                    MakeFile("e.svg", "<svg><path d='M0 0h9v9z'/></svg>")};
  // Once with a document open and once without, where the files themselves must bring one about.
  for (const bool isOpen : {true, false}) {
    TestWorkspace test;
    if (!isOpen) test.workspace.CloseDocument(test.Data());
    // It presses a single button, so the two unreadable files have to share one message; nobody
    // would answer another.
    const Answer first("OK");
    OpenFiles(test.workspace, files);
    EXPECT_TRUE(first.IsGiven());
    EXPECT_EQ(test.Selection().GetObjects().size(), 3);
    const Answer second("OK");
    OpenFiles(test.workspace, files);
    EXPECT_EQ(test.Page().GetRoot().GetChildren().size(), 6);
    // Each OpenFiles is one undo step: 6 objects go back to 3, then to none.
    for (const size_t left : {3, 0}) {
      EXPECT_TRUE(test.Undo());
      EXPECT_EQ(test.Page().GetRoot().GetChildren().size(), left);
    }
  }
}

TEST(Files, ADrawingThatComesWithAProjectIsSelectedAlone) {
  TestWorkspace test;
  const std::string project = MakeTestFolder() + "/sign.mlu5";
  const JOV_Path drawing = MakeFile("a.svg", "<svg><path d='M0 0h9v9z'/></svg>");
  OpenFiles(test.workspace, {drawing});
  ASSERT_TRUE(SaveDocument(test.workspace, project));
  test.workspace.CloseDocument(test.Data());
  OpenFiles(test.workspace, {JOV_Path(project), drawing});
  EXPECT_EQ(test.Page().GetRoot().GetChildren().size(), 2);
  // Of the two objects, the project brought one with it. Only the one added after it, the last
  // child, may be selected.
  EXPECT_EQ(test.Selection().GetObjects(),
            JOV_VektSelection::Objects{test.Page().GetRoot().GetChildren().back().get()});
}

TEST(Files, CancelEndsTheFilesThatFollowToo) {
  TestWorkspace test;
  std::string many = "<svg>";
  // So many paths keep the reading going long enough for a window with a cancel button to appear
  // and be answered. The small file after it must then stay out as well.
  for (int i = 0; i < 100'000; ++i) many += "<path d='M0 0h9v9z'/>";
  const JOV_Path small = MakeFile("a.svg", "<svg><path d='M0 0h9v9z'/></svg>");
  const Answer cancel("not!");
  OpenFiles(test.workspace, {MakeFile("b.svg", (many + "</svg>").c_str()), small});
  EXPECT_TRUE(cancel.IsGiven());
  EXPECT_TRUE(test.Page().IsEmpty());
}

TEST(Files, ABadFileGivesAMessageAndNoChange) {
  TestWorkspace test;
  ASSERT_TRUE(LoadEnglishBundle());
  const Answer answer("OK");
  EXPECT_FALSE(ImportFileIntoPage(test.workspace, MakeFile("a.dxf", "rubbish")));
  EXPECT_TRUE(answer.IsGiven());
  EXPECT_TRUE(test.Page().IsEmpty());
}

TEST(Files, ThePageGoesOutAsTheCanvasShowsIt) {
  TestWorkspace test;
  test.Data().SetMatSize(2, 4);
  test.AddBox(0, 0, 1, 1);
  test.workspace.GetSettings().export_dpi = 90;
  const JOV_Path file = MakeTestFolder() + "/a.png";
  const Answer answer("ok  ");
  ASSERT_TRUE(ExportCurrentPage(test.workspace, file));
  JOV_Image image;
  ASSERT_TRUE(LoadPictureFile(file, image));
  // The width follows the mat as it is turned, at 90 pixels to the inch. Pixel 45, 45 is half an
  // inch in, the middle of the box.
  EXPECT_EQ(image.GetWidth(), test.Data().GetMatSizeOriented().x * 90);
  EXPECT_EQ(*image.GetPixelPtr(45, 45), 0x88);
}

TEST(Files, APicturesResolutionIsNotTheNextDrawings) {
  TestWorkspace test;
  test.workspace.GetSettings().export_dpi = 300;
  const JOV_Path file = MakeTestFolder() + "/a.svg";
  const Answer answer("ok  ");
  ASSERT_TRUE(ExportCurrentPage(test.workspace, file));
  // A drawing is written with 72 whatever is set for pictures, and the 300 must still be there
  // afterwards for the next picture.
  EXPECT_THAT(*file.ReadFile(), testing::HasSubstr("vekt:dpi=\"72\""));
  EXPECT_EQ(test.workspace.GetSettings().export_dpi, 300);
}

TEST(Files, TilesFollowADesignThatHasMovedSinceItWasDivided) {
  TestWorkspace test;
  JOV_VektTilingData& tiling = test.Page().GetTilingData();
  // The division is made for a design of 2 by 1 inches in the corner, but the box then lies at 5,
  // 5. Tiles cut at the old place would miss it.
  tiling.FitToPage({0, 0, 192, 96}, 12, 12);
  tiling.SetColumns({.nEven = 2});
  test.AddBox(5, 5, 2, 1);
  const JOV_Path file = MakeTestFolder() + "/a.svg";
  const Answer answer("ok  ");
  ASSERT_TRUE(ExportCurrentPage(test.workspace, file, true));
  for (const size_t index : {0, 1}) {
    // Keeps the coordinates of the file, as the check of the top edge below is about where the
    // tile lies on its paper.
    const ImportResult tile = ImportFile(JOV_VektObjectExporter::GetTilePath(file, index),
                                         {.flags = kKeepCoordinates});
    ASSERT_TRUE(tile.object);
    // Two columns share 2 inches, so each tile holds one.
    EXPECT_NEAR(tile.object->GetSize().x, 1, 0.02);
    EXPECT_LT(tile.object->GetBounds().top, 2) << "with a margin it exceeds its paper";
  }
}

TEST(Files, NoMarksAreOfferedForAFileOfEachTile) {
  JOV_VektExportImageOptionsDialog dialog;
  dialog.data.registrationMarks = dialog.bOffersTiles = true;
  Later([&] {
    const auto* marks = static_cast<QAbstractButton*>(ViewOf(dialog, 'cRgm'));
    EXPECT_TRUE(marks->isEnabled() && marks->isChecked());
    Click(dialog, 'cTil');
    // Ticking the tiles both disables the marks and shows them unticked, but the stored wish stays
    // true. Callers must therefore ask TakesMarks and not read the data.
    EXPECT_FALSE(marks->isEnabled() || marks->isChecked());
    Click(dialog, 'ok  ');
  });
  ASSERT_EQ(dialog.DoModal(dialog.kForm), 'ok  ');
  EXPECT_FALSE(dialog.TakesMarks());
  EXPECT_TRUE(dialog.data.registrationMarks) << "remembered for the next file";
}

TEST(Files, ThePictureWindowTakesLengthsAndRefusesWhatCannotBe) {
  const JOV_VektObjectRoot page;
  const JOV_VektExportOptions options;
  JOV_VektExportImageOptionsDialog4 dialog(page, options, DocumentUnits::kMillimeter);
  dialog.data.picture.crop = dialog.data.picture.shadow = true;
  Later([&] {
    // A bare number is in the window's unit, so 12.7 millimetres are kept as 0.5 inches. A unit
    // typed along with the number wins, so -1 in stays -1. The 150 is out of range: the field then
    // reads 50.0, and 0.5 is what is kept.
    Type(dialog, 'eBrx', "12.7");
    Type(dialog, 'eSha', "150");
    Type(dialog, 'eShy', "-1 in");
    EXPECT_EQ(static_cast<QLineEdit*>(ViewOf(dialog, 'eSha'))->text(), "50.0");
    Click(dialog, 'ok  ');
  });
  ASSERT_EQ(dialog.DoModal(dialog.kForm), 'ok  ');
  EXPECT_DOUBLE_EQ(dialog.data.picture.border.x, 0.5);
  EXPECT_DOUBLE_EQ(dialog.data.picture.shadowOffset.y, -1);
  EXPECT_EQ(dialog.data.picture.shadowOpacity, 0.5);
}

}  // namespace
