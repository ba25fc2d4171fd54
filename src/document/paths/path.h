#pragma once

#include <cstddef>
#include <limits>
#include <optional>
#include <vector>

#include "document/paths/path_node.h"
#include "foundation/rect.h"
#include "geometry/bezier_curve.h"
#include "geometry/matrix.h"

class JOV_GfxContext2d;
class JOV_VektPath;
class JOV_VektPathList;
struct JOV_VektPathCommand;

/// One node, named by its path and its place there. It holds until the path's nodes change.
struct JOV_VektNodeRef {
  JOV_VektPath* path = nullptr;
  size_t index = 0;

  friend bool operator==(const JOV_VektNodeRef&, const JOV_VektNodeRef&) = default;
};

/// A segment as the searches for one find it, with the place on it that is nearest to the point
/// asked for.
struct JOV_VektPathSegment {
  JOV_VektPath* path = nullptr;
  size_t startIndex = 0;  // of its first and last node
  size_t endIndex = 0;
  JOV_Point<double> hitPoint;
  double distance = 0;  // between the two points
};

/// One open or closed outline: a row of nodes that make lines and cubic curves.
///
/// A curve is stored as its two control points and its end, after the node where it starts. A
/// closed path repeats its first node at its end. Everything is in document units. A path is a
/// value: a copy has nodes of its own and belongs to no list.
class JOV_VektPath {
 public:
  /// Where a path lies among the others of its list, once the list has looked.
  enum Place { kOuter = 0, kOnly = 1, kInner = 2 };

  /// A line or a curve between two on-curve nodes.
  struct Segment {
    const JOV_VektPoint* start = nullptr;
    const JOV_VektPoint* control1 = nullptr;  // null for a line
    const JOV_VektPoint* control2 = nullptr;
    const JOV_VektPoint* end = nullptr;
    size_t startIndex = 0;
    size_t endIndex = 0;
    bool IsCurve() const { return control1 != nullptr; }
    /// The box of its nodes; the outline stays in it.
    JOV_Rect<double> GetBox() const;
    /// Of a curve only.
    JOV_BezierCurve GetCurve() const {
      return {start->Position(), control1->Position(), control2->Position(), end->Position()};
    }
  };

  JOV_VektPath() = default;
  JOV_VektPath(const JOV_VektPath& other) = default;
  JOV_VektPath(JOV_VektPath&& other) = default;
  /// Takes over the other path's nodes and flags, and stays in its own list.
  JOV_VektPath& operator=(JOV_VektPath other);

  // Nodes.
  const std::vector<JOV_VektPoint>& GetNodes() const { return m_vNodes; }
  size_t GetNodeCount() const { return m_vNodes.size(); }
  bool IsEmpty() const { return m_vNodes.empty(); }
  /// For changing nodes in place. Boxes and the owning object follow; take it anew for every edit.
  std::vector<JOV_VektPoint>& EditNodes();
  /// Selection, marks and visibility of a node change no geometry.
  void SelectNode(size_t index, bool bSelected) { m_vNodes[index].m_bSelected = bSelected; }
  void MarkNode(size_t index) { m_vNodes[index].m_bMarked = true; }
  void ClearNodeMarks();
  /// The first and last node of a closed path count once.
  size_t CountOnCurveNodes() const;

  /// Calls `visit` with each Segment in order. Control points that lead nowhere (before the first
  /// on-curve node, or fewer than a curve needs at the end) are passed over.
  template <class Visit>
  void VisitSegments(Visit&& visit) const;

  bool IsClosed() const { return m_bClosed; }
  bool IsPierce() const { return m_bPierce; }
  void SetPierce(bool bPierce) { m_bPierce = bPierce; }
  Place GetPlace() const { return m_nPlace; }
  void SetPlace(Place place) { m_nPlace = place; }

  JOV_VektPathList* GetList() const { return m_pList.pointer; }
  /// The object that the path belongs to has a fill.
  bool IsFilled() const;

  // Building. Coordinates that are no usable numbers add nothing, and neither does a curve on an
  // empty path.
  void MoveTo(double x, double y) { LineTo(x, y); }
  void LineTo(double x, double y);
  void CurveTo(double x1, double y1, double x2, double y2, double x3, double y3);
  void CurveToNodes(const JOV_VektPoint& control1, const JOV_VektPoint& control2,
                    const JOV_VektPoint& end);
  void QuadTo(double cx, double cy, double x, double y);
  void AddNode(const JOV_VektPoint& node);

  /// Makes the path end where it starts, with a line where there is a gap. A path of one on-curve
  /// node stays open.
  void Close();
  /// Makes a path closed whose ends lie within half a unit of each other, dropping tiny segments at
  /// its end, and open otherwise. Tells which.
  bool CloseIfEndsMeet();
  void Reverse();

  /// Box of all nodes, control points included, and of the outline itself. All zeros for an empty
  /// path.
  const JOV_Rect<double>& GetNodeBounds() const;
  const JOV_Rect<double>& GetCurveBounds() const;
  /// The latter as it would be after a transform, which is affine.
  JOV_Rect<double> GetCurveBounds(const Matrix3x3& next) const;

