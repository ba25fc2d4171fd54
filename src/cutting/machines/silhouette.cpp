#include <algorithm>

#include "cutting/driver/machine_clock.h"
#include "cutting/machines/gpgl.h"
#include "cutting/plotter/driver_table.h"
#include "cutting/plotter/mark_protocols.h"

namespace {

constexpr int64_t kSmallestSpan = 127;
constexpr int kBeforeSearchMs = 100;
/// A search flag that only the second Cameo knows: its orientation stays as it was set.
constexpr unsigned kKeepOrientation = 0x4;

/// All generations; the profile's driver says which.
class JOV_VektDeviceSilhouette : public GpglDevice {
 public:
  using GpglDevice::GpglDevice;

  /// A saved job has the search in it.
  bool TellsMarks() const override { return !IsToFile(); }

  bool TestCut(const Tool& tool, const CutLayout& mat, JOV_VektProgress* progress) override {
    // Only a job sets the depth of the automatic blade.
    if (IsThirdGeneration()) return GpglDevice::TestCut(tool, mat, progress);
    if (!BeginJob(mat, progress)) return false;
    if (Is(Driver::kSilhouetteCurio)) Write("J%d", {tool.m_nToolIndex + 1});
    WriteBlade(tool);
    Write("!%d,0 FX%d,0", {tool.m_nSpeed, tool.m_nPressure});
    for (int64_t pass = 0; pass < tool.m_nPasses; ++pass)
      Write(IsLikeCameo() ? "FJ TB50,0 L0 M0,0 D100,100,200,0,0,0 H FJ" : "FH");
    return Close();
  }

 private:
  bool Is(Driver driver) const { return Settings().GetProfile().driver == driver; }
  bool IsLikeCameo() const {
    return Is(Driver::kSilhouetteCameo) || Is(Driver::kSilhouettePortrait);
  }
  bool IsThirdGeneration() const {
    return Is(Driver::kSilhouetteCameo3) || Is(Driver::kSilhouettePortrait2);
  }
  bool IsSecondCameo() const {
    return IsLikeCameo() && m_Connection.GetUsbAttachment().port.sName.Std().ends_with('2');
  }

  Wire::Pacing GetPacing() const override {
    const bool bBluetooth = Settings().m_nConnectionType == ConnectionType::kBluetooth;
    return bBluetooth ? Wire::Pacing{128, 10} : Wire::Pacing{300, 20};
  }

  PlanStyle GetPlanStyle() const override {
    return {IsThirdGeneration() ? PlanStyle::kKept : PlanStyle::kFineChords, false};
  }

  Placing GetPlacing() const override {
    Placing placing = GpglDevice::GetPlacing();
    if (Is(Driver::kSilhouettePortrait) && Settings().m_bUseCarrier && !m_bPrintAndCut)
      placing.shift.y = 40;
    return placing;
  }

  void SetMotors(char directions) override {
    if (!IsThirdGeneration()) return GpglDevice::SetMotors(directions);
    if (!(m_Wire << std::string{'\x1b', '\0', directions}).Flush()) Fail(CutError::kNotSent);
  }

  void WriteBlade(const Tool& tool) { Write(tool.m_nKind == kDrawTool ? "FC0" : "FC18"); }

  Position GetSpan(const JOV_VektRegMarks& marks) const {
    const Position size = MarkFrame(m_Cutter, m_Layout, marks).size;
    return {std::max(size.x, kSmallestSpan), std::max(size.y, kSmallestSpan)};
  }

  void WriteArea(bool bMarks) {
    enum { kSd = 0, kPortrait = 2 };
    const Position span = bMarks ? GetSpan(*Settings().GetRegMarks()) : GetMatExtent();
    const int model = bMarks || IsThirdGeneration() ? -1 : m_Cutter.GetDriverModel();
    if (!bMarks && Is(Driver::kSilhouettePortrait)) return WriteAreaWithMargin("\\30,0");
    if (model == kSd) return WriteAreaWithMargin("\\29,29");
    if (model == kPortrait) return WriteAreaWithMargin("\\30,30");
    Write("\\0,0 Z%d,%d", {span.y, span.x});
  }

