// The walk over a job that all drivers share.

#include <algorithm>
#include <cmath>

#include "cutting/driver/device.h"
#include "cutting/driver/progress.h"
#include "cutting/job/cut_sequence.h"
#include "foundation/limits.h"
#include "geometry/units.h"

namespace {

using Point = JOV_Point<double>;
using Position = JOV_VektDevice::Position;

enum JobTexts { kCutting = 1003, kSaving = 1244, kSearchingMarks = 106040 };

constexpr int64_t kMostPasses = 100;
/// So far a job may reach beyond the origin of a machine that stops there.
constexpr double kForgivenMm = 2;

Position Farther(Position a, Position b) { return {std::max(a.x, b.x), std::max(a.y, b.y)}; }

// The swivel points stay out of the count, because TurnFrom changes their number after CutPaths
// has summed up the range of the bar.
size_t CountSteps(const CutPlanPath& path) {
  return path.track.vPoints.size() - path.track.nSwivelPoints + path.vSegments.size();
}

}  // namespace

PlanTool JOV_VektDevice::DescribeTool(const Tool& tool) const {
  PlanTool described{.nHolder = tool.m_nToolIndex};
  if (m_bLaserMode) return described;
  described.nPasses = int(std::clamp<int64_t>(tool.m_nPasses, 1, kMostPasses));
  const Profile& profile = Settings().GetProfile();
  // A machine that is told the offset applies it by itself, and so it does the overcut unless the
  // user chooses that from a list.
  const bool bByMachine = profile.compensatesBladeItself || *Settings().GetBladeOffsetCommand(tool);
  if (tool.m_nKind == kDrawTool) return described;
  // 0.25 mm at 400 units per inch gives 0.25 / 25.4 * 400, about 3.94 units; a negative offset
  // counts as 0.
  if (!bByMachine)
    described.knife.dOffset =
        std::max(Settings().GetBladeOffsetMm(tool), 0.0) / 25.4 * Settings().m_nUnitsPerInch;
  if (!bByMachine || !profile.overcuts.empty() || !GetPlanStyle().bDragKnife) {
    const double exact = Settings().GetOvercutMm(tool) / 25.4 * Settings().m_nUnitsPerInch;
    const bool bExact = GetPlanStyle().nOvercut == PlanStyle::kExactOvercut;
    described.knife.dOvercut =
        std::max(bExact ? exact : double(Settings().GetOvercutUnits(tool)), 0.0);
  }
  described.knife.bExtendEnds = profile.extendsPathEnds;
  return described;
}

bool JOV_VektDevice::Lacks(CutAction action) const {
  return action == CutAction::kFlexCutTovak || (action == CutAction::kFlexCut && !HasFlexCut()) ||
         (action == CutAction::kScore && !Settings().SendsForce());
}

// Turns the task into m_Plan in machine units, then places it. FindMarksInJob calls this again
// once a correction is known, so the plan and the copies are replaced here, not added to.
bool JOV_VektDevice::BuildPlan() {
  const JobPlacement placement = GetPlacement();
  const JOV_Rect<double>& box = placement.GetJobBounds();
  // Negated so that a NaN size fails as well; one test on the sum bounds both sides.
  if (!(box.Width() + box.Height() < INT32_MAX)) return Fail(CutError::kOutOfReach);
  std::vector<PlanTool> tools;
  for (const Tool& tool : m_pTask->vTools) tools.push_back(DescribeTool(tool));
  PlanStyle style = GetPlanStyle();
  // A machine's own commands for curves lower the tool.
  if (m_bLaserMode && style.nCurves == PlanStyle::kKept) style.nCurves = PlanStyle::kFineChords;
  CutPlanBuilder builder(
      style, [&](Point point) { return placement.ToMachine(point); },
      double(Settings().m_nUnitsPerInch), double(Settings().GetCurveStep()));
  // Copies that touch have edges in common, which are cut once.
  m_vCopies = placement.GetCopyOffsets();
  std::vector<Point> planned{{}};
  if (placement.DoCopiesTouch()) {
    // The copies go into the sequence itself, so m_vCopies shrinks to one zero offset; otherwise
    // CutPaths would cut the whole plan again for each copy.
    planned = placement.GetCopyWays();
    m_vCopies = {{}};
  }
  const auto plan = [&] {
    const CutSequence sequence(*m_pTask, m_bLaserMode, planned);
    for (const auto& [outline, bInner] : sequence.vSteps)
      builder.Add(*outline, tools[outline->nTool], bInner);
  };
  if (limits::Run({.cancel = Cancel([this] { return m_Wire.IsCancelled(); })}, plan) !=
      limits::Outcome::kDone)
    return Fail(CutError::kTooIntricate);
  m_Plan = builder.Take();
  return m_Plan.empty() ? Fail(CutError::kNoJob) : PlaceJob();
}

