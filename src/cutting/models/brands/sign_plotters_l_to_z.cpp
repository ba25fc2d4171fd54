// Sign plotters, Liyu to Vossel.

#include "cutting/models/brands/families.h"

namespace {

auto AtBaudRate(int baudRate) {
  return [=](Profile& p) { p.line.nBaudRate = baudRate; };
}
auto WithPrinterPortAt(int baudRate) {
  return [=](Profile& p) {
    WithPrinterPort(p);
    p.line.nBaudRate = baudRate;
  };
}
void With998Units(Profile& p) { p.unitsPerInch = 998; }
void WithBrightelSensor(Profile& p) { p.marks = {InPlaceOfSensor(MarkStyle::kAutoScanBrightel3)}; }

void AsSecabo(Profile& p) {
  WithPrinterPortAt(38400)(p);
  p.laserOffset = {1080, -730};
}

BrandRow JOV_VektCutter_Liyu() {
  const auto fast = WithPrinterPortAt(57600);
  return {.identifier = "liyu",
          .key = "Liyu",
          .typeId = 59,
          .projectId = 56,
          .models = {{.name = "DF", .presetStem = "Liyu_DF", .differs = With998Units},
                     {.name = "HC", .differs = WithPrinterPortAt(38400)},
                     {.name = "HC-AF", .differs = fast},
                     {.name = "HF", .differs = With998Units},
                     {.name = "HT", .differs = WithPrinterPort},
                     {.name = "SC-A", .differs = fast},
                     {.name = "SC-AM", .differs = fast},
                     {"SC-E"},
                     {"SC-L"},
                     {.name = "TC", .presetStem = "Liyu_TC", .differs = WithoutBladeValues},
                     {.name = "TC-A", .differs = fast},
                     {.name = "TC-AA", .differs = fast}}};
}

BrandRow JOV_VektCutter_Moritzu() {
  return {.identifier = "moritzu",
          .key = "Moritzu",
          .typeId = 65,
          .projectId = 33,
          .mat = {.name = ""},
          .profile = JOV_VektCutterSettings_Jinka(),
          .models = {{"KS"}, {.name = "KSX", .driverModel = 0}}};
}

BrandRow JOV_VektCutter_PCut() {
  return {.identifier = "creationpcut",
          .key = "Creation PCut",
          .typeId = 74,
          .projectId = 68,
          .profile = Changed({}, WithCurveResolution, AtBaudRate(38400)),
          .models = {{.name = "CB", .presetStem = "PCut_CB"},
                     {"CR"},
                     {"CS"},
                     {.name = "CT", .presetStem = "PCut_CT"},
                     {"CTN"},
                     {"CTO"}}};
}

BrandRow JOV_VektCutter_PixMax() {
  return {.identifier = "pixmax",
          .key = "PixMax",
          .typeId = 75,
          .projectId = 69,
          .profile = Changed({}, WithCurveResolution, WithPrinterPort),
          .models = {{"721"}}};
}

/// For every machine that isn't listed.
BrandRow JOV_VektCutter_PlotterGeneric() {
  Profile generic = JOV_VektCutterSettings_PlotterGeneric();
  generic.logName = "PlotterGeneric";
  generic.testLogName = "CutLog";
  return {
      .identifier = "plottergeneric",
      .key = "Plotter Generic",
      .typeId = 76,
      .projectId = 33,
      .mat = {.name = ""},
      .profile = generic,
      .models = {{"HPGL", "PlotterGenericHpgl"},
                 {.name = "DMPL", .settingsName = "PlotterGenericDmpl", .differs = [](Profile& p) {
                    p.language = CommandLanguage::kDmpl;
                  }}}};
}

BrandRow JOV_VektCutter_PowerCut() {
  const auto as440 = [](Profile& p) { p = Changed(p, WithoutBladeValues, AtBaudRate(38400)); };
  const auto asNpc = [](Profile& p) {
    p.language = CommandLanguage::kHpgl;
    p.line.nBaudRate = 38400;
  };
  return {.identifier = "powercut",
          .key = "PowerCut",
          .typeId = 78,
          .projectId = 71,
          .profile = {.language = CommandLanguage::kDmpl,
                      .transports = VIA_USB | VIA_SERIAL | VIA_BLUETOOTH | VIA_TCP,
                      .firstTransport = ConnectionType::kSerial,
                      .line = Line(kRtsCts2, 9600)},
          .models = {{.name = "440BT", .differs = as440},
                     {.name = "740BT", .differs = AtBaudRate(38400)},
                     {.name = "DF", .presetStem = "PowerCut_DF", .differs = WithBrightelSensor},
                     {.name = "NPC", .differs = asNpc}}};
}

BrandRow JOV_VektCutter_Rabbit() {
  return {.identifier = "Rabbit",
          .key = "Rabbit",
          .typeId = 81,
          .projectId = 75,
          .profile = {.capabilities = kSignPlotterCaps | CAP_CENTER_MODE,
                      .capabilities2 = 0,
                      .deviceFlags = kPlainPlotterGroups,
                      .laserOffset = {445, 445},
                      .cutMode = CutMode::kWysiwyg,
                      .transports = VIA_USB | VIA_PRINTER,
                      .line = Line(kXonXoff, 9600)},
          .models = {{"HX-G"}, {"HX-N"}}};
}

BrandRow JOV_VektCutter_Ramtin() {
  return {.identifier = "ramtin",
          .key = "Ramtin",
          .typeId = 82,
          .projectId = 76,
          .profile = {.language = CommandLanguage::kHpgl,
                      .capabilities =
                          (kBasicCaps & ~CAP_SPEED_FORCE) | CAP_PRINT_AND_CUT | CAP_SETTINGS_BUTTON,
                      .deviceFlags = kPlainPlotterGroups,
                      .laserOffset = {445, 445},
                      .cutMode = CutMode::kWysiwyg,
                      .line = Line(kXonXoff, 9600)},
          .models = {{"UK360", "Ramtin"}, {"UK720"}, {"UK1350"}}};
}

BrandRow JOV_VektCutter_Redsail() {
  return {.identifier = "redsail",
          .key = "Redsail",
          .typeId = 83,
          .projectId = 77,
          .profile = JOV_VektCutterSettings_Redsail(),
          .models = {{"RS"}}};
}

BrandRow JOV_VektCutter_Refine() {
  return {.identifier = "refine",
          .key = "Refine",
          .typeId = 84,
          .projectId = 78,
          .profile = Changed({}, WithCurveResolution, WithPrinterPort),
          .models = {{"ECO"},
                     {"EH"},
                     {"EU"},
                     {.name = "MH", .presetStem = "Refine_MH"},
                     {.name = "Pro", .presetStem = "Refine_Pro"}}};
}

BrandRow JOV_VektCutter_Rheinstern() {
  return {.identifier = "rheinstern",
          .key = "Rheinstern",
          .typeId = 85,
          .projectId = 79,
          .profile = Changed({.unitsPerInch = 1000}, WithoutBladeValues, WithDrivenPointer),
          .models = {{"LB", "RheinsternLB"}}};
}

Profile JOV_VektCutterSettings_Saga() {
  return {.driver = Driver::kSaga,
          .laserOffset = {572, 952},
          .cutMode = CutMode::kWysiwyg,
          .transports = VIA_USB | VIA_PRINTER,
          .line = Line(kXonXoff, 38400)};
}

BrandRow JOV_VektCutter_Saga() {
  Profile saga = JOV_VektCutterSettings_Saga();
  saga.speed = {1, 19, "mm/s"};
  saga.force = kByteForces;
  const auto arms = [](Profile& p) {
    p.deviceFlags |= DEVICE_MARK_SENSITIVITY;
    p.laserOffset = {-825, 190};
    p.transports = VIA_USB | VIA_TCP | VIA_ARMS_SERVER;
    p.line.nTcpPort = 9101;
    p.line.sAddress = "127.0.0.1";
    p.marks = {BySensor(MarkStyle::kAutoScanOrvane3)};
    p.sensor = kTypedSensor;
  };
  return {.identifier = "saga",
          .key = "Saga",
          .typeId = 88,
          .projectId = 82,
          .profile = saga,
          .models = {{"Saga"}, {.name = "Saga ARMS", .differs = arms}}};
}

BrandRow JOV_VektCutter_Secabo() {
  return {.identifier = "secabo",
          .key = "Secabo",
          .typeId = 89,
          .projectId = 83,
          .profile = Changed({}, WithCurveResolution, AsSecabo),
          .models = {{"CIII"}, {"CIV"}}};
}

BrandRow JOV_VektCutter_Seiki() {
  return {.identifier = "Seiki",
          .key = "Seiki",
          .typeId = 90,
          .projectId = 33,
          .mat = {.name = ""},
          .profile = Changed(JOV_VektCutterSettings_Saga(), WithDrivenPointer),
          .models = {{"T Series", "Seiki"}}};
}

BrandRow JOV_VektCutter_SignKey() {
  Profile p = JOV_VektCutterSettings_PlotterGeneric();
  p.unitsPerInch = 800;
  return {.identifier = "signkey",
          .key = "SignKey",
          .typeId = 91,
          .projectId = 84,
          .profile = p,
          .models = {{"SK"}, {"SKA"}}};
}

BrandRow JOV_VektCutter_SignMax() {
  return {.identifier = "signmax",
          .key = "SignMax",
          .typeId = 92,
          .projectId = 85,
          .profile = Changed({.capabilities = kSignPlotterCaps | kOptionalSliderCaps,
                              .line = Line(kRtsCts2, 9600),
                              .cut = {5, 10}},
                             WithoutBladeValues),
          .models = {{"SM"}}};
}

/// To its driver, model 1 would be the Saga with a sensor.
BrandRow JOV_VektCutter_StmRobotics() {
  return {
      .identifier = "stmrobotics",
      .key = "STM Robotics",
      .typeId = 104,
      .projectId = 33,
      .mat = {.name = ""},
      .profile = Changed(JOV_VektCutterSettings_Saga(), WithDrivenPointer),
      .models = {
          {"Custom"}, {.name = "Force 2", .driverModel = 0}, {.name = "Prime", .driverModel = 0}}};
}

BrandRow JOV_VektCutter_VicSign() {
  return {.identifier = "vicsign",
          .key = "VicSign",
          .typeId = 114,
          .projectId = 102,
          .profile = Changed({}, AtBaudRate(38400)),
          .models = {{"HL"}, {"HP"}, {"HS"}, {"HSF"}, {"HSQ"}, {"HW"}, {"HWF"}, {"HWQ"}}};
}

BrandRow JOV_VektCutter_Vossel() {
  const auto sc = [](int baudRate) {
    return [=](Profile& p) { p.line = Line(kRtsCts | kDtrDsr, baudRate); };
  };
  const auto orvane = [](Profile& p) {
    AsSecabo(p);
    p.deviceFlags |= DEVICE_MARK_SENSITIVITY;
    p.unheeded = Profile::kSensitivity;
  };
  const auto orvane3 = [=](Profile& p) {
    orvane(p);
    p.laserOffset = {};  // it has a sensor in place of the laser
    p.marks = {InPlaceOfSensor(MarkStyle::kAutoScanOrvane3)};
  };
  return {.identifier = "vossel",
          .key = "Vossel",
          .typeId = 111,
          .projectId = 100,
          .profile = Changed({}, WithCurveResolution, WithDrivenPointer),
          .models = {{.name = "Copam", .presetStem = "Vossel_Copam", .differs = WithoutBladeValues},
                     {"Brightel I"},
                     {.name = "Brightel II", .differs = With998Units},
                     {.name = "Brightel III", .differs = WithBrightelSensor},
                     {.name = "MH", .presetStem = "Vossel_MH", .differs = WithPrinterPort},
                     {"PCUT"},
                     {.name = "SC", .presetStem = "Vossel_SC", .differs = sc(9600)},
                     {.name = "SC2", .differs = sc(57600)},
                     {.name = "Secabo", .differs = AsSecabo},
                     {.name = "TC", .presetStem = "Vossel_TC"},
                     {.name = "ORVANE", .differs = orvane},
                     {.name = "ORVANE2", .differs = orvane},
                     {.name = "ORVANE3", .differs = orvane3},
                     {.name = "ORVANE3 SE", .differs = orvane3},
                     {"Pelloway"}}};
}

}  // namespace

