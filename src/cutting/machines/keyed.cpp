#include "cutting/machines/keyed.h"

#include "cutting/plotter/driver_table.h"
#include "foundation/binary/xxtea.h"

namespace {

constexpr std::string_view kStart{"\x04\x21\0\0\0", 5}, kStop{"\x04\x22\0\0\0", 5};

class JOV_VektDeviceKeyedCutter : public JOV_VektDevice {
 public:
  using JOV_VektDevice::JOV_VektDevice;

 private:
  PlanStyle GetPlanStyle() const override {
    return {PlanStyle::kKept, false, PlanStyle::kWholeSegments};
  }
  Wire::Pacing GetPacing() const override { return {1, 1}; }

  void DescribeConnection(ConnectionRequest& request) const override {
    request.line = {.nHandshake = JOV_DeviceSettings::kNoHandshake,
                    .nBaudRate = 200'000,
                    .nParity = JOV_DeviceSettings::kEven,
                    .nStopBits = JOV_DeviceSettings::kTwoStopBits};
  }

  bool Control(std::string_view frame) {
    m_Wire.Pause(170);
    return (m_Wire << frame).Flush();
  }

  std::string MakeFrame(keyed::Key key, uint32_t count, Position to) {
    uint32_t words[] = {count, uint32_t(to.x), uint32_t(to.y)};
    XxteaCrypt(words, 3, Settings().m_vCommandKeys[key].data());
    std::string frame{keyed::kFrameSize - 1, 0x40};
    for (const uint32_t word : words)
      frame += {char(word), char(word >> 8), char(word >> 16), char(word >> 24)};
    return frame;
  }

  void SendFrame(std::string_view frame) {
    m_Wire.DiscardReplies();
    (m_Wire << frame).Flush();
    m_Wire.Pause(10);
    m_bSilent = m_Wire.CanRead() && !m_Wire.ReadBytes(keyed::kReplySize, Wire::kSearchMs);
    if (m_bSilent) Fail(CutError::kNoReply);
  }

  void SendPoint(keyed::Key key, Position to) {
    if (!m_bSilent) SendFrame(MakeFrame(key, ++m_nCount, to));
  }
  void PenUpMove(Position to) override { SendPoint(keyed::kMoveKey, to); }
  void PenDownMove(Position to) override { SendPoint(keyed::kLineKey, to); }

  bool InitCommand() override {
    m_bSilent = false;
    m_nCount = 0;
    return Control(kStop) && Control(kStart);
  }

  bool WritePath(const CutPlanPath& path) override {
    if (path.vSegments.empty()) return JOV_VektDevice::WritePath(path) && !m_bSilent;
    Move(Place(path.track.vPoints.front()));
    if (!MayGoOn(true)) return false;
    for (const auto& [curve, bCurve] : path.vSegments) {
      if (m_bSilent || !MayGoOn()) return false;
      if (!bCurve) Cut(Place(curve.end));
      if (bCurve)
        for (const auto& point : {curve.start, curve.control1, curve.control2, curve.end})
          SendPoint(keyed::kCurveKey, m_Last = Place(point));
    }
    return !m_bSilent;
  }

  bool FinishCommand() override {
    Move(m_Last);
    return !m_bSilent && Control(kStop);
  }

  void CancelCommand() override {
    const std::string lift = MakeFrame(keyed::kMoveKey, ++m_nCount, m_Last);
    m_bSilent ? void(m_Wire << lift) : SendFrame(lift);
    Control(kStop);
  }

  bool WritePrepared(std::string_view block) override {
    m_bSilent = false;
    if (block.size() != keyed::kFrameSize) return Control(block);
    SendFrame(block);
    return !m_bSilent;
  }

  bool WriteTest() override {
    if (!InitCommand()) return false;
    Move({200, 0});
    m_Last = {};
    return FinishCommand();
  }

  uint32_t m_nCount = 0;
  bool m_bSilent = false;
};

const DriverRow kRow({Driver::kKeyedCutter, Make<JOV_VektDeviceKeyedCutter>});

}  // namespace
