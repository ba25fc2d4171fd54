#include "document/pages/page_tiles.h"

#include "document/data.h"
#include "document/operations/sources.h"
#include "document/pages/page.h"
#include "document/tiling.h"

void FitTilesToPage(JOV_VektTilingData& tiling, const JOV_VektPage& page,
                    JOV_Point<double> matSize) {
  const ObjectList all{&page.GetRoot()};
  tiling.FitToPage(GetArtworkBounds(all), matSize.x, matSize.y, GetOutlineBoxes(all));
}

void FitTilesToPage(JOV_VektTilingData& tiling, const JOV_VektPage& page) {
  FitTilesToPage(tiling, page, page.GetData()->GetMatSizeOriented());
}
