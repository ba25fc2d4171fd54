/*
 * Drives a cutter by short text commands and, where the wire can be read, by its answers to them.
 * InitCommand asks for the head's position and makes it the job's offset, so it has to run before
 * WritePath; FinishCommand then parks the head or leaves it for the next job. Output passes
 * through Send, which empties the queue of path commands first and so keeps the order. m_Head is
 * held without the origin offset: SendMove adds it and QueryHeadPosition takes it off. Jogging and
 * jobs share m_JobOrigin, which a manual move clears.
 */
#include <algorithm>

#include "cutting/plotter/driver_table.h"

namespace {

enum EclipsTexts { kParking = 1078, kFinished = 1079 };

constexpr int kTraceSpeed = 100;
// Gap between the copies just cut and the place where the next job starts, in the units of the PU
// commands.
constexpr int kBesideJob = 63;

/// The machine gets one path at a time, between "IN;SP1;" and "PG;", and answers when that is cut.
/// It tells where its head is, and a job is placed from there.
class JOV_VektDeviceSizzixEclips : public JOV_VektDevice {
 public:
  using JOV_VektDevice::JOV_VektDevice;

  // True for each job of a series but the last: jobs 1 and 2 of 3 end at their last point, and job
  // 3 parks the head.
  bool PutsOffLastMove(const CutTask& task) const override {
    return task.nJobNumber < task.nJobCount;
  }

  void SendJobHeader() override { m_bManual = true; }
  void SendJobTrailer(unsigned) override {
    // A trailer without a header, or a second one, does nothing.
    if (!std::exchange(m_bManual, false)) return;
    SendMove("PU%d,%d;", {});
    EndBlock();
  }

  Jogging GetJogging() const override { return Jogging::kUntilStopped; }
  void Jog(Direction direction, int nStep) override {
    // Its own up and down are the reverse of the pad's.
    constexpr const char* kMoves[] = {"!MD;", "!MU;", "!MR;", "!ML;"};
    // Forgetting the origin makes the next InitCommand take the place that the user has jogged to.
    m_JobOrigin.reset();
    Send(nStep >= 3 ? "!ASP150,0;" : "!ASP0,0;", 200);
    Send(kMoves[direction]);
  }
  void StopMoving() override { Send("!MST;"); }
  void MoveTo(Position position) override {
    m_JobOrigin.reset();
    SendMove("!SBP%d,%d;", m_Head = position);
  }
  void MoveToAndFlush(Position position) override {
    Send("!ASP80,55;", 500);
    MoveTo(position + GetLaserOffset());
  }
  void MoveHome() override {
    Send("IN;SP1;");
    SendMove("PU%d,%d;", m_Head = {});
    EndBlock();
  }

  bool PlotTo(Position position, bool bToolDown) override {
    Send("IN;SP1;");
    SendMove(bToolDown ? "PD%d,%d;" : "PU%d,%d;", position);
    // The position is asked only after the block has been answered, when the head has come to
    // rest.
    return EndBlock() && QueryHeadPosition();
  }
  Position GetMarkedJobShift() override { return {}; }

  bool QueryHeadPosition() override {
    // A dump starts from zero. A wire that can't be read leaves m_Head as it is, and that counts
    // as success.
    if (GetDumpPath()) m_Head = {};
    if (!m_Wire.CanRead()) return true;
    Position head;
    const auto x = Ask("!GBX;"), y = x ? Ask("!GBY;") : std::nullopt;
    if (!y || !ReadReplyNumbers(*x, {&head.x}) || !ReadReplyNumbers(*y, {&head.y}))
      return Fail(CutError::kNoPosition);
    m_Head = head - GetOriginOffset();
    return true;
  }

  JOV_String QueryVersion() override { return Ask("!V;").value_or(""); }

  bool LoadMat() override {
    const bool bSent = Send("!L;");
    m_Wire.Linger(3500);
    return bSent;
  }
  // Loading and unloading are the same command, so the machine is asked for its state before the
  // mat is sent out.
  bool UnloadMat() override { return IsMachineReady() && LoadMat(); }
  bool ToggleMat() override { return LoadMat(); }

