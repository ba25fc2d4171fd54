/*
 * Edits the glyphs of a text by index and keeps the cursor and the selection. InsertText,
 * DeleteText and ReplaceText work out a range and build the new glyphs, then hand both to Replace,
 * which swaps the children, kerns, lays out and renames. The anchor and the cursor are places
 * between glyphs, shared by typing, moving, pointing and drawing. They are cut to the glyph count
 * where they are set from outside and again where they are read. A list from GetGlyphs describes
 * the children at that moment, so it has to be fetched anew after Replace.
 */
#include "document/appearance/same_look.h"
#include "document/text/letter_gradients.h"
#include "document/text/text_selection.h"
#include "geometry/plane.h"
#include "geometry/units.h"
#include "graphics/characters.h"
#include "graphics/gfx_context2d.h"

namespace {

using Glyphs = JOV_VektObjectGroupText::Glyphs;

// A break counts as a blank here, so that moves by word cross from line to line and a name gets an
// underscore for it.
bool IsSpace(const JOV_VektObjectGlyph* glyph) {
  return glyph->IsLineBreak() || glyph->GetCharacter().Std() == " ";
}

using Characters = std::vector<std::string>;
using Line = std::span<const std::string>;

/// Without the breaks.
std::vector<Line> SplitLines(const Characters& characters) {
  // The lines are views into `characters`, which has to outlive them unchanged; FindModels
  // computes indices from their addresses. "a\n" gives "a" and an empty line, and an empty text
  // gives one empty line, so the result is never empty.
  std::vector<Line> lines;
  for (auto start = characters.begin();; ++start) {
    const auto end = std::find(start, characters.end(), "\n");
    lines.emplace_back(start, end);
    // At a break the loop's increment steps over it to the next line's first character.
    if ((start = end) == characters.end()) return lines;
  }
}

// Of the appearance it compares just the fill's type and colour, so two lines that differ in
// stroke alone still count as alike.
bool HaveSameLook(const JOV_VektObjectGlyph& a, const JOV_VektObjectGlyph& b) {
  return a.GetTextStyle().Compare(b.GetTextStyle()) == 0 &&
         a.GetAppearance().fillType == b.GetAppearance().fillType &&
         IsSameLook(a.GetAppearance().fillColor, b.GetAppearance().fillColor);
}

/// For each character of a corrected text the glyph before the correction whose look it takes. A
/// line that is still there keeps its own, wherever it stands now. Any other has that of the line
/// which stood at its place, behind the one before it. Where it was put in between, it is the
/// commoner one of its neighbours' looks, and so no heading's. Where only breaks have come or gone,
/// each letter keeps its own.
std::vector<size_t> FindModels(const Glyphs& glyphs, const Characters& after) {
  Characters before;
  for (const JOV_VektObjectGlyph* glyph : glyphs) before.push_back(glyph->GetCharacter().Std());
  std::vector<size_t> models;
  // Both texts must be equally long, and a blank and a break may stand for each other. "a b"
  // turned into "a\nb" thus gives the models 0, 1, 2.
  const auto isSame = [](const std::string& a, const std::string& b) {
    return a == b || (a == "\n" && b == " ") || (a == " " && b == "\n");
  };
  if (std::ranges::equal(before, after, isSame)) {
    for (size_t i = 0; i < before.size(); ++i) models.push_back(i);
    return models;
  }
  const std::vector<Line> oldLines = SplitLines(before), lines = SplitLines(after);
  const auto isLike = [](const Line& line) {
    return [line](const Line& other) { return std::ranges::equal(other, line); };
  };
  // Answers the size of `in` when there is no such line. Added to `next`, that comes to
  // oldLines.size(), the mark for "not found" below.
  const auto find = [&](std::span<const Line> in, const Line& line) {
    return size_t(std::ranges::find_if(in, isLike(line)) - in.begin());
  };
  // An empty line begins at its own break, so that glyph stands for it. An empty last line begins
  // behind the text, hence the limit.
  const auto getFirst = [&](const Line& line) {
    return std::min(size_t(line.data() - before.data()), before.size() - 1);
  };
  const auto countAlike = [&](const Line& line) {
    return std::ranges::count_if(oldLines, [&](const Line& other) {
      return HaveSameLook(*glyphs[getFirst(other)], *glyphs[getFirst(line)]);
    });
  };
  size_t next = 0;  // the line behind the last one's model
  for (size_t i = 0; i < lines.size(); ++i) {
    const std::span behind = std::span(oldLines).subspan(next);
    const std::span later = std::span(lines).subspan(i + 1);
    // The lines behind the last match are searched first, so that repeated lines are matched in
    // order. The second search, over the whole old text, finds those that were moved up.
    size_t model = next + find(behind, lines[i]);
    if (model == oldLines.size()) model = find(oldLines, lines[i]);
    if (model < oldLines.size()) {
      next = model + 1;
    } else if (behind.empty()) {
      // `next` is at least 1 here, because there is at least one old line. What was added at the
      // end looks like the old line matched last.
      model = next - 1;
    } else if (std::ranges::count_if(later, isLike(behind.front())) <
               std::ranges::count_if(behind, isLike(behind.front()))) {
      // The old line at this place comes less often further on than it used to, so it was
      // replaced. From A B C to A X C, X finds B gone and takes its look; from A B to A X B, B is
      // still to come and X was put in between.
      model = next++;  // in that one's place
    } else {
      // Of equally common ones that with the smaller letters.
      const auto getRank = [&](const Line& line) {
        // Pairs compare by the count first. A heading of size 24 that occurs once ranks (1, -24),
        // below body lines of size 12 that occur three times with (3, -12).
        return std::pair(countAlike(line), -glyphs[getFirst(line)]->GetTextStyle().size);
      };
      // At the top there is no line before. On a full tie the line before wins, and `next` stays,
      // since no old line was used up.
      const bool isLikeNext = next == 0 || getRank(behind.front()) > getRank(oldLines[next - 1]);
      model = isLikeNext ? next : next - 1;
    }
    const Line& old = oldLines[model];
    const size_t first = size_t(old.data() - before.data());
    // Letters beyond the old line's length take its last one, and an empty old line lends its
    // break. With an old "ab" at index 4, a new "abcd" gets 4, 5, 5, 5 and its break 6.
    for (size_t k = 0; k < lines[i].size(); ++k)
      models.push_back(first + std::min(k, std::max(old.size(), size_t(1)) - 1));
    models.push_back(first + old.size());  // its break
  }
  // The last old line has no break, so its break's index lies past the end. From "ab" to "ab\n"
  // the models 0, 1, 2 become 0, 1, 1. The last new line leaves one entry more than there are
  // characters, which ReplaceText doesn't reach.
  for (size_t& model : models) model = std::min(model, before.size() - 1);
  return models;
}

}  // namespace

