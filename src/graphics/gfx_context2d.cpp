/*
 * Draws paths, text, gradients and pictures with cairo, either on an image surface of its own or
 * on a context lent by somebody else. Create or Attach comes first; until then the calls reach
 * cairo's inert context and have no effect. Coordinates are logical units, which the surface's
 * device scale turns into pixels, while pictures are copied row by row between the surface's byte
 * order and their own. Colour, dash, clip and matrix stay in the cairo context until they are
 * changed or restored, but the path isn't part of what Save keeps.
 */
#include "graphics/gfx_context2d.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <numbers>

#include <cairo.h>

#include "foundation/files/path.h"
#include "foundation/limits.h"
#include "geometry/bezier_curve.h"
#include "graphics/gfx_text.h"
#include "graphics/picture_renderer.h"
#include "imaging/icon.h"
#include "imaging/pixels.h"
#include "imaging/png_image.h"
#include "imaging/sharpen.h"

namespace {

cairo_format_t FormatOf(JOV_GfxContext2d::Surface type) {
  switch (type) {
    case JOV_GfxContext2d::kRgb24:
      return CAIRO_FORMAT_RGB24;
    case JOV_GfxContext2d::kA8:
      return CAIRO_FORMAT_A8;
    default:
      return CAIRO_FORMAT_ARGB32;
  }
}

void AddRectangle(cairo_t* cairo, const JOV_Rect<double>& rect) {
  cairo_rectangle(cairo, rect.left, rect.top, rect.Width(), rect.Height());
}

/// Adds a curve to a path of pixels. cairo strokes a flat curve in one piece, square to the handles
/// at its ends. Where such a handle is short and points elsewhere, only a wedge of the edge is
/// seen. So about a pixel at that end gets a piece of its own.
void AddCurve(cairo_t* cairo, const JOV_BezierCurve& curve, double scale) {
  constexpr double kShort = 0.05;  // of the way between the ends
  // Cairo rounds the start to 1/256 of a pixel, so a handle that lies on it can seem as long.
  constexpr double kRounding = std::numbers::sqrt2 / 512;
  cairo_matrix_t view;
  cairo_get_matrix(cairo, &view);
  // Lengths in real pixels: the matrix turns and scales a distance without moving it, and the
  // device scale, which the matrix doesn't contain, is multiplied in.
  const auto getPixels = [&](JOV_Point<double> way) {
    cairo_matrix_transform_distance(&view, &way.x, &way.y);
    return std::sqrt(way.x * way.x + way.y * way.y) * scale;
  };
  const double way = getPixels(curve.end - curve.start);
  const auto getPiece = [&](JOV_Point<double> handle) {
    // With ends 100 pixels apart the limit is 5: a handle of 2 pixels counts as 4 and is short,
    // one of 3 counts as 9 and is not.
    const double length = getPixels(handle);
    // The longer a handle is in pixels, the finer cairo itself divides the curve beside it.
    const bool isShort = length > kRounding && length * std::max(length, 1.0) < kShort * way;
    // Near an end without a handle the curve covers about 3t² of the way, so this t is one pixel
    // along: 0.058 for a way of 100. The cap of a quarter leaves at least half of the curve to the
    // middle, even when both ends are cut.
    return isShort ? std::min(0.25, 1 / std::sqrt(3 * way)) : 0.0;
  };
  const auto add = [cairo](const JOV_BezierCurve& piece) {
    const auto& [start, control1, control2, end] = piece;
    cairo_curve_to(cairo, control1.x, control1.y, control2.x, control2.y, end.x, end.y);
  };
  const JOV_Point<double> out = curve.control1 - curve.start, in = curve.control2 - curve.end;
  const double first = getPiece(out), last = getPiece(in);
  if (first + last == 0) return add(curve);
  // An end that needs no piece is cut at 0 or 1. Its part then has no length and isn't added
  // below.
  auto [before, middle, after] = curve.GetSegment(first, 1 - last);
  // Handles as short as the pieces would have them are rounded by cairo: they would point
  // elsewhere, and a thick stroke would get a barb at a smooth node.
  const auto getHandle = [&](JOV_Point<double> handle) {
    constexpr double kThird = 1.0 / 3;  // of the piece's pixel
    // Keeps the direction and shortens the handle to a third of a pixel at most. One without
    // length makes the quotient infinite, so the factor stays 1 and the handle stays zero.
    return handle * std::min(1.0, kThird / getPixels(handle));
  };
  before.control1 = curve.start + getHandle(out);
  after.control2 = curve.end + getHandle(in);
  if (first > 0) add(before);
  add(middle);
  if (last > 0) add(after);
}

/// Paints a part of a surface over a rectangle, stretched to it.
void PaintSurface(cairo_t* cairo, cairo_surface_t* surface, const JOV_Rect<double>& source,
                  const JOV_Rect<double>& destination, double alpha) {
  // An empty side would mean dividing by zero, or a matrix that cairo can't invert.
  if (source.IsEmpty() || destination.IsEmpty()) return;
  cairo_save(cairo);
  // Drops the caller's path, which would otherwise become part of the clip. The restore at the end
  // doesn't bring it back.
  cairo_new_path(cairo);
  AddRectangle(cairo, destination);
  cairo_clip(cairo);
  // The call made last acts first on a point. With a source from 10 to 20 and a destination from
  // 100 to 150, 15 becomes 5, then 25, then 125.
  cairo_translate(cairo, destination.left, destination.top);
  cairo_scale(cairo, destination.Width() / source.Width(), destination.Height() / source.Height());
  cairo_translate(cairo, -source.left, -source.top);
  cairo_pattern_t* pattern = cairo_pattern_create_for_surface(surface);
  cairo_pattern_set_extend(pattern, CAIRO_EXTEND_PAD);  // else the edges of a stretched one fade
  cairo_set_source(cairo, pattern);
  // The context holds a reference of its own, so the pattern lives until the restore.
  cairo_pattern_destroy(pattern);
  cairo_paint_with_alpha(cairo, alpha);
  cairo_restore(cairo);
}

/// One row of a picture's pixels as a surface holds them.
void CopyRow(const JOV_Image& image, long x, long y, long count, uint8_t* target) {
  const uint8_t* source = image.GetPixelPtr(x, y);
  if (image.IsPremultiplied())
    pixels::SwapRedAndBlue(source, target, size_t(count));
  else
    pixels::ToSurface(source, image.GetBitsPerPixel(), target, size_t(count));
}

using SurfacePtr = std::unique_ptr<cairo_surface_t, decltype(&cairo_surface_destroy)>;

// The part must lie inside the picture, as its rows are read without a check.
SurfacePtr SurfaceOf(const JOV_Image& image, const JOV_Rect<long>& part) {
  SurfacePtr surface(
      cairo_image_surface_create(CAIRO_FORMAT_ARGB32, int(part.Width()), int(part.Height())),
      cairo_surface_destroy);
  uint8_t* const data = cairo_image_surface_get_data(surface.get());
  // Null when cairo couldn't make the surface, whose status then tells why.
  if (!data) return surface;
  const int stride = cairo_image_surface_get_stride(surface.get());
  for (long y = 0; y < part.Height(); ++y)
    CopyRow(image, part.left, part.top + y, part.Width(), data + y * stride);
  // The rows were written past cairo, which has to be told before it draws from them.
  cairo_surface_mark_dirty(surface.get());
  return surface;
}

/// Breaks a text at its line breaks and where the next word doesn't fit any more.
template <class F>
std::vector<std::string> BreakLines(std::string_view text, F fits) {
  // A line keeps the "\n" that ended it, which tells the next round to begin another one. The
  // first word of a line is taken without asking whether it fits, so a word that is too long gets
  // a line to itself, and an empty text gives one empty line.
  std::vector<std::string> lines;
  while (true) {
    const size_t end = text.find_first_of(" \n");
    const std::string word(text.substr(0, end));
    const bool begins = lines.empty() || lines.back().ends_with('\n');
    if (begins || !fits(lines.back() + ' ' + word))
      lines.push_back(word);
    else
      lines.back() += ' ' + word;
    if (end == std::string_view::npos) return lines;
    if (text[end] == '\n') lines.back() += '\n';
    text.remove_prefix(end + 1);
  }
}

double CountClippedPixels(JOV_GfxContext2d& context) {
  JOV_Rect<double> box;
  context.Save();
  // Without the matrix the clip box comes in the surface's logical units. The scale then counts
  // once for each side: 100 by 50 at scale 2 is 20000 pixels.
  cairo_identity_matrix(context.GetCairo());
  cairo_clip_extents(context.GetCairo(), &box.left, &box.top, &box.right, &box.bottom);
  context.Restore();
  return std::ceil(box.Width() * box.Height() * context.GetScale() * context.GetScale());
}

void Transform(cairo_t* cairo, const cairo_matrix_t& change) {
  cairo_matrix_t now;
  cairo_get_matrix(cairo, &now);
  // The change acts before the matrix that is already there, as with cairo_scale: it applies to
  // what is drawn from now on, in the present coordinates.
  cairo_matrix_multiply(&now, &change, &now);
  cairo_matrix_t inverse = now;
  if (cairo_matrix_invert(&inverse) == CAIRO_STATUS_SUCCESS) {
    cairo_set_matrix(cairo, &now);
  } else {  // cairo would never draw again
    // An empty path as the clip lets nothing through. Zooming by 0 thus hides what follows until
    // the matching Restore, rather than putting the context into a lasting error.
    cairo_new_path(cairo);
    cairo_clip(cairo);
  }
}

}  // namespace

