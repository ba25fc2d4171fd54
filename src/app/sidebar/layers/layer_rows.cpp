/*
 * Flattens a page's object tree into rows, and turns a gap between two rows back into a place in
 * that tree. RebuildRows stores ids and depths; GetRowObject looks an id up in the page afresh,
 * and FindDropTarget works from both, so rows and page have to belong together.
 */
#include "app/sidebar/layers/layer_rows.h"

#include <algorithm>

#include "document/pages/page.h"

void JOV_VektControlLayersUI::RebuildRows(const JOV_VektPage* page) {
  m_vRows.clear();
  if (page) AddChildren(page->GetRoot(), 0);
}

void JOV_VektControlLayersUI::AddChildren(const JOV_VektObject& container, long depth) {
  const auto& children = container.GetChildren();
  // The last child is the front one, so walking backwards puts it in the first row.
  for (auto child = children.rbegin(); child != children.rend(); ++child) {
    const JOV_VektObject& object = **child;
    m_vRows.push_back({object.GetObjectId(), depth});
    if (object.IsExpanded() && object.IsGroupKind()) AddChildren(object, depth + 1);
  }
}

JOV_VektObject* JOV_VektControlLayersUI::GetRowObject(const JOV_VektPage* page, long row) const {
  const bool listed = page && row >= 0 && row < GetRowCount();
  return listed ? page->FindObjectById(m_vRows[size_t(row)].id) : nullptr;
}

std::optional<JOV_VektControlLayersUI::DropTarget> JOV_VektControlLayersUI::FindDropTarget(
    JOV_VektPage& page, long gap, long depth) const {
  const auto onTopOf = [](JOV_VektObject& container, long depth) {
    return DropTarget{&container, container.GetChild(container.GetChildren().size() - 1), depth};
  };
  gap = std::clamp(gap, 0L, GetRowCount());
  if (gap == 0) return onTopOf(page.GetRoot(), 0);

  JOV_VektObject* above = GetRowObject(&page, gap - 1);
  if (!above) return std::nullopt;
  const long depthAbove = m_vRows[size_t(gap - 1)].depth;
  const long least = gap < GetRowCount() ? m_vRows[size_t(gap)].depth : 0;
  // With a plain object at depth 2 above the gap and a row of depth 1 below, a wanted 5 becomes 2
  // and a wanted 0 becomes 1. A group above would allow 3.
  depth = std::max(std::min(depth, depthAbove + above->IsGroupKind()), least);

  DropTarget target = onTopOf(*above, depth);
  if (depth <= depthAbove) {
    // Going from depth 2 to 1 climbs once. The drop then lands just behind that ancestor, on top
    // of the sibling one index lower.
    for (long level = depthAbove; level > depth && above->GetParent(); --level)
      above = above->GetParent();
    JOV_VektObject* parent = above->GetParent();
    if (!parent) return std::nullopt;
    target = {parent, parent->GetChild(size_t(above->GetIndexInParent() - 1)), depth};
  }
  // The walk starts at the container itself, so a selected group refuses a drop directly into it
  // as well as into anything deeper.
  for (const JOV_VektObject* around = target.pContainer; around; around = around->GetParent())
    if (page.GetSelection().Contains(around)) return std::nullopt;
  return target;
}
