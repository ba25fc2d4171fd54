#include "document/output/cut_once.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <numeric>
#include <ranges>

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
/// So near to a turn a line runs beside itself.
constexpr double kTurn = 2 * kMillimetre;
/// Between what two edges have where a line bends. Nothing that short is cut.
constexpr double kJoint = 2 * kApart;

/// A straight piece of what is cut, no longer than a cell of the grid. There may be millions.
struct Edge {
  JOV_Point<float> start, way;  // the way has the length 1
  float fLength, fAlong;        // from its start; of that, on its line
  uint32_t nLine;
  uint32_t nNext = 0;  // in the same cell, counted from 1

  Point GetPoint(double along) const {
    return Point{start.x, start.y} + Point{way.x, way.y} * along;
  }
};

/// A stretch of a line, measured along it.
struct Range {
  double from, to;

  double GetLength() const { return to - from; }
  /// To where a value that changes evenly from 0 on stays between these two.
  void Narrow(double start, double change, double low, double high) {
    const auto [least, most] = std::minmax({start + change * from, start + change * to});
    if (least >= low && most <= high) return;
    if (most < low || least > high) {
      to = from;
      return;
    }
    const auto [first, last] = std::minmax({(low - start) / change, (high - start) / change});
    from = std::max(from, first);
    to = std::min(to, last);
  }
};

/// Finds edges by the square cell of the plane in which their middle is.
class EdgeGrid {
 public:
  EdgeGrid(double cell, size_t nEdges) : m_dCell(cell), m_vFirst(std::bit_ceil(nEdges + 1)) {
    // Room that isn't needed costs nothing, but to grow does.
    m_vEdges.reserve(3 * nEdges);
  }

  double GetCell() const { return m_dCell; }
  size_t GetCount() const { return m_vEdges.size(); }

  void Add(const Edge& edge) {
    m_vEdges.push_back(edge);
    m_vEdges.back().nNext = std::exchange(GetFirst(edge), uint32_t(m_vEdges.size()));
  }
  /// Forgets those that came last.
  void Truncate(size_t count) {
    for (; m_vEdges.size() > count; m_vEdges.pop_back())
      GetFirst(m_vEdges.back()) = m_vEdges.back().nNext;
  }

  /// Calls `visit` with each whose middle is so near in x and in y, and with others.
  template <class Visit>
  void VisitNear(Point place, Point reach, Visit&& visit) {
    const int64_t right = GetColumn(place.x + reach.x), bottom = GetColumn(place.y + reach.y);
    for (int64_t column = GetColumn(place.x - reach.x); column <= right; ++column)
      for (int64_t row = GetColumn(place.y - reach.y); row <= bottom; ++row)
        for (uint32_t next = m_vFirst[Find(column, row)]; next > 0; ++m_nLooks) {
          const Edge& edge = m_vEdges[next - 1];
          next = edge.nNext;
          visit(edge);
        }
  }
  /// Nobody waits for what a tangle has in common: its lines stay as they are.
  bool IsTangled() const { return m_nLooks > 30'000'000; }

 private:
  int64_t GetColumn(double coordinate) const {
    const double column = coordinate / m_dCell;
    return int64_t(column) - (column < 0);
  }
  /// Neighbours in a row lie side by side in the memory.
  size_t Find(int64_t column, int64_t row) const {
    return (uint64_t(column) + uint64_t(row) * 0x9E37'79B1) & (m_vFirst.size() - 1);
  }

  uint32_t& GetFirst(const Edge& edge) {
    const Point middle = edge.GetPoint(edge.fLength / 2);
    return m_vFirst[Find(GetColumn(middle.x), GetColumn(middle.y))];
  }

  double m_dCell;
  std::vector<uint32_t> m_vFirst;  // several cells may share one
  std::vector<Edge> m_vEdges;
  uint64_t m_nLooks = 0;
};

/// A line as chords. Places on it are lengths from its start.
class Chords {
 public:
  void Set(const JOV_VektPath& path) {
    m_vPoints.clear();
    m_vSegments.clear();
    path.VisitSegments([this](const JOV_VektPath::Segment& segment) {
      if (m_vPoints.empty()) m_vPoints.push_back(segment.start->Position());
      m_vSegments.push_back({segment, m_vPoints.size() - 1});
      if (segment.IsCurve())
        AppendCurve(m_vPoints, segment.GetCurve(), kFineTolerance);
      else
        m_vPoints.push_back(segment.end->Position());
    });
    m_vPlaces.assign(std::max<size_t>(m_vPoints.size(), 1), 0);
    for (size_t i = 1; i < m_vPoints.size(); ++i) {
      // Millions of these are taken, and coordinates are far from overflowing.
      const Point way = m_vPoints[i] - m_vPoints[i - 1];
      m_vPlaces[i] = m_vPlaces[i - 1] + std::sqrt(Dot(way, way));
    }
  }

