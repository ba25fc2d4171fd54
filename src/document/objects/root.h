#pragma once

#include <unordered_map>

#include "document/objects/object.h"

/// The top of a page's tree: it holds the layers and finds every object of the page by its id.
class JOV_VektObjectRoot : public JOV_VektObject {
 public:
  JOV_VektObjectRoot() : JOV_VektObject(kRoot) { m_nObjectId = 0; }

  /// Null when no object below the root has the id.
  JOV_VektObject* FindById(int64_t id) const;

  /// Moves objects of this page among their siblings, `up` to the front: by one place or all the
  /// way. The stacking among them stays, so one that can't go further stops those that follow it.
  void Restack(const std::vector<JOV_VektObject*>& objects, bool up, bool allTheWay);

  /// Rises whenever objects enter or leave: pointers that were found before may be stale then.
  int64_t GetMembershipNumber() const { return m_nMembershipNumber; }

  /// The ids of the objects that have changed, each with its ChangeKind bits.
  using Journal = std::unordered_map<int64_t, unsigned>;
  /// What has changed since the last call, so that its one reader, the undo history, needn't search
  /// the page. Nothing is noted before the first call.
  Journal TakeJournal();
  bool HasJournalEntries() const { return !m_Journal.empty(); }

  std::unique_ptr<JOV_VektObject> CreateInstance() const override {
    return std::make_unique<JOV_VektObjectRoot>();
  }

 private:
  friend class JOV_VektObject;
  friend class PageTwin;

  /// For subtrees that enter and leave. An object whose id is taken gets a new one.
  void Register(JOV_VektObject& subtree);
  void Forget(JOV_VektObject& subtree);
  void Note(const JOV_VektObject& object, ChangeKind kind);

  std::unordered_map<int64_t, JOV_VektObject*> m_mapById;
  int64_t m_nMembershipNumber = 0;
  Journal m_Journal;
  bool m_bKeepsJournal = false;
};
