/*
 * Cuts each outline at a level or upright axis, drops what lies on the far side and adds the
 * mirror image of the rest. Halves that end on the axis are joined to their images, so that a
 * shape cut by the axis comes out as one outline. If asked for, a centre line is then grouped with
 * each shape. The numbers are checked before all this, because the direction serves as an index.
 */
#include "editing/operations/mirror.h"

#include "document/operations/join.h"
#include "document/operations/results.h"
#include "document/operations/split.h"
#include "document/paths/path_polygons.h"
#include "editing/operations/weed_box.h"
#include "geometry/plane.h"
#include "geometry/units.h"

namespace {

using Point = JOV_Point<double>;

// Relies on the order of the directions: the first two have an upright axis and flip x, the others
// flip y.
bool IsUpright(const MIRROR_OPTIONS& options) { return options.nDirection < options.kTopToBottom; }

void AddMirrored(JOV_VektPathList& target, const JOV_VektPath& path,
                 const MIRROR_OPTIONS& options) {
  // Looking along these, the side that stays is on the right.
  constexpr Point kWays[] = {{0, 1}, {0, -1}, {-1, 0}, {1, 0}};
  // With the same number for x and y the point lies on the axis whichever way it runs.
  const Point onAxis = Point(options.fAxis, options.fAxis) * kDocumentUnitsPerInch;
  const Matrix3x3 flip =
      (IsUpright(options) ? Matrix3x3::Scale(-1, 1) : Matrix3x3::Scale(1, -1)).About(onAxis);
  std::vector<PathPiece> pieces = SplitAtLine(path, onAxis, onAxis + kWays[options.nDirection]);
  for (auto& [half, side] : pieces) {
    // A path that lies wholly on the axis is its own image and is kept once. Pieces on the axis of
    // a path that was split are dropped, as are those on the far side.
    if (side == PathPiece::kOnLine && pieces.size() == 1) AddCopy(target, half);
    if (side != PathPiece::kRight) continue;
    // An end this near belongs on the axis, but for a line that runs beside it.
    const bool isBeside =
        AreEdgesNear(half.GetCurveBounds(), half.GetCurveBounds(flip), 2 * kJoinTolerance);
    // Moves an end onto the axis if its mirror image is near enough: with the axis at x 10, an end
    // at 9.99 has its image at 10.01 and goes to 10. Closed pieces have no ends to join.
    const auto meetAxis = [&](JOV_VektPoint& end) {
      const Point place = end.Position(), opposite = flip.Map(place);
      if (half.IsClosed() || !IsNear(place, opposite, isBeside ? kStraight : kJoinTolerance))
        return false;
      end.SetPosition(Interpolate(place, opposite, 0.5));
      return true;
    };
    // Both ends are moved before the image is made, so that the halves share the exact point. Two
    // separate statements, since a combined condition could skip the second end.
    const bool startMeets = meetAxis(half.EditNodes().front());
    const bool endMeets = meetAxis(half.EditNodes().back());
    // Reversed, the image starts where the half ends, so it can continue it.
    JOV_VektPath image = half;
    image.TransformAndBake(flip);
    image.Reverse();
    if (half.IsClosed() || (!startMeets && !endMeets)) {
      AddCopy(target, half);
      AddCopy(target, image);
      continue;
    }
    // If only the start meets the axis, the image has to come first: a half from A on the axis to
    // B has an image from B' to A, and together they run B', A, B.
    if (!endMeets) std::swap(half, image);
    ContinuePath(half, image);
    if (startMeets && endMeets) half.Close();
    AddCopy(target, half);
  }
}

// Uses a weed box without its frame to get a single line on the axis. When no line comes of it,
// the shape is returned without a group.
ObjectPointer AddCenterLine(ObjectPointer shape, const MIRROR_OPTIONS& options) {
  JOV_VektObjectWeedBox box;
  box.SetObjects(ObjectList{shape.get()}, 0, 0);
  box.SetFrameEnabled(false);
  box.SetName("center");
  if (IsUpright(options))
    box.AddWeedLineVertical(box.kInvert, options.fAxis, 0);
  else
    box.AddWeedLineHorizontal(box.kInvert, 0, options.fAxis);
  ObjectPointer line = box.MakeWeedObject();
  if (!line) return shape;
  line->SetStrokeColor(JOV_Color::kBlack);
  ObjectPointer group = MakeHolder(*shape, false);
  group->AddChild(std::move(shape));
  group->AddChild(std::move(line));
  return group;
}

}  // namespace

OperationResult JOV_VektObjectUtilsSymmetricalMirror::Mirror(Sources sources,
                                                             const MIRROR_OPTIONS& options,
                                                             const Cancel& cancel) {
  // Written as a negation so that NaN is refused too. The cast turns a negative direction into a
  // huge number, so one comparison covers both ends of the range.
  if (!(std::abs(options.fAxis) * kDocumentUnitsPerInch < kFarthest / 4) ||
      unsigned(options.nDirection) > options.kBottomToTop)
    return OperationResult::Refuse(kRefusalBadNumbers);
  bool isSomethingLeft = false;
  const auto mirror = [&](const JOV_VektObject& leaf) -> Rewritten {
    ObjectPointer shape = MakeReworked(leaf);
    for (const JOV_VektPath* path : GetOperandPaths(leaf, false))
      AddMirrored(shape->GetOwnPaths(), *path, options);
    // Null removes a leaf that has nothing on the side that stays. That is refused only if it
    // happens to all of them, which is why the flag is read after the rewriting.
    if (shape->GetPathCount() == 0) return nullptr;
    isSomethingLeft = true;
    return options.bAddCenterLine ? AddCenterLine(std::move(shape), options) : std::move(shape);
  };
  ObjectChange change = RewriteLeaves(sources, mirror, cancel);
  if (!change.IsEmpty() && !isSomethingLeft) return OperationResult::Refuse(kRefusalNothingLeft);
  return change;
}