// Blanks and breaks count among the eight: "Hello my world" gives "Hello_my".
JOV_String GetNameFromContent(const JOV_VektObjectGroupText& text) {
  constexpr size_t kLetters = 8;
  const Glyphs glyphs = text.GetGlyphs();
  JOV_String name;
  for (size_t i = 0; i < std::min(glyphs.size(), kLetters); ++i)
    name.AppendString(IsSpace(glyphs[i]) ? "_" : glyphs[i]->GetCharacter());
  return name;
}

// After the content a name may carry a row of marks, such as "Hello_my (2) <dup>". Anything else
// makes it a name of the user's, which Replace then keeps.
bool IsNameFromContent(std::string_view name, const JOV_VektObjectGroupText& text) {
  const std::string content = GetNameFromContent(text).Std();
  if (!name.starts_with(content)) return false;
  name.remove_prefix(content.size());
  while (!name.empty()) {
    // Without a closing bracket npos + 1 wraps to 0. The mark is then empty and refused below, so
    // the loop can't stand still.
    const std::string_view mark = name.substr(0, name.find_first_of(">)") + 1);
    const bool isNumber =
        mark.starts_with(" (") && mark.find_first_not_of("0123456789", 2) == mark.size() - 1;
    if (!isNumber && mark != " <dup>") return false;
    name.remove_prefix(mark.size());
  }
  return true;
}

// Typing and deleting.

