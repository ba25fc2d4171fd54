/*
 * Cuts the outline of a dashed stroke into dashes and the gaps between them. Build asks
 * CountDashes whether the pattern can be laid at all, then sends each output path through a
 * Dasher, which puts the dashes into the object's own path list and the gaps into a vector. A
 * point grid keeps the index of each gap under its start, and FindGapAfter uses it to get from the
 * end of a dash to the gap that begins there.
 */
#include "document/objects/dash_object.h"

#include <algorithm>
#include <numeric>
#include <span>

#include "document/drawing/painting.h"
#include "geometry/plane.h"
#include "geometry/units.h"

namespace {

/// More dashes than a machine could cut in a day.
constexpr double kMostDashes = 200'000;

double GetLength(const JOV_VektPath::Segment& segment) {
  if (segment.IsCurve()) return segment.GetCurve().ComputeLength();
  return GetPointDistance(segment.start->Position(), segment.end->Position());
}

/// Lays dashes along one path after the other.
class Dasher {
 public:
  Dasher(std::span<const double> lengths, JOV_VektPathList& dashes, std::vector<JOV_VektPath>& gaps)
      : m_lengths(lengths), m_dashes(dashes), m_gaps(gaps) {}

  void AddPath(const JOV_VektPath& path, bool bRunOn) {
    const size_t first = m_dashes.GetPathCount();
    m_at = 0;
    m_left = m_lengths[0];
    path.VisitSegments([this](const JOV_VektPath::Segment& segment) { AddSegment(segment); });
    EndPart();
    // `first` is the index of this path's own first dash, so dashes of earlier paths are never
    // joined. A path that gave no dash has nothing to join.
    if (bRunOn && path.IsClosed() && first < m_dashes.GetPathCount())
      JoinDashes(*m_dashes.GetPaths().back(), *m_dashes.GetPath(first));
  }

 private:
  bool IsDash() const { return m_at % 2 == 0; }

  // Lays whole lengths while they fit and carries the rest over in m_left. With lengths 3 and 2, a
  // segment of 4 gets a dash from 0 to 3 and a gap from 3 to 4, leaving 1; the next one, of 6,
  // ends that gap at 1, has a dash from 1 to 4 and a gap from 4 to 6. Lengths that are all 0 would
  // keep the loop running for ever; CountDashes refuses them.
  void AddSegment(const JOV_VektPath::Segment& segment) {
    const double length = GetLength(segment);
    double from = 0;
    for (; length - from >= m_left; m_left = m_lengths[m_at]) {
      const double to = from + m_left;
      AddPiece(segment, length, from, to);
      EndPart();
      m_at = (m_at + 1) % m_lengths.size();
      from = to;
    }
    AddPiece(segment, length, from, length);
    m_left -= length - from;
  }

  /// The part of a segment between two lengths along it.
  void AddPiece(const JOV_VektPath::Segment& segment, double length, double from, double to) {
    // Leaves out pieces too short to tell from a point, and so keeps a segment of length 0 from
    // the division below.
    if (to - from <= kSamePoint) return;
    if (!segment.IsCurve()) {
      const auto getPoint = [&](double at) {
        return Interpolate(segment.start->Position(), segment.end->Position(), at / length);
      };
      StartPart(getPoint(from));
      const JOV_Point<double> end = getPoint(to);
      m_dashes.LineTo(end.x, end.y);
      return;
    }
    const JOV_BezierCurve curve = segment.GetCurve();
    // The ends are fixed at 0 and 1 without a search, so that pieces meet exactly at the nodes.
    const auto getPlace = [&](double at) {
      return at <= 0 ? 0 : at >= length ? 1 : curve.FindTAtLength(at).value_or(1);
    };
    const JOV_BezierCurve piece = curve.GetSegment(getPlace(from), getPlace(to))[1];
    StartPart(piece.start);
    m_dashes.CurveTo(piece.control1.x, piece.control1.y, piece.control2.x, piece.control2.y,
                     piece.end.x, piece.end.y);
  }

  void StartPart(JOV_Point<double> point) {
    // Only the first piece of a part moves the pen. Later ones, from the next segments too, go on
    // in the same path, and so a dash can bend round a node.
    if (!m_bStarted) m_dashes.MoveTo(point.x, point.y);
    m_bStarted = true;
  }
  // Gaps are drawn into the dash list as well, and taken out of it here when they end.
  void EndPart() {
    if (IsDash())
      m_dashes.EndPath();
    else if (auto gap = m_dashes.TakeCurrentPath())
      m_gaps.push_back(std::move(*gap));
    m_bStarted = false;
  }

