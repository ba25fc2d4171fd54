#pragma once

#include "foundation/event.h"
#include "foundation/localized_text.h"
#include "ui/color/color_palette.h"
#include "ui/controls/item_view.h"

/// The base of what shows the colours of a palette. Clicking a colour or going to it by the arrow
/// keys chooses it, which reaches the dialog's OnCommand.
class JOV_PaletteView : public JOV_ControlItemView {
 public:
  using JOV_ControlItemView::JOV_ControlItemView;

  /// Starts at the top with nothing chosen. The palette must outlive its being shown; null shows
  /// none.
  void SetPalette(const JOV_ColorPickerPalette* palette);
  /// The colour chosen last, or null.
  const JOV_ColorPickerPaletteColor* GetSelected() const { return GetColorAt(GetSelectedItem()); }

  void OnMouseDown(const JOV_MouseEvent& event) override;

 protected:
  static constexpr long kRowHeight = 24;

  /// Null for -1.
  const JOV_ColorPickerPaletteColor* GetColorAt(long item) const {
    return item >= 0 ? &m_pPalette->colors[size_t(item)] : nullptr;
  }
  long GetItemCount() const override { return m_pPalette ? long(m_pPalette->colors.size()) : 0; }
  JOV_String GetItemName(long item) const override { return TranslateName(GetColorAt(item)->name); }
  long GetItemHeight() const override { return kRowHeight; }

 private:
  const JOV_ColorPickerPalette* m_pPalette = nullptr;
};

/// Colours side by side.
class JOV_ControlColorPickerPaletteColors : public JOV_PaletteView {
 public:
  using JOV_PaletteView::JOV_PaletteView;

  /// The mouse has come to this colour; null where there is none.
  JOT_Event<const JOV_ColorPickerPaletteColor*> m_EventHover;

  void OnMouseDown(const JOV_MouseEvent& event) override;
  void OnMouseMove(const JOV_MouseEvent& event) override;
  void OnMouseLeave() override { m_EventHover.Raise(nullptr); }
  bool OnKeyDown(const JOV_KeyEvent& event) override;

 protected:
  long GetItemWidth() const override { return kRowHeight; }
  void DrawItem(const QV_DRAWITEM& item) override;

 private:
  bool m_bKeyboard = false;  // the choice is marked only for who comes by keyboard
};

/// Colours with their names, one below the other.
class JOV_ControlColorPickerPaletteColorList : public JOV_PaletteView {
 public:
  using JOV_PaletteView::JOV_PaletteView;

 protected:
  void DrawItem(const QV_DRAWITEM& item) override;
};
