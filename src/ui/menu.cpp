/*
 * Puts Qt's menus behind a handle. JOV_Menu's calls look up a QAction through JOVNS_Menu_Impl and
 * act on it; an empty handle finds none, so they change nothing. A popup goes through Track, which
 * ties the menu to a view if there is one, waits for the choice and passes on its identifier,
 * while the menu bar sends its choices to the dialog. What an item needs to remember, its check
 * mark and the number it is drawn by, is kept in properties of the QAction, and DrawnItemsStyle
 * reads that number back while painting.
 */
#include "ui/menu.h"

#include <QApplication>
#include <QMenu>
#include <QMenuBar>
#include <QProxyStyle>
#include <QStyleFactory>
#include <QStyleOptionMenuItem>

#include "platform/window_style.h"
#include "ui/control.h"
#include "ui/dialog.h"
#include "ui/native/control_impl.h"
#include "ui/native/dialog_impl.h"
#include "ui/native/form_loader.h"
#include "ui/native/item_painter.h"
#include "ui/native/menu_impl.h"

namespace {

// On every item that ever had a check mark: whether it has one.
constexpr char kCheckProperty[] = "check";

// In Qt's titles a single ampersand marks the access key and a double one stands for itself. The
// double ones become a zero character while the single ones are removed: "Cut && &Paste\tCtrl+X"
// gives "Cut & Paste".
JOV_String FromTitle(QString title) {
  title = title.section(u'\t', 0, 0);
  title.replace(u"&&"_qs, QString(QChar(0))).remove(u'&').replace(QChar(0), u'&');
  return title.toStdString();
}

/// Another of the style that the program has: a menu's own style can't share it.
QStyle* CopyStyle() {
  // QProxyStyle takes ownership of the style it is given, so the application's own would be
  // deleted along with the menu.
  const QStyle* style = QApplication::style();
  if (dynamic_cast<const platform::WindowStyle*>(style)) return new platform::WindowStyle;
  return QStyleFactory::create(style->name());
}

/// The menu's usual look, but for the items that the program draws.
class DrawnItemsStyle : public QProxyStyle {
 public:
  DrawnItemsStyle(QMenu* menu, JOV_DrawItemCallback draw)
      : QProxyStyle(CopyStyle()), m_Draw(std::move(draw)) {
    // QWidget::setStyle doesn't take ownership. As a child the style goes with the menu, and
    // SetCustomDrawCallback can find it to replace it.
    setParent(menu);
  }

  void drawControl(ControlElement element, const QStyleOption* option, QPainter* painter,
                   const QWidget* widget) const override {
    // Stays invalid for other elements and for items without a number, which then get the usual
    // look.
    const QVariant item = element == CE_MenuItem ? DrawnItem(option, widget) : QVariant();
    if (!item.isValid()) return QProxyStyle::drawControl(element, option, painter, widget);
    auto background = *qstyleoption_cast<const QStyleOptionMenuItem*>(option);
    // Only the copy loses its title, so the base style paints background and highlight without
    // text, and the callback draws over them.
    background.text.clear();
    QProxyStyle::drawControl(element, &background, painter, widget);
    DrawItem(m_Draw, *painter, option->rect, item.toInt(), option->state & State_Selected);
  }

  /// Such menus are long lists: in columns they would cover the screen.
  int styleHint(StyleHint hint, const QStyleOption* option, const QWidget* widget,
                QStyleHintReturn* answer) const override {
    return hint == SH_Menu_Scrollable ? 1 : QProxyStyle::styleHint(hint, option, widget, answer);
  }

  QSize sizeFromContents(ContentsType type, const QStyleOption* option, const QSize& size,
                         const QWidget* widget) const override {
    const QSize usual = QProxyStyle::sizeFromContents(type, option, size, widget);
    const auto* item = qstyleoption_cast<const QStyleOptionMenuItem*>(option);
    const bool separator = item && item->menuItemType == QStyleOptionMenuItem::Separator;
    // The minimum holds for all items but separators, in a menu with this style, drawn by the
    // program or not: 120 by 22 grows to 400 by 26, and 450 by 22 to 450 by 26.
    return type == CT_MenuItem && !separator ? usual.expandedTo({400, 26}) : usual;
  }

 private:
  static QVariant DrawnItem(const QStyleOption* option, const QWidget* widget) {
    const auto* menu = qobject_cast<const QMenu*>(widget);
    // The style option doesn't say which action it describes, so the action is found by the middle
    // of its rectangle.
    const QAction* item = menu ? menu->actionAt(option->rect.center()) : nullptr;
    return item ? item->property(kDrawnItemProperty) : QVariant();
  }

