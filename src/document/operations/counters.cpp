#include "document/operations/counters.h"

#include "document/attachments/rhinestones.h"
#include "document/objects/artwork.h"
#include "document/text/glyph.h"

namespace {

size_t CountCarriedStones(const JOV_VektObject& leaf) {
  return leaf.GetKind() == JOV_VektObject::kAttachment ? 0 : GetStoneCount(leaf);
}

uint32_t GetPackedFill(const JOV_VektObject& leaf) {
  JOV_Color color;
  leaf.GetFillColor(color);
  return color.GetPacked();
}

}  // namespace

size_t JOV_VektObjectUtilsRhinestoneCounter::CountStones(Sources sources) {
  size_t count = 0;
  for (const JOV_VektObject* source : sources)
    source->VisitLeaves(
        [&count](const JOV_VektObject& leaf) { count += CountCarriedStones(leaf); });
  return count;
}

void JOV_VektObjectUtilsRhinestoneCounter::CountByColourAndSize(const JOV_VektObject& root,
                                                                StoneTable& table) {
  root.VisitLeaves([&table](const JOV_VektObject& leaf) {
    if (const size_t count = CountCarriedStones(leaf))
      table[GetPackedFill(leaf)][leaf.GetRhinestoneSettings()->fStoneSize] += count;
  });
}

void JOV_VektObjectUtilsColorCounter::CountColours(const JOV_VektObject& root,
                                                   std::map<uint32_t, size_t>& table) {
  VisitArtwork(root, [&table](const JOV_VektObject& leaf) {
    FillType fill = FillType::kNone;
    leaf.GetFillType(fill);
    if (fill == FillType::kColor && leaf.GetKind() != JOV_VektObject::kImage)
      ++table[GetPackedFill(leaf)];
  });
}

void JOV_VektObjectUtilsFontCounter::CountFonts(const JOV_VektObject& root,
                                                std::map<JOV_String, size_t>& table) {
  root.VisitLeaves([&table](const JOV_VektObject& leaf) {
    if (const JOV_VektObjectGlyph* glyph = AsGlyph(&leaf)) ++table[glyph->GetFont().GetName()];
  });
}
