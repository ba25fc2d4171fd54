#pragma once

#include "geometry/engine/curve_path.h"

class JOV_VektPath;
class JOV_VektPathList;

// Outlines on their way through the polygon engine and back.

void AddToCurvePath(CurvePath& target, const JOV_VektPath& path);

/// Adds what the engine made to an outline. Curves that are as good as straight become lines.
void AddCurvePath(JOV_VektPathList& target, const CurvePath& source);
