#include "document/pages/page_tiles.h"

#include "document/data.h"
#include "document/operations/sources.h"
#include "document/pages/page.h"

namespace {

bool IsHidden(const JOV_VektObject* object) {
  while (object && !object->IsHiddenWithChildren()) object = object->GetParent();
  return object;
}

}  // namespace

JOV_VektTilingData::Design GetTiledDesign(const JOV_VektPage& page) {
  SeenLeaves seen, hidden;
  VisitSeen(
      page.GetRoot(), kWithPictures | kMasksForPictures | kFramesForPaint,
      [&](const auto& part) { (IsHidden(&part.leaf) ? hidden : seen).Add(part.leaf, part.area); });
  const auto getBoxes = [](const SeenLeaves& leaves) {
    std::vector<JOV_Rect<double>> boxes;
    for (const JOV_VektObject* leaf : leaves)
      leaf->VisitShownPaths(
          [&boxes](const JOV_VektPath& path) { boxes.push_back(path.GetCurveBounds()); });
    return boxes;
  };
  return {GetArtworkBounds(ObjectList{&page.GetRoot()}), getBoxes(seen), getBoxes(hidden)};
}

void FitTilesToPage(JOV_VektTilingData& tiling, const JOV_VektPage& page,
                    JOV_Point<double> matSize) {
  JOV_VektTilingData::Design design = GetTiledDesign(page);
  tiling.FitToPage(design.box, matSize.x, matSize.y, std::move(design.outlines),
                   std::move(design.hidden));
}

void FitTilesToPage(JOV_VektTilingData& tiling, const JOV_VektPage& page) {
  FitTilesToPage(tiling, page, page.GetData()->GetMatSizeOriented());
}