std::unique_ptr<JOV_VektObjectGlyph> JOV_VektObjectGroupText::MakeGlyph(
    std::string_view character, const JOV_VektTextStyle& style,
    const JOV_VektObject* neighbour) const {
  auto glyph = std::make_unique<JOV_VektObjectGlyph>();
  glyph->m_Record.glyph_type = m_nTextKind;
  // The callers leave out a character that gives no outline and go on with the others.
  if (!glyph->BuildOutline(character, style)) return nullptr;
  if (neighbour) glyph->TakeLookOf(*neighbour);
  glyph->SetLayerColorRecursive(GetLayerColor());
  glyph->m_bPlaced = false;
  return glyph;
}

// Every edit of the letters ends here. `glyphs` must be the current list, and the name is compared
// with the content before that changes, or a name made from the old letters would pass for the
// user's.
void JOV_VektObjectGroupText::Replace(const Glyphs& glyphs, size_t first, size_t end,
                                      std::vector<std::unique_ptr<JOV_VektObjectGlyph>> added) {
  // A name that the user gave stays.
  const bool isNamedByContent = GetName().IsEmpty() || IsNameFromContent(GetName().Std(), *this);
  // Taken while the old letters still stand; FollowLetters fits the gradients to the new ones at
  // the end.
  const LetterGradients gradients = FindGradients(glyphs);
  // When the last letters go, a copy of the first is kept, so that InsertText can give its look to
  // what is typed next.
  if (!added.empty())
    m_pFormerLetter = nullptr;
  else if (end > first && end - first == glyphs.size())
    m_pFormerLetter = glyphs[0]->Clone();
  // A child's index can differ from a glyph's, as GetGlyphs passes over other children. It is
  // looked up before the removal, which may take this very glyph.
  int place = first < glyphs.size() ? IndexOfChild(glyphs[first]) : int(GetChildren().size());
  RemoveFromParents({glyphs.begin() + long(first), glyphs.begin() + long(end)});
  for (auto& glyph : added) InsertChild(std::move(glyph), place++);
  m_nAnchor = m_nCursor = first + added.size();
  const Glyphs now = GetGlyphs();
  // The glyph behind the new ones has another neighbour now, so it is included. Two glyphs put in
  // at 3 leave the cursor at 5, and 3, 4 and 5 are kerned. This comes before LayOut, whose pens
  // add up the kerning.
  for (size_t i = first; i <= m_nCursor; ++i) UpdateKerning(now, i);
  LayOut(true);
  FollowLetters(gradients, now, true);
  if (isNamedByContent) SetName(GetNameFromContent(*this));
}

size_t JOV_VektObjectGroupText::InsertText(std::string_view text, const JOV_VektTextStyle& style,
                                           const JOV_VektAppearance* look) {
  const Glyphs glyphs = GetGlyphs();
  auto [first, end] = GetSelectionRange();
  std::vector<std::string> characters = SplitCharacters(text);
  // Nothing to type leaves the selection as it was.
  if (characters.empty()) return 0;
  // An accent that comes on its own joins the letter before it.
  if (first > 0) {
    // An "e" before the cursor at 3 and a lone acute make one character, so the range becomes 2 to
    // 3 and the accented letter replaces the "e".
    auto joined = SplitCharacters(glyphs[first - 1]->GetCharacter().Std() + characters.front());
    // An empty character joined with the new one would also give a single one, and the glyph
    // before would be lost.
    if (joined.size() == 1 && !glyphs[first - 1]->GetCharacter().IsEmpty()) {
      characters.front() = std::move(joined.front());
      --first;
    }
  }

  // Lends its look to the first glyphs of an empty text. `look` is applied on top of the former
  // letter.
  JOV_VektObjectGlyph model;
  if (m_pFormerLetter) {
    model.TakeLookOf(*m_pFormerLetter);
  } else if (look) {
    model.SetCutDrawType(look->cutDrawType);
    model.SetTool(look->tool);
  }
  if (look) look->ApplyTo(model);
  if (look && glyphs.empty() && model.GetAppearance().gradient) {
    // It is laid along the lines of a text that is turned.
    JOV_VektGradient gradient = *model.GetAppearance().gradient;
    Matrix3x3 turn = GetFullTransform();
    // The shift is dropped, so that just the turn and the stretch pass to the gradient.
    turn.m31 = turn.m32 = 0;
    gradient.SetTransform(turn);
    model.SetGradient(&gradient);
  }
  // For a selection of 2 to 5 this is glyph 2, for a bare cursor at 5 glyph 4, and at the start
  // glyph 0. It may be among the glyphs replaced, so the new ones are built before Replace runs.
  const JOV_VektObject* neighbour =
      glyphs.empty() ? &model : glyphs[first < end || first == 0 ? first : first - 1];
  std::vector<std::unique_ptr<JOV_VektObjectGlyph>> added;
  // The style is measured on the page, the glyphs in the text's own lengths: in a text stretched
  // to twice its height a size of 1 is kept as 0.5.
  for (const std::string& character : characters)
    if (auto glyph = MakeGlyph(character, style.Scaled(1 / GetStretch().y), neighbour))
      added.push_back(std::move(glyph));
  const size_t count = added.size();
  // If no glyph could be built, the selection is not deleted either.
  if (count > 0) Replace(glyphs, first, end, std::move(added));
  return count;
}

