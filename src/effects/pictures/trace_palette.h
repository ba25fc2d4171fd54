#pragma once

#include <bitset>

#include "imaging/image.h"
#include "ui/controls/scroll_view.h"

/// The colours of a prepared picture as swatches. A click or the space bar crosses one out of the
/// trace, or takes it in again, and reaches the dialog's OnCommand.
class JOV_VektControlAutotrace4Palette : public JOV_ControlScrollViewContent {
 public:
  static constexpr long kSide = 32;

  JOV_VektControlAutotrace4Palette(JOV_Dialog* dialog, long id, const JOV_Image& prepared,
                                   std::bitset<256>& enabled)
      : JOV_ControlScrollViewContent(dialog, id), m_Prepared(prepared), m_Enabled(enabled) {}

  /// There are other colours.
  void Refresh();

  void GetContentSize(long& width, long& height) const override;
  void Render(JOV_GfxContext2d& context) override;
  void OnMouseDown(const JOV_MouseEvent& event) override;
  bool OnKeyDown(const JOV_KeyEvent& event) override;

 private:
  long GetCount() const { return long(m_Prepared.GetPalette().size()); }
  long GetColumns() const;
  long GetFirstRow() const;
  void Toggle(long index);

  const JOV_Image& m_Prepared;
  std::bitset<256>& m_Enabled;
  long m_nCurrent = 0;
};
