/*
 * Feeds small PostScript programs to the importer and checks the shapes, colours, gaps and
 * failures it reports, and sends drawings through the EPS exporter and back. Most programs pass
 * through ReadPs, and GetCut or GetLeaves then picks the objects to be measured. Program lengths
 * are in points and results in units of 1/96 inch, so 72 becomes 96, and packed fills hold red in
 * the lowest byte. The comparisons of whole drawings also run Ghostscript, and one needs
 * rsvg-convert, sed and pdftops as well.
 */
#include "document/pictures/image_object.h"
#include "formats/drawings.h"
#include "formats/format_table.h"
#include "formats/outside_renderer.h"
#include "formats/postscript/importer.h"
#include "support/fuzzer.h"

namespace {

// The spaces at both ends let it be joined to other program text without fusing tokens. It sets no
// colour, so it takes whatever the program before it has chosen.
constexpr char kBox[] = " 0 0 72 72 rectfill ";

// The header has no EPSF mark, so the program counts as a document with pages. Tests of placed
// drawings write their own header and call the importer directly.
ImportResult ReadPs(const std::string& program, ImportOptions options = {}) {
  return JOV_VektObjectImporterPs().ImportBuffer("%!PS-Adobe-3.0\n" + program, options);
}

// Returns the PNG that Ghostscript writes to standard output, at 144 dpi or two pixels to a point.
// The options must come before the file name, as Ghostscript applies them only to files named
// after them.
std::string DrawWithGhostscript(const std::string& file, const std::string& options) {
  return RunOutside("gs -q -dBATCH -dNOPAUSE -dGraphicsAlphaBits=4 -sDEVICE=png16m -r144 -o - " +
                    options + " " + file);
}

TEST(Eps, PagesComeOneByOneExceptInDrawingsToBePlaced) {
  const std::string pages =
      "1 0 0 setrgbcolor 0 0 9 9 rectfill showpage 0 0 99 9 rectfill showpage";
  JOV_VektObjectImporterPs importer;
  EXPECT_EQ(importer.GetPageCount("%!PS-Adobe-3.0\n" + pages), 2);
  // Whatever follows the last showpage counts as a further page, even if it breaks off inside a
  // string.
  EXPECT_EQ(importer.GetPageCount("%!PS-Adobe-3.0\n" + pages + " 1 (cut off"), 3);
  // The blank lines put the page comments far from the header, so a look at the start of the file
  // alone would miss them.
  const std::string apart =
      "%!PS-Adobe-3.0\n%%EndComments\n%%Page: 1 1\n" + std::string(9000, '\n');
  EXPECT_EQ(importer.GetPageCount(apart + "showpage\n%%Page: 2 2\nshowpage\n"), 2);
  // The widths tell the pages apart: 9 points give 12 and 99 give 132. The second page is black
  // because showpage resets the colour that the first one set.
  for (const auto& [page, width] : {std::pair(0, 12), {1, 132}}) {
    const ImportResult result = ReadPs(pages, {.page = page});
    ASSERT_EQ(GetCut(result).size(), 1u);
    ExpectBox(GetCut(result)[0], {0, 0, double(width), 12});
    EXPECT_EQ(GetFill(GetCut(result)[0]), page == 0 ? 0x0000FFu : 0u);
  }
  // With EPSF in the header the same program is a single page, and showpage no longer parts its
  // two rectangles.
  const std::string placed = "%!PS-Adobe-3.0 EPSF-3.0\n" + pages;
  EXPECT_EQ(importer.GetPageCount(placed), 1);
  EXPECT_EQ(GetCut(importer.ImportBuffer(placed)).size(), 2u);
}

// A white rectangle that fills the bounding box is taken for paper and left out, so one cut
// remains. In a box of 300 by 300 the same rectangle is a shape of its own, which makes two.
TEST(Eps, AWhitePageIsKnownByABoxAtTheEnd) {
  const std::string program = "%!PS-Adobe-3.0 EPSF-3.0\n%%BoundingBox: (atend)\n%%EndComments\n" +
                              std::string(9000, '\n') +
                              "1 setgray 0 0 200 100 rectfill 0 setgray 9 9 72 72 rectfill\n";
  for (const auto& [box, cuts] : {std::pair("0 0 200 100", 1u), {"0 0 300 300", 2u}})
    EXPECT_EQ(GetCut(JOV_VektObjectImporterPs().ImportBuffer(
                         program + "%%Trailer\n%%BoundingBox: " + box + "\n%%EOF\n"))
                  .size(),
              cuts)
        << box;
}

// Five bytes arrive for four rows of two, so two rows are complete and the odd byte is dropped.
// The picture is 75 points or 100 units high, and its upper half reaches from -100 to -50, as y
// runs downwards from the PostScript origin.
TEST(Eps, ShowsTheRowsThatThereAreOfAPicture) {
  const ImportResult result = ReadPs(
      "75 75 scale << /ImageType 1 /Width 2 /Height 4 /BitsPerComponent 8 /Decode [0 1] "
      "/ImageMatrix [2 0 0 -4 0 4] /DataSource (6162636465>) /ASCIIHexDecode filter >> image",
      {.flags = kKeepCoordinates});
  EXPECT_EQ(result.gaps, kGapParts);
  ASSERT_EQ(GetLeaves(result).size(), 1u);
  ExpectBox(GetLeaves(result)[0], {0, -100, 100, -50});
}

TEST(Eps, ComesInAsGhostscriptDrawsItWhoeverWroteIt) {
  const std::string folder = MakeTestFolder();
  // All three EPS files start from this one drawing, each made by a different writer. For Poppler,
  // sed first puts a plain colour in place of the gradients.
  ASSERT_TRUE(JOV_Path(folder + "/a.svg").WriteFile(kArtwork, true));
  // Poppler makes thin strips of gradients, whose smoothed edges let the paper shine through.
  RunOutside(
      "cd " + folder +
      " && rsvg-convert -f eps a.svg > cairo.eps && rsvg-convert -f pdf a.svg > a.pdf"
      " && gs -q -sDEVICE=eps2write -o gs.eps a.pdf"
      " && sed 's/url(#[ab])/teal/' a.svg | rsvg-convert -f pdf | pdftops -eps - poppler.eps");
  for (const char* name : {"/cairo.eps", "/poppler.eps", "/gs.eps"}) {
    const ImportResult result = ImportInPlace(folder + name);
    ASSERT_TRUE(result.IsWhole()) << name << " " << result.gaps;
    // The reference is Ghostscript's view of the same EPS file, not of the SVG, so faults of the
    // converting tools don't count against the importer.
    EXPECT_LT(
        GetDifference(DrawOurs(*result.object), DrawWithGhostscript(folder + name, "-dEPSCrop")),
        0.02)
        << name;
  }
  EXPECT_EQ(GetCut(ImportFile(folder + "/cairo.eps")).size(), 6u);
}

TEST(Eps, GoesOutAsTheCanvasShowsIt) {
  const std::string folder = MakeTestFolder(), file = folder + "/out.eps";
  ASSERT_TRUE(JOV_Path(folder + "/a.svg").WriteFile(kArtwork, true));
  const ImportResult page = ImportFile(folder + "/a.svg");
  unsigned warning = 0;
  // The page size is given in inches, hence the division: 200 by 150 points.
  const JOV_VektExportOptions options{
      .fPageWidth = 200.0 / 72, .fPageHeight = 150.0 / 72, .pWarning = &warning};
  // The opaque run has to come first, because nothing here sets the warning back to zero between
  // the runs.
  for (const double opacity : {1.0, 0.4}) {
    page.object->SetFillAlpha(opacity);
    ASSERT_TRUE(ExportByExtension(*page.object, file, options));
    EXPECT_LT(GetDifference(DrawOurs(*page.object), DrawWithGhostscript(file, "-dEPSCrop")), 0.02);
    // The count holds even where a picture was written, since an unchanged file is read from the
    // drawing that comes along with it.
    EXPECT_EQ(GetCut(ImportFile(file)).size(), GetCut(page).size());
    EXPECT_EQ(warning != 0, opacity < 1) << "a picture in place of outlines";
  }
  EXPECT_FALSE(ExportByExtension(*page.object, folder + "/missing/out.eps", options));
}

TEST(Eps, WhatIsSeeThroughOnOneColourKeepsItsOutline) {
  // Lettering on a panel, with a line that lies on several colours or on one.
  const std::string panel =
      "<g clip-path='url(#c)'><rect width='90' height='90' fill='blue'/>"
      "<rect x='10' y='10' width='60' height='60' fill='red' opacity='.5'/></g>"
      "<clipPath id='c'><rect width='80' height='80'/></clipPath><path d='M20 20h9v9z'/>";
  // The line is moved by 12 and so runs from 42 to 72 or to 52. The red square ends at 70, so the
  // longer line lies on purple and blue and needs a picture, while the shorter one stays on purple
  // and can be given one solid colour.
  for (const auto& [x, pictures] : {std::pair(60, 1u), {40, 0u}}) {
    const ImportResult page =
        ReadSvg(panel + "<path d='M30 50H" + std::to_string(x) +
                "' stroke='lime' stroke-width='9' stroke-opacity='.5' transform='translate(12)'/>");
    unsigned warning = 0;
    const JOV_VektExportOptions options{.pWarning = &warning};
    std::string file =
        *FindExportFormat("a.eps")->makeExporter()->ExportToMemory(*page.object, options);
    EXPECT_EQ(warning != 0, pictures > 0);
    file.insert(file.find("%%EndPageSetup"), "%\n");  // so that the page itself is read
    const ImportResult back = JOV_VektObjectImporterPs().ImportBuffer(file);
    std::vector<JOV_VektObject*> images;
    back.object->CollectVisibleImages(images);
    EXPECT_EQ(images.size(), pictures);
    // Where a picture was needed, its part of the page no longer has outlines whose colours could
    // be compared.
    if (pictures) continue;
    const auto cut = GetCut(back);
    ASSERT_EQ(cut.size(), 4u);
    // Half of red over blue gives 80 00 80. Half of lime over that gives 40 80 40, which the line
    // must have as its own opaque colour.
    EXPECT_EQ(GetFill(cut[1]), 0x800080u);
    EXPECT_EQ(cut[3]->GetAppearance().strokeColor.GetPacked() & 0xFFFFFF, 0x408040u);
  }
}

// The path has 12,000 segments, but only the points up to (35, 35) lie within the circle of radius
// 50. Clipping so long a path must not make the exporter fall back to a picture.
TEST(Eps, ACroppedMapKeepsItsOutlines) {
  std::string map = "<clipPath id='c'><circle r='50'/></clipPath><path clip-path='url(#c)' d='M0 0";
  for (int i = 0; i < 12'000; ++i) map += "L" + std::to_string(i % 60) + " " + std::to_string(i);
  unsigned warning = 0;
  // The imported drawing is a temporary that lives until the end of this statement, so the
  // exporter may use it only during the call.
  FindExportFormat("a.eps")->makeExporter()->ExportToMemory(*ReadSvg(map + "'/>").object,
                                                            {.pWarning = &warning});
  EXPECT_EQ(warning, 0) << "a picture in place of outlines";
}

// Only the drawing that comes along sets the second rectangle apart by its id, so one cut is
// counted. An inserted comment line leaves the page as it was but makes the importer read the page
// itself, where both rectangles are plain shapes.
TEST(Eps, TheDrawingThatComesAlongCountsOnlyInAnUnchangedFile) {
  const ImportResult page =
      ReadSvg("<rect width='9' height='9'/><rect id='a.P2CP' width='99' height='9'/>");
  const FileFormat& format = *FindExportFormat("a.eps");
  std::string file = *format.makeExporter()->ExportToMemory(*page.object, {});
  // Takes the file by reference, so the second call sees the inserted line.
  const auto countCuts = [&] { return GetCut(format.makeImporter()->ImportBuffer(file)).size(); };
  EXPECT_EQ(countCuts(), 1);
  file.insert(file.find("%%EndPageSetup"), "%\n");
  EXPECT_EQ(countCuts(), 2);
}

// The fill and the stroke share one path, as grestore brings it back, and must become one object.
// Its width of 96 is that of the bare triangle: the circle would have cut it to 80, and half the
// stroke on each side would have widened it. The stroke of 3 points becomes 4.
TEST(Eps, CutsEachOutlineOnceAtItsTrueSizeAndNoClip) {
  const ImportResult result = ReadPs(
      "36 36 30 0 360 arc clip newpath 0 0 moveto 72 0 lineto 0 36 lineto closepath "
      "gsave 1 0 0 setrgbcolor fill grestore 3 setlinewidth stroke");
  const auto cut = GetCut(result);
  ASSERT_EQ(cut.size(), 1u);
  EXPECT_NEAR(cut[0]->GetBounds().Width(), 96, 1e-6);
  EXPECT_EQ(GetFill(cut[0]), 0x0000FFu);
  EXPECT_NEAR(cut[0]->GetAppearance().strokeWidth, 4, 1e-6);
}

// Each entry ends up as blue. In the first, the procedure turns the tint 1 into 0 0 1 by rolling
// it behind two zeros; in the palette, entry 1 is the second group of three bytes. The last uses
// an Illustrator operator that the program never defines.
TEST(Eps, PaintsInSpotAndPaletteColours) {
  for (const std::string color :
       {"[/Separation (Sky) /DeviceRGB {0 0 3 -1 roll}] setcolorspace 1 setcolor",
        "[/DeviceN [/a /b] /DeviceRGB {0 3 1 roll}] setcolorspace 0 1 setcolor",
        "[/Indexed /DeviceRGB 1 <FF00000000FF>] setcolorspace 1 setcolor", "0 0 1 (Sky) 0 1 Xx"})
    EXPECT_EQ(GetFill(GetCut(ReadPs(color + kBox)).at(0)), 0xFF0000u) << color;
}

// The triangle in the non-printing block would make the drawing 500 points wide, so the box shows
// that it was left out. The two outlines between *u and *U form one object with two paths.
TEST(Eps, ReadsIllustratorDrawingsWithoutTheirPrologue) {
  const ImportResult result = ReadPs(
      "%%BeginSetup\nAdobe_level2_AI5 /initialize get exec\n%%EndSetup\n"
      "%AI5_Begin_NonPrinting\n0 0 m 500 0 l 0 500 l f\n%AI5_End_NonPrinting--\n"
      "0 1 0 Xa 0 G *u 0 0 m 72 0 L 72 72 L 0 72 L b 9 9 m 9 30 30 30 v 30 9 L b *U");
  const auto cut = GetCut(result);
  ASSERT_EQ(cut.size(), 1u);
  EXPECT_EQ(cut[0]->GetPathCount(), 2u);
  EXPECT_TRUE(cut[0]->HasStroke());
  ExpectBox(cut[0], {0, 0, 96, 96});
}

// Each opening leaves a path that is a guide or a clip. Were it not dropped there, the next fill
// would take it in and the path count would be 2.
TEST(Eps, WithoutAPrologueGuidesAndClipsAreNotCutWithTheNextPath) {
  for (const std::string before : {"0 -99 m 0 999 L (N) * ", "-9 -9 mo 99 -9 li 0 99 li cp clp ",
                                   "-9 0 mo 99 0 li 0 99 li eclp "}) {
    const ImportResult result = ReadPs(before + "0 0 m 72 0 L 72 72 L f");
    ASSERT_EQ(GetCut(result).size(), 1u) << before;
    EXPECT_EQ(GetCut(result)[0]->GetPathCount(), 1u) << before;
  }
  const ImportResult clipped = ReadPs("0 0 9 0 360 arc clip" + std::string(kBox));
  // A clip that is not cut still has to be kept, as the mask beside the shape it limits.
  EXPECT_EQ(clipped.object->GetChild(0)->GetChild(1)->GetName(), "<ClipMask>");
}

// Neither img nor beginimage is defined, so the importer has to find size and data from the
// dictionary and the binary comments. The second program has no end mark after its hex digits.
TEST(Eps, ReadsAnnouncedPicturesWhoseProcedureIsMissing) {
  // Two pixels, red and blue, a component at a time.
  const std::string announcement = "\n%%BeginBinary: 1\n", end = "\n%%EndBinary\n";
  for (const std::string& program :
       {"/Adobe_AGM_Image << /AGMIMG_fl currentfile /ASCIIHexDecode filter >> def "
        "<< /W 2 /H 1 /M [2 0 0 -1 0 1] >>" +
            announcement + "img\nFF00 0000 00FF>",
        "/data currentfile /ASCIIHexDecode filter def "
        "<< /Width 2 /Height 1 /DataSource {data 2 string readstring pop} >>" +
            announcement + "beginimage\nFF00 0000 00FF"}) {
    // The box after grestore shows that reading goes on properly behind the data. The picture is
    // 36 points high, so it fills the lower half of that box, from 48 to 96.
    const ImportResult result = ReadPs("gsave 72 36 scale " + program + end + "grestore" + kBox);
    ASSERT_TRUE(result.IsWhole()) << program;
    ASSERT_EQ(GetLeaves(result).size(), 2u);
    ExpectBox(GetLeaves(result)[0], {0, 48, 96, 96});
    const JOV_Image pixels = AsImage(*GetLeaves(result)[0])->GetPicture()->Decode();
    // Decoded pixels have red first and blue third, so these checks also fail if the components
    // are taken as interleaved.
    EXPECT_EQ(pixels.GetPixelPtr(0, 0)[0], 255);
    EXPECT_EQ(pixels.GetPixelPtr(1, 0)[0], 0);
    EXPECT_EQ(pixels.GetPixelPtr(1, 0)[2], 255);
  }
}

TEST(Eps, AStrokeClipsToWhatItCovers) {
  // The shading fills whatever the clip leaves open, so the length cut is that of the clip's
  // outline. The factor turns it back into points.
  const auto getLength = [](const std::string& path) {
    return GetCutLength(ReadPs("12 setlinewidth " + path +
                               " strokepath clip <</ShadingType 2/ColorSpace/DeviceGray/Coords[0 0 "
                               "9 0]/Function<</FunctionType 2/Domain[0 1]/N 1>>>> shfill")) *
           72 / 96;
  };
  // A stroke of 12 on a radius of 50 has edges at 44 and 56, and both circles count. The line is
  // 50 long by 3-4-5 and has butt ends, so its outline is a rectangle of 50 by 12.
  EXPECT_NEAR(getLength("0 0 50 0 360 arc closepath"), 2 * 3.14159 * (44 + 56), 1);
  EXPECT_NEAR(getLength("0 0 moveto 30 40 lineto"), 2 * (50 + 12), 0.1);
}

// Touching strips whose shades differ slightly are cut as one area, here the clip of 80 by 50 with
// an outline of 260. The rings reach radius 50, beyond the clip's corners at about 47, so they too
// cover it fully.
TEST(Eps, GradientsMadeOfStripsAreCutAsOne) {
  const auto getLength = [](const std::string& steps) {
    return GetCutLength(ReadPs("10 10 80 50 rectclip 0 1 " + steps)) * 72 / 96;
  };
  for (const char* steps : {
           "49 {/i exch def i 50 div setgray 0 i 2 mul 99 2 rectfill} for",
           "49 {/i exch def i 50 div setgray 10 i 10 add 80 1 rectfill} for",
           // Rings, then what they leave over.
           "49 {/i exch def i 50 div setgray 50 35 i 0 360 arc closepath 50 35 i 1 add 360 0 "
           "arcn closepath fill} for 0 setgray 50 35 0 0 360 arc fill 1 setgray 50 35 50 0 360 arc "
           "closepath 0 0 moveto 99 0 lineto 99 99 lineto 0 99 lineto eofill",
       })
    EXPECT_NEAR(getLength(steps), 260, 0.1) << steps;
  // These must stay separate: strips of one and the same colour, strips with gaps of a tenth of a
  // point, and strips whose shades are a twentieth apart.
  for (const char* stripes : {
           "49 {/i exch def 0 i 2 mul 99 2 rectfill} for",
           "49 {/i exch def i 50 div setgray 10 i 10 add 80 .9 rectfill} for",
           "19 {/i exch def i 20 div setgray 10 i 2.5 mul 10 add 80 2.5 rectfill} for",
       })
    EXPECT_GT(getLength(stripes), 1000) << stripes;
  // Stripes as wide as a finger, in neighbouring shades and in those of a large gradient.
  for (const auto& [shades, length] : {std::pair{"40", 16640}, {"255", 1440}})
    EXPECT_NEAR(
        GetCutLength(ReadPs("0 0 400 320 rectclip 0 1 19 {/i exch def i " + std::string(shades) +
                            " div setgray 0 i 16 mul 400 16 rectfill} for")) *
            72 / 96,
        length, 0.1)
        << shades;

  std::string strips;
  for (int i = 0; i < 50; ++i)
    strips += "<path fill='rgb(0,0," + std::to_string(i * 5) + ")' d='M0 " + std::to_string(i * 2) +
              "h99v2h-99z'/>";
  // The same rule holds for SVG. Its lengths are already in the result's units, so 240 is simply
  // four sides of 60.
  EXPECT_NEAR(GetCutLength(ReadSvg("<clipPath id='c'><path d='M20 20h60v60h-60z'/></clipPath>"
                                   "<g clip-path='url(#c)'>" +
                                   strips + "</g>")),
              240, 0.1);
}

TEST(Eps, TellsWhatIsMissing) {
  const std::string box = kBox;
  // Program errors end the reading but keep the shapes before them, while errors in a prologue or
  // a closed resource are passed over. A gsave or dict left open counts as damage unless a trailer
  // shows that the file is complete.
  const struct {
    std::string program;
    // Counts cuts only, so pictures and text that are read or skipped add nothing. A box placed
    // after the doubtful part tells whether reading went on.
    size_t shapes;
    // Must match exactly, so an additional gap fails as well. A missing procedure counts only if
    // the page uses it: the failed prologue alone gives 0, but calling star gives kGapParts.
    unsigned gaps;
  } cases[] = {
      {box + "1 (a) add" + box, 1, kGapDamaged},
      {"gsave" + box, 1, kGapDamaged},
      {"1 dict begin" + box, 1, kGapDamaged},
      {box + "<< /ImageType 1", 1, kGapDamaged},
      {"gsave 1 dict begin" + box + "\n%%Trailer\n", 1, 0},
      {box + "/Courier 9 selectfont 0 0 moveto (text) show", 1, kGapText},
      {box + "0 To\n1 0 0 1 9 9 0 Tp\n0 Tv\nTP\n/_Arial 12 Tf\n(text) Tx\nTO\n" + box, 2, kGapText},
      {"%%BeginProlog\npop\n%%EndProlog\n%%Page: 1 1\n" + box, 1, 0},
      {"%%BeginProlog\npop /star {} def\n%%EndProlog\n%%Page: 1 1\nstar" + box, 1, kGapParts},
      {"%%BeginProlog\npop\n%%EndProlog\n" + box, 1, 0},
      {box + "\n%%BeginResource: a\npop\n%%EndResource\n" + box, 2, 0},
      {box + "\n%%BeginResource: a\npop\n" + box, 1, kGapDamaged},
      {"%%Title: (open\n%%BeginDocument: a\n%%EOF\n%%EndDocument\n" + box + "\n%%EOF\n" + box, 1,
       0},
      {"1 dict currentfile eexec 8f)3}\n0000 cleartomark" + box + "quit" + box, 1, 0},
      {"1 1 8 [1 0 0 1 0 0] {currentfile 1 string readstring pop} image }" + box, 1, 0},
      {"<< /W 9 /H 9 /DataSource {} >>\n%%BeginBinary: 1\nimg\n)}\n%%EndBinary\n" + box, 1,
       kGapPictures},
      {"<< /Shading << /ShadingType 4 >> >> matrix makepattern setpattern" + box, 1, kGapLooks},
      {"0 0 9 0 360 arc clip << /ShadingType 4 >> shfill", 1, kGapLooks},
  };
  for (const auto& [program, shapes, gaps] : cases) {
    const ImportResult result = ReadPs(program);
    EXPECT_EQ(GetCut(result).size(), shapes) << program;
    EXPECT_EQ(result.gaps, gaps) << program;
  }
  EXPECT_EQ(ReadPs("showpage").failure, ImportFailure::kEmpty);
  // The PostScript mark counts only at the very start, not on a later line.
  EXPECT_EQ(JOV_VektObjectImporterPs().ImportBuffer("%PDF-1.4\n%!PS-Adobe").failure,
            ImportFailure::kOtherFormat);
}

// Covers endless recursion, growing stacks, huge strings, deeply nested filters and a form that
// paints itself. The limit has to hold even inside stopped, which would catch an ordinary error,
// and the box drawn first must not turn the result into a success.
TEST(Eps, EndsProgramsThatWouldNot) {
  for (const std::string program :
       {"/a {a} def a", "{ { 1 } loop } stopped", "2000000000 string", "{ gsave } loop",
        "{ 1 dict begin } loop", "/s (s) cvx def s",
        "/a [0] def /a load dup dup 0 exch put cvx 0 get exec /b {b} bind def b",
        "() 600 { /ASCIIHexDecode filter } repeat read",
        "/f << /BBox [0 0 9 9] /PaintProc {execform} >> def f execform"})
    EXPECT_EQ(ReadPs(kBox + program).failure, ImportFailure::kTooLarge) << program;
  // This loop piles up nothing, and the callback agrees to stop at once, so the failure must name
  // the cancelling and not a limit.
  EXPECT_EQ(ReadPs("{} loop", {.cancel = Cancel([] { return true; })}).failure,
            ImportFailure::kCancelled);
}

// The kept file holds a drawing, so running or executing it would yield a shape instead of kEmpty.
// The last check shows that it was neither overwritten nor deleted.
TEST(Eps, TouchesNoFile) {
  const std::string folder = MakeTestFolder();
  const JOV_Path kept(folder + "/kept.ps");
  ASSERT_TRUE(kept.WriteFile(kBox, true));
  const std::string name = "(" + kept.GetPathText() + ") ";
  EXPECT_EQ(ReadPs(name + "run " + name + "(r) file cvx exec " + name +
                   "(w) file (x) writestring " + name + "deletefile")
                .failure,
            ImportFailure::kEmpty);
  EXPECT_EQ(kept.ReadFile(), kBox);
}

TEST(Eps, DamagedFilesAreHarmless) {
  const std::string valid = R"ps(
    [/Indexed [/Separation /a /DeviceCMYK {dup dup dup}] 1 <00FF>] setcolorspace
    << /ImageType 1 /Width 2 /Height 2 /BitsPerComponent 1 /Decode [0 1] /ImageMatrix [1 0 0 1 0 0]
       /DataSource <800B6050220C0C8501> /LZWDecode filter >> image
    2 2 true [1 0 0 1 0 0] {<80>} imagemask 1 1 8 matrix (r) (g) (b) true 3 colorimage
    << /PatternType 2 /Shading << /ShadingType 3 /ColorSpace /DeviceGray /Coords [0 0 0 0 0 9]
       /Function << /FunctionType 3 /Domain [0 1] /Bounds [] /Encode [0 1] /Functions [ <<
       /FunctionType 0 /Size [2] /BitsPerSample 8 /Range [0 1] /DataSource <00FF> >> ] >> >> >>
    matrix makepattern setpattern 0 0 moveto 9 0 9 9 2 arcto 3 3 2 0 360 arc gsave fill grestore clip
    << /PatternType 1 /PaintType 1 /BBox [0 0 4 4] /XStep 5 /YStep 5 /PaintProc {0 0 2 2 rectfill} >>
    matrix makepattern setpattern [1 2] 0 setdash reversepath gsave stroke grestore eofill)ps";
  // The unchanged program must be read without gaps first; otherwise the altered ones might stop
  // early and never reach the later operators.
  ASSERT_TRUE(ReadPs(valid).IsWhole());
  Fuzzer fuzzer;
  // Results are ignored, since altered programs may rightly fail in different ways. What counts is
  // that each call returns.
  for (int run = 0; run < 300; ++run) ReadPs(fuzzer.Next(valid));
}

}  // namespace
