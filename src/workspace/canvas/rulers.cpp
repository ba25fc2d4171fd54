/*
 * Works out how the rulers are divided at a zoom and draws them, the guides and the pointer's
 * markers onto the canvas. DrawRulers asks GetRulerScale once and hands the result to DrawRuler
 * for both edges, so top and left are divided alike. Positions come from the Viewport, in canvas
 * pixels, and numbers and ticks start past the corner where the rulers meet.
 */
#include "workspace/canvas/rulers.h"

#include "foundation/string.h"
#include "graphics/gfx_context2d.h"
#include "ui/theme.h"
#include "workspace/tools/overlay.h"

namespace {

/// Drawn as if it were the top one: x runs along the ruler.
void DrawRuler(JOV_GfxContext2d& context, double zero, double length, const RulerScale& scale,
               bool left) {
  const ThemeColors theme = GetThemeColors();
  const auto addLine = [&](double x1, double y1, double x2, double y2) {
    left ? context.MoveTo(y1, x1) : context.MoveTo(x1, y1);
    left ? context.LineTo(y2, x2) : context.LineTo(x2, y2);
  };
  ForEachMark(
      zero, scale.fPixels / double(scale.nTicks), kRulerSize, length, [&](long k, double x) {
        // Numbered marks begin nearest the outer edge, half marks are shorter and the others
        // shortest. With 5 ticks, 2 * k % 5 is 0 only at the numbers, so there are no half marks.
        const double from = k % scale.nTicks == 0 ? 0.2 : 2 * k % scale.nTicks == 0 ? 0.65 : 0.8;
        addLine(OnPixel(x), kRulerSize * from, OnPixel(x), kRulerSize);
      });
  context.SetColorAlpha(theme.text, 0.45);
  context.Stroke();
  addLine(0, kRulerSize - 0.5, length, kRulerSize - 0.5);
  context.SetColor(theme.divider);
  context.Stroke();

  context.SetFont({"", 9});
  context.SetColorAlpha(theme.text, 0.8);
  ForEachMark(zero, scale.fPixels, kRulerSize, length, [&](long k, double x) {
    const JOV_String number = FormatString("%g", double(k) * scale.fValue);
    if (!left) return context.TextOut(number.Std(), std::floor(x) + 4, 11);
    context.Save();
    context.Translate(11, std::floor(x) + 4);
    context.Rotate(-90);
    context.DrawText(number.Std(), {-60, -9, 0, 0}, 2);
    context.Restore();
  });
}

}  // namespace

// Starts from one inch or one centimetre and changes the step until it fits: at 12 pixels per
// inch, 12 grows to 24 and then to 60, so the numbers rise by 5, with 5 ticks from one to the
// next.
RulerScale GetRulerScale(DocumentUnits unit, double pixelsPerInch) {
  constexpr double kNarrowest = 32, kWidest = 500;
  const bool inches = unit == DocumentUnits::kInch;
  RulerScale scale{pixelsPerInch / (inches ? 1 : 2.54),
                   unit == DocumentUnits::kMillimeter ? 10.0 : 1.0};
  const auto widen = [&scale](double factor) {
    scale.fPixels *= factor;
    scale.fValue *= factor;
  };
  while (scale.fPixels > kWidest) widen(inches ? 0.25 : 0.1);
  // The factors 2, 2.5, 2 repeat, so the steps run 1, 2, 5, 10, 20, 50 times the first. A
  // remainder of 1 therefore means 2, 20 or 200, which is cut into 4 or 8 instead of 5 or 10, as
  // an unwidened inch step is.
  int widened = 0;
  for (; scale.fPixels < kNarrowest; ++widened) widen(widened % 3 == 1 ? 2.5 : 2);
  if (widened % 3 == 1 || (inches && widened == 0))
    scale.nTicks = scale.fPixels >= 192 ? 8 : 4;
  else
    scale.nTicks = scale.fPixels >= 75.5 ? 10 : 5;
  return scale;
}

void DrawRulers(JOV_GfxContext2d& context, const Viewport& view, DocumentUnits unit) {
  const RulerScale scale = GetRulerScale(unit, view.PixelsPerInch());
  const uint32_t background = GetThemeColors().window;
  context.Save();
  context.SetLineWidth(1);
  context.FillRect({0, 0, view.size.x, kRulerSize}, background);
  context.FillRect({0, 0, kRulerSize, view.size.y}, background);
  DrawRuler(context, view.origin.x, view.size.x, scale, false);
  DrawRuler(context, view.origin.y, view.size.y, scale, true);
  context.Restore();
}

void DrawGuides(JOV_GfxContext2d& context, const Viewport& view,
                const std::vector<GuideLine>& guides) {
  for (const GuideLine& guide : guides) {
    const JOV_Point<double> at = view.ToView(JOV_Point(guide.fInches, guide.fInches));
    const JOV_Rect<double> line = guide.bHorizontal ? JOV_Rect<double>(0, at.y, view.size.x, at.y)
                                                    : JOV_Rect<double>(at.x, 0, at.x, view.size.y);
    if (view.Shows(line))
      overlay::DrawLine(context, {line.left, line.top}, {line.right, line.bottom}, true,
                        guide.color);
  }
}

void DrawRulerMarkers(JOV_GfxContext2d& context, std::optional<JOV_Point<double>> pointer,
                      std::optional<JOV_Rect<double>> box) {
  // Keeps the markers out of the corner: a box from 5 to 50 is marked from 20 to 50, and one
  // wholly before 20 shrinks to nothing.
  const auto beside = [](double at) { return std::max(at, kRulerSize); };
  if (box) {
    context.FillRect({beside(box->left), 0, beside(box->right), kRulerSize}, overlay::kAccent,
                     0.25);
    context.FillRect({0, beside(box->top), kRulerSize, beside(box->bottom)}, overlay::kAccent,
                     0.25);
  }
  if (!pointer) return;
  const JOV_Point<double> at(beside(pointer->x), beside(pointer->y));
  overlay::DrawLine(context, {at.x, 0}, {at.x, kRulerSize - 1}, false);
  overlay::DrawLine(context, {0, at.y}, {kRulerSize - 1, at.y}, false);
}
