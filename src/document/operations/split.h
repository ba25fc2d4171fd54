#pragma once

#include <vector>

#include "document/paths/path.h"

class PolygonRegion;

// Cutting paths where they cross something. Curves stay curves, the pieces keep the path's order
// and direction and add up to all of it. A path that isn't cut is its only piece, closed if it was;
// of a closed one that is, the first and the last piece are one.

struct PathPiece {
  /// For one who looks along the line on a page whose y runs down.
  enum Side { kLeft = -1, kOnLine = 0, kRight = 1 };
  JOV_VektPath path;
  Side side = kOnLine;
};

/// At the endless line through two points.
std::vector<PathPiece> SplitAtLine(const JOV_VektPath& path, JOV_Point<double> a,
                                   JOV_Point<double> b);
/// Only between the two points, as a knife does. A piece has the side on which it starts.
std::vector<PathPiece> SplitAtSegment(const JOV_VektPath& path, JOV_Point<double> a,
                                      JOV_Point<double> b);

/// The pieces inside a rectangle or on its edge; of a pierced path the holes there.
std::vector<JOV_VektPath> ClipToRect(const JOV_VektPath& path, const JOV_Rect<double>& rect);
/// The pieces inside an area, or those outside.
std::vector<JOV_VektPath> ClipToRegion(const JOV_VektPath& path, const PolygonRegion& region,
                                       bool bInside);
/// Nowhere farther from an edge than this, and on average by length no farther than that.
bool RunsBeside(const JOV_VektPath& path, const PolygonRegion& region, double farthest,
                double average);
/// The pieces outside, without the segments that run beside the area's edge, no farther from it
/// than this. What is left begins and ends on the edge where those were.
std::vector<JOV_VektPath> ClipBeside(const JOV_VektPath& path, const PolygonRegion& region,
                                     double farthest);

/// Adds the nodes after a path's first to another, or all of them to an empty one.
void ContinuePath(JOV_VektPath& path, const JOV_VektPath& more);
