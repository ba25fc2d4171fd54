/*
 * Checks the project format of version five from both ends: what the writer puts into a file, and
 * what the reader makes of saved files, of XML built in the tests and of a file written by hand.
 * The fixture holds a source and a target document, one reader and a path in a fresh folder. Save
 * writes to that path and returns the text; many tests then read the path into the target and
 * compare. A new Save replaces the file, so a later Read sees the last one. Layer lists, object
 * XML and recent projects are tested without the fixture.
 */
#include "project/project_file.h"

#include <set>

#include <gmock/gmock.h>

#include "document/objects/shown_name.h"
#include "document/pages/page_tiles.h"
#include "document/tile_editing.h"
#include "foundation/xml/xml_reader.h"
#include "foundation/xml/xml_writer.h"
#include "graphics/gfx_context2d.h"
#include "imaging/png_image.h"
#include "project/preview_renderer.h"
#include "project/project_notes.h"
#include "project/recent_projects.h"
#include "project/sample_project.h"
#include "support/full_disk.h"
#include "support/fuzzer.h"
#include "support/object_xml.h"
#include "support/test_home.h"

using testing::HasSubstr;
using testing::Not;

namespace {

using Box = JOV_Rect<double>;
using Point = JOV_Point<double>;

const JOV_Path kByHand = InSourceTree("tests/project/data/by_hand.dravo5");

// The smallest document around the given objects: one page, no version numbers and no settings, so
// what the objects leave out comes from the reader.
std::string InProject(const std::string& objects) {
  return "<xml><kelvo><vekt5_data><pages><page><objects>" + objects +
         "</objects></page></pages></vekt5_data></kelvo></xml>";
}

struct ProjectFile : testing::Test {
  std::string Save(const JOV_VektData& document, unsigned flags = kWritePagePreview) {
    EXPECT_TRUE(JOV_VektDravoWriter().Write(file, document, flags));
    return file.ReadFile().value_or("");
  }
  // Dereferences without a check, so the number has to exist on the page; tests for missing
  // objects call FindObjectById themselves.
  JOV_VektObject& Find(int page, int64_t id) { return *read.GetPage(page)->FindObjectById(id); }

