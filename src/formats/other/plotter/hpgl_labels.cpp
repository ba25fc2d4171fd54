/*
 * Works out where the pen stands after HPGL labels, from the size, direction, spacing and origin
 * that Set has stored. Write, WriteBlock and Skip move a remembered end and line start by cell
 * steps and return the new pen position, which the caller passes in again for the next label.
 */
#include "formats/other/plotter/hpgl_labels.h"

#include <algorithm>

#include "formats/other/plotter/hpgl_scanner.h"
#include "geometry/plane.h"

using Point = HpglLabels::Point;

// Relative values are percentages: 0.75 in a room 10000 wide gives 75.
Point HpglLabels::Measure::In(Point room) const {
  return isRelative ? Point{value.x * room.x / 100, value.y * room.y / 100} : value;
}

void HpglLabels::Set(int command, const Numbers& numbers) {
  constexpr double kUnitsPerCentimeter = 400;
  const bool hasPair = numbers.size() >= 2;
  const Point pair{numbers.empty() ? 0 : numbers[0], hasPair ? numbers[1] : 0};
  switch (command) {
    case Mnemonic("SI"):
      // Without two numbers the default size applies: 0.285 cm gives 114 units.
      m_size = {(hasPair ? pair : Point{0.285, 0.375}) * kUnitsPerCentimeter, false};
      break;
    case Mnemonic("SR"):
      m_size = {hasPair ? pair : Point{0.75, 1.5}, true};
      break;
    case Mnemonic("DI"):
    case Mnemonic("DR"):
      m_direction = {pair == Point() ? Point{1, 0} : pair, command == Mnemonic("DR")};
      break;
    case Mnemonic("ES"):
      m_extraSpace = pair;
      break;
    case Mnemonic("LO"): {
      // Nine places, column by column from the label's bottom left; so again from 11 on.
      const double origin = std::fmod(pair.x, 10);
      m_dAhead = origin < 4 ? 1 : origin < 7 ? 0.5 : 0;
      m_dAbove = 1 - std::fmod(std::max(origin, 1.0) - 1, 3) / 2;
    }
  }
}

// A cell is half as wide again as its character, and twice as high.
std::pair<Point, Point> HpglLabels::GetSteps(Point room) const {
  const Point size = m_size.In(room), along = Unit(m_direction.In(room));
  return {along * (1.5 * size.x * (1 + m_extraSpace.x)),
          Point{-along.y, along.x} * (2 * size.y * (1 + m_extraSpace.y))};
}

// Lines begin below the point to which the pen was last moved.
void HpglLabels::Begin(Point pen) {
  // A label that goes on where the last one ended keeps its line start, so a carriage return leads
  // back to the start of the whole line.
  if (!IsNear(pen, m_end, 1e-6)) m_lineStart = pen;
  m_end = pen;
}

Point HpglLabels::Write(std::string_view text, Point pen, Point room) {
  const auto [next, up] = GetSteps(room);
  Begin(pen);
  // Unsigned, so bytes above 127 count as printed characters and not as negative numbers.
  for (const uint8_t character : text) {
    if (character >= ' ') m_end = m_end + next * m_dAhead;
    if (character == '\b') m_end = m_end - next * m_dAhead;
    if (character == '\r') m_end = m_lineStart;
    if (character != '\n') continue;
    // A line feed keeps the column. The line start moves down as well, so that a carriage return
    // stays on the new line.
    m_end = m_end - up;
    m_lineStart = m_lineStart - up;
  }
  return m_end;
}

Point HpglLabels::WriteBlock(std::string_view text, Point pen, Point room) {
  // With three lines and half above, 2 * 0.5 raises the first one by a whole line.
  const double lines = double(std::ranges::count(text, '\n')) * m_dAbove;
  return Write(text, pen + GetSteps(room).second * lines, room);
}

Point HpglLabels::Skip(const Numbers& numbers, Point pen, Point room) {
  if (numbers.size() < 2) return Write("\r\n", pen, room);
  const auto [next, up] = GetSteps(room);
  Begin(pen);
  // Only the vertical part moves the line start, so a later carriage return comes back to the old
  // column.
  m_lineStart = m_lineStart + up * numbers[1];
  return m_end = m_end + next * numbers[0] + up * numbers[1];
}