// Works out m_JobOffset, which CheckReach and CutPaths add to the copies. Without print and cut it
// comes from the placing mode; with it, from the mark area when the origin lies at a mark, and it
// is otherwise zero before the shift.
bool JOV_VektDevice::PlaceJob() {
  const Placing placing = GetPlacing();
  const JobPlacement placement = GetPlacement();
  const JOV_VektRegMarks* marks = Settings().GetRegMarks();
  m_JobOffset = {};
  if (!m_bPrintAndCut) {
    // The holder runs outside the outline, and must not be stopped at the origin.
    const Profile& profile = Settings().GetProfile();
    const double outsideMm = (profile.compensatesBladeItself ? 0 : m_pTask->dBladeOffsetMm) +
                             (profile.extendsPathEnds ? m_pTask->dOvercutMm : 0);
    // Rounded up so that the room is not too small: 3.94 units become 4. The 1e-6 keeps rounding
    // noise, such as 4.0000000001, from becoming 5.
    const double room = std::ceil(outsideMm / 25.4 * Settings().m_nUnitsPerInch - 1e-6);
    m_JobOffset = placement.GetJobOffset(placing.nMode, GetPlanStyle().bDragKnife ? room : 0);
  } else if (placing.bOriginAtMark && marks &&
             Settings().GetPrintCutKind() != PrintCutKind::kByHand) {
    // A second layout, built with the mark area, gives the offset here, and m_Layout itself stays
    // as it is. The correction goes in unless the marks are measured from the origin.
    CutLayout sheet{m_Layout.matSize, m_Layout.bVertical,
                    marks->GetMarkArea() * kDocumentUnitsPerInch};
    if (!placing.bMarksMeasuredFromOrigin) sheet.correction = m_Layout.correction;
    m_JobOffset = JobPlacement(m_Cutter, sheet).GetJobOffset(CutMode::kOrigin);
  }
  m_JobOffset =
      m_JobOffset + placing.shift + (placing.bOriginOffset ? GetOriginOffset() : Position{});
  return CheckReach(placing);
}

// Takes the bounds of the plan once and shifts them for each copy, so the work doesn't grow with
// points times copies. The points don't contain m_JobOffset, which must be set before this call.
bool JOV_VektDevice::CheckReach(const Placing& placing) {
  Point low{HUGE_VAL, HUGE_VAL}, high = low * -1;
  const auto include = [&](Point point) {
    low = {std::min(low.x, point.x), std::min(low.y, point.y)};
    high = {std::max(high.x, point.x), std::max(high.y, point.y)};
  };
  for (const CutPlanPath& path : m_Plan) {
    std::ranges::for_each(path.track.vPoints, include);
    // The swivel that TurnFrom will put in isn't known yet. The holder stays on a circle of radius
    // offset round the tip, so the square from tip - offset to tip + offset covers whatever turn
    // it will be.
    if (const auto& [tip, heading, offset, corner] = path.track.start; offset > 0)
      for (const double way : {-offset, offset}) include(tip + Point{way, way});
    for (const CutPlanPath::Segment& segment : path.vSegments) include(segment.curve.end);
  }
  const double farthest = double(placing.nFarthest);
  const double nearest =
      placing.bClamps ? -kForgivenMm / 25.4 * Settings().m_nUnitsPerInch : -farthest;
  // A run is not begun when a later job of it wouldn't fit the ellipse.
  const JOV_Rect<double> run =
      GetPlacement().GetBoundsOfCopies().Moved(double(m_JobOffset.x), double(m_JobOffset.y));
  for (const Point copy : m_vCopies) {
    const Point offset = ToPoint(m_JobOffset) + copy, from = low + offset, to = high + offset;
    if (!(std::min(from.x, from.y) >= nearest && std::max(to.x, to.y) <= farthest))
      return Fail(CutError::kOutOfReach);
    // The width is measured from y = 0 to both sides: a job from -300 to 250 needs 300. The copy
    // and the whole run both have to fit.
    if (std::max({-from.y, to.y, -run.top, run.bottom}) > double(placing.nAcrossEllipse))
      return Fail(CutError::kTooWideForEllipse);
  }
  return run.Width() <= double(placing.nRound) || Fail(CutError::kLongerThanRound);
}

