/*
 * Lays copies of a model, made from the given objects, along a single outline. The outline becomes
 * a track that answers a point and a direction for each distance; the count and the gap are then
 * settled from its length and the model's width. Each shape of each copy is placed by its own
 * centre and, if asked for, bent along the track. Cropping and welding follow on the finished
 * copies, and only at the end is a change put together, so a refusal or a cancel before that
 * leaves the design as it was.
 */
#include "editing/operations/object_on_path.h"

#include "document/objects/group.h"
#include "document/operations/boolean.h"
#include "document/operations/convert.h"
#include "document/operations/results.h"
#include "document/operations/shape_clipper.h"
#include "editing/operations/duplicate.h"
#include "geometry/lines.h"
#include "geometry/plane.h"
#include "geometry/units.h"

namespace {

using Point = JOV_Point<double>;
using Rect = JOV_Rect<double>;

enum OnPathTexts { kNeedsOnePath = 102005, kPathTooShort = 102006 };

/// The path, as the copies see it: x runs along it and y down from it.
class Track {
 public:
  Track(const JOV_VektPath& path, bool bReverse)
      : m_walk(GetPoints(path, bReverse)), m_bClosed(path.IsClosed()) {}

  double GetLength() const { return m_walk.GetLength(); }
  bool IsClosed() const { return m_bClosed; }
  // A closed track goes round again, so no distance is too far. The tolerance lets a shape through
  // whose centre falls just on the end.
  bool Reaches(double way) const { return m_bClosed || way <= GetLength() + kSamePoint; }

  // Takes the direction from the points one unit before and after: at 5 it is that from 4 to 6. On
  // a closed track this also works across the seam.
  PolylineWalk::Place GetPlace(double way) const {
    // The direction of a chord turns smoothly, that of a flattened curve in steps.
    constexpr double kReach = 1;
    return {GetPoint(way), Unit(GetPoint(way + kReach) - GetPoint(way - kReach))};
  }
  // Turns a straight strip into the bent one. Where the track runs along (1, 0), the normal is (0,
  // 1), so a point with y 3 lies 3 below it.
  Point Map(Point point) const {
    const auto [onPath, along] = GetPlace(point.x);
    return onPath + Point(-along.y, along.x) * point.y;
  }

 private:
  static Polygon GetPoints(const JOV_VektPath& path, bool bReverse) {
    // Reversing the points also swaps the sides of the track, since above and below follow from
    // its direction.
    Polygon points = PathToPolyline(path, kPolygonTolerance / 50);
    if (bReverse) std::ranges::reverse(points);
    return points;
  }
  Point GetPoint(double way) const {
    // Brings a distance into one turn, also a negative one: with a length of 100, 130 becomes 30
    // and -10 becomes 90.
    if (m_bClosed) way -= std::floor(way / GetLength()) * GetLength();
    return m_walk.GetPlace(way).point;
  }

