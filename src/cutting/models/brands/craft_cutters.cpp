// Desktop and craft cutters of brands with one or a few models.

#include "cutting/models/brands/families.h"
#include "formats/other/fcm/fcm_file.h"

namespace {

// Builds the rows of twelve craft-cutter brands, one function to a row, and hands them out as one
// list at the end. Each function takes a Profile by value, from a shared starting function or
// written out in place, and finishes changing its own copy before that goes into the row, so no
// brand alters another's. What sets a single model apart is a function in its differs field, which
// changes the profile it is given. The material arrays feed these profiles; their numbers are
// speed, pressure and passes, with speed counted on the scale of the profile that uses them.
constexpr MaterialRow kInspirationMaterials[] = {{"Copy Paper", 3, 10, 0, kUsual},
                                                 {"Construction Paper", 3, 13},
                                                 {"Cardstock", 3, 15},
                                                 {"Chipboard", 2, 25},
                                                 {"Vellum", 3, 14},
                                                 {"Vinyl", 3, 13},
                                                 {"Pen", 4, 3, 0, kDraw}};
// The Vue takes its scales over from the Inspiration, speed 1 to 5 and force 1 to 50, so the
// values here have to stay inside those. The highest pressure is the 40 of Felt Paper.
constexpr MaterialRow kVueMaterials[] = {
    {"Acrylic (0.2 mm)", 2, 35},      {"Balsa Wood (1.75 mm)", 3, 30},
    {"Cardstock (Thick)", 3, 15},     {"Cardstock (Smooth)", 4, 18},
    {"Cardstock (Textured)", 3, 18},  {"Chipboard", 2, 35},
    {"Copy Paper", 3, 10, 0, kUsual}, {"Fabric", 3, 20},
    {"Fabric Paper", 2, 15},          {"Felt Paper (1.75 mm)", 3, 40},
    {"Flocked Paper", 3, 15},         {"Pen", 2, 8, 0, kDraw}};
// Speeds lie within the Gazelle's 1 to 9 and pressures within its 1 to 6. Copy Paper repeats the 2
// and 2 of that profile's cut preset.
constexpr MaterialRow kGazelleMaterials[] = {{"Copy Paper", 2, 2, 0, kUsual},
                                             {"Construction Paper", 2, 4},
                                             {"Cardstock", 1, 5},
                                             {"Vellum", 2, 3},
                                             {"Vinyl", 2, 2},
                                             {"Pen", 2, 2, 0, kDraw}};
// The 0 is in the place of the passes and is needed to reach the flags behind it.
constexpr MaterialRow kKatanaMaterials[] = {{"Copy Paper", 2, 40, 0, kUsual}};

/// Paper at one speed, and a pen.
template <int speed, int pressure, int penSpeed>
constexpr MaterialRow kPaperAndPen[] = {{"Copy Paper", speed, pressure, 0, kUsual},
                                        {"Pen", penSpeed, 30, 0, kDraw}};

// Starting point of both the Inspiration and the Vue. Each call returns a fresh Profile, so the
// Vue can overwrite fields without touching the Inspiration's row, but a change made here reaches
// both.
Profile JOV_VektCutterSettings_Pazzles() {
  Profile p = {
      .driver = Driver::kPazzles,
      .originConvention = 1,
      .orientation = Orientation::kInspiration,
      .rotatesHorizontalMat = true,
      .matMargins = {0.1, 0.1, 0.1, 0.1},
      .speed = {1, 5},
      .force = {1, 50},
      .capabilities = kPlainPlotterCaps | kOptionalSliderCaps | CAP_CUT_SELECTION | CAP_MIRROR,
      .capabilities2 = 0,
      .deviceFlags = DEVICE_UNITS | DEVICE_JOG,
      .unheeded = Profile::kSpeedOption | Profile::kJogSteps,
      .unitsPerInch = 1595,
      .cutMode = CutMode::kWysiwyg,
      .softwareSpeedForce = true,
      .line = Line(kXonXoff, 57600),
      .marks = {},
      .bladeOffset = 38,
      .overcut = 46,
      .cut = {3, 13},
      .pen = {3, 13},
      .materials = kInspirationMaterials};
  // Line() takes a handshake, a baud rate and a TCP port and nothing about reading, so the read
  // limits are filled in once the profile exists.
  p.line.nMinReadCount = 0;
  p.line.nReadTimeout = 200;
  return p;
}

// typeId is different in every row of this table, while projectId may be shared: 66 also serves
// the Mighty Cutter.
BrandRow JOV_VektCutter_Pazzles() {
  return {.identifier = "pazzles",
          .key = "Pazzles",
          .name = "Pazzles Inspiration",
          .typeId = 71,
          .projectId = 66,
          .mat = {.look = MatLook::kIcy, .name = "Pazzles"},
          .profile = JOV_VektCutterSettings_Pazzles(),
          .models = {{"Inspiration", "Pazzles"}}};
}

// Adds print and cut, marks and USB endpoints to the Inspiration's profile. Whatever is not set
// below, such as the mat margins, the force range and the baud rate, stays as the Inspiration has
// it.
BrandRow JOV_VektCutter_PazzlesVue() {
  using enum MarkLayout;
  Profile p = JOV_VektCutterSettings_Pazzles();
  p.driver = Driver::kPazzlesVue;
  p.orientation = Orientation::kVue;
  p.capabilities |= CAP_PRINT_AND_CUT;
  p.capabilities2 = CAP2_CALIBRATE;
  p.deviceFlags |= DEVICE_MARKS;
  // Each axis gets its own scale: 2 inches are 3192 units along x but 3226 along y. The single
  // unitsPerInch of 1595 is still in the profile, inherited.
  p.unitsPerInchXY = {1596, 1613};
  // Both addresses belong to endpoint 2. In USB the top bit of an endpoint address gives the
  // direction, so 0x02 writes to the cutter and 0x82 reads from it.
  p.line.nWriteEndpoint = 0x02;
  p.line.nReadEndpoint = 0x82;
  // The inherited list of marks is empty, so these five offers are the whole list, in this order.
  // The layout is passed each time because BySensor would otherwise take the one of four marks.
  for (const MarkLayout layout :
       {kOneTopLeft, kOneTopRight, kOneBottomLeft, kOneBottomRight, kPaper})
    p.marks.push_back(BySensor(MarkStyle::kAutoScanPazzles, layout));
  // The list opens with kOneTopLeft, so a different first choice has to be named.
  p.firstMarks = kOneTopRight;
  p.cut = p.pen = {3, 15};
  p.materials = kVueMaterials;
  return {.identifier = "pazzlesvue",
          .key = "Pazzles Vue",
          .typeId = 72,
          .projectId = 67,
          .mat = {.look = MatLook::kIcy},
          .profile = p,
          .models = {{"Vue", "PazzlesVue"}}};
}

// Shares the mat name and project number of the Inspiration but not its profile. This one is
// written from nothing, so speed, force, presets and materials are the defaults of Profile.
BrandRow JOV_VektCutter_PazzlesMighty() {
  return {.identifier = "pazzlesmighty",
          .key = "Pazzles Mighty Cutter",
          .typeId = 73,
          .projectId = 66,
          .mat = {.look = MatLook::kIcy, .name = "Pazzles"},
          .profile = {.driver = Driver::kPazzlesMighty,
                      .capabilities = kPlainPlotterCaps,
                      .capabilities2 = 0,
                      .deviceFlags = kPlainPlotterGroups,
                      .laserOffset = {445, 445},
                      .line = Line(kRtsCts, 19200),
                      .marks = {kMarksOnly}},
          .models = {{"Mighty Cutter", "PazzlesMighty"}}};
}

/// A mat cutter with no settings dialog, marks or blade values.
Profile SimpleMatCutter(Driver driver, int unitsPerInch, uint64_t capabilities) {
  // The zeros and the empty marks have to be written out, as a field left out takes Profile's
  // default instead. Speed and force are such fields: the Brother sets both afterwards, the keyed
  // cutter force alone, and the Craftwell neither.
  return {.driver = driver,
          .originConvention = 0,
          .orientation = Orientation::kSilhouette,
          .capabilities = capabilities,
          .capabilities2 = 0,
          .deviceFlags = 0,
          .unitsPerInch = unitsPerInch,
          .bladeWidthCompensation = 0,
          .compensationMinAngle = 0,
          .cutMode = CutMode::kWysiwyg,
          .line = Line(kXonXoff, 9600),
          .marks = {},
          .bladeOffset = 0,
          .overcut = 0};
}

BrandRow JOV_VektCutter_Brother() {
  Profile p = SimpleMatCutter(
      Driver::kBrother, 96,
      (kBasicCaps & ~CAP_PASSES) | CAP_CUT_SELECTION | CAP_SAVE_BUTTON | CAP_MIRROR);
  p.speed = kPlotterSpeeds;
  p.force = kByteForces;
  p.capabilities2 = CAP2_NO_CUT;
  p.compensationMinAngle = 33;
  // With no transport set, a job can leave only as a file. CAP_SAVE_BUTTON above and the room
  // taken from the FCM format below go with that.
  p.transports = 0;
  p.getRoomInFile = JOV_FileBrotherFcm::GetRoom;
  p.logName = "Ulgrove";
  return {.identifier = "brother",
          .key = "Brother",
          .typeId = 14,
          .projectId = 12,
          .mat = {.look = MatLook::kLightBlue},
          .profile = p,
          .models = {{"ScanNCut", "Brother"}}};
}

BrandRow JOV_VektCutter_Craftwell() {
  // The capabilities are spelled out rather than built on kBasicCaps, so a flag added to
  // kBasicCaps does not reach this cutter.
  Profile p = SimpleMatCutter(Driver::kEcraft, 96,
                              CAP_MODEL_CHOICE | CAP_PORT_CHOICE | CAP_PASSES |
                                  CAP_CUT_MODE_PREVIEW | CAP_OVERCUT_VALUE | CAP_CONNECTION_CHOICE);
  p.originConvention = 1;
  p.orientation = Orientation::kEcraft;
  p.rotatesHorizontalMat = true;
  p.extras = Profile::kEcraftModes;
  // Changes the handshake alone; the 9600 baud of SimpleMatCutter stays.
  p.line.nHandshake = kNoHandshake;
  return {.identifier = "craftwell",
          .key = "Craftwell",
          .name = "Craftwell eCraft",
          .typeId = 27,
          .projectId = 26,
          .mat = {.look = MatLook::kPlain, .name = "eCraft"},
          .legacyPrefix = "craftwell",
          .profile = p,
          .models = {{"eCraft", "CraftwellEcraft"}}};
}

/// Its keys are placeholders; the settings file may hold others.
BrandRow JOV_VektCutter_KeyedCutter() {
  Profile p = SimpleMatCutter(Driver::kKeyedCutter, 404,
                              kBasicCaps | CAP_CUT_SELECTION | CAP_SETTINGS_BUTTON);
  p.matMargins = {0.2, 0.8, 0.2, 0.2};
  p.force = {1, 33};
  // Changes the baud rate alone; the XON/XOFF handshake of SimpleMatCutter stays.
  p.line.nBaudRate = 200000;
  p.usbIds = {usb_ids::kFtdi};
  p.overcut = 20;
  p.commandKeys = {{0x4d6f7665, 0x01, 0x02, 0x03},
                   {0x4c696e65, 0x11, 0x12, 0x13},
                   {0x43757276, 0x21, 0x22, 0x23}};
  // The row is part of the list like the others, but offered is false, so code that goes through
  // the brands has to look at that field.
  return {.identifier = "test",
          .key = "Test",
          .name = "test",
          .typeId = 122,
          .projectId = 87,
          .mat = {.look = MatLook::kGreySheet, .name = "Silhouette"},
          .offered = false,
          .profile = p,
          .models = {{"test"}}};
}

BrandRow JOV_VektCutter_BossKut() {
  Profile p = Changed(JOV_VektCutterSettings_Gazelle(), WithDrivenPointer);
  // Has to come after WithDrivenPointer, which replaces the whole pointer: a help text set before
  // it would be lost.
  p.pointer.typingHelp = "hpgl/CalibrateEdit/intro_gazelle";
  return {.identifier = "bosskut",
          .key = "Boss Kut",
          .name = "Boss Kut Gazelle",
          .typeId = 31,
          .projectId = 32,
          .mat = {.look = MatLook::kPink, .name = "Gazelle"},
          .profile = p,
          .models = {{"Gazelle"}}};
}

BrandRow JOV_VektCutter_CutOk() {
  // Takes the Gazelle's profile as it stands, without the driven pointer that the Boss Kut adds,
  // so a change to the Gazelle's settings reaches this brand too.
  return {.identifier = "cutok",
          .key = "CutOK",
          .typeId = 21,
          .projectId = 16,
          .profile = JOV_VektCutterSettings_Gazelle(),
          .models = {{"DC"}}};
}

BrandRow JOV_VektCutter_Katana() {
  // Driver and transports are not named, so both are Profile's defaults. The pen preset of 2 and
  // 30 has no row among the materials, which hold copy paper alone.
  return {.identifier = "katana",
          .key = "Katana",
          .typeId = 53,
          .projectId = 52,
          .profile = {.speed = {0, 127},
                      .force = kByteForces,
                      .capabilities = kBasicCaps | kOptionalSliderCaps | CAP_SETTINGS_BUTTON,
                      .capabilities2 = 0,
                      .deviceFlags = kPlainPlotterGroups,
                      .laserOffset = {572, 952},
                      .cutMode = CutMode::kWysiwyg,
                      .line = Line(kXonXoff, 9600),
                      .marks = {kMarksOnly},
                      .cut = {2, 40},
                      .pen = {2, 30},
                      .materials = kKatanaMaterials},
          .models = {{"BYF", "Katana"}}};
}

Profile JOV_VektCutterSettings_SilverBullet() {
  // Speeds are steps, not mm/s: kFineSpeeds turns step 9 into 10 mm/s, step 10 into 15, step 67
  // into 5 * 67 - 35 = 300 and the top step 167 into 800. The Silver Bullet, the Black Cat and the
  // Primera all begin here, so a change reaches three brands. Cut, pen and materials are left for
  // them to set.
  return {.speed = kFineSpeeds,
          .force = kByteForces,
          .antiTimeout = true,
          .mergeJobsByTool = true,
          .capabilities = kFullPlotterCaps,
          .capabilities2 = CAP2_UP_SPEED | CAP2_CALIBRATE,
          .laserOffset = {682, 972},
          .cutMode = CutMode::kWysiwyg,
          .softwareSpeedForce = true,
          .line = Line(kRtsCts | kXonXoff, 38400),
          .pointer = kDrivenPointer};
}

BrandRow JOV_VektCutter_SilverBullet() {
  // On the fine scale the cut step 67 is 300 mm/s, the pen preset's 40 is 165 and the pen row's 27
  // is 100.
  const auto professional = [](Profile& p) {
    WithCurveResolution(p);
    p.cut = {67, 10};
    p.pen = {40, 10};
    p.materials = kPaperAndPen<67, 50, 27>;
  };
  // Cuts at the same 300 mm/s as the Professional; the pen step 30 is 115 mm/s.
  const auto platinum = [](Profile& p) {
    p.camera = "ENDOSCOPE HDCAM";
    p.holders = {"1 (right)", "2 (left)"};
    p.cut = {67, 8};
    p.pen = {30, 5};
    p.materials = kPaperAndPen<67, 5, 30>;
  };
  return {.identifier = "silverbullet",
          .key = "Silver Bullet",
          .typeId = 103,
          .projectId = 93,
          .mat = {.look = MatLook::kTeal},
          .profile = JOV_VektCutterSettings_SilverBullet(),
          .models = {{.name = "Professional", .differs = professional},
                     {.name = "Platinum Pro", .differs = platinum}}};
}

BrandRow JOV_VektCutter_BlackCat() {
  Profile cat = JOV_VektCutterSettings_SilverBullet();
  // Step 0 becomes valid, and the scale's function turns it into 1 mm/s.
  cat.speed.min = 0;
  // Assigned rather than added, which drops the CAP2_UP_SPEED of the Silver Bullet.
  cat.capabilities2 = CAP2_CALIBRATE;
  cat.laserOffset = {572, 952};
  cat.transports |= VIA_BLUETOOTH;
  cat.cut = {67, 50};
  cat.pen = {50, 30};
  cat.materials = kPaperAndPen<67, 50, 50>;
  const auto lynx = [](Profile& p) {
    // Replaces the whole scale, so the new maximum has to be set after it. Steps are now 50 mm/s
    // each: 12 makes a top speed of 600 mm/s.
    p.speed = kFiftyStepSpeeds;
    p.speed.max = 12;
    p.force.max = 159;
    // The presets have to move with the scale, since step 67 lies beyond the new top of 12. Step 6
    // is 300 mm/s, just what 67 was before. The pressures are left alone.
    p.cut.speed = p.pen.speed = 6;
    p.materials = kPaperAndPen<6, 50, 6>;
  };
  const auto pro = [](Profile& p) {
    p.antiTimeout = p.mergeJobsByTool = false;
    p.laserOffset = {};
    // An assignment, so RTS/CTS is dropped and XON/XOFF alone remains.
    p.line.nHandshake = kXonXoff;
    p.marks = {InPlaceOfSensor(MarkStyle::kAutoScan)};
    p.cut = {20, 10};
    p.pen = {10, 8};
    // Without this the Black Cat's material rows would stay, with their step 67, while this
    // model's own cut preset is step 20, or 65 mm/s.
    p.materials = {};
  };
  // The Cougar stops at step 127, which is 600 mm/s. The Cougar Plus has no differs and keeps the
  // scale up to step 167, or 800 mm/s.
  return {.identifier = "blackcat",
          .key = "Black Cat",
          .name = "Black Cat Cougar/Lynx",
          .typeId = 11,
          .projectId = 9,
          .mat = {.look = MatLook::kOrange, .name = "Black Cat"},
          .profile = cat,
          .models = {{.name = "Cougar",
                      .settingsName = "BlackCat_Cougar",
                      .differs = [](Profile& p) { p.speed.max = 127; }},
                     {.name = "Lynx", .settingsName = "BlackCat_Lynx", .differs = lynx},
                     {"Cougar Plus", "BlackCat_CougarPlus"},
                     {.name = "Cougar Pro", .settingsName = "BlackCat_CougarPro", .differs = pro}}};
}

BrandRow JOV_VektCutter_Primera() {
  Profile p = JOV_VektCutterSettings_SilverBullet();
  p.driver = Driver::kPrimera;
  // Puts the default back in place of the driven pointer that comes with the Silver Bullet's
  // profile.
  p.pointer = {};
  p.originConvention = 0;
  p.secondOriginConvention = 3;
  p.orientation = Orientation::kEclips;
  p.rotatesHorizontalMat = true;
  // Replaces the list of cut types as a whole, so these three are the only ones.
  p.cutTypes = {CutDrawType::kPrintCutPrint, CutDrawType::kPrintCutCut, CutDrawType::kCut};
  p.resetsBladeWithCompensation = true;
  p.deviceFlags = DEVICE_UNITS | DEVICE_BLADE_OFFSET | DEVICE_OVERCUT;
  p.unitsPerInch = 1000;
  p.transports |= VIA_PRINTER;
  // This is among the allowed transports because VIA_PRINTER was added just above; the two lines
  // belong together.
  p.firstTransport = ConnectionType::kPrinter;
  p.bladeOffset = 10;
  p.overcut = 20;
  return {.identifier = "primera",
          .key = "Primera",
          .typeId = 79,
          .projectId = 73,
          .mat = {.name = ""},
          .profile = p,
          .models = {{"Primera"}}};
}

}  // namespace

