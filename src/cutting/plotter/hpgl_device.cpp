/*
 * Turns the steps of a job, and moves by hand, into the strings of m_Dialect and writes them to
 * the wire. A job is opened by InitCommand, goes through SetToolData and the pen moves, and ends
 * in FinishCommand or CancelCommand. What was last sent is remembered, so that only changes are
 * written, and WriteHeader forgets it. By hand, SendJobHeader opens and SendJobTrailer closes,
 * with m_bManual telling whether one is open; a position kept there shifts a later print and cut
 * job.
 */
#include "cutting/plotter/hpgl_device.h"

#include <algorithm>
#include <cmath>

#include "cutting/plotter/mark_protocols.h"

JOV_VektDeviceHpgl::JOV_VektDeviceHpgl(const JOV_VektCutter& cutter) : JOV_VektDevice(cutter) {
  // Named with its class, since a virtual call in a constructor reaches no further than this class
  // anyway.
  JOV_VektDeviceHpgl::SetCutter(cutter);
}

void JOV_VektDeviceHpgl::SetCutter(const JOV_VektCutter& cutter) {
  JOV_VektDevice::SetCutter(cutter);
  // A copy made from the settings as they are now: after a change to them, SetCutter has to run
  // again. With a `shortestCut` of 2, 1016 units per inch leave 2 and 508 leave 1.
  m_Dialect = GetDialect(cutter);
  // Two units are a twentieth of a millimetre on most machines, but half of one on the coarsest.
  m_nShortestCut = std::min<int64_t>(m_Dialect.shortestCut, Settings().m_nUnitsPerInch / 490);
}

// In print and cut the kept position is taken off, because the machine now counts from there: with
// no mark shift, a head kept at (100, 50) shifts the job by (-100, -50).
JOV_VektDevice::Placing JOV_VektDeviceHpgl::GetPlacing() const {
  const CutMode mode = Settings().GetCutMode();
  const bool bCentred = mode == CutMode::kCenter && !m_bPrintAndCut;
  return {.nMode = mode,
          .bOriginAtMark = m_Dialect.originAtMark,
          .bClamps = m_Dialect.clamps && !bCentred,
          .shift = m_bPrintAndCut ? m_Dialect.markShift - m_Kept : Position{}};
}

JOV_VektDevice::Position JOV_VektDeviceHpgl::ToWire(Position position) const {
  // A job that is centred on the head lies on both sides of the origin.
  if (m_Dialect.clamps && (Settings().m_nCutMode != CutMode::kCenter || m_bPrintAndCut))
    position = {std::max<int64_t>(position.x, 0), std::max<int64_t>(position.y, 0)};
  // After the clamping, which would otherwise turn each mirrored x into 0. The swap comes last, so
  // clamps and mirroring work on the machine's x and y: with clamps and `yFirst`, (-3, 40) is
  // written as 40,0.
  if (m_Dialect.negatesX) position.x = -position.x;
  return m_Dialect.yFirst ? Position{position.y, position.x} : position;
}

void JOV_VektDeviceHpgl::PenUpMove(Position to) {
  const Position written = ToWire(to);
  m_Wire.Put(m_Dialect.up, {written.x, written.y});
  // Both other kinds of flushing send what is waiting here, so a finished path doesn't lie in the
  // buffer.
  m_Dialect.flushing == Dialect::kInPackets ? m_Wire.FlushPackets() : m_Wire.Flush();
}

void JOV_VektDeviceHpgl::PenDownMove(Position to) {
  const Position written = ToWire(to);
  // The short form continues a cut command, so it can't be the first after a move with the pen up.
  m_Wire.Put(m_nPenDownCount > 0 && m_Dialect.furtherDown ? m_Dialect.furtherDown : m_Dialect.down,
             {written.x, written.y});
  m_Dialect.flushing == Dialect::kAtEveryMove&& m_Wire.CanRead() ? m_Wire.Flush()
                                                                 : m_Wire.FlushPackets();
}

// Where the user can't set a speed for the moves between the cuts, they have that of the cuts.
JOV_VektDeviceHpgl::ToolValues JOV_VektDeviceHpgl::GetValues(const Tool& tool,
                                                             CutAction action) const {
  const bool bOwnUpSpeed = Settings().Has2(CAP2_UP_SPEED) && tool.m_nMoveSpeed > 0;
  return {bOwnUpSpeed ? tool.m_nMoveSpeed : tool.m_nSpeed, tool.m_nSpeed,
          action == CutAction::kScore ? tool.m_nScoringPressure : tool.m_nPressure};
}