void JOV_GfxContext2d::Release::operator()(cairo_t* cairo) const { cairo_destroy(cairo); }
void JOV_GfxContext2d::Release::operator()(cairo_surface_t* surface) const {
  cairo_surface_destroy(surface);
}

// Surface

bool JOV_GfxContext2d::Create(long width, long height, Surface type, double scale) {
  const JOV_Rect<long> rect{0, 0, std::max(width, 1L), std::max(height, 1L)};
  const bool unchanged = m_pSurface && rect == m_rect && type == m_type && scale == m_dScale;
  if (unchanged && cairo_status(m_pCairo.get()) == CAIRO_STATUS_SUCCESS) return true;

  ReleaseSurface();
  constexpr double kLongestSide = 32767;  // cairo's own limit
  // Rounded up, so that a broken pixel at the edge still has room: 101 units at scale 1.5 take 152
  // pixels.
  const double columns = std::ceil(double(rect.right) * scale);
  const double rows = std::ceil(double(rect.bottom) * scale);
  // Tested as doubles, before the conversion to int could overflow. A scale that is no number
  // fails the first comparison.
  const bool possible = columns >= 1 && rows >= 1 && columns <= kLongestSide &&
                        rows <= kLongestSide && columns * rows <= double(limits::kPixels);
  if (!possible) return false;
  m_pSurface.reset(cairo_image_surface_create(FormatOf(type), int(columns), int(rows)));
  cairo_surface_set_device_scale(m_pSurface.get(), scale, scale);
  m_pCairo.reset(cairo_create(m_pSurface.get()));
  // A context made for a failed surface carries that surface's error, so one check covers both
  // steps.
  if (cairo_status(m_pCairo.get()) != CAIRO_STATUS_SUCCESS) {
    ReleaseSurface();
    return false;
  }
  m_rect = rect;
  m_type = type;
  m_dScale = scale;
  // cairo itself would begin with the winding rule.
  SetFillRule(1);
  return true;
}