  bool SwitchPointerOn(bool bMove) override {
    // With the pointer already on, the head has its shift and mustn't get it twice.
    return (!bMove || IsPointerOn() || ShiftHead(GetLaserOffset())) && SendPointer(true);
  }
  bool SwitchPointerOff(bool bMoveBack) override {
    // Read before SendPointer, which clears the state that IsPointerOn looks at.
    const bool bMoves = bMoveBack && IsPointerOn();
    return SendPointer(false) && (!bMoves || ShiftHead(GetLaserOffset() * -1));
  }

  bool SetCutMode(CutMode mode) override {
    JOV_VektDevice::SetCutMode(mode);
    // The pointer is to be on in centre mode and off in the others; when that is so already,
    // nothing is sent.
    if (!IsConnected() || IsPointerOn() == (mode == CutMode::kCenter)) return true;
    return IsPointerOn() ? SwitchPointerOff(true) : SwitchPointerOn(true);
  }

  bool CutCalibrationCross() override {
    if (!IsMachineReady() || !Send("!ASP80,55;", 200) || !Send("!POF;") || !QueryHeadPosition())
      return false;
    MoveTo(m_CalibrationPoint = m_Head);
    Send("IN;SP1;");
    // Two diagonals through the head. From (500,500) the first goes from (400,400) to (600,600),
    // the second from (600,400) to (400,600).
    for (const Position half : {Position{100, 100}, Position{-100, 100}}) {
      SendMove("PU%d,%d;", m_Head - half);
      SendMove("PD%d,%d;", m_Head + half);
    }
    // The head moves on by the laser offset, so that the pointer, lit below, comes to the place of
    // the cross.
    SendMove("PU%d,%d;", m_Head = m_Head + GetLaserOffset());
    if (!EndBlock()) return false;
    m_Wire.Pause(200);
    return SendPointer(true);
  }

 private:
  Wire::Pacing GetPacing() const override { return {64, 20}; }

  bool Send(std::string_view command, int nPauseMs = 0) {
    // Path commands that still wait go out first, or this command would overtake them.
    if (m_nQueued > 0) m_Wire.Flush();
    m_nQueued = 0;
    const bool bSent = (m_Wire << command).Flush() || Fail(CutError::kNotSent);
    m_Wire.Pause(nPauseMs);
    return bSent;
  }

  // A job that is saved knows nothing of the machine, and changes nothing in it.
  bool IsPointerOn() const { return !GetDumpPath() && m_Cutter.GetMachineState().bPointerLeftOn; }

  bool SendPointer(bool bOn) {
    if (!Send(bOn ? "!LON;" : "!LOF;")) return false;
    if (!GetDumpPath()) m_Cutter.GetMachineState().bPointerLeftOn = bOn;
    return true;
  }

  void SendMove(const char* pattern, Position to) {
    to = to + GetOriginOffset();
    Send("");
    m_Wire.Put(pattern, {to.x, to.y}).Flush();
  }

  /// Commands of a path leave in pairs.
  void Queue(const char* pattern, int64_t a, int64_t b) {
    m_Wire.Put(pattern, {a, b});
    // A lone command stays unsent until a second one or the next Send, so a path has to finish
    // with EndBlock.
    if (++m_nQueued == 2) Send("");
  }

  /// The reply without its "!".
  std::optional<std::string> Ask(const char* query) {
    // Late answers to earlier commands are dropped, or one could be taken for the answer to this
    // query.
    m_Wire.DiscardReplies();
    if (!Send(query, 100)) return {};
    const std::optional<std::string> reply = m_Wire.ReadUntil(';', Wire::kQueryMs);
    // Searching from the back skips whatever came before the last "!"; an answer without one
    // counts as no reply.
    const size_t start = reply.value_or("").rfind('!');
    return start != std::string::npos ? std::optional(reply->substr(start + 1)) : std::nullopt;
  }

