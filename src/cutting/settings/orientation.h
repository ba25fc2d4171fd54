#pragma once

#include "foundation/point.h"

/// The mat of one job: its size in inches as it lies horizontally, and whether the job is turned
/// by a quarter.
struct JobFrame {
  double width = 6;
  double height = 6;
  bool rotated = false;
};

/// How a machine's axes lie on the mat; each is named after a machine that has it.
enum class Orientation {
  kBase,  // the sign plotters
  kSilhouette,
  kEclips,
  kEclips2,
  kGraphtec,
  kRoland,
  kInspiration,
  kVue,
  kEcraft,  // it also counts x backwards: see JOV_VektCutter::PixelsToDeviceX
};

/// Turns a point of a job into the machine's axes, both in machine units.
JOV_Point<double> OrientPoint(Orientation orientation, JOV_Point<double> point,
                              const JobFrame& frame, JOV_Point<double> unitsPerInch);

/// A turned page on a material of the frame's size, in document units: by 180 degrees, or by a
/// quarter to either side for any other angle but 0.
JOV_Point<double> RotatePagePoint(JOV_Point<double> point, int angle, const JobFrame& frame);
