#pragma once

#include "formats/paint/value.h"

namespace ps {

/// A function that is written as a PostScript procedure, in braces. Empty when the text is none; a
/// call that fails answers no numbers.
paint::Procedure MakeCalculator(std::string_view program);

}  // namespace ps
