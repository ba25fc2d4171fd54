#pragma once

#include <QAction>
#include <QMenu>
#include <QPointer>
#include <QWidget>

#include "ui/menu.h"

/// On an item that the menu's callback draws: the number that it is called with.
inline constexpr char kDrawnItemProperty[] = "drawnItem";

/// The bridge between a menu and its QMenu or QMenuBar, which belongs to the window around it
/// unless it was made for this bridge. Without one, or when the window is gone, it has no items.
class JOVNS_Menu_Impl {
 public:
  enum Ownership { kBorrowed, kOwned };
  explicit JOVNS_Menu_Impl(QWidget* menu, Ownership ownership = kBorrowed)
      : m_pMenu(menu), m_nOwnership(ownership) {}
  ~JOVNS_Menu_Impl() {
    if (m_nOwnership == kOwned) delete m_pMenu;
  }
  JOVNS_Menu_Impl(const JOVNS_Menu_Impl&) = delete;
  JOVNS_Menu_Impl& operator=(const JOVNS_Menu_Impl&) = delete;

  QMenu* Menu() const { return qobject_cast<QMenu*>(m_pMenu); }
  QList<QAction*> Items() const { return m_pMenu ? m_pMenu->actions() : QList<QAction*>(); }
  QAction* Find(JOV_MenuItem item) const;
  void TieTo(const QWidget* view) const;
  /// Opens the menu over a view, at a point of the screen, and returns what is chosen there.
  const QAction* Choose(const QWidget* view, QPoint point) const;
  /// In front of another item; behind all without one.
  void Insert(QAction* before, QAction* item);
  void Delete(QAction* item);

  /// An item's identifier; of one that opens a menu, the menu's. 0 when the form gives none.
  static long ItemId(const QAction* item);

 private:
  QPointer<QWidget> m_pMenu;
  Ownership m_nOwnership;
};
