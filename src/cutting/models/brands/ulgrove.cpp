// Ulgrove, and the brands whose machines are set up like its own.

#include "cutting/models/brands/families.h"

namespace {

/// Speed and force are set on the machine's panel.
Profile PanelPlotter(CommandLanguage language, uint64_t transports, JOV_DeviceSettings line) {
  // The common start for the plotters below; a caller chooses only the language, the transports
  // and the line. No marks are set, so a profile that offers them must add its own afterwards.
  return {.language = language,
          .speed = kPlotterSpeeds,
          .force = kByteForces,
          .capabilities = kSignPlotterCaps | CAP_CENTER_MODE | CAP_SAVE_BUTTON,
          .cutMode = CutMode::kWysiwyg,
          .softwareSpeedForce = true,
          .transports = transports,
          .line = line};
}

// Changes only which transport comes first. The profile must already have VIA_SERIAL among its
// transports, as those it's applied to here do.
void OnSerialPort(Profile& p) { p.firstTransport = ConnectionType::kSerial; }

/// What the models with a sensor have in common. The driver moves the job by its offset.
void WithSensor(Profile& p, MarkOffer marks) {
  // Overrides whichever language the profile had: HPGL for Ulgrove and Quorbe, the custom one for
  // VINYL4.
  p.language = CommandLanguage::kDmpl;
  p.readRegMarksOnOpen = true;
  p.deviceFlags |= DEVICE_SEGMENTS_Y;
  // Replaces the whole line, so a baud rate or handshake set earlier is lost. A model that needs
  // another line must set it after this call.
  p.line = Line(kRtsCts2, 38400, 9100);
  // Drops the marks placed by hand, so the base's preferred layout, which names one of them, has
  // to be cleared with them.
  p.marks = {marks};
  p.firstMarks = {};
  p.sensor = {.measuring = Measuring::kNotMeasured,
              .typingHelp = "hpgl/AutoMarkCalibrateEdit/intro"};
}

Profile JOV_VektCutterSettings_UlgroveHpgl() {
  Profile p = PanelPlotter(CommandLanguage::kHpgl,
                           VIA_USB | VIA_SERIAL | VIA_BLUETOOTH | VIA_TCP | VIA_PRINTER,
                           Line(kRtsCts | kXonXoff, 9600, 9100));
  // The layout is named twice, once as an offer and once as the preferred one; change both
  // together.
  p.marks.push_back(ByHand(MarkLayout::kThreeTopReversed));
  p.firstMarks = MarkLayout::kThreeTopReversed;
  return p;
}

// The two calls touch different fields, so their order is free.
void AsUlgroveA(Profile& p) {
  OnSerialPort(p);
  WithSensor(p, BySensor(MarkStyle::kAutoScanUlgrove));
}

// Differs from AsUlgroveA only in the style of the marks that the sensor reads.
void AsUlgroveA2(Profile& p) {
  OnSerialPort(p);
  WithSensor(p, BySensor(MarkStyle::kAutoScanCircleUlgrove));
}

BrandRow JOV_VektCutter_Ulgrove() {
  // Unlike the two sensor models, this one keeps the base's marks placed by hand, its HPGL giving
  // way to DMPL and its 9600 baud to 38400.
  const auto asL = [](Profile& p) {
    OnSerialPort(p);
    p.language = CommandLanguage::kDmpl;
    p.line = Line(kRtsCts, 38400, 9100);
  };
  return {.identifier = "ulgrove",
          .key = "Ulgrove",
          .typeId = 109,
          .projectId = 98,
          .profile = JOV_VektCutterSettings_UlgroveHpgl(),
          .models = {{.name = "ULGROVE-L", .differs = asL},
                     {.name = "ULGROVE-A", .differs = AsUlgroveA},
                     {.name = "ULGROVE-A2", .differs = AsUlgroveA2}}};
}

// The first two models reuse Ulgrove's changes, so an edit to AsUlgroveA or AsUlgroveA2 reaches
// this brand too. The six others take the HPGL profile as it is.
BrandRow JOV_VektCutter_Bascocut() {
  return {.identifier = "bascocut",
          .key = "Bascocut",
          .typeId = 9,
          .projectId = 7,
          .profile = JOV_VektCutterSettings_UlgroveHpgl(),
          .models = {{.name = "A", .differs = AsUlgroveA},
                     {.name = "A2", .differs = AsUlgroveA2},
                     {"C-AX"},
                     {"C-L"},
                     {"CS-LX"},
                     {"E-AX"},
                     {"E-XL"},
                     {"ES-LX"}}};
}

BrandRow JOV_VektCutter_Polaris() {
  Profile p = JOV_VektCutterSettings_UlgroveHpgl();
  // The only departure from Ulgrove's profile. At 1000 units to the inch one unit is 0.0254 mm.
  p.unitsPerInch = 1000;
  return {.identifier = "polaris",
          .key = "Polaris",
          .typeId = 77,
          .projectId = 70,
          .profile = p,
          .models = {{"PL"}}};
}

BrandRow JOV_VektCutter_Vinyl4() {
  Profile studio = JOV_VektCutterSettings_UlgroveHpgl();
  // Language and line hold for the first three models. The Business models go through AsUlgroveA,
  // which sets both again.
  studio.language = CommandLanguage::kCustom;
  studio.line = Line(kRtsCts, 38400, 9100);
  return {.identifier = "vinyl4",
          .key = "VINYL4",
          .typeId = 109,
          .projectId = 33,
          .mat = {.name = ""},
          .profile = studio,
          .models = {{"V4-Generic HPGL"},
                     {"V4-S720 Studio"},
                     {"V4-S1350 Studio"},
                     {.name = "V4-B720 Business", .differs = AsUlgroveA},
                     {.name = "V4-B1350 Business", .differs = AsUlgroveA},
                     {.name = "V4-B1750 Business", .differs = AsUlgroveA}}};
}

BrandRow JOV_VektCutter_Drellis() {
  Profile p =
      Changed(PanelPlotter(CommandLanguage::kDmpl, VIA_USB | VIA_SERIAL, Line(kRtsCts, 38400)),
              OnSerialPort);
  // PanelPlotter switches this on for all its callers, so it has to be cleared afterwards.
  p.softwareSpeedForce = false;
  return {.identifier = "drellis",
          .key = "Drellis",
          .typeId = 41,
          .projectId = 27,
          .profile = p,
          .models = {{"DRELLIS-ORSA"}}};
}

BrandRow JOV_VektCutter_Quorbe() {
  // The starting point for every model below: HPGL over USB or serial at 9600 baud. Models listed
  // without a difference use it unchanged.
  Profile serial =
      PanelPlotter(CommandLanguage::kHpgl, VIA_USB | VIA_SERIAL, Line(kRtsCts2 | kXonXoff, 9600));
  serial.unitsPerInch = 1000;
  serial.pointer = {.settleMs = 2000, .keepsLineAlive = false};
  const auto dmpl = [](Profile& p) { p.language = CommandLanguage::kDmpl; };
  // Serial gives way to the printer transport. Only the baud rate is changed, so both handshakes
  // of the base line stay.
  const auto printer = [](Profile& p) {
    p.transports = VIA_USB | VIA_PRINTER;
    p.line.nBaudRate = 38400;
  };
  // Sets 1016 units to the inch, which makes one unit exactly 0.025 mm. Replacing the whole line
  // also drops the XON/XOFF handshake, which the function above keeps.
  const auto kadrin = [](Profile& p) {
    p.unitsPerInch = 1016;
    p.transports = VIA_USB | VIA_PRINTER;
    p.line = Line(kRtsCts2, 38400);
  };
  const auto sensor = [](Profile& p) {
    p.unitsPerInch = 1016;
    // Adds TCP to USB and serial. WithSensor gives the line a network port but leaves the
    // transports alone, so this must be done here.
    p.transports |= VIA_TCP;
    // Passes a layout of its own, where AsUlgroveA relies on the default of BySensor.
    WithSensor(p, BySensor(MarkStyle::kAutoScanUlgrove, MarkLayout::kThreeTop));
  };
  return {.identifier = "quorbe",
          .key = "Quorbe",
          .typeId = 3,
          .projectId = 1,
          .profile = serial,
          .models = {{.name = "Quorbe-Generic DMPL", .differs = dmpl},
                     {"Quorbe-Generic HPGL"},
                     {.name = "Kadrel K-360", .differs = printer},
                     {.name = "Kadrel K-800", .differs = printer},
                     {"Kadrel K-850"},
                     {.name = "Kadrel K-1120", .differs = printer},
                     {"Kadrel K-1130"},
                     {"Kadrel K-1330"},
                     {.name = "Kadrel K-1360", .differs = printer},
                     {"Kadrel K-1660"},
                     {.name = "Kadrel K-1700", .differs = printer},
                     {.name = "Kadrin K3-440", .differs = kadrin},
                     {.name = "Kadrin K3-740", .differs = kadrin},
                     {.name = "Kadrin K3-1080", .differs = kadrin},
                     {.name = "Kadrin K3-1310", .differs = kadrin},
                     {.name = "Kadrin K3-1660", .differs = kadrin},
                     {.name = "Kadrin+ K3-1360", .differs = sensor},
                     {.name = "Kadrin+ K3-1660", .differs = sensor},
                     {.name = "Kadmo K6-900", .differs = sensor},
                     {.name = "Kadmo K6-1500", .differs = sensor},
                     {.name = "Kadmo K6-1800", .differs = sensor}}};
}

BrandRow JOV_VektCutter_Mutoh() {
  Profile mutoh = PanelPlotter(CommandLanguage::kDmpl, VIA_USB | VIA_SERIAL | VIA_PRINTER,
                               Line(kRtsCts2, 9600));
  // Narrower than the ranges that PanelPlotter gives, so both structs are replaced as a whole.
  mutoh.speed = {1, 51};
  mutoh.force = {1, 120};
  mutoh.usbIds = {usb_ids::kMutoh};
  mutoh.marks = {InPlaceOfSensor(MarkStyle::kAutoScanMutoh)};
  // Removing the printer leaves USB and serial, and the serial port comes first. The handshake of
  // the base line stays.
  const auto valueCut = [](Profile& p) {
    OnSerialPort(p);
    p.transports &= ~VIA_PRINTER;
    p.line.nBaudRate = 38400;
  };
  // "Kona" takes the profile unchanged. "SC" adds XON/XOFF to the handshake already set and stays
  // at 9600 baud.
  return {.identifier = "mutoh",
          .key = "Mutoh",
          .typeId = 67,
          .projectId = 62,
          .profile = mutoh,
          .models = {{"Kona"},
                     {.name = "SC",
                      .presetStem = "Mutoh_SC",
                      .differs = [](Profile& p) { p.line.nHandshake |= kXonXoff; }},
                     {.name = "VC", .differs = valueCut}}};
}

}  // namespace

// Each call builds its rows anew and hands them over by value, so a caller may alter them freely.
BrandRows GetUlgroveBrands() {
  return {JOV_VektCutter_Ulgrove(), JOV_VektCutter_Bascocut(), JOV_VektCutter_Polaris(),
          JOV_VektCutter_Vinyl4(),  JOV_VektCutter_Drellis(),  JOV_VektCutter_Quorbe(),
          JOV_VektCutter_Mutoh()};
}
