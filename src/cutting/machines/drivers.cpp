/*
 * Turns the driver named in a cutter's profile into a device object. A single switch does the
 * choosing: machines with code of their own go to their creator function, and the rest get the
 * HPGL device. The caller owns the result, which is null for a cutter without a driver.
 */
#include "cutting/machines/drivers.h"

#include "cutting/plotter/hpgl_device.h"

std::unique_ptr<JOV_VektDevice> CreateDevice(const JOV_VektCutter& cutter) {
  switch (cutter.GetProfile().driver) {
    case Driver::kNone:
      return nullptr;
    case Driver::kBrenmoorPrinter:
      return CreatePrinterCutterDevice(cutter);
    case Driver::kBrother:
      return CreateBrotherDevice(cutter);
    case Driver::kEcraft:
      return CreateEcraftDevice(cutter);
    case Driver::kGraphtec:
      return CreateGraphtecDevice(cutter);
    case Driver::kKeyedCutter:
      return CreateKeyedDevice(cutter);
    case Driver::kKnkForce:
      return CreateKnkForceDevice(cutter);
    case Driver::kKnkOrbit:
      return CreateRotaryDevice(cutter);
    // Both Pazzles drivers share one device, which gets the whole cutter and so can still read the
    // exact driver from its profile.
    case Driver::kPazzles:
    case Driver::kPazzlesVue:
      return CreatePazzlesDevice(cutter);
    case Driver::kSaga:
      return CreateEdgeScanDevice(cutter);
    case Driver::kSilhouette:
    case Driver::kSilhouetteCameo:
    case Driver::kSilhouetteCameo3:
    case Driver::kSilhouetteCurio:
    case Driver::kSilhouettePortrait:
    case Driver::kSilhouettePortrait2:
      return CreateSilhouetteDevice(cutter);
    case Driver::kSizzixEclips:
      return CreateEclipsDevice(cutter);
    case Driver::kSizzixEclips2:
      return CreateEclips2Device(cutter);
    case Driver::kSizzixEclips2Zagg:
      return CreateEclips2ZaggDevice(cutter);
    case Driver::kSkyCut:
      return CreateSkyCutDevice(cutter);
    // A driver without a case of its own lands here, so a new enum value runs as plain HPGL until
    // it is given one.
    default:
      return std::make_unique<JOV_VektDeviceHpgl>(cutter);
  }
}