// The direction matters just without a selection. Backward at the start or forward at the end, the
// range stays empty, nothing changes and the answer is 0.
size_t JOV_VektObjectGroupText::DeleteText(bool bBackward) {
  const Glyphs glyphs = GetGlyphs();
  auto [first, end] = GetSelectionRange();
  if (first == end && bBackward && first > 0)
    --first;
  else if (first == end && !bBackward && end < glyphs.size())
    ++end;
  if (first < end) Replace(glyphs, first, end, {});
  return end - first;
}

// The styles pass from glyph to glyph within the text, so they are not scaled as in InsertText.
// The whole range is replaced, which leaves the cursor at the end.
void JOV_VektObjectGroupText::ReplaceText(std::string_view text) {
  const Glyphs glyphs = GetGlyphs();
  const Characters characters = SplitCharacters(text);
  const std::vector<size_t> models = FindModels(glyphs, characters);
  std::vector<std::unique_ptr<JOV_VektObjectGlyph>> added;
  for (size_t i = 0; i < characters.size(); ++i) {
    const JOV_VektObjectGlyph* old = glyphs.empty() ? nullptr : glyphs[models[i]];
    const JOV_VektTextStyle style = old ? old->GetTextStyle() : JOV_VektTextStyle{};
    if (auto glyph = MakeGlyph(characters[i], style, old)) added.push_back(std::move(glyph));
  }
  Replace(glyphs, 0, glyphs.size(), std::move(added));
}

// The cursor and the selection.

size_t JOV_VektObjectGroupText::GetCursor() const {
  // The stored index may lie past the end, for instance after CopyMembersFrom, which takes it over
  // without looking at the glyphs.
  return std::min(m_nCursor, GetGlyphs().size());
}

std::pair<size_t, size_t> JOV_VektObjectGroupText::GetSelectionRange() const {
  const size_t count = GetGlyphs().size();
  // Anchor 7 and cursor 3 in a text of 5 glyphs give 3 and 5.
  return {std::min({m_nAnchor, m_nCursor, count}), std::min(std::max(m_nAnchor, m_nCursor), count)};
}

bool JOV_VektObjectGroupText::IsBehindSpace() const {
  const size_t first = GetSelectionRange().first;
  return first > 0 && IsSpace(GetGlyphs()[first - 1]);
}

JOV_String JOV_VektObjectGroupText::GetSelectedText() const {
  const Glyphs glyphs = GetGlyphs();
  JOV_String text;
  for (auto [i, end] = GetSelectionRange(); i < end; ++i)
    text.AppendString(glyphs[i]->GetCharacter());
  return text;
}

void JOV_VektObjectGroupText::SetSelectionRange(size_t anchor, size_t cursor) {
  // SelectAll and a step to the right from the last place rely on this limit.
  const size_t count = GetGlyphs().size();
  m_nAnchor = std::min(anchor, count);
  m_nCursor = std::min(cursor, count);
}

void JOV_VektObjectGroupText::SetCursor(size_t index, bool bExtend) {
  SetSelectionRange(bExtend ? m_nAnchor : index, index);
}