  size_t Count() const { return m_vPlaces.size() - 1; }
  double GetLength() const { return m_vPlaces.back(); }
  Range GetRange(size_t chord) const { return {m_vPlaces[chord], m_vPlaces[chord + 1]}; }
  Point GetStart(size_t chord) const { return m_vPoints[chord]; }

  size_t Find(double place) const {
    return std::upper_bound(m_vPlaces.begin() + 1, m_vPlaces.end() - 1, place) - m_vPlaces.begin() -
           1;
  }
  Point GetPoint(double place) const {
    const size_t chord = Find(place);
    return Interpolate(m_vPoints[chord], m_vPoints[chord + 1], GetShare(chord, place));
  }

  /// Adds a stretch to a path, with its own curves.
  void AppendTo(JOV_VektPath& path, Range stretch) const {
    const Point start = GetPoint(stretch.from);
    if (path.IsEmpty() || !IsNear(path.GetNodes().back().Position(), start, kSamePoint))
      path.LineTo(start.x, start.y);
    auto next = std::ranges::upper_bound(m_vSegments, Find(stretch.from), {}, &Segment::nFirst) - 1;
    while (next != m_vSegments.end() && m_vPlaces[next->nFirst] < stretch.to) {
      const auto& [segment, first] = *next++;
      const size_t end = next != m_vSegments.end() ? next->nFirst : Count();
      const auto getT = [&](double place) {
        const size_t chord = std::clamp(Find(place), first, end - 1);
        return (double(chord - first) + GetShare(chord, place)) / double(end - first);
      };
      const double from = getT(stretch.from), to = getT(stretch.to);
      if (segment.IsCurve())
        AppendSegment(path, {segment.GetCurve().GetSegment(from, to)[1]});
      else
        AppendSegment(path, {{.end = Interpolate(m_vPoints[first], m_vPoints[end], to)}, true});
    }
  }

 private:
  struct Segment {
    JOV_VektPath::Segment segment;
    size_t nFirst;  // of its chords
  };

  double GetShare(size_t chord, double place) const {
    const auto [from, to] = GetRange(chord);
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
    const CutLine& line = m_vLines[number];
    m_Line.Set(*line.pPath);
    m_nLine = number;
    const double length = m_Line.GetLength();
    const bool bClosed = line.pPath->IsClosed();
    if (!(length > 0)) return std::nullopt;
    // No line is opened where another only touches it, nor for less than its ends run on.
    const double least = std::max(2 * kMillimetre, 2 * line.dRunOn);
    const size_t nEdges = m_Grid.GetCount();
    for (size_t chord = 0; chord < m_Line.Count(); ++chord) Keep(chord, m_Line.GetRange(chord));
    if (!MayShare(least)) return std::nullopt;
    m_Grid.Truncate(nEdges);
    std::vector<Range> lost = FindLost();
    if (lost.empty()) return std::nullopt;
    if (lost.front().from < kJoint && lost.back().to > length - kJoint) {
      if (lost.size() == 1) return Stretches{};
      if (bClosed) {
        lost.back().to = length + lost.front().to;
        lost.erase(lost.begin());
      }
    }
    std::erase_if(lost, [&](const Range& range) {
      if (range.GetLength() >= least) return false;
      for (size_t chord = m_Line.Find(range.from);
           chord < m_Line.Count() && m_Line.GetRange(chord).from < range.to; ++chord)
        Keep(chord, range);
      return true;
    });
    if (lost.empty()) return std::nullopt;

    Stretches rest;
    double from = bClosed ? lost.back().to - length : 0;
    for (size_t i = 0; i < lost.size() + !bClosed; ++i) {
      const bool bStartJoined = bClosed || i > 0, bEndJoined = i < lost.size();
      const double to = bEndJoined ? lost[i].from : length;
      if (to - from > kJoint) {
        JOV_VektPath path;
        if (bStartJoined)
          for (const Point point : std::views::reverse(GetRunOn(from, -1, line.dRunOn)))
            path.LineTo(point.x, point.y);
        if (from < 0) m_Line.AppendTo(path, {from + length, length});
        m_Line.AppendTo(path, {std::max(from, 0.), to});
        if (bEndJoined)
          for (const Point point : GetRunOn(to, 1, line.dRunOn)) path.LineTo(point.x, point.y);
        rest.push_back({std::move(path), bStartJoined, bEndJoined});
      }
      if (bEndJoined) from = lost[i].to;
    }
    return rest;
  }

