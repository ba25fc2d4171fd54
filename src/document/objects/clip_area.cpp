#include "document/objects/clip_area.h"

#include <algorithm>
#include <cmath>
#include <iterator>

#include "document/attachments/settings.h"
#include "document/drawing/painting.h"
#include "document/objects/seen.h"
#include "document/operations/split.h"
#include "document/paths/path_polygons.h"
#include "geometry/plane.h"

namespace {

using Object = JOV_VektObject;
using Point = JOV_Point<double>;
using Rect = JOV_Rect<double>;

/// A line that runs along the edge is seen, however its points were rounded.
constexpr double kSlack = 0.03;

/// Open paths of a frame count as closed, as they do for a fill.
void AddFrame(const Object& frame, bool bWithHidden, Polygons& area) {
  if (frame.IsHiddenWithChildren() && !bWithHidden) return;
  for (const auto& child : frame.GetChildren()) AddFrame(*child, bWithHidden, area);
  if (frame.IsContainer()) return;
  Polygons outlines;
  frame.VisitShownPaths(
      [&](const JOV_VektPath& path) { outlines.push_back(PathToPolyline(path)); });
  const bool isOddEven = frame.GetAppearance().fillRule != ObjectFillRule::kWinding;
  polygons::Append(area, polygons::Clean(outlines, isOddEven));
}

/// The inside of its closed paths is painted, or what lies in them as a frame. What isn't painted
/// at all is there to cut something out.
bool IsArea(const Object& leaf) {
  const Painting painting = GetPainting(leaf);
  return leaf.GetKind() == Object::kImage || IsInClipFrame(leaf) ||
         painting.fill != FillType::kNone || !painting.isStroked;
}

/// An outline that is the same within a box, but for a part of it that doesn't matter. Corners that
/// lie beyond one side of the box, or in that part, between two such neighbours are left out.
Polygon Thin(const Polygon& outline, const Rect& box, const Rect& part = {}) {
  const auto getSides = [&](Point p) {
    return int(p.x < box.left) | int(p.x > box.right) << 1 | int(p.y < box.top) << 2 |
           int(p.y > box.bottom) << 3 | int(part.Contains(p)) << 4;
  };
  Polygon kept;
  for (const Point point : outline) {
    if (kept.size() >= 2 && getSides(point) & getSides(kept.back()) & getSides(kept.end()[-2]))
      kept.pop_back();
    kept.push_back(point);
  }
  return kept;
}

/// What lies in both. A small shape doesn't pay for all of a large frame.
Polygons Intersect(const Polygons& shape, Polygons frame) {
  const Rect box = Grown(polygons::GetBounds(shape), 1);
  for (Polygon& outline : frame) outline = Thin(outline, box);
  return polygons::Combine(shape, frame, polygons::Operation::kIntersection);
}

/// A path as lines that add the same to the box around what is seen.
JOV_VektPath Thin(const JOV_VektPath& path, const Rect& box, const Rect& part) {
  Polygon outline;
  path.VisitSegments([&](const JOV_VektPath::Segment& segment) {
    if (outline.empty()) outline.push_back(segment.start->Position());
    if (segment.IsCurve() && box.Touches(segment.GetBox()) && !part.Contains(segment.GetBox()))
      AppendCurve(outline, segment.GetCurve(), kPolygonTolerance);
    else
      outline.push_back(segment.end->Position());
  });
  JOV_VektPath thin;
  for (const Point point : Thin(outline, box, part)) thin.LineTo(point.x, point.y);
  if (path.IsClosed()) thin.Close();
  return thin;
}

Rect IncludeSeenNodes(const std::vector<const JOV_VektPath*>& paths, const ClipArea& area,
                      Rect box) {
  for (const JOV_VektPath* path : paths)
    for (const JOV_VektPoint& node : path->GetNodes()) {
      const Rect place{node.m_dX, node.m_dY, node.m_dX, node.m_dY};
      if (!node.IsControlPoint() && !box.Contains(place) &&
          area.Judge(Grown(place, 2 * kSlack)) == ClipArea::kSeen)
        box = Unite(box, place);
    }
  return box;
}

/// Gives back the exact sides that were lost on the grid of polygons.
Rect Snap(Rect box, const Rect& exact) {
  for (double Rect::*side : {&Rect::left, &Rect::top, &Rect::right, &Rect::bottom})
    if (std::abs(box.*side - exact.*side) < 2 * kSlack) box.*side = exact.*side;
  return box;
}

/// One that isn't whole is none. It has two halves, or both are the same path.
bool ShowsStone(const PolygonRegion& region, const JOV_VektPath& half, const JOV_VektPath& other) {
  const Rect box = Unite(half.GetCurveBounds(), other.GetCurveBounds());
  return region.Contains(box.Center()) &&
         std::ranges::none_of(region.GetEdgesNear(box), [&box](const auto& edge) {
           return GetPointSegmentDistance(box.Center(), edge.start, edge.end) < box.Width() / 2;
         });
}

Rect GetOwnBounds(const Object& leaf, bool bOutput) {
  return bOutput ? leaf.GetOutputBounds() : leaf.GetBounds();
}

}  // namespace

