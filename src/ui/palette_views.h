#pragma once

#include "foundation/event.h"
#include "ui/color_palette.h"
#include "ui/scroll_view.h"

/// The base of what shows the colours of a palette, each in a cell of a grid. Clicking a colour or
/// going to it by the arrow keys chooses it, which reaches the dialog's OnCommand.
class JOV_PaletteView : public JOV_ControlScrollViewContent {
 public:
  using JOV_ControlScrollViewContent::JOV_ControlScrollViewContent;

  /// Starts at the top with nothing chosen. The palette must outlive its being shown; null shows
  /// none.
  void SetPalette(const JOV_ColorPickerPalette* palette);
  /// The colour chosen last, or null.
  const JOV_ColorPickerPaletteColor* GetSelected() const { return GetColorAt(m_nSelected); }

  void GetContentSize(long& width, long& height) const override;
  void OnDraw(JOV_GfxContext2d& context) override;
  void OnMouseDown(const JOV_MouseEvent& event) override;
  bool OnKeyDown(const JOV_KeyEvent& event) override;

 protected:
  static constexpr long kRowHeight = 24;

  void OnCreate() override;
  const JOV_ColorPickerPaletteColor* GetColorAt(long index) const;
  /// -1 where there is none.
  long FindIndexAt(long x, long y) const;
  bool IsSelected(const JOV_ColorPickerPaletteColor& color) const {
    return &color == GetSelected();
  }

  /// 0 where not even one fits.
  virtual long GetColumns() const = 0;
  virtual long GetCellWidth() const = 0;
  virtual void DrawCell(JOV_GfxContext2d& context, const JOV_Rect<long>& cell,
                        const JOV_ColorPickerPaletteColor& color) = 0;

 private:
  long GetColorCount() const { return m_pPalette ? long(m_pPalette->colors.size()) : 0; }
  void Choose(long index);

  const JOV_ColorPickerPalette* m_pPalette = nullptr;
  long m_nSelected = -1;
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
  long GetColumns() const override { return GetWidth() / kRowHeight; }
  long GetCellWidth() const override { return kRowHeight; }
  void DrawCell(JOV_GfxContext2d& context, const JOV_Rect<long>& cell,
                const JOV_ColorPickerPaletteColor& color) override;

 private:
  bool m_bKeyboard = false;  // the choice is marked only for who comes by keyboard
};

/// Colours with their names, one below the other.
class JOV_ControlColorPickerPaletteColorList : public JOV_PaletteView {
 public:
  using JOV_PaletteView::JOV_PaletteView;

 protected:
  long GetColumns() const override { return 1; }
  long GetCellWidth() const override { return GetWidth(); }
  void DrawCell(JOV_GfxContext2d& context, const JOV_Rect<long>& cell,
                const JOV_ColorPickerPaletteColor& color) override;
};
