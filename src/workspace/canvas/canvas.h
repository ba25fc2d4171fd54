#pragma once

#include <array>
#include <optional>
#include <set>

#include "foundation/event.h"
#include "platform/timer.h"
#include "ui/controls/scroll_view.h"
#include "workspace/canvas/guide_drag.h"
#include "workspace/canvas/tool_stack.h"
#include "workspace/subscription.h"

class JOV_VektData;

/// The canvas: the current page on its mat. Others know it as ToolCanvas. Its sources are
/// canvas.cpp for zoom and scrolling, canvas_layers.cpp for what is drawn, and canvas_input.cpp for
/// the way of mouse and keys to the tools.
///
/// Zoom and the point in the middle of the view are the document's; all else follows from them.
class JOV_VektControlMatUI final : public JOV_ControlScrollViewContent, public ToolCanvas {
 public:
  JOV_VektControlMatUI(JOV_Dialog* dialog, long id, Workspace& workspace);
  ~JOV_VektControlMatUI() override;

  /// The user asks for a menu at this pixel.
  JOT_Event<JOV_Point<long>> m_EventContextMenu;

  /// True when the command is done without ending the tool's action.
  bool OfferCommand(long code);
  /// A PNG file of what is shown, 240 pixels at most.
  std::string EncodePreviewImage() { return m_PageLayer.EncodeImage(240, 240); }
  /// Writes the mat's and the page's layer into a folder, for diagnosis.
  bool DumpLayers(const JOV_Path& folder);

  // ToolCanvas
  Workspace& GetWorkspace() const override { return m_Workspace; }
  JOV_Point<double> ViewToDocument(JOV_Point<double> view) const override;
  JOV_Point<double> DocumentToView(JOV_Point<double> inches) const override;
  void ApplyViewTransform(JOV_GfxContext2d& context) const override;
  JOV_Rect<double> GetViewRect() const override;
  JOV_Point<double> GetVisibleMatCentre() const override;
  JOV_Point<double> GetPlacementPoint() const override;
  JOV_Point<double> GetLastMousePosition() const override { return m_Pointer; }
  double GetZoom() const override { return GetViewport().fZoom; }
  void ZoomAt(double zoom, JOV_Point<double> centre) override;
  void ZoomAround(double zoom, JOV_Point<double> view) override;
  void ZoomToRect(const JOV_Rect<double>& inches) override;
  void ZoomToFit() override;
  void ScrollBy(double dx, double dy) override;
  unsigned GetModifiers() const override { return m_nModifiers; }
  bool IsSpaceKeyDown() const override { return m_bSpace; }
  void SetCursor(CursorKind kind) override;
  void TakeFocus() override { SetFocus(); }
  void DrawBackground(JOV_GfxContext2d& context) override;
  void InvalidateOverlay() override { Redraw(); }
  void InvalidatePagePart(const JOV_Rect<double>& box, int64_t sinceChange) override;
  void LiftSelection(bool lift, bool bLeavesCopy = false) override;
  void SetPreviewObjects(PreviewObjects objects, PreviewPlace place) override;
  void ClearPreviewObjects() override;
  void ShowTextCursor(JOV_Point<double> from, JOV_Point<double> to) override;
  void HideTextCursor() override;
  void LetWrite() override { m_nTextFound.reset(); }
  void ShowPreview(Preview preview) override;
  void EndPreview() override;
  bool IsPreviewing() const override { return m_Preview.has_value(); }
  void SetTool(ToolId id) override;
  ToolId GetToolType() const override { return m_Tools.GetTop(); }
  ToolId GetBaseToolType() const override { return m_Tools.GetBase(); }
  JOV_VektToolUI* GetToolObject(ToolId id) override { return m_Tools.Find(id); }
  void PushTool(ToolId id) override;
  void PopTool() override;
  void CancelToolActions() override;

  // JOV_ControlScrollViewContent
  void Render(JOV_GfxContext2d& context) override;
  void GetContentSize(long& width, long& height) const override;
  void OnScrollPosChanged() override;
  void OnSize(long width, long height) override;
  void OnMouseDown(const JOV_MouseEvent& event) override;
  void OnMouseMove(const JOV_MouseEvent& event) override;
  void OnMouseUp(const JOV_MouseEvent& event) override;
  void OnMouseLeave() override;
  void OnContextMenu(long x, long y) override;
  bool OnWheel(const JOV_WheelEvent& event) override;
  void OnGesture(const JOV_GestureEvent& event) override;
  bool ClaimsKey(const JOV_KeyEvent& event) const override;
  bool OnKeyDown(const JOV_KeyEvent& event) override;
  void OnKeyUp(const JOV_KeyEvent& event) override;
  void OnModifiersChanged(unsigned modifiers) override;
  void OnTextInput(const std::string& text) override;
  void OnComposing() override;
  std::optional<JOV_Rect<long>> GetTextCaret() const override;
  void OnDrop(const JOV_DropEvent& event) override;