// Takes a share in the target, which stays usable after its owner lets go. There is no surface
// then, so the pixel sizes are 0, GetData is null, and blitting or copying from this context does
// nothing.
bool JOV_GfxContext2d::Attach(cairo_t* target, long width, long height) {
  ReleaseSurface();
  if (!target || cairo_status(target) != CAIRO_STATUS_SUCCESS) return false;
  m_pCairo.reset(cairo_reference(target));
  m_rect = {0, 0, width, height};
  SetFillRule(1);
  return true;
}

void JOV_GfxContext2d::ReleaseSurface() {
  m_pCairo.reset();
  m_pSurface.reset();
  m_rect = {};
  m_dScale = 1;
}

// Never null, so the drawing methods need no check of their own.
cairo_t* JOV_GfxContext2d::GetCairo() const {
  return m_pCairo ? m_pCairo.get() : cairo_create(nullptr);  // cairo's inert context, not a new one
}

uint8_t* JOV_GfxContext2d::GetData() const {
  return m_pSurface ? cairo_image_surface_get_data(m_pSurface.get()) : nullptr;
}

size_t JOV_GfxContext2d::GetStride() const {
  return m_pSurface ? size_t(cairo_image_surface_get_stride(m_pSurface.get())) : 0;
}

long JOV_GfxContext2d::GetPixelWidth() const {
  return m_pSurface ? cairo_image_surface_get_width(m_pSurface.get()) : 0;
}

long JOV_GfxContext2d::GetPixelHeight() const {
  return m_pSurface ? cairo_image_surface_get_height(m_pSurface.get()) : 0;
}

// Needed before the pixels are touched directly, as cairo may still have drawing to finish;
// MarkDirty comes after writing them.
void JOV_GfxContext2d::Flush() {
  if (m_pSurface) cairo_surface_flush(m_pSurface.get());
}

void JOV_GfxContext2d::MarkDirty() {
  if (m_pSurface) cairo_surface_mark_dirty(m_pSurface.get());
}

// State