  // When the path ended in a gap, the last dash ends away from the start and both stay as they
  // are. A single dash that went all the way round is closed instead.
  void JoinDashes(JOV_VektPath& last, JOV_VektPath& first) {
    const auto& start = first.GetNodes();
    if (!IsNear(last.GetNodes().back().Position(), start[0].Position(), kSamePoint)) return;
    if (&last == &first) return last.Close();
    auto& nodes = last.EditNodes();
    // The node that both share is in `nodes` already, hence the + 1. The copy has to come before
    // the first dash is removed.
    nodes.insert(nodes.end(), start.begin() + 1, start.end());
    m_dashes.RemovePath(&first);
  }

  std::span<const double> m_lengths;
  JOV_VektPathList& m_dashes;
  std::vector<JOV_VektPath>& m_gaps;
  size_t m_at = 0;    // the length that is being laid: dashes at even places, gaps at odd ones
  double m_left = 0;  // of it
  bool m_bStarted = false;
};

}  // namespace

double JOV_VektObjectDash::CountDashes(const JOV_VektObject& source) {
  const JOV_VektStrokeDash* dash = GetLineDash(source);
  if (!dash) return 0;
  const std::span lengths(dash->m_fLengths.data(), size_t(dash->m_nCount));
  const double period = std::accumulate(lengths.begin(), lengths.end(), 0.0);
  double length = 0;
  source.VisitOutputPaths([&](const JOV_VektPath& path) { length += path.GetLength(); });
  // Every two lengths make one dash: an outline of 100 with lengths 3 and 2 gives 100 * 2 / 2 / 5
  // = 20. Without lengths this is 0 / 0, which fails the comparison below and answers 0.
  const double count = length * double(lengths.size()) / 2 / period;
  const bool possible = std::ranges::all_of(lengths, [](double part) { return part > 0; });
  // One more is added so that a possible pattern with hardly any dashes isn't taken for a refusal.
  return possible && count < kMostDashes ? count + 1 : 0;
}

bool JOV_VektObjectDash::Build(const JOV_VektObject& source, bool bRunOn) {
  GetOwnPaths().Clear();
  m_vGaps.clear();
  m_GapStarts = PointGrid(kSamePoint);
  if (CountDashes(source) == 0) return false;
  const JOV_VektStrokeDash& dash = *source.GetDashSettings();
  const std::span lengths(dash.m_fLengths.data(), size_t(dash.m_nCount));
  Dasher dasher(lengths, GetOwnPaths(), m_vGaps);
  source.VisitOutputPaths([&](const JOV_VektPath& path) { dasher.AddPath(path, bRunOn); });
  for (size_t i = 0; i < m_vGaps.size(); ++i)
    m_GapStarts.Add(m_vGaps[i].GetNodes().front().Position(), i);
  double dashes = 0;
  for (size_t i = 0; i < lengths.size(); i += 2) dashes += lengths[i];
  // Lengths 3 and 2 give 3 / 5 = 0.6.
  const double density = dashes / std::accumulate(lengths.begin(), lengths.end(), 0.0);
  m_dDensity = density < 1 ? density : 1;  // which a dash without an end has, too
  source.CopyAppearanceTo(*this, kCopyStroke | kCopyFill | kCopyNames | kCopyMaterialPreset);
  // The stroke was copied with its dashes; kept, they would have the dashes dashed once more.
  SetDashSettings(nullptr);
  SetSelected(source.IsSelected());
  MergeZList(source);
  return true;
}

// The distance is checked again for what the grid offers. The answer points into m_vGaps and holds
// until the next Build.
const JOV_VektPath* JOV_VektObjectDash::FindGapAfter(const JOV_VektPath& dash) const {
  const JOV_VektPath* found = nullptr;
  const JOV_Point<double> end = dash.GetNodes().back().Position();
  m_GapStarts.VisitNear(end, [&](size_t gap) {
    if (IsNear(m_vGaps[gap].GetNodes().front().Position(), end, kSamePoint)) found = &m_vGaps[gap];
  });
  return found;
}
