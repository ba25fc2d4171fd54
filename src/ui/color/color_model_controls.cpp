/*
 * Draws and drives two colour controls, a bar for the hue and a map for saturation and value.
 * Mouse and keys end in Choose, which clamps the new value, stores it through the setter and
 * reports a command; the setters alone only store and redraw, so code can set a control without a
 * report. Rendering writes the background straight into the context's pixels, then draws the focus
 * frame and the marker over it.
 */
#include "ui/color/color_model_controls.h"

#include <algorithm>
#include <vector>

#include "platform/system.h"

namespace {

constexpr uint32_t kMarker = 0x323232;
constexpr uint32_t kMarkerEdge = 0xFFFFFF;

struct Rgb {
  double red = 0;
  double green = 0;
  double blue = 0;
};

Rgb PureColor(double hue) {
  Rgb color;
  JOV_Color::HsvToRgb(hue, 1, 1, color.red, color.green, color.blue);
  return color;
}

/// A pixel of the drawing context; channels reach 255.
uint32_t Pixel(double red, double green, double blue) {
  // Adding 0.5 rounds: 255, 127.5 and 0 give 0xFFFF8000. A channel of 255.5 or more would spill
  // into the next one.
  return 0xFF000000 | uint32_t(red + 0.5) << 16 | uint32_t(green + 0.5) << 8 | uint32_t(blue + 0.5);
}

/// Computes the pixels of the whole context row by row.
template <class Row>
void FillPixels(JOV_GfxContext2d& context, Row fillRow) {
  // Earlier drawing has to be flushed before pixels are written directly, and the context told
  // afterwards that they changed.
  context.Flush();
  for (long y = 0; y < context.GetPixelHeight(); ++y)
    fillRow(y, reinterpret_cast<uint32_t*>(context.GetData() + size_t(y) * context.GetStride()));
  context.MarkDirty();
}

void FrameWhenFocused(const JOV_DrawnControl& control, JOV_GfxContext2d& context) {
  if (!control.HasFocus()) return;
  // The line is 2 wide and centred 1 inside the edge, so none of it is cut off.
  context.AddRect(1, 1, double(context.GetWidth()) - 2, double(context.GetHeight()) - 2);
  context.SetLineWidth(2);
  context.SetColor(platform::GetSystemColor(platform::SystemColor::kSelectedTextBackground));
  context.Stroke();
}

/// How far a key moves to the right and down: 1, or 10 with Shift.
JOV_Point<int> GetStep(const JOV_KeyEvent& event) {
  return event.GetArrow() * (event.nModifiers & kModifierShift ? 10 : 1);
}

}  // namespace

void JOV_ControlColorPickerModelBar::SetHue(double hue) {
  m_dHue = hue;
  Redraw();
}

void JOV_ControlColorPickerModelBar::Choose(double hue) {
  SetHue(std::clamp(hue, 0.0, 360.0));
  ReportCommand();
}

void JOV_ControlColorPickerModelBar::Render(JOV_GfxContext2d& context) {
  // Counted in pixels, not in the units of the marker below. With 180 rows a step is 2 degrees:
  // row 0 has hue 360, row 90 has 180 and the last has 2.
  const double step = 360.0 / double(context.GetPixelHeight());
  FillPixels(context, [&](long y, uint32_t* row) {
    const Rgb color = PureColor(360 - double(y) * step);
    std::fill_n(row, context.GetPixelWidth(),
                Pixel(color.red * 255, color.green * 255, color.blue * 255));
  });
  FrameWhenFocused(*this, context);

  const double width = double(context.GetWidth());
  // Hue 360 is at the top: in a height of 200, hue 90 puts the marker at 150.
  const double y = double(context.GetHeight()) * (1 - m_dHue / 360);
  constexpr double kDepth = 8;
  constexpr double kHalf = 6;
  // A triangle at each side, pointing inwards; both go into one path that is filled and outlined
  // together.
  for (const double edge : {0.0, width}) {
    const double tip = edge == 0 ? kDepth : width - kDepth;
    context.MoveTo(edge, y - kHalf);
    context.LineTo(tip, y);
    context.LineTo(edge, y + kHalf);
    context.ClosePath();
  }
  context.SetColor(kMarker);
  context.Fill(true);
  context.SetLineWidth(1);
  context.SetColor(kMarkerEdge);
  context.Stroke();
}

