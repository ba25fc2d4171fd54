/*
 * Turns the document's objects into cut paths and hands each path to a visitor, with its object
 * and the piece it came from, either in one run or piece by piece.
 */
#include "formats/other/cut_file_exporter.h"

#include <algorithm>

#include "document/output/cut_job_objects.h"

namespace {

enum Texts : unsigned { kNothingToCut = 3093, kOffTheMat = 126205 };

}  // namespace

void CutFileExporter::VisitCutPaths(const VisitCut& visit, bool bPiecesApart) {
  const JOV_VektExportOptions& options = GetOptions();
  const JOV_Rect<double> page{0, 0, options.fPageWidth, options.fPageHeight};
  const std::unique_ptr<JOV_VektObject> tree = MakeTree();
  JOV_VektCutJobObjects output;
  output.AddCuttableObjects(*tree);
  // A caller that doesn't know the mat has left the page at its least.
  output.SetUp({.area = options.rcCutArea.value_or(page),
                .bFitCurves = true,
                .bClipToArea = options.rcCutArea || page.right > 1 || page.bottom > 1});
  const auto getPiece = [&output](JOV_VektObject* object) {
    return &GetPiece(*output.GetSource(object));
  };
  const std::vector<JOV_VektObject*> objects = output.FilterObjects(output.kSkipImages);
  // Having nothing to cut outweighs the warning about the mat.
  if (options.pWarning && (objects.empty() || output.IsCropped()))
    *options.pWarning = objects.empty() ? kNothingToCut : kOffTheMat;
  for (auto begin = objects.begin(), end = begin; begin != objects.end(); begin = end) {
    const JOV_VektObject* piece = getPiece(*begin);
    // A run holds neighbours only: pieces A, A, B, A make three runs, with A in two of them. The
    // first object always matches its own piece, so each run has at least one object and the loop
    // moves on.
    end = bPiecesApart
              ? std::ranges::find_if(begin, objects.end(),
                                     [&](auto* object) { return getPiece(object) != piece; })
              : objects.end();
    output.VisitCut({begin, end}, [&](const JOV_VektPath& path, JOV_VektObject& object) {
      visit(path, object, *getPiece(&object));
    });
  }
}
