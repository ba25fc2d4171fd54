/*
 * Drives a cutter by binary frames, turning the plan's positions into motor steps on the way.
 * MakeFrame wraps a command and its data, MakeMotion fills the data with positions, and Exchange
 * sends a frame and reads both replies. Jobs send through SendFrame, which sets m_bFailed at the
 * first refusal or silence and from then on sends nothing, so callers may ignore single results
 * and look at the flag later. Starting a job, sending a prepared block or running the test clears
 * the flag.
 */
#include <charconv>

#include "cutting/job/job.h"
#include "cutting/plotter/driver_table.h"
#include "geometry/arc_fitter.h"

namespace {

using Point = JOV_Point<double>;

enum EcraftTexts { kAskingStatus = 1008, kReady = 1036 };

enum Command : uint8_t {
  kMove = 0x00,
  kLine = 0x01,
  kArcClockwise = 0x02,
  kArcAnticlockwise = 0x03,
  kStatus = 0x07,
  kZeroHere = 0x0a,
  kBegin = 0x0c,
  kCheckPaper = 0x0e,
  // As a bit it leaves the motion readable: a line with the pen is 0x11.
  kWithPen = 0x10,  // added to the first four
};

constexpr int kReplySize = 8;
constexpr double kStepsPerMm = 31.64;
constexpr double kShortestArcInches = 0.25;

// Needs at least one byte, since cutting off the leading space throws on an empty text. The bytes
// FE 68 become "FE 68".
std::string ToHex(std::string_view bytes) {
  std::string text;
  for (const uint8_t byte : bytes)
    text += {' ', "0123456789ABCDEF"[byte >> 4], "0123456789ABCDEF"[byte & 15]};
  return text.substr(1);
}

std::string FromHex(std::string_view text) {
  std::string bytes;
  // Spaces are skipped between pairs, and a single digit left at the end is dropped.
  for (size_t i = 0; (i = text.find_first_not_of(' ', i)) != text.npos && i + 2 <= text.size();
       i += 2) {
    // A pair that isn't hexadecimal leaves this at 0, so it still yields a byte.
    uint8_t byte = 0;
    std::from_chars(&text[i], &text[i] + 2, byte, 16);
    bytes += char(byte);
  }
  return bytes;
}

std::string MakeFrame(uint8_t command, std::string_view data = {}) {
  // The sum covers command and data but not the lead-in, and wraps at 256. Zeroing gives FE FE FE
  // 68 0A 0A 16.
  uint8_t sum = command;
  for (const char byte : data) sum += byte;
  return "\xfe\xfe\xfe\x68" + (char(command) + std::string(data)) + char(sum) + '\x16';
}

/// Binary frames, each of which the machine answers twice. It cuts arcs by itself. Positions are
/// its motors' steps here.
class JOV_VektDeviceEcraft : public JOV_VektDevice {
 public:
  using JOV_VektDevice::JOV_VektDevice;

 private:
  using CutterSettings = JOV_VektCutterSettings;

  PlanStyle GetPlanStyle() const override {
    return {PlanStyle::kKept, false, PlanStyle::kExactOvercut};
  }
  Wire::Pacing GetPacing() const override { return {64, 50}; }

  void DescribeConnection(ConnectionRequest& request) const override {
    request.line.nBaudRate =
        Settings().m_nFirmware == CutterSettings::kSecondFirmware ? 115200 : 9600;
    request.line.nHandshake &= ~uint64_t(JOV_DeviceSettings::kXonXoff);  // its replies are binary
  }

  // With 1000 units to the inch, one unit is 25.4 / 1000 * 31.64, about 0.80 steps.
  double GetStepsPerUnit() const { return 25.4 / Settings().m_nUnitsPerInch * kStepsPerMm; }
  // The offset is in the plan's units, so it is added before scaling.
  Point ToSteps(Point point) const { return (point + ToPoint(m_Offset)) * GetStepsPerUnit(); }

