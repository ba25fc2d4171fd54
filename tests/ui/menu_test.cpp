/*
 * Drives menus as a program and a user would: items are built or loaded and queried by id or
 * position, then native popups are opened and operated with real mouse and key events.
 * TrackPopupMenu returns only after the popup has closed, so the user's part has to be posted to
 * the main queue before the call. The later tests look beneath the wrapper at the Qt menu itself,
 * for its owner window, its drawing and its key handling. The last one follows commands from a
 * menu bar to the dialog's OnCommand.
 */
#include "ui/menu.h"

#include <QMenu>
#include <QMenuBar>

#include <gmock/gmock.h>

#include "graphics/gfx_context2d.h"
#include "ui/controls/button_menu.h"
#include "ui/native/menu_impl.h"
#include "ui/user.h"

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

/// Once a menu is open, moves to the item at an index and presses Return.
void ChooseLater(int index) {
  // Runs inside the popup's own event loop, so it first waits until Qt reports an active popup.
  // The item is then chosen by a click in the middle of its rectangle.
  platform::PostToMain([index] {
    ASSERT_TRUE(QTest::qWaitFor([] { return QApplication::activePopupWidget(); }));
    auto* menu = qobject_cast<QMenu*>(QApplication::activePopupWidget());
    QTest::mouseClick(menu, Qt::LeftButton, {},
                      menu->actionGeometry(menu->actions().value(index)).center());
  });
}

}  // namespace

TEST(Menu, NamesItemsByIdAndByPlace) {
  JOV_Menu menu;
  EXPECT_FALSE(menu.AppendItem('mCut', "Cut")) << "an empty handle";
  EXPECT_FALSE(menu.LoadMenu("IDR_NO_SUCH_MENU"));
  menu.Create();
  EXPECT_FALSE(menu.DeleteLastItem());

  EXPECT_TRUE(menu.AppendItem('mCut', "Salt & Pepper"));
  EXPECT_TRUE(menu.AppendSeparator());
  EXPECT_TRUE(menu.AppendItem(4001, "Second"));
  // Inserting at 0 shifts the rest: the order is now mNew, mCut, separator, 4001. The separator
  // takes a place of its own, which is why 4001 is found at 3.
  EXPECT_TRUE(menu.InsertItem(0, 'mNew', "New"));
  EXPECT_EQ(menu.GetItemCount(), 4);
  EXPECT_EQ(menu.FindItem(4001), 3);
  EXPECT_EQ(menu.FindItem('none'), -1);

  JOV_String title = "unchanged";
  // A failed lookup must leave the caller's string alone, so a default set beforehand survives.
  EXPECT_FALSE(menu.GetItemText('none', title));
  EXPECT_EQ(title, "unchanged");
  EXPECT_TRUE(menu.GetItemText('mCut', title));
  EXPECT_EQ(title, "Salt & Pepper");
  EXPECT_TRUE(menu.SetItemText(JOV_Menu::At(1), "Cut"));
  EXPECT_TRUE(menu.GetItemText('mCut', title));
  EXPECT_EQ(title, "Cut");

  EXPECT_TRUE(menu.CheckItem('mCut', true));
  EXPECT_TRUE(menu.IsItemChecked(JOV_Menu::At(1)));
  menu.UncheckAllItems();
  EXPECT_FALSE(menu.IsItemChecked('mCut'));
  menu.EnableAllItems(false);
  EXPECT_TRUE(menu.EnableItem(4001, true));
  EXPECT_FALSE(menu.IsItemEnabled('mCut'));
  EXPECT_TRUE(menu.IsItemEnabled(4001));

  EXPECT_TRUE(menu.DeleteItem('mNew'));
  EXPECT_FALSE(menu.DeleteItem('mNew'));
  // Of four items mNew is gone already and 4001 goes here, which leaves mCut and the separator.
  EXPECT_TRUE(menu.DeleteLastItem());
  EXPECT_EQ(menu.GetItemCount(), 2);
  menu.DeleteAllItems();
  EXPECT_EQ(menu.GetItemCount(), 0);
}

TEST(Menu, ReportsTheChosenItemOnceItHasClosed) {
  auto menu = std::make_unique<JOV_Menu>();
  ASSERT_TRUE(menu->LoadMenu(TEST_FORM("menu")));
  menu->CheckItem('grid', true);
  std::vector<long> chosen;
  const auto choose = [&](int index) {
    ChooseLater(index);
    menu->TrackPopupMenu([&](long id) {
      // By the time the callback runs the popup must be closed, so that a handler can open a
      // window of its own.
      EXPECT_EQ(QApplication::activePopupWidget(), nullptr);
      chosen.push_back(id);
    });
  };
  choose(0);
  choose(1);
  EXPECT_THAT(chosen, ElementsAre('copy', 'grid'));
  EXPECT_TRUE(menu->IsItemChecked('grid')) << "choosing an item leaves its check mark";

  // Escape closes the menu without a choice; the callback is then not called at all, rather than
  // called with some id for "none".
  platform::PostToMain([] { QTest::keyClick(QApplication::activePopupWidget(), Qt::Key_Escape); });
  menu->TrackPopupMenu([&](long id) { chosen.push_back(id); });
  EXPECT_EQ(chosen.size(), 2u) << "nothing was chosen";

  ChooseLater(0);
  // The handler destroys the menu whose TrackPopupMenu is still running, so that method may not
  // touch the object once the callback has returned.
  menu->TrackPopupMenu([&](long) { menu.reset(); });
  EXPECT_EQ(menu, nullptr);
}

