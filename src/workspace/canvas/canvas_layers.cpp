/*
 * Draws the canvas from two kept layers and an overlay. The mat layer holds desk, mat and rulers;
 * the page layer starts as a copy of it and adds the design or a preview, so a stale mat makes the
 * page stale too. Render brings both up to date, copies the page layer out and draws over it what
 * changes often: guides, selection, caret and the tool's own marks. While objects are lifted,
 * DrawPage leaves them out and DrawLifted puts them back at each redraw, with m_AboveLayer holding
 * what lies over them. Changes to lifting, previews and page content set the stale flags that
 * UpdateLayers consumes.
 */
#include <span>

#include "document/current_cutter.h"
#include "document/data.h"
#include "document/drawing/draw_flags.h"
#include "document/drawing/drawing_patience.h"
#include "document/objects/artwork.h"
#include "document/objects/canvas_object.h"
#include "document/pages/page.h"
#include "geometry/plane.h"
#include "geometry/units.h"
#include "ui/theme.h"
#include "workspace/canvas/canvas.h"
#include "workspace/canvas/mat_drawing.h"
#include "workspace/canvas/page_drawing.h"
#include "workspace/canvas/page_previews.h"
#include "workspace/settings/app_settings.h"
#include "workspace/tools/overlay.h"
#include "workspace/workspace.h"

namespace {

constexpr int kBlinkMilliseconds = 500;
constexpr size_t kMostNodesBetween = 20000;  // with more, what moves lies on top of all

// Plain is for previews: a grid spacing of 0 and no cake circles leave the mat without its aids.
MatPicture GetMatPicture(const JOV_VektData& data, const JOV_VektAppSettings& settings,
                         bool plain) {
  MatPicture mat{.style = GetMatStyle(GetCurrentCutter()),
                 .size = data.GetMatSizeOriented(),
                 .material = data.GetMaterialSizeOriented(),
                 .cutArea = data.GetCutAreaOriented(),
                 .origin = data.GetCutterOriginPoint(),
                 .bTurned = data.GetOrientation() == JOV_VektData::kVertical,
                 .nUnit = data.GetUnits(),
                 .fGridSpacing = settings.show_grid && !plain ? settings.user_grid_hdistance : 0,
                 .nGridSubdivisions = settings.user_grid_hsubdivisions,
                 .bCakeCircles = settings.show_mat_cake_circles && !plain};
  if (settings.m_bShowPageColor)
    mat.style.colors.inner = data.GetCurrentPage()->GetColor().GetPacked();
  return mat;
}

using Objects = std::span<const JOV_VektObject* const>;

/// They would be drawn anew at each move, as would the rest of a clip in which something moves.
bool AreManyBetween(Objects middle) {
  size_t nodes = 0;
  // Selected objects are not counted, since they are drawn at each move in either case; the limit
  // is on what would be added to them.
  const auto count = [&nodes](const JOV_VektObject& object) {
    if (!object.IsSelected()) nodes += object.GetPathList().TotalNodeCount();
  };
  for (const JOV_VektObject* piece : middle) piece->VisitTree(count);
  return nodes > kMostNodesBetween;
}

/// What lies under all that is selected, what lies over it, and the rest.
struct Parts {
  Objects below, middle, above;
};

// For pieces a to e with b and d selected, below is a, middle is b, c, d and above is e. With
// nothing selected, all lie below and the other two are empty. The spans point into the pieces, so
// the caller has to keep those alive.
Parts DivideAtSelection(const Pieces& pieces) {
  const auto isSelected = [](const JOV_VektObject* piece) { return HoldsSelected(*piece); };
  const auto from = std::ranges::find_if(pieces, isSelected);
  const auto to = std::find_if(pieces.rbegin(), std::reverse_iterator(from), isSelected).base();
  return {{pieces.begin(), from}, {from, to}, {to, pieces.end()}};
}

/// A template may cover the whole mat, and only what lies on the mat is cut.
void DrawMatEdge(JOV_GfxContext2d& context, JOV_Point<double> inches) {
  // The length of one pixel in document units: at a zoom factor of 2 it is 0.5, and the dashes of
  // 6 and 4 pixels become 3 and 2 units long.
  const double pixel = 1 / context.GetZoomFactor();
  const double dashes[] = {6 * pixel, 4 * pixel};
  context.Save();
  context.SetColor(GetThemeColors().accent);
  context.SetLineWidth(pixel);
  context.SetDash(dashes, 2);
  context.AddRect(
      JOV_Rect<double>(0, 0, inches.x * kDocumentUnitsPerInch, inches.y * kDocumentUnitsPerInch));
  context.Stroke();
  context.Restore();
}

/// Black, and beside it white: one of them is seen on whatever lies there.
void DrawCaret(JOV_GfxContext2d& context, JOV_Point<double> from, JOV_Point<double> to) {
  const JOV_Point<double> way = to - from;
  // The white line goes a pixel across the caret's main direction: below a caret that lies flat,
  // to the right of one that stands.
  const JOV_Point<double> aside =
      std::abs(way.x) > std::abs(way.y) ? JOV_Point(0.0, 1.0) : JOV_Point(1.0, 0.0);
  overlay::DrawLine(context, from, to, false, 0);
  overlay::DrawLine(context, from + aside, to + aside, false, 0xFFFFFF);
}

/// What lies under the design, and so under its preview too.
void DrawPageCanvas(JOV_GfxContext2d& context, const JOV_VektPage& page) {
  if (page.GetCanvasObject() && page.IsCanvasVisible()) {
    page.GetCanvasObject()->Draw(context, kDrawFill | kDrawStroke);
    DrawMatEdge(context, page.GetData()->GetMatSizeOriented());
  }
  if (page.GetScanImage()) page.GetScanImage()->Draw(context, kDrawFill | kDrawStroke);
}

}  // namespace

