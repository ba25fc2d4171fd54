/*
 * Checks where registration marks are put around a design and how measured marks become a
 * correction for the cut. ForAllMarks runs several of the checks over the combinations of style
 * and layout in the catalogue, on a sheet in either orientation. CreateMarks comes first, as the
 * expected positions and the mark area come from it. Measured positions are made by moving the
 * expected ones with Misplace, and the correction has to reproduce that movement. The other tests
 * pin down corner numbers, segment marks, size limits and the area taken from a real page.
 */
#include <gmock/gmock.h>

#include "cutting/models/catalogue.h"
#include "cutting/models/cutter.h"
#include "cutting/models/page_marks.h"
#include "document/data.h"
#include "document/objects/shape.h"
#include "document/pages/page.h"
#include "geometry/plane.h"

namespace {

using Point = JOV_Point<double>;
using Rect = JOV_Rect<double>;

MarkSheet GetSheet(bool landscape) {
  return {.design = Rect{2, 5.5, 6, 9},
          .landscape = landscape,
          .paper = {.margins = {0.2, 0.3, 0.4, 0.5}}};
}

/// With every layout of every style that a machine offers, in both orientations.
void ForAllMarks(const std::function<void(JOV_VektRegMarks&, const MarkSheet&)>& check) {
  // Keyed by style and layout, so a combination that several machines offer is checked once, under
  // the identifier of the last brand that has it.
  std::map<std::pair<MarkStyle, MarkLayout>, std::string> offers;
  for (const BrandRow& row : GetAllBrands()) {
    JOV_VektCutter cutter(row);
    for (int model = 0; cutter.SetModelIndex(model); ++model)
      for (const MarkOffer& offer : cutter.GetProfile().marks)
        offers[{offer.style, offer.layout}] = row.identifier;
  }
  for (const auto& [offer, brand] : offers) {
    for (const bool landscape : {true, false}) {
      SCOPED_TRACE(brand + ' ' + GetMarkLayoutWord(offer.second) + (landscape ? "" : " portrait"));
      JOV_VektRegMarks marks(offer.first, offer.second);
      check(marks, GetSheet(landscape));
    }
  }
}

/// A sheet that is stretched, turned by 2 degrees and shifted.
Point Misplace(Point p, Point stretch) {
  const double angle = 2 * M_PI / 180;
  // Stretched before it is turned, so the stretch follows the sheet's own axes and not the
  // machine's. The origin goes to (0.2, -0.1).
  p = {p.x * stretch.x, p.y * stretch.y};
  return {p.x * cos(angle) - p.y * sin(angle) + 0.2, p.x * sin(angle) + p.y * cos(angle) - 0.1};
}

TEST(RegMarks, LieWhereThePrinterCanPrintThem) {
  ForAllMarks([](JOV_VektRegMarks& marks, const MarkSheet& sheet) {
    marks.SetOffsetType(MarkPlacement::kInPrintableArea);
    ASSERT_TRUE(marks.CreateMarks(sheet));
    // In landscape the margins come off a sheet of 8.5 by 11: 8.5 - 0.4 = 8.1 and 11 - 0.5 = 10.5.
    // Portrait is the same area after a quarter turn on a width of 12, where x becomes the old y
    // and y becomes 12 less the old x: 12 - 8.1 = 3.9 and 12 - 0.2 = 11.8.
    const Rect printable = sheet.landscape ? Rect{0.2, 0.3, 8.1, 10.5} : Rect{0.3, 3.9, 10.5, 11.8};
    EXPECT_TRUE(marks.FitsInside(printable));
    EXPECT_FALSE(marks.FitsInside({4, 4, 5, 5}));
    EXPECT_EQ(marks.CreateObjects().size(), marks.GetMarks().size());
  });
}

TEST(RegMarks, PrintedMarksBringAMisplacedSheetBack) {
  ForAllMarks([](JOV_VektRegMarks& marks, const MarkSheet& sheet) {
    const MarkMethod method = marks.GetStyleRow().method;
    if (method == MarkMethod::kNone || method == MarkMethod::kOffsetOnly) return;
    ASSERT_TRUE(marks.CreateMarks(sheet));
    const Point units = {508, 1000};
    // Two marks fix a shift, a turn and a single scale, so for them the stretch has to be the same
    // both ways. With more marks the axes can be corrected apart.
    const Point stretch = {1.01, marks.GetMarks().size() == 2 ? 1.01 : 0.995};
    for (const PrintedMark& mark : marks.GetMarks()) {
      if (!mark.corner) continue;
      const Point at = Misplace(marks.GetExpectedPositions()[*mark.corner], stretch);
      marks.SetMeasuredMark(*mark.corner, {at.x * units.x, at.y * units.y});
    }
    const auto correction = marks.ComputeTransform(units);
    ASSERT_TRUE(correction);
    for (const Point p : {Point{2, 5.5}, Point{6, 6}, Point{3, 9}})
      EXPECT_LT(GetPointDistance(correction->Map(p), Misplace(p, stretch)), 0.001);
  });
}

TEST(RegMarks, FourCornersAreMetExactlyAndImpossibleOnesRefused) {
  const MarkPoints expected = {{{1, 1}, {11, 1}, {1, 9}, {11, 9}}};
  // No affine map can meet these four: it would keep the sums of opposite corners equal, but in y
  // they are 0.9 + 9.4 = 10.3 and 1.2 + 9 = 10.2.
  const MeasuredMarks skewed = {Point{1.1, 0.9}, Point{11.3, 1.2}, Point{0.8, 9}, Point{11, 9.4}};
  const auto correction = ComputeMarkCorrection(MarkMethod::kFourCorners, expected, skewed);
  for (int corner = 0; corner < 4; ++corner)
    EXPECT_TRUE(IsNear(correction->Map(expected[corner]), *skewed[corner], 1e-9));

  const MeasuredMarks turned = {Misplace(expected[0], {1, 1.01}), Misplace(expected[1], {1, 1.01}),
                                Misplace(expected[2], {1, 1.01}), Misplace(expected[3], {1, 1.01})};
  EXPECT_TRUE(IsNear(ComputeMarkCorrection(MarkMethod::kFourMarks, expected, turned)->Map({3, 4}),
                     Misplace({3, 4}, {1, 1.01}), 1e-9));

  // An empty entry is a mark that wasn't measured. The mirrored marks keep the right distances, so
  // only their orientation gives them away; the far ones are 30 apart where 10 is expected.
  const MeasuredMarks impossible[] = {
      {},
      {Point{1, 1}},
      {Point{1, 1}, Point{1, 1}, {}, Point{1, 1}},
      {Point{1, 1}, Point{11, 1}, {}, Point{19, 1}},  // in a line
      {Point{1, 9}, Point{11, 9}, {}, Point{11, 1}},  // mirrored
      {Point{1, 1}, Point{31, 1}, {}, Point{31, 9}},  // too far
      {Point{1, 1}, Point{NAN, 1}, {}, Point{11, 9}},
      {Point{1, 1}, Point{11, 1}, Point{11, 9}, Point{1, 9}},  // crossed
  };
  for (const MeasuredMarks& measured : impossible)
    for (const MarkMethod method : {MarkMethod::kThreeMarks, MarkMethod::kFourCorners})
      EXPECT_FALSE(ComputeMarkCorrection(method, expected, measured)) << &measured - impossible;
}

TEST(RegMarks, OnAScannedSheetMostStylesTakeTheMarksThatAreThere) {
  using enum MarkStyle;
  ForAllMarks([](JOV_VektRegMarks& marks, MarkSheet sheet) {
    marks.CreateMarks(sheet);
    // The scanned area is the box around the four corners given below: x from 1 to 7.5, y from 4
    // to 10.5. Those corners go round the sheet, unlike MarkPoints, which has bottom left before
    // bottom right.
    const Rect own = marks.GetMarkArea(), scanned = {1, 4, 7.5, 10.5};
    sheet.page = {sheet.page.kCorners, scanned, {1, 4}, {7.5, 4.4}, {7.2, 10}, {1.3, 10.5}};
    ASSERT_TRUE(marks.CreateMarks(sheet));
    const MarkStyle style = marks.GetStyle();
    const bool keepsOwn = style == kSilhouette || style == kSilhouetteSd || style == kGraphtec ||
                          style == kAutoScanPazzles;
    EXPECT_EQ(marks.GetMarkArea(), keepsOwn ? own : scanned);
    EXPECT_EQ(marks.AreFromPhoto(), !keepsOwn);
  });
}

TEST(RegMarks, OfADesignThatWasNarrowerAreRefusedButNotOfAPhotoThatWasGivenAnotherSize) {
  ForAllMarks([](JOV_VektRegMarks& marks, MarkSheet sheet) {
    const MarkMethod method = marks.GetStyleRow().method;
    if (method == MarkMethod::kNone || method == MarkMethod::kOffsetOnly) return;
    for (const bool bScanned : {false, true}) {
      if (bScanned) sheet.page = {sheet.page.kCorners, {}, {1, 4}, {7, 4}, {7, 10}, {1, 10}};
      ASSERT_TRUE(marks.CreateMarks(sheet));
      // With two marks, a sheet narrowed in x alone can't be told from one that is turned and
      // scaled evenly, so there is nothing to refuse.
      if (marks.GetMarks().size() == 2) return;
      for (const PrintedMark& mark : marks.GetMarks()) {
        if (!mark.corner) continue;
        const Point at = marks.GetExpectedPositions()[*mark.corner];
        marks.SetMeasuredMark(*mark.corner, {at.x * 0.8, at.y});
      }
      EXPECT_EQ(marks.ComputeTransform({1, 1}).has_value(), marks.AreFromPhoto());
    }
  });
}

TEST(RegMarks, AnyThreeScannedMarksTellWhereTheFourthIs) {
  // Not a rectangle, yet three corners suffice: three points off one line fix an affine map, and
  // Misplace is one, so the fourth follows.
  const MarkPoints expected = {{{1, 4}, {7.5, 4.4}, {1.3, 10.5}, {7.2, 10}}};
  for (int missing = 0; missing < 4; ++missing) {
    MeasuredMarks measured;
    for (int corner = 0; corner < 4; ++corner)
      if (corner != missing) measured[corner] = Misplace(expected[corner], {1, 1});
    const auto correction = ComputeMarkCorrection(MarkMethod::kFourMarks, expected, measured);
    EXPECT_TRUE(
        IsNear(correction->Map(expected[missing]), Misplace(expected[missing], {1, 1}), 1e-9));
  }
}

TEST(RegMarks, LayoutsKeepAndNumberTheirCorners) {
  using enum MarkStyle;
  using enum MarkLayout;
  // Top left, top right, bottom left, bottom right; '-' for none.
  const struct {
    MarkStyle style;
    MarkLayout layout;
    const char *landscape, *portrait;
  } cases[] = {{kStandard, kThreeTop, "12-3", "231-"},
               {kStandard, kThreeTopReversed, "32-1", "213-"},
               {kStandard, kThreeBottom, "0-00", "-000"},
               {kSizzixEclips, kTwo, "1--2", "-21-"},
               {kSizzixEclips, kThreeBottom, "1-23", "-312"},
               {kGraphtec, kFour, "3241", "2134"},
               {kBrenmoorPrinter, kTwoAutomatic, "--21", "-1-2"},
               {kAutoScanTovak, kFour, "3421", "4132"},
               {kRoland, kThreeBottom, "0-00", "-000"},
               {kSilhouette, kThreeTop, "000-", "0-00"}};
  // The portrait column is the landscape one after a quarter turn: top left takes the number of
  // top right, top right that of bottom right, bottom right that of bottom left, and bottom left
  // that of top left. So "12-3" becomes "231-". A 0 still is a mark, unlike a dash.
  for (const auto& c : cases) {
    for (const bool landscape : {true, false}) {
      JOV_VektRegMarks marks(c.style, c.layout);
      marks.CreateMarks(GetSheet(landscape));
      std::string numbers = "----";
      for (const PrintedMark& mark : marks.GetMarks())
        numbers[*mark.corner] = char('0' + mark.number);
      EXPECT_EQ(numbers, landscape ? c.landscape : c.portrait) << &c - cases;
    }
  }
}

TEST(RegMarks, SegmentMarksEndWhateverTheSpacing) {
  for (const MarkStyle style :
       {MarkStyle::kAutoScan, MarkStyle::kAutoScanTovak, MarkStyle::kAutoScanTovak2}) {
    JOV_VektRegMarks marks(style, MarkLayout::kFour);
    marks.SetSegMarks2(true);
    marks.SetOffsetType(MarkPlacement::kInMat);
    // A loop that steps by a spacing of zero would never end. These three, from none at all to far
    // longer than the sheet, leave just the four corner marks.
    for (const double spacing : {0.0, 0.1, 5000.0}) {
      marks.SetSegY(spacing);
      ASSERT_TRUE(marks.CreateMarks(GetSheet(true)));
      EXPECT_EQ(marks.GetMarks().size(), 4u);
    }
    // The height in inches becomes millimetres, and the spacing is 1/10.5 of it. Ten whole steps
    // and a half one make 11 segments; ten marks between the corners on either side and the four
    // corners make 24. The half keeps rounding from deciding the count.
    marks.SetSegY(marks.GetMarkArea().Height() * 25.4 / 10.5);
    marks.CreateMarks(GetSheet(true));
    EXPECT_EQ(marks.GetLeftSegmentCount(), 11);
    EXPECT_EQ(marks.GetMarks().size(), 24u);
  }
}

TEST(RegMarks, ValuesOutOfRangeAreRefusedOrClampedByStyle) {
  JOV_VektRegMarks standard(MarkStyle::kStandard, MarkLayout::kThreeTop);
  EXPECT_FALSE(standard.SetSize(100.5));
  EXPECT_EQ(standard.GetSettings().size, 20);
  JOV_VektRegMarks automatic(MarkStyle::kAutoScan, MarkLayout::kFour);
  EXPECT_FALSE(automatic.SetSize(150));
  // SetSize returns false here too, but where the standard marks kept their 20, this style takes
  // the limit of 100.
  EXPECT_EQ(automatic.GetSettings().size, 100);
  JOV_VektRegMarks pazzles(MarkStyle::kAutoScanPazzles, MarkLayout::kOneTopRight);
  pazzles.SetSize(15);
  EXPECT_EQ(pazzles.GetSettings().size, 12.7);
}

TEST(RegMarks, SurroundWhatIsCutAndPrintedOfAPage) {
  JOV_VektCutter cutter(GetBrandsOfEdition(2)[0]);
  JOV_VektRegMarks& marks = *cutter.GetRegMarks();
  JOV_VektData data;
  JOV_VektPage& page = data.AppendNewPage();
  EXPECT_FALSE(marks.CreateMarks(GetMarkSheet(page, cutter)));
  EXPECT_FALSE(marks.FitsInside({0, 0, 12, 12}));

  // Page units are 96 to the inch, so together the shapes reach from 1 to 4 across and 1 to 5
  // down. A quarter inch around them gives the expected area.
  for (const Rect& rect : {Rect{96, 96, 192, 192}, Rect{288, 288, 384, 480}}) {
    auto shape = std::make_unique<JOV_VektObjectShape>();
    shape->GetOwnPaths().AddRect(rect);
    page.AddObject(std::move(shape));
  }
  page.GetRoot().GetChild(0)->SetCutDrawType(CutDrawType::kPrintCutPrint);
  page.GetRoot().GetChild(1)->SetSelected(true);
  // When only the selection is cut, the first shape isn't selected but is of a printed type, so
  // the marks still go round it.
  for (const bool bSelectionOnly : {false, true}) {
    cutter.GetSettings().m_bCutSelection = bSelectionOnly;
    ASSERT_TRUE(marks.CreateMarks(GetMarkSheet(page, cutter)));
    EXPECT_EQ(marks.GetMarkArea(), Rect(0.75, 0.75, 4.25, 5.25));
  }

  auto parked = std::make_unique<JOV_VektObjectShape>();
  parked->GetOwnPaths().AddRect({96, 1248, 192, 1344});
  page.AddObject(std::move(parked));
  MarkSheet printed = GetMarkSheet(page, cutter);
  ASSERT_TRUE(marks.CreateMarks(printed));
  EXPECT_EQ(marks.GetMarkArea(), Rect(0.75, 0.75, 4.25, 5.25)) << "it isn't cut";
  printed.design = {1, 1, 4, 14};
  ASSERT_TRUE(marks.CreateMarks(printed));
  // The recorded layout reaches down to 14.25. It is passed over with the default paper and used
  // once the paper is 13 by 19, though the page stays the same.
  page.GetPrintedLayout() = GetPrintedLayout(page, marks);
  ASSERT_TRUE(marks.CreateMarks(GetMarkSheet(page, cutter)));
  EXPECT_EQ(marks.GetMarkArea().bottom, 5.25) << "a file on whose page they were missing";
  SetPaper({{13, 19}});
  ASSERT_TRUE(marks.CreateMarks(GetMarkSheet(page, cutter)));
  EXPECT_EQ(marks.GetMarkArea().bottom, 14.25) << "a sheet that was printed so";
  // The paper is shared state, so it is put back for what follows.
  SetPaper({});
  page.GetPrintedLayout() = {};
  page.GetRegistration() = {.mode = JOV_VektRegistrationArea::kRectangle, .rect = {1, 1, 1, 1}};
  ASSERT_TRUE(marks.CreateMarks(GetMarkSheet(page, cutter)));
  // The lower edge of the parked shape, at 14, and 1 from the rectangle make 15.
  EXPECT_EQ(marks.GetMarkArea().bottom, 15) << "a sheet that came with its file";

  MarkSheet small = GetSheet(true);
  small.material = {5, 12};
  JOV_VektRegMarks eclips(MarkStyle::kSizzixEclips, MarkLayout::kTwo);
  // The design ends at 6, beyond the material's width of 5.
  EXPECT_FALSE(eclips.CreateMarks(small));
  EXPECT_EQ(eclips.GetLayoutError(), JOV_VektRegMarks::kOffRight);

  // A photo of the whole material, whose size was typed in millimetres.
  const double side = 304.8 / 25.4;
  small.material = {12, 12};
  // The quotient may miss 12 by a rounding error, and corners that far off the material still have
  // to be accepted.
  small.page = {small.page.kCorners, {}, {0, 0}, {side, 0}, {side, side}, {0, side}};
  EXPECT_TRUE(eclips.CreateMarks(small));
}

}  // namespace
