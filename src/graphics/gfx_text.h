#pragma once

#include <string_view>

#include "foundation/rect.h"
#include "graphics/font_description.h"

typedef struct _cairo cairo_t;

/// Text for the drawing contexts: a line at a time, from left to right, in any font the machine has
/// and with stand-ins for the characters that a font lacks.
namespace gfx_text {

/// Shows the text from cairo's current point on, which moves to its end.
void Show(cairo_t* cairo, const JOV_FontDescription& font, std::string_view text);

struct Extent {
  JOV_Rect<double> ink;  // what is drawn, seen from the start of the baseline
  double advance = 0;    // from there to where the next text goes on
};
Extent Measure(cairo_t* cairo, const JOV_FontDescription& font, std::string_view text);

/// How far the font's letters reach above and below the baseline.
struct Height {
  double ascent = 0;
  double descent = 0;
};
Height MeasureHeight(cairo_t* cairo, const JOV_FontDescription& font);

}  // namespace gfx_text
