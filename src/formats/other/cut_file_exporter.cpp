#include "formats/other/cut_file_exporter.h"

#include "document/objects/folder.h"
#include "document/objects/group.h"
#include "document/output/cut_job_objects.h"
#include "document/output/shared_edges.h"

namespace {

bool IsInSelection(const JOV_VektObject* object) {
  return object && (object->IsSelected() || IsInSelection(object->GetParent()));
}

const JOV_VektObject& GetPiece(const JOV_VektObject& leaf) {
  const JOV_VektObject* piece = &leaf;
  for (const JOV_VektObject* around = &leaf; around; around = around->GetParent())
    if (!around->IsLayer()) piece = around;
  return *piece;
}

}  // namespace

void CutFileExporter::Begin() {
  m_pCopies = std::make_unique<JOV_VektObjectGroupFolder>();
  m_pOpenGroup = m_pCopies.get();
}

void CutFileExporter::BeginGroup(const JOV_VektObject& group, const JOV_VektObject*) {
  if (group.IsLayer())
    m_pOpenGroup = m_pOpenGroup->AddChild(std::make_unique<JOV_VektObjectGroupFolder>());
  else
    m_pOpenGroup = m_pOpenGroup->AddChild(std::make_unique<JOV_VektObjectGroup>());
}

void CutFileExporter::EndGroup(const JOV_VektObject& group, const JOV_VektObject* clip) {
  if (clip) {
    JOV_VektObject* frame = m_pOpenGroup->AddChild(clip->Clone());
    if (GetOptions().bSelectionOnly && !IsInSelection(clip))
      frame->SetCutDrawType(CutDrawType::kPrintCutPrint);
    m_pOpenGroup->SetClipType(group.GetClipType());
  }
  m_pOpenGroup = m_pOpenGroup->GetParent();
}

void CutFileExporter::Shape(const JOV_VektObject& shape) { m_pOpenGroup->AddChild(shape.Clone()); }

void CutFileExporter::VisitCutPaths(const VisitCut& visit) {
  const JOV_VektExportOptions& options = GetOptions();
  const JOV_Rect<double> page{0, 0, options.fPageWidth, options.fPageHeight};
  JOV_VektCutJobObjects output;
  output.AddCuttableObjects(*m_pCopies);
  // A caller that doesn't know the mat has left the page at its least.
  output.SetUp({.area = options.rcCutArea.value_or(page),
                .bFitCurves = true,
                .bClipToArea = options.rcCutArea || page.right > 1 || page.bottom > 1});
  const std::vector<JOV_VektObject*> objects = output.FilterObjects(output.kSkipImages);
  const SharedEdges edges(output, {objects.begin(), objects.end()});
  for (JOV_VektObject* object : objects) {
    const JOV_VektObject& piece = GetPiece(*output.GetSource(object));
    edges.VisitPaths(*object, [&](const JOV_VektPath& path) { visit(path, *object, piece); });
  }
}
