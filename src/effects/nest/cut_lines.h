#pragma once

#include <optional>
#include <vector>

#include "foundation/cancel.h"
#include "foundation/rect.h"

/// A print, or the line by which one is cut out. So are what lies on a card, and the card.
struct PrintAndCutPart {
  JOV_Rect<double> box;
  bool isLine = false;
  bool isFilled = false;
  std::optional<size_t> cutLine = {};  // of a print: its line's index
};

/// What of a print lies in its line. Those that hold the whole hide what is below their fill, and
/// it isn't theirs.
enum class HeldBy { kMiddle, kWhole };

/// Tells which prints lie in which lines, of parts in the order of the page. Stickers may overlap,
/// as pasted copies do: their prints lie alike in their lines, and next to them in the order.
void FindCutLines(std::vector<PrintAndCutPart>& parts, HeldBy by, const Cancel& cancel);
