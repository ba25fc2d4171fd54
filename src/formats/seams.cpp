/*
 * Cuts an outline apart wherever a straight line is later run back over, and drops both lines.
 * Part walks the segments once and keeps those not yet parted as a stack; a line that retraces an
 * open one takes everything above it off as a part of its own. PartSeams does this for the shape's
 * own paths and swaps them for the result only if at least one was parted, so otherwise the shape
 * isn't touched.
 */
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

bool IsDiscAround(const Outline& outline, Point middle) {
  JOV_VektPath path;
  for (const OutlineSegment& segment : outline) AppendSegment(path, segment);
  const JOV_Rect<double> box = path.GetCurveBounds();
  // The centre may be off by a hundredth of the longer side, which is 2 for a box 200 wide.
  return std::ranges::none_of(outline, &OutlineSegment::bStraight) &&
         IsNear(middle, box.Center(), std::max(box.Width(), box.Height()) / 100);
}

/// Without its seams the outline is these; nothing if it has none, or one that has to stay.
std::vector<Outline> Part(const Outline& outline, const PolygonRegion& lines) {
  std::vector<Outline> parts;
  Outline open;                  // what no seam has parted yet
  PointGrid middles(kRounding);  // of its straight lines, and of some that have gone
  for (auto back = outline.begin(); back != outline.end(); ++back) {
    // The ends are swapped, so that a line running back compares equal to the open one it
    // retraces.
    const Point start = back->curve.end, end = back->curve.start, middle = (start + end) * 0.5;
    std::optional<size_t> there;
    const auto compare = [&](size_t line) {
      limits::Check();  // all lines may lie in one place
      // The grid still holds indices of lines that have left the stack. Such an index may lie past
      // the end or mean another segment by now, so both ends are compared again.
      if (line < open.size() && open[line].bStraight &&
          IsNear(open[line].curve.start, start, kRounding) &&
          IsNear(open[line].curve.end, end, kRounding))
        there = std::max(there, std::optional(line));
    };
    if (back->bStraight) middles.VisitNear(middle, compare);
    if (!there) {
      if (back->bStraight) middles.Add(middle, open.size());
      open.push_back(*back);
      continue;
    }
    Outline inner(open.begin() + *there + 1, open.end());
    open.resize(*there);
    // For a ring of four curves, a line, four curves and the line back, `there` is 4 at the last
    // segment: four curves go to `inner` and four stay outside.
    const size_t outerSize = open.size() + (outline.end() - back - 1);
    const bool isSlit = inner.size() < 2 || outerSize < 2;
    const auto isInDisc = [&] {
      Outline outer(back + 1, outline.end());
      outer.insert(outer.end(), open.begin(), open.end());
      return IsDiscAround(inner, start) || IsDiscAround(outer, end);
    };
    // One slit that has to stay keeps the whole outline as it was, even if parts were found
    // before.
    if ((isSlit && !isInDisc()) ||
        !lines.GetEdgesNear(Grown(BoxBetween(middle, middle), kRounding)).empty())
      return {};
    if (!isSlit || outerSize < 2) parts.push_back(std::move(inner));
    if (outerSize < 2) return parts;
  }
  if (open.size() < outline.size()) parts.push_back(std::move(open));
  return parts;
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