void JOV_ControlColorPickerModelBar::OnMouseDown(const JOV_MouseEvent& event) {
  // The reverse of the marker's place: 150 of 200 gives 360 - 270 = 90. A place beyond the ends
  // gives a hue out of range, which Choose clamps.
  if (event.nButton == JOV_MouseEvent::kLeft)
    Choose(360 - 360.0 * double(event.y) / double(GetHeight()));
}

void JOV_ControlColorPickerModelBar::OnMouseMove(const JOV_MouseEvent& event) {
  // Dragging repeats the press; a move without the left button does nothing.
  OnMouseDown(event);
}

bool JOV_ControlColorPickerModelBar::OnKeyDown(const JOV_KeyEvent& event) {
  const int down = GetStep(event).y;
  // Down lowers the hue, as the bar falls from 360 to 0. Without a vertical step the key is left
  // unhandled.
  if (down) Choose(m_dHue - down);
  return down;
}

void JOV_ControlColorPickerModelMap::SetColor(const JOV_ColorHsv& color) {
  m_Color = color;
  Redraw();
}

void JOV_ControlColorPickerModelMap::Choose(double saturation, double value) {
  SetColor({m_Color.hue, std::clamp(saturation, 0.0, 1.0), std::clamp(value, 0.0, 1.0)});
  ReportCommand();
}

void JOV_ControlColorPickerModelMap::Render(JOV_GfxContext2d& context) {
  const Rgb pure = PureColor(m_Color.hue);
  const long columns = context.GetPixelWidth();
  std::vector<Rgb> top(static_cast<size_t>(columns));  // the brightest row, from white to pure
  for (long x = 0; x < columns; ++x) {
    const double saturation = double(x) / double(columns);
    // Mixes white with the pure channel. At saturation 0.25 a channel of 0 becomes 191.25, while a
    // full one stays 255.
    const auto channel = [&](double full) { return 255 * (1 - saturation * (1 - full)); };
    top[size_t(x)] = {channel(pure.red), channel(pure.green), channel(pure.blue)};
  }
  const long rows = context.GetPixelHeight();
  FillPixels(context, [&](long y, uint32_t* row) {
    const double value = 1 - double(y) / double(rows);
    // Value scales all three channels alike, so each row is the top one made darker and HSV
    // needn't be converted for every pixel. At value 0.5, 191.25 becomes 95.625 and is stored as
    // 96.
    std::transform(top.begin(), top.end(), row, [value](const Rgb& color) {
      return Pixel(color.red * value, color.green * value, color.blue * value);
    });
  });
  FrameWhenFocused(*this, context);

  const double x = double(context.GetWidth()) * m_Color.saturation;
  const double y = double(context.GetHeight()) * (1 - m_Color.value);
  context.SetLineWidth(1);
  // A dark ring inside a light one shows up on bright and dark colours alike.
  context.AddCircle(x, y, 6);
  context.SetColor(kMarker);
  context.Stroke();
  context.AddCircle(x, y, 7);
  context.SetColor(kMarkerEdge);
  context.Stroke();
}

void JOV_ControlColorPickerModelMap::OnMouseDown(const JOV_MouseEvent& event) {
  if (event.nButton == JOV_MouseEvent::kLeft)
    Choose(double(event.x) / double(GetWidth()), 1 - double(event.y) / double(GetHeight()));
}

void JOV_ControlColorPickerModelMap::OnMouseMove(const JOV_MouseEvent& event) {
  OnMouseDown(event);
}

bool JOV_ControlColorPickerModelMap::OnKeyDown(const JOV_KeyEvent& event) {
  const auto [right, down] = GetStep(event);
  // A key moves by one hundredth, or by a tenth with Shift. Down lowers the value, since bright
  // colours are at the top.
  if (right || down) Choose(m_Color.saturation + right / 100.0, m_Color.value - down / 100.0);
  return right || down;
}
