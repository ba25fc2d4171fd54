#include "formats/seams.h"

#include <algorithm>
#include <optional>

#include "document/objects/object.h"
#include "document/operations/repeated_cuts.h"
#include "document/paths/path_polygons.h"
#include "foundation/limits.h"
#include "geometry/plane.h"
#include "geometry/point_grid.h"

namespace {

using Point = JOV_Point<double>;
using Outline = std::vector<OutlineSegment>;

Outline GetOutline(const JOV_VektPath& path) {
  Outline outline;
  path.VisitSegments([&outline](const JOV_VektPath::Segment& segment) {
    const Point start = segment.start->Position(), end = segment.end->Position();
    if (segment.IsCurve())
      outline.push_back({segment.GetCurve()});
    else if (!IsNear(start, end, kRounding))
      outline.push_back({{start, start, end, end}, true});
  });
  return outline;
}

/// The two lines of the first seam that ends.
std::optional<std::pair<size_t, size_t>> FindSeam(const Outline& outline) {
  PointGrid middles(kRounding);
  std::optional<size_t> there;
  for (size_t back = 0; back < outline.size(); ++back) {
    const auto& [curve, isStraight] = outline[back];
    if (!isStraight) continue;
    const Point middle = (curve.start + curve.end) * 0.5;
    middles.VisitNear(middle, [&](size_t line) {
      limits::Check();  // all lines may lie in one place
      if (IsNear(outline[line].curve.start, curve.end, kRounding) &&
          IsNear(outline[line].curve.end, curve.start, kRounding))
        there = line;
    });
    if (there) return std::pair(*there, back);
    middles.Add(middle, back);
  }
  return std::nullopt;
}

bool IsDiscAround(const Outline& outline, Point middle) {
  JOV_VektPath path;
  for (const OutlineSegment& segment : outline) AppendSegment(path, segment);
  const JOV_Rect<double> box = path.GetCurveBounds();
  return std::ranges::none_of(outline, &OutlineSegment::bStraight) &&
         IsNear(middle, box.Center(), std::max(box.Width(), box.Height()) / 100);
}

/// Without its seams the outline is these; nothing if it has none, or one that has to stay.
std::vector<Outline> Part(Outline outline, const PolygonRegion& lines) {
  std::vector<Outline> parts;
  for (bool isParted = false;; isParted = true) {
    const auto seam = FindSeam(outline);
    if (!seam || !limits::Step(1 + outline.size() / 16)) {
      if (isParted) parts.push_back(std::move(outline));
      return parts;
    }
    const auto there = outline.begin() + seam->first, back = outline.begin() + seam->second;
    const Point start = there->curve.start, end = there->curve.end, middle = (start + end) * 0.5;
    Outline inner(there + 1, back), outer(back + 1, outline.end());
    outer.insert(outer.end(), outline.begin(), there);
    const bool isSlit = inner.size() < 2 || outer.size() < 2;
    if ((isSlit && !IsDiscAround(inner, start) && !IsDiscAround(outer, end)) ||
        !lines.GetEdgesNear(Grown(BoxBetween(middle, middle), kRounding)).empty())
      return {};
    if (!isSlit) parts.push_back(inner);
    outline = outer.size() < 2 ? inner : outer;
  }
}

}  // namespace

void PartSeams(JOV_VektObject& shape, const PolygonRegion& lines) {
  JOV_VektPathList parted;
  bool isParted = false;
  for (const auto& path : shape.GetOwnPaths().GetPaths()) {
    const std::vector<Outline> parts = Part(GetOutline(*path), lines);
    for (const Outline& part : parts) AddSegments(parted, part, true);
    if (parts.empty()) AddCopy(parted, *path);
    isParted |= !parts.empty();
  }
  if (!isParted) return;
  shape.GetOwnPaths().Clear();
  shape.GetOwnPaths().AppendCopies(parted);
}
