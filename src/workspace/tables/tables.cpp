/*
 * Answers the usual command conditions from the current page and the selection summary, carries
 * out choices from menu lists, and refreshes side bar panes when the workspace reports changes.
 */
#include "workspace/selection_summary.h"
#include "workspace/tables/command_table.h"
#include "workspace/tables/list_table.h"
#include "workspace/tables/section_table.h"
#include "workspace/workspace.h"
#include "workspace/workspace_window.h"

// Commands.

bool Always(Workspace&) { return true; }
bool HasDocument(Workspace& workspace) { return workspace.GetCurrentPage() != nullptr; }
bool HasSelection(Workspace& workspace) { return workspace.GetSelectionSummary().count > 0; }
bool HasShapesSelected(Workspace& workspace) { return workspace.GetSelectionSummary().shapes > 0; }
bool HasMultipleSelected(Workspace& workspace) {
  return workspace.GetSelectionSummary().members > 1;
}

// Lists.

bool ChooseFromMenuList(Workspace& workspace, long tag, int index) {
  const MenuList* list = MenuListRow::Find(tag);
  if (!list) return false;
  workspace.GetWindow().EndToolAction();
  // Listed only after the tool's action has ended, so that the index is checked against the
  // entries as they are now.
  const std::vector<MenuListEntry> entries = list->entries(workspace);
  if (index < 0 || size_t(index) >= entries.size() || !entries[size_t(index)].enabled) return false;
  list->choose(workspace, index);
  return true;
}

// Sections.

WorkspacePane::WorkspacePane(Workspace& workspace, unsigned changes)
    : m_Workspace(workspace), m_Subscription(workspace.Subscribe(changes, [this](unsigned changed) {
        // The bits add up while the pane is hidden, and one UpdateIfStale later covers them all.
        m_nChanges |= changed;
        if (IsVisible()) UpdateIfStale();
      })) {}

void WorkspacePane::UpdateIfStale() {
  if (!m_nChanges) return;
  UpdateControls();
  // Cleared after UpdateControls, not before: with no bits left, GetChanges would report
  // everything as changed.
  m_nChanges = 0;
}