void JOV_GfxContext2d::Save() { cairo_save(GetCairo()); }
void JOV_GfxContext2d::Restore() { cairo_restore(GetCairo()); }
void JOV_GfxContext2d::Translate(double dx, double dy) {
  Transform(GetCairo(), {1, 0, 0, 1, dx, dy});
}
void JOV_GfxContext2d::Zoom(double sx, double sy) { Transform(GetCairo(), {sx, 0, 0, sy, 0, 0}); }
// As y points down, a positive angle turns clockwise to the eye: at 90 degrees the point (1, 0)
// goes to (0, 1).
void JOV_GfxContext2d::Rotate(double degrees) {
  const double angle = degrees * std::numbers::pi / 180;
  Transform(GetCairo(),
            {std::cos(angle), std::sin(angle), -std::sin(angle), std::cos(angle), 0, 0});
}

JOV_Rect<double> JOV_GfxContext2d::GetReach() const {
  constexpr double kReach = 3'000'000;  // device pixels; from 4.19 million on cairo's sums overflow
  cairo_matrix_t m;
  cairo_get_matrix(GetCairo(), &m);
  // The longer of the two axes decides, so that neither goes too far, and the tiny minimum avoids
  // dividing by zero.
  const double factor = std::max({std::hypot(m.xx, m.yx), std::hypot(m.xy, m.yy), 1e-9});
  // At device scale 2 and a zoom of 3 this is 500,000 units to each side of the point that lies on
  // the device's origin.
  const double reach = kReach / (m_dScale * factor);
  double x = 0, y = 0;
  cairo_device_to_user(GetCairo(), &x, &y);
  return {x - reach, y - reach, x + reach, y + reach};
}

// 0 is winding and 1 is even-odd; another number leaves the rule as it is.
void JOV_GfxContext2d::SetFillRule(int rule) {
  if (rule == 0) cairo_set_fill_rule(GetCairo(), CAIRO_FILL_RULE_WINDING);
  if (rule == 1) cairo_set_fill_rule(GetCairo(), CAIRO_FILL_RULE_EVEN_ODD);
}

void JOV_GfxContext2d::SetReplacing(bool bReplacing) {
  // Replacing puts the new colour and its alpha in place of the old, so that a transparent colour
  // erases where blending would change nothing.
  cairo_set_operator(GetCairo(), bReplacing ? CAIRO_OPERATOR_SOURCE : CAIRO_OPERATOR_OVER);
}

void JOV_GfxContext2d::ResetOperator() { cairo_set_operator(GetCairo(), CAIRO_OPERATOR_OVER); }
void JOV_GfxContext2d::SetLineWidth(double width) { cairo_set_line_width(GetCairo(), width); }
void JOV_GfxContext2d::SetLineCap(int cap) {
  // The number is passed on as cairo's own: 0 butt, 1 round, 2 square.
  cairo_set_line_cap(GetCairo(), cairo_line_cap_t(cap));
}
void JOV_GfxContext2d::SetLineJoin(int join) {
  // Here too cairo's numbers count: 0 miter, 1 round, 2 bevel.
  cairo_set_line_join(GetCairo(), cairo_line_join_t(join));
}
void JOV_GfxContext2d::SetMiterLimit(double limit) { cairo_set_miter_limit(GetCairo(), limit); }

void JOV_GfxContext2d::SetDash(const double* lengths, int count) {
  // cairo would draw nothing any more after dashes that can't be.
  const auto isLength = [](double length) { return std::isfinite(length) && length >= 0; };
  const auto isLong = [](double length) { return length > 0; };
  const bool possible = count > 0 && std::all_of(lengths, lengths + count, isLength) &&
                        std::any_of(lengths, lengths + count, isLong);
  // A count of 0 makes the line solid; that is what an impossible pattern such as {0, 0} comes to.
  cairo_set_dash(GetCairo(), lengths, possible ? count : 0, 0);
}

void JOV_GfxContext2d::SetLineStyle(int style) {
  constexpr double kDotted[] = {2, 2};
  // Style 0 is solid and 1 is dotted, while other numbers keep the dashes that are set.
  if (style == 0 || style == 1) SetDash(kDotted, style == 1 ? 2 : 0);
}

void JOV_GfxContext2d::SetColorAlpha(uint32_t packed, double alpha) {
  SetColorRGBA(JOV_Color(packed), alpha);
}

void JOV_GfxContext2d::SetColorRGBA(const JOV_Color& color, double alpha) {
  cairo_set_source_rgba(GetCairo(), color.fRed, color.fGreen, color.fBlue, alpha);
}

// Paths

