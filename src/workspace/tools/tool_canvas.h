#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "foundation/point.h"
#include "foundation/rect.h"
#include "workspace/tools/cursors.h"
#include "workspace/tools/tool_id.h"

class JOV_GfxContext2d;
class JOV_VektObject;
class JOV_VektToolUI;
class Workspace;

/// The canvas as tools, commands and dialogs see it. Points of the document are in inches, those of
/// the view in logical pixels from the canvas's top left corner.
///
///     void OnMouseDown(const ToolMouse& mouse) override {
///       m_Step.emplace(m_Workspace, kMoveText);
///       m_Canvas.LiftSelection(true);
///     }
///     void OnMouseMove(const ToolMouse& mouse) override {
///       m_Workspace.GetSelection()->SetPosition(...);
///       m_Canvas.InvalidateOverlay();
///     }
///
/// It draws three layers, each kept until it is out of date: the mat, the page, and the overlay
/// with everything that follows the pointer. The first two follow the workspace's notifications.
class ToolCanvas {
 public:
  virtual Workspace& GetWorkspace() const = 0;

  // Places

  virtual JOV_Point<double> ViewToDocument(JOV_Point<double> view) const = 0;
  virtual JOV_Point<double> DocumentToView(JOV_Point<double> inches) const = 0;
  JOV_Rect<double> DocumentRectToView(const JOV_Rect<double>& inches) const {
    const JOV_Point<double> from = DocumentToView({inches.left, inches.top});
    const JOV_Point<double> to = DocumentToView({inches.right, inches.bottom});
    return {from.x, from.y, to.x, to.y};
  }
  /// From now on the context draws in document units, as objects do. Save it before.
  virtual void ApplyViewTransform(JOV_GfxContext2d& context) const = 0;
  /// What is in sight beside the rulers, in pixels.
  virtual JOV_Rect<double> GetViewRect() const = 0;
  JOV_Point<double> GetViewCentre() const { return ViewToDocument(GetViewRect().Center()); }
  /// The middle of what is seen of the mat, and a quarter into it: where new things are put.
  virtual JOV_Point<double> GetVisibleMatCentre() const = 0;
  virtual JOV_Point<double> GetPlacementPoint() const = 0;
  /// In pixels.
  virtual JOV_Point<double> GetLastMousePosition() const = 0;

  // Zoom and scroll; 1 is 96 pixels to the inch. Each document has its own.

  virtual double GetZoom() const = 0;
  /// With this point of the document in the middle of the view.
  virtual void ZoomAt(double zoom, JOV_Point<double> centre) = 0;
  /// Keeps what lies under this pixel where it is.
  virtual void ZoomAround(double zoom, JOV_Point<double> view) = 0;
  virtual void ZoomToRect(const JOV_Rect<double>& inches) = 0;
  virtual void ZoomToFit() = 0;
  /// By pixels, as far as there is something to see.
  virtual void ScrollBy(double dx, double dy) = 0;

  // Keys and pointer

  virtual unsigned GetModifiers() const = 0;
  virtual bool IsSpaceKeyDown() const = 0;
  /// Until the next call or the next tool.
  virtual void SetCursor(CursorKind kind) = 0;
  /// Brings the keyboard to the canvas.
  virtual void TakeFocus() = 0;

  // Drawing

  /// The mat with what lies on it under the design, as a template: for a tool's DrawOverlay.
  virtual void DrawBackground(JOV_GfxContext2d& context) = 0;
  /// Asks for the tool's DrawOverlay again; no object of the page is drawn for it.
  virtual void InvalidateOverlay() = 0;
  /// Spares drawing the whole page for the next notification: since its root had that change
  /// number, nothing has changed outside the box, which is in document units.
  virtual void InvalidatePagePart(const JOV_Rect<double>& box, int64_t sinceChange) {}
  /// For a drag that changes the selection at every move: what lies below it and above it is drawn
  /// once, and it is drawn between them with the overlay. So is a text whose line is selected, and
  /// a group that clips something selected. CancelToolActions puts it down too.
  ///
  /// With `bLeavesCopy` the page shows the selection as it lies there at this call, too, and what
  /// moves on lies on top. Call it anew at each move, before the objects leave their place.
  virtual void LiftSelection(bool lift, bool bLeavesCopy = false) = 0;

  enum PreviewPlace : int {
    kOverPage = 0,
    kUnderPage = 1,
    kInPlaceOfSelection = 2,
  };
  using PreviewObjects = std::vector<std::shared_ptr<const JOV_VektObject>>;
  /// Shows objects that are on no page, instead of those that were at this place. While there are
  /// any the selection's box is hidden.
  virtual void SetPreviewObjects(PreviewObjects objects, PreviewPlace place = kOverPage) = 0;
  virtual void ClearPreviewObjects() = 0;

  /// The blinking text cursor between two points in inches.
  virtual void ShowTextCursor(JOV_Point<double> from, JOV_Point<double> to) = 0;
  virtual void HideTextCursor() = 0;
  /// The user is about to write. Who has only come to a page with a design chooses tools by their
  /// letters, though a text tool is in hand, until this is called, a text cursor is shown or a tool
  /// is chosen.
  virtual void LetWrite() = 0;

  /// Something that is shown instead of the page, on a mat without grid: see page_previews.h. Tools
  /// hear nothing meanwhile.
  struct Preview {
    std::function<void(JOV_GfxContext2d&)> draw;  // in document units
    bool bLegend = false;                         // of the colours for cutting and drawing
    std::function<void()> onEnd;                  // by EndPreview, or because a tool was chosen
  };
  /// Call it again to show other content; the one before then doesn't hear of an end.
  virtual void ShowPreview(Preview preview) = 0;
  virtual void EndPreview() = 0;
  virtual bool IsPreviewing() const = 0;

  // Tools

  /// Chooses a tool, at once. One that has no row is not chosen.
  virtual void SetTool(ToolId id) = 0;
  /// The one that gets the events, and the chosen one under all temporary ones.
  virtual ToolId GetToolType() const = 0;
  virtual ToolId GetBaseToolType() const = 0;
  /// Null for one that has no row.
  virtual JOV_VektToolUI* GetToolObject(ToolId id) = 0;
  JOV_VektToolUI* GetCurrentTool() { return GetToolObject(GetToolType()); }
  /// Lends the canvas to another tool while a key is held.
  virtual void PushTool(ToolId id) = 0;
  /// Back to the chosen tool.
  virtual void PopTool() = 0;
  bool HasTemporaryTool() const { return GetToolType() != GetBaseToolType(); }
  /// Ends temporary tools and what the chosen one has under way.
  virtual void CancelToolActions() = 0;

 protected:
  ~ToolCanvas() = default;
};
