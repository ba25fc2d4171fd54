#pragma once

#include <vector>

// Rows of pixels that a ShapeScan fills: three ways to say what a shape covers of them.

/// A row as runs, exact to any resolution.
class RunLine {
 public:
  /// Between start and end the covered height goes evenly from one value to the other.
  struct Run {
    double start;
    double end;
    double startHeight;
    double endHeight;
  };

  /// To the right of x1 the covered height is higher by this much than to the left of x0, with an
  /// even slope in between.
  void AddStep(double x0, double x1, double height);
  /// From left to right, without those that nothing covers.
  std::vector<Run> GetRuns() const;

 private:
  struct Bend {
    double x;
    double jump;
    double slope;
  };
  std::vector<Bend> m_bends;
};

/// A row of pixels with the covered height of each, averaged over its width.
class AlphaLine {
 public:
  AlphaLine(int firstPixel, int count) : m_first(firstPixel), m_changes(count) {}

  /// As RunLine::AddStep; what lies outside the row is cut off.
  void AddStep(double x0, double x1, double height);
  std::vector<double> GetHeights() const;

 private:
  int m_first;
  std::vector<double> m_changes;  // from each pixel to the next
};

/// A row of cells, several to the pixel, each of them outside, inside or on the outline.
class MaskLine {
 public:
  enum class Cover : char { None, Partial, Full };

  MaskLine(int firstPixel, int count, int cellsPerPixel = 1)
      : m_first(firstPixel), m_cellsPerPixel(cellsPerPixel), m_cells(count * cellsPerPixel) {}

  /// Marks the cells that the range touches. The outline wins over the inside.
  void MarkRange(Cover cover, double x0, double x1);
  const std::vector<Cover>& GetCells() const { return m_cells; }

 private:
  int m_first;
  int m_cellsPerPixel;
  std::vector<Cover> m_cells;
};
