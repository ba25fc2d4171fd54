// The machines that take a rotary attachment, keep the place of their sensor and can be updated.

#include <algorithm>
#include <numbers>

#include "cutting/machines/firmware.h"
#include "cutting/plotter/driver_table.h"
#include "cutting/plotter/mark_protocols.h"
#include "cutting/settings/orbit_reach.h"

namespace {

constexpr uint64_t kLargestFirmware = 16 << 20;

class UpdatableDevice : public JOV_VektDeviceHpgl {
 public:
  using JOV_VektDeviceHpgl::JOV_VektDeviceHpgl;

  bool QueryMarkSensorOffset(Position& offset) override {
    m_Wire.DiscardReplies();
    const bool bAnswered = (m_Wire << "CMD:20;").SkipPast("RCMD=20,", Wire::kQueryMs);
    const auto reply = bAnswered ? m_Wire.ReadUntil(';', Wire::kQueryMs) : std::nullopt;
    return (reply && ReadReplyNumbers(*reply, {&offset.y, &offset.x})) || Fail(CutError::kNoReply);
  }

  bool SetMarkSensorOffset(Position offset) override {
    m_Wire.Put("CMD:21,%d,%d;", {offset.y, offset.x});
    return Send("");
  }

  bool CheckFirmwareFile(const JOV_Path& file) override {
    const std::string bytes = file.ReadFile().value_or("");
    m_Firmware.reset();
    if (bytes.size() <= kLargestFirmware)
      m_Firmware = Firmware::Parse(bytes, Settings().GetProfile().driver == Driver::kKnkOrbit);
    return m_Firmware || Fail(CutError::kFirmwareFile);
  }

  bool UploadFirmware() override {
    if (!m_Firmware) return Fail(CutError::kFirmwareFile);
    if (!IsConnected() && !BeginJob()) return false;
    SetProgress(nullptr);  // half an update would leave the machine dead
    return m_Firmware->Upload(m_Wire) || Fail(CutError::kFirmwareUpload);
  }

 private:
  std::optional<Firmware> m_Firmware;
};

Dialect KnkOrbit(const JOV_VektCutter& cutter) {
  const std::string speed = GetManualSpeed(cutter);
  const JOV_VektCutterSettings& settings = cutter.GetSettings();
  return {.header =
              std::string(settings.m_nOrbitMode == settings.kCircularOrbit ? "MODE2;" : "MODE1;") +
              (settings.m_bEnableMotor ? "MEN1;" : "MEN0;"),
          .headerValues = {"", "US%d;VS%d;", "FS%d;"},
          .pathValues = {"", "US%d;VS%d;", "FS%d;"},
          .up = "U%d,%d;",
          .down = "D%d,%d;",
          .end = "@;",
          .manualHeader = "US" + speed + ";VS" + speed + ";",
          .manualHome = "U0,0;",
          .manualEnd = "@;",
          .test = "US14;U0,500;U0,0;@;@;",
          .keepAlive = ";",
          .ownCross = "CHECK;",
          .marks = MarkProtocol::kMarkA,
          .marksAfterHeader = true,
          .originAtMark = true,
          .flushing = Dialect::kAtPenUp};
}

class JOV_VektDeviceKnkOrbit : public UpdatableDevice {
 public:
  using UpdatableDevice::UpdatableDevice;

  bool ResetOrigin() override { return Send("RESET1;"); }

 private:
  static constexpr double kStepsPerRadian = 12200 / (2 * std::numbers::pi);

  bool IsTurning() const { return Settings().m_nOrbitMode != JOV_VektCutterSettings::kNoOrbit; }
  bool HasDiameter() const { return Settings().m_fOrbitDiameter > 0.001; }
  double GetUnitsAcross() const { return Settings().m_fOrbitDiameter * 1016; }

  Placing GetPlacing() const override {
    Placing placing = UpdatableDevice::GetPlacing();
    const Position reach = GetOrbitReach(Settings());
    placing.nRound = reach.x;
    placing.nAcrossEllipse = reach.y;
    placing.bOriginOffset = false;
    return placing;
  }

  Position ToWire(Position position) const override {
    if (IsTurning() && HasDiameter())
      position.x = int64_t(position.x / (GetUnitsAcross() / 2) * kStepsPerRadian);
    const int64_t across = GetOrbitReach(Settings()).y;
    position.y = std::clamp(position.y, -across, across);
    return position;
  }

  /// A machine that doesn't tell its calibration keeps the one it has.
  bool OnTransportOpened() override {
    const Position wanted{Settings().m_nZoCalX, Settings().m_nZoCalY};
    Position present;
    if (Settings().m_bZoCal && m_Wire.CanRead() && QueryMarkSensorOffset(present) &&
        present != wanted)
      SetMarkSensorOffset(wanted);
    ClearError();
    return true;
  }

  bool InitCommand() override {
    if (IsTurning() && !HasDiameter()) return Fail(CutError::kNoDiameter);
    return UpdatableDevice::InitCommand() && OnTransportOpened();
  }
};

Dialect SkyCut(const JOV_VektCutter&) {
  return {.header = "IN;",
          .pathValues = kSpeedAndForce,
          .selectHolder = "P%d;",
          .up = "U%d,%d;",
          .down = "D%d,%d;",
          .end = "@;",
          .manualHeader = "IN;",
          .manualHome = "U0,0;",
          .manualEnd = "@;",
          .test = "IN;US8;U0,500;U0,0;@;@;",
          .ownCross = "CHECK;",
          .marks = MarkProtocol::kTb25,
          .marksAfterHeader = true,
          .originAtMark = true,
          .flushing = Dialect::kAtPenUp};
}

class JOV_VektDeviceSkyCut : public UpdatableDevice {
 public:
  using UpdatableDevice::UpdatableDevice;

 private:
  bool FinishCommand() override {
    const JOV_VektRegMarks* marks = m_bPrintAndCut ? Settings().GetRegMarks() : nullptr;
    Position last = GetAfterCutPosition();
    // From a memory stick, sheet follows sheet.
    if (marks && IsToFile() && Settings().m_nAfterCut == AfterCut::kRewind)
      last.x = MarkFrame(m_Cutter, m_Layout, *marks).size.x;
    Move(last);
    m_Wire << m_Dialect.end << (m_bPrintAndCut ? m_Dialect.end : "");
    return WaitAfterEnd(m_Dialect.endMs);
  }
};

const DriverRow kRows{{Driver::kKnkOrbit, Make<JOV_VektDeviceKnkOrbit>, KnkOrbit},
                      {Driver::kSkyCut, Make<JOV_VektDeviceSkyCut>, SkyCut}};

}  // namespace
