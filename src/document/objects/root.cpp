#include "document/objects/root.h"

#include "document/document_id.h"

JOV_VektObject* JOV_VektObjectRoot::FindById(int64_t id) const {
  const auto found = m_mapById.find(id);
  return found == m_mapById.end() ? nullptr : found->second;
}

void JOV_VektObjectRoot::Register(JOV_VektObject& subtree) {
  ++m_nMembershipNumber;
  subtree.VisitTree([this](JOV_VektObject& object) {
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
  if (kind == kChangedAll) m_Journal[object.m_pParent->m_nObjectId] |= kChangedChildren;
}
