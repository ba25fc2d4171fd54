/*
 * Fits the gradients of warped shapes to their images. Add sorts the images by the line of their
 * gradient and gathers the box of their sources, measured along that line. Follow finds how the
 * mapping turns or mirrors the box, measures the images in that new direction and transforms each
 * gradient from the old box to the new. Calls of Add come before Follow, as shapes with the same
 * line share one box.
 */
#include "effects/warps/warped_gradients.h"

#include "document/paths/path_polygons.h"
#include "geometry/plane.h"

namespace {

using Box = JOV_Rect<double>;
using Point = JOV_Point<double>;

/// Its x axis runs along a way, and its y axis to the right or the left of that.
Matrix3x3 MakeFrame(Point way, bool bMirrored = false) {
  // Without a length, as when a gradient's two ends coincide, the page's x axis stands in.
  const Point x = Length(way) > 0 ? Unit(way) : Point(1, 0),
              y = Point(-x.y, x.x) * (bMirrored ? -1 : 1);
  return Matrix3x3::Affine(x.x, x.y, y.x, y.y, 0, 0);
}

Box Measure(const JOV_VektObject& leaf, const Matrix3x3& frame) {
  Box box;
  for (const JOV_VektPath* path : GetOperandPaths(leaf))
    box = Unite(box, path->GetCurveBounds(frame.Inverse()));
  return box;
}

/// Which way the image of a straight line runs on the whole, however it is bent.
Point GetWay(const JOV_VektTranslateCurve& mapping, Point from, Point to) {
  constexpr int kPairs = 16;
  Point way;
  for (int i = 1; i <= kPairs; ++i) {
    const double aside = 0.5 * i / kPairs;
    // The pairs lie evenly about the middle, and wider ones weigh more. A pair without a finite
    // image is left out.
    const Point step = mapping.TranslatePoint(Interpolate(from, to, 0.5 + aside)) -
                       mapping.TranslatePoint(Interpolate(from, to, 0.5 - aside));
    if (std::isfinite(step.x) && std::isfinite(step.y)) way = way + step * aside;
  }
  return way;
}

}  // namespace

void WarpedGradients::Add(const JOV_VektObject& leaf, JOV_VektObject& image) {
  const JOV_VektGradient* gradient = image.GetAppearance().gradient.Get();
  if (!gradient || image.GetPathCount() == 0) return;
  const JOV_VektGradient::Points& points = gradient->GetPoints();
  const bool isRadial = gradient->GetKind() == JOV_VektGradient::kRadial;
  const Point from = isRadial ? points.end : points.start,
              to = isRadial ? points.endRadius : points.end;
  Part& part = m_mapParts[{from.x, from.y, to.x, to.y}];
  if (part.images.empty()) part.frame = MakeFrame(to - from);
  part.box = Unite(part.box, Measure(leaf, part.frame));
  part.images.push_back(&image);
}

void WarpedGradients::Follow(const JOV_VektTranslateCurve& mapping) const {
  for (const auto& [line, part] : m_mapParts) {
    const auto getWay = [&](Point from, Point to) {
      return GetWay(mapping, part.frame.Map(from), part.frame.Map(to));
    };
    const Box& box = part.box;
    const Point middle = box.Center();
    const Point along = getWay({box.left, middle.y}, {box.right, middle.y});
    const Point across = getWay({middle.x, box.top}, {middle.x, box.bottom});
    // The source's frame is not mirrored, so a negative cross product means that the mapping
    // turned the picture over.
    const Matrix3x3 frame = MakeFrame(along, Cross(along, across) < 0);
    Box now;
    for (const JOV_VektObject* image : part.images) now = Unite(now, Measure(*image, frame));
    const Matrix3x3 growth = MapBox(box, now);
    for (JOV_VektObject* image : part.images) {
      JOV_VektGradient gradient = *image->GetAppearance().gradient;
      // Applied from left to right: into the source's frame, from the old box to the new, out
      // through the new frame. A box 2 wide that became 4 wide doubles the gradient along its
      // line.
      gradient.Transform(part.frame.Inverse() * growth * frame);
      image->SetGradient(&gradient);
    }
  }
}
