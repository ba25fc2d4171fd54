#include "cutting/machines/service_commands.h"

#include <cmath>

#include "cutting/driver/machine_clock.h"
#include "cutting/driver/wire.h"
#include "cutting/settings/cutter_settings.h"
#include "geometry/units.h"

namespace {

using Position = JOV_Point<int64_t>;

constexpr int kBladeRadius = 28;

Position OnCircle(Position centre, double radius, double degrees) {
  return centre + Position{std::llround(radius * std::cos(degrees * kDegree)),
                           std::llround(radius * std::sin(degrees * kDegree))};
}

/// A rectangle with round corners around the box of their centres.
void CutRounded(Wire& wire, const JOV_Rect<int64_t>& centres, int radius) {
  const Position corners[] = {{centres.left, centres.top},
                              {centres.right, centres.top},
                              {centres.right, centres.bottom},
                              {centres.left, centres.bottom}};
  const Position start = OnCircle(corners[0], radius, 180);
  wire.Put("PU%d,%d;", {start.x, start.y});
  for (int corner = 0; corner < 4; ++corner)
    for (int degrees = 0; degrees <= 90; degrees += 10) {
      const Position to = OnCircle(corners[corner], radius, 180 + 90 * corner + degrees);
      wire.Put("PD%d,%d;", {to.x, to.y});
    }
  wire.Put("PD%d,%d;", {start.x, start.y});
}

bool EndBlockAndWait(Wire& wire) {
  return (wire << "PG;").Flush() && (!wire.CanRead() || wire.ReadUntil(';', Wire::kSearchMs));
}

bool CutTestLines(Wire& wire) {
  wire << "!ASP100,55;!POF;!ASP200,55;IN;SP1;PU1000,1000;PU1500,1000;PU1000,1000;PD2000,1000;"
          "ASP10,55;PD2000,2000;ASP200,55;";
  return EndBlockAndWait(wire) && EndBlockAndWait(wire << "!ASP100,55;IN;SP1;PU0,0;");
}

bool CutTestCircle(Wire& wire) {
  wire << "!GBX;!GBY;!ASP12,55;!POF;";
  for (int pass = 0; pass < 2; ++pass) {
    CutRounded(wire << "IN;SP1;", {1256, 2042, 1256, 2042}, 121);
    wire << "PU1140,2125;PU1140,2716;PG;";
  }
  return wire.Flush();
}

bool CutTestFrame(Wire& wire) {
  constexpr char kStart[] = "!GBX;!GBY;!ASP68,55;!POF;";
  wire << kStart;
  for (const char* block :
       {"PU2385,1239;", "PU3000,3000;PD250,3000;", "PU985,39;", "PU905,100;", "PU985,100;"})
    wire << "IN;SP1;" << block << "PG;";
  CutRounded(wire << kStart << "IN;SP1;ASP68,55;", {40, 39, 904, 1054}, kBladeRadius);
  CutRounded(wire, {258, 291, 686, 802}, kBladeRadius);
  return (wire << "PG;IN;SP1;PU985,39;PG;").Flush();
}

bool CutTestStrokes(Wire& wire) {
  for (int x = 1000; x <= 9000; x += 2000) {
    wire.Put("IN;SP1;PU%d,1500;PU%d,1500;!ASP12,45;PD%d,1500;PD%d,1500;PG;",
             {x, x + 28, x + 29, x + 1029});
    wire.Put("IN;SP1;PU%d,2500;PD%d,2510;PD%d,2520;PD%d,2528;PD%d,2528;PG;",
             {x, x + 10, x + 20, x + 28, x + 1028});
  }
  return wire.Flush();
}

}  // namespace

bool eclips::CutTestFigure(Wire& wire, TestFigure figure) {
  constexpr bool (*kFigures[])(Wire&) = {CutTestLines, CutTestCircle, CutTestFrame, CutTestStrokes};
  return kFigures[int(figure)](wire);
}

bool eclips::SendArc(Wire& wire, Position centre, Position start, Position end) {
  const auto getDegrees = [&](Position to) {
    return std::atan2(to.y - centre.y, to.x - centre.x) / kDegree;
  };
  const double from = getDegrees(start), to = getDegrees(end), step = from < to ? 30 : -30;
  for (double degrees = from + step; (to - degrees) * step > 1e-6; degrees += step) {
    const Position point = OnCircle(centre, kBladeRadius, degrees);
    wire.Put("PD:%d,%d;", {point.x, point.y});
  }
  return wire.Flush();
}

bool eclips::QueryCut(Wire& wire) {
  wire.DiscardReplies();
  return (wire << "!CUT;").ReadUntil(';', Wire::kQueryMs) == "!1";
}

bool skycut::SelectPen(Wire& wire, int number) { return wire.Put("P%d;", {number}).Flush(); }

bool skycut::WriteToolSpeedAndForce(Wire& wire, const JOV_VektCutterSettings& settings) {
  const auto& tool = settings.GetToolData(0);
  return wire.Put("US%d;VS%d;!FS%d;", {tool.m_nMoveSpeed, tool.m_nSpeed, tool.m_nPressure}).Flush();
}

bool skycut::WriteMachineModes(Wire& wire, const JOV_VektCutterSettings& settings) {
  return wire.Put("MODE%d;MEN%d;", {settings.m_bCylinderMode ? 2 : 1, settings.m_bEnableMotor})
      .Flush();
}

bool skycut::Adjust(Wire& wire, Position by) {
  return wire.Put("MADJ%d,%d;", {by.x, by.y}).Flush();
}

bool graphtec::SendSpeedAndForce(Wire& wire, const JOV_VektCutterSettings& settings) {
  const auto& tool = settings.GetToolData(0);
  return wire.Put("!%d,0\003FX%d,0\003FH\003", {tool.m_nSpeed, tool.m_nPressure}).Flush();
}

bool graphtec::WaitUntilReady(Wire& wire) {
  if (!wire.CanRead()) return true;
  wire.DiscardReplies();
  for (const Deadline deadline(Wire::kSearchMs); !deadline.IsOver(); wire.Linger(200)) {
    const std::optional<std::string> status =
        (wire << "\x1b\x05").ReadUntil('\x03', Wire::kQueryMs);
    if (!status) break;
    if (status->find('0') != status->npos) return true;
  }
  return false;
}
