/*
 * Tests reading and writing of PDF files. Most tests build a one-page file in memory, read it, and
 * check the shapes that would be cut, their boxes and colours, and the gaps or the failure
 * reported. Others write files to a test folder, have outside tools convert, check or draw them,
 * and compare those pictures with the program's own rendering. Page lengths are in points and
 * document lengths in units of 96 to the inch, so 72 in a page becomes 96; y runs up in the page
 * and down in the document, so boxes read with kKeepCoordinates have negative y.
 */
#include "document/attachments/settings.h"
#include "document/objects/clip_area.h"
#include "document/pictures/image_object.h"
#include "formats/drawings.h"
#include "formats/outside_renderer.h"
#include "formats/pdf/content.h"
#include "formats/pdf/exporter.h"
#include "formats/pdf/importer.h"
#include "formats/pdf/made_pdf.h"
#include "imaging/codecs/jpeg_image.h"
#include "support/fuzzer.h"
#include "support/source_folder.h"

namespace {

ImportResult ReadPdf(const std::string& file, ImportOptions options = {}) {
  return JOV_VektObjectImporterPdf().ImportBuffer(file, options);
}

// 144 dpi gives 2 pixels to the point, the scale DrawOurs uses, so the pictures can be compared
// pixel by pixel. Without an output name the PNG goes to standard output, which RunOutside
// returns.
std::string DrawWithPoppler(const std::string& file) {
  return RunOutside("pdftoppm -png -r 144 " + file);
}

/// Forms, patterns, a mask, a calculated spot colour, a palette and a picture in the contents.
std::string MakeSampler() {
  // The objects in the last argument get the numbers 5 to 9 in their order, and the resources
  // refer to them by these, so adding one in the middle means renumbering. The spot colour's
  // function turns 1 into 0, 0.5, 1. The form's matrix doubles it and moves it up by 120, and its
  // box cuts the large green square down to 50 by 20 points.
  return MakePdf(
      "q /F Do Q 0 0 40 20 re f  q /P cs /T scn 50 0 60 60 re f Q  q /Pattern cs /G scn 120 0 80 "
      "30 re f Q\n"
      "q /M gs 1 0 0 rg 0 70 100 40 re f Q  /S cs 1 scn 120 40 80 20 re f\n"
      "q /A gs 0 0 1 rg 110 70 40 40 re f Q  q 40 0 0 30 160 70 cm BI /W 2 /H 1 /BPC 4 /CS /I0 /F "
      "/AHx ID 01> EI Q",
      "/XObject<</F 5 0 R>>/Pattern<</T 6 0 R/G<</PatternType 2/Shading 7 0 R>>>>"
      "/ExtGState<</A<</ca 0.4>>/M<</SMask<</S/Luminosity/G 8 0 R>>>>>>"
      "/ColorSpace<</P[/Pattern]/S[/Separation/Sky/DeviceRGB 9 0 R]/I0[/Indexed/DeviceRGB "
      "1<FEFF0000A0A0>]>>",
      {Stream("/Subtype/Form/BBox[0 0 30 10]/Matrix[2 0 0 2 0 120]",
              "0 1 0 rg 1 0 0 1 5 0 cm 0 0 50 50 re f"),
       Stream("/PatternType 1/PaintType 1/TilingType 1/BBox[0 0 25 25]/XStep 25/YStep "
              "25/Resources<<>>",
              "1 0 1 rg 0 0 15 15 re f"),
       "<</ShadingType 2/ColorSpace/DeviceGray/Coords[120 0 200 0]/Function<</FunctionType "
       "2/Domain[0 1]/N 2>>>>",
       Stream("/Subtype/Form/BBox[0 0 200 150]/Group<</S/Transparency/CS/DeviceGray>>",
              "1 g 20 80 50 50 re f"),
       Stream("/FunctionType 4/Domain[0 1]/Range[0 1 0 1 0 1]", "{0 exch dup 2 div exch}\n")});
}

TEST(Pdf, ComesInAsPopplerDrawsItInEveryFormOfTheFile) {
  const std::string folder = MakeTestFolder();
  ASSERT_TRUE(JOV_Path(folder + "/a.svg").WriteFile(kArtwork, true));
  ASSERT_TRUE(JOV_Path(folder + "/sampler.pdf").WriteFile(MakeSampler(), true));
  // The commands are chained, so the first that fails ends the chain and RunOutside sees it. An
  // empty user password lets a file be opened without asking; only locked.pdf has a real one,
  // which is why the loop below leaves it out.
  RunOutside(
      "cd " + folder +
      " && rsvg-convert -f pdf a.svg > a.pdf && qpdf --object-streams=generate a.pdf packed.pdf"
      " && qpdf --linearize a.pdf linear.pdf && qpdf --encrypt '' x 256 -- a.pdf aes256.pdf"
      " && qpdf --encrypt '' x 128 --use-aes=y -- a.pdf aes128.pdf"
      " && qpdf --allow-weak-crypto --encrypt '' x 40 -- a.pdf rc4.pdf"
      " && qpdf --encrypt secret x 128 --use-aes=y -- a.pdf locked.pdf");
  for (const char* name : {"sampler", "a", "packed", "linear", "aes256", "aes128", "rc4"}) {
    const std::string file = folder + '/' + name + ".pdf";
    const ImportResult result = ImportInPlace(file);
    ASSERT_TRUE(result.IsWhole()) << name << ' ' << int(result.failure);
    EXPECT_LT(GetDifference(DrawOurs(*result.object), DrawWithPoppler(file)), 0.02) << name;
  }
  // The artwork paints six shapes, two of them under the clip, and one picture.
  EXPECT_EQ(GetCut(ImportFile(folder + "/a.pdf")).size(), 6u);
  EXPECT_EQ(ImportFile(folder + "/locked.pdf").failure, ImportFailure::kLocked);
}

TEST(Pdf, GoesOutAsTheCanvasShowsIt) {
  const std::string folder = MakeTestFolder(), file = folder + "/out.pdf";
  ASSERT_TRUE(JOV_Path(folder + "/a.svg").WriteFile(kArtwork, true));
  ASSERT_TRUE(JOV_Path(folder + "/sampler.pdf").WriteFile(MakeSampler(), true));
  const JOV_VektExportOptions options{.fPageWidth = 200.0 / 72, .fPageHeight = 150.0 / 72};
  // The SVG page already has its y running down from the top. The PDF page lies above zero when
  // its coordinates are kept, so ImportInPlace has to move it down by its height of 200 units.
  const ImportResult pages[] = {ImportFile(folder + "/a.svg"),
                                ImportInPlace(folder + "/sampler.pdf")};
  for (const ImportResult& page : pages) {
    ASSERT_TRUE(ExportByExtension(*page.object, file, options));
    // The check ends with an error code if the file's structure is faulty, which fails the test
    // even where Poppler would still draw the page.
    RunOutside("qpdf --check " + file);
    EXPECT_LT(GetDifference(DrawOurs(*page.object), DrawWithPoppler(file)), 0.02);
    EXPECT_EQ(GetCut(ImportFile(file)).size(), GetCut(page).size());
    EXPECT_FALSE(ExportByExtension(*page.object, folder + "/missing/out.pdf", options));
  }
}

// The two circles lie about 111 apart with radii of 40, so they share no point. Were they applied
// one after the other instead of together, nothing of the rectangle would be left. The half
// transparent end of the gradient makes the clip and the opacity work at once.
TEST(Pdf, AClipOfSeveralShapesHoldsOverWhatIsTranslucent) {
  const std::string file = MakeTestFolder() + "/out.pdf";
  const ImportResult page = ReadSvg(
      "<clipPath id='c'><circle cx='50' cy='50' r='40'/><circle cx='150' cy='99' "
      "r='40'/></clipPath>"
      "<linearGradient id='g'><stop/><stop offset='1' stop-opacity='.5'/></linearGradient>"
      "<rect width='250' height='190' fill='url(#g)' clip-path='url(#c)'/>");
  ASSERT_TRUE(
      ExportByExtension(*page.object, file, {.fPageWidth = 200.0 / 72, .fPageHeight = 150.0 / 72}));
  EXPECT_LT(GetDifference(DrawOurs(*page.object), DrawWithPoppler(file)), 0.02);
}

TEST(Pdf, PutsMarksInTheirPlace) {
  const std::string file = MakeTestFolder() + "/out.pdf";
  const ImportResult page = ReadSvg("<rect x='50' y='50' width='9' height='9'/>");
  const ImportResult marks = ReadSvg("<rect x='12.345' y='23.456' width='20' height='1.5'/>");
  ASSERT_TRUE(ExportByExtension(
      *page.object, file,
      {.fPageWidth = 200.0 / 72, .fPageHeight = 150.0 / 72, .pMarks = marks.object.get()}));
  // The marks come after the page's own objects, so they are leaf 1. The box is the rectangle's
  // own, and the narrow tolerance demands that enough decimals are written.
  ExpectBox(GetLeaves(ImportInPlace(file)).at(1), {12.345, 23.456, 32.345, 24.956}, 0.001);
}

// Neither the path ended by n nor the clip counts as a shape. With a user unit of 2, the 72 by 36
// rectangle is 144 by 72 points or 192 by 96 units, and the turn by 90 degrees swaps the sides.
// The stroke of 2 becomes 4 points, which is 16/3 units.
TEST(Pdf, CutsOnlyWhatIsPaintedAtItsTrueSize) {
  const ImportResult result =
      ReadPdf(MakePdf("0 0 9 9 re n 1 (odd) w 0 0 m 99 0 l 0 99 l W n 2 w 0 0 72 36 re B", "", {},
                      "/Rotate 90/UserUnit 2"));
  const auto cut = GetCut(result);
  ASSERT_EQ(cut.size(), 1u);
  EXPECT_NEAR(cut[0]->GetBounds().Width(), 96, 1e-6);
  EXPECT_NEAR(cut[0]->GetBounds().Height(), 192, 1e-6);
  EXPECT_NEAR(cut[0]->GetAppearance().strokeWidth, 16.0 / 3, 1e-6);
}

// All three greens are within 0.1 of 170 on a scale to 255. Were they kept apart, shapes of one
// colour would count as having three.
TEST(Pdf, HasOneColorWhereTheSameIsSaidWithMoreDigits) {
  const ImportResult result = ReadPdf(MakePdf(
      "1 .667 0 rg 0 0 9 9 re f 1 .66667 0 rg 20 0 9 9 re f 1 .6666667 0 rg 40 0 9 9 re f", ""));
  const auto cut = GetCut(result);
  ASSERT_EQ(cut.size(), 3u);
  EXPECT_EQ(cut[0]->GetAppearance().fillColor, cut[1]->GetAppearance().fillColor);
  EXPECT_EQ(cut[0]->GetAppearance().fillColor, cut[2]->GetAppearance().fillColor);
}

TEST(Pdf, CutsWhatAViewerShowsOfThePage) {
  const std::string black = "0 0 0 rg ", square = black + "30 30 72 72 re f ";
  const auto cuts = [](const std::string& content, const std::string& page) {
    std::vector<JOV_Rect<double>> boxes;
    const ImportResult result =
        ReadPdf(MakePdf(content, "", {}, page), {.flags = kKeepCoordinates});
    for (const JOV_VektObject* leaf : GetCut(result)) {
      // Takes the box that is left after clipping, and 0.75 turns document units back into the
      // points used in the page's content.
      const JOV_Rect<double> box = ClipArea::Around(*leaf).GetBounds(*leaf) * 0.75;
      boxes.push_back({std::round(box.left), std::round(box.top), std::round(box.right),
                       std::round(box.bottom)});
    }
    return boxes;
  };
  using Boxes = std::vector<JOV_Rect<double>>;
  const Boxes alone{{30, -102, 102, -30}};
  // The triangle is the subtle case: its box overlaps the page between 190 and 200, but at x = 200
  // its slanted side is still near y = -37, so the triangle itself misses the page. The crop box
  // given from 120,120 to 0,0 has its corners swapped and has to work as well. The last three are
  // white areas that cover all that is shown and are mere background.
  const std::pair<const char*, const char*> beside[] = {
      {"250 30 9 9 re f -90 30 72 72 re f 30 -99 m 99 -99 l S", ""},
      {"200 30 9 9 re f 190 -50 m 250 -50 l 250 30 l f", ""},
      {"150 30 9 9 re f", "/CropBox[120 120 0 0]"},
      {"110 110 99 9 re f", "/CropBox[0 0 900 105]"},
      {"1 1 1 rg 10 10 140 130 re f ", "/BleedBox[10 10 150 140]"},
      {"1 1 1 rg -20 -20 300 300 re f ", "/CropBox[10 10 150 140]"},
      {"1 1 1 rg 0 0 200 150 re W n -20 -20 300 300 re f ", ""}};
  for (const auto& [content, page] : beside) {
    // The white area has to be painted before the square, or it would cover it.
    const bool isBehind = std::string_view(content).starts_with("1 1 1");
    EXPECT_EQ(cuts(isBehind ? content + square : square + content, page), alone) << content;
  }
  // What goes on beyond the page ends at its edge, and what only misses it stays whole.
  EXPECT_EQ(cuts(black + "150 30 99 9 re f", ""), (Boxes{{150, -39, 200, -30}}));
  // The frame runs along the page's edge and both lines cross it, but all three have to remain.
  EXPECT_EQ(cuts("0 0 200 150 re S 9 w -1 30 m 201 30 l S 99 99 m 250 120 l S", "").size(), 3u);
  EXPECT_EQ(cuts(black + "-1 -1 m 100 151 l 201 -1 l f", ""), (Boxes{{-1, -151, 201, 1}}));
  // A picture that hangs over the edge is kept whole: 240 by 180 points from -15,-15 are 320 by
  // 240 units from -20, with the lower edge at 20.
  const ImportResult photo =
      ReadPdf(MakePdf("240 0 0 180 -15 -15 cm BI /W 1 /H 1 /CS /G /BPC 8 ID x EI"),
              {.flags = kKeepCoordinates});
  ExpectBox(GetLeaves(photo).at(0), {-20, -220, 300, 20}, 0.01);
}

TEST(Pdf, AnEmptyPageIsWhatIllustratorKeepsBesideIt) {
  const std::string square = "0 1 0 Xa 0 0 m 72 0 L 72 72 L 0 72 L f\n";
  const std::string rest = "%!PS-Adobe-3.0\n%%EndComments\n" + square + "%%Trailer\n%%EOF\n";
  // The marker tells the reader that packed data follows; the same text is also tried unpacked
  // below.
  const std::string packed = "%AI12_CompressedData" + Deflate(rest);
  const auto read = [](const std::string& content, const std::string& first,
                       const std::string& second) {
    return ReadPdf(MakePdf(content, "",
                           {Stream("", "%!PS-Adobe-3.0\n"), Stream("", first), Stream("", second)},
                           "/PieceInfo<</Illustrator<</Private<</AIMetaData 5 0 R/AIPrivateData1 6 "
                           "0 R/AIPrivateData2 7 0 R>>>>>>"));
  };
  // The private data is spread over numbered keys. Cutting at byte 50 splits the packed data
  // itself, so the pieces have to be joined before unpacking. In the second case a piece of
  // another kind comes first and must not hide the drawing.
  for (const auto& [first, second] : {std::pair(packed.substr(0, 50), packed.substr(50)),
                                      {"%AI7_Thumbnail\n", packed},
                                      {"", rest}}) {
    const ImportResult result = read("", first, second);
    ASSERT_TRUE(result.IsWhole());
    ASSERT_EQ(GetCut(result).size(), 1u);
    ExpectBox(GetCut(result)[0], {0, 0, 96, 96});
  }
  // A packed stream ends in a checksum of 4 bytes, so leaving out 9 takes some of the data too.
  EXPECT_TRUE(read("", "", packed.substr(0, packed.size() - 9)).IsDamaged());
  EXPECT_EQ(read("", "", "").failure, ImportFailure::kEmpty);
  // As soon as the page paints something, that is what counts: the box is the 9 point square, 12
  // units wide, and not the 96 of the private drawing.
  const ImportResult page = read("0 0 100 100 re W n 0 0 9 9 re f", "", packed);
  ExpectBox(page.object.get(), {0, 0, 12, 12});
}

TEST(Pdf, ReadsTablesWithShortLinesAndSpotColoursMeasuredInLab) {
  // The profile is empty, so only its range, with -128 to 127 for two of the components, tells
  // that the colours are Lab.
  std::string file =
      MakePdf("/S cs 1 scn 50 50 99 99 re f",
              "/ColorSpace<</S[/Separation/Aqua[/ICCBased 5 0 R]<</FunctionType 2/N 1/Domain[0 1]"
              "/C0[100 0 0]/C1[74.902 -33 -2]>>]>>",
              {Stream("/N 3/Range[0 100 -128 127 -128 127]", "")});
  EXPECT_EQ(GetFill(GetLeaves(ReadPdf(file)).at(0)), 0xBBC964u);
  const std::string space = "/ColorSpace<</S[/ICCBased 5 0 R]>>";
  // A profile names its own colour space at byte 16 and the space it converts to right behind.
  // Only the first decides: read as RGB, the same three numbers are limited to 1, 0, 0, which is
  // pure red. Red is the lowest byte of the expected values.
  for (const auto& [colors, fill] : {std::pair("Lab ", 0xBBC964u), {"RGB ", 0x0000FFu}})
    EXPECT_EQ(GetFill(GetLeaves(ReadPdf(MakePdf(
                                    "/S cs 74.902 -33 -2 sc 50 50 99 99 re f", space,
                                    {Stream("/N 3", std::string(16, ' ') + colors + "Lab ")})))
                          .at(0)),
              fill);
  // Takes the space before the line end out of each table entry, leaving 19 bytes instead of 20,
  // so entries cannot be found by multiplying. The objects come before the table, so all the
  // offsets stay right.
  for (size_t at;
       (at = file.find("0000 n \n")) != file.npos || (at = file.find(" f \n")) != file.npos;)
    file.erase(file.find(" \n", at), 1);
  EXPECT_EQ(GetCut(ReadPdf(file)).size(), 1u);
}

TEST(Pdf, OfPatternsAndShadingsOnlyTheOutlineIsCutAndOnlyOnce) {
  const std::string outline = "0 0 m 72 0 l 0 72 l h ", pattern = "/Pattern cs /T scn ";
  const auto read = [](const std::string& content) {
    return ReadPdf(
        MakePdf(
            content,
            "/XObject<</F 5 0 R>>/Pattern<</T 6 0 R/One 7 0 R/Big 9 0 R>>"
            "/Shading<</G 8 0 R/Mesh<</ShadingType 4/ColorSpace/DeviceGray>>>>",
            {Stream("/Subtype/Form/BBox[-50 -50 100 100]", "/G sh"),
             Stream("/PatternType 1/BBox[0 0 25 25]/XStep 25/YStep 25", "0 0 15 15 re B"),
             Stream("/PatternType 1/BBox[0 0 99 99]/XStep 99/YStep 99", "0 0 m 72 0 l 0 72 l f"),
             "<</ShadingType 2/ColorSpace/DeviceGray/Coords[0 0 72 0]"
             "/Function<</FunctionType 2/Domain[0 1]/N 1>>>>",
             Stream("/PatternType 1/BBox[0 0 99 99]/XStep 99/YStep 99",
                    "0 0 9 99 re f 20 0 9 99 re f")}),
        {.flags = kKeepCoordinates});
  };
  // Each of these has to give the triangle once, however often it is filled, stroked or shaded.
  // Pattern One is the exception in kind: its cell of 99 covers the whole 90 point square, so the
  // triangle drawn in the cell is cut and not the square, which would be 120 units wide. At 99.001
  // the next cells show by a thousandth of a point, which is to be ignored.
  for (const std::string& content :
       {pattern + outline + "f", pattern + outline + "B", outline + "W n /F Do",
        "q " + outline + "W n /F Do Q " + outline + "S", outline + "W n /G sh /G sh",
        "/G sh /F Do " + outline + "f", outline + "W n /Mesh sh",
        "/Mesh sh 0 0 999 999 re W n /Mesh sh " + outline + "f",
        "/Pattern cs /Big scn " + outline + "f", std::string("/Pattern cs /One scn 0 0 90 90 re f"),
        std::string("/Pattern cs /One scn 0 0 99.001 99.001 re f")}) {
    SCOPED_TRACE(content);
    const ImportResult result = read(content);
    ASSERT_EQ(GetCut(result).size(), 1u);
    ExpectBox(GetCut(result)[0], {0, -96, 96, 0});
  }
}

TEST(Pdf, AStrokeThatFadesToWhiteHasTheColourBetween) {
  const ImportResult result = ReadPdf(
      MakePdf("/Pattern CS /T SCN 0 0 m 72 0 l S",
              "/Pattern<</T<</PatternType 2/Shading<</ShadingType 2/ColorSpace/DeviceGray"
              "/Coords[0 0 72 0]/Function<</FunctionType 2/Domain[0 1]/N 1>>>>>>>>"));
  // The shading runs evenly from black to white, so halfway is 0.5, or 0x80 in each component.
  EXPECT_EQ(GetLeaves(result).at(0)->GetAppearance().GetStrokeColor().GetPacked() & 0xFFFFFF,
            0x808080u);
}

TEST(Pdf, LayersThatAreOffComeInHidden) {
  const ImportResult result = ReadPdf(
      MakePdf("/OC /On BDC 0 0 9 9 re f EMC q /OC /Off BDC 0 0 m 5 0 l 0 5 l W n /a BMC EMC "
              "0 0 8 8 re f Q 0 0 7 7 re f EMC 0 0 6 6 re f /X Do",
              "/Properties<</On 5 0 R/Off 6 0 R>>/XObject<</X 7 0 R>>",
              {"<</Name(S)>>", "<</Name<FEFF0058004C>>>",
               Stream("/Subtype/Form/OC<</OCGs[5 0 R 6 0 R]/P/AllOn>>", "0 0 5 5 re f")},
              "", "/OCProperties<</D<</OFF[6 0 R]>>>>"));
  EXPECT_TRUE(result.IsWhole());
  // Only the squares of 9 and 6 points are visible. The EMC after /a ends just that inner mark,
  // and Q does not end a layer, so the squares of 8 and 7 both belong to the layer that is off.
  // The form needs both layers on and is hidden as well.
  EXPECT_NEAR(GetCutLength(result), (36 + 24) * 96.0 / 72, 1e-6);
  ASSERT_EQ(result.object->GetChildren().size(), 4u);
  // The layer's name is stored as UTF-16 with a byte order mark.
  EXPECT_EQ(result.object->GetChild(1)->GetName(), "XL");
}

TEST(Pdf, HeedsBackdropsBoxesOfShadingsAndInksOfPhotos) {
  const std::string folder = MakeTestFolder();
  // The mask's backdrop is white, so the red square shows everywhere but in the 50 point square
  // that the group paints black. The shading is painted without a clip, and its own box alone
  // keeps it between 100 and 150.
  ASSERT_TRUE(
      JOV_Path(folder + "/a.pdf")
          .WriteFile(MakePdf("q /M gs 1 0 0 rg 0 0 90 90 re f Q /G sh",
                             "/ExtGState<</M<</SMask<</S/Luminosity/BC[1]/G 5 0 R>>>>>>"
                             "/Shading<</G 6 0 R>>",
                             {Stream("/Subtype/Form/BBox[0 0 200 150]/Group<</S/"
                                     "Transparency/CS/DeviceGray>>",
                                     "0 g 20 20 50 50 re f"),
                              "<</ShadingType 2/ColorSpace/DeviceGray/Coords[100 0 200 0]"
                              "/BBox[100 0 150 50]/Function<</FunctionType 2/Domain[0 1]/N 1>>>>"}),
                     true));
  // White, which is the same by every way of turning inks into light.
  RunOutside("cd " + folder +
             " && gs -q -sDEVICE=pdfwrite -dAutoFilterColorImages=false "
             "-dColorImageFilter=/DCTEncode -g2000x1500 -o photo.pdf -c '200 150 scale 256 256 8 "
             "[256 0 0 256 0 0] {4 string dup 0 rand 8 mod put} false 4 colorimage showpage'");
  for (const char* name : {"/a.pdf", "/photo.pdf"}) {
    const ImportResult result = ImportInPlace(folder + name);
    ASSERT_TRUE(result.IsWhole()) << name;
    EXPECT_LT(GetDifference(DrawOurs(*result.object), DrawWithPoppler(folder + name)), 0.02)
        << name;
  }
  // If the photo had been packed in another way, the comparison would pass without a JPEG ever
  // being read.
  EXPECT_THAT(*JOV_Path(folder + "/photo.pdf").ReadFile(), testing::HasSubstr("DCTDecode"));
}

TEST(Pdf, InksOfPhotosLookAsThoseOfShapes) {
  const ImportResult result =
      ImportFile(InSourceTree("tests/formats/cases/cmyk_jpeg_beside_shapes.pdf"));
  ASSERT_EQ(GetLeaves(result).size(), 3u);
  std::vector<uint32_t> colors;
  for (const JOV_VektObject* leaf : GetLeaves(result)) {
    const JOV_VektObjectImage* image = AsImage(*leaf);
    // Has to live as long as the pointer to its first pixel, which is used below.
    const JOV_Image pixels = image ? image->GetPicture()->Decode() : JOV_Image();
    const uint8_t* pixel = image ? pixels.GetPixelPtr(0, 0) : nullptr;
    // Packed with red in the lowest byte, as GetFill gives it, so that pictures and shapes can be
    // compared. The tolerance of 3 below allows for what JPEG loses.
    colors.push_back(image ? pixel[0] | pixel[1] << 8 | pixel[2] << 16 : GetFill(leaf));
  }
  for (const uint32_t color : colors)
    for (const int shift : {0, 8, 16})
      EXPECT_NEAR(color >> shift & 255, colors[0] >> shift & 255, 3);
}

TEST(Pdf, CountsItsClips) {
  // Two clips are in force when the square is painted, and the inner group's name has to say so.
  // The clip's outline comes last among the leaves, filled with white.
  const ImportResult result =
      ReadPdf(MakePdf("0 0 m 9 0 l 0 9 l W n 0 0 m 9 0 l 9 9 l W n 0 0 9 9 re f"));
  EXPECT_EQ(result.object->GetChild(0)->GetChild(0)->GetName(), "<clipped 2>");
  EXPECT_EQ(GetLeaves(result).back()->GetName(), "clippath");
  EXPECT_EQ(GetFill(GetLeaves(result).back()), 0xFFFFFFu);
}

TEST(Pdf, WritesPiercedHolesOneByOne) {
  const ImportResult page = ReadSvg("<rect x='9' y='9' width='96' height='96'/>");
  JOV_VektObject& shape = *GetLeaves(page).at(0);
  const JOV_VektPierceData holes{.dSpacing = 0.5};
  shape.SetPierceSettings(&holes);
  const auto file = JOV_VektObjectExporterPdf().ExportToMemory(*page.object, {});
  const ImportResult back = ReadPdf(file.value());
  // The outline is 4 inches long, and a hole every 0.5 inches makes 8, each of them a path of its
  // own.
  EXPECT_EQ(back.object->GetPathCount(), 8u);
  EXPECT_TRUE(GetLeaves(back).at(0)->HasStroke());
}

TEST(Pdf, TellsWhatIsMissing) {
  const std::string box = "0 0 9 9 re f ", object = "/XObject<</X 5 0 R>>";
  // Every case leaves exactly one shape to cut, whatever else goes wrong. Blank and invisible
  // texts are no loss, and unknown operators are none between BX and EX. In the case with Length
  // 10 the stream really has 13 characters; stopping at 10 would lose the f that paints the
  // square, so the real end has to be found. A form that draws itself has to be stopped and
  // reported.
  const std::pair<std::string, unsigned> cases[] = {
      {"\r\n" + MakePdf(box + "BT ( ) Tj 3 Tr (hidden) Tj ET"), 0},
      {MakePdf(box + "BT [(a) 9 (b)] TJ ET"), kGapText},
      {MakePdf(box + "[ 1 2"), kGapDamaged},
      {MakePdf(box + "/X Do", object,
               {Stream("/Subtype/Form/Filter/FlateDecode", "x\x9C" + std::string(99, '\xFF'))}),
       kGapParts},
      {MakePdf(box + "/X Do", object), kGapParts},
      {MakePdf(box + "/X Do", object, {Stream("/Subtype/Form/Filter/Foo", box)}), kGapParts},
      // "n", without a checksum and with a wrong one.
      {MakePdf(box + "/X Do", object,
               {Stream("/Subtype/Form/Filter/Fl", std::string("x\x9C\xCB\3\0", 5))}),
       0},
      {MakePdf(box + "/X Do", object,
               {Stream("/Subtype/Form/Filter/Fl", std::string("x\x9C\xCB\3\0abcd", 9))}),
       kGapParts},
      {MakePdf("/X Do", object, {"<</Subtype/Form/Length 10>>stream\n" + box + "\nendstream"}), 0},
      {MakePdf(box + "1 2 l3"), kGapParts},
      {MakePdf(box + "1 l"), kGapParts},
      {MakePdf(box + "1 2"), kGapDamaged},
      {MakePdf(box + "BX 1 new EX /a BMC EMC 1 i"), 0},
      {MakePdf(box, "", {}, "/Annots[<</Subtype/Link>>]"), 0},
      {MakePdf(box, "", {}, "/Annots[<</Subtype/Ink>>]"), kGapParts},
      {MakePdf("/Pattern cs /T scn " + box, "/Pattern<</T 5 0 R>>",
               {Stream("/PatternType 1/BBox[0 0 .01 .01]/XStep .01/YStep .01", box)}),
       kGapLooks},
      {MakePdf("0 0 m 9 0 l 0 9 l W n /G sh", "/Shading<</G 5 0 R>>"), kGapLooks},
      {MakePdf(box + "BT 7 Tr (a) Tj ET 0 0 99 99 re f"), kGapText},
      {MakePdf("/X Do", object, {Stream("/Subtype/Form", box + "/X Do /X Do")}), kGapParts},
      {MakePdf(
           box + "/X Do", object,
           {Stream("/Subtype/Image/Width 1/Height 1/ColorSpace/DeviceGray/Filter/JPXDecode", "x")}),
       kGapPictures}};
  for (const auto& [file, gaps] : cases) {
    const ImportResult result = ReadPdf(file);
    EXPECT_EQ(GetCut(result).size(), 1u) << file;
    EXPECT_EQ(result.gaps, gaps) << file;
  }
  EXPECT_EQ(ReadPdf(MakePdf("")).failure, ImportFailure::kEmpty);
  EXPECT_EQ(ReadPdf(MakePdf("", "", {}, "/Annots[<</Subtype/Ink>>]")).failure,
            ImportFailure::kEmpty);
  // Pages count from 0, so the only page is number 0.
  EXPECT_EQ(ReadPdf(MakePdf(box), {.page = 1}).failure, ImportFailure::kDamaged);
  EXPECT_EQ(ReadPdf(MakePdf(box).substr(0, 200)).failure, ImportFailure::kDamaged);
}

TEST(Pdf, ShowsTheRowsThatThereAreOfAPicture) {
  const std::string whole =
      "/Subtype/Image/Width 2/Height 4/ColorSpace/DeviceGray/BitsPerComponent 8";
  const std::string finer = "/Width 4/Height 8/ColorSpace/DeviceGray/BitsPerComponent 8";
  const auto read = [](const std::vector<std::string>& objects,
                       const std::string& paint = "/X Do") {
    return ReadPdf(MakePdf("75 0 0 75 0 0 cm " + paint, "/XObject<</X 5 0 R>>", objects),
                   {.flags = kKeepCoordinates});
  };
  // Each case has data for half of the rows: "abcde" fills two rows of two and starts a third,
  // which is dropped. What is left is the upper half, from -100 to -50. It makes no difference
  // whether the picture or its mask is short, or whether they differ in size.
  const ImportResult cases[] = {
      read({Stream(whole, "abcde")}),
      read({Stream(whole + "/SMask 6 0 R", "abcdefgh"), Stream(whole, "abcde")}),
      read({Stream(whole + "/SMask 6 0 R", "abcde"), Stream(finer, std::string(32, 'a'))}),
      read({Stream(whole + "/Mask 6 0 R", "abcdefgh"),
            Stream("/Width 8/Height 8/ImageMask true/BitsPerComponent 1", "abcd")}),
      read({Stream("/Subtype/Image/Width 8/Height 4/ImageMask true/BitsPerComponent 1", "ab")}),
      read({}, "BI /W 2 /H 4 /BPC 8 /CS /G /F /AHx ID 6162636465> EI")};
  for (const ImportResult& result : cases) {
    SCOPED_TRACE(&result - cases);
    EXPECT_EQ(result.gaps, kGapParts);
    ASSERT_EQ(GetLeaves(result).size(), 1u);
    ExpectBox(GetLeaves(result)[0], {0, -100, 100, -50});
  }

  // Writers that miss the last byte are common, and nothing is to be seen of it.
  const ImportResult almost = read({Stream(whole, "abcdefg")});
  EXPECT_TRUE(almost.IsWhole());
  // The missing byte is the last pixel of the last row. It takes the value of the pixel above it,
  // where "ef" is the third row.
  EXPECT_EQ(*AsImage(*GetLeaves(almost).at(0))->GetPicture()->Decode().GetPixelPtr(1, 3), 'f');
}

TEST(Pdf, ShowsTheRowsThatThereAreOfAPhoto) {
  JOV_Image photo;
  ASSERT_TRUE(photo.Create(64, 64, 24));
  // Gives values from 200 to 240, uneven enough that the data is spread over the file.
  for (size_t i = 0; i < photo.GetSize(); ++i) photo.GetData()[i] = uint8_t(200 + i * i % 41);
  const std::string data = JOV_ImageJpg::WriteJpegMemory(photo, 90);
  for (const char* space : {"RGB", "Gray"}) {
    const ImportResult result = ReadPdf(
        MakePdf("48 0 0 48 0 0 cm /X Do", "/XObject<</X 5 0 R>>",
                {Stream("/Subtype/Image/Width 64/Height 64/BitsPerComponent 8/Filter/DCTDecode"
                        "/ColorSpace/Device" +
                            std::string(space),
                        data.substr(0, data.size() * 2 / 3))}),
        {.flags = kKeepCoordinates});
    EXPECT_EQ(result.gaps, kGapParts);
    ASSERT_EQ(GetLeaves(result).size(), 1u);
    ExpectBox(GetLeaves(result)[0], {0, -64, 64, -32});
    const JOV_Image rows = AsImage(*GetLeaves(result)[0])->GetPicture()->Decode();
    // The photo has nothing below 200, so a dark or grey value in the last row would mean that
    // rows the decoder merely filled in were kept.
    for (long x = 0; x < 64; ++x) EXPECT_GT(*rows.GetPixelPtr(x, rows.GetHeight() - 1), 150);
  }
}

TEST(Pdf, GivesAPageWithoutItsPicturesOrAsOne) {
  const auto countPictures = [](const ImportResult& result) {
    return std::ranges::count_if(GetLeaves(result),
                                 [](auto* leaf) { return AsImage(*leaf) != nullptr; });
  };
  EXPECT_EQ(countPictures(ReadPdf(MakeSampler())), 1);
  EXPECT_EQ(countPictures(ReadPdf(MakeSampler(), {.flags = kWithoutPictures})), 0);
  const ImportResult picture = ReadPdf(MakePdf("0 0 72 36 re f"), {.flags = kAsPicture});
  EXPECT_EQ(countPictures(picture), 1);
  // A picture has whole pixels, so its size may be off by a fraction of a unit.
  ExpectBox(picture.object.get(), {0, 0, 96, 48}, 0.5);
}

TEST(Pdf, MapsCodesToCharacters) {
  JOV_PDFParser_Font font;
  // The last range covers over four thousand million codes, so it must not be written out one by
  // one.
  font.m_CMap.ParseText(
      "begincodespacerange<0000><FFFF>endcodespacerange beginbfchar <0003> <0020> endbfchar "
      "beginbfrange <0024><0026><0041> <0030> <0031> [<0061> <007A>] <0100> <FFFFFFFF> <0100> "
      "endbfrange");
  // The length is given because the text contains zeros. Code 3 is the space, 0x25 is the second
  // of the range from A, and 0x31 takes the second entry of the list, z. Code 0 gives nothing,
  // 0x50 is in no range and stands for itself, and the single byte left at the end is dropped.
  EXPECT_EQ(font.Decode(std::string_view("\0\3\0\x25\0\0\0\x31\0\x50\0", 11)), U" BzP");
  JOV_PDFParser_CMap japanese;
  ASSERT_TRUE(japanese.LoadPredefinedCMap("Japan1"));
  EXPECT_EQ(japanese.Map(843), U'あ');
  // The name picks a table to load, so one that leads to another folder is refused.
  EXPECT_FALSE(japanese.LoadPredefinedCMap("../Japan1"));
}

TEST(Pdf, TextsAreReportedWithTheirFontAndPlace) {
  const std::string file = MakePdf(
      "BT /F 9.5 Tf 50 Tz 2 0 0 2 10 100 Tm 5 -12 TD (one) Tj T* [(t) -20 <776F>] TJ ET "
      "BT 3 4 (new) \" ET",
      "/Font<</F<</Subtype/TrueType/BaseFont/ABCDEF+Sign/FontDescriptor<</Ascent 750/FontFile3 5 0 "
      "R>>>>>>",
      {Stream("/Subtype/OpenType", "OTTO")});
  pdf::Document document;
  ASSERT_EQ(document.Open(file), ImportFailure::kNone);
  ObjectBuilder builder;
  JOV_PDFParser parser(document, builder, false);
  using Shown = std::tuple<std::u32string, double, double, double>;
  std::vector<Shown> shown;
  // Has to be set before the page is parsed, since it is called for each piece of text on the way.
  // The size of 9.5 is halved by the horizontal scale of 50, and both last into the second text
  // object. The six letters before the plus sign are not part of the font's name.
  parser.m_OnText = [&](const auto& text, const auto& font, const std::u32string& characters) {
    const JOV_Point<double> start = text.m_Matrix.Map(text.m_Line);
    shown.emplace_back(characters, start.x, start.y, text.m_dCharSpacing);
    EXPECT_EQ(text.m_dFontSize * text.m_dHorizontalFactor, 4.75);
    EXPECT_EQ(font.m_strName, "Sign");
    EXPECT_EQ(font.m_Descriptor.m_dAscent, 750);
    EXPECT_EQ(font.m_Descriptor.m_strFontFileType + font.m_Descriptor.m_FontFile.GetBytes(),
              "OpenTypeOTTO");
  };
  parser.ParsePage(document.GetPages().at(0));
  // The matrix doubles the move by 5,-12, so "one" starts at 10 + 10, 100 - 24. TD also sets the
  // line height to 12, so the next line is 24 lower, at 52. The second text object starts again
  // from the origin but keeps the line height, giving -12; the quote operator sets the character
  // spacing to 4.
  EXPECT_EQ(shown,
            std::vector<Shown>({{U"one", 20, 76, 0}, {U"two", 20, 52, 0}, {U"new", 0, -12, 4}}));
}

/// Nobody knows its password.
std::string MakeLockedPdf(const std::string& lock, const std::string& id = "(a)",
                          const std::string& content = "") {
  std::string file = MakePdf(content, "", {"<</Filter/Standard" + lock + ">>"});
  // The last >> closes the trailer, which lies behind the table, so inserting there moves nothing
  // that an offset points to.
  return file.insert(file.rfind(">>"), "/Encrypt 5 0 R/ID[" + id + "]");
}

TEST(Pdf, ALockWithoutItsKeysIsDamage) {
  const std::string key(48, 'k'), keys = "/P -4/O(" + key + ")/U(" + key + ")";
  const std::string longKeys = keys + "/OE(" + key + ")/UE(" + key + ")";
  EXPECT_EQ(ReadPdf(MakeLockedPdf("/V 2/R 3/Length 128" + keys)).failure, ImportFailure::kLocked);
  // Here the lock itself is unusable: a negative length, /Perms missing or too short, one-byte
  // keys, or no version. The caller must not be told to ask for a password then, since no password
  // would help.
  for (const std::string& lock :
       {"/V 2/R 3/Length -8" + keys, "/V 5/R 6" + longKeys, "/V 5/R 6/Perms(short)" + longKeys,
        std::string("/V 1/R 2/P -4/O(a)/U(b)"), "/R 2" + keys})
    EXPECT_EQ(ReadPdf(MakeLockedPdf(lock)).failure, ImportFailure::kDamaged) << lock;
  // The first part of the file's ID goes into the key, so an empty ID is damage too.
  EXPECT_EQ(ReadPdf(MakeLockedPdf("/V 1/R 2" + keys, "")).failure, ImportFailure::kDamaged);
}

TEST(Pdf, KeysAndPalettesMayBeginAsTextsInUtf16Do) {
  // Palettes and keys are plain bytes even if they begin like a UTF-16 text. Converting them would
  // lose the first two bytes and shift the rest: colour 0 is made of bytes 1 to 3, and colour 1 of
  // 2, 3, 4, which is 0x040302 with red lowest.
  for (const auto& [palette, first] :
       {std::pair("\xFE\xFF\1\2\3\4", 0x01FFFEu), {"\xFF\xFE\1\2\3\4", 0x01FEFFu}}) {
    const ImportResult result =
        ReadPdf(MakePdf("/I cs 0 sc 0 0 9 9 re f 1 sc 9 0 9 9 re f",
                        std::string("/ColorSpace<</I[/Indexed/DeviceRGB 1(") + palette + ")]>>"));
    EXPECT_EQ(GetFill(GetLeaves(result).at(0)), first);
    EXPECT_EQ(GetFill(GetLeaves(result).at(1)), 0x040302u);
  }
  struct Lock {
    std::string mark, id, userKey, content;
  };
  for (const auto& [mark, id, userKey, content] :
       {Lock{"\xFE\xFF", "21168",
             "FEFFA41CDA29B22AB4F5BECA8DAFD8DB82DA166CB6587D7D6FE59A36703B5B0C",
             "\x45\xCE\x12\x46\x70\xBC\x2A\x1B\x6C\x35\x17\x31"},
        Lock{"\xFF\xFE", "00000000009248",
             "FFFE3175320FFAC09FB9D680727E8C33605159AF84BDE740A7359C3F73B3519D",
             "\x81\xB5\xC9\x38\x2F\x8A\xD4\xE2\xEF\x74\x67\xF0"}}) {
    // The mark and 30 letters make the 32 bytes that this kind of lock needs. Both this and the ID
    // go into the key that opens the file with an empty password, so a single byte changed in
    // either would make the user key fail to match.
    const std::string ownerKey = mark + std::string(30, 'k');
    const ImportResult result = ReadPdf(MakeLockedPdf(
        "/V 1/R 2/P -4/O(" + ownerKey + ")/U<" + userKey + ">", "(" + mark + id + ")", content));
    ASSERT_TRUE(result.IsWhole()) << userKey << ' ' << int(result.failure);
    EXPECT_EQ(GetCut(result).size(), 1u);
  }
}

TEST(Pdf, DamagedFilesAreHarmless) {
  const std::string key(48, 'k');
  const std::string sampler = MakeSampler(),
                    locked = MakeLockedPdf("/V 5/R 6/Length 256/P -4/O(" + key + ")/U(" + key +
                                           ")/OE(" + key + ")/UE(" + key + ")/Perms(" + key + ")");
  Fuzzer fuzzer;
  for (int run = 0; run < 600; ++run) {
    // The first 400 runs damage the sampler and the rest the locked file, so that reading the lock
    // is tried as well.
    const std::string& valid = run < 400 ? sampler : locked;
    // Most keep their length, or no object would be found at all.
    std::string file = run % 4 ? valid : fuzzer.Next(valid);
    // Three runs in four overwrite four characters in place with digits or signs that have a
    // meaning in PDF, which changes numbers, references and brackets while the offsets stay right.
    for (int i = 0; run % 4 && i < 4; ++i)
      file[fuzzer.Below(file.size())] = "0123456789 -/[]<>R"[fuzzer.Below(18)];
    // The result does not matter here; reading only has to come to an end without a crash.
    ReadPdf(file);
  }
}

}  // namespace
