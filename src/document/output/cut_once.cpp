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
/// Lines no farther apart than this are one.
constexpr double kApart = 0.06 * kMillimetre;
/// So near to a turn a line runs beside itself.
constexpr double kTurn = 2 * kMillimetre;
/// Between two edges where a line bends; nothing that short is cut.
constexpr double kJoint = 0.1;

/// A straight piece of what is cut. There may be millions.
struct Edge {
  JOV_Point<float> start, way;  // the way has the length 1
  float fLength, fAlong;        // from its start; of that, on its line
  uint32_t nLine;
  uint32_t nVisit = 0;  // the last that came by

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
    if (std::abs(change) < 1e-9) {
      if (start < low || start > high) to = from;
      return;
    }
    const auto [first, last] = std::minmax({(low - start) / change, (high - start) / change});
    from = std::max(from, first);
    to = std::min(to, last);
  }
};

/// Finds edges by the square cells of the plane in which they are.
class EdgeGrid {
 public:
  EdgeGrid(size_t nNodes, double length)
      // A stray point far away makes a line of any length.
      : m_dCell(std::max(4., length / 4e6)),
        m_vFirst(std::bit_ceil(nNodes + size_t(length / m_dCell) + 1)) {
    // Room that isn't needed costs nothing, but to grow does.
    m_vEdges.reserve(3 * nNodes);
    m_vEntries.reserve(6 * nNodes);
  }

  void Add(const Edge& edge) {
    VisitCells(edge.GetPoint(0), edge.GetPoint(edge.fLength), kApart, [&](uint32_t& first) {
      m_vEntries.push_back({uint32_t(m_vEdges.size()), first});
      first = uint32_t(m_vEntries.size());
    });
    m_vEdges.push_back(edge);
  }

  /// Calls `visit` with each that lies beside a line, and with others nearby. Nobody waits for what
  /// a tangle has in common: the rest of that stays as it is.
  template <class Visit>
  void VisitBeside(Point from, Point to, Visit&& visit) {
    constexpr uint64_t kMostLooks = 20'000'000;
    if (m_nLooks > kMostLooks) return;
    ++m_nVisit;
    VisitCells(from, to, 0, [&](uint32_t first) {
      for (uint32_t next = first; next > 0; next = m_vEntries[next - 1].nNext) {
        Edge& edge = m_vEdges[m_vEntries[next - 1].nEdge];
        ++m_nLooks;
        if (std::exchange(edge.nVisit, m_nVisit) != m_nVisit) visit(edge);
      }
    });
  }

 private:
  struct Entry {
    uint32_t nEdge;
    uint32_t nNext;  // in the same cell, counted from 1
  };

  int64_t Find(double coordinate) const {
    const double cell = coordinate / m_dCell;
    return int64_t(cell) - (cell < 0);
  }