void JOV_VektControlMatUI::Render(JOV_GfxContext2d& context) {
  if (!m_Workspace.GetCurrentPage()) return context.Erase(GetThemeColors().desk);

  // Compared before Create gives the layer the new scale, or the change would go unnoticed.
  m_bMatStale |= context.GetScale() != m_MatLayer.GetScale();
  for (JOV_GfxContext2d* layer : {&m_MatLayer, &m_PageLayer})
    layer->Create(context.GetWidth(), context.GetHeight(), JOV_GfxContext2d::kRgb24,
                  context.GetScale());
  UpdateLayers();
  m_PageLayer.BlitTo(context, 0, 0);
  DrawOverlay(context, m_Drawn);
}

void JOV_VektControlMatUI::UpdateLayers() {
  const Viewport view = GetViewport();
  const uint32_t desk = GetThemeColors().desk;
  m_bMatStale |= view != m_Drawn || desk != m_nDrawnDesk;
  m_Drawn = view;
  m_nDrawnDesk = desk;
  // The mat comes first because DrawMatLayer marks the page stale, which is tested next.
  if (std::exchange(m_bMatStale, false)) DrawMatLayer(view);
  // Taken out even when the whole page is drawn, since that covers the part as well.
  const Rect part = std::exchange(m_StalePart, {}), whole = m_PageLayer.GetRect();
  if (std::exchange(m_bPageStale, false)) {
    DrawPageLayer(view, whole);
    m_nDrawnChange = m_Workspace.GetCurrentPage()->GetRoot().GetChangeNumber();
  } else if (part != Rect{}) {
    // Four pixels are whole ones of the screen at every usual density.
    const auto down = [](double x) { return 4 * std::floor(x / 4 - 0.5); };
    const Point from = view.ToView(Point(part.left, part.top) * (1 / kDocumentUnitsPerInch));
    const Point to = view.ToView(Point(part.right, part.bottom) * (1 / kDocumentUnitsPerInch));
    // Left and top are rounded down to a multiple of 4 and right and bottom up, with at least 2
    // pixels to spare for edges that blur: from 9 to 13 becomes 4 to 16. Negating twice turns
    // rounding down into rounding up.
    DrawPageLayer(view, Intersect(whole, {down(from.x), down(from.y), -down(-to.x), -down(-to.y)}));
  }
}

void JOV_VektControlMatUI::InvalidatePage() {
  m_bPageStale = true;
  Redraw();
}

// Asks for a redraw of one box instead of the page. The box accounts for changes after
// sinceChange, so it will do if the layer stands at exactly that number. Drawn at 12, a call with
// 12 is taken and, if the root is now at 13, the next one must come with 13.
void JOV_VektControlMatUI::InvalidatePagePart(const Rect& box, int64_t sinceChange) {
  // Registration marks follow the whole design.
  if (sinceChange != m_nDrawnChange || m_Workspace.GetSettings().m_bShowRegMarks) return;
  m_nSparedChange = m_nDrawnChange = m_Workspace.GetCurrentPage()->GetRoot().GetChangeNumber();
  // Several parts may come in before the next drawing, so they are joined rather than replaced.
  m_StalePart = Unite(m_StalePart, box);
  Redraw();
}

