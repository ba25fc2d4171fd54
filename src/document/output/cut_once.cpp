#include "document/output/cut_once.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <numeric>
#include <tuple>

#include "document/paths/path_polygons.h"
#include "foundation/limits.h"
#include "geometry/plane.h"
#include "geometry/units.h"

namespace {

using Point = JOV_Point<double>;
using Stretches = std::vector<CutStretch>;

constexpr double kMillimetre = kDocumentUnitsPerInch / 25.4;
/// Lines no farther apart than 0.06 mm are one, also where their chords are farther.
constexpr double kApart = 0.06 * kMillimetre + kFineTolerance;
/// So near to a turn a line runs beside itself. No line is opened for less.
constexpr double kTurn = 2 * kMillimetre;
/// Between what two edges have where a line bends. Nothing that short is cut.
constexpr double kJoint = 2 * kApart;
/// Between the ways of two edges beside each other, as a sine. A wavy line has short ones.
constexpr double kMostSlope = 0.4;

// Millions of these are taken, and coordinates are far from overflowing.
double GetLength(Point way) { return std::sqrt(Dot(way, way)); }

/// A stretch of a line, measured along it.
struct Range {
  double from, to;

  /// To where a value that changes evenly from 0 on stays between these two.
  void Narrow(double start, double change, double low, double high) {
    const auto [first, last] = std::minmax({(low - start) / change, (high - start) / change});
    from = std::max(from, first);
    to = std::min(to, last);
  }
};

/// A straight piece of a line, no longer than a cell of the grid. There may be millions.
struct Edge {
  JOV_Point<float> start, way;  // the way has the length 1
  float fLength, fPlace;        // of its start, on the line
  uint32_t nLine = 0;
  uint32_t nNext = 0;  // in the same cell, counted from 1

  Point GetWay() const { return {way.x, way.y}; }
  Point GetPoint(double along) const { return Point{start.x, start.y} + GetWay() * along; }
};

/// Finds edges by the square cell of the plane in which their middle is.
class EdgeGrid {
 public:
  EdgeGrid(double cell, size_t nEdges) : m_dCell(cell), m_vFirst(std::bit_ceil(nEdges + 1)) {
    // Room that isn't needed costs nothing, but to grow does.
    m_vEdges.reserve(2 * nEdges);
  }

  double GetCell() const { return m_dCell; }
  size_t GetCount() const { return m_vEdges.size(); }

  void Add(const Edge& edge) {
    const Point middle = edge.GetPoint(edge.fLength / 2);
    m_vEdges.push_back(edge);
    m_vEdges.back().nNext = std::exchange(GetFirst(GetColumn(middle.x), GetColumn(middle.y)),
                                          uint32_t(m_vEdges.size()));
  }

  /// Calls `visit` with each that may lie beside another, and with others.
  template <class Visit>
  void VisitNear(const Edge& edge, Visit&& visit) {
    const Point middle = edge.GetPoint(edge.fLength / 2);
    const double ahead = (edge.fLength + m_dCell) / 2, aside = kMostSlope * m_dCell / 2;
    const double x = std::abs(edge.way.x) * ahead + std::abs(edge.way.y) * aside + kApart,
                 y = std::abs(edge.way.y) * ahead + std::abs(edge.way.x) * aside + kApart;
    const int64_t right = GetColumn(middle.x + x), bottom = GetColumn(middle.y + y);
    for (int64_t column = GetColumn(middle.x - x); column <= right; ++column)
      for (int64_t row = GetColumn(middle.y - y); row <= bottom; ++row)
        for (uint32_t next = GetFirst(column, row); next > 0; next = m_vEdges[next - 1].nNext)
          visit(m_vEdges[next - 1]);
  }

