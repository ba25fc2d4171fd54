#pragma once

#include <set>

#include "formats/paint/value.h"
#include "foundation/string.h"

namespace pdf {

/// Which of a file's layers ("optional content") are off when it is opened.
class Layers {
 public:
  explicit Layers(const paint::Value& catalog);

  /// Of a layer, or of a rule over several. False for null.
  bool IsOff(const paint::Value& layer) const;
  static JOV_String GetName(const paint::Value& layer);

 private:
  bool IsShown(const paint::Value& expression, int& room) const;

  std::set<const void*> m_off;
};

}  // namespace pdf
