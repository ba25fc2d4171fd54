/*
 * Loads installed fonts, directly or from copies in a test folder, and checks what becomes of
 * them: names and relatives, outlines, boxes for lacking letters, missing or damaged files, and
 * the cache of faces. Most checks go through a glyph or a text, so they cover the way from font to
 * outline as well. Expected counts depend on the shapes of letters in the named fonts, which must
 * be installed.
 */
#include <random>

#include <gtest/gtest.h>

#include "document/attachments/settings.h"
#include "document/drawing/painting.h"
#include "document/fonts/font_list.h"
#include "document/text/text_object.h"
#include "foundation/xml/xml_reader.h"
#include "foundation/xml/xml_writer.h"
#include "graphics/font_face.h"
#include "graphics/installed_fonts.h"
#include "support/test_home.h"

namespace {

std::string BytesOf(const char* name) {
  // Throws if the font is not installed, which ends the test with a failure.
  return JOV_Path(installed_fonts::Find(name).value().file).ReadFile().value();
}

JOV_Path Write(const std::string& folder, const char* name, std::string_view bytes) {
  const JOV_Path path(folder + "/" + name);
  EXPECT_TRUE(path.WriteFile(bytes, true));
  return path;
}

TEST(Fonts, AreFoundByAnyOfTheirNamesAndHaveRelatives) {
  JOV_VektFontRef bold, plain;
  ASSERT_TRUE(bold.SetSystemFont("LiberationSans-Bold"));
  EXPECT_EQ(bold.GetName(), "Liberation Sans Bold");
  ASSERT_TRUE(plain.SetSystemFont("Liberation Sans"));
  EXPECT_NE(plain.GetFace(), bold.GetFace());
  plain.SetBold(true);
  // Setting bold finds the very face that the other name led to, not a second copy of it.
  EXPECT_EQ(plain.GetFace(), bold.GetFace());
}

TEST(Fonts, TrueTypeAndCffGiveClosedOutlinesFilledByWinding) {
  for (const char* name : {"Liberation Serif", "FreeSerif"}) {
    JOV_VektTextStyle style;
    ASSERT_TRUE(style.font.SetSystemFont(name));
    JOV_VektObjectGlyph glyph;
    ASSERT_TRUE(glyph.BuildOutline("B", style));
    // The outer line of the B and its two holes.
    EXPECT_EQ(glyph.GetPathCount(), 3u);
    for (const auto& path : glyph.GetOwnPaths().GetPaths()) EXPECT_TRUE(path->IsClosed());
    // Y grows downwards from the baseline at 0, so the top of a capital is negative: about 0.66 of
    // 96 units.
    EXPECT_NEAR(glyph.GetBounds().top, -0.66 * 96, 1) << name;
    EXPECT_EQ(glyph.GetAppearance().fillRule, ObjectFillRule::kWinding);
    EXPECT_LT(style.font.GetFace()->GetKerning("A", "V"), -0.05);
  }
}

TEST(Fonts, StrokesThatOverlapOrTouchAreOneOutline) {
  JOV_VektTextStyle style;
  ASSERT_TRUE(style.font.SetSystemFont("Liberation Sans"));
  // An é stays at three, accent, letter and hole, since its accent stands free. The ring of the Å
  // is joined to its letter: one outer line and two holes, where separate parts would give four.
  for (const auto& [letter, outlines] :
       {std::pair("\u00C7", 1u), {"\u00C5", 3u}, {"\u0173", 1u}, {"\u00E9", 3u}, {"i", 2u}}) {
    JOV_VektObjectGlyph glyph;
    ASSERT_TRUE(glyph.BuildOutline(letter, style));
    EXPECT_EQ(glyph.GetPathCount(), outlines) << letter;
  }
}

TEST(Fonts, ALackedLetterIsABoxAndWhatNobodySeesIsEmpty) {
  // The first has an empty sign of its own for what it lacks.
  for (const char* name : {"DancingScript", "Liberation Sans"}) {
    JOV_VektTextStyle style;
    ASSERT_TRUE(style.font.SetSystemFont(name));
    const auto measure = [&](const char* character) {
      JOV_VektObjectGroupText text;
      text.InsertText(character, style);
      return text.GetBounds();
    };
    // The second is an e with a mark the fonts lack. The whole character becomes a box, though the
    // e alone could be drawn.
    for (const char* lacked : {"\u6F22", "e\u0489", "\U0001F600"}) {
      EXPECT_GT(measure(lacked).Width(), 20) << name << lacked;
      EXPECT_GT(measure(lacked).Height(), 40) << name << lacked;
    }
    for (const char* unseen : {" ", "\n", "\u2800", "\u3000", "\u3164", "\u200D", "\uFE0F"})
      EXPECT_EQ(measure(unseen).Height(), 0) << name << unseen;
  }
}

TEST(Fonts, SavedStrokesThatOverlapAreMergedAndKeepTheirPlace) {
  JOV_VektObjectGlyph glyph;
  glyph.GetOwnPaths().AddRect({0, 0, 20, 20});
  glyph.GetOwnPaths().AddRect({10, 10, 30, 30});
  glyph.SetFillRule(ObjectFillRule::kWinding);
  // A quarter turn at double size with a shift, so merging in the wrong coordinates would move or
  // resize the result.
  const Matrix3x3 place = Matrix3x3::Affine(0, 2, -2, 0, 100, 50);
  ASSERT_TRUE(glyph.SetMatrix(place));
  const auto bounds = glyph.GetBounds();
  // Setting the record merges the overlapping outlines, so outlines, fill rule and matrix have to
  // be there before.
  glyph.SetRecord({}, {});
  EXPECT_EQ(glyph.GetPathCount(), 1u);
  EXPECT_EQ(glyph.GetMatrix(), place);
  EXPECT_EQ(glyph.GetBounds(), bounds);
}

TEST(Fonts, StrokesDrawnThereAndBackStay) {
  JOV_VektObjectGlyph glyph;
  // Each path runs to (20, 70) and back and encloses no area. A plain union would drop both.
  for (const double x : {0, 20}) {
    glyph.GetOwnPaths().MoveTo(x, 0);
    glyph.GetOwnPaths().LineTo(20, 70);
    glyph.GetOwnPaths().EndPath()->Close();
  }
  glyph.SetFillRule(ObjectFillRule::kWinding);
  glyph.SetRecord({}, {});
  EXPECT_EQ(glyph.GetPathCount(), 2u);
}

TEST(Fonts, AMissingOneKeepsItsNameThroughItsElement) {
  JOV_XmlReader reader;
  ASSERT_TRUE(reader.OpenMemory(R"(<font src="file" name="Gone &amp; Lost" bold="TRUE"/>)"));
  JOV_VektFontRef font;
  font.ReadXml(reader.GetRootNode());
  // A font that is not found still has a face to draw with, while its own name is kept for
  // writing.
  EXPECT_TRUE(font.IsMissing() && font.GetFace());
  JOV_XmlWriterMemory writer;
  writer.Open({.bWriteDeclaration = false});
  font.WriteXml(writer);
  EXPECT_EQ(
      writer.GetText(),
      "<font src=\"file\" name=\"Gone &amp; Lost\" bold=\"true\" italic=\"false\" >\n</font>\n");
}

TEST(Fonts, AFolderGivesEachSoundFontOnce) {
  const std::string folder = MakeTestFolder(), sans = BytesOf("Liberation Sans");
  Write(folder, "a.TTF", sans);
  Write(folder, "b.otf", sans);
  Write(folder, "cut off.ttf", sans.substr(0, 300));
  Write(folder, "empty.ttf", "");
  Write(folder, "strokes.opf", BytesOf("Liberation Mono"));
  JOV_FontList list;
  list.ScanFolder(folder);
  // The first two files hold the same font and count once, the damaged and the empty one are left
  // out, and the .opf file is the second entry.
  ASSERT_EQ(list.GetList().size(), 2u);
  EXPECT_EQ(list.GetFont(1)->GetName(), "Liberation Sans Regular");

  JOV_VektObjectGroupText text;
  text.InsertText("LL", {.font = *list.GetFont(0)});
  text.SetFillType(FillType::kColor);
  text.SetStrokeColor(JOV_Color::kRed);
  // The letters of the .opf file are open strokes with no fill, so they are cut in the stroke
  // colour until rhinestones are set, which take the fill colour.
  EXPECT_FALSE(text.GetChild(0)->GetOwnPaths().GetPath(0)->IsClosed());
  EXPECT_FALSE(text.GetChild(0)->HasFill());
  EXPECT_EQ(GetCutColor(*text.GetChild(0), false), JOV_Color(JOV_Color::kRed));
  const JOV_VektRhinestoneSettings stones;
  text.GetChild(0)->SetRhinestoneSettings(&stones);
  EXPECT_EQ(GetCutColor(*text.GetChild(0), false), text.GetChild(0)->GetAppearance().fillColor);

  list.AddUsedFontsOfTree(text);
  EXPECT_TRUE(list.TakeUsedFontsChanged());
  // The two letters count as two uses, so the font stays in the list until it has been removed
  // twice.
  list.RemoveUsedFont(*list.GetFont(0));
  EXPECT_EQ(list.GetList(list.kInUse).size(), 1u);
  list.RemoveUsedFont(*list.GetFont(0));
  EXPECT_TRUE(list.GetList(list.kInUse).empty());
}

TEST(Fonts, DamagedOnesAreRefusedOrGiveUsableText) {
  const std::string folder = MakeTestFolder(), sound = BytesOf("Liberation Sans");
  std::mt19937 random(3);
  for (int round = 0; round < 30; ++round) {
    std::string bytes = sound;
    // The first four hits fall within the first 600 bytes, where a font lists its tables, and the
    // rest within 40,000. The fixed seed makes the damage the same in each run.
    for (int i = 0; i < 300; ++i) bytes[random() % (i < 4 ? 600 : 40'000)] = char(random());
    // The rounds share one file name, so without this a face from an earlier round could be found
    // again.
    JOV_VektFontRef::GetFontCache().Clear();
    JOV_VektTextStyle style;
    if (!style.font.SetFontFile(Write(folder, "damaged.ttf", bytes))) continue;
    JOV_VektObjectGroupText text;
    text.InsertText("Wave e\u0301", style);
    EXPECT_TRUE(std::isfinite(text.GetBounds().Width()));
  }
}

TEST(FontCache, KeepsTheTwentyUsedLast) {
  const auto face = JOV_VektFontFace::FromMemory(BytesOf("Liberation Sans"));
  JOV_VektFontFaceCache cache;
  int loads = 0;
  const auto use = [&](int index) {
    cache.FindOrLoad("fonts", index, [&] { return ++loads, face; });
    // Returns the loads of this call and sets the counter back: 0 for a face that was kept, 1 for
    // one loaded anew.
    return std::exchange(loads, 0);
  };
  for (int i = 0; i < 20; ++i) use(i);
  // Using face 0 again makes face 1 the oldest, so that one gives way to face 20 and has to be
  // loaded again at the end.
  EXPECT_EQ(use(0), 0);
  EXPECT_EQ(use(20), 1);
  EXPECT_EQ(use(0), 0);
  EXPECT_EQ(use(1), 1);
}

}  // namespace
