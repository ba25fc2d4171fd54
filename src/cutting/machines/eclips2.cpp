/*
 * Drives two cutters through the HPGL device, with a dialect for each and their own handling of
 * mat, head and origins. State that must outlive a connection, such as the loaded mat and the
 * places shown by the user, is kept in the cutter's machine state and not in the device. The first
 * class frames its output with BeginOutput and EndOutput, whose flag lets helpers call them
 * freely, and OnClosing saves the head as an origin before it is sent home. The second keeps
 * positions from the mat's far corner and converts them with GetMatCorner.
 */
#include "cutting/plotter/driver_table.h"

namespace {

using Position = JOV_VektDevice::Position;

constexpr int kMatUnitsPerInch = 1024;

Dialect Eclips2(const JOV_VektCutter& cutter) {
  // Bluetooth gets a pacing of its own, 48 and 50 in place of 64 and 10.
  const bool bBluetooth = cutter.GetSettings().m_nConnectionType == ConnectionType::kBluetooth;
  return {.pathValues = {"", "VS%d;", "!FS%d;"},
          .up = ";PU%d,%d;",
          .laserOn = "!LON;",
          .laserOff = "!LOF;",
          .shortestCut = 2,
          .marks = MarkProtocol::kTbOz,
          .pacing = bBluetooth ? Wire::Pacing{48, 50} : Wire::Pacing{64, 10},
          .flushing = Dialect::kAtPenUp};
}

/// It loads its mat by moves, and places a job at the head or around the pointer. Both places are
/// remembered with the cutter, and `m_Head` has all offsets in it.
class JOV_VektDeviceSizzixEclips2 : public JOV_VektDeviceHpgl {
 public:
  using JOV_VektDeviceHpgl::JOV_VektDeviceHpgl;

  void SendJobHeader() override {
    // Each jog calls this, but only the first call opens manual control and sets the jog speed.
    if (std::exchange(m_bManual, true)) return;
    BeginOutput();
    m_Wire.Put("VS%d;", {Settings().m_nJogSpeed}).Flush();
  }

  void SendJobTrailer(unsigned flags) override {
    if (std::exchange(m_bManual, false)) EndManualControl(flags & kReturnHome);
  }

  void Jog(Direction direction, int nStep) override {
    SendJobHeader();
    // The way is subtracted here, while the other class of these two adds it.
    MoveHeadTo(m_Head - GetJogWay(direction) * GetJogStep(nStep));
  }
  void MoveTo(Position position) override { MoveHeadTo(position + GetOriginOffset()); }
  Position GetHeadPosition() const override { return m_Head - GetOriginOffset(); }
  Position GetMarkedJobShift() override { return {}; }
  Position GetBladeOrigin() const override {
    // Without a remembered place the origin offset stands in, since stored places have that offset
    // in them too.
    return State().bladeOrigin.value_or(GetOriginOffset());
  }
  Position GetPointerOrigin() const override {
    return State().pointerOrigin.value_or(GetOriginOffset());
  }

  bool SwitchPointerOn(bool bMove) override { return SwitchPointer(true, bMove); }
  bool SwitchPointerOff(bool bMoveBack) override { return SwitchPointer(false, bMoveBack); }

  bool SetCutMode(CutMode mode) override {
    // Read first, because the base class call overwrites the setting.
    const CutMode old = Settings().m_nCutMode;
    JOV_VektDevice::SetCutMode(mode);
    if (!IsConnected()) return true;
    if (old == mode) return mode != CutMode::kCenter || m_bPointerOn || SwitchPointerOn(true);
    BeginOutput();
    // Taking the pointer's shift back comes before m_Head is used below. With a laser offset of
    // (50,0), a head at (250,100) returns to (200,100), and that becomes the origin.
    if (old == CutMode::kCenter) SwitchPointerOff(true);
    Position origin = mode == CutMode::kCenter ? GetPointerOrigin() : GetBladeOrigin();
    // From WYSIWYG the remembered place for the new mode is used; from the other modes the head's
    // present place is carried over.
    if (old != CutMode::kWysiwyg) origin = m_Head;
    MoveHeadTo(mode == CutMode::kWysiwyg ? Position{} : origin);
    State().bladeOrigin = State().pointerOrigin = origin;
    // Lit only after the origin is stored, or the laser offset would get into it.
    if (mode == CutMode::kCenter) SwitchPointerOn(true);
    if (mode == CutMode::kWysiwyg) {
      EndOutput();
      ForgetOrigins();
    }
    return Send("");
  }

