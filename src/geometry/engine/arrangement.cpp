#include "geometry/engine/arrangement.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numeric>
#include <queue>

#include "foundation/limits.h"
#include "geometry/engine/avl_list.h"

namespace {

constexpr int kNone = -1;

int64_t Cross(GridPoint origin, GridPoint a, GridPoint b) {
  return int64_t{a.x - origin.x} * (b.y - origin.y) - int64_t{a.y - origin.y} * (b.x - origin.x);
}

/// An edge as it crosses the sweep line: its top has been met, its bottom has not.
struct Segment {
  GridPoint top;
  GridPoint bottom;

  /// Negative for a point to the left of the segment, positive to the right.
  int64_t Side(GridPoint point) const { return -Cross(top, bottom, point); }

  /// Whether a point other than the ends lies in the rectangle between them. Cuts keep to it, so
  /// that the pieces together are no longer, counted along the axes, than the whole.
  bool Reaches(GridPoint point) const {
    return point != top && point != bottom && std::min(top.x, bottom.x) <= point.x &&
           point.x <= std::max(top.x, bottom.x) && top.y <= point.y && point.y <= bottom.y;
  }

  /// Whether the segment passes through the grid cell around a point other than its ends.
  bool Touches(GridPoint point) const {
    const int64_t width = std::abs(int64_t{bottom.x} - top.x);
    const int64_t height = int64_t{bottom.y} - top.y;
    return Reaches(point) && 2 * std::abs(Side(point)) <= width + height;
  }
};

struct KeyedIndex {
  uint64_t key;
  int index;
};

/// Sorts digit by digit, which takes a fraction of the time of comparing.
void SortByKey(std::vector<KeyedIndex>& entries, uint64_t highestKey) {
  constexpr int kDigitBits = 12;
  constexpr std::size_t kDigits = 1 << kDigitBits;
  std::vector<KeyedIndex> sorted(entries.size());
  for (int shift = 0; shift < 64 && highestKey >> shift; shift += kDigitBits) {
    const auto digit = [&](const KeyedIndex& entry) { return entry.key >> shift & (kDigits - 1); };
    std::array<uint32_t, kDigits + 1> place{};
    for (const KeyedIndex& entry : entries) ++place[digit(entry) + 1];
    std::partial_sum(place.begin(), place.end(), place.begin());
    for (const KeyedIndex& entry : entries) sorted[place[digit(entry)]++] = entry;
    entries.swap(sorted);
  }
}

}  // namespace

/// One way of a horizontal line down over the edges of an arrangement.
///
/// The line keeps the segments that cross it from left to right. At every point that it meets,
/// segments end and others begin, and those that are neighbours now are tested for a crossing
/// below. The sweep cuts segments at crossings, rounded to the grid, and at the points whose cells
/// they pass through. A cut can move a segment by part of a cell and so over something else; the
/// next sweep finds that. A sweep that moves nothing has proven its edges planar.
class Arrangement::Sweep {
 public:
  Sweep(const Arrangement& in, Arrangement& out);

  /// False when a cut moved something.
  bool Run();

 private:
  /// A point still to be met, with the segments that end there and those that were cut off to begin
  /// there.
  struct Stop {
    GridPoint at;
    int arriving = kNone;
    int departing = kNone;
  };
  struct Active : Segment {
    int stop = kNone;
    int edge = kNone;    // index of an edge of m_out
    int origin = kNone;  // and of the edge of m_in that it is part of
    int winding = 0;     // of the region to the right
    int previousArriving = kNone;
    int nextArriving = kNone;
  };
  struct Departure {
    GridPoint to;
    int stop = kNone;
    int weight = 0;
    int origin = 0;  // index of an edge of m_in
    int next = kNone;
  };
  struct LaterStop {
    GridPoint at;
    int stop;
    bool operator<(const LaterStop& other) const { return other.at < at; }
  };

  GridPoint NextPoint() const;
  /// The whole edge that a segment is part of. Cuts are measured on it, so that many of them don't
  /// carry an edge away step by step.
  Segment Line(int node) const {
    const Edge& edge = m_in.m_edges[m_active[node].origin];
    return {m_in.m_points[edge.top], m_in.m_points[edge.bottom]};
  }
  bool Touches(int node) const {
    return m_active[node].Touches(m_here) && Line(node).Touches(m_here);
  }
  void GatherStops();
  void GatherStop(int stop);
  void TakeArrivals();
  void TakeTouching();
  void SortDepartures();
  void Depart();
  void JoinRow(Active& segment);
  void JoinShallow();
  void MakeLateCuts();

