#include "document/pages/page_tiles.h"

#include "document/data.h"
#include "document/objects/seen.h"
#include "document/objects/shown_name.h"
#include "document/pages/page.h"

namespace {

using Box = JOV_Rect<double>;

/// Of a line, too, which has no area.
Box GetCommonPart(const Box& a, const Box& b) {
  return {std::max(a.left, b.left), std::max(a.top, b.top), std::min(a.right, b.right),
          std::min(a.bottom, b.bottom)};
}

bool IsHidden(const JOV_VektObject* object) {
  while (object && !object->IsHiddenWithChildren()) object = object->GetParent();
  return object;
}

}  // namespace

JOV_VektTilingData::Design GetTiledDesign(const JOV_VektPage& page) {
  JOV_VektTilingData::Design design;
  // A map may have a hundred thousand streets: to know where they are, none is clipped.
  constexpr unsigned kAll = kWithPictures | kMasksForPictures;
  VisitSeen(page.GetRoot(), kAll | kFramesForPaint, [&design](const auto& seen) {
    const Box shown = seen.area.GetBounds(seen.leaf);
    // Weeding lines are of no use where the artwork is cut already.
    if (shown == Box{} || IsWeeding(seen.leaf)) return;
    auto& outlines = IsHidden(&seen.leaf) ? design.hidden : design.outlines;
    seen.leaf.VisitShownPaths([&](const JOV_VektPath& path) {
      const Box& box = path.GetCurveBounds();
      if (shown.Touches(box) && seen.area.Judge(box) != ClipArea::kUnseen)
        outlines.push_back({GetCommonPart(box, shown), seen.leaf.GetObjectId()});
    });
  });
  VisitSeen(page.GetRoot(), kAll | kWithCutFrames | kCollectVisible, [&design](const auto& seen) {
    for (const bool bOutput : {false, true})
      design.box = Unite(design.box, seen.area.GetBounds(seen.leaf, bOutput));
  });
  return design;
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