struct ClipArea::Shape {
  Shape(Polygons clean, const Rect& frame)
      : area(std::move(clean)),
        box(Snap(polygons::GetBounds(area), frame)),
        region(polygons::Offset(area, kSlack, {polygons::Join::kMiter})) {}

  Polygons area;
  Rect box;
  PolygonRegion region;  // with the slack
};

struct ClipArea::Frame {
  ClipArea outer;
  const Object& object;
  bool isWithHidden;
  std::optional<Shape> shape;
};

ClipArea ClipArea::Around(const Object& object) {
  const Object* parent = object.GetParent();
  if (!parent) return {};
  return IsClipFrame(object) ? Around(*parent) : Around(*parent).Within(*parent);
}

ClipArea ClipArea::Within(const Object& container, bool bWithHidden) const {
  const Object* frame = GetClipFrame(container);
  if (!frame || container.GetClipType() != Object::kClipPath) return *this;
  ClipArea inner;
  inner.m_pFrame = std::make_shared<Frame>(*this, *frame, bWithHidden);
  return inner;
}

const ClipArea::Shape& ClipArea::GetShape() const {
  auto& [outer, object, isWithHidden, shape] = *m_pFrame;
  if (shape) return *shape;
  Polygons area;
  AddFrame(object, isWithHidden, area);
  if (!outer.IsEverywhere())
    area = Intersect(area, outer.GetShape().area);
  else if (object.IsContainer())
    area = polygons::Clean(area);
  return shape.emplace(std::move(area), object.GetBounds());
}

bool ClipArea::Shows(Point point) const {
  return IsEverywhere() || GetShape().region.Contains(point);
}

ClipArea::Sight ClipArea::Judge(const Rect& box) const {
  if (IsEverywhere()) return kSeen;
  const Shape& shape = GetShape();
  if (shape.area.empty() || !shape.box.Touches(Grown(box, kSlack))) return kUnseen;
  if (!shape.region.GetEdgesNear(box).empty()) return kAtTheEdge;
  return Shows(box.Center()) ? kSeen : kUnseen;
}

bool ClipArea::Divide(const Object& leaf, const std::vector<const JOV_VektPath*>& paths,
                      Polygons& area, Paths& lines) const {
  // Copies are those of an outline.
  const JOV_VektPathList* list = paths.empty() ? nullptr : paths[0]->GetList();
  const bool isOutline = !list || list == &leaf.GetPathList();
  if (const auto* stones = leaf.GetRhinestoneSettings(); stones && !isOutline) {
    const size_t parts = stones->bSplitCircles ? 2 : 1;
    for (size_t i = 0; i < paths.size(); i += parts)
      if (ShowsStone(GetShape().region, *paths[i], *paths[i + parts - 1]))
        for (size_t part = 0; part < parts; ++part) lines.push_back(*paths[i + part]);
    return lines.size() < paths.size();
  }
  // An attachment that fills an outline needs its area, whatever is drawn in it.
  const bool isFilledIn = isOutline && leaf.GetAttachment() && !leaf.GetPierceSettings();
  const bool isArea = isFilledIn || IsArea(leaf);
  bool isChanged = false;
  std::vector<const JOV_VektPath*> closed;
  for (const JOV_VektPath* path : paths) {
    if (path->IsPierce()) {
      JOV_VektPath holes = *path;
      isChanged |= 0 < std::erase_if(holes.EditNodes(),
                                     [this](const auto& hole) { return !Shows(hole.Position()); });
      if (!holes.IsEmpty()) lines.push_back(std::move(holes));
    } else if (isArea && path->IsClosed()) {
      closed.push_back(path);
    } else if (const Sight sight = Judge(path->GetCurveBounds()); sight != kAtTheEdge) {
      isChanged |= sight == kUnseen;
      if (sight == kSeen) lines.push_back(*path);
    } else {
      Paths pieces = ClipToRegion(*path, GetShape().region, true);
      if (pieces.size() != 1 ||
          !std::ranges::equal(pieces[0].GetNodes(), path->GetNodes(), {}, &JOV_VektPoint::Position,
                              &JOV_VektPoint::Position)) {
        isChanged = true;
        // A line that only touches the edge leaves a crumb in the slack.
        std::erase_if(pieces, [](const JOV_VektPath& piece) {
          return piece.GetCurveBounds().Width() + piece.GetCurveBounds().Height() < 4 * kSlack;
        });
      }
      std::ranges::move(pieces, std::back_inserter(lines));
    }
  }
  if (closed.empty()) return isChanged;
  Polygons whole = GetEnclosedArea(leaf, closed), atEdge;
  const double size = polygons::GetArea(whole);
  // Of a map most outlines lie well inside, and needn't be intersected.
  for (Polygon& outline : whole)
    if (const Sight sight = Judge(polygons::GetBounds({outline})); sight != kUnseen)
      (sight == kSeen ? area : atEdge).push_back(std::move(outline));
  if (!atEdge.empty()) polygons::Append(area, Intersect(atEdge, GetShape().area));
  return isChanged || area.empty() || size - polygons::GetArea(area) > kSlack;
}

