/*
 * Turns the differences that the document twin finds into undo steps, and plays them forward or
 * back. Changes are pulled, not reported: CatchUp asks the twin and gives what it finds to the
 * innermost open scope, so it has to run before a scope opens, before one is gathered and before a
 * step is applied. A scope that commits passes its edits to the one around it, or becomes a step
 * if it was the outermost. The count of done steps splits the list into what Undo and Redo can
 * reach, and comparing it with the count at the last save tells whether the document is modified.
 */
#include "workspace/undo/undo_manager.h"

#include <algorithm>
#include <ranges>

#include "document/objects/artwork.h"
#include "document/pages/page.h"
#include "document/text/text_on_path.h"
#include "platform/application.h"
#include "workspace/undo/page_twin.h"
#include "workspace/undo_scope.h"
#include "workspace/workspace.h"

namespace {

using Step = JOV_UndoAction_Vekt;

/// A long run of typing is undone in pieces, and so is what is held for a quarter of a minute.
constexpr size_t kMostJoinedEdits = 40, kMostHeldEdits = 500;

// The order of the visits matters: GetFocus stores one flag per node in this order, and ApplyStep
// finds the flag again by counting. Leaves that aren't shapes are skipped in both.
template <class Visit>
void VisitNodes(const JOV_VektSelection& selection, Visit&& visit) {
  for (const JOV_VektObject* object : selection.GetObjects())
    object->VisitLeaves([&](const JOV_VektObject& leaf) {
      if (leaf.GetKind() != JOV_VektObject::kShape) return;
      for (const auto& path : leaf.GetPathList().GetPaths())
        for (size_t i = 0; i < path->GetNodeCount(); ++i) visit(*path, i);
    });
}

Step::Focus GetFocus(const JOV_VektData& data) {
  const JOV_VektPage* page = data.GetCurrentPage();
  if (!page) return {};
  const JOV_VektSelection& selection = page->GetSelection();
  Step::Focus focus{page->GetPageId(), selection.GetIds(), {}, {}};
  if (const auto* text =
          selection.HasTextCursor() ? AsText(selection.GetSingleTextObject()) : nullptr)
    focus.letters = text->GetSelectionRange();
  VisitNodes(selection, [&focus](const JOV_VektPath& path, size_t i) {
    focus.nodes.push_back(path.GetNodes()[i].m_bSelected);
  });
  // Flags without a selected node are dropped, so that this focus equals one that has no nodes at
  // all when AddStep compares them. ApplyStep reads missing flags as not selected, so nothing is
  // lost.
  if (!std::ranges::count(focus.nodes, true)) focus.nodes = {};
  return focus;
}

unsigned GetChanges(const Step& step) {
  unsigned changes = Workspace::kObjects | Workspace::kSelection | Workspace::kDocuments;
  for (const DocumentEdit& edit : step.edits) {
    if (edit.mat) changes |= Workspace::kMat;
    if (edit.pageList || std::ranges::any_of(edit.pages, [](auto& page) { return !!page.label; }))
      changes |= Workspace::kPages | Workspace::kView;
  }
  return changes;
}

// Appends, so that the edits stay in the order in which they were made, which ApplyStep relies on.
// The source is left with an empty list.
void MoveEdits(Step& from, Step& to) {
  std::ranges::move(std::exchange(from.edits, {}), std::back_inserter(to.edits));
}

}  // namespace

struct JOV_UndoManager_Vekt::Scope {
  int number = 0;
  Step step;
};

JOV_UndoManager_Vekt::JOV_UndoManager_Vekt(JOV_VektData& data)
    : m_Data(data), m_pTwin(std::make_unique<DocumentTwin>(data)) {}

JOV_UndoManager_Vekt::~JOV_UndoManager_Vekt() = default;

JOV_String JOV_UndoManager_Vekt::GetUndoName() const {
  return m_nDone > 0 ? m_vSteps[m_nDone - 1]->name : JOV_String();
}

JOV_String JOV_UndoManager_Vekt::GetRedoName() const {
  return m_nDone < m_vSteps.size() ? m_vSteps[m_nDone]->name : JOV_String();
}

// EndRun comes first, since a step that is undone mustn't grow any more and the store hasn't had
// it yet. Fetch comes before CatchUp and the count, so that a failure changes neither the document
// nor the position in the history.
unsigned JOV_UndoManager_Vekt::Undo() {
  EndRun();
  if (!CanUndo() || (m_pStore && !m_pStore->Fetch(*m_vSteps[m_nDone - 1]))) return 0;
  CatchUp();
  return ApplyStep(*m_vSteps[--m_nDone], false);
}

unsigned JOV_UndoManager_Vekt::Redo() {
  if (!CanRedo() || (m_pStore && !m_pStore->Fetch(*m_vSteps[m_nDone]))) return 0;
  CatchUp();
  return ApplyStep(*m_vSteps[m_nDone++], true);
}

