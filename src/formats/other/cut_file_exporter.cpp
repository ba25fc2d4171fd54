#include "formats/other/cut_file_exporter.h"

#include "document/output/cut_job_objects.h"
#include "document/output/shared_edges.h"

namespace {

const JOV_VektObject& GetPiece(const JOV_VektObject& leaf) {
  const JOV_VektObject* piece = &leaf;
  for (const JOV_VektObject* around = &leaf; around; around = around->GetParent())
    if (!around->IsLayer()) piece = around;
  return *piece;
}

}  // namespace

void CutFileExporter::VisitCutPaths(const VisitCut& visit) {
  const JOV_VektExportOptions& options = GetOptions();
  const JOV_Rect<double> page{0, 0, options.fPageWidth, options.fPageHeight};
  const std::unique_ptr<JOV_VektObject> tree = MakeTree();
  JOV_VektCutJobObjects output;
  output.AddCuttableObjects(*tree);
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