  void WriteHeader(int64_t speed, int64_t force, bool bMarks) {
    if (!Is(Driver::kSilhouettePortrait)) m_Wire << kEnd;
    if (Is(Driver::kSilhouettePortrait)) Write("FN0");
    if (IsThirdGeneration() && !bMarks)
      Write(m_pTask || Settings().m_bUseCarrier ? "TG2 FN0" : "TG0 FN0");
    WriteBlade(GetFirstTool());
    if (IsThirdGeneration() || Is(Driver::kSilhouettePortrait))
      Write("TB50,0");
    else
      Write("TB99 FM1 TB50,0 FO%d &100,100,100", {GetMatExtent().y});
    WriteArea(bMarks);
    if (IsThirdGeneration() && !bMarks) Write("J1");
    WriteForceAndSpeed(force, speed);
    Write("L0");
    m_SentValues = {speed, force};
    m_nHolder = -1;
    m_bDepthSent = false;
  }

  bool InitCommand() override {
    m_Wire.Linger(1000);
    if (!FindMarksInJob()) return false;
    WriteHeader(GetFirstTool().m_nSpeed, GetFirstTool().m_nPressure,
                m_bPrintAndCut && Settings().GetRegMarks());
    return true;
  }

  void SetToolData(const Tool& tool, CutAction action) override {
    const std::pair values(
        tool.m_nSpeed, action == CutAction::kScore ? tool.m_nScoringPressure : tool.m_nPressure);
    const bool bSelects = (IsThirdGeneration() || Is(Driver::kSilhouetteCurio)) &&
                          std::exchange(m_nHolder, tool.m_nToolIndex) != tool.m_nToolIndex;
    if (bSelects) {
      Write("J%d", {tool.m_nToolIndex + 1});
      WriteBlade(tool);
    }
    if (std::exchange(m_SentValues, values) != values || bSelects)
      WriteForceAndSpeed(values.second, values.first);
    if (!bSelects) return;
    WriteBlade(tool);
    if (IsThirdGeneration() && tool.m_nToolIndex == 0 && !std::exchange(m_bDepthSent, true) &&
        tool.m_bAutoBlade)
      Write("TF%d,1", {tool.m_nBladeDepth + 1});
  }

  bool WritePath(const CutPlanPath& path) override {
    if (path.vSegments.empty()) return GpglDevice::WritePath(path);
    Move(Place(path.track.vPoints.front()));
    if (!MayGoOn(true)) return false;
    bool bAfterCurve = false;
    for (const auto& [curve, bCurve] : path.vSegments) {
      if (!MayGoOn()) return false;
      if (!bCurve) Cut(Place(curve.end));
      if (bCurve) {
        const Position a = Place(curve.start), b = Place(curve.control1), c = Place(curve.control2);
        m_Last = Place(curve.end);
        m_nPenDownCount = 0;
        Write("BZ%d,%d,%d,%d,%d,%d,%d,%d,%d,0",
              {bAfterCurve, a.y, a.x, b.y, b.x, c.y, c.x, m_Last.y, m_Last.x});
        m_Wire.FlushPackets();
      }
      bAfterCurve = bCurve;
    }
    return true;
  }

  bool WriteTest() override {
    WriteHeader(10, 1, false);
    Move({500, 0});
    Move({});
    PenDownMove({});
    WriteTrailer();
    return true;
  }

