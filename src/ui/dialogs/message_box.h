#pragma once

#include <cstdarg>

#include "foundation/string.h"

class JOV_Dialog;

/// A question or notice that waits for the user.
///
/// The answer is 'ok  ' for what agrees, 'No!!' for what declines and 'not!' for what calls off. A
/// question that the user closes without an answer, or with Escape, is never taken for agreed.
class JOV_MessageBoxOptions {
 public:
  enum Style : unsigned {
    kOk = 0x1,
    kOkCancel = 0x2,
    kRetryCancel = 0x4,
    kYesNo = 0x8,
    kYesCancelNo = 0x10,
    kSaveCancelDontSave = 0x20,
    kRetryIgnoreAbort = 0x40,
    kError = 0x100,
    kWarning = 0x200,
    kNotice = 0x400,
    kReturnIsYes = 0x2000,  // with kYesNo, where Return answers no otherwise
  };

  /// The style is one of the first, for the buttons, and one of the second, for the look: a warning
  /// when there is none.
  explicit JOV_MessageBoxOptions(JOV_Dialog* owner = nullptr, unsigned style = kOk)
      : m_pOwner(owner), m_nStyle(style) {}

  /// Other words for the buttons, where they aren't empty.
  JOV_String sAgree;
  JOV_String sCancel;
  JOV_String sDecline;

  /// The label of a check box below the text, such as "Don't ask again"; empty for none. After the
  /// answer `bChecked` says whether the user has checked it.
  JOV_String sCheck;
  bool bChecked = false;

  /// The text is a printf format, completed with the arguments.
  long ShowById(unsigned titleId, unsigned formatId, ...);
  long Show(const JOV_String& title, const char* format, ...) __attribute__((format(printf, 3, 4)));
  long ShowV(const JOV_String& title, const char* format, va_list arguments);

 private:
  JOV_Dialog* m_pOwner;
  unsigned m_nStyle;
};

/// Whether the user says yes:
///
///     if (Ask(this, 5101, 5102, name.GetString())) Delete(name);
template <class... Arguments>
bool Ask(JOV_Dialog* owner, unsigned titleId, unsigned formatId, Arguments... arguments) {
  using Box = JOV_MessageBoxOptions;
  return Box(owner, Box::kYesNo).ShowById(titleId, formatId, arguments...) == 'ok  ';
}
/// An error that only has to be acknowledged.
template <class... Arguments>
void JOV_MessageBox(JOV_Dialog* owner, unsigned titleId, unsigned formatId,
                    Arguments... arguments) {
  using Box = JOV_MessageBoxOptions;
  Box(owner, Box::kOk | Box::kError).ShowById(titleId, formatId, arguments...);
}
/// The same for what is no error.
template <class... Arguments>
void ShowNotice(JOV_Dialog* owner, unsigned titleId, unsigned formatId, Arguments... arguments) {
  using Box = JOV_MessageBoxOptions;
  Box(owner, Box::kOk | Box::kNotice).ShowById(titleId, formatId, arguments...);
}
void JOV_ReportError(JOV_Dialog* owner, const JOV_String& title, const char* format, ...)
    __attribute__((format(printf, 3, 4)));
void JOV_ReportErrorCode(JOV_Dialog* owner, int error);