  const std::string folder = MakeTestFolder();
  const JOV_Path file{folder + "/sign.MLU5"};
  JOV_VektData data, read;
  JOV_VektDravoReader reader;
};

TEST_F(ProjectFile, AGroupHasTheMaterialThatItsMembersShare) {
  ASSERT_TRUE(reader.ReadMemory(InProject(R"(<group id="1"><cmpreset t="c" n="Felt"/><objects>
      <shape id="2"/><shape id="3"><cmpreset t="c" n="Foil"/></shape></objects></group>)"),
                                {}, read));
  // Member 2 has no material of its own and takes Felt from the group; member 3 keeps its Foil.
  ASSERT_TRUE(Find(0, 2).GetCutMaterialPreset());
  EXPECT_EQ(Find(0, 2).GetCutMaterialPreset()->m_sName.Std(), "Felt");
  EXPECT_EQ(Find(0, 3).GetCutMaterialPreset()->m_sName.Std(), "Foil");
  // Compares the places of the first material and the first shape. Without a material, find gives
  // npos, the largest number, and the answer is no.
  const auto isOnGroup = [](const std::string& text) {
    return text.find("<cmpreset") < text.find("<shape");
  };
  EXPECT_FALSE(isOnGroup(Save(read)));
  Find(0, 3).SetCutMaterialPreset(Find(0, 2).GetCutMaterialPreset());
  EXPECT_TRUE(isOnGroup(Save(read)));
  // Who reads it gives it to members without one.
  Find(0, 3).SetCutMaterialPreset(nullptr);
  // Being locked does not excuse the member: it still has no material, and one on the group would
  // be given to it.
  Find(0, 3).SetLocked(true);
  EXPECT_FALSE(isOnGroup(Save(read)));
}

TEST_F(ProjectFile, ALineFillTakesWhatItLeavesOutFromTheLastUsed) {
  // The angle is missing in the XML and comes out as the 45 from here, while the spacing of 0.1 in
  // the XML wins over 0.2.
  reader.lineFillDefaults = {.fAngle = 45, .fSpacing = 0.2};
  ASSERT_TRUE(
      reader.ReadMemory(InProject(R"(<shape id="1"><linefill s="0.1"/></shape>)"), {}, read));
  ASSERT_TRUE(Find(0, 1).GetLineFillSettings());
  EXPECT_EQ(*Find(0, 1).GetLineFillSettings(),
            (JOV_VektLineFillSettings{.fAngle = 45, .fSpacing = 0.1}));
}

TEST_F(ProjectFile, KeepsTheOrderOfTheCuts) {
  data.AppendNewPage();
  data.GetCutOrderOptions() = {JOV_VektCutOrderOptions::kFrontToBack, 1.5, true, false, false};
  Save(data);
  ASSERT_TRUE(reader.Read(file, read));
  EXPECT_EQ(read.GetCutOrderOptions(), data.GetCutOrderOptions());
}

TEST_F(ProjectFile, EverythingComesBackAndIsSavedTheSameAgain) {
  FillSampleProject(data);
  data.GetPage(0)->GetSelection().GetAt(0)->SetClipType(JOV_VektObject::kClipPath);
  // Compared again after the save, which must not count as a change to the document.
  const int64_t change = data.GetPage(0)->GetRoot().GetChangeNumber();
  const std::string saved = Save(data);
  EXPECT_EQ(data.GetPage(0)->GetRoot().GetChangeNumber(), change);
  ASSERT_TRUE(reader.Read(file, read));
  EXPECT_EQ(reader.GetContext().damagedObjects, 0u);
  // Saving what was read gives the same text to the letter, so nothing may be lost, reordered or
  // rounded a second time.
  EXPECT_EQ(Save(read), saved);  // with the picture of the page
  EXPECT_EQ(read.GetMat(), data.GetMat());
  EXPECT_EQ(read.GetPage(0)->GetSelection().GetIds(), data.GetPage(0)->GetSelection().GetIds());
  EXPECT_EQ(read.GetPage(0)->GetTilingData(), data.GetPage(0)->GetTilingData());

  data.GetPage(0)->GetRoot().VisitTree([this](JOV_VektObject& object) {
    JOV_VektObject& twin = Find(0, object.GetObjectId());
    ASSERT_EQ(twin.GetKind(), object.GetKind());
    EXPECT_EQ(twin.GetName(), object.GetName());
    EXPECT_EQ(twin.GetMatrix(), object.GetMatrix());
    EXPECT_NEAR(twin.GetBounds().right, object.GetBounds().right, 1e-6);
    EXPECT_EQ(twin.GetZList(), object.GetZList());
    if (const auto* material = object.GetCutMaterialPreset()) {
      EXPECT_TRUE(material->IsEqual(*twin.GetCutMaterialPreset(), true));
    }
    EXPECT_EQ(twin.GetAppearance().gradient, object.GetAppearance().gradient);
    EXPECT_EQ(twin.GetAppearance().strokeColor.nColorMode,
              object.GetAppearance().strokeColor.nColorMode);
    EXPECT_EQ(twin.GetOutputPathList().TotalNodeCount(),
              object.GetOutputPathList().TotalNodeCount());
    if (!object.IsTextGroup()) return;
    // Typing goes on as if it had never been saved.
    for (JOV_VektObjectGroupText* text : {AsText(&object), AsText(&twin)}) {
      // Both texts are edited alike, so anything typing relies on that the file lost would make
      // them differ here. This changes both documents and therefore comes after the comparison of
      // the saved texts.
      text->SetCursor(1);
      text->DeleteText(true);
    }
    EXPECT_EQ(AsText(&twin)->GetText(), AsText(&object)->GetText());
    EXPECT_NEAR(twin.GetBounds().left, object.GetBounds().left, 1e-6);
  });

  JOV_Image preview;
  ASSERT_TRUE(ReadProjectPreview(file, preview));
  EXPECT_EQ(preview.GetRect(), JOV_Rect<long>(0, 0, 240, 240));
}

TEST_F(ProjectFile, ShowsWhiteShapesAndHairlinesInItsPicture) {
  JOV_VektObjectRoot& root = data.AppendNewPage().GetRoot();
  // The first shape is filled white and has no outline; the second has a thin black outline and no
  // fill. Together they span 5000 units, more than 20 to each of the 240 pixels.
  for (const double x : {0, 3000}) {
    auto shape = std::make_unique<JOV_VektObjectShape>();
    shape->GetOwnPaths().AddRect({x, 0, x + 2000, 5000});
    shape->SetStrokeType(x > 0 ? StrokeType::kColor : StrokeType::kNone);
    shape->SetFillType(x > 0 ? FillType::kNone : FillType::kColor);
    shape->SetFillColor(JOV_Color::kWhite);
    shape->SetStrokeColor(JOV_Color::kBlack);
    shape->SetStrokeWidth(0.1);
    root.AddChild(std::move(shape));
  }
  JOV_ImagePng picture;
  ASSERT_TRUE(picture.LoadMemory(MakeProjectPreview(data, true)));
  std::set<int> greys;
  // Collects the first byte of each pixel along the middle row. The white shape gives 0xFF and has
  // to differ from the 0xEE beside it. The set is sorted, so its first value is the darkest, and
  // the thin outline has to bring that below 0x90.
  for (long x = 0; x < 240; ++x) greys.insert(*picture.GetPixelPtr(x, 120));
  EXPECT_TRUE(greys.contains(0xFF) && greys.contains(0xEE));
  EXPECT_LT(*greys.begin(), 0x90);
}

TEST_F(ProjectFile, IsWrittenToTheLetter) {
  data.AppendNewPage();
  auto shape = std::make_unique<JOV_VektObjectShape>();
  shape->SetName("A");
  // Very small and very large coordinates have to come out as 0.0000001 and 20000000, without an
  // exponent.
  shape->GetOwnPaths().MoveTo(10, 1e-7);
  shape->GetOwnPaths().CurveTo(12, 25, 18, 25, 2e7, 20);
  shape->GetOwnPaths().EndPath();
  // The numbers of objects and pages are not fixed, so they are asked for and set into the
  // expected text, this one before the shape is moved away.
  const std::string id = std::to_string(shape->GetObjectId());
  data.GetPage(0)->GetRoot().AddChild(std::move(shape));
  // Colours are packed numbers in decimal: 4278190080 is 0xFF000000 and 4287137928 is 0xFF888888.
  // The path was ended without being closed, so there is no Z at the end of its points.
  EXPECT_EQ(
      Save(data, kWriteNoNotes | kWriteNoPreview),
      R"(<xml version="1.0" encoding="UTF-8">
<kelvo version_major="5" version_minor="8" product="marlune2">
<vekt5_data mat_wu="12000" mat_hu="12000" material_wu="12000" material_hu="12000" mat_orientation="vertical" mat_units="in" mat_zoom="1" tool_type="arrow" >
<pages current="0">
<page id=")" +
          std::to_string(data.GetPage(0)->GetPageId()) +
          R"(" name="Page 1" color="4294967295" regmark="n" guides="true" canvas="false" >
<guides>
</guides>
<tiles col_type="even" row_type="even" col_even="1" row_even="1" col_fixed="1" row_fixed="1" col_overlap="false" col_overlap_inch="0" row_overlap="false" row_overlap_inch="0" >
</tiles><selection></selection><objects><shape  id=")" +
          id +
          R"(" name="A" library="" layer_color="4278190080" visible="true" locked="false" expanded="false" fill_type="color" fill_color="4287137928" fill_alpha="1" stroke_type="color" stroke_color="4287137928" stroke_alpha="1" stroke_width="1" stroke_miter="10" stroke_cap="b" stroke_join="m" cutdraw_type="cut" style="normal" shadow_type="rounded" shadow_size="0.05" keep_aspect_ratio="false" selected="false" weld="false" tool="0" perm_group="false" path_object="false" rotate_type="angle" clip="n" >
<transform a="1" b="0" c="0" d="0" e="1" f="0" g="0" h="0" i="1" />
<path_list emw="1" emh="1" emx="1" >
<pth i="1" t="e" s="1" pts="Mp:10,0.0000001 Cp:12,25,18,25,20000000,20 ;"/>
</path_list>
</shape>
</objects></page>
</pages>
</vekt5_data>
</kelvo>

</xml>
)");
}

TEST_F(ProjectFile, ReadsTheDocumentAndPagesOfAFileWrittenByHand) {
  ASSERT_TRUE(reader.Read(kByHand, read));
  EXPECT_EQ(read.GetMat(),
            JOV_VektData::Mat({8500, 12000}, {}, {4000, 12000}, JOV_VektData::kHorizontal));
  EXPECT_EQ(read.GetUnits(), DocumentUnits::kCentimeter);
  EXPECT_EQ(read.GetToolData().tool, JOV_VektToolData::kArrow);
  EXPECT_EQ(read.GetCurrentPageIndex(), 1);
  const JOV_VektProjectInfo& info = read.GetProjectInfo();
  EXPECT_EQ(
      std::tie(info.title, info.notes, info.id, info.keywords[3], info.cutType, info.helpText),
      std::tuple("Tom & Ann", "one\ntwo", 16u, "d", JOV_VektProjectInfo::kPrintToCut,
                 "Cut <slowly>"));
  EXPECT_EQ(ReadSpoolData(kByHand)->marks, Box(1, 2, 3, 4));
  // Reading object 500 has to push the numbers for new objects past it, or a later object could
  // share one with the file.
  EXPECT_GT(JOV_VektObjectShape().GetObjectId(), 500);

  JOV_VektPage& page = *read.GetPage(0);
  EXPECT_EQ(page.GetColor().GetPacked(), 0xFF0000FFu);
  EXPECT_EQ(page.GetRegistration().bottomLeft, Point(5, 6));
  EXPECT_EQ(read.GetPage(1)->GetRegistration().rect, Box(1.5, 0, 0, 0));
  EXPECT_EQ(page.GetGuides().GetHorizontals().size(), 1u);
  EXPECT_TRUE(page.GetGuides().GetHorizontal(0)->locked);
  EXPECT_EQ(page.GetGuides().GetVertical(0)->x, 3);
  const JOV_VektCanvasSettings& canvas = page.GetCanvasObject()->GetSettings();
  EXPECT_EQ(std::tie(canvas.width, canvas.height, canvas.angle, canvas.sizeName),
            std::tuple(1, 2, 270, "Large"));
  EXPECT_EQ(page.GetTilingData().GetColumns().dOverlap, 0.25);
  EXPECT_EQ(page.GetTilingData().GetTiles(),
            std::vector<JOV_VektTilingData::Tile>({{{0, 0, 384, 96}, false}}));
  EXPECT_THAT(page.GetSelection().GetIds(), testing::ElementsAre(7, 500));
}

TEST_F(ProjectFile, WhatTheTilesLeaveOutStaysOutWhenItIsOpenedAgain) {
  JOV_VektPage& page = data.AppendNewPage();
  for (const double x : {0, 200, 400}) AddOval(page.GetRoot(), x, 0);
  JOV_VektTilingData& tiling = page.GetTilingData();
  FitTilesToPage(tiling, page);
  const auto [left, top, right, bottom] = tiling.GetTilesBounds();
  // Both outer edges are pulled in by 20, and the first tile is marked as cut. Fitting the opened
  // page must not stretch the tiles back over the strips that were left out.
  tiling.GetTiles() = {{{left + 20, top, 150, bottom}, false}, {{150, top, right - 20, bottom}}};
  Save(data);
  ASSERT_TRUE(reader.Read(file, read));
  JOV_VektPage& opened = *read.GetPage(read.GetPageCount() - 1);
  FitTilesToPage(opened.GetTilingData(), opened);
  EXPECT_EQ(opened.GetTilingData(), tiling);
}

TEST_F(ProjectFile, WhatIsCutIsNotCutAgainWhenItIsShownOrGetsWeedingLines) {
  JOV_VektPage& page = data.AppendNewPage();
  for (const double x : {0, 200, 400}) AddOval(page.GetRoot(), x, 0);
  JOV_VektTilingData& tiling = page.GetTilingData();
  FitTilesToPage(tiling, page);
  // The line at 350 leaves the third oval, at 400, in tile 1, which is then marked as cut.
  ASSERT_TRUE(SplitTiles(tiling, {350, 10}, false, true));
  tiling.GetTile(1)->bActive = false;
  page.GetRoot().GetChild(2)->SetVisible(false);
  Save(data);
  ASSERT_TRUE(reader.Read(file, read));
  JOV_VektPage& opened = *read.GetPage(read.GetPageCount() - 1);
  // The oval was hidden when the project was saved. Neither showing it again nor adding a weeding
  // line at 350 may make the cut tile active.
  opened.GetRoot().GetChild(2)->SetVisible(true);
  AddOval(opened.GetRoot(), 350, 0)->SetName(JOV_String(kWeedingName));
  FitTilesToPage(opened.GetTilingData(), opened);
  EXPECT_EQ(opened.GetTilingData(), tiling);
}

TEST_F(ProjectFile, WhatWasHiddenWhileATileWasCutIsCutThereOnceItIsShownInTheOpenedProject) {
  JOV_VektPage& page = data.AppendNewPage();
  for (const double x : {0, 0, 200, 400, 400}) AddOval(page.GetRoot(), x, 0);
  // Ovals 0 and 3 each share their x with another one; the shift of 0.1 keeps them from lying
  // exactly on it. These two are hidden later.
  for (const int i : {0, 3}) page.GetRoot().GetChild(i)->Move(0, 0.1);
  JOV_VektTilingData& tiling = page.GetTilingData();
  FitTilesToPage(tiling, page);
  tiling.SetColumns({.nEven = 3});
  const auto show = [](JOV_VektPage& page, bool bOn) {
    for (const int i : {0, 3}) page.GetRoot().GetChild(i)->SetVisible(bOn);
  };
  // Tile 0 is cut while both its ovals are shown. Tile 2 is cut further down while oval 3 is
  // hidden, so that oval is still to be cut: once all are shown again, tile 0 stays done and tile
  // 2 becomes active.
  tiling.GetTile(0)->bActive = false;
  show(page, false);
  FitTilesToPage(tiling, page);
  tiling.GetTile(2)->bActive = false;
  Save(data);
  ASSERT_TRUE(reader.Read(file, read));
  JOV_VektPage& opened = *read.GetPage(read.GetPageCount() - 1);
  show(opened, true);
  FitTilesToPage(opened.GetTilingData(), opened);
  EXPECT_FALSE(opened.GetTilingData().GetTile(0)->bActive);
  EXPECT_TRUE(opened.GetTilingData().GetTile(2)->bActive);
}

TEST_F(ProjectFile, TileLinesStayBetweenTheShapesOfADesignThatWasOpenedAgain) {
  JOV_VektPage& page = data.AppendNewPage();
  for (const double x : {0, 200, 400}) AddOval(page.GetRoot(), x, 0);
  using Shapes = std::vector<JOV_VektTilingData::Outline>;
  const auto getShapes = [](JOV_VektPage& from) { return GetTiledDesign(from).outlines; };
  // Hands the tiles a design as bare outlines, which can be scaled or moved without touching the
  // page. The list must not be empty, because its first and last box give the size.
  const auto fit = [](JOV_VektTilingData& tiling, const Shapes& shapes) {
    tiling.FitToPage(Unite(shapes.front().box, shapes.back().box), 12, 12, shapes);
  };
  JOV_VektTilingData& tiling = page.GetTilingData();
  fit(tiling, getShapes(page));
  ASSERT_TRUE(SplitTiles(tiling, {150, 10}, false, true));
  ASSERT_TRUE(SplitTiles(tiling, {350, 10}, false, true));
  Save(data);
  ASSERT_TRUE(reader.Read(file, read));
  JOV_VektPage& again = *read.GetPage(read.GetPageCount() - 1);
  Shapes shapes = getShapes(again);
  for (const double scale : {0.8, 1.6}) {
    Shapes scaled = shapes;
    for (auto& shape : scaled) shape = {shape.box * scale, shape.nObjectId};
    // A copy, so that the second scale starts from the tiles in the file and not from the first
    // result. The line at 350 goes to 280 at 0.8 and to 560 at 1.6.
    JOV_VektTilingData opened = again.GetTilingData();
    fit(opened, scaled);
    ASSERT_EQ(opened.GetTiles().size(), 3u);
    EXPECT_NEAR(opened.GetTiles()[2].rect.left, 350 * scale, 1);
  }
  // One was moved across a line.
  shapes[1] = {shapes[1].box.Moved(-80, 0), shapes[1].nObjectId};
  // The middle oval went 80 to the left, so the line at 150 has to give way and stay left of it.
  fit(again.GetTilingData(), shapes);
  ASSERT_EQ(again.GetTilingData().GetTiles().size(), 3u);
  EXPECT_LT(again.GetTilingData().GetTiles()[1].rect.left, shapes[1].box.left);

  // The first one was cut, and then all were made wider.
  tiling.GetTile(0)->bActive = false;
  // No fit is called between here and the check, so saving and reading have to carry the tiles
  // over to the new shapes. The line at 350 goes to 700, and the first tile is active again
  // because its oval is no longer the one that was cut.
  for (const auto& oval : page.GetRoot().GetChildren())
    oval->TransformPaths(Matrix3x3::Scale(2, 1));
  Save(data);
  ASSERT_TRUE(reader.Read(file, read));
  const JOV_VektTilingData& wide = read.GetPage(read.GetPageCount() - 1)->GetTilingData();
  ASSERT_EQ(wide.GetTiles().size(), 3u);
  EXPECT_TRUE(wide.GetTiles()[0].bActive);
  EXPECT_NEAR(wide.GetTiles()[2].rect.left, 700, 1);
}

TEST_F(ProjectFile, ReadsTheObjectsOfAFileWrittenByHand) {
  ASSERT_TRUE(reader.Read(kByHand, read));
  const JOV_VektObject& leaf = Find(0, 7);
  const JOV_VektAppearance& look = leaf.GetAppearance();
  EXPECT_EQ(leaf.GetControlBox(), Box(120, 10, 140, 60));
  const JOV_VektPath& path = *leaf.GetOwnPaths().GetPath(0);
  EXPECT_TRUE(path.IsClosed() && path.GetNodeCount() == 6);
  EXPECT_EQ(path.GetNodes()[3].m_nKind, JOV_VektPoint::kSymmetric);
  EXPECT_EQ(std::tie(look.fillAlpha, look.strokeCap, look.strokeJoin, look.miterLimit,
                     look.cutDrawType, look.style, look.shadowType, look.weld, look.tool),
            std::tuple(0.5, StrokeCap::kRound, StrokeJoin::kBevel, 4, CutDrawType::kScore,
                       ObjectStyle::kBlackout, ShadowType::kPointed, true, 1));
  EXPECT_EQ(look.strokeColor.GetPacked(), 0xFFFF0000u);
  EXPECT_EQ(leaf.GetDashSettings()->m_fLengths[1], 3);
  EXPECT_EQ(look.gradient->GetEndRadius(), 10);
  EXPECT_EQ(look.gradient->GetStops().size(), 2u);
  EXPECT_EQ(look.materialPreset->m_nKind, kDrawTool);
  EXPECT_EQ(Find(0, 6).GetClipType(), JOV_VektObject::kClipMask);
  EXPECT_EQ(Find(0, 8).GetBounds(), Box(101, 1, 102, 2));  // without the offsets of its keys
  EXPECT_EQ(Find(0, 8).GetRhinestoneSettings()->fStoneSize, 3);

  EXPECT_EQ(AsText(&Find(0, 500))->GetText(), "I");
  EXPECT_EQ(Find(0, 500).GetBounds(), Box(50, 60, 60, 130));
  EXPECT_EQ(AsGlyph(&Find(0, 20))->GetFont().GetName(), "No Such Font");
  EXPECT_EQ(read.GetPage(0)->FindObjectById(22), nullptr);

  EXPECT_EQ(Find(1, 30).GetBounds(), Box(5, 5, 25, 15));
  EXPECT_EQ(AsImage(Find(1, 30))->GetPicture()->Decode().GetData()[5], 255);
  EXPECT_EQ(AsImage(Find(1, 31))->GetSource().crop, JOV_Rect<long>(0, 1, 9, 8));
  // A picture whose file is gone is still an object and keeps its crop; the context lists the
  // numbers of the objects that lack it.
  EXPECT_THAT(reader.GetContext().missingImages.begin()->second, testing::ElementsAre(31));
  EXPECT_EQ(Find(1, 32).GetAppearance().pattern->m_nOffsetType, JOV_VektPatternFill::kRow);
  EXPECT_EQ(Find(1, 32).GetAppearance().pattern->m_pPicture->GetHeight(), 2);
  EXPECT_EQ(Find(1, 32).GetLineFillSettings()->nCrossHatch, 2);
  EXPECT_EQ(reader.GetContext().damagedObjects, 0u);
}

TEST_F(ProjectFile, VersionSixOnlyOpensAndHasNoScoreLines) {
  const JOV_Path six(folder + "/six.mlu6");
  // The same content under another name: here the ending decides and not the body. The score line
  // becomes a cut and the tool changes, while the writer refuses the name and leaves the bytes as
  // they are.
  kByHand.CopyTo(folder, "six.mlu6", false);
  ASSERT_TRUE(reader.Read(six, read));
  EXPECT_EQ(read.GetToolData().tool, JOV_VektToolData::kShapeArrow);
  EXPECT_EQ(Find(0, 7).GetAppearance().cutDrawType, CutDrawType::kCut);
  EXPECT_FALSE(Find(0, 7).GetDashSettings()->m_bCustom);
  EXPECT_FALSE(JOV_VektDravoWriter().Write(six, read));
  EXPECT_EQ(six.ReadFile(), kByHand.ReadFile());
}

TEST_F(ProjectFile, InsertedProjectsGetFreshIds) {
  read.AppendNewPage();
  // The one empty page makes way for the two from the file, so the count is 2 and not 3. The
  // objects are renumbered, hence no 7, and the document keeps its own mat.
  ASSERT_TRUE(reader.Read(kByHand, read, kReadInsert | kReadReplaceEmptyPage));
  ASSERT_EQ(read.GetPageCount(), 2);
  EXPECT_EQ(read.GetCurrentPage()->GetName(), "Back (by_hand)");
  EXPECT_EQ(read.GetPage(0)->FindObjectById(7), nullptr);
  EXPECT_EQ(read.GetMat(), JOV_VektData::Mat());
  ASSERT_TRUE(reader.Read(kByHand, read, kReadInsert));
  EXPECT_EQ(read.GetPageCount(), 3);
  EXPECT_EQ(read.GetPage(1)->GetRoot().GetChildren().size(), 5u);
}

TEST_F(ProjectFile, ASnapshotTakesThePlacesOfItsPages) {
  const int64_t first = AddOval(data.AppendNewPage().GetRoot(), 0, 0)->GetObjectId();
  const int64_t second = AddOval(data.AppendNewPage().GetRoot(), 0, 0)->GetObjectId();
  const int64_t page = data.GetPage(1)->GetPageId();
  JOV_VektDravoV5 format;
  // The snapshot holds just the current page, the second, behind an element that tells its index
  // and number.
  format.context.isSnapshot = format.context.currentPageOnly = true;
  JOV_XmlWriterMemory writer;
  writer.Open();
  format.Write(data, kWriteNoPreview, writer);
  writer.Close();
  EXPECT_THAT(writer.GetText(), HasSubstr("<vekt_undo page_index=\"1\" page=\"" +
                                          std::to_string(page) + "\" />\n<vekt5_data "));

  for (const int64_t id : {first, second}) {
    JOV_VektObject& root = data.GetPage(id == second)->GetRoot();
    EXPECT_TRUE(root.RemoveChild(root.GetChild(0)));
  }
  // Changed after the snapshot was taken. Reading it brings back the oval of its own page and
  // makes that page current, but the first page stays empty and the mat stays 12 by 24.
  data.SetCurrentPageIndex(0);
  data.SetMatSize(12, 24);
  ASSERT_TRUE(reader.ReadMemory(writer.GetText(), file, data, kReadUndoSnapshot));
  ASSERT_EQ(data.GetPageCount(), 2);
  EXPECT_TRUE(data.GetPage(0)->IsEmpty());
  EXPECT_EQ(data.GetCurrentPage()->GetPageId(), page);
  EXPECT_TRUE(data.GetCurrentPage()->FindObjectById(second));
  EXPECT_EQ(data.GetMatSize(), Point(12, 24));

  read.AppendNewPage();
  ASSERT_TRUE(reader.ReadMemory(writer.GetText(), file, read, kReadUndoSnapshot));
  EXPECT_TRUE(read.GetPageCount() == 1 && read.GetPage(0)->IsEmpty()) << "it has no such page";
}

TEST_F(ProjectFile, AShadowHasTheSameNodesAfterItWasMovedTurnedAndOpened) {
  JOV_VektObject& root = data.AppendNewPage().GetRoot();
  auto* text = root.AddChild(std::make_unique<JOV_VektObjectGroupText>());
  text->InsertText("Sg&8", {});
  text->SetStyle(ObjectStyle::kShadow);
  text->GetBounds();
  // Thirds and sevenths have no finite decimal form, so careless rounding in the file would show
  // up in the nodes of the shadow.
  text->Move(1.0 / 3, 2.0 / 7);
  text->RotateAboutCenter(37);
  text->FlipHorizontal();
  ASSERT_TRUE(reader.ReadMemory(Save(data, kWriteNoPreview), file, read));
  for (const auto& letter : text->GetChildren()) {
    const JOV_VektPathList &before = letter->GetPathList(),
                           &after = Find(0, letter->GetObjectId()).GetPathList();
    EXPECT_EQ(after.TotalNodeCount(), before.TotalNodeCount());
    EXPECT_NEAR(after.GetNodeBounds().left, before.GetNodeBounds().left, 1e-6);
    EXPECT_NEAR(after.GetNodeBounds().bottom, before.GetNodeBounds().bottom, 1e-6);
  }
}

TEST_F(ProjectFile, ALetterIsTurnedThenSetOnItsArchThenPlaced) {
  // The outline is 20 by 100. Turned by 90 degrees about its middle (10, 50), it reaches from -40
  // to 60 and from 40 to 60. Doubled and moved by 1000, it starts at 920, 80 and measures 200 by
  // 40.
  const std::string letter = R"(glyph_id="73" font_size="1" em="100" em_xmax="20" em_ymax="100"
      font_rotate="90" font_skew="90"><transform a="2" e="2" g="1000"/>
      <path_list><pth pts="Mp:0,0 Lp:20,0 Lp:20,100 Lp:0,100 Z;"/></path_list>)";
  ASSERT_TRUE(
      reader.ReadMemory(InProject("<group_text><glyph id='1' " + letter + "</glyph></group_text>" +
                                  "<group_text_arch><glyph id='2' glyph_type='a' " + letter +
                                  "<transform_pathr g='5' h='7'/></glyph></group_text_arch>"),
                        file, read));
  // The arch moves the turned letter by 5 and 7 before it is doubled, which counts as 10 and 14
  // and gives 930 and 94. Applied last, it would give 925 and 87.
  for (const auto& [id, corner] : {std::pair(1, Point(920, 80)), {2, {930, 94}}}) {
    const Box box = Find(0, id).GetBounds();
    EXPECT_THAT((std::array{box.left, box.top, box.Width(), box.Height()}),
                testing::Pointwise(testing::DoubleNear(1e-9), {corner.x, corner.y, 200., 40.}));
  }
}

