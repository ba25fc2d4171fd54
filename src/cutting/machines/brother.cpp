#include <algorithm>

#include "cutting/machines/drivers.h"
#include "cutting/plotter/hpgl_device.h"
#include "formats/other/fcm/fcm_file.h"

namespace {

/// Its jobs are mostly carried over on a memory stick, as a file that has their curves.
class JOV_VektDeviceBrother : public JOV_VektDeviceHpgl {
 public:
  using JOV_VektDeviceHpgl::JOV_VektDeviceHpgl;

  const char* GetDumpExtension() const override { return "fcm"; }

 private:
  using Outline = JOV_FileBrotherFcm::Outline;

  PlanStyle GetPlanStyle() const override {
    return {IsToFile() ? PlanStyle::kKept : PlanStyle::kBySettings, false, PlanStyle::kNoOvercut};
  }

  Wire::Pacing GetPacing() const override {
    const bool bPrinterClass =
        m_Connection.GetUsbAttachment().nKind == UsbAttachment::kPrinterClass;
    return {bPrinterClass ? 96u : m_Dialect.pacing.nPacket, m_Dialect.pacing.nPauseMs};
  }

  bool WriteJob() override {
    if (!IsToFile()) return JOV_VektDeviceHpgl::WriteJob();
    const JOV_Path file(m_Connection.GetTransport()->GetPortRecord().sPath.GetString());
    m_File = {file.GetFileName(JOV_Path::kWithoutExtension),
              std::max(m_Layout.matSize.x, m_Layout.matSize.y) > m_File.kShortPage,
              {{}}};
    return CutPaths() && Send(m_File.Write());
  }

  void SetToolData(const Tool& tool, CutAction action) override {
    if (!IsToFile()) JOV_VektDeviceHpgl::SetToolData(tool, action);
  }

  // One piece, so that its outlines stay together on the machine's screen.
  bool WritePath(const CutPlanPath& path) override {
    if (!IsToFile()) return JOV_VektDeviceHpgl::WritePath(path);
    const auto toFile = [&](JOV_Point<double> point, bool bControl = false) {
      point = point + ToPoint(m_Offset);
      return JOV_VektPoint(m_Cutter.DeviceToPixelsX(point.x), m_Cutter.DeviceToPixelsY(point.y),
                           bControl ? JOV_VektPoint::kControl : JOV_VektPoint::kOnCurve);
    };
    const bool bDraws = path.nAction == CutAction::kDraw;
    for (const JOV_Point<double> start : path.track.vPoints) {
      Outline& outline = m_File.vPieces[0].emplace_back();
      outline.nUse = bDraws ? Outline::kDraw : Outline::kCut;
      outline.path.AddNode(toFile(start));
      if (path.bPierce) outline.path.AddNode(toFile(start));
      for (const auto& [curve, bCurve] : path.vSegments)
        if (bCurve)
          outline.path.CurveToNodes(toFile(curve.control1, true), toFile(curve.control2, true),
                                    toFile(curve.end));
        else
          outline.path.AddNode(toFile(curve.end));
      if (path.bClosed && !path.bPierce) outline.path.Close();
    }
    return true;
  }

  JOV_FileBrotherFcm m_File;
};

}  // namespace

std::unique_ptr<JOV_VektDevice> CreateBrotherDevice(const JOV_VektCutter& cutter) {
  return std::make_unique<JOV_VektDeviceBrother>(cutter);
}
