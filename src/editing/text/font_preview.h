#pragma once

#include <set>

#include "document/fonts/font_list.h"
#include "ui/controls/button.h"
#include "ui/controls/item_view.h"
#include "ui/controls/value_controls.h"
#include "ui/dialog.h"

class JOV_VektObject;
class JOV_VektObjectGroupText;

/// A grid that shows one text in each of some fonts. A click marks a font, or unmarks it, which
/// reaches the dialog's OnCommand.
class JOV_VektControlFontPreview : public JOV_ControlItemView {
 public:
  JOV_VektControlFontPreview(JOV_Dialog* dialog, long id);
  ~JOV_VektControlFontPreview() override;

  void SetSampleText(const JOV_VektObjectGroupText& text, JOV_FontList::Fonts fonts);
  void SetScale(double scale);
  void SetShowSelectedOnly(bool only);
  void ClearSelection();
  /// Null unless exactly one is marked.
  const JOV_VektFontRef* GetSingleSelection() const;

 private:
  long GetItemCount() const override;
  JOV_String GetItemName(long item) const override { return m_vFonts[GetFontAt(item)].GetName(); }
  std::optional<bool> IsItemTicked(long item) const override {
    return m_setMarked.contains(GetFontAt(item));
  }
  long GetItemHeight() const override;
  long GetItemWidth() const override;
  void DrawItem(const QV_DRAWITEM& item) override;
  bool UseItem(long item) override;

  size_t GetFontAt(long item) const;
  /// Made when it is first drawn.
  const JOV_VektObject& GetSample(size_t font);

  std::unique_ptr<JOV_VektObject> m_pText;
  JOV_Point<double> m_Cell{150, 50};  // the room for it in pixels, at the scale 1
  JOV_FontList::Fonts m_vFonts;
  std::map<size_t, std::unique_ptr<JOV_VektObject>> m_mapSamples;
  std::set<size_t> m_setMarked;
  double m_dScale = 1;
  bool m_bMarkedOnly = false;
};

/// Lets the user compare fonts on a text, and choose one.
class JOV_VektFontPreviewDialog : public JOV_Dialog {
 public:
  JOV_VektFontPreviewDialog(const JOV_VektObjectGroupText& text, JOV_FontList::Fonts fonts) {
    m_Preview.SetSampleText(text, std::move(fonts));
  }
  /// Null when none was chosen.
  const JOV_VektFontRef* Run(JOV_Dialog* owner);

 private:
  void InitControls() override;
  bool OnCommand(long id) override;

  JOV_ControlScrollView m_Scroll{this, 'uSts'};
  JOV_VektControlFontPreview m_Preview{this, 'uStv'};
  JOV_ControlSlider m_Size{this, 'slSz'};
  JOV_ControlCheckBox m_MarkedOnly{this, 'cSel'};
  JOV_ControlButton m_Change{this, 'bChn'};
};
