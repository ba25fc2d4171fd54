#pragma once

#include "document/operations/shape_clipper.h"

struct BooleanSettings {
  double fTolerance = 0.1;  // of the curves fitted to the result; 0 leaves polygons
  bool bLinesOnly = false;  // what is subtracted from is cut as lines, not as an area
  bool bKeepName = false;   // a union is named like its first source
  int64_t nAnchorId = 0;    // the source in whose place a union stands, else the one farthest back
  Polygon held;             // points: a shape that covers all of them gets the cutter added

  bool operator==(const BooleanSettings&) const = default;
};

/// Weld, intersect, exclude and subtract. Where nothing would be left they refuse.
namespace JOV_VektObjectUtilsBoolOp {

/// The sources, or what is in them, that are worked like the one whose look a common outline gets.
/// A fold or a pen line would be cut with the others, or they not at all. What is only printed, as
/// a stroke that repeats a fill, goes with any. Weeding frames are left out beside what they
/// would swallow.
ObjectList GetWorkedAlike(Sources sources, bool bWithWeeding = false);

/// One shape with the look that `ChooseLook` finds. Nothing happens to less than two.
OperationResult Union(Sources sources, const BooleanSettings& settings, const Cancel& cancel = {});

// These take exactly two objects. What is left of the one that is kept stays in its groups and has
// its look.

/// Keeps the one behind, unless that is only an outline around coloured shapes.
OperationResult Intersection(Sources sources, const BooleanSettings& settings,
                             const Cancel& cancel = {});
OperationResult FrontMinusBack(Sources sources, const BooleanSettings& settings,
                               const Cancel& cancel = {});
OperationResult BackMinusFront(Sources sources, const BooleanSettings& settings,
                               const Cancel& cancel = {});
/// One shape that looks like the front one.
OperationResult Exclude(Sources sources, const BooleanSettings& settings,
                        const Cancel& cancel = {});

/// Takes a cutter's area out of every shape that it meets, as the eraser does. An outline without a
/// fill is met where it runs; one that only lies around the cutter gets a hole if nothing else is
/// met. A clip with a picture under the cutter keeps its frame.
OperationResult CutWithFirst(const JOV_VektObject& cutter, Sources sources,
                             const BooleanSettings& settings, const Cancel& cancel = {});

/// Leaves of the shapes in an object what is inside another, or outside, each in its place.
OperationResult ClipLeaves(const JOV_VektObject& object, const JOV_VektObject& clip, bool bInside,
                           const BooleanSettings& settings, const Cancel& cancel = {});

/// What objects are together as shapes: a pattern is the paint of the one around it, and what is
/// only printed adds nothing to what is cut.
ClipOperand UniteShapes(Sources objects);
inline ClipOperand UniteShapes(const JOV_VektObject& object) {
  return UniteShapes(std::array{&object});
}
/// Leaves of an outline what it encloses inside an area, or outside.
void TrimOutline(JOV_VektObject& line, const ClipOperand& area, bool bInside,
                 const BooleanSettings& settings);

}  // namespace JOV_VektObjectUtilsBoolOp
