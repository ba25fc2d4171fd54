/*
 * Collects the rows that tools register and keeps them sorted by button, then by place in its
 * pop-up.
 */
#include "workspace/tools/tool_table.h"

#include <algorithm>

namespace {

// Made on first use: the rows register themselves before main() begins.
std::vector<ToolRow>& Rows() {
  static std::vector<ToolRow> rows;
  return rows;
}

}  // namespace

RegisterTool::RegisterTool(const ToolRow& row) {
  const auto order = [](const ToolRow& tool) { return std::pair(tool.button, tool.place); };
  Rows().insert(std::ranges::upper_bound(Rows(), order(row), {}, order), row);
}

const std::vector<ToolRow>& GetToolRows() { return Rows(); }

const ToolRow* FindToolRow(ToolId id) {
  const auto found = std::ranges::find(Rows(), id, &ToolRow::id);
  // Points into the vector, so a later registration can leave it dangling.
  return found == Rows().end() ? nullptr : &*found;
}
