#pragma once

#include "document/operations/sources.h"
#include "document/paths/path_polygons.h"

struct JOV_VektClipSettings {
  enum Sides : int { kOffsetAlone = 0, kWithOwnPaths = 1, kOutAndIn = 2 };

  bool bOuterPathsOnly = false;  // paths that lie inside others are left out
  bool bWithAttachments = true;  // these stand for the outline
  bool bFitCurves = true;
  double fTolerance = kRefitTolerance;

  // Of offsets.
  int nJoinType = 2;  // 0 square, 1 round, any other mitred
  double fMiterLimit = 10;
  double fDelta = 1;  // document units
  int nOffsetSides = kOffsetAlone;
};

/// Where shapes share an edge, each has it fitted by curves of its own. What is open between them
/// is no wider than these stray, and would be cut there and back: a union closes it.
inline constexpr double kWidestSlit = 2.6 * kRefitTolerance;

/// Objects as the clipper sees them. Open paths keep their curves, order and direction throughout.
struct ClipOperand {
  Polygons area;  // clean
  std::vector<JOV_VektPath> lines;
  std::vector<JOV_VektPath> sources;  // the closed paths that the area was made of

  bool IsEmpty() const { return area.empty() && lines.empty(); }
  ClipOperand WithoutLines() const { return {area, {}, sources}; }
};

/// Combines and offsets the outlines of objects. Each covers what its fill rule says, a container
/// what its leaves cover together, hidden or locked. Results are plain shapes, possibly without
/// paths.
namespace JOV_VektShapeClipper {

enum Code : int {
  kUnion = 0,  // open paths stay outside the area
  kIntersection = 1,
  kSecondMinusFirst = 2,
  kFirstMinusSecond = 3,
  kExclude = 4,
  kSecondLinesMinusFirst = 5,  // the second's outlines as open lines
};

/// These look like the first object and carry the library ids of all. Null when there is nothing to
/// clip, and for a union of less than two objects.
ObjectPointer CombinePair(const JOV_VektObject& first, const JOV_VektObject& second, Code code,
                          const JOV_VektClipSettings& settings);
ObjectPointer UnionShapes(Sources objects, const JOV_VektClipSettings& settings);
inline ObjectPointer Combine(const JOV_VektObject& first, const JOV_VektObject& second, Code code,
                             bool bFitCurves) {
  return CombinePair(first, second, code, {.bFitCurves = bFitCurves});
}
inline ObjectPointer CombineAll(Sources objects, bool bFitCurves) {
  return UnionShapes(objects, {.bFitCurves = bFitCurves});
}

/// Has no look yet.
ObjectPointer OffsetObject(const JOV_VektObject& object, const JOV_VektClipSettings& settings);
/// Makes an object's outline one that doesn't cross itself.
void SimplifyObject(JOV_VektObject& object, const JOV_VektClipSettings& settings = {});

// The steps, for work that uses an operand more than once.

ClipOperand ObjectToPolygons(const JOV_VektObject& object,
                             const JOV_VektClipSettings& settings = {});
/// All its paths as lines.
ClipOperand ObjectToLines(const JOV_VektObject& object, const JOV_VektClipSettings& settings = {});
ClipOperand UnionForOffset(Sources objects, const JOV_VektClipSettings& settings = {});
ClipOperand CombineOperands(const ClipOperand& first, const ClipOperand& second, Code code);
/// Open paths become areas with flat ends.
Polygons OffsetPolygons(const ClipOperand& operand, const JOV_VektClipSettings& settings);
void AddOperand(JOV_VektObject& shape, const ClipOperand& operand,
                const JOV_VektClipSettings& settings = {});
/// A shape like a leaf, with the pattern of its fill where that is on the page.
ObjectPointer MakePart(const JOV_VektObject& leaf, const ClipOperand& operand,
                       const JOV_VektClipSettings& settings = {}, bool bWithName = true);

}  // namespace JOV_VektShapeClipper