  bool SearchMarks(JOV_VektRegMarks& marks, unsigned flags) override {
    const Position origin = RoundPosition(MarkFrame(m_Cutter, m_Layout, marks).origin);
    const Position span = GetSpan(marks);
    const bool bFromHead = flags & kSearchFromHead;
    m_Wire.DiscardReplies();
    if (IsSecondCameo() || (IsThirdGeneration() && !bFromHead)) {
      if (IsSecondCameo()) {
        AskStatus();
        m_Wire.Pause(kBeforeSearchMs);
        if (!(flags & kKeepOrientation)) Write("FN0 TB50,0");
        Write("TB99 TB52,2 TB51,400 TB53,20 TB55,1");
      } else {
        for (const char* commands : {"TG1 FN0 TB50,0 TB99", "TB52,2 TB51,400 TB53,10 TB55,1"}) {
          Write(commands);
          m_Wire.Flush();
        }
      }
      Write("TB123,%d,%d,%d,%d", {span.y, span.x, origin.y - 100, origin.x - 100});
      if (IsSecondCameo()) Write("TB99");
      return WaitForMarkScan().value_or(false);
    }
    if (!IsLikeCameo()) {
      Write(IsThirdGeneration() ? "!10,0 FJ FN0 TB99 TB52,2 TB51,400 TB53,10 TB55,1"
                                : "!10,0 FJ FN0 TB99 TB55,1");
      return SearchFrom(bFromHead ? std::nullopt : std::optional(origin + Position{100, 100}), span)
          .value_or(false);
    }
    constexpr Position kTries[] = {{100, 100}, {150, 100}, {200, 100}, {150, 150},
                                   {200, 150}, {50, 100},  {0, 100}};
    for (size_t i = 0; i < (bFromHead || !(flags & kSearchAgain) ? 1 : std::size(kTries)); ++i) {
      if (i < 4 && !bFromHead) AskStatus();
      if (!bFromHead) m_Wire.Pause(kBeforeSearchMs);
      Write(i == 0 ? "FN0 !10,0" : "FN0");
      Write("TB99 TB51,400 TB52,2 TB53,10 TB54,0,0 TB55,1");
      const auto found =
          SearchFrom(bFromHead ? std::nullopt : std::optional(origin + kTries[i]), span);
      if (found != false) return found.has_value();
    }
    return false;
  }

  std::optional<bool> SearchFrom(std::optional<Position> start, Position span) {
    if (start) Write("M%d,%d", {start->y, start->x});
    Write("TB23,%d,%d", {span.y, span.x});
    return WaitForMarkScan();
  }

  void AskStatus() {
    if (m_Wire.CanRead()) (m_Wire << kAskStatus).ReadUntil(*kEnd, Wire::kQueryMs);
  }

  /// The result is the one reply with blanks in it; the others tell that the machine is busy. A
  /// zero in it stands for marks that were found, and for the second Cameo only one at its end.
  /// Nothing when it never comes.
  std::optional<bool> WaitForMarkScan() {
    if (!m_Wire.CanRead()) return true;
    int busy = 0, idle = 0;
    for (const Deadline deadline(Wire::kSearchMs); !deadline.IsOver();) {
      (m_Wire << kAskStatus).Flush();
      m_Wire.Linger(200);
      for (auto reply = m_Wire.ReadUntil(*kEnd, Wire::kQueryMs); reply;
           reply = m_Wire.ReadUntil(*kEnd, 0)) {
        if (const size_t blank = reply->rfind(' '); blank != reply->npos)
          return reply->find('0', IsSecondCameo() ? blank : 0) != reply->npos;
        busy += *reply == "1";
        idle += *reply == "0";
        if (IsSecondCameo() && busy >= 4 && idle > 2) return false;
      }
      if (!MayGoOn()) break;
    }
    return std::nullopt;
  }

  std::pair<int64_t, int64_t> m_SentValues;
  int m_nHolder = -1;
  bool m_bDepthSent = false;
};

const DriverRow kRows{{Driver::kSilhouette, Make<JOV_VektDeviceSilhouette>},
                      {Driver::kSilhouetteCameo, Make<JOV_VektDeviceSilhouette>},
                      {Driver::kSilhouetteCameo3, Make<JOV_VektDeviceSilhouette>},
                      {Driver::kSilhouetteCurio, Make<JOV_VektDeviceSilhouette>},
                      {Driver::kSilhouettePortrait, Make<JOV_VektDeviceSilhouette>},
                      {Driver::kSilhouettePortrait2, Make<JOV_VektDeviceSilhouette>}};

}  // namespace
