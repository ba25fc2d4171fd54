#pragma once

#include "document/tiling.h"

/// Has tiles follow their design to where it is now, and cover all of it. The lines go as most of
/// the outlines went. Where one ran between them and now cuts through one, it goes to the next
/// clear place. No tile becomes larger than `most` as long as there can be another beside it. What
/// was cut already, in a tile that isn't ticked, isn't cut again, and what is new is cut. False if
/// they have to be laid out anew: something else lies there, or what was cut in a grid has another
/// size.
bool FitTiles(std::vector<JOV_VektTilingData::Tile>& tiles,
              const JOV_VektTilingData::Design& before, JOV_VektTilingData::Design& now,
              JOV_Point<double> most, bool bByHand);

// What is hidden may have been cut in some of the finished tiles before.

/// The finished tiles in which hidden outlines aren't cut yet, each with the object's id.
std::vector<JOV_VektTilingData::Outline> FindUncutHidden(
    const JOV_VektTilingData& tiling, const std::vector<JOV_VektTilingData::Outline>& hidden);
/// What is cut of hidden outlines: all that lies in finished tiles, but for those.
std::vector<JOV_VektTilingData::Outline> KeepCutLines(
    const std::vector<JOV_VektTilingData::Tile>& tiles,
    const std::vector<JOV_VektTilingData::Outline>& hidden,
    const std::vector<JOV_VektTilingData::Outline>& uncut = {});
