/*
 * Works out where a drag puts the selection, and puts it there. The moving and scaling calls
 * revert the objects, compute the new place from m_Start and the whole way of the drag, look for
 * lines to snap to, and apply the result once. Scaling treats x and y as two Stretch values, which
 * are tied together when the proportions are kept. ShowResult comes last, because it measures the
 * objects as they then lie, for the status bar and for the lines that Draw shows.
 */
#include "editing/tools/selecting/selection_drag.h"

#include <cmath>

#include "document/data.h"
#include "document/pages/page.h"
#include "editing/tools/drag_tool.h"
#include "geometry/plane.h"
#include "geometry/units.h"
#include "workspace/settings/app_settings.h"
#include "workspace/workspace.h"
#include "workspace/workspace_window.h"

namespace {

using Point = JOV_Point<double>;
using Rect = JOV_Rect<double>;

enum Texts : unsigned { kRotateWord = 1021 };

// In inches. As the least new length it stops an end that is pulled past the opposite one, where
// the size would turn negative.
constexpr double kLeastSize = 0.005;
constexpr double kSnapDistance = 10;  // document units

/// How far a stretch has to go to the nearest of its lines. On the grid its start goes first, so
/// that things of any width stand at equal distances.
std::optional<double> FindWayToLine(const SNAP_HITS::Axis& hits, double start, double length) {
  // Of guides and objects the shortest way wins, but a grid line counts only while nothing is
  // found yet. With a grid of 0.5, a start at 2.06 and an end at 3.54, both in reach, the result
  // is -0.06 for the start, though the end has only -0.04 to go.
  std::optional<double> nearest;
  const auto tryPlace = [&](SNAP_HITS::Place place, double position) {
    if (!hits[place] || (nearest && hits[place]->bOnGrid)) return;
    const double way = hits[place]->position - position;
    if (!nearest || std::abs(way) < std::abs(*nearest)) nearest = way;
  };
  tryPlace(SNAP_HITS::kStart, start);
  tryPlace(SNAP_HITS::kEnd, start + length);
  tryPlace(SNAP_HITS::kCentre, start + length / 2);
  return nearest;
}

/// The selection along one axis while it is scaled.
struct Stretch {
  // The start and length are those before the drag and stay as they are; only newLength changes. A
  // side of -1 is the left or top end, 1 the right or bottom one.
  double start;
  double length;
  int side;  // the end that follows the pointer, if any
  bool bAboutCentre;
  double newLength = length;

  // A flat selection has no length to scale, and ratios to it would divide by zero.
  bool Follows() const { return side != 0 && length > 0; }
  // Counts from the old length, so a second call replaces the first. With length 2 and side -1, a
  // way of -0.5 gives 2.5, or 3 about the centre, where the other end goes as far the opposite
  // way.
  void MoveEndBy(double way) {
    if (Follows()) newLength = std::max(kLeastSize, length + way * side * (bAboutCentre ? 2 : 1));
  }
  // The reach is measured from where the end is now, but the way from where it was at first, as
  // MoveEndBy expects. For a stretch from 1 to 3 whose right end is now at 3.95, a line at 4 gives
  // a way of 1, not 0.05.
  bool SnapTo(const SNAP_HITS::Axis& hits, double reach) {
    const auto& hit = hits[side < 0 ? SNAP_HITS::kStart : SNAP_HITS::kEnd];
    const double end = GetNewStart() + (side < 0 ? 0 : newLength);
    if (!hit || !Follows() || std::abs(hit->position - end) > reach) return false;
    MoveEndBy(hit->position - (side < 0 ? start : start + length));
    return true;
  }
  void KeepRatioWith(const Stretch& other) {
    if (length > 0 && other.length > 0)
      newLength = std::max(kLeastSize, length * other.newLength / other.length);
  }
  // Growing from 2 to 3, a stretch that began at 1 begins at 0.5 about its centre, at 0 if its
  // start is pulled, and otherwise still at 1. The last also holds for side 0, when only the ratio
  // changes the length.
  double GetNewStart() const {
    return start - (newLength - length) * (bAboutCentre ? 0.5 : side < 0 ? 1 : 0);
  }
};

Rect GetNewBox(const Stretch& x, const Stretch& y) {
  return Rect(0, 0, x.newLength, y.newLength).Moved(x.GetNewStart(), y.GetNewStart());
}

}  // namespace

