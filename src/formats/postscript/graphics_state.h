#pragma once

#include "formats/paint/painter.h"
#include "formats/postscript/object.h"

/// What `gsave` keeps.
struct JOV_PostscriptVM_Object_GState {
  /// Units of the page to a point. Programs round their coordinates to the device's pixels, so the
  /// device is one on which that costs nothing that a knife could show.
  static constexpr double kResolution = 100;
  static Matrix3x3 GetDefaultMatrix() { return Matrix3x3::Scale(kResolution, kResolution); }

  /// The language has one colour, which is both inks; Illustrator's operators set them apart.
  paint::State look{.matrix = GetDefaultMatrix()};
  paint::Path path;
  std::vector<std::shared_ptr<const paint::Clip>> savedClips;
  bool isFlattened = false;   // the curves are kept for painting, but not shown to the program
  bool isStrokePath = false;  // the path stands for the outline of its stroke
  bool isNullDevice = false;

  // Only to be told back.
  ps::Object colorSpace;  // null for the device's
  paint::Numbers color = {0};
  ps::Object pattern;
  ps::Object font;
  double dashOffset = 0;
  double flatness = 1;
  bool isStrokeAdjusted = false;

  void NewPath() {
    path.Clear();
    isFlattened = isStrokePath = false;
  }
};

namespace ps {
using GState = JOV_PostscriptVM_Object_GState;
}
