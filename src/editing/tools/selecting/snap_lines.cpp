/*
 * Collects the positions that a dragged box can snap to, and finds those nearest to its edges and
 * middle. The constructor walks the page once and sorts the lists, which the search in FindNearest
 * depends on. Snap then answers from them without touching the page, and SNAP_HITS::Draw shows
 * such an answer. Throughout, axis 0 is x, with vertical lines, and axis 1 is y.
 */
#include "editing/tools/selecting/snap_lines.h"

#include <cmath>

#include "document/objects/clip_area.h"
#include "document/pages/page.h"
#include "geometry/units.h"
#include "workspace/canvas/page_drawing.h"
#include "workspace/settings/app_settings.h"
#include "workspace/tools/overlay.h"
#include "workspace/tools/tool_canvas.h"

namespace {

using Rect = JOV_Rect<double>;
using Found = std::optional<SNAP_LINE>;

// In the order of SNAP_HITS::Place, whose values serve as indices into the result.
std::array<double, 3> GetPlaces(const Rect& box, size_t axis) {
  return axis == 0 ? std::array{box.left, box.Center().x, box.right}
                   : std::array{box.top, box.Center().y, box.bottom};
}

Found FindNearest(const std::vector<SNAP_LINE>& lines, double position) {
  if (lines.empty()) return {};
  // Finds the first line not before the position, then compares it with the one before. Among
  // lines at 1 and 4, position 2 gets 1; at 2.5, just between them, the later one stays. Behind
  // the last line, that one is taken.
  auto next = std::ranges::lower_bound(lines, position, {}, &SNAP_LINE::position);
  if (next == lines.end() ||
      (next != lines.begin() && position - next[-1].position < next->position - position))
    --next;
  return *next;
}

}  // namespace

JOV_VektSnapLines::JOV_VektSnapLines(const JOV_VektPage& page, const JOV_VektAppSettings& settings,
                                     bool bToSelection)
    : m_bToSelection(bToSelection),
      m_fGridSpacing(settings.snap_grid ? settings.GetGridSpacing() : 0),
      m_bCentres(settings.snap_objc) {
  // The comparison serves as the index: a horizontal guide lies at a y and goes into list 1.
  if (settings.snap_guide && page.AreGuidesVisible())
    for (const auto* guides :
         {&page.GetGuides().GetVerticals(), &page.GetGuides().GetHorizontals()})
      for (const auto& guide : *guides)
        if (guide->visible)
          m_Guides[guide->kind == guide->kHorizontal].push_back({guide->GetPosition()});
  if (settings.snap_obj)
    for (const auto& child : page.GetRoot().GetChildren())
      AddObject(*child, {}, settings.snap_objl);
  for (Lines* lines : {&m_Guides, &m_Objects})
    for (auto& axis : *lines) std::ranges::sort(axis, {}, &SNAP_LINE::position);
}

void JOV_VektSnapLines::AddObject(const JOV_VektObject& object, const ClipArea& area,
                                  bool bLookInside) {
  // This leaves out the children too, so nothing within a dragged group is snapped to.
  if ((object.IsSelected() && !m_bToSelection) || object.IsHiddenWithChildren()) return;
  // The box around something that is being dragged is no place to snap to.
  if ((bLookInside && object.IsGroupKind()) || !object.IsVisible() ||
      (HoldsSelected(object) && !object.IsSelected())) {
    // The children are asked one by one in place of their parent. A clip frame isn't cut off by
    // itself, so it gets the area from outside.
    const ClipArea inner = area.Within(object);
    for (const auto& child : object.GetChildren())
      AddObject(*child, IsClipFrame(*child) ? area : inner, bLookInside);
    return;
  }
  const Rect units = area.IsEverywhere() ? object.GetBounds() : area.GetBounds(object);
  // An all-zero box would put lines at the page's zero.
  if (units == Rect{}) return;
  const Rect box = units / kDocumentUnitsPerInch;
  // A box from 1 to 3 across and 2 to 6 down gives x lines at 1 and 3 that reach from 2 to 6. Its
  // centre line at 2 has the single point 4 as its extent, so that it is drawn from the object's
  // middle.
  for (size_t axis = 0; axis < 2; ++axis) {
    const auto [start, centre, end] = GetPlaces(box, axis);
    const auto along = GetPlaces(box, 1 - axis);
    m_Objects[axis].push_back({start, {{along[0], along[2]}}});
    m_Objects[axis].push_back({end, {{along[0], along[2]}}});
    if (m_bCentres) m_Objects[axis].push_back({centre, {{along[1], along[1]}}});
  }
}

SNAP_HITS JOV_VektSnapLines::Snap(const Rect& box, unsigned edges, double reach) const {
  const auto onGrid = [this](double at) {
    // With a spacing of 0.25, 1.1 becomes 1. The spacing must not be 0 here, which the last
    // condition below sees to.
    return Found({.position = std::round(at / m_fGridSpacing) * m_fGridSpacing, .bOnGrid = true});
  };
  const auto among = [](const std::vector<SNAP_LINE>& lines) {
    return [&lines](double at) { return FindNearest(lines, at); };
  };
  SNAP_HITS hits;
  for (size_t axis = 0; axis < 2; ++axis) {
    // The shift relies on the values of Edges: for y it turns kLeft into kTop and kRight into
    // kBottom.
    const bool start = edges & (kLeft << axis), end = edges & (kRight << axis);
    const auto lookUp = [&](bool centres, const auto& find) {
      const bool wanted[] = {start, centres && start && end, end};
      bool found = false;
      for (size_t place = 0; place < 3; ++place) {
        const double position = GetPlaces(box, axis)[place];
        const Found line = wanted[place] ? find(position) : Found();
        if (!line || !(std::abs(line->position - position) <= reach)) continue;
        hits.axes[axis][place] = line;
        found = true;
      }
      return found;
    };
    // One hit on the grid is enough to pass over guides and objects for this axis, while the other
    // axis chooses for itself. Only objects are tried with the box's centre.
    if (!(m_fGridSpacing > 0 && lookUp(false, onGrid)) && !lookUp(false, among(m_Guides[axis])))
      lookUp(m_bCentres, among(m_Objects[axis]));
  }
  return hits;
}

void SNAP_HITS::Draw(JOV_GfxContext2d& context, const ToolCanvas& canvas, const Rect& box) const {
  const Rect sight = canvas.GetViewRect();
  const auto toView = [&](size_t axis, double position, double along) {
    const auto view =
        canvas.DocumentToView(axis == 0 ? JOV_Point(position, along) : JOV_Point(along, position));
    // Ends far outside are drawn in to just beyond the view, which keeps them unseen without huge
    // coordinates.
    return JOV_Point(std::clamp(view.x, sight.left - 1, sight.right + 1),
                     std::clamp(view.y, sight.top - 1, sight.bottom + 1));
  };
  for (size_t axis = 0; axis < 2; ++axis)
    for (size_t place = 0; place < 3; ++place) {
      const Found& line = axes[axis][place];
      if (!line) continue;
      // The line spans the box and its object: a box from 1 to 2 and an object from 5 to 6 give 1
      // to 6. Without an extent it is as long as the box.
      const auto along = GetPlaces(box, 1 - axis);
      double from = along[place == kCentre ? kCentre : kStart];
      double to = along[place == kCentre ? kCentre : kEnd];
      if (line->extent) {
        from = std::min(from, line->extent->first);
        to = std::max(to, line->extent->second);
      }
      overlay::DrawLine(context, toView(axis, line->position, from),
                        toView(axis, line->position, to), false);
    }
}
