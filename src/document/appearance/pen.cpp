/*
 * Numbers each new pen from one counter; copies keep the number, and equality leaves it out.
 */
#include "document/appearance/pen.h"

#include <atomic>

JOV_VektPen::JOV_VektPen() {
  static std::atomic<int64_t> last = 0;
  id = ++last;
}

bool operator==(const JOV_VektPen& a, const JOV_VektPen& b) {
  return a.color.GetPacked() == b.color.GetPacked() && a.name.Equals(b.name, false) &&
         a.setName.Equals(b.setName, false);
}