TEST(Menu, BelongsToTheWindowThatItOpensOver) {
  struct Window : JOV_Dialog {
    JOV_ControlButtonMenu button{this, 'menu'};
  } window;
  ASSERT_TRUE(window.CreateModeless(TEST_FORM("lists")));
  window.Show(true);
  JOV_Menu menu;
  ASSERT_TRUE(menu.LoadMenu(TEST_FORM("menu")));
  QWindow* owner = nullptr;
  platform::PostToMain([&owner] {
    QWidget* open = QApplication::activePopupWidget();
    // The owner can only be read while the popup is open. Writing to a local by reference works
    // because TrackPopupMenu below does not return before this has run.
    owner = open->windowHandle()->transientParent();
    QTest::keyClick(open, Qt::Key_Escape);
  });
  menu.TrackPopupMenu(window.button, 1, 1, {});
  EXPECT_TRUE(owner);
  EXPECT_EQ(owner, window.GetImpl()->View()->windowHandle());
}

TEST(Menu, IsOnlyOpenedByALetterThatIsStillHeld) {
  QMenu menu;
  int chosen = 0;
  menu.addAction("Lock &All");
  menu.addAction("&Lock", [&] { ++chosen; });
  menu.popup({});
  const auto press = [&](bool isHeld) {
    // The last argument marks the key press as an auto-repeat, which is what arrives while a key
    // is kept down.
    QTest::simulateEvent(&menu, true, Qt::Key_L, Qt::AltModifier, "l", isHeld);
  };
  press(true);
  EXPECT_TRUE(menu.isVisible());
  // Repeats are ignored for letters only: a repeated arrow key still moves through the items.
  QTest::simulateEvent(&menu, true, Qt::Key_Down, {}, {}, true);
  EXPECT_EQ(menu.activeAction(), menu.actions()[0]);
  // A fresh press picks "&Lock" by its marked letter, although "Lock &All" comes first and also
  // begins with an L.
  press(false);
  EXPECT_EQ(chosen, 1);
}

TEST(Menu, SubmenusComeFromTheForm) {
  JOV_Menu menu;
  JOV_Menu zoom;
  ASSERT_TRUE(menu.LoadMenu(TEST_FORM("menu")));
  EXPECT_FALSE(menu.GetSubMenu('copy', zoom));
  ASSERT_TRUE(menu.GetSubMenu('zoom', zoom));
  EXPECT_EQ(zoom.FindItem('full'), 0);
  menu.DestroyMenu();
  // The submenu belongs to the menu it came from. A wrapper that outlives it has to answer as an
  // empty menu instead of following a stale pointer.
  EXPECT_EQ(zoom.GetItemCount(), 0) << "its menu is gone";
}

TEST(Menu, ItemsCanBeDrawnByTheProgram) {
  JOV_Menu menu;
  menu.Create();
  menu.AppendItem(7000, "Usual");
  menu.AppendItem(7001, "Drawn", true);
  std::vector<std::pair<long, bool>> drawn;
  menu.SetCustomDrawCallback([&](const QV_DRAWITEM& item) {
    drawn.emplace_back(item.nItem, item.bSelected);
    item.context.Erase(0x0000FF);  // red
  });
  QMenu* native = menu.GetImpl()->Menu();
  native->popup({0, 0});
  const QRect rect = native->actionGeometry(native->actions()[1]);
  EXPECT_GE(rect.width(), 300);
  // Grabbing the widget renders it, which calls the draw callback. The first item staying another
  // colour shows that Erase is confined to the drawn item's own area.
  const QImage picture = native->grab().toImage();
  EXPECT_EQ(picture.pixelColor(rect.center()), QColor(Qt::red));
  EXPECT_NE(picture.pixelColor(native->actionGeometry(native->actions()[0]).center()),
            QColor(Qt::red));
  ASSERT_THAT(drawn, testing::Not(IsEmpty()));
  // The callback is told the item's position, 1, and not its id, 7001.
  EXPECT_EQ(drawn.back(), std::pair(1L, false));
}

TEST(MenuBar, ReportsToItsOwner) {
  struct Window : JOV_Dialog {
    bool OnCommand(long id) override {
      commands.push_back(id);
      return true;
    }
    std::vector<long> commands;
  } window;
  JOV_MenuBar bar;
  ASSERT_TRUE(window.CreateModeless(TEST_FORM("lists")));
  EXPECT_FALSE(bar.Create(window)) << "it has none";
  ASSERT_TRUE(window.CreateModeless(TEST_FORM("menu_window")));
  ASSERT_TRUE(bar.Create(window));
  window.Show(true);

  JOV_Menu file;
  EXPECT_FALSE(bar.GetSubMenuByTag(file, 'none'));
  ASSERT_TRUE(bar.GetSubMenuByTag(file, 'file'));
  file.AppendItem(5000, "recent.svg");
  file.CheckItem('save', true);
  auto* native = window.GetImpl()->View()->findChild<QMenuBar*>();
  window.BringToFront();
  // Qt delivers shortcuts to the active window only, so Ctrl+S sent any earlier could be lost.
  ASSERT_TRUE(QTest::qWaitForWindowActive(window.GetImpl()->View()));
  QTest::keyClick(window.GetImpl()->View(), Qt::Key_S, Qt::ControlModifier);
  EXPECT_THAT(window.commands, ElementsAre('save'));
  EXPECT_TRUE(file.IsItemChecked('save'));

  QTest::mouseClick(native, Qt::LeftButton, {},
                    native->actionGeometry(native->actions()[0]).center());
  QMenu* open = file.GetImpl()->Menu();
  ASSERT_EQ(QApplication::activePopupWidget(), open);
  // The last action is the one appended at run time, so this shows that added items report to the
  // same owner as those from the form.
  QTest::mouseClick(open, Qt::LeftButton, {},
                    open->actionGeometry(open->actions().back()).center());
  EXPECT_THAT(window.commands, ElementsAre('save', 5000));
}
