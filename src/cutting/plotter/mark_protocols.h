#pragma once

#include "cutting/job/placement.h"
#include "cutting/plotter/dialect.h"

/// The rectangle of the marks as a machine sees it.
struct MarkFrame {
  using Point = JOV_Point<double>;

  MarkFrame(const JOV_VektCutter& cutter, const CutLayout& layout, const JOV_VektRegMarks& marks);

  /// The mark at the near or the far end of each of the machine's axes.
  MarkCorner GetCorner(bool bFarX, bool bFarY) const { return corners[bFarX][bFarY]; }
  /// A position that the machine has told, as marks are measured.
  Point ToMeasured(Point machine) const {
    return placement.Unorient({bNegatesX ? -machine.x : machine.x, machine.y});
  }

  JobPlacement placement;
  double dUnitsPerMm;
  bool bVertical;
  Point origin;  // where the first mark is expected
  JOV_Point<int64_t> size;
  JOV_Point<int64_t> pageSize;  // the same along the page's axes
  MarkCorner corners[2][2] = {};
  bool bNegatesX = false;
};

bool StartMarkSearch(MarkProtocol protocol, Wire& wire, const MarkFrame& frame,
                     const JOV_VektRegMarks& marks);
/// True at once for the machines that correct by themselves.
bool ReadFoundMarks(MarkProtocol protocol, Wire& wire, const MarkFrame& frame,
                    JOV_VektRegMarks& marks);

/// The block of "TB" commands with which several makers' machines search; `search` is the one that
/// takes the distances.
void WriteTbSearch(Wire& wire, const MarkFrame& frame, const JOV_VektRegMarks& marks,
                   const char* search, const char* terminator);
