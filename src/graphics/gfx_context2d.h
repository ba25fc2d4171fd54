#pragma once

#include <cstddef>
#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <string_view>

#include "foundation/color.h"
#include "foundation/rect.h"
#include "graphics/font_description.h"
#include "imaging/gradient.h"
#include "imaging/image.h"

typedef struct _cairo cairo_t;
typedef struct _cairo_surface cairo_surface_t;

class JOV_Icon;
class JOV_Path;

/// A drawing surface with a cairo context on it. Controls, previews, thumbnails and pictures for
/// files are all drawn this way.
///
/// Coordinates are logical pixels from the top left corner, y down; on a screen with a higher
/// density the surface has more pixels than that. Packed colours are 0x00BBGGRR, whatever the top
/// byte holds. Whole-number rectangles may be given wherever real ones are asked for. Drawing on a
/// context that was never created has no effect.
class JOV_GfxContext2d {
 public:
  enum Surface : int {
    kArgb32 = 1,  // with alpha
    kRgb24 = 2,   // opaque, four bytes for each pixel all the same
    kA8 = 5,      // alpha alone, one byte for each pixel
  };

  /// Makes the surface, transparent or black and at least 1 x 1. With an unchanged size, type and
  /// scale everything stays as it is, the pixels included, so call it before every redraw. False
  /// for a size that can't be, leaving the context without a surface.
  bool Create(long width, long height, Surface type = kArgb32, double scale = 1);
  /// Draws on someone else's cairo context from now on, as on a printer's.
  bool Attach(cairo_t* target, long width, long height);
  void ReleaseSurface();
  bool IsValid() const { return m_pCairo != nullptr; }

  long GetWidth() const { return m_rect.right; }
  long GetHeight() const { return m_rect.bottom; }
  const JOV_Rect<long>& GetRect() const { return m_rect; }
  /// Device pixels for each logical pixel.
  double GetScale() const { return m_dScale; }

  /// For drawing of any kind. Never null: without a surface it takes every call and does nothing.
  cairo_t* GetCairo() const;

  /// The pixels, for who shows or computes them: native 32-bit words 0xAARRGGBB with premultiplied
  /// colours, or single bytes for kA8. Call Flush before reading and MarkDirty after writing. Null
  /// for a context that was attached.
  uint8_t* GetData() const;
  size_t GetStride() const;
  long GetPixelWidth() const;
  long GetPixelHeight() const;
  void Flush();
  void MarkDirty();

  /// A value that object drawing keeps here: pixels for each document unit.
  double GetZoomFactor() const { return m_dZoomFactor; }
  void SetZoomFactor(double factor) { m_dZoomFactor = factor; }

  /// Dots per inch, for the pictures that are made of the surface.
  void SetResolution(long dotsPerInch) { m_nResolution = dotsPerInch; }

  // State
  void Save();
  void Restore();
  /// What is scaled to nothing isn't seen; Restore brings the drawing back.
  void Translate(double dx, double dy);
  void Zoom(double sx, double sy);
  void Rotate(double degrees);
  /// Where points may lie, in the coordinates of now: the surface and much around it. Outlines that
  /// run far beyond can bring cairo down.
  JOV_Rect<double> GetReach() const;
  /// 0 winding, 1 even-odd, as after Create.
  void SetFillRule(int rule);
  /// Back to laying colours over what is there.
  void ResetOperator();
  /// What is painted takes the place of what is there, however clear it is.
  void SetReplacing(bool bReplacing);
  void SetLineWidth(double width);
  /// 0 butt, 1 round, 2 square
  void SetLineCap(int cap);
  /// 0 miter, 1 round, 2 bevel
  void SetLineJoin(int join);
  void SetMiterLimit(double limit);
  void SetDash(const double* lengths, int count);
  /// 0 solid, 1 dotted
  void SetLineStyle(int style);

  // Colour of what is drawn next
  void SetColor(uint32_t packed) { SetColorAlpha(packed, 1); }
  void SetColorAlpha(uint32_t packed, double alpha);
  void SetColorValue(const JOV_Color& color) { SetColorRGBA(color, 1); }
  void SetColorRGBA(const JOV_Color& color, double alpha);
  void SetGray(int level) { SetColor(uint32_t(level & 0xFF) * 0x010101u); }