 private:
  /// Most lines share nothing, which single places show: there is one on each stretch that is long
  /// enough.
  bool MayShare(double least) {
    const double step = std::max(least, m_Grid.GetCell());
    for (double place = 0; place < m_Line.GetLength() && !m_Grid.IsTangled(); place += step) {
      limits::Check(0);
      if (FindBeside(place)) return true;
    }
    return false;
  }

  /// What others have of the line. From its end on, so that one which comes by twice is cut the
  /// last time.
  std::vector<Range> FindLost() {
    std::vector<Range> lost, covered;
    for (size_t chord = m_Line.Count(); chord-- > 0;) {
      limits::Check(0);
      covered.clear();
      if (m_Grid.IsTangled()) return {};
      VisitBeside(chord, m_Line.GetRange(chord),
                  [&](Range range, const Edge&) { covered.push_back(range); });
      std::ranges::sort(covered, std::greater(), &Range::to);
      const Range whole = m_Line.GetRange(chord);
      double left = whole.to;
      for (const Range& range : covered) {
        Keep(chord, {range.to, left});
        left = std::min(left, range.from);
        if (lost.empty() || range.to < lost.back().from - kJoint)
          lost.push_back(range);
        else
          lost.back().from = std::min(lost.back().from, range.from);
      }
      Keep(chord, {whole.from, left});
    }
    std::ranges::reverse(lost);
    return lost;
  }

  /// Calls `visit` with each edge beside a piece of a chord, and with what the edge has of the
  /// chord.
  template <class Visit>
  void VisitBeside(size_t chord, Range piece, Visit&& visit) {
    const Range whole = m_Line.GetRange(chord);
    if (!(whole.GetLength() > 0)) return;
    const Point a = m_Line.GetStart(chord);
    const Point way = (m_Line.GetStart(chord + 1) - a) * (1 / whole.GetLength());
    const CutLine& line = m_vLines[m_nLine];
    const double farthest = line.pPath->IsClosed() ? m_Line.GetLength() - kTurn : HUGE_VAL;
    constexpr double kMostSlope = 0.4;
    const double cell = m_Grid.GetCell(), step = std::min(piece.GetLength(), cell);
    const auto getReach = [&](double ahead, double aside) {
      return std::abs(ahead) * (step + cell) / 2 + std::abs(aside) * kMostSlope * cell / 2 + kApart;
    };
    const Point reach{getReach(way.x, way.y), getReach(way.y, way.x)};
    for (; piece.from < piece.to; piece.from += step)
      m_Grid.VisitNear(
          a + way * (piece.from + step / 2 - whole.from), reach, [&](const Edge& edge) {
            const Point along{edge.way.x, edge.way.y}, there = a - edge.GetPoint(0);
            const double slope = Cross(along, way);
            if (std::abs(slope) > kMostSlope || m_vLines[edge.nLine].nWork != line.nWork) return;
            Range range{0, whole.GetLength()};
            const double ahead = Dot(along, there), change = Dot(along, way);
            range.Narrow(Cross(along, there), slope, -kApart, kApart);
            range.Narrow(ahead, change, 0, edge.fLength);
            if (edge.nLine == m_nLine)
              range.Narrow(edge.fAlong + ahead - whole.from, change - 1, kTurn, farthest);
            if (range.from < range.to)
              visit({whole.from + range.from, whole.from + range.to}, edge);
          });
  }

