/*
 * Reads and changes the look of an object, or of the objects in its reach together. Getters hand a
 * field or accessor of the look to GetCommon, which visits those objects and folds their values
 * into none, same or mixed. Setters first refuse or adjust the value, then write it through
 * SetLook or a visit of their own, marking as modified only the objects they write to. Some
 * setters change a second field as well, so the order of calls matters. CopyAppearanceTo relies on
 * this when it replays one object's look on a target through the target's setters.
 */
#include <algorithm>
#include <cmath>
#include <functional>

#include "document/appearance/line_styles.h"
#include "document/appearance/same_look.h"
#include "document/objects/looks_in_reach.h"
#include "document/objects/object.h"
#include "document/pictures/pattern_fill.h"
#include "document/text/text_on_path.h"
#include "foundation/color_levels.h"
#include "geometry/units.h"

namespace {

// GetCommon picks this overload for presets, so two with the same name and kind count as one even
// if their other settings differ. It has to stand ahead of that template, because lookup by
// argument type would not find it in an unnamed namespace later on.
bool IsSameLook(const JOV_VektCutMaterialPreset& a, const JOV_VektCutMaterialPreset& b) {
  return a.IsSameNameAndKind(b);
}

}  // namespace

// Leaves value untouched on kNone. On kMixed it holds the first value met: widths 1, 2, 1 give 1
// and kMixed. What get returns must be a reference that outlives the visit, because its address is
// kept until the end.
template <class T, class Get>
Common JOV_VektObject::GetCommon(T& value, Get get, bool isOfPicturesToo) const {
  const T *first = nullptr, *fixed = nullptr;
  bool same = true;
  VisitLooksInReach(*this, [&](const JOV_VektObject& object) {
    const T& own = std::invoke(get, object.m_Properties.appearance);
    // These have a say only among themselves. For a text's line see SetStyle.
    if ((!isOfPicturesToo && object.m_nKind == kImage) ||
        (std::same_as<T, ObjectStyle> && IsTextGuide(object))) {
      fixed = &own;
      return;
    }
    if (!first) first = &own;
    // Once false this stays false, so a later object that matches the first again cannot turn a
    // mixed result back into a common one.
    same = same && IsSameLook(own, *first);
  });
  // Reached with a picture or text guide only when nothing else was found; the last one visited
  // then supplies the value, reported as kSame.
  if (!first) first = fixed;
  if (!first) return Common::kNone;
  value = *first;
  return same ? Common::kSame : Common::kMixed;
}

/// What a picture keeps whatever it is told: it is printed as it is, and never cut or welded.
template <class T>
constexpr bool kFixedForPictures =
    std::same_as<T, FillType> || std::same_as<T, StrokeType> || std::same_as<T, CutDrawType> ||
    std::same_as<T, ObjectStyle> || std::same_as<T, bool> || std::same_as<T, JOV_Color>;

// The result says that the value was accepted, not that anything changed: it is true even if every
// object already had it or is a picture that keeps its own. Range checks are left to the callers.
template <class T>
bool JOV_VektObject::SetLook(T JOV_VektAppearance::*member, const T& value, bool bChangesShadow) {
  VisitLooksInReach(*this, [&](JOV_VektObject& object) {
    T& own = object.m_Properties.appearance.*member;
    if (own == value || (kFixedForPictures<T> && object.m_nKind == kImage)) return;
    own = value;
    // Needed only for fields that the shadow depends on, which is why the caller decides.
    if (bChangesShadow) object.ForgetShadow();
    object.MarkModified();
  });
  return true;
}

namespace {

using Look = JOV_VektAppearance;

/// Lines broader than anything in reach come from damaged data, and would take minutes to draw.
bool IsPositiveOr0(double value) { return value >= 0 && value <= kFarthest; }

}  // namespace