// Works for steps of the history and for open scopes alike, and therefore leaves m_nDone to the
// caller.
unsigned JOV_UndoManager_Vekt::ApplyStep(Step& step, bool forward) {
  const JOV_VektPage* shown = m_Data.GetCurrentPage();
  const Step::Focus& focus = step.focus.GetTo(forward);
  // Has to be found out before the edits are applied, as they may put other objects in place of
  // the selected ones.
  const bool isTypedIn = shown && shown->GetSelection().HasTextCursor() &&
                         shown->GetSelection().GetIds() == focus.selection;
  // Edits build on each other: A then B is redone as A, B and undone as B, A.
  for (size_t i = 0, count = step.edits.size(); i < count; ++i)
    m_pTwin->Apply(step.edits[forward ? i : count - 1 - i], forward);
  if (JOV_VektPage* page = m_Data.FindPage(focus.pageId)) {
    m_Data.SetCurrentPage(page);
    JOV_VektSelection& selection = page->GetSelection();
    selection.SelectIds(focus.selection);
    JOV_VektObjectGroupText* text = AsText(selection.GetSingleTextObject());
    if (text && focus.letters) text->SetSelectionRange(focus.letters->first, focus.letters->second);
    // The counter runs across all paths of the selection, not within one. A node beyond the stored
    // flags is deselected.
    VisitNodes(selection, [&, count = size_t(0)](JOV_VektPath& path, size_t i) mutable {
      path.SelectNode(i, count < focus.nodes.size() && focus.nodes[count]);
      ++count;
    });
    // A text is selected without what it frames only while it is typed in.
    if (text && focus.letters && !isTypedIn) selection.Select({&GetWhole(*text)});
  }
  ++m_nRevision;
  const bool samePage = shown == m_Data.GetCurrentPage();
  return GetChanges(step) | (samePage ? 0 : Workspace::kPages | Workspace::kView);
}

// IsModified has to be asked while the old counts still stand. A saved document stays saved at
// count 0; a modified one gets -1, which no count can equal.
void JOV_UndoManager_Vekt::Clear() {
  m_nDoneWhenSaved = IsModified() ? -1 : 0;
  m_vSteps.clear();
  m_nDone = 0;
}

// Besides the position in the history, this sees changes that the twin hasn't taken yet and edits
// waiting in open scopes.
bool JOV_UndoManager_Vekt::IsModified() const {
  return m_nDoneWhenSaved != int64_t(m_nDone) || m_pTwin->HasChanges() ||
         std::ranges::any_of(m_vScopes, [](auto& scope) { return !scope.step.edits.empty(); });
}

void JOV_UndoManager_Vekt::SetSaved() {
  CatchUp();
  m_nDoneWhenSaved = int64_t(m_nDone);
}

void JOV_UndoManager_Vekt::SetDirty() {
  CatchUp();
  m_nDoneWhenSaved = -1;
  ++m_nRevision;
}

void JOV_UndoManager_Vekt::PassOver(const std::function<void()>& change) {
  CatchUp();
  change();
  // The twin has to know of it: what is deleted comes back as it was last.
  m_pTwin->TakeChanges();
}

// Taking the changes also brings the twin up to date. So the CatchUp within SetDirty finds nothing
// more, and the two don't call each other endlessly.
void JOV_UndoManager_Vekt::CatchUp() {
  DocumentEdit edit = m_pTwin->TakeChanges();
  if (edit.IsEmpty()) return;
  if (IsInScope())
    m_vScopes.back().step.edits.push_back(std::move(edit));
  else
    SetDirty();
}

void JOV_UndoManager_Vekt::EndRun() {
  // A step that may still grow isn't handed to the store yet.
  if (m_vSteps.empty() || !m_vSteps.back()->MayGrow()) return;
  m_vSteps.back()->joinable = false;
  m_vSteps.back()->press = 0;
  if (m_pStore) m_pStore->Keep(m_vSteps.back());
}

