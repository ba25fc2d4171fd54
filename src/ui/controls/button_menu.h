#pragma once

#include "foundation/event.h"
#include "ui/control.h"
#include "ui/menu.h"

/// A small button with a picture that opens a menu, on a QToolButton. The items are those of the
/// form's menu or are added by the owner.
///
///     m_Settings.SetMenu("IDR_MENU_PENS_SETTINGS");
///     m_Settings.m_EventOpen.Attach([this](auto& button) {
///       button.GetMenu().EnableItem('mDel', HasPen());
///     });
///
/// The chosen item's identifier reaches the dialog's OnCommand, as that of a button would.
class JOV_ControlButtonMenu : public JOV_Control {
 public:
  using JOV_Control::JOV_Control;
  const char* GetViewClass() const override { return "QToolButton"; }

  /// The menu is about to open: the time to enable, check or add items.
  JOT_Event<JOV_ControlButtonMenu&> m_EventOpen;

  /// False, leaving the menu without items, when there is no such form.
  bool SetMenu(const char* form);
  JOV_Menu& GetMenu() { return m_Menu; }
  /// The usual one shows three lines.
  void SetImage(const char* name);

 protected:
  void OnCreate() override;

 private:
  void ShowMenu();

  JOV_Menu m_Menu;
};
