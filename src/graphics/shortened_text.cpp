/*
 * Measures ever longer beginnings of the text together with the ellipsis and keeps the last that
 * fits.
 */
#include "graphics/shortened_text.h"

#include "graphics/characters.h"
#include "graphics/gfx_context2d.h"

std::string Shorten(JOV_GfxContext2d& context, const std::string& text, double room) {
  const auto fits = [&](const std::string& shown) {
    long width = 0, height = 0;
    context.GetTextExtent(shown, width, height);
    return double(width) <= room;
  };
  if (fits(text)) return text;
  std::string kept;
  for (const std::string& character : SplitCharacters(text)) {
    if (!fits(kept + character + "…")) break;
    kept += character;
  }
  // Where not even one character fits, the ellipsis stands alone, even if it is wider than the
  // room.
  return kept + "…";
}
