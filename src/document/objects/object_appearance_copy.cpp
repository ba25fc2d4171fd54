/*
 * Carries the look, names, state and other settings of one object over to another, in groups that
 * the flags switch on. Values go from getter to setter through Copier, and where a getter answers
 * kNone the target keeps what it had. Cut draw type, tool, weld, clip type and source path are
 * copied whatever the flags say.
 */
#include <functional>

#include "document/objects/object.h"

namespace {

using Object = JOV_VektObject;

/// Hands values from the getters of one object to the setters of another.
struct Copier {
  const Object& source;
  Object& target;

  template <class Value, class Set>
  void operator()(Common (Object::*get)(Value&) const, Set set) const {
    Value value{};
    if ((source.*get)(value) != Common::kNone) std::invoke(set, target, value);
  }
  /// For parts that an object may be without.
  template <class Value, class Set>
  void operator()(Common (Object::*get)(Boxed<Value>&) const, Set set) const {
    Boxed<Value> value;
    if ((source.*get)(value) != Common::kNone) std::invoke(set, target, value.Get());
  }
};

}  // namespace

void JOV_VektObject::CopyAppearanceTo(JOV_VektObject& target, unsigned flags) const {
  const Copier copy{*this, target};
  if (flags & kCopyFill) {
    copy(&Object::GetFillType, &Object::SetFillType);
    copy(&Object::GetFillColor, &Object::SetFillColor);
    copy(&Object::GetFillAlpha, &Object::SetFillAlpha);
    copy(&Object::GetGradient,
         [](Object& object, const JOV_VektGradient* gradient) { object.SetGradient(gradient); });
  }
  if (flags & kCopyStroke) {
    copy(&Object::GetStrokeType, &Object::SetStrokeType);
    copy(&Object::GetStrokeColor, &Object::SetStrokeColor);
    copy(&Object::GetPen, &Object::SetPen);
    copy(&Object::GetStrokeWidth, &Object::SetStrokeWidth);
    copy(&Object::GetStrokeAlpha, &Object::SetStrokeAlpha);
    copy(&Object::GetStrokeCap, &Object::SetStrokeCap);
    copy(&Object::GetStrokeJoin, &Object::SetStrokeJoin);
    copy(&Object::GetMiterLimit, &Object::SetMiterLimit);
    // A container hands on the dash settings of its first leaf, found by going down through front
    // children until one has none. For a leaf the loop doesn't run, and it hands on its own.
    const JOV_VektObject* first = this;
    while (!first->m_vChildren.empty()) first = first->m_vChildren.front().get();
    target.SetDashSettings(first->GetDashSettings());
  }
  // Only the source is asked whether it is a container: copying from a group leaves the target's
  // shadow as it was.
  if (flags & kCopyShadow && !IsContainer()) {
    copy(&Object::GetShadowSize, &Object::SetShadowSize);
    copy(&Object::GetShadowType, &Object::SetShadowType);
    copy(&Object::GetShadowMiterLimit, &Object::SetShadowMiterLimit);
  }
  if (flags & kCopyStyle && !IsContainer()) copy(&Object::GetStyle, &Object::SetStyle);
  if (flags & kCopyNames) {
    target.SetName(GetName());
    target.SetLabel(GetLabel());
  }
  if (flags & kCopyState) {
    target.SetVisible(IsVisible());
    target.SetLocked(IsLocked());
    // Both ends must be containers, so a group copied onto a shape passes on visibility and lock
    // but not expansion.
    if (IsContainer() && target.IsContainer()) target.SetExpanded(IsExpanded());
  }
  copy(&Object::GetCutDrawType, &Object::SetCutDrawType);
  copy(&Object::GetTool, &Object::SetTool);
  copy(&Object::GetWeld, &Object::SetWeld);
  // Here too the source decides, while the lines above and below run for containers as well.
  if (!IsContainer()) {
    copy(&Object::GetFillRule, &Object::SetFillRule);
    copy(&Object::GetBlendMode, &Object::SetBlendMode);
  }
  target.SetClipType(GetClipType());
  target.SetSourcePath(GetSourcePath());
}
