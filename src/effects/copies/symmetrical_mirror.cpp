/*
 * Mirrors one side of the selected shapes onto the other across an upright or level axis. The
 * dialog owns the settings, and its input preview holds a pointer to them, so dragging the axis
 * writes straight into what RunMirror later reads. After each such write the preview reports a
 * command, by which the dialog learns of the change.
 */
#include "editing/operations/mirror.h"
#include "effects/window/fx_dialog.h"
#include "geometry/units.h"
#include "graphics/gfx_context2d.h"
#include "ui/theme.h"

namespace {

enum MirrorTexts { kSymmetricalMirror = 114126 };
using Point = JOV_Point<double>;

struct SymmetricalMirrorParams {
  int nDirection = MIRROR_OPTIONS::kLeftToRight;
  Point axis;  // inches; the direction says which of the two counts
  bool bAddCenterLine = false;

  // Relies on the order of the directions: those below kTopToBottom have an upright axis and use
  // axis.x, the others use axis.y.
  bool IsUpright() const { return nDirection < MIRROR_OPTIONS::kTopToBottom; }
  bool operator==(const SymmetricalMirrorParams&) const = default;
};

OperationResult RunMirror(Sources sources, const SymmetricalMirrorParams& params,
                          const Cancel& cancel) {
  const double axis = params.IsUpright() ? params.axis.x : params.axis.y;
  return JOV_VektObjectUtilsSymmetricalMirror::Mirror(
      sources, {params.nDirection, axis, params.bAddCenterLine}, cancel);
}

/// Shades the side that goes, and lets the user drag the axis: that reaches the dialog's OnCommand.
class JOV_VektControlSymmetricalMirrorObjectPreviewScrollable
    : public JOV_VektControlObjectPreview {
 public:
  using JOV_VektControlObjectPreview::JOV_VektControlObjectPreview;
  // The pointer is not owned and is followed unchecked when dragging and drawing, so it must be
  // set before either and must stay valid as long as the preview is used.
  void SetParams(SymmetricalMirrorParams& params) { m_pParams = &params; }

 private:
  void OnMouseDown(const JOV_MouseEvent& event) override {
    if (event.nButton != JOV_MouseEvent::kLeft)
      return JOV_VektControlObjectPreview::OnMouseDown(event);
    m_Press = Point(double(event.x), double(event.y));
    // The drag is reckoned from this position and the whole way since the press, so rounding does
    // not add up from move to move.
    m_AxisAtPress = m_pParams->axis;
    m_bDragging = false;
  }

  void OnMouseMove(const JOV_MouseEvent& event) override {
    if (!m_Press) return JOV_VektControlObjectPreview::OnMouseMove(event);
    const Point way = Point(double(event.x), double(event.y)) - *m_Press;
    // A move of up to 2 on both axes still counts as a click and leaves the axis alone. Once
    // passed, the threshold stays passed, even if the pointer returns to its start.
    m_bDragging |= std::max(std::abs(way.x), std::abs(way.y)) > 2;
    if (!m_bDragging) return;
    constexpr double k = kDocumentUnitsPerInch;
    const JOV_Rect<double> box = GetObjectsBounds();
    // The way is in view units and is divided by the scale: at scale 2, a way of 10 is 5 document
    // units. The clamp keeps a dragged axis within the objects, and the result goes back to
    // inches.
    const Point axis = m_AxisAtPress * k + way * (1 / GetView().scale);
    if (m_pParams->IsUpright())
      m_pParams->axis.x = std::clamp(axis.x, box.left, box.right) / k;
    else
      m_pParams->axis.y = std::clamp(axis.y, box.top, box.bottom) / k;
    ReportCommand();
  }

  void OnMouseUp(const JOV_MouseEvent& event) override {
    m_Press.reset();
    JOV_VektControlObjectPreview::OnMouseUp(event);
  }

  void DrawOverlay(JOV_GfxContext2d& context) override {
    const Point axis = GetView().DocumentToView(m_pParams->axis * kDocumentUnitsPerInch);
    const JOV_Rect<double> all = context.GetRect();
    JOV_Rect<double> shade = all;
    // Indexed by nDirection, so the order must match the directions, which must lie in 0 to 3. In
    // a view 400 wide with the axis at 150, direction 0 moves the left edge and shades 150 to 400,
    // direction 1 moves the right edge and shades 0 to 150.
    double* const edges[] = {&shade.left, &shade.right, &shade.top, &shade.bottom};
    // An axis out of view is held 2 beyond the border, where the line, reaching 1 to each side,
    // cannot be seen. The shade then covers the whole view or is empty.
    const double at = std::round(m_pParams->IsUpright() ? std::clamp(axis.x, -2.0, all.right + 2)
                                                        : std::clamp(axis.y, -2.0, all.bottom + 2));
    *edges[m_pParams->nDirection] = at;
    if (!shade.IsEmpty()) context.FillRect(shade, 0x606060u, 0.6);
    context.FillRect(m_pParams->IsUpright() ? JOV_Rect<double>(at - 1, 0, at + 1, all.bottom)
                                            : JOV_Rect<double>(0, at - 1, all.right, at + 1),
                     GetThemeColors().accent);
  }

  SymmetricalMirrorParams* m_pParams = nullptr;
  std::optional<Point> m_Press;
  Point m_AxisAtPress;
  bool m_bDragging = false;
};

class JOV_VektSymmetricalMirrorDialog : public FxDialog<SymmetricalMirrorParams> {
 public:
  explicit JOV_VektSymmetricalMirrorDialog(Workspace& workspace)
      : FxDialog(workspace,
                 {"JOVNS_VektSymmetricalMirrorWindowController", kSymmetricalMirror, kFxUndoName,
                  FxWindow::kAutomatic},
                 RunMirror) {
    // Both coordinates are set, so the axis starts in the middle whichever direction is chosen.
    m_Settings.axis = GetSourceBounds().Center();
    auto& input = UseInputPreview<JOV_VektControlSymmetricalMirrorObjectPreviewScrollable>();
    input.SetParams(m_Settings);
    const auto isUpright = [this] { return m_Settings.IsUpright(); };
    AddChoice('mMir', m_Settings.nDirection);
    AddLength('eCtx', m_Settings.axis.x, {-1e4, 1e4, 0.01, 1, 0.1})
        .WithLabel('sCtx')
        .ShownIf(isUpright);
    AddLength('eCty', m_Settings.axis.y, {-1e4, 1e4, 0.01, 1, 0.1})
        .WithLabel('sCty')
        .ShownIf(std::not_fn(isUpright));
    AddFlag('cCnt', m_Settings.bAddCenterLine);
  }
};

const CommandRows kCommands{{'mOSy', ShowFx<JOV_VektSymmetricalMirrorDialog>, HasShapesSelected}};

}  // namespace
