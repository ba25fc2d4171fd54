#pragma once

#include "document/tiling.h"

class JOV_VektPage;

/// What tiles are fitted to. Outlines end where clips hide them.
JOV_VektTilingData::Design GetTiledDesign(const JOV_VektPage& page);

/// Makes tiles cover all that is seen of a page. Those that were shaped by hand stay as long as
/// they do, and are scaled with it.
void FitTilesToPage(JOV_VektTilingData& tiling, const JOV_VektPage& page,
                    JOV_Point<double> matSize);
/// For a page of a document.
void FitTilesToPage(JOV_VektTilingData& tiling, const JOV_VektPage& page);