// True also means that there was nothing to look for: no print and cut, no marks, no sensor, marks
// already read or a correction in place. False comes from a failed command, reply, transform or
// new plan.
bool JOV_VektDevice::FindMarksInJob() {
  JOV_VektRegMarks* marks = m_Cutter.GetRegMarks();
  if (!m_bPrintAndCut || !marks || m_bMarksRead || GetPlacement().IsCorrected() ||
      Settings().GetPrintCutKind() != PrintCutKind::kBySensor)
    return true;
  // Such a machine finds the marks of a saved job before it starts that.
  if (m_DumpPath && TellsMarks()) return true;
  SetStatus(kSearchingMarks);
  if (!ReadRegMarkCommand(*marks) || !ReadRegMarkReply(*marks)) return false;
  // With no mark measured, the job goes on with the plan it has; measured marks that yield no
  // correction stop it.
  if (std::ranges::none_of(marks->GetMeasuredMarks(), [](auto& mark) { return mark.has_value(); }))
    return true;
  const std::optional<MarkCorrection> correction =
      marks->ComputeTransform(Settings().GetUnitsPerInch());
  if (!correction) return Fail(CutError::kMarksNotFound);
  m_Layout.correction = *correction;
  // The points in m_Plan were placed without the correction.
  return BuildPlan();
}

const JOV_VektDevice::Tool& JOV_VektDevice::GetFirstTool() const {
  return m_Plan.empty() ? Settings().GetToolData(0) : m_pTask->vTools[m_Plan.front().nTool];
}

bool JOV_VektDevice::WriteJob() { return InitCommand() && CutPaths() && FinishCommand(); }

void JOV_VektDevice::StartCutting(size_t steps) {
  m_bCutting = true;
  m_Wire.BeginCutting();
  m_nStepsDone = 0;
  SetStatus(IsToFile() ? kSaving : kCutting);
  if (!m_pProgress) return;
  m_pProgress->SetRange(0, long(steps));
  m_pProgress->SetProgress(0);
  m_pProgress->SetCanPause(m_Wire.CanRead());
}

void JOV_VektDevice::Advance(size_t steps) {
  m_nStepsDone += long(steps);
  if (m_pProgress) m_pProgress->SetProgress(m_nStepsDone);
}

bool JOV_VektDevice::CutPaths() {
  size_t steps = 0;
  for (const CutPlanPath& path : m_Plan) steps += CountSteps(path);
  StartCutting(steps * m_vCopies.size());
  m_Last = m_Farthest = {};
  if (m_pTask->bSheetBegun) {
    // The feed has to pass what the earlier jobs have left too.
    const JobPlacement placement = GetPlacement();
    const JOV_Rect<double> begun = placement.ToMachine(m_pTask->begun);
    for (const Point copy : placement.GetCopyOffsets())
      m_Farthest =
          Farther(m_Farthest, RoundPosition(Point{begun.right, begun.bottom} + copy) + m_JobOffset);
  }
  const CutPlanPath* previous = nullptr;
  for (const Point copy : m_vCopies) {
    if (m_pTask->bSkipped) break;
    m_Offset = m_JobOffset + RoundPosition(copy);
    for (CutPlanPath& path : m_Plan) {
      if (!MayGoOn()) return false;
      // previous outlives the loop over the copies, so a second copy that begins with the tool and
      // action the first one ended with sends no tool data again.
      if (!previous || previous->nTool != path.nTool || previous->nAction != path.nAction)
        SetToolData(m_pTask->vTools[path.nTool], path.nAction);
      previous = &path;
      // A reference, since the heading this outline ends with is written back below. While it is
      // empty, the swivel already in the track stays.
      std::optional<Point>& heading = m_BladeHeadings[m_pTask->vTools[path.nTool].m_nToolIndex];
      if (heading) path.track.TurnFrom(*heading);
      const long before = m_nStepsDone;
      if (!WritePath(path)) return false;
      // WritePath reports in lots of 64, and this adds the rest: of 150 steps it may have reported
      // 128, so 22 are left.
      Advance(before + CountSteps(path) - m_nStepsDone);
      // Neither a pierced hole nor the pointer turns the blade.
      if (!path.bPierce && !m_bLaserMode) heading = path.track.heading;
    }
  }
  m_Offset = {};
  return true;
}