  void Arrive(int node, int stop);
  void Leave(int node);
  void Finish(int node);
  void AddDeparture(int stop, const Departure& departure);
  void CutHere(int node);
  void Cut(int node, GridPoint at, int stop);
  GridPoint FindCrossing(int left, int right) const;
  void TestCrossing(int left);
  void Exchange(int left, int right);

  const Arrangement& m_in;
  Arrangement& m_out;
  bool m_moved = false;

  std::vector<Stop> m_stops;  // those of m_in first
  std::size_t m_nextPoint = 0;
  std::size_t m_nextEdge = 0;
  std::priority_queue<LaterStop> m_crossings;
  std::vector<Departure> m_cutOff;

  AvlList m_line;
  std::vector<Active> m_active;  // by node of m_line

  // The point that the line has come to: the run of nodes that end here, their neighbours, and what
  // begins here.
  GridPoint m_here;
  int m_vertex = kNone;
  int m_first = kNone;
  int m_last = kNone;
  int m_left = kNone;
  int m_right = kNone;
  std::vector<int> m_arrivals;
  std::vector<Departure> m_departures;
  std::vector<int> m_untested;  // nodes that have new right neighbours

  struct LateCut {
    int edge;
    GridPoint at;
  };
  std::vector<LateCut> m_lateCuts;

  struct Landed : Segment {
    int edge;
  };
  std::vector<Landed> m_shallow;  // came down to this row from the right, nearly along it
};

Arrangement::Sweep::Sweep(const Arrangement& in, Arrangement& out) : m_in(in), m_out(out) {
  m_stops.reserve(in.m_points.size() + 16);
  for (GridPoint point : in.m_points) m_stops.push_back({point});
  m_out.m_points.clear();
  m_out.m_points.reserve(in.m_points.size() + 16);
  m_out.m_edges.clear();
  m_out.m_edges.reserve(in.m_edges.size() + 16);
}

bool Arrangement::Sweep::Run() {
  while (m_nextPoint < m_in.m_points.size() || !m_crossings.empty()) {
    limits::Check(0);
    const GridPoint above = m_here;
    m_here = NextPoint();
    m_vertex = static_cast<int>(m_out.m_points.size());
    m_out.m_points.push_back(m_here);
    if (m_here.y != above.y) m_shallow.clear();
    JoinShallow();

    GatherStops();
    TakeArrivals();
    TakeTouching();
    SortDepartures();
    Depart();
  }
  if (!m_lateCuts.empty()) MakeLateCuts();
  return !m_moved && m_lateCuts.empty();
}

GridPoint Arrangement::Sweep::NextPoint() const {
  if (m_crossings.empty()) return m_in.m_points[m_nextPoint];
  const GridPoint crossing = m_crossings.top().at;
  if (m_nextPoint == m_in.m_points.size()) return crossing;
  return std::min(crossing, m_in.m_points[m_nextPoint]);
}

void Arrangement::Sweep::GatherStops() {
  m_arrivals.clear();
  m_departures.clear();
  if (m_nextPoint < m_in.m_points.size() && m_in.m_points[m_nextPoint] == m_here) {
    const int point = static_cast<int>(m_nextPoint++);
    GatherStop(point);
    for (; m_nextEdge < m_in.m_edges.size() && m_in.m_edges[m_nextEdge].top == point;
         ++m_nextEdge) {
      const Edge& edge = m_in.m_edges[m_nextEdge];
      m_departures.push_back(
          {m_in.m_points[edge.bottom], edge.bottom, edge.weight, static_cast<int>(m_nextEdge)});
    }
  }
  for (; !m_crossings.empty() && m_crossings.top().at == m_here; m_crossings.pop())
    GatherStop(m_crossings.top().stop);
}

void Arrangement::Sweep::GatherStop(int stop) {
  for (int node = m_stops[stop].arriving; node != kNone; node = m_active[node].nextArriving)
    m_arrivals.push_back(node);
  for (int i = m_stops[stop].departing; i != kNone; i = m_cutOff[i].next)
    m_departures.push_back(m_cutOff[i]);
}

