/*
 * Draws small samples of fills and lets the user pick a colour. SwatchButton keeps an optional
 * appearance and chooses the drawing by its fill type, with the frame on top and a focus ring over
 * that. The gradient sample, the frame and the colour picker are also free functions for other
 * controls.
 */
#include "app/sidebar/appearance/swatches.h"

#include <algorithm>

#include "document/pictures/pattern_fill.h"
#include "foundation/color_levels.h"
#include "geometry/units.h"
#include "ui/color/color_picker.h"
#include "ui/theme.h"
#include "workspace/settings/app_settings.h"

namespace {

constexpr uint32_t kWhite = 0xFFFFFF;

void DrawChequers(JOV_GfxContext2d& context, const JOV_Rect<double>& rect) {
  constexpr int kSide = 6;
  context.FillRect(rect, kWhite);
  for (int y = 0; y < rect.Height(); y += kSide)
    for (int x = y / kSide % 2 * kSide; x < rect.Width(); x += 2 * kSide)
      context.AddRect(
          Intersect(rect, JOV_Rect<double>(x, y, x + kSide, y + kSide).Moved(rect.left, rect.top)));
  context.SetGray(0xCC);
  context.Fill();
}

void DrawLine(JOV_GfxContext2d& context, double x1, double y1, double x2, double y2) {
  context.MoveTo(x1, y1);
  context.LineTo(x2, y2);
  context.Stroke();
}

// Tiles as high as the swatch.
void DrawPattern(JOV_GfxContext2d& context, const JOV_VektPatternFill& pattern,
                 const JOV_Rect<double>& rect) {
  // Only the picture is taken over, so the pattern's own size has no effect on the sample.
  JOV_VektPatternFill plain;
  plain.SetPicture(pattern.m_pPicture);
  plain.m_fHeight = rect.Height() / kDocumentUnitsPerInch;
  // The tile keeps the picture's proportions within limits: one 30 times as wide as high is drawn
  // only 10 times as wide.
  plain.m_fWidth =
      plain.m_fHeight *
      std::clamp(plain.GetImageWidthInches() / plain.GetImageHeightInches(), 0.1, 10.0);
  context.FillRect(rect, kWhite);
  plain.Render(context, rect);
}

}  // namespace

void DrawGradientSwatch(JOV_GfxContext2d& context, JOV_VektGradient gradient,
                        const JOV_Rect<double>& rect) {
  DrawChequers(context, rect);
  // The gradient was passed by value, so fitting its points to the swatch leaves the caller's
  // alone.
  gradient.ResetPoints(rect);
  context.AddRect(rect);
  context.SetGradient(gradient);
  FrameSwatch(context, rect);
}

void FrameSwatch(JOV_GfxContext2d& context, const JOV_Rect<double>& rect) {
  context.Save();
  context.SetLineWidth(1);
  context.SetColorAlpha(GetThemeColors().text, 0.45);
  // Moved in by half a pixel, the line lies wholly inside: from 0 to 24 it runs along 0.5 and
  // 23.5.
  context.AddRect(rect.left + 0.5, rect.top + 0.5, rect.Width() - 1, rect.Height() - 1);
  context.Stroke();
  context.Restore();
}

bool PickColor(JOV_Dialog* owner, JOV_Color& color) {
  // A reference into the settings, so the assignment below stores the model for the next time.
  // Neither it nor the colour changes on cancel.
  int& model = JOV_VektAppSettings::Get().last_colorpick_cmode;
  JOV_ColorPickerDialog picker;
  // The stored number may be out of range; 7 would become 2.
  picker.GetDialogData() = {color, JOV_ColorPickerModel(std::clamp(model, 0, 2))};
  if (picker.DoModal("JOVNS_ColorPickerWindowController", owner) != 'ok  ') return false;
  color = RoundToLevels(picker.GetDialogData().color);
  model = int(picker.GetDialogData().model);
  return true;
}

void SwatchButton::SetLook(std::optional<JOV_VektAppearance> look) {
  m_Look = std::move(look);
  Redraw();
}

void SwatchButton::Render(JOV_GfxContext2d& context) {
  DrawLook(context);
  if (!HasFocus()) return;
  // Light within, or a field in the accent's colour would hide it.
  const JOV_Rect<double> rect = context.GetRect();
  context.SetLineWidth(2);
  // This ring covers the outer two pixels, and the light one at 2.5 the third.
  context.AddRect(1, 1, rect.Width() - 2, rect.Height() - 2);
  context.SetColor(GetThemeColors().accent);
  context.Stroke();
  context.SetLineWidth(1);
  context.AddRect(2.5, 2.5, rect.Width() - 5, rect.Height() - 5);
  context.SetColor(kWhite);
  context.Stroke();
}

// A gradient or pattern fill that lacks its data is drawn in the plain fill colour.
void SwatchButton::DrawLook(JOV_GfxContext2d& context) const {
  const JOV_Rect<double> rect = context.GetRect();
  if (!m_Look) {
    context.Erase(GetThemeColors().field);
    context.SetColorAlpha(GetThemeColors().text, 0.35);
    // Stripes lean to the left, so they must start beyond the right edge to fill the lower corner:
    // at 40 by 20 the last goes from 56 at the top to 36 at the bottom.
    for (double x = 0; x < rect.right + rect.bottom; x += 7)
      DrawLine(context, x, 0, x - rect.bottom, rect.bottom);
  } else if (m_Look->fillType == FillType::kNone) {
    context.Erase(kWhite);
    context.SetColor(0x2020E0);
    context.SetLineWidth(2);
    DrawLine(context, 0, 0, rect.right, rect.bottom);
  } else if (m_Look->fillType == FillType::kGradient && m_Look->gradient) {
    // Returns at once, because that function draws the frame itself and a second translucent one
    // would look darker.
    return DrawGradientSwatch(context, *m_Look->gradient, rect);
  } else if (m_Look->fillType == FillType::kPattern && m_Look->pattern &&
             m_Look->pattern->m_pPicture) {
    DrawPattern(context, *m_Look->pattern, rect);
  } else {
    context.EraseColor(m_Look->fillColor);
  }
  FrameSwatch(context, rect);
}

void SwatchButton::OnMouseUp(const JOV_MouseEvent& event) {
  // Letting go outside the button does nothing, so a press can be called off by dragging away.
  if (event.nButton == JOV_MouseEvent::kLeft &&
      JOV_Rect<long>(0, 0, GetWidth(), GetHeight()).Contains(JOV_Point<long>(event.x, event.y)))
    ReportCommand();
}

bool SwatchButton::OnKeyDown(const JOV_KeyEvent& event) {
  const bool click = event.nKey == JOV_KeyEvent::kSpace;
  if (click) ReportCommand();
  return click;
}
