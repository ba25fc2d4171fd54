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
  Dasher(std::span<const double> lengths, JOV_VektPathList& dashes)
      : m_lengths(lengths), m_dashes(dashes) {}

  void AddPath(const JOV_VektPath& path, bool bRunOn) {
    const size_t first = m_dashes.GetPathCount();
    m_at = 0;
    m_left = m_lengths[0];
    path.VisitSegments([this](const JOV_VektPath::Segment& segment) { AddSegment(segment); });
    EndDash();
    if (bRunOn && path.IsClosed() && first < m_dashes.GetPathCount())
      JoinDashes(*m_dashes.GetPaths().back(), *m_dashes.GetPath(first));
  }

 private:
  bool IsDash() const { return m_at % 2 == 0; }

  void AddSegment(const JOV_VektPath::Segment& segment) {
    const double length = GetLength(segment);
    double from = 0;
    for (; length - from >= m_left; m_left = m_lengths[m_at]) {
      const double to = from + m_left;
      AddPiece(segment, length, from, to);
      if (IsDash()) EndDash();
      m_at = (m_at + 1) % m_lengths.size();
      from = to;
    }
    AddPiece(segment, length, from, length);
    m_left -= length - from;
  }

  /// The part of a segment between two lengths along it, unless it lies in a gap.
  void AddPiece(const JOV_VektPath::Segment& segment, double length, double from, double to) {
    if (!IsDash() || to - from <= kSamePoint) return;
    if (!segment.IsCurve()) {
      const auto getPoint = [&](double at) {
        return Interpolate(segment.start->Position(), segment.end->Position(), at / length);
      };
      StartDash(getPoint(from));
      const JOV_Point<double> end = getPoint(to);
      m_dashes.LineTo(end.x, end.y);
      return;
    }
    const JOV_BezierCurve curve = segment.GetCurve();
    const auto getPlace = [&](double at) {
      return at <= 0 ? 0 : at >= length ? 1 : curve.FindTAtLength(at).value_or(1);
    };
    const JOV_BezierCurve piece = curve.GetSegment(getPlace(from), getPlace(to))[1];
    StartDash(piece.start);
    m_dashes.CurveTo(piece.control1.x, piece.control1.y, piece.control2.x, piece.control2.y,
                     piece.end.x, piece.end.y);
  }

  void StartDash(JOV_Point<double> point) {
    if (!m_bStarted) m_dashes.MoveTo(point.x, point.y);
    m_bStarted = true;
  }
  void EndDash() {
    m_dashes.EndPath();
    m_bStarted = false;
  }

  void JoinDashes(JOV_VektPath& last, JOV_VektPath& first) {
    const auto& start = first.GetNodes();
    if (!IsNear(last.GetNodes().back().Position(), start[0].Position(), kSamePoint)) return;
    if (&last == &first) return last.Close();
    auto& nodes = last.EditNodes();
    nodes.insert(nodes.end(), start.begin() + 1, start.end());
    m_dashes.RemovePath(&first);
  }

  std::span<const double> m_lengths;
  JOV_VektPathList& m_dashes;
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
  const double count = length * double(lengths.size()) / 2 / period;
  const bool possible = std::ranges::all_of(lengths, [](double part) { return part > 0; });
  return possible && count < kMostDashes ? count + 1 : 0;
}

bool JOV_VektObjectDash::Build(const JOV_VektObject& source, bool bRunOn) {
  GetOwnPaths().Clear();
  if (CountDashes(source) == 0) return false;
  const JOV_VektStrokeDash& dash = *source.GetDashSettings();
  Dasher dasher({dash.m_fLengths.data(), size_t(dash.m_nCount)}, GetOwnPaths());
  source.VisitOutputPaths([&](const JOV_VektPath& path) { dasher.AddPath(path, bRunOn); });
  source.CopyAppearanceTo(*this, kCopyStroke | kCopyFill | kCopyNames | kCopyMaterialPreset);
  SetDashSettings(nullptr);
  SetSelected(source.IsSelected());
  MergeZList(source);
  return true;
}