// A page and a selection must exist. The box and the lines are taken before the transform begins,
// so they describe the untouched page.
SelectionDrag::SelectionDrag(ToolCanvas& canvas, unsigned undoText)
    : m_Canvas(canvas),
      m_Workspace(canvas.GetWorkspace()),
      m_Step(m_Workspace, undoText),
      m_Start(m_Workspace.GetSelection()->GetBoundsInUnits()),
      m_Lines(*m_Workspace.GetCurrentPage(), m_Workspace.GetSettings()) {
  m_Workspace.GetSelection()->BeginTransform();
  canvas.LiftSelection(true);
}

SelectionDrag::~SelectionDrag() { m_Canvas.LiftSelection(false); }

// Ways and sizes are all reckoned from m_Start, so a transform applied without this would add to
// the one before.
JOV_VektSelection& SelectionDrag::Revert() {
  m_Workspace.GetSelection()->RevertTransform();
  return *m_Workspace.GetSelection();
}

// Zoomed in it would reach across the whole view, and fine work couldn't be done.
double SelectionDrag::GetSnapReach() const {
  // At zoom 4 this is 2.5 document units, and at zoom 0.5 still 10, both turned into inches.
  return kSnapDistance / kDocumentUnitsPerInch / std::max(1.0, m_Canvas.GetZoom());
}

bool SelectionDrag::KeepsRatioAnyway() const {
  // The first object decides for the whole selection.
  const JOV_VektObject* first = m_Workspace.GetSelection()->GetAt(0);
  return m_Workspace.GetSettings().keep_proportions_free_transform && first &&
         first->GetKeepAspectRatio();
}

void SelectionDrag::DragMoveSelection(Point way, JOV_Point<int> axes, bool bConstrain, bool bCopy) {
  JOV_VektSelection& selection = Revert();
  // Set again at each move, as bCopy may change during the drag.
  m_Canvas.LiftSelection(true, bCopy);
  if (way == Point()) return ShowResult(0);
  // Gathered at the first copying move, and after Revert, so that the originals are noted where
  // they started and not where the last move had them.
  if (bCopy && !m_CopyLines)
    m_CopyLines.emplace(*m_Workspace.GetCurrentPage(), m_Workspace.GetSettings(), true);
  const double reach = GetSnapReach();
  // Close by, a copy would snap back onto its original.
  m_pLines = bCopy && Length(way) > reach ? &*m_CopyLines : &m_Lines;
  way = {way.x * axes.x, way.y * axes.y};
  if (bConstrain) {
    // A direction in which the constrained way is zero loses its edges. So x or y below has a
    // value only where that part of the way can be divided by.
    way = SnapTo45Degrees({}, way);
    axes = {way.x != 0, way.y != 0};
  }
  unsigned edges = 0;
  if (axes.x) edges |= JOV_VektSnapLines::kLeft | JOV_VektSnapLines::kRight;
  if (axes.y) edges |= JOV_VektSnapLines::kTop | JOV_VektSnapLines::kBottom;
  const Rect box = m_Start.Moved(way.x, way.y);
  const SNAP_HITS hits = m_pLines->Snap(box, edges, reach);
  const auto x = FindWayToLine(hits.axes[0], box.left, box.Width());
  const auto y = FindWayToLine(hits.axes[1], box.top, box.Height());
  // A constrained way is scaled as a whole to keep its direction, and the nearer line decides. For
  // a way of (2, 2) with 0.1 to go in x and -0.05 in y, the factor is 0.975 and the way (1.95,
  // 1.95).
  if (!bConstrain)
    way = way + Point(x.value_or(0), y.value_or(0));
  else if (x && !(y && std::abs(*y) < std::abs(*x)))
    way = way * (1 + *x / way.x);
  else if (y)
    way = way * (1 + *y / way.y);
  // Comes after snapping and so has the last word. The box may hang over the edge until it just
  // touches the mat: from 1 to 3 on a mat 12 wide, it can go from -3 to 11.
  if (m_Workspace.GetSettings().keep_drag_objects_on_mat) {
    const Point mat = m_Workspace.GetCurrentData()->GetMatSizeOriented();
    if (axes.x) way.x = std::clamp(way.x, -m_Start.right, mat.x - m_Start.left);
    if (axes.y) way.y = std::clamp(way.y, -m_Start.bottom, mat.y - m_Start.top);
  }
  selection.Move(way.x, way.y);
  ShowResult(JOV_VektSnapLines::kAllEdges);
}