  bool IsMatLoaded() const override { return State().bMatLoaded; }

  bool LoadMat() override {
    constexpr int kEdge = 320;
    BeginOutput();
    // The moves go to 1344, on to 2368 and back to 320, where the machine starts to count anew.
    m_Wire.Put("US5;PU%d,0;US6;PU%d,0;PU%d,0;",
               {kEdge + kMatUnitsPerInch, kEdge + 2 * kMatUnitsPerInch, kEdge});
    return EndMatMove(true, 4000);
  }

  bool UnloadMat() override {
    BeginOutput();
    // One inch more than the mat's width, backwards: a mat of 12 inches gives -13312.
    m_Wire.Put("US10;PU%d,0;", {-int64_t((m_Layout.matSize.x + 1) * kMatUnitsPerInch)});
    return EndMatMove(false, 0);
  }

  bool CutCalibrationCross() override {
    // The upright stroke reaches 100 below the head, so a head nearer than 150 to the edge is
    // refused.
    if (m_Head.y < 150) return Fail(CutError::kTooNearEdge);
    BeginOutput();
    // These are copies, so the strokes below keep their centre although SwitchPointerOn changes
    // m_Head.
    const auto [x, y] = m_CalibrationPoint = m_Head;
    m_Wire.Put("US%d;VS7;!FS100;", {GetMoveSpeed(Settings().GetCutTool(0).m_nSpeed)});
    m_Wire.Put("PU%d,%d;PD%d,%d;PU%d,%d;PD%d,%d;PU%d,%d;",
               {x - 100, y, x + 100, y, x, y - 100, x, y + 100, x, y});
    SwitchPointerOn(true);
    EndOutput();
    // The end of the output has made this the machine's origin.
    m_Strayed = m_Strayed + std::exchange(m_Head, {});
    m_bHeadKnown = false;
    return Send("");
  }

 private:
  MachineState& State() const { return m_Cutter.GetMachineState(); }
  void ForgetOrigins() { State().bladeOrigin = State().pointerOrigin = std::nullopt; }
  int64_t GetMoveSpeed(int64_t usual) const {
    return Settings().m_bUseMoveSpeed ? Settings().m_nMoveSpeed : usual;
  }

  void BeginOutput() {
    // The opening is written once for each output, however many helpers ask for it.
    if (!std::exchange(m_bOutput, true)) m_Wire.Put(";:H A L0 ECN U P1;US%d;", {GetMoveSpeed(8)});
  }
  void EndOutput() {
    // Without an open output nothing is written, so a second call does no harm.
    if (std::exchange(m_bOutput, false)) m_Wire << "!PG;";
  }

  void MoveHeadTo(Position position) {
    BeginOutput();
    Move(m_Head = position);
    Send("");  // or nobody would hear of a line that is lost
    m_bHeadKnown = true;
  }

  bool SwitchPointer(bool bOn, bool bMove) {
    // The head is shifted only when the pointer really changes, so the laser offset can't be added
    // or taken off twice.
    const bool bChanges = std::exchange(m_bPointerOn, bOn) != bOn;
    if (!Send(bOn ? m_Dialect.laserOn : m_Dialect.laserOff)) return false;
    if (bMove && bChanges) MoveHeadTo(m_Head + GetLaserOffset() * (bOn ? 1 : -1));
    return true;
  }

  bool EndMatMove(bool bLoaded, int ms) {
    EndOutput();
    if (!WaitAfterEnd(ms)) return Fail(CutError::kNotSent);
    // The mat move has given the machine a new zero, so the head is at zero and places remembered
    // on the old mat mean nothing.
    m_Head = {};
    m_bHeadKnown = false;
    SetMatLoaded(bLoaded);
    ForgetOrigins();
    return true;
  }