  std::optional<std::string> ReadReply(const char* name, int nLimitMs) {
    const std::optional<std::string> reply = m_Wire.ReadBytes(kReplySize, nLimitMs);
    if (m_pLog)
      m_pLog->Printf("%s: 0 -> %d %s", name, reply ? kReplySize : 0,
                     reply ? ToHex(*reply).c_str() : "");
    return reply;
  }

  /// The reason for a refusal, 1 to 4; 0 when the frame was taken; nothing without a reply.
  std::optional<int> Exchange(std::string_view frame, int nWaitMs = 50) {
    // A peer on the local network gets the frame as hexadecimal text, while other connections and
    // files get the raw bytes.
    const bool bToPeer =
        !IsToFile() && Settings().m_nConnectionType == ConnectionType::kLocalNetwork;
    if (m_pLog) m_pLog->Printf("Send: %s", ToHex(frame).c_str());
    m_Wire.DiscardReplies();
    if (!(m_Wire << (bToPeer ? ToHex(frame) : std::string(frame))).Flush()) return {};
    // With nobody to answer, as in a file, the frame counts as taken.
    if (!m_Wire.CanRead()) return 0;
    std::optional<std::string> reply = ReadReply("ReadAck", Wire::kQueryMs);
    m_Wire.Pause(nWaitMs);
    // The second comes when the move is made.
    if (reply) reply = ReadReply("ReadAck2", Wire::kSearchMs);
    m_Wire.Pause(nWaitMs);
    if (!reply) return {};
    // The upper half of the sixth byte tells the outcome: 0x20 is refusal 2, while 0x70 gives 7,
    // which is above 4 and counts as taken.
    const int status = uint8_t((*reply)[5]) >> 4;
    return status <= 4 ? status : 0;
  }

  bool SendFrame(std::string_view frame) {
    if (m_bFailed || m_Wire.IsCancelled()) return false;
    const std::optional<int> refusal = Exchange(frame);
    // No reply compares unequal to 0 too, so both silence and refusal stop the job.
    m_bFailed = refusal != 0;
    return !m_bFailed || Fail(refusal ? CutError::kRefused : CutError::kNoReply);
  }

  static std::string MakeMotion(uint8_t command, std::initializer_list<Position> positions) {
    std::string data;
    // Each position is x, then y, as 32 bits with the lowest byte first: 9327 is sent as 6F 24 00
    // 00. Negative values go as two's complement.
    for (const Position position : positions)
      for (const uint32_t value : {uint32_t(position.x), uint32_t(position.y)})
        data += {char(value), char(value >> 8), char(value >> 16), char(value >> 24)};
    return MakeFrame(command, data);
  }

  bool InitCommand() override {
    m_bFailed = false;
    SetStatus(kAskingStatus);
    if (m_Wire.CanRead() && Exchange(MakeFrame(kStatus, std::string(3, '\0')), 500) != 0)
      return Fail(CutError::kNoStatus);
    SetStatus(kReady);
    if (!SendFrame(MakeMotion(kMove, {{}}))) return false;
    if (Settings().m_nPaperMode == CutterSettings::kTray) {
      // Only a refusal stops the job here, and reasons 1 to 4 select consecutive errors from
      // kPaper1 on; silence is let pass.
      const int refusal = Exchange(MakeFrame(kCheckPaper)).value_or(0);
      if (refusal > 0) return Fail(CutError(int(CutError::kPaper1) + refusal - 1));
    }
    // For a mat length of 12 and 1000 units to the inch this is 11650 units, sent as 9362 steps.
    // The feed runs along x and counts from the second zero, set 32 steps after the first.
    const double feed = (m_Layout.matSize.y - 1 + 0.65) * Settings().m_nUnitsPerInchX;
    for (const std::string& frame :
         {MakeFrame(kZeroHere), MakeMotion(kLine, {{}}), MakeMotion(kMove, {{32, 0}}),
          MakeFrame(kZeroHere), MakeMotion(kMove, {{int64_t(feed * GetStepsPerUnit()), 0}}),
          MakeFrame(kBegin)})
      SendFrame(frame);
    m_Wire.Linger(500);
    return !m_bFailed;
  }

