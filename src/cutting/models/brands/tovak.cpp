// Tovak: blade offset, overcut and quality are chosen from lists, and the machine applies them.

#include "cutting/models/brands/families.h"

namespace {

// Builds five brand rows on one base profile, which each brand alters through Changed and the
// functions that Limits returns. Limits carries what varies most: top speed, top force, the
// quality list and two optional features. Blade offsets and qualities are lists that pair a label
// with a command string, while overcuts carry a label and a value only. Blades and materials are
// tables whose row order matters, because brands take a leading part of the material table by
// count.
enum TovakTexts : unsigned {
  kVinyl = 1334,
  kQuarterBlade = 1347,
  kHalfBlade = 1348,
  kPen = 1349,
  kHeavySlow = 1350,
  kHeaviest = 1351,
  kMedium = 1352,
  kMediumLight = 1353,
  kLightFast = 1354,
  kVeryHeavySlow = 1355,
  kMediumHeavy = 1356,
  kLightSlow = 1357,
  kWolvitPen = 1360,
};

// Each row holds a label, the value and the command for it, so the three must agree: 0.175 goes
// with "TO0.175;". The commands are written with three decimals throughout.
constexpr Choice kBladeOffsets[] = {{"0.0 (None)", 0, "TO0.000;"}, {"0.175", 0.175, "TO0.175;"},
                                    {"0.25", 0.25, "TO0.250;"},    {"0.275", 0.275, "TO0.275;"},
                                    {"0.3", 0.3, "TO0.300;"},      {"0.5", 0.5, "TO0.500;"},
                                    {"0.75", 0.75, "TO0.750;"},    {"1.0", 1, "TO1.000;"}};
// The values run from 0 to 3 in steps of 0.25, without a command string.
constexpr Choice kOvercuts[] = {{"0.0 (None)", 0}, {"0.25", 0.25}, {"0.50", 0.5}, {"0.75", 0.75},
                                {"1.0", 1},        {"1.25", 1.25}, {"1.50", 1.5}, {"1.75", 1.75},
                                {"2.0", 2},        {"2.25", 2.25}, {"2.50", 2.5}, {"2.75", 2.75},
                                {"3.0", 3}};
// Same values and commands as kBladeOffsets, with only the unit added to the labels. A value
// changed in one list needs the same change in the other.
constexpr Choice kWolvitBladeOffsets[] = {
    {"0.0 (None)", 0, "TO0.000;"},   {"0.175 mm", 0.175, "TO0.175;"}, {"0.25 mm", 0.25, "TO0.250;"},
    {"0.275 mm", 0.275, "TO0.275;"}, {"0.3 mm", 0.3, "TO0.300;"},     {"0.5 mm", 0.5, "TO0.500;"},
    {"0.75 mm", 0.75, "TO0.750;"},   {"1.0 mm", 1, "TO1.000;"}};
constexpr Choice kWolvitOvercuts[] = {
    {"0.0 (None)", 0}, {"0.25 mm", 0.25}, {"0.50 mm", 0.5},  {"0.75 mm", 0.75}, {"1.0 mm", 1},
    {"1.25 mm", 1.25}, {"1.50 mm", 1.5},  {"1.75 mm", 1.75}, {"2.0 mm", 2},     {"2.25 mm", 2.25},
    {"2.50 mm", 2.5},  {"2.75 mm", 2.75}, {"3.0 mm", 3}};

// The value is 0 in all three quality lists; the command alone tells the rows apart. A label has
// no fixed meaning across lists: "Fine" is AS0.2 here and in the list of four but AS0.7 in the
// list of five, and "Draft" is AS0.7, AS2.8 or AS4.2.
constexpr Choice kTwoQualities[] = {{"Fine", 0, "AS0.2;"}, {"Draft", 0, "AS0.7;"}};
constexpr Choice kFourQualities[] = {
    {"Fine", 0, "AS0.2;"}, {"Normal", 0, "AS0.7;"}, {"Fair", 0, "AS1.4;"}, {"Draft", 0, "AS2.8;"}};
constexpr Choice kFiveQualities[] = {{"Small Letter", 0, "AS0.2;"},
                                     {"Fine", 0, "AS0.7;"},
                                     {"Normal", 0, "AS1.4;"},
                                     {"Fair", 0, "AS2.8;"},
                                     {"Draft", 0, "AS4.2;"}};

// The last numbers, 2, 5 and 0, are the same ones that end the material rows, so a new number
// there needs a blade row here.
constexpr BladeRow kBlades[] = {
    {kQuarterBlade, kCutTool, 2}, {kHalfBlade, kCutTool, 5}, {kPen, kDrawTool, 0}};
// Takes the two cutting blades from kBlades and changes only the text of the pen.
constexpr BladeRow kWolvitBlades[] = {kBlades[0], kBlades[1], {kWolvitPen, kDrawTool, 0}};

/// The Wolvit has neither of the last two, and only the ZQV II-CR has the last.
constexpr MaterialRow kMaterials[] = {
    {kLightSlow, 3, 14, 0, 0, 2},
    {kHeavySlow, 3, 31, 0, 0, 2},
    {kHeaviest, 3, 45, 0, 0, 5},
    {kVinyl, 5, 14, 0, kUsual, 2},
    {kMedium, 5, 24, 0, 0, 2},
    {kMediumLight, 5, 21, 0, 0, 2},
    {kLightFast, 8, 15, 0, 0, 2},
    {kVeryHeavySlow, 3, 38, 0, 0, 2},
    {kMediumHeavy, 5, 27, 0, 0, 2},
    {"Pen", 3, 30, 0, kDraw, 0},
    {"Creasing", 10, 40, 0, kDraw | MaterialRow::kCreasing | MaterialRow::kUsualInSecond, 0},
};

// The base for all the profiles in this file. It masks out kBladeValueCaps and offers the lists
// for blade offset and overcut instead. No top speed is set here; Limits supplies it, so each
// brand or model row applies Limits. Force is counted in steps of 5 g: the default of 14 stands
// for 70 g, and the top step of 50 for 250 g.
Profile JOV_VektCutterSettings_Tovak() {
  return {.driver = Driver::kTovak,
          .speed = {.toText = [](int64_t step) -> JOV_String {
            // One step is 3 cm/s, so the default speed of 5 reads "15 cm/s" and a top speed of 51
            // reads "153 cm/s".
            return std::to_string(step * 3) + " cm/s";
          }},
          .force = {1, 50, " g", [](int64_t step) { return step * 5; }},
          .compensatesBladeItself = true,
          .extendsPathEnds = true,
          .mergeJobsByTool = true,
          .capabilities = (kSignPlotterCaps & ~kBladeValueCaps) | kOptionalSliderCaps |
                          CAP_SAVE_BUTTON | CAP_QUALITY | CAP_BLADE_OFFSET_LIST | CAP_OVERCUT_LIST,
          .deviceFlags = DEVICE_MARKS | DEVICE_SEGMENTS_X | DEVICE_SEGMENTS_Y,
          .cutMode = CutMode::kWysiwyg,
          .softwareSpeedForce = true,
          .transports = VIA_USB | VIA_SERIAL | VIA_TCP | VIA_PRINTER,
          .line = Line(kXonXoff, 9600, 9100),
          .marks = {InPlaceOfSensor(MarkStyle::kAutoScanTovak)},
          .bladeOffsets = kBladeOffsets,
          .overcuts = kOvercuts,
          .qualities = kTwoQualities,
          .cut = {5, 14},
          .pen = {5, 14},
          .blades = kBlades,
          .materials = std::span(kMaterials).first(10)};
}

// Bits to be joined with |, so a new feature needs the next free power of two. Joining two of them
// gives an integer and not a Features, which is why Limits takes an unsigned.
enum Features : unsigned { kFlexCut = 0x1, kNewerMarks = 0x2 };

/// What sets one model apart: its top speed and force, and its qualities.
auto Limits(int speed, int force, std::span<const Choice> qualities = kTwoQualities,
            unsigned features = 0) {
  // The function runs after Limits has returned, so it captures by copy. Copying a span doesn't
  // copy its rows: the list passed in must outlive the function, as the constexpr lists at
  // namespace scope do.
  return [=](Profile& p) {
    p.speed.max = speed;
    p.force.max = force;
    p.qualities = qualities;
    // Appends to the base's cut types, so applying the same function twice to one profile would
    // list this type twice.
    if (features & kFlexCut) p.cutTypes.push_back(CutDrawType::kFlexCutToVak);
    // Replaces the base's mark offer rather than adding a second one.
    if (features & kNewerMarks) p.marks = {InPlaceOfSensor(MarkStyle::kAutoScanTovak2)};
  };
}

BrandRow JOV_VektCutter_Tovak() {
  const auto model = [](const char* name, std::function<void(Profile&)> limits) {
    return ModelRow{.name = name, .differs = std::move(limits)};
  };
  // The first 22 models set no driverModel. Counted from 0 they fill 0 to 21, and the numbers
  // given explicitly elsewhere start at 22, apart from Panther's 11, which is the position of
  // "Olbrek II" with the same limits. Keep the order, and add new models with a number of their
  // own as the last two do.
  return {.identifier = "tovak",
          .key = "TOVAK",
          .typeId = 32,
          .projectId = 35,
          .mat = {.look = MatLook::kPlotterWithoutArrow},
          .firstModel = 2,
          .profile = JOV_VektCutterSettings_Tovak(),
          .models = {
              model("YTM24", Limits(13, 50)),
              model("Tessin", Limits(20, 80)),
              model("Varden 24", Limits(13, 50)),
              model("Varden 24LX", Limits(13, 50)),
              model("Varden 52", Limits(13, 50)),
              model("Varden 52LX", Limits(13, 50)),
              model("Varden II 24", Limits(17, 70)),
              model("Varden II 24LX", Limits(17, 70)),
              model("Varden II 52", Limits(15, 70)),
              model("Varden II 52LX", Limits(15, 70)),
              model("Varden PRO", Limits(20, 80)),
              model("Olbrek II", Limits(51, 120, kFiveQualities)),
              model("Olbrek III", Limits(51, 120, kFiveQualities)),
              model("Olbrek IV", Limits(51, 120, kFiveQualities)),
              model("Olbrek V", Limits(51, 120, kFiveQualities, kFlexCut)),
              model("Olbrek V LX", Limits(51, 120, kFiveQualities, kFlexCut | kNewerMarks)),
              model("Freyn III", Limits(20, 80, kFourQualities)),
              model("Freyn III DX", Limits(20, 80, kFourQualities)),
              model("Freyn IV", Limits(24, 100)),
              model("Freyn IV LX", Limits(24, 100, kFourQualities, kFlexCut | kNewerMarks)),
              model("ZQV", Limits(51, 120, kFiveQualities)),
              model("Morrel", Limits(13, 50)),
              {.name = "Freyn II",
               .driverModel = 25,
               .differs = Limits(20, 80, kFourQualities),
               .listed = false},
              {.name = "Quillan", .driverModel = 26, .differs = Limits(20, 80), .listed = false}}};
}

// Shares typeId 32 with the other brands of this file; identifier, key and projectId set them
// apart.
BrandRow JOV_VektCutter_TovakZqvII() {
  return {.identifier = "tovakzqvii",
          .key = "TOVAK ZQVII",
          .typeId = 32,
          .projectId = 38,
          .profile = Changed(JOV_VektCutterSettings_Tovak(),
                             Limits(51, 120, kFiveQualities, kFlexCut | kNewerMarks)),
          .models = {{.name = "ZQV II", .driverModel = 23}}};
}

BrandRow JOV_VektCutter_TovakZqvIICr() {
  // Changed applies its functions to a copy of the base. This machine gets the newer marks but not
  // the flex cut type, unlike the ZQV II.
  Profile p = Changed(JOV_VektCutterSettings_Tovak(), Limits(51, 120, kFiveQualities, kNewerMarks),
                      WithoutBladeValues);
  p.holders = {"1 (right)", "2 (left-Creasing)"};
  p.secondHolderCreases = true;
  // Takes all 11 rows, where the base stops at 10, because the last one is the creasing row meant
  // for the second holder.
  p.materials = kMaterials;
  return {.identifier = "tovakzqviicr",
          .key = "TOVAK ZQVII-CR",
          .typeId = 32,
          .projectId = 39,
          .profile = p,
          .models = {{.name = "ZQV II-CR", .driverModel = 24}}};
}

BrandRow JOV_VektCutter_TovakWolvit() {
  // Only the limits differ at this point; the two qualities stay the default, and the marks are
  // replaced further down.
  Profile p = Changed(JOV_VektCutterSettings_Tovak(), Limits(10, 70));
  p.driver = Driver::kTovakWolvit;
  p.scansMat = true;
  p.originConvention = 0;
  p.orientation = Orientation::kEclips2;
  p.mergeJobsByTool = false;
  p.capabilities = (p.capabilities & ~CAP_AFTER_CUT) | CAP_TEST_CUT_BUTTON;
  // Serial and TCP are dropped by this assignment, and the line below accordingly leaves out the
  // third argument that the base passes.
  p.transports = VIA_USB | VIA_AIRPRINT;
  p.line = Line(kXonXoff, 9600);
  p.marks = {InPlaceOfSensor(MarkStyle::kAutoScanTovakWolvit)};
  p.bladeOffsets = kWolvitBladeOffsets;
  p.overcuts = kWolvitOvercuts;
  p.blades = kWolvitBlades;
  // Stops before "Pen" and "Creasing". The count relies on the table's order, so a new cutting
  // material has to go above those two rows and raise the counts here and in the base.
  p.materials = std::span(kMaterials).first(9);
  return {.identifier = "tovakwolvit",
          .key = "TOVAK Wolvit",
          .typeId = 32,
          .projectId = 37,
          .mat = {.look = MatLook::kLightBlue},
          .profile = p,
          .models = {{.name = "Wolvit", .driverModel = 22}}};
}

BrandRow JOV_VektCutter_VinylExpressPanther() {
  return {.identifier = "vinylexpresspanther",
          .key = "VinylExpress Panther",
          .typeId = 32,
          .projectId = 104,
          .profile = Changed(JOV_VektCutterSettings_Tovak(), Limits(51, 120, kFiveQualities)),
          .models = {{.name = "Panther", .driverModel = 11}}};
}

}  // namespace

// Kept outside the unnamed namespace, as is the next function, so that other sources can call
// them. Their limits repeat those of the "Tessin" and "Varden 24" models above and should be
// changed together with them.
Profile JOV_VektCutterSettings_TovakTessin() {
  return Changed(JOV_VektCutterSettings_Tovak(), Limits(20, 80));
}
Profile JOV_VektCutterSettings_TovakVarden24() {
  return Changed(JOV_VektCutterSettings_Tovak(), Limits(13, 50));
}

BrandRows GetTovakBrands() {
  return {JOV_VektCutter_Tovak(), JOV_VektCutter_TovakZqvII(), JOV_VektCutter_TovakZqvIICr(),
          JOV_VektCutter_TovakWolvit(), JOV_VektCutter_VinylExpressPanther()};
}
