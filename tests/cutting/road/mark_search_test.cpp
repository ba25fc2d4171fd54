/*
 * Runs print-and-cut jobs against a scripted machine and checks that the cut follows marks printed
 * slightly askew. Print builds the task, the mark frame and a device plugged into the machine; a
 * test then sets machine.answer, which looks at the bytes received so far and makes up the reply.
 * Print has to come first, because it replaces the machine together with its answer. Lay models
 * the askew sheet for both the replies and the expected cut, so the two agree if the device has
 * worked out the same shift and turn. Machines that align themselves are checked by the bytes they
 * are sent.
 */
#include <algorithm>
#include <cstdio>

#include <gtest/gtest.h>

#include "cutting/plotter/mark_protocols.h"
#include "cutting/road/stand_ins.h"
#include "geometry/plane.h"

namespace {

using enum Driver;

/// A sheet with an F between its marks, laid into the machine askew.
class MarkSearch : public testing::Test {
 protected:
  // Settings have to be in place before the task, frame and device are made from the cutter. A
  // test that needs something different for the run changes task->cutter or task->layout
  // afterwards, since Open and GetBytes are handed the task.
  void Print(JOV_VektCutter cutter, bool bVertical, std::optional<MarkLayout> layout = {}) {
    TakeOutKnife(cutter);
    JOV_VektCutterSettings& settings = cutter.GetSettings();
    settings.m_nOriginOffsetX = settings.m_nOriginOffsetY = 0;
    // A camera stays as the factory has set it.
    if (cutter.GetProfile().driver != kKnkForce)
      settings.m_nLaserOffsetX = settings.m_nLaserOffsetY = 0;
    // Without a layout, value_or compares the offer's layout with itself, so each sensor offer
    // matches and the last one stays set. With a layout, just the offers of that layout count.
    for (const MarkOffer& offer : cutter.GetProfile().marks)
      if (offer.kind == PrintCutKind::kBySensor && offer.layout == layout.value_or(offer.layout))
        settings.SetPrintCutRegMarks(offer.layout);
    EXPECT_EQ(settings.GetPrintCutKind(), PrintCutKind::kBySensor);
    const Point mat = bVertical ? Point{10, 12} : Point{12, 10};
    settings.GetRegMarks()->SetOffsetType(MarkPlacement::kAroundDesign);
    EXPECT_TRUE(settings.GetRegMarks()->CreateMarks({.design = JOV_Rect<double>(2, 3, 7, 6),
                                                     .landscape = bVertical,
                                                     .mat = mat,
                                                     .material = mat}));
    task = MakeTask(cutter, {MakeF()}, bVertical);
    frame.emplace(cutter, task->layout, *settings.GetRegMarks());
    // A whole new machine drops the bytes and the answer of the previous round, so a loop over
    // orientations cannot match against old traffic.
    machine = {.nMostPerRead = 3};
    device = CreateDevice(cutter);
    device->SetPrintAndCut(true);
    machine.PlugInto(*device);
  }

  /// Where a point, counted from the first mark as it was printed, lies in the machine.
  Point Lay(Point point) const {
    // The turn is in radians, a little under one degree. With the default shift, the point 1000, 0
    // ends up at about 1059.9, -25.0: the turn lifts it by 15 and the shift then adds 60 and -40.
    const double turn = 0.015;
    return shift + Point{point.x * std::cos(turn) - point.y * std::sin(turn),
                         point.x * std::sin(turn) + point.y * std::cos(turn)};
  }

  // Corners are fractions of the frame, so {1, 0} is one frame width along x from the first mark,
  // whatever the machine's units are. Lay is applied before rounding, and !OK; closes the list.
  std::string TellMarks(std::initializer_list<Point> corners) const {
    std::string reply;
    for (const Point corner : corners) {
      const auto at = RoundPosition(Lay({corner.x * frame->size.x, corner.y * frame->size.y}));
      reply += "!1:" + std::to_string(at.x) + " ," + std::to_string(at.y) + ";";
    }
    return reply + "!OK;";
  }