void JOV_GfxContext2d::MoveTo(double x, double y) { cairo_move_to(GetCairo(), x, y); }
void JOV_GfxContext2d::LineTo(double x, double y) { cairo_line_to(GetCairo(), x, y); }
void JOV_GfxContext2d::CurveTo(double x1, double y1, double x2, double y2, double x3, double y3) {
  cairo_t* const cairo = GetCairo();
  // The division into pieces needs a start point and the scale of an own surface. Without a
  // current point cairo starts the curve at its first control point.
  if (!m_pSurface || !cairo_has_current_point(cairo))
    return cairo_curve_to(cairo, x1, y1, x2, y2, x3, y3);
  JOV_BezierCurve curve{{}, {x1, y1}, {x2, y2}, {x3, y3}};
  cairo_get_current_point(cairo, &curve.start.x, &curve.start.y);
  AddCurve(cairo, curve, m_dScale);
}

// Dashes belong to the stroke and not to the path: they apply to the whole path when it is
// stroked, and stay set for later ones.
void JOV_GfxContext2d::DashedLineTo(double x, double y, double length) {
  const double lengths[] = {length, length};
  SetDash(lengths, 2);
  LineTo(x, y);
}

void JOV_GfxContext2d::ClosePath() { cairo_close_path(GetCairo()); }

void JOV_GfxContext2d::AddRect(double x, double y, double width, double height) {
  cairo_rectangle(GetCairo(), x, y, width, height);
}

void JOV_GfxContext2d::AddRect(const JOV_Rect<double>& rect) { AddRectangle(GetCairo(), rect); }

void JOV_GfxContext2d::AddCircle(double cx, double cy, double radius) {
  // Otherwise cairo would draw a line from the current point to where the arc begins.
  cairo_new_sub_path(GetCairo());
  cairo_arc(GetCairo(), cx, cy, radius, 0, 2 * std::numbers::pi);
}

// Both control points lie on the corner, which makes it squarer than an arc: at radius 8 the
// middle of the curve is 1 from each side, where a circle would be 2.34 away. A radius over half
// the shorter side makes the straight parts run backwards.
void JOV_GfxContext2d::AddRoundRect(const JOV_Rect<double>& rect, double radius) {
  const auto [left, top, right, bottom] = rect;
  MoveTo(left + radius, top);
  LineTo(right - radius, top);
  CurveTo(right, top, right, top, right, top + radius);
  LineTo(right, bottom - radius);
  CurveTo(right, bottom, right, bottom, right - radius, bottom);
  LineTo(left + radius, bottom);
  CurveTo(left, bottom, left, bottom, left, bottom - radius);
  LineTo(left, top + radius);
  CurveTo(left, top, left, top, left + radius, top);
  ClosePath();
}

void JOV_GfxContext2d::Fill(bool bKeepPath) {
  cairo_fill_preserve(GetCairo());
  if (!bKeepPath) cairo_new_path(GetCairo());
}

void JOV_GfxContext2d::Stroke(bool bKeepPath) {
  cairo_stroke_preserve(GetCairo());
  if (!bKeepPath) cairo_new_path(GetCairo());
}

// A clip can only get smaller, as each one is cut with the last. To widen it again, save before
// and restore after.
void JOV_GfxContext2d::Clip(bool bKeepPath) {
  cairo_clip_preserve(GetCairo());
  if (!bKeepPath) cairo_new_path(GetCairo());
}

// The caller owes a Restore, which ends the clip.
void JOV_GfxContext2d::SaveAndClip(bool bKeepPath) {
  Save();
  Clip(bKeepPath);
}

void JOV_GfxContext2d::ClipRect(double x, double y, double width, double height) {
  AddRect(x, y, width, height);
  Clip();
}

// Fills the current path at once, and leaves the colour for later drawing as it was.
void JOV_GfxContext2d::SetGradient(const JOV_VektGradient& gradient, int flags, double alpha) {
  // cairo's pattern matrix leads from the drawing to the pattern, hence the inverse: it takes the
  // stretched gradient back to where its circles are round. The start has to be mapped the same
  // way.
  const Matrix3x3 round = gradient.GetAspectMatrix().Inverse();
  const JOV_Point<double> start = round.Map(gradient.GetPoints().start);
  const JOV_Point<double> end = gradient.GetPoints().end;
  cairo_pattern_t* pattern =
      gradient.GetKind() == JOV_VektGradient::kRadial
          ? cairo_pattern_create_radial(start.x, start.y, gradient.GetStartRadius(), end.x, end.y,
                                        gradient.GetEndRadius())
          : cairo_pattern_create_linear(start.x, start.y, end.x, end.y);
  const cairo_matrix_t matrix{round.m11, round.m12, round.m21, round.m22, round.m31, round.m32};
  cairo_pattern_set_matrix(pattern, &matrix);
  for (const auto& stop : gradient.GetStops()) {
    const JOV_Color color(stop.color.GetPacked());
    // For masks, where cairo looks at nothing but alpha: a bright stop lets more through, and its
    // own opacity is ignored.
    const double opacity = flags & kLuminanceAsAlpha ? color.GetLuminance() : stop.fOpacity;
    cairo_pattern_add_color_stop_rgba(pattern, stop.fOffset, color.fRed, color.fGreen, color.fBlue,
                                      opacity * alpha);
  }
  Save();
  cairo_set_source(GetCairo(), pattern);
  // A kept path survives the Restore below, since cairo doesn't save paths with its state.
  Fill(flags & kKeepPath);
  Restore();
  cairo_pattern_destroy(pattern);
}

