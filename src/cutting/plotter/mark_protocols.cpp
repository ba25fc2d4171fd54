/*
 * Writes the commands that make a machine look for registration marks, and reads back where it
 * found them. MarkFrame first turns the expected marks into machine units and sorts them by
 * corner. StartMarkSearch then sends their distances in the form of the protocol, and for
 * protocols that answer, ReadFoundMarks stores the replies as measured marks. It has to follow
 * StartMarkSearch, which throws away older replies.
 */
#include "cutting/plotter/mark_protocols.h"

#include <cmath>

namespace {

using Point = JOV_Point<double>;

// The small addition saves a unit from rounding errors: 2999.9999999 still gives 3000.
int64_t Truncate(double length) { return int64_t(length + 1e-6); }

/// The replies are "!1:x,y;" and so on, and then "!OK;". An "@" or an "FA" says that it gave up.
bool ReadPositions(Wire& wire, size_t count, std::vector<Point>& positions) {
  // The function sees what has come in so far and returns true to end the wait. Complete replies
  // are erased, and a partial one stays until its ";" arrives.
  return wire.Receive(Wire::kSearchMs, [&](std::string& received) {
    if (received.find('@') != received.npos || received.find("FA") != received.npos) {
      positions.clear();
      received.clear();
      return true;
    }
    for (size_t end; (end = received.find(';')) != received.npos;) {
      // Starts at the last "!" before the end, so stray characters ahead of a reply are dropped.
      const size_t start = received.rfind('!', end);
      const std::string reply = start == received.npos ? "" : received.substr(start, end - start);
      received.erase(0, end + 1);
      int64_t x = 0, y = 0;
      // Positions count in the order of arrival; the digit is not looked at. For one mark,
      // "!1:100,200;!OK;" stores (100, 200) and then ends the wait.
      if (positions.size() < count && reply.size() > 3 && reply[2] == ':' &&
          ReadReplyNumbers(reply.substr(3), {&x, &y})) {
        positions.emplace_back(double(x), double(y));
        continue;
      }
      // Any other reply, also a position too many, voids the result. An "!OK" that comes too early
      // leaves too few, which fails the count below.
      if (!reply.starts_with("!OK")) positions.clear();
      return true;
    }
    return false;
  }) && positions.size() == count;
}

bool HasTwoMarks(const JOV_VektRegMarks& marks) {
  return marks.GetKind() == MarkLayout::kTwoAutomatic;
}

}  // namespace

MarkFrame::MarkFrame(const JOV_VektCutter& cutter, const CutLayout& layout,
                     const JOV_VektRegMarks& marks)
    : placement(cutter, layout),
      dUnitsPerMm(cutter.GetSettings().m_nUnitsPerInch / 25.4),
      bVertical(layout.bVertical) {
  const Point scale = cutter.GetSettings().GetUnitsPerInch();
  MarkPoints page = marks.GetExpectedPositions(), machine;
  for (size_t i = 0; i < page.size(); ++i)
    machine[i] = placement.Orient(page[i] = {page[i].x * scale.x, page[i].y * scale.y});
  // Each mark is sorted by its side of the middle, which works however the page is turned. With
  // marks from (100, 100) to (900, 700) the middle is (500, 400), and (900, 100) becomes
  // corners[1][0].
  const Point middle = (machine[kTopLeftMark] + machine[kBottomRightMark]) * 0.5;
  for (size_t i = 0; i < page.size(); ++i)
    corners[machine[i].x > middle.x][machine[i].y > middle.y] = MarkCorner(i);
  // The corner with the smallest x and y, so the distances from it are positive.
  origin = machine[corners[0][0]];
  const Point across = machine[corners[1][1]] - origin;
  const Point diagonal = page[kBottomRightMark] - page[kTopLeftMark];
  size = {Truncate(across.x), Truncate(across.y)};
  // Unless vertical, each side gets the scale of the other axis: with 1000 units per inch in x and
  // 1010 in y, a width of 10 inches is 10000 times 1.01, or 10100.
  const double ratio = bVertical ? 1 : scale.y / scale.x;  // the axes change places
  pageSize = {Truncate(diagonal.x * ratio), Truncate(diagonal.y / ratio)};
}

void WriteTbSearch(Wire& wire, const MarkFrame& frame, const JOV_VektRegMarks& marks,
                   const char* search, const char* terminator) {
  const RegMarkSettings& settings = marks.GetSettings();
  const auto [width, height] = frame.pageSize;
  for (const char* command : {"TB99", "TB57,1,1", "TB59,0,0", "TB50,0"})
    wire << command << terminator;
  wire.Put("TB51,%d", {Truncate(settings.size * frame.dUnitsPerMm)}) << terminator;
  wire << "TB52,2" << terminator;
  wire.Put("TB53,%d", {Truncate(settings.thickness * frame.dUnitsPerMm)}) << terminator;
  wire << "TB54,0,0" << terminator << "TB55,1" << terminator << search;
  // A vertical layout has the height first.
  wire.Put(",%d,%d", {frame.bVertical ? height : width, frame.bVertical ? width : height});
  wire << terminator << "TB99" << terminator;
}

