#include "document/operations/repeated_cuts.h"

#include <algorithm>
#include <array>
#include <map>
#include <numbers>
#include <optional>

#include "document/objects/artwork.h"
#include "document/operations/sources.h"
#include "document/operations/split.h"
#include "document/paths/path_polygons.h"
#include "foundation/limits.h"
#include "geometry/plane.h"
#include "geometry/point_grid.h"
#include "geometry/units.h"

namespace {

using Point = JOV_Point<double>;
using Objects = std::span<JOV_VektObject* const>;
using Shapes = std::vector<JOV_VektObject*>;

/// How far any stroke may stray from the edge that it repeats, here and there and on average.
constexpr double kBeside = 1 / 25.4 * kDocumentUnitsPerInch;
constexpr double kBesideOnAverage = 0.3 / 25.4 * kDocumentUnitsPerInch;

/// A segment of what is cut, and the box of its clip: writers set the same clip again and again.
struct Piece {
  Point start, middle, end;
  JOV_Rect<double> clip;
};

/// Whether the other one has all that is seen of a piece, whichever way it runs.
bool Covers(const Piece& other, const Piece& piece) {
  const auto& [start, middle, end, clip] = other;
  const auto isAt = [](Point a, Point b) { return IsNear(a, b, kRounding); };
  return isAt(middle, piece.middle) &&
         ((isAt(start, piece.start) && isAt(end, piece.end)) ||
          (isAt(start, piece.end) && isAt(end, piece.start))) &&
         (clip == JOV_Rect<double>() || AreEdgesNear(clip, piece.clip, kRounding));
}

std::vector<Piece> GetPieces(const JOV_VektObject& shape) {
  JOV_Rect<double> clip;
  if (const JOV_VektObject* group = FindClipping(shape))
    clip = group->GetChildren().back()->GetBounds();
  std::vector<Piece> pieces;
  shape.VisitOutputPaths([&](const JOV_VektPath& path) {
    path.VisitSegments([&](const JOV_VektPath::Segment& segment) {
      const Point start = segment.start->Position(), end = segment.end->Position();
      const Point middle =
          segment.IsCurve() ? segment.GetCurve().GetPointAtTFrom(0.5) : (start + end) * 0.5;
      if (!IsNear(start, middle, kRounding) || !IsNear(end, middle, kRounding))
        pieces.push_back({start, middle, end, clip});
    });
  });
  return pieces;
}

/// Some programs write a stroke as a path of its own, which strays from the fill's edge here and
/// there; a ring keeps its distance all the way round, as a fine line does that is to be cut a
/// little inside a printed edge. A large stroke may stray farther if it is wide enough to cover the
/// edge, around a square corner √2 times as far as along a side.
bool IsBeside(const JOV_VektObject& stroke, const PolygonRegion& edges) {
  const JOV_Rect<double> box = stroke.GetBounds();
  const double width = stroke.GetAppearance().strokeWidth;
  const double average =
      std::min(std::max(box.Width(), box.Height()) / 100, std::max(kBesideOnAverage, width));
  const double farthest = std::max(kBeside, std::min(average, width / std::numbers::sqrt2));
  bool isBeside = true;
  stroke.VisitOutputPaths([&](const JOV_VektPath& path) {
    isBeside = isBeside && RunsBeside(path, edges, farthest, average);
  });
  return isBeside;
}

/// Has the shapes that only repeat others printed, with a line type for when they stand alone, and
/// takes them out of the list.
void SetRepeats(const Shapes& others, Shapes& shapes, CutDrawType typeAlone) {
  if (others.empty() || shapes.empty()) return;
  PointGrid places(kRounding);
  std::vector<Piece> cut;
  const auto isCut = [&](const Piece& piece) {
    uint64_t looks = 0;
    bool isFound = false;
    places.VisitNear(piece.middle, [&](size_t number) {
      ++looks;
      isFound = isFound || Covers(cut[number], piece);
    });
    return !limits::Step(1 + looks / 16) || isFound;
  };
  for (const JOV_VektObject* other : others)
    for (const Piece& piece : GetPieces(*other))
      if (!isCut(piece)) {
        places.Add(piece.middle, cut.size());
        cut.push_back(piece);
      }
  std::optional<PolygonRegion> edges;
  const auto isBeside = [&](const JOV_VektObject& stroke) {
    if (!edges) edges = GetEdges(others);
    return IsBeside(stroke, *edges);
  };
  std::erase_if(shapes, [&](JOV_VektObject* shape) {
    const std::vector<Piece> pieces = GetPieces(*shape);
    return !pieces.empty() &&
           (std::ranges::all_of(pieces, isCut) || (!shape->HasFill() && isBeside(*shape))) &&
           shape->SetCutDrawType(CutDrawType::kPrintCutPrint) && shape->SetTypeAlone(typeAlone);
  });
}

/// By their line types, and whether they are filled.
using Kinds = std::map<std::pair<CutDrawType, bool>, Shapes>;

/// What is seen or cut.
Kinds GetKinds(Objects objects) {
  Kinds kinds;
  for (JOV_VektObject* object : objects)
    object->VisitLeaves([&](JOV_VektObject& leaf) {
      if (leaf.GetKind() == JOV_VektObject::kShape && (leaf.IsPrinted() || leaf.CanBeCut()))
        kinds[{leaf.GetAppearance().cutDrawType, leaf.HasFill()}].push_back(&leaf);
    });
  return kinds;
}

}  // namespace

bool IsPaperWhite(const JOV_Color& color) {
  const auto [least, most] = std::minmax({color.fRed, color.fGreen, color.fBlue});
  return least > 0.97 && most - least < 0.017;
}

const JOV_VektObject* FindClipping(const JOV_VektObject& object) {
  const JOV_VektObject* group = object.GetParent();
  while (group && group->GetClipType() != JOV_VektObject::kClipPath) group = group->GetParent();
  return group;
}

PolygonRegion GetEdges(Objects shapes) {
  Polygons edges;
  for (const JOV_VektObject* shape : shapes)
    if (!FindClipping(*shape))
      shape->VisitOutputPaths(
          [&](const auto& path) { edges.push_back(PathToPolyline(path, kRounding)); });
  return PolygonRegion(edges);
}

void CutRepeatsOnce(Objects objects) {
  using enum CutDrawType;
  Kinds kinds = GetKinds(objects);
  Shapes &fills = kinds[{kCut, true}], &strokes = kinds[{kCut, false}];
  SetRepeats(fills, strokes, kCut);
  // A clip takes more of these, such as the gradients of many programs.
  std::erase_if(fills, [](const JOV_VektObject* fill) { return !FindClipping(*fill); });
  SetRepeats(strokes, fills, kCut);
  SetRepeats(kinds[{kDraw, false}], kinds[{kDraw, true}], kDraw);
}

void RecognizeRepeats(JOV_VektObject& tree) {
  Kinds kinds = GetKinds(std::array{&tree});
  for (const bool isFilled : {false, true}) {
    Shapes& printed = kinds[{CutDrawType::kPrintCutPrint, isFilled}];
    std::erase_if(printed, [isFilled](const JOV_VektObject* shape) {
      return shape->GetAppearance().typeAlone || IsInClipFrame(*shape) ||
             (isFilled && !FindClipping(*shape));
    });
    // A line around what is only printed, as a sticker's, is no original.
    for (const auto& [kind, shapes] : kinds)
      if (const LineType line = GetLineType(kind.first);
          line.IsCut() && line.isPrinted && kind.second != isFilled)
        SetRepeats(shapes, printed, kind.first);
  }
}