  template <class Visit>
  void VisitCells(Point a, Point b, double reach, Visit&& visit) {
    if (a.x > b.x) std::swap(a, b);
    const auto [top, bottom] = std::minmax(a.y, b.y);
    const double slope = b.x - a.x > kSamePoint ? (b.y - a.y) / (b.x - a.x) : 0;
    const int64_t last = Find(b.x + reach);
    for (int64_t column = Find(a.x - reach); column <= last; ++column) {
      double first = top, end = bottom;
      if (slope != 0) {
        const double left = a.y + (double(column) * m_dCell - reach - a.x) * slope;
        const double right = left + (m_dCell + 2 * reach) * slope;
        first = std::clamp(std::min(left, right), top, bottom);
        end = std::clamp(std::max(left, right), top, bottom);
      }
      const int64_t lowest = Find(end + reach);
      // Neighbours in a row lie side by side in the memory.
      for (int64_t row = Find(first - reach); row <= lowest; ++row)
        visit(m_vFirst[(uint64_t(column) + uint64_t(row) * 0x9E37'79B1) & (m_vFirst.size() - 1)]);
    }
  }

  double m_dCell;
  std::vector<uint32_t> m_vFirst;  // entries of the cells; several cells may share one
  std::vector<Entry> m_vEntries;
  std::vector<Edge> m_vEdges;
  uint32_t m_nVisit = 0;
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

/// A line is opened only for more than this.
double GetLeastShared(const CutLine& line) { return std::max(kMillimetre, 2 * line.dRunOn); }

/// Takes one line after the other, and notes what is cut of each.
class Pass {
 public:
  Pass(std::span<const CutLine> lines, size_t nNodes, double length)
      : m_vLines(lines), m_dLeastStep(length / 2.5e5), m_Grid(nNodes, length) {}

  std::optional<Stretches> Take(uint32_t number) {
    const CutLine& line = m_vLines[number];
    m_Line.Set(*line.pPath);
    if (!(m_Line.GetLength() > 0)) return std::nullopt;
    m_vCovered.clear();
    Cover(line, number);
    if (m_vCovered.empty()) return std::nullopt;
    std::ranges::sort(m_vCovered, {}, GetStart);

    const double length = m_Line.GetLength();
    std::vector<Range> lost;
    for (const auto& [range, edge] : m_vCovered)
      if (lost.empty() || range.from > lost.back().to + kJoint)
        lost.push_back(range);
      else
        lost.back().to = std::max(lost.back().to, range.to);
    const bool bClosed = line.pPath->IsClosed();
    if (lost.front().from < kJoint && lost.back().to > length - kJoint) {
      if (lost.size() == 1) return Stretches{};
      if (bClosed) {
        lost.back().to = length + lost.front().to;
        lost.erase(lost.begin());
      }
    }
    const double least = GetLeastShared(line);
    std::erase_if(lost, [&](const Range& range) {
      if (range.GetLength() >= least) return false;
      for (size_t chord = m_Line.Find(range.from);
           chord < m_Line.Count() && m_Line.GetRange(chord).from < range.to; ++chord)
        Keep(chord, range, line, number);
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
  /// A stretch that lies beside an edge.
  struct Covered {
    Range range;
    Edge edge;
  };
  static double GetStart(const Covered& covered) { return covered.range.from; }

  /// Most lines share nothing, which single places show: there is one on each stretch that is long
  /// enough to be shared. From the end on, so that a line which comes by twice is cut the last
  /// time.
  void Cover(const CutLine& line, uint32_t number) {
    const double length = m_Line.GetLength();
    const double step = length / std::ceil(length / std::max(GetLeastShared(line), m_dLeastStep));
    size_t end = m_Line.Count();
    const auto coverFrom = [&](double place, double shared) {
      for (; end > 0 && m_Line.GetRange(end - 1).from >= place; --end)
        if (shared - step < m_Line.GetRange(end - 1).to)
          CoverChord(end - 1, line, number);
        else
          Keep(end - 1, m_Line.GetRange(end - 1), line, number);
    };
    const auto isShared = [&](double place) {
      const size_t chord = m_Line.Find(place);
      const Range whole = m_Line.GetRange(chord);
      const Range piece{std::max(whole.from, place - kJoint), std::min(whole.to, place + kJoint)};
      bool bShared = false;
      VisitBeside(chord, piece, line, number, [&](Range, const Edge&) { bShared = true; });
      return bShared;
    };
    // What a closed one shares may reach over its start.
    const bool bClosed = line.pPath->IsClosed();
    const bool bAtEnd = bClosed && isShared(length - step / 2);
    double shared = bClosed && isShared(step / 2) ? length : HUGE_VAL;
    for (double place = length - step / 2; place > 0; place -= step) {
      limits::Check(0);
      if (isShared(place)) shared = place;
      coverFrom(place, shared);
    }
    coverFrom(0, bAtEnd ? 0 : shared);
  }

  /// Calls `visit` with each edge beside a piece of a chord, and with how much of the piece that
  /// is.
  template <class Visit>
  void VisitBeside(size_t chord, Range piece, const CutLine& line, uint32_t number, Visit&& visit) {
    const Range whole = m_Line.GetRange(chord);
    if (!(piece.GetLength() > 0)) return;
    const Point start = m_Line.GetStart(chord);
    const Point way = (m_Line.GetStart(chord + 1) - start) * (1 / whole.GetLength());
    const Point a = start + way * (piece.from - whole.from);
    const double farthest = line.pPath->IsClosed() ? m_Line.GetLength() - kTurn : HUGE_VAL;
    m_Grid.VisitBeside(a, a + way * piece.GetLength(), [&](const Edge& edge) {
      constexpr double kMostSlope = 0.4;
      const Point along{edge.way.x, edge.way.y}, there = a - edge.GetPoint(0);
      const double slope = Cross(along, way);
      if (std::abs(slope) > kMostSlope || m_vLines[edge.nLine].nWork != line.nWork) return;
      Range range{0, piece.GetLength()};
      const double ahead = Dot(along, there), change = Dot(along, way);
      range.Narrow(Cross(along, there), slope, -kApart, kApart);
      range.Narrow(ahead, change, 0, edge.fLength);
      if (edge.nLine == number)
        range.Narrow(edge.fAlong + ahead - piece.from, change - 1, kTurn, farthest);
      if (range.from < range.to) visit({piece.from + range.from, piece.from + range.to}, edge);
    });
  }

  void CoverChord(size_t chord, const CutLine& line, uint32_t number) {
    limits::Check(0);
    const Range whole = m_Line.GetRange(chord);
    const size_t before = m_vCovered.size();
    VisitBeside(chord, whole, line, number, [&](Range range, const Edge& edge) {
      m_vCovered.push_back({range, edge});
    });

    const std::span covered(m_vCovered.begin() + before, m_vCovered.end());
    std::ranges::sort(covered, {}, GetStart);
    double from = whole.from;
    for (const auto& [range, edge] : covered) {
      Keep(chord, {from, range.from}, line, number);
      from = std::max(from, range.to);
    }
    Keep(chord, {from, whole.to}, line, number);
  }

  /// Notes that a stretch is cut, as far as it lies on a chord.
  void Keep(size_t chord, Range stretch, const CutLine& line, uint32_t number) {
    const Range whole = m_Line.GetRange(chord);
    const double from = std::max(stretch.from, whole.from), to = std::min(stretch.to, whole.to);
    // Crumbs of an edge would only grow in number.
    if (from >= to || (to - from < kJoint && to - from < whole.GetLength())) return;
    const Point start = m_Line.GetStart(chord);
    const Point way = (m_Line.GetStart(chord + 1) - start) * (1 / whole.GetLength());
    const Point at = start + way * (from - whole.from);
    m_Grid.Add({{float(at.x), float(at.y)},
                {float(way.x), float(way.y)},
                float(to - from),
                float(from),
                number});
  }

  /// From where a stretch ends over to the line that has the rest, and on along it.
  Polygon GetRunOn(double end, double way, double length) const {
    Polygon run;
    for (double done = std::min(kApart, length);;) {
      double place = end + way * done;
      if (place < 0) place += m_Line.GetLength();
      if (place > m_Line.GetLength()) place -= m_Line.GetLength();
      if (const std::optional<Point> beside = FindBeside(place)) run.push_back(*beside);
      if (done >= length) return run;
      // By way of the line's corners.
      const Range chord = m_Line.GetRange(m_Line.Find(place + way * kJoint / 2));
      const double corner = way > 0 ? chord.to - place : place - chord.from;
      done = std::min(length, done + std::max(corner, kJoint / 2));
    }
  }

  std::optional<Point> FindBeside(double place) const {
    const Point point = m_Line.GetPoint(place);
    const double earliest = m_Line.GetRange(m_Line.Find(place)).from;
    std::optional<Point> nearest;
    for (auto next = std::ranges::upper_bound(m_vCovered, place, {}, GetStart);
         next != m_vCovered.begin() && (--next)->range.from >= earliest;) {
      const auto& [range, edge] = *next;
      if (range.to < place) continue;
      Point beside;
      GetPointSegmentDistance(point, edge.GetPoint(0), edge.GetPoint(edge.fLength), &beside);
      if (!nearest || GetPointDistance(point, beside) < GetPointDistance(point, *nearest))
        nearest = beside;
    }
    return nearest;
  }

  std::span<const CutLine> m_vLines;
  double m_dLeastStep;
  EdgeGrid m_Grid;
  Chords m_Line;
  std::vector<Covered> m_vCovered;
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
  Pass pass(lines, nNodes, length);
  for (const size_t i : order) {
    limits::Check(0);
    if (!lines[i].pPath->IsPierce()) rests[i] = pass.Take(uint32_t(i));
  }
  return rests;
}
