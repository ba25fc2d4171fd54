#include "cutting/driver/cut_plan.h"

#include <algorithm>
#include <array>

#include "foundation/limits.h"
#include "geometry/plane.h"

namespace {

using Point = JOV_Point<double>;
using Segment = CutPlanPath::Segment;

constexpr double kChordTolerance = 0.03, kKnifeTolerance = 0.04;  // millimetres
constexpr double kNoMove = 0.025;
constexpr double kFineStep = 12;
constexpr double kWholeSegmentOvercut = 200;
constexpr double kMostChords = 20'000;

double GetLength(const Segment& segment) {
  return segment.bCurve ? segment.curve.ComputeLength()
                        : GetPointDistance(segment.curve.start, segment.curve.end);
}

Segment Shorten(Segment segment, double length) {
  JOV_BezierCurve& curve = segment.curve;
  if (segment.bCurve)
    curve = curve.Split(curve.FindTAtLength(length).value_or(1)).first;
  else
    curve.end = curve.start + Unit(curve.end - curve.start) * length;
  return segment;
}

}  // namespace

void AppendChords(Polyline& points, const JOV_BezierCurve& curve, double dStep, double dTolerance,
                  int fewest) {
  const double length = curve.ComputeLength();
  if (dStep > 30 && length < 300) dStep = 30;
  const double bend = std::max(Length(curve.start - curve.control1 * 2 + curve.control2),
                               Length(curve.control1 - curve.control2 * 2 + curve.end));
  const double needed = std::max(length / dStep, std::ceil(std::sqrt(0.75 * bend / dTolerance)));
  const int count = int(std::clamp(needed, double(fewest), kMostChords));
  for (int i = 1; i < count; ++i) points.push_back(curve.GetPointAtTFrom(double(i) / count));
  points.push_back(curve.end);
}

CutPlanBuilder::CutPlanBuilder(PlanStyle style, Mapping toMachine, double dUnitsPerInch,
                               double dCurveStep)
    : m_Style(style),
      m_toMachine(std::move(toMachine)),
      m_dMillimetre(dUnitsPerInch / 25.4),
      m_dCurveStep(style.nCurves == PlanStyle::kBySettings ? dCurveStep : kFineStep) {}

void CutPlanBuilder::Add(const CutOutline& outline, const PlanTool& tool, bool bInner) {
  CutPlanPath path{.nAction = outline.nAction,
                   .nTool = outline.nTool,
                   .bClosed = outline.path.IsClosed(),
                   .bPierce = outline.path.IsPierce(),
                   .bInner = bInner};
  if (outline.path.IsEmpty()) return;
  if (path.bPierce) return AddPierced(path, outline.path, tool.nPasses);
  if (m_Style.nCurves == PlanStyle::kKept) return AddWithCurves(path, outline.path, tool);

  const Polyline points = Flatten(outline.path);
  if (points.size() < 2) return;
  DragKnife::Settings knife = tool.knife;
  knife.dTolerance = kKnifeTolerance * m_dMillimetre;
  knife.bChooseStart = m_Style.bDragKnife;
  knife.bStartJoined = outline.bStartJoined;
  knife.bEndJoined = outline.bEndJoined;
  if (!m_Style.bDragKnife) knife.dOffset = 0;
  if (m_Style.nOvercut == PlanStyle::kNoOvercut) knife.dOvercut = 0;
  CheckRoomFor(points.size() * tool.nPasses);
  for (; path.nPass <= (path.bClosed ? 1 : tool.nPasses); ++path.nPass) {
    CutPlanPath pass = path;
    pass.track =
        m_Knives[tool.nHolder].Follow(points, path.bClosed, path.bClosed ? tool.nPasses : 1, knife);
    Append(std::move(pass));
  }
}

void CutPlanBuilder::Append(CutPlanPath path) {
  m_nPoints += path.track.vPoints.size() + path.vSegments.size();
  CheckRoomFor(0);
  m_Plan.push_back(std::move(path));
}