bool JOV_VektDevice::WritePath(const CutPlanPath& path) {
  SetPass(path, path.nPass);
  if (path.bPierce) return WritePierced(path);
  const Polyline& points = path.track.vPoints;
  Move(Place(points.front()));
  if (!MayGoOn(true)) return false;
  if (m_bLaserMode) SwitchPointerOn(false);
  auto passStart = path.track.vPassStarts.begin();
  for (size_t i = 1; i < points.size(); ++i) {
    if (!MayGoOn()) return false;
    // With starts {5, 9}, the cut to point 6 sets pass 2 and the cut to point 10 sets pass 3,
    // since a start itself still belongs to the pass before.
    if (passStart != path.track.vPassStarts.end() && *passStart < i)
      SetPass(path, 1 + int(++passStart - path.track.vPassStarts.begin()));
    // The last point is never left out: the outline would not come free.
    const Position to = Place(points[i]), step = to - m_Last;
    const int64_t shortest = i + 1 < points.size() ? m_nShortestCut : 0;
    // A skipped point leaves m_Last where it was, so small steps add up: with a shortest cut of 3
    // and points 2 apart along x, the first is cut and then every second one. The first cut after
    // a move is exempt, whatever its length.
    if (m_nPenDownCount == 0 || std::max(std::abs(step.x), std::abs(step.y)) > shortest) Cut(to);
    if (i % 64 == 0) Advance(64);
  }
  if (m_bLaserMode) SwitchPointerOff(false);
  return true;
}

bool JOV_VektDevice::WritePierced(const CutPlanPath& path) {
  for (const Point point : path.track.vPoints) {
    Move(Place(point));
    if (!MayGoOn(true)) return false;
    Cut(Place(point));
  }
  return true;
}

// Zeroing the count makes WritePath take the next Cut as the first of a stroke. m_Farthest is left
// alone, as travel uses no material.
void JOV_VektDevice::Move(Position to) {
  PenUpMove(m_Last = to);
  m_nPenDownCount = 0;
}

void JOV_VektDevice::Cut(Position to) {
  if (m_bLaserMode)
    PenUpMove(to);
  else
    PenDownMove(to);
  ++m_nPenDownCount;
  m_Last = to;
  m_Farthest = Farther(m_Farthest, to);
}

Position JOV_VektDevice::GetAfterCutPosition(bool bFeedsAlongY) const {
  // A trace has used no material, and the cut that follows must start where it did. Nor has what
  // was cancelled before its first cut.
  if (Settings().m_nAfterCut == AfterCut::kRewind || m_bLaserMode || m_Farthest == Position{})
    return {};
  if (Settings().m_nAfterCut == AfterCut::kNothing) return m_Last;
  // With m_Farthest at {4000, 900}, 400 units per inch and an advance of 1 inch, feeding along y
  // gives {0, 1300} and along x {4400, 0}.
  const int64_t advance = std::llround(Settings().m_fAfterCutAdvance * Settings().m_nUnitsPerInchY);
  return bFeedsAlongY ? Position{0, m_Farthest.y + advance} : Position{m_Farthest.x + advance, 0};
}
