/*
 * Holds what the whole program shares: the open documents, the current page and tool, the default
 * appearance, the window and the list of receivers. Functions that change one of these call
 * Notify, which gathers the bits and posts a single delivery to the main queue, so receivers run
 * later and see the finished state. Before another document or page becomes current, LeavePage
 * finishes the tool action and removes empty texts while the old page is still current. Run offers
 * a command to the focused field, then to the tool, and last to the command table.
 */
#include "workspace/workspace.h"

#include <optional>

#include "document/data.h"
#include "document/objects/object_defaults.h"
#include "document/pages/page.h"
#include "platform/main_queue.h"
#include "ui/edit_command.h"
#include "workspace/data_list.h"
#include "workspace/empty_texts.h"
#include "workspace/selection_summary.h"
#include "workspace/settings/last_mat.h"
#include "workspace/tables/command_table.h"
#include "workspace/undo/undo_manager.h"
#include "workspace/workspace_window.h"

namespace {

struct Receiver {
  unsigned changes = 0;
  std::function<void(unsigned)> call;
};

constexpr unsigned kOtherPage =
    Workspace::kPages | Workspace::kObjects | Workspace::kSelection | Workspace::kView;
constexpr unsigned kOtherDocument =
    kOtherPage | Workspace::kDocuments | Workspace::kMat | Workspace::kTool;

// Commands that a focused text field may take for itself. One that it doesn't take goes on to the
// tool and the table.
constexpr std::pair<long, EditCommand> kFieldCommands[] = {
    {'undV', EditCommand::kUndo},      {'redV', EditCommand::kRedo},
    {'cut ', EditCommand::kCut},       {'copy', EditCommand::kCopy},
    {'past', EditCommand::kPaste},     {'mOxx', EditCommand::kDelete},
    {'sall', EditCommand::kSelectAll},
};

}  // namespace

// Kept in a shared_ptr so that a posted delivery can tell through a weak_ptr whether the workspace
// still exists. The window is never null: without a real one it points to noWindow.
struct Workspace::State {
  JOV_VektDataList documents;
  JOV_VektAppearance appearance{.fillColor = GetObjectDefaults().color};
  std::vector<std::pair<const void*, std::shared_ptr<void>>> shared;
  WorkspaceWindow noWindow;
  WorkspaceWindow* window = &noWindow;
  std::optional<SelectionSummary> summary;
  std::vector<std::weak_ptr<Receiver>> receivers;
  unsigned waiting = 0;
};

Workspace::Workspace() : m_pState(std::make_shared<State>()) {}

Workspace::~Workspace() {
  // Out of the list first: one that goes may still ask for another.
  while (!m_pState->shared.empty()) {
    // Goes from the last added to the first, so that an object is destroyed before those that were
    // there when it was added.
    const auto last = std::move(m_pState->shared.back());
    m_pState->shared.pop_back();
  }
}

JOV_VektData* Workspace::GetCurrentData() const { return m_pState->documents.GetCurrent(); }

JOV_VektPage* Workspace::GetCurrentPage() const {
  const JOV_VektData* data = GetCurrentData();
  return data ? data->GetCurrentPage() : nullptr;
}

JOV_VektSelection* Workspace::GetSelection() const {
  JOV_VektPage* page = GetCurrentPage();
  return page ? &page->GetSelection() : nullptr;
}

JOV_UndoManager_Vekt* Workspace::GetUndoManager() const {
  return m_pState->documents.GetUndoManager(GetCurrentData());
}

// Built at the first request and kept until Notify, Run or a delivery resets it. Don't hold the
// reference across any of these.
const SelectionSummary& Workspace::GetSelectionSummary() const {
  auto& summary = m_pState->summary;
  if (!summary) summary = GetSelection() ? SelectionSummary(*GetSelection()) : SelectionSummary();
  return *summary;
}

// Documents.

const JOV_VektDataList& Workspace::GetDocuments() const { return m_pState->documents; }

