/*
 * Finds the texts in a set of objects and reads or changes their style together. CollectTexts
 * walks each object's tree, and the other collectors filter its result by text kind. SetTextStyle
 * narrows the requested values for each text before applying them, and CollectTextStyle gathers
 * glyphs so that one style can sum them up.
 */
#include "document/text/text_selection.h"

#include "document/text/arch_text.h"
#include "document/text/text_on_path.h"

namespace {

using Objects = std::vector<JOV_VektObject*>;

// The cast is unchecked, so `Text` must be the class that goes with `kind`, or a base of it.
template <class Text>
std::vector<Text*> Collect(const Objects& objects, TextKind kind) {
  std::vector<Text*> texts;
  for (JOV_VektObjectGroupText* text : CollectTexts(objects))
    if (text->GetTextKind() == kind) texts.push_back(static_cast<Text*>(text));
  return texts;
}

}  // namespace

JOV_VektObjectGroupText* GetTextOf(JOV_VektObject* object) {
  if (object && object->GetKind() == JOV_VektObject::kGroupPath)
    return static_cast<JOV_VektObjectGroupPath*>(object)->GetTextChild();
  return AsText(object);
}

size_t SetTextStyle(const Objects& objects, const JOV_VektTextStyle& style, unsigned values,
                    bool bAll) {
  using Style = JOV_VektTextStyle;
  size_t count = 0;
  for (JOV_VektObjectGroupText* text : CollectTexts(objects)) {
    // Starts from the full request for each text, so that what one kind drops is not lost to the
    // next. With kLineSpacing and kJustify asked for, a text on a path is left with neither, a
    // plain one with line spacing and an arched one with both.
    unsigned own = values;
    if (text->GetTextKind() == TextKind::kOnPath) own &= ~Style::kLineSpacing;
    if (text->GetTextKind() != TextKind::kArch) own &= ~Style::kJustify;
    count += text->ApplyStyle(style, own, bAll);
  }
  // Plain texts had alignment masked out above and get it here instead; this adds nothing to the
  // count.
  if (values & Style::kJustify)
    for (JOV_VektObjectGroupText* text : CollectPlainTexts(objects))
      text->SetJustify(style.justify);
  return count;
}

void CollectTextStyle(const Objects& objects, JOV_VektTextStyle& style, bool bAll) {
  JOV_VektObjectGroupText::Glyphs glyphs;
  for (const JOV_VektObjectGroupText* text : CollectTexts(objects)) {
    // Leaves within the first pass, so later texts have no say.
    if (!bAll) return text->CollectSelectionStyle(style);
    std::ranges::copy(text->GetGlyphs(), std::back_inserter(glyphs));
  }
  // Also reached when there are no texts: the values then stay as they were and only the mixed
  // flags are cleared.
  style.Summarize(glyphs);
}

std::vector<JOV_VektObjectGroupText*> CollectTexts(const Objects& objects) {
  std::vector<JOV_VektObjectGroupText*> texts;
  for (JOV_VektObject* object : objects)
    object->VisitTree([&texts](JOV_VektObject& inner) {
      if (JOV_VektObjectGroupText* text = AsText(&inner)) texts.push_back(text);
    });
  return texts;
}

std::vector<JOV_VektObjectGroupText*> CollectPlainTexts(const Objects& objects) {
  return Collect<JOV_VektObjectGroupText>(objects, TextKind::kPlain);
}

std::vector<JOV_VektObjectGroupTextArch*> CollectArchTexts(const Objects& objects) {
  return Collect<JOV_VektObjectGroupTextArch>(objects, TextKind::kArch);
}

JOV_VektObjectGroupTextPath* FindTextOnPath(const Objects& objects) {
  const auto texts = Collect<JOV_VektObjectGroupTextPath>(objects, TextKind::kOnPath);
  return texts.empty() ? nullptr : texts.front();
}

std::vector<JOV_String> CollectMissingFonts(const JOV_VektObject& tree) {
  std::vector<JOV_String> names;
  tree.VisitLeaves([&](const JOV_VektObject& leaf) {
    const JOV_VektObjectGlyph* glyph = AsGlyph(&leaf);
    if (glyph && glyph->GetFont().IsMissing() &&
        std::ranges::count(names, glyph->GetFont().GetName()) == 0)
      names.push_back(glyph->GetFont().GetName());
  });
  return names;
}