/// Finds the run of segments that end here, or the place where they would, and its neighbours.
void Arrangement::Sweep::TakeArrivals() {
  m_first = m_last = kNone;
  if (m_arrivals.empty()) {
    const auto place = m_line.Find([&](int node) { return m_active[node].Side(m_here); });
    m_left = place.before;
    m_right = place.after;
    if (place.match == kNone) return;
    m_first = m_last = place.match;
    CutHere(place.match);
    return;
  }
  for (int node : m_arrivals) Finish(node);
  const auto endsHere = [&](int node) { return node != kNone && m_active[node].bottom == m_here; };
  m_first = m_last = m_arrivals.front();
  std::size_t length = 1;
  for (; endsHere(m_left = m_line.Previous(m_first)); m_first = m_left) ++length;
  for (; endsHere(m_right = m_line.Next(m_last)); m_last = m_right) ++length;
  if (length == m_arrivals.size()) return;

  // Cuts have put the line out of order: some end here without being neighbours.
  for (int node = m_first; node != m_right; node = m_line.Next(node)) m_active[node].edge = kNone;
  for (int node : m_arrivals)
    if (m_active[node].edge != kNone) m_line.Remove(node);
}

void Arrangement::Sweep::TakeTouching() {
  while (m_left != kNone && Touches(m_left)) {
    CutHere(m_left);
    m_first = m_left;
    if (m_last == kNone) m_last = m_left;
    m_left = m_line.Previous(m_left);
  }
  while (m_right != kNone && Touches(m_right)) {
    CutHere(m_right);
    m_last = m_right;
    if (m_first == kNone) m_first = m_right;
    m_right = m_line.Next(m_right);
  }
}

/// Ends a segment at the current point and lets the rest of it begin there.
void Arrangement::Sweep::CutHere(int node) {
  const Active& segment = m_active[node];
  const Edge& edge = m_out.m_edges[segment.edge];
  if (segment.Side(m_here) != 0) m_moved = true;
  m_departures.push_back({segment.bottom, segment.stop, edge.weight, segment.origin});
  Leave(node);
  Finish(node);
}

void Arrangement::Sweep::Finish(int node) {
  const Active& segment = m_active[node];
  m_out.m_edges[segment.edge].bottom = m_vertex;
  const int width = segment.top.x - m_here.x;
  if (width > 0 && width >= m_here.y - segment.top.y)
    m_shallow.push_back({{segment.top, m_here}, segment.edge});
}

/// Sorts what begins here from left to right and makes one of what goes the same way.
void Arrangement::Sweep::SortDepartures() {
  if (m_departures.size() < 2) return;
  std::sort(m_departures.begin(), m_departures.end(),
            [&](const Departure& a, const Departure& b) { return Cross(m_here, a.to, b.to) < 0; });
  std::size_t last = 0;
  for (std::size_t i = 1; i < m_departures.size(); ++i) {
    Departure& shorter = m_departures[last];
    Departure& longer = m_departures[i];
    if (Cross(m_here, shorter.to, longer.to) != 0) {
      m_departures[++last] = longer;
      continue;
    }
    if (longer.to < shorter.to) std::swap(shorter, longer);
    if (shorter.to != longer.to) AddDeparture(shorter.stop, longer);
    shorter.weight += longer.weight;
  }
  m_departures.resize(last + 1);
}

/// Lets the segments that begin here take the places of those that ended, and tests the new
/// neighbours.
void Arrangement::Sweep::Depart() {
  int winding = m_left == kNone ? 0 : m_active[m_left].winding;
  int previous = m_left;
  int free = m_first;
  for (const Departure& departure : m_departures) {
    int node = free;
    if (node == kNone) {
      node = m_line.InsertAfter(previous);
      if (node == static_cast<int>(m_active.size())) m_active.emplace_back();
    } else {
      free = node == m_last ? kNone : m_line.Next(node);
    }
    const int edge = static_cast<int>(m_out.m_edges.size());
    m_out.m_edges.push_back(
        {m_vertex, kNone, departure.weight, winding, m_in.m_edges[departure.origin].source});
    winding += departure.weight;
    m_active[node] = {{m_here, departure.to}, kNone, edge, departure.origin, winding};
    Arrive(node, departure.stop);
    JoinRow(m_active[node]);
    previous = node;
  }
  while (free != kNone) {
    const int next = free == m_last ? kNone : m_line.Next(free);
    m_line.Remove(free);
    free = next;
  }

  m_untested = {previous};
  if (!m_departures.empty() && m_left != kNone) m_untested.push_back(m_left);
  while (!m_untested.empty()) {
    const int left = m_untested.back();
    m_untested.pop_back();
    TestCrossing(left);
  }
}

/// A segment that begins here nearly along the row can pass through cells to the left, whose points
/// have been met already.
void Arrangement::Sweep::JoinRow(Active& segment) {
  const Segment whole = segment;
  for (int vertex = m_vertex - 1; vertex >= 0; --vertex) {
    const GridPoint point = m_out.m_points[vertex];
    if (point.y != m_here.y || !whole.Touches(point)) return;
    m_lateCuts.push_back({segment.edge, point});
    segment.top = point;
  }
}

