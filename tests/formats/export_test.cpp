/*
 * Designs are mostly written as small SVG texts, exported to memory or to a file in a test folder,
 * and then read back or looked at pixel by pixel. Vector formats are judged by cut length, boxes
 * and colours, pictures by single pixels at places worked out by hand. Sizes of pages are in
 * inches and those of shapes in document units, 96 to the inch. At a resolution of 96 a unit is
 * therefore a pixel, on which many of the numbers rest.
 */
#include <numbers>

#include "document/attachments/rhinestones.h"
#include "document/attachments/settings.h"
#include "document/drawing/draw_flags.h"
#include "document/objects/clip_area.h"
#include "document/objects/object_defaults.h"
#include "document/objects/root.h"
#include "document/objects/shape.h"
#include "document/pictures/image_object.h"
#include "document/text/text_on_path.h"
#include "formats/drawings.h"
#include "formats/format_table.h"
#include "formats/gzip.h"
#include "formats/object_builder.h"
#include "formats/object_renderer.h"
#include "formats/other/plotter/plt_exporter.h"
#include "formats/outside_renderer.h"
#include "formats/svg/svg_exporter.h"
#include "foundation/localized_text.h"
#include "graphics/gfx_context2d.h"
#include "imaging/codecs/jpeg_image.h"
#include "imaging/media_importer.h"
#include "support/full_disk.h"
#include "support/test_home.h"

