#pragma once

#include "editing/tools/selecting/snap_lines.h"
#include "foundation/point.h"
#include "platform/timer.h"
#include "workspace/undo_scope.h"

class JOV_VektSelection;

/// Moves, scales or turns the selection for as long as a drag or a gesture lasts, and tells the
/// status bar. Every call starts from where the objects were at first, so nothing adds up. Unless
/// it is committed they go back there. Inches and degrees.
class SelectionDrag {
 public:
  SelectionDrag(ToolCanvas& canvas, unsigned undoText);
  ~SelectionDrag();

  /// Around the selection, before the drag.
  const JOV_Rect<double>& GetStartBox() const { return m_Start; }

  /// `axes` is 1 for each direction in which it may go. A copy leaves the objects in sight.
  void DragMoveSelection(JOV_Point<double> way, JOV_Point<int> axes, bool bConstrain, bool bCopy);
  /// `sides` are the edges that follow, as overlay::GetHandleSides names them.
  void DragScaleSelection(JOV_Point<double> way, JOV_Point<int> sides, bool bKeepRatio,
                          bool bAboutCentre);
  void ScaleSelectionBy(double factor);
  enum Turn { kRotate, kSkewHorizontally, kSkewVertically };
  /// To the left for positive angles.
  void DragRotateSelection(Turn turn, double angle, bool bConstrain);

  bool Commit() { return m_Step.Commit(); }
  /// The lines that the selection has snapped to.
  void Draw(JOV_GfxContext2d& context) const;

 private:
  JOV_VektSelection& Revert();
  bool KeepsRatioAnyway() const;
  double GetSnapReach() const;
  void PlaceIn(const JOV_Rect<double>& box);
  /// Notes the lines that these edges lie on now.
  void ShowResult(unsigned edges, const JOV_String& more = {});

  ToolCanvas& m_Canvas;
  Workspace& m_Workspace;
  UndoScope m_Step;
  const JOV_Rect<double> m_Start;
  const JOV_VektSnapLines m_Lines;
  std::optional<JOV_VektSnapLines> m_CopyLines;  // with the originals
  const JOV_VektSnapLines* m_pLines = &m_Lines;  // those that count now
  SNAP_HITS m_Hits;
  double m_fAngle = 0;  // of the turn so far, which may be more than once around
  platform::Timer m_Notice;
};
