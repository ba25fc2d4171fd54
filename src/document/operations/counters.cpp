#include "document/operations/counters.h"

#include <algorithm>

#include "document/attachments/rhinestones.h"
#include "document/objects/artwork.h"
#include "document/text/glyph.h"

namespace {

uint32_t GetPackedFill(const JOV_VektObject& leaf) {
  JOV_Color color;
  leaf.GetFillColor(color);
  return color.GetPacked();
}

/// A stone on the edge of a clip counts where its middle is.
void AddStones(const JOV_VektObject& object, const ClipArea& area,
               JOV_VektObjectUtilsRhinestoneCounter::StoneTable& table) {
  if (object.IsContainer()) {
    const ClipArea inner = area.Within(object, true);
    for (const auto& child : object.GetChildren())
      AddStones(*child, IsClipFrame(*child) ? area : inner, table);
  } else if (object.GetKind() != JOV_VektObject::kAttachment) {
    const auto isSeen = [&area](const JOV_Rect<double>& box) { return area.Shows(box.Center()); };
    if (const auto count = std::ranges::count_if(GetStoneBoxes(object), isSeen))
      table[GetPackedFill(object)][object.GetRhinestoneSettings()->fStoneSize] += size_t(count);
  }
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
