#include <algorithm>

#include "cutting/plotter/driver_table.h"

namespace {

Dialect PrinterCutter(const JOV_VektCutter& cutter) {
  Dialect row = Wembry(cutter);
  row.beforeLastMove = "SP1;";
  row.marks = MarkProtocol::kNb;
  if (!cutter.GetSettings().SendsSpeed()) row.manualHeader = row.header + "P1;";
  if (cutter.GetDriverModel() == 1) {
    row.header = "IN;PA;";
    row.headerValues = kSpeedAndForce;
    row.marks = MarkProtocol::kTb28;
    row.originAtMark = true;
  }
  return row;
}

/// The first model tells where it found the marks, and when it has finished. The second takes sheet
/// after sheet, and reads the marks of each by itself.
class JOV_VektDeviceBrenmoorPrinter : public JOV_VektDeviceHpgl {
 public:
  using JOV_VektDeviceHpgl::JOV_VektDeviceHpgl;

  void StoreSettings(JOV_VektCutterSettings& settings) const override {
    if (m_nPagesDone > 0) settings.m_nPagesDone = m_nPagesDone;
  }

 private:
  bool WriteJob() override {
    return m_Cutter.GetDriverModel() == 1 ? WriteSheets() : WriteOneSheet();
  }

  bool WriteOneSheet() {
    return JOV_VektDeviceHpgl::WriteJob() &&
           (!m_bPrintAndCut || !m_Wire.CanRead() || m_Wire.SkipPast("SD", Wire::kUntilCancelled) ||
            Fail(CutError::kNoReply));
  }

  bool WriteSheets() {
    JOV_VektCutterSettings& own = m_Cutter.GetSettings();
    const AfterCut afterLast = own.m_nAfterCut;
    // Without marks, all would be cut into the same sheet.
    const int64_t count = m_bPrintAndCut ? std::max<int64_t>(own.m_nPageCount, 1) : 1;
    for (m_nPagesDone = 0; m_nPagesDone < count; ++m_nPagesDone) {
      own.m_nAfterCut = m_nPagesDone + 1 < count ? AfterCut::kNothing : afterLast;
      if (m_bPrintAndCut && own.GetRegMarks() && !ReadRegMarkCommand(*own.GetRegMarks()))
        return false;
      // A cancel also ends the wait after a sheet; the next one isn't searched for its marks.
      if (!JOV_VektDeviceHpgl::WriteJob() || !MayGoOn(true)) return false;
    }
    return Send("@");
  }

  int64_t m_nPagesDone = 0;
};

const DriverRow kRow({Driver::kBrenmoorPrinter, Make<JOV_VektDeviceBrenmoorPrinter>,
                      PrinterCutter});

}  // namespace
