/*
 * Runs the print-and-cut wizard from printing to the finished job and checks that the knife lands
 * on the print. Stickers prints to a PDF, reads marks and dots back from its picture, lays that
 * sheet askew in an imagined machine and measures how far the cuts miss the dots. PrintAndCut
 * replaces the machine with scripted answers and tries the wizard's pages, questions, refusals and
 * ways out. In both, Expect queues what is done in a window before the click that opens it,
 * because the windows are answered while the call that opened them is still running.
 */
#include <QLineEdit>
#include <QPrintDialog>
#include <numbers>
#include <set>

#include "cutting/models/page_marks.h"
#include "cutting/road/real_ports.h"
#include "cutting/ui/printing/print_commands.h"
#include "cutting/ui/run/job_loop.h"
#include "cutting/ui/scan/scan_cut_dialog.h"
#include "cutting_ui/wizard_test.h"
#include "formats/outside_renderer.h"
#include "geometry/plane.h"
#include "platform/camera.h"
#include "support/mat_photo.h"

namespace {

constexpr char kTitle[] = "Print and Cut", kWhatAims[] = "What do you aim";
// The order counts: Sheet files a dot under the number of the one colour byte that is bright, so
// dot 0 must be the colour with only its lowest byte set.
constexpr uint32_t kDotColors[] = {0x0000FF, 0x00FF00, 0xFF0000};

// Writes the marks as the machine reports them, in whole units: {10.4, 20.6} becomes
// "!1:10,21;!OK;". An empty list gives the closing "!OK;" alone.
std::string TellMarks(const std::vector<Point>& marks) {
  std::string reply;
  for (const Point mark : marks)
    reply += "!1:" + std::to_string(std::lround(mark.x)) + "," +
             std::to_string(std::lround(mark.y)) + ";";
  return reply + "!OK;";
}

/// What is seen on a printed sheet, in millimetres.
struct Sheet {
  Sheet() = default;
  // Goes through the picture once, counting dark pixels by column and row for the marks and
  // summing pixel places by colour for the dots. It needs at least three bytes to a pixel.
  explicit Sheet(const JOV_Image& picture) {
    std::vector<long> columns(picture.GetWidth()), rows(picture.GetHeight());
    double counts[3] = {};
    const size_t step = picture.GetBytesPerPixel();
    for (long y = 0; y < picture.GetHeight(); ++y) {
      const uint8_t* pixel = picture.GetPixelPtr(0, y);
      for (long x = 0; x < picture.GetWidth(); ++x, pixel += step) {
        // One bit for each of the first three bytes, set when it is above 100. A pixel of 200, 20,
        // 20 gives 1, white gives 7 and black 0; the single bits 1, 2 and 4 halve to the indices
        // 0, 1 and 2.
        const int bright = (pixel[0] > 100) | (pixel[1] > 100) << 1 | (pixel[2] > 100) << 2;
        if (bright == 0) ++columns[x], ++rows[y];
        if (bright != 1 && bright != 2 && bright != 4) continue;
        dots[bright / 2] = dots[bright / 2] + Point{x + 0.5, y + 0.5} * kPixel;
        ++counts[bright / 2];
      }
    }
    // The sum over the count is the middle of the dot. A colour that wasn't found divides by zero
    // and leaves NaN, which no distance check accepts as near.
    for (int i = 0; i < 3; ++i) dots[i] = dots[i] * (1 / counts[i]);
    const auto [left, right] = FindLines(columns);
    const auto [top, bottom] = FindLines(rows);
    // Top left, top right, bottom left, bottom right: AlignByHand looks its page names up in this
    // same order.
    marks = {{{left, top}, {right, top}, {left, bottom}, {right, bottom}}};
  }

  /// The middles of the first and the last band of much ink.
  static std::pair<double, double> FindLines(const std::vector<long>& ink) {
    // A band is a run of entries above 100 pixels, which is about 8.5 mm of ink, and it is closed
    // by the first entry below. Pixels 50 to 53 give (50 + 54) / 2 = 52, or 4.4 mm. A run that
    // reaches the edge isn't closed and doesn't count; without any band at() throws.
    std::vector<double> bands;
    for (size_t i = 0, start = 0; i < ink.size(); ++i) {
      if (ink[i] > 100) continue;
      if (i > start) bands.push_back((start + i) / 2.0 * kPixel);
      start = i + 1;
    }
    return {bands.at(0), bands.back()};
  }

  // Must agree with the 300 dots an inch that Print asks of pdftoppm, or all millimetres are
  // wrong.
  static constexpr double kPixel = 25.4 / 300;
  MarkPoints marks;
  Point dots[3];
};

struct StickerCase {
  Driver driver;
  bool bVertical;
  int nUnitsPerInch;
  Point pointer;  // the head's way from blade to pointer, as the machine was built
};

// m_Port plays the machine at the far end of a socket and keeps all it receives. GetHead, AimAt
// and GetMiss decode that whole record anew each time, so they tell where the head and the cuts
// are from the sent commands and not from the program's own idea.
class Stickers : public WizardTest, public testing::WithParamInterface<StickerCase> {
 protected:
  void Print() {
    const std::string file = InFolder("sheet.pdf").GetPathText();
    // The coloured dots are what Sheet measures by, so the print must show them in full in spite
    // of this setting.
    workspace.GetSettings().print_outlines_only = true;  // left over too
    Later([&] {
      auto* dialog = qobject_cast<QPrintDialog*>(Front());
      dialog->findChild<QLineEdit*>("filename")->setText(QString::fromStdString(file));
      dialog->accept();
    });
    ClickOn('bPrn');
    JOV_ImagePng picture;
    // A failure leaves Print but not the test, and m_Sheet then stays empty.
    ASSERT_TRUE(picture.LoadMemory(RunOutside("pdftoppm -png -r 300 " + file)));
    m_Sheet.emplace(picture);
  }

  /// The sheet hangs out of the machine's back, askew, off the origin and stretched.
  Point Lay(Point printed) const {
    // Measured from the bottom right mark, with the print's y becoming the machine's x. A point 10
    // mm left of the mark and 20 mm above it gives {20.2, 10} with the usual stretch; turned by 3
    // degrees and shifted it lies at about {34.6, 16.0} mm, which is {1386, 642} at 1016 units an
    // inch.
    const Point from = m_Sheet->marks[kBottomRightMark] - printed;
    const Point straight{from.y * m_Stretch.y, from.x * m_Stretch.x};
    const double turn = 3 * std::numbers::pi / 180;
    return NameAxes((straight * std::cos(turn) + Point{-straight.y, straight.x} * std::sin(turn) +
                     Point{15, 5}) *
                    (GetParam().nUnitsPerInch / 25.4));
  }