Common JOV_VektObject::GetFillType(FillType& value) const {
  return GetCommon(value, &Look::fillType);
}
Common JOV_VektObject::GetFillColor(JOV_Color& value) const {
  return GetCommon(value, &Look::fillColor);
}
// Unlike the other getters here, this one counts pictures on equal terms with shapes, as
// SetFillAlpha changes them too.
Common JOV_VektObject::GetFillAlpha(double& value) const {
  return GetCommon(value, &Look::fillAlpha, true);
}
Common JOV_VektObject::GetFillRule(ObjectFillRule& value) const {
  return GetCommon(value, &Look::fillRule);
}
Common JOV_VektObject::GetGradient(Boxed<JOV_VektGradient>& value) const {
  return GetCommon(value, &Look::gradient);
}
Common JOV_VektObject::GetPatternFill(std::shared_ptr<const JOV_VektPatternFill>& value) const {
  return GetCommon(value, &Look::pattern);
}
Common JOV_VektObject::GetStrokeType(StrokeType& value) const {
  return GetCommon(value, &Look::strokeType);
}
Common JOV_VektObject::GetStrokeColor(JOV_Color& value) const {
  return GetCommon(value, &Look::GetStrokeColor);
}
Common JOV_VektObject::GetStrokeAlpha(double& value) const {
  return GetCommon(value, &Look::strokeAlpha);
}
Common JOV_VektObject::GetStrokeWidth(double& value) const {
  return GetCommon(value, &Look::strokeWidth);
}
Common JOV_VektObject::GetStrokeCap(StrokeCap& value) const {
  return GetCommon(value, &Look::strokeCap);
}
Common JOV_VektObject::GetStrokeJoin(StrokeJoin& value) const {
  return GetCommon(value, &Look::strokeJoin);
}
Common JOV_VektObject::GetMiterLimit(double& value) const {
  return GetCommon(value, &Look::miterLimit);
}
Common JOV_VektObject::GetPen(Boxed<JOV_VektPen>& value) const {
  return GetCommon(value, &Look::pen);
}
Common JOV_VektObject::GetCutDrawType(CutDrawType& value) const {
  return GetCommon(value, &Look::cutDrawType);
}
Common JOV_VektObject::GetBlendMode(BlendMode& value) const {
  return GetCommon(value, &Look::blendMode);
}
Common JOV_VektObject::GetStyle(ObjectStyle& value) const { return GetCommon(value, &Look::style); }
Common JOV_VektObject::GetShadowType(ShadowType& value) const {
  return GetCommon(value, &Look::shadowType);
}
Common JOV_VektObject::GetShadowSize(double& value) const {
  return GetCommon(value, &Look::shadowSize);
}
Common JOV_VektObject::GetShadowMiterLimit(double& value) const {
  return GetCommon(value, &Look::shadowMiterLimit);
}
Common JOV_VektObject::GetWeld(bool& value) const { return GetCommon(value, &Look::weld); }
Common JOV_VektObject::GetTool(int& value) const { return GetCommon(value, &Look::tool); }

// Fill.

bool JOV_VektObject::SetFillType(FillType value) {
  if (value == FillType::kMixed) return false;
  if (value == FillType::kNone) {
    SetGradient(nullptr);
    SetPatternFill(nullptr);
  }
  return SetLook(&Look::fillType, value);
}

bool JOV_VektObject::SetFillColor(const JOV_Color& value) {
  return SetLook(&Look::fillColor, RoundToLevels(value));
}

// A negative value is stored as 0 but still answered with false: -0.5 makes the fill alpha 0 and
// returns false. NaN and infinity change nothing.
bool JOV_VektObject::SetFillAlpha(double value) {
  return std::isfinite(value) && SetLook(&Look::fillAlpha, std::max(value, 0.0)) && value >= 0;
}

bool JOV_VektObject::SetFillRule(ObjectFillRule value) {
  return SetLook(&Look::fillRule, value, true);
}

// The gradient is copied before the visit, so it may belong to one of the objects about to be
// changed. With a box, the points of the copy are reset to it once, and the objects in reach then
// get the same placement.
bool JOV_VektObject::SetGradient(const JOV_VektGradient* gradient, const JOV_Rect<double>* box) {
  Boxed<JOV_VektGradient> placed;
  if (gradient) placed = *gradient;
  if (gradient && box) placed->ResetPoints(*box);
  VisitLooksInReach(*this, [&placed](JOV_VektObject& object) {
    auto& own = object.m_Properties.appearance.gradient;
    if (object.m_nKind == kImage || (!own && !placed)) return;
    own = placed;  // even an equal one may lie elsewhere
    object.MarkModified();
  });
  return true;
}

// Takes inches and stores document units. Objects without a gradient are passed over; none is
// created for them.
void JOV_VektObject::SetGradientGeometry(double x1, double y1, double x2, double y2) {
  VisitLooksInReach(*this, [&](JOV_VektObject& object) {
    auto& gradient = object.m_Properties.appearance.gradient;
    if (!gradient) return;
    gradient->SetDragPoints({x1 * kDocumentUnitsPerInch, y1 * kDocumentUnitsPerInch},
                            {x2 * kDocumentUnitsPerInch, y2 * kDocumentUnitsPerInch});
    object.MarkModified();
  });
}

