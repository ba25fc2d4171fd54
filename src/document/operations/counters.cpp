/*
 * Tallies stones, fill colours and fonts by visiting the leaves of an object tree. Both stone
 * counts go through AddStones, which fills a table by colour and size; CountStones merely sums a
 * table of its own. Counts are added to what a caller's table already holds, so one table can
 * gather several roots.
 */
#include "document/operations/counters.h"

#include <algorithm>

#include "document/attachments/rhinestones.h"
#include "document/drawing/painting.h"
#include "document/objects/seen.h"
#include "document/text/glyph.h"

namespace {

uint32_t GetPackedFill(const JOV_VektObject& leaf) {
  return GetPainting(leaf).fillColor.GetPacked();
}

void AddStones(const JOV_VektObject& object, const ClipArea& area,
               JOV_VektObjectUtilsRhinestoneCounter::StoneTable& table) {
  VisitSeen(
      object, kWithCutFrames,
      [&table](const auto& seen) {
        if (seen.leaf.GetKind() == JOV_VektObject::kAttachment) return;
        // The test comes first so that a leaf without stones makes no row of zero, and its
        // settings, which may be null, are not touched.
        if (const size_t count = GetStoneBoxes(seen.leaf, seen.area).size())
          table[GetPackedFill(seen.leaf)][seen.leaf.GetRhinestoneSettings()->fStoneSize] += count;
      },
      area);
}

}  // namespace

size_t JOV_VektObjectUtilsRhinestoneCounter::CountStones(const JOV_VektObject& object,
                                                         const ClipArea& area) {
  StoneTable table;
  AddStones(object, area, table);
  size_t count = 0;
  for (const auto& [color, sizes] : table)
    for (const auto& [size, stones] : sizes) count += stones;
  return count;
}

void JOV_VektObjectUtilsRhinestoneCounter::CountByColourAndSize(const JOV_VektObject& root,
                                                                StoneTable& table) {
  AddStones(root, {}, table);
}

void JOV_VektObjectUtilsColorCounter::CountColours(const JOV_VektObject& root,
                                                   std::map<uint32_t, size_t>& table) {
  VisitSeen(root, kCollectAll, [&table](const auto& seen) {
    // The type is tested first because GetPackedFill returns a colour whatever the fill is.
    if (seen.leaf.GetAppearance().fillType == FillType::kColor) ++table[GetPackedFill(seen.leaf)];
  });
}

void JOV_VektObjectUtilsFontCounter::CountFonts(const JOV_VektObject& root,
                                                std::map<JOV_String, size_t>& table) {
  root.VisitLeaves([&table](const JOV_VektObject& leaf) {
    if (const JOV_VektObjectGlyph* glyph = AsGlyph(&leaf)) ++table[glyph->GetFont().GetName()];
  });
}
