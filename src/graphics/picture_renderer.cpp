/*
 * Passes requests for pictures on to the function set last, and answers with an empty picture
 * while none is set.
 */
#include "graphics/picture_renderer.h"

#include "imaging/image.h"

namespace {
decltype(&RenderPicture) s_renderer = nullptr;
}

JOV_Image RenderPicture(std::string_view name, long width, long height, double scale) {
  return s_renderer ? s_renderer(name, width, height, scale) : JOV_Image();
}

void SetPictureRenderer(decltype(&RenderPicture) renderer) { s_renderer = renderer; }
