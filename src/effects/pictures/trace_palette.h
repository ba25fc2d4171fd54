#pragma once

#include <bitset>
#include <functional>

#include "foundation/color.h"
#include "imaging/image.h"
#include "ui/controls/item_view.h"

/// The colours of a prepared picture as swatches. A click or the space bar crosses one out of the
/// trace, or takes it in again.
class JOV_VektControlAutotrace4Palette : public JOV_ControlItemView {
 public:
  JOV_VektControlAutotrace4Palette(JOV_Dialog* dialog, long id, const JOV_Image& prepared,
                                   std::bitset<256>& enabled)
      : JOV_ControlItemView(dialog, id), m_Prepared(prepared), m_Enabled(enabled) {}

  std::function<void()> m_OnToggled;

  /// There are other colours.
  void Refresh();

 private:
  static constexpr long kSide = 32;

  uint32_t GetColor(long index) const { return m_Prepared.GetPalette()[size_t(index)].GetPacked(); }
  long GetItemCount() const override { return long(m_Prepared.GetPalette().size()); }
  JOV_String GetItemName(long index) const override { return FormatColorHex(GetColor(index)); }
  std::optional<bool> IsItemTicked(long index) const override { return m_Enabled[size_t(index)]; }
  long GetItemHeight() const override { return kSide; }
  long GetItemWidth() const override { return kSide; }
  void DrawItem(const QV_DRAWITEM& item) override;
  bool UseItem(long index) override;

  const JOV_Image& m_Prepared;
  std::bitset<256>& m_Enabled;
};
