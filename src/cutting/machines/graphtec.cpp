#include <algorithm>

#include "cutting/driver/machine_clock.h"
#include "cutting/machines/gpgl.h"
#include "cutting/plotter/driver_table.h"
#include "cutting/plotter/mark_protocols.h"

namespace {

/// It speaks HP-GL, GP-GL with escape sequences, or else the plain GP-GL of the desktop cutters.
class JOV_VektDeviceGraphtec : public GpglDevice {
 public:
  using GpglDevice::GpglDevice;

  /// A saved job has the search in it.
  bool TellsMarks() const override { return SpeaksEscapes() && !IsToFile(); }

 private:
  bool SpeaksHpgl() const { return Settings().m_nCommandLanguage == CommandLanguage::kHpgl; }
  bool SpeaksEscapes() const { return Settings().m_nCommandLanguage == CommandLanguage::kGpgl; }
  bool SpeaksPlain() const { return !SpeaksHpgl() && !SpeaksEscapes(); }

  Wire::Pacing GetPacing() const override { return {256, 0}; }
  PlanStyle GetPlanStyle() const override {
    return {PlanStyle::kFineChords, false, PlanStyle::kNoOvercut};
  }

  void WriteValues(int64_t speed, int64_t force) {
    m_SentValues = {speed, force};
    if (SpeaksPlain()) return WriteForceAndSpeed(force, speed);
    if (Settings().SendsSpeed() && SpeaksHpgl()) m_Wire.Put("VS%d;", {speed});
    if (Settings().SendsForce() && SpeaksHpgl()) m_Wire.Put("FS%d;", {force});
    if (Settings().SendsSpeed() && SpeaksEscapes()) Write("TC1,%d TC29,0", {speed * 10});
    if (Settings().SendsForce() && SpeaksEscapes()) Write("TC3,%d", {force});
  }

  void WritePlainArea() {
    const JOV_VektRegMarks* marks = m_bPrintAndCut ? Settings().GetRegMarks() : nullptr;
    if (!marks && m_Cutter.GetDriverModel() == 0) return WriteAreaWithMargin("\\29,29");
    Position area = GetMatExtent();
    if (marks) {
      const JOV_Rect<double>& margins = marks->GetSettings().margins;
      const auto less = [&](int64_t length, double inches) {
        return std::max<int64_t>(length - inches * Settings().m_nUnitsPerInch, 127);
      };
      area = {less(area.x, margins.left + margins.top),
              less(area.y, margins.right + margins.bottom)};
    }
    Write("\\0,0 Z%d,%d", {area.y, area.x});
  }

  void WriteHeader() {
    const Tool& tool = GetFirstTool();
    const bool bPen = tool.m_nKind == kDrawTool;
    if (SpeaksHpgl()) m_Wire << "IN;LT;SP1;" << (bPen ? "FC0;" : "");
    if (SpeaksPlain()) {
      Write(bPen ? " FC0" : "");
      Write("TB99 FM1 TB50,0 FO%d &100,100,100", {GetMatExtent().y});
      WritePlainArea();
    }
    WriteValues(tool.m_nSpeed, tool.m_nPressure);
    if (SpeaksHpgl() && (Settings().SendsSpeed() || Settings().SendsForce())) m_Wire << "PA;";
    if (SpeaksEscapes()) m_Wire << "&100,100,100,^0,0,\\0,0,";
    if (SpeaksPlain()) Write("L0");
  }

  bool InitCommand() override {
    m_Wire.Linger(1000);
    if (!FindMarksInJob()) return false;
    WriteHeader();
    return true;
  }

  void SetToolData(const Tool& tool, CutAction action) override {
    const int64_t force = action == CutAction::kScore ? tool.m_nScoringPressure : tool.m_nPressure;
    if (m_SentValues != std::pair(tool.m_nSpeed, force)) WriteValues(tool.m_nSpeed, force);
  }

  void PenUpMove(Position to) override {
    if (SpeaksPlain()) return GpglDevice::PenUpMove(to);
    m_Wire.Put(SpeaksHpgl() ? "PU%d,%d;" : "M%d,%d\x03", {to.y, to.x}).FlushPackets();
  }

  void PenDownMove(Position to) override {
    if (SpeaksPlain()) return GpglDevice::PenDownMove(to);
    m_Wire.Put(SpeaksHpgl() ? "PD%d,%d;" : "D%d,%d\x03", {to.y, to.x}).FlushPackets();
  }

  void WriteEnd() {
    if (SpeaksPlain()) WriteTrailer();
    if (SpeaksEscapes()) Write("\x1b.C10:L0");
  }

  /// The next job begins where the head stays.
  bool Stays() const { return Settings().m_nAfterCut == AfterCut::kNothing; }

  bool FinishCommand() override {
    if (Stays() && !SpeaksPlain()) Move(m_Last);
    WriteEnd();
    if (!Stays() && !SpeaksPlain()) Move(GetAfterCutPosition(true));
    return WaitAfterEnd(1000);
  }

  void CancelCommand() override {
    if (SpeaksPlain()) return GpglDevice::CancelCommand();
    Move(m_Last);
    WriteEnd();
    if (m_pTask && !Stays()) Move(GetAfterCutPosition(true));
  }

  bool WriteTest() override {
    WriteHeader();
    if (SpeaksPlain()) Write("L0");
    m_Wire << (SpeaksHpgl() ? "PU2032,0;PU0,0;" : "M2032,0\x03M0,0\x03");
    WriteEnd();
    return true;
  }

  bool SearchMarks(JOV_VektRegMarks& marks, unsigned) override {
    if (SpeaksPlain()) return true;  // its header has the marked area
    m_Wire.DiscardReplies();
    if (SpeaksEscapes()) m_Wire << "\x1b.C10:";
    WriteTbSearch(m_Wire, MarkFrame(m_Cutter, m_Layout, marks), marks,
                  SpeaksHpgl() ? "TB24" : "TB124", SpeaksHpgl() ? ";" : kEnd);
    return m_Wire.Flush() && (SpeaksHpgl() || !m_Wire.CanRead() || WaitForMarkScan());
  }

  /// Whether the value that it answers has a digit.
  bool AskFor(const char* query, char digit, std::string* value = nullptr) {
    (m_Wire << query).Flush();
    m_Wire.Linger(300);
    std::string reply = m_Wire.ReadUntil(*kEnd, Wire::kQueryMs).value_or("");
    reply.erase(0, std::min(reply.rfind(' '), reply.size()));
    if (value) *value = reply;
    return reply.find(digit) != reply.npos;
  }

  /// The search is over when the machine has been busy and is idle again.
  bool WaitForMarkScan() {
    bool bWasBusy = false, bFound = false;
    for (const Deadline deadline(Wire::kSearchMs); !deadline.IsOver() && MayGoOn();) {
      std::string status;
      const bool bOver = AskFor("\x1b.C1:", '0', &status) && bWasBusy;
      bWasBusy |= status.find('8') != status.npos;
      bFound = bFound || AskFor("\x1b.C11:", '2');
      if (bOver) return bFound;
    }
    return false;
  }

  std::pair<int64_t, int64_t> m_SentValues;
};

const DriverRow kRow({Driver::kGraphtec, Make<JOV_VektDeviceGraphtec>});

}  // namespace
