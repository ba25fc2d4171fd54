#pragma once

#include "geometry/engine/curve_path.h"

class JOV_VektPath;
class JOV_VektPathList;
class Shape;

// Outlines on their way through the polygon engine and back.

void AddToCurvePath(CurvePath& target, const JOV_VektPath& path);

/// The outline of a prepared region, with few smooth curves within the tolerance where it is made
/// of many short edges.
CurvePath GetSmoothOutline(const Shape& region, double tolerance);

/// Adds what the engine made to an outline. Curves that are as good as straight become lines.
void AddCurvePath(JOV_VektPathList& target, const CurvePath& source);
