#pragma once

#include <map>

#include "document/objects/clip_area.h"

// What a design is made of, hidden objects too. The tables are added to; colours are packed.

namespace JOV_VektObjectUtilsRhinestoneCounter {

/// Stones that objects carry; single stones don't count, nor do those that are clipped away.
size_t CountStones(const JOV_VektObject& object, const ClipArea& area = {});

/// By fill colour, then by size in millimetres.
using StoneTable = std::map<uint32_t, std::map<double, size_t>>;
void CountByColourAndSize(const JOV_VektObject& root, StoneTable& table);

}  // namespace JOV_VektObjectUtilsRhinestoneCounter

namespace JOV_VektObjectUtilsColorCounter {

/// How many shapes are filled with each plain colour.
void CountColours(const JOV_VektObject& root, std::map<uint32_t, size_t>& table);

}  // namespace JOV_VektObjectUtilsColorCounter

namespace JOV_VektObjectUtilsFontCounter {

/// How many letters are set in each font.
void CountFonts(const JOV_VektObject& root, std::map<JOV_String, size_t>& table);

}  // namespace JOV_VektObjectUtilsFontCounter
