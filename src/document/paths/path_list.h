#pragma once

#include <array>
#include <limits>
#include <memory>
#include <optional>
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
  /// What becomes of a path when it is ended.
  enum End {
    kOpen = 0,
    kClosed = 1,
    kClosedIfEndsMeet = 2,  // JOV_VektPath::CloseIfEndsMeet
  };

  explicit JOV_VektPathList(JOV_VektPathListOwner* pOwner = nullptr) : m_pOwner(pOwner) {}
  JOV_VektPathList(const JOV_VektPathList&) = delete;
  JOV_VektPathList& operator=(const JOV_VektPathList&) = delete;

  const std::vector<std::unique_ptr<JOV_VektPath>>& GetPaths() const { return m_vPaths; }
  size_t GetPathCount() const { return m_vPaths.size(); }
  /// Null when out of range.
  JOV_VektPath* GetPath(size_t index) const;
  bool IsEmpty() const { return m_vPaths.empty(); }
  /// The object has a fill; false without an owner.
  bool IsFilled() const { return m_pOwner && m_pOwner->HasFill(); }
  size_t TotalNodeCount() const;

  /// The path comes as it is seen: its current positions become the untransformed ones. Control
  /// points before the first on-curve node are dropped. Null for a null path.
  JOV_VektPath* AddPath(std::unique_ptr<JOV_VektPath> path);
  /// Takes a path out; null when it is not in the list.
  std::unique_ptr<JOV_VektPath> TakePath(const JOV_VektPath* path);
  bool RemovePath(const JOV_VektPath* path) { return TakePath(path) != nullptr; }
  /// Forgets a path under construction too.
  void Clear();
  /// Becomes a copy of the other outline, untransformed positions included. For copying whole
  /// objects: the owner has to take over the transform as well.
  void CopyFrom(const JOV_VektPathList& other);
  /// Adds copies of the other outline's paths as they are seen there.
  void AppendCopies(const JOV_VektPathList& other);

  // Building. Lines and curves go to the path under construction, which joins the list when it is
  // ended; starting the next path ends it as well. A line without such a path starts one, a curve
  // does nothing.
  void MoveTo(double x, double y, End previous = kClosedIfEndsMeet) {
    BeginPathFromPoint({x, y}, previous);
  }
  void BeginPathFromPoint(const JOV_VektPoint& node, End previous = kClosedIfEndsMeet);
  void LineTo(double x, double y);
  void CurveTo(double x1, double y1, double x2, double y2, double x3, double y3);
  void CurveToNodes(const JOV_VektPoint& control1, const JOV_VektPoint& control2,
                    const JOV_VektPoint& end);
  void QuadTo(double cx, double cy, double x, double y);
  void AddNode(const JOV_VektPoint& node);
  /// The last node of the path under construction; (0, 0) without one.
  JOV_Point<double> GetCurrentPoint() const;
  /// Null when no path is under construction.
  JOV_VektPath* EndPath(End end = kOpen);
  /// Ends the path under construction as it is and hands it over instead of adding it.
  std::unique_ptr<JOV_VektPath> TakeCurrentPath() { return std::move(m_pCurrentPath); }

  // Closed shapes. A path under construction is ended first.
  JOV_VektPath* AddRect(const JOV_Rect<double>& rect);
  /// The corners are as wide and as high as the radius, at most half a side.
  JOV_VektPath* AddRoundedRect(const JOV_Rect<double>& rect, double radius);
  /// As wide as the rectangle, around its centre.
  JOV_VektPath* AddCircle(const JOV_Rect<double>& rect);
  JOV_VektPath* AddOval(const JOV_Rect<double>& rect);

  /// Unions of the paths' boxes; all zeros when there is no node.
  const JOV_Rect<double>& GetNodeBounds() const;
  const JOV_Rect<double>& GetCurveBounds() const;

  /// These two are for the owner, which isn't told.
  void ApplyTransform(const Matrix3x3& matrix);
  void BakePositions();
  /// Moves all nodes for good.
  void TransformAndBake(const Matrix3x3& matrix);

  /// Finds out which paths lie inside others (JOV_VektPath::GetPlace); done at most once for an
  /// unchanged outline.
  void ClassifyPaths() const;
  /// Leaves only the paths that lie inside no other.
  void RemoveContainedPaths();

  // What every path does for itself.
  void CloseAll();
  void CloseAllIfEndsMeet();
  void ReverseAll();
  void SmoothAll();
  void Flatten(double step, bool bSubdivideLines = false);
  void ClearNodeMarks();

  // Searches, in document units like everything here.

  enum Search : unsigned {
    kEverything = 0,
    kSkipInner = 1,             // paths that lie inside others
    kSkipSelected = 2,          // selected nodes
    kSkipControls = 4,          // control points
    kSkipUnmarkedControls = 8,  // control points whose handle isn't drawn
    kSkipLast = 16,             // the last node and segment of a path, which follow the pointer
    kUnfilledByOutline = 32,    // closed paths without a fill are hit on their outline only
  };

  /// Whether a point hits the object: it lies inside the closed paths by the odd-even rule, or
  /// within the tolerance of an open one.
  bool HitTest(JOV_Point<double> point, double tolerance, unsigned search = kEverything) const;
  /// The segment nearest to the point; nothing when none is nearer than `within`.
  std::optional<JOV_VektPathSegment> FindNearestSegment(
      JOV_Point<double> point, unsigned search = kEverything,
      double within = std::numeric_limits<double>::infinity()) const;
  /// The same within a tolerance that widens, up to twofold, as the page is zoomed out.
  std::optional<JOV_VektPathSegment> HitTestOutline(JOV_Point<double> point, double tolerance,
                                                    double zoom = 1,
                                                    unsigned search = kEverything) const {
    return FindNearestSegment(point, search, zoom < 1 ? tolerance * (2 - zoom) : tolerance);
  }

  // Of a closed path's two ends only the last node is found. Hidden nodes are not found at all.

  /// The first node whose 6 x 6 square the point is in.
  std::optional<JOV_VektNodeRef> FindNodeAt(JOV_Point<double> point,
                                            unsigned search = kEverything) const;
  /// The node nearest to the point among those that lie no farther than the reach in x and in y.
  std::optional<JOV_VektNodeRef> FindNearestNode(JOV_Point<double> point, double reach,
                                                 unsigned search = kEverything) const;
  std::vector<JOV_VektNodeRef> CollectNodesInRect(const JOV_Rect<double>& rect,
                                                  unsigned search = kEverything) const;

  // Drawing with the pen. The path being drawn is in the list like every other. Behind its active
  // node, the one placed last, a segment of three nodes follows the pointer.

  /// Starts a path whose first node is placed by the next AddDrawnNode. A path being drawn is
  /// finished.
  JOV_VektPath* StartDrawing(double x, double y);
  /// Goes on drawing an open path from one of its ends, which the next AddDrawnNode makes the
  /// active node. A path resumed at its start is turned round.
  bool ResumePath(JOV_VektNodeRef node);
  /// Places the node that followed the pointer, and starts the next segment at the point. To
  /// restart is to keep the active node instead, as a cusp, and begin the segment behind it anew.
  void AddDrawnNode(double x, double y, bool bRestart = false);
  /// Lets the end of the last segment follow the pointer, and while the button is held the handles
  /// of the active node too.
  void MoveDrawnHandles(double x, double y, bool bWithHandle);
  /// After the button is released: a curve that wasn't bent becomes a line unless it is to stay,
  /// and a path whose active node was placed on its start can be closed, which finishes it. Tells
  /// whether it was.
  bool CommitDrawnNode(bool bKeepCurve, bool bAllowClose);
  void FinishDrawnPath(bool bClose);
  std::optional<JOV_VektNodeRef> GetActiveNode() const;
  void MoveActiveNode(double dx, double dy);
  /// Gives the active node a kind (JOV_VektPath::SetNodeType).
  bool ApplyToCurrentPath(JOV_VektPoint::Kind kind);
  /// Puts the pen aside, so that the path can be edited by its nodes. Answers the segment that
  /// followed the pointer, with which ResumeDrawing goes on from the path's last node.
  std::optional<std::array<JOV_Point<double>, 3>> SuspendDrawing();
  bool ResumeDrawing(JOV_VektPath* path, const std::array<JOV_Point<double>, 3>& segment);

 private:
  friend class JOV_VektPath;

  void BeforeEdit();
  void OnPathChanged();
  void AppendFollowingSegment(const std::array<JOV_Point<double>, 3>& segment);
  template <class Visit>
  void VisitNodes(unsigned search, Visit&& visit) const;
  void UpdateBounds() const;

  JOV_VektPathListOwner* m_pOwner;
  std::vector<std::unique_ptr<JOV_VektPath>> m_vPaths;
  std::unique_ptr<JOV_VektPath> m_pCurrentPath;  // under construction, not yet in the list
  JOV_VektPath* m_pDrawnPath = nullptr;          // by the pen; one of the list
  bool m_bFollowing = false;                     // its last three nodes follow the pointer
  mutable bool m_bClassified = false;
  mutable bool m_bBoundsValid = true;
  mutable JOV_Rect<double> m_rcNodeBounds;
  mutable JOV_Rect<double> m_rcCurveBounds;
};