  void SetToolData(const Tool& tool, CutAction action) override {
    m_nTool = GetWork(tool, action, Settings()) == CutAction::kDraw ? kWithPen : 0;
  }

  void PenUpMove(Position to) override { SendFrame(MakeMotion(kMove | m_nTool, {to})); }
  void PenDownMove(Position to) override { SendFrame(MakeMotion(kLine | m_nTool, {to})); }

  void WriteCurve(const JOV_BezierCurve& curve) {
    const double stepsPerInch = 25.4 * kStepsPerMm;
    // The curve is in steps already, and a quarter inch is about 201 of them. Shorter curves, and
    // those that the fitter can't do, are cut as chords.
    if (curve.ComputeLength() > kShortestArcInches * stepsPerInch)
      if (const auto pieces = ArcFitter::FitPoints(curve, ArcFitter::Precision::Normal)) {
        for (const ArcFitPiece& piece : *pieces) {
          if (piece.kind == ArcFitPiece::Kind::Line) Cut(RoundPosition(piece.end));
          if (piece.kind == ArcFitPiece::Kind::Arc)
            SendFrame(
                MakeMotion((piece.IsClockwise() ? kArcClockwise : kArcAnticlockwise) | m_nTool,
                           {RoundPosition(piece.end), RoundPosition(piece.center)}));
        }
        return;
      }
    Polyline chords;
    const double scale = 2 * stepsPerInch / 96;
    AppendChords(chords, curve, scale, 0.06 * kStepsPerMm);
    for (const Point point : chords) Cut(RoundPosition(point));
  }

  // The tool is lowered by a stroke without a length.
  bool WritePath(const CutPlanPath& path) override {
    for (const Point start : path.track.vPoints) {
      Move(RoundPosition(ToSteps(start)));
      // Asked after the move and before the tool goes down, so a stop here leaves no mark at the
      // start.
      if (!MayGoOn(true)) return false;
      Cut(m_Last);
    }
    for (const auto& [curve, bCurve] : path.vSegments) {
      // Cut reports nothing back, so the flag is looked at before each segment.
      if (m_bFailed || !MayGoOn()) return false;
      if (bCurve)
        WriteCurve({ToSteps(curve.start), ToSteps(curve.control1), ToSteps(curve.control2),
                    ToSteps(curve.end)});
      else
        Cut(RoundPosition(ToSteps(curve.end)));
    }
    return !m_bFailed;
  }

  static std::string MakeEnd() { return MakeMotion(kMove, {{15, 94}}); }
  bool FinishCommand() override { return SendFrame(MakeEnd()); }
  // Uses Exchange directly, because SendFrame sends nothing once a job is cancelled or has failed.
  void CancelCommand() override { Exchange(MakeEnd()); }

  bool WritePrepared(std::string_view block) override {
    m_bFailed = false;
    const std::string frame = FromHex(block);
    // A block without any bytes counts as done.
    return frame.empty() || SendFrame(frame);
  }

  bool WriteTest() override {
    m_bFailed = false;
    // Zeroes the machine where it is and then feeds 9327 steps, about 295 mm.
    return SendFrame(MakeFrame(kZeroHere)) && SendFrame(MakeMotion(kMove, {{9327, 0}}));
  }

  // Either 0 or kWithPen, joined to each motion command; SetToolData has to set it before a path
  // is written.
  uint8_t m_nTool = 0;
  bool m_bFailed = false;  // nothing more is sent after a frame that wasn't taken
};

const DriverRow kRow({Driver::kEcraft, Make<JOV_VektDeviceEcraft>});

}  // namespace
