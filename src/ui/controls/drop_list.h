#pragma once

#include "foundation/string.h"
#include "ui/control.h"
#include "ui/menu.h"

class JOV_Image;

/// A button that shows one of a list of choices and opens the others below it, on a QComboBox. The
/// choices are counted from 0, separators too. What the user picks reaches the dialog's OnCommand.
///
/// The operations that add something answer the number of items.
class JOV_ControlDropList : public JOV_Control {
 public:
  using JOV_Control::JOV_Control;
  const char* GetViewClass() const override { return "QComboBox"; }

  long AddString(const JOV_String& text, bool bCustomDraw = false);
  long AddStringById(unsigned stringId) { return AddString(JOV_String(stringId)); }
  /// Shows a picture in place of the text, which still names the item for screen readers.
  long AddImageItem(const JOV_Image& image, const JOV_String& text);
  long AddSeparator();
  void DeleteString(long index);
  void DeleteLastString() { DeleteString(GetCount() - 1); }
  void ResetContent();
  long GetCount() const;

  /// -1 selects nothing.
  void SetCurSel(long index);
  long GetCurSel() const;
  JOV_String GetCurText() const;

  /// Draws the items that were added with `bCustomDraw`; they show their text without it. Items
  /// are at least as large as is said here.
  void EnableCustomDraw(JOV_DrawItemCallback draw, long width = 0, long height = 0);

  /// Tells the dialog of the current item as if the user had just picked it.
  void PerformSelectionAction();

 protected:
  void OnCreate() override;
};
