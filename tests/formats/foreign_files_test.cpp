#include <fstream>
#include <regex>

#include "document/operations/boolean.h"
#include "document/output/cut_job_objects.h"
#include "formats/drawings.h"
#include "formats/format_table.h"
#include "support/source_folder.h"

namespace {

double GetJobLength(JOV_VektObject& design) {
  JOV_VektCutJobObjects job;
  job.AddCuttableObjects(design);
  job.SetUp({.bClipToArea = false});
  double length = 0;
  for (const JOV_VektObject* object : job.FilterObjects(job.kSkipImages))
    if (object->GetAppearance().cutDrawType != CutDrawType::kDraw)
      object->VisitOutputPaths([&length](const JOV_VektPath& path) { length += path.GetLength(); });
  return length / kMillimeter;
}

/// Small files that each have what one in a hundred has.
TEST(ForeignFiles, AreCutAsTheyAreSeen) {
  const struct {
    std::string file;
    double length;   // of the cut, in millimetres
    size_t objects;  // that a click can take
    unsigned notes = 0;
  } cases[] = {
      {"badge_ring.svg", 402.1, 2, kNoteThickLines},
      {"binary_tokens.eps", 91.3, 1},
      {"clip_of_rows_without_height.eps", 112.9, 1},
      {"code_of_strokes.svg", 266, 1},
      {"definition_before_restore.eps", 70.6, 1},
      {"drawn_line_between_cuts.fcm", 203.2, 2},
      {"fill_with_dashed_stroke.svg", 200, 1},
      {"forbidden_sign.svg", 836.3, 3, kNoteThickLines},
      {"gradient_by_language_level.eps", 112.9, 1},
      {"letter_of_two_strokes.svg", 260, 1},
      {"mask_shows_all_but_a_stripe.svg", 137.6, 1},
      {"mask_that_hides_nothing.svg", 19.5, 1},
      {"open_path_with_fill_and_stroke.svg", 200, 1},
      {"page_larger_than_its_page.svg", 322.1, 3, kNoteWhitePage},
      {"pattern_in_a_round_clip.svg", 266, 2},
      {"round_badge_by_hard_mask.svg", 289.3, 1},
      {"slits_in_inches.dxf", 16, 8},
      {"squares_in_one_path.svg", 100, 1},
      {"strokes_just_beside_their_fills.svg", 313.8, 4},
      {"two_pages.ps", 70.6, 1},
      {"white_page.svg", 125.7, 2, kNoteWhitePage},
  };
  for (const auto& [file, length, objects, notes] : cases) {
    SCOPED_TRACE(file);
    const ImportResult result = ImportFile(InSourceTree("tests/formats/cases/" + file));
    ASSERT_TRUE(result.object);
    EXPECT_NEAR(GetJobLength(*result.object), length, 0.5);
    EXPECT_EQ(result.object->IsLayer() ? result.object->GetChildren().size() : 1, objects);
    EXPECT_EQ(result.notes, notes);
  }
}

TEST(ForeignFiles, AreCutAlikeAtTenTimesTheSize) {
  const std::pair<std::string, double> cases[] = {
      {"badge_ring.svg", 4021},
      {"forbidden_sign.svg", 8363},
      {"strokes_just_beside_their_fills.svg", 3138},
  };
  for (const auto& [file, length] : cases) {
    SCOPED_TRACE(file);
    std::ifstream in(InSourceTree("tests/formats/cases/" + file));
    const std::string drawing{std::istreambuf_iterator<char>(in), {}};
    const ImportResult result = JOV_VektObjectImporterSvg().ImportBuffer(
        std::regex_replace(drawing, std::regex("mm\""), "0mm\""));
    ASSERT_TRUE(result.object);
    EXPECT_NEAR(GetJobLength(*result.object), length, 5);
  }
}

/// What is only printed in them leaves nothing in the outline.
TEST(ForeignFiles, AreWeldedToOneOutline) {
  const struct {
    std::string file;
    double length;
  } cases[] = {
      {"fills_with_open_strokes.svg", 508.5},
      {"pattern_filled_circle_over_a_square.svg", 285.2},
      {"strokes_just_beside_their_fills.svg", 213.8},
      {"traced_on_white.svg", 141.1},
      {"white_page_behind_a_star.svg", 307.5},
  };
  for (const auto& [file, length] : cases) {
    SCOPED_TRACE(file);
    const ImportResult result = ImportFile(InSourceTree("tests/formats/cases/" + file));
    ASSERT_TRUE(result.object);
    OperationResult weld = JOV_VektObjectUtilsBoolOp::Union(ObjectList{result.object.get()}, {});
    ReplaceInTree(*result.object, std::move(weld.change));
    const std::vector<JOV_VektObject*> cut = GetCut(result);
    ASSERT_EQ(cut.size(), 1u);
    EXPECT_EQ(cut[0]->GetPathCount(), 1u);
    EXPECT_TRUE(cut[0]->GetOwnPaths().GetPath(0)->IsClosed());
    EXPECT_NEAR(GetCutLength(result) / kMillimeter, length, 0.5);
  }
}

/// A masked square of 100 mm around.
TEST(ForeignFiles, AreCroppedByMasks) {
  const std::string half = "<path d='M0 0h47.244v94.488H0z' fill=";
  const std::string all = "<path d='M-9-9h200v200H-9z' fill=";
  const struct {
    std::string mask;
    double length, alpha = 1;
    unsigned notes = 0;
  } cases[] = {
      {half + "'white'/>", 75},
      {all + "'white'/>", 100},
      {all + "'white'/>" + half + "'black'/>", 75},
      {half + "'white' opacity='.5'/>", 75, 0.5},
      {"<g filter='url(#below)'>" + half + "'black'/></g>", 75},
      {all + "'url(#pale)'/>", 100},
      // Soft, or not wholly known.
      {half + "'url(#pale)'/>", 100, 1, kNoteMasks},
      {all + "'url(#dark)'/>", 100, 1, kNoteMasks},
      {all + "'white'/>" + half + "'#888'/>", 100, 1, kNoteMasks},
      {half + "'white' stroke='white'/>", 100, 1, kNoteMasks},
      {half + "'white'/><text>O</text>", 100, 1, kNoteMasks},
      {"<g filter='url(#blur)'>" + half + "'white'/></g>", 100, 1, kNoteMasks},
  };
  for (const auto& [mask, length, alpha, notes] : cases) {
    SCOPED_TRACE(mask);
    const ImportResult result = ReadSvg(
        "<filter id='blur'><feGaussianBlur stdDeviation='1'/></filter><filter id='below' "
        "width='3'><feFlood flood-color='white' result='b'/><feBlend in='SourceGraphic' in2='b'/>"
        "</filter><linearGradient id='pale'><stop stop-color='white'/><stop offset='1' "
        "stop-color='#444'/></linearGradient><linearGradient id='dark'><stop stop-color='white'/>"
        "<stop offset='1'/></linearGradient><mask id='m'>" +
        mask + "</mask><path fill='red' d='M0 0h94.488v94.488H0z' mask='url(#m)'/>");
    EXPECT_NEAR(GetJobLength(*result.object), length, 0.1);
    EXPECT_EQ(result.notes, notes);
    EXPECT_NEAR(GetCut(result).at(0)->GetAppearance().fillAlpha, alpha, 0.01);
  }
}

/// Squares of 1 mm by their column and row.
std::string DrawSquares(const std::vector<std::pair<int, int>>& places, bool inOnePath) {
  std::string drawing;
  for (const auto& [x, y] : places)
    drawing += (inOnePath ? "" : "<path d='") + ("M" + std::to_string(x)) + ' ' +
               std::to_string(y) + "h1v1h-1z" + (inOnePath ? "" : "'/>");
  return inOnePath ? "<path d='" + drawing + "'/>" : drawing;
}

TEST(ForeignFiles, HaveCodesCutAroundTheirModules) {
  std::vector<std::pair<int, int>> finder, sheet;
  for (int y = 0; y < 7; ++y)
    for (int x = 0; x < 7; ++x) {
      if (std::max(std::abs(x - 3), std::abs(y - 3)) != 2) finder.push_back({x, y});
      sheet.push_back({x, y});
    }
  std::vector<std::pair<int, int>> shortSheet(sheet.begin(), sheet.end() - 3);
  const auto drawBars = [](int gap) {
    std::string bars;
    for (int i = 0, x = 0; i < 15; ++i, x += i % 3 ? 3 : gap)
      bars += "<path stroke='black' stroke-width='" + std::to_string(1 + i % 2) + "' d='M" +
              std::to_string(x) + " 0v10'/>";
    return bars;
  };
  const struct {
    std::string drawing;
    size_t objects;
    double length;
  } cases[] = {
      {DrawSquares(finder, true), 1, 60},
      {DrawSquares(finder, false), 1, 60},
      {DrawSquares(finder, false) + "<path d='M20 0h9v3h-9z'/>", 2, 84},
      {drawBars(5), 1, 15 * 20 + 2 * 22},
      // Tiles, a sheet to cut apart, and lines.
      {DrawSquares({{0, 0}, {1, 0}, {1, 1}, {2, 1}}, false), 4, 16},
      {DrawSquares(sheet, true), 1, 4 * 49},
      {DrawSquares(shortSheet, true), 1, 4 * 46},
      {drawBars(3), 15, 150},
      {"<path stroke='black' d='M0 0h5M5 0h5M0 3h5M5 3h5'/>", 1, 20},
  };
  for (const auto& [drawing, objects, length] : cases) {
    SCOPED_TRACE(drawing);
    const ImportResult result =
        ReadSvg(drawing, "width='100mm' height='100mm' viewBox='0 0 100 100'");
    EXPECT_EQ(GetCut(result).size(), objects);
    EXPECT_NEAR(GetCutLength(result) / kMillimeter, length, 0.5);
  }
}

}  // namespace
