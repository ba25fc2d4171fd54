// The rows of commands, menu lists and sections, as their files register them.

#include <map>

#include "workspace/selection_summary.h"
#include "workspace/tables/command_table.h"
#include "workspace/tables/list_table.h"
#include "workspace/tables/section_table.h"
#include "workspace/workspace.h"
#include "workspace/workspace_window.h"

namespace {

/// Made at the first call, since rows come before main in any order.
template <class Row>
std::multimap<long, Row>& GetTable() {
  static std::multimap<long, Row> table;
  return table;
}

template <class Row>
const Row* FindRow(long key) {
  const auto found = GetTable<Row>().find(key);
  return found == GetTable<Row>().end() ? nullptr : &found->second;
}

template <class Row>
std::vector<const Row*> GetRows() {
  std::vector<const Row*> rows;
  for (const auto& [key, row] : GetTable<Row>()) rows.push_back(&row);
  return rows;
}

}  // namespace

// Commands.

bool Always(Workspace&) { return true; }
bool HasDocument(Workspace& workspace) { return workspace.GetCurrentPage() != nullptr; }
bool HasSelection(Workspace& workspace) { return workspace.GetSelectionSummary().count > 0; }
bool HasShapesSelected(Workspace& workspace) { return workspace.GetSelectionSummary().shapes > 0; }
bool HasMultipleSelected(Workspace& workspace) {
  return workspace.GetSelectionSummary().members > 1;
}

CommandRows::CommandRows(std::initializer_list<Command> rows) {
  for (const Command& row : rows) GetTable<Command>().emplace(row.code, row);
}

const Command* FindCommand(long code) { return FindRow<Command>(code); }
std::vector<const Command*> GetCommands() { return GetRows<Command>(); }

// Lists.

MenuListRow::MenuListRow(MenuList row) { GetTable<MenuList>().emplace(row.tag, row); }
const MenuList* FindMenuList(long tag) { return FindRow<MenuList>(tag); }
std::vector<const MenuList*> GetMenuLists() { return GetRows<MenuList>(); }

bool ChooseFromMenuList(Workspace& workspace, long tag, int index) {
  const MenuList* list = FindMenuList(tag);
  if (!list) return false;
  workspace.GetWindow().EndToolAction();
  const std::vector<MenuListEntry> entries = list->entries(workspace);
  if (index < 0 || size_t(index) >= entries.size() || !entries[size_t(index)].enabled) return false;
  list->choose(workspace, index);
  return true;
}

// Sections.

SectionRow::SectionRow(Section row) { GetTable<Section>().emplace(long(row.type), row); }
const Section* FindSection(SectionType type) { return FindRow<Section>(long(type)); }
std::vector<const Section*> GetSections() { return GetRows<Section>(); }

WorkspacePane::WorkspacePane(Workspace& workspace, unsigned changes)
    : m_Workspace(workspace), m_Subscription(workspace.Subscribe(changes, [this](unsigned changed) {
        m_nChanges |= changed;
        if (IsVisible()) UpdateIfStale();
      })) {}

void WorkspacePane::UpdateIfStale() {
  if (!m_nChanges) return;
  UpdateControls();
  m_nChanges = 0;
}
