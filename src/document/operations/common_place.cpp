/*
 * Works out how much of a page would vanish if several objects were merged at the stacking place
 * of one of them. CountHidden numbers the visible leaves in the order VisitSeen hands them out and
 * draws them into three pictures of one size: the chosen as they are, the chosen as the merged
 * shape, and the others. AddUp compares the three pixel by pixel, and FindCommonPlace takes the
 * source with the smallest count.
 */
#include "document/operations/common_place.h"

#include <cmath>
#include <numeric>
#include <unordered_map>

#include <cairo.h>

#include "document/drawing/draw_flags.h"
#include "document/drawing/drawing_patience.h"
#include "document/drawing/painting.h"
#include "document/objects/root.h"
#include "graphics/gfx_context2d.h"

namespace {

/// Shows what lies on top, each leaf in a colour that is its number.
class NumberPicture {
 public:
  NumberPicture(const JOV_Rect<double>& box, bool bWithStrokes) : m_bWithStrokes(bWithStrokes) {
    m_context.Create(kSide, kSide, JOV_GfxContext2d::kRgb24);
    cairo_set_antialias(m_context.GetCairo(), CAIRO_ANTIALIAS_NONE);  // or numbers would be mixed
    // The longer side of the box fills the picture: a box of 250 by 100 gets zoom 2. The 1.0 keeps
    // an empty box from dividing by zero.
    const double zoom = kSide / std::max({box.Width(), box.Height(), 1.0});
    m_context.SetZoomFactor(zoom);
    m_context.Zoom(zoom, zoom);
    m_context.Translate(-box.left, -box.top);
  }

  void Draw(const SeenLeaf<const JOV_VektObject>& seen, size_t number, bool bAsArea) {
    const auto& [leaf, area, isFrameLine] = seen;
    const JOV_VektAppearance& look = leaf.GetAppearance();
    const bool hasStroke = leaf.HasStroke() && (m_bWithStrokes || !bAsArea);
    if (const auto part = area.Clip(leaf, GetOperandPaths(leaf, false)))
      for (const JOV_VektPath& path : *part) path.AddTo(m_context);
    else
      leaf.Draw(m_context, kDrawOutlineOnly);
    // The number is split into red, green and blue bytes, 0x010203 into 1, 2 and 3, each over 255,
    // so that GetNumbers can read the same 24 bits back.
    const auto getPart = [number](int shift) { return double(number >> shift & 0xFF) / 0xFF; };
    cairo_set_source_rgb(m_context.GetCairo(), getPart(16), getPart(8), getPart(0));
    m_context.SetFillRule(look.fillRule == ObjectFillRule::kWinding ? 0 : 1);
    // At least a pixel wide, in units of the page: at zoom 2 that is 0.5, so that hairlines still
    // leave a mark.
    m_context.SetLineWidth(
        std::max(hasStroke ? look.strokeWidth : 0, 1 / m_context.GetZoomFactor()));
    if (bAsArea) m_context.Fill(hasStroke);
    if (!bAsArea || hasStroke) m_context.Stroke();
  }

  std::vector<uint32_t> GetNumbers() {
    m_context.Flush();
    const auto* pixels = reinterpret_cast<const uint32_t*>(m_context.GetData());
    std::vector<uint32_t> numbers(pixels, pixels + kSide * kSide);
    // The fourth byte of this format is undefined, so it has to go before numbers are compared.
    for (uint32_t& number : numbers) number &= 0xFFFFFF;
    return numbers;
  }

 private:
  static constexpr long kSide = 500;

  const bool m_bWithStrokes;  // of filled shapes
  JOV_GfxContext2d m_context;
};

/// What is hidden at the place of each number. A line hides nothing that matters.
std::vector<double> AddUp(NumberPicture& own, NumberPicture& result, NumberPicture& others,
                          const std::vector<bool>& isLine) {
  const auto seen = own.GetNumbers(), covered = result.GetNumbers(), between = others.GetNumbers();
  std::vector<double> hidden(isLine.size());  // at first by how much it changes from place to place
  for (size_t i = 0; i < between.size(); ++i) {
    const uint32_t other = between[i];
    if (other == 0 || covered[i] == 0) continue;
    // Counts are kept as steps that partial_sum turns into totals. Where other 2 lies over chosen
    // 1, the step at 2 charges the places from 2 up, since a merged shape there would cover it.
    // Where chosen 3 lies over area 2, +1 at 0 and -1 at 2 charge the places below 2, where the
    // chosen part would sink beneath it.
    if (seen[i] < other) {
      ++hidden[other];
    } else if (!isLine[other]) {
      ++hidden[0];
      --hidden[other];
    }
  }
  std::partial_sum(hidden.begin(), hidden.end(), hidden.begin());
  return hidden;
}

}  // namespace

std::vector<double> CountHidden(Sources sources, unsigned flags, bool bWithStrokes) {
  const JOV_VektObjectRoot* root = sources.empty() ? nullptr : sources[0]->GetRoot();
  const ObjectList chosen = GetLeaves(sources, flags);
  if (!root || chosen.empty()) return std::vector<double>(sources.size());
  std::unordered_map<const JOV_VektObject*, size_t> owners;
  for (size_t i = 0; i < sources.size(); ++i)
    for (const JOV_VektObject* leaf : GetLeaves(*sources[i], flags)) owners[leaf] = i;

  const bool isFilled = ChooseLook(chosen).HasFill();
  const JOV_Rect<double> box = ComputeBounds(sources);
  const DrawingPatience patience(DrawingPatience::kForThumbnail);
  NumberPicture own(box, bWithStrokes), result(box, bWithStrokes), others(box, bWithStrokes);
  std::vector<size_t> places(sources.size());
  std::vector<bool> isLine{false};  // by number
  VisitSeen(*root, kCollectVisible | kWithPictures, [&](const auto& seen) {
    const JOV_VektObject& leaf = seen.leaf;
    const auto owner = owners.find(&leaf);
    const bool isChosen = owner != owners.end(), isOpen = IsOpenLine(leaf);
    const size_t number = isLine.size();
    if (number == 1 && !isChosen) return;  // what lies behind them all stays there
    const bool isArea = leaf.GetKind() == JOV_VektObject::kImage || (HasSeenArea(leaf) && !isOpen);
    isLine.push_back(!isArea);
    (isChosen ? own : others).Draw(seen, number, isArea);
    if (!isChosen) return;
    result.Draw(seen, number, isFilled && !isOpen);
    // A source of several leaves takes the place of the first one visited. Number 0 is not given
    // to a leaf, so here it can mean none.
    if (places[owner->second] == 0) places[owner->second] = number;
  });

  const std::vector<double> hidden = AddUp(own, result, others, isLine);
  std::vector<double> counts;
  for (const size_t place : places) counts.push_back(place ? hidden[place] : HUGE_VAL);
  return counts;
}

const JOV_VektObject& FindCommonPlace(Sources sources, const JOV_VektObject& wanted) {
  const std::vector<double> hidden = CountHidden(sources);
  if (hidden.empty()) return wanted;
  const double least = *std::ranges::min_element(hidden);
  const auto found = std::ranges::find(sources, &wanted);
  // On a tie the wanted one wins, even if all are infinite; otherwise the first of the least is
  // taken.
  if (found != sources.end() && hidden[size_t(found - sources.begin())] == least) return wanted;
  return *sources[size_t(std::ranges::find(hidden, least) - hidden.begin())];
}