TEST_F(ProjectFile, ATemplateLiesWhereItsSettingsSay) {
  ASSERT_TRUE(reader.ReadMemory(R"(<xml><kelvo><vekt5_data><pages><page>
      <canvas x="1" y="2" w="4" h="2" kr="true"><objects><group_canvas><shape><path_list>
      <pth pts="Mp:0,0 Lp:96,0 Lp:96,96 Z;"/></path_list></shape></group_canvas></objects></canvas>
      </page></pages></vekt5_data></kelvo></xml>)",
                                file, read));
  // With 96 units to the inch, left is 1 * 96, top 2 * 96, right (1 + 4) * 96 = 480 and bottom (2
  // + 2) * 96 = 384. The shape inside, 96 units each way, is stretched to fill that.
  EXPECT_EQ(read.GetPage(0)->GetCanvasObject()->GetBounds(), Box(96, 192, 480, 384));
}

TEST(PatternFill, ComesBackFromItsEarlierForm) {
  JOV_VektPatternFill pattern{.m_fWidth = 0.2}, read;
  pattern.SetImageFile(SamplePicture("plain.bmp"));
  JOV_VektDravoV5 format;
  JOV_XmlWriterMemory writer;
  writer.Open({.bWriteDeclaration = false});
  format.WritePatternFillLegacy(pattern, writer);
  JOV_XmlReader xml;
  ASSERT_TRUE(xml.OpenMemory(writer.GetText()));
  format.ReadPatternFill(read, xml.GetRootNode());
  EXPECT_EQ(format.context.damagedObjects, 0u);
  EXPECT_EQ(read.m_fWidth, pattern.m_fWidth);
  EXPECT_EQ(read.m_pPicture->GetHeight(), pattern.m_pPicture->GetHeight());
}