void JOV_UndoManager_Vekt::AddStep(Step step) {
  ++m_nRevision;
  // Null when something has been undone: a new step then joins nothing, but replaces the undone
  // ones.
  Step* last = m_nDone > 0 && m_nDone == m_vSteps.size() ? m_vSteps.back().get() : nullptr;
  const bool isHeld = last && step.press && last->press == step.press;
  // Joining needs the same name and an unbroken focus: the last step must end with the selection
  // and caret with which this one began. The step at which the document was saved doesn't grow,
  // because the count would stay the same and the document would still seem saved.
  if ((isHeld || (step.joinable && last && last->joinable)) && last->name == step.name &&
      last->focus.after == step.focus.before &&
      last->edits.size() < (isHeld ? kMostHeldEdits : kMostJoinedEdits) &&
      m_nDoneWhenSaved != int64_t(m_nDone)) {
    MoveEdits(step, *last);
    last->focus.after = std::move(step.focus.after);
    return;
  }
  EndRun();

  // Saved at 5 and undone to 3, a new step drops the fourth and fifth, so no undo or redo leads
  // back to the saved state.
  if (m_nDoneWhenSaved > int64_t(m_nDone)) m_nDoneWhenSaved = -1;
  m_vSteps.resize(m_nDone);
  const auto added = m_vSteps.emplace_back(std::make_shared<Step>(std::move(step)));
  // Each step dropped at the front moves the saved count too: 3 becomes 2, and 0 becomes -1, as
  // the saved state can't be reached any more.
  for (; m_vSteps.size() > m_nLimit; --m_nDoneWhenSaved) m_vSteps.pop_front();
  m_nDone = m_vSteps.size();
  if (m_pStore && !added->MayGrow()) m_pStore->Keep(added);
}

// Scopes.

int JOV_UndoManager_Vekt::OpenScope(const JOV_String& name) {
  // What changed before the scope opened belongs to the scope around it, or to no step, and
  // mustn't be taken back with this one.
  CatchUp();
  m_vScopes.push_back({++m_nLastScope, {.name = name, .focus = {GetFocus(m_Data), {}}}});
  return m_nLastScope;
}

JOV_UndoAction_Vekt* JOV_UndoManager_Vekt::GatherScope(int number) {
  if (!std::ranges::count(m_vScopes, number, &Scope::number)) return nullptr;
  CatchUp();
  // Scopes opened later and still open end here. Their edits move outwards one scope at a time,
  // which keeps the order.
  for (; m_vScopes.back().number != number; m_vScopes.pop_back())
    MoveEdits(m_vScopes.back().step, m_vScopes[m_vScopes.size() - 2].step);
  return &m_vScopes.back().step;
}

unsigned JOV_UndoManager_Vekt::CommitScope(int number, bool joinPrevious) {
  if (!GatherScope(number)) return 0;
  Step step = std::move(m_vScopes.back().step);
  m_vScopes.pop_back();
  if (step.edits.empty()) return 0;
  // Has to be worked out before the edits are moved away, either to the outer scope or into the
  // history.
  const unsigned changes = GetChanges(step);
  if (IsInScope()) {
    MoveEdits(step, m_vScopes.back().step);
    return changes;
  }
  step.focus.after = GetFocus(m_Data);
  step.joinable = joinPrevious;
  step.press = platform::Application::GetHeldPress();
  AddStep(std::move(step));
  return changes;
}

// The focus from the opening of the scope comes back with the edits. Clearing them lets a scope
// that stays open start afresh, so that the next Restore doesn't take the same edits back twice.
unsigned JOV_UndoManager_Vekt::RestoreScope(int number, bool close) {
  Step* step = GatherScope(number);
  if (!step) return 0;
  const unsigned changes = step->edits.empty() ? 0 : ApplyStep(*step, false);
  step->edits.clear();
  if (close) m_vScopes.pop_back();
  return changes;
}

UndoScope::UndoScope(Workspace& workspace, unsigned textId)
    : UndoScope(workspace, JOV_String(textId)) {}

UndoScope::UndoScope(Workspace& workspace, const JOV_String& name) : m_Workspace(workspace) {
  JOV_UndoManager_Vekt* history = workspace.GetUndoManager();
  if (!history) return;
  m_pHistory = history->weak_from_this();
  m_nScope = history->OpenScope(name);
}

// Whether Undo and Redo are enabled changes with the end of a scope, whatever it has done.

UndoScope::~UndoScope() {
  // After Commit the pointer is empty, so this takes back just those scopes that were never
  // committed.
  if (const auto history = m_pHistory.lock())
    m_Workspace.Notify(history->RestoreScope(m_nScope, true) | Workspace::kDocuments);
}

bool UndoScope::Commit(unsigned options) {
  const auto history = std::exchange(m_pHistory, {}).lock();
  if (!history) return false;
  if (JOV_VektPage* page = m_Workspace.GetCurrentPage()) {
    // Whatever has changed a shape, the text along it follows within the same step.
    static int64_t s_nFollowed = -1;
    // Has to come before CommitScope, whose look at the document then finds the moved text among
    // the changes of this step.
    FollowTextGuides(page->GetRoot(), s_nFollowed);
    s_nFollowed = std::max(s_nFollowed, page->GetRoot().GetChangeNumber());
  }
  const unsigned changes = history->CommitScope(m_nScope, options & kJoinPrevious);
  m_Workspace.Notify(changes | Workspace::kSelection | Workspace::kDocuments);
  return changes != 0;
}

void UndoScope::Restore() {
  if (const auto history = m_pHistory.lock())
    m_Workspace.Notify(history->RestoreScope(m_nScope, false));
}
