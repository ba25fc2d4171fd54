#include <algorithm>

#include "cutting/plotter/driver_table.h"

namespace {

enum PazzlesTexts { kCutting = 1003, kSending = 1049 };

enum Command { kMove = 2, kCut = 3, kSpeed = 4, kForce = 5, kEnd = 7, kMatSize = 15, kMark = 17 };

constexpr char kTaken = 0x06, kFinished = 0x04;
constexpr std::string_view kTogglePause = "\x16", kAbort = "\x18\x18";
constexpr std::string_view kIdle = "\x60\x11";  // what it, and its bridge, send meanwhile
constexpr size_t kWordsPerPacket = 64;

/// Packets of 16-bit words. The machine takes the whole job, and says when it has cut it.
class JOV_VektDevicePazzles : public JOV_VektDevice {
 public:
  using JOV_VektDevice::JOV_VektDevice;

 private:
  bool IsVue() const { return Settings().GetProfile().driver == Driver::kPazzlesVue; }

  Placing GetPlacing() const override {
    return {.nMode = Settings().m_nCutMode, .bClamps = true, .nFarthest = UINT16_MAX};
  }
  Wire::Pacing GetPacing() const override { return {128, 0}; }

  void DescribeConnection(ConnectionRequest& request) const override {
    request.line.nHandshake &= ~uint64_t(JOV_DeviceSettings::kXonXoff);
    if (!IsVue()) return;
    request.line.nWriteEndpoint = 0x02;
    request.line.nReadEndpoint = 0x82;
  }

  void SendPacket(Command command, const std::vector<int64_t>& words, int nPauseMs) {
    m_Wire << std::string{char(words.size()), char(command << 3 | (words.size() >> 8 & 3))};
    if (command == kCut && m_Wire.CanRead()) {
      m_Wire.Flush();
      m_Wire.Pause(50);
    }
    for (const int64_t word : words) {
      const int64_t kept = std::max<int64_t>(word, 0);
      m_Wire << std::string{char(kept), char(kept >> 8)};
    }
    m_Wire.Flush();
    m_Wire.Pause(nPauseMs);
  }

  void FlushPoints() {
    if (!m_vWords.empty()) SendPacket(kCut, m_vWords, 120);
    m_vWords.clear();
  }

  void SendValues(int64_t speed, int64_t force) {
    FlushPoints();
    SendPacket(kForce, {force & 0xff}, 200);
    SendPacket(kSpeed, {speed & 0xff}, 200);
    m_SentValues = {speed, force};
  }

  void Greet(int64_t speed, int64_t force) {
    m_vWords.clear();
    m_bPaused = false;
    (m_Wire << "IN;PZINSPV1.0;BJ").Flush();
    m_Wire.Pause(200);
    SendValues(speed, force);
  }

  /// The Vue looks for its one mark when it is told where that is.
  void SendMark(const JOV_VektRegMarks& marks) {
    const JOV_Rect<double> mat = m_Layout.GetMatRect();
    const auto toUnits = [&](JOV_Point<double> page) {
      return RoundPosition(m_Cutter.PageToMachine(page));
    };
    const Position size = toUnits({mat.right, mat.bottom});
    SendPacket(kMatSize, {size.x, size.y}, 0);
    if (marks.GetKind() == MarkLayout::kPaper) return;
    // The first position is where the mark's arms meet, in whichever corner it is printed.
    const JOV_Point<double> at = marks.GetExpectedPositions()[kTopLeftMark] * 96;
    const Position mark = toUnits({mat.right - at.x, at.y});
    SendPacket(kMark, {mark.x & 0x02, mark.x, mark.y}, 0);
  }

  bool InitCommand() override {
    Greet(GetFirstTool().m_nSpeed, GetFirstTool().m_nPressure);
    if (IsVue() && m_bPrintAndCut && Settings().GetRegMarks()) SendMark(*Settings().GetRegMarks());
    return true;
  }

  bool SearchMarks(JOV_VektRegMarks& marks, unsigned flags) override {
    return IsVue() || JOV_VektDevice::SearchMarks(marks, flags);
  }

  void SetToolData(const Tool& tool, CutAction action) override {
    if (!IsToFile()) SetStatus(kSending);
    const int64_t force = action == CutAction::kScore ? tool.m_nScoringPressure : tool.m_nPressure;
    if (m_SentValues != std::pair(tool.m_nSpeed, force)) SendValues(tool.m_nSpeed, force);
  }

  void PenUpMove(Position to) override {
    FlushPoints();
    SendPacket(kMove, {to.x, to.y}, 200);
  }

  void PenDownMove(Position to) override {
    m_vWords.insert(m_vWords.end(), {to.x, to.y});
    if (m_vWords.size() == kWordsPerPacket) FlushPoints();
  }

  /// Nothing when there is none in time, or the user has cancelled.
  std::optional<char> ReadByte(int nLimitMs) {
    std::optional<char> byte;
    m_Wire.Receive(nLimitMs, [&](std::string& received) {
      received.erase(0, received.find_first_not_of(kIdle));
      if (received.empty()) return !MayGoOn();
      byte = received.front();
      received.erase(0, 1);
      return true;
    });
    return byte;
  }

  bool WaitFor(char wanted, int nLimitMs, int nTries) {
    for (int i = 0; i < nTries; ++i) {
      const std::optional<char> byte = ReadByte(nLimitMs);
      if (!byte) return Fail(CutError::kNoReply);
      if (byte == wanted) return true;
    }
    return Fail(CutError::kRefused);
  }

  bool EndJob(int nLimitMs) {
    Move({});
    SendPacket(kEnd, {}, 0);
    if (!m_Wire.CanRead()) return true;
    SetStatus(kCutting);
    return WaitFor(kTaken, Wire::kSearchMs, 1) && WaitFor(kFinished, nLimitMs, 2);
  }

  bool FinishCommand() override { return EndJob(Wire::kUntilCancelled); }

  bool TogglePause() {
    m_bPaused = !m_bPaused;
    return (m_Wire << kTogglePause).Flush();
  }
  bool PauseMachine(bool) override { return TogglePause(); }
  void ResumeMachine() override { TogglePause(); }

  void CancelCommand() override {
    if (!m_bPaused) {
      TogglePause();
      m_Wire.Pause(500);
    }
    (m_Wire << kAbort).Flush();
    m_Wire.Pause(300);
  }

  bool WritePrepared(std::string_view block) override {
    const bool bSent = JOV_VektDevice::WritePrepared(block);
    m_Wire.Pause(200);
    return bSent;
  }

  bool WriteTest() override {
    Greet(4, 1);
    Move({500, 0});
    return EndJob(Wire::kSearchMs);
  }

  std::vector<int64_t> m_vWords;
  std::pair<int64_t, int64_t> m_SentValues;
  bool m_bPaused = false;
};

const DriverRow kRows{{Driver::kPazzles, Make<JOV_VektDevicePazzles>},
                      {Driver::kPazzlesVue, Make<JOV_VektDevicePazzles>}};

}  // namespace