std::optional<ClipArea::Paths> ClipArea::Clip(const Object& leaf,
                                              const std::vector<const JOV_VektPath*>& paths) const {
  Rect box;
  for (const JOV_VektPath* path : paths) box = Unite(box, path->GetCurveBounds());
  const Sight sight = Judge(box);
  if (sight == kSeen) return std::nullopt;
  Polygons area;
  Paths seen;
  if (sight == kAtTheEdge && !Divide(leaf, paths, area, seen)) return std::nullopt;
  JOV_VektPathList fitted;
  AddPolygons(fitted, area, kRefitTolerance, paths);
  for (const auto& path : fitted.GetPaths()) seen.push_back(*path);
  return seen;
}

Rect ClipArea::GetBounds(const Object& object, bool bOutput) const {
  Rect box;
  std::vector<std::pair<const Object*, ClipArea>> atEdge;
  const unsigned flags = kWithPictures | (bOutput ? unsigned(kWithCutFrames) : 0);
  VisitSeen(
      object, flags,
      [&](const auto& seen) {
        const Rect own = GetOwnBounds(seen.leaf, bOutput);
        if (own == Rect{} || (box != Rect{} && box.Contains(own))) return;
        const ClipArea& area = seen.area;
        const Sight sight = area.Judge(own);
        if (sight == kSeen) box = Unite(box, own);
        if (sight == kAtTheEdge) atEdge.emplace_back(&seen.leaf, area);
      },
      *this);
  // These come last, for then most of them can't add anything.
  for (const auto& [leaf, area] : atEdge) area.IncludeSeenPart(*leaf, bOutput, box);
  return box;
}

void ClipArea::IncludeSeenPart(const Object& leaf, bool bOutput, Rect& box) const {
  const Rect own = GetOwnBounds(leaf, bOutput), &clip = GetShape().box;
  const Rect most{std::max(own.left, clip.left), std::max(own.top, clip.top),
                  std::min(own.right, clip.right), std::min(own.bottom, clip.bottom)};
  if (box != Rect{} && box.Contains(most)) return;
  std::vector<const JOV_VektPath*> paths;
  const auto add = [&paths](const JOV_VektPath& path) { paths.push_back(&path); };
  bOutput ? leaf.VisitOutputPaths(add) : leaf.VisitShownPaths(add);
  Paths shorter;
  if (!bOutput || !leaf.GetAttachment()) {
    const Rect reach = Grown(most, 1);
    std::erase_if(paths, [&](const auto* path) { return !reach.Touches(path->GetCurveBounds()); });
    // Most of a drawing lies between a few of its nodes, and only the rest has to be divided.
    box = IncludeSeenNodes(paths, *this, box);
    for (const JOV_VektPath* path : paths)
      if (!path->IsPierce() && !box.Contains(path->GetCurveBounds()))
        shorter.push_back(Thin(*path, reach, box));
    paths.clear();
    std::ranges::for_each(shorter, add);
  }
  Polygons area;
  Paths lines;
  Divide(leaf, paths, area, lines);
  Rect seen = polygons::GetBounds(area);
  for (const JOV_VektPath& line : lines) seen = Unite(seen, line.GetCurveBounds());
  if (seen != Rect{}) box = Unite(box, Snap(Snap(seen, clip), own));
}