  /// The place that the user has shown outlasts the connection.
  void TakeHeadAsOrigin(CutMode mode) {
    // Works once for each placing by the user; without a new move the stored origins stay as they
    // are.
    if (!std::exchange(m_bHeadKnown, false)) return;
    if (mode == CutMode::kOrigin) State().bladeOrigin = m_Head;
    if (mode == CutMode::kCenter)
      State().pointerOrigin = m_bPointerOn ? m_Head - GetLaserOffset() : m_Head;
  }

  void EndManualControl(bool bHome) {
    m_bHeadKnown = false;
    // Home is where the machine counted from before calibration crosses moved its zero. With
    // m_Strayed at (350,400), the way back is "PU-350,-400;".
    const bool bMoves = bHome && (m_Strayed != Position{} || m_Head != Position{});
    if (!bMoves && !m_bPointerOn && !m_bOutput) return;
    BeginOutput();
    if (bMoves) m_Wire.Put("PU%d,%d;", {-m_Strayed.x, -m_Strayed.y});
    if (bMoves || m_bPointerOn) SwitchPointerOff(false);
    EndOutput();
    if (bHome) m_Strayed = {};
    m_Head = {};
    WaitAfterEnd(1000);
  }

  void OnClosing() override {
    m_bManual = false;
    // Has to come before EndManualControl, which resets both the head and the flag that it is
    // known.
    TakeHeadAsOrigin(Settings().m_nCutMode);
    EndManualControl(true);
  }

  bool InitCommand() override {
    if (!IsToFile() && !IsMatLoaded()) return Fail(CutError::kNoMat);
    if (!FindMarksInJob()) return false;
    const CutMode mode = m_bPrintAndCut ? CutMode::kWysiwyg : Settings().m_nCutMode;
    // A head that the user has just placed becomes the origin before the origins are read below.
    TakeHeadAsOrigin(mode);
    if (mode != CutMode::kWysiwyg)
      m_JobOffset = m_JobOffset - GetOriginOffset() +
                    (mode == CutMode::kOrigin ? GetBladeOrigin() : GetPointerOrigin());
    if (m_bLaserMode) m_JobOffset = m_JobOffset + GetLaserOffset();
    // A trace of a placed job ends without going home, so FinishCommand keeps the output open and
    // notes where the head is.
    m_bStayOpen = m_bLaserMode && mode != CutMode::kWysiwyg;

    m_Cutter.GetSettings().m_bUseSoftwareSpeedForce = true;
    const Tool& tool = GetFirstTool();
    BeginOutput();
    m_Wire.Put("US%d;VS%d;!FS%d;", {GetMoveSpeed(tool.m_nSpeed), tool.m_nSpeed, tool.m_nPressure});
    WriteHeader();
    return m_Wire.Flush();
  }

  void SetToolData(const Tool& tool, CutAction action) override {
    // The tool is constant, so a copy takes the scoring pressure from the settings.
    Tool scoring = tool;
    scoring.m_nScoringPressure = Settings().m_nScoringPressure;
    JOV_VektDeviceHpgl::SetToolData(scoring, action);
  }

  void WriteEnd() {
    m_Wire << "PU0,0;";
    m_Head = {};
    if (m_bPointerOn) SwitchPointerOff(false);
    // Set by hand so that EndOutput writes its "!PG;" in any case.
    m_bOutput = true;
    EndOutput();
  }

  bool FinishCommand() override {
    if (m_bStayOpen)
      m_Head = m_Last;
    else
      WriteEnd();
    return WaitAfterEnd(m_Dialect.endMs);
  }

  void CancelCommand() override {
    Move(m_Last);
    WriteEnd();
  }

  bool WriteTest() override {
    BeginOutput();
    m_Wire << "US7;PU0,500;PU0,0;";
    EndOutput();
    return true;
  }

  bool m_bOutput = false;
  bool m_bPointerOn = false;
  bool m_bHeadKnown = false;  // the user has put it somewhere
  Position m_Strayed;
};

// Takes the Wembry dialect and replaces only what differs.
Dialect Eclips2Zagg(const JOV_VektCutter& cutter) {
  Dialect row = Wembry(cutter);
  row.up = "U%d,%d ";
  row.movesAfterCut = false;
  row.end = "PU0,0; !PG;";
  row.flushing = Dialect::kAtEveryMove;
  return row;
}

/// Loading the mat leaves its far corner under the head, from where the machine counts. `m_Head`
/// has the machine's own positions, and so have the marks that it tells.
class JOV_VektDeviceSizzixEclips2Zagg : public JOV_VektDeviceHpgl {
 public:
  using JOV_VektDeviceHpgl::JOV_VektDeviceHpgl;

