#include "foundation/localized_text.h"

#include "foundation/text_table.h"

bool FindLocalizedText(unsigned id, std::string& text, bool* loaded) {
  if (loaded) *loaded = false;
  return false;
}
