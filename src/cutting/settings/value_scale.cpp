/*
 * Finds a value's step by walking up from min, so values beyond either end give min or max, and
 * writes steps as text.
 */
#include "cutting/settings/value_scale.h"

int64_t ValueScale::FromValue(int64_t value) const {
  int64_t step = min;
  while (step < max && (roundsUp ? ToValue(step) < value : ToValue(step + 1) <= value)) ++step;
  return step;
}

JOV_String ValueScale::Format(int64_t step) const {
  return toText ? toText(step) : JOV_String(std::to_string(ToValue(step)) + unit);
}
