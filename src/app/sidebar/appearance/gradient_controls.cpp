/*
 * Lets the user edit the stops of a gradient on a slider, next to a strip that shows the gradient
 * and a list of presets. The slider works on its own m_Gradient and m_nSelected, which mouse and
 * keys change, and then calls ReportCommand. Its stops stay sorted by offset while they are moved,
 * and the selection follows the moved stop.
 */
#include "app/sidebar/appearance/gradient_controls.h"

#include <algorithm>
#include <cmath>

#include "app/sidebar/appearance/swatches.h"
#include "foundation/localized_text.h"
#include "ui/theme.h"

namespace {

using StopSlider = JOV_VektControlFillGradientSlider;

constexpr long kDragThreshold = 3;
constexpr double kKeyStep = 0.01;

}  // namespace

void JOV_VektControlFillGradient::Render(JOV_GfxContext2d& context) {
  // A copy, so drawing it as linear doesn't change the kind of the gradient itself. The insets
  // match the slider's track, which puts each colour under or over its marker.
  JOV_VektGradient shown = m_Gradient;
  JOV_Rect<long> rect = context.GetRect();
  if (m_bDrawLinear) {
    shown.SetKind(JOV_VektGradient::kLinear);
    rect.left += StopSlider::kInset;
    rect.right -= StopSlider::kInset;
  }
  DrawGradientSwatch(context, shown, rect);
}

// At least 1, since GetOffsetAt divides by it even when the control is narrower than its insets.
double StopSlider::GetTrackWidth() const { return double(std::max(GetWidth() - 2 * kInset, 1L)); }

double StopSlider::GetMarkerX(size_t stop) const {
  return kInset + std::round(GetTrackWidth() * m_Gradient.GetStops()[stop].fOffset);
}

float StopSlider::GetOffsetAt(long x) const {
  return float(std::clamp(double(x - kInset) / GetTrackWidth(), 0.0, 1.0));
}

void StopSlider::MoveSelectedStop(double offset) {
  const auto& stops = m_Gradient.GetStops();
  // With stops at 0, 0.5 and 1, moving the first to 0.7 passes the second: they change places,
  // giving 0.5, 0.7 and 1, and m_nSelected goes from 0 to 1. Stops at equal offsets aren't
  // swapped.
  const float place = m_Gradient.GetStop(m_nSelected).fOffset = float(std::clamp(offset, 0.0, 1.0));
  const auto changePlaces = [this](size_t other) {
    std::swap(m_Gradient.GetStop(m_nSelected), m_Gradient.GetStop(other));
    m_nSelected = other;
  };
  while (m_nSelected > 0 && stops[m_nSelected - 1].fOffset > place) changePlaces(m_nSelected - 1);
  while (m_nSelected + 1 < stops.size() && stops[m_nSelected + 1].fOffset < place)
    changePlaces(m_nSelected + 1);
}

void StopSlider::Render(JOV_GfxContext2d& context) {
  const ThemeColors theme = GetThemeColors();
  const double bottom = double(context.GetHeight()) - 5.5, half = kInset - 0.5;
  context.SetLineWidth(1);
  for (size_t i = 0; i < m_Gradient.GetStops().size(); ++i) {
    // A stop that would be removed on release disappears while it is still being dragged.
    if (i == m_nSelected && m_bRemovePending) continue;
    const double x = GetMarkerX(i);
    context.MoveTo(x, 1);
    context.LineTo(x + half, 7);
    context.LineTo(x + half, bottom);
    context.LineTo(x - half, bottom);
    context.LineTo(x - half, 7);
    context.ClosePath();
    context.SetColorValue(m_Gradient.GetStops()[i].color);
    context.Fill(true);
    context.SetColorAlpha(theme.text, 0.7);
    context.Stroke();
    if (i == m_nSelected)
      context.FillRect({x - kInset, bottom + 2.5, x + kInset, bottom + 5.5}, theme.accent);
  }
}

void StopSlider::OnMouseDown(const JOV_MouseEvent& event) {
  if (event.nButton != JOV_MouseEvent::kLeft) return;
  const auto distance = [&](size_t stop) { return std::abs(GetMarkerX(stop) - double(event.x)); };
  // At equal distances the stop that was already selected wins, because the comparison is strict.
  for (size_t i = 0; i < m_Gradient.GetStops().size(); ++i)
    if (distance(i) < distance(m_nSelected)) m_nSelected = i;
  m_nPressX = event.x;
  m_bMoved = false;
  m_bDragging = distance(m_nSelected) <= kInset;
  // A press away from the markers adds a stop, which this press can't drag, as m_bDragging is
  // false.
  if (!m_bDragging) m_nSelected = m_Gradient.AddStopAt(GetOffsetAt(event.x));
  ReportCommand();
}

void StopSlider::OnMouseMove(const JOV_MouseEvent& event) {
  if (!m_bDragging) return;
  // Dragging below the control removes a stop, but not one of the last two. Moving back up before
  // the release takes this back.
  m_bRemovePending = event.y > GetHeight() && m_Gradient.GetStops().size() > 2;
  // Once set, it stays set until the next press. After a press at 100, moving to 102 leaves the
  // stop in place, and 103 moves it.
  m_bMoved |= std::abs(event.x - m_nPressX) >= kDragThreshold;
  if (m_bMoved) MoveSelectedStop(GetOffsetAt(event.x));
  ReportCommand();
}

void StopSlider::OnMouseUp(const JOV_MouseEvent&) {
  m_bDragging = false;
  if (!std::exchange(m_bRemovePending, false)) return;
  m_nSelected = m_Gradient.RemoveStop(m_nSelected);
  ReportCommand();
}

bool StopSlider::OnKeyDown(const JOV_KeyEvent& event) {
  const auto& stops = m_Gradient.GetStops();
  const long last = long(stops.size()) - 1;
  // Beyond either end this gives the end itself.
  const auto beside = [&](long step) {
    return size_t(std::clamp(long(m_nSelected) + step, 0L, last));
  };
  const int step = event.GetArrow().x;
  // Shift with an arrow moves the stop by 0.01, an arrow alone selects a neighbour. Space adds a
  // stop halfway to the next one, or to the previous one from the last: between 0.2 and 0.6 it
  // lands at 0.4.
  const float offset = stops[m_nSelected].fOffset;
  if (step && event.nModifiers & kModifierShift)
    MoveSelectedStop(offset + step * kKeyStep);
  else if (step)
    m_nSelected = beside(step);
  else if (event.nKey == JOV_KeyEvent::kSpace)
    m_nSelected = m_Gradient.AddStopAt(
        (offset + stops[beside(long(m_nSelected) < last ? 1 : -1)].fOffset) / 2);
  else if (event.nKey == JOV_KeyEvent::kDelete)
    m_nSelected = m_Gradient.RemoveStop(m_nSelected);
  else
    return false;
  ReportCommand();
  return true;
}

const GradientPreset* JOV_VektControlGradientPresets::GetSelected() const {
  // Null while no preset is selected, which callers have to expect.
  return GetSelectedItem() < 0 ? nullptr : &m_vPresets[size_t(GetSelectedItem())];
}

void JOV_VektControlGradientPresets::DrawItem(const QV_DRAWITEM& item) {
  const GradientPreset& preset = m_vPresets[size_t(item.nItem)];
  item.context.SetFont({.sFaceName = {}, .dSize = 13});
  item.context.TextOut(TranslateName(preset.name), 72, 21);
  DrawGradientSwatch(item.context, preset.gradient, {6, 4, 62, 28});
}

bool JOV_VektControlGradientPresets::UseItem(long) {
  ReportCommand();
  return false;
}
