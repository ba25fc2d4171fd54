#include "formats/other/fcm/fcm_exporter.h"

#include <algorithm>

#include "document/objects/group.h"
#include "document/output/cut_job_objects.h"
#include "formats/other/fcm/fcm_file.h"

namespace {

using Outline = JOV_FileBrotherFcm::Outline;

Outline::Use GetUse(CutDrawType type) {
  if (type == CutDrawType::kDraw) return Outline::kDraw;
  return type == CutDrawType::kPrintCutCut ? Outline::kPrintAndCut : Outline::kCut;
}

}  // namespace

JOV_VektObjectExporterFcm::JOV_VektObjectExporterFcm() = default;
JOV_VektObjectExporterFcm::~JOV_VektObjectExporterFcm() = default;

void JOV_VektObjectExporterFcm::Begin() { m_pCopies = std::make_unique<JOV_VektObjectGroup>(); }

void JOV_VektObjectExporterFcm::BeginGroup(const JOV_VektObject& group, const JOV_VektObject*) {
  if (!group.IsLayer() && m_nDepth++ == 0)
    m_pCopies->AddChild(std::make_unique<JOV_VektObjectGroup>());
}

void JOV_VektObjectExporterFcm::EndGroup(const JOV_VektObject& group, const JOV_VektObject*) {
  if (!group.IsLayer()) --m_nDepth;
}

void JOV_VektObjectExporterFcm::Shape(const JOV_VektObject& shape) {
  if (m_nDepth == 0) m_pCopies->AddChild(std::make_unique<JOV_VektObjectGroup>());
  m_pCopies->GetChildren().back()->AddChild(shape.Clone());
}

std::optional<std::string> JOV_VektObjectExporterFcm::Finish() {
  const JOV_VektExportOptions& options = GetOptions();
  JOV_VektCutJobObjects objects;
  SetUpAsCut(objects, *m_pCopies);

  JOV_FileBrotherFcm file{GetPath().GetFileName(JOV_Path::kWithoutExtension),
                          std::max(options.fPageWidth, options.fPageHeight)};
  const JOV_VektObject* piece = nullptr;
  for (JOV_VektObject* object : objects.FilterObjects(0)) {
    if (const JOV_VektObject* own = objects.GetSource(object)->GetParent();
        std::exchange(piece, own) != own)
      file.vPieces.emplace_back();
    VisitPathsAndStabs(*object, [&](const JOV_VektPath& path) {
      if (path.CountOnCurveNodes() >= 2)
        file.vPieces.back().push_back({path, GetUse(object->GetAppearance().cutDrawType),
                                       object->GetRhinestoneSettings() != nullptr});
    });
  }
  std::erase_if(file.vPieces, [](const auto& outlines) { return outlines.empty(); });
  return file.Write();
}