TEST_F(ProjectFile, LinkedPicturesMoveWithTheProjectAndOthersStayInIt) {
  SamplePicture("grey.jpg").CopyTo(folder, "photo.jpg", false);
  JOV_VektObject& root = data.AppendNewPage().GetRoot();
  auto* photo = root.AddChild(std::make_unique<JOV_VektObjectImage>());
  photo->LoadFromFile(folder + "/photo.jpg");
  root.AddChild(photo->Clone());
  EXPECT_THAT(Save(data, kWriteLinkedImages),
              testing::AllOf(HasSubstr("rel=\"./photo.jpg\""), Not(HasSubstr("img_data="))));
  JOV_Path moved(folder);
  // Moving the folder makes the absolute path stale, so the picture has to be found through the
  // relative one, next to the project.
  ASSERT_TRUE(moved.MoveTo(folder + " moved", false));
  ASSERT_TRUE(reader.Read(moved.GetPathText() + "/sign.MLU5", read));
  EXPECT_TRUE(reader.GetContext().missingImages.empty());
  EXPECT_EQ(Find(0, photo->GetObjectId()).GetBounds(), photo->GetBounds());

  // Moved back first, because the fixture's path still points into the old folder.
  moved.MoveTo(folder, false);
  Save(data);
  JOV_VektData embedded;
  ASSERT_TRUE(reader.Read(file, embedded));
  const auto& copies = embedded.GetPage(0)->GetRoot().GetChildren();
  // Pointers are compared: both objects share one picture in memory after reading. Its bytes are
  // those of the original file, so it was not encoded again.
  EXPECT_EQ(AsImage(*copies[0])->GetPicture(), AsImage(*copies[1])->GetPicture());
  EXPECT_EQ(AsImage(*copies[0])->GetPicture()->GetData(), SamplePicture("grey.jpg").ReadFile());
  // These pictures came out of a project and have no file of their own to link to, so they are
  // written in full even when links are asked for.
  EXPECT_THAT(Save(embedded, kWriteLinkedImages), HasSubstr("img_data="));
}

