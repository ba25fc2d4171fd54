/*
 * Carries paths, stones and whole objects through a point mapping that a derived class supplies. A
 * path is cut into short steps, each is halved until its image is nearly straight, and the polygon
 * that results is fitted with curves again. The first refusal stays in the mapping for good, so
 * the functions that build a change ask for it once, after the leaves are done. WarpInPlace
 * replaces each leaf where it is; WarpIntoGroup collects the images in a new group centred on the
 * sources.
 */
#include "effects/warps/translate_curve.h"

#include <unordered_map>

#include "document/attachments/rhinestones.h"
#include "document/objects/group.h"
#include "document/objects/shape.h"
#include "document/operations/results.h"
#include "document/paths/path_polygons.h"
#include "effects/warps/warped_gradients.h"
#include "geometry/plane.h"
#include "geometry/units.h"

namespace {

using Point = JOV_Point<double>;

/// A kilometre from the page.
constexpr double kFarthestImage = 4e6;
constexpr size_t kMostPoints = 8'000'000;
// Halvings of one step, which thus ends in at most 2^14 = 16,384 pieces even where its image has a
// sharp corner.
constexpr int kDeepest = 14;

// A line gets its control points at its thirds, so that t runs evenly along it: t = 0.25 is a
// quarter of the way.
JOV_BezierCurve GetCurve(const JOV_VektPath::Segment& segment) {
  if (segment.IsCurve()) return segment.GetCurve();
  const Point start = segment.start->Position(), end = segment.end->Position();
  return {start, Interpolate(start, end, 1.0 / 3), Interpolate(start, end, 2.0 / 3), end};
}

}  // namespace

// Keeps the first refusal and counts points over the whole life of the mapping. kNoImage is
// infinite and so counts as too far. The image is returned even then, so callers have to look at
// m_nRefusal before they use it.
Point JOV_VektTranslateCurve::Map(Point point) {
  const Point image = TranslatePoint(point);
  if (!m_nRefusal && !IsNear(image, {}, kFarthestImage)) m_nRefusal = m_nNoImageText;
  if (!m_nRefusal && ++m_nPoints > kMostPoints) m_nRefusal = kRefusalTooWild;
  return image;
}

// Adds the images of what follows `from`, up to `to`. The last of the images has to be that of
// `from`, and end that of `to`. After a refusal, or where the mapping may jump, just the end is
// added.
void JOV_VektTranslateCurve::AddImages(const JOV_BezierCurve& curve, double from, double to,
                                       Point end, int depth, Polygon& images) {
  if (m_bContinuous && depth < kDeepest && !m_nRefusal) {
    const auto getImage = [&](double share) {
      return Map(curve.GetPointAtTFrom(std::lerp(from, to, share)));
    };
    const auto strays = [&](Point image) {
      return GetPointSegmentDistance(image, images.back(), end) > kPolygonTolerance;
    };
    // The middle alone lies on the chord of an S, too.
    if (const Point middle = getImage(0.5);
        strays(middle) || strays(getImage(0.25)) || strays(getImage(0.75))) {
      // The first half has to be done first: it leaves middle as the last image, from which the
      // chord of the second half starts.
      AddImages(curve, from, (from + to) / 2, middle, depth + 1, images);
      return AddImages(curve, (from + to) / 2, to, end, depth + 1, images);
    }
  }
  images.push_back(end);
}

bool JOV_VektTranslateCurve::TranslatePath(const JOV_VektPath& path, JOV_VektPathList& output) {
  Polygon images;
  path.VisitSegments([&](const JOV_VektPath::Segment& segment) {
    const JOV_BezierCurve curve = GetCurve(segment);
    if (images.empty()) images.push_back(Map(curve.start));
    const double length = GetPointDistance(curve.start, curve.control1) +
                          GetPointDistance(curve.control1, curve.control2) +
                          GetPointDistance(curve.control2, curve.end);
    // The control polygon is at least as long as the curve, so the steps average no more than
    // m_fStep: 20 units at a step of 8 make 3 pieces, ending at t = 1/3, 2/3 and 1. A segment
    // without length adds none.
    const double pieces = std::ceil(length / m_fStep);
    for (double piece = 0; piece < pieces && !m_nRefusal; ++piece) {
      const double to = (piece + 1) / pieces;
      AddImages(curve, piece / pieces, to, Map(curve.GetPointAtTFrom(to)), 0, images);
    }
  });
  if (m_nRefusal) return false;
  const size_t before = output.GetPathCount();
  AddPolygon(output, images, path.IsClosed(), GetRefitTolerance(m_rcSource));
  // A dot is too short for a curve.
  if (output.GetPathCount() == before) AddPolygon(output, images, path.IsClosed());
  return true;
}

ObjectPointer JOV_VektTranslateCurve::TranslateStones(const JOV_VektObject& leaf) {
  ObjectPointer stones = MakePlainCopy(leaf);
  MoveStones(*stones, *leaf.GetRhinestoneSettings(), [this](Point middle) {
    // Map has to run before m_nRefusal is read, as this very stone may be the one refused. It then
    // keeps its old place instead of going to infinity.
    const Point image = Map(middle);
    return m_nRefusal ? middle : image;
  });
  return stones;
}