bool StartMarkSearch(MarkProtocol protocol, Wire& wire, const MarkFrame& frame,
                     const JOV_VektRegMarks& marks) {
  const auto [width, height] = frame.size;
  wire.DiscardReplies();
  switch (protocol) {
    case MarkProtocol::kNone:
      return false;
    case MarkProtocol::kNb:
      // Two marks lie on one side, so only the height is sent. Any other layout goes on to the
      // four marks below.
      if (HasTwoMarks(marks)) return wire.Put(":NB2;SN1,1;!1:0,0;!2:0,%d;", {height}).Flush();
      [[fallthrough]];
    case MarkProtocol::kTbOz:
      wire << (protocol == MarkProtocol::kNb ? ":NB4;" : ":TB;");
      // For 3000 by 2000 the fourth mark is at 3000,2000. This numbering is not the order in which
      // ReadFoundMarks expects the replies.
      wire.Put("SN1,1;!1:0,0;!2:%d,0;!3:0,%d;!4:%d,%d;", {width, height, width, height});
      break;
    case MarkProtocol::kTb24:
      WriteTbSearch(wire, frame, marks, "TB24", ";");
      break;
    case MarkProtocol::kTb25:
      wire.Put("TB25,%d,%d;CT1;", {width, height});
      break;
    case MarkProtocol::kTb26:
      // Sent before the pause, so that the machine has the command while the program waits.
      wire.Put("TB26,0,%d,%d;CT1;", {width, height}).Flush();
      wire.Linger(2500);
      break;
    case MarkProtocol::kTb28:
      wire.Put("TB28;%d,%d;", {width, height});
      break;
    case MarkProtocol::kMarkA:
      wire.Put("MARKA0,0;MARKB%d,0;MARKC%d,%d;MARKD0,%d;CT1;", {width, width, height, height});
      break;
    case MarkProtocol::kOpos: {
      // A fixed 40 steps per millimetre, whatever the machine's resolution: a mark of 3 mm gives
      // 120.
      const int64_t size = std::llround(marks.GetSettings().size * 40);
      wire << "\x1b;@:SET SPECIAL_LOAD=OPOS"
           << (marks.GetKind() == MarkLayout::kOposXY ? "_XY." : ".");
      wire.Put("SET MARKER_X_DIS=%d.SET MARKER_Y_DIS=%d.", {width, height});
      wire.Put("SET MARKER_X_SIZE=%d.SET MARKER_Y_SIZE=%d.", {size, size});
      wire << "SET MARKER_X_N=2.LOAD_MARKERS.END.";
    }
  }
  return wire.Flush();
}

bool ReadFoundMarks(MarkProtocol protocol, Wire& wire, const MarkFrame& frame,
                    JOV_VektRegMarks& marks) {
  // Nothing comes back from these protocols, so there is nothing that could fail.
  if (!IsAnswered(protocol)) return true;
  // This protocol has to be asked for its result.
  if (protocol == MarkProtocol::kTbOz) wire << ":OZ;";
  // The machine goes round the rectangle.
  std::vector<MarkCorner> order = {frame.GetCorner(false, false), frame.GetCorner(true, false),
                                   frame.GetCorner(true, true), frame.GetCorner(false, true)};
  const bool bTwo = protocol == MarkProtocol::kNb && HasTwoMarks(marks);
  // Leaves the two corners with the smaller x, the ones that the search for two marks named.
  if (bTwo) order.erase(order.begin() + 1, order.end() - 1);
  std::vector<Point> found;
  // No measured mark is touched until all replies are in.
  if (!ReadPositions(wire, order.size(), found)) return false;
  for (size_t i = 0; i < order.size(); ++i)
    marks.SetMeasuredMark(order[i], frame.ToMeasured(found[i]));
  // A height of 0 would make the division below fail.
  if (!bTwo || frame.size.y == 0) return true;

  // The other two complete a rectangle of the same shape.
  const Point side = found[1] - found[0];
  // The side turned by a quarter and scaled to the width: for 3000 by 2000, a side of (0, 2000)
  // gives (3000, 0), and a skewed one of (20, 2000) gives (3000, -30).
  const Point across = Point{side.y, -side.x} * (double(frame.size.x) / frame.size.y);
  marks.SetMeasuredMark(frame.GetCorner(true, false), frame.ToMeasured(found[0] + across));
  marks.SetMeasuredMark(frame.GetCorner(true, true), frame.ToMeasured(found[1] + across));
  return true;
}
