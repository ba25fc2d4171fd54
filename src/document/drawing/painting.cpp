#include "document/drawing/painting.h"

#include "document/objects/object_defaults.h"
#include "document/text/glyph.h"

const JOV_VektStrokeDash* GetLineDash(const JOV_VektObject& leaf) {
  return leaf.GetRhinestoneSettings() || leaf.GetPierceSettings() ? nullptr
                                                                  : leaf.GetDashSettings();
}

Painting GetPainting(const JOV_VektObject& leaf, bool bAttachment) {
  const JOV_VektAppearance& look = leaf.GetAppearance();
  const bool hasStroke = look.strokeType != StrokeType::kNone;
  const bool hasStones = bAttachment && leaf.GetRhinestoneSettings();
  const bool hasLines = bAttachment && (leaf.GetPierceSettings() || leaf.GetLineFillSettings());
  const JOV_VektStrokeDash* dash = hasStroke ? GetLineDash(leaf) : nullptr;
  const JOV_VektObjectGlyph* letter = AsGlyph(&leaf);
  const bool isLines =
      !hasStones && (hasLines || dash || (letter && letter->GetFont().IsSingleLine()));
  Painting painting{.fill = isLines ? FillType::kNone : look.fillType,
                    .fillColor = look.fillColor,
                    .isStroked = (hasStroke && !hasStones) || isLines,
                    .strokeColor = hasStroke ? look.GetStrokeColor() : JOV_Color(136, 136, 136),
                    .isLines = isLines,
                    .fillsOpenPaths = GetObjectDefaults().fillOpenPaths,
                    .dash = dash};
  if (hasStones && look.fillType == FillType::kNone) painting.fillColor = painting.strokeColor;
  const bool isShaded = look.gradient && !look.gradient->GetStops().empty();
  if (hasStones || (painting.fill == FillType::kGradient && !isShaded))
    painting.fill = FillType::kColor;
  return painting;
}

bool HasSeenArea(const JOV_VektObject& leaf) {
  return leaf.HasFill() && (leaf.GetLineFillSettings() || !GetPainting(leaf).isLines);
}