TEST_F(ProjectFile, LinkedPicturesKeepTheirPlaceWhateverTheirFileBecomes) {
  const auto write = [&](const std::string& name, long width, long height) {
    JOV_Image image;
    image.Create(width, height, 24);
    ASSERT_TRUE(JOV_ImagePng::WritePngFile(image, folder + name));
  };
  ASSERT_TRUE(JOV_Path(folder + "/a").CreateFolder() && JOV_Path(folder + "/b").CreateFolder());
  JOV_VektObject& root = data.AppendNewPage().GetRoot();
  std::vector<int64_t> ids;
  // The same file name in two folders, so the pictures have to be told apart by more than that.
  for (const std::string name : {"/a/logo.png", "/b/logo.png"}) {
    write(name, 60, 40);
    auto* picture = root.AddChild(std::make_unique<JOV_VektObjectImage>());
    static_cast<JOV_VektObjectImage*>(picture)->LoadFromFile(folder + name);
    picture->Rotate(30, 30, {});
    ids.push_back(picture->GetObjectId());
  }
  const JOV_Rect<double> before = data.GetPage(0)->FindObjectById(ids[0])->GetBounds();
  Save(data, kWriteLinkedImages);
  // Another size, and proportions of 1.495 instead of 1.5. The place on the page has to come from
  // the project and not from the pixels, as it does below when a missing picture is given a new
  // file.
  write("/a/logo.png", 151, 101);
  ASSERT_TRUE(reader.Read(file, read));
  EXPECT_EQ(Find(0, ids[0]).GetBounds(), before);
  EXPECT_EQ(AsImage(Find(0, ids[0]))->GetPicture()->GetWidth(), 151);

  for (const char* name : {"/a/logo.png", "/b/logo.png"}) JOV_Path(folder + name).DeleteFile();
  JOV_VektData without;
  ASSERT_TRUE(reader.Read(file, without));
  EXPECT_EQ(reader.GetContext().missingImages.size(), 2u);
  write("/found.png", 30, 20);
  auto& found = static_cast<JOV_VektObjectImage&>(*without.GetPage(0)->FindObjectById(ids[0]));
  ASSERT_TRUE(found.ReloadFromFile(folder + "/found.png"));
  EXPECT_EQ(found.GetBounds(), before);
}

