#pragma once

#include "imaging/vision.h"
#include "workspace/preview/object_preview.h"

/// A photo with four points to drag: the corners of a sheet, or its registration marks.
class JOV_VektControlScanCutPreview : public JOV_VektControlObjectPreview {
 public:
  using JOV_VektControlObjectPreview::JOV_VektControlObjectPreview;

  /// Of the marks, clockwise from the top left.
  static constexpr uint32_t kMarkColors[] = {0x0000FF, 0x00FF00, 0xFF0000, 0xFF00FF};

  /// The photo has to outlast the control, or the next call. The points start inside it.
  void SetPreviewImage(const JOV_Image& photo, bool bMarks);
  /// In the photo's pixels.
  const PhotoCorners& GetPoints() const { return m_Points; }
  void SetPoints(const PhotoCorners& points);
  /// The surroundings of the point that was picked last, pixel for pixel.
  void DrawZoomPreview(JOV_GfxContext2d& context) const;

  JOT_Event<JOV_VektControlScanCutPreview*> m_EventPoint;

  void OnMouseDown(const JOV_MouseEvent& event) override;
  void OnMouseMove(const JOV_MouseEvent& event) override;
  void OnMouseUp(const JOV_MouseEvent& event) override;

 private:
  using Point = JOV_Point<double>;
  struct Drag {
    Point offset;   // from the point to the pointer, in the photo
    Point pointer;  // where it was when the point last followed it
    Point point;
    bool started = false;
  };

  void DrawOverlay(JOV_GfxContext2d& context) override;
  void DrawPoints(JOV_GfxContext2d& context, const JOV_VektObjectPreview& view, double reach) const;

  const JOV_Image* m_pPhoto = nullptr;
  bool m_bMarks = false;
  PhotoCorners m_Points;
  size_t m_nPicked = 0;
  std::optional<Drag> m_Drag;
};

/// The magnifier beside it.
class JOV_VektControlScanCutZoomPreview : public JOV_DrawnControl {
 public:
  JOV_VektControlScanCutZoomPreview(JOV_Dialog* dialog, long id,
                                    JOV_VektControlScanCutPreview& preview);
  void Render(JOV_GfxContext2d& context) override { m_Preview.DrawZoomPreview(context); }

 private:
  void OnPoint(JOV_VektControlScanCutPreview*) { Redraw(); }

  const JOV_VektControlScanCutPreview& m_Preview;
};
