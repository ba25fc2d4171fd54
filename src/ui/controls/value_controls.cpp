/*
 * Reads and writes range and position as named properties of the Qt widget that holds them, so
 * that one pair of helpers serves slider and progress bar; without a view, reads give 0 and writes
 * do nothing.
 */
#include "ui/controls/value_controls.h"

#include <QSignalBlocker>

#include "ui/native/control_impl.h"

namespace {

// Sliders and progress bars have these properties in common, though no class.
constexpr char kMinimum[] = "minimum";
constexpr char kMaximum[] = "maximum";
constexpr char kValue[] = "value";

long Get(const JOV_Control& control, const char* property) {
  const auto* view = NativeView<QWidget>(control);
  return view ? view->property(property).toInt() : 0;
}

void Set(const JOV_Control& control, const char* property, long value) {
  auto* view = NativeView<QWidget>(control);
  const QSignalBlocker silent(view);  // only the user's moves are reported
  if (view) view->setProperty(property, int(value));
}

}  // namespace

void JOV_RangeControl::SetRange(long min, long max) {
  Set(*this, kMinimum, min);
  Set(*this, kMaximum, max);
}

void JOV_RangeControl::GetRange(long& min, long& max) const {
  min = Get(*this, kMinimum);
  max = Get(*this, kMaximum);
}

void JOV_RangeControl::SetPos(long pos) { Set(*this, kValue, pos); }

long JOV_RangeControl::GetPos() const { return Get(*this, kValue); }

// Reads the position back because the slider keeps it within its range: at 98 of 0 to 100, a step
// of 5 gives 100.
long JOV_ControlSlider::Step(long delta) {
  SetPos(GetPos() + delta);
  return GetPos();
}

void JOV_ControlProgressBar::SetPosToMax() { SetPos(Get(*this, kMaximum)); }