TEST_F(ProjectFile, AnEarlierOneHasThePhotoOfItsSheetWhereItCoversTheMarks) {
  JOV_VektPage& page = data.AppendNewPage();
  // Both photos start at the corner and are 6 high. The marks reach from 1, 1 to 4, 5, so the
  // photo 5 wide covers them and the one 2 wide does not.
  for (const double width : {5, 2}) {
    auto photo = std::make_unique<JOV_VektObjectImage>();
    photo->LoadFromFile(SamplePicture("orientation6.jpg"));
    photo->SetSize(width, 6);
    photo->SetPosition(0, 0);
    page.AddObject(std::move(photo));
  }
  JOV_VektRegistrationArea& area = page.GetRegistration();
  area = {area.kCorners, {}, {1, 1}, {4, 1}, {4, 5}, {1, 5}};
  Save(data);
  ASSERT_TRUE(reader.Read(file, read));
  const JOV_VektObject* photo = read.GetPage(0)->FindSheetPhoto();
  ASSERT_TRUE(photo);
  EXPECT_NEAR(photo->GetSize().x, 5, 1e-6);

  // A small shift is enough: the photo no longer counts as that of the sheet, although the opened
  // page still has one noted with its marks.
  page.GetRoot().GetChildren().front()->Move(0.3, 0);
  Save(data);
  JOV_VektData moved;
  ASSERT_TRUE(reader.Read(file, moved));
  EXPECT_FALSE(moved.GetPage(0)->FindSheetPhoto());
  EXPECT_FALSE(moved.GetPage(0)->GetRegistration().photo.IsEmpty());
}

