#pragma once

#include <optional>
#include <string>

#include "document/drawing/draw_flags.h"
#include "foundation/color.h"

class JOV_GfxContext2d;
class JOV_VektData;

/// Draws the objects of a page as large as a context has room for.
struct JOV_VektPreviewRenderer {
  bool frame = false;  // a light line around it, instead of the background
  unsigned drawFlags = kDrawStroke | kDrawFill | kDrawThinLines;
  JOV_Color fill;  // where the flags ask for them
  JOV_Color stroke;

  void RenderPage(const JOV_VektData& data, int index, JOV_GfxContext2d& context) const;
};

/// Draws a document's empty mat with its cutting area; main thread only.
struct JOV_VektThumbnailRenderer {
  /// Makes the context's surface, in the mat's shape.
  static void Prepare(const JOV_VektData& data, JOV_GfxContext2d& context);
};

/// The picture that a project file holds, of the first page or of the mat, as a PNG file.
std::string MakeProjectPreview(const JOV_VektData& data, bool bOfPage);
