// Graphtec, Roland, Summa and Vinyl Express: the professional roll cutters.

#include "cutting/models/brands/families.h"

namespace {

// Builds the rows of six roll-cutter brands, most of them around a profile that several machines
// share. The Graphtec and Summa settings are functions that return a fresh Profile, and other
// brands in this table call them too, so an edit there reaches further than its own brand. Models
// then differ by functions that change single fields, or, for some of the Vinyl Express, replace
// the whole profile with another maker's.
constexpr Choice kLanguages[] = {{"GPGL", int(CommandLanguage::kGpgl)},
                                 {"HPGL", int(CommandLanguage::kHpgl)}};
constexpr Choice kStepSizes[] = {{"254 (0.10 mm)", 254},
                                 {"508 (0.05 mm)", 508},
                                 {"1016 (0.025 mm)", 1016},
                                 {"2540 (0.010 mm)", 2540}};

Profile JOV_VektCutterSettings_Graphtec() {
  // The cutter compensates for its blade itself, so the capabilities for blade values are masked
  // out and blade offset, overcut and width compensation are all 0. Language and step size start
  // at the first entry of their lists. No speed range is given, so it is Profile's default until a
  // model changes it.
  return {.driver = Driver::kGraphtec,
          .language = CommandLanguage::kGpgl,
          .orientation = Orientation::kGraphtec,
          .force = {1, 33},
          .compensatesBladeItself = true,
          .capabilities = (kSignPlotterCaps & ~kBladeValueCaps) | kOptionalSliderCaps,
          .capabilities2 = 0,
          .deviceFlags = DEVICE_UNITS | DEVICE_MARKS | DEVICE_COMMAND_LANGUAGE | DEVICE_STEP_SIZE,
          .bladeValuesInMm = false,
          .listUserBladePresets = false,
          .unitsPerInch = 254,
          .bladeWidthCompensation = 0,
          .compensationMinAngle = 0,
          .cutMode = CutMode::kWysiwyg,
          .transports = VIA_USB | VIA_SERIAL | VIA_TCP,
          .line = Line(kXonXoff, 9600, 9100),
          .usbIds = {usb_ids::kGraphtec},
          .logName = "Graphtec",
          .marks = {BySensor(MarkStyle::kGraphtec)},
          .bladeOffset = 0,
          .overcut = 0,
          .languages = kLanguages,
          .resolutions = kStepSizes,
          .cut = {10, 10},
          .pen = {10, 10}};
}

// Raises the top speed and nothing else. A named function, because Vinyl Express applies it too.
void AsFc(Profile& p) { p.speed.max = 110; }

BrandRow JOV_VektCutter_Graphtec() {
  // The CE-6000 and the FC set a top speed, 50 and 110; the other models have no differs and keep
  // the default range.
  return {.identifier = "graphtec",
          .key = "Graphtec",
          .name = "Graphtec/CraftROBO",
          .typeId = 39,
          .projectId = 34,
          .profile = JOV_VektCutterSettings_Graphtec(),
          .models = {{"CC100"},
                     {"CC200"},
                     {"CC300"},
                     {"CE-3000"},
                     {"CE-5000"},
                     {.name = "CE-6000", .differs = [](Profile& p) { p.speed.max = 50; }},
                     {"CE-7000"},
                     {"CE-Lite"},
                     {.name = "FC", .differs = AsFc}}};
}

/// For the maker's own printer driver, which this system doesn't have.
BrandRow JOV_VektCutter_GraphtecPrinter() {
  // With Driver::kNone, no capabilities and offered set to false, the row only describes the
  // machine. It has the project number of the Graphtec row, and its mat name is that row's display
  // name.
  return {
      .identifier = "graphtec_printer",
      .key = "Graphtec (Printer Driver)",
      .name = "Graphtec/CraftROBO (Printer Driver)",
      .typeId = 40,
      .projectId = 34,
      .mat = {.name = "Graphtec/CraftROBO"},
      .offered = false,
      .profile = {.driver = Driver::kNone,
                  .originConvention = 0,
                  .orientation = Orientation::kSilhouette,
                  .force = {1, 33},
                  .capabilities = 0,
                  .capabilities2 = 0,
                  .deviceFlags = 0,
                  .unitsPerInch = 508,
                  .bladeWidthCompensation = 0,
                  .compensationMinAngle = 0,
                  .cutMode = CutMode::kWysiwyg,
                  .line = Line(kXonXoff, 9600),
                  .marks = {{MarkLayout::kThreeTop, MarkStyle::kSilhouetteSd, PrintCutKind::kNone}},
                  .bladeOffset = 0,
                  .overcut = 0},
      .models = {{"Graphtec Printer Driver", "GraphtecPrinter", "Graphtec_Printer"}}};
}

/// A Roland's speeds, the speed of its presets, and its forces where the program can set them.
auto AsRoland(ValueScale speeds, int presetSpeed, std::optional<ValueScale> forces = {}) {
  // Works on copies of the arguments, as it runs after AsRoland has returned. The presets press
  // with 140 and 120 whatever the model, so a force range passed in has to include both.
  return [=](Profile& p) {
    p.speed = speeds;
    p.cut = {presetSpeed, 140};
    p.pen = {presetSpeed, 120};
    // Without a range the function stops here, so the force scale stays 1 to 255 and CAP_PRESSURE
    // is not added, as for the GX-24 and the STIKA.
    if (!forces) return;
    p.force = *forces;
    p.capabilities |= CAP_PRESSURE;
  };
}

BrandRow JOV_VektCutter_Roland() {
  const auto asGr = [](Profile& p) {
    // AsRoland returns a function, and the second parentheses run it on p at once. ValueScale has
    // to be written out for the optional argument.
    AsRoland({1, 105}, 50, ValueScale{20, 600})(p);
    p.line.nTcpPort = 8080;
  };
  // The common Roland change comes first, without forces, and then the driver, origin and
  // orientation that this model has to itself.
  const auto asStika = [](Profile& p) {
    AsRoland({12, 40}, 20)(p);
    p.driver = Driver::kRolandStika;
    p.originConvention = 0;
    p.orientation = Orientation::kSilhouette;
  };
  // The CX and the PNC have no differs and keep speeds 1 to 50. The GX-24 has the speeds and
  // preset speed of the GS, but no force range of its own.
  return {.identifier = "Roland",
          .key = "Roland",
          .typeId = 87,
          .projectId = 81,
          .profile = {.driver = Driver::kRoland,
                      .originConvention = 2,
                      .orientation = Orientation::kRoland,
                      .speed = {1, 50},
                      .force = kByteForces,
                      .compensatesBladeItself = true,
                      .capabilities = (kSignPlotterCaps & ~CAP_AFTER_CUT) |
                                      CAP_SOFTWARE_SPEED_OPTION | CAP_SPEED,
                      .capabilities2 = 0,
                      .deviceFlags = DEVICE_UNITS | DEVICE_MARKS,
                      .laserOffset = {572, 952},
                      .cutMode = CutMode::kWysiwyg,
                      .transports = VIA_USB | VIA_SERIAL | VIA_PRINTER,
                      .line = Line(kXonXoff, 9600),
                      .usbIds = {usb_ids::kRoland},
                      // No known command starts its sensor, and its discs can't be aimed at.
                      .marks = {ByHand(MarkLayout::kThreeTop),
                                {MarkLayout::kThreeBottom, MarkStyle::kRoland, PrintCutKind::kNone},
                                {MarkLayout::kFour, MarkStyle::kRoland, PrintCutKind::kNone}},
                      .bladeOffset = 10},
          .models = {{.name = "CX", .presetStem = "Roland_CX"},
                     {.name = "GR", .differs = asGr},
                     {.name = "GR2", .differs = AsRoland({3, 153}, 50, ValueScale{5, 600})},
                     {.name = "GS", .differs = AsRoland({0, 50}, 30, ValueScale{20, 350})},
                     {.name = "GX", .differs = AsRoland({1, 85}, 30, ValueScale{20, 350})},
                     {.name = "GX-24", .differs = AsRoland({0, 50}, 30)},
                     {"PNC"},
                     {.name = "STIKA", .differs = asStika}}};
}

Profile JOV_VektCutterSettings_SummaDmpl() {
  // Step 1 is an exception, since 100 * step - 100 would make it 0: it is 50 mm/s, step 2 is 100,
  // step 5 is 400 and step 9 is 800. Force counts in 5 g, so the cut preset of 30 is 150 g and the
  // top step of 80 is 400 g.
  Profile p = {
      .driver = Driver::kSumma,
      .language = CommandLanguage::kDmpl,
      .speed = {1, 9, "mm/s", [](int64_t step) { return step == 1 ? 50 : 100 * step - 100; }},
      .force = {1, 80, "g", [](int64_t step) { return step * 5; }},
      .readRegMarksOnOpen = true,
      .capabilities = (kSignPlotterCaps & ~kBladeValueCaps) | kOptionalSliderCaps,
      .cutMode = CutMode::kWysiwyg,
      .softwareSpeedForce = true,
      .transports = VIA_USB | VIA_SERIAL | VIA_TCP,
      .line = Line(kRtsCts | kXonXoff, 9600, 9100),
      .logName = "Summa",
      .marks = {BySensor(MarkStyle::kAutoScanSumma),
                BySensor(MarkStyle::kAutoScanSummaOposXY, MarkLayout::kOposXY)},
      .bladeOffset = 0,
      .overcut = 0,
      .cut = {5, 30},
      .pen = {5, 20}};
  // Added after the profile is built, so that the default cut types stay in the list; naming
  // cutTypes among the fields above would replace them.
  p.cutTypes.push_back(CutDrawType::kFlexCut);
  return p;
}

BrandRow JOV_VektCutter_Summa() {
  // Changes the language and adds the printer port to USB, serial and TCP; speeds, forces and
  // marks are those of DMPL.
  const auto hpgl = [](Profile& p) {
    p.language = CommandLanguage::kHpgl;
    p.transports |= VIA_PRINTER;
  };
  // Clears VIA_TCP together with its port, so that no port is left for a transport the model
  // lacks. USB and serial stay.
  const auto noNetwork = [](Profile& p) {
    p.transports &= ~VIA_TCP;
    p.line.nTcpPort = 0;
  };
  return {.identifier = "summa",
          .key = "Summa",
          .typeId = 108,
          .projectId = 97,
          .profile = JOV_VektCutterSettings_SummaDmpl(),
          .models = {{.name = "Summa HPGL", .differs = hpgl},
                     {"Summa DMPL"},
                     {.name = "D", .presetStem = "Summa_D", .differs = noNetwork}}};
}

BrandRow JOV_VektCutter_HoustonInstrument() {
  // Uses the Summa profile unchanged, driver included, and tells its machine apart by driverModel
  // 1 alone.
  return {.identifier = "houstoninstrument",
          .key = "Houston Instrument",
          .typeId = 48,
          .projectId = 33,
          .mat = {.name = ""},
          .profile = JOV_VektCutterSettings_SummaDmpl(),
          .models = {{.name = "DMP", .driverModel = 1}}};
}

/// Five of its machines are others', and have those drivers and their model numbers.
BrandRow JOV_VektCutter_VinylExpress() {
  // Makes a model's change out of a function that returns a profile. That function is called only
  // when the change is applied, not when this table is built.
  const auto as = [](Profile (*tovak)()) {
    return [=](Profile& p) {
      // Throws away the whole Vinyl Express profile, the driver and the removed print and cut
      // included. The pointer therefore has to be set after this line, or it would be overwritten.
      p = tovak();
      p.pointer.measuring = Measuring::kAsDriven;
    };
  };
  const auto asVarden = as(JOV_VektCutterSettings_TovakVarden24);
  // Also replaces the whole profile: these models are a Graphtec with the FC's top speed of 110.
  const auto asGraphtec = [](Profile& p) { p = Changed(JOV_VektCutterSettings_Graphtec(), AsFc); };
  // The base profile serves the GRC, the Lynx and the R Series, which have no differs.
  // WithoutPrintAndCut runs on it after the fields are set, taking the print and cut capability,
  // calibration and marks back out of what kSignPlotterCaps and the defaults bring in. driverModel
  // goes with the borrowed driver, so it has to change along with differs.
  return {.identifier = "vinylexpress",
          .key = "Vinyl Express",
          .typeId = 116,
          .projectId = 103,
          .mat = {.name = "VinylExpress"},
          .profile = Changed({.driver = Driver::kVinylExpress,
                              .capabilities = kSignPlotterCaps | kOptionalSliderCaps,
                              .unheeded = Profile::kSpeedAndForce,
                              .laserOffset = {445, 445},
                              .cutMode = CutMode::kWysiwyg,
                              .line = Line(kRtsCts2 | kXonXoff, 9600),
                              .logName = "VinylExpress",
                              .cut = {5, 10}},
                             WithoutPrintAndCut),
          .models = {{.name = "Enduracut 2", .driverModel = 2, .differs = asVarden},
                     {.name = "Enduracut 3", .driverModel = 2, .differs = asVarden},
                     {.name = "Enduracut Plus",
                      .driverModel = 1,
                      .differs = as(JOV_VektCutterSettings_TovakTessin)},
                     {"GRC"},
                     {"Lynx"},
                     {.name = "Q Series", .driverModel = 8, .differs = asGraphtec},
                     {.name = "QE", .driverModel = 8, .differs = asGraphtec},
                     {"R Series"}}};
}

}  // namespace

BrandRows GetRollCutterBrands() {
  // The brand functions are visible in this file alone, so a row missing from this list is missing
  // from the program.
  return {
      JOV_VektCutter_Graphtec(), JOV_VektCutter_GraphtecPrinter(),   JOV_VektCutter_Roland(),
      JOV_VektCutter_Summa(),    JOV_VektCutter_HoustonInstrument(), JOV_VektCutter_VinylExpress()};
}