  /// Current positions = untransformed positions through the matrix. For the owner of the outline,
  /// which isn't told.
  void ApplyTransform(const Matrix3x3& matrix);
  /// The current positions become the untransformed ones.
  void BakePositions();
  /// Moves the nodes for good, both positions of each.
  void TransformAndBake(const Matrix3x3& matrix);

  // Polylines. A curve is cut into pieces no longer than the step, so that no point of it is
  // farther than half a step away; lines are cut too when asked for. Every end of a segment is
  // kept. A step that is not above 0 is refused.

  /// The points of the polyline; none when refused.
  std::vector<JOV_Point<double>> BuildFlattenedNodes(double step,
                                                     bool bSubdivideLines = false) const;
  /// Makes the path its polyline. False, changing nothing, when refused.
  bool Flatten(double step, bool bSubdivideLines = false);
  /// Fits few smooth curves to the outline, close enough that no cut shows it. False, changing
  /// nothing, for less than a line.
  bool Smooth();

  double GetLength() const;
  /// By the odd-even rule; an open path counts as if a line closed it.
  bool ContainsPoint(JOV_Point<double> point) const;
  /// The other path lies inside this one, which has to be closed.
  bool ContainsPath(const JOV_VektPath& other) const;
  /// The two outlines cross or touch.
  bool IntersectsPath(const JOV_VektPath& other) const;
  /// The segment nearest to a point; nothing when none is nearer than `within`. The last one, which
  /// follows the pointer of a drawing tool, can be left out.
  std::optional<JOV_VektPathSegment> FindNearestSegment(
      JOV_Point<double> point, double within = std::numeric_limits<double>::infinity(),
      bool bSkipLast = false);

  /// Adds the outline, or a cross for each pierced hole, to what the context fills or strokes next.
  void AddTo(JOV_GfxContext2d& context) const;
  std::vector<JOV_VektPathCommand> BuildCommands() const;

  // Editing by nodes. The first and the last node of a closed path are handled as the one point
  // that they are. Answers are false, and nothing changes, where there is no such node.

  /// The node to which a control point belongs.
  std::optional<size_t> GetAnchor(size_t index) const;
  /// An on-curve node at which a curve starts or ends.
  bool IsCurveNode(size_t index) const;
  /// Gives an on-curve node a kind and moves its handles to fit; lines become curves where the kind
  /// needs handles. Not for paths of less than three nodes.
  bool SetNodeType(size_t index, JOV_VektPoint::Kind kind);
  /// Frees the handles of a node from each other where they are.
  bool ResetNodeKind(size_t index);
  /// Takes out an on-curve node and joins its neighbours. The last one can't be deleted.
  bool DeleteNode(size_t index);
  /// Splits the segment that starts at a node, at its place nearest to a point, without changing
  /// the outline. Answers the new node's index.
  std::optional<size_t> InsertNodeOnSegment(size_t startIndex, JOV_Point<double> near);
  /// A closed path is open then.
  bool RemoveLastSegment();
  /// Moves a control point. The handle on the other side of its node follows as the node's kind
  /// says.
  void MoveHandleMirrored(size_t index, JOV_Point<double> to);

 private:
  friend class JOV_VektPathList;

  /// The list that owns a path; copies don't inherit it.
  struct ListLink {
    JOV_VektPathList* pointer = nullptr;
    ListLink() = default;
    ListLink(const ListLink&) {}
    ListLink& operator=(const ListLink&) { return *this; }
  };

  /// The nodes from which to look for what comes before and after a node: the same one, except
  /// where a closed path ends.
  struct Ends {
    size_t incoming;
    size_t outgoing;
  };

  void BeforeEdit();
  void OnChanged();
  void UpdateBounds() const;
  bool IsOnCurve(size_t index) const;
  bool IsControl(size_t index) const;
  Ends GetEnds(size_t index) const;
  void SetKind(Ends node, JOV_VektPoint::Kind kind);

  std::vector<JOV_VektPoint> m_vNodes;
  ListLink m_pList;
  Place m_nPlace = kOuter;
  bool m_bClosed = false;
  bool m_bPierce = false;  // when cut, each node is a hole to pierce
  mutable bool m_bBoundsValid = true;
  mutable JOV_Rect<double> m_rcNodeBounds;
  mutable JOV_Rect<double> m_rcCurveBounds;
};

template <class Visit>
void JOV_VektPath::VisitSegments(Visit&& visit) const {
  const size_t count = m_vNodes.size();
  size_t at = 0;
  while (at < count && m_vNodes[at].IsControlPoint()) ++at;
  while (at + 1 < count) {
    const JOV_VektPoint* node = &m_vNodes[at];
    if (!node[1].IsControlPoint()) {
      visit(Segment{node, nullptr, nullptr, node + 1, at, at + 1});
      ++at;
    } else {
      if (at + 3 >= count) return;
      visit(Segment{node, node + 1, node + 2, node + 3, at, at + 3});
      at += 3;
    }
  }
}
