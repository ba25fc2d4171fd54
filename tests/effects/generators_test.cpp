/*
 * Checks what the generators make by measuring the result or, for codes, by having an external
 * reader decode a picture of it. The plain tests call a generator and look into its
 * OperationResult. The window tests hand Open a command and a lambda that works the controls, then
 * look at the page after the window has closed. Within a test, the selection, settings and undo
 * history carry over from one Open to the next, and several tests build on that, such as laying
 * weeding lines again from the selection the previous OK left. At(n) goes by position on the page,
 * so the order of the AddBox calls matters.
 */
#include "effects/generators/generators.h"

#include <QProcess>
#include <QTemporaryDir>

#include "document/attachments/settings.h"
#include "document/drawing/painting.h"
#include "document/objects/shown_name.h"
#include "document/text/text_object.h"
#include "editing/text/text_defaults.h"
#include "effects/effect_window.h"
#include "geometry/plane.h"
#include "graphics/gfx_context2d.h"
#include "support/test_shapes.h"

namespace {

using Barcode = JOV_ZintBarcode::BARCODE_SETTINGS;

// The bounds-checked at() makes a refused result, with nothing added, throw instead of reading
// past the end. The object is reached through the result, so keep the result alive while the
// reference is used; a temporary lasts until the end of its full expression.
const JOV_VektObject& GetMade(const OperationResult& result) {
  return *result.change.additions.at(0).objects.at(0);
}

/// What another program reads from a picture of the object.
std::string Scan(const JOV_VektObject& code) {
  // The picture starts white and is larger than the drawing, so a light margin stays around the
  // code, which readers need to find its edges.
  JOV_GfxContext2d context;
  context.Create(1400, 1400, JOV_GfxContext2d::kRgb24);
  context.Erase(0xFFFFFF);
  code.DrawScaled(context, {200, 200, 1200, 1200}, 3);
  // The folder and the picture in it vanish when this goes out of scope, so the reader has to
  // finish before the function returns.
  const QTemporaryDir folder;
  const QString file = folder.filePath("code.png");
  EXPECT_TRUE(context.SaveImage(JOV_Path(file.toStdString())));
  QProcess reader;
  // With --raw only the decoded text is printed, without the name of the code type. The two -S
  // options switch on UPC-A and UPC-E as types of their own; otherwise a UPC-A code would be
  // reported as an EAN-13 with a leading zero.
  reader.start("zbarimg", {"--quiet", "--raw", "--nodbus", "-Supca.enable", "-Supce.enable", file});
  EXPECT_TRUE(reader.waitForFinished(-1));
  // On success the exit code is 0, the comparison counts as 1 and the final line break is cut off.
  // On failure nothing is cut, because chopping one character from empty output would break the
  // precondition of chopped().
  return reader.readAllStandardOutput().chopped(reader.exitCode() == 0).toStdString();
}

TEST(QrCode, IsReadBackAsItsFormatWantsIt) {
  const QR_CONTACT zoe{
      .strFirstName = "Zoë", .strLastName = "O;Neil", .strCompany = "A, B\\C", .strCity = "Köln"};
  const std::string story(700, 'x');
  // Each text is written out by hand, so an error in BuildText can't hide behind itself. The first
  // address begins with "http" and has "://" further on, yet still gets a scheme in front. The
  // position turns a decimal comma into a point and loses its leading space, numbers lose their
  // inner spaces, and the telephone kind ignores the second value left from another kind.
  const std::pair<QR_CONTENT, std::string> cases[] = {
      {{QR_CONTENT::kUrl, "httpd.example/?to=ftp://x"}, "http://httpd.example/?to=ftp://x"},
      {{QR_CONTENT::kUrl, "HTTPS://a.example"}, "HTTPS://a.example"},
      {{QR_CONTENT::kPlain, "Crème brûlée, 5 €"}, "Crème brûlée, 5 €"},
      {{QR_CONTENT::kPlain, story}, story},
      {{QR_CONTENT::kPosition, "48,8584", " -2.2945"}, "geo:48.8584,-2.2945"},
      {{QR_CONTENT::kEmail, " a@b.example ", "Hi & bye"}, "mailto:a@b.example?body=Hi%20%26%20bye"},
      {{QR_CONTENT::kSms, "+49 30 123 ", "Hi there"}, "SMSTO:+4930123:Hi there"},
      {{QR_CONTENT::kTelephone, "+1 23", "left over"}, "tel:+123"},
      {{.nKind = QR_CONTENT::kBizcard, .contact = zoe},
       "BIZCARD:N:Zoë;X:O\\;Neil;T:;C:A, B\\\\C;A:,Köln, ;B:;E:;;"},
      {{.nKind = QR_CONTENT::kMecard, .contact = zoe},
       "MECARD:N:Zoë O\\;Neil;TEL:;ADR:,Köln,,,;EMAIL:;URL:;;"},
      {{.nKind = QR_CONTENT::kVcard, .contact = zoe},
       "BEGIN:VCARD\nVERSION:3.0\nN:O\\;Neil;Zoë;;\nFN:Zoë O\\;Neil\nORG:A\\, B\\\\C\n"},
  };
  for (const auto& [content, start] : cases) {
    // The generated result is a temporary that lives until this statement ends, long enough for
    // Scan to draw the object and return its own string.
    const std::string read = Scan(GetMade(GenerateQrCode(content)));
    EXPECT_EQ(read, content.BuildText());
    // For a vCard only the beginning is compared with the expected text; the line above has
    // already compared the whole with BuildText. The length counts UTF-8 bytes on both sides, so
    // the "ë" does no harm.
    EXPECT_EQ(content.nKind == QR_CONTENT::kVcard ? read.substr(0, start.size()) : read, start);
  }
  // Lower-case letters take a byte each, and even the largest QR code holds fewer than 3000 bytes.
  // The story of 700 above still fits.
  EXPECT_TRUE(GenerateQrCode({QR_CONTENT::kPlain, std::string(4000, 'x')}).IsRefused());
  // A latitude ends at 90 degrees, so 91 is refused although it is a readable number.
  EXPECT_TRUE(GenerateQrCode({QR_CONTENT::kPosition, "91", "0"}).IsRefused());
  EXPECT_TRUE(GenerateQrCode({QR_CONTENT::kUrl + 1}).IsRefused());
  // A kind whose content is left empty is refused too, for a plain value as well as for a contact.
  EXPECT_TRUE(GenerateQrCode({QR_CONTENT::kUrl}).IsRefused());
  EXPECT_TRUE(GenerateQrCode({QR_CONTENT::kVcard}).IsRefused());
}

TEST(BarcodeGenerator, IsReadBackAtTheSizeThatWasAskedFor) {
  // EAN and UPC texts may come without their check digit, which is then worked out. For
  // 400638133393 the digits in odd places add up to 20 and those in even places to 23; 20 + 3 * 23
  // = 89, and 1 is missing to the next ten. The complete 96385074 is taken as it is, and the
  // brackets of a GS1 text are not part of what is read.
  for (const auto& [type, text, read] : {std::tuple(int(Barcode::kCode39), "SIGN-42", "SIGN-42"),
                                         {Barcode::kCode128, "Box 17/b", "Box 17/b"},
                                         {Barcode::kEan, "400638133393", "4006381333931"},
                                         {Barcode::kEan, "96385074", "96385074"},
                                         {Barcode::kGs1, "[01]09501101530003", "0109501101530003"},
                                         {Barcode::kUpcA, "03600029145", "036000291452"},
                                         {Barcode::kUpcE, "0425261", "04252614"},
                                         {7, "other", "other"}}) {
    const OperationResult result = JOV_ZintBarcode::Generate({type, text, {4, 1, {2, 3}}});
    EXPECT_EQ(Scan(GetMade(result)), read);
    // The settings ask for 4 by 1 inches at (2, 3). GetBounds answers in document units, 96 to the
    // inch, so the edges are at 2 * 96 and (2 + 4) * 96, while GetSize answers in inches.
    EXPECT_NEAR(GetMade(result).GetBounds().left, 2 * 96, 1e-6);
    EXPECT_NEAR(GetMade(result).GetBounds().right, 6 * 96, 1e-6);
    EXPECT_NEAR(GetMade(result).GetSize().y, 1, 1e-6);
  }
  // Among these are complete numbers with a wrong last digit (the right ones end in 1 and 4),
  // lengths that fit no EAN or UPC-A, a sign in place of a digit, a UPC-E that begins with neither
  // 0 nor 1, a GS1 text without brackets, and texts that are too long or empty.
  for (const Barcode& bad : {Barcode{Barcode::kEan, "12ab"},
                             {Barcode::kEan, "4006381333930"},
                             {Barcode::kEan, "96385075"},
                             {Barcode::kEan, "40063813339"},
                             {Barcode::kEan, "12"},
                             {Barcode::kEan, "+12"},
                             {Barcode::kUpcA, "0360002914"},
                             {Barcode::kUpcE, "2425261"},
                             {Barcode::kGs1, "0109501101530003"},
                             {Barcode::kCode128, std::string(900, 'x')},
                             {Barcode::kCode39, ""}})
    EXPECT_TRUE(JOV_ZintBarcode::Generate(bad).IsRefused());
  // The first has its brackets but a wrong check digit (3 would be right), the second has no
  // brackets. The two refusals have to differ so that the user learns which of them to correct.
  EXPECT_NE(JOV_ZintBarcode::Generate({Barcode::kGs1, "[01]09501101530004"}).refusal,
            JOV_ZintBarcode::Generate({Barcode::kGs1, "0109501101530003"}).refusal);
}

TEST(Puzzle, FallsIntoItsPiecesAndNoLineIsCutTwice) {
  // Width and height are in inches and the last two numbers are the rows and columns. The seed is
  // raised up to 3, so each layout is tried with several random shapes.
  for (PUZZLE_SETTINGS settings : {PUZZLE_SETTINGS{297 / 25.4, 210 / 25.4, 0, 4, 5},
                                   {6, 1, 0.29, 3, 2},
                                   {0.6, 0.6, 0, 4, 4},
                                   {2, 2, 5, 1, 1}})
    for (; settings.nSeed <= 3; ++settings.nSeed) {
      const OperationResult result = GeneratePuzzle(settings);
      EXPECT_FALSE(GetMade(result).IsPrinted()) << "it lies on a photo";
      Polygons lines;
      for (const auto& path : GetMade(result).GetOwnPaths().GetPaths())
        lines.push_back(PathToPolyline(*path));
      constexpr double kHalfKerf = 0.05;
      // Widening the lines turns them into one connected band. 4 by 5 pieces must give 21
      // outlines: a gap in a line would join two pieces and leave a hole too few, and a loose line
      // would add an outline.
      const Polygons cuts =
          polygons::Offset(lines, kHalfKerf, {polygons::Join::kSquare, 2, polygons::End::kSquare});
      // The outer edge, and a hole for each piece.
      EXPECT_EQ(cuts.size(), 1 + settings.nRows * settings.nColumns);
      // The area of the band divided by its width is the length that is really cut. A line drawn
      // twice adds to the drawn length but not to the area, which would push the ratio below 1.
      // The tolerance covers the overlaps where lines meet and the square ends.
      EXPECT_NEAR(polygons::GetArea(cuts) / (2 * kHalfKerf) / TestShapes::Length(GetMade(result)),
                  1, 0.04);
    }
  // A refusal is also expected when the third setting is too large for pieces of one inch, and
  // when pieces would be a hundredth of an inch wide.
  EXPECT_TRUE(GeneratePuzzle({4, 4, 1.5, 4, 4}).IsRefused());
  EXPECT_TRUE(GeneratePuzzle({1, 1, 0, 100, 100}).IsRefused());
}

TEST(Puzzle, NoCornerOfAPieceHangsByAThread) {
  // The pieces measure 1 by 1 inch, then 1 by 2 or 2 by 1, so long pieces are tried as well as
  // square ones.
  for (PUZZLE_SETTINGS settings : {PUZZLE_SETTINGS{12, 12, 0, 12, 12}, {12, 24, 0, 12, 12}})
    for (; settings.nSeed <= 3; ++settings.nSeed) {
      const OperationResult result = GeneratePuzzle(settings);
      Polygons lines;
      for (const auto& path : GetMade(result).GetOwnPaths().GetPaths())
        lines.push_back(PathToPolyline(*path));
      // A cut over a millimetre wide still leaves every piece whole.
      const Polygons cuts =
          polygons::Offset(lines, 2.2, {polygons::Join::kSquare, 2, polygons::End::kSquare});
      // The lines are widened by 2.2 units to each side, 4.4 / 96 inch or about 1.16 mm in all. A
      // neck narrower than that would close and split its piece into two holes, so the count would
      // exceed 145.
      EXPECT_EQ(cuts.size(), 1 + settings.nRows * settings.nColumns);
    }
}

using GeneratorWindowTest = EffectWindowTest;

TEST_F(GeneratorWindowTest, OkPlacesTheCodeThatWasJustTyped) {
  Open('mOQR', [&] {
    Choose('mDat', QR_CONTENT::kMecard);
    // Which fields the window offers depends on the chosen kind, so the kind has to be chosen
    // before anything is typed into them.
    EXPECT_TRUE(In('eVfn') && !In('eVjt') && !In('eVl1'));
    Choose('mDat', QR_CONTENT::kPosition);
    EXPECT_EQ(TextOf('sVl2'), "Longitude:");
    Choose('mDat', QR_CONTENT::kUrl);
    Enter('eWid', "50 mm");
    Enter('eHei', "2");
    // The text comes last, right before OK, so a preview that lags behind the typing would show up
    // as a wrong or missing code on the page.
    TypeInto('eVl1', "shop.example");
    ClickOn('ok  ');
  });
  EXPECT_EQ(Scan(At(0)), "http://shop.example");
  EXPECT_NEAR(At(0).GetSize().x * 25.4, 50, 1e-6);
  EXPECT_TRUE(At(0).IsSelected());
}

TEST_F(GeneratorWindowTest, ALargeCodeLiesWhollyOnTheMat) {
  Open('mOQR', [&] {
    TypeInto('eVl1', "shop.example");
    Enter('eHei', "11");
    // The width is typed after the height and decides the size: the code becomes 10 inches wide,
    // not 11. It has to be moved onto the mat, not shrunk to fit.
    TypeInto('eWid', "10");
    ClickOn('ok  ');
  });
  const JOV_Rect<double> area = Data().GetCutAreaOriented() * kDocumentUnitsPerInch;
  EXPECT_TRUE(area.Contains(At(0).GetBounds()));
  EXPECT_NEAR(At(0).GetSize().x, 10, 1e-6);
}

TEST_F(GeneratorWindowTest, NoCodeHidesAnother) {
  for (const long command : {'mOQR', 'mOBc', 'mOQR'})
    Open(command, [&] {
      TypeInto('eVl1', "A1");
      Enter('eWid', "2");
      ClickOn('ok  ');
    });
  // Positions are in inches. The codes are all 2 inches wide and placed without moving any, so new
  // ones must step aside by themselves; the third must also avoid the first, not just the one
  // before it.
  for (const auto& [one, other] : {std::pair(0, 1), {1, 2}, {0, 2}})
    EXPECT_GT(GetPointDistance(At(one).GetPosition(), At(other).GetPosition()), 0.2);
}

TEST_F(GeneratorWindowTest, ATextWithStonesStaysATextAndItsWindowStartsFromThem) {
  PasteTextAsObject(workspace, "Hi");
  Open('mOrh', [&] {
    In('lvSz')->setFocus();
    Press(Qt::Key_Down);
    EXPECT_EQ(TextOf('eSiz'), "1.60");
    ClickOn('cFil');
    // The stones are worked out while the window goes on running, so the test waits for the
    // message before it presses OK.
    EXPECT_TRUE(QTest::qWaitFor([&] { return TextOf('sMsg').starts_with("Stones: "); }, 20'000));
    ClickOn('ok  ');
  });
  EXPECT_EQ(AsText(&At(0))->GetText(), "Hi");
  EXPECT_EQ(AsText(&At(0))->GetGlyphs()[1]->GetRhinestoneSettings()->fStoneSize, 1.6);
  Open('mOrh', [&] {
    EXPECT_TRUE(In<QAbstractButton>('cFil')->isChecked());
    ClickOn('ok  ');
  });
  // Had the second OK recorded a step, this undo would take back only that and the stones from the
  // first visit would still be there.
  workspace.Run('undV');  // the second visit changed nothing
  EXPECT_FALSE(At(0).HasAttachments());
}

TEST_F(GeneratorWindowTest, StonesOfTwoShapesThatOverlapAreTold) {
  // The boxes are an inch wide, so a second one at 2.01 leaves a gap of 0.01 inch and their edge
  // stones collide. Equal colours are advised to be welded, different ones to be knocked out. At 3
  // there is nothing to advise; the empty text is found in any message, so there the check for
  // "overlap" decides.
  for (const auto& [x, color, advice] : {std::tuple(2.01, JOV_Color::kRed, "Path › Weld"),
                                         {2.01, JOV_Color::kBlue, "Effects › Knockout"},
                                         {3, JOV_Color::kBlue, ""}}) {
    JOV_VektObject *first = AddBox(1, 1, 1, 1), *second = AddBox(x, 1, 1, 1);
    first->SetFillColor(JOV_Color::kRed);
    second->SetFillColor(color);
    Select({first, second});
    Open('mOrh', [&] {
      EXPECT_TRUE(QTest::qWaitFor([&] { return TextOf('sMsg').starts_with("Stones: "); }, 20'000));
      EXPECT_EQ(TextOf('sMsg').find("overlap") != std::string::npos, x < 3);
      EXPECT_NE(TextOf('sMsg').find(advice), std::string::npos);
      ClickOn('not!');
    });
  }
}

TEST_F(GeneratorWindowTest, ALineFillStandsForTheFillAndIsRemembered) {
  Select({AddBox(1, 1, 1, 1)});
  Open('mOlf', [&] {
    // An angle beyond a full turn is brought back into range: 400 - 360 = 40.
    Enter('eAng', "400");
    ClickOn('ok  ');
  });
  // What gets painted has no fill, while the object still keeps its own.
  EXPECT_EQ(GetPainting(At(0)).fill, FillType::kNone);
  EXPECT_TRUE(At(0).HasFill()) << "for when the lines are removed";
  EXPECT_EQ(At(0).GetLineFillSettings()->fAngle, 40);
  EXPECT_EQ(workspace.GetSettings().linefill_angle, 40);

  // With the remembered angle now unlike the object's own, the field tells where its value came
  // from: the first selected object if that has line fill, otherwise the settings.
  workspace.GetSettings().linefill_angle = 15;
  JOV_VektObject *filled = &At(0), *plain = AddBox(3, 1, 1, 1);
  for (const bool isFilledFirst : {true, false}) {
    Select({isFilledFirst ? filled : plain, isFilledFirst ? plain : filled});
    Open('mOlf', [&] {
      EXPECT_EQ(TextOf('eAng'), isFilledFirst ? "40" : "15");
      ClickOn('not!');
    });
  }
}

TEST_F(GeneratorWindowTest, WeedingLinesAreLaidMovedAndDraggedAway) {
  Select({AddBox(1, 1, 1, 1), AddBox(3, 1, 1, 1)});
  Open('mOWd', [&] {
    QWidget* view = In('uSon');
    const QPoint middle = view->rect().center();
    const auto drag = [view](QPoint from, QPoint to) {
      QTest::mousePress(view, Qt::LeftButton, {}, from);
      QTest::mouseRelease(view, Qt::LeftButton, {}, to);
    };
    // A press and release at one spot lays a line of the chosen kind there, at first a horizontal
    // one.
    drag(middle, middle);
    // The pointer tells that a press takes the line up.
    for (const auto& [away, shape] : {std::pair(20, Qt::ArrowCursor), {0, Qt::SizeVerCursor}}) {
      const QPoint at = middle + QPoint(0, away);
      // Sent as a plain move without a button, so the window sees hovering and not a drag.
      QMouseEvent move(QEvent::MouseMove, at, view->mapToGlobal(at), Qt::NoButton, {}, {});
      QApplication::sendEvent(view, &move);
      EXPECT_EQ(view->cursor().shape(), shape);
    }
    // The horizontal line is moved out of the way first. Otherwise the next press in the middle
    // would take it up again instead of laying an upright one.
    drag(middle, middle + QPoint(0, 20));  // three gaps
    ClickOn('bWnv');
    drag(middle, middle);
    drag(middle - QPoint(30, 0), middle - QPoint(30, 0));
    // Releasing at the top edge of the view, outside the frame, removes the line that was taken
    // up.
    drag(middle, {middle.x(), 1});
    ClickOn('ok  ');
  });
  EXPECT_EQ(At(2).GetName(), "<Weeding>");
  // The boxes span 3 by 1 inches and the frame keeps 0.2 around them, hence 3.4 by 1.4. The
  // horizontal line counts only where it is free: 0.2 + 1 + 0.2 = 1.4. Of the two upright ones,
  // one was dragged away and the other runs the full height of 1.4.
  EXPECT_NEAR(TestShapes::Length(At(2)) / 96, 2 * (3.4 + 1.4) + 1.4 + 1.4, 1e-3);
}

TEST_F(GeneratorWindowTest, ADraggedWeedingLineStaysWhatItIs) {
  const std::vector<JOV_VektObject*> names{AddBox(1, 1, 0.3, 0.3), AddBox(1.6, 1, 0.3, 0.3)};
  bool isUpright = false;  // the line that goes with the pointer
  // Lays a line of the first kind in the middle, chooses the second kind, then drags the line
  // along the way. Returns how many pieces of line remain.
  const auto countPieces = [&](long laid, long chosen, std::vector<QPoint> way) {
    Select(names);
    Open('mOWd', [&] {
      QWidget* view = In('uSon');
      const QPoint middle = view->rect().center();
      const auto getColor = [&](QPoint at) { return view->grab().toImage().pixelColor(at); };
      ClickOn(laid);
      QTest::mouseClick(view, Qt::LeftButton, {}, middle);
      // The line appears with a delay. Pressing before it is drawn would make the following steps
      // depend on timing.
      EXPECT_TRUE(QTest::qWaitFor([&] { return getColor(middle).green() < 128; })) << "it is there";
      ClickOn(chosen);
      QTest::mousePress(view, Qt::LeftButton, {}, middle + way[0]);
      for (const QPoint& step : way) QTest::mouseMove(view, middle + step);
      // Compares two spots near the top edge, one above the pointer and one in the corner. They
      // differ only if the line being dragged reaches up there, as an upright one does and a
      // horizontal one at the pointer's height doesn't.
      isUpright = getColor({middle.x() + way.back().x(), 3}) != getColor({3, 3});
      QTest::mouseRelease(view, Qt::LeftButton, {}, middle + way.back());
      ClickOn('ok  ');
    });
    // The first path is the frame, the others are pieces of lines. The undo then removes the
    // lines, so the next call finds its result at index 2 again.
    const int pieces = At(2).GetPathCount() - 1;
    workspace.Run('undV');
    return pieces;
  };
  EXPECT_EQ(countPieces('bWnv', 'bWnh', {{0, 40}, {20, 40}}), 1);
  EXPECT_TRUE(isUpright);
  EXPECT_EQ(countPieces('bWnv', 'bWnh', {{0, 40}, {20, 40}, {0, 40}}), 1) << "and back";
  // A movement of one pixel doesn't count as a drag, so the newly chosen kind takes effect: a
  // horizontal line in three pieces, left of the names, between them and right of them, in place
  // of the upright one.
  EXPECT_EQ(countPieces('bWnv', 'bWnh', {{0, 0}, {1, 1}}), 3) << "a click";
  EXPECT_EQ(countPieces('bWnv', 'bWnh', {{0, 40}, {20, 4000}}), 0) << "out of the frame";
  EXPECT_EQ(countPieces('bWsh', 'bWnv', {{0, 0}, {100, 0}}), 1) << "onto a name";

  Select(names);
  Open('mOWd', [&] {  // of two near the pointer, the nearer one
    QWidget* view = In('uSon');
    const auto at = [view](double units) {
      // The frame is 0.9 + 0.2 + 0.2 = 1.3 inches wide and the view shows a tenth more, which
      // gives the pixels for one document unit.
      return view->rect().center() + QPoint(int(units * view->width() / (1.3 * 1.1 * 96)), 0);
    };
    ClickOn('bWnv');
    for (const double line : {0, 4}) QTest::mouseClick(view, Qt::LeftButton, {}, at(line));
    // At 2.6 units the pointer is 2.6 from the line at 0 and only 1.4 from the one at 4, so the
    // second has to move to 12.
    QTest::mousePress(view, Qt::LeftButton, {}, at(2.6));
    QTest::mouseRelease(view, Qt::LeftButton, {}, at(12));
    ClickOn('ok  ');
  });
  ASSERT_EQ(At(2).GetPathCount(), 1 + 2);
  // The first line has stayed halfway between the names, (1.3 + 1.6) / 2 = 1.45 inches. Path 0 is
  // the frame.
  EXPECT_NEAR(At(2).GetOwnPaths().GetPaths()[1]->GetNodeBounds().left, 1.45 * 96, 0.5);
  workspace.Run('undV');

  Select(names);
  Open('mOWd', [&] {  // from inside the names to below them
    QWidget* view = In('uSon');
    const QPoint middle = view->rect().center();
    ClickOn('bWih');
    QTest::mouseClick(view, Qt::LeftButton, {}, middle);
    QTest::mousePress(view, Qt::LeftButton, {}, middle);
    // A sixth of the view is about 0.24 inch. That is past the lower edge of the names, 0.15 below
    // the middle, but still inside the frame, which ends at 0.35.
    QTest::mouseRelease(view, Qt::LeftButton, {}, middle + QPoint(0, view->width() / 6));
    ClickOn('ok  ');
  });
  EXPECT_EQ(At(2).GetPathCount(), 1 + 2);
}

TEST_F(GeneratorWindowTest, WhitePiecesAreSeenInTheWeedingWindow) {
  JOV_VektObject *white = AddBox(1, 1, 1, 1), *blue = AddBox(3, 1, 1, 1);
  // Without outlines only the fill can set a piece off from the ground.
  for (JOV_VektObject* box : {white, blue}) box->SetStrokeType(StrokeType::kNone);
  white->SetFillColor(JOV_Color::kWhite);
  blue->SetFillColor(JOV_Color::kBlue);
  for (const auto& [artwork, ground] :
       {std::pair(std::vector{white, blue}, qRgb(236, 236, 254)), {{white}, qRgb(204, 204, 204)}}) {
    Select(artwork);
    Open('mOWd', [&, ground = ground] {
      // The pixel near the corner shows the ground alone. It is pale beside a colour and a darker
      // grey for white alone, so white stands out either way.
      EXPECT_EQ(In('uSon')->grab().toImage().pixel(9, 9), ground);
      ClickOn('not!');
    });
  }
}

TEST_F(GeneratorWindowTest, TheWeedingWindowShowsWhatItsFrameWouldCut) {
  JOV_VektObject* name = AddBox(4, 1, 1, 1);
  AddBox(1, 1.1, 2.9, 0.8)->SetVisible(false);
  AddBox(5.1, 1.1, 2.9, 0.8);
  Select({name});
  Open('mOWd', [&] {
    // Looks down one column of the view for a pixel unlike the ground. The columns used below lie
    // outside the frame, so only a neighbour's outline can be found there.
    const auto isLineAt = [&](double part) {
      const QImage view = In('uSon')->grab().toImage();
      const int x = int(part * view.width());
      for (int y = 9; y < view.height() - 9; ++y)
        if (view.pixel(x, y) != view.pixel(9, 9)) return true;
      return false;
    };
    // The visible neighbour is awaited first. Only once it has been drawn does the absence of the
    // hidden one on the left mean anything.
    EXPECT_TRUE(QTest::qWaitFor([&] { return isLineAt(0.97); }));
    EXPECT_FALSE(isLineAt(0.03)) << "hidden";
    ClickOn('not!');
  });
}

TEST_F(GeneratorWindowTest, TheWeedingWindowGoesOnWithItsEarlierLines) {
  const auto weed = [this](std::function<void(QWidget*, QPoint)> use) {
    Open('mOWd', [&] {
      QWidget* view = In('uSon');
      use(view, view->rect().center());
      ClickOn('ok  ');
    });
    return TestShapes::Length(At(2)) / 96;
  };
  const double frame = 2 * (3.4 + 1.4);
  Select({AddBox(1, 1, 1, 1), AddBox(3, 1, 1, 1)});
  const auto click = [](QWidget* view, QPoint at) {
    QTest::mouseClick(view, Qt::LeftButton, {}, at);
  };
  EXPECT_NEAR(weed(click), frame + 1.4, 1e-3);
  // The previous OK left just the lines selected; from those the window has to find the artwork
  // and the earlier line again.
  EXPECT_NEAR(weed([](QWidget*, QPoint) {}), frame + 1.4, 1e-3) << "from the lines alone";
  SelectAll();
  const auto addUpright = [&](QWidget* view, QPoint middle) {
    ClickOn('bWnv');
    // 30 pixels below the middle the press misses the horizontal line, so it lays an upright one
    // instead of taking up the old one.
    click(view, middle + QPoint(0, 30));  // beside the other
  };
  EXPECT_NEAR(weed(addUpright), frame + 1.4 + 1.4, 1e-3);
  // Two boxes and one set of lines: each OK has replaced the earlier set instead of adding to it.
  EXPECT_EQ(Page().GetRoot().GetChildren().size(), 3);
  EXPECT_NEAR(weed([](QWidget* view, QPoint middle) {  // out of the frame
                // The press is 40 pixels to the side, clear of the upright line, so the horizontal
                // one is taken up and removed.
                QTest::mousePress(view, Qt::LeftButton, {}, middle + QPoint(40, 0));
                QTest::mouseRelease(view, Qt::LeftButton, {}, {middle.x(), 1});
              }),
              frame + 1.4, 1e-3);
}

TEST_F(GeneratorWindowTest, LaidAgainWeedingLinesStillGoAroundWhatIsDrawn) {
  JOV_VektObject *first = AddBox(1, 1, 1, 1), *drawn = AddBox(2.2, 1, 1, 1);
  // An object that is drawn and not cut still has to interrupt the line. If it were passed over,
  // the line would run through it and be longer the second time.
  drawn->SetCutDrawType(CutDrawType::kDraw);
  Select({first, drawn, AddBox(3.4, 1, 1, 1)});
  const auto weed = [this](bool bLine) {
    Open('mOWd', [&] {
      QWidget* view = In('uSon');
      if (bLine) QTest::mouseClick(view, Qt::LeftButton, {}, view->rect().center());
      ClickOn('ok  ');
    });
    return TestShapes::Length(At(3));
  };
  const double before = weed(true);
  EXPECT_NEAR(weed(false), before, 0.1) << "from the lines alone";
}

TEST_F(GeneratorWindowTest, AroundMoreArtworkTheWeedingFrameHasItsUsualMargin) {
  const auto weed = [this](const char* margin) {
    std::string shown;
    SelectAll();
    Open('mOWd', [&] {
      // The margin is read before anything is typed, so it is the one the window itself proposes.
      shown = TextOf('eOff');
      if (margin) Enter('eOff', margin);
      ClickOn('ok  ');
    });
    return shown;
  };
  AddBox(1, 1, 1, 1);
  weed("0.3");
  workspace.GetSettings().weed_bo = 0.5;  // typed for another design since
  // For unchanged artwork the margin of its own earlier frame comes back, not the one in the
  // settings. Once a box is added, the settings apply.
  EXPECT_EQ(weed(nullptr), "0.300 in");
  AddBox(2.2, 1, 1, 1);
  EXPECT_EQ(weed(nullptr), "0.500 in");
  AddBox(6, 1, 1, 1);
  EXPECT_EQ(weed(nullptr), "0.500 in");
}

TEST_F(GeneratorWindowTest, AWholeWeedingLineGoesAcrossWhatItsArtworkHasBecome) {
  const double frame = 2 * (3.4 + 1.4);
  for (const auto& [kind, before, after] :
       {std::tuple('bWnh', 1.4, 0.9), {'bWdh', 1.4, 0.9}, {'bWsh', 1.0, 0.0}}) {
    Page().GetRoot().DeleteAllChildren();
    AddBox(1, 1, 1, 1), AddBox(3, 1, 1, 1);
    const auto weed = [&](bool bNew) {
      SelectAll();
      Open('mOWd', [&] {
        ClickOn(kind);
        if (bNew) QTest::mouseClick(In('uSon'), Qt::LeftButton, {}, In('uSon')->rect().center());
        ClickOn('ok  ');
      });
      return TestShapes::Length(At(bNew ? 2 : 3)) / 96 - frame;
    };
    EXPECT_NEAR(weed(true), before, 1e-3);
    // The new box fills the middle half of the gap. A whole line keeps 0.25 on each side of it and
    // 0.2 in each margin, together 0.9, while the short line, which lay only in that gap, is gone.
    AddBox(2.25, 1, 0.5, 1);
    EXPECT_NEAR(weed(false), after, 1e-3);
  }
}

TEST_F(GeneratorWindowTest, CorrectedArtworkIsFreedFromItsEarlierWeedingLinesAlone) {
  AddBox(0, 0, 7, 4);  // a card below both
  JOV_VektObject *name = AddBox(1, 1, 1, 1), *other = AddBox(4, 1, 1, 1);
  const auto weed = [&](JOV_VektObject* artwork, long button) {
    Select({artwork});
    Open('mOWd', [&] { ClickOn(button); });
  };
  weed(other, 'ok  ');
  weed(name, 'ok  ');
  // The left edge stays at 1 inch and the right one moves from 2 to 3.95, so the new frame will
  // end at 4.15 and overlap the other's, which starts at 3.8.
  name->TransformPaths(
      Matrix3x3::Affine(2.95, 0, 0, 1, 96 - 2.95 * 96, 0));  // to the other's frame
  other->SetVisible(false);
  const std::string before = GetPageXml();
  // Cancelling must leave the page exactly as it was, including the earlier lines, and the
  // selection too.
  weed(name, 'not!');
  EXPECT_EQ(GetPageXml(), before);
  EXPECT_EQ(Selection().GetObjects(), std::vector{name});

  weed(name, 'ok  ');
  // The card, both names, the other's frame and one new frame. The name's old frame is gone
  // although its artwork has changed shape, and the other's stays although its artwork is hidden.
  ASSERT_EQ(Page().GetRoot().GetChildren().size(), 5);
  EXPECT_NEAR(At(3).GetBounds().left, 3.8 * 96, 0.01) << "the other's";
  EXPECT_TRUE(AreEdgesNear(At(4).GetBounds() / 96, {0.8, 0.8, 4.15, 2.2}, 0.01));
  // Removing the old lines and laying the new ones is a single step, so one undo brings back page
  // and selection together.
  workspace.Run('undV');
  EXPECT_EQ(GetPageXml(), before);
  EXPECT_EQ(Selection().GetObjects(), std::vector{&At(1)});
}

// Returns the shape itself, so that a filled box can be written in one expression.
JOV_VektObject* Fill(JOV_VektObject* shape, const JOV_Color& color) {
  shape->SetFillType(FillType::kColor);
  shape->SetFillColor(color);
  return shape;
}

TEST_F(GeneratorWindowTest, ANameOnAShadowKeepsOneWeedingFrameOfItsOwn) {
  const auto weed = [this] { Open('mOWd', [&] { ClickOn('ok  '); }); };
  const auto expectFrame = [this](const JOV_Rect<double>& inches, const char* when) {
    // After OK the new lines are what is selected, so they are found without knowing their place
    // on the page.
    const JOV_VektObject& frame = *Selection().GetObjects().at(0);
    EXPECT_TRUE(AreEdgesNear(frame.GetBounds() / 96, inches, 0.01)) << when;
    EXPECT_EQ(frame.GetAppearance().strokeColor, JOV_Color(JOV_Color::kRed)) << when;
    EXPECT_EQ(frame.GetAppearance().cutDrawType, CutDrawType::kCut) << when;
  };
  JOV_VektObject* shadow = Fill(AddBox(0.9, 0.9, 1.2, 1.2), JOV_Color::kBlue);
  JOV_VektObject* name = Fill(AddBox(1, 1, 1, 1), JOV_Color::kRed);
  Select({name});
  weed();
  weed();
  expectFrame({0.8, 0.8, 2.2, 2.2}, "with only the frame selected");

  for (JOV_VektObject* longer : {shadow, name})
    longer->TransformPaths(Matrix3x3::Scale(2, 1).About({96, 96}));
  Select({name});
  weed();
  expectFrame({0.8, 0.8, 3.2, 2.2}, "around a longer name");
  EXPECT_EQ(Page().GetRoot().GetChildren().size(), 3);

  JOV_VektObject* star = Fill(AddBox(3.3, 1, 1, 1), JOV_Color::kRed);
  Select({name, star});
  weed();
  // The frame around name and star has replaced the one around the name alone: three boxes and one
  // frame.
  EXPECT_EQ(Page().GetRoot().GetChildren().size(), 4);
  star->SetFillColor(JOV_Color::kGreen);
  Select({name});
  weed();
  EXPECT_EQ(Page().GetRoot().GetChildren().size(), 5) << "the star's frame stays";
}

TEST_F(GeneratorWindowTest, DoneAgainWeedingLinesEndAtThePartsOfGroups) {
  const auto group = [this](std::vector<JOV_VektObject*> parts) {
    Select(std::move(parts));
    workspace.Run('mObg');
  };
  const auto weed = [this](bool bLine) {
    Open('mOWd', [&] {
      ClickOn('bWnv');
      if (bLine) QTest::mouseClick(In('uSon'), Qt::LeftButton, {}, In('uSon')->rect().center());
      ClickOn('ok  ');
    });
    return Selection().GetObjects().at(0);
  };
  JOV_VektObject* first = Fill(AddBox(1, 1, 1, 1), JOV_Color::kGreen);
  JOV_VektObject* card = Fill(AddBox(2.1, 0.5, 1.2, 2), JOV_Color::kWhite);
  JOV_VektObject* second = Fill(AddBox(2.2, 1, 1, 1), JOV_Color::kGreen);
  JOV_VektObject* third = Fill(AddBox(3.4, 1, 1, 1), JOV_Color::kGreen);
  group({card, second});
  Select({first, second, third});
  weed(false);
  // The upright line falls at 2.7 inches, inside the second box. Were the group taken as a whole,
  // its card from 0.5 to 2.5 would cover the frame's full height and leave no piece.
  EXPECT_EQ(weed(true)->GetPathCount(), 1 + 2) << "above and below the second";

  // Beside a name that was framed alone, a part of a group reaches into its frame.
  Fill(AddBox(5.9, 0.9, 1.2, 1.2), JOV_Color::kBlue);
  JOV_VektObject* name = Fill(AddBox(6, 1, 1, 1), JOV_Color::kGreen);
  group({Fill(AddBox(7.15, 1, 1, 1), JOV_Color::kWhite),
         Fill(AddBox(7.12, 1, 0.02, 1), JOV_Color::kGreen)});
  Select({name});
  weed(false);
  // The second round starts from the lines alone and must find the green name again, not the blue
  // box below it or the group that reaches to 7.12, inside the frame's edge at 7.2.
  EXPECT_EQ(weed(false)->GetAppearance().strokeColor, JOV_Color(JOV_Color::kGreen));

  // One that is locked keeps its group in the frame.
  JOV_VektObject* locked = Fill(AddBox(1, 5, 1, 1), JOV_Color::kGreen);
  Select({locked, Fill(AddBox(3, 5, 1, 1), JOV_Color::kGreen)});
  JOV_VektObject* frame = weed(false);
  // A copy, since the frame is about to be laid again. If the locked box were left out, the new
  // one would begin at 2.8 inches instead of 0.8.
  const JOV_Rect<double> before = frame->GetBounds();
  group({Fill(AddBox(1, 5, 1, 1), JOV_Color::kWhite), locked});
  locked->SetLocked(true);
  Select({frame});
  EXPECT_TRUE(AreEdgesNear(weed(false)->GetBounds(), before, 1e-6));
}

TEST_F(GeneratorWindowTest, DoneAgainWeedingLinesLieRightAboveTheirArtwork) {
  const auto weed = [&](std::vector<JOV_VektObject*> artwork) {
    Select(std::move(artwork));
    Open('mOWd', [&] { ClickOn('ok  '); });
  };
  JOV_VektObject* name = AddBox(1, 1, 1, 1);
  weed({name});
  JOV_VektObject* star = AddBox(2.5, 1, 1, 1);
  AddBox(7, 1, 1, 1);
  for (const char* when : {"after an edit", "unchanged"}) {
    weed({name, star});
    ASSERT_EQ(Page().GetRoot().GetChildren().size(), 4) << when;
    // The lines go directly above the star and below the box at 7, which was added later and isn't
    // part of the selection.
    EXPECT_TRUE(IsWeeding(At(2))) << when;
  }

  Select({name, &At(2)});
  workspace.Run('mObg');
  // Grouping may change places on the page, so the group's index is asked for afterwards.
  const size_t group = size_t(name->GetParent()->GetIndexInParent());
  weed({&At(group), AddBox(1, 2.5, 1, 1)});
  EXPECT_EQ(Page().GetRoot().GetChildren().size(), 4);
  // The earlier lines were inside the group, and the new ones take their place there as its
  // topmost part instead of landing on the page.
  EXPECT_TRUE(IsWeeding(*At(group).GetChildren().back()));
}

TEST_F(GeneratorWindowTest, ShortWeedingLinesAtOneHeightDontReplaceEachOther) {
  Select({AddBox(1, 1, 1, 1), AddBox(3, 1, 1, 1), AddBox(5, 1, 1, 1)});
  Open('mOWd', [&] {
    QWidget* view = In('uSon');
    ClickOn('bWsh');
    const QPoint middle = view->rect().center();
    // The view shows 5.4 * 1.1 = 5.94 inches, so a sixth is about 0.99. From the middle at 3.5 the
    // clicks land near 2.5 and 4.5, one in each gap.
    const int inch = view->width() / 6;  // a little more than there is
    for (const int x : {-inch, inch})
      QTest::mouseClick(view, Qt::LeftButton, {}, middle + QPoint(x, 0));
    ClickOn('ok  ');
  });
  EXPECT_NEAR(TestShapes::Length(At(3)) / 96, 2 * (5.4 + 1.4) + 1 + 1, 1e-3);
}

TEST_F(GeneratorWindowTest, WeedingLinesAreCutWithWhatTheyFree) {
  const JOV_VektCutMaterialPreset vinyl("Vinyl", 5, 80, kCutTool);
  JOV_VektObject *red = AddBox(1, 1, 1, 1), *blue = AddBox(3, 1, 1, 1);
  red->SetFillType(FillType::kColor);
  red->SetFillColor(JOV_Color::kRed);
  red->SetCutMaterialPreset(&vinyl);
  // Returns the appearance of the topmost object, which is the lines just laid. It is a reference
  // into that object, so check it before laying lines again.
  const auto weed = [&](std::vector<JOV_VektObject*> artwork) -> const JOV_VektAppearance& {
    Select(artwork);
    Open('mOWd', [&] { ClickOn('ok  '); });
    return Page().GetRoot().GetChildren().back()->GetAppearance();
  };
  const JOV_VektAppearance& own = weed({red});
  EXPECT_EQ(own.strokeColor, JOV_Color(JOV_Color::kRed));
  EXPECT_EQ(own.materialPreset, red->GetAppearance().materialPreset);
  EXPECT_EQ(own.cutDrawType, CutDrawType::kCut);
  // Artwork that differs in colour can't lend the lines a single one, so they are cut with every
  // colour layer.
  EXPECT_EQ(weed({red, blue}).cutDrawType, CutDrawType::kColorLayerCut);

  workspace.GetSettings().cutcolor_c = 1;
  red->SetStrokeColor(JOV_Color::kGreen);
  // With this setting the cut colour follows the outline and no longer the fill.
  EXPECT_EQ(weed({red}).strokeColor, JOV_Color(JOV_Color::kGreen));

  red->SetCutDrawType(CutDrawType::kPrintCutCut);
  EXPECT_EQ(weed({red}).cutDrawType, CutDrawType::kPrintCutCut) << "beside a print";
}

TEST_F(GeneratorWindowTest, NestingTellsWhatFoundNoRoom) {
  AddBox(5, 5, 1, 1);
  AddBox(1, 1, 40, 40);
  bool wasTold = false;
  Open('mONs', [&] {
    // The count of what found no room appears only when nesting has finished; pressing OK earlier
    // would test something else.
    EXPECT_TRUE(
        QTest::qWaitFor([&] { return TextOf('sMsg').find(": 1.") != std::string::npos; }, 20'000));
    ClickOn('ok  ');
    Later([&] {
      wasTold = true;
      ClickOn('ok  ');
    });
  });
  EXPECT_TRUE(wasTold);
  // The box that does fit is still moved to the corner, 0.05 inch from the edge; the 40 inch one
  // doesn't hold it back.
  EXPECT_NEAR(At(0).GetPosition().x, 0.05, 0.01);
}

TEST_F(GeneratorWindowTest, WithoutACutterNestingBeginsWhereMostForSuchAPageDo) {
  AddBox(5, 5, 1, 1);
  for (const auto& [length, across, fromEnd] :
       {std::tuple(40, 24, true), {40, 12, false}, {24, 24, false}})
    for (const auto orientation : {JOV_VektData::kHorizontal, JOV_VektData::kVertical}) {
      // Names the mat and orientation in a failure message, since the same two checks run for all
      // combinations.
      SCOPED_TRACE(testing::Message() << length << " x " << across << ", " << orientation);
      Data().SetMatSize(length, across);
      Data().SetOrientation(orientation, false);
      Open('mONs', [&] { ClickOn('ok  '); });
      const JOV_Point<double> place = At(0).GetPosition();
      const bool isVertical = orientation == JOV_VektData::kVertical;
      // On a vertical page the length runs along y, so the axes swap. Starting from the far end,
      // the one inch box lies at length - 1 - 0.05, which is 38.95 on a 40 inch mat.
      EXPECT_NEAR(isVertical ? place.y : place.x, fromEnd ? length - 1.05 : 0.05, 0.01);
      EXPECT_NEAR(isVertical ? place.x : place.y, 0.05, 0.01);
    }
}

}  // namespace
