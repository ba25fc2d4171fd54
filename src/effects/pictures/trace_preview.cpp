/*
 * Shows a source picture under its prepared pixels and traced outlines, and turns the mouse into
 * crop changes, mask strokes or picked colours, depending on the mode. DrawLayers fills the cache
 * m_Layers, then DrawOverlay copies it and adds the crop and the brush. Redraw alone reuses the
 * cache, so a change to the layers needs Refresh. Crop and strokes go straight into the settings
 * and prepared picture taken by reference, followed by ReportCommand.
 */
#include "effects/pictures/trace_preview.h"

#include "ui/theme.h"

namespace {

using Preview = JOV_VektControlAutotrace4Preview;
using Point = JOV_Point<double>;

enum TracePreviewTexts : unsigned { kNoPictureText = 123403 };

constexpr uint32_t kPaper = 0xFFFFFF, kClearGrey = 0xE6E6E6;
constexpr uint32_t kTraced = 0x5AFF5A, kTracedInCrop = 0x00FF00;

Point ToPoint(const JOV_MouseEvent& event) { return {double(event.x), double(event.y)}; }

/// What each value of the prepared picture is shown as.
std::array<uint32_t, 256> GetShownColors(const JOV_Image& prepared,
                                         const JOV_TraceBitmapSettings& settings, bool isCropped) {
  std::array<uint32_t, 256> colors;
  colors.fill(kPaper);
  const JOV_ImagePalette& palette = prepared.GetPalette();
  // Without a palette, values below 128 show as traced: a painted foreground of 50 turns green, a
  // background of 240 stays paper.
  if (palette.empty()) std::fill_n(colors.begin(), 128, isCropped ? kTracedInCrop : kTraced);
  for (size_t i = 0; i < palette.size(); ++i)
    if (settings.abColorEnabled[i]) colors[i] = palette[i].GetPacked();
  return colors;
}

}  // namespace

Preview::JOV_VektControlAutotrace4Preview(JOV_Dialog* dialog, long id,
                                          JOV_TraceBitmapSettings& settings, JOV_Image& prepared)
    : JOV_VektControlObjectPreview(dialog, id), m_Settings(settings), m_Prepared(prepared) {}

// The source must not be null, since its size is read at once. Strokes and a running drag are
// dropped because they are measured on the former picture.
void Preview::SetSourceImage(std::shared_ptr<const TraceSource> source) {
  m_pSource = std::move(source);
  m_Mask.clear();
  m_Drag.reset();
  const JOV_Rect<double> box = m_pSource->image.GetRect();
  const double margin = std::max(box.right, box.bottom) / 40;  // for the crop's handles
  SetArea({-margin, -margin, box.right + margin, box.bottom + margin});
  EnableZoom(true);
  SetTracedObject({});
}

void Preview::SetTracedObject(TracedOutlines outlines) {
  m_Outlines = std::move(outlines);
  Refresh();
}

void Preview::Refresh() {
  // An empty m_DrawnPlace equals no place, so the next DrawOverlay rebuilds the layers even if the
  // view stands still.
  m_DrawnPlace.reset();
  Redraw();
}

void Preview::SetInteractionMode(Mode mode) {
  m_nMode = mode;
  m_Drag.reset();
  SetCursor({mode == kPaint || mode == kPick ? JOV_Cursor::kCross : JOV_Cursor::kArrow});
  // kPick leaves out the prepared pixels and outlines, so a new mode needs new layers.
  Refresh();
}

JOV_Rect<double> Preview::ToView(const JOV_Rect<double>& pixels) const {
  const Point from = GetView().DocumentToView({pixels.left, pixels.top});
  const Point to = GetView().DocumentToView({pixels.right, pixels.bottom});
  return {from.x, from.y, to.x, to.y};
}

// With a source 1000 wide and a prepared picture 2000 wide this is 2, so a brush of 10 covers 5
// source pixels.
double Preview::GetEnlargement() const {
  return double(m_Prepared.GetWidth()) / double(m_pSource->image.GetWidth());
}

// Drawing

