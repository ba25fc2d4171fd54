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

/// How far from the edge that it repeats a shape may lie. An import is stricter, so that no small
/// edit changes what is cut.
double GetReach(const Object& repeat) {
  return std::max(kRounding, GetLongerSide(repeat) * (repeat.HasFill() ? 0.001 : 0.03));
}

/// The edges of shapes, whatever those wear.
class Edges {
 public:
  explicit Edges(std::vector<const Object*> shapes)
      : m_vShapes(std::move(shapes)), m_Boxes(GetBoxes(m_vShapes)), m_vOutlines(m_vShapes.size()) {}

  /// Most of its length lies beside them, and none of it farther out.
  bool AreRepeatedBy(const Object& repeat) {
    const double reach = GetReach(repeat), step = GetLongerSide(repeat) / 8;
    const Rect seen = Intersect(GetBox(repeat), GetClipBox(repeat));
    double next = step / 2;  // on the way from one place that is looked at to the next
    int places = 0, beside = 0;
    Rect box{kFarthest, kFarthest, -kFarthest, -kFarthest};
    std::optional<uint32_t> last;
    const auto isBeside = [&](Point point) {
      const auto isAt = [&](uint32_t shape) { return IsBeside(shape, point, reach, seen); };
      return (last && isAt(*last)) ||
             m_Boxes.AnyAt(Grown(BoxBetween(point, point), reach),
                           [&](uint32_t shape) { return isAt(*(last = shape)); });
    };
    for (const auto& path : repeat.GetOwnPaths().GetPaths()) {
      const Polygon points = PathToPolyline(*path, reach / 4);
      for (size_t i = 1; i < points.size(); ++i) {
        const double line = GetPointDistance(points[i - 1], points[i]);
        for (; next < line; next += step) {
          const Point point = Interpolate(points[i - 1], points[i], next / line);
          ++places;
          if (!isBeside(point)) continue;
          ++beside;
          box = Enclose(box, GetBox(*m_vShapes[*last]));
        }
        next -= line;
      }
    }
    return beside >= 0.7 * places && Grown(box, 5 * reach).Contains(GetBox(repeat));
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

  bool IsBeside(uint32_t shape, Point point, double reach, const Rect& seen) {
    std::optional<Outline>& outline = m_vOutlines[shape];
    if (!outline) outline = MakeOutline(*m_vShapes[shape]);
    // A clip that hides some of it leaves the rest to the repeat.
    return outline->rows.AnyIn({point.y - reach, point.y + reach}, [&](uint32_t line) {
      const auto& [start, end] = outline->lines[line];
      return GetPointSegmentDistance(point, start, end) <= reach;
    }) && Grown(GetClipBox(*m_vShapes[shape]), reach).Contains(seen);
  }
  static Outline MakeOutline(const Object& shape) {
    std::vector<std::pair<Point, Point>> lines;
    std::vector<RowIndex::Range> rows;
    for (const auto& path : shape.GetOwnPaths().GetPaths()) {
      const Polygon points = PathToPolyline(*path, kRounding);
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
    else if (changes.AnyAt(Grown(GetBox(shape), GetReach(shape)), [](auto) { return true; }))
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