void JOV_VektObjectGroupText::MoveCursor(Way way, bool bExtend) {
  // In a vertical text the letters follow each other downwards, so up and down are steps to the
  // previous and the next letter.
  if (m_nTextKind == TextKind::kVertical && (way == Way::kUp || way == Way::kDown))
    way = way == Way::kUp ? Way::kLeft : Way::kRight;
  const auto [first, end] = GetSelectionRange();
  // Without extending, a step from a selection of 2 to 5 goes to its edge, 2 or 5, and no letter
  // further.
  if (first < end && !bExtend && (way == Way::kLeft || way == Way::kRight))
    SetCursor(way == Way::kLeft ? first : end);
  else
    SetCursor(FindTarget(GetGlyphs(), way), bExtend);
}

// Answers a place that may be one past the end; SetSelectionRange cuts it. In "ab\ncd" the first
// line runs from place 0 to 2, the place before its break, and the second from 3 to 5.
size_t JOV_VektObjectGroupText::FindTarget(const Glyphs& glyphs, Way way) const {
  // Just a plain text has several lines; in the other kinds a break doesn't end one.
  const auto endsLine = [&](size_t i) {
    return m_nTextKind == TextKind::kPlain && glyphs[i]->IsLineBreak();
  };
  const auto getLineStart = [&](size_t i) {
    while (i > 0 && !endsLine(i - 1)) --i;
    return i;
  };
  const auto getLineEnd = [&](size_t i) {
    while (i < glyphs.size() && !endsLine(i)) ++i;
    return i;
  };
  size_t at = GetCursor();
  const auto findNearestInLine = [&](size_t inLine) {
    // Pens are compared in the text's own coordinates, so a turned text moves alike. There is one
    // more pen than glyphs, which makes a line's end a candidate even at the end of the text.
    const std::vector<Matrix3x3> pens = GetPens(glyphs);
    const auto nearest = std::ranges::min_element(
        pens.begin() + long(getLineStart(inLine)), pens.begin() + long(getLineEnd(inLine)) + 1, {},
        [&](const Matrix3x3& pen) { return std::abs(pen.m31 - pens[at].m31); });
    return size_t(nearest - pens.begin());
  };
  switch (way) {
    case Way::kLeft:
      return at > 0 ? at - 1 : 0;
    case Way::kRight:
      return at + 1;
    case Way::kUp:
      // The place before a line's start is the break of the line above, and so belongs to that
      // one.
      return getLineStart(at) == 0 ? 0 : findNearestInLine(getLineStart(at) - 1);
    case Way::kDown:
      return getLineEnd(at) == glyphs.size() ? glyphs.size()
                                             : findNearestInLine(getLineEnd(at) + 1);
    // Blanks first, then the word: in "ab cd" the cursor goes from 5 to 3 and then to 0. To the
    // right it is the other way round, from 0 to 3.
    case Way::kWordLeft:
      while (at > 0 && IsSpace(glyphs[at - 1])) --at;
      while (at > 0 && !IsSpace(glyphs[at - 1])) --at;
      return at;
    case Way::kWordRight:
      while (at < glyphs.size() && !IsSpace(glyphs[at])) ++at;
      while (at < glyphs.size() && IsSpace(glyphs[at])) ++at;
      return at;
    case Way::kLineStart:
      return getLineStart(at);
    case Way::kLineEnd:
      return getLineEnd(at);
  }
  return at;
}

// Where cells overlap, the first glyph in reading order is taken.
JOV_VektObjectGlyph* JOV_VektObjectGroupText::FindGlyphAt(JOV_Point<double> point) const {
  for (JOV_VektObjectGlyph* glyph : GetGlyphs())
    if (glyph->HitSide(point) != 0) return glyph;
  return nullptr;
}