void JOV_VektControlMatUI::DrawMatLayer(const Viewport& view) {
  const JOV_VektData& data = *m_Workspace.GetCurrentData();
  const JOV_VektAppSettings& settings = m_Workspace.GetSettings();
  m_MatLayer.Erase(m_nDrawnDesk);
  DrawMat(m_MatLayer, view, GetMatPicture(data, settings, IsPreviewing()));
  if (settings.show_rulers) DrawRulers(m_MatLayer, view, data.GetUnits());
  // The page layer contains a copy of the mat, so it has to be built again.
  m_bPageStale = true;
}

void JOV_VektControlMatUI::DrawBackground(JOV_GfxContext2d& context) {
  // Copied before the clip is set, so that what the mat layer has outside the view rectangle comes
  // along.
  m_MatLayer.BlitTo(context, 0, 0);
  const Rect sight = GetViewRect();
  const DrawingPatience patience(DrawingPatience::kForView);
  context.Save();
  context.ClipRect(sight.left, sight.top, sight.Width(), sight.Height());
  ApplyViewport(context, m_Drawn);
  DrawPageCanvas(context, *m_Workspace.GetCurrentPage());
  context.Restore();
}

void JOV_VektControlMatUI::DrawPageLayer(const Viewport& view, const Rect& part) {
  m_PageLayer.Save();
  // What lies outside the part stays as it was drawn before, which is what makes a partial redraw
  // possible.
  m_PageLayer.ClipRect(part.left, part.top, part.Width(), part.Height());
  const DrawingPatience patience(DrawingPatience::kForView);
  DrawBackground(m_PageLayer);
  const Rect sight = GetViewRect();
  m_PageLayer.ClipRect(sight.left, sight.top, sight.Width(), sight.Height());
  ApplyViewport(m_PageLayer, view);
  if (m_Preview)
    m_Preview->draw(m_PageLayer);
  else
    DrawPage(view, part);
  m_PageLayer.Restore();
  // Drawn after Restore, so that neither the zoom nor the clip applies to the legend.
  if (m_Preview && m_Preview->bLegend) DrawCutDrawLegend(m_PageLayer);
}

void JOV_VektControlMatUI::DrawPage(const Viewport& view, const Rect& part) {
  const JOV_VektPage& page = *m_Workspace.GetCurrentPage();
  const JOV_VektAppSettings& settings = m_Workspace.GetSettings();
  // DrawLifted copies this layer out without asking how old it is, so one from an earlier lift
  // must not survive.
  m_AboveLayer.ReleaseSurface();
  m_bInPlace = false;
  if (settings.m_bShowPrintMargin) DrawPrinterPage(m_PageLayer, m_Workspace);

  DrawPreviewObjects(m_PageLayer, kUnderPage);
  const unsigned flags = GetWorkingDrawFlags(settings);
  const Pieces pieces = GetPieces(page.GetRoot());
  if (!LeavesOutSelection()) {
    DrawPieces(m_PageLayer, view, pieces, flags, &part);
    // The marks belong on top of the design. When the selection is left out they wait for
    // DrawLifted, which draws them after the moving objects.
    return DrawMarks(m_PageLayer);
  }
  const Parts parts = DivideAtSelection(pieces);
  m_bInPlace = !AreManyBetween(parts.middle);
  // With too many nodes between, the rest of the design is drawn here once and the selection goes
  // on top of it, out of its true order while it moves.
  if (!m_bInPlace) return DrawPieces(m_PageLayer, view, pieces, flags | kDrawUnselected, &part);
  DrawPieces(m_PageLayer, view, parts.below, flags, &part);
  if (parts.above.empty()) return;
  // It has an alpha channel because it is laid over the moving objects, which must show through
  // where it is empty.
  m_AboveLayer.Create(m_PageLayer.GetWidth(), m_PageLayer.GetHeight(), JOV_GfxContext2d::kArgb32,
                      m_PageLayer.GetScale());
  m_AboveLayer.Save();
  ApplyViewport(m_AboveLayer, view);
  DrawPieces(m_AboveLayer, view, parts.above, flags);
  m_AboveLayer.Restore();
}

void JOV_VektControlMatUI::DrawMarks(JOV_GfxContext2d& context) const {
  if (m_Workspace.GetSettings().m_bShowRegMarks && GetCurrentCutter())
    GetCurrentCutter()->DrawMarks(context, *m_Workspace.GetCurrentPage());
}

void JOV_VektControlMatUI::DrawPreviewObjects(JOV_GfxContext2d& context, PreviewPlace place) const {
  for (const auto& object : m_PreviewObjects[place])
    object->Draw(context, GetWorkingDrawFlags(m_Workspace.GetSettings()));
}