bool JOV_VektObject::SetPatternFill(const JOV_VektPatternFill* pattern) {
  // The objects in reach share this one constant copy, so a pattern is changed by setting a new
  // one, not by editing it in place.
  const auto copy = pattern ? std::make_shared<const JOV_VektPatternFill>(*pattern) : nullptr;
  VisitLooksInReach(*this, [&copy](JOV_VektObject& object) {
    auto& own = object.m_Properties.appearance.pattern;
    // Even an equal one may lie elsewhere when it follows its shape.
    const bool mayDiffer = copy && copy->m_bTransformSync;
    if (object.m_nKind == kImage || (IsSameLook(own, copy) && !mayDiffer)) return;
    // The ids are read from the old pattern, so they must be taken off before own is replaced; the
    // new ones are added after that.
    if (own) {
      object.RemoveZ(own->m_nDataId3, kZ);
      object.RemoveZ(own->m_nDataId4, kZ2);
    }
    own = copy;
    if (own) {
      object.AddZ(own->m_nDataId3, kZ);
      object.AddZ(own->m_nDataId4, kZ2);
    }
    object.MarkModified();
  });
  return true;
}

// Stroke.

bool JOV_VektObject::SetStrokeType(StrokeType value) {
  if (value == StrokeType::kMixed) return false;
  if (value != StrokeType::kPen) SetPen(nullptr);
  return SetLook(&Look::strokeType, value);
}

bool JOV_VektObject::SetStrokeColor(const JOV_Color& value) {
  return SetLook(&Look::strokeColor, RoundToLevels(value));
}

bool JOV_VektObject::SetStrokeAlpha(double value) {
  return std::isfinite(value) && SetLook(&Look::strokeAlpha, std::max(value, 0.0)) && value >= 0;
}

// Zero, negative, NaN and anything beyond kFarthest are refused, and the old width stays.
bool JOV_VektObject::SetStrokeWidth(double value) {
  return IsPositiveOr0(value) && value != 0 && SetLook(&Look::strokeWidth, value);
}

void JOV_VektObject::ScaleStrokeWidth(double factor) {
  // Goes leaf by leaf so that proportions survive: widths 1 and 3 with factor 2 become 2 and 6. A
  // leaf whose result SetStrokeWidth refuses keeps its width.
  VisitLeaves([factor](JOV_VektObject& object) {
    object.SetStrokeWidth(object.m_Properties.appearance.strokeWidth * factor);
  });
}

bool JOV_VektObject::SetStrokeCap(StrokeCap value) { return SetLook(&Look::strokeCap, value); }
bool JOV_VektObject::SetStrokeJoin(StrokeJoin value) { return SetLook(&Look::strokeJoin, value); }

bool JOV_VektObject::SetMiterLimit(double value) {
  return IsPositiveOr0(value) && SetLook(&Look::miterLimit, value);
}

bool JOV_VektObject::SetPen(const JOV_VektPen* pen) {
  if (!pen) return SetLook(&Look::pen, {});
  // The pen passed in may be the one stored in an object in reach, which the first SetLook
  // replaces before the color is read.
  const JOV_VektPen copy = *pen;
  return SetLook(&Look::pen, Boxed(copy)) && SetStrokeColor(copy.color);
}

// A dash with a count of 0 is treated like null and removes the dash. The dash lies beside the
// appearance, not in it, so SetLook cannot write it and the comparison and picture check are
// repeated here.
bool JOV_VektObject::SetDashSettings(const JOV_VektStrokeDash* dash) {
  static const JOV_VektLineStyleSet s_builtIn;
  Boxed<JOV_VektStrokeDash> value;
  if (dash && dash->m_nCount > 0) value = *dash;
  // Readers of projects look for any other among the built-in ones, and find none.
  if (value && s_builtIn.FindStyle(*value) < 0) value->m_bCustom = true;
  VisitLooksInReach(*this, [&value](JOV_VektObject& object) {
    auto& own = object.m_Properties.dash;
    const bool same = own && value ? own->Equals(*value) : !own && !value;
    if (same || object.m_nKind == kImage) return;
    own = value;
    object.MarkModified();
  });
  return true;
}

// What is done with the outline.

bool JOV_VektObject::SetCutDrawType(CutDrawType value) {
  return value != CutDrawType::kMixed && SetLook(&Look::cutDrawType, value) && SetTypeAlone({});
}

bool JOV_VektObject::SetTypeAlone(std::optional<CutDrawType> value) {
  return SetLook(&Look::typeAlone, value);
}

bool JOV_VektObject::SetBlendMode(BlendMode value) { return SetLook(&Look::blendMode, value); }
bool JOV_VektObject::SetWeld(bool value) { return SetLook(&Look::weld, value); }
// Negative numbers become 0 and are still answered with true, unlike a negative alpha.
bool JOV_VektObject::SetTool(int value) { return SetLook(&Look::tool, std::max(value, 0)); }

Common JOV_VektObject::GetMaterialPresetCopy(JOV_VektCutMaterialPreset& value) const {
  // Stands in for a missing preset, so that objects without one compare as the same. It is static
  // because GetCommon keeps its address.
  static const JOV_VektCutMaterialPreset kNoPreset;
  return GetCommon(value, [](const Look& look) -> const JOV_VektCutMaterialPreset& {
    return look.materialPreset ? *look.materialPreset : kNoPreset;
  });
}