  /// There and back: the Force calls the feed y.
  static Point NameAxes(Point point) {
    // A swap undoes itself, so one function serves both ways.
    return GetParam().driver == Driver::kKnkForce ? Point{point.y, point.x} : point;
  }

  Point GetHead() { return Decode(m_Port.GetReceived()).last; }

  // Steers by pad presses alone, from the coarsest step to the finest. Each size is used until
  // less than 0.6 of it remains on the longer axis: from 0.6 one more press would overshoot to
  // 0.4, which ends the round, so the head can't swing to and fro. The last size, 2, leaves under
  // 1.2 units on each axis.
  void AimAt(Point target) {
    const JOV_VektCutterSettings& settings = GetUserCutters().GetCurrent()->GetSettings();
    const std::pair<int64_t, Qt::KeyboardModifiers> steps[] = {
        {settings.m_nJogFast, Qt::ShiftModifier},
        {settings.m_nJogNormal, {}},
        {10, Qt::ControlModifier},
        {2, Qt::ControlModifier | Qt::ShiftModifier}};
    QTest::qWait(200);  // for the bytes of the last move
    for (const auto& [step, keys] : steps)
      for (int presses = 0; presses < 100; ++presses) {
        // The pointer, not the blade, has to stand on the target, so its offset comes off the
        // head's place first.
        const Point head = GetHead(), way = NameAxes(target - (head - GetParam().pointer));
        if (std::max(std::abs(way.x), std::abs(way.y)) < step * 0.6) break;
        // Up adds to x and Left to y, and the axis with the longer way goes first.
        PressOnPad(std::abs(way.x) > std::abs(way.y) ? (way.x > 0 ? Qt::Key_Up : Qt::Key_Down)
                   : way.y > 0                       ? Qt::Key_Left
                                                     : Qt::Key_Right,
                   keys);
        // The next press is worked out from the head's place, so the move of this one must have
        // arrived in full.
        WaitFor([&] { return GetPointDistance(GetHead(), head) == step; });
      }
  }

  void AlignByHand(int marks = 3) {
    const std::vector<std::string> pages = {"regmarkTL", "regmarkTR", "regmarkBL", "regmarkBR"};
    for (int mark = 0; mark < marks; ++mark) {
      // The wizard's page says which mark it wants, so the order in which it asks is left to it.
      // An unknown page name runs past the four marks and at() throws.
      AimAt(Lay(m_Sheet->marks.at(std::ranges::find(pages, GetPage()) - pages.begin())));
      PressOnPad(Qt::Key_Return);
      WaitForMachine();
    }
  }

  void AlignBySensor() {
    Expect("Finding the Marks", [&] {
      // The marks are told only after the search was sent, as an answer ahead of it would belong
      // to nothing.
      WaitFor([&] { return m_Port.GetReceived().find("!4:") != std::string::npos; });
      std::vector<Point> found;
      // The reply goes round the sheet from the mark that Lay takes as its origin: along the feed,
      // across, and back.
      for (const int corner : {kBottomRightMark, kTopRightMark, kTopLeftMark, kBottomLeftMark})
        found.push_back(Lay(m_Sheet->marks[corner]));
      m_Port.Say(TellMarks(found) + "SD");
      ClickOn('bDon');
    });
    Next();
    EXPECT_EQ(GetPage(), "done");
    if (GetUserCutters().GetCurrent()->GetProfile().offersRepeat) Expect("Cut Sent", 'ok  ');
    ClickOn('bNxt');
  }

  /// In millimetres: how far the worst dot is from the middle of the nearest of the last cuts.
  double GetMiss(size_t strokes) {
    // `strokes` counts all cuts since the port was opened, while only the last three are measured:
    // 3 after the first job, 6 after a second one.
    WaitFor([&] { return Decode(m_Port.GetReceived()).vStrokes.size() == strokes; });
    QTest::qWait(200);
    const Plot plot = Decode(m_Port.GetReceived());
    double worst = 0;
    for (const Point dot : m_Sheet->dots) {
      double nearest = HUGE_VAL;
      // The order of cutting is free, so each dot is compared with whichever cut lies nearest, and
      // the worst of the three counts.
      for (const Polyline& cut : std::span(plot.vStrokes).last(3))
        nearest = std::min(nearest, GetPointDistance(Plot{{cut}}.GetBounds().Center(), Lay(dot)));
      worst = std::max(worst, nearest);
    }
    return worst * 25.4 / GetParam().nUnitsPerInch;
  }

