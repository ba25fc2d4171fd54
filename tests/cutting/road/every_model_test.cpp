/*
 * Runs every cutter model that has a driver through the whole way from a page to the bytes for the
 * machine, then decodes those bytes and compares the strokes with what the page asks for. The
 * tests cover size and place, orientation, aligned runs of pen and knife, shared edges, small
 * circles, room at the origin and marked sheets. A visitor builds the cutters one at a time, and
 * each test may change the one it gets. The last test has an external plotter program read a job
 * as a check on the decoder itself.
 */
#include <algorithm>
#include <cstdio>

#include <gtest/gtest.h>

#include "cutting/job/job_list.h"
#include "cutting/models/catalogue.h"
#include "cutting/models/user_cutters.h"
#include "cutting/road/stand_ins.h"
#include "document/current_cutter.h"
#include "document/data.h"
#include "document/objects/shape.h"
#include "document/pages/page.h"
#include "geometry/plane.h"
#include "platform/file_replace.h"
#include "platform/folders.h"

namespace {

bool IsAnyOf(Driver driver, std::initializer_list<Driver> drivers) {
  return std::ranges::find(drivers, driver) != drivers.end();
}

Plot ReadBack(const CutTask& task) {
  return DecodeInMachine(GetBytes(task), task.cutter.GetProfile().driver);
}

// Calls the visitor with a fresh cutter for each model, so changes made for one model do not reach
// the next. Within a visit they do persist, and loops there must set whatever they depend on.
template <class Visit>
void VisitModels(Visit&& visit) {
  for (const BrandRow& row : GetAllBrands()) {
    for (size_t i = 0; i < row.models.size(); ++i) {
      // A copy of the cutter goes into every task: one model at a time keeps that light.
      BrandRow one = row;
      one.firstModel = 0;
      // Leaves just model i: for i = 2 of five, three remain after the resize and the erase
      // removes the first two.
      one.models.resize(i + 1);
      // The position in the row is about to become 0, so it is first recorded as the driver's
      // model number, unless the row already names one.
      one.models.back().driverModel = one.models.back().driverModel.value_or(i);
      one.models.erase(one.models.begin(), one.models.end() - 1);
      JOV_VektCutter cutter(one);
      if (cutter.GetProfile().driver == Driver::kNone) continue;
      SCOPED_TRACE(std::string(row.identifier) + " " + cutter.GetModelName().Std());
      cutter.GetSettings().m_bUseCarrier = false;
      visit(cutter);
    }
  }
}

/// Positive for a page's clockwise, which is anticlockwise where the second axis points up.
double GetArea(const Polyline& stroke) {
  // This is twice the area, as only the sign matters: a unit square gives 2. Measuring from the
  // first point closes an open stroke implicitly, since the closing edge would add nothing.
  double area = 0;
  for (size_t i = 1; i < stroke.size(); ++i)
    area += Cross(stroke[i - 1] - stroke[0], stroke[i] - stroke[0]);
  return area;
}

TEST(EveryModel, CutsAnFToSizeInPlaceAndEndsWithTheToolUp) {
  VisitModels([](JOV_VektCutter& cutter) {
    TakeOutKnife(cutter);
    JOV_VektCutterSettings& settings = cutter.GetSettings();
    const Point origin{double(settings.m_nOriginOffsetX), double(settings.m_nOriginOffsetY)};
    for (const bool bVertical : {false, true})
      for (const CutMode mode : {CutMode::kWysiwyg, CutMode::kOrigin, CutMode::kCenter}) {
        if (mode == CutMode::kCenter && !settings.Has(CAP_CENTER_MODE)) continue;
        settings.m_nCutMode = mode;
        const CutTask task = MakeTask(cutter, {MakeF()}, bVertical);
        const Plot plot = ReadBack(task);
        ASSERT_EQ(plot.vStrokes.size(), 1u);
        EXPECT_FALSE(plot.bToolDown);

        // The expected corners come straight from the page's nodes by way of the cutter's own
        // transformations, without passing through the bytes.
        Polyline corners;
        for (const JOV_VektPoint& node : task.vParts[0][0].path.GetNodes())
          corners.push_back(cutter.OrientPoint(cutter.PageToMachine(node.Position()),
                                               cutter.GetJobFrame(12, 10, bVertical)));
        const JOV_Rect<double> box = Plot{{corners}}.GetBounds();
        // Without further shift, only the origin offset applies. In origin mode the near edge of
        // the box moves to the origin: where the first axis runs negative, say from -300 to -100,
        // the near edge is the right one, at -100.
        Point shift = origin;
        if (mode == CutMode::kOrigin)
          shift = origin - Point{box.left < 0 ? box.right : box.left, box.top};
        if (mode == CutMode::kCenter) shift = origin - box.Center();
        for (const Point corner : corners)
          ASSERT_TRUE(std::ranges::any_of(
              plot.vStrokes[0], [&](Point point) { return IsNear(point, corner + shift, 1.01); }))
              << "mode " << int(mode) << ", vertical " << bVertical;
        // The corners above only show that each one is reached; the size shows that nothing sticks
        // out beyond them.
        EXPECT_NEAR(plot.GetBounds().Width(), box.Width(), 1);
        EXPECT_NEAR(plot.GetBounds().Height(), box.Height(), 1);
      }
  });
}

// Held against the corner that the canvas shows as the machine's origin, not against its own axes.
TEST(EveryModel, CutsAsFarFromTheOriginAsTheMatShowsHoweverItIsTurned) {
  VisitModels([](JOV_VektCutter& cutter) {
    TakeOutKnife(cutter);
    JOV_VektCutterSettings& settings = cutter.GetSettings();
    settings.m_nCutMode = CutMode::kWysiwyg;
    settings.m_nOriginOffsetX = settings.m_nOriginOffsetY = 0;
    // Returns the centre and the size of what was cut in inches, each axis divided by its own
    // resolution, as the two may differ.
    const auto cut = [&](const JOV_VektPath& path, bool bVertical) {
      CutTask task = MakeTask(cutter, {path}, bVertical);
      task.layout.matSize = {24, 12};
      const JOV_Rect<double> box = ReadBack(task).GetBounds();
      const Point units = settings.GetUnitsPerInch();
      return std::pair(Point{box.Center().x / units.x, box.Center().y / units.y},
                       Point{box.Width() / units.x, box.Height() / units.y});
    };
    // The second triangle is the first one turned by 90 degrees: (x, y) becomes (y, 12 - x), so
    // (9, 2) goes to (2, 3) and (7, 2) to (2, 5). Both jobs must therefore land in the same place.
    const auto [centre, size] = cut(MakePolygon({{2, 3}, {3, 3}, {2, 5}}), false);
    const auto [turnedCentre, turnedSize] = cut(MakePolygon({{9, 2}, {9, 3}, {7, 2}}), true);
    EXPECT_TRUE(IsNear(centre, turnedCentre, 0.02) && IsNear(size, turnedSize, 0.02));

    // The convention is asked of the current cutter, which is shared state. It has to be read
    // before the list is cleared, and the list is cleared so that nothing of this model remains
    // for the next.
    GetUserCutters().Add(&cutter);
    GetUserCutters().SetCurrent(&cutter);
    const int corner = GetCurrentCutter()->GetOriginConvention();
    GetUserCutters().Clear();
    // The triangle's centre is at (2.5, 4) on a mat of 24 by 12. Seen from corner 0 that is 2.5
    // and 8 away, from corner 3 it is 21.5 and 4.
    const Point expected{corner >= 2 ? 24 - 2.5 : 2.5, corner % 2 == 0 ? 12 - 4.0 : 4.0};
    // The sign is dropped because a machine's axis may run either way from its origin.
    Point distance{std::abs(centre.x), std::abs(centre.y)};
    // The shape is 1 wide and 2 high on the mat, so if it comes out wider than high the machine
    // has its axes swapped.
    if (size.x > size.y) std::swap(distance.x, distance.y);
    EXPECT_TRUE(IsNear(distance, expected, 0.02)) << corner << ": " << centre.x << ", " << centre.y;
  });
}

TEST(EveryModel, DrawsInOneRunWhatFitsTheCutsOfAnother) {
  JOV_VektData document;
  JOV_VektPage& page = document.AppendNewPage();
  page.GetTilingData().ReplaceWithSingleTile({144, 144, 504, 456});
  page.GetTilingData().SetColumns({.type = JOV_VektTilingData::Type::kFixed, .dFixed = 2.6});
  const auto add = [&](Point corner, Point size, CutDrawType type) {
    auto shape = std::make_unique<JOV_VektObjectShape>();
    shape->GetOwnPaths().AddRect({corner.x, corner.y, corner.x + size.x, corner.y + size.y});
    shape->SetCutDrawType(type);
    return page.AddObject(std::move(shape));
  };
  add({192, 192}, {192, 144}, CutDrawType::kCut);
  // The first lies inside the rectangle to be cut, the second sticks out to its left and below. A
  // run placed by its own contents alone would therefore be shifted against the other.
  JOV_VektObject* const writing[] = {add({216, 250}, {80, 30}, CutDrawType::kDraw),
                                     add({150, 384}, {70, 20}, CutDrawType::kDraw)};
  VisitModels([&](JOV_VektCutter& cutter) {
    JOV_VektCutterSettings& settings = cutter.GetSettings();
    for (const auto& [mode, bMirror, bCopies, bTiles] :
         {std::tuple(CutMode::kOrigin, false, false, false),
          {CutMode::kWysiwyg, true, true, false},
          {CutMode::kWysiwyg, false, false, true}}) {
      settings.m_nCutMode = mode;
      settings.m_bCutMirrorH = bMirror;
      std::pair<double, double> room;
      // Plans the document afresh for one kind of tool and returns the bounds of each stroke over
      // all steps. It also notes the blade offset and overcut of the task made last.
      const auto run = [&, bCopies = bCopies, bTiles = bTiles](ToolKind tool) {
        settings.SetToolKind(0, tool);
        JOV_VektCutJobList jobs;
        jobs.SetTiles(bTiles);
        jobs.SetCopiesEnabled(bCopies);
        jobs.SetCopyCounts(2, 2);
        jobs.Prepare(document, page, cutter, {});
        jobs.Build({}, cutter);
        jobs.ApplyRunOptions({&page.GetTilingData()});
        std::vector<JOV_Rect<double>> boxes;
        for (const size_t step : jobs.GetSteps()) {
          const CutTask task = jobs.MakeTask(step, cutter);
          room = {task.dBladeOffsetMm, task.dOvercutMm};
          for (const Polyline& stroke : ReadBack(task).vStrokes)
            boxes.push_back(Plot{{stroke}}.GetBounds());
        }
        return boxes;
      };
      run(kDrawTool);
      const auto roomOfPen = room;
      run(kCutTool);
      // With the knife still in, a pen has to be given the same room as the blade, or the two runs
      // would start from different origins.
      EXPECT_EQ(room, roomOfPen);

      // Taking out the knife changes the cutter, so it is saved here and put back for the next
      // combination of options. Without a blade the strokes are bare outlines whose boxes can be
      // compared.
      const JOV_VektCutter own = cutter;
      TakeOutKnife(cutter);
      auto boxes = run(kDrawTool);
      const auto cut = run(kCutTool);
      boxes.insert(boxes.end(), cut.begin(), cut.end());
      // For one run everything counts as a cut, which shows where the strokes belong relative to
      // each other. The document is shared by all models, so the types are set back straight
      // afterwards.
      for (JOV_VektObject* line : writing) line->SetCutDrawType(CutDrawType::kCut);
      const auto whole = run(kCutTool);
      for (JOV_VektObject* line : writing) line->SetCutDrawType(CutDrawType::kDraw);
      cutter = own;
      // The loop below would pass on an empty list, so it is first made sure that something was
      // cut and that no stroke is missing.
      EXPECT_FALSE(cut.empty());
      EXPECT_GE(boxes.size(), whole.size());
      for (const auto& box : boxes)
        ASSERT_TRUE(std::ranges::any_of(
            whole, [&](const auto& other) { return AreEdgesNear(box, other, 1.01); }))
            << int(mode) << bMirror << bCopies << bTiles;
    }
  });
}

TEST(EveryModel, CutsLetteringThatCanBeRead) {
  VisitModels([](JOV_VektCutter& cutter) {
    using enum Driver;
    const Driver driver = cutter.GetProfile().driver;
    // These count their second axis downwards, as a page does.
    const bool bLikeThePage =
        IsAnyOf(driver, {kSizzixEclips, kJanome, kBrother, kKnkForce, kKeyedCutter});
    for (const bool bVertical : {false, true})
      for (const bool bMirror : {false, true}) {
        cutter.GetSettings().m_bCutMirrorH = bMirror;
        const Plot plot = Decode(GetBytes(MakeTask(cutter, {MakeF()}, bVertical)), driver);
        ASSERT_FALSE(plot.vStrokes.empty());
        // The last stroke is the letter itself, whatever comes before it. A mirror turns the
        // winding round, and so does an axis that points up, while a vertical job is only rotated
        // and keeps it: axis up and no mirror gives false, a negative area.
        EXPECT_EQ(GetArea(plot.vStrokes.back()) > 0, bLikeThePage != bMirror)
            << bVertical << bMirror;
      }
  });
}

TEST(EveryModel, CutsTheCommonEdgesOfCopiesOnce) {
  VisitModels([](JOV_VektCutter& cutter) {
    TakeOutKnife(cutter);
    cutter.GetSettings().m_nCutMode = CutMode::kOrigin;
    for (const bool bTurned : {false, true}) {
      cutter.GetSettings().m_bCutMirrorH = bTurned;
      CutTask task =
          MakeTask(cutter, {MakePolygon({{1, 1}, {2.03, 1}, {2.03, 1.71}, {1, 1.71}})}, bTurned);
      const JOV_Rect<double> one = ReadBack(task).GetBounds();
      task.layout.copies = {2, 3, 0, 0};
      const Plot plot = ReadBack(task);
      const JOV_Rect<double> all = plot.GetBounds();
      // Measured instead of assumed, because a turned job or swapped axes can make two by three
      // into three by two.
      const double columns = std::round(all.Width() / one.Width());
      const double rows = std::round(all.Height() / one.Height());
      ASSERT_EQ(columns * rows, 6);

      double length = 0;
      for (const Polyline& stroke : plot.vStrokes)
        for (size_t i = 1; i < stroke.size(); ++i)
          length += GetPointDistance(stroke[i - 1], stroke[i]);
      // Every grid line once. Two columns of 1.03 and three rows of 0.71 give 4 * 2.06 + 3 * 2.13
      // = 14.63; six separate rectangles would take 20.88, about 1.43 times as much, and exceed
      // the limit.
      const double due = all.Width() * (rows + 1) + all.Height() * (columns + 1);
      EXPECT_TRUE(length > due - 1 && length < 1.1 * due) << length / due;

      // The middle of each edge, counted in halves of a copy.
      for (int x = 0; x <= 2 * columns; ++x)
        for (int y = 1 - x % 2; y <= 2 * rows; y += 2) {
          // Exactly one of x and y is odd, which picks the middles of edges and never a corner or
          // the inside of a copy. Two columns and three rows have 17 such points. The total length
          // alone could hide one edge cut twice and another left out.
          const Point middle{all.left + all.Width() * x / columns / 2,
                             all.top + all.Height() * y / rows / 2};
          double distance = HUGE_VAL;
          for (const Polyline& stroke : plot.vStrokes)
            for (size_t i = 1; i < stroke.size(); ++i)
              distance =
                  std::min(distance, GetPointSegmentDistance(middle, stroke[i - 1], stroke[i]));
          // A tenth of a millimetre.
          EXPECT_LT(distance, cutter.GetSettings().m_nUnitsPerInch / 254.0) << x << ", " << y;
        }
    }
  });
}

TEST(EveryModel, CutsSmallCirclesRoundAndTheirCopiesApart) {
  VisitModels([](JOV_VektCutter& cutter) {
    TakeOutKnife(cutter);
    CutTask task = MakeTask(cutter, {MakeCircle({1, 1}, 1.5 / 25.4)});
    task.layout.copies = {2, 3, 0.1, 0.1};
    const Plot plot = ReadBack(task);
    const double millimetre = cutter.GetSettings().m_nUnitsPerInch / 25.4;
    ASSERT_EQ(plot.vStrokes.size(), 6u);
    for (const Polyline& stroke : plot.vStrokes) {
      const JOV_Rect<double> box = Plot{{stroke}}.GetBounds();
      // The middle of a chord is where a polygon comes closest to the centre, so circles made of
      // too few lines fail here. At 1016 units to the inch the radius is 60 and the tolerance 2.8
      // + 1.
      for (size_t i = 1; i < stroke.size(); ++i)
        ASSERT_NEAR(GetPointDistance((stroke[i - 1] + stroke[i]) * 0.5, box.Center()),
                    1.5 * millimetre, 0.07 * millimetre + 1);
      // The one that touches is the stroke itself; a second would mean that copies overlap.
      EXPECT_EQ(std::ranges::count_if(
                    plot.vStrokes,
                    [&](const Polyline& other) { return Plot{{other}}.GetBounds().Touches(box); }),
                1);
    }
  });
}

TEST(EveryModel, LeavesRoomForTheBladeAtTheOriginAndDropsPathsOfNoLength) {
  VisitModels([](JOV_VektCutter& cutter) {
    JOV_VektCutterSettings& settings = cutter.GetSettings();
    settings.m_nCutMode = CutMode::kOrigin;
    settings.m_nOriginOffsetX = settings.m_nOriginOffsetY = 0;
    // The knife stays in, as its lead-in is what could reach across the origin. The second path
    // has two equal points and must leave no stroke.
    const Plot plot =
        ReadBack(MakeTask(cutter, {MakeF(), MakePolygon({{2.5, 4}, {2.5, 4}}, false)}));
    EXPECT_EQ(plot.vStrokes.size(), 1u);
    const JOV_Rect<double> box = plot.GetBounds();
    // A negative product means that the box has the origin's axis between its edges, as from -5 to
    // 300. Zero is allowed: the box may begin right at the axis.
    EXPECT_GE(box.left * box.right, 0);
    EXPECT_GE(box.top * box.bottom, 0);
  });
}

TEST(EveryModel, CutsMarkedSheetsWithoutAnOffsetThatNobodyCanCorrect) {
  VisitModels([](JOV_VektCutter& cutter) {
    JOV_VektCutterSettings& settings = cutter.GetSettings();
    for (const MarkOffer& offer : cutter.GetProfile().marks) {
      settings.SetPrintCutRegMarks(offer.layout);
      // Where a calibration is offered, the offset may count, since the user can set it right
      // there.
      if (offer.kind == PrintCutKind::kNone || settings.GetCalibration().IsOffered()) continue;
      const auto getShift = [&](int64_t offset) {
        settings.m_nLaserOffsetX = settings.m_nLaserOffsetY = offset;
        return CreateDevice(cutter)->GetMarkedJobShift() + settings.GetPointerWay();
      };
      // The shift of the job and the way of the pointer are added up: if one of them contains the
      // offset, the other has to cancel it.
      EXPECT_EQ(getShift(0), getShift(100)) << int(offer.layout);
    }
  });
}

TEST(EveryModel, CountsInTheUnitThatItsHeaderSelects) {
  VisitModels([](JOV_VektCutter& cutter) {
    if (!IsAnyOf(cutter.GetProfile().driver, {Driver::kPlotterGeneric, Driver::kSumma})) return;
    const std::string bytes = GetBytes(MakeTask(cutter, {MakeF()}));
    if (!bytes.starts_with(";:")) return;
    // Profiles with 1000 units to the inch must have EC1 in the header, and all others must not.
    // Jobs that begin differently have left the test above.
    EXPECT_EQ(bytes.find(" EC1 ") != bytes.npos, cutter.GetProfile().unitsPerInch == 1000);
  });
}

TEST(EveryModel, IsReadByAnotherProgramAsByOurDecoder) {
  for (const Driver driver : {Driver::kPlotterGeneric, Driver::kRoland, Driver::kVinylExpress}) {
    JOV_VektCutter cutter = MakeCutter(driver);
    cutter.GetSettings().m_nCommandLanguage = CommandLanguage::kHpgl;
    const std::string bytes = GetBytes(MakeTask(cutter, {MakeF(), MakeCircle({4, 4}, 0.5)}));
    const std::string file = platform::GetFolder(platform::Folder::kTemporary) + "/job.plt";
    ASSERT_TRUE(platform::WriteWholeFile(file, bytes));
    // This needs hp2xx on the path. If it is not installed nothing is read, and the first
    // comparison below fails.
    FILE* output = popen(("hp2xx -q -t -m gpt -f - '" + file + "' 2>/dev/null").c_str(), "r");
    Polyline read;
    char line[200];
    // Only lines that hold two numbers are points; all others are passed over. The coordinates
    // come in millimetres, hence 40 to get back to plotter units.
    for (Point point; std::fgets(line, sizeof line, output);)
      if (std::sscanf(line, "%lf %lf", &point.x, &point.y) == 2) read.push_back(point * 40);
    pclose(output);

    // It counts from the corner of what is drawn.
    const Plot own = Decode(bytes);
    const Point corner{own.GetBounds().left, own.GetBounds().top};
    // Checked in one direction: each point that our decoder finds must also be among those of the
    // other program, within one unit.
    for (const Polyline& stroke : own.vStrokes)
      for (const Point point : stroke)
        ASSERT_TRUE(std::ranges::any_of(
            read, [&](Point other) { return IsNear(other + corner, point, 1); }))
            << int(driver) << ": " << point.x << ", " << point.y;
  }
}

}  // namespace