  // Decoding starts at the last occurrence of start, which keeps the traffic of the mark search
  // out of the plot. If start was never sent, rfind gives npos and substr throws.
  void ExpectCutOnThePrint(std::string_view start) {
    ASSERT_TRUE(device->Open(*task, nullptr)) << int(device->GetLastError());
    const Plot plot = Decode(machine.sReceived.substr(machine.sReceived.rfind(start)));
    ASSERT_EQ(plot.vStrokes.size(), 1u);
    // Each node of the design needs a cut point within the tolerance of 6. The origin is
    // subtracted because Lay counts from the first mark. Extra cut points would not fail this
    // check.
    for (const JOV_VektPoint& node : task->vParts[0][0].path.GetNodes()) {
      const Point printed = Lay(frame->placement.ToMachine(node.Position()) - frame->origin);
      ASSERT_TRUE(
          std::ranges::any_of(plot.vStrokes[0], [&](Point cut) { return IsNear(cut, printed, 6); }))
          << task->cutter.GetModelName().Std() << task->layout.bVertical << ": " << printed.x
          << ", " << printed.y << " in "
          << machine.sReceived.substr(machine.sReceived.rfind(start));
    }
  }

  // Members are destroyed in reverse order, so the device goes before the machine it is plugged
  // into.
  SkippingClock clock;
  ScriptedMachine machine;
  std::optional<CutTask> task;
  std::optional<MarkFrame> frame;
  std::unique_ptr<JOV_VektDevice> device;
  Point shift{60, -40};
};

TEST_F(MarkSearch, MarksThatTheMachineReportsPutTheCutOnThePrint) {
  for (const bool bVertical : {false, true}) {
    Print(MakeCutter(kWembry), bVertical);
    machine.answer = [&](auto& got) {
      return got.ends_with(":OZ;") ? TellMarks({{0, 0}, {1, 0}, {1, 1}, {0, 1}}) : "";
    };
    ExpectCutOnThePrint(";:H");

    Print(MakeCutter(kSizzixEclips2Zagg), bVertical);
    // This goes into the task's cutter after Print, because the task is what Open gets.
    task->cutter.GetMachineState() = {.bMatLoaded = true, .matSize = {12288, 10240}};
    machine.answer = [&](auto& got) {
      return got.ends_with(":OZ;") ? TellMarks({{0, 0}, {1, 0}, {1, 1}, {0, 1}}) : "";
    };
    ExpectCutOnThePrint(";:H");

    // Two marks are enough here: the corners {0, 0} and {0, 1} give one side of the frame, which
    // settles both the shift and the turn.
    Print(MakeCutter(kBrenmoorPrinter), bVertical, MarkLayout::kTwoAutomatic);
    machine.answer = [&](auto& got) {
      return got.ends_with("!2:0,")  ? TellMarks({{0, 0}, {0, 1}})
             : got.ends_with("!PG;") ? "SD"
                                     : "";
    };
    ExpectCutOnThePrint(";:H");
  }
}

TEST_F(MarkSearch, ACameraFindsThemOneByOne) {
  // The count runs on over all marks and both orientations. Two polls out of three get status 2
  // and the third gets 4, so any three polls in a row contain one 4 and the device has to keep
  // asking until then.
  int asked = 0;
  const auto camera = [&](const std::string& got) -> std::string {
    Point near;
    if (got.ends_with("mark_status;")) return ++asked % 3 ? "mark_status=2;" : "mark_status=4;";
    if (!got.ends_with("mark_x;") && !got.ends_with("mark_y;")) return "";
    // The last DETECT tells where the device expects the mark. That place, counted from the first
    // mark and passed through Lay, is where the camera sees it.
    std::sscanf(&got[got.rfind("DETECT")], "DETECT %lf,%lf", &near.x, &near.y);
    const Point at = Lay(near - frame->origin);
    return got.ends_with("x;") ? "mark_x=" + std::to_string(at.x) + ";"
                               : "mark_y=" + std::to_string(at.y) + ";";
  };
  for (const bool bVertical : {false, true}) {
    Print(MakeCutter(kKnkForce), bVertical, MarkLayout::kThreeAutomatic);
    // This camera reports positions that include the frame's origin, so the shift includes it too:
    // asked about the first mark, it answers origin + (60, -40). The origin is known after Print,
    // and assigning afresh keeps the rounds from adding up.
    shift = Point{60, -40} + frame->origin;
    machine.answer = camera;
    // The frame was made while this offset was 0, so a cut moved by it would miss the expected
    // points by far more than 6.
    task->cutter.GetSettings().m_nOriginOffsetX = 1000;  // left by Set Origin
    ExpectCutOnThePrint("LED");
  }
}

TEST_F(MarkSearch, EdgesAreEnoughToFindThem) {
  for (const bool bVertical : {false, true}) {
    Print(MakeCutter(kSaga, "Saga ARMS"), bVertical);
    task->cutter.GetSettings().m_nConnectionType = ConnectionType::kUsb;
    const Point size = ToPoint(frame->size);
    // The outline is closed by repeating the first corner, so the loop over neighbouring pairs
    // covers all four edges.
    const Polyline corners{Lay({0, 0}), Lay({size.x, 0}), Lay(size), Lay({0, size.y}), Lay({0, 0})};
    machine.answer = [&](const std::string& got) -> std::string {
      Point from, to;
      if (!got.ends_with(";MS;")) return "";
      std::sscanf(&got[got.rfind("MK")], "MK%lf,%lf,%lf,%lf", &from.x, &from.y, &to.x, &to.y);
      // Walks the requested line in steps of one unit and reports the first point within 5 of an
      // edge, rounded to whole units. A line that meets no edge, or has no length, gets MRNG.
      for (int step = 0; step < GetPointDistance(from, to); ++step) {
        const Point at = from + Unit(to - from) * step;
        for (size_t i = 1; i < corners.size(); ++i)
          if (GetPointSegmentDistance(at, corners[i - 1], corners[i]) <= 5)
            return "MROK " + std::to_string(std::lround(at.x)) + " , " +
                   std::to_string(std::lround(at.y)) + ";";
      }
      return "MRNG;";
    };
    ExpectCutOnThePrint("IN;");
  }
}

TEST_F(MarkSearch, TheVueIsToldWhereTheArmsOfItsOneMarkMeet) {
  using enum MarkLayout;
  // Half an inch long, and half an inch from the design; x is counted from the mat's right edge.
  for (const auto& [layout, inches] : {std::pair(kOneTopLeft, Point{10.5, 3}),
                                       {kOneTopRight, {5, 3}},
                                       {kOneBottomLeft, {10.5, 6.5}},
                                       {kOneBottomRight, {5, 6.5}}}) {
    Print(MakeCutter(kPazzlesVue), false, layout);
    // Print gave the layout a mat of 12 by 10; this has to be replaced before GetBytes runs.
    task->layout.matSize = {12, 12};
    const std::string bytes = GetBytes(*task, true);
    const size_t packet = bytes.find("\x03\x88");
    ASSERT_NE(packet, bytes.npos);
    // Words are low byte first and counted from the packet's two leading bytes. The casts keep
    // bytes above 127 from turning negative. For kOneTopLeft, word 2 is 10.5 * 1596 = 16758, sent
    // as 118 and 65, because 118 + 256 * 65 = 16758.
    const auto word = [&](size_t i) {
      return uint8_t(bytes.at(packet + 2 * i)) + 256 * uint8_t(bytes.at(packet + 2 * i + 1));
    };
    EXPECT_NEAR(word(2), inches.x * 1596, 1) << int(layout);
    EXPECT_NEAR(word(3), inches.y * 1613, 1) << int(layout);
  }
}

TEST_F(MarkSearch, TheThirdCameoIsToldTheMarksOnceAndInOrder) {
  // The expected sizes follow from the design: 3 in plus twice 0.25 in plus twice 20 mm is 128.9
  // mm, and 5 in likewise gives 179.7 mm. At 20 units to the mm these are 2578 and 3594, the short
  // side first.
  Print(MakeCutter(kSilhouetteCameo3), true);
  std::string bytes = GetBytes(*task, true);
  // Turns the \x03 that ends a command into a space, so the expected bytes can be written as
  // readable text.
  std::ranges::replace(bytes, '\x03', ' ');
  // The marks stand 0.25 in and their own 20 mm around a design of 5 by 3 in.
  EXPECT_TRUE(
      bytes.starts_with("TG1 FN0 TB50,0 TB99 TB52,2 TB51,400 TB53,10 TB55,1 "
                        "TB123,2578,3594,897,389  FC18 TB50,0 \\0,0 Z2578,3594 FX"))
      << bytes.substr(0, 160);
}

TEST_F(MarkSearch, MachinesThatCorrectByThemselvesAreToldTheDistancesAndCutFromTheFirstMark) {
  for (const auto& [driver, pattern] : {std::pair(kSkyCut, "IN;TB25,%d,%d;CT1;"),
                                        {kSumma, "SET MARKER_X_DIS=%d.SET MARKER_Y_DIS=%d."},
                                        {kKnkOrbit, "MARKC%d,%d;"}}) {
    Print(MakeCutter(driver), true);
    JOV_String expected;
    expected.Format(pattern, int(frame->pageSize.y), int(frame->pageSize.x));
    const std::string bytes = GetBytes(*task, true);
    EXPECT_NE(bytes.find(expected.Std()), bytes.npos) << bytes;
    // The first and the last occurrence being the same proves that the distances are sent once.
    EXPECT_EQ(bytes.find(expected.Std()), bytes.rfind(expected.Std()));
    const JOV_Rect<double> cut = Decode(bytes).GetBounds();
    // Lay is left out on purpose: the machine corrects for the askew sheet itself, so the bytes
    // hold untilted positions counted from the first mark.
    const Point corner = frame->placement.ToMachine(Point{3 * 96, 5 * 96}) - frame->origin;
    EXPECT_TRUE(IsNear({cut.left, cut.top}, corner, 1.01)) << bytes;
  }
}

TEST_F(MarkSearch, WithoutThemNothingIsCut) {
  // The inner lambda copies command and reply, as it is called long after this function has
  // returned.
  const auto after = [](std::string command, std::string reply) {
    return [=](const std::string& got) { return got.ends_with(command) ? reply : ""; };
  };
  // A complete answer is not enough: the second row names four marks and ends in !OK;, but they
  // span just 5 units. The third row never replies with anything. For kSilhouetteCameo a lone 1
  // fails, while a reply that also holds a 0 lets the cut go ahead, even when the 1 came first.
  for (const auto& [driver, model, answer, error] :
       {std::tuple(kWembry, "", after(":OZ;", "!1:0,0;@"), CutError::kMarksNotFound),
        {kWembry, "", after(":OZ;", "!1:0,0;!2:5,0;!3:5,5;!4:0,5;!OK;"), CutError::kMarksNotFound},
        {kWembry, "", after("-", ""), CutError::kMarksNotFound},
        {kSaga, "Saga ARMS", after("MS;", "MRNG;"), CutError::kMarksNotFound},
        {kKnkForce, "", after("mark_status;", "mark_status=5;"), CutError::kMarksNotFound},
        {kSilhouetteCameo, "", after("\x1b\x05", "    1\x03"), CutError::kMarksNotFound},
        {kSilhouetteCameo, "", after("\x1b\x05", "1\x03"), CutError::kMarksNotFound},
        {kSilhouetteCameo, "", after("\x1b\x05", "1\x03    0\x03"), CutError::kNone},
        {kSilhouetteCameo, "", after("\x1b\x05", "    0    1\x03"), CutError::kNone}}) {
    Print(MakeCutter(driver, model), true);
    task->cutter.GetSettings().m_nConnectionType = ConnectionType::kUsb;
    machine.answer = answer;
    device->Open(*task, nullptr);
    EXPECT_EQ(device->GetLastError(), error) << int(driver);
    // Nothing may be cut after a failure, and the connection has to be closed whichever way the
    // job ended.
    EXPECT_EQ(Decode(machine.sReceived).vStrokes.empty(), error != CutError::kNone);
    EXPECT_FALSE(machine.bOpen);
  }
}

}  // namespace