TEST_F(ProjectFile, AFullDiskKeepsTheOldFile) {
  data.AppendNewPage();
  const std::string old = Save(data, 0);
  FillSampleProject(data);
  // Set up after the first save, so that a whole file exists. The sample project does not fit, and
  // the failed write must leave the old bytes in place.
  const FullDisk full(20'000);
  JOV_VektDravoWriter writer;
  EXPECT_FALSE(writer.Write(file, data));
  EXPECT_EQ(writer.GetError(), kProjectNotWritten);
  EXPECT_EQ(file.ReadFile(), old);
}

TEST_F(ProjectFile, RefusesWhatIsNoProjectAndCountsWhatIsDamaged) {
  const std::string whole = *kByHand.ReadFile();
  // A project cut short, another kind of XML, nothing at all, and an unknown version. None may
  // leave a page behind in the target, which they share.
  for (const std::string& text : {whole.substr(0, 3000), std::string("<svg/>"), std::string(),
                                  std::string("<xml><kelvo><vekt9_data/></kelvo></xml>")}) {
    EXPECT_FALSE(reader.ReadMemory(text, file, read));
    EXPECT_EQ(read.GetPageCount(), 0);
  }
  // Four objects with one fault each: an unknown path command, whose path keeps the two nodes
  // before it, a matrix with a zero scale, and two pictures with unusable data. The last claims
  // 200000000 pixels each way, which at 32 bits would take 1.6e17 bytes, far more than can be
  // allocated.
  ASSERT_TRUE(reader.ReadMemory(InProject(R"(
      <shape><path_list><pth pts="Mp:0,0 Lp:1,1 Lx:2,2 ;"/></path_list></shape>
      <shape><transform a="0"/></shape>
      <image img_data="AAAA"/>
      <image img_src="" img_w="200000000" img_h="200000000" img_d="32" img_data="AAAA"/>)"),
                                "no extension", read));
  EXPECT_EQ(reader.GetContext().damagedObjects, 4u);
  EXPECT_EQ(reader.GetContext().damagedPictures, 2u);
  EXPECT_EQ(read.GetPage(0)->GetRoot().GetChild(0)->GetNodeCount(), 2u);
}

TEST_F(ProjectFile, AnObjectKeepsBothItsOutlineAndItsChildren) {
  for (const std::string name : {"object", "object_group", "shape_rhinestone"}) {
    JOV_VektData read;
    JOV_VektDravoReader reader;
    ASSERT_TRUE(reader.ReadMemory(InProject('<' + name + R"( id="7"><transform a="2"/>
        <path_list><pth pts="Mp:0,0 Lp:1,1 ;"/></path_list>
        <object><path_list><pth pts="Mp:4,4 Lp:5,5 ;"/></path_list></object></)" +
                                            name + '>'),
                                  {}, read));
    EXPECT_EQ(reader.GetContext().damagedObjects, 0u);
    const JOV_VektObject& both = *read.GetPage(0)->GetRoot().GetChild(0);
    ASSERT_EQ(both.GetChildren().size(), 2u) << name;
    // The object's own outline becomes a child in front of the others, with a number of its own.
    // The doubling in x reaches both: 1 becomes 2 and 5 becomes 10.
    EXPECT_EQ(both.GetChild(0)->GetBounds().right, 2);
    EXPECT_EQ(both.GetChild(1)->GetBounds().right, 10);
    EXPECT_NE(both.GetChild(0)->GetObjectId(), both.GetObjectId());
  }
}

TEST_F(ProjectFile, AnEarlierClipIsForTheSiblingsAfterIt) {
  const auto shape = [](int id, int left) {
    const std::string x = std::to_string(left), end = std::to_string(left + 10);
    return "<shape id=\"" + std::to_string(id) + "\"><path_list><pth pts=\"Mp:" + x +
           ",0 Lp:" + end + ",0 Lp:" + end + ",10 Lp:" + x + ",10 Lp:" + x +
           ",0 Z;\"/></path_list></shape>";
  };
  // An element of kind 19 holds the outline that clips the siblings after it, up to the next such
  // element.
  const auto clip = [&shape](int id, int left) {
    return R"(<object_group kind="19"><objects>)" + shape(id, left) + "</objects></object_group>";
  };
  // Shape 2 comes before the clips and stays alone. Clip 3 takes shapes 4 and 5, and clip 6 takes
  // shape 7. Clip 8 has nothing after it and is dropped, which leaves three children.
  ASSERT_TRUE(reader.ReadMemory(
      InProject("<group id=\"1\"><objects>" + shape(2, 0) + clip(3, 4) + shape(4, 0) + shape(5, 8) +
                clip(6, 20) + shape(7, 25) + clip(8, 0) + "</objects></group>"),
      {}, read));
  JOV_VektObject& group = Find(0, 1);
  ASSERT_EQ(group.GetChildren().size(), 3u);
  EXPECT_EQ(group.GetChild(0), &Find(0, 2));
  // The count includes the clip outline itself, and the bounds are those of the visible part.
  // Shapes from 0 to 18 under a clip from 4 to 14 give 4 to 14; a shape from 25 to 35 under one
  // from 20 to 30 gives 25 to 30.
  const auto expectClip = [](const JOV_VektObject& clipped, size_t count, double left,
                             double right) {
    EXPECT_EQ(clipped.GetClipType(), JOV_VektObject::kClipPath);
    EXPECT_EQ(clipped.GetChildren().size(), count);
    EXPECT_NEAR(clipped.GetBounds().left, left, 0.01);
    EXPECT_NEAR(clipped.GetBounds().right, right, 0.01);
  };
  expectClip(*group.GetChild(1), 3, 4, 14);
  expectClip(*group.GetChild(2), 2, 25, 30);
}

