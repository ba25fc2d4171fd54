#pragma once

#include <map>
#include <memory>
#include <vector>

#include "workspace/tools/tool.h"

/// The tools of a canvas: the chosen one, and over it those that are lent while keys are held. The
/// tools hear from here when they come and go.
class ToolStack {
 public:
  explicit ToolStack(ToolCanvas& canvas) : m_Canvas(canvas), m_Plain(canvas) {}

  /// Null for one that has no row.
  JOV_VektToolUI* Find(ToolId id);
  /// Never null: while none is chosen, one that only knows the keys of all tools.
  JOV_VektToolUI& GetCurrent() { return m_vStack.empty() ? m_Plain : Get(m_vStack.back()); }
  ToolId GetTop() const { return m_vStack.empty() ? ToolId::kArrow : m_vStack.back(); }
  ToolId GetBase() const { return m_vStack.empty() ? ToolId::kArrow : m_vStack.front(); }
  bool IsEmpty() const { return m_vStack.empty(); }

  /// Over the current tool, or as the chosen one when there is none.
  void Push(ToolId id);
  void PopTemporary();
  /// Ends them all, with whatever they have under way.
  void Clear();

 private:
  JOV_VektToolUI& Get(ToolId id);
  void Pop();

  ToolCanvas& m_Canvas;
  JOV_VektToolUI m_Plain;
  std::map<ToolId, std::unique_ptr<JOV_VektToolUI>> m_Tools;
  std::vector<ToolId> m_vStack;
};