  PolylineWalk m_walk;
  bool m_bClosed;
};

/// The letters of a text, also of one that has become shapes, which are named by them.
bool IsWord(const JOV_VektObject& object) {
  const auto isLetter = [](const ObjectPointer& child) {
    const std::string& name = child->GetName().Std();
    // Counts the bytes that begin a UTF-8 character, so a letter of several bytes is still one. An
    // object without children passes as well, which is how loose shapes get to be placed singly.
    return std::ranges::count_if(name, [](char c) { return (c & 0xC0) != 0x80; }) == 1;
  };
  return IsLettering(object) || std::ranges::all_of(object.GetChildren(), isLetter);
}

/// What goes onto the path one by one: loose shapes, letters and whole groups.
ObjectPointer MakeModel(Sources objects) {
  auto model = std::make_unique<JOV_VektObjectGroup>();
  for (const JOV_VektObject* object : objects) {
    ObjectPointer shapes = JOV_VektObjectUtilsShapeCopy::Copy(
        Sources(&object, 1), {.bFolderPerGroup = false, .bKeepSingleGroup = true});
    // A group that is no word stays together. The move leaves `shapes` null, so the loop below
    // does nothing for it.
    if (shapes && !IsWord(*object)) {
      shapes->SetName(object->GetName());
      model->AddChild(std::move(shapes));
    }
    // Takes the first child each time, which keeps the order of the letters.
    while (shapes && !shapes->GetChildren().empty())
      model->AddChild(shapes->RemoveChild(shapes->GetChild(0)));
  }
  return model->GetChildren().empty() ? nullptr : std::move(model);
}

/// `lift` is how far the middle of the whole copy, at `middle`, lies above the track.
ObjectPointer Place(const JOV_VektObject& shape, const Track& track, double way, double middle,
                    double lift, bool bFollow) {
  // The shape is centred by its own x but by the y of the whole copy, so that letters of different
  // height keep their common line. It is then turned and moved to the track; without following,
  // the turn is (1, 0), which rotates nothing.
  const auto [onPath, along] = track.GetPlace(way);
  const Point to = onPath + Point(along.y, -along.x) * lift, turn = bFollow ? along : Point(1, 0);
  ObjectPointer copy = shape.Clone();
  const bool isPlaced =
      copy->TransformPaths(Matrix3x3::Translation(-shape.GetBounds().Center().x, -middle) *
                           Matrix3x3::Affine(turn.x, turn.y, -turn.y, turn.x, to.x, to.y));
  return isPlaced ? std::move(copy) : nullptr;
}

/// Bends a copy that `Place` has made, whose gradient lies there already. `shift` takes the shape
/// to its place beside the straightened track.
ObjectPointer Warp(const JOV_VektObject& shape, const JOV_VektObject& placed, const Track& track,
                   Point shift) {
  constexpr double kStep = 1;
  // Walks both trees in step, which works because `placed` is a clone of `shape`. The outlines
  // come from the unturned shape and the look from the placed one.
  if (shape.IsContainer()) {
    ObjectPointer group = MakeHolder(placed, false);
    for (size_t i = 0; i < shape.GetChildren().size(); ++i)
      group->AddChild(Warp(*shape.GetChild(i), *placed.GetChild(i), track, shift));
    return group;
  }
  ObjectPointer bent = MakeReworked(placed);
  for (const JOV_VektPath* path : GetOperandPaths(shape, false)) {
    // Straight sides get points at each step too, or they would stay straight where the track
    // curves.
    Polygon points = path->BuildFlattenedNodes(kStep, true);
    for (Point& point : points) point = track.Map(point + shift);
    AddPolygon(bent->GetOwnPaths(), points, path->IsClosed(), kFitTolerance);
  }
  return bent;
}

ObjectPointer CropAndWeld(ObjectPointer copies, const JOV_VektObject& path,
                          const OBJECT_ON_PATH_OPTIONS& options, const Cancel& cancel) {
  if (options.nCrop != options.kNoCrop) {
    const bool isInside = options.nCrop == options.kKeepInside;
    copies->SetLocked(false);  // or what is locked would stay whole
    OperationResult cropped =
        JOV_VektObjectUtilsBoolOp::ClipLeaves(*copies, path, isInside, {}, cancel);
    if (cropped.IsRefused()) return nullptr;
    ReplaceInTree(*copies, std::move(cropped.change));
    copies->SetName(isInside ? "<Intersection>" : "<B-F>");
  }
  // Welding comes after the crop, so it joins only what is left. If it gives nothing, the copies
  // are returned as they are.
  ObjectPointer welded =
      options.bWeld ? JOV_VektShapeClipper::CombineAll(GetLeaves(*copies), true) : nullptr;
  if (!welded) return copies;
  welded->SetName("<Union>");
  return welded;
}

}  // namespace

