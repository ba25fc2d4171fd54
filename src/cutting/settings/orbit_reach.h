#pragma once

#include <cstdint>
#include <numbers>

#include "cutting/settings/cutter_settings.h"

/// What fits on the object in a rotary attachment, in the machine's positions: x around it, and y
/// to either side of its middle.
inline JOV_Point<int64_t> GetOrbitReach(const JOV_VektCutterSettings& settings) {
  constexpr int64_t kAlongEllipse = 900, kForgivenOverlap = 4;  // a tenth of a millimetre
  JOV_Point<int64_t> reach{INT32_MAX, INT32_MAX};
  if (settings.m_nOrbitMode == settings.kEllipticOrbit) reach.y = kAlongEllipse;
  if (settings.m_nOrbitMode != settings.kNoOrbit && settings.m_fOrbitDiameter > 0.001)
    reach.x = int64_t(std::numbers::pi * settings.m_fOrbitDiameter * 1016) + kForgivenOverlap;
  return reach;
}
