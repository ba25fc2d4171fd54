#include "document/pages/page_tiles.h"

#include "document/data.h"
#include "document/operations/sources.h"
#include "document/pages/page.h"
#include "document/tiling.h"

void FitTilesToPage(JOV_VektTilingData& tiling, const JOV_VektPage& page) {
  const JOV_Point<double> mat = page.GetData()->GetMatSizeOriented();
  const ObjectList all{&page.GetRoot()};
  tiling.FitToPage(GetArtworkBounds(all), mat.x, mat.y, GetOutlineBoxes(all));
}