/// As JoinRow, for segments that ended further to the left in this row.
void Arrangement::Sweep::JoinShallow() {
  std::erase_if(m_shallow, [&](const Landed& segment) {
    if (!segment.Touches(m_here)) return true;
    m_lateCuts.push_back({segment.edge, m_here});
    return false;
  });
}

/// Cuts edges of the finished sweep at points that the line had passed by then.
void Arrangement::Sweep::MakeLateCuts() {
  std::vector<Edge>& edges = m_out.m_edges;
  std::vector<GridPoint>& points = m_out.m_points;
  const auto distance = [&](const LateCut& cut) {
    const GridPoint way = cut.at - points[edges[cut.edge].top];
    return std::abs(int64_t{way.x}) + way.y;
  };
  std::sort(m_lateCuts.begin(), m_lateCuts.end(), [&](const LateCut& a, const LateCut& b) {
    return a.edge != b.edge ? a.edge < b.edge : distance(a) < distance(b);
  });
  int edge = kNone;  // the rest of the edge that was cut last
  for (std::size_t i = 0; i < m_lateCuts.size(); ++i) {
    const LateCut& cut = m_lateCuts[i];
    if (i == 0 || cut.edge != m_lateCuts[i - 1].edge) edge = cut.edge;
    const Segment segment{points[edges[edge].top], points[edges[edge].bottom]};
    if (!segment.Reaches(cut.at)) continue;
    const int point = static_cast<int>(points.size());
    points.push_back(cut.at);
    Edge rest = edges[edge];
    rest.top = edges[edge].bottom = point;
    edge = static_cast<int>(edges.size());
    edges.push_back(rest);
  }
  m_out.SortPoints();
  m_out.SortEdges();
}

void Arrangement::Sweep::Arrive(int node, int stop) {
  Active& segment = m_active[node];
  segment.stop = stop;
  segment.previousArriving = kNone;
  segment.nextArriving = m_stops[stop].arriving;
  if (segment.nextArriving != kNone) m_active[segment.nextArriving].previousArriving = node;
  m_stops[stop].arriving = node;
}

void Arrangement::Sweep::Leave(int node) {
  const Active& segment = m_active[node];
  if (segment.nextArriving != kNone)
    m_active[segment.nextArriving].previousArriving = segment.previousArriving;
  (segment.previousArriving == kNone ? m_stops[segment.stop].arriving
                                     : m_active[segment.previousArriving].nextArriving) =
      segment.nextArriving;
}

void Arrangement::Sweep::AddDeparture(int stop, const Departure& departure) {
  m_cutOff.push_back(departure);
  m_cutOff.back().next = m_stops[stop].departing;
  m_stops[stop].departing = static_cast<int>(m_cutOff.size()) - 1;
}

/// Ends a segment at a point further down and lets the rest of it begin there.
void Arrangement::Sweep::Cut(int node, GridPoint at, int stop) {
  Active& segment = m_active[node];
  if (segment.bottom == at) return;
  const Edge& edge = m_out.m_edges[segment.edge];
  if (segment.Side(at) != 0) m_moved = true;
  if (at < segment.bottom) {
    AddDeparture(stop, {segment.bottom, segment.stop, edge.weight, segment.origin});
  } else {
    // The rest runs back along the row of the bottom.
    AddDeparture(segment.stop, {at, stop, -edge.weight, segment.origin});
  }
  Leave(node);
  segment.bottom = at;
  Arrive(node, stop);
}

/// The grid point nearest to the crossing of two neighbours, within the reach of both.
GridPoint Arrangement::Sweep::FindCrossing(int left, int right) const {
  const Segment a = Line(left);
  const Segment b = Line(right);
  const GridPoint u = a.bottom - a.top;
  const GridPoint v = b.bottom - b.top;
  const double t = double(Cross({}, b.top - a.top, v)) / double(Cross({}, u, v));

  const auto [topA, bottomA] = static_cast<const Segment&>(m_active[left]);
  const auto [topB, bottomB] = static_cast<const Segment&>(m_active[right]);
  const auto limit = [](double value, int low, int high) {
    return static_cast<int>(std::lround(std::max<double>(low, std::min<double>(high, value))));
  };
  return {
      limit(a.top.x + t * u.x, std::max(std::min(topA.x, bottomA.x), std::min(topB.x, bottomB.x)),
            std::min(std::max(topA.x, bottomA.x), std::max(topB.x, bottomB.x))),
      limit(a.top.y + t * u.y, std::max(topA.y, topB.y), std::min(bottomA.y, bottomB.y))};
}

