/*
 * Keeps what a page knows of its objects as a whole: the map from ids to objects, a number that
 * rises with each change of membership, and the journal of changes. Register and Forget keep map
 * and number in step with the tree, and Note fills the journal once TakeJournal has been called.
 * Restack reorders siblings without touching any of these but the journal.
 */
#include "document/objects/root.h"

#include <algorithm>
#include <ranges>
#include <span>
#include <unordered_set>

#include "document/document_id.h"
#include "document/objects/artwork.h"

namespace {

/// Towards the start of the range. False when all of them are there already.
bool Advance(auto&& children, const auto& moves, bool allTheWay) {
  // Nothing could move, and the caller then leaves the parent unmarked.
  if (std::ranges::is_partitioned(children, moves)) return false;
  if (allTheWay) {
    std::ranges::stable_partition(children, moves);
    return true;
  }
  // One place each, in order: of a, b, C, D with C and D moving, C passes b and then D does, which
  // gives a, C, D, b.
  for (size_t i = 1; i < children.size(); ++i)
    if (moves(children[i]) && !moves(children[i - 1])) std::swap(children[i], children[i - 1]);
  return true;
}

}  // namespace

JOV_VektObject* JOV_VektObjectRoot::FindById(int64_t id) const {
  const auto found = m_mapById.find(id);
  return found == m_mapById.end() ? nullptr : found->second;
}

void JOV_VektObjectRoot::Restack(const std::vector<JOV_VektObject*>& objects, bool up,
                                 bool allTheWay) {
  const std::unordered_set<const JOV_VektObject*> moving(objects.begin(), objects.end());
  const auto moves = [&moving](const auto& child) { return moving.contains(child.get()); };
  std::unordered_set<JOV_VektObject*> parents;
  for (const JOV_VektObject* object : objects) parents.insert(object->m_pParent);
  for (JOV_VektObject* parent : parents) {
    // Nothing passes the frame of a clipping group.
    const auto children = std::span(parent->m_vChildren)
                              .first(parent->m_vChildren.size() - bool(GetClipFrame(*parent)));
    // The front is the end of the list, so moving up is the same advance on the reversed list.
    if (up ? !Advance(children | std::views::reverse, moves, allTheWay)
           : !Advance(children, moves, allTheWay))
      continue;
    if (parent->GetClipType() == kClipPath) parent->InvalidateBoxes();
    parent->MarkModified(kChangedChildren);
  }
}

void JOV_VektObjectRoot::Register(JOV_VektObject& subtree) {
  ++m_nMembershipNumber;
  subtree.VisitTree([this](JOV_VektObject& object) {
    // Draws new ids until one is free, so that an object already on the page keeps its own.
    while (!m_mapById.emplace(object.m_nObjectId, &object).second)
      object.m_nObjectId = NewDocumentId();
  });
}

void JOV_VektObjectRoot::Forget(JOV_VektObject& subtree) {
  ++m_nMembershipNumber;
  subtree.VisitTree([this](JOV_VektObject& object) {
    m_mapById.erase(object.m_nObjectId);
    object.m_bSelected = false;
  });
}

JOV_VektObjectRoot::Journal JOV_VektObjectRoot::TakeJournal() {
  m_bKeepsJournal = true;
  return std::exchange(m_Journal, {});
}

void JOV_VektObjectRoot::Note(const JOV_VektObject& object, ChangeKind kind) {
  if (!m_bKeepsJournal) return;
  m_Journal[object.m_nObjectId] |= kind;
  // Insert marks a new child with kChangedAll, so its parent's list has changed as well. The
  // object must have a parent here.
  if (kind == kChangedAll) m_Journal[object.m_pParent->m_nObjectId] |= kChangedChildren;
}
