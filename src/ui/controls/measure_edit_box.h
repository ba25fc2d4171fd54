#pragma once

#include "ui/controls/edit_box.h"

/// A field for a length, shown with its unit: "12.50 mm". The user can type any of the units; a
/// number alone is in the one shown. Everything here is in that unit too.
class JOV_ControlEditBoxMeasure : public JOV_ControlEditBox {
 public:
  JOV_ControlEditBoxMeasure() { SetFilter(kDecimal); }
  JOV_ControlEditBoxMeasure(JOV_Dialog* dialog, long id) : JOV_ControlEditBox(dialog, id) {
    SetFilter(kDecimal);
  }

  enum Unit : int {
    kInches = 1,
    kMillimetres = 2,
    kCentimetres = 3,
    kPoints = 4,
    kPercent = 5,  // of the value shown before
    kMetres = 6,
    kFeet = 7,
  };
  /// Converts the value, or else leaves the text as it is until the next one is set.
  void SetUnit(int unit, bool convert);

  /// Shows the value of a text like those the user types; 0 when there is none in it.
  void SetText(const JOV_String& text) override;
  void SetInt(long value) override;
  void SetDouble(double value, int decimals = 6, int width = 0) override;
  /// False when the text holds no length, or one that has no meaning in the unit shown.
  bool GetDoubleChecked(double& value) const override;
  void Redisplay() override;
  /// Everything can be typed here; the filter only says in which numbers the arrows step.
  bool IsValidChar(char16_t c) const override { return true; }

 private:
  bool Convert(double value, int unit, double& converted) const;
  bool Parse(std::string_view text, double& value) const;
  void ShowValue(double value, int decimals, int width);

  int m_nUnit = kInches;
  int m_nDecimals = 6;
  int m_nWidth = 0;
  int m_nShownUnit = kInches;  // its own, whatever has been set since
  int m_nShownDecimals = 6;
};
