#include "document/operations/repeats_anew.h"

#include <algorithm>
#include <optional>

#include "document/attachments/settings.h"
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
  return {std::max(kDocumentUnitsPerInch / 20, side * 0.05), std::max(kSameCut, side * 0.012)};
}

/// Stones and the like are cut where only the repeat has them.
bool IsWornAlone(const JOV_VektAttachment* repeats, const JOV_VektAttachment* others) {
  return repeats && !(others && *repeats == *others);
}

/// The edges of shapes, whatever those wear.
class Edges {
 public:
  explicit Edges(std::vector<const Object*> shapes)
      : m_vShapes(std::move(shapes)), m_Boxes(GetBoxes(m_vShapes)), m_vOutlines(m_vShapes.size()) {}

  /// It strays from them no farther than a repeat does. One fifth of it may lie within the shape
  /// that it repeats: it would cut off what was welded to that there. The edge goes the longer way
  /// round then, which it doesn't where the repeat has got a dent or a hole.
  bool AreRepeatedBy(const Object& repeat) {
    const Reach reach = GetReach(repeat);
    const Rect seen = Intersect(GetBox(repeat), GetClipBox(repeat));
    double length = 0;
    for (const auto& path : repeat.GetOwnPaths().GetPaths()) length += path->GetLength();
    const double step = std::max(GetLongerSide(repeat) / 16, length / 1000);
    const double mostAway = length / step / 5;
    double next = step / 2;  // on the way from one place that is looked at to the next
    double places = 0, sum = 0, away = 0;
    std::vector<std::pair<Point, std::optional<uint32_t>>> strays;  // with the shape just before
    Rect box{kFarthest, kFarthest, -kFarthest, -kFarthest};
    std::optional<uint32_t> last;
    const auto measure = [&](Point point) {
      double nearest = last ? GetDistance(*last, point, reach.farthest, seen) : kFarthest;
      if (nearest <= reach.average) return nearest;
      m_Boxes.AnyAt(Grown(BoxBetween(point, point), reach.farthest), [&](uint32_t shape) {
        if (IsWornAlone(repeat.GetAttachment(), m_vShapes[shape]->GetAttachment())) return false;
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
          const Point point = Interpolate(points[i - 1], points[i], next / line);
          const double distance = measure(point);
          ++places;
          sum += distance;
          away += distance > reach.average;
          if (distance <= reach.farthest)
            box = Enclose(box, GetBox(*m_vShapes[*last]));
          else if (away <= mostAway)
            strays.emplace_back(point, last);
          else
            return false;
        }
        next -= line;
      }
    }
    return (sum <= reach.average * places || away <= mostAway) && last &&
           Grown(box, 4 * reach.farthest).Contains(GetBox(repeat)) &&
           std::ranges::all_of(strays,
                               [&](const auto& stray) {
                                 return Contains(stray.second.value_or(*last), stray.first);
                               }) &&
           (strays.empty() || GetLengthAlone(strays.front().second.value_or(*last), repeat, step,
                                             seen) >= double(strays.size()) * step);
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
    const Outline& outline = GetOutline(shape);
    double nearest = kFarthest;
    outline.rows.AnyIn({point.y - reach, point.y + reach}, [&](uint32_t line) {
      const auto& [start, end] = outline.lines[line];
      nearest = std::min(nearest, GetPointSegmentDistance(point, start, end));
      return nearest <= kRounding;
    });
    return nearest <= reach ? nearest : kFarthest;
  }
  /// Of a shape's edge, what has nothing of a repeat beside it.
  double GetLengthAlone(uint32_t shape, const Object& repeat, double step, const Rect& seen) {
    const double farthest = GetReach(repeat).farthest;
    Edges repeated({&repeat});
    double next = step / 2, length = 0;
    for (const auto& [start, end] : GetOutline(shape).lines) {
      const double line = GetPointDistance(start, end);
      for (; next < line; next += step)
        if (repeated.GetDistance(0, Interpolate(start, end, next / line), farthest, seen) >
            farthest)
          length += step;
      next -= line;
    }
    return length;
  }
  /// By the odd-even rule.
  bool Contains(uint32_t shape, Point point) {
    const Outline& outline = GetOutline(shape);
    bool isInside = false;
    for (const uint32_t line : outline.rows.At(point.y)) {
      const auto& [start, end] = outline.lines[line];
      if ((start.y > point.y) != (end.y > point.y))
        isInside ^= Interpolate(start, end, (point.y - start.y) / (end.y - start.y)).x > point.x;
    }
    return isInside;
  }
  const Outline& GetOutline(uint32_t shape) {
    std::optional<Outline>& outline = m_vOutlines[shape];
    if (!outline) outline = MakeOutline(*m_vShapes[shape]);
    return *outline;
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

/// White behind a drawing, which is only printed. It has holes where areas lie on it, and when one
/// of these has gone, the stroke along its edge stands alone.
bool IsWhitePage(const Object& shape) {
  const JOV_VektAppearance& look = shape.GetAppearance();
  return shape.GetPathCount() > 1 && !look.typeAlone && !look.GetLineType().IsCut() &&
         look.fillType == FillType::kColor && IsPaperWhite(look.fillColor);
}

}  // namespace

void FindRepeatsAnew(Object& root, std::span<const Rect> places) {
  std::vector<Object*> repeats;
  std::vector<const Object*> others;
  const Boxes changes({places.begin(), places.end()});
  VisitSeen(root, kCollectVisible | kWithCutFrames, [&](const auto& seen) {
    Object& shape = seen.leaf;
    if (shape.GetKind() != Object::kShape) return;
    if (IsWhitePage(shape)) return;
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