bool JOV_VektObject::SetCutMaterialPreset(const JOV_VektCutMaterialPreset* preset) {
  if (!preset) return SetLook(&Look::materialPreset, {});
  const Boxed copy(*preset);
  VisitLooksInReach(*this, [&](JOV_VektObject& object) {
    const Look& look = object.m_Properties.appearance;
    // typeAlone wins over cutDrawType. An object with cutDrawType kCut and typeAlone kDraw counts
    // as drawn; a preset of another kind than kDrawTool then sets kCut, which clears typeAlone.
    // Objects that already suit the preset keep their exact type.
    const bool isDrawn = look.typeAlone.value_or(look.cutDrawType) == CutDrawType::kDraw;
    if (isDrawn != (copy->m_nKind == kDrawTool))
      object.SetCutDrawType(isDrawn ? CutDrawType::kCut : CutDrawType::kDraw);
  });
  return SetLook(&Look::materialPreset, copy);
}

bool JOV_VektObject::SetStyle(ObjectStyle value) {
  if (value == ObjectStyle::kMixed) return false;
  // The path that a text runs along stays the line that it is.
  VisitLooksInReach(*this, [value](JOV_VektObject& leaf) {
    // The check is made per object, so a group with a text on a path can still take the style
    // while the path does not. kNormal is let through for the path as well.
    if (value == ObjectStyle::kNormal || !IsTextGuide(leaf))
      leaf.SetLook(&Look::style, value, true);
  });
  return true;
}

bool JOV_VektObject::SetShadowType(ShadowType value) {
  return value != ShadowType::kMixed && SetLook(&Look::shadowType, value, true);
}

bool JOV_VektObject::SetShadowSize(double inches) {
  constexpr double kWidest = 1000;  // a shadow grows with its shape, far beyond what can be typed
  // The sign is free, so -5 is accepted and -1001 is not. NaN fails the comparison and is refused
  // too.
  return std::abs(inches) <= kWidest && SetLook(&Look::shadowSize, inches, true);
}

bool JOV_VektObject::SetShadowMiterLimit(double value) {
  return IsPositiveOr0(value) && SetLook(&Look::shadowMiterLimit, value, true);
}

// Copies.

void JOV_VektObject::CopyAppearanceTo(JOV_VektObject& target, unsigned flags) const {
  target.SetSourcePath(GetSourcePath());
  target.SetClipType(GetClipType());
  if (flags & kCopyNames) {
    target.SetName(GetName());
    target.SetLabel(GetLabel());
  }
  if (flags & kCopyState) {
    target.SetVisible(IsVisible());
    target.SetLocked(IsLocked());
    target.SetKeepAspectRatio(GetKeepAspectRatio());
    target.SetLayerColorRecursive(GetLayerColor());
    if (IsContainer() && target.IsContainer()) target.SetExpanded(IsExpanded());
  }

  // The first look found speaks for the whole source: a group of a red and a blue shape passes on
  // red only. If there is none, just the path, clip type, names and state have been copied.
  const JOV_VektObject* leaf = nullptr;
  VisitLooks(*this, [&leaf](const JOV_VektObject& object) {
    if (!leaf) leaf = &object;
  });
  if (!leaf) return;
  const Look& look = leaf->m_Properties.appearance;
  // Must come before SetTypeAlone, since it clears that field in the target.
  target.SetCutDrawType(look.cutDrawType);
  target.SetTypeAlone(look.typeAlone);
  target.SetWeld(look.weld);
  target.SetTool(look.tool);
  target.SetFillRule(look.fillRule);
  target.SetBlendMode(look.blendMode);
  if (flags & kCopyStroke) {
    look.ApplyStrokeTo(target);
    // Copied separately because the dash is not part of the look.
    target.SetDashSettings(leaf->GetDashSettings());
  }
  if (flags & kCopyFill) {
    look.ApplyFillTo(target);
    target.SetGradient(look.gradient.Get());
  }
  // What is made of a group has its shadows in the outline already.
  if (IsContainer()) return;
  // Written directly, since SetCutMaterialPreset could switch the cut type that was copied above.
  if (flags & kCopyMaterialPreset) target.SetLook(&Look::materialPreset, look.materialPreset);
  if ((flags & kCopyAttachment) && m_nKind != kAttachment) target.SetAttachment(GetAttachment());
  if (flags & kCopyShadow) {
    target.SetShadowType(look.shadowType);
    target.SetShadowSize(look.shadowSize);
    target.SetShadowMiterLimit(look.shadowMiterLimit);
  }
  // Goes through SetStyle so that text guides in the target are still spared.
  if (flags & kCopyStyle) target.SetStyle(look.style);
}
