#include <algorithm>

#include "cutting/driver/machine_clock.h"
#include "cutting/plotter/driver_table.h"
#include "foundation/number_text.h"

namespace {

Dialect KnkForce(const JOV_VektCutter&) {
  return {.header = "LED 255,255,255;",
          .up = "U %d,%d;",
          .down = "D %d,%d;",
          .movesAfterCut = false,
          .end = "",
          .test = "UP;M 2032,0; U 0,0;",
          .crossArm = 0,
          .pacing = {64, 20},
          .flushing = Dialect::kAtPenUp};
}

/// Two tools that a motor lowers to a depth, and a camera that finds the marks one by one.
class JOV_VektDeviceKnkForce : public JOV_VektDeviceHpgl, CameraHead {
 public:
  using JOV_VektDeviceHpgl::JOV_VektDeviceHpgl;

  CameraHead* GetCameraHead() override { return this; }
  bool TellsMarks() const override { return true; }

  void StoreSettings(JOV_VektCutterSettings& settings) const override {
    if (!m_NewOrigin) return;
    settings.m_nOriginOffsetX = m_NewOrigin->x;
    settings.m_nOriginOffsetY = m_NewOrigin->y;
  }

  // It may still stand where the last origin was set, and counts from its own.
  void SendJobHeader() override {
    JOV_VektDeviceHpgl::SendJobHeader();
    const auto x = Ask("cx"), y = x ? Ask("cy") : std::nullopt;
    m_Head = m_Start = y ? Position{int64_t(*x), int64_t(*y)} : Position{};
    if (GetLastError() == CutError::kNoReply) ClearError();
  }

  void SendJobTrailer(unsigned flags) override {
    if (m_bManual && flags & kReturnHome) MoveTo(m_Start);
    if (m_bManual && flags & kSetOrigin) {
      const auto x = Ask("cx"), y = x ? Ask("cy") : std::nullopt;
      if (y) m_NewOrigin = {int64_t(*x), int64_t(*y)};
    }
    JOV_VektDeviceHpgl::SendJobTrailer(flags);
  }

  // Its axes lie the other way round.
  void Jog(Direction direction, int nStep) override {
    constexpr Direction kSwapped[] = {kRight, kLeft, kUp, kDown};
    JOV_VektDeviceHpgl::Jog(kSwapped[direction], nStep);
    m_Wire.Pause(50);
  }

  void MoveToAndFlush(Position position) override { MoveTo(position + GetFactoryCameraOffset()); }

  void ShowEye() override { Send("eye_size=130;EYE;"); }
  void MoveEyeTo(Position position) override {
    m_Wire.Put("EYE_AT %d,%d;", {position.x, position.y}).Flush();
  }
  int GetEyeProgress() override { return int(Ask("eye_progress").value_or(0)); }
  JOV_String GetEyeImageUrl() const override {
    const std::string host =
        TrimToStdString(Settings().m_aPorts[size_t(ConnectionType::kTcp)].sPath.GetString());
    if (host.empty() || host.find_first_of("/@?# ") != host.npos) return {};
    return "http://" + host + "/eye_capture.jpg";
  }
  void SelectToolNumber(int holder) override {
    m_Wire.Put("tool=%d;", {holder});
    Send("");
  }
  void RaiseTo(Position position) override {
    if (position == Position{})
      Send("UP;");
    else
      MoveTo(position);
  }
  void SendBaseDepth() override {
    m_Wire.Put("ps=20;DP %d;", {Settings().m_nToolSurfaceHeight});
    Send("");
  }

 private:
  static constexpr int kMarkFound = 4, kMarkMissing = 5;

  // Marks are found in the machine's own positions, wherever the user has put the origin.
  Placing GetPlacing() const override {
    Placing placing = JOV_VektDeviceHpgl::GetPlacing();
    placing.bOriginOffset = !m_bPrintAndCut;
    return placing;
  }

  Position GetFactoryCameraOffset() const {
    const auto [x, y] = Settings().GetProfile().laserOffset;
    return {x, y};
  }

  /// "name;" is answered by "name=value;".
  std::optional<double> Ask(const std::string& name) {
    m_Wire.DiscardReplies();
    const bool bAnswered = (m_Wire << name << ";").SkipPast(name + "=", Wire::kQueryMs);
    const auto reply = bAnswered ? m_Wire.ReadUntil(';', Wire::kQueryMs) : std::nullopt;
    double value = 0;
    if (reply && TextToDoubleC(*reply, value) && std::abs(value) < INT32_MAX) return value;
    Fail(CutError::kNoReply);
    return {};
  }

