#include "document/operations/repeats_anew.h"

#include <optional>

#include "document/objects/seen.h"
#include "document/operations/repeated_cuts.h"
#include "document/paths/path_polygons.h"
#include "document/paths/row_index.h"
#include "geometry/plane.h"
#include "geometry/units.h"

namespace {

using Object = JOV_VektObject;
using Point = JOV_Point<double>;
using Rect = JOV_Rect<double>;

/// Finds boxes without looking at those at other heights.
class Boxes {
 public:
  explicit Boxes(std::vector<Rect> boxes) : m_vBoxes(std::move(boxes)), m_Rows(GetRows(m_vBoxes)) {}

  /// Calls `visit` with the numbers of those that touch another until it answers true, and tells
  /// whether it did.
  template <class Visit>
  bool AnyAt(const Rect& box, Visit&& visit) const {
    return m_Rows.AnyIn({box.top, box.bottom}, [&](uint32_t number) {
      return m_vBoxes[number].Touches(box) && visit(number);
    });
  }

 private:
  static RowIndex GetRows(const std::vector<Rect>& boxes) {
    std::vector<RowIndex::Range> rows;
    rows.reserve(boxes.size());
    for (const Rect& box : boxes) rows.push_back({box.top, box.bottom});
    return RowIndex(rows);
  }

  std::vector<Rect> m_vBoxes;
  RowIndex m_Rows;
};

const Rect& GetBox(const Object& shape) { return shape.GetOwnPaths().GetCurveBounds(); }
double GetLongerSide(const Object& shape) {
  return std::max(GetBox(shape).Width(), GetBox(shape).Height());
}

/// Where the nearest clip around an object lets it be seen.
Rect GetClipBox(const Object& object) {
  const Object* group = FindClipping(object);
  return group ? group->GetChildren().back()->GetBounds()
               : Rect{-kFarthest, -kFarthest, kFarthest, kFarthest};
}

/// A blade makes one cut of lines that lie closer.
constexpr double kSameCut = 0.005 * kDocumentUnitsPerInch;

/// How far from the edge that it repeats a shape may lie, here and there and on average.
struct Reach {
  double farthest;
  double average;
};

/// A little farther than at the import, so that no small edit changes what is cut, and the same in
/// a design of any size. A line that the user sets beside an edge is cut.
Reach GetReach(const Object& repeat) {
  const double side = GetLongerSide(repeat);
  if (repeat.HasFill()) return {std::max(kSameCut, side * 0.001), std::max(kSameCut, side * 0.001)};
  return {std::max(kDocumentUnitsPerInch / 20, side * 0.05), std::max(kSameCut, side * 0.012)};
}

/// The edges of shapes, whatever those wear.
class Edges {
 public:
  explicit Edges(std::vector<const Object*> shapes)
      : m_vShapes(std::move(shapes)), m_Boxes(GetBoxes(m_vShapes)), m_vOutlines(m_vShapes.size()) {}

  /// It strays from them no farther than a repeat does.
  bool AreRepeatedBy(const Object& repeat) {
    const Reach reach = GetReach(repeat);
    const double step = GetLongerSide(repeat) / 16;
    const Rect seen = Intersect(GetBox(repeat), GetClipBox(repeat));
    double next = step / 2;  // on the way from one place that is looked at to the next
    double places = 0, sum = 0;
    Rect box{kFarthest, kFarthest, -kFarthest, -kFarthest};
    std::optional<uint32_t> last;
    const auto measure = [&](Point point) {
      double nearest = last ? GetDistance(*last, point, reach.farthest, seen) : kFarthest;
      if (nearest <= reach.average) return nearest;
      m_Boxes.AnyAt(Grown(BoxBetween(point, point), reach.farthest), [&](uint32_t shape) {
        const double distance = GetDistance(shape, point, reach.farthest, seen);
        if (distance < nearest) {
          nearest = distance;
          last = shape;
        }
        return nearest <= kRounding;
      });
      return nearest;
    };
    for (const auto& path : repeat.GetOwnPaths().GetPaths()) {
      const Polygon points = PathToPolyline(*path, reach.average / 4);
      for (size_t i = 1; i < points.size(); ++i) {
        const double line = GetPointDistance(points[i - 1], points[i]);
        for (; next < line; next += step) {
          const double distance = measure(Interpolate(points[i - 1], points[i], next / line));
          if (distance > reach.farthest) return false;
          ++places;
          sum += distance;
          box = Enclose(box, GetBox(*m_vShapes[*last]));
        }
        next -= line;
      }
    }
    return sum <= reach.average * places && Grown(box, 4 * reach.farthest).Contains(GetBox(repeat));
  }

