#pragma once

#include <memory>
#include <vector>

#include "document/paths/path.h"

/// What an outline tells the object whose outline it is.
class JOV_VektPathListOwner {
 public:
  /// Before nodes are added, moved or removed: the owner makes the current positions the
  /// untransformed ones, so that an edit works on what is seen.
  virtual void BeforePathsEdited() = 0;
  /// The outline changed, or may have: boxes derived from it are out of date.
  virtual void OnPathsChanged() = 0;
  virtual bool HasFill() const = 0;

 protected:
  ~JOV_VektPathListOwner() = default;
};

/// The outline of a document object: its paths in order.
///
/// It owns its paths, and a path stays at its address until it is removed. The operations from
/// MoveTo to EndPath build one path after the other.
class JOV_VektPathList {
 public:
  explicit JOV_VektPathList(JOV_VektPathListOwner* pOwner = nullptr) : m_pOwner(pOwner) {}
  JOV_VektPathList(const JOV_VektPathList&) = delete;
  JOV_VektPathList& operator=(const JOV_VektPathList&) = delete;

  const std::vector<std::unique_ptr<JOV_VektPath>>& GetPaths() const { return m_vPaths; }
  size_t GetPathCount() const { return m_vPaths.size(); }
  bool IsEmpty() const { return m_vPaths.empty(); }

  /// Control points before the first on-curve node are dropped. Null for a null path.
  JOV_VektPath* AddPath(std::unique_ptr<JOV_VektPath> path);
  /// Takes a path out; null when it is not in the list.
  std::unique_ptr<JOV_VektPath> TakePath(const JOV_VektPath* path);
  bool RemovePath(const JOV_VektPath* path) { return TakePath(path) != nullptr; }
  void Clear();

  /// Unions of the paths' boxes; all zeros when there is no node.
  const JOV_Rect<double>& GetNodeBounds() const;
  const JOV_Rect<double>& GetCurveBounds() const;

  void ApplyTransform(const Matrix3x3& matrix);
  void BakePositions();

  /// Finds out which paths lie inside others (JOV_VektPath::GetPlace); done at most once for an
  /// unchanged outline.
  void ClassifyPaths();

 private:
  friend class JOV_VektPath;

  void BeforeEdit();
  void OnPathChanged();

  JOV_VektPathListOwner* m_pOwner;
  std::vector<std::unique_ptr<JOV_VektPath>> m_vPaths;
  std::unique_ptr<JOV_VektPath> m_pCurrentPath;  // under construction, not yet in the list
  bool m_bClassified = false;
  mutable bool m_bBoundsValid = true;
  mutable JOV_Rect<double> m_rcNodeBounds;
  mutable JOV_Rect<double> m_rcCurveBounds;
};