  bool IsMachineReady() {
    if (!m_Wire.CanRead()) return true;
    std::optional<std::string> state = Ask("!MS;");
    // One unclear or missing answer is forgiven by asking again. After that, an answer other than
    // "1" means not ready, and silence means no reply.
    if (state != "1" && state != "0") state = Ask("!MS;");
    return state == "1" || Fail(state ? CutError::kNotReady : CutError::kNoReply);
  }

  bool WaitIdle() {
    if (!m_Wire.CanRead()) return true;
    m_Wire.Linger(500);
    // A cancel ends the wait just as an answer does, so this flag keeps the two apart.
    bool bStopped = false;
    const bool bAnswered = m_Wire.Receive(Wire::kUntilCancelled, [&](std::string& received) {
      bStopped = !MayGoOn();
      return bStopped || received.find(';') != received.npos || received.size() >= 3;
    });
    m_Wire.DiscardReplies();
    return (bAnswered && !bStopped) || Fail(CutError::kNoReply);
  }

  bool EndBlock() { return Send("PG;") && WaitIdle(); }

  bool ShiftHead(Position way) {
    if (!QueryHeadPosition() || !Send("!ASP150,0;", 200)) return false;
    // Neither coordinate goes below zero: a head at x 30 that is to go 50 back stops at 0. MoveTo
    // also clears the job origin.
    MoveTo({std::max<int64_t>(m_Head.x + way.x, 0), std::max<int64_t>(m_Head.y + way.y, 0)});
    return true;
  }

  CutMode GetMode() const { return m_bPrintAndCut ? CutMode::kWysiwyg : Settings().m_nCutMode; }

  bool InitCommand() override {
    const bool bSwitches = GetMode() == CutMode::kCenter || IsPointerOn();
    // The position is asked last, because switching the pointer off may shift the head. In WYSIWYG
    // mode the head isn't shifted back, as the job isn't placed from it.
    if (!IsMachineReady() || (bSwitches && !SwitchPointerOff(GetMode() != CutMode::kWysiwyg)) ||
        !QueryHeadPosition())
      return false;
    SendMove("!SBP%d,%d;", m_Head);
    m_Wire.Put("!ASP%d,%d;", {GetFirstTool().m_nSpeed, GetFirstTool().m_nPressure}).Flush();
    // Later jobs of a series keep the origin of the first, unless a move in between has cleared
    // it.
    if (m_pTask->nJobNumber == 1 || !m_JobOrigin) m_JobOrigin = m_Head;
    if (GetMode() != CutMode::kWysiwyg) m_JobOffset = m_JobOffset + *m_JobOrigin;
    if (m_bLaserMode) m_JobOffset = m_JobOffset + GetLaserOffset();
    return Send(m_bLaserMode ? "!PON;" : "!POF;");
  }

  void SetToolData(const Tool& tool, CutAction action) override {
    m_nSpeed = m_bLaserMode ? kTraceSpeed : tool.m_nSpeed;
    m_nPressure = action == CutAction::kScore ? Settings().m_nScoringPressure : tool.m_nPressure;
  }

  void PenUpMove(Position to) override { Queue("PU%d,%d;", to.x, to.y); }

  void PenDownMove(Position to) override {
    Queue("PD%d,%d;", to.x, to.y);
    ++m_nPenDownCount;
    m_Last = to;
  }

  // The machine has a mode of its own for tracing, in which it takes the same commands.
  bool WritePath(const CutPlanPath& path) override {
    const Polyline& points = path.track.vPoints;
    const size_t swivel = path.track.nSwivelPoints;
    Send("IN;SP1;");
    // With swivel points the blade goes down at pressure 50; the tool's own pressure follows once
    // the turn is over.
    m_Wire.Put("!ASP150,%d;", {swivel > 0 ? 50 : m_nPressure}).Flush();
    for (size_t i = 0; i < points.size(); ++i) {
      if (!MayGoOn()) return false;
      // The step is measured from the last point sent by PenDownMove, not from the one before in
      // the list, so skipped points add up until they matter.
      const Position to = Place(points[i]), step = to - m_Last;
      if (i == 0 || path.bPierce) Move(to);
      // With 3 swivel points, point 1 is cut as set above, points 2 and 3 at 12 and 55, and the
      // tool's values are queued after point 3.
      if (i == 2 && swivel > 1) Queue("ASP%d,%d;", 12, 55);
      // Swivel points are all sent. Later ones are skipped when within 2 units in both directions:
      // after (100,100), (102,101) is dropped and (103,101) is cut. The first cut and the last
      // point are always kept.
      if (i > 0 && i <= swivel)
        Queue("PD%d,%d;", to.x, to.y);
      else if (path.bPierce || (i > 0 && (m_nPenDownCount == 0 || i + 1 == points.size() ||
                                          std::max(std::abs(step.x), std::abs(step.y)) > 2)))
        PenDownMove(to);
      // The turn is slow and light, and ends before the first side.
      if (i == std::max<size_t>(swivel, 1)) Queue("ASP%d,%d;", m_nSpeed, m_nPressure);
    }
    return EndBlock();
  }

