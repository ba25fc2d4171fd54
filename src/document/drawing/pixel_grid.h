#pragma once

#include <optional>

#include "foundation/point.h"
#include "graphics/gfx_context2d.h"

/// The pixels of a context, for what is drawn so often that it is faster to copy its own. They are
/// made once for each of a few places within a pixel.
class PixelGrid {
 public:
  struct Place {
    JOV_Point<double> pixel;
    JOV_Point<double> part;  // of a pixel beyond that, in quarters
  };

  /// None where there are no pixels, as in files, or where what is drawn is turned or stretched.
  static std::optional<PixelGrid> Of(JOV_GfxContext2d& context);

  /// Pixels for each of the context's units.
  double GetZoom() const { return m_fZoom; }
  Place Find(JOV_Point<double> point) const;
  /// Lays the pixels over the context's, with their first one there.
  void Copy(JOV_GfxContext2d& pixels, JOV_Point<double> place) const;

 private:
  PixelGrid(JOV_GfxContext2d& context, double zoom, JOV_Point<double> origin)
      : m_Context(context), m_fZoom(zoom), m_Origin(origin) {}

  JOV_GfxContext2d& m_Context;
  double m_fZoom;
  JOV_Point<double> m_Origin;
};
