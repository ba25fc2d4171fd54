/*
 * Chooses white or light grey as the ground for artwork, and the draw flags that go with it.
 * GetGround walks the object trees through IsAllPale, which stops at the first thing that would
 * show on white; GetArtworkFlags then takes the chosen ground and decides whether strokes get the
 * caller's colour.
 */
#include "document/drawing/ground.h"

#include <algorithm>

#include "document/drawing/draw_flags.h"
#include "document/drawing/painting.h"
#include "document/objects/artwork.h"
#include "document/objects/shown_name.h"

namespace {

bool IsPale(const JOV_Color& color) { return color.GetLuminance() > 0.9; }

/// False at the first thing that white would show. What isn't painted doesn't count.
bool IsAllPale(const JOV_VektObject& object, unsigned drawFlags, bool& isAnyPainted) {
  if (!object.IsVisible() && !(drawFlags & kDrawHidden)) return true;
  if (object.GetKind() == JOV_VektObject::kImage) return false;
  if (object.IsContainer())
    return std::ranges::all_of(object.GetChildren(), [&](const auto& child) {
      return OnlyServes(*child) || IsAllPale(*child, drawFlags, isAnyPainted);
    });
  const Painting painting = GetPainting(object);
  // They are seen on any ground, and only serve what they free.
  if (IsWeedingLine(object) && !IsPale(painting.strokeColor)) return true;
  // Lets GetGround tell pale artwork from artwork that paints nothing, so it is set before the
  // colour checks can return.
  isAnyPainted |= painting.fill != FillType::kNone || painting.isStroked;
  if (painting.isStroked && !IsPale(painting.strokeColor)) return false;
  if (painting.fill == FillType::kGradient)
    return std::ranges::all_of(object.GetAppearance().gradient->GetStops(),
                               [](const auto& stop) { return IsPale(stop.color); });
  // A fill of any other kind counts as not pale and so leads to white.
  return painting.fill == FillType::kNone ||
         (painting.fill == FillType::kColor && IsPale(painting.fillColor));
}

}  // namespace

uint32_t GetGround(std::span<const JOV_VektObject* const> artwork, unsigned drawFlags) {
  bool isAnyPainted = false;
  const bool isPale = std::ranges::all_of(artwork, [&](const JOV_VektObject* object) {
    return IsAllPale(*object, drawFlags, isAnyPainted);
  });
  // An empty span passes all_of but paints nothing, so it gets white.
  return isPale && isAnyPainted ? 0xCCCCCC : 0xFFFFFF;
}

unsigned GetArtworkFlags(uint32_t ground) {
  constexpr unsigned kUsual = kDrawFill | kDrawStroke | kDrawHairline | kDrawUnstroked;
  return ground == 0xFFFFFF ? kUsual : kUsual | kDrawStrokeColor;
}