bool JOV_VektControlMatUI::LeavesOutSelection() const {
  // Objects that are lifted but leave a copy stay in the page layer; what stands in place of the
  // selection hides it even without a lift.
  return (m_bLifted && !m_bLeavesCopy) || !m_PreviewObjects[kInPlaceOfSelection].empty();
}

void JOV_VektControlMatUI::DrawLifted(JOV_GfxContext2d& context, const Viewport& view) {
  const JOV_VektPage& page = *m_Workspace.GetCurrentPage();
  const unsigned flags = GetWorkingDrawFlags(m_Workspace.GetSettings());
  const Rect sight = GetViewRect();
  context.Save();
  context.ClipRect(sight.left, sight.top, sight.Width(), sight.Height());
  context.Save();
  ApplyViewport(context, view);
  if (m_bInPlace) {
    // The unselected pieces between are drawn again with the moving ones, which keeps the stacking
    // order right during the move.
    const Pieces pieces = GetPieces(page.GetRoot());
    DrawPieces(context, view, DivideAtSelection(pieces).middle,
               m_bLifted ? flags : flags | kDrawUnselected);
  } else if (m_bLifted) {
    // The fill of a clip's frame would hide what is seen in it.
    for (const JOV_VektObject* object : page.GetSelection().GetObjectsInTreeOrder())
      DrawObjectTree(context, view, *object, IsInClipFrame(*object) ? kDrawLayerColor : flags);
  }
  DrawPreviewObjects(context, kInPlaceOfSelection);
  // Ends the document's coordinates but not the clip, because the layer above is copied pixel by
  // pixel.
  context.Restore();
  m_AboveLayer.BlitTo(context, 0, 0);
  ApplyViewport(context, view);
  if (LeavesOutSelection()) DrawMarks(context);
  context.Restore();
}

void JOV_VektControlMatUI::DrawOverlay(JOV_GfxContext2d& context, const Viewport& view) {
  // A preview hides guides, selection, caret and the tool's marks; the markers on the rulers stay.
  if (!m_Preview) {
    if (m_bLifted || LeavesOutSelection()) DrawLifted(context, view);
    DrawGuides(
        context, view,
        GuideDrag::GetLines(*m_Workspace.GetCurrentPage(), m_GuideDrag ? &*m_GuideDrag : nullptr));
    const Rect sight = GetViewRect();
    context.Save();
    context.ClipRect(sight.left, sight.top, sight.Width(), sight.Height());
    DrawSelection(context, view);
    if (m_Caret && m_bCaretLit)
      DrawCaret(context, view.ToView(m_Caret->first), view.ToView(m_Caret->second));
    m_Tools.GetCurrent().DrawOverlay(context);
    context.Restore();
  }
  // Outside the clip to the view rectangle. The extent of the selection is marked just while it is
  // lifted.
  if (m_Workspace.GetSettings().show_rulers)
    DrawRulerMarkers(context, m_bPointerInside ? std::optional(m_Pointer) : std::nullopt,
                     m_bLifted ? GetSelectionViewRect() : std::nullopt);
}

void JOV_VektControlMatUI::DrawSelection(JOV_GfxContext2d& context, const Viewport& view) {
  const JOV_VektSelection& selection = *m_Workspace.GetSelection();
  const JOV_VektAppSettings& settings = m_Workspace.GetSettings();
  const unsigned look = m_Tools.GetCurrent().GetSelectionLook();
  context.Save();
  ApplyViewport(context, view);
  DrawPreviewObjects(context, kOverPage);
  if (look & JOV_VektToolUI::kNodes)
    for (const JOV_VektObject* object : selection.GetObjects())
      DrawObjectTree(context, view, *object, kDrawLayerColor | kDrawOwnOutline | kDrawNodes);
  context.Restore();

  // From here on coordinates are those of the view, so the box and grips are not scaled with the
  // page.
  const std::optional<Rect> box = GetSelectionViewRect();
  // While preview objects are shown in any place, the box of the unchanged selection would be
  // misleading, so it is left out.
  if (!box || !std::ranges::all_of(m_PreviewObjects, &PreviewObjects::empty)) return;
  if (look & JOV_VektToolUI::kBox) overlay::DrawSelectionBox(context, *box);
  if (look & JOV_VektToolUI::kGrips)
    overlay::DrawGrips(
        context, *box,
        settings.grip_mode == 0 ? overlay::GripStyle::kIcons : overlay::GripStyle::kSquares);
}

