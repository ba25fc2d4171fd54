/*
 * Turns points of a context into places on its pixels and copies ready-made pixels there, by a
 * zoom and origin read once in Of, so a grid holds only while the view stays unchanged.
 */
#include "document/drawing/pixel_grid.h"

#include <cmath>

#include <cairo.h>

std::optional<PixelGrid> PixelGrid::Of(JOV_GfxContext2d& context) {
  cairo_matrix_t view;
  cairo_get_matrix(context.GetCairo(), &view);
  if (!context.GetData() || view.xy != 0 || view.yx != 0 || view.xx != view.yy || view.xx <= 0)
    return std::nullopt;
  const double scale = context.GetScale();
  return PixelGrid(context, view.xx * scale, {view.x0 * scale, view.y0 * scale});
}

auto PixelGrid::Find(JOV_Point<double> point) const -> Place {
  constexpr double kStepsInPixel = 4;
  const JOV_Point<double> exact = point * m_fZoom + m_Origin;
  // Rounded before the floor, so that 10.9 becomes pixel 11 with part 0, and 10.3 becomes pixel 10
  // with part 0.25.
  const JOV_Point<double> place(std::round(exact.x * kStepsInPixel) / kStepsInPixel,
                                std::round(exact.y * kStepsInPixel) / kStepsInPixel);
  const JOV_Point<double> pixel(std::floor(place.x), std::floor(place.y));
  return {pixel, place - pixel};
}

void PixelGrid::Copy(JOV_GfxContext2d& pixels, JOV_Point<double> place) const {
  m_Context.Save();
  m_Context.ResetOperator();
  // The place is in pixels already, so the view mustn't move or scale it again.
  cairo_identity_matrix(m_Context.GetCairo());
  m_Context.Zoom(1 / m_Context.GetScale(), 1 / m_Context.GetScale());
  pixels.BlitTo(m_Context, place.x, place.y);
  m_Context.Restore();
}