  JOV_DrawItemCallback m_Draw;
};

QAction* Find(const JOV_Menu& menu, JOV_MenuItem item) {
  return menu.GetImpl() ? menu.GetImpl()->Find(item) : nullptr;
}

QList<QAction*> Items(const JOV_Menu& menu) {
  return menu.GetImpl() ? menu.GetImpl()->Items() : QList<QAction*>();
}

void SetCheck(QAction* item, bool check) {
  // The property is missing only the first time, so the handler below is connected once per item
  // however often the mark changes.
  if (!item->property(kCheckProperty).isValid()) {
    item->setCheckable(true);
    // Qt turns the mark over whenever the item is chosen.
    QObject::connect(item, &QAction::triggered, item,
                     [item] { item->setChecked(item->property(kCheckProperty).toBool()); });
  }
  item->setProperty(kCheckProperty, check);
  item->setChecked(check);
}

void Track(const JOV_Menu& menu, const QWidget* view, QPoint point,
           const JOT_Delegate1<long>& onCommand) {
  const QAction* chosen = menu.GetImpl() ? menu.GetImpl()->Choose(view, point) : nullptr;
  // The identifier is read before the call and the menu isn't touched after it, because the
  // callback may delete the menu. A menu closed without a choice gives null.
  if (chosen && onCommand) onCommand(JOVNS_Menu_Impl::ItemId(chosen));
}

}  // namespace

// A place counts separators too, and one out of range gives null: with "Cut", a separator and
// "Paste", place 2 is "Paste" and place 3 nothing. An identifier skips separators, and the first
// match wins.
QAction* JOVNS_Menu_Impl::Find(JOV_MenuItem item) const {
  const QList<QAction*> items = Items();
  if (item.bByPosition) return items.value(item.nValue);
  for (QAction* candidate : items)
    if (!candidate->isSeparator() && ItemId(candidate) == item.nValue) return candidate;
  return nullptr;
}

void JOVNS_Menu_Impl::TieTo(const QWidget* view) const {
  if (m_pMenu && view) TieList(*m_pMenu, *view);
}

const QAction* JOVNS_Menu_Impl::Choose(const QWidget* view, QPoint point) const {
  TieTo(view);
  // Blocks until the menu has closed, so the view has to be tied before.
  return Menu() ? Menu()->exec(point) : nullptr;
}

void JOVNS_Menu_Impl::Insert(QAction* before, QAction* item) {
  // Makes the menu the owner of the item. With null for `before`, insertAction puts it at the end.
  item->setParent(m_pMenu);
  m_pMenu->insertAction(before, item);
}

void JOVNS_Menu_Impl::Delete(QAction* item) {
  // Takes the item out at once, so that counts and places are right on return, though the object
  // lives until control is back in the event loop. For a submenu the QMenu is deleted, and its
  // action goes with it.
  m_pMenu->removeAction(item);
  // The item may be the one whose command is being carried out.
  if (item->menu())
    item->menu()->deleteLater();
  else
    item->deleteLater();
}

// An item that opens a submenu goes by the identifier of that submenu, not by one of its own.
long JOVNS_Menu_Impl::ItemId(const QAction* item) {
  return item->menu() ? GetViewId(item->menu()) : GetViewId(item);
}

JOV_Menu::JOV_Menu() = default;

JOV_Menu::~JOV_Menu() = default;

JOV_MenuItem JOV_Menu::At(long index) {
  JOV_MenuItem item(index);
  item.bByPosition = true;
  return item;
}

bool JOV_Menu::LoadMenu(const char* name) {
  // Comes first, so that a failed load leaves the handle empty and not bound to the earlier menu.
  DestroyMenu();
  // Deletes a form that turns out not to be a menu; a real one is released to the bridge, which is
  // told that it owns it.
  std::unique_ptr<QWidget> form(LoadForm(name));
  if (!qobject_cast<QMenu*>(form.get())) return false;
  Attach(std::make_unique<JOVNS_Menu_Impl>(form.release(), JOVNS_Menu_Impl::kOwned));
  return true;
}

void JOV_Menu::Create() {
  Attach(std::make_unique<JOVNS_Menu_Impl>(new QMenu, JOVNS_Menu_Impl::kOwned));
}

void JOV_Menu::Attach(std::unique_ptr<JOVNS_Menu_Impl> impl) { m_pImpl = std::move(impl); }

void JOV_Menu::DestroyMenu() { m_pImpl.reset(); }

long JOV_Menu::GetItemCount() const { return long(Items(*this).size()); }

// An item that isn't found is null, which the list never holds, so indexOf gives -1.
long JOV_Menu::FindItem(long id) const { return long(Items(*this).indexOf(Find(*this, id))); }

bool JOV_Menu::GetSubMenu(JOV_MenuItem item, JOV_Menu& menu) const {
  const QAction* found = Find(*this, item);
  if (!found || !found->menu()) return false;
  // Bound without kOwned: the submenu still belongs to its parent, and letting go of `menu` leaves
  // it alone.
  menu.Attach(std::make_unique<JOVNS_Menu_Impl>(found->menu()));
  return true;
}

bool JOV_Menu::InsertItem(long index, long id, const JOV_String& title) {
  if (!m_pImpl || !m_pImpl->Menu()) return false;
  auto* item = new QAction(WithoutShortcut(title));
  SetViewId(item, id);
  // An index past the end finds no item to insert before, so the new one is appended.
  m_pImpl->Insert(Find(*this, At(index)), item);
  return true;
}