std::optional<JOV_Rect<double>> JOV_VektControlMatUI::GetSelectionViewRect() const {
  constexpr double kLeast = 0.05;  // so that a point or a line has a box to be seen
  Rect box = m_Workspace.GetSelection()->GetBoundsInUnits();
  if (box == Rect{}) return {};
  if (box.Width() == 0) box.right += kLeast;
  if (box.Height() == 0) box.bottom += kLeast;
  return DocumentRectToView(box);
}

void JOV_VektControlMatUI::LiftSelection(bool lift, bool bLeavesCopy) {
  const auto before = std::pair(m_bLifted, m_bLeavesCopy);
  // A copy can be left just by a lift, so lift = false clears both flags whatever bLeavesCopy
  // says.
  std::tie(m_bLifted, m_bLeavesCopy) = std::pair(lift, lift && bLeavesCopy);
  // A drag may ask for the same state at each move, and that must not cost a new page layer each
  // time.
  if (before != std::pair(m_bLifted, m_bLeavesCopy)) InvalidatePage();
  // Once the canvas is drawn the objects will have moved.
  if (m_bLeavesCopy && m_PageLayer.IsValid()) UpdateLayers();
}

void JOV_VektControlMatUI::SetPreviewObjects(PreviewObjects objects, PreviewPlace place) {
  // Compared before the new objects are moved in, while the old ones can still be seen.
  const bool comesOrGoes = objects.empty() != m_PreviewObjects[place].empty();
  // Objects under the page are part of its layer, so any new set redraws it. Those in place of the
  // selection matter to it when they come or go, as that decides whether the selection is left
  // out. Those over the page are drawn with the overlay and need no more than a redraw.
  if (place == kUnderPage ? comesOrGoes || !objects.empty()
                          : place == kInPlaceOfSelection && comesOrGoes)
    InvalidatePage();
  m_PreviewObjects[place] = std::move(objects);
  Redraw();
}

void JOV_VektControlMatUI::ClearPreviewObjects() {
  for (const PreviewPlace place : {kOverPage, kUnderPage, kInPlaceOfSelection})
    SetPreviewObjects({}, place);
}

void JOV_VektControlMatUI::ShowTextCursor(Point from, Point to) {
  m_Caret = {from, to};
  // Lit at once and the timer started again, so the caret can be seen right after it moves.
  m_bCaretLit = true;
  LetWrite();
  m_Blink.Start(kBlinkMilliseconds, [this] {
    // Without the focus the result is true each time, so the caret stays lit instead of blinking.
    const bool lit = !m_bCaretLit || !HasFocus();
    if (std::exchange(m_bCaretLit, lit) != lit) Redraw();
  });
  Redraw();
}

void JOV_VektControlMatUI::HideTextCursor() {
  m_Caret.reset();
  m_Blink.Stop();
  Redraw();
}

std::optional<JOV_Rect<long>> JOV_VektControlMatUI::GetTextCaret() const {
  if (!m_Caret) return {};
  const Rect box = BoxBetween(DocumentToView(m_Caret->first), DocumentToView(m_Caret->second));
  // The 1 added keeps the rectangle from being empty: an upright caret at x = 10 spans 10 to 11.
  return JOV_Rect<long>(long(box.left), long(box.top), long(box.right) + 1, long(box.bottom) + 1);
}

void JOV_VektControlMatUI::ShowPreview(Preview preview) {
  // Done before m_Preview is set, while the tool is still active. A preview that follows another
  // finds nothing left to cancel.
  if (!m_Preview) CancelToolActions();
  m_Preview = std::move(preview);
  m_bMatStale = true;
  JOV_DrawnControl::SetCursor({});
  m_Workspace.Notify(Workspace::kTool);
}

void JOV_VektControlMatUI::EndPreview() {
  if (!m_Preview) return;
  // Taken out before the callback runs, so that a call to EndPreview from there returns at once
  // and a new preview shown there is not wiped.
  const std::function<void()> onEnd = std::exchange(m_Preview, {})->onEnd;
  m_bMatStale = true;
  m_Workspace.Notify(Workspace::kTool);
  if (onEnd) onEnd();
}

// Saves the two kept layers as they were last drawn. The overlay is in neither, so selection,
// caret and lifted objects are missing from the pictures. The second is not written if the first
// fails.
bool JOV_VektControlMatUI::DumpLayers(const JOV_Path& folder) {
  return m_MatLayer.SaveImage(folder.GetPathText() + "/gfx_mat.png") &&
         m_PageLayer.SaveImage(folder.GetPathText() + "/gfX_objects.png");
}
