/*
 * Imports small drawings written as strings and checks what they become: a tree of shapes with
 * boxes and paints, lines to cut, pixels, and reports of what was left out. Most tests are tables
 * whose rows pair a piece of SVG with the expected outcome, so a new rule usually needs just a new
 * row. A result carries the object, a failure if there is none, gaps for content that was lost,
 * and notes for doubtful cutting decisions. Lengths and boxes in the tables follow from the
 * coordinates in the same row, so the two must be changed together.
 */
#include <array>

#include "document/drawing/draw_flags.h"
#include "document/operations/repeats_anew.h"
#include "formats/drawings.h"
#include "formats/format_table.h"
#include "formats/gzip.h"
#include "foundation/binary/base64.h"
#include "graphics/gfx_context2d.h"
#include "imaging/png_image.h"
#include "support/fuzzer.h"
#include "support/test_home.h"

namespace {

// It is filled black by default, measures 10 by 10, and its outline is 40 long. Several
// expectations below rest on these numbers.
const std::string kBox = "<rect width='10' height='10'/>";

TEST(SvgImport, ComesInItsTrueSize) {
  // The resolution decides what a plain number means. With no hint 72 units make an inch, so 72
  // becomes 25.4 mm. An Inkscape version changes that to 96, or to 90 for 0.48, and vekt:dpi
  // overrides the version. A width in the style counts if it has a real unit, but 5px is passed
  // over, and a width attribute beats the style.
  struct {
    const char* root;
    const char* rect;
    double width, height;  // millimetres
  } cases[] = {
      {"", "width='72' height='36'", 25.4, 12.7},
      {"", "width='50mm' height='2cm'", 50, 20},
      {"width='2in' height='1in'", "width='100%' height='3pc'", 50.8, 12.7},
      {"width='100mm' height='50mm' viewBox='5 5 200 100'", "width='200' height='100'", 100, 50},
      {"width='144pt' height='72pt' viewBox='0 0 2 1'", "width='2' height='1'", 50.8, 25.4},
      {"width='10cm' height='2cm' viewBox='0 0 1 1'", "width='1' height='1'", 20, 20},
      {"width='10cm' height='2cm' viewBox='0 0 1 1' preserveAspectRatio='none'",
       "width='1' height='1'", 100, 20},
      {"width='30mm' height='30' viewBox='0 0 1 1'", "width='1' height='1'", 30, 30},
      {"height='1in' viewBox='0 0 2 1'", "width='2' height='1'", 50.8, 25.4},
      {"viewBox='0 0 144 72'", "width='144' height='72'", 50.8, 25.4},
      {"viewBox='0 0 144 72' style='width:5in;height:auto'", "width='144' height='72'", 127, 63.5},
      {"viewBox='0 0 144 72' style='width:5px'", "width='144' height='72'", 50.8, 25.4},
      {"viewBox='0 0 144 72' width='2in' style='width:5in'", "width='144' height='72'", 50.8, 25.4},
      {"inkscape:version='1.4 (86a8ad7)'", "width='96' height='48'", 25.4, 12.7},
      {"inkscape:version='0.48.4 r9939'", "width='90' height='45'", 25.4, 12.7},
      {"inkscape:version='1.4' vekt:dpi='72'", "width='72' height='36'", 25.4, 12.7},
      {"vekt:dpi='72' width='72px' viewBox='0 0 72 72'", "width='72' height='36'", 25.4, 12.7},
      {"vekt:dpi='72' width='96' viewBox='0 0 72 72'", "width='72' height='36'", 25.4, 12.7},
  };
  // A viewBox keeps its proportions unless told otherwise: 1 by 1 in 10 by 2 cm becomes 20 by 20
  // mm, and with preserveAspectRatio='none' it is stretched to 100 by 20. If just the height is
  // given, the width follows from the viewBox.
  for (const auto& [root, rect, width, height] : cases) {
    const std::string text = std::string("<svg ") + root + "><rect " + rect + "/></svg>";
    SCOPED_TRACE(text);
    ExpectBox(JOV_VektObjectImporterSvg().ImportBuffer(text).object.get(),
              {0, 0, width * kMillimeter, height * kMillimeter});
  }
}

// Covers path syntax, transforms and which elements are drawn, with the resulting box as the only
// measure.
TEST(SvgImport, DrawsOutlinesWhereTheyBelong) {
  // Arc flags are single digits that may touch the next number, so 0110 reads as 0, 1 and 10.
  // Radii too small to reach the end grow: 1 becomes 5 for points 10 apart. After z the pen is
  // back at the start, so m1 1 in the first row goes from 10,10 to 11,11. An unknown letter ends
  // the path but keeps what came before, while a number left over without a partner is dropped and
  // the path goes on.
  const std::pair<std::string, JOV_Rect<double>> cases[] = {
      {"<path d='m10 10 5 0v5zm1 1h-3'/>", {8, 10, 15, 15}},
      {"<path d='M0 0a5 5 0 0110 0'/>", {0, -5, 10, 0}},
      {"<path d='M0 0A1 1 0 0 0 10 0'/>", {0, 0, 10, 5}},
      {"<path d='M0 0Q5-10 10 0T20 0'/>", {0, -5, 20, 5}},
      {"<path d='M0 0C0 4 4 4 4 0s4-4 4 0'/>", {0, -3, 8, 3}},
      {"<path d='M0 0L5 5 X 50 50'/>", {0, 0, 5, 5}},
      {"<path d='M0 0 5 5 7Z M20 0v9'/>", {0, 0, 20, 9}},
      {"<path d='M0 0A5 5 0.0 0.0 1.000 10 0'/>", {0, -5, 10, 0}},
      {"<path d='M0 0a5 5 0 01.0e1-10'/>", {-5, -10, 0, 0}},
      {"<rect width='2' height='1' transform='scale(9)' style='transform:translateX(3px) "
       "rotate(.25turn);transform-origin:1px 0'/>",
       {3, -1, 4, 1}},
      {"<style>[id = 'a.b'], g[hide] *{display:none}</style><circle id='a.b' r='50'/>"
       "<g hide=''><circle r='60'/></g>" +
           kBox,
       {0, 0, 10, 10}},
      {"<style>.own{transform-box:fill-box;transform-origin:50% 50%}</style><g class='own' "
       "transform='rotate(90)'><path class='own' d='M10 10h8v2h-8z' transform='rotate(90)'/></g>",
       {10, 10, 18, 12}},
      {"<path d='M10 10h8' stroke='red' style='transform-box:fill-box;transform-origin:center;"
       "transform:translate(50%) rotate(90deg)'/>",
       {18, 6, 18, 14}},
      {"<g id='a' style='transform-box:fill-box;transform:scale(2)'><rect x='5' width='2' "
       "height='1'/><use href='#a'/></g><use href='#a' x='20' style='transform-box:fill-box;"
       "transform:translateX(100%)'/>",
       {5, 0, 33, 2}},
      {"<polygon points='1,1 5,1 5,4, 9'/>", {1, 1, 5, 4}},
      {"<rect width='10' height='2' transform='rotate(90 5 1)'/>", {4, -4, 6, 6}},
      {"<g transform='translate(10) scale(2)'>" + kBox + "</g>", {10, 0, 30, 20}},
      {"<use href='#a' x='10' y='20' transform='scale(2)'/><defs><g id='a'>" + kBox + "</g></defs>",
       {20, 40, 40, 60}},
      {"<symbol id='s' viewBox='0 0 10 10'>" + kBox +
           "</symbol><use l:href='#s' width='40' height='20'/>",
       {10, 0, 30, 20}},
      {"<switch><rect systemLanguage='xx' width='9' height='9'/><circle r='2'/>" + kBox +
           "</switch>",
       {-2, -2, 2, 2}},
      {"<foo>" + kBox + "</foo><marker>" + kBox + "</marker><circle/><svg:ellipse rx='3' ry='1'/>",
       {-3, -1, 3, 1}},
      {"<style>.a{r:2px;width:auto}</style><circle class='a' r='9' style='cx:4px;cx:5px'/>"
       "<rect class='a' width='1' height='1'/>",
       {0, -2, 7, 2}},
  };
  // With fill-box, percentages and origins refer to the shape's own box without its stroke. The
  // red line from 10 to 18 turns about 14,10 and moves by half of its width 8, so it ends up
  // upright at 18. In the row with two uses, the group refers to itself; that inner use adds
  // nothing, and the outer one moves by 100% of the doubled width, 4, from 25 to 29.
  for (const auto& [content, box] : cases) {
    SCOPED_TRACE(content);
    ExpectBox(ReadSvg(content).object.get(), box);
  }
  // A missing ry takes the value of rx. Four straight sides of 20 - 2 * 5 = 10 give 40, and the
  // four corners together make a full circle of radius 5, about 31.42.
  const ImportResult rounded = ReadSvg("<rect width='20' height='20' rx='5'/>");
  EXPECT_NEAR(GetLeaves(rounded).at(0)->GetOwnPaths().GetPath(0)->GetLength(), 40 + 31.42, 0.1);
}

TEST(SvgImport, StyleBeatsRulesAndRulesBeatAttributes) {
  // Each source of colour has its own number in the red byte, so the fill that arrives tells which
  // one won. The print sheet would turn everything red if its medium were ignored.
  const std::string sheet =
      "<style>/* c */ rect{fill:#010000} .a, .b { fill : #020000 } .b{stroke:red} #i{fill:#030000}"
      "g > .c{fill:#040000} .d{fill:#050000!important} .gone{display:none}"
      "g{--a:#0b0000;--b: var(--a)}</style><style media='print'>*{fill:red!important}</style>";
  // A fallback is used when a paint server or variable can't be found, as in rows 8 and 10. An
  // invalid colour doesn't erase the valid one before it, as in row 9. In row 12 the variable is
  // set after its use in the same style and still beats the inherited value.
  const std::pair<std::string, uint32_t> cases[] = {{"fill='#090000'", 1},
                                                    {"class='x b'", 2},
                                                    {"class='a' id='i'", 3},
                                                    {"class='c'", 4},
                                                    {"class='d' style='fill:red'", 5},
                                                    {"class='a' style='fill:#060000'", 6},
                                                    {"style='fill:currentColor'", 7},
                                                    {"style='fill:url(#none) #080000'", 8},
                                                    {"style='fill:#090000;fill:color(a 1)'", 9},
                                                    {"style='fill:var(a,var(b,#0a0000))'", 10},
                                                    {"style='fill:var(--b, red)'", 11},
                                                    {"style='fill:var(--a);--a:#0c0000'", 12}};
  for (const auto& [attributes, fill] : cases) {
    // The sheet comes after the shapes it styles, so its rules must be known before any style is
    // worked out.
    const ImportResult result = ReadSvg("<g color='#070000'><rect width='1' height='1' " +
                                        attributes + "/><circle r='1' class='gone'/></g>" + sheet);
    // The circle is hidden by the .gone rule, which leaves one shape to look at.
    ASSERT_EQ(GetLeaves(result).size(), 1u);
    // Red is the lowest byte of the fill, so #070000 arrives as 7.
    EXPECT_EQ(GetFill(GetLeaves(result)[0]), fill) << attributes;
  }
}

TEST(SvgImport, PaintsFollowTheTransform) {
  // The gradient on the shape has no stops of its own and takes them from the one it refers to,
  // which stands later in the file.
  const ImportResult result = ReadSvg(
      "<g opacity='.5' transform='scale(2 8)'><rect x='1' width='10' height='10' fill='url(#b)' "
      "stroke='blue' stroke-width='3' stroke-opacity='.5'/></g><linearGradient id='b' href='#a'/>"
      "<linearGradient id='a'><stop offset='50%' stop-color='red'/><stop "
      "offset='.5'/></linearGradient>");
  const JOV_VektAppearance& look = GetLeaves(result).at(0)->GetAppearance();
  // Uneven scaling has no single factor for a stroke, so the root of the area factor is used: 3 *
  // sqrt(2 * 8) = 12.
  EXPECT_EQ(look.strokeWidth, 12);
  // The opacity of the group and that of the stroke multiply: 0.5 * 0.5.
  EXPECT_EQ(look.strokeAlpha, 0.25);
  EXPECT_EQ(look.fillRule, ObjectFillRule::kWinding);
  ASSERT_TRUE(look.gradient);
  EXPECT_EQ(look.gradient->GetStops().size(), 2u);
  // The gradient spans the shape's box, x from 1 to 11, and the scale of 2 turns this into 2 to
  // 22.
  EXPECT_NEAR(look.gradient->GetPoints().start.x, 2, 1e-9);
  EXPECT_NEAR(look.gradient->GetPoints().end.x, 22, 1e-9);
}

TEST(SvgImport, LooksAsInABrowser) {
  // Both halves of a row are drawn by the same code on a canvas of equal size, so differences come
  // from the way the SVG was read.
  const auto draw = [](const std::string& content) {
    const ImportResult result = ReadSvg(content);
    JOV_GfxContext2d context;
    context.Create(40, 30);
    context.Clear();
    // Rows that expect nothing to be seen may have no object at all. The cleared canvas is then
    // the picture.
    if (result.object) result.object->Draw(context, kDrawFill | kDrawStroke);
    return context.CreateImage();
  };
  // Most of these pieces are left open at the end, so that a row can add attributes and close the
  // tag itself.
  const std::string letter = "<path d='M9 9h6v12h-6z' ", rect = "<rect width='40' height='30' ",
                    filled = rect + "fill='url(#a)'/>", clipped = rect + "clip-path='url(#a)'/>",
                    linear = "<linearGradient id='a' ", radial = "<radialGradient id='a' ",
                    blue = "<stop/><stop offset='1' stop-color='blue'/>",
                    pattern = "<pattern id='a' width='9' height='9' patternUnits='userSpaceOnUse' ",
                    dashed = "fill='none' stroke='red' stroke-dasharray='9 5' ";
  // What is written, and the same in plain words.
  const std::pair<std::string, std::string> cases[] = {
      {rect + "opacity='.5mm'/>", rect + "/>"},
      {rect + "style='/*fill:red;*/fill:/**/blue'/>", rect + "fill='blue'/>"},
      {"<rect id='b' width='9' height='9'/><use x:href='#a' href='#b' x='9'/>" + linear + "/>",
       "<rect width='18' height='9'/>"},
      {linear +
           "stop-color='red' stop-opacity='.5'><stop style='stop-color:inherit;"
           "stop-opacity:inherit'/></linearGradient>" +
           filled,
       rect + "fill='red' opacity='.5'/>"},
      {linear + "><stop offset='9mm'/><stop offset='1' stop-color='blue'/></linearGradient>" +
           filled,
       linear + ">" + blue + "</linearGradient>" + filled},
      {linear + "href='#b'/><radialGradient id='b' x1='.9'>" + blue + "</radialGradient>" + filled,
       linear + ">" + blue + "</linearGradient>" + filled},
      {linear +
           "gradientTransform='rotate(9 9)' href='#b'/><linearGradient id='b' "
           "gradientTransform='rotate(90)' transform-origin='50% .5'>" +
           blue + "</linearGradient>" + filled,
       linear + "gradientTransform='rotate(90 .5 .5)'>" + blue + "</linearGradient>" + filled},
      {radial + "fr='.25'>" + blue + "</radialGradient>" + filled,
       radial + "><stop offset='.5'/>" + blue + "</radialGradient>" + filled},
      {pattern +
           "patternTransform='rotate(30)' transform-origin='9 5'><rect width='5' height='5'/>"
           "</pattern>" +
           filled,
       pattern + "patternTransform='rotate(30 9 5)'><rect width='5' height='5'/></pattern>" +
           filled},
      {"<clipPath id='a' clipPathUnits='objectBoundingBox' transform='translate(9)'><rect "
       "width='.5' height='.5'/></clipPath>" +
           clipped,
       "<rect x='9' width='20' height='15'/>"},
      {"<clipPath id='a'><switch>" + kBox + "</switch></clipPath>" + clipped, ""},
      {"<clipPath id='a'><use href='#b'/></clipPath><symbol id='b'>" + kBox + "</symbol>" + clipped,
       ""},
      {"<g transform='scale(4)' fill='none' stroke='red'><path d='M1 1h8v5' stroke-width='2' "
       "stroke-dasharray='9 5' vector-effect='non-scaling-stroke'/></g>",
       "<path d='M4 4h32v20' stroke-width='2' " + dashed + "/>"},
      {"<g paint-order='markers stroke'>" + letter + "stroke='red' stroke-width='7'/></g>",
       letter + "stroke='red' stroke-width='7'/>" + letter + "/>"},
      {letter + "style='paint-order:fill' stroke='red'/>", letter + "stroke='red'/>"},
      {"<circle cx='15' cy='15' r='10' " + dashed + "/>",
       "<path d='M25 15a10 10 0 0 1-20 0a10 10 0 0 1 20 0z' " + dashed + "/>"},
      {"<rect x='5' y='5' width='30' height='20' rx='4' " + dashed + "/>",
       "<path d='M9 5h22a4 4 0 0 1 4 4v12a4 4 0 0 1-4 4h-22a4 4 0 0 1-4-4v-12a4 4 0 0 1 4-4z' " +
           dashed + "/>"},
  };
  for (const auto& [written, plain] : cases) {
    const JOV_Image a = draw(written), b = draw(plain);
    // The largest difference counts, not the average, so a small patch that is wrong can't hide in
    // an otherwise equal picture.
    int worst = 0;
    // A row is 40 pixels of 4 bytes, hence 160. Differences up to 4 of 255 are left to rounding at
    // soft edges.
    for (long y = 0; y < 30; ++y)
      for (long i = 0; i < 160; ++i)
        worst = std::max(worst, std::abs(a.GetPixelPtr(0, y)[i] - b.GetPixelPtr(0, y)[i]));
    EXPECT_LE(worst, 4) << written;
  }
}

TEST(SvgImport, RadialGradientsStretchWithTheirBox) {
  const ImportResult result = ReadSvg(
      "<rect width='20' height='100' fill='url(#g)'/>"
      "<radialGradient id='g'><stop/><stop offset='1' stop-color='white'/></radialGradient>");
  JOV_GfxContext2d context;
  context.Create(20, 100);
  result.object->Draw(context, kDrawFill);
  const JOV_Image image = context.CreateImage();
  // The gradient's radius is 10 across and 50 down. The middle of pixel 15 is 5.5 from the centre
  // at 10, and that of pixel 77 is 27.5 from 50, both 0.55 of the way from black to white: 0.55 *
  // 255 = 140. A round gradient couldn't give both.
  EXPECT_NEAR(*image.GetPixelPtr(15, 50), 140, 4);
  EXPECT_NEAR(*image.GetPixelPtr(10, 77), 140, 4);
}

TEST(SvgImport, EachOutlineIsCutOnceAndClipsMasksAndPatternsNever) {
  const std::string definitions =
      "<clipPath id='c'><circle r='5'/></clipPath><mask id='m'><circle r='5' fill='white'/></mask>"
      "<pattern id='p' width='.5' height='.5'><circle r='2'/></pattern>";
  // Each of these needs several objects to look right, such as a fill and separate dashes, but the
  // knife should go round the square once.
  for (const std::string attributes :
       {"clip-path='url(#c)'", "mask='url(#m)'", "fill='url(#p)'",
        "stroke='red' stroke-dasharray='2'", "stroke='red' paint-order='stroke'"}) {
    SCOPED_TRACE(attributes);
    const ImportResult result =
        ReadSvg("<rect width='10' height='10' " + attributes + "/>" + definitions);
    // More than one leaf shows that the effect was really built from extra objects. The next check
    // would also pass if it had been ignored.
    EXPECT_GT(GetLeaves(result).size(), 1u);
    ASSERT_EQ(GetCut(result).size(), 1u);
    // The box tells that the square is what gets cut, not the circle of the clip or mask or a tile
    // of the pattern.
    ExpectBox(GetCut(result)[0], {0, 0, 10, 10});
  }
  // When extra objects would change nothing visible, there are none: a stroke on the outline of a
  // fill joins it, the order of two paints of one colour doesn't matter, and a clip that contains
  // the whole circle is left out.
  EXPECT_EQ(
      GetLeaves(ReadSvg(kBox + "<rect width='10' height='10' fill='none' stroke='red'/>")).size(),
      1u);
  EXPECT_EQ(
      GetLeaves(ReadSvg("<g fill='red' stroke='red' paint-order='stroke'>" + kBox + "</g>")).size(),
      1u);
  EXPECT_EQ(GetLeaves(ReadSvg("<clipPath id='c'>" + kBox +
                              "</clipPath><circle cx='5' cy='5' r='5' clip-path='url(#c)'/>"))
                .size(),
            1u);
}

TEST(SvgImport, DashesAreScaledAndLengthenedAtTheirPlaces) {
  // Scaling by 2 gives 0.5 and 6, and the pair of zeros at the end is dropped. The dash is then
  // lengthened to 1 and the gap shortened to 5.5, so the period stays 6.5 and the dashes keep
  // their places along the line.
  const ImportResult result = ReadSvg(
      "<path d='M0 0h48' stroke='red' stroke-dasharray='0.25 3 0 0' transform='scale(2)'/>");
  const JOV_VektStrokeDash* dash = GetLeaves(result).at(0)->GetDashSettings();
  ASSERT_TRUE(dash);
  EXPECT_EQ(dash->m_nCount, 2);
  EXPECT_DOUBLE_EQ(dash->m_fLengths[0], 1);
  EXPECT_DOUBLE_EQ(dash->m_fLengths[1], 5.5);
}

TEST(SvgImport, IdsSayWhatTheCutterDoes) {
  // The part of an id after the dot is an instruction and is taken off the name. The rectangle for
  // the marks is no shape of the drawing either; it comes out as margins.
  const ImportResult result = ReadSvg(
      "<path id='a.DRAW' d='M96 96h96'/><path id='b.PERF.72.36' d='M96 192h96'/>"
      "<path id='c.PERF.0.5' d='M96 100h9'/><rect id='.REGMARKS' x='48' width='240' height='384'/>"
      "<g visibility='hidden'><path d='M99 99h9'/></g><path visibility='hidden' d='M0 0h9'/>");
  const auto leaves = GetLeaves(result);
  // A hidden group is kept with its path, but a path that is hidden by itself is not, so four
  // remain.
  ASSERT_EQ(leaves.size(), 4u);
  EXPECT_EQ(leaves[0]->GetName(), "a");
  EXPECT_EQ(leaves[0]->GetAppearance().cutDrawType, CutDrawType::kDraw);
  // The lengths in the id are points: 36 / 72 of an inch is 48 of the 96 units per inch used here.
  EXPECT_EQ(leaves[1]->GetDashSettings()->m_fLengths[1], 48);
  EXPECT_EQ(leaves[2]->GetDashSettings()->m_fLengths[0], 4);
  EXPECT_FALSE(leaves[3]->GetParent()->IsVisible());
  // The margins are inches between the marks and the shapes. The shapes reach from 96 to 192 both
  // ways and the marks from 48 to 288 and from 0 to 384: (96 - 48) / 96 = 0.5 on the left, then 1
  // at the top, 1 on the right and 2 at the bottom.
  EXPECT_EQ(result.markMargins, JOV_Rect<double>(0.5, 1, 1, 2));
  // The larger square with .P2CP doesn't count. Measured from the one with .P2CC, the margins are
  // 96 / 96 = 1 and (480 - 192) / 96 = 3.
  EXPECT_EQ(ReadSvg("<rect id='.REGMARKS' width='480' height='480'/>"
                    "<rect id='a.P2CP' x='48' y='48' width='384' height='384'/>"
                    "<rect id='b.P2CC' x='96' y='96' width='96' height='96'/>")
                .markMargins,
            JOV_Rect<double>(1, 1, 3, 3));
}

TEST(SvgImport, SaysWhatIsMissing) {
  JOV_VektObjectImporterSvg importer;
  EXPECT_TRUE(importer.ImportBuffer(Gzip("<svg>" + kBox + "</svg>")).IsWhole());
  // The letter é is one byte in the first two and UTF-8 in the others. A byte order mark outweighs
  // the declared encoding, or the last one would be unreadable. The line break before the
  // declaration must not hide it.
  for (const char* start : {"\n<?xml version='1.0' encoding='windows-1252'?><svg id='\xe9'>",
                            "<?xml version='1.0' encoding=\"cp1252\"?><svg id='\xe9'>",
                            "<?xml version='1.0' encoding='utf8'?><svg id='é'>",
                            "\xEF\xBB\xBF<?xml version='1.0' encoding='UTF-16'?><svg id='é'>"}) {
    const ImportResult result = importer.ImportBuffer(start + kBox + "</svg>");
    // Without an object the name couldn't be read, so this has to stop the test.
    ASSERT_TRUE(result.object && result.IsWhole()) << start;
    EXPECT_EQ(result.object->GetName(), "é") << start;
  }
  EXPECT_EQ(ReadSvg(kBox + "<text><tspan>a</tspan></text>").gaps, kGapText);
  // Damage after something usable is a gap in the result. The same damage with nothing before it
  // is a failure.
  EXPECT_EQ(importer.ImportBuffer("<svg>" + kBox + "<pa").gaps, kGapDamaged);
  EXPECT_EQ(importer.ImportBuffer("<svg><pa").failure, ImportFailure::kDamaged);
  EXPECT_EQ(importer.ImportBuffer("<html/>").failure, ImportFailure::kOtherFormat);
  // Definitions that nobody uses and empty groups give nothing to show, which is reported as an
  // empty drawing and not as damage.
  EXPECT_EQ(ReadSvg("<defs>" + kBox + "</defs><g/>").failure, ImportFailure::kEmpty);
  EXPECT_EQ(importer.Import(MakeTestFolder() + "/none.svg").failure, ImportFailure::kUnreadable);
  EXPECT_EQ(
      importer.ImportBuffer("<svg>" + kBox + "</svg>", {.cancel = Cancel([] { return true; })})
          .failure,
      ImportFailure::kCancelled);
}

TEST(SvgImport, TellsOfWhatItPassesOverButNotOfWhatNobodySees) {
  const std::string path = "<path d='M0 0h9v9z' ";
  // What counts is whether the result would differ. L without numbers loses nothing, while L 5
  // loses half a point. A filter that doesn't exist is no loss, but one that exists and isn't
  // applied changes the looks. A rule with an unsupported selector matters if it sets something
  // that is used, and text that can't be seen isn't missed.
  const std::pair<std::string, unsigned> cases[] = {
      {"<path d='M0 0h9v9 L Z'/>", 0},
      {"<path d='M0 0h9v9 L 5 Z'/>", kGapParts},
      {"<path d='M0 0h9v9 X'/>", kGapParts},
      {"<polygon points='1,1 5,1 5,4 9'/>", kGapParts},
      {"<use href='#gone'/>" + path + "filter='url(#gone)' marker-end='none'/>", 0},
      {"<use href='other.svg#a'/>", kGapParts},
      {path + "style='transform:rotate3d(1,1,1,9deg)'/>", kGapParts},
      {"<filter id='f'/>" + path + "filter='url(#f)'/>", kGapLooks},
      {"<marker id='m'/><g marker-end='url(#m)'>" + path + "/></g>", kGapLooks},
      {path + "fill='var(--main)'/>", kGapLooks},
      {path + "fill='var(--main, red)' stroke='None'/>", 0},
      {path + "fill='context-stroke'/>", kGapLooks},
      {path + "stroke='red' stroke-dasharray='2' stroke-dashoffset='1'/>", kGapLooks},
      {path + "stroke='red' stroke-dashoffset='1'/>", 0},
      {path + "stroke='red' vector-effect='non-scaling-stroke'/>", 0},
      {"<style>rect:hover{fill:red} a+b{font-size:9px}</style>", 0},
      {"<style>rect:first-child{display:none}</style>", kGapLooks},
      {"<g opacity='0'><text>a</text></g>", 0},
      {"<text visibility='hidden'>a</text><text fill='none'><tspan>a</tspan></text>", 0},
      {"<text fill='none'><tspan fill='red'>a</tspan></text>", kGapText},
      {"<foreignObject><p>a</p></foreignObject>", kGapText}};
  // The square stands in front of each row so that there is something to import and the gaps are
  // reported rather than a failure.
  for (const auto& [content, gaps] : cases)
    EXPECT_EQ(ReadSvg(kBox + content).gaps, gaps) << content;

  std::string packed = Gzip("<svg>" + kBox + "</svg>");
  JOV_VektObjectImporterSvg importer;
  // The last 8 bytes of a gzip file are its checksum and length. Without them the content is
  // complete but unconfirmed, so it is kept and marked.
  EXPECT_EQ(importer.ImportBuffer(packed.substr(0, packed.size() - 8)).gaps, kGapDamaged);
  // This flips one bit of the checksum. A checksum that contradicts the content is worse than
  // none, and nothing is imported.
  packed[packed.size() - 8] ^= 1;
  EXPECT_EQ(importer.ImportBuffer(packed).failure, ImportFailure::kDamaged);
}

TEST(SvgImport, CutsWhatIsSeenOnceAndTellsOfTheRest) {
  // The square sits in a group, so finding the same outline twice has to work across different
  // parents. Its length is 40.
  const std::string fill = "<g><path d='M0 0h10v10H0z'/></g>";
  const std::string large = "<path d='M0 0h100v100H0z'/>";
  // The whole path is 160 long. With the default fill rule, parts of it run inside the filled area
  // and 120 remain; with evenodd each part is an edge.
  const std::string overItself = "M0 0H30V20H10V-10H20V10H0z";
  // The circle has radius 10, so it is 62.83 around. The lines to the centre and back add 20, and
  // they count only if they are stroked or asked for.
  const std::string circle = "d='M10 0A10 10 0 1 1-10 0A10 10 0 1 1 10 0L0 0z' sodipodi:type='arc'";
  const auto stroke = [](const std::string& data) {
    return "<path fill='none' stroke='red' d='" + data + "'/>";
  };
  // The group stays open, and the row that uses it closes it.
  const std::string clip = "<clipPath id='c'><circle r='8'/></clipPath><g clip-path='url(#c)'>";
  // A square and its hole drawn in one go, joined by a line from corner to corner. That line is no
  // edge of the area, so 40 + 24 = 64 is cut.
  const std::string ring = "<path d='M0 0H10V10H0V0L2 2V8H8V2H2z'/>";
  // Each bar is 2 * (30 + 1) = 62 long, the two together 124.
  const std::string bars = "<path d='M0 0h30v1h-30z'/><path d='M0 20h30v1h-30z'/>";
  // Almost transparent, as areas that only catch clicks are. Its outline is 120 long and is cut if
  // the drawing has nothing else.
  const std::string faint = "<path opacity='.01' d='M0 0h30v30H0z'/>";
  const std::string unseenLine = "<path fill-opacity='0' d='M0 0h30'/>";
  // The length is what the knife travels in total, so a line cut twice shows up as too much and a
  // lost one as too little. Notes default to none, which makes each row also a check that no
  // needless note is given.
  const struct {
    std::string content;
    double length;
    unsigned notes = 0;
  } cases[] = {
      {fill + stroke("M10 10V0H0V10z"), 40},
      {stroke("M0 0h10v10") + fill, 40},
      {fill + stroke("M0 0h10v10H0z M20 0h5"), 85},  // as sheets of two colours
      {fill + stroke("M0 0h10v15"), 65},
      {large + stroke("M0 0H100L102 102L0 100z"), 400},  // astray at one corner
      {large + stroke("M-1.2 -1.2h102.4v102.4h-102.4z"), 809.6},
      {large + "<path fill='none' stroke='red' stroke-width='8' d='M0 0h100v100'/>", 400},
      {"<path d='M0 0h400v400H0z'/>" + stroke("M3 3h394v394H3z"), 3176},
      {"<path stroke='red' stroke-width='8' d='M0 0h100'/>", 100, kNoteThickLines},
      {fill + fill, 80},
      {"<path d='" + overItself + "'/>", 120},
      {"<path fill-rule='evenodd' d='" + overItself + "'/>", 160},
      {"<path d='" + overItself + "'/>" + stroke(overItself), 160},
      {"<path " + circle + "/>", 62.83},
      {"<path " + circle + " sodipodi:start='0'/>", 62.83},
      {"<path " + circle + " sodipodi:start='0' stroke='red'/>", 82.83},
      {"<path vekt:linetype='0' " + circle + " sodipodi:start='0'/>", 82.83},
      {"<path " + circle + " sodipodi:start='0'/>" + stroke("M10 0H0"), 82.83},
      {ring, 64},
      {"<path fill-rule='evenodd' d='M0 0H20V20H0V0L2 2H8V8L12 12H18V18H12V12L8 8H2V2z'/>", 128},
      {"<path d='M0 0H10V10V0H20V20H0z'/>", 100},
      {bars + fill, 164},
      {bars + "<g transform='translate(0 40)'>" + bars + "</g>" + fill, 288, kNoteThinBars},
      {clip + fill + "</g>" + stroke("M0 0h10v10H0z"), 40},
      {fill + "<rect width='100' height='50' fill='none'/>", 40},
      {fill + "<path d='M0 0h100v50H0z' fill='none'/>", 40},
      {fill + "<g><rect class='BoundingBox' width='50' height='50' stroke='none' fill='none'/></g>",
       40},
      {fill + "<rect width='50' height='50' style='opacity:0;pointer-events:all'/>", 40},
      {"<rect class='BoundingBox' width='5' height='5' pointer-events='all'/>", 20},
      {"<rect width='5' height='5' pointer-events='all' fill='none' vekt:linetype='0'/>", 20,
       kNoteUnseenCuts},
      {"<rect width='100' height='50' fill='none' id='a.P2CC'/>", 300},
      {"<rect width='50' height='50' opacity='0'/>", 200, kNoteUnseenCuts},
      {fill + "<rect width='100' height='50' fill-opacity='0'/>", 40},
      {faint + fill, 40},
      {faint + faint + faint + faint + faint + faint + fill, 40},
      {faint, 120, kNoteUnseenCuts},
      {"<path opacity='.01' d='M0 0h30v30H0z' vekt:linetype='0'/>" + fill, 160},
      {"<path fill-opacity='0' d='M0 0h30v40'/>" + stroke("M0 0h30v40"), 70},
      {unseenLine + stroke("M0 0h20"), 20},
      {unseenLine + stroke("M0 5h20"), 50, kNoteUnseenCuts},
      {"<path id='a' fill='none' d='M0 0h30'/><textPath href='#a'/>" + fill, 40},
      {fill + "<rect id='canvas_background' x='-1' y='-1' width='400' height='300' fill='none'/>",
       40},
      {"<rect width='100' height='50' rx='3' fill='white'/>" + fill, 334.85, kNoteUnseenCuts},
      {"<path fill='#fff' d='M-5-5h40v40h-40z'/>" + stroke("M0 0h10v10"), 180, kNoteUnseenCuts},
      {"<path fill='#fff' d='M-5-5h40v40h-40z'/>" + stroke("M0 0h50"), 210},
      {stroke("M40 20h10") + "<path fill='#fff' d='M0 0H100V50H0zM30 10v30h40V10z'/>", 450,
       kNoteUnseenCuts},
      {"<path fill='#fff' d='M2 2h6v6h-6z'/><path d='M0 0v10h10v-10zM2 2h6v6h-6z'/>", 88},
      {fill +
           "<g fill='none'><rect width='40' height='50'/><rect x='60' width='40' height='50'/></g>",
       40},
      {"<rect width='50' height='50' fill='none'/>", 200, kNoteUnseenCuts},
      {"<line x2='7'/>", 7, kNoteUnseenCuts},
      {fill + "<path d='M0,0h0v0h0Z' fill='none'/>", 40},
      {"<pattern id='p'/><line x2='7' stroke='url(#p)'/>", 7, kNotePlainStrokes},
      {"<pattern id='p' width='.5' height='.5'><circle r='1'/></pattern>"
       "<rect width='100' height='50' fill='url(#p)'/>",
       300},
      {"<linearGradient id='a'><stop/></linearGradient><linearGradient id='b' href='#a'><title/>"
       "</linearGradient><rect width='1' height='1' fill='url(#b)'/>",
       4}};
  // A stroke is dropped if the whole of it follows an edge: half of the square's outline leaves
  // 40, but h10v15 runs 5 past the corner and is cut in full, 40 + 25 = 65. Unseen shapes yield to
  // visible ones, and are cut with a note when they are alone. The white card with round corners
  // is kept: 300 - 24 + 18.85 for itself and 40 for the square make 334.85.
  for (const auto& [content, length, notes] : cases) {
    SCOPED_TRACE(content);
    const ImportResult result = ReadSvg(content, "viewBox='0 0 100 50'");
    EXPECT_NEAR(GetCutLength(result), length, 0.01);
    EXPECT_EQ(result.notes, notes);
    // Notes are about choices, not losses, so the result still counts as whole.
    EXPECT_TRUE(result.IsWhole());
  }
  std::string catchers;  // beside each other
  // Each area is 30 wide and moved by 30 more than the one before, so they touch without
  // overlapping. Only the square remains.
  for (int x = 0; x < 9; ++x)
    catchers += "<g transform='translate(" + std::to_string(30 * x) + ")'>" + faint + "</g>";
  EXPECT_EQ(GetLeaves(ReadSvg(fill + catchers, "viewBox='0 0 100 50'")).size(), 1);
}

TEST(SvgImport, AWhitePageIsPrintedAsLargeAsThePage) {
  const std::string page = "viewBox='0 0 100 50'", square = "<path d='M20 20h10v10H20z'/>";
  // It reaches 10 beyond the page at the sides and 5 above and below, with an outline of 360.
  const std::string white = "<path fill='#fff' d='M-10-5H110V55H-10z'/>";
  // At 15 on each side this reaches too far to pass for the page, so it is cut: 420 and 40 for the
  // square make 460.
  const std::string plate = "<path fill='#fff' d='M-15-15H115V65H-15z'/>";
  const std::string inClip =
      "<clipPath id='c'><path d='M0 0H100V50H0z'/></clipPath>"
      "<g clip-path='url(#c)'>" +
      white + "</g>";
  // The colour is slightly off white and still counts as paper. The slightly yellow #fffdf5 in the
  // table doesn't.
  const auto withHole = [](const std::string& hole) {
    return "<path fill='#fbfbfb' d='M0 0H100V50H0z" + hole + "'/>";
  };
  const std::string picture =
      "<image width='9' height='9' href='data:image/png;base64,iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAY"
      "AAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg=='/>";
  // A white page under other content isn't cut, and its box becomes that of the page. It is cut
  // when it is alone, lies on top of the square, or there is no viewBox to compare it with. A hole
  // is accepted if the square fills it exactly. Elsewhere it is a real edge: 300 + 40 for the hole
  // + 40 for the square = 380. The smaller hole of 6 by 6 gives 300 + 24 + 40 = 364.
  const struct {
    std::string root, content;
    double length;
    JOV_Rect<double> box;
  } cases[] = {
      {page, white + white + square, 40, {0, 0, 100, 50}},
      {page, inClip + "<path fill='none' stroke='red' d='M0 0H100V50H0z'/>", 300, {0, 0, 100, 50}},
      {page, white + picture, 0, {0, 0, 100, 50}},
      {page,
       "<path fill='#fff' stroke='#fff' d='M0 0C30 0 60 0 100 0V30V50H0z'/>" + square,
       40,
       {0, 0, 100, 50}},
      {page,
       "<path stroke='red' d='M22 22h6'/>" + withHole("M20 20v10h10V20z") + square,
       46,
       {0, 0, 100, 50}},
      {page, square + withHole("M20 20v10h10V20z"), 40, {0, 0, 100, 50}},
      {page, "<path fill='#fff' d='M1.5 1h100v50h-100z'/>" + square, 40, {0, 0, 100, 50}},
      {page, "<path fill='#fffdf5' d='M0 0H100V50H0z'/>" + square, 340, {0, 0, 100, 50}},
      {page, withHole("M60 20v10h10V20z") + square, 380, {0, 0, 100, 50}},
      {page, square + withHole("M22 22v6h6v-6z"), 364, {0, 0, 100, 50}},
      {page, white, 360, {-10, -5, 110, 55}},
      {page, square + white, 400, {-10, -5, 110, 55}},
      {page, plate + square, 460, {-15, -15, 115, 65}},
      {"", white + square, 400, {-10, -5, 110, 55}}};
  // The box is checked beside the length, because a page that isn't cut must still print at full
  // size.
  for (const auto& [root, content, length, box] : cases) {
    SCOPED_TRACE(root + content);
    const ImportResult result = ReadSvg(content, root);
    EXPECT_NEAR(GetCutLength(result), length, 0.01);
    ExpectBox(result.object.get(), box);
    for (const JOV_VektObject* leaf : GetLeaves(result))
      EXPECT_FALSE(leaf->GetAppearance().typeAlone);
  }
  // Its hole doesn't keep a stroke from being cut when what is in it has gone.
  const ImportResult traced = ReadSvg(withHole("M20 20v10h10V20z") + square +
                                          "<path fill='none' stroke='red' d='M30 30V20H20V30z'/>",
                                      page);
  for (const bool isGone : {false, true}) {
    // Leaf 0 is the page and leaf 1 the square that fills its hole. The last leaf is the stroke
    // around the same place.
    if (isGone) GetLeaves(traced)[1]->RemoveFromParent().reset();
    // What is cut depends on the other shapes, so it is worked out again after the square is
    // removed. The stroke then takes over the 40 that the square had before, and the hole adds
    // nothing to it.
    FindRepeatsAnew(*traced.object, std::array{JOV_Rect<double>(0, 0, 100, 50)});
    EXPECT_NEAR(GetCutLength(traced), 40, 0.01);
  }
  // What was exported here is cut again when the square has gone.
  const std::string stroke = "<path id='a.P2CP' fill='none' stroke='red' d='M20 20h10v10H20z'/>";
  // The stroke is the last leaf. It remembers the type to use once it stands alone, unlike the
  // leaves in the table above.
  EXPECT_EQ(GetLeaves(ReadSvg(white + square + stroke, page)).back()->GetAppearance().typeAlone,
            CutDrawType::kCut);
}

TEST(SvgImport, MasksGoByLightnessOrByOpacity) {
  // The argument starts inside the mask's opening tag, so a call can add attributes before it
  // closes the tag.
  const auto getAlpha = [](const std::string& mask) {
    const ImportResult result =
        ReadSvg("<mask id='m' " + mask + "</mask><rect width='10' height='10' mask='url(#m)'/>");
    JOV_GfxContext2d context;
    context.Create(10, 10);
    context.Clear();
    result.object->Draw(context, kDrawFill);
    // Byte 3 of the pixel is its opacity. The point 5,5 lies inside both the square and the
    // circle.
    return int(context.CreateImage().GetPixelPtr(5, 5)[3]);
  };
  // A black mask has no lightness and hides the rectangle, although it is opaque. By opacity the
  // same mask shows it in full. In the last case the black square covers the white circle, and
  // what is on top decides.
  EXPECT_EQ(getAlpha(">" + kBox), 0);
  EXPECT_EQ(getAlpha("style='mask-type:alpha'>" + kBox), 255);
  EXPECT_EQ(getAlpha("><circle r='20' fill='white'/>" + kBox), 0);
}

TEST(SvgImport, TakesPicturesOnlyFromItsOwnFolder) {
  JOV_Image image;
  // The picture is twice as wide as high, so the box below can show that its proportions are kept.
  image.Create(2, 1, 24);
  image.Fill(0xFFu);
  const std::string png = JOV_ImagePng::WritePngMemory(image), top = MakeTestFolder();
  ASSERT_TRUE(JOV_Path(top + "/in").CreateFolder());
  ASSERT_TRUE(JOV_Path(top + "/secret.png").WriteFile(png, true));
  ASSERT_TRUE(JOV_Path(top + "/in/a b.png").WriteFile(png, true));
  // The link lies in the permitted folder but leads out of it, so comparing the written paths
  // isn't enough.
  ASSERT_TRUE(JOV_Path(top + "/secret.png").CreateShortcut(top + "/in/link.png"));
  // Addresses are relative to the drawing's folder. Percent codes are decoded and backslashes
  // taken as slashes before the folder is compared, so both ways of writing the parent folder are
  // refused alike.
  const std::pair<std::string, bool> cases[] = {
      {"DATA:image/png;base64," + Base64Encode(png), true},
      {"a%20b.png", true},
      {".\\a%20b.png", true},
      {"..\\secret.png", false},
      {"../secret.png", false},
      {"link.png", false},
      {"file://" + top + "/secret.png", false}};
  for (const auto& [address, isTaken] : cases) {
    // The content decides on the format, not the name.
    const JOV_Path file = top + "/in/drawing.dxf";
    ASSERT_TRUE(
        file.WriteFile("<svg><image width='72' height='72' href='" + address + "'/></svg>", true));
    const ImportResult result = ImportFile(file);
    // A picture that is refused leaves a gap and doesn't stop the import.
    EXPECT_EQ(result.gaps, isTaken ? 0u : kGapPictures) << address;
    // 72 units are an inch, which is 96 here, and the picture of 2 by 1 pixels fills the width and
    // half the height.
    if (isTaken) ExpectBox(result.object.get(), {0, 0, 96, 48});
  }
}

TEST(SvgImport, ReferencesThatLoopOrMultiplyEnd) {
  // Each kind of reference leads back to itself, directly or through its content. Reading must end
  // and still give an object.
  EXPECT_TRUE(
      ReadSvg(
          "<g id='g' clip-path='url(#c)' mask='url(#m)'><use href='#g'/><rect width='9' height='9' "
          "fill='url(#p)' stroke='url(#l)'/></g>"
          "<clipPath id='c' clip-path='url(#c)'><circle r='5'/></clipPath><linearGradient id='l' "
          "href='#l'/>"
          "<mask id='m'><circle r='5' mask='url(#m)'/></mask>"
          "<pattern id='p' href='#p' width='1' height='1'><circle r='5' fill='url(#p)'/></pattern>")
          .object);
  // The long class makes the first group large, though it draws nothing. The limit therefore has
  // to count what is copied, not the visible shapes.
  std::string doubling = "<g id='0' class='" + std::string(100'000, 'x') + "'/>";
  // Each group uses the one before it twice, so the last stands for 2 to the power of 59 copies of
  // the first, from a short text without a loop.
  for (int i = 1; i < 60; ++i) {
    const std::string use = "<use href='#" + std::to_string(i - 1) + "'/>";
    doubling += "<g id='" + std::to_string(i) + "'>" + use + use + "</g>";
  }
  EXPECT_EQ(ReadSvg(doubling).failure, ImportFailure::kTooLarge);
  // Unpacking stops at the given limit, so a small file can't grow without bounds.
  EXPECT_EQ(Gunzip(Gzip(doubling), 1000).bytes.size(), 1000u);
}

TEST(SvgImport, SurvivesDamage) {
  // The drawing uses many features at once, so that a random change is likely to hit some parser
  // or reference.
  const std::string valid =
      "<svg width='9cm' viewBox='0 0 99 99'><style>g .a{fill:url(#g);stroke:rgba(1,2,3,.5)}</style>"
      "<radialGradient id='g' spreadMethod='reflect' r='.2'><stop/><stop "
      "offset='1'/></radialGradient>"
      "<pattern id='p' width='.5' height='1e0'><rect width='4' height='4' rx='1'/></pattern>"
      "<clipPath id='c' clipPathUnits='objectBoundingBox'><circle r='.9'/></clipPath>"
      "<g clip-path='url(#c)' transform='rotate(3 1 2)'><path id='x.PERF.1.2' class='a' d='M1 2a3 "
      "4e1 5 1 0 6 7s1 2 3 4t5 6z'/>"
      "<polygon fill='url(#p)' stroke-dasharray='1 2' points='0 0 9 9 0 9'/></g><use "
      "href='#x'/></svg>";
  // If the undamaged drawing weren't read completely, the runs below would test less than they
  // seem to.
  ASSERT_TRUE(JOV_VektObjectImporterSvg().ImportBuffer(valid).IsWhole());
  Fuzzer fuzzer;
  for (int i = 0; i < 1500; ++i) {
    // One run in eight damages the packed bytes instead of the text, which also exercises the
    // unpacking.
    const ImportResult result =
        JOV_VektObjectImporterSvg().ImportBuffer(fuzzer.Next(i % 8 ? valid : Gzip(valid)));
    // Callers may rely on this: there is an object exactly when no failure is reported, whatever
    // the input was.
    EXPECT_EQ(!result.object, result.failure != ImportFailure::kNone);
  }
}

}  // namespace
