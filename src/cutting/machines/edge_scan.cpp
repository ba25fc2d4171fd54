// A machine whose sensor only tells where it crosses an edge. Each arm of each mark is crossed from
// both sides in three places; lines through the middles meet in the corners.

#include <algorithm>
#include <array>

#include "cutting/plotter/driver_table.h"
#include "cutting/plotter/mark_protocols.h"
#include "geometry/lines.h"
#include "geometry/plane.h"

namespace {

using Point = JOV_Point<double>;

/// An arm of a mark in the machine, counted from the first mark. Its points are written with x
/// along the arm and y across it.
struct Arm {
  bool bAlongX;
  double dStart, dEnd, dAcross;

  Point Turn(Point point) const { return bAlongX ? point : Point{point.y, point.x}; }
};

Dialect Saga(const JOV_VektCutter& cutter) {
  const JOV_VektCutterSettings& settings = cutter.GetSettings();
  const bool bArms = cutter.GetDriverModel() == 1;
  const std::string header = bArms ? "IN;" : ";:H A L0 ECN;";
  const JOV_Point<int64_t> pointer{settings.m_nLaserOffsetX, settings.m_nLaserOffsetY};
  return {.header = header,
          .manualHeader = header + "P1;US" + GetManualSpeed(cutter) + ";",
          .manualHome = "U0,0;",
          .manualEnd = "!PG; ",
          .keptEnd = "!PG;",
          .manualEndMs = 1000,
          .test = header + "PU0,500;PU0,0; !PG;",
          .afterCross = "U0,0;!PG;",
          .crossWaitMs = 2000,
          .afterCrossWait = header,
          .shortestCut = 1,
          .marks = MarkProtocol::kTb24,
          .originAtMark = bArms,
          .markShift = (bArms ? JOV_Point<int64_t>{pointer.y, pointer.x} : pointer) * -1};
}

class JOV_VektDeviceSaga : public JOV_VektDeviceHpgl {
 public:
  using JOV_VektDeviceHpgl::JOV_VektDeviceHpgl;

  bool TellsMarks() const override { return true; }

 private:
  Placing GetPlacing() const override {
    Placing placing = JOV_VektDeviceHpgl::GetPlacing();
    placing.bMarksMeasuredFromOrigin = true;
    return placing;
  }

  std::optional<Point> ScanEdge(const Arm& arm, double along, double from, double to) {
    const Position start = RoundPosition(arm.Turn({along, from}));
    const Position end = RoundPosition(arm.Turn({along, to}));
    if (m_bSilent) return {};
    m_Wire.Pause(20);
    m_Wire.DiscardReplies();
    m_Wire.Put("MK%d,%d,%d,%d,%d;MS;", {start.x, start.y, end.x, end.y, m_nSensitivity}).Flush();
    m_Wire.Pause(20);
    const std::optional<std::string> reply = m_Wire.ReadUntil(';', 4 * Wire::kQueryMs);
    m_bSilent = !reply;
    const size_t found = reply.value_or("").find("MROK");
    Position edge;
    if (found == std::string::npos ||
        !ReadReplyNumbers(reply->substr(found + 4), {&edge.x, &edge.y}))
      return {};
    return arm.Turn(ToPoint(edge));
  }

  /// The middle between the arm's two edges.
  std::optional<Point> CrossArm(const Arm& arm, double along, double across, double reach) {
    const auto one = ScanEdge(arm, along, across + reach, across - reach);
    const auto other = one ? ScanEdge(arm, along, across - 300, across + 200) : std::nullopt;
    if (!other || std::abs(one->x - other->x) > 99 || std::abs(one->y - other->y) > 199 ||
        GetPointDistance(*one, *other) >= m_dWidest)
      return {};
    return (*one + *other) * 0.5;
  }