Profile JOV_VektCutterSettings_PlotterGeneric() {
  return {.language = CommandLanguage::kHpgl,
          .speed = kPlotterSpeeds,
          .force = kByteForces,
          .capabilities = kFullPlotterCaps,
          .laserOffset = {682, 972},
          .cutMode = CutMode::kWysiwyg,
          .softwareSpeedForce = true,
          .transports = VIA_USB | VIA_PRINTER,
          .line = Line(kRtsCts2 | kXonXoff, 38400)};
}

Profile JOV_VektCutterSettings_Redsail() {
  return Changed(
      {.speed = {1, 60}, .force = {1, 50}, .capabilities = kSignPlotterCaps | kOptionalSliderCaps},
      WithoutBladeValues);
}

BrandRows GetSignPlotterBrandsLToZ() {
  return {JOV_VektCutter_Liyu(),    JOV_VektCutter_Moritzu(),        JOV_VektCutter_PCut(),
          JOV_VektCutter_PixMax(),  JOV_VektCutter_PlotterGeneric(), JOV_VektCutter_PowerCut(),
          JOV_VektCutter_Rabbit(),  JOV_VektCutter_Ramtin(),         JOV_VektCutter_Redsail(),
          JOV_VektCutter_Refine(),  JOV_VektCutter_Rheinstern(),     JOV_VektCutter_Saga(),
          JOV_VektCutter_Secabo(),  JOV_VektCutter_Seiki(),          JOV_VektCutter_SignKey(),
          JOV_VektCutter_SignMax(), JOV_VektCutter_StmRobotics(),    JOV_VektCutter_VicSign(),
          JOV_VektCutter_Vossel()};
}
