/*
 * Carries one guide from a press on a ruler to its drop on the page. The constructor decides
 * between a new guide and an existing one, MoveTo shifts a copy held here, and Drop writes the
 * result to the page. GetLines puts that copy in place of the original for drawing, so the page
 * can stay untouched meanwhile.
 */
#include "workspace/canvas/guide_drag.h"

#include "document/pages/page.h"

GuideDrag::GuideDrag(JOV_VektPage& page, const Viewport& view, JOV_Point<double> press)
    : m_Press(press) {
  // The left ruler bears the marks of horizontal guides, but a new guide pulled out of it is
  // vertical.
  const bool onLeftRuler = press.x <= kRulerSize;
  const JOV_Point<double> point = view.ToDocument(press);
  const JOV_VektGuideline* marked = onLeftRuler
                                        ? page.GetGuides().FindHorizontalAt(point.y, view.fZoom)
                                        : page.GetGuides().FindVerticalAt(point.x, view.fZoom);
  if (marked && page.AreGuidesVisible())
    m_Original = m_Guide = *marked;
  else
    m_Guide.kind = onLeftRuler ? JOV_VektGuideline::kVertical : JOV_VektGuideline::kHorizontal;
}

void GuideDrag::MoveTo(const Viewport& view, JOV_Point<double> pointer) {
  const double pulled = IsHorizontal() ? pointer.y - m_Press.y : pointer.x - m_Press.x;
  // Stays set once the pull exceeds 2 pixels: exactly 2 is still a click, and moving back later
  // does not undo the drag.
  m_bMoved |= std::abs(pulled) > 2;
  if (!m_bMoved) return;
  m_bOnRuler = (IsHorizontal() ? pointer.y : pointer.x) < kRulerSize;
  const JOV_Point<double> point = view.ToDocument(pointer);
  IsHorizontal() ? m_Guide.y = point.y : m_Guide.x = point.x;
}

bool GuideDrag::Drop(JOV_VektPage& page) const {
  if (!m_bMoved || (m_bOnRuler && !m_Original)) return false;
  JOV_VektGuidelineList& guides = page.GetGuides();
  for (const auto& guide : IsHorizontal() ? guides.GetHorizontals() : guides.GetVerticals()) {
    // For a new guide m_Original is empty and equals no guide, so nothing is removed.
    if (*guide != m_Original) continue;
    guides.Remove(guide.Get());
    break;
  }
  if (!m_bOnRuler) guides.Add(m_Guide);
  page.SetGuidesVisible(true);
  return true;
}

std::vector<GuideLine> GuideDrag::GetLines(const JOV_VektPage& page, const GuideDrag* drag) {
  const bool dragged = drag && drag->m_bMoved;
  std::vector<GuideLine> lines;
  const auto add = [&lines](const JOV_VektGuideline& guide) {
    lines.push_back({guide.kind == JOV_VektGuideline::kHorizontal, guide.GetPosition(),
                     guide.color.GetPacked()});
  };
  if (page.AreGuidesVisible())
    for (const auto* guides :
         {&page.GetGuides().GetHorizontals(), &page.GetGuides().GetVerticals()})
      for (const auto& guide : *guides)
        if (guide->visible && !(dragged && *guide == drag->m_Original)) add(*guide);
  if (dragged) add(drag->m_Guide);
  return lines;
}
