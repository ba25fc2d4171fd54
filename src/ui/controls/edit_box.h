#pragma once

#include <string_view>

#include "foundation/event.h"
#include "ui/controls/text_control.h"

/// A text field of one line, for texts and for numbers. What the user typed reaches the dialog's
/// OnEditEnd when he is done: with Return, by leaving the field, or by pressing a button.
///
/// A number that the program has set reads back exactly as it was, however few decimals are shown,
/// until the user changes the text.
class JOV_ControlEditBox : public JOV_TextControl {
 public:
  using JOV_TextControl::JOV_TextControl;
  const char* GetViewClass() const override { return "QLineEdit"; }

  void SetText(const JOV_String& text) override;
  JOV_String GetText() const;
  void SetDouble(double value, int decimals = 6, int width = 0) override;

  /// The number at the start of the text. 0 where there is none.
  long GetInt() const;
  double GetDouble() const;
  /// False, leaving the value, where there is none.
  bool GetIntChecked(long& value) const;
  virtual bool GetDoubleChecked(double& value) const;
  /// Shows the last number again, in place of a text that can't be read, where the control can.
  virtual void Redisplay() {}

  /// What can be typed; a text with anything else in it isn't pasted at all. A comma gives the
  /// decimal point.
  enum Filter : int {
    kAnything = 0,
    kLetters = 2,
    kSignedInteger = 3,
    kInteger = 4,
    kSignedDecimal = 5,
    kDecimal = 6,
    kName = 7,  // letters, digits and '_'
  };
  void SetFilter(int filter) { m_nFilter = filter; }
  bool TakesNumbers() const { return m_nFilter >= kSignedInteger && m_nFilter <= kDecimal; }
  virtual bool IsValidChar(char16_t c) const;

  /// Adds two arrows that step the number within the range; the keys Up and Down do the same. The
  /// filter has to be one for numbers. A step raises the change event or, when nobody listens to
  /// that, is reported as an edit.
  void AttachSpinner(double min, double max, double step = 1);
  /// A step of 0 keeps the one there is.
  void SetSpinRange(double min, double max, double step = 0);
  /// The decimals that a step shows.
  void SetDecimals(int decimals) { m_nDecimals = decimals; }
  void OnSpin(int direction);

  JOT_Event<JOV_ControlEditBox*> m_EventChange;
  /// For who wants the text after every key.
  JOT_Event<JOV_ControlEditBox*> m_EventTyped;

 protected:
  void OnCreate() override;
  /// Shows a number, as SetDouble does, with something behind it.
  void ShowNumber(double value, int decimals, int width, std::string_view suffix);
  /// With the digits, point and minus of any keyboard as plain ones.
  JOV_String GetNumberText() const;
  /// The number that is shown, as long as the user has not touched it.
  bool GetShownNumber(double& value) const;
  /// The one shown last, whatever the user has done since.
  double GetLastNumber() const { return m_fNumber; }

 private:
  int m_nFilter = kAnything;
  bool m_bShowsNumber = false;
  double m_fNumber = 0;
  double m_fMin = 0;
  double m_fMax = 100;
  double m_fStep = 1;
  int m_nDecimals = 2;
};