void CutPlanBuilder::CheckRoomFor(size_t points) const {
  if (m_nPoints + points > limits::kPlottedPoints) throw limits::Exceeded();
  limits::Check(0);
}

void CutPlanBuilder::AddPierced(CutPlanPath path, const JOV_VektPath& source, int nPasses) {
  for (const JOV_VektPoint& node : source.GetNodes())
    if (!node.IsControlPoint()) path.track.vPoints.push_back(m_toMachine(node.Position()));
  if (path.bClosed && path.track.vPoints.size() > 1) path.track.vPoints.pop_back();
  for (; path.nPass <= nPasses && !path.track.vPoints.empty(); ++path.nPass) Append(path);
}

void CutPlanBuilder::AddWithCurves(CutPlanPath path, const JOV_VektPath& source,
                                   const PlanTool& tool) {
  std::vector<Segment> lap;
  source.VisitSegments([&](const JOV_VektPath::Segment& segment) { lap.push_back(Map(segment)); });
  // A path without a length would only prick the material.
  const auto staysAtStart = [&](const Segment& segment) {
    const JOV_BezierCurve& curve = segment.curve;
    return std::ranges::all_of(
        std::array{curve.control1, curve.control2, curve.end},
        [&](Point at) { return IsNear(at, lap.front().curve.start, kNoMove * m_dMillimetre); });
  };
  if (std::ranges::all_of(lap, staysAtStart)) return;
  CheckRoomFor(lap.size() * tool.nPasses);
  path.track.vPoints = {lap.front().curve.start};
  for (int pass = 0; pass < (path.bClosed ? tool.nPasses : 1); ++pass)
    path.vSegments.insert(path.vSegments.end(), lap.begin(), lap.end());

  const bool bWhole = m_Style.nOvercut == PlanStyle::kWholeSegments;
  double left = !path.bClosed || m_Style.nOvercut == PlanStyle::kNoOvercut ? 0
                : bWhole                                                   ? kWholeSegmentOvercut
                                                                           : tool.knife.dOvercut;
  for (size_t i = 0; i < lap.size() && left > 0; ++i) {
    const double length = GetLength(lap[i]);
    path.vSegments.push_back(bWhole || length <= left ? lap[i] : Shorten(lap[i], left));
    left -= length;
  }
  for (; path.nPass <= (path.bClosed ? 1 : tool.nPasses); ++path.nPass) Append(path);
}

Segment CutPlanBuilder::Map(const JOV_VektPath::Segment& segment) const {
  const Point start = m_toMachine(segment.start->Position());
  const Point end = m_toMachine(segment.end->Position());
  if (!segment.IsCurve()) return {{start, start, end, end}};
  return {{start, m_toMachine(segment.control1->Position()),
           m_toMachine(segment.control2->Position()), end},
          true};
}

Polyline CutPlanBuilder::Flatten(const JOV_VektPath& source) const {
  // Rounded to a coarse machine's steps, the ends of needless chords would zigzag.
  const int fewest = m_Style.nCurves == PlanStyle::kFineChords ? 1 : 3;
  Polyline points;
  points.reserve(source.GetNodeCount());
  source.VisitSegments([&](const JOV_VektPath::Segment& segment) {
    CheckRoomFor(points.size());
    if (points.empty()) points.push_back(m_toMachine(segment.start->Position()));
    if (segment.IsCurve())
      AppendChords(points, Map(segment).curve, m_dCurveStep, kChordTolerance * m_dMillimetre,
                   fewest);
    else
      points.push_back(m_toMachine(segment.end->Position()));
  });
  if (points.empty()) return points;

  // Steps too small to have a direction would make the blade swivel. They are measured from the
  // last point kept, so that many of them still add up; the path ends where it did.
  const Point end = points.back();
  size_t kept = 0;
  for (const Point point : points)
    if (!IsNear(point, points[kept], kNoMove * m_dMillimetre)) points[++kept] = point;
  points.resize(kept + 1);
  points.back() = end;
  return points;
}
