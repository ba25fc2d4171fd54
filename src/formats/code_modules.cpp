#include "formats/code_modules.h"

#include <algorithm>
#include <optional>
#include <ranges>
#include <span>

#include "document/objects/artwork.h"
#include "document/operations/repeated_cuts.h"
#include "document/paths/path_polygons.h"
#include "foundation/limits.h"
#include "geometry/plane.h"

namespace {

using Object = JOV_VektObject;
using Point = JOV_Point<double>;
using Rect = JOV_Rect<double>;

constexpr double kSlack = 0.05;
constexpr size_t kFewestStrokes = 15;  // of a code

/// A shape that is painted as nothing but upright rectangles.
struct Bars {
  Object* shape;
  std::vector<Rect> boxes;
  bool areStrokes;
  bool areUpright;  // strokes, which then all are
};
using Run = std::span<const Bars>;

std::optional<Rect> FindBox(const JOV_VektPath& path, std::optional<double> strokeWidth) {
  const Rect box = path.GetCurveBounds();
  const auto places = std::views::transform(path.GetNodes(), &JOV_VektPoint::Position);
  if (!strokeWidth) return AreCornersOf(box, places, kSlack) ? std::optional(box) : std::nullopt;
  const double half = *strokeWidth / 2;
  if (places.size() != 2 || std::min(box.Width(), box.Height()) > kSlack) return std::nullopt;
  return box.Width() > box.Height() ? Rect{box.left, box.top - half, box.right, box.bottom + half}
                                    : Rect{box.left - half, box.top, box.right + half, box.bottom};
}

std::optional<Bars> FindBars(Object& shape) {
  const JOV_VektAppearance& look = shape.GetAppearance();
  const bool areStrokes = !shape.HasFill();
  const bool isPlain =
      shape.GetKind() == Object::kShape && shape.CanBeCut() &&
      look.cutDrawType == CutDrawType::kCut && !shape.GetDashSettings() &&
      (areStrokes ? look.strokeType == StrokeType::kColor && look.strokeCap == StrokeCap::kButt
                  : look.fillType == FillType::kColor && !shape.HasStroke());
  if (!isPlain) return std::nullopt;
  Bars bars{&shape, {}, areStrokes, false};
  for (const auto& path : shape.GetOwnPaths().GetPaths()) {
    const auto box = FindBox(*path, areStrokes ? std::optional(look.strokeWidth) : std::nullopt);
    const Rect line = path->GetCurveBounds();
    const bool isUpright = areStrokes && line.Width() < line.Height();
    if (bars.boxes.empty()) bars.areUpright = isUpright;
    if (!box || isUpright != bars.areUpright) return std::nullopt;
    bars.boxes.push_back(*box);
  }
  return bars;
}

/// Whether the shape goes on with a row of others: it is painted and clipped alike, and rectangles
/// lie on the grid of the first, as modules do. One larger than those that touch in a code is a bar
/// beside it.
bool GoesOn(Run run, const Bars& next) {
  constexpr double kRounding = 0.1, kLargest = 25;
  const Bars &first = run.front(), &last = run.back();
  const JOV_VektAppearance &look = first.shape->GetAppearance(),
                           &other = next.shape->GetAppearance();
  if (first.areStrokes != next.areStrokes || first.areUpright != next.areUpright ||
      FindClipping(*first.shape) != FindClipping(*next.shape))
    return false;
  if (first.areStrokes) return look.strokeColor == other.strokeColor;
  const Rect &from = last.boxes[0], &box = next.boxes[0];
  const double module = std::min(first.boxes[0].Width(), first.boxes[0].Height());
  return look.fillColor == other.fillColor && look.fillAlpha == other.fillAlpha &&
         box.Width() * box.Height() < kLargest * module * module &&
         std::ranges::all_of(
             std::array{box.left - from.left, box.top - from.top, box.Width(), box.Height()},
             [module](double length) {
               return std::abs(std::remainder(length, module)) < kRounding * module;
             });
}

/// How long all edges are across and down.
Point GetSides(const Polygons& area) {
  Point sides;
  for (const Polygon& edge : area)
    for (size_t i = 0; i < edge.size(); ++i) {
      const Point side = edge[(i + 1) % edge.size()] - edge[i];
      sides = sides + Point{std::abs(side.x), std::abs(side.y)};
    }
  return sides;
}

/// Rectangles that share sides; of strokes the long ones, since a line may be drawn in pieces.
/// Those that lie on each other are none.
bool AreSideBySide(const Bars& bars, const Polygons& outlines, const Polygons& area) {
  constexpr double kMostLeft = 0.95, kMostCovered = 1.05;
  if (polygons::GetArea(outlines) > kMostCovered * polygons::GetArea(area)) return false;
  const Point apart = GetSides(outlines), united = GetSides(area);
  const bool areAcross = united.x < kMostLeft * apart.x, areDown = united.y < kMostLeft * apart.y;
  if (!bars.areStrokes) return areAcross || areDown;
  return outlines.size() >= kFewestStrokes && (bars.areUpright ? areDown : areAcross);
}

/// The squares within each other by which readers find a QR code.
bool HasFinder(const Polygons& area) {
  constexpr double kModules = 7, kRounding = 0.05;
  std::vector<Rect> squares;
  for (const Polygon& edge : area) {
    const Rect box = polygons::GetBounds({edge});
    if (edge.size() == 4 && std::abs(box.Width() / box.Height() - 1) < kRounding)
      squares.push_back(box);
  }
  return std::ranges::any_of(squares, [&](const Rect& outer) {
    limits::Check(1 + squares.size() / 64);
    const double module = outer.Width() / kModules;
    return std::ranges::all_of(std::array{1, 2}, [&](int ring) {
      return std::ranges::any_of(squares, [&](const Rect& inner) {
        return AreEdgesNear(inner, Grown(outer, -ring * module), module * 4 * kRounding);
      });
    });
  });
}

/// Strokes beside each other and not far apart, some of them and of the gaps wider than others. The
/// lines of a ruler or a page of stripes are evenly spaced.
bool IsBarcode(Run run) {
  constexpr double kWider = 1.5, kWidestGap = 6;  // in widths of the thinnest
  std::vector<Rect> bars;
  for (const Bars& lines : run)
    for (const Rect& box : lines.boxes)
      bars.push_back(run[0].areUpright ? box : Rect{box.top, box.left, box.bottom, box.right});
  std::ranges::sort(bars, {}, &Rect::left);
  const auto [thinnest, widest] = std::ranges::minmax(std::views::transform(bars, &Rect::Width));
  Rect common = bars[0];
  double narrowest = kWidestGap * thinnest, broadest = 0;
  for (size_t i = 1; i < bars.size(); ++i) {
    common = {0, std::max(common.top, bars[i].top), 1, std::min(common.bottom, bars[i].bottom)};
    const double gap = bars[i].left - bars[i - 1].right;
    if (common.IsEmpty() || gap < 0 || gap > kWidestGap * thinnest) return false;
    narrowest = std::min(narrowest, gap);
    broadest = std::max(broadest, gap);
  }
  return bars.size() >= kFewestStrokes && widest > kWider * thinnest &&
         broadest > kWider * narrowest;
}

/// The first shape becomes all that is seen of them.
void Unite(Run run, const Polygons& area) {
  Object& shape = *run[0].shape;
  const JOV_VektAppearance look = shape.GetAppearance();
  if (run[0].areStrokes) {
    shape.SetFillType(FillType::kColor);
    shape.SetFillColor(look.strokeColor);
    shape.SetFillAlpha(look.strokeAlpha);
    shape.SetStrokeType(StrokeType::kNone);
  }
  shape.SetFillRule(ObjectFillRule::kWinding);
  shape.GetOwnPaths().Clear();
  AddPolygons(shape.GetOwnPaths(), area);
  std::vector<Object*> others;
  for (const Bars& bars : run.subspan(1)) others.push_back(bars.shape);
  TakeOut(others);
}

void Review(Run run) {
  constexpr size_t kMostBars = 40'000;
  // The clipper may leave neighbours that share an edge apart.
  constexpr double kOverlap = 0.01;
  Polygons outlines, areas;
  for (const Bars& bars : run) {
    const size_t first = outlines.size();
    for (const Rect& box : bars.boxes) outlines.push_back(RectToPolygon(box));
    if (outlines.size() > kMostBars) return;
    polygons::Append(areas, bars.areStrokes
                                ? Polygons(outlines.begin() + long(first), outlines.end())
                                : GetShownArea(*bars.shape));
  }
  if (outlines.size() < 2) return;
  const Polygons area =
      polygons::Offset(polygons::Clean(areas), kOverlap, {polygons::Join::kMiter});
  // Of a sheet to cut apart the last row may be short.
  const bool isAlone = run.size() == 1, isSheet = area.size() == 1 && area[0].size() <= 6;
  if (HasFinder(area) || (run[0].areStrokes && IsBarcode(run)) ||
      (isAlone && !isSheet && AreSideBySide(run[0], outlines, area)))
    return Unite(run, area);
  for (size_t i = 0; i < run.size() && !isAlone; ++i) Review(run.subspan(i, 1));
}

}  // namespace

void UniteModules(Object& artwork) {
  constexpr double kSeconds = 5;
  std::vector<Object*> leaves;
  artwork.VisitLeaves([&leaves](Object& leaf) { leaves.push_back(&leaf); });
  limits::RunBeside(limits::Budget::ForSeconds(kSeconds), [&] {
    std::vector<Bars> run;
    for (Object* leaf : leaves) {
      std::optional<Bars> bars = FindBars(*leaf);
      if (!run.empty() && !(bars && GoesOn(run, *bars))) {
        Review(run);
        run.clear();
      }
      if (bars) run.push_back(std::move(*bars));
    }
    Review(run);
  });
}
