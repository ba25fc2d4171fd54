#include "formats/repeated_cuts.h"

#include <algorithm>
#include <numbers>

#include "document/objects/object.h"
#include "document/operations/split.h"
#include "document/paths/path_polygons.h"
#include "foundation/limits.h"
#include "geometry/plane.h"
#include "geometry/point_grid.h"

namespace {

using Point = JOV_Point<double>;
using Shapes = std::vector<JOV_VektObject*>;

/// A segment of what is cut, and the box of its clip: writers set the same clip again and again.
struct Piece {
  Point start, middle, end;
  JOV_Rect<double> clip;
};

bool IsSame(Point a, Point b) { return IsNear(a, b, kRounding); }

/// Whether the other one has all that is seen of a piece, whichever way it runs.
bool Covers(const Piece& other, const Piece& piece) {
  const auto& [start, middle, end, clip] = other;
  return IsSame(middle, piece.middle) &&
         ((IsSame(start, piece.start) && IsSame(end, piece.end)) ||
          (IsSame(start, piece.end) && IsSame(end, piece.start))) &&
         (clip == JOV_Rect<double>() || AreEdgesNear(clip, piece.clip, kRounding));
}

/// The nearest group that clips the object.
const JOV_VektObject* FindClipping(const JOV_VektObject& object) {
  const JOV_VektObject* group = object.GetParent();
  while (group && group->GetClipType() != JOV_VektObject::kClipPath) group = group->GetParent();
  return group;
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
      if (!IsSame(start, middle) || !IsSame(end, middle))
        pieces.push_back({start, middle, end, clip});
    });
  });
  return pieces;
}

// What others have is only printed, and goes out of the list.

void LeaveTo(const Shapes& others, Shapes& shapes) {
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
  std::erase_if(shapes, [&](JOV_VektObject* shape) {
    const std::vector<Piece> pieces = GetPieces(*shape);
    return !pieces.empty() && std::ranges::all_of(pieces, isCut) &&
           shape->SetCutDrawType(CutDrawType::kPrintCutPrint);
  });
}

/// A stroke that some programs write as a path of its own lies up to 0.2 mm beside the fill's edge,
/// but covers it. Around a square corner that is √2 times as far.
void LeaveToEdges(const Shapes& fills, Shapes& strokes) {
  if (fills.empty() || strokes.empty()) return;
  Polygons edges;
  for (const JOV_VektObject* fill : fills)
    if (!FindClipping(*fill))
      fill->VisitOutputPaths([&](const auto& path) { edges.push_back(PathToPolyline(path)); });
  const PolygonRegion region(edges);
  std::erase_if(strokes, [&region](JOV_VektObject* stroke) {
    const double reach = stroke->GetAppearance().strokeWidth / std::numbers::sqrt2;
    bool isCovering = true;
    stroke->VisitOutputPaths([&](const JOV_VektPath& path) {
      isCovering = isCovering && RunsBeside(path, region, reach);
    });
    return isCovering && stroke->SetCutDrawType(CutDrawType::kPrintCutPrint);
  });
}

}  // namespace

void CutRepeatsOnce(std::span<JOV_VektObject* const> objects) {
  Shapes fills, strokes, drawnFills, drawnStrokes;
  for (JOV_VektObject* object : objects)
    object->VisitLeaves([&](JOV_VektObject& leaf) {
      if (leaf.GetKind() != JOV_VektObject::kShape || !leaf.CanBeCut()) return;
      const CutDrawType type = leaf.GetAppearance().cutDrawType;
      if (type == CutDrawType::kCut) (leaf.HasFill() ? fills : strokes).push_back(&leaf);
      if (type == CutDrawType::kDraw) (leaf.HasFill() ? drawnFills : drawnStrokes).push_back(&leaf);
    });
  LeaveTo(fills, strokes);
  LeaveToEdges(fills, strokes);
  // A clip takes more of these, such as the gradients of many programs.
  std::erase_if(fills, [](const JOV_VektObject* fill) { return !FindClipping(*fill); });
  LeaveTo(strokes, fills);
  LeaveTo(drawnStrokes, drawnFills);
}