// The whole surface

void JOV_GfxContext2d::Clear() { EraseAlpha(0, 0); }

void JOV_GfxContext2d::Erase(uint32_t packed) { EraseColor(JOV_Color(packed)); }

void JOV_GfxContext2d::EraseColor(const JOV_Color& color) {
  SetColorValue(color);
  // Paints with the current operator and inside the clip, so a colour set to replace does so here
  // as well.
  cairo_paint(GetCairo());
}

void JOV_GfxContext2d::EraseAlpha(uint32_t packed, double alpha) {
  Save();
  // Replaces what is there, so that alpha 0 leaves the clipped area transparent instead of
  // unchanged.
  cairo_set_operator(GetCairo(), CAIRO_OPERATOR_SOURCE);
  SetColorAlpha(packed, alpha);
  cairo_paint(GetCairo());
  Restore();
}

// Draws content and mask into layers of their own, then paints the first through the alpha of the
// second. A mask must therefore put its strength into alpha. Both functions have to draw on this
// context, which the layers redirect for the time being.
void JOV_GfxContext2d::DrawMasked(const std::function<void()>& mask,
                                  const std::function<void()>& content) {
  // Masks within masks hold a layer each. Beyond what these may take, the content is only clipped
  // to the mask's box: good enough to look at, but not for a file.
  constexpr double kMostHeld = 1 << 27;
  thread_local double t_heldPixels = 0;
  // A context without a surface counts as 0 and adds nothing to the sum.
  const double pixels = GetData() ? CountClippedPixels(*this) : 0;
  // Two layers of four bytes a pixel: a clip of 1000 by 1000 pixels asks for 8 million bytes. The
  // sum is compared before this mask's share is added, so it counts the masks around this one.
  if (t_heldPixels > kMostHeld || !limits::HasRoom(uint64_t(2 * 4 * pixels))) {
    limits::Refuse();
    return content();
  }
  t_heldPixels += pixels;
  // Gives the pixels back on any way out, even by an exception. A shared_ptr calls its deleter for
  // a null pointer too, which a unique_ptr wouldn't.
  const std::shared_ptr<void> release(nullptr, [pixels](void*) { t_heldPixels -= pixels; });
  const auto drawLayer = [this](const std::function<void()>& draw) {
    cairo_push_group(GetCairo());
    draw();
    return std::unique_ptr<cairo_pattern_t, decltype(&cairo_pattern_destroy)>(
        cairo_pop_group(GetCairo()), cairo_pattern_destroy);
  };
  Save();
  const auto source = drawLayer(content), through = drawLayer(mask);
  cairo_set_source(GetCairo(), source.get());
  if (limits::Step(0)) cairo_mask(GetCairo(), through.get());
  Restore();
}

// Rectangles

void JOV_GfxContext2d::FillRect(const JOV_Rect<double>& rect, uint32_t packed, double alpha) {
  FillRect(rect, JOV_Color(packed), alpha);
}

void JOV_GfxContext2d::FillRect(const JOV_Rect<double>& rect, const JOV_Color& color,
                                double alpha) {
  SetColorRGBA(color, alpha);
  AddRect(rect);
  Fill();
}

void JOV_GfxContext2d::FrameRect(const JOV_Rect<double>& rect, uint32_t packed) {
  FrameRect(rect, JOV_Color(packed));
}

void JOV_GfxContext2d::FrameRect(const JOV_Rect<double>& rect, const JOV_Color& color) {
  SetColorValue(color);
  // The stroke is centred on the edge, so half of the line's width lies outside the rectangle.
  AddRect(rect);
  Stroke();
}

void JOV_GfxContext2d::FillRoundRect(const JOV_Rect<double>& rect, uint32_t packed, double radius) {
  FillRoundRect(rect, JOV_Color(packed), radius);
}

void JOV_GfxContext2d::FillRoundRect(const JOV_Rect<double>& rect, const JOV_Color& color,
                                     double radius) {
  SetColorValue(color);
  AddRoundRect(rect, radius);
  Fill();
}