  /// Notes that a stretch is cut, as far as it lies on a chord.
  void Keep(size_t chord, Range stretch) {
    const Range whole = m_Line.GetRange(chord);
    Range piece{std::max(stretch.from, whole.from), std::min(stretch.to, whole.to)};
    // Crumbs of an edge would only grow in number.
    if (piece.GetLength() < std::min(kJoint, whole.GetLength()) || piece.from >= piece.to) return;
    const Point start = m_Line.GetStart(chord);
    const Point way = (m_Line.GetStart(chord + 1) - start) * (1 / whole.GetLength());
    for (; piece.from < piece.to; piece.from += m_Grid.GetCell()) {
      const Point at = start + way * (piece.from - whole.from);
      m_Grid.Add({{float(at.x), float(at.y)},
                  {float(way.x), float(way.y)},
                  float(std::min(piece.GetLength(), m_Grid.GetCell())),
                  float(piece.from),
                  m_nLine});
    }
  }

  /// From where a stretch ends over to the line that has the rest, and on along it.
  Polygon GetRunOn(double end, double way, double length) {
    Polygon run;
    for (double done = std::min(kApart, length);;) {
      double place = std::fmod(end + way * done, m_Line.GetLength());
      if (place < 0) place += m_Line.GetLength();
      if (const std::optional<Point> beside = FindBeside(place)) run.push_back(*beside);
      if (done >= length) return run;
      // By way of the line's corners.
      const Range chord = m_Line.GetRange(m_Line.Find(place + way * kJoint / 2));
      const double corner = way > 0 ? chord.to - place : place - chord.from;
      done = std::min(length, done + std::max(corner, kJoint / 2));
    }
  }

  std::optional<Point> FindBeside(double place) {
    const Point point = m_Line.GetPoint(place);
    const size_t chord = m_Line.Find(place);
    std::optional<Point> nearest;
    VisitBeside(chord, {place, place + kJoint}, [&](Range range, const Edge& edge) {
      if (place < range.from - kJoint || place > range.to + kJoint) return;
      Point beside;
      GetPointSegmentDistance(point, edge.GetPoint(0), edge.GetPoint(edge.fLength), &beside);
      if (!nearest || GetPointDistance(point, beside) < GetPointDistance(point, *nearest))
        nearest = beside;
    });
    return nearest;
  }

  std::span<const CutLine> m_vLines;
  EdgeGrid m_Grid;
  Chords m_Line;
  uint32_t m_nLine = 0;
};

}  // namespace

std::vector<std::optional<Stretches>> CutOnce(std::span<const CutLine> lines) {
  size_t nNodes = 0;
  double length = 0;
  for (const CutLine& line : lines) {
    const std::vector<JOV_VektPoint>& nodes = line.pPath->GetNodes();
    nNodes += nodes.size();
    for (size_t i = 1; i < nodes.size(); ++i) {
      const Point way = nodes[i].Position() - nodes[i - 1].Position();
      length += std::sqrt(Dot(way, way));
    }
  }
  std::vector<size_t> order(lines.size());
  std::iota(order.rbegin(), order.rend(), 0);
  std::ranges::stable_partition(order, [&](size_t i) { return !lines[i].bDashed; });
  std::vector<std::optional<Stretches>> rests(lines.size());
  // A stray point far away makes a line of any length.
  const double cell = std::max(4., length / 1e6);
  Pass pass(lines, cell, nNodes + size_t(length / cell));
  for (const size_t i : order) {
    limits::Check(0);
    if (!lines[i].pPath->IsPierce()) rests[i] = pass.Take(uint32_t(i));
  }
  return rests;
}