  FarEnd m_Port{FarEnd::kSocket};
  std::optional<Sheet> m_Sheet;
  Point m_Stretch{1, 1.01};
};

TEST_P(Stickers, TheKnifeFollowsThePrintOnABadlyLaidSheet) {
  const StickerCase& row = GetParam();
  m_Clock.bWithRealTime = true;
  Data().SetOrientation(row.bVertical ? JOV_VektData::kVertical : JOV_VektData::kHorizontal, true);
  const Point places[] = {{2, 5.5}, {5.5, 6}, {3, 8.5}};
  for (int i = 0; i < 3; ++i)
    AddColored(places[i].x, places[i].y, kDotColors[i])->SetStrokeType(StrokeType::kNone);
  JOV_VektCutter& cutter = Use(row.driver);
  JOV_VektCutterSettings& settings = cutter.GetSettings();
  settings.SetResolution(row.nUnitsPerInch);
  settings.m_nCutMode = CutMode::kWysiwyg;
  // The settings hold the offset without its sign, so only its size is put in. Rows without a
  // pointer keep what the driver has.
  if (row.pointer != Point{}) {
    settings.m_nLaserOffsetX = int64_t(std::abs(row.pointer.x));
    settings.m_nLaserOffsetY = int64_t(std::abs(row.pointer.y));
  }
  // Left over from a shirt.
  settings.m_bCutMirrorH = true;
  workspace.GetSettings().cutcolor_j = 1;
  ChoosePort(cutter, ConnectionType::kTcp, m_Port.GetPath());

  Expect(kTitle, [&] {
    EXPECT_EQ(bool(Shown('sMir')), settings.Has(CAP_MIRROR)) << "it has no effect on a print";
    Print();
    EXPECT_EQ(Page().GetPrintedLayout(), GetPrintedLayout(Page(), *cutter.GetRegMarks()));
    Next();
    EXPECT_FALSE(Shown('sMir'));
    // AlignByHand must confirm as many marks as this machine asks for, which isn't the same for
    // all of them.
    const int marks = int(cutter.GetRegMarks()->GetMarks().size());
    settings.GetPrintCutKind() == PrintCutKind::kByHand ? AlignByHand(marks) : AlignBySensor();
  });
  Run('mP2c');
  EXPECT_LT(GetMiss(3), 0.2);
  EXPECT_TRUE(std::exchange(settings.m_bCutMirrorH, false));
  workspace.Get<JOV_VektCutUI>().Cut(cutter, JOV_VektCutUI::kAtOnce);
  // The counter-check: the same job without the marks misses by more than 5 mm, so the small miss
  // before came from the alignment and not from a sheet that lay well anyway.
  EXPECT_GT(GetMiss(6), 5);
}

// Where the pointer is left out it is zero, and AimAt then brings the head itself onto the mark.
INSTANTIATE_TEST_SUITE_P(All, Stickers,
                         testing::Values(StickerCase{Driver::kPlotterGeneric, true, 1000, {90, 40}},
                                         StickerCase{Driver::kKnk, false, 1016, {572, -152}},
                                         StickerCase{Driver::kTovak, true, 1016},
                                         StickerCase{Driver::kKnkForce, true, 1016},
                                         StickerCase{Driver::kKnkForce, false, 1016},
                                         StickerCase{Driver::kWembry, true, 2032},
                                         StickerCase{Driver::kWembry, false, 1016}));

/// The printer-cutter finds two marks, and says "SD" when it has cut the sheet.
class TwoMarksBySensor : public Stickers {
 protected:
  /// `whenSent` is done in the progress window, once the machine has the whole job.
  void PrintAndCut(const char* afterMarks, std::function<void()> whenSent) {
    m_Clock.bWithRealTime = true;
    m_Stretch = {1.01, 1.01};  // two marks on one edge tell only one scale
    Data().SetOrientation(
        GetParam().bVertical ? JOV_VektData::kVertical : JOV_VektData::kHorizontal, true);
    const Point places[] = {{2, 5.5}, {5.5, 6}, {3, 8.5}};
    for (int i = 0; i < 3; ++i)
      AddColored(places[i].x, places[i].y, kDotColors[i])->SetStrokeType(StrokeType::kNone);
    JOV_VektCutter& cutter = Use(GetParam().driver);
    cutter.GetSettings().SetResolution(GetParam().nUnitsPerInch);
    cutter.GetSettings().SetPrintCutRegMarks(MarkLayout::kTwoAutomatic);
    ChoosePort(cutter, ConnectionType::kTcp, m_Port.GetPath());

    Expect(kTitle, [&] {
      Print();
      Next();
      Expect("Finding the Marks", [&] {
        // ":NB2;" ends the search for two marks, so the reply with the bottom right and bottom
        // left mark must wait for it.
        WaitFor([&] { return m_Port.GetReceived().find(":NB2;") != std::string::npos; });
        m_Port.Say(TellMarks({Lay(m_Sheet->marks[kBottomRightMark]),
                              Lay(m_Sheet->marks[kBottomLeftMark])}) +
                   afterMarks);
        ClickOn('bDon');
      });
      Next();
      EXPECT_EQ(GetPage(), "done");
      Expect("Cutting", [&] {
        // The window may be deleted while GetMiss serves events, and the QPointer then turns null
        // instead of dangling.
        const QPointer<QWidget> window = Front();
        EXPECT_LT(GetMiss(3), 0.2);
        EXPECT_TRUE(m_Port.GetReceived().ends_with("!PG;"));
        // The whole job has been sent, but its end hasn't been told since, so the window must
        // still be waiting.
        ASSERT_TRUE(window && window->isVisible());
        whenSent();
      });
      ClickOn('bNxt');
    });
    Run('mP2c');
  }
};

TEST_P(TwoMarksBySensor, TheKnifeFollowsThePrintAndTheJobEndsWhenTheMachineSaysSo) {
  PrintAndCut("", [&] { m_Port.Say("SD"); });
}

TEST_P(TwoMarksBySensor, AnEndToldBeforeTheJobDoesNotCountAndTheWaitCanBeCancelled) {
  // This "SD" comes along with the marks, before the job. If it counted as the job's end, the
  // progress window would be gone by the time PrintAndCut looks for it.
  PrintAndCut("SD", [&] {
    ExpectMessage("was cancelled");
    ClickOn('bStp');
  });
}

INSTANTIATE_TEST_SUITE_P(All, TwoMarksBySensor,
                         testing::Values(StickerCase{Driver::kBrenmoorPrinter, true, 1016},
                                         StickerCase{Driver::kBrenmoorPrinter, false, 1016}));

using ScannedSheet = Stickers;

// The other name gives these tests a suite and rows of their own. Nothing is printed here: m_Sheet
// is filled by hand from inches, as if the sheet had been photographed.
TEST_P(ScannedSheet, TheKnifeFollowsFourMarksThatMakeNoRectangle) {
  m_Clock.bWithRealTime = true;
  Data().SetOrientation(JOV_VektData::kVertical, true);
  const MarkPoints marks{{{1, 4}, {7.2, 4.4}, {1.3, 10}, {7.5, 10.5}}};
  const Point places[] = {{2, 5.5}, {5.5, 6}, {3, 8.5}};
  m_Sheet.emplace();
  for (int i = 0; i < 4; ++i) m_Sheet->marks[i] = marks[i] * 25.4;
  for (int i = 0; i < 3; ++i) {
    JOV_VektObject* dot = AddColored(places[i].x, places[i].y, kDotColors[i]);
    dot->SetStrokeType(StrokeType::kNone);
    // The middle of the dot, as Sheet would have measured it: corner plus half the size, in
    // millimetres.
    m_Sheet->dots[i] = (dot->GetPosition() + dot->GetSize() * 0.5) * 25.4;
  }
  JOV_VektRegistrationArea& area = Page().GetRegistration();
  // The area takes its corners going round, while MarkPoints goes row by row, so the last two
  // change places.
  area = {area.kCorners, {}, marks[0], marks[1], marks[3], marks[2]};
  area.rect = area.GetBounds();
  JOV_VektCutter& cutter = Use(GetParam().driver);
  cutter.GetSettings().SetResolution(GetParam().nUnitsPerInch);
  cutter.GetSettings().m_nLaserOffsetX = int64_t(std::abs(GetParam().pointer.x));
  cutter.GetSettings().m_nLaserOffsetY = int64_t(std::abs(GetParam().pointer.y));
  ChoosePort(cutter, ConnectionType::kTcp, m_Port.GetPath());

  Expect(kTitle, [&] {
    EXPECT_EQ(GetPage(), "intro_photo");
    Next();
    // No corner follows from the other three when the marks make no rectangle, so all four are
    // aimed at.
    AlignByHand(4);
  });
  Run('mP2c');
  EXPECT_LT(GetMiss(3), 0.2);
}

INSTANTIATE_TEST_SUITE_P(ByHand, ScannedSheet,
                         testing::Values(StickerCase{Driver::kKnk, true, 1016, {572, -152}},
                                         StickerCase{Driver::kTovak, true, 1016}));

class PrintAndCut : public WizardTest {
 protected:
  PrintAndCut() {
    AddBox(2, 5, 4, 3);
    // It is ready, goes where it is sent, and finds marks where they belong.
    m_Machine.answer = [](const std::string& got) -> std::string {
      Point at;
      // Reads the two numbers behind the last place where `start` occurs. If it doesn't occur,
      // `at` stays at zero.
      const auto readLast = [&](const std::string& start) {
        if (const size_t found = got.rfind(start); found != got.npos)
          std::sscanf(&got[found + start.size()], "%lf,%lf", &at.x, &at.y);
      };
      if (got.ends_with("!MS;") || got.ends_with("!V;") || got.ends_with(";PG;")) return "!1;";
      // The head is said to be where it was last sent with "!SBP", cut to whole units, so that a
      // mark confirmed without jogging lies just where it was expected.
      if (got.ends_with("!GBX;") || got.ends_with("!GBY;")) {
        readLast("!SBP");
        return "!" + std::to_string(long(got.ends_with("X;") ? at.x : at.y)) + ";";
      }
      // Only the last 80 characters are looked at, so that an old search far back in the record
      // doesn't shape the answer to the present command.
      const std::string last = got.substr(got.size() - std::min<size_t>(got.size(), 80));
      const size_t command = last.rfind('!');
      if (!got.ends_with(";") || command == last.npos) return "";
      // A search for two marks is answered with the origin and the far point that the command
      // named.
      if (last.find(":NB2") != last.npos && last.compare(command, 3, "!2:") == 0) {
        readLast("!2:");
        return TellMarks({{}, at});
      }
      if (last.compare(command, 3, "!4:") != 0 || got.ends_with(":OZ;")) return "";
      readLast("!4:");
      // The four corners of a straight sheet, going round: "!4:100,50;" is answered with 0,0 then
      // 100,0 then 100,50 then 0,50.
      return TellMarks({{}, {at.x, 0}, at, {0, at.y}});
    };
  }