void SelectionDrag::DragScaleSelection(Point way, JOV_Point<int> sides, bool bKeepRatio,
                                       bool bAboutCentre) {
  Revert();
  if (way == Point()) return ShowResult(0);
  bKeepRatio |= KeepsRatioAnyway();
  Stretch x{m_Start.left, m_Start.Width(), sides.x, bAboutCentre};
  Stretch y{m_Start.top, m_Start.Height(), sides.y, bAboutCentre};
  x.MoveEndBy(way.x);
  y.MoveEndBy(way.y);
  // A corner keeps to its diagonal, where that comes closest to the pointer.
  if (const Point size(x.length, y.length); bKeepRatio && x.Follows() && y.Follows())
    x.newLength = x.length * Dot(size, {x.newLength, y.newLength}) / Dot(size, size);
  // At a corner x leads, already brought onto the diagonal: a box of 4 x 2 pulled to 6 x 2 gets 4
  // * 28 / 20 = 5.6, and y follows with 2.8. At an edge the pulled axis leads.
  if (bKeepRatio) x.Follows() ? y.KeepRatioWith(x) : x.KeepRatioWith(y);

  unsigned edges = 0;
  if (m_Workspace.GetSettings().snap_obj) {
    if (sides.x) edges |= sides.x < 0 ? JOV_VektSnapLines::kLeft : JOV_VektSnapLines::kRight;
    if (sides.y) edges |= sides.y < 0 ? JOV_VektSnapLines::kTop : JOV_VektSnapLines::kBottom;
  }
  const double reach = GetSnapReach();
  const SNAP_HITS hits = m_Lines.Snap(GetNewBox(x, y), edges, reach);
  // A short side that snaps would take the corner far along its diagonal.
  const auto getReach = [&](const Stretch& snapped, const Stretch& other) {
    // With a box of 4 x 1, each step in height takes the width four times as far, so the height
    // snaps from only a quarter of the reach.
    const bool takesOther = bKeepRatio && other.Follows();
    return takesOther ? reach * std::min(1.0, snapped.length / other.length) : reach;
  };
  // SnapTo acts as it is tested. With the ratio kept, an x that snaps settles y, which isn't
  // tried. Otherwise the first condition fails even after x has snapped, so y gets its turn too.
  if (x.SnapTo(hits.axes[0], getReach(x, y)) && bKeepRatio)
    y.KeepRatioWith(x);
  else if (y.SnapTo(hits.axes[1], getReach(y, x)) && bKeepRatio)
    x.KeepRatioWith(y);
  PlaceIn(GetNewBox(x, y));
  ShowResult(edges);
}