void Preview::DrawOverlay(JOV_GfxContext2d& context) {
  if (!m_pSource) {
    context.SetColorAlpha(GetThemeColors().text, 0.7);
    context.SetFont({.dSize = 14});
    return context.DrawTextInRect(JOV_String(kNoPictureText), context.GetRect(), 1);
  }
  const JOV_Rect<double> place = ToView(m_pSource->image.GetRect());
  if (m_DrawnPlace != place || m_Layers.GetRect() != context.GetRect() ||
      m_Layers.GetScale() != context.GetScale()) {
    m_Layers.Create(context.GetWidth(), context.GetHeight(), context.kArgb32, context.GetScale());
    DrawLayers(m_Layers);
    m_DrawnPlace = place;
  }
  m_Layers.BlitTo(context, 0, 0);

  const JOV_Rect<double> crop = ToView(m_Settings.rcCrop);
  if (m_nMode == kCrop) {
    overlay::DrawCropOverlay(context, crop, m_Drag ? m_Drag->handle : overlay::kNoHandle);
  } else if (crop != place) {
    context.AddRect(Intersect(place, context.GetReach()));
    context.AddRect(Intersect(crop, context.GetReach()));
    context.SetColorAlpha(0x404040, 0.5);
    context.Fill();
  }
  if (m_nMode == kPaint && m_Pointer && !m_Prepared.IsEmpty()) {
    const Point pixel = GetView().ViewToDocument(*m_Pointer) * GetEnlargement();
    // GetBrush rounds to whole prepared pixels, as it does for a stroke, so the frame shows what a
    // click would fill.
    const JOV_Rect<double> brush = GetBrush(pixel, double(m_nBrushSize));
    context.FrameRect(ToView(brush / GetEnlargement()), 0u);
  }
}

void Preview::DrawLayers(JOV_GfxContext2d& context) const {
  const JOV_Rect<double> box = m_pSource->image.GetRect();
  context.Clear();
  context.FillRect(Intersect(ToView(box), context.GetReach()), kClearGrey);
  const JOV_VektObjectPreview view = GetView();
  const auto paint = [&](const JOV_VektPicture& picture) {
    // A picture may be smaller than the source: outlines drawn 2048 wide for a source of 4096 are
    // painted at twice the view's scale.
    const double scale = view.scale * box.right / double(picture.GetWidth());
    picture.Paint(context, Matrix3x3::Affine(scale, 0, 0, scale, view.origin.x, view.origin.y), 1);
  };
  paint(*m_pSource->picture);
  if (m_nMode == kPick) return;
  if (!m_Prepared.IsEmpty()) DrawPrepared(context);
  if (m_Outlines.picture) paint(*m_Outlines.picture);
  if (!m_Outlines.object) return;
  const JOV_Color red = JOV_Color::kRed;
  const unsigned nodes = m_Settings.bPreviewOption ? kDrawNodes | kDrawSmallNodes : 0u;
  context.Save();
  view.ApplyTo(context);
  m_Outlines.object->Draw(context, kDrawStroke | kDrawStrokeColor | kDrawHairline | nodes, nullptr,
                          &red);
  context.Restore();
}

// One look into it for each pixel of the screen, however large it is.
void Preview::DrawPrepared(JOV_GfxContext2d& context) const {
  const JOV_Rect<double> place = ToView(m_pSource->image.GetRect());
  const JOV_Rect<double> seen = Intersect(place, JOV_Rect<double>(context.GetRect()));
  JOV_Image shown;
  if (!shown.Create(std::lround(seen.Width() * context.GetScale()),
                    std::lround(seen.Height() * context.GetScale()), 24))
    return;
  const double step = double(m_Prepared.GetWidth()) / place.Width();
  const auto sample = [&](double start, long pixel, long length) {
    // Looks at the middle of a screen pixel: with start 0, scale 1 and step 2, pixel 10 gives (10
    // + 0.5) * 2 = 21. The limit keeps rounding at the far edge inside the picture.
    return std::min(long((start + (double(pixel) + 0.5) / context.GetScale()) * step), length - 1);
  };
  const auto colors =
      GetShownColors(m_Prepared, m_Settings, m_Settings.rcCrop != m_pSource->image.GetRect());
  uint8_t* output = shown.GetData();
  for (long y = 0; y < shown.GetHeight(); ++y) {
    const uint8_t* row =
        m_Prepared.GetPixelPtr(0, sample(seen.top - place.top, y, m_Prepared.GetHeight()));
    for (long x = 0; x < shown.GetWidth(); ++x) {
      const uint32_t color = colors[row[sample(seen.left - place.left, x, m_Prepared.GetWidth())]];
      for (const int shift : {0, 8, 16}) *output++ = uint8_t(color >> shift);
    }
  }
  // A fade of 75 paints the prepared pixels at 0.25 over the source.
  context.PaintImage(shown, seen, 1 - double(m_Settings.nImageFade) / 100);
}

// The mouse