  /// Agrees to everything, and gives up at the first message, which it answers.
  std::string PressThrough(JOV_VektCutter& cutter) {
    // A timer plays the user, because Show doesn't return until the window is closed. Each tick
    // looks at the front window and presses at most one button. The text of a message is kept, and
    // once there is one the wizard is cancelled; an empty result therefore means that it went
    // through.
    QString message;
    QTimer user;
    user.callOnTimeout([&] {
      const auto press = [&](long tag) {
        auto* button = Front() ? Shown<QAbstractButton>(tag) : nullptr;
        // Queued, so that the tick is over before the click takes effect. A click that opens
        // another window could otherwise hold the tick up, with nobody left to answer that window.
        if (button) QMetaObject::invokeMethod(button, "click", Qt::QueuedConnection);
        return button;
      };
      if (press('btn3')) {
        for (const QLabel* label : Front()->findChildren<QLabel*>()) message += label->text();
        // The question about what aims is no refusal, so its text is dropped and the wizard goes
        // on.
        if (message.contains(kWhatAims)) message.clear();
      } else if (Front() && !press('bDon') && Shown('bNxt') && Shown('bNxt')->isEnabled()) {
        EXPECT_NE(Shown<QTextBrowser>('uHlp')->toPlainText(), "");
        press(message.isEmpty() ? 'bNxt' : 'not!');
      }
    });
    user.start(3);
    cutter.GetMachineState().bMatLoaded = true;
    // A loaded mat and a direct connection keep two refusals out of the way that have nothing to
    // do with the marks.
    cutter.GetSettings().m_nConnectionType = ConnectionType::kUsb;
    const long result = Show(MachineWindow::kPrintAndCut, cutter);
    EXPECT_EQ(result == 'ok  ', message.isEmpty());
    return message.toStdString();
  }
};

TEST_F(PrintAndCut, EveryKindOfMachineAndMarkGetsThroughOrIsToldWhyNot) {
  std::set<std::tuple<Driver, MarkStyle, MarkLayout, bool>> tried;
  for (JOV_VektCutter* cutter : GetCutterCatalogue().GetCutters())
    for (int model = 0; cutter->SetModelIndex(model); ++model)
      for (const MarkOffer& offer : cutter->GetProfile().marks) {
        const Driver driver = cutter->GetProfile().driver;
        if (offer.kind == PrintCutKind::kNone || driver == Driver::kNone) continue;
        SCOPED_TRACE(cutter->GetCompanyName().Std() + " " + cutter->GetModelName().Std() + " " +
                     GetMarkLayoutWord(offer.layout));
        cutter->GetSettings().SetPrintCutRegMarks(offer.layout);
        EXPECT_TRUE(FindMachineWindow(MachineWindow::kPrintAndCut, *cutter));
        const bool bOnOpen = cutter->GetProfile().readRegMarksOnOpen;
        // Many models share a driver and its marks, so each combination is walked through once.
        // That a window exists is checked above this line, for each offer that isn't skipped as
        // having no kind or driver.
        if (!tried.emplace(driver, offer.style, offer.layout, bOnOpen).second) continue;

        const std::string message = PressThrough(*cutter);
        JOV_VektDevice& device = m_pSession->GetDevice();
        if (offer.kind == PrintCutKind::kBySensor) {
          // This stand-in doesn't speak the searches of those two.
          const bool bSilent = driver == Driver::kSaga || driver == Driver::kGraphtec;
          EXPECT_TRUE(message.empty() || bSilent) << message << m_Machine.sReceived;
          if (!message.empty()) continue;
          // Some search only now. This stand-in may not answer them, but they must try.
          device.SetPrintAndCut(true);
          // Whether the job opens doesn't matter here; it may fail for want of an answer, but not
          // because the driver has no search at all.
          device.Open(m_pSession->MakeTask(0), nullptr);
          EXPECT_NE(device.GetLastError(), CutError::kNoMarkSearch);
          continue;
        }
        // Nobody has moved the head, so the sheet lies straight.
        EXPECT_EQ(message, "");
        EXPECT_NEAR(m_pSession->correction.rotation, 0, 0.05);
        EXPECT_NEAR(m_pSession->correction.stretch.y, 1, 0.002);
        // The task gets the correction that the wizard found, to show that the driver takes a job
        // with it.
        CutTask task = m_pSession->jobs.MakeTask(0, *cutter);
        task.layout.correction = m_pSession->correction;
        device.SetPrintAndCut(true);
        EXPECT_TRUE(device.Open(task, nullptr)) << device.GetErrorText().Std();
      }
}

TEST_F(PrintAndCut, WhatCannotLeadToACutIsToldBeforeAnythingIsPrinted) {
  JOV_VektCutter& roland = Use(Driver::kRoland);
  roland.GetSettings().SetPrintCutRegMarks(MarkLayout::kFour);
  // Only the message is expected and no wizard window, so the refusal has to come before the page
  // that prints.
  ExpectMessage("aligned by hand");
  Run('mP2c');
  for (const Driver driver : {Driver::kTovak, Driver::kSilhouetteCameo3, Driver::kGraphtec})
    for (const ConnectionType type : {ConnectionType::kPrinter, ConnectionType::kLocalNetwork}) {
      JOV_VektCutterSettings& settings = Use(driver).GetSettings();
      settings.m_nConnectionType = type;
      settings.m_nCommandLanguage = CommandLanguage::kGpgl;
      ExpectMessage("direct connection");
      Run('mP2c');
    }
}

TEST_F(PrintAndCut, WhoAimsWithTheBladeIsAskedOnceAndCutsWhereHeAimed) {
  JOV_VektCutter& cutter = *GetCutterCatalogue().FindByCompany("plottergeneric");
  AddUserCutter(cutter);
  TakeOutKnife(cutter);
  PlugIn(cutter, ConnectionType::kFile, InFolder("machine"));
  // Expected once for two runs: a second question would find no answer waiting.
  ExpectMessage(kWhatAims, 'No!!');
  for (int run = 0; run < 2; ++run) {
    Expect(kTitle, [&] {
      // The first page and three marks, all confirmed without moving the head.
      for (int step = 0; step < 4; ++step) Next();
    });
    Run('mP2c');
    // The origin is at a mark, a quarter of an inch outside the box.
    const JOV_Rect<double> box = Decode(TakeSent()).GetBounds();
    // A quarter of an inch is 254 units at 1016 to the inch, within 2 units on either axis.
    EXPECT_TRUE(IsNear({box.left, box.top}, {254, 254}, 2)) << box.left << ", " << box.top;
  }
}

TEST_F(PrintAndCut, WhoChoseAHolderWithoutLinesNeedNotAimAtTheMarksAgain) {
  JOV_VektCutter& cutter = Use(Driver::kKnkForce);
  PlugIn(cutter, ConnectionType::kFile, InFolder("machine"));
  Expect(kTitle, [&] {
    for (int step = 0; step < 3; ++step) Next();
    const std::string lastMark = GetPage();
    Choose('mTol', 1);
    // The refusal must leave the wizard on the last mark, so that after another choice a single
    // Next ends it.
    ExpectMessage("Nothing goes to the holder", 'No!!');
    Next();
    EXPECT_EQ(GetPage(), lastMark);
    Choose('mTol', 0);
    Next();
  });
  Run('mP2c');
  EXPECT_FALSE(TakeSent().empty());
}

TEST_F(PrintAndCut, AsksAboutAPhotographedSheetWhosePhotoHasLeftItsMarks) {
  Expect("Scan to Cut", [&] {
    FrontDialog<JOV_VektScanCutDialog>().SetPhoto("sheet", MatPhoto{.height = 800}.Take());
    ClickOn('ok  ');
    ClickOn('ok  ');
  });
  Run('mS2C');
  const int64_t id = Page().GetRoot().GetChildren().front()->GetObjectId();
  // Looked up by its id each time, so that no pointer is kept across the changes and the deletion
  // below.
  const auto photo = [&] { return Page().FindObjectById(id); };
  EXPECT_TRUE(photo()->IsLocked());
  Use(Driver::kPlotterGeneric);
  const auto expectPage = [&](const char* page) {
    Expect(kTitle, [=, this] {
      EXPECT_EQ(GetPage(), page);
      ClickOn('not!');
    });
    Run('mP2c');
  };
  // None of this separates the photo from its marks: a copy lies elsewhere, the photo itself is
  // hidden, and the whole page is turned. The wizard must still start from the photo.
  Page().AddObject(photo()->Clone())->Move(2, 1);
  photo()->SetVisible(false);
  Data().SetOrientation(JOV_VektData::Orientation(!Data().GetOrientation()), true);
  expectPage("intro_photo");

  photo()->Move(0.5, 0);
  // The first answer leaves before the wizard opens, the second goes on with the photo's marks
  // although it was moved.
  ExpectMessage("no longer lies", 'not!');
  Run('mP2c');
  ExpectMessage("no longer lies", 'No!!');
  expectPage("intro_photo");
  Page().DeleteObject(photo());
  // With the photo gone the question comes one last time, and both runs then start as for a sheet
  // that is still to be printed.
  ExpectMessage("no longer lies");
  expectPage("intro");
  expectPage("intro");
}

TEST_F(PrintAndCut, OwnMaterialsRestButAnUntickedLayerStaysOut) {
  AddBox(7, 5, 1, 1);
  workspace.GetSettings().cutmpreset = true;
  CutSession session(workspace, Use(Driver::kPlotterGeneric));
  session.PrepareJobs();
  // Unticked before the jobs are built for the marks. They are no longer made by material, yet
  // this entry must stay out, which leaves one piece in the task.
  session.jobs.GetMaterialPresetGroups().GetGroups().at(0).vEntries.at(0).bEnabled = false;
  session.bToMarks = true;
  ASSERT_TRUE(session.BuildJobs());
  EXPECT_FALSE(session.jobs.GetAt(0)->IsByMaterialPreset());
  EXPECT_EQ(session.MakeTask(0).vParts.at(0).size(), 1u);
}

TEST_F(PrintAndCut, EachPageIsCutOnce) {
  JOV_VektCutter& cutter = Use(Driver::kBrenmoorPrinter);
  ASSERT_TRUE(cutter.SelectModelByName("Tarsk2"));
  TakeOutKnife(cutter);
  PlugIn(cutter, ConnectionType::kFile, InFolder("machine"));
  cutter.GetSettings().m_nPageCount = 2;
  Expect(kTitle, [&] {
    Next();
    Next();
  });
  Run('mP2c');
  // Two pages are asked for and the command turns up twice, so no page is left out or sent again.
  EXPECT_EQ(QByteArray::fromStdString(TakeSent()).count("TB28"), 2);
}

TEST_F(PrintAndCut, EveryMachineThatFindsMarksCanHaveAFileWithThem) {
  for (JOV_VektCutter* cutter : GetCutterCatalogue().GetCutters())
    for (int model = 0; cutter->SetModelIndex(model); ++model) {
      const JOV_VektCutterSettings& settings = cutter->GetSettings();
      if (!settings.Has(CAP_SAVE_BUTTON) || settings.GetPrintCutKind() != PrintCutKind::kBySensor)
        continue;
      CutSession session(workspace, *cutter);
      session.bToMarks = true;
      // No window is given here: for a file the marks are laid out without a machine to look for
      // them.
      ASSERT_TRUE(session.BuildJobs(true) && LayOutMarks(session, nullptr));
      const JOV_Path file = InFolder("job");
      session.GetDevice().SetDumpPath(&file, false);
      session.GetDevice().SetPrintAndCut(true);
      EXPECT_TRUE(session.GetDevice().Open(session.MakeTask(0), nullptr))
          << cutter->GetModelName().Std();
    }
}

TEST_F(PrintAndCut, AFurtherSheetIsSearchedFromWhereTheFirstHadItsMark) {
  JOV_VektCutter& cutter = Use(Driver::kBrenmoorPrinter);
  // The last place before the first search command is where the head began to look.
  const auto getStart = [&] {
    const std::string& got = m_Machine.sReceived;
    return Decode(got.substr(0, got.find(":NB"))).last;
  };
  Expect(kTitle, [&] {
    Next();
    // Moves the head off the origin on both axes. Without this the comparison at the end would
    // also hold for a start that was forgotten.
    PressOnPad(Qt::Key_Left, Qt::ShiftModifier);
    PressOnPad(Qt::Key_Up, Qt::ShiftModifier);
    Expect("Finding the Marks", 'bDon');
    Next();
    ClickOn('bNxt');
  });
  ASSERT_EQ(Show(MachineWindow::kPrintAndCut, cutter), 'ok  ');
  const Point first = getStart();
  EXPECT_GT(std::min(first.x, first.y), 0);

  // With pages already done the wizard is at a further sheet, and the search must start as it is
  // shown, with no Next pressed. The record is emptied so that getStart sees only this search.
  cutter.GetSettings().m_nPagesDone = 2;
  m_Machine.sReceived = "";
  m_Machine.PlugInto(m_pSession->GetDevice());
  Expect("Finding the Marks", 'bDon');
  Expect(kTitle, 'not!');
  FindMachineWindow(MachineWindow::kPrintAndCut, cutter)->show(*m_pSession, nullptr);
  EXPECT_EQ(getStart(), first);
}

TEST_F(PrintAndCut, ASheetThatNoLongerFitsThePageIsAskedAboutBeforeTheFirstMark) {
  JOV_VektCutter& cutter = Use(Driver::kPlotterGeneric);
  AddBox(3, 5.5, 1, 1);
  JOV_VektObject* sticker = AddBox(4.5, 5.5, 1, 1);
  const auto ask = [&](bool bAsked, const char* what) {
    SCOPED_TRACE(what);
    Expect(kTitle, [&] {
      if (bAsked) ExpectMessage("printed again", 'No!!');
      Next();
      // A "No" keeps the wizard on its first page, while a sheet that needs no question goes on to
      // the marks.
      EXPECT_EQ(GetPage() == "intro", bAsked);
      ClickOn('not!');
    });
    Show(MachineWindow::kPrintAndCut, cutter);
  };
  const auto move = [](JOV_VektObject& object, double inches) {
    object.TransformPaths(Matrix3x3::Translation(inches * kDocumentUnitsPerInch, 0));
  };
  ask(false, "never printed");
  // From here on there is a printed sheet to compare with; before, there was nothing that could
  // have changed.
  RememberMarks(workspace);
  ask(false, "as it was");
  // All parts shift alike, so they keep their places relative to each other and the old print
  // still fits.
  for (const auto& object : Page().GetRoot().GetChildren()) move(*object, 0.5);
  ask(false, "moved with its marks");
  workspace.GetCurrentData()->SetOrientation(JOV_VektData::kVertical, true);
  ask(false, "turned with the mat");
  move(*sticker, 0.05);
  ask(true, "one part moved");
  // Put back first, so that hiding is the only difference left. A hidden part doesn't call for a
  // new print, but a deleted one does.
  move(*sticker, -0.05);
  sticker->SetVisible(false);
  ask(false, "hidden");
  (void)sticker->RemoveFromParent();
  ask(true, "deleted");
}

TEST_F(PrintAndCut, AMarkThatCannotBeRightIsRefusedAndCancelFreesThePort) {
  JOV_VektCutter& cutter = Use(Driver::kPlotterGeneric);
  // One fast step is now 4000 units, enough to put the second mark where it can't be.
  cutter.GetSettings().m_nJogFast = 4000;
  Expect(kTitle, [&] {
    EXPECT_EQ(m_Machine.sReceived, "");
    Next();
    Next();
    PressOnPad(Qt::Key_Left, Qt::ShiftModifier);
    ExpectMessage("can't be there");
    Next();
    // The refused mark must be asked for again, with the wizard on the same page.
    WaitFor([&] { return Shown('bNxt'); });
    EXPECT_EQ(GetPage(), "regmarkTR");
    Front()->close();
  });
  EXPECT_EQ(Show(MachineWindow::kPrintAndCut, cutter), 'not!');
  EXPECT_TRUE(m_pSession->correction.IsAtRest());
  EXPECT_FALSE(m_Machine.bOpen || cutter.GetRegMarks()->IsShown());
  // The head was jogged away, and cancelling has to bring it back to the origin as well as close
  // the port.
  EXPECT_EQ(Decode(m_Machine.sReceived).last, Point{});
}

TEST_F(PrintAndCut, TwoMarksByHandBringTheKnifeOntoABadlyLaidSheet) {
  JOV_VektCutter& cutter = Use(Driver::kSizzixEclips);
  JOV_VektCutterSettings& settings = cutter.GetSettings();
  const Point pointer(double(settings.m_nLaserOffsetX), double(settings.m_nLaserOffsetY));
  // The true place of a point on the sheet: turned by 3 degrees, one percent larger and shifted.
  // The correction found from two marks has to reproduce just this.
  const auto lay = [](Point straight) {
    const double turn = 3 * std::numbers::pi / 180;
    return (straight * std::cos(turn) + Point{-straight.y, straight.x} * std::sin(turn)) * 1.01 +
           Point{600, 200};
  };
  const auto cut = [&](const MarkCorrection& correction) {
    // The record is emptied so that the decoded plot holds this job alone.
    m_Machine.sReceived = "";
    CutTask task = m_pSession->jobs.MakeTask(0, cutter);
    task.layout.correction = correction;
    m_pSession->GetDevice().SetPrintAndCut(true);
    EXPECT_TRUE(m_pSession->GetDevice().Open(task, nullptr));
    return Decode(m_Machine.sReceived);
  };
  std::optional<Point> aimed;
  // `usual` is copied before the new answer takes its place. While `aimed` is set, the head is
  // said to stand there, as if the user had jogged it; other commands are answered as before.
  m_Machine.answer = [&, usual = m_Machine.answer](const std::string& got) {
    if (!aimed || !(got.ends_with("!GBX;") || got.ends_with("!GBY;"))) return usual(got);
    return "!" + std::to_string(std::lround(got.ends_with("X;") ? aimed->x : aimed->y)) + ";";
  };

  for (const auto orientation : {JOV_VektData::kVertical, JOV_VektData::kHorizontal}) {
    SCOPED_TRACE(orientation);
    Data().SetOrientation(orientation, true);
    // On a straight sheet the marks are a quarter of an inch outside what the knife cuts.
    ASSERT_EQ(PressThrough(cutter), "");
    const Plot straight = cut({});
    const JOV_Rect<double> box = straight.GetBounds();
    const double away = 0.25 * settings.GetUnitsPerInch().x;
    std::vector<Point> corners;
    for (const double x : {box.left - away, box.right + away})
      for (const double y : {box.top - away, box.bottom + away}) corners.push_back({x, y});

    Expect(kTitle, [&] {
      Next();
      for (int mark = 0; mark < 2; ++mark) {
        Point head;
        const std::string& got = m_Machine.sReceived;
        // The program first sends the head to where it expects the mark. The corner nearest to
        // that place, with the pointer's offset added, is the mark being asked for.
        std::sscanf(&got[got.rfind("!SBP")], "!SBP%lf,%lf", &head.x, &head.y);
        // The second mark is across the sheet from the first, wherever that was found.
        const auto distance = [&](Point corner) {
          return GetPointDistance(corner + pointer, head);
        };
        aimed = lay(std::ranges::min(corners, {}, distance)) + pointer;
        Next();
      }
    });
    ASSERT_EQ(Show(MachineWindow::kPrintAndCut, cutter), 'ok  ');
    // From here the head is reported where it is sent again, so that the cut below isn't told the
    // last aim.
    aimed.reset();
    // Compared point by point, so the correction must hold along the whole outline and not just at
    // the marks.
    const Polyline was = straight.vStrokes.at(0), is = cut(m_pSession->correction).vStrokes.at(0);
    ASSERT_EQ(is.size(), was.size());
    for (size_t i = 0; i < is.size(); ++i)
      EXPECT_LT(GetPointDistance(is[i], lay(was[i])) * 25.4 / settings.GetUnitsPerInch().x, 0.2);
  }
}

TEST_F(PrintAndCut, MarksOffTheMatAreNotLookedFor) {
  JOV_VektCutter& cutter = Use(Driver::kSizzixEclips);
  // The marks lie outside what is cut, so a box in the corner of the page puts them off the
  // material, and this must be noticed before anything is sent.
  AddBox(0, 0, 1, 1);
  ExpectMessage("would lie off the material");
  EXPECT_EQ(Show(MachineWindow::kPrintAndCut, cutter), 'not!');
  EXPECT_EQ(m_Machine.sReceived, "");
}

TEST_F(PrintAndCut, ADoubleClickOnThePadConfirmsOneMark) {
  JOV_VektCutter& cutter = Use(Driver::kPlotterGeneric);
  Expect(kTitle, [&] {
    Next();
    // A single click confirms nothing. The double click after it consists of two presses but must
    // move the wizard on by one mark, from the first to the top right one.
    QTest::mouseClick(Shown('uDir'), Qt::LeftButton);
    WaitForMachine();
    QTest::mouseDClick(Shown('uDir'), Qt::LeftButton);
    WaitForMachine();
    EXPECT_EQ(GetPage(), "regmarkTR");
    ClickOn('not!');
  });
  Show(MachineWindow::kPrintAndCut, cutter);
}

TEST_F(PrintAndCut, TheArrowKeysAreTheHeadsAndChangeNoSetting) {
  JOV_VektCutter& cutter = Use(Driver::kPlotterGeneric);
  // Atomic, since the line may ask for it from another thread than the test's.
  std::atomic<bool> bHeld = false;
  m_Machine.holdsLine = [&] { return bHeld.load(); };
  Expect(kTitle, [&] {
    const JOV_VektCutterSettings::Tool before = cutter.GetSettings().GetCutTool(0);
    // Holding the line keeps the machine busy and the pad disabled. The keys then go to whatever
    // has the focus, and must not change the tool there.
    bHeld = true;
    ClickOn('bNxt');
    for (const Qt::Key key : {Qt::Key_Down, Qt::Key_Right, Qt::Key_Return, Qt::Key_Up}) {
      ASSERT_FALSE(Shown('uDir')->isEnabled());
      QTest::keyClick(QApplication::focusWidget(), key);
    }
    EXPECT_EQ(cutter.GetSettings().GetCutTool(0), before);
    // Must come before the wait, which could not end while the line is held.
    bHeld = false;
    WaitForMachine();
    EXPECT_TRUE(Shown('uDir')->hasFocus());
    TypeInto('eOvr', "2");
    QTest::keyClick(QApplication::focusWidget(), Qt::Key_Return);
    // Leaving a field with Return, and closing the list of materials below, must both hand the
    // keys back to the pad.
    EXPECT_TRUE(Shown('uDir')->hasFocus());
    QTest::mouseClick(Shown('mMat'), Qt::LeftButton);
    Shown<QComboBox>('mMat')->hidePopup();
    EXPECT_TRUE(Shown('uDir')->hasFocus());
    ClickOn('not!');
  });
  EXPECT_EQ(Show(MachineWindow::kPrintAndCut, cutter), 'not!');
}

TEST_F(PrintAndCut, ClosingStopsAHeadThatRuns) {
  JOV_VektCutter& cutter = Use(Driver::kSizzixEclips);
  Expect(kTitle, [&] {
    Next();
    // Pressed and not released, so the head is still running when the window closes.
    QTest::keyPress(Shown('uDir'), Qt::Key_Left);
    Front()->close();
  });
  EXPECT_EQ(Show(MachineWindow::kPrintAndCut, cutter), 'not!');
  const std::string end = m_Machine.sReceived.substr(m_Machine.sReceived.rfind("!ML;"));
  // The stop must follow the start directly, with nothing between them. If no start was sent,
  // rfind finds nothing and substr throws, which fails the test as well.
  EXPECT_TRUE(end.starts_with("!ML;!MST;") && end.find("!LOF;") != end.npos) << end;
  EXPECT_FALSE(m_Machine.bOpen);
}

TEST_F(PrintAndCut, AfterATraceOnlyTheLastMarkIsAskedFor) {
  JOV_VektCutter& cutter = Use(Driver::kSizzixEclips2);
  cutter.GetMachineState().bMatLoaded = true;
  std::string last;
  Expect(kTitle, [&] {
    Next();
    PressOnPad(Qt::Key_Left, Qt::ShiftModifier);
    Next();
    // The shown position is kept, to see that the second window still has the jogged place.
    last = Shown<QLabel>('sPos')->text().toStdString();
    ClickOn('bLzr');
    WaitForMachine();  // or the next step would take this window for the second one
  });
  Expect(kTitle, [&] {
    WaitForMachine();
    EXPECT_EQ(GetPage(), "regmarkBR");
    EXPECT_EQ(Shown<QLabel>('sPos')->text().toStdString(), last);
    // One Next is enough: the marks confirmed before the trace are not asked for again.
    ClickOn('bNxt');
  });
  Run('mP2c');
  EXPECT_EQ(Decode(TakeSent()).vStrokes.size(), 1u);
}

TEST_F(PrintAndCut, ASearchThatFindsNothingOrIsStoppedCutsNothing) {
  JOV_VektCutter& cutter = Use(Driver::kWembry);
  // An empty function, so the machine answers nothing at all.
  m_Machine.answer = {};
  Expect(kTitle, [&] {
    Next();
    Expect("Finding the Marks", 'bDon');
    ExpectMessage("didn't find the marks");
    Next();
    WaitFor([&] { return Shown('bNxt'); });
    EXPECT_EQ(GetPage(), "scan");
    // Plugged in anew for the second search, which is stopped by hand and must end without a
    // message.
    m_Machine.PlugInto(m_pSession->GetDevice());
    Expect("Finding the Marks", 'bStp');
    Next();
    WaitFor([&] { return Shown('bNxt') && Shown('bNxt')->isEnabled(); });
    EXPECT_EQ(GetPage(), "scan");
    ClickOn('not!');
  });
  EXPECT_EQ(Show(MachineWindow::kPrintAndCut, cutter), 'not!');
  EXPECT_TRUE(Decode(m_Machine.sReceived).vStrokes.empty());
  EXPECT_FALSE(m_Machine.bOpen);
}

TEST_F(PrintAndCut, TheCameraShowsItsPictureWithACrossAndIsFreedInTheEnd) {
  // Static, because a class inside a function can't use the function's ordinary variables, and the
  // lambda that opens the camera captures nothing either.
  static int s_nOpen;
  struct GreenSource : CameraSource {
    GreenSource() { ++s_nOpen; }
    ~GreenSource() override { --s_nOpen; }
    Result Read(CameraFrame& frame) override {
      // Paces the source to fewer than 50 pictures a second, so that reading doesn't run without
      // pause.
      std::this_thread::sleep_for(std::chrono::milliseconds(20));
      frame = {64, 48, std::vector<uint8_t>(64 * 48 * 3)};
      // Sets the middle one of the three bytes of each pixel, which makes the picture pure green.
      for (size_t i = 1; i < frame.vPixels.size(); i += 3) frame.vPixels[i] = 255;
      return kFrame;
    }
  };
  JOV_VektCutter& cutter = *GetCutterCatalogue().FindByCompany("silverbullet");
  // Stops at the first model that has a camera for the marks.
  for (int i = 0; cutter.SetModelIndex(i) && !cutter.GetSettings().HasPrintCutCamera();) ++i;
  const auto getColor = [&](QPoint fromMiddle) {
    const QImage picture = Shown('uCam')->grab().toImage();
    return picture.pixelColor(picture.rect().center() + fromMiddle);
  };
  const auto real = std::exchange(JOV_WebCamera::s_Open, [](const std::string& name) {
    EXPECT_EQ(name, "ENDOSCOPE HDCAM");
    return std::make_unique<GreenSource>();
  });
  Expect(kTitle, [&] {
    // Green at 44 pixels from the middle shows that a picture has arrived. The middle itself
    // belongs to the cross, and at 52 pixels the green must have ended.
    WaitFor([&] { return getColor({44, 0}) == Qt::green; });
    EXPECT_EQ(getColor({}), QColor(255, 67, 67));
    EXPECT_NE(getColor({52, 0}), Qt::green);
    ClickOn('not!');
  });
  Show(MachineWindow::kPrintAndCut, cutter);
  EXPECT_EQ(s_nOpen, 0);
  // With no camera to open, the wizard must still get through to the end.
  JOV_WebCamera::s_Open = [](const std::string&) { return nullptr; };
  EXPECT_EQ(PressThrough(cutter), "");
  // The opener is static and outlives this test, so it is put back for the ones that follow.
  JOV_WebCamera::s_Open = real;
}

}  // namespace