void SelectionDrag::ScaleSelectionBy(double factor) {
  Revert();
  const JOV_VektAppSettings& settings = m_Workspace.GetSettings();
  Stretch x{m_Start.left, m_Start.Width(), 1, true}, y{m_Start.top, m_Start.Height(), 1, true};
  // Half the growth is passed on, because MoveEndBy doubles it about the centre. A length of 3
  // times 1.5 is 4.5, which a grid of 1 rounds to 5; the way is then 1. At least one grid step
  // remains.
  for (Stretch* stretch : {&x, &y}) {
    double length = stretch->length * factor;
    if (const double step = settings.GetGridSpacing(); settings.snap_grid && step > 0)
      length = std::max(1.0, std::round(length / step)) * step;
    stretch->MoveEndBy((length - stretch->length) / 2);
  }
  // The width leads, so the height may end up between grid steps.
  if (KeepsRatioAnyway()) y.KeepRatioWith(x);
  PlaceIn(GetNewBox(x, y));
  ShowResult(0);
}

// Call it right after Revert: the move is the way from the old corner to the new one, and counts
// on SetSize leaving that corner in place.
void SelectionDrag::PlaceIn(const Rect& box) {
  JOV_VektSelection& selection = *m_Workspace.GetSelection();
  if (selection.SetSize(false, m_Workspace.GetSettings().scale_stroke, box.Width(), box.Height()))
    selection.Move(box.left - m_Start.left, box.top - m_Start.top);
}

// The remainder takes the short way round: from 170 to a pointer at -175 it adds 15, which makes
// 185 and not a jump back.
void SelectionDrag::DragRotateSelection(Turn turn, double angle, bool bConstrain) {
  // Summed up over the drag, since half a turn lies between the steps on both its sides.
  angle = m_fAngle += std::remainder(angle - m_fAngle, 360);
  // Rounds towards zero, so with steps of 15 a sum of 185 becomes 180.
  if (const double step = m_Workspace.GetSettings().angle_constrain; bConstrain && step >= 1)
    angle = std::trunc(angle / step) * step;
  angle = std::remainder(angle, 360);
  // Skewed by a right angle, an object would be a line for good.
  if (turn != kRotate && std::abs(std::cos(angle * kDegree)) < 0.01) return;
  // Only after the check above, so that a refused skew leaves the last result standing.
  JOV_VektSelection& selection = Revert();
  if (angle != 0)
    selection.Rotate(turn == kSkewVertically ? 0 : angle, turn == kSkewHorizontally ? 0 : angle,
                     m_Start.Center());
  // Shown from 0 up to 360 and counted the other way round: an angle of 90 reads 270, and -175
  // reads 175.
  ShowResult(0, FormatString("    %s (%.2f)", JOV_String(kRotateWord).GetString(),
                             std::fmod(360 - angle, 360)));
}

// Looks up the lines again with almost no reach, which allows just for rounding. So a line shows
// only if an edge really lies on it, not if the mat or the least size has kept the edge away.
void SelectionDrag::ShowResult(unsigned edges, const JOV_String& more) {
  const Rect box = m_Workspace.GetSelection()->GetBoundsInUnits();
  m_Hits = m_pLines->Snap(box, edges, 1e-9);
  const double factor = GetUnitsPerInch(m_Workspace.GetCurrentData()->GetUnits());
  m_Workspace.GetWindow().SetStatusText(FormatString("%.2f,%.2f (%.2f x %.2f)%s", box.left * factor,
                                                     box.top * factor, box.Width() * factor,
                                                     box.Height() * factor, more.GetString()));
  m_Canvas.InvalidateOverlay();
  // The side bar follows, but not at every move: it may list thousands of objects.
  if (!m_Notice.IsRunning())
    m_Notice.Start(
        100, [this] { m_Workspace.Notify(Workspace::kObjects); }, true);
}

void SelectionDrag::Draw(JOV_GfxContext2d& context) const {
  m_Hits.Draw(context, m_Canvas, m_Workspace.GetSelection()->GetBoundsInUnits());
}