TEST_F(ProjectFile, SurvivesDamagedValues) {
  FillSampleProject(data);
  Fuzzer fuzzer;
  const char* values[] = {"",    "0", "-1", "1e308", "-1e308", "1e-308", "99999999999999999999",
                          "3000"};
  for (const std::string& whole : {*kByHand.ReadFile(), Save(data, kWriteNoPreview)})
    for (int i = 0; i < (whole.size() < 20'000 ? 200 : 12); ++i) {
      std::string text = i % 4 == 0 ? fuzzer.Next(whole) : whole;
      // About one change for 400 characters, so a text of 4000 gets up to 10. The search can start
      // behind the end of the text; nothing is found then, and the change is skipped.
      for (size_t changes = text.size() / 400; changes > 0; --changes) {
        const size_t start = text.find("=\"", 100 + fuzzer.Below(text.size()));
        if (start != text.npos)
          text.replace(start + 2, text.find('"', start + 2) - start - 2, values[fuzzer.Below(8)]);
      }
      // What can be read is drawn as well, since a bad number may do its harm only there.
      if (JOV_VektData damaged; reader.ReadMemory(text, file, damaged))
        MakeProjectPreview(damaged, true);
    }
}

TEST_F(ProjectFile, GroupsTooDeepForTheFileAreDissolvedInPlace) {
  auto shape = std::make_unique<JOV_VektObjectShape>();
  shape->GetOwnPaths().AddRect({0, 0, 1, 1});
  std::unique_ptr<JOV_VektObject> object = std::move(shape);
  for (int depth = 0; depth < 400; ++depth) {
    auto group = std::make_unique<JOV_VektObjectGroup>();
    group->AddChild(std::move(object));
    // Done once the child is inside, on each of the 400 levels. Each group moves by 1, so the
    // square ends up from 400 to 401; dissolving a group has to pass its shift on to what it held.
    group->TransformPaths(Matrix3x3::Translation(1, 0));
    object = std::move(group);
  }
  data.AppendNewPage().AddObject(std::move(object));
  Save(data);
  ASSERT_TRUE(reader.Read(file, read));
  EXPECT_EQ(read.GetPage(0)->GetRoot().GetBounds(), Box(400, 0, 401, 1));
}

TEST_F(ProjectFile, HelpSurvivesASaveAndUnpacksOnlyIntoItsFolder) {
  JOV_VektProjectInfo& info = data.GetProjectInfo();
  info.helpType = JOV_VektProjectInfo::kHtmlHelp;
  // The length is given because the data has zero bytes in it and would otherwise end at the
  // first.
  info.packedHelpFiles = std::string("\1\0\x10\0\0\0\x09../a.html\2\0\0\0hi", 22);
  Save(data);
  ASSERT_TRUE(reader.Read(file, read));
  // Saved a second time from the opened document, so the packed files have to survive being read
  // and written again.
  Save(read);
  const std::string help = MakeTestFolder();
  JOV_VektProjectInfo unpacked;
  ASSERT_TRUE(ReadHelp(file, help, unpacked));
  // The packed name starts with ../ but the file lands inside the help folder.
  EXPECT_EQ(JOV_Path(help + "/a.html").ReadFile(), "hi");
  // Here the help is plain text; it becomes an index page with its angle brackets escaped.
  ASSERT_TRUE(ReadHelp(kByHand, help, unpacked));
  EXPECT_THAT(*JOV_Path(help + "/index.html").ReadFile(), HasSubstr("Cut &lt;slowly&gt;"));
}

TEST_F(ProjectFile, TheSisterProgramsFileBecomesVersionOne) {
  file.WriteFile("<xml>\n<kelvo product=\"plexa\"\">\nrest", true);
  EXPECT_FALSE(ProbeProjectFile(file));
  EXPECT_TRUE(ConvertOtherProductFile(file));
  EXPECT_TRUE(ProbeProjectFile(file));
  // Once converted, the file is no longer one of the other program, so a second call declines it.
  EXPECT_FALSE(ConvertOtherProductFile(file));
}

TEST(LayerList, GivesItsObjectsTheLayersNamesAndStates) {
  JOV_XmlReader xml;
  ASSERT_TRUE(xml.OpenMemory(R"(<layers>
      <layer name="One" locked="true"><objects><shape name="x"/><group_path/><shape/></objects></layer>
      <layer_folder name="Two" visible="false"><objects/>
        <layers><layer><objects><shape_svg/></objects></layer></layers></layer_folder></layers>)"));
  JOV_VektObjectRoot root;
  JOV_VektDravoV5().ReadLayerList(root, xml.GetRootNode());
  // The first layer goes into the root as its two shapes, since group_path yields no object. They
  // are not wrapped in a layer, so the first takes on the name One in place of x, and the lock.
  // The folder is the third child and hides what it holds.
  ASSERT_EQ(root.GetChildren().size(), 3u);
  EXPECT_TRUE(root.GetChild(0)->GetName() == "One" && root.GetChild(0)->IsLocked());
  EXPECT_TRUE(root.GetChild(2)->IsLayer() && !root.GetChild(2)->GetChild(0)->IsVisible());
}

TEST(ObjectXml, ObjectsKeepTheirPlacesAndNameTheirPictures) {
  JOV_VektObjectGroup group;
  AddSampleShapes(group);
  // Gives the group a position. A child written without its group has to carry that along to come
  // back in the same place.
  group.Move(3, 4);
  const JOV_VektObject& tiled = *group.GetChild(1);
  PictureTable pictures;
  const std::string text = WriteObjectsToXml({&tiled}, &pictures);
  EXPECT_THAT(text, Not(HasSubstr("img_data=")));
  const auto read = ReadObjectsFromXml(text, &pictures);
  ASSERT_EQ(read.size(), 1u);
  EXPECT_NE(read[0]->GetObjectId(), tiled.GetObjectId());
  EXPECT_NEAR(read[0]->GetBounds().left, tiled.GetBounds().left, 1e-9);
  // Pointers again: the table hands back the very same picture, while the XML just names it.
  EXPECT_EQ(read[0]->GetAppearance().pattern->m_pPicture,
            tiled.GetAppearance().pattern->m_pPicture);
  EXPECT_TRUE(ReadObjectsFromXml("some words").empty());
}

TEST(RecentProjects, KeepsTheNewestTenInTheirOrder) {
  const JOV_Path file(MakeTestFolder() + "/RecentProjects.dat");
  JOV_RecentMenuData list, read;
  for (int i = 0; i < 12; ++i) list.AddPath("/" + std::to_string(i) + " & é.mlu5");
  // The newest come first, so index 4 of 11, 10, 9, 8, 7 is number 7. Adding it again moves it to
  // the front and does not repeat it.
  list.AddPath(list.GetPaths()[4]);
  JOV_Path cloud("/cache/a.mlu5");
  cloud.SetCloudType(JOV_Path::kGoogleDrive, "/Drive/a.mlu5");
  cloud.GetCloudData()->id = "77";
  list.AddPath(cloud);
  ASSERT_TRUE(list.WriteFile(file) && read.ReadFile(file));
  EXPECT_THAT(
      *file.ReadFile(),
      HasSubstr(R"(<recent path="/cache/a.mlu5" t="gd" cp="/Drive/a.mlu5" id="77" rv="0" />)"));
  // The cloud project is followed by 7, 11, 10, 9, 8, 6, 5, 4 and 3, which makes ten; 2, 1 and 0
  // have dropped out.
  ASSERT_EQ(read.GetPaths().size(), 10u);
  EXPECT_EQ(read.GetPaths()[0].GetLinkedPath(), "/Drive/a.mlu5");
  EXPECT_EQ(read.GetPaths()[1].GetPathText(), "/7 & é.mlu5");
  EXPECT_EQ(read.GetPaths()[9].GetPathText(), "/3 & é.mlu5");
}

}  // namespace
