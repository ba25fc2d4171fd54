/*
 * Paints small letters by copying pixels that were drawn once. DrawByStamp first turns away the
 * letters that stamps don't suit, then makes a key from the letter's shape, look and place within
 * a pixel, and draws a stamp only when that key is new. The stamps belong to one thread and one
 * zoom. After a false return nothing has been painted, so the letter still has to be drawn in the
 * ordinary way.
 */
#include "document/text/glyph_stamps.h"

#include <bit>
#include <unordered_map>

#include "document/drawing/draw_flags.h"
#include "document/drawing/pixel_grid.h"
#include "document/objects/object_defaults.h"
#include "document/text/glyph.h"
#include "graphics/gfx_context2d.h"

namespace {

using Point = JOV_Point<double>;

constexpr unsigned kOnWorkspace = kDrawStroke | kDrawFill | kDrawFaded | kDrawBareCuts;
constexpr size_t kLongText = 1000, kMostStamps = 4000;
constexpr double kLargestSide = 64;

struct Stamp {
  JOV_GfxContext2d pixels;
  Point corner;  // from the pixel in which the letter's origin lies
};

/// Those of one zoom.
struct Stamps {
  double zoom = 0;
  std::unordered_map<uint64_t, Stamp> byLook;
};

// Each value is widened to a double and its bits are mixed in, so the order of the calls counts.
class Fingerprint {
 public:
  template <class... Values>
  void Add(Values... values) {
    ((m_nSum = std::rotl(m_nSum ^ std::bit_cast<uint64_t>(double(values)), 29) * kOdd), ...);
  }
  void AddColor(const JOV_Color& color) { Add(color.fRed, color.fGreen, color.fBlue); }
  uint64_t Get() const { return m_nSum; }

 private:
  // Being odd, the factor can be undone modulo 2^64, so a step never brings two different sums
  // together.
  static constexpr uint64_t kOdd = 0x9E3779B97F4A7C15;
  uint64_t m_nSum = 1;
};

// This has to stay in line with GetFingerprint: gradients, dashes, attachments and blend modes
// aren't in the key, so a letter with one of them would get the stamp of a letter without.
bool IsPlain(const JOV_VektObjectGlyph& glyph) {
  const JOV_VektAppearance& look = glyph.GetAppearance();
  return glyph.IsVisible() && glyph.GetRecord().glyph_type == TextKind::kPlain &&
         (look.fillType == FillType::kColor || look.fillType == FillType::kNone) &&
         look.style == ObjectStyle::kNormal && look.blendMode == BlendMode::kNormal &&
         !glyph.GetAttachment() && !glyph.GetDashSettings();
}

/// Of all that its pixels depend on.
uint64_t GetFingerprint(const JOV_VektObjectGlyph& glyph, const Matrix3x3& toPixels, Point part) {
  const JOV_VektAppearance& look = glyph.GetAppearance();
  Fingerprint print;
  // The shift is left out but for its part within a pixel, so that equal letters at different
  // places share a stamp.
  print.Add(toPixels.m11, toPixels.m12, toPixels.m21, toPixels.m22, part.x, part.y);
  print.Add(look.fillType, look.fillAlpha, look.fillRule, look.strokeType, look.strokeAlpha);
  print.Add(look.strokeWidth, look.strokeCap, look.strokeJoin, look.miterLimit);
  print.Add(GetObjectDefaults().workspaceFillAlpha, GetObjectDefaults().fillOpenPaths);
  print.AddColor(look.fillColor);
  print.AddColor(look.GetStrokeColor());
  for (const auto& path : glyph.GetOwnPaths().GetPaths()) {
    // The count marks where one path stops and the next begins.
    print.Add(path->IsClosed(), path->GetNodeCount());
    for (const JOV_VektPoint& node : path->GetNodes()) print.Add(node.m_dBaseX, node.m_dBaseY);
  }
  return print.Get();
}

}  // namespace

bool DrawByStamp(const JOV_VektObjectGlyph& glyph, JOV_GfxContext2d& context, unsigned flags) {
  if (flags != kOnWorkspace || !glyph.GetParent() ||
      glyph.GetParent()->GetChildren().size() < kLongText || glyph.GetOwnPaths().IsEmpty() ||
      !IsPlain(glyph))
    return false;
  const std::optional<PixelGrid> grid = PixelGrid::Of(context);
  if (!grid) return false;
  const double scale = context.GetScale(), zoom = grid->GetZoom();
  const JOV_Rect<double> box = glyph.GetBounds();
  const JOV_VektAppearance& look = glyph.GetAppearance();
  const double stroke = look.strokeType == StrokeType::kNone ? 0 : look.strokeWidth * zoom + scale;
  // A miter reaches out by half the stroke times its limit. Width 1, zoom 2, scale 1 and limit 4
  // give a stroke of 3 and a margin of 7, so a box 20 long takes 54 pixels and passes, while one
  // of 26 takes 66 and doesn't.
  const double margin = stroke / 2 * std::max(look.miterLimit, 2.0) + 1;
  if (std::max(box.Width(), box.Height()) * zoom + 2 * margin > kLargestSide) return false;

  const Matrix3x3 full = glyph.GetFullTransform();
  const auto [pixel, part] = grid->Find({full.m31, full.m32});

  thread_local Stamps stamps;
  // The key holds the stroke width in document units, so at another zoom the same key could stand
  // for a thicker line.
  if (std::exchange(stamps.zoom, zoom) != zoom) stamps.byLook.clear();
  const uint64_t key = GetFingerprint(glyph, full * Matrix3x3::Scale(zoom, zoom), part);
  // When full, the store still serves the looks it has but takes no new ones.
  if (stamps.byLook.size() >= kMostStamps && !stamps.byLook.contains(key)) return false;
  Stamp& stamp = stamps.byLook[key];
  if (!stamp.pixels.IsValid()) {
    // Brings the origin to `part`. With an origin at 10.1, zoom 2, pixel 20 and part 0.25, the
    // shift is -19.95; a box from 9 with margin 1 then has its corner at -3 and is copied to 17.
    const Point shift = part - Point(full.m31, full.m32) * zoom;
    stamp.corner = {std::floor(box.left * zoom + shift.x - margin),
                    std::floor(box.top * zoom + shift.y - margin)};
    // One of the two extra pixels makes up for the fraction that is cut off, the other for
    // rounding the corner down.
    stamp.pixels.Create(long(box.Width() * zoom + 2 * margin) + 2,
                        long(box.Height() * zoom + 2 * margin) + 2);
    stamp.pixels.Translate(shift.x - stamp.corner.x, shift.y - stamp.corner.y);
    stamp.pixels.Zoom(zoom, zoom);
    stamp.pixels.SetZoomFactor(context.GetZoomFactor());
    glyph.JOV_VektObject::Draw(stamp.pixels, flags);
  }
  grid->Copy(stamp.pixels, pixel + stamp.corner);
  return true;
}