bool JOV_Menu::AppendItem(long id, const JOV_String& title, bool bCustomDraw) {
  // Taken before the insertion, this is the new item's place. A drawn item keeps it as its number
  // for good: the third gets 2, and still has 2 when the first is deleted.
  const long index = GetItemCount();
  if (!InsertItem(index, id, title)) return false;
  if (bCustomDraw) Items(*this).back()->setProperty(kDrawnItemProperty, int(index));
  return true;
}

bool JOV_Menu::InsertSeparator(long index) {
  if (!m_pImpl || !m_pImpl->Menu()) return false;
  auto* separator = new QAction;
  separator->setSeparator(true);
  m_pImpl->Insert(Find(*this, At(index)), separator);
  return true;
}

bool JOV_Menu::AppendSeparator() { return InsertSeparator(GetItemCount()); }

bool JOV_Menu::DeleteItem(JOV_MenuItem item) {
  QAction* found = Find(*this, item);
  if (found) m_pImpl->Delete(found);
  return found;
}

void JOV_Menu::DeleteAllItems() {
  // Runs over a list returned by value, so removing items doesn't disturb the loop.
  for (QAction* item : Items(*this)) m_pImpl->Delete(item);
}

bool JOV_Menu::CheckItem(JOV_MenuItem item, bool bCheck) {
  QAction* found = Find(*this, item);
  if (found) SetCheck(found, bCheck);
  return found;
}

bool JOV_Menu::IsItemChecked(JOV_MenuItem item) const {
  const QAction* found = Find(*this, item);
  // Asks the property and not Qt's mark, which is turned over for a moment when the item is
  // chosen.
  return found && found->property(kCheckProperty).toBool();
}

void JOV_Menu::UncheckAllItems() {
  for (QAction* item : Items(*this))
    if (item->isCheckable()) SetCheck(item, false);
}

bool JOV_Menu::EnableItem(JOV_MenuItem item, bool bEnable) {
  QAction* found = Find(*this, item);
  if (found) found->setEnabled(bEnable);
  return found;
}

bool JOV_Menu::IsItemEnabled(JOV_MenuItem item) const {
  const QAction* found = Find(*this, item);
  return found && found->isEnabled();
}

void JOV_Menu::EnableAllItems(bool bEnable) {
  for (QAction* item : Items(*this)) item->setEnabled(bEnable);
}

bool JOV_Menu::SetItemText(JOV_MenuItem item, const JOV_String& title) {
  QAction* found = Find(*this, item);
  if (found) found->setText(WithoutShortcut(title));
  return found;
}

bool JOV_Menu::GetItemText(JOV_MenuItem item, JOV_String& title) const {
  const QAction* found = Find(*this, item);
  // `title` stays as it was when there is no such item.
  if (found) title = FromTitle(found->text());
  return found;
}

void JOV_Menu::SetCustomDrawCallback(JOV_DrawItemCallback draw) {
  QMenu* menu = m_pImpl ? m_pImpl->Menu() : nullptr;
  if (!menu) return;
  // Collected before the new style is made, since that becomes a child of the menu too and would
  // be deleted with them. Only direct children count, so styles of submenus are spared.
  const auto earlier = menu->findChildren<QProxyStyle*>(QString(), Qt::FindDirectChildrenOnly);
  // The menu changes over before the earlier styles are deleted, so it never points to a deleted
  // one.
  menu->setStyle(new DrawnItemsStyle(menu, std::move(draw)));
  qDeleteAll(earlier);
}

void JOV_Menu::TrackPopupMenu(const JOV_Control& control, long x, long y,
                              JOT_Delegate1<long> onCommand) {
  const auto* view = NativeView<QWidget>(control);
  // Without a native view the coordinates have nothing to relate to, and the menu opens at the
  // pointer.
  Track(*this, view, view ? view->mapToGlobal(QPoint(int(x), int(y))) : QCursor::pos(), onCommand);
}

void JOV_Menu::TrackPopupMenu(JOT_Delegate1<long> onCommand) {
  const QPoint pointer = QCursor::pos();
  // widgetAt gives null when the pointer is over no widget of the program; the menu then opens
  // without being tied to a view.
  Track(*this, QApplication::widgetAt(pointer), pointer, onCommand);
}

bool JOV_MenuBar::Create(JOV_Dialog& owner) {
  auto* view = NativeView<QWidget>(owner);
  auto* bar = view ? view->window()->findChild<QMenuBar*>() : nullptr;
  if (!bar) return false;
  m_Bar.Attach(std::make_unique<JOVNS_Menu_Impl>(bar));
  // The bar also reports what is chosen in its menus, so one connection serves them all. The
  // dialog's bridge is the context, which ends the connection when it is destroyed.
  QObject::connect(bar, &QMenuBar::triggered, owner.GetImpl(), [view](const QAction* item) {
    JOVNS_Dialog_Impl::Command(view, JOVNS_Menu_Impl::ItemId(item));
  });
  return true;
}
