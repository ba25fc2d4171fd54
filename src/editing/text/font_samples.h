#pragma once

#include <string_view>

#include "foundation/point.h"
#include "graphics/font_face.h"

class JOV_GfxContext2d;
class JOV_VektFontRef;
struct QV_DRAWITEM;

/// Draws the rows of lists of fonts. A font is opened only when its row is drawn, and in a cache of
/// its own, so that scrolling through a list doesn't close the fonts of the documents.
class JOV_VektFontSampleList {
 public:
  static constexpr long kRowWidth = 380;
  static constexpr long kRowHeight = 28;

  /// Its name, and after it some of its letters, in the context's colour.
  void DrawRow(const QV_DRAWITEM& item, const JOV_VektFontRef& font);

 private:
  JOV_VektFontFaceCache m_Cache;
};

/// Draws a character in the context's colour, from a pen on the baseline and with an em of so many
/// pixels.
void DrawOutline(JOV_GfxContext2d& context, const JOV_VektFontFace::Outline& outline,
                 JOV_Point<double> pen, double em, bool bSingleLine);
