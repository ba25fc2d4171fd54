#pragma once

#include "cutting/job/placement.h"

/// Aligning a sheet by hand: the marks that were printed, one after the other, and where the head
/// has to go for each. Positions are those of a driver's manual moves.
///
///     MarkSequence sequence(cutter, CutLayout::Of(document), device.GetMarkedJobShift());
///     device.MoveTo(sequence.GetTarget(i));          // the user aims, and then
///     if (!sequence.Confirm(i, device.GetHeadPosition())) AskAgain();
class MarkSequence {
 public:
  using Position = JOV_Point<int64_t>;

  /// The cutter's marks are laid out.
  MarkSequence(const JOV_VektCutter& cutter, const CutLayout& mat, Position jobShift);

  size_t GetCount() const { return m_vOrder.size(); }
  MarkCorner GetCorner(size_t index) const { return m_vOrder[index]; }
  /// The same corner on the sheet as it came from the printer.
  MarkCorner GetSheetCorner(size_t index) const;

  /// Where it was confirmed; else where the marks before it let it be expected.
  Position GetTarget(size_t index) const;
  /// Forgets the marks after it. False, and this one too, when it can't be there.
  bool Confirm(size_t index, Position head);

  /// In machine units along the page's axes.
  const MeasuredMarks& GetMeasured() const { return m_Marks.GetMeasuredMarks(); }
  void SetMeasured(const MeasuredMarks& measured);
  /// From two marks on.
  std::optional<MarkCorrection> GetCorrection() const { return m_Marks.ComputeTransform(m_Scale); }

 private:
  using Point = JOV_Point<double>;
  Point ToUnits(Point inches) const { return {inches.x * m_Scale.x, inches.y * m_Scale.y}; }
  Point GetExpected(MarkCorner corner) const;
  Position GetFirstTarget() const;

  JOV_VektRegMarks m_Marks;
  JobPlacement m_Placement;
  Point m_Scale;
  Position m_HeadFromJob;
  bool m_bVertical;
  bool m_bOriginAtSheet;
  std::vector<MarkCorner> m_vOrder;
};