// Text

void JOV_GfxContext2d::TextOut(std::string_view text, double x, double y) {
  MoveTo(x, y);
  gfx_text::Show(GetCairo(), m_font, text);
  // Removes the current point, from which the next path would otherwise go on.
  cairo_new_path(GetCairo());
}

void JOV_GfxContext2d::DrawText(std::string_view text, const JOV_Rect<double>& rect,
                                int alignment) {
  double x = rect.left;
  if (alignment != 0) {
    // Goes by the visible ink rather than the advance. With a rectangle from 0 to 100 and ink from
    // 2 to 42, the text starts at 58 for the right side and at 28 for the middle. Alignment 0
    // skips this and starts the pen at the left edge.
    const JOV_Rect<double> ink = gfx_text::Measure(GetCairo(), m_font, text).ink;
    x = rect.right - ink.right;
    if (alignment == 1) x = rect.Center().x - ink.Center().x;
  }
  TextOut(text, x, rect.bottom);
}

void JOV_GfxContext2d::DrawTextInRect(std::string_view text, const JOV_Rect<double>& rect,
                                      int alignment) {
  const std::vector<std::string> lines = BreakLines(text, [&](const std::string& line) {
    return gfx_text::Measure(GetCairo(), m_font, line).ink.right <= rect.Width();
  });
  const auto [ascent, descent] = gfx_text::MeasureHeight(GetCairo(), m_font);
  const double lineHeight = ascent + descent;
  // Centres the block of lines: around 50, with an ascent of 9 and a descent of 3, two lines have
  // their baselines at 47 and 59. Lines that are too many stick out above and below alike, since
  // nothing is clipped.
  double baseline = rect.Center().y - lineHeight * double(lines.size()) / 2 + ascent;
  for (const std::string& line : lines) {
    DrawText(line, {rect.left, rect.top, rect.right, baseline}, alignment);
    baseline += lineHeight;
  }
}

void JOV_GfxContext2d::GetTextExtent(std::string_view text, long& width, long& height) {
  const JOV_Rect<double> ink = gfx_text::Measure(GetCairo(), m_font, text).ink;
  // Cut down to whole numbers after adding 1, so the ink always fits: 10.2 gives 11, and so does
  // 10.
  width = long(ink.Width() + 1);
  height = long(ink.Height() + 1);
}

// Pictures

void JOV_GfxContext2d::DrawImage(const JOV_Image& image, long x, long y) {
  DrawImageRect(image, image.GetRect(), x, y);
}

// Puts pixels straight onto the surface, whatever matrix, clip and operator are set. PaintImage is
// the one that respects matrix and clip.
void JOV_GfxContext2d::DrawImageRect(const JOV_Image& image, const JOV_Rect<long>& source, long x,
                                     long y) {
  const JOV_Rect<long> part = Intersect(source, image.GetRect());
  // The way from the picture to the surface. With a source that begins at 10 and x at -4 it is
  // -14, so column 0 of the surface shows column 14 of the picture.
  const long dx = x - source.left, dy = y - source.top;
  const JOV_Rect<long> area = Intersect(part.Moved(dx, dy), m_rect);
  if (image.IsEmpty() || area.IsEmpty()) return;

  // At scale 1 a unit is a pixel of four bytes, and the rows can be copied directly. A surface of
  // alpha alone has one byte each and takes the longer way.
  if (m_pSurface && m_dScale == 1 && m_type != kA8) {
    Flush();
    for (long row = area.top; row < area.bottom; ++row)
      CopyRow(image, area.left - dx, row - dy, area.Width(),
              GetData() + size_t(row) * GetStride() + size_t(area.left) * 4);
    MarkDirty();
    return;
  }
  Save();
  cairo_identity_matrix(GetCairo());
  // The direct copy above knows no clip either, so both ways give the same result.
  cairo_reset_clip(GetCairo());
  cairo_set_operator(GetCairo(), CAIRO_OPERATOR_SOURCE);
  PaintSurface(GetCairo(), SurfaceOf(image, area.Moved(-dx, -dy)).get(),
               JOV_Rect<long>(0, 0, area.Width(), area.Height()), area, 1);
  Restore();
}

