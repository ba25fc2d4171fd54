/*
 * Hangs a menu on a tool button and passes the chosen item to the dialog as a command. OnCreate
 * and SetMenu both end in ShowMenu, which ties the current menu to the button.
 */
#include "ui/controls/button_menu.h"

#include <QMenu>
#include <QToolButton>

#include "ui/native/control_impl.h"
#include "ui/native/dialog_impl.h"
#include "ui/native/menu_impl.h"
#include "ui/native/pictures.h"

void JOV_ControlButtonMenu::OnCreate() {
  auto* button = NativeView<QToolButton>(*this);
  if (!button) return;
  button->setPopupMode(QToolButton::InstantPopup);
  button->setAutoRaise(true);
  if (button->icon().isNull()) SetImage("menu");
  // A menu that SetMenu has already loaded is kept.
  if (!m_Menu.GetImpl()) m_Menu.Create();
  ShowMenu();
}

bool JOV_ControlButtonMenu::SetMenu(const char* form) {
  const bool found = m_Menu.LoadMenu(form);
  // ShowMenu uses the menu's GetImpl() unchecked, so there must be a menu even without the form.
  if (!found) m_Menu.Create();
  ShowMenu();
  return found;
}

void JOV_ControlButtonMenu::ShowMenu() {
  auto* button = NativeView<QToolButton>(*this);
  if (!button) return;
  QMenu* menu = m_Menu.GetImpl()->Menu();
  button->setMenu(menu);
  // Connected anew for each menu, since the signals are the menu's and not the button's.
  QObject::connect(menu, &QMenu::aboutToShow, GetImpl(), [this, button] {
    m_Menu.GetImpl()->TieTo(button);
    m_EventOpen.Fire(*this);
  });
  QObject::connect(menu, &QMenu::triggered, GetImpl(), [button](const QAction* item) {
    JOVNS_Dialog_Impl::Command(button, JOVNS_Menu_Impl::ItemId(item));
  });
}

void JOV_ControlButtonMenu::SetImage(const char* name) {
  if (auto* button = NativeView<QToolButton>(*this)) button->setIcon(GetPicture(name));
}