 private:
  using Point = JOV_Point<double>;
  using Rect = JOV_Rect<double>;
  /// What the held mouse button is doing.
  enum class Track { kNone, kTool, kGuide, kPan };

  void OnCreate() override;
  void OnChanged(unsigned changes);

  // Zoom and scrolling
  Viewport GetViewport() const;
  /// What can be scrolled to, in pixels from the cutting area's corner.
  Rect GetScrollExtent() const;
  void SetView(double zoom, Point centre);
  void FollowDocument();
  void UpdateScrollBars();
  Point GetPointOfVisibleMat(double share) const;

  // Layers
  void InvalidatePage();
  /// Draws what is out of date of the kept ones.
  void UpdateLayers();
  void DrawMatLayer(const Viewport& view);
  /// Within a rectangle of pixels.
  void DrawPageLayer(const Viewport& view, const Rect& part);
  void DrawPage(const Viewport& view, const Rect& part);
  void DrawMarks(JOV_GfxContext2d& context) const;
  bool LeavesOutSelection() const;
  /// The selection where the page leaves it out, and what lies above it.
  void DrawLifted(JOV_GfxContext2d& context, const Viewport& view);
  void DrawOverlay(JOV_GfxContext2d& context, const Viewport& view);
  void DrawSelection(JOV_GfxContext2d& context, const Viewport& view);
  void DrawPreviewObjects(JOV_GfxContext2d& context, PreviewPlace place) const;
  std::optional<Rect> GetSelectionViewRect() const;

  // Tools
  /// Makes the current page's tool the chosen one. Null when no tool may hear anything now.
  JOV_VektToolUI* ActivateTool();
  void ShowToolStatus();
  void ShowTool();
  /// Letters and Return are for a text, and don't choose tools.
  bool Writes() const;
  int64_t GetSelectedText() const;
  void ShowToolCursor();
  void UpdateTemporaryTools();
  ToolMouse GetMouse() const;
  bool IsOnRuler() const;

  Workspace& m_Workspace;

  Rect m_Extent;  // as the scroll bars know it
  bool m_bSettingBars = false;
  JOV_Point<double> m_BarsSize;  // the canvas's, when the scroll bars were set
  std::set<int64_t> m_Fitted;    // the documents that have not been zoomed or scrolled since a fit
  int64_t m_nDocument = 0;
  Point m_MatSize;  // of that document, as it was shown last

  JOV_GfxContext2d m_MatLayer;
  JOV_GfxContext2d m_PageLayer;
  JOV_GfxContext2d m_AboveLayer;  // what lies above a lifted selection, if anything does
  Viewport m_Drawn;               // both are of this view, on this colour
  uint32_t m_nDrawnDesk = 0;
  bool m_bMatStale = true;
  // The page's change number up to which its layer is right, but for the stale part; and the one
  // whose notification therefore needs no drawing.
  int64_t m_nDrawnChange = -1;
  int64_t m_nSparedChange = -1;
  Rect m_StalePart;  // in document units
  bool m_bPageStale = true;
  bool m_bLifted = false;
  bool m_bLeavesCopy = false;
  bool m_bInPlace = false;  // the page layer ends below what is lifted
  std::array<PreviewObjects, 3> m_PreviewObjects;
  std::optional<Preview> m_Preview;
  std::optional<std::pair<Point, Point>> m_Caret;
  bool m_bCaretLit = false;
  platform::Timer m_Blink;

  ToolStack m_Tools;
  std::pair<int64_t, int64_t> m_ToolPage;  // the document and page that they work on
  CursorKind m_nToolCursor = CursorKind::kArrow;
  Track m_nTrack = Track::kNone;
  std::optional<GuideDrag> m_GuideDrag;
  bool m_bDeletesSelection = false;  // the menu that a right press opens
  Point m_Pointer;
  bool m_bPointerInside = false;
  unsigned m_nModifiers = 0;
  bool m_bSpace = false;
  /// Who has come to a page with a design, and has done nothing for a text since, has found this
  /// one selected there, or none (0).
  std::optional<int64_t> m_nTextFound;
  double m_fGestureZoom = 1;

  Subscription m_Subscription;
};
