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

bool IsInSight(const JOV_VektObject& piece, const Rect& sight) {
  const Rect box = piece.GetBounds();
  if (!sight.Touches(Grown(box, kAroundContainer))) return false;
  if (piece.IsContainer() || box.Touches(sight)) return true;
  double width = 0, miterLimit = 0;
  piece.GetStrokeWidth(width);
  piece.GetMiterLimit(miterLimit);
  return sight.Touches(Grown(box, kAroundLeaf + width / 2 * std::max(miterLimit, 2.0)));
}

/// Its children can be drawn one by one: none clips another, and it has no drawing of its own.
bool IsPlainGroup(const JOV_VektObject& object) {
  if (!object.IsGroupKind() && !object.IsTextGroup() && object.GetKind() != JOV_VektObject::kRoot)
    return false;
  return object.GetClipType() == JOV_VektObject::kNoClip;
}

void AddPieces(const JOV_VektObject& object, Pieces& pieces) {
  if (object.IsHiddenWithChildren()) return;
  if (!IsPlainGroup(object)) return pieces.push_back(&object);
  for (const auto& child : object.GetChildren()) AddPieces(*child, pieces);
}

}  // namespace

void ApplyViewport(JOV_GfxContext2d& context, const Viewport& view) {
  // Lines on whole units lie in the middle of pixels, as the grid and the guides do.
  context.Translate(view.origin.x + 0.5, view.origin.y + 0.5);
  context.Zoom(view.fZoom, view.fZoom);
  context.SetZoomFactor(view.fZoom);
}

unsigned GetWorkingDrawFlags(const JOV_VektAppSettings& settings) {
  return kDrawStroke | kDrawFaded | kDrawBareCuts |
         (settings.outlines_only ? kDrawUnstroked | kDrawHairline : kDrawFill);
}

void DrawObjectTree(JOV_GfxContext2d& context, const Viewport& view, const JOV_VektObject& object,
                    unsigned flags, const Rect* part) {
  DrawPieces(context, view, GetPieces(object), flags, part);
}

Pieces GetPieces(const JOV_VektObject& object) {
  Pieces pieces;
  AddPieces(object, pieces);
  return pieces;
}

void DrawPieces(JOV_GfxContext2d& context, const Viewport& view,
                std::span<const JOV_VektObject* const> pieces, unsigned flags, const Rect* part) {
  const Rect shown = part ? *part : Rect(0, 0, view.size.x, view.size.y);
  const Viewport::Point from =
      view.ToDocument({shown.left - 1, shown.top - 1}) * kDocumentUnitsPerInch;
  const Viewport::Point to = view.ToDocument({shown.right, shown.bottom}) * kDocumentUnitsPerInch;
  const DrawingPatience patience(DrawingPatience::kForView);
  for (const JOV_VektObject* piece : pieces)
    if (IsInSight(*piece, {from.x, from.y, to.x, to.y})) piece->Draw(context, flags);
}

bool HoldsSelected(const JOV_VektObject& object) {
  return object.IsSelected() || std::ranges::any_of(object.GetChildren(), [](const auto& child) {
           return HoldsSelected(*child);
         });
}
