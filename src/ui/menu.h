#pragma once

#include <functional>
#include <memory>

#include "foundation/event.h"
#include "foundation/rect.h"
#include "foundation/string.h"

class JOV_Control;
class JOV_Dialog;
class JOV_GfxContext2d;
class JOVNS_Menu_Impl;

/// What code that draws an item of a menu or list itself is given. The background is there already,
/// highlighted where it has to be, and the context's colour is the one for text on it.
struct QV_DRAWITEM {
  JOV_GfxContext2d& context;
  long nItem;             // the item's place in its list
  JOV_Rect<long> rcItem;  // from (0, 0)
  bool bSelected;         // the pointer or the keyboard's choice is on it
};
using JOV_DrawItemCallback = std::function<void(const QV_DRAWITEM&)>;

/// Names an item of a menu: by its identifier, a four-character code or a number, or by its place
/// with JOV_Menu::At.
struct JOV_MenuItem {
  JOV_MenuItem(long id) : nValue(id) {}

  long nValue;
  bool bByPosition = false;
};

/// A menu of the menu bar, of a button, or one that opens under the pointer.
///
///     JOV_Menu menu;
///     menu.LoadMenu("IDR_CMENU_OBJECT");
///     menu.EnableItem('mUng', IsGroup(object));
///     menu.TrackPopupMenu(m_Canvas, x, y, [this](long id) { OnCommand(id); });
///
/// The object is a handle. It is empty until it is bound to a menu, and again once that menu has
/// gone with its window; what is asked of an empty one answers false or 0.
class JOV_Menu {
 public:
  JOV_Menu();
  ~JOV_Menu();
  JOV_Menu(const JOV_Menu&) = delete;
  JOV_Menu& operator=(const JOV_Menu&) = delete;

  static JOV_MenuItem At(long index);

  /// Loads the form resources/forms/<name>.ui. False, leaving this empty, when there is none.
  bool LoadMenu(const char* name);
  /// A new menu without items.
  void Create();
  /// Binds this to a menu that exists.
  void Attach(std::unique_ptr<JOVNS_Menu_Impl> impl);
  /// Lets go of the menu, and deletes one that was loaded or made here.
  void DestroyMenu();

  long GetItemCount() const;
  /// The item's place; -1 when there is none.
  long FindItem(long id) const;
  /// Binds `menu` to the one that opens at an item.
  bool GetSubMenu(JOV_MenuItem item, JOV_Menu& menu) const;

  bool AppendItem(long id, const JOV_String& title, bool bCustomDraw = false);
  bool InsertItem(long index, long id, const JOV_String& title);
  bool AppendSeparator();
  bool InsertSeparator(long index);
  bool DeleteItem(JOV_MenuItem item);
  bool DeleteLastItem() { return DeleteItem(At(GetItemCount() - 1)); }
  void DeleteAllItems();

  /// A check mark only shows something; it never changes by itself.
  bool CheckItem(JOV_MenuItem item, bool bCheck);
  bool IsItemChecked(JOV_MenuItem item) const;
  void UncheckAllItems();
  bool EnableItem(JOV_MenuItem item, bool bEnable);
  bool IsItemEnabled(JOV_MenuItem item) const;
  void EnableAllItems(bool bEnable);

  bool SetItemText(JOV_MenuItem item, const JOV_String& title);
  bool SetItemTextById(JOV_MenuItem item, unsigned stringId) {
    return SetItemText(item, JOV_String(stringId));
  }
  bool GetItemText(JOV_MenuItem item, JOV_String& title) const;

  /// Draws the items that were appended with `bCustomDraw`. Their titles still name them for
  /// screen readers and for choosing by the first letters.
  void SetCustomDrawCallback(JOV_DrawItemCallback draw);

  /// Opens the menu at a point of a control and returns when it has closed again. Before that, but
  /// with the menu gone from the screen, `onCommand` gets the identifier of the chosen item; it is
  /// not called when there is none, and may delete this object.
  void TrackPopupMenu(const JOV_Control& control, long x, long y, JOT_Delegate1<long> onCommand);
  /// The same at the pointer.
  void TrackPopupMenu(JOT_Delegate1<long> onCommand);

  /// The native menu's bridge; null while this is empty.
  JOVNS_Menu_Impl* GetImpl() const { return m_pImpl.get(); }

 private:
  std::unique_ptr<JOVNS_Menu_Impl> m_pImpl;
};

/// The menu bar of a window. What the user chooses in it reaches the dialog's OnCommand.
class JOV_MenuBar {
 public:
  /// False when the dialog's window has no menu bar.
  bool Create(JOV_Dialog& owner);
  /// Binds `menu` to the menu of that identifier in the bar.
  bool GetSubMenuByTag(JOV_Menu& menu, long tag) const { return m_Bar.GetSubMenu(tag, menu); }

 private:
  JOV_Menu m_Bar;
};
