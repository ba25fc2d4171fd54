/*
 * Types, edits, styles and reads texts, and checks where each letter ends up. Most tests build a
 * text with one helper, in one font at 96 units to the em, and then look at a letter's box or pen
 * position. Many compare two ways to the same result: edited against typed afresh, saved against
 * read again, drawn together against drawn singly. Variants that stand in a column, on a circle or
 * along a shape go through the same editing calls. Letters are addressed by index, and a line
 * break counts as one of them.
 */
#include <random>

#include <gmock/gmock.h>

#include "document/drawing/draw_flags.h"
#include "document/objects/root.h"
#include "document/objects/shape.h"
#include "document/text/arch_text.h"
#include "document/text/template_source.h"
#include "document/text/text_on_path.h"
#include "document/text/text_selection.h"
#include "document/text/vertical_text.h"
#include "foundation/xml/xml_reader.h"
#include "foundation/xml/xml_writer.h"
#include "geometry/plane.h"
#include "graphics/gfx_context2d.h"

namespace {

using Text = JOV_VektObjectGroupText;
using Style = JOV_VektTextStyle;
using Settings = JOV_VektTextJustifySettings;

// Lengths here depend on this font's metrics, so the tests need it installed. The size is in
// inches, 1 being 96 units.
Style Sans(double size = 1) {
  Style style{.size = size};
  EXPECT_TRUE(style.font.SetSystemFont("Liberation Sans"));
  return style;
}

template <class T = Text>
std::unique_ptr<T> Make(const char* typed) {
  auto text = std::make_unique<T>();
  // Leaves the cursor behind what was typed, so a following InsertText continues the text.
  text->InsertText(typed, Sans());
  return text;
}

JOV_Rect<double> BoxOf(const Text& text, size_t glyph) { return text.GetChild(glyph)->GetBounds(); }
JOV_Point<double> PenOf(const Text& text, size_t glyph) {
  // Maps the origin of the letter's own coordinates, which gives its pen position on the baseline,
  // whatever space its outline leaves at the left.
  return AsGlyph(text.GetChild(glyph))->GetHiliteBox().matrix.Map({});
}

void ExpectSamePlaces(const Text& a, const Text& b) {
  // Ends the comparison when the texts differ, since the loop takes its indices from the first and
  // would run past a shorter second. The calling test goes on, already marked as failed.
  ASSERT_EQ(a.GetText().Std(), b.GetText().Std());
  for (size_t i = 0; i < a.GetChildren().size(); ++i) {
    const auto one = BoxOf(a, i), other = BoxOf(b, i);
    EXPECT_TRUE(IsNear({one.left, one.top}, {other.left, other.top}, 1e-6) &&
                IsNear({one.right, one.bottom}, {other.right, other.bottom}, 1e-6))
        << "glyph " << i << " of " << a.GetText().Std();
  }
}

TEST(Text, StandsOnItsBaselineWithTheFontsAdvancesAndKerning) {
  const auto text = Make("AVH\nH");
  // As hb-shape has them, of 2048 to the em: A 1366, kerned by -152; lines 2355 apart.
  EXPECT_NEAR(PenOf(*text, 1).x, (1366 - 152) * 96.0 / 2048, 1e-9);
  // The V is not kerned with the H, so its full advance stands between them.
  EXPECT_NEAR(PenOf(*text, 2).x - PenOf(*text, 1).x, 1366 * 96.0 / 2048, 1e-9);
  EXPECT_NEAR(BoxOf(*text, 2).bottom, 0, 1e-9);
  // Index 3 is the line break, so 4 is the H of the second line, whose baseline lies 2355·96/2048
  // = 110.4 units lower.
  EXPECT_NEAR(BoxOf(*text, 4).bottom, 2355 * 96.0 / 2048, 1e-9);
  text->SetLineSpacing(0.5);
  // Line spacing is added to the font's own line distance: 0.5 of an em gives 48 units more. It
  // shrinks with the letters when their size is halved.
  EXPECT_NEAR(BoxOf(*text, 4).bottom, 2355 * 96.0 / 2048 + 48, 1e-9);
  text->SetFontSize(0.5);
  EXPECT_NEAR(BoxOf(*text, 4).bottom, (2355 * 96.0 / 2048 + 48) / 2, 1e-9);
  text->SetFontSize(1);
  EXPECT_EQ(text->GetName(), "AVH_H");
}

TEST(Text, KeepsANameThatTheUserGaveAndNotThatOfACopy) {
  // A name follows the text while it is the old text, alone or with the endings that copies get.
  // "Anna (blue)" has another ending, and "Anna 2 (1)" without its number is still not "Anna", so
  // both stay.
  for (const auto& [name, typedAnew] : {std::pair("Anna", "Bert"),
                                        {"Anna <dup>", "Bert"},
                                        {"Anna (1) <dup> (12)", "Bert"},
                                        {"Anna (blue)", "Anna (blue)"},
                                        {"Anna 2 (1)", "Anna 2 (1)"}}) {
    const auto text = Make("Anna");
    text->SetName(name);
    text->ReplaceText("Bert");
    EXPECT_EQ(text->GetName(), typedAnew);
  }
}

TEST(Text, IsAsLargeAsItsStyleSaysAlsoAfterItWasResized) {
  const auto text = Make("HH");
  const double height = text->GetSize().y;
  text->SetKeepAspectRatio(false);
  // Width and height are stretched by different factors, and the size must follow the height
  // alone, also while the text is turned.
  text->SetSize(3, height * 1.7);
  text->Rotate(30, 30, {1, 2});
  Style style;
  style.Summarize(text->GetGlyphs());
  EXPECT_DOUBLE_EQ(style.size, 1.7);
  // Sets the size back before typing, so that the new letter and the stretched ones should end up
  // equally high.
  text->ApplyStyle({.size = 1}, Style::kSize);
  text->InsertText("H", Sans());
  text->Rotate(-30, -30, {1, 2});
  EXPECT_NEAR(text->GetSize().y, height, 1e-5);
  style.Summarize(text->GetGlyphs());
  EXPECT_EQ(style.size, 1);
  EXPECT_EQ(style.mixed, 0u);

  // A letter that was typed anew is as large as the others, however the text is resized.
  for (const double factor : {1.37, 12.3, 0.77, 31.0}) {
    // The factors build on one another, so rounding errors add up. Each round types a letter with
    // the size just read, and a tiny difference from its neighbours must not count as a mixed
    // style.
    text->SetSize(text->GetSize().x * factor, text->GetSize().y * factor);
    style.Summarize(text->GetGlyphs());
    text->InsertText("H", style);
    style.Summarize(text->GetGlyphs());
    EXPECT_EQ(style.mixed, 0u) << factor;
  }
}

TEST(Text, AnyWayOfEditingEndsWhereTypingItAfreshDoes) {
  std::mt19937 random(7);
  // The twelve rounds pair each of the four adjustments with three of the four alignments, no pair
  // twice.
  for (int round = 0; round < 12; ++round) {
    Text edited, fresh;
    for (Text* text : {&edited, &fresh}) {
      text->Rotate(30, 30, {1, 2});
      text->SetJustify(TextJustify(round % 4));
      text->SetJustifySettings({.nAdjust = Settings::Adjust(round / 3)});
    }
    for (int step = 0; step < 25; ++step) {
      // Both ends may lie beyond the text, which is empty at first, and may come in reverse order.
      edited.SetSelectionRange(random() % 12, random() % 12);
      // Setting the cursor where it already is drops the selection, so about half the edits happen
      // at a plain cursor.
      if (random() % 2) edited.SetCursor(edited.GetCursor());
      const char* typed[] = {"AV", "To", " ", "\n", "a b", "é"};
      if (random() % 4)
        edited.InsertText(typed[random() % 6], Sans());
      else
        edited.DeleteText(random() % 2);
    }
    const unsigned values = Style::kSize | Style::kTracking | Style::kFixMode | Style::kRotate;
    // The odd style is set and then taken back to the defaults, so nothing of it may remain when
    // the result is compared with fresh text.
    edited.ApplyStyle(
        {.size = 3, .tracking = 0, .rotate = 20, .fixMode = GlyphFixMode::kProportional}, values);
    edited.ApplyStyle({}, values);
    fresh.InsertText(edited.GetText(), Sans());
    ExpectSamePlaces(edited, fresh);

    // Laying out a settled text again must find nothing to move, or it would count as a change. A
    // clone has to bring along whatever its layout needs to arrive at the same places.
    const int64_t change = edited.GetChangeNumber();
    edited.Relayout();
    EXPECT_EQ(edited.GetChangeNumber(), change);
    const auto copy = edited.Clone();
    AsText(copy.get())->Relayout();
    ExpectSamePlaces(edited, *AsText(copy.get()));
  }
}

TEST(Text, LinesAreAlignedAndJustified) {
  for (const auto adjust :
       {Settings::kCharAndWord, Settings::kWord, Settings::kCharWidth, Settings::kCharSize}) {
    const auto text = Make("H HHHHHHHHH\nHH H\nI ");
    text->SetJustify(TextJustify::kRight);
    // Letters 10 and 15 end the first and second lines, and 12 begins the second. The first is the
    // longest, so justifying has to stretch the second to meet it at both sides.
    EXPECT_NEAR(BoxOf(*text, 15).right, BoxOf(*text, 10).right, 1e-6);
    text->SetJustify(TextJustify::kFull);
    text->SetJustifySettings({.nAdjust = adjust});
    EXPECT_NEAR(PenOf(*text, 12).x, 0, 1e-6);
    // Stretched letters have stretched bearings.
    EXPECT_NEAR(BoxOf(*text, 15).right, BoxOf(*text, 10).right, adjust < 2 ? 1e-6 : 20) << adjust;
    // The last line has a single word and a trailing space, so no gap between words is there to
    // take up the width.
    EXPECT_TRUE(std::isfinite(text->GetBounds().right));
  }
}

TEST(Text, FittedLettersAreAsHighAsTheSizeAndBadValuesAreRefused) {
  const auto text = Make("xH");
  const double width = BoxOf(*text, 0).Width();
  text->ApplyStyle({.fixMode = GlyphFixMode::kHeight}, Style::kFixMode);
  // The x is stretched to the full 96 units of its size, in height alone.
  EXPECT_NEAR(BoxOf(*text, 0).Height(), 96, 1e-6);
  EXPECT_NEAR(BoxOf(*text, 0).Width(), width, 1e-6);
  // NaN fails ordinary comparisons in either direction, so a simple range check can let it
  // through. A refused size leaves the letters as they were.
  for (const double bad : {0.0, -1.0, double(NAN), 1e300}) EXPECT_FALSE(text->SetFontSize(bad));
  EXPECT_NEAR(BoxOf(*text, 1).Height(), 96, 1e-6);
}

TEST(Text, CharactersOfSeveralCodePointsStayWhole) {
  const auto text = Make("e\u0301日👩‍👩‍👧🇩🇪🇫🇷👍🏽\r\n\x01");
  // The accented e, the ideograph, the family, two flags, the thumb with its skin tone and one
  // line break make seven. The control character at the end gives none.
  EXPECT_EQ(text->GetGlyphs().size(), 7u);
  EXPECT_TRUE(text->GetGlyphs()[0]->HasSameOutline(*Make("é")->GetGlyphs()[0]));
  text->InsertText("a", Sans());
  // A mark typed by itself joins the letter before the cursor instead of becoming a letter of its
  // own.
  text->InsertText("\u0308", Sans());
  EXPECT_EQ(text->GetGlyphs().back()->GetCharacter(), "a\u0308");
  // Eight characters stand there now. Each deletion takes a whole one, however many code points it
  // has, so six leave the first two.
  for (int i = 0; i < 6; ++i) text->DeleteText(true);
  EXPECT_EQ(text->GetText(), "e\u0301日");
}

TEST(Text, WhatNobodySeesIsLeftOutAndNarrowSpacesAreSpaces) {
  EXPECT_EQ(Make("a\u200Bb\u00ADc\u200Ed\u2060e\u061Cf\uFEFF")->GetText(), "abcdef");
  EXPECT_EQ(Make("oui\u202F!\u00A0a\u2009b\u3000c")->GetText(), "oui ! a b\u3000c");
  // Several kinds of line ends become one break each, and a carriage return with its line feed
  // counts once.
  EXPECT_EQ(Make("a\u2010b\u2011c\u0085d\ve\u2028f\r\ng")->GetText(), "a-b-c\nd\ne\nf\ng");
  EXPECT_EQ(Make("\u3000")->GetNodeCount(), 0) << "no box, in a font that lacks it";
  // The joiner and the variation selector matter inside an emoji, so they are not left out there,
  // and the two signs stay one character.
  EXPECT_EQ(Make("\u2764\uFE0F\u200D\U0001F525")->GetGlyphs().size(), 1u);
}

TEST(Text, TheCursorFollowsKeysAndPointer) {
  const auto text = Make("one two\n\nHH\n");
  using enum Text::Way;
  const struct {
    size_t from;
    Text::Way way;
    size_t to;
  } cases[] = {{2, kUp, 0},      {7, kDown, 8},      {11, kUp, 8},       {12, kUp, 9},
               {10, kDown, 12},  {12, kRight, 12},   {0, kWordRight, 4}, {6, kWordLeft, 4},
               {2, kLineEnd, 7}, {11, kLineStart, 9}};
  // The positions of the first line are 0 to 7, the empty one has 8, the third 9 to 11, and 12
  // stands after the last break. Up from the first line goes to its start, and a line shorter than
  // the one left takes the cursor at its end, as from 7 down to 8.
  for (const auto& [from, way, to] : cases) {
    text->SetCursor(from);
    text->MoveCursor(way);
    EXPECT_EQ(text->GetCursor(), to) << from << " by " << int(way);
  }

  const std::unique_ptr<Text> texts[] = {
      Make("one two\n\nHH\n"), Make<JOV_VektObjectGroupTextVertical>("one"),
      Make<JOV_VektObjectGroupTextArch>("all round the circle and on")};
  for (const auto& each : texts) {
    each->Rotate(170, 170, {});
    for (size_t i = 0; i <= each->GetGlyphs().size(); ++i) {
      each->SetCursor(i);
      const Text::Caret caret = each->GetCaret();
      // A click on the caret, 0.7 of its length along, must give back the position the caret
      // stands for. The turn makes sure that the pointer is taken into the text's own directions
      // first.
      each->PlaceCursorAt(Interpolate(caret.from, caret.to, 0.7));
      EXPECT_EQ(each->GetCursor(), i) << each->GetText().Std();
    }
  }
}

TEST(Text, SelectedLettersTakeAStyleAndNewOnesTheirNeighboursLook) {
  const auto text = Make("abc");
  text->SetFillColor(JOV_Color(255, 0, 0));
  // The range is given backwards and still selects the b alone. The second argument of the next
  // call keeps the size to the selection.
  text->SetSelectionRange(2, 1);
  text->SetFontSize(2, false);
  Style style;
  CollectTextStyle({text.get()}, style, true);
  EXPECT_EQ(style.mixed, unsigned(Style::kSize));
  text->ReplaceText("wxyz");
  // With four letters for three, the new ones take over looks by place: x that of the b, and z,
  // which has no counterpart, the size of its neighbours.
  EXPECT_EQ(text->GetGlyphs()[1]->GetRecord().font_size, 2);
  EXPECT_EQ(text->GetGlyphs()[3]->GetRecord().font_size, 1);
  text->InsertText("!", Sans());
  JOV_Color color;
  EXPECT_EQ(text->GetFillColor(color), Common::kSame);
  EXPECT_EQ(color, JOV_Color(255, 0, 0));
}

TEST(Text, ALineKeepsItsLookWhereverACorrectedListHasIt) {
  // The lines are 1, 2, 3, ... inches high.
  const struct {
    std::string before, after;
    std::vector<double> sizes;
  } cases[] = {{"Menu\nSoup\nMains\nSteak", "Menu\nSoup\nSalad\nMains\nSteak", {1, 2, 2, 3, 4}},
               {"Menu\nSoup\nMains\nSteak", "Menu\nSoups\nMain\nSteak\nCake", {1, 2, 3, 4, 4}},
               {"Menu\nSoup\nMains\nSteak", "Mains\nSteak\nMenu\nSoup", {3, 4, 1, 2}},
               {"Menu\nSoup\nMains\nSteak", "Today\nMenu\nMains", {1, 1, 3}},
               {"Menu\nSoup\nMains\nSteak", "Steak", {4}},
               {"Menu\nSoup\nMains\nSteak", "", {}},
               {"Ann\n\nBen\n\nAnn\n", "Ann\n\nBen\n\nAnn\nEve", {1, 2, 3, 4, 5, 5}},
               {"Ann\nBen\nAnn\nBen", "Ann\nBin\nAnn\nBen", {1, 2, 3, 4}},
               {"Name", "Ann\nBen", {1, 1}},
               {"", "Ann\nBen", {1, 1}}};
  // Unchanged lines bring their size along even when they move: with "Mains\nSteak" put first, the
  // sizes are 3, 4, 1, 2. A slightly altered line such as "Soups" keeps that of "Soup". An added
  // line takes that of the line before it, as "Salad" gets 2 and "Cake" 4, or of the one after it
  // at the very top, as "Today" gets 1.
  for (const auto& [before, after, sizes] : cases) {
    const auto text = Make(before.c_str());
    double size = 0;
    for (JOV_VektObjectGlyph* glyph : text->GetGlyphs()) {
      const size_t at = size_t(text->IndexOfChild(glyph));
      // A letter begins a line when it is the first or follows a break. The break belongs to the
      // line it ends, so an empty line has a size as well.
      if (at == 0 || text->GetGlyphs()[at - 1]->IsLineBreak()) ++size;
      text->SetSelectionRange(at, at + 1);
      text->SetFontSize(size, false);
    }
    text->ReplaceText(after);
    EXPECT_EQ(text->GetText().Std(), after);
    std::vector<double> found;
    const Text::Glyphs glyphs = text->GetGlyphs();
    for (size_t i = 0; i < glyphs.size(); ++i) {
      const double own = glyphs[i]->GetRecord().font_size;
      // Notes the size at the start of each line, then holds the rest of the line to it, which
      // would reveal a line pieced together from two.
      if (i == 0 || glyphs[i - 1]->IsLineBreak()) found.push_back(own);
      EXPECT_EQ(own, found.back()) << after << " at " << i;
    }
    EXPECT_EQ(found, sizes) << after;
  }
}

TEST(Text, ALineThatWasPutIntoAListLooksLikeNoHeading) {
  const auto text = Make("Menu\nSoup\nSalad\nMains\nSteak");
  for (const size_t heading : {0, 16}) {
    // Selects "Menu" with its break and then "Mains", the two headings, which get double size.
    text->SetSelectionRange(heading, heading + 5);
    text->SetFontSize(2, false);
  }
  text->ReplaceText("Menu\nBread\nSoup\nSalad\nBeans\nMains\nTrout\nSteak");
  std::vector<double> sizes;
  for (const size_t start : {0, 5, 11, 16, 22, 28, 34, 40})
    sizes.push_back(text->GetGlyphs()[start]->GetRecord().font_size);
  // "Bread" and "Trout" follow headings but take the size of the ordinary lines below them.
  // Looking just at the line before would have given them 2.
  EXPECT_EQ(sizes, (std::vector<double>{2, 1, 1, 1, 1, 2, 1, 1}));
}

TEST(Text, LettersKeepTheirLooksWhereLinesAreOnlyBrokenAnew) {
  const auto text = Make("Ann Bell");
  text->SetSelectionRange(4, 8);
  text->SetFontSize(2, false);
  // Only the character at index 3 changes, between blank and break, so letters keep their sizes
  // one by one. Looks given by line would have made "Bell" as small as "Ann".
  for (const char* after : {"Ann\nBell", "Ann Bell"}) {
    text->ReplaceText(after);
    for (size_t i = 0; i < 8; ++i)
      EXPECT_EQ(text->GetGlyphs()[i]->GetRecord().font_size, i < 4 ? 1 : 2) << after << " at " << i;
  }
}

TEST(Text, MarksHideNoLetters) {
  const auto text = Make("gjpq\nHHHH\ngjpq");
  // The lines are pulled together until they overlap, and the turn keeps the marks off the pixel
  // grid, so a mark can reach into the letters of a neighbouring line.
  text->SetLineSpacing(-0.5);
  text->Rotate(10, 10, {});
  text->Move(0.6, 1.2);
  const auto draw = [&](size_t first, size_t end) {
    JOV_GfxContext2d context;
    context.Create(300, 300, context.kRgb24);
    context.Erase(0xFFFFFF);
    text->Draw(context, kDrawFill);
    text->SetSelectionRange(first, end);
    // The marks come after the letters and so could cover them. The empty range of the first call
    // gives the picture to compare with.
    text->DrawSelection(context, kDrawFill);
    return context.CreateImage();
  };
  const JOV_Image plain = draw(0, 0);
  for (const auto& [first, end] : {std::pair(5, 9), {0, 3}, {12, 14}, {0, 14}}) {
    const JOV_Image marked = draw(size_t(first), size_t(end));
    int hidden = 0, marks = 0;
    for (int y = 0; y < 300; ++y)
      for (int x = 0; x < 300; ++x) {
        uint32_t before = 0, after = 0;
        plain.GetPixel(x, y, before);
        marked.GetPixel(x, y, after);
        // A pixel is hidden if it was nearly black and has become clearly lighter, and is a mark
        // if it was white and no longer is. The required number of marks keeps the test from
        // passing when none are drawn.
        hidden += (before & 0xFF) < 16 && (after & 0xFF) > 64;
        marks += (before & 0xFFFFFF) == 0xFFFFFF && (after & 0xFFFFFF) != 0xFFFFFF;
      }
    EXPECT_EQ(hidden, 0) << first;
    EXPECT_GT(marks, 1000) << first;
  }
}

TEST(Text, AWholeLineIsAsHighAsItsLetters) {
  const auto text = Make("HH\nHH\nHH");
  // Selecting a whole line changes its break as well, though that is not in the range; left large,
  // it would keep the line high. In the second line one letter is not selected, so the break stays
  // large.
  text->SetSelectionRange(0, 2);
  text->SetFontSize(0.25, false);
  text->SetSelectionRange(4, 5);  // a part
  text->SetFontSize(0.25, false);
  const auto sizes = [&] {
    std::string sizes;
    for (const auto* glyph : text->GetGlyphs())
      sizes += glyph->GetRecord().font_size == 1 ? 'l' : 's';
    return sizes;
  };
  EXPECT_EQ(sizes(),
            "sssl"
            "sl"
            "ll");
  // Asks for the style that typing at this place would get. At 2, before the break, that is the
  // small first line; at 3 it is the large letter after it.
  const auto sizeAt = [&](size_t cursor) {
    text->SetCursor(cursor);
    Style style;
    text->CollectSelectionStyle(style);
    return style.size;
  };
  EXPECT_EQ(sizeAt(3), 1) << "what is typed there stands in the second line";
  EXPECT_EQ(sizeAt(2), 0.25);
  EXPECT_EQ(sizeAt(0), 0.25);
  EXPECT_EQ(sizeAt(8), 1);
}

/// As far as the gradient reaches over the letters that have it, in parts of their width.
std::pair<double, double> GetReach(const Text& text, double turned, size_t letter = 0) {
  // Works on a copy turned back about the point the callers turned it about, so the box is
  // measured along the letters. A result of 0 and 1 means that the gradient spans exactly the
  // letters that share it.
  const auto upright = text.Clone();
  upright->Rotate(-turned, -turned, {1, 2});
  const Boxed<JOV_VektGradient> gradient = upright->GetChild(letter)->GetAppearance().gradient;
  JOV_Rect<double> box;
  for (const auto& child : upright->GetChildren())
    if (child->GetAppearance().gradient == gradient) box = Unite(box, child->GetBounds());
  return {(gradient->GetPoints().start.x - box.left) / box.Width(),
          (gradient->GetPoints().end.x - box.left) / box.Width()};
}

TEST(Text, AGradientFollowsItsLettersThroughEveryEdit) {
  const JOV_VektGradient gradient;
  const JOV_VektTextStyle styles[] = {
      {.size = 2.3, .tracking = 1.4, .width = 0.7, .fixMode = GlyphFixMode::kHeight},
      {.lineSpacing = 0.4, .justify = TextJustify::kRight},
      {.size = 0.1, .rotate = 20}};
  for (const double turn : {0.0, 30.0, 90.0}) {
    const std::unique_ptr<Text> texts[] = {Make("Hello"),
                                           Make<JOV_VektObjectGroupTextVertical>("Hello"),
                                           Make<JOV_VektObjectGroupTextArch>("Hello")};
    for (const auto& text : texts) {
      JOV_Rect<double> box = text->GetBounds();
      text->SetGradient(&gradient, &box);
      text->Rotate(turn, turn, {1, 2});
      // Small errors would add up over 300 steps. In each group of three the text gets a style,
      // gains a character and loses one, so it neither empties nor grows for long.
      for (int step = 0; step < 300; ++step) {
        // The styles name no font, so that value is left out lest they replace the one in use.
        if (step % 3 == 0)
          text->ApplyStyle(styles[step / 3 % 3], Style::kAllValues & ~Style::kFont);
        // Even steps work at the end, to which the huge index is limited, and odd ones at the
        // front. The deletion goes backwards at the end and forwards at the front, so it finds a
        // letter each time.
        text->SetCursor(step % 2 ? 0 : SIZE_MAX);
        if (step % 3 == 1) text->InsertText(step % 4 ? "W" : " ", Sans());
        if (step % 3 == 2) text->DeleteText(step % 2 == 0);
        const auto [start, end] = GetReach(*text, turn);
        ASSERT_NEAR(start, 0, 1e-3) << text->GetText().Std() << " after " << step;
        ASSERT_NEAR(end, 1, 1e-3) << text->GetText().Std() << " after " << step;
      }
      text->SelectAll();
      // With no letters left, the text itself has to remember the gradient for what is typed next.
      text->DeleteText(true);
      text->InsertText("Anew", Sans());
      EXPECT_NEAR(GetReach(*text, turn).second, 1, 1e-3);
    }
  }
}

TEST(Text, LettersKeepGradientsOfTheirOwnAndAreLitWhereTheseWereDragged) {
  const auto text = Make("Hello");
  const JOV_VektGradient gradient;
  text->SetGradient(&gradient);
  // The shared gradient now begins in the middle. Later edits must keep that proportion and not
  // spread it over the full width again.
  text->SetGradientGeometry(0.5, 0, 1, 0);
  text->GetChild(2)->SetGradient(nullptr);
  const JOV_Rect<double> last = BoxOf(*text, 4);
  // The last letter gets its own copy, laid over its own box. Its geometry differs from the shared
  // one, which is how the measuring function tells them apart.
  text->GetChild(4)->SetGradient(&gradient, &last);
  const auto shared = GetReach(*text, 0), own = GetReach(*text, 0, 4);
  text->ApplyStyle({.size = 3, .tracking = 2}, Style::kSize | Style::kTracking);
  EXPECT_NEAR(GetReach(*text, 0).first, shared.first, 1e-6);
  EXPECT_NEAR(GetReach(*text, 0).second, shared.second, 1e-6);
  EXPECT_NEAR(GetReach(*text, 0, 4).second, own.second, 1e-6);
}

/// As a project has it, with the letters as they are and this font's name.
void Read(const Text& saved, const JOV_VektFontRef& font, Text& read) {
  for (const JOV_VektObjectGlyph* glyph : saved.GetGlyphs()) {
    auto copy = std::make_unique<JOV_VektObjectGlyph>();
    copy->GetOwnPaths().CopyFrom(glyph->GetOwnPaths());
    copy->SetMatrix(glyph->GetMatrix());
    // The record follows the outline and matrix, because setting it works on the outlines that are
    // already there.
    copy->SetRecord(glyph->GetRecord(), font);
    read.AddChild(std::move(copy));
  }
  // Takes the places the letters have as the layout, once they are all in, instead of computing
  // new ones from the font.
  read.AdoptLayout();
}

TEST(Text, AFontThatIsChosenAgainSetsOnlyThoseLettersAnewThatASubstituteHasDrawn) {
  const JOV_VektFontRef font = Sans().font;
  JOV_VektFontRef substitute;
  ASSERT_TRUE(substitute.SetSystemFont("DejaVu Sans"));
  const auto saved = Make("AVATAR To\nAVA");
  const auto whole = saved->Clone();
  // Two letters of the first line, its break and the middle letter of the second are set in the
  // other font, so advances, kerning and line height are all affected.
  for (const size_t typed : {2, 8, 9, 11}) {
    saved->SetSelectionRange(typed, typed + 1);
    saved->SetFont(substitute, false);
  }
  saved->GetGlyphs()[4]->GetOwnPaths().ReverseAll();  // as another version of the font has it
  Text read;
  Read(*saved, font, read);
  const auto kept = read.GetGlyphs()[4]->Clone();
  EXPECT_TRUE(read.ApplyStyle({.font = font}, Style::kFont));
  ExpectSamePlaces(read, static_cast<const Text&>(*whole));
  // The letter with reversed outlines was not drawn by the substitute, so it must come through
  // untouched while its neighbours are replaced.
  EXPECT_TRUE(read.GetGlyphs()[4]->HasSameOutline(*AsGlyph(kept.get())));

  // A letter moved by hand stays where it is: choosing the same font again succeeds but changes
  // nothing.
  read.GetGlyphs()[1]->Move(0, 0.1);
  const int64_t before = read.GetChangeNumber();
  EXPECT_TRUE(read.ApplyStyle({.font = font}, Style::kFont));
  EXPECT_EQ(read.GetChangeNumber(), before);
}

TEST(Text, ReadWithAMissingFontItStaysAsSavedAndCanBeEdited) {
  const auto saved = Make("AVA");
  // One letter is moved out of its computed place, which would show if reading laid the text out
  // anew.
  saved->GetChild(2)->Move(0, 1);
  JOV_VektFontRef font;
  font.SetStoredFont(JOV_VektFontRef::kSystem, "No Such Face");
  Text read;
  Read(*saved, font, read);
  ExpectSamePlaces(read, *saved);
  read.SetFontSize(2);
  saved->SetFontSize(2);
  font.SetBold(true);
  // Bold can't be drawn in a font that is not there, so it may alter neither places nor outlines.
  read.ApplyStyle({.font = font}, Style::kBold);
  ExpectSamePlaces(read, *saved);
  EXPECT_TRUE(read.GetGlyphs()[0]->HasSameOutline(*saved->GetGlyphs()[0]));
  EXPECT_EQ(read.InsertText("x", {.font = font}), 1u);
  // The name is listed once, though several letters use it.
  EXPECT_THAT(CollectMissingFonts(read), testing::ElementsAre(JOV_String("No Such Face")));
  read.ApplyFontTable({{"No Such Face", Sans().font}});
  EXPECT_TRUE(CollectMissingFonts(read).empty());
}

TEST(Text, ALongOneLooksAsItsLettersDoWhenEachIsDrawnByItself) {
  constexpr unsigned kFlags = kDrawStroke | kDrawFill | kDrawFaded | kDrawBareCuts;
  std::string lines;
  // Each line has 40 characters and a break, so indices 41, 82 and 123 are the first letters of
  // the second to fourth lines.
  for (int i = 0; i < 25; ++i) lines += "Quick brown foxes jump over the lazy dog\n";
  const auto text = Make(lines.c_str());
  text->SetFontSize(0.15);
  text->SetStrokeWidth(0.3);
  text->Move(0.1, 0.2);
  // These three letters differ in colour, outline and visibility, so drawing many letters in one
  // go has to treat them separately.
  text->GetChild(41)->SetFillColor(JOV_Color::kRed);
  text->GetChild(82)->GetOwnPaths().AddRect({10, 40, 20, 50});
  text->GetChild(123)->SetVisible(false);
  for (const auto& [zoom, scale] : {std::pair(0.7, 1.0), {1.3, 1.0}, {0.7, 2.0}}) {
    JOV_GfxContext2d whole, single;
    for (JOV_GfxContext2d* context : {&whole, &single}) {
      context->Create(400, 560, context->kRgb24, scale);
      context->Erase(0xFFFFFF);
      // Offsets and zooms that are no whole numbers let the letter edges fall between pixels,
      // where the two ways could round differently.
      context->Translate(3.3, 1.6);
      context->Zoom(zoom, zoom);
    }
    text->Draw(whole, kFlags);
    // A clone has no parent, so it can't take part in any joint drawing of the text.
    for (const auto& glyph : text->GetChildren()) glyph->Clone()->Draw(single, kFlags);
    const JOV_Image a = whole.CreateImage(), b = single.CreateImage();
    int worst = 0;
    for (size_t i = 0; i < a.GetSize(); ++i)
      worst = std::max(worst, std::abs(a.GetData()[i] - b.GetData()[i]));
    EXPECT_LT(worst, 80) << zoom << " " << scale;  // an eighth of a pixel in both directions
  }
}

TEST(VerticalText, IsOneCentredColumn) {
  const auto text = Make<JOV_VektObjectGroupTextVertical>("HIH");
  text->ApplyStyle({.tracking = 1.5}, Style::kTracking);
  text->SetCursor(1);
  text->InsertText("W", Sans(2));
  for (size_t i = 0; i < 4; ++i) EXPECT_NEAR(BoxOf(*text, i).Center().x, 0, 1e-6);
  // From the first H to the last it is 1.5 em for the H, 2 for the W, which has double size and
  // its own tracking, and 1.5 for the I: 5 em, or 480 units.
  EXPECT_NEAR(BoxOf(*text, 3).top - BoxOf(*text, 0).top, (1.5 + 2 + 1.5) * 96, 1e-6);
}

TEST(VerticalText, FittedLettersKeepTheirGaps) {
  const auto text = Make<JOV_VektObjectGroupTextVertical>("gxHg");
  text->ApplyStyle({.tracking = 1.2}, Style::kTracking);
  const auto getGap = [&](size_t i) { return BoxOf(*text, i + 1).top - BoxOf(*text, i).bottom; };
  // Measured before fitting. Changing a letter's height must move those below it by as much and
  // leave the top of the column alone.
  const double gaps[] = {getGap(0), getGap(1), getGap(2)}, top = BoxOf(*text, 0).top;
  for (const GlyphFixMode mode :
       {GlyphFixMode::kHeight, GlyphFixMode::kProportional, GlyphFixMode::kNone}) {
    text->ApplyStyle({.fixMode = mode}, Style::kFixMode);
    EXPECT_NEAR(BoxOf(*text, 0).top, top, 1e-6);
    for (size_t i = 0; i < 3; ++i) EXPECT_NEAR(getGap(i), gaps[i], 1e-6) << int(mode);
    // Clicking in the middle of a letter must find that letter, also after it was stretched.
    for (const JOV_VektObjectGlyph* glyph : text->GetGlyphs())
      EXPECT_EQ(text->FindGlyphAt(glyph->GetBounds().Center()), glyph);
  }
}

TEST(ArchText, StandsOnItsCircle) {
  const auto text = Make<JOV_VektObjectGroupTextArch>("HHHHH");
  for (const auto type : {TextArch::kOutsideBase, TextArch::kInsideBase}) {
    ASSERT_TRUE(text->SetArch({.radius = 2, .angle = 720, .type = type}));
    // A radius of 2 inches is 192 units. The circle lies below the origin for letters outside and
    // above it for letters inside, so the text passes through the origin either way.
    const JOV_Point<double> centre(0, type == TextArch::kOutsideBase ? 192 : -192);
    for (const JOV_VektObjectGlyph* glyph : text->GetGlyphs()) {
      // Takes the point of the baseline under the middle of the ink: the letter touches the circle
      // there, while the ends of its foot stand a little off.
      const auto foot = glyph->GetHiliteBox().matrix.Map({glyph->GetInkBox().Center().x, 0});
      EXPECT_NEAR(GetPointDistance(foot, centre), 192, 1e-6);
    }
    EXPECT_NEAR(text->GetBounds().Center().x, 0, 1e-6);
    // The reading direction stays left to right, although letters inside the circle run round it
    // the other way.
    EXPECT_LT(BoxOf(*text, 0).right, BoxOf(*text, 4).left);
  }
  EXPECT_FALSE(text->SetArch({.radius = 0}));
  text->SetArch({.angle = -725});
  // Whole turns are dropped and the sign kept: −725 + 2·360 = −5.
  EXPECT_EQ(text->GetArch().angle, -5);
}

TEST(TextOnPath, RunsAlongItsShapeWhichIsNotCut) {
  JOV_VektObjectRoot root;
  JOV_VektObject* line = root.AddChild(std::make_unique<JOV_VektObjectShape>());
  line->GetOwnPaths().MoveTo(0, 100);
  line->GetOwnPaths().LineTo(384, 100);
  line->GetOwnPaths().EndPath();
  // The point lies 2 units off the line and is brought onto it, so the text starts 192 units
  // along.
  JOV_VektObjectGroupPath* group = JOV_VektObjectGroupPath::CreateAround(*line, {192, 102});
  ASSERT_TRUE(group);
  JOV_VektObjectGroupTextPath& text = *group->GetTextChild();
  EXPECT_EQ(text.GetStartOffset(), 192);
  EXPECT_FALSE(text.SetStartOffset(-0.5));
  text.InsertText("HHHHH", Sans());
  EXPECT_TRUE(IsNear(PenOf(text, 0), {192, 100}, 1e-6));
  // The letters need more room than the 192 units that remain, and the last one is held at the end
  // of the line at 384 instead of running on.
  EXPECT_NEAR(BoxOf(text, 4).left, 383, 1e-6);
  std::vector<JOV_VektObject*> cut;
  root.CollectCuttable(cut);
  // The five letters count; the line they run along does not.
  EXPECT_EQ(cut.size(), 5u);

  group->Rotate(90, 90, {});
  const int64_t change = root.GetChangeNumber();
  // The group turned the line and its text together, so they still fit and no change may be
  // recorded.
  FollowTextGuides(root);
  EXPECT_EQ(root.GetChangeNumber(), change);
  line->Move(1, 0);
  FollowTextGuides(root, change);
  // The turn took (192, 100) to (100, −192), and moving the line by 1 inch adds 96 to x.
  EXPECT_TRUE(IsNear(PenOf(text, 0), {196, -192}, 1e-6));

  // A shadow is the letters' alone.
  ObjectStyle style = ObjectStyle::kShadow;
  group->SetStyle(style);
  EXPECT_EQ(line->GetAppearance().style, ObjectStyle::kNormal);
  EXPECT_EQ(group->GetStyle(style), Common::kSame);
  EXPECT_EQ(style, ObjectStyle::kShadow);
}

TEST(TextOnPath, ItsShapeKeepsItsFillUntilThereAreLetters) {
  JOV_VektObjectRoot root;
  JOV_VektObject* shape = root.AddChild(std::make_unique<JOV_VektObjectShape>());
  shape->GetOwnPaths().AddRect({0, 0, 50, 50});
  shape->SetFillType(FillType::kColor);
  shape->SetFillColor(JOV_Color::kRed);
  JOV_VektObjectGroupPath* group = JOV_VektObjectGroupPath::CreateAround(*shape, {0, 0});
  const auto isFilled = [&] {
    JOV_GfxContext2d context;
    context.Create(50, 50, context.kRgb24);
    context.Erase(0xFFFFFF);
    // The full stop is too small and too near the corner to reach the middle pixel, so that pixel
    // shows the fill of the shape alone.
    group->Draw(context, kDrawFill);
    uint32_t color = 0;
    context.CreateImage().GetPixel(25, 25, color);
    return (color & 0xFFFFFF) != 0xFFFFFF;
  };
  EXPECT_TRUE(isFilled());
  group->GetTextChild()->InsertText(".", Sans());
  EXPECT_FALSE(isFilled());
}

TEST(TextOnPath, GoesRoundAClosedPathEvenOfNoLength) {
  for (const double side : {10.0, 0.0}) {
    JOV_VektObjectShape shape;
    shape.GetOwnPaths().AddRect({0, 0, side, side});
    // A square of side 10 has 40 units around, so 4015 leaves 15 after whole rounds: along the
    // top, then 5 down the right side. With no length there is nothing to divide by, and the
    // result must still be the point itself.
    const auto place = JOV_VektObjectPath(shape, {}).GetPointAtDistance(4015);
    EXPECT_TRUE(IsNear(place.point, {side, side / 2}, 1e-6));
  }
}

TEST(TextOnPath, BegunNearACornerItStartsThere) {
  JOV_VektObjectRoot root;
  JOV_VektObject* shape = root.AddChild(std::make_unique<JOV_VektObjectShape>());
  shape->GetOwnPaths().AddRect({0, 0, 500, 500});
  const JOV_VektObjectPath guide(*shape, {});
  // A point within a few units of a corner goes to it: 497 becomes 500, while 490 stays. Ten units
  // away from the outline there is no distance to give.
  EXPECT_EQ(guide.GetDistanceAtPoint({497, 1}), 500);
  EXPECT_EQ(guide.GetDistanceAtPoint({1, 2}), 0);
  EXPECT_EQ(guide.GetDistanceAtPoint({490, 1}), 490);
  EXPECT_FALSE(guide.GetDistanceAtPoint({490, 10}));

  // The foot of a j reaches back, but not round the corner.
  JOV_VektObjectGroupPath* group = JOV_VektObjectGroupPath::CreateAround(*shape, {497, 1});
  group->GetTextChild()->InsertText("j", Sans());
  // The text starts at the upper right corner and runs down the right side. What reaches back
  // therefore goes straight up past the top, instead of along the upper side to the left.
  EXPECT_LT(BoxOf(*group->GetTextChild(), 0).top, 0);
  EXPECT_GE(BoxOf(*group->GetTextChild(), 0).left, 450);
}

TEST(TemplateSource, FillsADateIntoATextAndGoesOn) {
  JOV_VektTemplateDataSourceDate source;
  source.m_nFormat = 6;
  source.m_bFixedStart = true;
  source.m_Start.SetDate(2, 28, 2027);
  source.m_nStep = 1;
  const auto text = Make("a text that is longer than the date");
  // Fills in the current date and then moves on by the step, so the source already shows the day
  // after. The text was longer than the date, and its surplus letters have to go.
  EXPECT_TRUE(source.Apply(*text));
  EXPECT_EQ(text->GetText(), "February 28, 2027");
  EXPECT_EQ(source.GetText(), "March 01, 2027");
}

template <class Source>
Source ThroughXml(const Source& source) {
  JOV_XmlWriterMemory writer;
  writer.Open({.bWriteDeclaration = false});
  source.WriteXml(writer);
  const std::string xml(writer.GetText());
  JOV_XmlReader reader;
  EXPECT_TRUE(reader.OpenMemory(xml));
  // Starts from the defaults, so a value that was not written or not read shows up as a
  // difference.
  Source read;
  read.ReadXml(reader.GetRootNode());
  return read;
}

TEST(TemplateSource, DatesAndFilesComeBackFromTheirElements) {
  JOV_VektTemplateDataSourceDate date;
  date.m_nFormat = 0;
  // The brackets have a meaning in XML and must be escaped on the way out and restored on the way
  // in.
  date.m_sFormat = "<{D} {m}>";
  date.m_bFixedStart = true;
  date.m_Start.SetDate(1, 31, 2027);
  date.m_nStep = 3;
  date = ThroughXml(date);
  // Two steps of 3 days after January 31 lead across the end of the month to February 6.
  date.SetIndex(2);
  EXPECT_EQ(date.GetText(), "<6 Feb>");

  const auto file = ThroughXml(JOV_VektTemplateDataSourceFile{7, "Guests & kin", "/a/näme.csv"});
  EXPECT_EQ(file.m_nId, 7);
  EXPECT_EQ(file.m_sName, "Guests & kin");
  EXPECT_EQ(file.m_path.GetPathText(), "/a/näme.csv");
}

}  // namespace