  /// Adds to the points of a side, and answers how many; 0 when the arm wasn't found.
  size_t ScanArm(const Arm& arm, Polyline& side) {
    const double length = arm.dEnd - arm.dStart;
    std::optional<Point> first;
    for (int i = 1; i <= 4 && !first; ++i)
      first = CrossArm(arm, arm.dStart + 0.2 * i * length, arm.dAcross, 400);
    if (!first) return 0;
    Polyline points{*first};
    double along = first->x;
    for (int i = 0; i < 2; ++i) {
      std::optional<Point> next = CrossArm(arm, along += 0.3 * length, first->y, 300);
      if (!next) next = CrossArm(arm, along -= 0.15 * length, first->y, 300);
      if (next) points.push_back(*next);
    }
    side.insert(side.end(), points.begin(), points.end());
    return points.size() > 1 ? points.size() : 0;
  }

  size_t ScanMark(bool bFarX, bool bFarY, Point size, double arm) {
    const Point corner{bFarX * size.x, bFarY * size.y};
    const size_t alongY = ScanArm({false, corner.y, corner.y + (bFarY ? -arm : arm), corner.x},
                                  m_aSidesAlongY[bFarX]);
    const size_t alongX = alongY == 0
                              ? 0
                              : ScanArm({true, corner.x, corner.x + (bFarX ? -arm : arm), corner.y},
                                        m_aSidesAlongX[bFarY]);
    return alongX == 0 ? 0 : alongX + alongY;
  }

  /// A piece of the line through a side that reaches well beyond its marks.
  static std::array<Point, 2> FitSide(const Polyline& side, bool bAlongX) {
    std::vector<double> xs, ys;
    for (const Point point : side) {
      xs.push_back(point.x);
      ys.push_back(point.y);
    }
    ys = FitLeastSquaresLine(xs, ys);
    const auto [low, high] = std::ranges::minmax_element(xs);
    const Point a{*low, ys[low - xs.begin()]}, b{*high, ys[high - xs.begin()]};
    const Arm turn{bAlongX};
    return {turn.Turn(a + Unit(a - b) * 5000), turn.Turn(b + Unit(b - a) * 5000)};
  }

  bool SearchMarks(JOV_VektRegMarks& marks, unsigned flags) override {
    const ConnectionType type = Settings().m_nConnectionType;
    if (type == ConnectionType::kTcp || type == ConnectionType::kArmsServer) {
      m_Wire.SetPacing({1024, m_Dialect.pacing.nPauseMs});
      return JOV_VektDeviceHpgl::SearchMarks(marks, flags);
    }
    if (flags & kSearchFromHead && m_Head != Position{}) {
      // The edges are looked for from the origin.
      SendJobTrailer(kSetOrigin);
      SendJobHeader();
    }
    const MarkFrame frame(m_Cutter, m_Layout, marks);
    const Point size = ToPoint(frame.size);
    const double arm = marks.GetSettings().size * frame.dUnitsPerMm;
    marks.ClearMeasuredMarks();
    m_aSidesAlongX = m_aSidesAlongY = {};
    m_nSensitivity = marks.GetSettings().sensitivity;
    m_dWidest = 1.5 * 40 * marks.GetSettings().thickness;
    m_bSilent = false;
    const size_t ofFirst = ScanMark(false, false, size, arm);
    if (!ofFirst || !ScanMark(true, false, size, arm) || !ScanMark(true, true, size, arm) ||
        !ScanMark(false, true, size, arm) || (ofFirst < 6 && !ScanMark(false, false, size, arm)))
      return m_bSilent && Fail(CutError::kNoReply);

    for (const bool bFarX : {false, true})
      for (const bool bFarY : {false, true}) {
        const auto [a, b] = FitSide(m_aSidesAlongX[bFarY], true);
        const auto [c, d] = FitSide(m_aSidesAlongY[bFarX], false);
        Point corner;
        if (IntersectSegments(corner, a, b, c, d) != SegmentMeeting::kCrossing) return false;
        marks.SetMeasuredMark(frame.GetCorner(bFarX, bFarY),
                              frame.ToMeasured(frame.origin + corner));
      }
    return true;
  }

  std::array<Polyline, 2> m_aSidesAlongX, m_aSidesAlongY;  // the near one and the far one
  int64_t m_nSensitivity = 0;
  double m_dWidest = 0;  // a line that is wider is no mark
  bool m_bSilent = false;
};

const DriverRow kRow({Driver::kSaga, Make<JOV_VektDeviceSaga>, Saga});

}  // namespace
