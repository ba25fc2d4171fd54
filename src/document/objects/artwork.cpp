#include "document/objects/artwork.h"

#include <algorithm>

#include "document/text/text_on_path.h"

namespace {

using Object = JOV_VektObject;

bool HasCutOutline(const Object& object, bool bMasked) {
  if (object.IsHiddenWithChildren()) return false;
  if (!object.IsContainer())
    return bMasked && object.GetKind() != Object::kImage && object.CanBeCut();
  bMasked |= object.GetClipType() == Object::kClipMask;
  return std::ranges::any_of(object.GetChildren(), [bMasked](const auto& child) {
    return !OnlyServes(*child) && HasCutOutline(*child, bMasked);
  });
}

}  // namespace

const Object* GetClipFrame(const Object& group) {
  const bool clips = group.GetClipType() != Object::kNoClip && !group.GetChildren().empty();
  return clips ? group.GetChildren().back().get() : nullptr;
}

bool IsClipFrame(const Object& object) {
  return object.GetParent() && GetClipFrame(*object.GetParent()) == &object;
}

bool IsCutFrame(const Object& frame) {
  if (!frame.IsContainer()) return frame.GetAppearance().GetLineType().IsCut();
  return std::ranges::any_of(frame.GetChildren(),
                             [](const auto& child) { return IsCutFrame(*child); });
}

bool IsInClipFrame(const Object& object) {
  return IsClipFrame(object) || (object.GetParent() && IsInClipFrame(*object.GetParent()));
}

bool OnlyServes(const Object& object) {
  return IsClipFrame(object) || IsTextGuide(object) || object.GetKind() == Object::kClipping ||
         object.GetKind() == Object::kPathObject;
}

bool HasMaskedOutlines(const Object& tree) { return HasCutOutline(tree, false); }
