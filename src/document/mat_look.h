#pragma once

/// The carrier mats that the canvas can draw.
enum class MatLook {
  kPlain,
  kPlotter,  // the one whose origin follows the machine
  kPlotterWithoutArrow,
  kChalk,
  kGreySheet,
  kIcy,
  kLightBlue,
  kOrange,
  kPink,
  kRounded,
  kSteel,
  kTeal,
};