void JOV_VektObjectGroupText::PlaceCursorAt(JOV_Point<double> point, bool bExtend) {
  const Glyphs glyphs = GetGlyphs();
  size_t best = 0;
  double bestDistance = INFINITY;
  for (size_t i = 0; i <= glyphs.size() && !glyphs.empty(); ++i) {
    // Behind a break would be the next line already, so a hit on either half of it puts the cursor
    // before it.
    if (const int side = i < glyphs.size() ? glyphs[i]->HitSide(point) : 0)
      return SetCursor(side > 0 && !glyphs[i]->IsLineBreak() ? i + 1 : i, bExtend);
    // Beside a line it is that line's end, however much closer a longer one comes.
    const Caret caret = GetCaretAt(glyphs, i);
    JOV_Point<double> foot;
    GetPointSegmentDistance(point, caret.from, caret.to, &foot);
    // How far the point lies beyond the caret's ends, along the caret; 0 at its height. One unit
    // of this counts as 1000, so a line's end 500 units away at the point's height still wins over
    // a nearer caret that is missed by 1.
    const double aside = std::abs(Dot(point - foot, Unit(caret.to - caret.from)));
    const double distance =
        GetPointDistance(point, foot) + (m_nTextKind == TextKind::kPlain ? 1000 * aside : 0);
    if (distance >= bestDistance) continue;
    best = i;
    bestDistance = distance;
  }
  SetCursor(best, bExtend);
}

// Needs at least one glyph. Within a line the caret comes from the glyph before the index, at a
// line's start from the one behind it.
JOV_VektObjectGroupText::Caret JOV_VektObjectGroupText::GetCaretAt(const Glyphs& glyphs,
                                                                   size_t index) const {
  const bool startsLine =
      index == 0 || (m_nTextKind == TextKind::kPlain && glyphs[index - 1]->IsLineBreak());
  if (!startsLine) return glyphs[index - 1]->GetCursorLine(false);
  if (index < glyphs.size()) return glyphs[index]->GetCursorLine(true);
  // Reached just behind a break that ends the text, where no glyph stands on the new line. The
  // additional pen gives the place, the break the height.
  const Matrix3x3 pen = GetPens(glyphs).back() * GetFullTransform();
  return JOV_VektObjectHiliteBox{glyphs.back()->GetHiliteBox().rect, pen}.GetLeftEdge();
}

JOV_VektObjectGroupText::Caret JOV_VektObjectGroupText::GetCaret(double emptySize) const {
  const Glyphs glyphs = GetGlyphs();
  if (!glyphs.empty()) return GetCaretAt(glyphs, GetCursor());
  // Without glyphs a plain text has a single pen, at its origin.
  const Matrix3x3 pen = GetPens(glyphs).back() * GetFullTransform();
  const double size = emptySize * kDocumentUnitsPerInch;
  // Across the column and centred on the pen. In the other kinds the caret rises from the
  // baseline, and up is negative.
  if (m_nTextKind == TextKind::kVertical) return {pen.Map({-size / 2, 0}), pen.Map({size / 2, 0})};
  return {pen.Map({0, -size}), pen.Map({0, 0})};
}

void JOV_VektObjectGroupText::DrawSelection(JOV_GfxContext2d& context, unsigned flags) const {
  const Glyphs glyphs = GetGlyphs();
  const auto [first, end] = GetSelectionRange();
  if (first == end) return;
  const std::span marked(glyphs.begin() + long(first), glyphs.begin() + long(end));
  JOV_Rect<double> box;
  for (const JOV_VektObjectGlyph* glyph : marked) {
    glyph->DrawHighlight(context);
    // Both diagonals are needed for a turned cell: that of a square standing on its tip may be
    // upright and have no width.
    const auto [a, b, c, d] = glyph->GetHiliteBox().GetCorners();
    box = Unite(box, Unite(BoxBetween(a, c), BoxBetween(b, d)));
  }
  // Letters of other lines reach into the marked cells, too.
  const auto drawCells = [&] {
    for (const JOV_VektObjectGlyph* glyph : marked) glyph->AddCell(context);
    context.SetFillRule(0);
    context.Fill();
  };
  const auto drawLetters = [&] {
    // Not just the marked letters: the cells are the mask, and whatever reaches into them is drawn
    // again over the highlight.
    for (const JOV_VektObjectGlyph* glyph : glyphs)
      if (glyph->GetDrawnBounds().Touches(box)) glyph->Draw(context, flags);
  };
  context.Save();
  context.ClipRect(box.left, box.top, box.Width(), box.Height());
  context.DrawMasked(drawCells, drawLetters);
  context.Restore();
}