std::optional<uint32_t> Preview::GetColorAt(Point pointer) const {
  const Point pixel = GetView().ViewToDocument(pointer);
  uint32_t color = 0;
  // A plain cast instead of floor would turn -0.3 into 0 and find a colour just outside the
  // picture.
  if (!m_pSource->image.GetPixel(long(std::floor(pixel.x)), long(std::floor(pixel.y)), color))
    return std::nullopt;
  return color & 0xFFFFFF;
}

void Preview::Paint(Point from, Point to) {
  if (m_Prepared.IsEmpty()) return;
  const JOV_VektObjectPreview view = GetView();
  // Kept in source pixels, so TraceTask can paint the stroke again into a picture prepared at
  // another size.
  m_Mask.push_back({view.ViewToDocument(from), view.ViewToDocument(to),
                    double(m_nBrushSize) / GetEnlargement(), m_bPaintsBackground});
  m_Mask.back().PaintInto(m_Prepared, GetEnlargement());
  ReportCommand();
}

void Preview::DragCrop(Point pointer) {
  constexpr double kSlack = 3;
  // Measured from the press and applied to the crop as it was then, so rounding doesn't add up
  // over many moves.
  const Point way = pointer - m_Drag->start;
  m_Drag->hasMoved |= std::abs(way.x) > kSlack || std::abs(way.y) > kSlack;
  if (!m_Drag->hasMoved) return;
  const auto move = [&](long& low, long& high, int side, double by, long length) {
    const long shift = std::lround(by / GetView().scale);
    if (m_Drag->handle == overlay::kNoHandle) {
      // The whole crop keeps its size and stops at the borders: 100 to 300 in a width of 1000 can
      // move by -100 to 700. It must already lie inside, or the clamp's bounds would be reversed.
      const long allowed = std::clamp(shift, -low, length - high);
      low += allowed;
      high += allowed;
    } else if (side != 0) {
      long& edge = side < 0 ? low : high;
      edge = std::clamp(edge + shift, 0L, length);
      // An edge may pass the other: low 100 moved by 250 with high 300 gives 350, swapped to 300
      // and 350.
      if (low > high) std::swap(low, high);
    }
  };
  JOV_Rect<long> crop = m_Drag->crop;
  const JOV_Point<int> sides = overlay::GetHandleSides(m_Drag->handle);
  move(crop.left, crop.right, sides.x, way.x, m_pSource->image.GetWidth());
  move(crop.top, crop.bottom, sides.y, way.y, m_pSource->image.GetHeight());
  // When the edges meet, the last crop that wasn't empty stays.
  if (crop.IsEmpty() || crop == m_Settings.rcCrop) return;
  m_Settings.rcCrop = crop;
  ReportCommand();
}

void Preview::OnMouseDown(const JOV_MouseEvent& event) {
  if (!m_pSource || m_nMode == kLook || event.nButton != JOV_MouseEvent::kLeft)
    return JOV_VektControlObjectPreview::OnMouseDown(event);
  const Point pointer = *(m_Pointer = ToPoint(event));
  if (m_nMode == kPick) return m_OnColorPicked(GetColorAt(pointer), false);
  if (m_nMode == kPaint) {
    // An empty Drag marks the button as held, which OnMouseMove needs to go on painting.
    m_Drag = Drag{};
    return Paint(pointer, pointer);
  }
  const JOV_Rect<double> box = ToView(m_Settings.rcCrop);
  const overlay::Handle handle = HitTestHandles(box, pointer, overlay::GripStyle::kSquares).handle;
  if (handle != overlay::kNoHandle || box.Contains(pointer))
    m_Drag = Drag{pointer, m_Settings.rcCrop, handle};
  Redraw();
}

void Preview::OnMouseMove(const JOV_MouseEvent& event) {
  JOV_VektControlObjectPreview::OnMouseMove(event);
  if (!m_pSource) return;
  // The former position becomes the start of the next stroke, so quick moves leave no gaps.
  const Point pointer = ToPoint(event), last = std::exchange(m_Pointer, pointer).value_or(pointer);
  if (m_nMode == kPick) m_OnColorPicked(GetColorAt(pointer), true);
  if (m_nMode == kCrop && m_Drag) DragCrop(pointer);
  if (m_nMode == kPaint) m_Drag ? Paint(last, pointer) : Redraw();
}

void Preview::OnMouseUp(const JOV_MouseEvent& event) {
  JOV_VektControlObjectPreview::OnMouseUp(event);
  m_Drag.reset();
  Redraw();
}

void Preview::OnMouseLeave() {
  // A drag keeps the last position, so a stroke goes on from there if moves still arrive.
  if (!m_Drag) m_Pointer.reset();
  Redraw();
}
