#include <algorithm>

#include "cutting/machines/drivers.h"
#include "cutting/plotter/hpgl_device.h"

namespace {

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
      if (!JOV_VektDeviceHpgl::WriteJob()) return false;
    }
    return Send("@");
  }

  int64_t m_nPagesDone = 0;
};

}  // namespace

std::unique_ptr<JOV_VektDevice> CreatePrinterCutterDevice(const JOV_VektCutter& cutter) {
  return std::make_unique<JOV_VektDeviceBrenmoorPrinter>(cutter);
}
