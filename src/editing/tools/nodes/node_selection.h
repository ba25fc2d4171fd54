#pragma once

#include <optional>
#include <vector>

#include "document/paths/path.h"

class JOV_VektObject;
class JOV_VektPage;

/// A node, a handle or a segment of a shape. It holds until the shape's outline changes.
struct NODE_HIT {
  enum Kind { kNode, kHandle, kSegment };

  Kind kind = kNode;
  JOV_VektObject* object = nullptr;
  JOV_VektPath* path = nullptr;
  size_t index = 0;  // of a segment, its first node
  double distance = 0;
};

/// What lies under a point of an outline, within a few pixels: a node or a shown handle before a
/// segment. Document units.
std::optional<NODE_HIT> HitTestNodes(const JOV_VektPathList& paths, JOV_Point<double> point,
                                     double zoom);

/// The shapes in an object whose nodes can be edited. Letters have theirs from the font.
void CollectNodeShapes(JOV_VektObject& object, std::vector<JOV_VektObject*>& shapes);

/// The selected nodes of a page's selected shapes, and the handle that was picked last. It holds
/// nothing itself: the nodes carry the marks, so none is left pointing at a node that has gone.
/// Edits are for the caller's UndoScope.
class JOV_VektNodeSelection {
 public:
  explicit JOV_VektNodeSelection(JOV_VektPage& page) : m_Page(page) {}

  /// Back to front, and before all what only serves, as a clip's frame: it isn't seen.
  std::vector<JOV_VektObject*> GetShapes() const;
  /// In the selected shapes first, then in the topmost other one. Of nodes that lie on each other a
  /// selected one is hit, or else the topmost.
  std::optional<NODE_HIT> HitTest(JOV_Point<double> point, double zoom) const;

  // The two ends of a closed path are one node.
  static bool IsSelected(const JOV_VektPath& path, size_t index);
  static void Select(JOV_VektPath& path, size_t index, bool bSelected);
  static void ClearNodesOf(JOV_VektObject& object);
  void Clear();
  /// No handle is the picked one then. The nodes stay selected.
  void DropHandle();
  /// Adds those in a rectangle, in document units.
  void SelectNodesInRect(const JOV_Rect<double>& rect);
  size_t GetCount() const;
  std::vector<JOV_Point<double>> GetPlaces() const;
  /// Selects nodes of an outline that has taken the place of others, and makes them where it has
  /// none. False when no place is on it or in it.
  static bool SelectNodesAt(JOV_VektObject& shape, const std::vector<JOV_Point<double>>& places);

  /// Makes shadows and blackouts the outlines of the shapes with selected nodes: it is their nodes
  /// that are seen. Hits don't hold any longer then. The edits below call it.
  void ApplyStyles();
  /// The picked handle alone, or else the nodes with theirs. Document units.
  void MoveNodes(JOV_Point<double> way);
  /// Frees their handles from each other.
  void BreakNodes();
  /// Paths that are left with one node go, and shapes that are left with no path.
  void DeleteNodes();

 private:
  template <class Visit>
  void VisitSelected(Visit&& visit) const;
  /// That of a selected node, while it can be seen.
  std::optional<JOV_VektNodeRef> FindPickedHandle() const;

  JOV_VektPage& m_Page;
};

/// The pen calls every node symmetric, corners too. Before a handle or its curve is dragged, the
/// node gets the kind that it looks like, or its other curve would be turned over.
void FitKindToHandles(JOV_VektPath& path, size_t handle);

/// Drags a segment by one of its points: a line moves as a whole, a curve bends between its nodes.
class SegmentDrag {
 public:
  /// The segment that starts at this node, taken at its place nearest to the point.
  SegmentDrag(const JOV_VektPath& path, size_t start, JOV_Point<double> point, bool bKeepSmooth);

  bool IsCurve() const { return m_Curve.has_value(); }
  /// Of a curve; the way is that from the beginning. The handles beyond its nodes follow as the
  /// nodes' kinds say, or to keep the outline smooth. A corner that gets a handle is a cusp.
  void DragSegment(JOV_VektPath& path, JOV_Point<double> way) const;

 private:
  size_t m_nStart;
  std::optional<JOV_BezierCurve> m_Curve;
  double m_fPlace = 0.5;
  std::optional<size_t> m_Before, m_After;  // the handles that keep it smooth at its nodes
};