 private:
  struct Outline {
    std::vector<std::pair<Point, Point>> lines;
    RowIndex rows;
  };

  static std::vector<Rect> GetBoxes(const std::vector<const Object*>& shapes) {
    std::vector<Rect> boxes;
    for (const Object* shape : shapes) boxes.push_back(GetBox(*shape));
    return boxes;
  }

  /// Farther than anything if it isn't within reach.
  double GetDistance(uint32_t shape, Point point, double reach, const Rect& seen) {
    // A clip that hides some of it leaves the rest to the repeat.
    if (!Grown(GetClipBox(*m_vShapes[shape]), reach).Contains(seen)) return kFarthest;
    std::optional<Outline>& outline = m_vOutlines[shape];
    if (!outline) outline = MakeOutline(*m_vShapes[shape]);
    double nearest = kFarthest;
    outline->rows.AnyIn({point.y - reach, point.y + reach}, [&](uint32_t line) {
      const auto& [start, end] = outline->lines[line];
      nearest = std::min(nearest, GetPointSegmentDistance(point, start, end));
      return nearest <= kRounding;
    });
    return nearest <= reach ? nearest : kFarthest;
  }
  static Outline MakeOutline(const Object& shape) {
    std::vector<std::pair<Point, Point>> lines;
    std::vector<RowIndex::Range> rows;
    for (const auto& path : shape.GetOwnPaths().GetPaths()) {
      Polygon points = PathToPolyline(*path, kRounding);
      if (shape.HasFill() && !points.empty()) points.push_back(points.front());
      for (size_t i = 1; i < points.size(); ++i) {
        lines.emplace_back(points[i - 1], points[i]);
        const auto [top, bottom] = std::minmax(points[i - 1].y, points[i].y);
        rows.push_back({top, bottom});
      }
    }
    return {std::move(lines), RowIndex(rows)};
  }

  std::vector<const Object*> m_vShapes;
  Boxes m_Boxes;
  std::vector<std::optional<Outline>> m_vOutlines;  // made when they are asked for
};

}  // namespace

void FindRepeatsAnew(Object& root, std::span<const Rect> places) {
  std::vector<Object*> repeats;
  std::vector<const Object*> others;
  const Boxes changes({places.begin(), places.end()});
  VisitSeen(root, kCollectVisible | kWithCutFrames, [&](const auto& seen) {
    Object& shape = seen.leaf;
    if (shape.GetKind() != Object::kShape) return;
    if (!shape.GetAppearance().typeAlone)
      others.push_back(&shape);
    else if (changes.AnyAt(Grown(GetBox(shape), GetReach(shape).farthest),
                           [](auto) { return true; }))
      repeats.push_back(&shape);
  });
  if (repeats.empty()) return;

  Edges edges(std::move(others));
  for (Object* repeat : repeats) {
    const CutDrawType alone = *repeat->GetAppearance().typeAlone;
    const CutDrawType type = edges.AreRepeatedBy(*repeat) ? CutDrawType::kPrintCutPrint : alone;
    if (type == repeat->GetAppearance().cutDrawType) continue;
    repeat->SetCutDrawType(type);
    repeat->SetTypeAlone(alone);
  }
}
