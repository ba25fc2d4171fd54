/*
 * Works out how the offset between a cutter's blade and its pointer or sensor is calibrated.
 * Calibration::Of looks at the driver first, then at the kind of print and cut, and leaves the
 * rest to a helper for pointers or one for sensors. The row is built anew from the cutter at each
 * call, so it follows the chosen model and its settings. The row's signs link ToOffset, which
 * converts a measured way, with GetPointerWay, which starts from the stored offsets.
 */
#include "cutting/models/calibration.h"

#include <algorithm>

#include "cutting/models/cutter.h"
#include "cutting/plotter/dialect.h"

namespace {

// Brands, by their type ids.
constexpr int kQuorbe = 3, kBossKut = 31;
constexpr int kUnsigned[] = {38, 42, 43, 55, 58, 69, 70};
constexpr int kDriven[] = {2,  11, 14,  18,  31,  36,  50,  53,  62,  63,  64,  66,  71, 73,
                           85, 90, 100, 101, 102, 103, 104, 105, 107, 111, 112, 113, 116};
constexpr int kKeepSensorOffset[] = {kQuorbe, 68, 77, 109, 117};

constexpr int kKeltPro = 1;  // a model
constexpr char kUsualHelp[] = "hpgl/CalibrateEdit/intro";

bool IsOneOf(const JOV_VektCutter& cutter, std::span<const int> brands) {
  return std::ranges::count(brands, cutter.GetTypeId()) > 0;
}

Calibration OfSensor(const JOV_VektCutter& cutter) {
  // The brand is tested before the driver, so these machines get this row whichever driver they
  // use.
  if (IsOneOf(cutter, kKeepSensorOffset))
    return {.typingHelp = "hpgl/AutoMarkCalibrateEdit/intro", .sentToMachine = true};
  switch (cutter.GetProfile().driver) {
    case Driver::kKnkOrbit:
      return {.measuring = Calibration::kBySensor};
    // These move the job by it.
    case Driver::kSaga:
      return {.typingHelp = kUsualHelp};
    case Driver::kBrenmoor:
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

  Calibration row{.measuring = Calibration::kSigned, .typingHelp = kUsualHelp};
  // Later lines override earlier ones here: a brand list replaces kSigned, and a missing
  // capability replaces either.
  if (IsOneOf(cutter, kUnsigned)) row.measuring = Calibration::kAbsolute;
  if (IsOneOf(cutter, kDriven)) row.measuring = Calibration::kAsDriven;
  const JOV_Point<int64_t> signs = GetDialect(cutter).pointerSigns;
  // A pair of zeros counts as no signs at all; taken as factors, it would turn each offset into 0.
  // This comes before the capability test, so a row that ends as kNotMeasured still has the signs
  // for GetPointerWay.
  if (row.measuring != Calibration::kSigned && signs != JOV_Point<int64_t>{}) row.signs = signs;
  if (!cutter.GetSettings().Has2(CAP2_CALIBRATE)) row.measuring = Calibration::kNotMeasured;
  if (cutter.GetTypeId() == kBossKut) row.typingHelp = "hpgl/CalibrateEdit/intro_gazelle";
  if (cutter.GetTypeId() == kQuorbe) {
    row.settleMs = 2000;
    row.keepsLineAlive = false;
  }
  return row;
}

}  // namespace

Calibration Calibration::Of(const JOV_VektCutter& cutter) {
  // Tested before the print and cut kind, which therefore has no influence on this driver's row.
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

JOV_Point<int64_t> Calibration::ToOffset(JOV_Point<int64_t> way) const {
  // The signs are left out here: a way of (-12, 5) gives (12, 5). In the other modes signs of (1,
  // -1) would make it (-12, -5).
  if (measuring == kAbsolute) return {std::abs(way.x), std::abs(way.y)};
  return {way.x * signs.x, way.y * signs.y};
}

JOV_Point<int64_t> GetPointerWay(const JOV_VektCutter& cutter) {
  // With signs of 1 or -1, multiplying a second time undoes ToOffset: a way of 12 with the sign -1
  // is stored as -12 and comes back as 12.
  const JOV_Point<int64_t> signs = Calibration::Of(cutter).signs;
  const JOV_VektCutterSettings& settings = cutter.GetSettings();
  return {settings.m_nLaserOffsetX * signs.x, settings.m_nLaserOffsetY * signs.y};
}
