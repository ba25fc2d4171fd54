/*
 * Draws all children in order: a failure makes the result false but stops none.
 */
#include "document/objects/object.h"

bool JOV_VektObject::Draw(JOV_GfxContext2d& context, unsigned flags, const JOV_Color* fill,
                          const JOV_Color* stroke) const {
  bool drawn = true;
  for (const auto& child : m_vChildren) drawn &= child->Draw(context, flags, fill, stroke);
  return drawn;
}