// Stands outside the unnamed namespace because families.h declares it for the other tables. That
// declaration is also what lets the Boss Kut and the CutOK call it further up.
Profile JOV_VektCutterSettings_Gazelle() {
  return {.speed = {1, 9},
          .force = {1, 6},
          .capabilities = kPlainPlotterCaps | CAP_PRINT_AND_CUT | CAP_CUT_SELECTION,
          .deviceFlags = DEVICE_UNITS | DEVICE_MARKS | DEVICE_JOG,
          .unitsPerInch = 1000,
          .laserOffset = {750, 500},
          .cutMode = CutMode::kWysiwyg,
          .transports = VIA_USB | VIA_PRINTER,
          .line = Line(kNoHandshake, 9600),
          .cut = {2, 2},
          .pen = {2, 2},
          .materials = kGazelleMaterials};
}

BrandRows GetCraftCutterBrands() {
  // The functions called here are visible in this file alone, so a new brand reaches the program
  // only by being added to this list.
  return {
      JOV_VektCutter_Pazzles(),      JOV_VektCutter_PazzlesVue(), JOV_VektCutter_PazzlesMighty(),
      JOV_VektCutter_Brother(),      JOV_VektCutter_Craftwell(),  JOV_VektCutter_KeyedCutter(),
      JOV_VektCutter_BossKut(),      JOV_VektCutter_CutOk(),      JOV_VektCutter_Katana(),
      JOV_VektCutter_SilverBullet(), JOV_VektCutter_BlackCat(),   JOV_VektCutter_Primera()};
}
