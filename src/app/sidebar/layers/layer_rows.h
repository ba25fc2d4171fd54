#pragma once

#include <cstdint>
#include <optional>
#include <vector>

class JOV_VektObject;
class JOV_VektPage;

/// A page's tree as the layers panel lists it: from front to back, each expanded group followed by
/// what is in it. It keeps ids, so it may lag behind the page without harm.
class JOV_VektControlLayersUI {
 public:
  struct Row {
    int64_t id;
    long depth;  // 0 for what lies in no group or layer
  };

  /// Where dragged objects go: into a container, above one of its children or else at its bottom.
  struct DropTarget {
    JOV_VektObject* pContainer;
    const JOV_VektObject* pBelow;
    long depth;
  };

  /// No rows without a page.
  void RebuildRows(const JOV_VektPage* page);
  const std::vector<Row>& GetRows() const { return m_vRows; }
  long GetRowCount() const { return long(m_vRows.size()); }
  /// Null outside the list, and for an object that is gone.
  JOV_VektObject* GetRowObject(const JOV_VektPage* page, long row) const;

  /// For the gap above a row, at the depth nearest to the wanted one that there is in that place.
  /// None where the selection would get into itself.
  std::optional<DropTarget> FindDropTarget(JOV_VektPage& page, long gap, long depth) const;

 private:
  void AddChildren(const JOV_VektObject& container, long depth);

  std::vector<Row> m_vRows;
};
