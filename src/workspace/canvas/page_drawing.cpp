#include "workspace/canvas/page_drawing.h"

#include "document/drawing/draw_flags.h"
#include "document/drawing/drawing_patience.h"
#include "document/objects/object.h"
#include "geometry/plane.h"
#include "graphics/gfx_context2d.h"
#include "workspace/settings/app_settings.h"

namespace {

using Rect = JOV_Rect<double>;

// How far beyond its box something may be drawn, in document units: stones and handles on an
// outline, and the widest strokes within a group.
constexpr double kAroundLeaf = 24;
constexpr double kAroundContainer = 10 * kDocumentUnitsPerInch;

bool IsInReach(const Rect& box, const Rect& sight, double margin) {
  return sight.Touches(Grown(box, margin));
}

double GetReach(const JOV_VektObject& leaf) {
  double width = 0, miterLimit = 0;
  leaf.GetStrokeWidth(width);
  leaf.GetMiterLimit(miterLimit);
  return kAroundLeaf + width / 2 * std::max(miterLimit, 2.0);
}

/// Its children can be drawn one by one: none clips another, and it has no drawing of its own.
bool IsPlainGroup(const JOV_VektObject& object) {
  if (!object.IsGroupKind() && !object.IsTextGroup() && object.GetKind() != JOV_VektObject::kRoot)
    return false;
  return object.GetClipType() == JOV_VektObject::kNoClip;
}

void DrawInSight(JOV_GfxContext2d& context, const JOV_VektObject& object, const Rect& sight,
                 unsigned flags) {
  if (object.IsHiddenWithChildren()) return;
  const Rect box = object.GetBounds();
  if (!IsInReach(box, sight, kAroundContainer)) return;
  if (!object.IsContainer()) {
    if (box.Touches(sight) || IsInReach(box, sight, GetReach(object))) object.Draw(context, flags);
  } else if (IsPlainGroup(object)) {
    for (const auto& child : object.GetChildren()) DrawInSight(context, *child, sight, flags);
  } else {
    object.Draw(context, flags);
  }
}

}  // namespace

void ApplyViewport(JOV_GfxContext2d& context, const Viewport& view) {
  // Lines on whole units lie in the middle of pixels, as the grid and the guides do.
  context.Translate(view.origin.x + 0.5, view.origin.y + 0.5);
  context.Zoom(view.fZoom, view.fZoom);
  context.SetZoomFactor(view.fZoom);
}

unsigned GetWorkingDrawFlags(const JOV_VektAppSettings& settings) {
  return kDrawStroke | kDrawFaded |
         (settings.outlines_only ? kDrawUnstroked | kDrawHairline : kDrawFill);
}

void DrawObjectTree(JOV_GfxContext2d& context, const Viewport& view, const JOV_VektObject& object,
                    unsigned flags, const Rect* part) {
  const Rect shown = part ? *part : Rect(0, 0, view.size.x, view.size.y);
  const Viewport::Point from =
      view.ToDocument({shown.left - 1, shown.top - 1}) * kDocumentUnitsPerInch;
  const Viewport::Point to = view.ToDocument({shown.right, shown.bottom}) * kDocumentUnitsPerInch;
  const DrawingPatience patience(DrawingPatience::kForView);
  DrawInSight(context, object, {from.x, from.y, to.x, to.y}, flags);
}
