// SkyCut, and the machines of others that its driver serves.

#include "cutting/models/brands/families.h"

namespace {

// Builds three brand rows from one shared profile function. It returns a new profile by value on
// each call, so MoMo and HalcyraCut can overwrite fields without touching SkyCut's. Where a model
// departs from its brand, its row carries a function that edits a Profile in place.
constexpr MaterialRow kSkyCutMaterials[] = {
    {.name = "Copy Paper", .speed = 10, .pressure = 50, .flags = kUsual, .scoringPressure = 30},
    {"Pen", 10, 50, 0, kDraw | kUsual}};
// The pen row is shared with SkyCut, so editing it there changes both brands.
constexpr MaterialRow kMoMoMaterials[] = {{"Copy Paper", 10, 50, 0, kUsual}, kSkyCutMaterials[1]};
constexpr MaterialRow kHalcyraMaterials[] = {{"Copy Paper", 400, 70, 0, kUsual},
                                             {"Pen", 400, 60, 0, kDraw | kUsual}};

Profile JOV_VektCutterSettings_SkyCut() {
  return {.driver = Driver::kSkyCut,
          .speed = {1, 12},
          .force = {1, 160},
          .mergeJobsByTool = true,
          .extras = Profile::kCylinder,
          .capabilities = kFullPlotterCaps | CAP_SAVE_BUTTON,
          .capabilities2 = CAP2_UP_SPEED,
          .deviceFlags = kSignPlotterGroups | DEVICE_RESET_ORIGIN,
          .cutMode = CutMode::kWysiwyg,
          .transports = VIA_USB | VIA_SERIAL | VIA_TCP | VIA_PRINTER,
          .firstTransport = ConnectionType::kSerial,
          .line = Line(kXonXoff, 115200, 8080),
          .logName = "SkyCut",
          .marks = {BySensor(MarkStyle::kSkyCut)},
          .cut = {4, 80},
          .pen = {4, 80},
          .materials = kSkyCutMaterials};
}

// Serves both as the difference of a single model, SkyCut's D, and as a change to the whole MoMo
// profile.
void WithTwoHolders(Profile& p) { p.holders = {"1 (L)", "2 (R)"}; }

BrandRow JOV_VektCutter_SkyCut() {
  return {.identifier = "skycut",
          .key = "SkyCut",
          .typeId = 105,
          .projectId = 94,
          .profile = JOV_VektCutterSettings_SkyCut(),
          .models = {{"C"},
                     {.name = "CX", .presetStem = "SkyCut_CX"},
                     {.name = "D", .presetStem = "SkyCut_D", .differs = WithTwoHolders},
                     {"V"}}};
}

BrandRow JOV_VektCutter_MoMo() {
  Profile momo = Changed(JOV_VektCutterSettings_SkyCut(), WithTwoHolders);
  momo.mergeJobsByTool = false;
  momo.transports &= ~VIA_SERIAL;
  // Has to move along with the line above, since the base starts on the serial transport that was
  // just removed.
  momo.firstTransport = ConnectionType::kUsb;
  momo.cut = momo.pen = {10, 50};
  momo.materials = kMoMoMaterials;
  const auto asJinka = [](Profile& p) {
    // This replaces the entire profile, so the holders, transports and materials set for momo
    // don't survive it. The speed and force ranges must be set after it, or the Jinka ones would
    // stand.
    p = Changed(JOV_VektCutterSettings_Jinka(), WithDrivenPointer);
    p.speed = {1, 12};
    p.force = {1, 160};
  };
  return {.identifier = "momo",
          .key = "MoMo",
          .typeId = 63,
          .projectId = 59,
          .profile = momo,
          .models = {{.name = "H", .differs = asJinka}, {"MM-CAH"}, {"MM-VAD"}, {"MM-VAH"}}};
}

/// Its address is the user's to type: one guessed here could be any device's.
BrandRow JOV_VektCutter_VosselHalcyraCut() {
  Profile p = JOV_VektCutterSettings_SkyCut();
  // The wider range goes with the materials below, whose speed of 400 is far above the base's
  // limit of 12.
  p.speed = p.force = {1, 800};
  p.afterCut = AfterCut::kNothing;
  p.firstTransport = ConnectionType::kTcp;
  p.cut = p.pen = {400, 70};
  p.materials = kHalcyraMaterials;
  p.ownMatSize = 15;
  return {.identifier = "halcyracut",
          .key = "HalcyraCut",
          .typeId = 112,
          .projectId = 72,
          .profile = p,
          .models = {{"HalcyraCut"}}};
}

}  // namespace

BrandRows GetSkyCutBrands() {
  return {JOV_VektCutter_SkyCut(), JOV_VektCutter_MoMo(), JOV_VektCutter_VosselHalcyraCut()};
}