OperationResult JOV_VektObjectUtilsObjectOnPath::PlaceOnPath(const JOV_VektObject& path,
                                                             Sources objects,
                                                             const OBJECT_ON_PATH_OPTIONS& options,
                                                             const Cancel& cancel) {
  const ObjectList guides = GetLeaves(path, kCollectAll);
  const ObjectPointer model = MakeModel(objects);
  // A guide has to be one leaf with one outline, or it would be unclear which one to follow. A
  // model also proves that there is at least one object, on which `objects[0]` below relies.
  if (!model || guides.size() != 1 || GetOperandPaths(*guides[0], false).size() != 1)
    return OperationResult::Refuse(kNeedsOnePath);
  const double start = options.fStartOffset * kDocumentUnitsPerInch;
  const double offset = options.fOffset * kDocumentUnitsPerInch;
  double gap = options.fCopySpacing * kDocumentUnitsPerInch;
  if (!(std::abs(start) + std::abs(offset) + std::abs(gap) < kFarthest) || options.nRepeat < 0)
    return OperationResult::Refuse(kRefusalBadNumbers);

  const Track track(*GetOperandPaths(*guides[0], false)[0], options.bReversePath);
  const double length = track.GetLength(), width = model->GetBounds().Width();
  // Counted as a double, since adding one to the largest integer would overflow.
  double count = double(options.nRepeat) + 1;
  if (options.nRepeatMode == options.kAsManyAsFit) {
    // An open path ends with a copy, a closed one with the gap before the first.
    const bool isClosed = track.IsClosed();
    const double room = isClosed ? length : length - std::max(start, 0.0);
    count = CountSteps(isClosed ? room : room + gap, gap + width);
    // Spreads the copies evenly over the room. With a length of 100 and three copies 20 wide, 40
    // is left: an open path has two gaps of 20, a closed one three of about 13.3. The lower limit
    // keeps a single copy from dividing by zero.
    gap = (room - count * width) / std::max(isClosed ? count : count - 1, 1.0);
  } else if (options.bStretchToPath && width > 0) {
    // Each copy gets an equal share of the length less the gap: for 100, four copies and a gap of
    // 5, the width becomes 20. A count of zero leads to the refusal below.
    if (!(length / count > gap) || !model->ScaleBy((length / count - gap) / width, 1)) count = 0;
  }
  if (!(length > 0 && count >= 1)) return OperationResult::Refuse(kPathTooShort);
  if (AreTooManyCopies(ObjectList{model.get()}, count))
    return OperationResult::Refuse(kRefusalTooManyCopies);

  const Rect box = model->GetBounds();
  const double middle = box.Center().y;
  // Half the height down, nothing or half the height up, so that below and above the copy touches
  // the track with its edge. For a height of 10, above gives 5 plus the offset.
  const double lift = (options.nAlignment - options.kCentered) * box.Height() / 2 + offset;
  ObjectPointer copies = std::make_unique<JOV_VektObjectGroup>();
  std::vector<JOV_VektPath> leftOut;
  for (double copy = 0; copy < count && !cancel.IsCancelled(); ++copy)
    for (const auto& shape : model->GetChildren()) {
      // Brings the model's left edge to the start of its copy, wherever the model lies: with a
      // width of 20 and a gap of 5, copy 2 begins 50 after the start.
      const double shift = start + copy * (box.Width() + gap) - box.left;
      const double way = shape->GetBounds().Center().x + shift;
      // Decided for each shape by its centre, so the last copy can lose some letters and keep the
      // others. An empty path is noted for each one lost.
      if (!track.Reaches(way)) {
        leftOut.emplace_back();
        continue;
      }
      ObjectPointer placed =
          Place(*shape, track, way, middle, lift, options.bFollowPath || options.bWarpToPath);
      // On the track y runs down, so the lift is subtracted.
      if (placed && options.bWarpToPath)
        placed = Warp(*shape, *placed, track, {shift, -middle - lift});
      if (placed && placed->GetPathCount() > 0) copies->AddChild(std::move(placed));
    }
  // A cancelled loop leaves only part of the copies, which must not go into the design.
  if (cancel.IsCancelled()) return {};
  if (copies->GetChildren().empty()) return OperationResult::Refuse(kPathTooShort);
  copies = CropAndWeld(std::move(copies), path, options, cancel);
  // Asked before the null is judged, since a cancelled crop may give none either and isn't a
  // refusal.
  if (cancel.IsCancelled()) return {};
  if (!copies) return OperationResult::Refuse(kRefusalNothingLeft);

  ObjectChange change;
  if (options.bRemoveOriginal) change = ReplaceLeaves(objects, *objects[0], nullptr);
  change.guides = std::move(leftOut);
  if (options.bRemovePath) change.Delete(path);
  change.Add(ObjectChange::kOnTop, nullptr, std::move(copies));
  return change;
}
