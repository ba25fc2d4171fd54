// Sign plotters, Ambrey to KingCut.

#include "cutting/models/brands/families.h"

namespace {

/// The generic plotter's kin, with their own line.
Profile SoftwarePlotter(CommandLanguage language, int baudRate) {
  Profile p = JOV_VektCutterSettings_PlotterGeneric();
  p.language = language;
  p.line.nBaudRate = baudRate;
  return p;
}

BrandRow JOV_VektCutter_Ambrey() {
  const auto twy = [](Profile& p) {
    p.bladeOffset = 15;
    p.overcut = 51;
  };
  const auto qmw = [](Profile& p) {
    p.unitsPerInch = 800;
    p.line.nBaudRate = 38400;
    p.marks = {InPlaceOfSensor(MarkStyle::kAutoScan, MarkLayout::kThreeTop)};
  };
  const auto tc = [](Profile& p) { p.marks = {InPlaceOfSensor(MarkStyle::kAutoScanBrightel3)}; };
  return {.identifier = "ambrey",
          .key = "Ambrey",
          .typeId = 47,
          .projectId = 47,
          .profile = {.language = CommandLanguage::kDmpl,
                      .transports = VIA_USB | VIA_SERIAL | VIA_BLUETOOTH,
                      .firstTransport = ConnectionType::kSerial,
                      .line = Line(kRtsCts2, 9600)},
          .models = {{.name = "TWY", .differs = twy},
                     {.name = "QMW720", .differs = qmw},
                     {.name = "QMW720S", .differs = qmw},
                     {.name = "TC", .presetStem = "Ambrey_TC", .differs = tc}}};
}

BrandRow JOV_VektCutter_AnaGraph() {
  return {.identifier = "anagraphexpress",
          .key = "ANAgraph Express",
          .name = "AnaGraph Express",
          .typeId = 4,
          .projectId = 2,
          .profile = SoftwarePlotter(CommandLanguage::kHpgl, 9600),
          .models = {{"AE"}, {"AE-E"}}};
}

BrandRow JOV_VektCutter_Apd() {
  return {.identifier = "apd",
          .key = "APD",
          .typeId = 5,
          .projectId = 3,
          .profile = SoftwarePlotter(CommandLanguage::kHpgl, 9600),
          .models = {{"PD"}}};
}

BrandRow JOV_VektCutter_ArtSign() {
  return {.identifier = "artsign",
          .key = "ArtSign",
          .typeId = 7,
          .projectId = 4,
          .profile = Changed({}, WithoutBladeValues),
          .models = {{"AS"}}};
}

BrandRow JOV_VektCutter_Asc365() {
  const auto jk = [](Profile& p) { p.line.nHandshake = kRtsCts2; };
  return {.identifier = "ASC365",
          .key = "ASC365",
          .typeId = 8,
          .projectId = 6,
          .profile = {.deviceFlags = DEVICE_UNITS | DEVICE_JOG,
                      .cutMode = CutMode::kWysiwyg,
                      .line = Line(kXonXoff, 9600)},
          .models = {{"ASC-1"},
                     {.name = "JK", .presetStem = "ASC365_JK", .differs = jk, .listed = false}}};
}

/// The identifier is stored with its two s.
BrandRow JOV_VektCutter_Blacksail() {
  return {.identifier = "blackssail",
          .key = "Blacksail",
          .typeId = 83,
          .projectId = 10,
          .profile = JOV_VektCutterSettings_Redsail(),
          .models = {{"BS"}, {"QMW"}}};
}

BrandRow JOV_VektCutter_Bridge() {
  return {
      .identifier = "bridge",
      .key = "Bridge",
      .typeId = 13,
      .projectId = 11,
      .profile = Changed({.transports = VIA_USB | VIA_SERIAL | VIA_PRINTER}, WithCurveResolution),
      .models = {{"PRO"}}};
}

BrandRow JOV_VektCutter_Calortrans() {
  return {.identifier = "calortrans",
          .key = "Calortrans",
          .typeId = 15,
          .projectId = 13,
          .profile = Changed({.line = Line(kRtsCts, 38400)}, WithCurveResolution),
          .models = {{.name = "CT", .presetStem = "Calortrans_CT"}}};
}

BrandRow JOV_VektCutter_Copam() {
  return {.identifier = "copam",
          .key = "Copam",
          .typeId = 16,
          .projectId = 100,
          .profile = Changed({}, WithCurveResolution),
          .models = {{.name = "Copam",
                      .presetStem = "Copam_Copam",
                      .differs =
                          [](Profile& p) {
                            p.laserOffset = {445, 445};
                          }},
                     {.name = "CP", .differs = WithoutBladeValues}}};
}

BrandRow JOV_VektCutter_Cotek() {
  return {.identifier = "cotek",
          .key = "Cotek",
          .typeId = 17,
          .projectId = 15,
          .profile = Changed({}, WithoutBladeValues),
          .models = {{"CTK-C"}}};
}

BrandRow JOV_VektCutter_Dgi() {
  return {.identifier = "dgi",
          .key = "DGI",
          .typeId = 23,
          .projectId = 22,
          .profile = Changed({.line = Line(kDtrDsr2, 57600)}, WithPrinterPort),
          .models = {{"OM"}}};
}

BrandRow JOV_VektCutter_Dika() {
  return {.identifier = "dika",
          .key = "Dika",
          .typeId = 24,
          .projectId = 23,
          .profile = SoftwarePlotter(CommandLanguage::kDmpl, 9600),
          .models = {{"DK"}}};
}

BrandRow JOV_VektCutter_EastSign() {
  return {.identifier = "eastsign",
          .key = "EastSign",
          .typeId = 26,
          .projectId = 25,
          .profile = Changed({.line = Line(kRtsCts, 57600)}, WithPrinterPort),
          .models = {{"ECP"}}};
}

BrandRow JOV_VektCutter_FlyCut() {
  Profile flyCut = JOV_VektCutterSettings_PlotterGeneric();
  flyCut.unitsPerInch = 800;
  const auto asGazelle = [](Profile& p) {
    p = JOV_VektCutterSettings_Gazelle();
    p.speed = kPlotterSpeeds;
    p.force = kByteForces;
  };
  return {.identifier = "flycut",
          .key = "FlyCut",
          .typeId = 28,
          .projectId = 28,
          .profile = flyCut,
          .models = {{"CZ"}, {"FY"}, {.name = "MC", .differs = asGazelle}, {"SG"}}};
}

BrandRow JOV_VektCutter_FocusBinding() {
  Profile p = JOV_VektCutterSettings_PlotterGeneric();
  p.transports = VIA_USB;
  p.line.nHandshake = kRtsCts | kXonXoff;
  return {.identifier = "focusbinding",
          .key = "Focusbinding",
          .typeId = 29,
          .projectId = 29,
          .profile = p,
          .models = {{"FPT-330", "FocusBindingFpt"}, {"FPT-630"}, {"FPT-1200"}}};
}

BrandRow JOV_VektCutter_GerCutter() {
  return {.identifier = "Gercutter",
          .key = "Gercutter",
          .typeId = 36,
          .projectId = 41,
          .profile = Changed({.capabilities = kPlainPlotterCaps,
                              .laserOffset = {445, 445},
                              .cutMode = CutMode::kWysiwyg,
                              .line = Line(kXonXoff, 9600)},
                             WithoutPrintAndCut),
          .models = {{"PRO", "Ger"}}};
}

BrandRow JOV_VektCutter_Goldcut() {
  return {.identifier = "goldcut",
          .key = "Goldcut",
          .typeId = 37,
          .projectId = 42,
          .profile = Changed({.line = Line(kRtsCts2, 9600)}, WithPrinterPort),
          .models = {{.name = "JK", .presetStem = "Goldcut_JK"}}};
}

BrandRow JOV_VektCutter_Gravlin() {
  return {.identifier = "gravlin",
          .key = "Gravlin",
          .typeId = 62,
          .projectId = 58,
          .mat = {.look = MatLook::kPlain, .name = ""},
          .profile = {.language = CommandLanguage::kHpgl,
                      .capabilities = kPlainPlotterCaps,
                      .capabilities2 = 0,
                      .deviceFlags = kPlainPlotterGroups,
                      .laserOffset = {445, 445},
                      .line = Line(kDtrDsr | kXonXoff, 9600),
                      .marks = {kMarksOnly}},
          .models = {{"GV2000", "Gravlin"}, {.name = "GV-P", .listed = false}}};
}

BrandRow JOV_VektCutter_HefeiKaxing() {
  return {.identifier = "hefeikaxing",
          .key = "HefeiKaxing",
          .typeId = 44,
          .projectId = 44,
          .profile = {.speed = {1, 12},
                      .force = {1, 160},
                      .capabilities = kFullPlotterCaps | CAP_SAVE_BUTTON,
                      .capabilities2 = CAP2_UP_SPEED,
                      .deviceFlags = kSignPlotterGroups | DEVICE_RESET_ORIGIN,
                      .cutMode = CutMode::kWysiwyg,
                      .transports = VIA_USB | VIA_SERIAL | VIA_PRINTER,
                      .firstTransport = ConnectionType::kSerial,
                      .line = Line(kRtsCts2 | kXonXoff, 38400),
                      .marks = {InPlaceOfSensor(MarkStyle::kAutoScanHefeiKaxing)},
                      .cut = {6, 10}},
          .models = {{.name = "GC-ABJ", .presetStem = "HefeiKaxing_GC-ABJ"}}};
}

BrandRow JOV_VektCutter_Ioline() {
  return {.identifier = "ioline",
          .key = "Ioline",
          .typeId = 49,
          .projectId = 48,
          .models = {
              {"600Ae"}, {"Classic"}, {"LP"}, {"SmartTrac"}, {"Studio"}, {"Summit"}, {"Super 88"}}};
}

BrandRow JOV_VektCutter_Jinka() {
  return {.identifier = "jinka",
          .key = "Jinka",
          .typeId = 51,
          .projectId = 50,
          .profile = JOV_VektCutterSettings_Jinka(),
          .models = {{.name = "JK", .presetStem = "Jinka_JK"},
                     {.name = "GC-ABJ", .presetStem = "Jinka_GC-ABJ"},
                     {"GC-ASF"},
                     {"PE"},
                     {"XE"},
                     {.name = "XL", .presetStem = "Jinka_XL"},
                     {"YS"}}};
}

BrandRow JOV_VektCutter_KingCut() {
  return {.identifier = "kingcut",
          .key = "KingCut",
          .typeId = 54,
          .projectId = 53,
          .profile = Changed({.line = Line(kRtsCts, 38400)}, WithCurveResolution),
          .models = {{"CA"},
                     {"CA-H"},
                     {.name = "CB", .presetStem = "KingCut_CB"},
                     {"CB-H"},
                     {.name = "CT", .presetStem = "KingCut_CT"},
                     {"CT-H"}}};
}

}  // namespace

Profile JOV_VektCutterSettings_Jinka() { return Changed({}, WithPrinterPort); }

BrandRows GetSignPlotterBrandsAToK() {
  return {JOV_VektCutter_Ambrey(),      JOV_VektCutter_AnaGraph(),   JOV_VektCutter_Apd(),
          JOV_VektCutter_ArtSign(),     JOV_VektCutter_Asc365(),     JOV_VektCutter_Blacksail(),
          JOV_VektCutter_Bridge(),      JOV_VektCutter_Calortrans(), JOV_VektCutter_Copam(),
          JOV_VektCutter_Cotek(),       JOV_VektCutter_Dgi(),        JOV_VektCutter_Dika(),
          JOV_VektCutter_EastSign(),    JOV_VektCutter_FlyCut(),     JOV_VektCutter_FocusBinding(),
          JOV_VektCutter_GerCutter(),   JOV_VektCutter_Goldcut(),    JOV_VektCutter_Gravlin(),
          JOV_VektCutter_HefeiKaxing(), JOV_VektCutter_Ioline(),     JOV_VektCutter_Jinka(),
          JOV_VektCutter_KingCut()};
}