JOV_VektPath JOV_VektTranslateCurve::TranslateLine(Point from, Point to) {
  JOV_VektPath line;
  line.MoveTo(from.x, from.y);
  line.LineTo(to.x, to.y);
  JOV_VektPathList image;
  TranslatePath(line, image);
  return image.IsEmpty() ? JOV_VektPath() : *image.GetPath(0);
}

std::vector<JOV_VektPath> JOV_VektTranslateCurve::TranslateBox() {
  const Polygon corners = RectToPolygon(m_rcSource);
  std::vector<JOV_VektPath> sides;
  for (size_t i = 0; i < corners.size(); ++i)
    sides.push_back(TranslateLine(corners[i], corners[(i + 1) % corners.size()]));
  return sides;
}

JOV_Rect<double> JOV_VektFx::GetBounds(Sources sources) {
  return ComputeBounds(GetSeenLeaves(sources, kCollectEditable | kWithCutFrames));
}

ObjectPointer JOV_VektFx::TranslateObject(const JOV_VektObject& leaf,
                                          JOV_VektTranslateCurve& mapping) {
  if (GetStoneCount(leaf) > 0) return mapping.TranslateStones(leaf);
  ObjectPointer shape = MakeShapeLike(leaf);
  for (const JOV_VektPath* path : GetOperandPaths(leaf))
    mapping.TranslatePath(*path, shape->GetOwnPaths());
  return shape;
}

OperationResult JOV_VektFx::WarpInPlace(Sources sources, JOV_VektTranslateCurve& mapping,
                                        const Cancel& cancel) {
  WarpedGradients gradients;
  const auto warp = [&](const JOV_VektObject& leaf) {
    ObjectPointer image = TranslateObject(leaf, mapping);
    gradients.Add(leaf, *image);
    return image;
  };
  ObjectChange change = RewriteLeaves(sources, warp, cancel);
  if (mapping.GetRefusal()) return OperationResult::Refuse(mapping.GetRefusal());
  // The gradients hold bare pointers to images that the change owns. An empty change owns none, so
  // they must not be followed then.
  if (!change.IsEmpty()) gradients.Follow(mapping);
  return change;
}

OperationResult JOV_VektFx::WarpIntoGroup(Sources sources, JOV_VektTranslateCurve& mapping,
                                          Gathering gathering, const Cancel& cancel) {
  // A first pass makes all the images and keeps them by object id, because the shift depends on
  // the box around all of them.
  std::unordered_map<int64_t, ObjectPointer> images;
  WarpedGradients gradients;
  const JOV_VektObject* front = nullptr;
  JOV_Rect<double> box;
  for (const JOV_VektObject* source : sources)
    for (const JOV_VektObject* leaf : GetSeenLeaves(*source, kCollectEditable | kWithCutFrames)) {
      if (cancel.IsCancelled()) return {};
      const auto& image = images[leaf->GetObjectId()] = TranslateObject(*leaf, mapping);
      gradients.Add(*leaf, *image);
      box = Unite(box, image->GetBounds());
      front = source;
    }
  if (mapping.GetRefusal()) return OperationResult::Refuse(mapping.GetRefusal());
  if (!front) return {};
  gradients.Follow(mapping);
  if (gathering.bKeepGuides)
    for (const JOV_VektPath& guide : gathering.guides) box = Unite(box, guide.GetCurveBounds());
  // Sources centred on (100, 50) and images centred on (0, 0) give a shift of (100, 50). Guides
  // count towards the images' box just when they are kept.
  const Point way = GetBounds(sources).Center() - box.Center();
  const Matrix3x3 shift = Matrix3x3::Translation(way.x, way.y);

  ObjectPointer group = std::make_unique<JOV_VektObjectGroup>();
  group->SetName(gathering.name);
  ObjectChange change = RewriteLeaves(sources, [&](const JOV_VektObject& leaf) -> Rewritten {
    ObjectPointer image = std::move(images[leaf.GetObjectId()]);
    if (!image) image = TranslateObject(leaf, mapping);  // the line that a frame has become
    image->TransformPathsInPlace(shift);
    if (IsMasked(leaf)) return image;
    if (image->GetPathCount() > 0) group->AddChild(std::move(image));
    return nullptr;
  });

  for (JOV_VektPath& guide : gathering.guides) guide.TransformAndBake(shift);
  if (gathering.bKeepGuides) {
    JOV_VektObject& outline = *group->AddChild(std::make_unique<JOV_VektObjectShape>());
    for (const JOV_VektPath& guide : gathering.guides) AddCopy(outline.GetOwnPaths(), guide);
    outline.SetFillType(FillType::kNone);
    outline.SetStrokeType(StrokeType::kColor);
    outline.SetStrokeColor(JOV_Color::kBlack);
  } else {
    change.guides = std::move(gathering.guides);
  }
  change.Add(ObjectChange::kAboveSource, front, std::move(group));
  return change;
}