/// Cuts a segment and its right neighbour where they cross below the line.
void Arrangement::Sweep::TestCrossing(int left) {
  const int right = left == kNone ? kNone : m_line.Next(left);
  if (right == kNone) return;
  const Active& a = m_active[left];
  const Active& b = m_active[right];
  if (a.bottom == b.bottom) return;
  if (std::max(a.top.x, a.bottom.x) < std::min(b.top.x, b.bottom.x)) return;
  if (a.bottom < b.bottom ? b.Side(a.bottom) <= 0 : a.Side(b.bottom) >= 0) return;

  // They are in the wrong order further down.
  const bool crossing = a.top < b.top ? a.Side(b.top) > 0 : b.Side(a.top) < 0;
  const GridPoint at = crossing ? FindCrossing(left, right) : m_here;
  if (!(m_here < at)) {
    // And here already: rounding took the crossing behind the line, or a cut has moved one of them.
    if (crossing) {
      m_lateCuts.push_back({a.edge, at});
      m_lateCuts.push_back({b.edge, at});
    }
    Exchange(left, right);
    m_untested.push_back(m_line.Previous(left));
    m_untested.push_back(right);
    return;
  }
  int stop = at == a.bottom ? a.stop : b.stop;
  if (at != a.bottom && at != b.bottom) {
    stop = static_cast<int>(m_stops.size());
    m_stops.push_back({at});
    m_crossings.push({at, stop});
  }
  Cut(left, at, stop);
  Cut(right, at, stop);
}

void Arrangement::Sweep::Exchange(int left, int right) {
  const int leftStop = m_active[left].stop;
  const int rightStop = m_active[right].stop;
  Leave(left);
  Leave(right);
  std::swap(m_active[left], m_active[right]);
  Arrive(left, rightStop);
  Arrive(right, leftStop);
}

void Arrangement::SortPoints() {
  if (m_edges.empty()) return m_points.clear();
  std::vector<bool> used(m_points.size());
  for (const Edge& edge : m_edges)
    if (m_points[edge.top] != m_points[edge.bottom]) used[edge.top] = used[edge.bottom] = true;

  GridPoint low{kGridLimit, kGridLimit};
  GridPoint high{-kGridLimit, -kGridLimit};
  for (GridPoint point : m_points) {
    low = {std::min(low.x, point.x), std::min(low.y, point.y)};
    high = {std::max(high.x, point.x), std::max(high.y, point.y)};
  }
  const auto key = [&, width = uint64_t(high.x - low.x) + 1](GridPoint point) {
    return uint64_t(point.y - low.y) * width + uint64_t(point.x - low.x);
  };
  std::vector<KeyedIndex> order;
  order.reserve(m_points.size());
  for (std::size_t i = 0; i < m_points.size(); ++i)
    if (used[i]) order.push_back({key(m_points[i]), static_cast<int>(i)});
  SortByKey(order, key(high));

  std::vector<int> renamed(m_points.size());
  std::vector<GridPoint> sorted;
  sorted.reserve(order.size());
  for (const KeyedIndex& entry : order) {
    const GridPoint point = m_points[entry.index];
    if (sorted.empty() || sorted.back() != point) sorted.push_back(point);
    renamed[entry.index] = static_cast<int>(sorted.size()) - 1;
  }
  m_points = std::move(sorted);

  for (Edge& edge : m_edges) {
    edge.top = renamed[edge.top];
    edge.bottom = renamed[edge.bottom];
    if (edge.top <= edge.bottom) continue;
    std::swap(edge.top, edge.bottom);
    edge.weight = -edge.weight;
  }
  std::erase_if(m_edges, [](const Edge& edge) { return edge.top == edge.bottom; });
}

void Arrangement::SortEdges() {
  std::vector<int> place(m_points.size() + 1);
  for (const Edge& edge : m_edges) ++place[edge.top + 1];
  std::partial_sum(place.begin(), place.end(), place.begin());
  std::vector<Edge> sorted(m_edges.size());
  for (const Edge& edge : m_edges) sorted[place[edge.top]++] = edge;
  m_edges = std::move(sorted);
}

void Arrangement::Resolve() {
  SortPoints();
  SortEdges();
  // This ends: a cut leaves pieces that are no longer in all than the whole was, counted along the
  // axes, and none is shorter than a step of the grid. Two or three sweeps are common.
  Arrangement next;
  for (bool planar = false; !planar;) {
    planar = Sweep(*this, next).Run();
    std::swap(*this, next);
  }
}
