#pragma once

#include <string_view>
#include <vector>

#include "foundation/point.h"

/// Labels are not drawn here, but they move the pen, and lines go on from where they end. Points
/// are in plotter units; `room` is the way from the first scaling point to the second.
class HpglLabels {
 public:
  using Numbers = std::vector<double>;
  using Point = JOV_Point<double>;

  /// SI, SR, DI, DR, ES and LO; other commands change nothing.
  void Set(int command, const Numbers& numbers);

  // These answer where the pen is afterwards.

  /// LB
  Point Write(std::string_view text, Point pen, Point room);
  /// PB: the origin is that of all the lines together.
  Point WriteBlock(std::string_view text, Point pen, Point room);
  /// CP: by characters and lines, or without numbers to the start of the next line.
  Point Skip(const Numbers& numbers, Point pen, Point room);

 private:
  /// A pair of lengths, or of percentages of the room.
  struct Measure {
    Point value;
    bool isRelative;

    Point In(Point room) const;
  };
  /// From one character to the next, and to the line above.
  std::pair<Point, Point> GetSteps(Point room) const;
  void Begin(Point pen);

  Measure m_size{{0.5, 0.75}, true};
  Measure m_direction{{1, 0}, false};
  Point m_extraSpace;
  double m_dAhead = 1;  // the share of a line that lies beyond its origin
  double m_dAbove = 1;  // and of a block above it
  Point m_lineStart, m_end;
};
