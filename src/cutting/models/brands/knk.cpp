// KNK.

#include "cutting/models/brands/families.h"

namespace {

// Describes the KNK cutters in three rows: a family of six models, the Zing Orbit and the Force.
// The family's profile is the base: its models change it through functions, the Orbit starts from
// a copy and replaces what differs, and the Force is written out on its own. A material's speed
// has a meaning only on the speed scale of its profile, so where a model changes that scale, the
// same function also changes its presets and materials.
constexpr MaterialRow kOrbitMaterials[] = {{"Copy Paper", 10, 50, 0, kUsual},
                                           {"Pen", 10, 30, 0, kDraw}};

// Speeds are steps of 50 mm/s, so the 4 of thin cardstock is 200 mm/s, and its 4 and 80 are also
// the family's cut preset. The fourth number is the passes, such as the 2 of thick cardstock; rows
// that end earlier leave it to the default.
constexpr MaterialRow kMaxxMaterials[] = {
    {"Cardstock (Thin)", 4, 80, 0, kUsual},
    {"Cardstock (Medium)", 4, 95},
    {"Cardstock (Thick)", 4, 110, 2},
    {"Craft Plastic (0.02\")", 2, 160, 2},
    {"Fabric (Cotton)", 8, 130, 2},
    {"Felt (Wool Blend)", 4, 100, 3},
    {"Craft Foam", 3, 25, 2},
    {"Gum Paste", 2, 15},
    {"Grungeboard", 2, 160, 2},
    {"Heat Transfer Vinyl", 3, 60},
    {"Magnet (Self Adhesive)", 5, 90, 2},
    {"Mylar (0.007\")", 5, 110, 2},
    {"Paper (Copy/Printer)", 6, 50},
    {"Rhinestone (Green Rubber)", 4, 75, 2},
    {"Rhinestone (Flock)", 4, 80},
    {"Shrinky Dink", 3, 130},
    {"Vellum (Light)", 7, 60},
    {"Vinyl", 5, 30},
    {"Pen", 4, 40, 0, kDraw},
};

// Made for the finer scale of AsMaxxAir, where 68 is 5 * 68 - 40 = 300 mm/s, 88 is 400 and 11 is
// 15. On the family's own scale, which ends at 19, every speed here but the 11 would be out of
// range.
constexpr MaterialRow kMaxxAirMaterials[] = {
    {"Acetate (5 mil)", 88, 55},
    {"Aluminum (Soca Can)", 11, 170},
    {"Cardstock (Thin)", 68, 55, 0, kUsual},
    {"Cardstock (Medium)", 68, 75},
    {"Cardstock (Thick)", 48, 95},
    {"Chipboard (0.02\")", 48, 120, 2},
    {"Chipboard (0.03\")", 28, 175, 2},
    {"Craft Foam", 48, 10},
    {"Craft Plastic (0.02\")", 48, 180, 2},
    {"Fabric (Cotton)", 48, 75, 2},
    {"Fabric (Denim)", 48, 160, 2},
    {"Felt (Wool Blend)", 32, 75},
    {"Magnet (0.035\")", 68, 180},
    {"Paper (Copy/Printer)", 48, 15},
    {"Posterboard", 88, 75},
    {"Rhinestone (Flock)", 20, 60, 2},
    {"Vellum (Light)", 88, 20},
    {"Vellum (Heavy)", 88, 70},
    {"Vinyl", 68, 10},
    {"Pen", 50, 40, 0, kDraw},
};

// AsXl keeps the family's speed scale, so 8 reads as 400 mm/s and the pen's 6 as 300.
constexpr MaterialRow kXlMaterials[] = {
    {"Cardstock (Thin)", 8, 14, 0, kUsual},
    {"Cardstock (Medium)", 8, 18},
    {"Cardstock (Thick)", 8, 24, 2},
    {"Chipboard (0.02\")", 4, 27},
    {"Chipboard (0.03\")", 4, 31, 2},
    {"Fabric (Cotton)", 8, 26, 2},
    {"Heat Transfer Vinyl", 8, 21},
    {"Paper (Copy/Printer)", 8, 12},
    {"Vellum (Light)", 8, 14},
    {"Pen", 6, 10, 0, kDraw},
};

/// The two Zings differ in their speeds alone.
template <int fast, int slow, int pen>
constexpr MaterialRow kZingMaterials[] = {
    {"Cardstock (Thin)", fast, 60, 0, kUsual},
    {"Cardstock (Medium)", fast, 90},
    {"Cardstock (Thick)", slow, 120, 2},
    {"Chipboard (0.02\")", slow, 140},
    {"Chipboard (0.03\")", slow, 140, 2},
    {"Fabric (Denim)", slow, 150, 4},
    {"Fabric (Cotton)", slow, 85, 2},
    {"Felt (Wool Blend)", slow, 80, 2},
    {"Craft Foam", slow, 10, 2},
    {"Icing Sheets", fast, 40},
    {"Heat Transfer Vinyl", fast, 40},
    {"Leather (0.035\")", slow, 100, 2},
    {"Mylar (0.007\")", fast, 90},
    {"Mylar (0.009\")", slow, 100, 2},
    {"Paper (20 lb Copy)", fast, 30},
    {"Posterboard", fast, 120, 2},
    {"Rhinestone Flock", fast, 85, 2},
    {"Shrink Film", fast, 130, 2},
    {"Vellum (Medium)", fast, 75},
    {"Vellum (Heavy)", fast, 90},
    {"Vinyl (Wall,Decal)", fast, 20},
    {.name = "Pen", .speed = pen, .pressure = 20, .flags = kDraw, .moveSpeed = 10},
};

/// The Force presses by depth; it lowers and lifts at one speed.
constexpr MaterialRow ByDepth(const char* name, int speed, int passes, int start, int end,
                              int upAndDown = 40, unsigned flags = 0, int pressure = 50) {
  // upAndDown fills both of the last places in Depths. Aluminum 36 gauge, for example, becomes
  // speed 15, three passes, a depth from 15 to 35 and 25 for lowering and lifting, at the default
  // pressure of 50. A row that passes flags must spell out upAndDown as well, as Paper does with
  // 40.
  return {.name = name,
          .speed = speed,
          .pressure = pressure,
          .passes = passes,
          .flags = flags,
          .depths = MaterialRow::Depths{start, end, upAndDown, upAndDown}};
}

// Rows of one pass start and end at the same depth; rows of several may end deeper, as Craft
// Plastic does, going from 85 to 125 in five passes. Speeds have to stay within the Force's 1 to
// 40. The pen alone departs from pressure 50, and it carries kUsual besides kDraw, unlike the pens
// of the other lists here.
constexpr MaterialRow kForceMaterials[] = {
    ByDepth("Acetate - 5 mil", 25, 1, 40, 40),
    ByDepth("Aluminum 36 gauge", 15, 3, 15, 35, 25),
    ByDepth("Art Paper", 25, 1, 90, 90),
    ByDepth("Candle Wax", 15, 1, 12, 12),
    ByDepth("Chipboard", 15, 2, 100, 110),
    ByDepth("Contact Paper", 25, 1, 12, 12, 25),
    ByDepth("Craft Foam - 0.07\"", 25, 1, 12, 12, 25),
    ByDepth("Craft Plastic", 25, 5, 85, 125),
    ByDepth("Duck Tape", 25, 1, 70, 70),
    ByDepth("Fabric", 25, 2, 10, 10),
    ByDepth("Foam Sheets", 25, 2, 50, 70),
    ByDepth("Foil", 25, 1, 20, 20),
    ByDepth("Grungepaper", 25, 2, 40, 50),
    ByDepth("Leather", 25, 2, 15, 15),
    ByDepth("Magnet - 0.035\"", 25, 2, 130, 140),
    ByDepth("Paper", 25, 1, 70, 70, 40, kUsual),
    ByDepth("Posterboard", 25, 2, 95, 95),
    ByDepth("Shrinky Dink", 40, 2, 45, 55),
    ByDepth("Vellum", 25, 1, 20, 20),
    ByDepth("Vinyl", 25, 1, 20, 20),
    ByDepth("Pen", 25, 1, 35, 35, 15, kDraw | kUsual, 10),
};

Profile JOV_VektCutterSettings_Knk() {
  // The scale runs from step 1 to 19, that is 50 to 950 mm/s, so the presets cut at 200. Port 8080
  // is given although the transports are USB and Bluetooth; it comes into play in the Orbit, which
  // copies this profile and adds VIA_TCP.
  return {.driver = Driver::kKnk,
          .speed = kFiftyStepSpeeds,
          .force = kByteForces,
          .antiTimeout = true,
          .mergeJobsByTool = true,
          .capabilities = kSignPlotterCaps | kOptionalSliderCaps | CAP_ORIGIN_BUTTON,
          .capabilities2 = CAP2_UP_SPEED | CAP2_CALIBRATE,
          .deviceFlags = kSignPlotterGroups | DEVICE_CURVE_RESOLUTION,
          .laserOffset = {572, 952},
          .cutMode = CutMode::kWysiwyg,
          .softwareSpeedForce = true,
          .transports = VIA_USB | VIA_BLUETOOTH,
          .line = Line(kRtsCts | kXonXoff, 57600, 8080),
          .usbIds = {usb_ids::kCh375, usb_ids::kFtdi},
          .bluetoothName = "CUTTER",
          .pointer = kAbsolutePointer,
          .cut = {4, 80},
          .pen = {4, 80},
          .materials = kMaxxMaterials};
}

void AsMaxxAir(Profile& p) {
  // Steps up to 10 are mm/s as they stand, and from there each step adds 5: 9 is 9, 10 is 10, 11
  // is 15 and 168 is 800. This is one step off kFineSpeeds, where 9 is already 10 mm/s, so step
  // numbers can't be carried from one to the other.
  p.speed = {1, 168, "mm/s", [](int64_t step) { return step < 10 ? step : 5 * step - 40; }};
  p.line.nBaudRate = 38400;
  p.cut = p.pen = {68, 50};
  p.materials = kMaxxAirMaterials;
}

void AsXl(Profile& p) {
  p.unheeded = Profile::kSpeedAndForce;
  p.cut = p.pen = {8, 14};
  p.materials = kXlMaterials;
}

auto AsZing(int topSpeed, std::span<const MaterialRow> materials) {
  // The copies made by [=] are needed because the function runs after AsZing has returned, when
  // its parameters are gone. The span still only points at the rows, which is sound for the
  // constant arrays passed here, as they last as long as the program.
  return [=](Profile& p) {
    p.speed.max = topSpeed;
    // Shows a step as its bare number: 16 becomes "16", where the family's scale would make it 800
    // mm/s.
    p.speed.toText = [](int64_t step) -> JOV_String { return std::to_string(step); };
    p.force.max = 160;
    p.originByLaser = true;
    p.laserOffset = {40, 910};
    p.cut = p.pen = {10, 50};
    p.materials = materials;
  };
}

BrandRow JOV_VektCutter_Knk() {
  // Groove-E and Maxx have no differs and use the profile as it is, so an edit to the common
  // settings shows in them directly.
  return {.identifier = "knk",
          .key = "KNK",
          .typeId = 55,
          .projectId = 54,
          .profile = JOV_VektCutterSettings_Knk(),
          .models = {{"Groove-E"},
                     {"Maxx"},
                     {.name = "MaxxAir", .differs = AsMaxxAir},
                     {.name = "XL", .presetStem = "KNK_XL", .differs = AsXl},
                     {.name = "Zing", .differs = AsZing(20, kZingMaterials<10, 9, 9>)},
                     {.name = "Zing Air", .differs = AsZing(38, kZingMaterials<16, 11, 10>)}}};
}

BrandRow JOV_VektCutter_KnkOrbit() {
  Profile p = JOV_VektCutterSettings_Knk();
  p.driver = Driver::kKnkOrbit;
  // Replaces the whole scale, not just its limits, so the unit and the factor of 50 go too, and
  // the 10 in the presets is simply step 10.
  p.speed = {1, 20};
  p.force = {1, 160};
  p.extras = Profile::kOrbit;
  p.capabilities |= CAP_CENTER_MODE;
  // Assigned afresh, which drops DEVICE_CURVE_RESOLUTION of the family.
  p.deviceFlags = kSignPlotterGroups | DEVICE_RESET_ORIGIN | DEVICE_FIRMWARE_UPDATE;
  p.laserOffset = {};
  p.transports |= VIA_TCP;
  p.marks = {BySensor(MarkStyle::kKnkOrbit)};
  // Changes one field of sensor and leaves the rest at their defaults; the pointer keeps the
  // family's absolute measuring.
  p.sensor.measuring = Measuring::kBySensor;
  p.cut = p.pen = {10, 50};
  p.materials = kOrbitMaterials;
  return {.identifier = "knkorbit",
          .key = "KNK Zing Orbit",
          .typeId = 57,
          .projectId = 54,
          .mat = {.name = "KNK"},
          .profile = p,
          .models = {{"Zing Orbit"}}};
}

BrandRow JOV_VektCutter_KnkForce() {
  // Nothing is taken from the family's profile, so changes there don't reach the Force. TCP is its
  // one transport, on port 54322. CAP2_DEPTH goes with the materials made by ByDepth, and the
  // offset of the second tool with the two holders. The cut and pen presets are not set and stay
  // at Profile's defaults.
  return {
      .identifier = "knk_force",
      .key = "KNK Force",
      .typeId = 56,
      .projectId = 54,
      .mat = {.name = "KNK"},
      .profile = {.driver = Driver::kKnkForce,
                  .orientation = Orientation::kGraphtec,
                  .speed = {1, 40},
                  .force = kByteForces,
                  .mergeJobsByTool = true,
                  .forgetsOriginOffset = true,
                  .capabilities = kSignPlotterCaps | CAP_CENTER_MODE | CAP_ORIGIN_BUTTON,
                  .capabilities2 = CAP2_DEPTH | CAP2_PLUNGE_LIFT_SPEED | CAP2_UP_SPEED_LIST |
                                   CAP2_SPEED_LIST | CAP2_CALIBRATE,
                  .deviceFlags = DEVICE_UNITS | DEVICE_MARKS | DEVICE_JOG | DEVICE_SECOND_TOOL,
                  .laserOffset = {850, 228},
                  .secondToolOffset = {0, 1778},
                  .cutMode = CutMode::kWysiwyg,
                  .softwareSpeedForce = true,
                  .transports = VIA_TCP,
                  .firstTransport = ConnectionType::kTcp,
                  .line = Line(kRtsCts | kXonXoff, 57600, 54322),
                  .usbIds = {usb_ids::kFtdi},
                  .logName = "KNKForce",
                  .marks = {ByHand(MarkLayout::kThreeTop, MarkStyle::kKnkForce),
                            BySensor(MarkStyle::kAutoScanKnkForce, MarkLayout::kThreeAutomatic)},
                  // No window shows what its camera sees: by hand the blade is aimed.
                  .pointer = kNotCalibrated,
                  // It cuts no cross.
                  .sensor = {.measuring = Measuring::kNotMeasured,
                             .typingHelp = "hpgl/CalibrateEdit/intro_knkforce",
                             .firstIsAcross = true},
                  .holders = {"1 (left)", "2 (right)"},
                  .materials = kForceMaterials},
      .models = {{"Force", "KNKForce"}}};
}

}  // namespace

BrandRows GetKnkBrands() {
  // The three rows share project number 54 but have type numbers of their own.
  return {JOV_VektCutter_Knk(), JOV_VektCutter_KnkOrbit(), JOV_VektCutter_KnkForce()};
}
