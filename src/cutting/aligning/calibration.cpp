/*
 * Chooses how the distance between blade and pointer or sensor is measured, typed and stored for a
 * cutter as it is set up now. One driver is settled first; for the others the kind of print and
 * cut leads to OfPointer or OfSensor, and a kind that is neither gives a row that offers nothing.
 * ToOffset turns a measured way into the value to store, and GetPointerWay turns the stored value
 * back, both with the signs of the row.
 */
#include "cutting/aligning/calibration.h"

#include <cstdlib>

#include "cutting/models/cutter.h"
#include "cutting/plotter/dialect.h"

namespace {

constexpr int kKeltPro = 1;  // a model
constexpr char kUsualHelp[] = "hpgl/CalibrateEdit/intro";

Calibration OfSensor(const JOV_VektCutter& cutter) {
  if (cutter.GetAiming().keepsSensorOffset)
    return {.typingHelp = "hpgl/AutoMarkCalibrateEdit/intro", .sentToMachine = true};
  switch (cutter.GetProfile().driver) {
    case Driver::kKnkOrbit:
      return {.measuring = Calibration::kBySensor};
    // These move the job by it.
    case Driver::kSaga:
      return {.typingHelp = kUsualHelp};
    case Driver::kBrenmoor:
      // Without a page of help the row offers nothing, because its measuring stays kNotMeasured
      // too.
      return {.typingHelp = cutter.GetDriverModel() == kKeltPro ? kUsualHelp : nullptr};
    default:
      return {};
  }
}

Calibration OfPointer(const JOV_VektCutter& cutter) {
  const Driver driver = cutter.GetProfile().driver;
  if (driver == Driver::kSizzixEclips)
    return {.measuring = Calibration::kAsDriven, .typingHelp = kUsualHelp, .firstIsAcross = true};
  if (driver == Driver::kSizzixEclips2)
    return {.measuring = Calibration::kAsDriven,
            .typingHelp = "eclips/CalibrateEdit/intro",
            .limit = 2000,
            .axesSwapped = true,
            .firstIsAcross = true};

  const Aiming& aiming = cutter.GetAiming();
  Calibration row{.measuring = aiming.pointer,
                  .typingHelp = aiming.typingHelp ? aiming.typingHelp : kUsualHelp,
                  .settleMs = aiming.settleMs,
                  .keepsLineAlive = aiming.keepsLineAlive};
  const JOV_Point<int64_t> signs = GetDialect(cutter).pointerSigns;
  // Signs that are both zero leave the default of 1 and 1 in place; multiplying by them would wipe
  // out the offset.
  if (row.measuring != Calibration::kSigned && signs != JOV_Point<int64_t>{}) row.signs = signs;
  // This follows the choice of signs, which has to see the original way of measuring: a kSigned
  // row would otherwise take the dialect's signs. The help stays, so the offset can still be
  // typed.
  if (!cutter.GetSettings().Has2(CAP2_CALIBRATE)) row.measuring = Calibration::kNotMeasured;
  return row;
}

}  // namespace

Calibration Calibration::Of(const JOV_VektCutter& cutter) {
  if (cutter.GetProfile().driver == Driver::kKnkForce)  // it cuts no cross
    return {.typingHelp = "hpgl/CalibrateEdit/intro_knkforce", .firstIsAcross = true};
  switch (cutter.GetSettings().GetPrintCutKind()) {
    case PrintCutKind::kByHand:
      return OfPointer(cutter);
    case PrintCutKind::kBySensor:
      return OfSensor(cutter);
    default:
      return {};
  }
}

// A way of (-30, 12) with signs (1, -1) is stored as (-30, -12); with kAbsolute it becomes (30,
// 12), whatever the signs.
JOV_Point<int64_t> Calibration::ToOffset(JOV_Point<int64_t> way) const {
  if (measuring == kAbsolute) return {std::abs(way.x), std::abs(way.y)};
  return {way.x * signs.x, way.y * signs.y};
}

JOV_Point<int64_t> GetPointerWay(const JOV_VektCutter& cutter) {
  const JOV_Point<int64_t> signs = Calibration::Of(cutter).signs;
  const JOV_VektCutterSettings& settings = cutter.GetSettings();
  return {settings.m_nLaserOffsetX * signs.x, settings.m_nLaserOffsetY * signs.y};
}
