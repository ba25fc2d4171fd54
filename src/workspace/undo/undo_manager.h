#pragma once

#include <cstdint>
#include <deque>
#include <functional>
#include <memory>
#include <vector>

#include "foundation/string.h"

class DocumentTwin;
class JOV_VektData;
struct JOV_UndoAction_Vekt;

/// Keeps the objects of steps somewhere else than in memory.
class UndoStepStore {
 public:
  virtual ~UndoStepStore() = default;
  /// A step has joined the history for good. Once its objects are safe elsewhere the store may drop
  /// them from the step's items, on the main thread; until then, or for ever, they stay.
  virtual void Keep(const std::shared_ptr<JOV_UndoAction_Vekt>& step) = 0;
  /// The step is about to be used: brings back what was dropped. False leaves all as it is.
  virtual bool Fetch(JOV_UndoAction_Vekt& step) = 0;
};

/// The undo history of one document, and whether that has changes which aren't saved. Steps are
/// made by UndoScope, and taken back by the commands Undo and Redo.
class JOV_UndoManager_Vekt : public std::enable_shared_from_this<JOV_UndoManager_Vekt> {
 public:
  /// The document as it is now counts as saved.
  explicit JOV_UndoManager_Vekt(JOV_VektData& data);
  ~JOV_UndoManager_Vekt();

  /// Neither can be done while a scope is open.
  bool CanUndo() const { return !IsInScope() && m_nDone > 0; }
  bool CanRedo() const { return !IsInScope() && m_nDone < m_vSteps.size(); }
  bool IsInScope() const { return !m_vScopes.empty(); }
  /// Empty without such a step.
  JOV_String GetUndoName() const;
  JOV_String GetRedoName() const;
  /// The one that Undo would take back; null without such a step.
  std::shared_ptr<const JOV_UndoAction_Vekt> GetLastStep() const {
    return m_nDone > 0 ? m_vSteps[m_nDone - 1] : nullptr;
  }
  /// Both answer the bits to notify, and 0 when nothing was done.
  unsigned Undo();
  unsigned Redo();
  /// The steps that are done and those that are undone.
  size_t GetStepCount() const { return m_vSteps.size(); }
  /// The next step joins none before it.
  void EndRun();
  /// Holds from the next step on.
  void SetLimit(size_t steps) { m_nLimit = steps; }
  void Clear();

  /// The document differs from what was saved, so that closing has to ask.
  bool IsModified() const;
  void SetSaved();
  /// It counts as changed until it is saved, whatever is undone.
  void SetDirty();
  /// Makes a change that is saved but is no reason to ask, as folding a group in the layers panel.
  void PassOver(const std::function<void()>& change);
  /// Rises with every step, undo, redo and SetDirty: for saving in the background.
  int64_t GetRevision() const { return m_nRevision; }

  void SetStore(std::unique_ptr<UndoStepStore> store) { m_pStore = std::move(store); }

 private:
  friend class UndoScope;
  struct Scope;

  /// Answers the number by which the others name the scope. They answer the bits to notify.
  int OpenScope(const JOV_String& name);
  unsigned CommitScope(int scope, bool joinPrevious);
  unsigned RestoreScope(int scope, bool close);
  /// Makes it the innermost one, with all changes so far. Null when it has ended.
  JOV_UndoAction_Vekt* GatherScope(int scope);
  /// Gives the changes since the last look to the innermost scope; without one they make no step.
  void CatchUp();
  void AddStep(JOV_UndoAction_Vekt step);
  unsigned ApplyStep(JOV_UndoAction_Vekt& step, bool forward);

  JOV_VektData& m_Data;
  std::unique_ptr<DocumentTwin> m_pTwin;
  std::vector<Scope> m_vScopes;  // the outermost first
  int m_nLastScope = 0;
  std::deque<std::shared_ptr<JOV_UndoAction_Vekt>> m_vSteps;
  size_t m_nDone = 0;
  size_t m_nLimit = 500;
  int64_t m_nDoneWhenSaved = 0;  // below 0 when no undo or redo leads back there
  int64_t m_nRevision = 0;
  std::unique_ptr<UndoStepStore> m_pStore;
};