// Must be called before the current page changes, as both steps work on whatever page is current.
void Workspace::LeavePage() {
  if (!GetCurrentPage()) return;
  GetWindow().EndToolAction();
  DeleteEmptyTexts(*this);
}

JOV_VektData& Workspace::NewDocument() {
  auto data = std::make_unique<JOV_VektData>();
  data->SetTitle(GetDocuments().SuggestUntitledName());
  const JOV_VektAppSettings& settings = GetSettings();
  data->SetUnits(DocumentUnits(settings.last_mat_units));
  if (settings.remember_last_mat_size) {
    const auto [width, height] = GetLastMatSize(settings);
    data->SetMatSizeRaw(width, height);
    data->SetMaterialSizeRaw(settings.last_material_wu, settings.last_material_hu);
    // The setting is stored the other way round: 0 gives orientation 1, and any other value gives
    // 0.
    data->SetOrientation(JOV_VektData::Orientation(!settings.last_mat_orientation), false);
  }
  return AddDocument(std::move(data));
}

JOV_VektData& Workspace::AddDocument(std::unique_ptr<JOV_VektData> data) {
  LeavePage();
  if (data->GetPageCount() == 0) data->AppendNewPage();
  // Notifying before the document is added does no harm, since this just queues the bits; the
  // receivers are called later.
  Notify(kOtherDocument);
  return m_pState->documents.AddData(std::move(data));
}

void Workspace::CloseDocument(const JOV_VektData& data) {
  // Has to be asked before the removal, after which another document may be current and the
  // reference may be dangling.
  const bool current = &data == GetCurrentData();
  if (current) LeavePage();
  if (m_pState->documents.Remove(&data)) Notify(current ? kOtherDocument : kDocuments);
}

void Workspace::SelectDocument(int index) {
  const JOV_VektData* data = GetDocuments().GetAt(index);
  if (!data || data == GetCurrentData()) return;
  LeavePage();
  m_pState->documents.SelectAt(index);
  Notify(kOtherDocument);
}

void Workspace::MoveDocument(int from, int to) {
  if (m_pState->documents.Move(from, to)) Notify(kDocuments);
}

void Workspace::SelectPage(int index) {
  JOV_VektData* data = GetCurrentData();
  if (!data || !data->GetPage(index) || data->GetPage(index) == GetCurrentPage()) return;
  LeavePage();
  data->SetCurrentPageIndex(index);
  Notify(kOtherPage);
}

// For changes that make no undo step: the document counts as modified until it is saved, even if
// everything is undone.
void Workspace::MarkChanged(unsigned changes) {
  if (JOV_UndoManager_Vekt* history = GetUndoManager()) history->SetDirty();
  Notify(changes | kDocuments);
}

// Opens no undo scope of its own. Called outside of one, the new object makes no step and the
// document is merely marked as changed. The page owns the object; the pointer is null without a
// page or an object.
JOV_VektObject* Workspace::AddObjectToPage(std::unique_ptr<JOV_VektObject> object, bool select) {
  JOV_VektPage* page = GetCurrentPage();
  if (!page || !object) return nullptr;
  JOV_VektObject* added = page->AddObject(std::move(object), JOV_VektPage::kNextLayerColor);
  if (select) page->GetSelection().Select({added});
  Notify(kObjects | kSelection);
  return added;
}

// Commands and tools.

bool Workspace::Run(long code) {
  for (const auto& [fieldCode, edit] : kFieldCommands)
    if (fieldCode == code && GetOwner() && EditFocusedField(edit)) return true;
  if (GetWindow().OfferCommandToTool(code)) return true;
  const Command* command = CommandRows::Find(code);
  if (!command) return false;
  GetWindow().EndToolAction();
  // Ending the tool action may have changed the selection, and IsEnabled mustn't judge by an old
  // summary.
  m_pState->summary.reset();
  if (!command->IsEnabled(*this)) return false;
  command->run(*this);
  return true;
}

