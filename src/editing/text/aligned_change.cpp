#include "editing/text/aligned_change.h"

#include "document/data.h"
#include "document/pages/selection.h"
#include "editing/text/ground.h"
#include "editing/text/text_defaults.h"
#include "geometry/plane.h"
#include "geometry/units.h"
#include "workspace/workspace.h"

namespace {

using Text = JOV_VektObjectGroupText;

/// How far along the lines the place is that the alignment holds: where they start, or the middle
/// of what is drawn, or its right edge. The lines' own widths leave out the room beside the
/// letters, and count blanks.
double FindHold(const Text& text) {
  const TextJustify justify = text.GetJustify();
  if (justify != TextJustify::kCenter && justify != TextJustify::kRight) return 0;
  const Matrix3x3 upright = text.GetFullTransform().Inverse();
  JOV_Rect<double> box;
  for (const JOV_VektObjectGlyph* glyph : text.GetGlyphs())
    for (const auto& path : glyph->GetOwnPaths().GetPaths())
      box = Unite(box, path->GetCurveBounds(upright));
  return justify == TextJustify::kCenter ? box.Center().x : box.right;
}

/// A single line that is being typed at the point that was clicked for it, and is still held there.
bool IsLineAtClick(Workspace& workspace, const Text& text, double hold) {
  const TextDefaults& defaults = GetTextDefaults(workspace);
  if (text.GetObjectId() != defaults.newText || !defaults.isNewAtClick) return false;
  const JOV_VektSelection& selection = *workspace.GetSelection();
  if (!selection.HasTextCursor() || GetSelectedText(workspace) != &text) return false;
  const JOV_Point<double> click = workspace.GetCurrentData()->GetOrigin() * kDocumentUnitsPerInch;
  return std::ranges::none_of(text.GetGlyphs(), &JOV_VektObjectGlyph::IsLineBreak) &&
         IsNear(text.GetFullTransform().Map({hold, 0}), click, 1e-6);
}

}  // namespace

void ChangeAligned(Workspace& workspace, const std::vector<Text*>& texts,
                   const std::function<void()>& change) {
  struct Held {
    Text* text;
    TextJustify justify;
    double place;
    bool isAtClick;
  };
  const TextDefaults& defaults = GetTextDefaults(workspace);
  std::vector<Held> held;
  std::vector<Text*> unseen;
  for (Text* text : texts) {
    if (text->GetPathCount() == 0) unseen.push_back(text);
    const bool goesOn = text->GetObjectId() == defaults.newText && !defaults.isNewAtClick;
    if (text->GetTextKind() != TextKind::kPlain || goesOn) continue;
    const double place = FindHold(*text);
    held.push_back({text, text->GetJustify(), place, IsLineAtClick(workspace, *text, place)});
  }
  change();
  for (const auto& [text, justify, place, isAtClick] : held) {
    if (text->GetJustify() != justify && !isAtClick) continue;  // that was the change
    const Matrix3x3 matrix = text->GetFullTransform();
    const JOV_Point<double> way = matrix.Map({place, 0}) - matrix.Map({FindHold(*text), 0});
    text->Move(way.x / kDocumentUnitsPerInch, way.y / kDocumentUnitsPerInch);
  }
  for (Text* text : unseen)
    if (text->GetPathCount() != 0) SetOffFromGround(workspace, *text);
}
