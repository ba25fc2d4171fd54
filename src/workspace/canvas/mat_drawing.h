#pragma once

#include "workspace/canvas/mat_styles.h"
#include "workspace/canvas/rulers.h"
#include "workspace/canvas/viewport.h"

class JOV_GfxContext2d;

/// How far the mat reaches beyond its cutting area, in pixels at a zoom of 1.
inline constexpr double kMatRim = 52;

/// All that the picture of a mat shows. Lengths are in inches, as the mat lies on the screen.
struct MatPicture {
  JOV_VektMatStyle style;
  JOV_Point<double> size;
  JOV_Point<double> material;
  JOV_Rect<double> cutArea;
  JOV_Point<double> origin;  // of the machine: a corner of the end that is fed first
  bool bTurned = false;      // it is fed up or down, not sideways
  DocumentUnits nUnit = DocumentUnits::kInch;
  double fGridSpacing = 0;  // no grid for 0
  long nGridSubdivisions = 0;
  bool bCakeCircles = false;
};

/// Draws what is in sight of it, and nothing around it.
void DrawMat(JOV_GfxContext2d& context, const Viewport& view, const MatPicture& mat);