  // Paths
  void MoveTo(double x, double y);
  void LineTo(double x, double y);
  void CurveTo(double x1, double y1, double x2, double y2, double x3, double y3);
  /// Sets the dashes of the whole path too.
  void DashedLineTo(double x, double y, double length);
  void ClosePath();
  void AddRect(double x, double y, double width, double height);
  void AddRect(const JOV_Rect<double>& rect);
  void AddCircle(double cx, double cy, double radius);
  void AddRoundRect(const JOV_Rect<double>& rect, double radius);
  void Fill(bool bKeepPath = false);
  void Stroke(bool bKeepPath = false);
  void Clip(bool bKeepPath = false);
  void SaveAndClip(bool bKeepPath = false);
  void RestoreClip() { Restore(); }
  void ClipRect(double x, double y, double width, double height);

  enum GradientFlags : int { kKeepPath = 1, kLuminanceAsAlpha = 2 };
  /// Fills the path with a gradient.
  void SetGradient(const JOV_VektGradient& gradient, int flags = 0, double alpha = 1);

  // The whole surface
  void Clear();
  /// Paints over everything; the colour stays set.
  void Erase(uint32_t packed);
  void EraseColor(const JOV_Color& color);
  /// Replaces every pixel, alpha included.
  void EraseAlpha(uint32_t packed, double alpha);
  /// Draws the content through a mask: it shows where the mask's drawing is opaque.
  void DrawMasked(const std::function<void()>& mask, const std::function<void()>& content);

  // Rectangles; the colour stays set
  void FillRect(const JOV_Rect<double>& rect, uint32_t packed, double alpha = 1);
  void FillRect(const JOV_Rect<double>& rect, const JOV_Color& color, double alpha = 1);
  void FrameRect(const JOV_Rect<double>& rect, uint32_t packed);
  void FrameRect(const JOV_Rect<double>& rect, const JOV_Color& color);
  void FillRoundRect(const JOV_Rect<double>& rect, uint32_t packed, double radius);
  void FillRoundRect(const JOV_Rect<double>& rect, const JOV_Color& color, double radius);

  // Text, in the colour that is set
  void SetFont(const JOV_FontDescription& font) { m_font = font; }
  /// One line from a point on its baseline.
  void TextOut(std::string_view text, double x, double y);
  /// One line whose baseline is the rectangle's bottom edge: left (0), centred (1) or right (2).
  void DrawText(std::string_view text, const JOV_Rect<double>& rect, int alignment);
  /// As many lines as its width asks for, centred in its height.
  void DrawTextInRect(std::string_view text, const JOV_Rect<double>& rect, int alignment);
  /// The size of the drawn letters, in whole pixels and one to spare.
  void GetTextExtent(std::string_view text, long& width, long& height);

  // Pictures
  /// Replaces the surface's pixels by the picture's, whatever transform or clip is set.
  void DrawImage(const JOV_Image& image, long x, long y);
  void DrawImageRect(const JOV_Image& image, const JOV_Rect<long>& source, long x, long y);
  /// Lays the picture over what is there, stretched to the rectangle.
  void PaintImage(const JOV_Image& image, const JOV_Rect<double>& rect, double alpha = 1);
  /// On the main thread only, as the program's own pictures are drawn by the desktop's toolkit.
  void DrawIcon(const JOV_Icon& icon, const JOV_Rect<double>& rect);
  /// The surface's pixels as a 32-bit picture, as they are or with straight colours.
  bool CopyToImage(JOV_Image& image);
  JOV_Image CreateImage();

  // From this surface to another context
  void BlitTo(JOV_GfxContext2d& target, double x, double y, double alpha = 1);
  void BlitRectTo(JOV_GfxContext2d& target, double x, double y, double sourceX, double sourceY,
                  double width, double height);
  /// Stretched where the sizes differ.
  void BlitRectToRect(const JOV_Rect<double>& source, JOV_GfxContext2d& target,
                      const JOV_Rect<double>& destination);

  /// Writes the surface as a PNG file.
  bool SaveImage(const JOV_Path& path);
  /// A PNG file in memory of the surface, fitted into a box; empty when that fails.
  std::string EncodeImage(long maxWidth, long maxHeight);

 private:
  struct Release {
    void operator()(cairo_t* cairo) const;
    void operator()(cairo_surface_t* surface) const;
  };

  std::unique_ptr<cairo_surface_t, Release> m_pSurface;  // none when attached
  std::unique_ptr<cairo_t, Release> m_pCairo;
  JOV_Rect<long> m_rect;
  Surface m_type = kArgb32;
  double m_dScale = 1;
  double m_dZoomFactor = 1;
  long m_nResolution = 96;
  JOV_FontDescription m_font;
};
