/*
 * Holds a table, built at compile time, with one row of mark properties for each MarkStyle: ranges
 * for thickness, size and offset, the shape and number at each corner, and the rules for layout,
 * distances, segments and correction. A row is either written out or derived from another with
 * Changed, and what it doesn't name keeps the default of MarkStyleRow or the value of its base.
 * GetMarkStyleRow picks a row by the value of the style, so the order of the table matters.
 * MarkLayouter turns the row into marks, and `method` selects the branch of ComputeMarkCorrection.
 */
#include "cutting/printcut/mark_styles.h"

namespace {

using Row = MarkStyleRow;
using enum MarkShape;

// Offsets are in inches but sizes in millimetres, so an offset meant in millimetres has to go
// through this.
constexpr double Mm(double millimetres) { return millimetres / 25.4; }
constexpr Row::Range Fixed(double value) { return {value, value, value}; }

// Corners are listed top left, top right, bottom left, bottom right.

constexpr Row::Corners All(MarkShape shape) { return {{shape, shape, shape, shape}}; }

// The row is passed by value, so the base stays as it is. The lambdas must not capture anything,
// or they wouldn't convert to a function pointer.
constexpr Row Changed(Row row, void (*change)(Row&)) {
  change(row);
  return row;
}

constexpr Row kStandard = {.landscape = All(kGappedL),
                           .portrait = All(kGappedL),
                           .layoutRule = Row::kThreeByHand,
                           .scan = Row::kScanFourMarks};

// Without corners of its own it takes the default ones, and kThreeUnnumbered makes ChooseCorners
// number them 0.
constexpr Row kKnkForce = {
    .size = {12, 2, 100}, .layoutRule = Row::kThreeUnnumbered, .scan = Row::kScanFourMarks};

// All four corners have a shape because the layout may keep any three or two of them; a corner
// with kNone here could not be chosen.
constexpr Row kEclips = {.thickness = {0.25, 0.2, 4},
                         .size = {3, 2, 100},
                         .offset = {0.25, 0, 100},
                         .landscape = All(kCrossHair),
                         .portrait = All(kCrossHair),
                         .layoutRule = Row::kEclips};

// The corner without a mark is the same one of the sheet in both rows: bottom right in landscape
// comes to the top right when the sheet is turned left. Other pairs of rows must agree in this way
// too.
constexpr Row kSilhouetteSd = {.thickness = {0.5, 0.2, 4},
                               .landscape = {{kL, kL, kL, kNone}},
                               .portrait = {{kL, kNone, kL, kL}},
                               .distance = Row::kOffsetAndSize,
                               .scan = Row::kScanIgnored,
                               .boundsCuts = true,
                               .readWithinJob = true,
                               .method = MarkMethod::kNone};

// The square replaces the L at the top left, which in portrait is the bottom left. Its side is 5
// mm whatever the size is set to.
constexpr Row kSilhouette = Changed(kSilhouetteSd, [](Row& row) {
  row.landscape.shapes[kTopLeftMark] = row.portrait.shapes[kBottomLeftMark] = kSmallSquare;
  row.usesWholePaper = true;
});

// Four circles are listed, but ChooseCorners drops the top right one of the landscape sheet unless
// the layout is kFour.
constexpr Row kRoland = {.thickness = {0.5, 0.2, 4},
                         .size = Fixed(10),
                         .landscape = All(kCircleInside),
                         .portrait = All(kCircleInside),
                         .layoutRule = Row::kRoland,
                         .distance = Row::kOffsetAndSize,
                         .readWithinJob = true,
                         .method = MarkMethod::kNone};

constexpr Row kSkyCut = {.thickness = {1, 0.2, 4},
                         .size = {15, 2, 100},
                         .offset = {Mm(15), 0, 5},
                         .scan = Row::kScanFourMarks,
                         .readWithinJob = true};

// Shapes stay at their default. Turned left, bottom right becomes top right, so number 1 stays on
// the same corner of the sheet in both tables.
constexpr Row::Corners kNumberedLandscape = {.numbers = {3, 2, 4, 1}};
constexpr Row::Corners kNumberedPortrait = {.numbers = {2, 1, 3, 4}};

// The offset repeats the size in inches, 20, 10 and 50 mm, so change both together.
constexpr Row kGraphtec = {.thickness = {1, 1, 2},
                           .size = {20, 10, 50},
                           .offset = {Mm(20), Mm(10), Mm(50)},
                           .offsetIsSize = true,
                           .landscape = kNumberedLandscape,
                           .portrait = kNumberedPortrait,
                           .scan = Row::kScanIgnored};

// Base of many rows below, directly or through kOneMillimetre, kWembry and kMutoh; a change here
// reaches all of them that don't override it.
constexpr Row kAutoScan = {.thickness = {0.38, 0.38, 5},
                           .size = {20, 1, 100},
                           .offset = {Mm(20), 0.01, 10},
                           .clamps = true,
                           .layoutRule = Row::kTwoOfFour,
                           .segments = Row::kEven};

constexpr Row kOneMillimetre = Changed(kAutoScan, [](Row& row) { row.thickness = Fixed(1); });

constexpr Row kOrvane3 =
    Changed(kOneMillimetre, [](Row& row) { row.method = MarkMethod::kFourCorners; });

// The double circle must be where kEvenCircles puts its own: on the right edge in landscape, on
// the top one in portrait.
constexpr Row kCircles = Changed(kAutoScan, [](Row& row) {
  row.thickness = {0.5, 0.2, 4};
  row.size = Fixed(5);
  row.offset.standard = 0.25;
  row.landscape = {{kCircle, kCircle, kCircle, kDoubleCircle}};
  row.portrait = {{kCircle, kDoubleCircle, kCircle, kCircle}};
  row.segments = Row::kEvenCircles;
});

constexpr Row kAutoKnkForce = Changed(kAutoScan, [](Row& row) {
  row.thickness.standard = 1.3;
  row.size.standard = 7;
  row.offset.standard = Mm(7);
  row.readWithinJob = true;
});

// As the top left number isn't 0, the layout with two automatic marks is numbered as well; it
// leaves out the arrow.
constexpr Row kWembry = Changed(kAutoScan, [](Row& row) {
  row.landscape = kNumberedLandscape;
  row.portrait = kNumberedPortrait;
  row.arrow = true;
});

constexpr Row kBrenmoorPrinter = Changed(kWembry, [](Row& row) {
  row.thickness.standard = 1.2;
  row.offset.standard = Mm(10);
  row.method = MarkMethod::kFourCorners;
});

// The offset may go down to minus 12.5 mm, the standard size. With kOffsetOnly the computed
// correction changes nothing.
constexpr Row kKnkOrbit = Changed(kAutoScan, [](Row& row) {
  row.thickness = {1, 0.25, 5};
  row.size.standard = 12.5;
  row.offset = {Mm(12.5), -Mm(12.5), 10};
  row.method = MarkMethod::kOffsetOnly;
});

// The cross has number 1 in both rows, at the bottom right in landscape and the top right in
// portrait.
constexpr Row kTovak = {.thickness = {1, 1, 2},
                        .size = {15, 10, 50},
                        .offset = {Mm(5), 0.03937, 1.9685},
                        .landscape = {{kL, kL, kL, kCross}, {3, 4, 2, 1}},
                        .portrait = {{kL, kCross, kL, kL}, {4, 1, 3, 2}},
                        .distance = Row::kTovak,
                        .segments = Row::kFromTopLeft};

constexpr Row kTovak2 = Changed(kTovak, [](Row& row) {
  row.size.standard = 25;
  // Assigning whole Corners replaces the numbers of kTovak too. The cross stays at the corner from
  // which kFromFirstMark counts.
  row.landscape = {{kL, kBracketAcross, kBracketUpright, kCross}};
  row.portrait = {{kBracketAcross, kCross, kL, kBracketUpright}};
  row.segments = Row::kFromFirstMark;
});

// Here number 1 and the cross are at the top left in landscape. On the camera mat the marks are 10
// mm in size, without numbers or segments.
constexpr Row kWolvit = Changed(kTovak, [](Row& row) {
  row.landscape = {{kCross, kL, kL, kL}, {1, 2, 4, 3}};
  row.portrait = {{kL, kL, kCross, kL}, {2, 3, 1, 4}};
  row.hasCameraMat = true;
});

// The size counts towards the distance just around a design: 5 + 25 = 30 mm there, 5 mm from the
// edge of a sheet.
constexpr Row kMutoh = Changed(kOneMillimetre, [](Row& row) {
  row.size.standard = 25;
  row.offset.standard = Mm(5);
  row.landscape = {{kL, kBracketAcross, kBracketUpright, kL}};
  row.portrait = {{kBracketAcross, kL, kL, kBracketUpright}};
  row.distance = Row::kSizeAroundDesign;
  row.segments = Row::kNoSegments;
  row.readWithinJob = true;
});

constexpr Row kSumma = Changed(kMutoh, [](Row& row) {
  row.size.standard = 3;
  row.offset.standard = Mm(10);
  row.landscape = row.portrait = All(kSquare);
});

constexpr Row kSummaOposXY = Changed(kSumma, [](Row& row) { row.bar = true; });

// The corner shapes play no part with kOne, for which the layouter draws a single L.
constexpr Row kPazzles = {.thickness = {0.9, 0.9, 5},
                          .size = {12.7, 20, 100},
                          .offset = {0.5, 0, 10},
                          .clamps = true,
                          .layoutRule = Row::kOne,
                          .usesWholePaper = true,
                          .scan = Row::kScanIgnored,
                          .method = MarkMethod::kNone};

/// In the order of MarkStyle.
constexpr Row kRows[] = {kStandard,      kKnkForce, kEclips,   kSilhouette,    kSilhouetteSd,
                         kRoland,        kSkyCut,   kGraphtec, kAutoScan,      kOneMillimetre,
                         kOneMillimetre, kCircles,  kOrvane3,  kOneMillimetre, kAutoKnkForce,
                         kTovak,         kTovak2,   kWolvit,   kMutoh,         kSumma,
                         kSummaOposXY,   kPazzles,  kWembry,   kKnkOrbit,      kBrenmoorPrinter};
// This catches a missing or surplus row, not two that are swapped. It relies on kBrenmoorPrinter
// being the last style, so a style added after it has to be named here.
static_assert(std::size(kRows) == size_t(MarkStyle::kBrenmoorPrinter) + 1);

}  // namespace

// The index isn't checked, so the style must be one of the enumerators. The row lasts as long as
// the program, which lets callers keep the reference.
const MarkStyleRow& GetMarkStyleRow(MarkStyle style) { return kRows[size_t(style)]; }