void JOV_VektDeviceHpgl::WriteValues(const Dialect::Values& commands, const ToolValues& values) {
  if (Settings().SendsSpeed() || Settings().SendsForce()) m_Wire << commands.before;
  // "US" comes first in its pattern and takes the speed between cuts: 30 and 10 give "US30;VS10;".
  // A pattern without it starts with the speed of the cut.
  const bool bNamesUpSpeed = std::string_view(commands.speed).starts_with("US");
  if (Settings().SendsSpeed())
    m_Wire.Put(commands.speed, {bNamesUpSpeed ? values.upSpeed : values.speed, values.speed});
  if (Settings().SendsForce()) m_Wire.Put(commands.force, {values.force});
  // Remembered even if the settings kept a value from being sent, so SetToolData doesn't come back
  // to it for each path.
  m_SentValues = values;
}

void JOV_VektDeviceHpgl::WriteHeader() {
  m_Wire << m_Dialect.header;
  WriteValues(m_Dialect.headerValues, GetValues(GetFirstTool(), CutAction::kCut));
  // Where paths have patterns of their own, the header's values don't count as sent, and the first
  // path writes them.
  if (*m_Dialect.pathValues.speed) m_SentValues.reset();
  // No tool has this index, so the first path selects its holder.
  m_nHolder = -1;
  m_bFlexCutting = false;
}

bool JOV_VektDeviceHpgl::InitCommand() {
  m_Wire.Linger(m_Dialect.startMs);
  // Marks are looked for ahead of the header unless the dialect wants them after it. If that
  // fails, no header is written.
  if (!m_Dialect.marksAfterHeader && !FindMarksInJob()) return false;
  WriteHeader();
  return FindMarksInJob() && m_Wire.Flush();
}

void JOV_VektDeviceHpgl::SetToolData(const Tool& tool, CutAction action) {
  const bool bOtherHolder = std::exchange(m_nHolder, tool.m_nToolIndex) != tool.m_nToolIndex;
  if (bOtherHolder) m_Wire.Put(m_Dialect.selectHolder, {m_nHolder + m_Dialect.firstHolder});
  // A new holder gets its choices even if the text is the same as before.
  if (m_Dialect.sendsChoices && (bOtherHolder || m_sSentChoices != GetChoices(tool)))
    m_Wire << (m_sSentChoices = GetChoices(tool));
  const bool bFlexCut = action == CutAction::kFlexCut;
  // Only a change is written: the command on entering a flex cut, the other on leaving it.
  if (std::exchange(m_bFlexCutting, bFlexCut) != bFlexCut)
    m_Wire << (bFlexCut ? m_Dialect.flexCut : m_Dialect.afterFlexCut);

  const ToolValues values = GetValues(tool, action);
  // After a reset m_SentValues is empty and equals nothing, so the values are sent.
  if (m_SentValues == values) return;
  Dialect::Values commands = m_Dialect.pathValues;
  // Where the header chooses the pen with its values, a blank only ends the last move.
  if (!*commands.speed)
    commands = {*m_Dialect.headerValues.before ? " " : "", m_Dialect.headerValues.speed,
                m_Dialect.headerValues.force};
  WriteValues(commands, values);
}

std::string JOV_VektDeviceHpgl::GetChoices(const Tool& tool) const {
  return std::string(Settings().GetQualityCommand(tool)) + Settings().GetBladeOffsetCommand(tool);
}

bool JOV_VektDeviceHpgl::FinishCommand() {
  m_Wire << m_Dialect.beforeLastMove;
  if (m_Dialect.movesAfterCut) Move(GetAfterCutPosition(m_Dialect.yFirst));
  m_Wire << m_Dialect.end;
  return WaitAfterEnd(m_Dialect.endMs);
}

void JOV_VektDeviceHpgl::CancelCommand() {
  if (m_bLaserMode) m_Wire << m_Dialect.laserOff;
  // Lifts the tool where it is before the head goes anywhere else.
  Move(m_Last);
  // The next job begins where the head stays.
  if (m_pTask && m_Dialect.movesAfterCut) Move(GetAfterCutPosition(m_Dialect.yFirst));
  m_Wire << m_Dialect.end;
}

// Only a raised tool allows a pause; the result says so.
bool JOV_VektDeviceHpgl::PauseMachine(bool bToolUp) {
  // A number at the end of a move would wait for its next digit.
  if (bToolUp && std::string_view(m_Dialect.up).ends_with("%d")) m_Wire << " ";
  return bToolUp;
}

bool JOV_VektDeviceHpgl::WriteTest() {
  if (!m_Dialect.test.empty()) return Send(m_Dialect.test);
  m_Wire << m_Dialect.manualHeader;
  // These moves pass through ToWire, so they suit machines with swapped axes.
  Move({0, 500});
  Move({});
  return Send(m_Dialect.manualEnd);
}