  // Opens a block but doesn't close it: FinishCommand ends it and waits, CancelCommand only sends
  // the "PG;".
  void WriteParking(bool bPointerFollows) {
    const JOV_Rect<double> job = GetPlacement().GetJobBounds();
    const Position origin = m_JobOrigin.value_or(Position{});
    Send("IN;SP1;");
    Send("!ASP80,55;");
    // With the pointer to follow, the head parks one laser offset further, which is why
    // FinishCommand then lights the pointer without a move.
    if (GetMode() == CutMode::kCenter)
      return SendMove("PU%d,%d;", bPointerFollows ? origin + GetLaserOffset() : origin);
    if (GetMode() == CutMode::kOrigin) {
      // The next job starts here, so it is beside the last of the copies.
      const int64_t width = int64_t(GetPlacement().GetBoundsOfCopies().right - job.left);
      // Copies from 100 to 900 are 800 wide, so the head parks 863 beside the origin. After a
      // trace, or while cuts still wait, the material is unused and the head goes back to the
      // origin itself.
      const bool bUsed = !m_bLaserMode && !(m_pTask && m_pTask->bCutsWait);
      return SendMove("PU%d,%d;", origin + Position{bUsed ? width + kBesideJob : 0, 0});
    }
    if (m_bLaserMode && m_bPrintAndCut) return;
    SendMove("PU%d,%d;", m_bLaserMode ? RoundPosition({job.left, job.top}) : Position{});
  }

  bool FinishCommand() override {
    if (PutsOffLastMove(*m_pTask)) {
      Send("IN;SP1;");
      Move(m_Last);
      return EndBlock();
    }
    SetStatus(kParking);
    WriteParking(true);
    if (!EndBlock() || (GetMode() == CutMode::kCenter && !SwitchPointerOn(false))) return false;
    SetStatus(kFinished);
    return true;
  }

  bool PauseMachine(bool) override { return Send("!PAU;"); }
  void ResumeMachine() override { Send("!CON;"); }

  void CancelCommand() override {
    Send("!PAU;");
    Send("!CAN;", 500);
    WriteParking(false);
    Send("PG;");
  }

  bool WritePrepared(std::string_view block) override {
    // A block is waited for only when it ends with "PG;", as the machine answers nothing before
    // that.
    return Send(block) && (!block.ends_with("PG;") || WaitIdle());
  }

  bool WriteTest() override {
    Send("IN;SP1;");
    Send("!ASP80,55;");
    for (const int64_t x : {0, 1000, 0}) SendMove("PU%d,%d;", {x, 0});
    return Send("PG;") && (!m_Wire.CanRead() || m_Wire.ReadUntil(';', 4 * Wire::kQueryMs) ||
                           Fail(CutError::kNoReply));
  }

  bool m_bManual = false;
  // Commands put on the wire by Queue since the last Send; 0 or 1 between calls.
  int m_nQueued = 0;
  int64_t m_nSpeed = 0;
  int64_t m_nPressure = 0;
  std::optional<Position> m_JobOrigin;  // where the head was at the first job that was sent
};

const DriverRow kRow({Driver::kSizzixEclips, Make<JOV_VektDeviceSizzixEclips>});

}  // namespace
