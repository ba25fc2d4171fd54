#pragma once

#include "editing/tools/drag_tool.h"

class JOV_VektAppSettings;
class JOV_VektPathList;

/// What a shape is made from. The drag is in document units here.
struct ShapeRequest {
  ToolDrag drag;
  std::optional<bool> bSquare;  // without it the user's preference holds for some shapes
  const JOV_VektAppSettings& settings;
};

inline constexpr int kMostShapeCorners = 1000;
inline constexpr double kMostSpiralTurns = 100;

// Each adds one path, or none where the request leaves no room for it.

// These fill the box of the drag, which Shift makes a square.
void BuildRectPath(JOV_VektPathList& paths, const ShapeRequest& request);
void BuildRoundedRectPath(JOV_VektPathList& paths, const ShapeRequest& request);
void BuildEllipsePath(JOV_VektPathList& paths, const ShapeRequest& request);
void BuildTrianglePath(JOV_VektPathList& paths, const ShapeRequest& request);

// These lie around the press and reach to the pointer.
void BuildPolygonPath(JOV_VektPathList& paths, const ShapeRequest& request);
void BuildStarPath(JOV_VektPathList& paths, const ShapeRequest& request);
/// In straight pieces of a degree each.
void BuildSpiralPath(JOV_VektPathList& paths, const ShapeRequest& request);

/// Upright, with its tip at the press.
void BuildArrowPath(JOV_VektPathList& paths, const ShapeRequest& request);
