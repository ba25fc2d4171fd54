/*
 * Works out what is left to paint of a leaf once its attachment, dashes and the preferences have
 * had their say over its look. GetPainting does the main work, and the colour and hit questions
 * turn to it where a line fill or lines may change the answer; otherwise they read the look
 * directly. Nothing is kept between calls.
 */
#include "document/drawing/painting.h"

#include "document/objects/object_defaults.h"
#include "document/text/glyph.h"

// It goes by the settings alone, not by whether the attachment is painted, so a leaf with stones
// has no dash even when its own outline is asked for.
const JOV_VektStrokeDash* GetLineDash(const JOV_VektObject& leaf) {
  return leaf.GetRhinestoneSettings() || leaf.GetPierceSettings() ? nullptr
                                                                  : leaf.GetDashSettings();
}

namespace {

/// Holes and hatches hide the fill that they stand for, and have its colour where the stroke shows
/// none. A white pen is meant, and so are white hatches, as on a dark ground; holes must be seen.
JOV_Color GetColorOfLines(const JOV_VektObject& leaf, const JOV_Color& strokeColor) {
  constexpr double kWhite = 0.99, kPale = 0.94;
  const JOV_VektAppearance& look = leaf.GetAppearance();
  // A pen counts whatever its colour, but a plain stroke lighter than 0.99 gives way to the fill.
  const bool showsStroke =
      look.strokeType == StrokeType::kPen ||
      (look.strokeType == StrokeType::kColor && strokeColor.GetLuminance() <= kWhite);
  if (showsStroke || look.fillType == FillType::kNone) return strokeColor;
  // A fill of luminance 0.96 turns grey for holes, but keeps its colour for hatches.
  const bool showsFill = leaf.GetLineFillSettings() || look.fillColor.GetLuminance() < kPale;
  return showsFill ? look.fillColor : JOV_Color(172, 172, 172);  // on white and on a grey mat
}

}  // namespace

Painting GetPainting(const JOV_VektObject& leaf, bool bAttachment) {
  const JOV_VektAppearance& look = leaf.GetAppearance();
  const bool hasStroke = look.strokeType != StrokeType::kNone;
  const bool hasStones = bAttachment && leaf.GetRhinestoneSettings();
  const bool hasLines = bAttachment && (leaf.GetPierceSettings() || leaf.GetLineFillSettings());
  const JOV_VektStrokeDash* dash = hasStroke ? GetLineDash(leaf) : nullptr;
  const JOV_VektObjectGlyph* letter = AsGlyph(&leaf);
  // Stones come first: with them a leaf is never lines, even if it is a single-line letter.
  const bool isLines =
      !hasStones && (hasLines || dash || (letter && letter->GetFont().IsSingleLine()));
  Painting painting{.fill = isLines ? FillType::kNone : look.fillType,
                    .fillColor = look.fillColor,
                    .isStroked = (hasStroke && !hasStones) || isLines,
                    .strokeColor = hasStroke ? look.GetStrokeColor() : JOV_Color(136, 136, 136),
                    .isLines = isLines,
                    .fillsOpenPaths = GetObjectDefaults().fillOpenPaths,
                    .dash = dash};
  // Only now, as the colour set above is what this falls back on.
  if (hasLines) painting.strokeColor = GetColorOfLines(leaf, painting.strokeColor);
  if (hasStones && look.fillType == FillType::kNone) painting.fillColor = painting.strokeColor;
  const bool isShaded = look.gradient && !look.gradient->GetStops().empty();
  // Stones get a plain colour even where the look has no fill. A gradient without stops falls back
  // on the fill colour too.
  if (hasStones || (painting.fill == FillType::kGradient && !isShaded))
    painting.fill = FillType::kColor;
  return painting;
}

std::optional<JOV_Color> GetCutColor(const JOV_VektObject& leaf, bool bStrokeColors) {
  const JOV_VektAppearance& look = leaf.GetAppearance();
  if (leaf.GetLineFillSettings()) return GetPainting(leaf).strokeColor;
  // Single-line letters show a fill only in stones.
  const bool showsFill = leaf.HasFill() || leaf.GetRhinestoneSettings();
  const bool hasStroke = look.strokeType != StrokeType::kNone;
  // With a red fill and no stroke, asking for stroke colours gives none. A gradient or pattern
  // gives none as well, rather than falling back on the stroke.
  if (!bStrokeColors && look.fillType != FillType::kNone && (showsFill || !hasStroke))
    return look.fillType == FillType::kColor ? std::optional(look.fillColor) : std::nullopt;
  return hasStroke ? std::optional(look.GetStrokeColor()) : std::nullopt;
}

JOV_Color GetPenColor(const JOV_VektObject& leaf) {
  const JOV_VektAppearance& look = leaf.GetAppearance();
  if (look.pen) return look.pen->color;
  if (leaf.GetLineFillSettings()) return GetPainting(leaf).strokeColor;
  if (look.strokeType != StrokeType::kNone) return look.strokeColor;
  // A radial gradient ends at the outline.
  if (look.fillType == FillType::kGradient && look.gradient && !look.gradient->GetStops().empty())
    return look.gradient->GetStops().back().color;
  // This always ends in a colour: a pattern, an empty gradient or no fill gives the stroke colour,
  // though no stroke is shown.
  return look.fillType == FillType::kColor ? look.fillColor : look.strokeColor;
}

bool HasSeenArea(const JOV_VektObject& leaf) {
  // GetPainting counts hatches as lines, so they are let through before it is asked.
  return leaf.HasFill() && (leaf.GetLineFillSettings() || !GetPainting(leaf).isLines);
}
