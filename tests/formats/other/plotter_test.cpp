/*
 * Tests reading and writing of plotter command files. The import tests feed in short command
 * strings, compare the resulting segments as text in plotter units, and then damage many of the
 * same strings at random. The export tests compare the commands written for small SVG drawings,
 * and read curves back in. Plotter y runs up and document y runs down, so y changes its sign on
 * import.
 */
#include "document/objects/group.h"
#include "formats/other/hand_laid.h"
#include "formats/other/plotter/plt_exporter.h"

namespace {

constexpr double kPlotterUnit = kDocumentUnitsPerInch / 1016;

TEST(PlotterImport, PenMovesComeInAsThePenDrawsThem) {
  // In the first case with SC, two user units span the 200 by 400 between 100,100 and 300,500, so
  // 1,1 falls on 200,300, and a bare SC returns to plotter units. The cases with 800 are about
  // outlines that run on past their start: the extra 80 is dropped and the path closed, while a
  // line that merely goes back over itself stays open. An end only 2 units off the start closes
  // too.
  const std::pair<const char*, const char*> cases[] = {
      {"IN;PU0,0;PD100,0;PD100,100;PD0,0;", "0,0 100,0 100,-100 0,0 z"},
      {"pu 10 10\npd 20.5,+10,30-5\r\nPU;PA40,0;PD;PA50,0", "10,-10 20.5,-10 30,5 | 40,0 50,0"},
      {"PU5,5PRPD10,0,0,10PAPD0,0", "5,-5 15,-5 15,-15 0,0"},
      {"U10,0;D0,0;D-5,5;", "10,0 0,0 -5,-5"},
      {"IP100,100,300,500;SC0,2,0,2;PU0,0;PD1,1;SC;PD0,0;", "100,-100 200,-300 | 200,-300 0,0"},
      {"IP0,0,400,200;SC0,1,0,1,1;PU0,0;PD1,1;", "100,0 300,-200"},
      {"SC0,3360,0,3360;PD10,10;", "0,0 100,-100"},
      {"RO90;PD100,0;", "0,0 0,-100"},
      {"\x1b%-1B\x1b.I81;;17:BP1,\"PD 9,9\";CO\"PD9,9\";CO a PD9,9;SM;PD1,1;", "0,0 1,-1"},
      {"PU100,0;PD;AA0,0,90;AR0,-100,90;PR0,-10;", "100,0 C0,-100 C-100,0 -100,10"},
      {"PU100,0;PD;AT0,-100,-100,0;", "100,0 C0,100 C-100,0"},
      {"CI100,90;PD5,0;", "100,0 0,-100 -100,0 0,100 100,0 z | 0,0 5,0"},
      {"PD;BZ0,9,9,9,9,0;BR0,9,9,9,9,0;", "0,0 C9,0 C18,0"},
      {"PU10,10;RR20,30;EA30,40;", "10,-10 30,-10 30,-40 10,-40 10,-10 z"},
      {"EW100,0,90;", "0,0 100,0 C0,-100 0,0 z"},
      {"PM0;PD9,0,9,9;PU;PM2;EP;PU0,0;PM0;PD5,5,0,5;PM2;FP;EP;PM0;PD7,7;PM2;",
       "0,0 9,0 9,-9 | 0,0 5,-5 0,-5 0,0 z"},
      {"PE<=\xd3\xd3G\xc2\xc2;PE7>aca;", "10,-10 110,-9 111,-9.5"},
      {"IW10,-5,50,5;PD100,0;IW;PD100,9;", "10,0 50,0 | 100,0 100,-9"},
      {"IP0,0,100,100;SC0,10,0,10;RO90;IW0,-1,2,1;PD9,0;DF;PD90,5;", "0,0 0,-20 | 0,-90 -5,-90"},
      {"PS50,80;PD90,0;IW;PU0,1;PD90,1;RO90;IW;PU0,2;PD90,2;",
       "0,0 90,0 | 0,-1 80,-1 | -2,0 -2,-50"},
      {"PD800,0,800,800,0,800,0,0,80,0;", "0,0 800,0 800,-800 0,-800 0,0 z"},
      {"PU300,0PD800,0,800,800,0,800,0,0,400,3;", "300,0 800,0 800,-800 0,-800 0,0 300,0 z"},
      {"PD800,0,0,0,800,0;", "0,0 800,0 0,0 800,0"},
      {"PD0,-800,500,-800,500,-300,0,-300;", "0,0 0,800 500,800 500,300 0,300"},
      {"PD400,0,400,400,0,2;", "0,0 400,0 400,-400 0,-2 z"},
      {"IP0,0,1000,2000;XT;TL10;YT;", "0,10 0,-10 | 0,0 100,0"},
      {"TB26,1,500;PD1,0;TB26,1,500;PU0,0;PD1,0;TB26;PD9,9;", "0,0 1,0 | 1558.33,0 1559.33,0"},
  };
  for (const auto& [commands, lines] : cases) {
    const ImportResult result = ReadAs("plt", commands);
    ASSERT_TRUE(result.IsWhole()) << commands;
    EXPECT_EQ(Describe(result.object.get(), kPlotterUnit), lines) << commands;
    ExpectToSurviveDamage("plt", commands);
  }
}

TEST(PlotterImport, PagesAreShapesAndLabelsAreMissed) {
  // The text of a label may look like commands. It ends at character 3 until DT names another end,
  // here #, so neither PD9,9 nor PD8,8 is drawn.
  const ImportResult result = ReadAs("plt", "PD1,1;LBPD9,9;\3DT#;LBPD8,8#PG;PU2,2;PD3,3;");
  const auto pages = GetLeaves(result);
  ASSERT_EQ(pages.size(), 2);
  EXPECT_EQ(Describe(pages[0], kPlotterUnit), "0,0 1,-1");
  EXPECT_EQ(result.gaps, kGapText);
  EXPECT_EQ(ReadAs("plt", "IN;PU5,5;").failure, ImportFailure::kEmpty);
  EXPECT_EQ(ReadAs("plt", "PD1,1;PD20").failure, ImportFailure::kDamaged);
  EXPECT_EQ(ReadAs("plt", "\xff\xd8\xfe\x80PD1,1;\xe0").failure, ImportFailure::kOtherFormat);
}

TEST(PlotterImport, LinesGoOnWhereLabelsEnd) {
  // A width of 1 cm is 400 units and a character takes one and a half times that, so "ab" ends at
  // 1200; a line feed is twice the height of 800, hence 1600. In the case with SR the width is 10
  // percent of 100, ES1 doubles the step from 15 to 30, and DI0,1 turns the two steps upwards, to
  // -60.
  const std::pair<const char*, const char*> cases[] = {
      {"SI1,2;LBab\3", "1200,0"},
      {"SI1,2;LBab\3LB\r\nc\3", "600,1600"},
      {"SI1,2;LO14;BLa\r\nabcd\3PB;", "1200,0"},
      {"SI1,2;CP2,1;LBa\3CP;", "0,0"},
      {"IP0,0,100,100;SC0,1,0,1;SR10,10;DI0,1;ES1;LBab\3SC;", "0,-60"},
      {"SMD;", "0,0"}};
  for (const auto& [label, end] : cases) {
    const std::string commands = std::string(label) + "PD9,9;";
    const ImportResult result = ReadAs("plt", commands);
    EXPECT_EQ(Describe(result.object.get(), kPlotterUnit), std::string(end) + " 9,-9") << label;
    EXPECT_EQ(result.gaps, kGapText) << label;
    ExpectToSurviveDamage("plt", commands);
  }
}

TEST(PlotterImport, EachLineTypeIsAShapeWithItsDashes) {
  // A pattern's length is a percentage of the diagonal between the IP corners, here 5000: the
  // default of 4 gives 200, which type 2 halves. With a third number of 1 it is in millimetres, so
  // 10 is 400 units, split into 280 and 120. The last case moves the corners after choosing the
  // type and still gets 4 percent of the new diagonal of 1000.
  const std::pair<const char*, std::vector<double>> cases[] = {
      {"LT2;", {100, 100}},
      {"LT-5,20;", {700, 100, 100, 100}},
      {"LT3,10,1;LT;LT99;", {280, 120}},
      {"UL1,1,3;LT1,8;", {100, 300}},
      {"UL2,1,3;UL2;LT2;IP0,0,600,800;", {20, 20}}};
  for (const auto& [choice, lengths] : cases) {
    SCOPED_TRACE(choice);
    // IN brings back the solid line and puts the pen at 0,0, so the first and the last stroke
    // share one shape and the dashed one between them is the other.
    const std::string commands = "IP0,0,3000,4000;PD9,0;" + std::string(choice) + "PD9,9;IN;PD0,5;";
    const ImportResult result = ReadAs("plt", commands);
    const auto shapes = GetLeaves(result);
    ASSERT_EQ(shapes.size(), 2);
    EXPECT_EQ(Describe(shapes[0], kPlotterUnit), "0,0 9,0 | 0,0 0,-5");
    EXPECT_FALSE(shapes[0]->GetDashSettings());
    const JOV_VektStrokeDash* dash = shapes[1]->GetDashSettings();
    ASSERT_TRUE(dash);
    ASSERT_EQ(dash->m_nCount, lengths.size());
    for (size_t i = 0; i < lengths.size(); ++i)
      EXPECT_NEAR(dash->m_fLengths[i] / kPlotterUnit, lengths[i], 0.01);
    ExpectToSurviveDamage("plt", commands);
  }
}

std::string Export(const std::string& svg, JOV_VektExportOptions options = {}) {
  options.fPageWidth = 10;
  options.fPageHeight = 12;
  return JOV_VektObjectExporterPlt().ExportToMemory(*ReadSvg(svg).object, options).value_or("none");
}

TEST(PlotterExport, WritesStraightMovesFromTheChosenOrigin) {
  const std::string square = "<path d='M0 0H96V96H0z'/>";
  using Options = JOV_VektExportOptions;
  EXPECT_EQ(Export(square, {.nPlotterOrigin = Options::kTopLeft}),
            "IN;VS32,1;PW0.350,1;P0;PU0,0;PD1016,0;PD1016,1016;PD0,1016;PD0,0;PU0,0;!PG;");
  EXPECT_THAT(Export(square), testing::HasSubstr("P0;PU0,12192;PD1016,12192;PD1016,11176;"));
  // Here x counts from the right edge: at 100 units to the inch the left edge of the 10 inch page
  // is 1000, and one inch further in is 900.
  EXPECT_THAT(Export(square, {.nPlotterUnits = 100, .nPlotterOrigin = Options::kTopRight}),
              testing::HasSubstr("P0;PU1000,0;PD900,0;"));
  EXPECT_THAT(Export("<path d='M0 0H96' stroke='red'/>", {.rcCutArea = {{0.5, -1, 2, 2}}}),
              testing::HasSubstr("P0;PU508,12192;PD1016,12192;PU0,0;"));
  EXPECT_EQ(Export(square, {.nPlotterUnits = 0}), "none");
}

TEST(PlotterExport, CurvesAreAsFineAsChosenAndComeBack) {
  const std::string circle = "<circle cx='200' cy='200' r='96'/>";
  for (const auto& [resolution, moves] : {std::pair(0, 156), {1, 210}, {2, 636}}) {
    const ImportResult back = ReadAs("plt", Export(circle, {.nCurveResolution = resolution}));
    // The box lies 1152 units higher, the 12 inches of the page, because the file counts y from
    // the bottom.
    ExpectBox(back.object.get(), {104, 104 - 1152, 296, 296 - 1152}, kPlotterUnit);
    EXPECT_EQ(back.object->GetNodeCount(), moves + 1);
  }
  // The far control point makes the curve millions of units long, and the output must stay bounded
  // all the same. The cut area is huge so that it does not shorten the curve first.
  EXPECT_LT(Export("<path d='M0 0C9 5000000 9 9 20 0' stroke='red'/>",
                   {.rcCutArea = {{-1, -1, 1e6, 1e6}}})
                .size(),
            3'000'000);
}

}  // namespace