void JOV_GfxContext2d::PaintImage(const JOV_Image& image, const JOV_Rect<double>& rect,
                                  double alpha) {
  if (image.IsEmpty()) return;
  constexpr long kLongestSide = 32000;  // cairo shows nothing of longer ones
  if (std::max(image.GetWidth(), image.GetHeight()) > kLongestSide) {
    JOV_Image smaller;
    // The copy is meant to fit the limit, so the inner call paints it and goes no deeper. If it
    // can't be made, nothing is drawn.
    if (image.ResizeInto(smaller, kLongestSide, kLongestSide, true))
      PaintImage(smaller, rect, alpha);
    return;
  }
  PaintSurface(GetCairo(), SurfaceOf(image, image.GetRect()).get(), image.GetRect(), rect, alpha);
}

void JOV_GfxContext2d::DrawIcon(const JOV_Icon& icon, const JOV_Rect<double>& rect) {
  // An icon with pixels of its own is stretched to the rectangle. One with just a name is rendered
  // at the size in device pixels, so 16 units at scale 2 give a sharp picture of 32.
  if (!icon.GetImage().IsEmpty()) return PaintImage(icon.GetImage(), rect);
  if (icon.IsEmpty() || rect.IsEmpty()) return;
  const JOV_Image picture = RenderPicture(icon.GetName(), std::lround(rect.Width() * m_dScale),
                                          std::lround(rect.Height() * m_dScale), m_dScale);
  PaintImage(picture, rect);
}

bool JOV_GfxContext2d::CopyToImage(JOV_Image& image) {
  const int bytes = m_type == kA8 ? 1 : 4;
  if (!m_pSurface || !image.Create(GetPixelWidth(), GetPixelHeight(), bytes * 8)) return false;
  // Drawing that cairo still holds back would be missing from the rows read below.
  Flush();
  for (long y = 0; y < image.GetHeight(); ++y) {
    // Row by row, as the stride can be longer than a row's pixels.
    const uint8_t* row = GetData() + size_t(y) * GetStride();
    if (bytes == 1)
      std::memcpy(image.GetPixelPtr(0, y), row, image.GetRowBytes());
    else
      pixels::SwapRedAndBlue(row, image.GetPixelPtr(0, y), size_t(image.GetWidth()));
  }
  // cairo leaves the fourth byte of this format undefined, so it can't serve as alpha.
  if (m_type == kRgb24) image.SetAlpha(1);
  image.SetPremultiplied(m_type == kArgb32);
  image.SetResolution(m_nResolution, m_nResolution);
  return true;
}

JOV_Image JOV_GfxContext2d::CreateImage() {
  JOV_Image image;
  // If the copy fails, for instance on an attached context, the picture comes back without the
  // surface's pixels.
  if (CopyToImage(image)) image.Unpremultiply();
  return image;
}

void JOV_GfxContext2d::BlitTo(JOV_GfxContext2d& target, double x, double y, double alpha) {
  // In logical units, which fit because the surface carries its scale along: 100 units at scale 2
  // cover 200 pixels, and they still cover 100 units of the target.
  const JOV_Rect<double> rect = m_rect;
  if (m_pSurface) PaintSurface(target.GetCairo(), m_pSurface.get(), rect, rect.Moved(x, y), alpha);
}

void JOV_GfxContext2d::BlitRectTo(JOV_GfxContext2d& target, double x, double y, double sourceX,
                                  double sourceY, double width, double height) {
  BlitRectToRect({sourceX, sourceY, sourceX + width, sourceY + height}, target,
                 {x, y, x + width, y + height});
}

void JOV_GfxContext2d::BlitRectToRect(const JOV_Rect<double>& source, JOV_GfxContext2d& target,
                                      const JOV_Rect<double>& destination) {
  if (m_pSurface) PaintSurface(target.GetCairo(), m_pSurface.get(), source, destination, 1);
}

// False when there is no surface, when encoding yields nothing, or when the file can't be written.
bool JOV_GfxContext2d::SaveImage(const JOV_Path& path) {
  JOV_Image image;
  if (!CopyToImage(image)) return false;
  const std::string bytes = JOV_ImagePng::WritePngMemory(image);
  return !bytes.empty() && path.WriteFile(bytes, true);
}

std::string JOV_GfxContext2d::EncodeImage(long maxWidth, long maxHeight) {
  JOV_Image image;
  if (!CopyToImage(image)) return {};
  const JOV_Point<long> size =
      JOV_Image::FitSize(image.GetWidth(), image.GetHeight(), maxWidth, maxHeight);
  // A picture that already has the fitted size is encoded as it is. Sharpening follows a change of
  // size alone, to bring back the edges that resampling softens.
  if (size.x != image.GetWidth() || size.y != image.GetHeight()) {
    if (!image.Resize(size.x, size.y, false)) return {};
    for (int pass = 0; pass < 3; ++pass) SharpenImage(image);
  }
  return JOV_ImagePng::WritePngMemory(image);
}