int Workspace::GetTool() const {
  const JOV_VektData* data = GetCurrentData();
  return data ? data->GetToolData().tool : JOV_VektToolData::kArrow;
}

void Workspace::SetTool(int tool) {
  if (!GetCurrentData()) return;
  GetCurrentData()->SetToolState(tool);
  Notify(kTool);
}

// What all share.

JOV_VektAppSettings& Workspace::GetSettings() const { return JOV_VektAppSettings::Get(); }

void Workspace::ApplyPreferences() {
  const JOV_VektAppSettings& settings = GetSettings();
  JOV_VektObjectDefaults& defaults = GetObjectDefaults();
  defaults.shadowSize = settings.default_shadow_size;
  defaults.keepAspectRatio = settings.keep_proportions_by_default;
  // A percentage becomes a fraction: 50 gives 0.5.
  defaults.workspaceFillAlpha = settings.workspace_alpha_fill / 100.0;
  defaults.fillOpenPaths = !settings.fill_closed_only;
  JOV_VektPage::SetGuidesVisibleByDefault(settings.show_guidelines);
  Notify(kSettings);
}

JOV_VektAppearance& Workspace::GetDefaultAppearance() const { return m_pState->appearance; }

void* Workspace::FindShared(const void* key) const {
  for (const auto& [ownKey, object] : m_pState->shared)
    if (ownKey == key) return object.get();
  return nullptr;
}

// Doesn't look for an earlier entry with the same key. FindShared answers the first one, so a
// second would stay hidden; ask there before adding.
void Workspace::AddShared(const void* key, std::shared_ptr<void> object) {
  m_pState->shared.emplace_back(key, std::move(object));
}

WorkspaceWindow& Workspace::GetWindow() const { return *m_pState->window; }

// The window isn't owned, so null has to be passed before it is destroyed.
void Workspace::SetWindow(WorkspaceWindow* window) {
  m_pState->window = window ? window : &m_pState->noWindow;
}

JOV_Dialog* Workspace::GetOwner() const { return GetWindow().GetOwner(); }

// The notification.

void Workspace::Notify(unsigned changes) {
  // Done at once and not at the delivery, so that code asking for the summary in between gets a
  // new one.
  if (changes & (kObjects | kSelection | kPages | kDocuments)) m_pState->summary.reset();
  // Bits already waiting mean that a delivery is posted. Notify(kObjects) followed by
  // Notify(kSelection) thus leads to one call with both bits.
  if (!changes || std::exchange(m_pState->waiting, m_pState->waiting | changes)) return;
  platform::PostToMain([this, alive = std::weak_ptr(m_pState)] {
    if (!alive.expired()) DeliverNotifications();
  });
}

Subscription Workspace::Subscribe(unsigned changes, std::function<void(unsigned)> receiver) {
  // The list holds weak pointers, so a subscription lasts as long as the caller keeps what is
  // returned here. Ended ones are cleared away at the next Subscribe.
  std::erase_if(m_pState->receivers, [](const auto& old) { return old.expired(); });
  auto subscription = std::make_shared<Receiver>(Receiver{changes, std::move(receiver)});
  m_pState->receivers.push_back(subscription);
  return subscription;
}

void Workspace::DeliverNotifications() {
  // Emptied before the receivers are called: a Notify from one of them then posts a new delivery
  // instead of being lost.
  const unsigned changes = std::exchange(m_pState->waiting, 0);
  if (!changes) return;
  m_pState->summary.reset();
  // Objects that have joined the selection by their ids get their marks before they are drawn.
  if (const JOV_VektSelection* selection = GetSelection()) selection->GetObjects();
  // Goes through a copy, because a receiver may subscribe and so change the list. One whose
  // subscription ends during the round is skipped, and the lock keeps the one being called alive.
  // Each gets all the bits, not just those it asked for.
  for (const auto& subscription : std::vector(m_pState->receivers))
    if (const auto receiver = subscription.lock(); receiver && (receiver->changes & changes))
      receiver->call(changes);
}
