/*
 * Leads the user from one printed mark to the next and works out where the head should go for
 * each. The sequence measures on its own copy of the cutter's marks. A page point becomes a head
 * position by scaling, orienting, rounding and adding m_HeadFromJob, and Confirm takes the same
 * way back. Each confirmed mark improves the targets of those after it, so marks are meant to be
 * confirmed in order. At least one mark must exist, since the targets start from the first.
 */
#include "cutting/aligning/mark_sequence.h"

#include <algorithm>

#include "geometry/plane.h"

namespace {

constexpr int kRollOrigin = 3;
/// Where a corner of the upright sheet lies on a horizontal mat.
constexpr MarkCorner kTurned[] = {kBottomLeftMark, kTopLeftMark, kBottomRightMark, kTopRightMark};

}  // namespace

MarkSequence::MarkSequence(const JOV_VektCutter& cutter, const CutLayout& mat, Position jobShift)
    : m_Marks(*cutter.GetSettings().GetRegMarks()),
      m_Placement(cutter, mat),
      m_Scale(cutter.GetSettings().GetUnitsPerInch()),
      m_HeadFromJob(cutter.GetSettings().GetPointerWay() + jobShift),
      m_bVertical(mat.bVertical),
      m_bOriginAtSheet(cutter.GetOriginConvention() == kRollOrigin) {
  m_Marks.ClearMeasuredMarks();
  // The table is indexed by the value of the corner, so its entries must keep the order of
  // MarkCorner.
  const auto onPage = [&](MarkCorner corner) { return m_bVertical ? corner : kTurned[corner]; };
  // Round the sheet, on the side that has a mark.
  const bool bClockwise = m_Marks.GetMark(onPage(kTopRightMark));
  // With upright marks at top left, bottom left and bottom right, there is none at top right, so
  // the round goes down the left side first: top left, bottom left, bottom right. Corners without
  // a mark are skipped.
  for (const MarkCorner corner : {kTopLeftMark, bClockwise ? kTopRightMark : kBottomLeftMark,
                                  kBottomRightMark, bClockwise ? kBottomLeftMark : kTopRightMark})
    if (m_Marks.GetMark(onPage(corner))) m_vOrder.push_back(onPage(corner));
  // The example above then starts at bottom right. That also changes the mark from which GetTarget
  // estimates the others.
  if (m_Marks.GetKind() == MarkLayout::kThreeTopReversed ||
      m_Marks.GetKind() == MarkLayout::kThreeBottomReversed)
    std::ranges::reverse(m_vOrder);
}

MarkCorner MarkSequence::GetSheetCorner(size_t index) const {
  return m_bVertical ? m_vOrder[index]
                     : MarkCorner(std::ranges::find(kTurned, m_vOrder[index]) - kTurned);
}

MarkSequence::Point MarkSequence::GetExpected(MarkCorner corner) const {
  return ToUnits(m_Marks.GetExpectedPositions()[corner]);
}

// A mat is loaded to a known place. On a roll cutter the user has put the origin at the mark that
// is nearest to it.
MarkSequence::Position MarkSequence::GetFirstTarget() const {
  const Point first = m_Placement.Orient(GetExpected(m_vOrder[0]));
  if (!m_bOriginAtSheet) return RoundPosition(first) + m_HeadFromJob;
  const Point a = m_Placement.Orient(GetExpected(kTopLeftMark));
  const Point b = m_Placement.Orient(GetExpected(kBottomRightMark));
  // The way is counted from the corner that serves as origin. If the first mark is that corner,
  // the target is exactly zero and the head's offset is left out.
  const Position way = RoundPosition(first - m_Placement.GetOriginCorner(BoxBetween(a, b)));
  return way == Position{} ? way : way + m_HeadFromJob;
}

MarkSequence::Position MarkSequence::GetTarget(size_t index) const {
  const MarkCorner corner = m_vOrder[index], first = m_vOrder[0];
  // The best knowledge wins: the measured place, then the correction from several marks, then the
  // shift of the first mark alone, then the plain layout. For the shift, a first mark expected at
  // 100 and found at 108 moves one expected at 900 to 908.
  Point target;
  if (GetMeasured()[corner])
    target = *GetMeasured()[corner];
  else if (const std::optional<MarkCorrection> correction = GetCorrection())
    target = ToUnits(correction->Map(m_Marks.GetExpectedPositions()[corner]));
  else if (GetMeasured()[first])
    target = *GetMeasured()[first] + GetExpected(corner) - GetExpected(first);
  else
    return GetFirstTarget();
  return RoundPosition(m_Placement.Orient(target)) + m_HeadFromJob;
}

// The new mark is tried together with those before it. If no correction can be computed from them,
// the saved copy is put back without it; the later marks stay forgotten. The first mark has
// nothing to be checked against and is accepted.
bool MarkSequence::Confirm(size_t index, Position head) {
  MeasuredMarks measured = GetMeasured();
  for (size_t i = index; i < m_vOrder.size(); ++i) measured[m_vOrder[i]].reset();
  SetMeasured(measured);
  m_Marks.SetMeasuredMark(m_vOrder[index], m_Placement.Unorient(ToPoint(head - m_HeadFromJob)));
  if (index == 0 || GetCorrection()) return true;
  SetMeasured(measured);
  return false;
}

// The argument must be a separate copy, not the reference from GetMeasured, because the marks are
// cleared before it is read.
void MarkSequence::SetMeasured(const MeasuredMarks& measured) {
  m_Marks.ClearMeasuredMarks();
  for (const MarkCorner corner : m_vOrder)
    if (measured[corner]) m_Marks.SetMeasuredMark(corner, *measured[corner]);
}
