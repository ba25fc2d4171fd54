/*
 * Ties native menus to the tables of commands and lists by the tag of each item. Bind walks a menu
 * once and hooks its opening, when ShowState brings the items up to date and rebuilds the entries
 * of lists, and its closing, when OpenKeys frees the shortcuts. A command chosen in the menu bar
 * goes through the window's dialog, while list entries and popup menus end in Choose. The hooks
 * keep a reference to the workspace, which must outlive the menus.
 */
#include "app/frame/command_menus.h"

#include <QApplication>
#include <QMenu>
#include <QMenuBar>

#include "platform/queue_pause.h"
#include "ui/dialog.h"
#include "ui/native/dialog_impl.h"
#include "ui/native/form_loader.h"
#include "ui/native/menu_impl.h"
#include "workspace/tables/command_table.h"
#include "workspace/tables/list_table.h"
#include "workspace/workspace.h"

namespace {

// On the entries of a list: its tag, and their place in it.
constexpr char kListProperty[] = "list";
constexpr char kIndexProperty[] = "index";

// A submenu counts by its own items, at any depth, so a menu that holds nothing but submenus
// without rows has none either.
bool HasRows(const QMenu& menu) {
  return std::ranges::any_of(menu.actions(), [](const QAction* item) {
    if (item->menu()) return HasRows(*item->menu());
    return CommandRows::Find(GetViewId(item)) || MenuListRow::Find(GetViewId(item));
  });
}

void Choose(Workspace& workspace, const QAction& item) {
  if (item.property(kListProperty).isValid())
    ChooseFromMenuList(workspace, long(item.property(kListProperty).toLongLong()),
                       item.property(kIndexProperty).toInt());
  else
    workspace.Run(GetViewId(&item));
}

void AddEntries(QMenu& menu, QAction* place, const MenuList& list, Workspace& workspace) {
  int index = 0;
  QList<QAction*> items;
  std::vector<MenuListEntry> entries = list.entries(workspace);
  for (const MenuListEntry& entry : entries) {
    auto* item = new QAction(WithoutShortcut(entry.title), &menu);
    item->setProperty(kListProperty, qlonglong(list.tag));
    if (entry.draw) item->setProperty(kDrawnItemProperty, index);
    item->setProperty(kIndexProperty, index++);
    item->setCheckable(entry.checked);
    item->setChecked(entry.checked);
    item->setEnabled(entry.enabled);
    items.append(item);
  }
  // The first entry decides for the whole list whether it is drawn by callback. The entries move
  // into that callback, so from here on only items may be used.
  if (!entries.empty() && entries.front().draw) {
    JOV_Menu drawn;
    drawn.Attach(std::make_unique<JOVNS_Menu_Impl>(&menu));
    drawn.SetCustomDrawCallback([entries = std::move(entries)](const QV_DRAWITEM& item) {
      entries[size_t(item.nItem)].draw(item);
    });
  }
  menu.insertActions(place, items);
}

void ShowState(QMenu& menu, Workspace& workspace) {
  // actions() returns a list of its own, so the loop can remove and insert items, and it does not
  // visit the entries that AddEntries puts in.
  for (QAction* item : menu.actions()) {
    if (item->property(kListProperty).isValid()) {
      menu.removeAction(item);
      item->deleteLater();  // its command may be running
    } else if (const Command* command = CommandRows::Find(GetViewId(item))) {
      item->setVisible(command->IsShown(workspace));
      item->setEnabled(command->IsEnabled(workspace));
      item->setCheckable(bool(command->checked));
      item->setChecked(command->IsChecked(workspace));
      if (command->title) item->setText(WithoutShortcut(command->title(workspace)));
    } else if (const MenuList* list = MenuListRow::Find(GetViewId(item))) {
      AddEntries(menu, item, *list, workspace);
    }
  }
  // Only visible items count here, so the hidden item that marks a list's place does not keep the
  // placeholder away.
  if (menu.isEmpty()) {
    QAction* nothing = menu.addAction(ToQString(JOV_String(101004)));
    // Even 0 makes the property valid, so the next opening removes this item like any old list
    // entry.
    nothing->setProperty(kListProperty, 0);
    nothing->setEnabled(false);
  }
}

// A closed menu leaves it to the command to say whether its key does anything.
void OpenKeys(QMenu& menu) {
  // Qt ignores the shortcut of a disabled item, so the state from the last opening would go on
  // blocking the key.
  for (QAction* item : menu.actions())
    if (!item->shortcut().isEmpty()) item->setEnabled(true);
}

void Bind(QMenu& menu, Workspace& workspace) {
  menu.menuAction()->setVisible(HasRows(menu));
  for (QAction* item : menu.actions()) {
    if (item->menu()) {
      Bind(*item->menu(), workspace);
    } else if (!item->isSeparator()) {
      // Only commands are looked up, so an item that stands for a list is hidden too. It stays in
      // the menu as the place before which AddEntries inserts.
      item->setVisible(CommandRows::Find(GetViewId(item)));
      if (const QString other = item->property("otherShortcut").toString(); !other.isEmpty())
        item->setShortcuts({item->shortcut(), QKeySequence(other)});
    }
  }
  QObject::connect(&menu, &QMenu::aboutToShow, &menu,
                   [&menu, &workspace] { ShowState(menu, workspace); });
  QObject::connect(&menu, &QMenu::aboutToHide, &menu, [&menu] { OpenKeys(menu); });
}

}  // namespace

void BindMenuBar(JOV_Dialog& window, Workspace& workspace) {
  QWidget* view = NativeView<QWidget>(window);
  auto* bar = view->findChild<QMenuBar*>();
  for (QAction* item : bar->actions()) Bind(*item->menu(), workspace);
  // The bar also reports choices made in nested menus, so one connection is enough.
  QObject::connect(bar, &QMenuBar::triggered, window.GetImpl(), [view, &workspace](QAction* item) {
    // Shown in the desktop's panel, the bar can be clicked when none of the windows behind a modal
    // one can, and in the middle of a save.
    if (QApplication::activeModalWidget() || platform::QueuePause::IsOn()) return;
    if (item->property(kListProperty).isValid()) return Choose(workspace, *item);
    JOVNS_Dialog_Impl::Command(view, GetViewId(item));  // which ends a field's edit first
  });
}

void ShowCommandMenu(Workspace& workspace, const char* form, const JOV_Control& control, long x,
                     long y) {
  JOV_Menu owner;
  const auto* view = NativeView<QWidget>(control);
  if (!view || !owner.LoadMenu(form)) return;
  Bind(*owner.GetImpl()->Menu(), workspace);
  const QPoint point = view->mapToGlobal(QPoint(int(x), int(y)));
  // The chosen item belongs to the popup, so its command runs while owner is still alive.
  if (const QAction* chosen = owner.GetImpl()->Choose(view, point)) Choose(workspace, *chosen);
}