 private:
  int64_t GetColumn(double coordinate) const {
    const double column = coordinate / m_dCell;
    return int64_t(column) - (column < 0);
  }
  /// Several cells may share one. Neighbours in a row lie side by side in the memory.
  uint32_t& GetFirst(int64_t column, int64_t row) {
    return m_vFirst[(uint64_t(column) + uint64_t(row) * 0x9E37'79B1) & (m_vFirst.size() - 1)];
  }

  double m_dCell;
  std::vector<uint32_t> m_vFirst;
  std::vector<Edge> m_vEdges;
};

/// A line as chords. Places on it are lengths from its start.
class Chords {
 public:
  /// With more than one lap, stretches of a closed line may go on over its start.
  void Set(const JOV_VektPath& path, int laps) {
    m_vPoints.clear();
    m_vSegments.clear();
    m_vSegments.reserve(path.GetNodeCount() * laps);
    for (; laps > 0; --laps)
      path.VisitSegments([this](const JOV_VektPath::Segment& segment) {
        if (m_vPoints.empty()) m_vPoints.push_back(segment.start->Position());
        m_vSegments.push_back({segment.start, m_vPoints.size() - 1});
        if (segment.IsCurve())
          AppendCurve(m_vPoints, segment.GetCurve(), kFineTolerance);
        else
          m_vPoints.push_back(segment.end->Position());
      });
    m_vPlaces.assign(std::max<size_t>(m_vPoints.size(), 1), 0);
    for (size_t i = 1; i < m_vPoints.size(); ++i)
      m_vPlaces[i] = m_vPlaces[i - 1] + ::GetLength(m_vPoints[i] - m_vPoints[i - 1]);
  }
  double GetLength() const { return m_vPlaces.back(); }
  Point GetPoint(double place) const {
    const size_t chord = Find(place);
    return Interpolate(m_vPoints[chord], m_vPoints[chord + 1], GetShare(chord, place));
  }

  /// Calls `visit` with straight edges along a stretch. Where points are dense, one stands for many
  /// chords.
  template <class Visit>
  void VisitEdges(Range stretch, double longest, Visit&& visit) const {
    size_t next = Find(stretch.from) + 1;
    Point start = GetPoint(stretch.from), end = start;
    for (double from = stretch.from, to = from; from < stretch.to; from = to, start = end) {
      const double most = std::min(stretch.to, from + longest);
      for (; next < m_vPlaces.size() && m_vPlaces[next] <= most; ++next) {
        // What is hardly longer than the way between its ends strays no farther from that than
        // this.
        constexpr double kAside = 0.02;
        const double length = m_vPlaces[next] - from;
        const Point way = m_vPoints[next] - start;
        if (length * length - Dot(way, way) > 4 * kAside * kAside) break;
        to = m_vPlaces[next];
        end = m_vPoints[next];
      }
      if (to == from) end = GetPoint(to = most);
      if (const double length = ::GetLength(end - start); length > 0)
        visit(Edge{{float(start.x), float(start.y)},
                   {float((end.x - start.x) / length), float((end.y - start.y) / length)},
                   float(length),
                   float(from)});
    }
  }

  /// Adds a stretch to a path, with its own curves.
  void AppendTo(JOV_VektPath& path, Range stretch) const {
    auto next = std::ranges::upper_bound(m_vSegments, Find(stretch.from), {}, &Segment::nFirst) - 1;
    while (next != m_vSegments.end() && m_vPlaces[next->nFirst] < stretch.to) {
      const auto [node, first] = *next++;
      const size_t end = next != m_vSegments.end() ? next->nFirst : m_vPlaces.size() - 1;
      const auto getT = [&](double place) {
        const size_t chord = std::clamp(Find(place), first, end - 1);
        return (double(chord - first) + GetShare(chord, place)) / double(end - first);
      };
      const double from = getT(stretch.from), to = getT(stretch.to);
      const Point a = node[0].Position(), b = node[1].Position();
      if (node[1].IsControlPoint())
        AppendSegment(path,
                      {JOV_BezierCurve{a, b, node[2].Position(), node[3].Position()}.GetSegment(
                          from, to)[1]});
      else
        AppendSegment(path, {{Interpolate(a, b, from), {}, {}, Interpolate(a, b, to)}, true});
    }
  }

 private:
  struct Segment {
    const JOV_VektPoint* pStart;
    size_t nFirst;  // of its chords
  };

  size_t Find(double place) const {
    return std::upper_bound(m_vPlaces.begin() + 1, m_vPlaces.end() - 1, place) - m_vPlaces.begin() -
           1;
  }
  double GetShare(size_t chord, double place) const {
    const double from = m_vPlaces[chord], to = m_vPlaces[chord + 1];
    return to > from ? std::clamp((place - from) / (to - from), 0., 1.) : 0;
  }

  Polygon m_vPoints;
  std::vector<double> m_vPlaces;  // of the points
  std::vector<Segment> m_vSegments;
};

/// Takes one line after the other, and notes what is cut of each.
class Pass {
 public:
  Pass(std::span<const CutLine> lines, double cell, size_t nEdges)
      : m_vLines(lines), m_Grid(cell, nEdges) {}

  std::optional<Stretches> Take(uint32_t number) {
    const CutLine& line = m_vLines[m_nLine = number];
    if (IsTangled() || line.pPath->IsPierce()) return std::nullopt;
    m_Line.Set(*line.pPath, 1);
    const double length = m_dLength = m_Line.GetLength();
    if (!(length > 0)) return std::nullopt;
    const uint64_t nLooks = m_nLooks;
    std::vector<Range> lost = FindLost();
    if (lost.empty()) return std::nullopt;
    const bool bClosed = line.pPath->IsClosed();
    // A crumb that only meets another at its end links what lies before it with that.
    const double joint = bClosed ? kJoint : std::min(kJoint, length / 2);
    if (lost.front().from < joint && lost.back().to > length - joint) {
      if (lost.size() == 1) {
        m_nLooks = nLooks;  // no tangle
        return Stretches{};
      }
      if (bClosed) {
        lost.back().to = length + lost.front().to;
        lost.erase(lost.begin());
      }
    }
    if (bClosed) m_Line.Set(*line.pPath, 3);
    // No line is opened where another only touches it, nor for less than its ends run on.
    std::erase_if(lost, [&](Range range) {
      if (range.to - range.from >= std::max(kTurn, 2 * line.dRunOn)) return false;
      Keep(range);
      return true;
    });
    if (lost.empty()) return std::nullopt;

    // What is left lies between them.
    if (!bClosed) lost.insert(lost.begin(), {0, 0});
    lost.push_back({bClosed ? lost.front().from + length : length, 0});
    const double runOn = std::max(line.dRunOn, kJoint);
    Stretches rest;
    for (size_t i = 1; i < lost.size(); ++i) {
      const double from = lost[i - 1].to, to = lost[i].from;
      if (to - from < kApart) continue;
      const bool bStartJoined = bClosed || i > 1, bEndJoined = bClosed || i + 1 < lost.size();
      const double start = from - bStartJoined * runOn, end = to + bEndJoined * runOn;
      JOV_VektPath path;
      for (const Range part : {Range{start, from}, {from, to}, {to, end}})
        if (part.from < part.to) m_Line.AppendTo(path, part);
      // Over to the line that has the rest. The line's own ends stay where they are.
      if (const auto beside = bStartJoined ? FindBeside(start) : std::nullopt)
        path.EditNodes().front().SetPosition(*beside);
      if (const auto beside = bEndJoined ? FindBeside(end) : std::nullopt)
        path.EditNodes().back().SetPosition(*beside);
      rest.push_back({std::move(path), bStartJoined, bEndJoined});
    }
    return rest;
  }

  /// From now on, nothing else is cut in the gap after a dash.
  void TakeGap(uint32_t number) {
    const JOV_VektPath* gap = m_vLines[m_nLine = number].pGap;
    if (!gap || gap->IsEmpty() || IsTangled()) return;
    m_Line.Set(*gap, 1);
    Keep({0, m_Line.GetLength()});
  }

 private:
  /// Nobody waits for what a tangle has in common: its lines stay as they are.
  bool IsTangled() const { return m_nLooks > 8'000'000 + 15 * m_Grid.GetCount(); }

  /// What others have of the line; the rest is kept.
  std::vector<Range> FindLost() {
    std::vector<Range> lost, covered;
    double left = m_dLength;
    const auto keepFrom = [&](double place) {
      // Crumbs between what others have would only grow in number.
      if (place >= left || (lost.empty() ? m_dLength : lost.back().from) - place < kApart) return;
      Keep({place, left});
      left = place;
    };
    // From its end on, so that one which comes by twice is cut the last time. Most lines share
    // nothing, which single places show.
    bool bBeside = FindBeside(left).has_value();
    for (Range stretch{0, left}; stretch.to > 0; stretch.to = stretch.from) {
      limits::Check(0);
      if (IsTangled()) return {};
      stretch.from = std::max(stretch.to - kTurn, 0.);
      covered.clear();
      if (bBeside || FindBeside(stretch.from))
        VisitBeside(stretch, [&](Range range, const Edge&) { covered.push_back(range); });
      std::ranges::sort(covered, std::greater(), &Range::to);
      for (const Range& range : covered) {
        keepFrom(range.to);
        left = std::min(left, range.from);
        if (lost.empty() || range.to < lost.back().from - kApart)
          lost.push_back(range);
        else
          lost.back().from = std::min(lost.back().from, range.from);
      }
      keepFrom(stretch.from);
      bBeside = !lost.empty() && lost.back().from < stretch.from + kJoint;
    }
    std::ranges::reverse(lost);
    return lost;
  }

  void Keep(Range stretch) {
    m_Line.VisitEdges(stretch, m_Grid.GetCell(), [this](Edge edge) {
      edge.nLine = m_nLine;
      m_Grid.Add(edge);
    });
  }

  /// The nearest point to one of the line on what is cut beside it.
  std::optional<Point> FindBeside(double place) {
    std::optional<Point> nearest;
    double least = HUGE_VAL;
    while (place > m_dLength) place -= m_dLength;
    const Range around{std::max(place - kApart, 0.), std::min(place + kApart, m_dLength)};
    VisitBeside(around, [&](Range, const Edge& edge) {
      Point beside;
      const double distance = GetPointSegmentDistance(m_Line.GetPoint(place), edge.GetPoint(0),
                                                      edge.GetPoint(edge.fLength), &beside);
      if (distance < least) nearest = beside;
      least = std::min(least, distance);
    });
    return nearest;
  }

  /// Calls `visit` with each edge beside a stretch, and with what it has of that.
  template <class Visit>
  void VisitBeside(Range stretch, Visit&& visit) {
    const CutLine& line = m_vLines[m_nLine];
    const double farthest = line.pPath->IsClosed() ? m_dLength - kTurn : HUGE_VAL;
    m_Line.VisitEdges(stretch, m_Grid.GetCell(), [&](const Edge& own) {
      m_Grid.VisitNear(own, [&](const Edge& edge) {
        ++m_nLooks;
        const Point way = edge.GetWay(), there = own.GetPoint(0) - edge.GetPoint(0);
        const double slope = Cross(way, own.GetWay());
        if (std::abs(slope) > kMostSlope) return;
        const double ahead = Dot(way, there), change = Dot(way, own.GetWay());
        Range range{0, own.fLength};
        range.Narrow(Cross(way, there), slope, -kApart, kApart);
        range.Narrow(ahead, change, 0, edge.fLength);
        if (edge.nLine == m_nLine)
          range.Narrow(edge.fPlace + ahead - own.fPlace, change - 1, kTurn, farthest);
        const CutLine& other = m_vLines[edge.nLine];
        if (range.from < range.to && other.nWork == line.nWork &&
            (other.dDensity == 1 || other.nPen == line.nPen))
          visit({own.fPlace + range.from, own.fPlace + range.to}, edge);
      });
    });
  }

  std::span<const CutLine> m_vLines;
  EdgeGrid m_Grid;
  uint64_t m_nLooks = 0;
  Chords m_Line;
  double m_dLength = 0;
  uint32_t m_nLine = 0;
};

}  // namespace

std::vector<std::optional<Stretches>> CutOnce(std::span<const CutLine> lines) {
  size_t nNodes = 0;
  double length = 0;
  const auto measure = [&](const JOV_VektPath& path) {
    const std::vector<JOV_VektPoint>& nodes = path.GetNodes();
    nNodes += nodes.size();
    for (size_t i = 1; i < nodes.size(); ++i)
      length += GetLength(nodes[i].Position() - nodes[i - 1].Position());
  };
  for (const CutLine& line : lines) {
    measure(*line.pPath);
    if (line.pGap) measure(*line.pGap);
  }
  std::vector<size_t> order(lines.size());
  std::iota(order.begin(), order.end(), 0);
  std::ranges::sort(order, std::greater(), [&](size_t i) {
    const double density = lines[i].dDensity;
    return std::tuple(density, density < 1 ? lines[i].nPlace : i, i);
  });
  std::vector<std::optional<Stretches>> rests(lines.size());
  // A stray point far away makes a line of any length.
  const double cell = std::max(4., length / 1e6);
  Pass pass(lines, cell, nNodes + size_t(length / cell));
  for (const size_t i : order) {
    rests[i] = pass.Take(uint32_t(i));
    pass.TakeGap(uint32_t(i));
  }
  return rests;
}
