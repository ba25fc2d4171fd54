#pragma once

#include <vector>

#include "geometry/bezier_curve.h"

class Shape;

/// One drawing command of a CurvePath.
struct CurvePathCommand {
  enum class Kind { MoveTo = 0, LineTo = 1, CubicTo = 2, Close = 5 };

  Kind kind = Kind::MoveTo;
  /// Where the command ends; for a Close this is the point that its subpath started at.
  double x = 0;
  double y = 0;
  /// The tangents of a CubicTo, three times as long as its handles: the control points are
  /// start + start tangent / 3 and end - end tangent / 3.
  double startDx = 0;
  double startDy = 0;
  double endDx = 0;
  double endDy = 0;
  /// Of a MoveTo, once its subpath is finished: the number of the subpath's commands, this
  /// included.
  int subpathLength = 0;
  /// After a flattening: the index of the polyline's point that ends the command.
  int link = -1;
};

/// One point of a flattened outline.
struct FlatPoint {
  enum class Kind { Line = 0, Move = 1 };

  Kind kind = Kind::Move;
  double x = 0;
  double y = 0;
  /// The command that the point comes from and the place on it, 0 at its start and 1 at its end;
  /// -1 and 0 in a polyline without back data.
  int sourceCommand = -1;
  double sourceT = 0;
};

/// The outline that the polygon engine reads and writes: drawing commands, and the polyline that
/// they were last flattened into.
///
/// An outline goes through the engine as commands, one flattening, Fill, the operations of Shape
/// and back into commands. Simplify turns the result into few smooth curves again.
class CurvePath {
 public:
  /// Takes the commands away; the polyline stays.
  void Reset();

  // Each of these returns the index of the new command, or -1 when it added none: a Close without
  // an open subpath, or coordinates that are no numbers. A line or curve without an open subpath
  // starts one at its end point.
  int MoveTo(double x, double y);
  int LineTo(double x, double y);
  int CubicTo(double x, double y, double startDx, double startDy, double endDx, double endDy);
  /// Adds a curve that starts at the current point.
  int CubicTo(const JOV_BezierCurve& curve);
  int Close();

  const std::vector<CurvePathCommand>& GetCommands() const { return m_commands; }
  /// The curve that the CubicTo with this index draws.
  JOV_BezierCurve GetCurve(int command) const;

  /// Turns the commands into the polyline, within the tolerance of the curves.
  void Flatten(double tolerance);
  /// As Flatten, and no piece of the polyline is longer than four times the tolerance as far as the
  /// limits on the number of points allow.
  void FlattenEven(double tolerance);
  /// As Flatten, and every point knows the command that it comes from.
  void FlattenWithBackData(double tolerance);

  /// The last flattening: subpaths that each begin with a move point. A closed one ends on a point
  /// equal to its first.
  const std::vector<FlatPoint>& GetPoints() const { return m_points; }
  /// Chooses whether polyline points carry back data; a change empties the polyline.
  void EnableBackData(bool enable);

  /// Replaces the commands by few lines and curves that keep the corners and stay within the
  /// tolerance. The curves are fitted to an even polyline of that tolerance, which is left behind.
  void Simplify(double tolerance);

  /// Gives the polyline to an emptied shape as points and directed edges, every subpath closed.
  void Fill(Shape& shape) const;

 private:
  int Add(const CurvePathCommand& command);
  void FinishSubpath();
  void Flatten(double tolerance, double longestPiece, bool backData);

  std::vector<CurvePathCommand> m_commands;
  std::vector<FlatPoint> m_points;
  int m_subpathStart = -1;  // the MoveTo of the open subpath
  bool m_backData = false;
};
