/*
 * Keeps a canvas's tools in a stack whose bottom is the chosen one, makes each tool on first use
 * and tells it when it is activated, suspended, resumed or ended.
 */
#include "workspace/canvas/tool_stack.h"

#include <algorithm>

#include "workspace/tools/tool_table.h"

JOV_VektToolUI* ToolStack::Find(ToolId id) {
  const ToolInfo* row = ToolRow::Find(id);
  if (!row) return nullptr;
  std::unique_ptr<JOV_VektToolUI>& tool = m_Tools[id];
  if (!tool) tool = row->make(m_Canvas);
  return tool.get();
}

JOV_VektToolUI& ToolStack::Get(ToolId id) {
  JOV_VektToolUI* tool = Find(id);
  return tool ? *tool : m_Plain;
}

void ToolStack::Push(ToolId id) {
  if (std::ranges::count(m_vStack, id)) return;
  // Only the bottom tool is suspended, when the first one comes over it, and PopTemporary resumes
  // it once.
  if (m_vStack.size() == 1) GetCurrent().OnSuspend();
  m_vStack.push_back(id);
  GetCurrent().OnActivate();
}

// The tool leaves the stack first: what it does while it ends may come back here.
void ToolStack::Pop() {
  JOV_VektToolUI& tool = GetCurrent();
  m_vStack.pop_back();
  tool.CancelAction();
  tool.OnDeactivate();
}

void ToolStack::PopTemporary() {
  if (m_vStack.size() < 2) return;
  while (m_vStack.size() > 1) Pop();
  GetCurrent().OnResume();
}

void ToolStack::Clear() {
  while (!m_vStack.empty()) Pop();
}