  bool OnTransportOpened() override { return Send("LED 255, 255, 255;"); }

  Position ToWire(Position position) const override {
    return m_nHolder == 1
               ? position - Position{Settings().m_nRToolOffsetX, Settings().m_nRToolOffsetY}
               : position;
  }

  void SetToolData(const Tool& tool, CutAction) override {
    const auto orUsual = [](int64_t speed) { return speed ? speed : 25; };
    if (m_nHolder >= 0 && m_Tool == tool) return;
    m_Tool = tool;
    m_nHolder = tool.m_nToolIndex;
    m_Wire.Put("tool=%d; us=%d; ds=%d; ps=%d; ls=%d;",
               {m_nHolder, orUsual(tool.m_nMoveSpeed), orUsual(tool.m_nSpeed), tool.m_nPlungeSpeed,
                tool.m_nLiftSpeed});
  }

  void SetPass(const CutPlanPath&, int nPass) override {
    const int64_t deeper = m_Tool.m_nPasses > 1 ? (m_Tool.m_nEndDepth - m_Tool.m_nStartDepth) *
                                                      (nPass - 1) / (m_Tool.m_nPasses - 1)
                                                : 0;
    // A depth may have been chosen before the surface was set higher.
    const int64_t depth = std::min(m_Tool.m_nStartDepth + deeper, Settings().GetMaxDepth());
    m_Wire.Put("dp=%d;", {Settings().m_nToolSurfaceHeight + depth});
  }

  /// To where the next job begins, which is the origin again where nothing was cut.
  void MoveOn() {
    m_nHolder = -1;
    const AfterCut after = Settings().m_nAfterCut;
    if (after == AfterCut::kNothing) return void(m_Wire << " UP;");
    const Position origin = GetOriginOffset(), beyond = GetAfterCutPosition(true);
    const bool bAdvances = after == AfterCut::kAdvance && beyond != Position{};
    Move({origin.x, bAdvances ? beyond.y : origin.y});
    if (bAdvances && !IsToFile() && !m_bPrintAndCut) m_NewOrigin = m_Last;
  }

  bool FinishCommand() override {
    MoveOn();
    return WaitAfterEnd(m_Dialect.endMs);
  }

  void CancelCommand() override {
    JOV_VektDeviceHpgl::CancelCommand();
    if (m_pTask) MoveOn();
  }

  std::optional<JOV_Point<double>> Detect(Position near, int64_t size, int shape) {
    m_Wire.Put("DETECT %d,%d,%d,%d;", {near.x, near.y, size, shape});
    for (const Deadline deadline(Wire::kSearchMs); !deadline.IsOver(); m_Wire.Linger(100)) {
      const std::optional<double> status = Ask("mark_status");
      if (!status || status == kMarkMissing) break;
      if (status != kMarkFound) continue;
      const auto x = Ask("mark_x"), y = x ? Ask("mark_y") : std::nullopt;
      return y ? std::optional(JOV_Point<double>{*x, *y}) : std::nullopt;
    }
    return {};
  }

  /// Where the user has shown the first mark to be, the others are looked for as far off.
  bool SearchMarks(JOV_VektRegMarks& marks, unsigned) override {
    const JobPlacement placement = GetPlacement();
    const auto getExpected = [&](MarkCorner corner) {
      const JOV_Point<double> inches = marks.GetExpectedPositions()[corner];
      return JOV_Point<double>{inches.x * Settings().m_nUnitsPerInchX,
                               inches.y * Settings().m_nUnitsPerInchY};
    };
    const JOV_Point<double> first = getExpected(kBottomRightMark);
    const JOV_Point<double> off =
        marks.GetMeasuredMarks()[kBottomRightMark].value_or(first) - first;
    // The machine allows for the place where its camera was built in; the user's calibration only
    // adds how far it has strayed from there.
    const Position calibration = GetLaserOffset() - GetFactoryCameraOffset();
    marks.ClearMeasuredMarks();
    for (const auto& [corner, shape] :
         {std::pair(kBottomRightMark, 1), {kTopRightMark, 0}, {kTopLeftMark, 3}}) {
      const auto found = Detect(RoundPosition(placement.Orient(getExpected(corner) + off)),
                                int64_t(marks.GetSettings().size * 40), shape);
      if (!found) return false;
      marks.SetMeasuredMark(corner, placement.Unorient(*found) + ToPoint(calibration));
    }
    return true;
  }

  Tool m_Tool;
  Position m_Start;  // of the moves by hand
  std::optional<Position> m_NewOrigin;
};

const DriverRow kRow({Driver::kKnkForce, Make<JOV_VektDeviceKnkForce>, KnkForce});

}  // namespace
