/*
 * Collects the paths that the base class hands out as cut into the pieces of an FCM design, has it
 * laid on a mat and returns the bytes of the file. The mat comes before the writing, because
 * laying out may turn the pieces and settles the mat length that goes into the header.
 */
#include "formats/other/fcm/fcm_exporter.h"

#include "document/objects/object.h"
#include "formats/other/fcm/fcm_file.h"

namespace {

enum FcmTexts : unsigned { kBeyondMatText = 130605 };

using Outline = JOV_FileBrotherFcm::Outline;

Outline::Use GetUse(const LineType& line) {
  if (line.work == CutAction::kDraw) return Outline::kDraw;
  return line.isPrinted || line.isKey ? Outline::kCut : Outline::kPrintAndCut;
}

}  // namespace

std::optional<std::string> JOV_VektObjectExporterFcm::Finish() {
  const JOV_VektExportOptions& options = GetOptions();
  JOV_FileBrotherFcm file{GetPath().GetFileName(JOV_Path::kWithoutExtension)};
  const JOV_VektObject* last = nullptr;
  const auto add = [&](const JOV_VektPath& cut, const auto& object, const JOV_VektObject& piece) {
    // A new piece begins whenever another object than the last one comes up, so the paths of one
    // object have to arrive in succession.
    if (std::exchange(last, &piece) != &piece) file.vPieces.emplace_back();
    VisitPathOrStabs(cut, [&](const JOV_VektPath& path) {
      // A single node has no segment to write. A piece that gets no outline because of this is
      // erased below.
      if (path.CountOnCurveNodes() >= 2)
        file.vPieces.back().push_back({path, GetUse(object.GetAppearance().GetLineType()),
                                       object.GetRhinestoneSettings() != nullptr});
    });
  };
  VisitCutPaths(add, true);
  std::erase_if(file.vPieces, [](const auto& outlines) { return outlines.empty(); });
  const JOV_Point<double> page{options.fPageWidth, options.fPageHeight};
  // A design that is too large is written all the same; the caller only learns of it through the
  // warning.
  if (!file.LayOnMat(page, file.GetBounds(), file.IsTurned(page, options.bArrowAtLeft)) &&
      options.pWarning)
    *options.pWarning = kBeyondMatText;
  return file.Write();
}
