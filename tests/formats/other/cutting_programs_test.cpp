/*
 * Lays out files of cutting programs byte by byte and checks the shapes that ReadAs() makes of
 * them. Gsd, Wpc and Mtc add the recurring records of one format each to Laid, and the calls must
 * come in the order of the fields in the file. Outlines are compared as text in millimetres or
 * inches, the rest through boxes, colours and pixels. The last test writes a zipped project to
 * disk instead, since its pictures lie in a folder beside it.
 */
#include <numbers>

#include "document/objects/object_defaults.h"
#include "document/pictures/image_object.h"
#include "document/pictures/pattern_fill.h"
#include "document/text/text_object.h"
#include "formats/other/hand_laid.h"
#include "foundation/files/zip_archive.h"
#include "imaging/image.h"
#include "support/test_home.h"

namespace {

constexpr double kInch = kDocumentUnitsPerInch;

uint32_t GetPixel(const JOV_VektPicture::Ptr& picture, long x, long y) {
  uint32_t packed = 0;
  if (picture) picture->Decode().GetPixel(x, y, packed);
  return packed & 0xFFFFFF;
}

struct Gsd : Laid {
  // A record starts with its code, a group, a type and a count; type 3 is a whole number and type
  // 4 a double. The last record here is the sheet, 200 by 100. Its y goes up, so the height turns
  // values over: 95 in the file becomes 5.
  Gsd() { Raw("GRAPHTEC PRT&CUT").UnusedWords(28).Bytes({3, 3, 4, 2}).Doubles({200, 100}); }
  Gsd& Integer(int code, int value, int group = 4) {
    // The comma gives back this type rather than Laid, so that further calls of Gsd can follow.
    return Bytes({code, group, 3, 1}).Words({value}), *this;
  }
  Gsd& Real(int code, double value) { return Bytes({code, 4, 4, 1}).Doubles({value}), *this; }
  Gsd& Pair(int code, double x, double y) { return Bytes({code, 4, 4, 2}).Doubles({x, y}), *this; }
  Gsd& String(int code, std::string_view text) { return Bytes({code, 4, 5}).Text(text), *this; }
  Gsd& Object(int kind) { return Bytes({0, 4, 0, 7, 1, 4, 0, kind}), *this; }
};

TEST(Gsd, EveryKindOfShapeLiesOnTheSheet) {
  Gsd file;
  file.Object(0).Integer(4, 0xFF).Pair(10, 0, 100).Pair(10, 5, 95);
  file.Object(1).Integer(11, 3).Integer(22, 1).Pair(12, 10, 90).Pair(12, 20, 90).Pair(12, 20, 80);
  file.Bytes({5, 5, 5}).Text("one").Text("two").Bytes({9, 6, 7});
  file.Object(9)
      .Integer(16, 0xFF00, 5)
      .Pair(10, 30, 90)
      .Pair(10, 50, 90)
      .Pair(10, 50, 70)
      .Pair(10, 30, 70);
  // The second radius is a share of the first, 0.5 * 4 = 2. The ellipse lies within the filled
  // shape before it and joins that as a second outline.
  file.Object(4).Pair(10, 40, 80).Pair(10, 4, 0).Real(21, 0.5).Integer(22, 1);
  // Without a ratio the second pair holds both radii, 10 and 5. From 1.5 pi to 0 the arc runs from
  // (60, 45), which is 55 from the top, to (70, 50).
  file.Object(4)
      .Pair(10, 60, 50)
      .Pair(10, 10, 5)
      .Real(20, 1.5 * std::numbers::pi)
      .Real(20, 0)
      .Integer(22, 0);
  file.Object(5).Pair(14, 80, 90).Pair(14, 80, 99).Pair(14, 90, 99).Pair(14, 90, 90).Integer(17, 8);
  // Four equal knots at either end turn the four points into a single cubic curve, which starts at
  // the first and ends at the last.
  for (const int knot : {0, 0, 0, 0, 1, 1, 1, 1}) file.Real(18, knot);
  file.Object(2).Pair(10, 1, 1).Pair(10, 9, 9);
  file.Object(8).Pair(10, 100, 50).Pair(48, 20, 10).Integer(50, 0).Words({2, 2, 24}).Unused(2);
  // Two rows from the top down, each of two pixels and two bytes that fill it up to 8. The third
  // byte of a pixel is the lowest of the packed colour, so 0, 0, 255 is read as 0x0000FF.
  file.Bytes({0, 0, 255, 0, 0, 0, 9, 9, 0, 0, 0, 255, 0, 0, 9, 9});
  // The top of the text lies at 100 - 49.2 - 25.4 = 25.4 mm, the one inch that is checked below.
  // The byte E4 is an ä in Latin-1.
  file.Integer(53, 0).Object(6).Pair(10, 0, 49.2).Pair(32, 50, 25.4).String(34, "H\xe4");
  file.String(35, "No Such Font").Integer(38, 0).Bytes({0, 16});

  const ImportResult result = ReadAs("gsd", file);
  ASSERT_EQ(result.gaps, kGapParts | kGapFonts);  // there is no kind 2
  const auto leaves = GetLeaves(result);
  ASSERT_EQ(leaves.size(), 8);
  const char* const kOutlines[] = {
      "0,0 5,5", "10,10 20,10 20,20 10,10 z",
      "30,10 50,10 50,30 30,30 30,10 z | 36,20 C40,18 C44,20 C40,22 C36,20 z", "60,55 C70,50",
      "80,10 C90,10"};
  for (int i = 0; i < 5; ++i) EXPECT_EQ(Describe(leaves[i], kMillimeter), kOutlines[i]);
  EXPECT_EQ(leaves[0]->GetAppearance().strokeColor, JOV_Color(0xFFu));
  EXPECT_TRUE(leaves[2]->HasFill());
  EXPECT_EQ(GetFill(leaves[2]), 0xFF00);
  ExpectBox(leaves[5], {100 * kMillimeter, 40 * kMillimeter, 120 * kMillimeter, 50 * kMillimeter});
  EXPECT_EQ(GetPixel(AsImage(*leaves[5])->GetPicture(), 0, 0), 0x0000FF);
  EXPECT_EQ(GetPixel(AsImage(*leaves[5])->GetPicture(), 1, 1), 0xFF0000);
  EXPECT_EQ(AsText(leaves[6]->GetParent())->GetText().Std(), "Hä");
  EXPECT_NEAR(leaves[6]->GetParent()->GetPosition().y, 1, 1e-6);
  ExpectNoPartToPass("gsd", file);
  ExpectToSurviveDamage("gsd", file);
}

struct Wpc : Laid {
  explicit Wpc(int objects) {
    UnusedWords(2).Text("name").UnusedWords(2).Unused(17).UnusedWords(1).Words({0}).UnusedWords(1);
    Unused(12).Text("a").Text("b").Unused(8);
    Unused(9).Text("c").Text("d").Unused(5).Text("e").UnusedWords(7).Unused(3).Shorts({objects});
  }
  // The first object of a class brings the schema and name after 0xFFFF, and the schema decides
  // which fields follow. Later objects refer back with 0x8000 plus a number.
  Wpc& Class(std::string_view name, int schema) {
    return Shorts({0xFFFF, schema, int(name.size())}).Raw(name), *this;
  }
  Wpc& Bounds(int words, std::initializer_list<double> box = {0, 0, 0, 0}) {
    return UnusedWords(words).Unused(1).Doubles(box).Unused(1), *this;
  }
  Wpc& Style(int before, int kind, int color, int detail = 0) {
    return UnusedWords(before).Words({kind, color}).UnusedWords(1).Words({detail}), *this;
  }
  Wpc& Font() { return UnusedWords(8).Raw("Face").Bytes({0}).Unused(25), *this; }
};

TEST(Wpc, EveryClassComesInUpright) {
  Wpc file(6);
  file.Class("EPicture", 104)
      .UnusedWords(3)
      .Text("a")
      .Unused(21)
      .Text("b")
      .UnusedWords(2)
      .Words({2});
  // Three segments of the kinds 0, 2 and 1, a move, a curve and a line, take 1 + 3 + 1 = 5 points.
  file.Class("EPath", 107).Bounds(6).Style(6, 0, 0xFF).UnusedWords(23).Words({3, 0, 2, 1, 5});
  file.Doubles({0, 0, 0, 1, 1, 1, 1, 0, 0, 0});
  // Classes and objects share one count from 1: EPicture is 1, its object 2, EPath 3. So 0x8003
  // starts another path.
  file.Shorts({0x8003});
  file.Bounds(6).Style(6, 5, 0, 1).UnusedWords(2).Shorts({1}).Unused(16).Words({0, 5, 0});
  file.UnusedWords(3).Words({1, 1, 24}).UnusedWords(3).Shorts({3}).Bytes({1, 2, 3}).UnusedWords(23);
  file.Words({2, 0, 3, 4}).Doubles({3, 0, 2, 0, 0, 0, 2, 1});
  file.Bounds(6);
  file.Class("ECircle", 108).Bounds(6, {4, 1, 6, 3}).Style(6, 0, 0).UnusedWords(22).Unused(32);
  file.Class("EEllipse", 108).Bounds(6, {4, 1, 8, 3}).Style(6, 0, 0).UnusedWords(23).Unused(32);
  file.Class("CPointDrille", 100).Bounds(5, {0, 0, 1, 1});
  file.Class("EBitmap", 104).Unused(9).Text("a").Unused(1).UnusedWords(23).Words({24, 1, 2});
  file.UnusedWords(7).Words({0}).UnusedWords(2).Bytes({255, 0, 0, 0, 0, 255}).UnusedWords(2);
  file.Bounds(6, {1, 2, 2, 4});
  file.Class("ETextLine", 100).Bounds(5).Style(5, 0, 0).UnusedWords(12).Unused(1);
  file.Font().Words({1, 0});
  // Here 10000 make an inch. The letter reaches one inch to the left and, as y goes up in the
  // file, two inches up, which gives the box from (-1, -2) to (0, 0).
  file.Font().Text("Arial").Unused(29).Words({'L'}).UnusedWords(4).Words({-10000, 0, 0, 20000});
  file.UnusedWords(51).Unused(32).Doubles({1}).Unused(36).UnusedWords(10).Text("a").Unused(25);
  file.UnusedWords(2);

  const JOV_VektObjectDefaultsScope scope;
  // Even with this default on, the ellipse must come out 4 inches wide and 2 high.
  GetObjectDefaults().keepAspectRatio = true;
  const ImportResult result = ReadAs("wpc", file);
  ASSERT_EQ(result.gaps & ~kGapFonts, 0u);
  const auto leaves = GetLeaves(result);
  ASSERT_EQ(leaves.size(), 7);
  EXPECT_EQ(result.object->GetChild(0)->GetChildren().size(), 2);
  EXPECT_EQ(Describe(leaves[0], kInch), "0,0 C1,0 0,0 z");
  EXPECT_EQ(GetFill(leaves[0]), 0xFF);
  ExpectBox(leaves[1], {2 * kInch, -kInch, 3 * kInch, 0});
  EXPECT_NEAR(leaves[1]->GetOwnPaths().GetPaths()[0]->GetLength(), std::numbers::pi * 48, 0.05);
  EXPECT_EQ(GetPixel(leaves[1]->GetAppearance().pattern->m_pPicture, 0, 0), 0x010203);
  ExpectBox(leaves[2], {4 * kInch, -3 * kInch, 6 * kInch, -kInch});
  ExpectBox(leaves[3], {4 * kInch, -3 * kInch, 8 * kInch, -kInch});
  EXPECT_EQ(Describe(leaves[4], kInch), "0,0 1,0 1,-1 0,-1 0,0 z | 0,0 1,-1 | 1,0 0,-1");
  EXPECT_EQ(AsImage(*leaves[5])->GetImageMatrix().Map({}), JOV_Point<double>(kInch, -4 * kInch));
  ExpectBox(leaves[6], {-kInch, -2 * kInch, 0, 0});
  EXPECT_TRUE(leaves[6]->HitTestPaths({-5, -5}, 0)) << "the foot of the L";
  ExpectNoPartToPass("wpc", file);
  ExpectToSurviveDamage("wpc", file);
}

TEST(Wpc, EndlessNestingIsRefused) {
  Wpc file(1);
  file.Class("EPicture", 100).UnusedWords(2).Words({1});
  // Each picture holds one more, 0x8001 being the class named at the start. A reader that calls
  // itself for each level would use up the stack, so the nesting needs a limit.
  for (int i = 0; i < 100'000; ++i) file.Shorts({0x8001}).UnusedWords(2).Words({1});
  EXPECT_EQ(ReadAs("wpc", file).failure, ImportFailure::kTooLarge);
}

struct Mtc : Laid {
  explicit Mtc(int version) { Raw("MTC").Bytes({version}); }
  // One byte holds the length, so a text has at most 255 characters, and each character takes two
  // bytes.
  Mtc& String(std::string_view text) {
    Unused(3).Bytes({int(text.size())});
    for (const char c : text) Shorts({c});
    return *this;
  }
  Mtc& Font() { return String("font").UnusedWords(7).Unused(64), *this; }
  Mtc& Page(int shapes) {
    UnusedWords(1);
    String("page").UnusedWords(1).Words({1}).UnusedWords(2);
    return String("layer").UnusedWords(1).Words({shapes}), *this;
  }
  Mtc& Named(std::string_view name, int color) {
    return String(name).UnusedWords(3).Words({color}).UnusedWords(1), *this;
  }
  // The kinds 0, 1 and 1 are a move and two lines; the bit 0x80 on the last one closes the
  // outline.
  Mtc& Triangle(double x) {
    return Words({3}).Bytes({0, 1, 0x81}).Floats({x, 0, x + 1, 0, x, 1}), *this;
  }
};

TEST(Mtc, ThePageThatIsWantedComesInEitherLayout) {
  JOV_Image tile;
  tile.Create(36, 72, 24);
  tile.Fill(0x123456);
  const std::string texture = JOV_VektPicture::FromImage(tile)->GetData();
  // Both layouts carry the version 7 and differ only in the number of words around the texture, so
  // the version alone can't tell them apart.
  for (const auto& [withoutTexture, beforeDashes] : {std::pair(4, 3), {3, 5}}) {
    Mtc file(7);
    const auto plain = [&] {
      file.UnusedWords(3);
      file.String("").UnusedWords(withoutTexture + beforeDashes);
    };
    file.Unused(15).Bytes({1}).Unused(2).UnusedWords(33);
    file.Font().UnusedWords(1).Words({1});
    file.String("../evil").Words({2}).Raw("hi").UnusedWords(2).Words({2});
    file.Page(1).Named("first", 1).Triangle(0);
    plain();
    file.Words({0});
    file.Page(2).Named("top", 0xFF).Words({6}).Bytes({0, 3, 3, 0x83, 0, 1});
    file.Floats({1, 1, 1, 2, 2, 2, 2, 1, 3, 3, 4, 4});
    plain();
    file.Words({2}).Floats({0.005, 0.25});
    file.Named("below", 2).Triangle(5).Floats({30, 2}).UnusedWords(1);
    file.String("wood").UnusedWords(1).Floats({1, 2}).Words({int(texture.size())}).Raw(texture);
    file.UnusedWords(beforeDashes).Words({0});

    EXPECT_EQ(FindImportFormat("a.mtc")->makeImporter()->GetPageCount(file), 2);
    EXPECT_EQ(GetLeaves(ReadAs("mtc", file)).size(), 1);
    // Pages count from 0. The file lists the topmost shape first while the leaves start at the
    // bottom, so "top" comes last.
    const ImportResult result = ReadAs("mtc", file, 1);
    const auto shapes = GetLeaves(result);
    ASSERT_EQ(shapes.size(), 2);
    EXPECT_EQ(shapes[1]->GetName().Std(), "top");
    EXPECT_EQ(Describe(shapes[1], kInch), "1,1 C2,1 1,1 z | 3,3 4,4");
    EXPECT_EQ(GetFill(shapes[1]), 0xFF);
    EXPECT_TRUE(shapes[1]->GetDashSettings());
    const JOV_VektPatternFill& pattern = *shapes[0]->GetAppearance().pattern;
    EXPECT_EQ(
        std::tuple(pattern.m_fRotate, pattern.m_fWidth, pattern.m_fHeight, pattern.m_fOriginY),
        std::tuple(30, 1, 2, 4));
    ExpectToSurviveDamage("mtc", file);
  }
}

TEST(Mtc, EveryOlderVersionHasItsOwnHeader) {
  const auto read = [](const Mtc& file) {
    ExpectNoPartToPass("mtc", file);
    const ImportResult result = ReadAs("mtc", file);
    std::string outlines;
    for (const JOV_VektObject* shape : GetLeaves(result)) outlines += Describe(shape, kInch) + ';';
    return outlines;
  };
  Mtc zero(0), one(1), two(2), three(3), four(4), five(5), six(6);
  for (Mtc* file : {&zero, &one, &two}) file->UnusedWords(8), file->Font();
  zero.Page(1).Triangle(0);
  // The points of both triangles span 0 to 3 by 0 to 1 and are stretched to a box at (1, 1) of 6
  // by 2, so x = 2 becomes 1 + 2 * 2 = 5.
  one.Words({1}).Unused(2).Floats({1, 1, 6, 2}).Unused(40).Words({2});
  for (const int x : {0, 2}) one.UnusedWords(2), one.Triangle(x);
  EXPECT_EQ(read(one), "5,1 7,1 5,3 5,1 z;1,1 3,1 1,3 1,1 z;");
  // Half a turn about the middle of the box, (2, 2), takes the corner from (1, 1) to (3, 3).
  two.Words({1}).Unused(2).Floats({1, 1, 2, 2}).UnusedWords(8).Floats({180}).UnusedWords(5);
  EXPECT_EQ(read(two.Triangle(0)), "3,3 1,3 3,1 3,3 z;");
  three.UnusedWords(10);
  three.Font().UnusedWords(2).Words({1}).UnusedWords(2);
  three.String("layer").UnusedWords(1).Words({1});
  three.Named("a", 0).Triangle(0);
  four.Unused(44), four.Font();
  five.Unused(144 + 64);
  six.Unused(116), six.Font().UnusedWords(1).Words({0});
  for (Mtc* file : {&four, &five, &six}) {
    file->UnusedWords(2).Words({1});
    file->Page(1).Named("a", 0).Triangle(0).UnusedWords(3);
    file->String("").UnusedWords(4);
  }
  six.UnusedWords(3).Words({50});
  for (const Mtc* file : {&zero, &three, &four, &five, &six}) {
    const ImportResult result = ReadAs("mtc", *file);
    ASSERT_EQ(GetLeaves(result).size(), 1) << int((*file)[3]);
    EXPECT_EQ(Describe(GetLeaves(result)[0], kInch), "0,0 1,0 0,1 0,0 z");
  }
}

TEST(Kvb, ObjectsComeFromBesideTheProjectOnly) {
  const std::string outside = MakeTestFolder(), folder = outside + "/project";
  for (const char* name : {"", "/objects"}) JOV_Path(folder + name).CreateFolder();
  JOV_Image image;
  image.Create(40, 20, 24);
  image.Fill(0x123456);
  for (const std::string& file : {folder + "/objects/a.png", outside + "/secret.png"})
    JOV_Path(file).WriteFile(JOV_VektPicture::FromImage(image)->GetData(), true);
  JOV_Path(folder + "/objects/s.svg").WriteFile("<svg><path d='M0 0H9L0 9z'/></svg>", true);
  const auto object = [](std::string type, std::string more) {
    return "<pageObject type='" + type + "'><startX>50</startX><startY>100</startY>" +
           "<width>100</width><height>50</height>" + more + "</pageObject>";
  };
  // There is no file of the first name, so the picture has to be found by the last part of the
  // second, in the folder "objects".
  const std::string picture =
      "<fileName>gone.png</fileName><originalFile>C:\\x\\a.png</originalFile>";
  JOV_PathList entries;
  entries.Add(outside + "/project.xml");
  // The output size of 3600 by 1800 becomes 12 by 6 inches, 300 to an inch, while objects have 50
  // to an inch: a start of 50, 100 and a size of 100, 50 give the box from (1, 2) to (3, 3).
  entries.GetAt(0)->WriteFile(
      "<project><title>Card</title><maxOutputWidth>3600</maxOutputWidth>"
      "<maxOutputHeight>1800</maxOutputHeight><category><page>" +
          object("background", picture) + object("stamp", picture) + object("text", "") +
          "</page></category><category><page>" + object("embellishment", picture) +
          object("shape", "<rotation>90</rotation><customShapeName>s.svg</customShapeName>") +
          object("stamp", "<fileName>../../secret.png</fileName><originalFile>" + outside +
                              "/secret.png</originalFile>") +
          "</page></category></project>",
      true);
  const JOV_Path file = folder + "/a.kvb";
  ASSERT_TRUE(ZipFiles(entries, file));

  const ImportResult result = ImportFile(file);
  // The text isn't read, and the last stamp is missed although its file exists, because both of
  // its paths lead out of the project's folder.
  EXPECT_EQ(result.gaps, kGapText | kGapPictures);
  ASSERT_TRUE(result.object);
  const JOV_VektObject& card = *result.object;
  EXPECT_EQ(card.GetName().Std(), "Card");
  ASSERT_EQ(card.GetChildren().size(), 4);
  ExpectBox(card.GetChild(0), {0, 0, 12 * kInch, 6 * kInch});
  for (const int i : {1, 2, 3})
    ExpectBox(card.GetChild(i), {kInch, 2 * kInch, 3 * kInch, 3 * kInch});
  EXPECT_EQ(GetFill(card.GetChild(1)), 0u);
  EXPECT_EQ(card.GetChild(2)->GetChild(0)->GetName().Std(), "Print");
  // The box holds for the shape after its quarter turn, so the corner that was at the top left is
  // now at the bottom left, (1, 3).
  EXPECT_EQ(Describe(card.GetChild(3)->GetChild(0), kInch), "1,3 1,2 3,3 1,3 z");
  ExpectToSurviveDamage("kvb", *file.ReadFile());
}

}  // namespace
