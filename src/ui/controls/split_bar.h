#pragma once

#include "foundation/event.h"
#include "ui/control.h"

/// A bar between two panes that the user drags, or moves with the arrow keys, on a
/// JOVNS_NSSplitBarView: a vertical one when it is higher than wide. It moves nothing itself, its
/// owner lays out the panes and the bar anew. Where a layout can do that, a QSplitter in the form
/// needs no code at all.
class JOV_ControlSplitBar : public JOV_Control {
 public:
  using JOV_Control::JOV_Control;
  const char* GetViewClass() const override { return "JOVNS_NSSplitBarView"; }

  static constexpr long kThickness = 7;

  /// With the place for the bar's left edge, of a horizontal bar its top edge, in the view around
  /// it.
  JOT_Event<long> m_EventDrag;

  /// The range of these places; any will do until it is set.
  void SetLimits(long min, long max);

 protected:
  void OnCreate() override;

 private:
  long m_nMin = 0;
  long m_nMax = 1 << 24;
};