void JOV_VektDeviceHpgl::SendJobHeader() {
  m_bManual = true;
  // Positions by hand count from the origin again, and a position kept earlier no longer applies.
  m_Head = m_Kept = {};
  Send(m_Dialect.manualHeader);
}

void JOV_VektDeviceHpgl::SendJobTrailer(unsigned flags) {
  // Without an open header there is nothing to close, so a second call does nothing.
  if (!std::exchange(m_bManual, false)) return;
  m_Wire << m_Dialect.laserOff;
  const bool bHome = flags & kReturnHome;
  if (bHome) m_Wire << m_Dialect.manualHome;
  // With this protocol the session stays open for the job, and no end is written.
  const bool bJobFollows = flags & kLeaveOpen && m_Dialect.marks == MarkProtocol::kTb25;
  const bool bKeeps = !bHome && flags & kKeepPosition && m_Dialect.keptEnd;
  // This end makes the head's place the machine's origin; GetPlacing takes it off later.
  if (bKeeps) m_Kept = m_Head;
  if (bHome ? !m_Dialect.homeEnds : !bJobFollows)
    m_Wire << (bKeeps ? m_Dialect.keptEnd : m_Dialect.manualEnd);
  if (!WaitAfterEnd(m_Dialect.manualEndMs)) Fail(CutError::kNotSent);
}

void JOV_VektDeviceHpgl::Jog(Direction direction, int nStep) {
  if (!m_bManual) SendJobHeader();
  JOV_VektDevice::Jog(direction, nStep);
}

void JOV_VektDeviceHpgl::MoveTo(Position position) {
  if (m_Dialect.clamps)
    position = {std::max<int64_t>(position.x, 0), std::max<int64_t>(position.y, 0)};
  // m_Head gets the clamped position, so the next step starts from where the head is and not from
  // beyond the edge.
  Move(m_Head = position);
  Send("");
}

void JOV_VektDeviceHpgl::MoveToAndFlush(Position position) {
  MoveTo(position + Settings().GetPointerWay());
}

// Two strokes, each twice the arm long: around (500, 500) with an arm of 200, the first runs from
// (300, 500) to (700, 500). The head ends in the middle.
void JOV_VektDeviceHpgl::CutCross(Position centre, int64_t arm) {
  for (const Position half : {Position{arm, 0}, Position{0, arm}}) {
    Move(centre - half);
    PenDownMove(centre + half);
  }
  Move(centre);
}

bool JOV_VektDeviceHpgl::CutCalibrationCross() {
  if (*m_Dialect.ownCross) return Send(m_Dialect.ownCross);
  if (m_Dialect.crossArm == 0) return false;
  m_CalibrationPoint = m_Head = m_Head + Position{m_Dialect.crossOffset, m_Dialect.crossOffset};
  CutCross(m_Head, m_Dialect.crossArm);
  if (!Send(m_Dialect.afterCross)) return false;
  if (m_Dialect.crossWaitMs == 0) return true;
  // The wait covers the way home in millimetres, with a fifth to spare. At 1016 units per inch, a
  // head at (4064, 0) is 101.6 mm away, which at 300 mm/s adds 406 ms.
  const double way = std::hypot(m_Head.x, m_Head.y) / Settings().m_nUnitsPerInch * 25.4;
  // There and back, to get the speed that the machine's units can express. At 0 only the fixed
  // wait remains.
  const int64_t speed = m_Cutter.SpeedToMmPerSec(m_Cutter.SpeedFromMmPerSec(300));
  m_Wire.Linger(m_Dialect.crossWaitMs + (speed > 0 ? int(1200 * way / speed) : 0));
  return Send(m_Dialect.afterCrossWait);
}

bool JOV_VektDeviceHpgl::SearchMarks(JOV_VektRegMarks& marks, unsigned flags) {
  if (m_Dialect.marks == MarkProtocol::kNone) return JOV_VektDevice::SearchMarks(marks, flags);
  // Marks measured earlier must not pass for the result of this search.
  marks.ClearMeasuredMarks();
  return StartMarkSearch(m_Dialect.marks, m_Wire, MarkFrame(m_Cutter, m_Layout, marks), marks);
}

bool JOV_VektDeviceHpgl::ReadRegMarkReply(JOV_VektRegMarks& marks) {
  MarkFrame frame(m_Cutter, m_Layout, marks);
  // The frame's constructor doesn't know the dialect, so this has to be set before the replies are
  // read.
  frame.bNegatesX = m_Dialect.negatesX;
  return JOV_VektDevice::ReadRegMarkReply(marks) &&
         (ReadFoundMarks(m_Dialect.marks, m_Wire, frame, marks) || Fail(CutError::kMarksNotFound));
}
