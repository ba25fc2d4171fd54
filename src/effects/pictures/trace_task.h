#pragma once

#include "document/operations/sources.h"
#include "document/pictures/picture.h"
#include "imaging/image.h"
#include "trace/trace_settings.h"

// What the trace window has workers do. Nothing here knows the window.

/// A picture that is to be traced. It never changes.
struct TraceSource {
  JOV_Image image;
  JOV_VektPicture::Ptr picture;  // the same, for drawing
  JOV_Image thumbnail;
  Matrix3x3 toPage;             // from its pixels
  bool hasClearPixels = false;  // besides those that a crop on the page hides

  /// Without a matrix it lies at the page's origin, in its true size. Null for an empty picture.
  static std::shared_ptr<TraceSource> Make(JOV_Image image, const Matrix3x3* toPage);
};

/// Enables all colours of the prepared picture but its paper's. That is left out by its swatch, so
/// that the user sees it and can have it after all.
void LeaveOutPaper(const TraceSource& source, const JOV_Image& prepared,
                   JOV_TraceBitmapSettings& settings);

/// What the user has changed by the swatches, which other settings give other colours.
struct ColorChoice {
  JOV_ImagePalette palette;
  std::bitset<256> enabled;
  std::bitset<256> changed;  // the others are as LeaveOutPaper has them

  /// After a click, with what LeaveOutPaper alone would enable.
  void Take(const JOV_ImagePalette& colors, const std::bitset<256>& flags,
            const std::bitset<256>& unchanged);
  /// For after LeaveOutPaper. What is nearly a changed colour is enabled as that is.
  void ApplyTo(const JOV_ImagePalette& colors, std::bitset<256>& flags) const;
};

/// Outlines in the pixels of their picture, as the preview shows them.
struct TracedOutlines {
  ObjectPointer object;
  JOV_VektPicture::Ptr picture;  // in its place, when it would take too long to draw
  size_t nodes = 0;
};

/// What a square brush has painted into the prepared picture, in pixels of the source: other
/// settings prepare it anew.
struct MaskStroke {
  JOV_Point<double> from;
  JOV_Point<double> to;
  double width = 1;
  bool isBackground = false;

  void PaintInto(JOV_Image& prepared, double enlargement) const;
};

/// The pixels under a brush.
JOV_Rect<long> GetBrush(JOV_Point<double> middle, double width);

struct TraceTask {
  enum Kind { kPrepare, kPreview, kPlace };

  Kind kind;
  std::shared_ptr<const TraceSource> source;
  JOV_TraceBitmapSettings settings;  // a new palette resets its colour flags
  JOV_Image prepared;                // made when it is empty
  ColorChoice chosen;                // enabled in it then
  std::vector<MaskStroke> mask;      // painted into it then
  TracedOutlines outlines;           // on the page for kPlace

  void Run(const Cancel& cancel);
};