namespace {

using testing::HasSubstr;
using testing::Not;

// The name has an accent and an ampersand, which have to survive encoding and escaping. The clip
// ends at the centre of the circle, so a quarter of it shows. Read back there are three leaves:
// both shapes and the frame of the clip.
const std::string kDesign =
    "<rect id='café &amp; co' x='96' y='96' width='192' height='96' fill='#123456' stroke='red' "
    "stroke-width='3'/>"
    "<circle id='grad1' cx='400' cy='400' r='50' fill='url(#g)' clip-path='url(#c)'/>"
    "<radialGradient id='g'><stop stop-color='red'/><stop offset='1'/></radialGradient>"
    "<clipPath id='c'><rect width='400' height='400'/></clipPath>";

const std::string kPicture =
    "<image width='9' height='9' href='data:image/png;base64,iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAAA"
    "AAA6fptVAAAACklEQVR4nGNgAAAAAgABSK+kcQAAAABJRU5ErkJggg=='/>";

JOV_VektExportOptions OnA4() { return {.fPageWidth = 210 / 25.4, .fPageHeight = 297 / 25.4}; }

// The clip leaves 200 by 50 of the bar, 500 around. Once the frame is cut as well, it adds 4 * 200
// = 800, and of the bar just its two long sides count, 400, because its ends lie on the frame.
// With the bar hidden the frame is left.
TEST(PlotterExport, HoldsWhatAClipShowsAndItsFrameIfThatIsCut) {
  const std::string bar = "<rect x='50' y='150' width='300' height='50' ";
  const std::string frame = "<rect x='100' y='100' width='200' height='200' fill='white'/>";
  const ImportResult design =
      ReadSvg("<clipPath id='c'>" + frame + "</clipPath>" + bar + "clip-path='url(#c)'/>");
  const auto getLength = [&] {
    const auto bytes = JOV_VektObjectExporterPlt().ExportToMemory(*design.object, OnA4());
    return GetCutLength(
        FindImportFormat(JOV_Path("a.plt"), *bytes)->makeImporter()->ImportBuffer(*bytes));
  };
  EXPECT_NEAR(getLength(), 500, 2);
  GetLeaves(design).back()->SetCutDrawType(CutDrawType::kCut);
  EXPECT_NEAR(getLength(), 800 + 400, 9) << "four ends run on";
  GetLeaves(design)[0]->SetVisible(false);
  EXPECT_NEAR(getLength(), 800, 2);
  EXPECT_EQ(design.notes, 0);
  // A mask with a grey part can't be kept as a plain clip, so reading it gives a note, unlike the
  // clip above.
  EXPECT_TRUE(
      ReadSvg("<mask id='m'>" + frame + bar + "fill='grey'/></mask>" + bar + "mask='url(#m)'/>")
          .notes &
      kNoteMasks);
}

// The text of a warning is looked up by its number, so the English bundle has to be loaded first.
TEST(PlotterExport, TellsWhatIsMissing) {
  LoadEnglishBundle();
  // An empty text means that no warning may come. The second shape starts on the page, which is
  // about 794 units wide, and runs far over its edge.
  for (const auto& [content, told] :
       {std::pair<std::string, std::string>{"<rect width='9' height='9'/>", ""},
        {"<rect x='700' width='999' height='9'/>", "off the mat"},
        {kPicture, "Pictures must be traced"}})
    for (const char* format : {"plt", "fcm"}) {
      unsigned warning = 0;
      JOV_VektExportOptions options = OnA4();
      options.pWarning = &warning;
      const JOV_Path file = MakeTestFolder() + "/a." + format;
      ASSERT_TRUE(ExportByExtension(*ReadSvg(content).object, file, options));
      EXPECT_EQ(warning != 0, !told.empty()) << content;
      EXPECT_THAT(warning ? JOV_String(warning).Std() : "", HasSubstr(told)) << format;
    }
}

// The chosen units and the dots per inch must not change what is read back.
TEST(SvgExport, ReadsBackTheSameInEveryUnit) {
  const ImportResult design = ReadSvg(kDesign);
  for (int units = 0; units < 4; ++units) {
    JOV_VektExportOptions options = OnA4();
    options.fDpi = 300;
    options.nUnits = JOV_VektExportOptions::Units(units);
    // The first round has the compressed ending in capitals, so endings are matched whatever their
    // case, and the content has to be gzip just there.
    const JOV_Path file = MakeTestFolder() + (units ? "/a.svg" : "/a.SVGZ");
    ASSERT_TRUE(ExportByExtension(*design.object, file, options));
    EXPECT_EQ(IsGzip(*file.ReadFile()), units == 0);
    // Only these mean the same to every program.
    if (units > 0) {
      EXPECT_THAT(*file.ReadFile(), HasSubstr("width=\"210mm\" height=\"297mm\""));
    }
    const ImportResult back = ImportFile(file, {.flags = kKeepCoordinates});
    const auto cut = GetCut(back);
    ASSERT_EQ(cut.size(), 2u);
    ExpectBox(cut[0], {96, 96, 288, 192}, 0.001);
    EXPECT_EQ(cut[0]->GetName(), "café & co");
    EXPECT_EQ(GetFill(cut[0]), 0x563412u);
    EXPECT_NEAR(cut[0]->GetAppearance().strokeWidth, 3, 0.001);
    // The circle keeps its gradient with the radius of 50, rather than a plain colour.
    ASSERT_TRUE(cut[1]->GetAppearance().gradient);
    EXPECT_NEAR(cut[1]->GetAppearance().gradient->GetEndRadius(), 50, 0.02);
    EXPECT_EQ(GetLeaves(back).size(), 3u);
  }
}

// Each trip puts the design into a new page. If writing or reading added a group of its own, the
// two children at the top would become one, with the rest buried beneath it.
TEST(SvgExport, ALayerIsNotBuriedDeeperWithEachTrip) {
  const std::string group =
      "<g><rect width='40' height='40'/><rect x='50' width='4' height='4'/></g>";
  ImportResult design = ReadSvg(group + "<rect x='9' width='4' height='4'/>");
  for (int trip = 0; trip < 2; ++trip) {
    JOV_VektObjectRoot page;
    page.AddChild(std::move(design.object));
    design = JOV_VektObjectImporterSvg().ImportBuffer(
        *JOV_VektObjectExporterSvg().ExportToMemory(page, OnA4()));
    ASSERT_EQ(design.object->GetChildren().size(), 2u);
    EXPECT_EQ(design.object->GetChild(0)->GetChildren().size(), 2u);
  }
}

// The start circle, of radius 18, is larger than the end circle, of radius 4, so black runs
// inwards to white. SVG gradients run outwards from their focus, so circles and stops have to be
// turned around on the way out.
TEST(SvgExport, AGradientThatRunsInwardsLooksTheSame) {
  const ImportResult design = ReadSvg("<rect width='40' height='40'/>");
  JOV_VektGradient gradient;
  gradient.SetKind(JOV_VektGradient::kRadial);
  gradient.SetTwoStops(JOV_Color::kBlack, JOV_Color::kWhite);
  gradient.SetRadialPoints(20, 20, 18, 20, 20, 4);
  GetLeaves(design)[0]->SetGradient(&gradient);
  GetLeaves(design)[0]->SetFillType(FillType::kGradient);
  const auto text = JOV_VektObjectExporterSvg().ExportToMemory(*design.object, OnA4());
  const ImportResult back = JOV_VektObjectImporterSvg().ImportBuffer(*text);
  // Reads the first colour byte on the row through the centre. The gradient is grey, so one byte
  // is enough.
  const auto getRed = [](const ImportResult& result, long x) {
    JOV_GfxContext2d context;
    context.Create(40, 40);
    result.object->Draw(context, kDrawFill);
    return int(*context.CreateImage().GetPixelPtr(x, 20));
  };
  for (const long x : {0, 5, 10, 15, 20}) EXPECT_NEAR(getRed(back, x), getRed(design, x), 3) << x;
  // Guards against both pictures being alike but plain: the centre has to be brighter than the
  // rim.
  EXPECT_GT(getRed(back, 20), getRed(back, 5));
}

TEST(SvgExport, WritesWhatIsChosen) {
  const ImportResult design = ReadSvg(kDesign), marks = ReadSvg("<rect width='5' height='5'/>");
  JOV_VektExportOptions options = OnA4();
  const auto write = [&] {
    return *JOV_VektObjectExporterSvg().ExportToMemory(*design.object, options);
  };
  // Marks are written although just the selected objects are asked for, and they aren't selected
  // themselves.
  options.pMarks = marks.object.get();
  options.bSelectionOnly = true;
  GetCut(design)[1]->SetSelected(true);
  EXPECT_THAT(write(), AllOf(HasSubstr("<g id=\"Reg Marks\">\n<path"), HasSubstr("CLIP1\">\n<path"),
                             Not(HasSubstr("café"))));
  // In this mode the file has 72 dots per inch whatever the options say, the clip is gone, and the
  // gradient is replaced by the colour of its first stop.
  options.bDesignSpaceCompatible = true;
  options.fDpi = 300;
  EXPECT_THAT(write(), AllOf(HasSubstr("vekt:dpi=\"72\" viewBox"), HasSubstr("fill:#FF0000"),
                             Not(HasSubstr("clip"))));
}

// The rectangle spans 96 to 288 and the seam lies at 200. The first tile gets 96 to 200, and the
// second gets the rest, moved by its own left edge: 0 to 88.
TEST(SvgExport, GivesEachTileItsPiece) {
  const ImportResult design = ReadSvg(kDesign);
  JOV_VektExportOptions options = OnA4();
  options.vTiles = {{0, 0, 200, 300}, {200, 0, 500, 300}, {0, 600, 500, 900}};
  const std::string file = MakeTestFolder() + "/a.svg";
  const JOV_Path third = file + "_T03.svg";
  // Left by an earlier export, this file would pass for a piece of the new one. The third tile is
  // empty, so the file has to be removed, not just left unwritten.
  ASSERT_TRUE(third.WriteFile("an earlier export", true));
  ASSERT_TRUE(ExportByExtension(*design.object, file, options));
  ExpectBox(ImportFile(file, {.flags = kKeepCoordinates}).object.get(), {96, 96, 200, 192});
  ExpectBox(ImportFile(file + "_T02.svg", {.flags = kKeepCoordinates}).object.get(),
            {0, 96, 88, 192});
  EXPECT_FALSE(third.FileExists()) << "nothing is in it";
}

// The outline spans 20 to 180 and is parted at 100. Its first piece, 80 wide, has to be closed
// along the seam, or it would still hang on the sheet there.
TEST(SvgExport, PiecesOfATileComeOffTheSheetWhereItIsOnlyCut) {
  const ImportResult design =
      ReadSvg("<path d='M20 20h160v50h-160z' fill='none' stroke='red' stroke-width='2'/>");
  JOV_VektExportOptions options = OnA4();
  options.bDesignSpaceCompatible = true;
  options.vTiles = {{0, 0, 100, 90}, {100, 0, 200, 90}};
  const std::string file = MakeTestFolder() + "/a.svg";
  ASSERT_TRUE(ExportByExtension(*design.object, file, options));
  const ImportResult tile = ImportFile(file, {.flags = kKeepCoordinates});
  EXPECT_TRUE(GetLeaves(tile).at(0)->GetOwnPaths().GetPaths().at(0)->IsClosed());
  EXPECT_NEAR(tile.object->GetBounds().Width(), 80, 0.1);
}

// Red ends at 99.9, blue begins there, and the seam is at 100. Blue reaches 0.1 into the first
// tile, but must not leave a sliver in it.
TEST(SvgExport, ShapesThatMeetAtASeamAreWholeInOneTile) {
  const ImportResult design = ReadSvg(
      "<path d='M0 0h99.9v90H0z' fill='red'/><path d='M99.9 0h80v90h-80z' fill='blue'/>"
      "<path d='M99.95 0v90' stroke='red'/>");
  JOV_VektExportOptions options = OnA4();
  options.vTiles = {{0, 0, 100, 90}, {100, 0, 200, 90}};
  const std::string file = MakeTestFolder() + "/a.svg";
  ASSERT_TRUE(ExportByExtension(*design.object, file, options));
  EXPECT_EQ(GetLeaves(ImportFile(file)).size(), 2) << "the line, too";
  const ImportResult next = ImportFile(file + "_T02.svg", {.flags = kKeepCoordinates});
  EXPECT_EQ(GetLeaves(next).size(), 1);
  // The full width of the blue shape. Cut off at the seam it would be 79.9, outside the tolerance.
  ExpectBox(next.object.get(), {0, 0, 80, 90});
}

/// The pixels of two tiles that clearly differ from those of the whole page.
int CountDifferentInTiles(const JOV_VektObject& design) {
  // The picture of the whole page has to be loaded before the tiles are written, because the first
  // tile goes to the same file.
  const JOV_Path file = MakeTestFolder() + "/a.png";
  JOV_VektExportOptions options{.fPageWidth = 2, .fPageHeight = 2};
  options.picture = {.resolution = 96};
  JOV_Image whole, tile;
  EXPECT_TRUE(ExportByExtension(design, file, options) && LoadPictureFile(file, whole, 32));
  // The page is 192 pixels square. The seam at 70 is also the shift by which the second tile's
  // pixels are found in the whole picture.
  options.vTiles = {{0, 0, 70, 192}, {70, 0, 192, 192}};
  EXPECT_TRUE(ExportByExtension(design, file, options));
  int different = 0;
  for (const long index : {0, 1}) {
    EXPECT_TRUE(LoadPictureFile(JOV_VektObjectExporter::GetTilePath(file, index), tile, 32));
    for (long y = 0; y < tile.GetHeight(); ++y)
      for (long x = 0; x < tile.GetWidth(); ++x) {
        const uint8_t *a = tile.GetPixelPtr(x, y), *b = whole.GetPixelPtr(x + 70 * index, y);
        // Sums up the differences in the first and third byte, red and blue, the colours of these
        // designs. Up to 99 is put down to smoothing.
        different += std::abs(a[0] - b[0]) + std::abs(a[2] - b[2]) > 99;
      }
  }
  return different;
}

TEST(PictureExport, TilesShowTogetherWhatThePageDoes) {
  // The defaults are shared by the whole program, so the scope has to be in place before one is
  // changed.
  const JOV_VektObjectDefaultsScope scope;
  GetObjectDefaults().fillOpenPaths = true;
  const JOV_VektRhinestoneSettings stones;
  // Once without stones and once with them. The cast gives both entries of the list the same type.
  for (const auto* settings : {static_cast<const JOV_VektRhinestoneSettings*>(nullptr), &stones}) {
    // The path is open, yet filled by the default set above, and it crosses the seam at 70. A
    // piece must be neither closed by a line nor lose its fill there.
    const ImportResult design =
        ReadSvg("<path d='M20 20h70v160h-40' fill='none' stroke='blue' stroke-width='4'/>");
    JOV_VektObject& shape = *GetLeaves(design)[0];
    shape.SetFillType(FillType::kColor);
    shape.SetFillColor({255, 0, 0});
    shape.SetRhinestoneSettings(settings);
    EXPECT_LT(CountDifferentInTiles(*design.object), settings ? 500 : 20)
        << "cut stones are plain, but have no outline";
  }
}

TEST(PictureExport, TilesHaveNoOutlineAlongTheirSeam) {
  // A filled shape, one beside the seam that only its stroke crosses, a star whose line crosses
  // itself, and dashes.
  const ImportResult design = ReadSvg(
      "<g stroke='blue' stroke-width='8'><path d='M20 20h100v40h-100z' fill='red'/>"
      "<path d='M72 70h30v20h-30z' fill='red'/>"
      "<path d='M70 95l20 60l-50-37h60l-50 37z' fill='none' stroke-width='2'/>"
      "<path d='M20 170h150' stroke-dasharray='9 5'/></g>");
  // The first shape is 40 high at the seam, so a line drawn along it there would already pass the
  // limit of 20. The second shape starts at 72, and half its stroke of 8 reaches back to 68.
  EXPECT_LT(CountDifferentInTiles(*design.object), 20);

  const ImportResult welded = ReadSvg(
      "<g stroke='blue' stroke-width='8' fill='red'><path d='M20 20h100v40h-100z'/>"
      "<path d='M20 40h120v80h-120z'/></g>");
  // Marked to be welded, the two overlapping shapes are one across the seam, which runs through
  // them for 100 pixels.
  for (JOV_VektObject* shape : GetLeaves(welded)) shape->SetWeld(true);
  EXPECT_LT(CountDifferentInTiles(*welded.object), 20);
}

// Three exports fail in different ways: a picture too large, an unknown ending, and a disk that
// runs full while writing. After all of them the file still has its old content.
TEST(Export, FailsWithoutHarmingTheOldFile) {
  const ImportResult design = ReadSvg(kDesign);
  const JOV_Path file = MakeTestFolder() + "/a.png";
  ASSERT_TRUE(file.WriteFile("old", true));
  JOV_VektExportOptions huge = OnA4();
  // The page would be about 41,000 by 58,000 pixels.
  huge.picture.resolution = 5000;
  EXPECT_FALSE(ExportByExtension(*design.object, file, huge));
  EXPECT_FALSE(ExportByExtension(*design.object, file.GetPathText() + ".doc", OnA4()));
  // Lasts until the end of the test, so it is set up just before the export that has to fail by
  // it.
  const FullDisk full(50);
  EXPECT_FALSE(ExportByExtension(*design.object, file, OnA4()));
  EXPECT_EQ(file.ReadFile(), "old");
}

TEST(PictureExport, CropsAndShadesInEveryFormat) {
  // Two by one inch, at 100 dots 200 by 100 pixels. The border adds 50 on each side, and the
  // shadow, moved left by half an inch, needs 50 more there: 350 by 200. The shape itself then
  // covers 100 to 300 across and 50 to 150 down.
  const ImportResult design = ReadSvg("<rect x='96' y='96' width='192' height='96' fill='blue'/>");
  JOV_VektExportOptions options = OnA4();
  options.picture = {.resolution = 100,
                     .transparent = true,
                     .crop = true,
                     .border = {0.5, 0.5},
                     .shadow = true,
                     .shadowOffset = {-0.5, 0},
                     .shadowBlur = 0};
  for (const std::string ending : {"png", "TIF", "jpeg", "bmp"}) {
    SCOPED_TRACE(ending);
    const JOV_Path file = MakeTestFolder() + "/a." + ending;
    ASSERT_TRUE(ExportByExtension(*design.object, file, options));
    JOV_Image image;
    ASSERT_TRUE(LoadPictureFile(file, image, 32));
    ASSERT_EQ(image.GetRect(), JOV_Rect<long>(0, 0, 350, 200));
    // With alpha the shadow is half opaque and the empty corner clear. The other two formats show
    // the same on white: middle grey and white.
    const bool hasAlpha = ending == "png" || ending == "TIF";
    EXPECT_NEAR(image.GetPixelPtr(200, 100)[2], 255, 3);
    // At 70 there is the shadow alone, left of the shape.
    EXPECT_NEAR(image.GetPixelPtr(70, 100)[hasAlpha ? 3 : 0], 128, 3);
    EXPECT_EQ(image.GetPixelPtr(5, 5)[hasAlpha ? 3 : 0], hasAlpha ? 0 : 255);
    // Read back at its real size of 3.5 by 2 inches, so the file has to hold its resolution. BMP
    // is left out.
    if (ending != "bmp") ExpectBox(ImportFile(file).object.get(), {0, 0, 3.5 * 96, 2 * 96});
  }
}

// The path is 100 high. The sharp tip adds half the stroke divided by the sine of half the angle,
// 5 / 0.0995 = 50.2, and the slanted ends add 0.5 below: 150.7. A round tip adds 5 instead: 105.5.
TEST(PictureExport, CropsToStrokesWithTheirTips) {
  const JOV_VektExportOptions options{.picture = {.resolution = 96, .crop = true}};
  const auto getSize = [&](const ImportResult& design) {
    return JOV_VektObjectRenderer(*design.object, options).GetSize();
  };
  const std::string tip = "<path d='M100 200L110 100 120 200' fill='none' stroke='red' ";
  EXPECT_NEAR(getSize(ReadSvg(tip + "stroke-width='10' stroke-miterlimit='20'/>")).y, 150.7, 1);
  EXPECT_NEAR(getSize(ReadSvg(tip + "stroke-width='10' stroke-linejoin='round'/>")).y, 105.5, 1);

  // A part of a pixel gets one of its own, unless it is as small as 0.04, which is dropped.
  for (const auto& [width, pixels] : {std::pair("10.4", 11), {"10.04", 10}})
    EXPECT_EQ(getSize(ReadSvg("<rect width='" + std::string(width) + "' height='9'/>")).x, pixels);

  // The shape added here has a stroke but no path. If its empty box counted, at the origin, the
  // picture would be 200 wide instead of 100.
  const ImportResult text = ReadSvg("<path d='M100 100H200' stroke='red'/>");
  GetLeaves(text)[0]->GetParent()->AddChild(std::make_unique<JOV_VektObjectShape>());
  GetLeaves(text)[1]->SetStrokeType(StrokeType::kColor);
  EXPECT_EQ(getSize(text).x, 100) << "what has no outline counts for nothing";
}

/// The picture of a page of one inch, on which 96 pixels are one.
JOV_Image Render(const ImportResult& design, const JOV_VektRenderSettings& settings = {},
                 const JOV_VektObject* marks = nullptr) {
  const JOV_VektExportOptions options{.pMarks = marks, .picture = settings};
  JOV_GfxContext2d context;
  EXPECT_TRUE(JOV_VektObjectRenderer(*design.object, options).Render(context));
  return context.CreateImage();
}

// At (30, 25) lies the left stroke of the second square, from 28 to 32. Welding has to remove it
// but leave the outer line at (10, 25). The triangle, whose name ends in P2CC, is just cut, so
// beside printed shapes it isn't shown.
TEST(PictureExport, ShowsWhatIsWeldedAsOneAndNoCutLineOfAPrint) {
  const ImportResult design = ReadSvg(
      "<g fill='white' stroke='black' stroke-width='4'><rect x='10' y='10' width='30' height='30'/>"
      "<rect x='30' y='10' width='30' height='30'/></g><path id='a.P2CC' d='M0 60H90V90z'/>");
  EXPECT_EQ(*Render(design).GetPixelPtr(30, 25), 0);
  for (const int i : {0, 1}) GetLeaves(design)[i]->SetWeld(true);
  GetLeaves(design)[0]->ScaleStrokeWidth(1.00001);  // as that of a part that was turned
  const JOV_Image welded = Render(design);
  EXPECT_EQ(*welded.GetPixelPtr(30, 25), 255);
  EXPECT_EQ(*welded.GetPixelPtr(10, 25), 0);
  EXPECT_EQ(*welded.GetPixelPtr(85, 65), 255);
  const ImportResult puzzle = ReadSvg("<path id='a.P2CC' d='M0 60H90V90z'/>");
  EXPECT_EQ(*Render(puzzle).GetPixelPtr(85, 65), 0) << "there is nothing else to show";
  const ImportResult marks = ReadSvg("<rect width='5' height='5'/>");
  // Marks count as something to show, so the triangle disappears again.
  EXPECT_EQ(*Render(puzzle, {}, marks.object.get()).GetPixelPtr(85, 65), 255);
}

// Uniting the three squares into one outline would make the picture a single colour. Along the
// diagonal the shades have to alternate: black at 5, white at 15, black at 30, white at 60.
TEST(PictureExport, LeavesWeldedShapesTheirColoursAndTheirOrder) {
  const ImportResult face = ReadSvg(
      "<rect width='90' height='90'/><rect x='10' y='10' width='70' height='70' fill='white'/>"
      "<rect x='20' y='20' width='20' height='20'/>");
  face.object->SetWeld(true);
  const JOV_Image picture = Render(face);
  for (const auto& [place, shade] : {std::pair(5, 0), {15, 255}, {30, 0}, {60, 255}})
    EXPECT_EQ(*picture.GetPixelPtr(place, place), shade) << place;
}

// The shadow moves by 0.2 inches, 19.2 pixels. The small white piece then throws one from 29 to 49
// on the large one, visible at 40 and fading at 49. Cast together, the pieces have one shadow
// behind both, and the large one hides it there. At 80 it is the large piece's own shadow.
TEST(PictureExport, EachPieceOfAGroupCastsItsOwnShadow) {
  const ImportResult design = ReadSvg(
      "<g fill='white'><rect width='70' height='70'/><rect x='10' y='10' width='20' "
      "height='40'/></g>");
  JOV_VektRenderSettings settings{.shadow = true, .shadowOffset = {0.2, 0}, .shadowBlur = 2};
  const JOV_Image together = Render(design, settings);
  settings.shadowPerLayer = true;
  const JOV_Image apart = Render(design, settings);
  EXPECT_EQ(*together.GetPixelPtr(40, 30), 255);
  EXPECT_NEAR(*apart.GetPixelPtr(40, 30), 128, 2);
  EXPECT_NEAR(*apart.GetPixelPtr(49, 30), 200, 15);
  EXPECT_EQ(*apart.GetPixelPtr(60, 30), 255);
  EXPECT_NEAR(*apart.GetPixelPtr(80, 30), 128, 2);
}

// Gives the picture, a unit square by itself, a size of 40 by 40.
ImportResult Place(JOV_VektPicture::Ptr picture) {
  ObjectBuilder builder;
  builder.SetMatrix(Matrix3x3::Scale(40, 40));
  builder.Picture(std::move(picture));
  return builder.Finish(false);
}

// The shadow is moved by 38.4 pixels, so at 60 it lies clear of the picture, which ends at 40.
// Half black on white gives 128 in the red byte; a shadow tinted by the picture would leave 255.
TEST(PictureExport, APictureCastsAShadowOfTheShadowsColour) {
  const uint8_t red[] = {255, 0, 0};
  JOV_Image image;
  image.Create(1, 1, 24, red);
  const JOV_Image shown = Render(Place(JOV_VektPicture::FromImage(std::move(image))),
                                 {.shadow = true, .shadowOffset = {0.4, 0}, .shadowBlur = 2});
  EXPECT_NEAR(*shown.GetPixelPtr(60, 20), 128, 2);
}

TEST(SvgExport, APhotoKeepsItsBytesOnlyWhenItLiesUpright) {
  JOV_Image image;
  image.Create(16, 8, 24);
  std::string photo = JOV_ImageJpg::WriteJpegMemory(image, 80);
  // The photo is captured by reference, so the second call writes the changed bytes.
  const auto write = [&photo] {
    return *JOV_VektObjectExporterSvg().ExportToMemory(
        *Place(JOV_VektPicture::FromData(photo)).object, OnA4());
  };
  EXPECT_THAT(write(), HasSubstr("image/jpeg"));
  // The block goes in right after the two bytes that begin a JPEG. Its length is given because the
  // literal holds zeros. The photo is then one to be turned, and is written as a PNG instead of
  // with its own bytes.
  photo.insert(2, {"\xFF\xE1\0\42Exif\0\0MM\0*\0\0\0\10\0\1\1\22\0\3\0\0\0\1\0\6\0\0\0\0\0\0", 36});
  EXPECT_THAT(write(), HasSubstr("image/png"));
}

// The dashes are written as lines without a fill, and they take over the fill's colour. A filled
// square beside them would be cut around as well.
TEST(SvgExport, ProgramsThatKnowNoLineTypesGetOnlyTheDashesThatAreCut) {
  const ImportResult design = ReadSvg("<rect width='96' height='96' fill='#123456'/>");
  JOV_VektStrokeDash dash;
  dash.Set({12, 12});
  GetLeaves(design)[0]->SetDashSettings(&dash);
  JOV_VektExportOptions options = OnA4();
  options.bDesignSpaceCompatible = true;
  const std::string file = *JOV_VektObjectExporterSvg().ExportToMemory(*design.object, options);
  EXPECT_THAT(file, AllOf(HasSubstr("fill:none;stroke:#123456"), Not(HasSubstr("fill:#123456"))));
}

// Another program draws the exported file, so the mask has to hold outside our own reader, too.
// The pixel at (2, 2) lies within the circle of radius 8 and must be opaque; a mask written
// wrongly could leave it clear.
TEST(SvgExport, AMaskedPictureIsSeenInOtherPrograms) {
  const ImportResult design = ReadSvg(
      "<mask id='m'><circle r='8' fill='white'/></mask>"
      "<g mask='url(#m)'>" +
      kPicture + "</g>");
  const JOV_Path file = MakeTestFolder() + "/a.svg";
  ASSERT_TRUE(ExportByExtension(*design.object, file, OnA4()));
  JOV_ImagePng seen;
  ASSERT_TRUE(seen.LoadMemory(RunOutside("rsvg-convert '" + file.GetPathText() + "'")));
  EXPECT_EQ(seen.GetPixelPtr(2, 2)[3], 255);
}

// The square is larger than the circle of the clip, so the circle is what is left to cut. The
// second rectangle lies outside it and vanishes.
TEST(SvgExport, ProgramsThatKnowNoClipsGetWhatTheyShow) {
  const ImportResult design = ReadSvg(
      "<clipPath id='c'><circle cx='48' cy='48' r='40'/></clipPath>"
      "<g clip-path='url(#c)'><rect width='96' height='96'/><rect x='200' width='9' height='9'/>"
      "</g>");
  JOV_VektExportOptions options = OnA4();
  options.bDesignSpaceCompatible = true;
  const auto getLength = [&] {
    return GetCutLength(JOV_VektObjectImporterSvg().ImportBuffer(
        *JOV_VektObjectExporterSvg().ExportToMemory(*design.object, options)));
  };
  EXPECT_NEAR(getLength(), 2 * std::numbers::pi * 40, 0.5);

  const JOV_VektRhinestoneSettings stones{.bFillShape = true};
  JOV_VektObject& square = *GetLeaves(design)[0];
  square.SetRhinestoneSettings(&stones);
  double seen = 0;
  // The stones that show on the canvas through the clip, each cut around its circle: pi times its
  // width.
  for (const JOV_Rect<double>& stone : GetStoneBoxes(square, ClipArea::Around(square)))
    seen += std::numbers::pi * stone.Width();
  // Without a stone the next line would compare nothing with nothing.
  EXPECT_GT(seen, 0);
  // Laying stones in the clipped outline would put them at other places and change the sum, so
  // they have to be laid in the whole square and clipped afterwards.
  EXPECT_NEAR(getLength(), seen, 0.5) << "none is laid anew";
}

// With marks the sheet is printed first and cut by them, so the line must not be seen. It still
// has to be in the file with its colour.
TEST(Export, PrintsNoLineOfASheetWithMarksThatIsOnlyCut) {
  const ImportResult marks = ReadSvg("<rect x='300' width='5' height='5'/>");
  const ImportResult design = ReadSvg(
      "<rect width='50' height='50' fill='blue'/>"
      "<path id='a.P2CC' d='M0 60H90V90z' fill='none' stroke='red'/>");
  JOV_VektExportOptions options = OnA4();
  const auto isRedSeen = [&](const FileFormat& format) {
    const ImportResult back = format.makeImporter()->ImportBuffer(
        *format.makeExporter()->ExportToMemory(*design.object, options));
    // The blue square and the triangle, and the mark if there is one. An invisible line must not
    // get lost in reading.
    EXPECT_EQ(GetCut(back).size(), options.pMarks ? 3u : 2u);
    const JOV_VektAppearance& look = GetLeaves(back)[1]->GetAppearance();
    const bool isFilled = look.fillType != FillType::kNone;
    EXPECT_EQ((isFilled ? look.fillColor : look.strokeColor).GetPacked(),
              JOV_Color(255, 0, 0).GetPacked())
        << "by which it is cut";
    // Counts as seen if its fill or its stroke has any opacity, as the colour may come back in
    // either.
    return (isFilled && look.fillAlpha > 0) ||
           (look.strokeType != StrokeType::kNone && look.strokeAlpha > 0);
  };
  for (const char* name : {"a.svg", "a.pdf", "a.eps"}) {
    options.pMarks = nullptr;
    EXPECT_TRUE(isRedSeen(*FindExportFormat(name))) << name;
    options.pMarks = marks.object.get();
    EXPECT_FALSE(isRedSeen(*FindExportFormat(name))) << name;
  }
}

// The text replaces neither shape: the triangle is still written, while the line that carries the
// letters is left out.
TEST(Export, LeavesOutTheLineThatATextFollows) {
  const ImportResult design = ReadSvg("<path d='M0 48H96' stroke='red'/><path d='M9 9H20V20z'/>");
  JOV_VektObjectGroupPath::CreateAround(*GetLeaves(design)[0], {0, 48})
      ->GetTextChild()
      ->InsertText("-", {});
  const auto write = [&](const char* name) {
    return *FindExportFormat(name)->makeExporter()->ExportToMemory(*design.object, OnA4());
  };
  // A plotter has 40 units a millimetre with y up, so the A4 page is 11880 high. The triangle's
  // corner at 9 units is 95 from the left and 95 below the top, 11785. The line at 48 units would
  // be at 11372.
  EXPECT_THAT(write("a.plt"), AllOf(HasSubstr("PU95,11785;"), Not(HasSubstr(",11372;"))));
  // This file counts in points, 0.75 to a unit: the corner at 9 becomes 6.75, and the line at 48
  // would be at 36.
  EXPECT_THAT(write("a.svg"), AllOf(HasSubstr("M 6.75 6.75"), Not(HasSubstr("M 0 36"))));
}

TEST(Export, PiercedHolesAreNotJoinedByACut) {
  const ImportResult design = ReadSvg("<path d='M48 48H144' stroke='red'/>");
  // The line is one inch long, so holes half an inch apart are three, one at each end and one in
  // the middle.
  const JOV_VektPierceData holes{.dSpacing = 0.5};
  GetLeaves(design)[0]->SetPierceSettings(&holes);
  for (const char* name : {"a.eps", "a.fcm", "a.plt", "a.svg"}) {
    const FileFormat& format = *FindExportFormat(name);
    const ImportResult back = format.makeImporter()->ImportBuffer(
        *format.makeExporter()->ExportToMemory(*design.object, OnA4()));
    const auto& stabs = GetLeaves(back).at(0)->GetOwnPaths().GetPaths();
    EXPECT_EQ(stabs.size(), 3) << name;
    // Joined by a cut, the path would be 96 wide.
    for (const auto& stab : stabs) EXPECT_LT(stab->GetCurveBounds().Width(), 1) << name;
  }
}

TEST(PictureExport, BlursWithThreeBoxes) {
  // Blurs by boxes add up their variances, (w * w - 1) / 12 each. Widths of 9, 9 and 11 give 23.3,
  // close to the 25 of a deviation of 5. The widths are odd, so each box has a middle pixel. Boxes
  // of 1 leave the picture as it is.
  EXPECT_EQ(JOV_VektObjectRenderer::BoxesForGauss(5), (std::array{9, 9, 11}));
  EXPECT_EQ(JOV_VektObjectRenderer::BoxesForGauss(0.5), (std::array{1, 1, 1}));
  JOV_GfxContext2d context;
  context.Create(5, 1);
  context.FillRect({1, 0, 2, 1}, 0u);
  JOV_VektObjectRenderer::BlurShadow(context, 1);
  const uint8_t* pixels = context.GetData();
  // The fourth byte of the first four pixels. The filled pixel is spread over three, 255 / 3 = 85.
  // At the edge the average is over the two pixels that exist, which gives 127.
  EXPECT_EQ((std::array<int, 4>{pixels[3], pixels[7], pixels[11], pixels[15]}),
            (std::array{127, 85, 85, 0}));
}

// The circles of radius 1 and 2 lie within that of radius 3 and join it as further paths. The last
// one spans 2 to 4 and crosses its edge, so it stays apart.
TEST(Import, MergesOutlinesThatLieWithinOthers) {
  const ImportResult design =
      ReadSvg("<circle r='1'/><circle r='3' id='outer'/><circle r='2'/><circle cx='3' r='1'/>");
  EXPECT_TRUE(JOV_VektObjectImporter::MergeNested(design.object.get()));
  ASSERT_EQ(GetLeaves(design).size(), 2u);
  // The outermost circle gives the name, although it isn't the first in the drawing.
  EXPECT_EQ(GetLeaves(design)[0]->GetName(), "outer");
  EXPECT_EQ(GetLeaves(design)[0]->GetPathCount(), 3u);
}

}  // namespace
