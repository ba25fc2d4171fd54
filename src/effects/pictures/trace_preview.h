#pragma once

#include "effects/pictures/trace_task.h"
#include "workspace/preview/object_preview.h"
#include "workspace/tools/overlay.h"

/// The picture of the trace window, with the pixels that will be traced and the outlines over it.
/// Its document units are the picture's pixels. Here the user crops, paints into the prepared
/// picture and picks a colour; the first two reach the dialog's OnCommand.
class JOV_VektControlAutotrace4Preview : public JOV_VektControlObjectPreview {
 public:
  /// It shows both as they are at each Refresh, and edits the crop and the pixels.
  JOV_VektControlAutotrace4Preview(JOV_Dialog* dialog, long id, JOV_TraceBitmapSettings& settings,
                                   JOV_Image& prepared);

  void SetSourceImage(std::shared_ptr<const TraceSource> source);
  void SetTracedObject(TracedOutlines outlines);
  void Refresh();

  enum Mode { kLook, kCrop, kPaint, kPick };
  void SetInteractionMode(Mode mode);

  long m_nBrushSize = 10;  // pixels of the prepared picture
  bool m_bPaintsBackground = false;
  std::vector<MaskStroke> m_Mask;  // all that was painted
  /// While the pointer moves, and once more at the press, with no colour beside the picture.
  std::function<void(std::optional<uint32_t> color, bool bHover)> m_OnColorPicked;

  void OnMouseDown(const JOV_MouseEvent& event) override;
  void OnMouseMove(const JOV_MouseEvent& event) override;
  void OnMouseUp(const JOV_MouseEvent& event) override;
  void OnMouseLeave() override;

 private:
  using Point = JOV_Point<double>;
  struct Drag {
    Point start;  // in the control
    JOV_Rect<long> crop;
    overlay::Handle handle = overlay::kNoHandle;  // none for the whole crop, and for painting
    bool hasMoved = false;
  };

  void DrawOverlay(JOV_GfxContext2d& context) override;
  void DrawLayers(JOV_GfxContext2d& context) const;
  void DrawPrepared(JOV_GfxContext2d& context) const;
  JOV_Rect<double> ToView(const JOV_Rect<double>& pixels) const;
  /// Pixels of the prepared picture for each of the source.
  double GetEnlargement() const;
  std::optional<uint32_t> GetColorAt(Point pointer) const;
  void Paint(Point from, Point to);
  void DragCrop(Point pointer);

  JOV_TraceBitmapSettings& m_Settings;
  JOV_Image& m_Prepared;
  std::shared_ptr<const TraceSource> m_pSource;
  TracedOutlines m_Outlines;
  Mode m_nMode = kLook;
  std::optional<Drag> m_Drag;
  std::optional<Point> m_Pointer;

  JOV_GfxContext2d m_Layers;  // all but the brush and the crop, as last drawn
  std::optional<JOV_Rect<double>> m_DrawnPlace;
};
