#pragma once

#include "document/appearance/gradient_presets.h"
#include "foundation/localized_text.h"
#include "ui/controls/item_view.h"

/// Shows a gradient that its owner keeps.
class JOV_VektControlFillGradient : public JOV_DrawnControl {
 public:
  /// With `drawLinear` a radial one runs from left to right too, above its stops.
  JOV_VektControlFillGradient(JOV_Dialog* dialog, long id, const JOV_VektGradient& gradient,
                              bool drawLinear)
      : JOV_DrawnControl(dialog, id), m_Gradient(gradient), m_bDrawLinear(drawLinear) {}

 private:
  void Render(JOV_GfxContext2d& context) override;

  const JOV_VektGradient& m_Gradient;
  bool m_bDrawLinear;
};

/// A marker for each stop of a gradient. A click selects one or adds one, a drag moves it, and one
/// that is dragged down and away is removed. With the keyboard Left and Right select, with Shift
/// they move; the space bar adds and Delete removes. Every change reaches the dialog's OnCommand.
class JOV_VektControlFillGradientSlider : public JOV_DrawnControl {
 public:
  /// The room for half a marker, at both ends of the track.
  static constexpr long kInset = 6;

  JOV_VektControlFillGradientSlider(JOV_Dialog* dialog, long id, JOV_VektGradient& gradient)
      : JOV_DrawnControl(dialog, id), m_Gradient(gradient) {}

  size_t GetSelectedStop() const { return m_nSelected; }
  void SelectStop(size_t index) { m_nSelected = index; }
  /// The stops stay in order, and this one selected.
  void MoveSelectedStop(double offset);

 private:
  void Render(JOV_GfxContext2d& context) override;
  void OnMouseDown(const JOV_MouseEvent& event) override;
  void OnMouseMove(const JOV_MouseEvent& event) override;
  void OnMouseUp(const JOV_MouseEvent& event) override;
  bool OnKeyDown(const JOV_KeyEvent& event) override;
  bool ClaimsKey(const JOV_KeyEvent& event) const override {
    return event.nKey == JOV_KeyEvent::kDelete;
  }

  double GetTrackWidth() const;
  double GetMarkerX(size_t stop) const;
  float GetOffsetAt(long x) const;

  JOV_VektGradient& m_Gradient;
  size_t m_nSelected = 0;
  long m_nPressX = 0;
  bool m_bDragging = false;
  bool m_bMoved = false;
  bool m_bRemovePending = false;
};

/// The list of presets.
class JOV_VektControlGradientPresets : public JOV_ControlItemView {
 public:
  JOV_VektControlGradientPresets(JOV_Dialog* dialog, long id, const GRADIENT_PRESET_SET& presets)
      : JOV_ControlItemView(dialog, id), m_vPresets(presets.GetPresets()) {}

  /// Null without one.
  const GradientPreset* GetSelected() const;

 private:
  long GetItemCount() const override { return long(m_vPresets.size()); }
  JOV_String GetItemName(long item) const override {
    return TranslateName(m_vPresets[size_t(item)].name);
  }
  long GetItemHeight() const override { return 32; }
  void DrawItem(const QV_DRAWITEM& item) override;
  /// The selected one can be taken again, after the gradient was changed.
  bool UseItem(long item) override;

  const std::vector<GradientPreset>& m_vPresets;
};
