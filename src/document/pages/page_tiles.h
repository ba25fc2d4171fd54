#pragma once

class JOV_VektPage;
class JOV_VektTilingData;

/// Makes tiles cover all that is seen of a page, which belongs to a document. Those that were
/// shaped by hand stay as long as they do, and are scaled with it.
void FitTilesToPage(JOV_VektTilingData& tiling, const JOV_VektPage& page);
