/*
 * Hands a look's stroke and fill to an object through its setters, one property at a time. Fill
 * rule, line type, blend mode, style, weld and tool are not passed on.
 */
#include "document/appearance/appearance.h"

#include "document/objects/object.h"

void JOV_VektAppearance::ApplyTo(JOV_VektObject& object) const {
  ApplyStrokeTo(object);
  ApplyFillTo(object);
}

void JOV_VektAppearance::ApplyStrokeTo(JOV_VektObject& object) const {
  object.SetStrokeColor(strokeColor);
  object.SetStrokeType(strokeType);
  object.SetStrokeAlpha(strokeAlpha);
  object.SetStrokeWidth(strokeWidth);
  object.SetStrokeCap(strokeCap);
  object.SetStrokeJoin(strokeJoin);
  object.SetMiterLimit(miterLimit);
  if (strokeType == StrokeType::kPen && pen) object.SetPen(pen.Get());
}

void JOV_VektAppearance::ApplyFillTo(JOV_VektObject& object) const {
  object.SetFillColor(fillColor);
  object.SetFillType(fillType);
  object.SetFillAlpha(fillAlpha);
  if (fillType == FillType::kPattern) object.SetPatternFill(pattern.get());
  if (fillType != FillType::kGradient) return;
  // A missing gradient is replaced by a default one. Either way the reference holds a temporary,
  // which lives until the function returns.
  const JOV_VektGradient& wanted = gradient ? *gradient : JOV_VektGradient();
  const JOV_Rect<double> box = object.GetBounds();
  object.SetGradient(&wanted, &box);
}