  void Jog(Direction direction, int nStep) override {
    if (!m_bManual) SendJobHeader();
    // m_Head counts in the machine's own positions, so no offset is added.
    m_Head = m_Head + GetJogWay(direction) * GetJogStep(nStep);
    m_Wire.Put("PU%d,%d;", {m_Head.x, m_Head.y}).Flush();
  }
  void MoveTo(Position position) override {
    if (!m_bManual) SendJobHeader();
    JOV_VektDeviceHpgl::MoveTo(position + GetMatCorner());
  }
  Position GetHeadPosition() const override { return m_Head - GetMatCorner(); }

  bool SetCutMode(CutMode mode) override {
    // A place remembered for a scrap ends with any choice of mode.
    State().bladeOrigin = std::nullopt;
    return JOV_VektDeviceHpgl::SetCutMode(mode);
  }

  bool IsMatLoaded() const override { return State().bMatLoaded; }

  bool LoadMat() override {
    const JOV_Point<double> size = m_Layout.matSize * kMatUnitsPerInch;
    const Position mat{int64_t(size.x), int64_t(size.y)};
    // A mat of 12 by 12 inches is 12288 each way, so the move goes to (-320,13312).
    return MoveMat({-320, mat.y + kMatUnitsPerInch}, mat);
  }

  bool UnloadMat() override {
    const Position mat = State().matSize;
    // The width comes from the present layout, but the length from the mat that was loaded;
    // without one, the head makes no move along y.
    return MoveMat({int64_t((m_Layout.matSize.x + 1) * kMatUnitsPerInch),
                    mat.y > 0 ? -(mat.y + kMatUnitsPerInch) : 0},
                   {});
  }

 private:
  MachineState& State() const { return m_Cutter.GetMachineState(); }

  /// Where the mat's near corner is.
  Position GetMatCorner() const {
    const Position mat = State().matSize;
    // The 12 inch mat has its near corner at (-12103,-12288), counted from the head's zero.
    // Without a mat, zero is used.
    return IsMatLoaded() && mat != Position{} ? Position{185 - mat.x, -mat.y} : Position{};
  }

  bool MoveMat(Position to, Position loaded) {
    m_Wire.Put(";:H A L0 ECN U PU%d,%d; !PG;", {to.x, to.y});
    // The state changes only after the wait succeeds; a failed move leaves the mat as it was
    // recorded.
    if (!WaitAfterEnd(1000)) return Fail(CutError::kNotSent);
    State().matSize = loaded;
    State().bladeOrigin = std::nullopt;
    m_Head = {};
    m_bManual = false;
    SetMatLoaded(loaded != Position{});
    return true;
  }

  Placing GetPlacing() const override {
    Placing placing = JOV_VektDeviceHpgl::GetPlacing();
    if (!m_bPrintAndCut) {
      // A scrap is cut where the user has put the head.
      const std::optional<Position> scrap = m_bManual ? m_Head : State().bladeOrigin;
      placing.shift =
          placing.nMode == CutMode::kOrigin ? scrap.value_or(GetMatCorner()) : GetMatCorner();
    }
    if (m_bLaserMode) placing.shift = placing.shift + GetLaserOffset();
    return placing;
  }

  /// The place outlasts the connection. Wizards have given up their control before.
  void OnClosing() override {
    // Only a head under manual control is saved; after a plain job the stored place remains.
    if (std::exchange(m_bManual, false)) State().bladeOrigin = m_Head;
  }
};

const DriverRow kRows{
    {Driver::kSizzixEclips2, Make<JOV_VektDeviceSizzixEclips2>, Eclips2},
    {Driver::kSizzixEclips2Zagg, Make<JOV_VektDeviceSizzixEclips2Zagg>, Eclips2Zagg}};

}  // namespace
