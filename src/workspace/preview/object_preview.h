#pragma once

#include <memory>
#include <optional>
#include <span>
#include <vector>

#include "document/drawing/draw_flags.h"
#include "document/paths/path.h"
#include "document/tiling.h"
#include "foundation/event.h"
#include "ui/controls/scroll_view.h"

class JOV_VektObject;

/// How document units lie on the pixels of a preview.
struct JOV_VektObjectPreview {
  double scale = 1;          // pixels for each document unit
  JOV_Point<double> origin;  // the pixel at which the document's (0, 0) lies

  /// The box as large as the rectangle has room for, in its middle. A side without length counts as
  /// an inch.
  static JOV_VektObjectPreview Fit(const JOV_Rect<double>& box, const JOV_Rect<double>& rect);

  JOV_Point<double> DocumentToView(JOV_Point<double> point) const { return point * scale + origin; }
  JOV_Point<double> ViewToDocument(JOV_Point<double> pixel) const {
    return (pixel - origin) * (1 / scale);
  }
  /// The context's coordinates are document units from here on, and its lines one pixel wide.
  void ApplyTo(JOV_GfxContext2d& context) const;
};

/// The edges of tiles, with those that aren't cut darkened and the overlaps dashed, into a context
/// whose coordinates are document units.
void DrawTiles(JOV_GfxContext2d& context, const JOV_VektTilingData& tiling, long highlighted = -1);

/// What a window shows of its result: objects, a picture, or both, fitted into the control.
///
///     JOV_VektControlObjectPreview m_Preview{this, 'uPrv'};  // on a JOVNS_DrawnView
///     m_Preview.SetObjects(objects);
///
/// It keeps copies of what it shows. With EnableZoom the wheel zooms and dragging pans; for scroll
/// bars put it into a scroll view. A window that draws over the objects or takes the mouse derives
/// from it: Redraw then costs DrawOverlay and one copy of the pixels.
class JOV_VektControlObjectPreview : public JOV_ControlScrollViewContent {
 public:
  JOV_VektControlObjectPreview(JOV_Dialog* dialog, long id);
  ~JOV_VektControlObjectPreview() override;

  enum Grid { kNoGrid, kFineGrid, kInchGrid };
  struct Look {
    unsigned drawFlags = kDrawStroke | kDrawFill;
    JOV_Color fill;  // where the flags ask for them
    JOV_Color stroke;
    uint32_t background = 0xFFFFFF;
    Grid grid = kFineGrid;
    uint32_t gridColor = 0xEEEEEE;
    bool realSize = false;  // centred, but never fitted

    /// Artwork with thin lines, on a ground that shows white, too.
    static Look Artwork(std::span<const JOV_VektObject* const> objects);
    /// Thin red lines; with the nodes for a window about paths.
    static Look Outlines(bool bNodes = false);
    /// On grey, so that white and transparent parts of a picture differ.
    static Look Picture();
    /// One colour in its real size, as it is cut out of light or dark material.
    static Look Material(bool bDark);
  };
  void SetLook(const Look& look);

  /// In place of those that were shown. The view is fitted anew unless the user has zoomed.
  void SetObjects(const std::vector<JOV_VektObject*>& objects);
  void SetObjects(std::vector<std::unique_ptr<JOV_VektObject>> objects);
  const std::vector<std::unique_ptr<JOV_VektObject>>& GetObjects() const { return m_vObjects; }
  /// Around those that are seen, in document units.
  JOV_Rect<double> GetObjectsBounds() const { return m_rcObjects; }
  /// Lies under the objects. Each pixel is a document unit from (0, 0) on, and the picture is never
  /// fitted larger than that.
  void ShowPicture(JOV_Image picture);
  /// Drawn over the objects, and fitted in their place. Null for none.
  void SetTilingData(const JOV_VektTilingData* tiling, long highlighted = -1);
  /// What is fitted, whatever is shown; all zeros to go back to that.
  void SetArea(const JOV_Rect<double>& area);
  /// One path over the objects; null for none.
  void HighlightPath(const JOV_VektPath* path, uint32_t color = 0x0000FF);
  void Clear();

  void EnableZoom(bool bEnable);
  enum ZoomMode { kFitWidth = 0, kFit = 1, kZoomIn = 3, kZoomOut = 4, kRealSize = 5 };
  /// About the middle of the view. The step is in pixels for each document unit.
  void Zoom(ZoomMode mode, double step = 0.1);
  void ZoomToBox(const JOV_Rect<double>& box);
  /// As it is now; for overlays and the mouse.
  JOV_VektObjectPreview GetView() const;

  /// For owners that render their picture for the control's size.
  JOT_Event<JOV_VektControlObjectPreview*> m_EventSize;

  void Render(JOV_GfxContext2d& context) override;
  void GetContentSize(long& width, long& height) const override;
  void OnSize(long width, long height) override;
  void OnScrollPosChanged() override;
  void OnMouseDown(const JOV_MouseEvent& event) override;
  void OnMouseMove(const JOV_MouseEvent& event) override;
  void OnMouseUp(const JOV_MouseEvent& event) override;
  bool OnWheel(const JOV_WheelEvent& event) override;

 protected:
  /// Over everything else, in the control's pixels.
  virtual void DrawOverlay(JOV_GfxContext2d& context) {}

 private:
  JOV_Rect<double> GetViewRect() const;
  JOV_Rect<double> GetArea() const;
  JOV_VektObjectPreview GetFittedView() const;
  /// As near to it as leaves the area in sight.
  void SetView(JOV_VektObjectPreview view);
  void ZoomTo(double scale, JOV_Point<double> fixed);
  void OnContentChanged();
  void DrawGrid(JOV_GfxContext2d& context, const JOV_VektObjectPreview& view) const;
  void DrawContent(JOV_GfxContext2d& context, const JOV_VektObjectPreview& view) const;

  Look m_Look;
  std::vector<std::unique_ptr<JOV_VektObject>> m_vObjects;
  JOV_Rect<double> m_rcObjects;
  std::shared_ptr<const class JOV_VektPicture> m_pPicture;
  JOV_Rect<double> m_rcPicture;
  std::optional<JOV_VektTilingData> m_Tiling;
  long m_nHighlightedTile = -1;
  std::optional<JOV_VektPath> m_Highlight;
  uint32_t m_nHighlightColor = 0;
  JOV_Rect<double> m_rcArea;

  bool m_bZoomable = false;
  bool m_bScrolling = false;                    // the scroll view is being told the position
  std::optional<JOV_VektObjectPreview> m_View;  // none while it is fitted
  std::optional<JOV_Point<double>> m_Grip;      // the pointer, while it pans

  JOV_GfxContext2d m_Content;  // background and objects, as last drawn
  std::optional<JOV_VektObjectPreview> m_DrawnView;
};
