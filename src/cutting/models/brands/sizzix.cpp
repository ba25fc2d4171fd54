// The two Sizzix eclips, whose sliders have a simple mode. The ZG is a Wembry: see brenmoor.cpp.

#include "cutting/models/brands/families.h"

namespace {

// Builds the brand rows for two slider-driven cutters that share one base profile.
// JOV_VektCutterSettings_SizzixEclips makes the full profile; the second brand copies it and
// overwrites what differs, so a change to the base reaches both unless the copy replaces that
// field. Material rows and simple levels hold slider values, not physical units. For the second
// machine, lookup tables turn a slider step into a speed or a force in grams, and the formatters
// show that result beside the step. A machine's range, levels, lookup tables and materials
// therefore have to change together.
enum SizzixTexts : unsigned {
  kLight = 1323,
  kMedium = 1324,
  kHeavy = 1325,
  kHeavySlow = 1326,
  kVellum = 1327,
  kVeryLight = 1328,
  kVeryHeavySlow = 1329,
  kShrinkFilm = 1330,
  kFoil = 1331,
  kFirm1 = 1332,
  kFirm2 = 1333,
  kVinyl = 1334,
  kFirm3 = 1335,
  kPen1 = 1336,
  kPen2 = 1337,
  kPen3 = 1338,
};

// Both numbers rise from pair to pair, and the second number of the last pair is the slider's
// maximum, here 250. The other level lists of this file end in the same way at 160 or 19, so a new
// range needs a new last pair.
constexpr SimpleLevel kSpeedLevels[] = {{12, 12},   {28, 28},   {48, 48},   {68, 68},  {94, 94},
                                        {126, 126}, {160, 160}, {204, 204}, {250, 250}};
constexpr SimpleLevel kCutLevels[] = {{64, 64},   {89, 89},   {111, 111},
                                      {133, 133}, {148, 148}, {160, 160}};
// The last pair stops at 50 in its first number but reaches 160 in its second, so the list still
// spans the whole force range that it shares with kCutLevels.
constexpr SimpleLevel kDrawLevels[] = {{30, 30}, {34, 34}, {38, 38}, {42, 42}, {46, 46}, {50, 160}};

// The positions are text, speed, pressure, a field left at 0 here, then flags. Each speed is found
// in kSpeedLevels, and each pressure in kCutLevels, or in kDrawLevels for the rows flagged kDraw.
// "Vellum L", at 48 and 111, is the third level of both lists. Keep to listed values when adding a
// row, so that it matches a simple level exactly.
constexpr MaterialRow kMaterials[] = {{kLight, 68, 89},
                                      {kMedium, 68, 111, 0, kUsual},
                                      {kHeavy, 68, 133},
                                      {kHeavySlow, 12, 148},
                                      {"Vellum L", 48, 111},
                                      {kVellum, 48, 133},
                                      {kVeryLight, 68, 64},
                                      {kVeryHeavySlow, 28, 133},
                                      {"Shrink Film, 10 mil", 28, 148},
                                      {"Foil (Craft), 2-3 mil", 28, 89},
                                      {"Foil (Craft), 5 mil", 28, 111},
                                      {kFirm1, 12, 89},
                                      {kFirm2, 68, 111},
                                      {kVinyl, 68, 64},
                                      {kFirm3, 68, 89},
                                      {kPen1, 48, 34, 0, kDraw},
                                      {kPen2, 28, 30, 0, kDraw},
                                      {kPen3, 48, 38, 0, kDraw}};

constexpr SimpleLevel kSpeedLevels2[] = {{2, 2},   {4, 4},   {6, 6},   {8, 8},  {10, 10},
                                         {12, 12}, {14, 14}, {16, 16}, {19, 19}};
constexpr SimpleLevel kForceLevels2[] = {{15, 20},  {30, 40},   {45, 50},   {60, 70},  {75, 80},
                                         {90, 100}, {105, 110}, {120, 130}, {160, 160}};

// These are steps for the two lookup functions below: the first row's 16 and 70 come out as
// 370.0mm/s and 151g.
constexpr MaterialRow kMaterials2[] = {{kLight, 16, 70},
                                       {kMedium, 14, 90, 0, kUsual},
                                       {kHeavy, 12, 110},
                                       {kHeavySlow, 7, 100},
                                       {kVellum, 14, 90},
                                       {kVeryLight, 15, 40},
                                       {kVeryHeavySlow, 6, 150, 0, MaterialRow::kAbt},
                                       {kShrinkFilm, 8, 140},
                                       {kFoil, 6, 70},
                                       {kFirm1, 10, 140},
                                       {kFirm2, 8, 118},
                                       {kVinyl, 10, 25},
                                       {kFirm3, 10, 120},
                                       {kPen1, 6, 100, 0, kDraw},
                                       {kPen2, 6, 100, 0, kDraw},
                                       {kPen3, 6, 100, 0, kDraw}};

/// In hundredths of a millimetre per second.
int64_t GetEclips2Speed(int64_t step) {
  // The entry at index step - 1 belongs to that step, so the 19 entries must match the speed range
  // of 1 to 19 set for this machine.
  constexpr int kSpeeds[] = {85,    115,   200,   700,   2000,  5000,  7000,  9000,  11000, 13000,
                             14500, 19000, 22000, 26000, 32000, 37000, 39000, 41000, 42500};
  // std::ssize is signed, so the comparison with a signed step needs no conversion. A step of 0, a
  // negative one or 20 gives 5000, the same as step 6.
  return step >= 1 && step <= std::ssize(kSpeeds) ? kSpeeds[step - 1] : 5000;
}

int64_t GetEclips2Grams(int64_t step) {
  // There are 160 entries, one for each force step, from 50 at step 1 to 600 at step 160. Steps 9
  // and 10 both give 60, so a step can't be recovered from its grams.
  constexpr int kGrams[] = {
      50,  53,  54,  55,  56,  57,  58,  59,  60,  60,  61,  62,  63,  64,  65,  66,  67,  68,
      69,  70,  72,  73,  74,  75,  76,  77,  78,  80,  81,  82,  83,  85,  86,  87,  89,  90,
      91,  93,  94,  96,  97,  99,  100, 102, 103, 105, 107, 108, 110, 112, 113, 115, 117, 119,
      120, 122, 124, 126, 128, 130, 132, 134, 136, 138, 140, 142, 145, 147, 149, 151, 154, 156,
      158, 161, 163, 166, 168, 171, 174, 176, 179, 182, 185, 187, 190, 193, 196, 199, 202, 205,
      209, 212, 215, 218, 222, 225, 229, 232, 236, 239, 243, 247, 251, 254, 258, 262, 266, 270,
      275, 279, 283, 287, 292, 296, 301, 305, 310, 315, 320, 325, 330, 335, 340, 345, 350, 356,
      361, 367, 372, 378, 384, 390, 396, 402, 408, 414, 421, 427, 434, 440, 447, 454, 461, 468,
      475, 483, 490, 498, 505, 513, 521, 529, 537, 545, 554, 562, 571, 579, 588, 600};
  // The fallback of 300 isn't an entry of the table; it falls between step 114 (296) and step 115
  // (301).
  return step >= 1 && step <= std::ssize(kGrams) ? kGrams[step - 1] : 300;
}

// The division is done in double to keep the tenths, and the step is narrowed to int to suit %d.
// Step 11 gives 14500, shown as "145.0mm/s (11)".
JOV_String FormatEclips2Speed(int64_t step) {
  return FormatString("%.1fmm/s (%d)", double(GetEclips2Speed(step)) / 100, int(step));
}

// The step is printed as it was passed, even when the grams are the fallback: 0 reads "300g (0)".
JOV_String FormatEclips2Force(int64_t step) {
  return std::to_string(GetEclips2Grams(step)) + "g (" + std::to_string(step) + ")";
}

Profile JOV_VektCutterSettings_SizzixEclips() {
  using enum CutDrawType;
  // Designated initializers must stay in the order in which Profile declares its fields, and a
  // field not named here keeps its default.
  return {
      .driver = Driver::kSizzixEclips,
      .originConvention = 0,
      .orientation = Orientation::kEclips,
      .rotatesHorizontalMat = true,
      .matMargins = {0.075, 0.075, 0.075, 0.075},
      .speed = {.max = 250, .unit = " v", .levels = kSpeedLevels},
      .force = {.max = 160, .unit = " f", .levels = kCutLevels, .drawLevels = kDrawLevels},
      .cutTypes = {kCut, CutDrawType::kDraw, kScore, kPrintCutCut, kPrintCutPrint, kColorLayerCut},
      .mergeJobsByTool = true,
      .capabilities = (kBasicCaps & ~CAP_CUT_MODE_PREVIEW) | kSliderCaps | CAP_HOLDER_EXTRAS |
                      CAP_PRINT_AND_CUT | CAP_CENTER_MODE | CAP_CUT_SELECTION |
                      CAP_SETTINGS_BUTTON | CAP_MIRROR,
      .deviceFlags = DEVICE_UNITS | DEVICE_MARKS | DEVICE_BLADE_OFFSET | DEVICE_OVERCUT |
                     DEVICE_ORIGIN_OFFSET | DEVICE_CURVE_RESOLUTION | DEVICE_COMM_SPEED |
                     DEVICE_SCORING_PRESSURE | DEVICE_PREVIEW_SPEED | DEVICE_SIMPLE_SPEED_FORCE,
      .unheeded = Profile::kDataRate | Profile::kTraceSpeed,
      .placedByPad = true,
      .testMoves = true,
      .bladeValuesInMm = false,
      .laserOffset = {855, 0},
      .cutMode = CutMode::kWysiwyg,
      .softwareSpeedForce = true,
      .scoringPressure = 40,
      .previewSpeed = 94,
      .transports = VIA_USB | VIA_PRINTER,
      .line = Line(kXonXoff, 38400),
      .logName = "eclips",
      .marks = {ByHand(MarkLayout::kTwo, MarkStyle::kSizzixEclips),
                ByHand(MarkLayout::kThreeTop, MarkStyle::kSizzixEclips)},
      .pointer = {.measuring = Measuring::kAsDriven, .firstIsAcross = true},
      .bladeOffset = 28,
      .cut = {68, 64},
      .pen = {68, 64},
      .materials = kMaterials};
}

BrandRow JOV_VektCutter_Sizzix() {
  return {.identifier = "sizzixeclips",
          .key = "Sizzix",
          .name = "Sizzix eclips",
          .typeId = 100,
          .projectId = 91,
          .mat = {.look = MatLook::kRounded},
          .profile = JOV_VektCutterSettings_SizzixEclips(),
          .models = {{"eclips", "SizzixEclips"}}};
}

// Works on its own copy of the first machine's profile. Whatever isn't assigned below is carried
// over, such as the cut types, the marks, the blade offset of 28 and softwareSpeedForce.
BrandRow JOV_VektCutter_SizzixEclips2() {
  Profile p = JOV_VektCutterSettings_SizzixEclips();
  p.driver = Driver::kSizzixEclips2;
  p.orientation = Orientation::kEclips2;
  p.rotatesHorizontalMat = false;
  p.matMargins = {};
  // The unit is empty because the formatter writes it. Assigning the whole struct also drops the
  // base's " v" and its levels.
  p.speed = {1, 19, "", GetEclips2Speed, FormatEclips2Speed, true, kSpeedLevels2};
  // Replacing the struct drops kDrawLevels too, as only one level list is given here.
  p.force = {1, 160, "", GetEclips2Grams, FormatEclips2Force, true, kForceLevels2};
  // Puts back the one capability that the base masks out of kBasicCaps.
  p.capabilities |= CAP_CUT_MODE_PREVIEW;
  p.deviceFlags |= DEVICE_JOG | DEVICE_MOVE_SPEED;
  p.testMoves = false;
  p.laserOffset = {-20, 892};
  p.originOffset = {0, 812};
  p.jogNormal = 101;
  p.jogFast = 508;
  p.scoringPressure = p.previewSpeed = 7;
  p.moveSpeed = 8;
  // A plain assignment, not |=, so the base's VIA_PRINTER is gone.
  p.transports = VIA_USB | VIA_BLUETOOTH;
  p.line = Line(kRtsCts, 38400);
  p.usbIds = {usb_ids::kCh375, usb_ids::kFtdi};
  p.bluetoothName = "CUTTER";
  p.logName = "SizzxEclips2";
  // The pointer is changed member by member to keep the base's measuring and firstIsAcross.
  p.pointer.typingHelp = "eclips/CalibrateEdit/intro";
  p.pointer.limit = 2000;
  p.pointer.axesSwapped = true;
  p.cut = p.pen = {10, 25};
  // The base's rows wouldn't fit the new range: a speed of 68 lies beyond step 19 and would be
  // looked up as the fallback.
  p.materials = kMaterials2;
  return {.identifier = "eclips2",
          .key = "Sizzix eclips 2",
          .typeId = 101,
          .projectId = 92,
          .mat = {.look = MatLook::kRounded},
          .profile = p,
          .models = {{"eclips 2", "SizzixEclips2"}}};
}

}  // namespace

BrandRows GetSizzixBrands() { return {JOV_VektCutter_Sizzix(), JOV_VektCutter_SizzixEclips2()}; }
