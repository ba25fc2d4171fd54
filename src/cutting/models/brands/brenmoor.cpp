// Brenmoor, and the machines of others that are built on its designs.

#include "cutting/models/brands/families.h"

namespace {

constexpr MaterialRow kWembryMaterials[] = {{"Copy Paper", 4, 50, 0, kUsual},
                                            {"Pen", 4, 30, 0, kDraw}};

constexpr MaterialRow kJanomeMaterials[] = {{"Cardstock (Medium)", 50, 45, 0, kUsual},
                                            {"Cardstock (Heavy)", 50, 55},
                                            {"Craft Foam", 50, 65},
                                            {"Fabric (Light)", 50, 45},
                                            {"Fabric (Heavy)", 50, 50},
                                            {"Magnet", 50, 65},
                                            {"Paper (Copy/Printer)", 50, 20},
                                            {"Vellum (Light)", 50, 25},
                                            {"Vinyl", 50, 45},
                                            {"Pen", 50, 30, 0, kDraw}};

Profile JOV_VektCutterSettings_Brenmoor() {
  return {.driver = Driver::kBrenmoor,
          .speed = kFiftyStepSpeeds,
          .force = kByteForces,
          .antiTimeout = true,
          .mergeJobsByTool = true,
          .capabilities = (kSignPlotterCaps & ~CAP_MIRROR) | kOptionalSliderCaps,
          .laserOffset = {572, 952},
          .cutMode = CutMode::kWysiwyg,
          .softwareSpeedForce = true,
          .transports = VIA_USB | VIA_BLUETOOTH,
          .line = Line(kRtsCts | kXonXoff, 38400, 8080),
          .usbIds = {usb_ids::kCh375, usb_ids::kFtdi},
          .bluetoothName = "CUTTER",
          .pointer = kAbsolutePointer,
          .cut = {10, 10}};
}

void WithSensor(Profile& p) {
  p.laserOffset = {};
  p.line.nHandshake = kXonXoff;
  p.marks = {BySensor(MarkStyle::kWembry)};
}

void AsKeltPro(Profile& p) {
  WithSensor(p);
  p.sensor = kTypedSensor;
}

Profile JOV_VektCutterSettings_BrenmoorPrinter() {
  Profile p = JOV_VektCutterSettings_WembryAutoMark();
  p.driver = Driver::kBrenmoorPrinter;
  p.capabilities |= CAP_SAVE_BUTTON;
  p.capabilities2 |= CAP2_PAGE_COUNT;
  p.line.nMinReadCount = 0;
  p.marks = {BySensor(MarkStyle::kBrenmoorPrinter),
             BySensor(MarkStyle::kBrenmoorPrinter, MarkLayout::kTwoAutomatic)};
  return p;
}

BrandRow JOV_VektCutter_Brenmoor() {
  return {.identifier = "brenmoor",
          .key = "Brenmoor",
          .typeId = 42,
          .projectId = 30,
          .mat = {.look = MatLook::kSteel},
          .profile = JOV_VektCutterSettings_Brenmoor(),
          .models = {
              {"Kelt Series", "BrenmoorKelt"},
              {.name = "Kelt Series Pro", .settingsName = "BrenmoorKeltPro", .differs = AsKeltPro},
              {.name = "Voska Series", .settingsName = "BrenmoorVoska", .driverModel = 3}}};
}

BrandRow JOV_VektCutter_BrenmoorPrinter() {
  return {.identifier = "brenmoor_test",
          .key = "Brenmoor Tarsk",
          .typeId = 43,
          .projectId = 30,
          .mat = {.look = MatLook::kSteel, .name = "Brenmoor"},
          .profile = JOV_VektCutterSettings_BrenmoorPrinter(),
          .models = {{"Tarsk"}, {.name = "Tarsk2", .differs = [](Profile& p) {
                                   p.readRegMarksOnOpen = true;
                                 }}}};
}

BrandRow JOV_VektCutter_GotaDeTinta() {
  return {.identifier = "gotadetinta",
          .key = "Gota de Tinta",
          .typeId = 38,
          .projectId = 43,
          .profile = JOV_VektCutterSettings_BrenmoorPrinter(),
          .models = {{"GOTA BZ"}}};
}

BrandRow JOV_VektCutter_BrenmoorWembry() {
  const auto manual = [](Profile& p) {
    p.antiTimeout = p.mergeJobsByTool = false;
    p.laserOffset = {572, 952};
    p.marks = {ByHand(MarkLayout::kThreeTop)};
  };
  return {
      .identifier = "brenmoor_wembry",
      .key = "WEMBRY",
      .typeId = 58,
      .projectId = 55,
      .mat = {.look = MatLook::kSteel},
      .profile = JOV_VektCutterSettings_WembryAutoMark(),
      .models = {{"WEMBRY (AutoMark)", "Wembry"},
                 {.name = "WEMBRY (Manual)", .settingsName = "WembryManual", .differs = manual}}};
}

BrandRow JOV_VektCutter_SizzixEclips2Zagg() {
  Profile p = JOV_VektCutterSettings_WembryAutoMark();
  p.driver = Driver::kSizzixEclips2Zagg;
  p.unheeded = Profile::kAfterCut;
  p.placedByPad = true;
  return {.identifier = "eclips2 ZG",
          .key = "Sizzix eclips 2 ZG",
          .typeId = 102,
          .projectId = 91,
          .mat = {.look = MatLook::kRounded, .name = "Sizzix eclips"},
          .legacyPrefix = "eclips2 ZG_sizzixeclips2zg",
          .profile = p,
          .models = {{"eclips 2 ZG", "Wembry", "Sizzix_eclips2zg"}}};
}

/// A prototype.
BrandRow JOV_VektCutter_SizzixWembry() {
  return {.identifier = "szproto",
          .key = "SZProto",
          .typeId = 102,
          .projectId = 0,
          .mat = {.look = MatLook::kPlain, .name = ""},
          .offered = false,
          .legacyPrefix = "szproto_mydigidi",
          .profile = JOV_VektCutterSettings_WembryAutoMark(),
          .models = {{"proto", "Wembry", "SZProto"}}};
}

BrandRow JOV_VektCutter_MyDigiDi() {
  Profile p = JOV_VektCutterSettings_WembryAutoMark();
  p.offersRepeat = true;
  return {.identifier = "mydigidi",
          .key = "MyDigiDi",
          .typeId = 69,
          .projectId = 64,
          .mat = {.look = MatLook::kChalk},
          .profile = p,
          .models = {{.name = "Curve", .presetStem = "MyDigiDi"},
                     {.name = "Pro", .presetStem = "MyDigiDi_Pro"}}};
}

BrandRow JOV_VektCutter_Janome() {
  Profile p = Changed(JOV_VektCutterSettings_Brenmoor(), WithSensor);
  p.driver = Driver::kJanome;
  p.originConvention = 2;
  p.orientation = Orientation::kEclips2;
  p.speed = {1, 100};
  p.force = {1, 160};
  p.transports |= VIA_TCP;
  p.marks = std::vector{ByHand(MarkLayout::kFour)};
  p.pointer = kDrivenPointer;
  p.cut = {50, 30};
  p.pen = {50, 20};
  p.materials = kJanomeMaterials;
  return {.identifier = "janome",
          .key = "Janome",
          .typeId = 50,
          .projectId = 49,
          .profile = p,
          .models = {{"Artistic Edge", "JanomeArtisticCut"}}};
}

}  // namespace

Profile JOV_VektCutterSettings_WembryAutoMark() {
  Profile p = Changed(JOV_VektCutterSettings_Brenmoor(), WithSensor);
  p.driver = Driver::kWembry;
  p.force = {1, 160};
  p.line.nTcpPort = 0;
  p.cut = p.pen = {4, 50};
  p.materials = kWembryMaterials;
  return p;
}

BrandRows GetBrenmoorBrands() {
  return {JOV_VektCutter_Brenmoor(),          JOV_VektCutter_BrenmoorPrinter(),
          JOV_VektCutter_GotaDeTinta(),       JOV_VektCutter_BrenmoorWembry(),
          JOV_VektCutter_SizzixEclips2Zagg(), JOV_VektCutter_SizzixWembry(),
          JOV_VektCutter_MyDigiDi(),          JOV_VektCutter_Janome()};
}
