/*
 * Drives a cutter in one of two ways, chosen by IsToFile: with plotter commands through the base
 * class, using the strings and timing set here, or with a file of outlines. For a file, WriteJob
 * sets up m_File and m_Shift, CutPaths fills the file through WritePath, and only then is it laid
 * on a mat and sent. Both members must be set before the first path comes.
 */
#include <algorithm>

#include "cutting/plotter/driver_table.h"
#include "formats/other/fcm/fcm_file.h"
#include "geometry/plane.h"
#include "geometry/units.h"

namespace {

Dialect Brother(const JOV_VektCutter&) {
  return {.header = ";:H A L0 ECN U;",
          .up = "U%d,%d;",
          .down = "D%d,%d;",
          .end = " U @;",
          .manualHeader = ";:H A L0 ECN U;",
          .manualHome = " U0,0",
          .manualEnd = " U @;",
          .test = ";:H A L0 ECN U;U0,500;U0,0;U @;",
          .shortestCut = 2,
          .marks = MarkProtocol::kTb26,
          .originAtMark = true,
          .pacing = {64, 20},
          .flushing = Dialect::kAtPenUp};
}

/// Its jobs are mostly carried over on a memory stick, as a file that has their curves.
class JOV_VektDeviceBrother : public JOV_VektDeviceHpgl {
 public:
  using JOV_VektDeviceHpgl::JOV_VektDeviceHpgl;

  const char* GetDumpExtension() const override { return "fcm"; }

 private:
  using Outline = JOV_FileBrotherFcm::Outline;
  using Point = JOV_Point<double>;

  PlanStyle GetPlanStyle() const override {
    // A file keeps curves, which WritePath stores as curve nodes; commands follow the settings.
    // Neither gets an overcut.
    return {IsToFile() ? PlanStyle::kKept : PlanStyle::kBySettings, false, PlanStyle::kNoOvercut};
  }

  Wire::Pacing GetPacing() const override {
    const bool bPrinterClass =
        m_Connection.GetUsbAttachment().nKind == UsbAttachment::kPrinterClass;
    // Printer-class USB gets packets of 96, other connections the dialect's 64; the pause is the
    // dialect's 20 ms for both.
    return {bPrinterClass ? 96u : m_Dialect.pacing.nPacket, m_Dialect.pacing.nPauseMs};
  }

  bool WriteJob() override {
    if (!IsToFile()) return JOV_VektDeviceHpgl::WriteJob();
    const JOV_Path file(m_Connection.GetTransport()->GetPortRecord().sPath.GetString());
    // The list starts with one empty piece, since WritePath adds to `vPieces[0]` without creating
    // it.
    m_File = {file.GetFileName(JOV_Path::kWithoutExtension), false, {{}}};
    const JobPlacement placement = GetPlacement();
    // The run's box is moved by the job's offset and mapped back by ToPage, which doesn't undo the
    // mirror, so the file gets the design as it is cut.
    const JOV_Rect<double> run =
        placement.GetBoundsOfCopies().Moved(double(m_JobOffset.x), double(m_JobOffset.y));
    const JOV_Rect<double> design = BoxBetween(placement.ToPage({run.left, run.top}),
                                               placement.ToPage({run.right, run.bottom}));
    const bool isTile = m_Layout.tile.has_value();
    const JOV_Rect<double> page = isTile ? design : m_Layout.GetMatRect();
    const Point inches = Point{page.Width(), page.Height()} * (1 / kDocumentUnitsPerInch);
    const bool isTurned =
        m_File.IsTurned(inches, isTile ? std::nullopt : std::optional(!m_Layout.bVertical));
    // What doesn't keep its place on the mat goes into the corner at which the machine begins.
    constexpr double kFarSide = JOV_FileBrotherFcm::kShortMat / 2540.0 * kDocumentUnitsPerInch;
    // A design with its left at 300 and top at 200 is shifted by (-300, -200); turned, its bottom
    // is put on the far side instead. A shift from an earlier job must not linger.
    m_Shift = {};
    if (isTile || Settings().GetCutMode() != CutMode::kWysiwyg)
      m_Shift = {-design.left, isTurned ? kFarSide - design.bottom : -design.top};
    if (!CutPaths()) return false;
    // Further files have to fit before the first is written, but not what is left to another run.
    const bool bFits = m_File.LayOnMat(inches, design.Moved(m_Shift.x, m_Shift.y), isTurned) ||
                       (m_pTask->nJobCount == 1 && m_File.IsOnMat(m_File.GetBounds()));
    // If the layout fails, a job on its own still passes when the outlines' bounds lie on the mat.
    // Otherwise it ends with kBeyondFile and nothing is sent.
    return (bFits || Fail(CutError::kBeyondFile)) && Send(m_File.Write());
  }

  void SetToolData(const Tool& tool, CutAction action) override {
    if (!IsToFile()) JOV_VektDeviceHpgl::SetToolData(tool, action);
  }

  // One piece, so that its outlines stay together on the machine's screen.
  bool WritePath(const CutPlanPath& path) override {
    if (!IsToFile()) return JOV_VektDeviceHpgl::WritePath(path);
    const JobPlacement placement = GetPlacement();
    const auto toPage = [&](Point point, bool bControl = false) {
      point = placement.ToPage(point + ToPoint(m_Offset)) + m_Shift;
      return JOV_VektPoint(point.x, point.y,
                           bControl ? JOV_VektPoint::kControl : JOV_VektPoint::kOnCurve);
    };
    const bool bDraws = path.nAction == CutAction::kDraw;
    for (const Point start : path.track.vPoints) {
      Outline& outline = m_File.vPieces[0].emplace_back();
      outline.nUse = bDraws ? Outline::kDraw : Outline::kCut;
      outline.path.AddNode(toPage(start));
      // The doubled point gives a pierce two nodes even where no segment follows.
      if (path.bPierce) outline.path.AddNode(toPage(start));
      for (const auto& [curve, bCurve] : path.vSegments)
        if (bCurve)
          outline.path.CurveToNodes(toPage(curve.control1, true), toPage(curve.control2, true),
                                    toPage(curve.end));
        else
          outline.path.AddNode(toPage(curve.end));
      if (path.bClosed && !path.bPierce) outline.path.Close();
    }
    return true;
  }

  JOV_FileBrotherFcm m_File;
  Point m_Shift;
};

const DriverRow kRow({Driver::kBrother, Make<JOV_VektDeviceBrother>, Brother});

}  // namespace
