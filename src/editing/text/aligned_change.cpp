#include "editing/text/aligned_change.h"

#include "editing/text/text_defaults.h"
#include "geometry/units.h"

namespace {

using Text = JOV_VektObjectGroupText;

/// How far along the lines the middle of what is drawn lies, or its right edge. The lines' own
/// widths leave out the room beside the letters, and count blanks.
double FindHold(const Text& text) {
  const Matrix3x3 upright = text.GetFullTransform().Inverse();
  JOV_Rect<double> box;
  for (const JOV_VektObjectGlyph* glyph : text.GetGlyphs())
    for (const auto& path : glyph->GetOwnPaths().GetPaths())
      box = Unite(box, path->GetCurveBounds(upright));
  return text.GetJustify() == TextJustify::kCenter ? box.Center().x : box.right;
}

}  // namespace

void ChangeAligned(Workspace& workspace, const std::vector<Text*>& texts,
                   const std::function<void()>& change) {
  struct Held {
    Text* text;
    TextJustify justify;
    double place;
  };
  std::vector<Held> held;
  for (Text* text : texts) {
    const TextJustify justify = text->GetJustify();
    if (text->GetTextKind() == TextKind::kPlain &&
        (justify == TextJustify::kCenter || justify == TextJustify::kRight) &&
        text->GetObjectId() != GetTextDefaults(workspace).newText)
      held.push_back({text, justify, FindHold(*text)});
  }
  change();
  for (const auto& [text, justify, place] : held) {
    if (text->GetJustify() != justify) continue;  // that was the change
    const Matrix3x3 matrix = text->GetFullTransform();
    const JOV_Point<double> way = matrix.Map({place, 0}) - matrix.Map({FindHold(*text), 0});
    text->Move(way.x / kDocumentUnitsPerInch, way.y / kDocumentUnitsPerInch);
  }
}
