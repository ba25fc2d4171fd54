/*
 * Drives the choice controls through real Qt mouse, wheel and key events and checks what each one
 * reports. A typical test sets a control from the program and expects silence, then acts as the
 * user and expects an id to be recorded. Commands and finished edits are collected in two lists
 * that are not cleared in between, so an assertion compares the whole history since the dialog was
 * built. The tab and split bar tests build their own window and attach to the control's event
 * instead.
 */
#include <QAbstractItemView>
#include <QComboBox>
#include <QLineEdit>
#include <QMenu>
#include <QTabWidget>

#include <gmock/gmock.h>

#include "foundation/localized_text.h"
#include "graphics/gfx_context2d.h"
#include "ui/controls/button_menu.h"
#include "ui/controls/combo_box.h"
#include "ui/controls/drop_list.h"
#include "ui/controls/segmented_view.h"
#include "ui/controls/split_bar.h"
#include "ui/controls/tab.h"
#include "ui/native/segmented_control.h"
#include "ui/user.h"

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

// The controls are members that take `this`, so they are constructed before the constructor body
// loads the form and shows it.
class ChoicesDialog : public JOV_Dialog {
 public:
  ChoicesDialog() {
    CreateModeless(TEST_FORM("lists"));
    Show(true);
    BringToFront();
  }
  bool OnCommand(long id) override {
    commands.push_back(id);
    return true;
  }
  // Kept apart from the commands so that a test can tell finished typing from a choice: Return in
  // the combo box adds an entry here, the Down key adds one to the commands.
  void OnEditEnd(long id) override { edited.push_back(id); }

  JOV_ControlDropList units{this, 'drop'};
  JOV_ControlComboBox zoom{this, 'zoom'};
  JOV_ControlSegmentedView view{this, 'view'};
  JOV_ControlButtonMenu settings{this, 'menu'};
  std::vector<long> commands;
  std::vector<long> edited;
};

}  // namespace

TEST(DropList, CountsItsItemsAndReportsTheUsersChoice) {
  ChoicesDialog dialog;
  JOV_ControlDropList& list = dialog.units;
  // Deleting from an empty list has to be harmless and leave nothing selected, which reads as -1.
  list.DeleteLastString();
  EXPECT_EQ(list.GetCurSel(), -1);
  // The add calls return the new count, not the index of the item. A separator counts too: after
  // "Inch" (1) and the separator (2) the first "mm" makes 3 and has index 2.
  EXPECT_EQ(list.AddString("Inch"), 1);
  EXPECT_EQ(list.AddSeparator(), 2);
  EXPECT_EQ(list.AddString("mm"), 3);
  EXPECT_EQ(list.AddString("mm"), 4) << "equal titles are items of their own";
  list.SetCurSel(2);
  EXPECT_EQ(list.GetCurSel(), 2);
  EXPECT_EQ(list.GetCurText(), "mm");
  EXPECT_THAT(dialog.commands, IsEmpty());

  auto* native = NativeView<QComboBox>(list);
  // Down goes from the first "mm" to the second. The text stays the same, yet the index changes
  // and a command is due.
  QTest::keyClick(native, Qt::Key_Down);
  EXPECT_EQ(list.GetCurSel(), 3);
  EXPECT_THAT(dialog.commands, ElementsAre('drop'));
  // Index 2 has neighbours on both sides, so a wheel turn in either direction would show if the
  // list took it.
  list.SetCurSel(2);
  TurnWheel(native);
  EXPECT_EQ(list.GetCurSel(), 2) << "the wheel scrolls what is around the list";
  EXPECT_FALSE(native->hasFocus());
  // Sends the command for the present choice without changing it. Two entries in all also prove
  // that neither SetCurSel nor the wheel sent one.
  list.PerformSelectionAction();
  EXPECT_THAT(dialog.commands, ElementsAre('drop', 'drop'));

  list.DeleteString(0);
  EXPECT_EQ(list.GetCount(), 3);
  list.ResetContent();
  EXPECT_EQ(list.GetCount(), 0);
}

TEST(DropList, IsAsWideAsItsEntriesWhenItIsOpen) {
  ChoicesDialog dialog;
  dialog.units.AddString(std::string(200, 'x'));
  auto* native = NativeView<QComboBox>(dialog.units);
  native->showPopup();
  // The size hint is the width the longest entry wants; a narrower viewport would cut it off.
  EXPECT_GE(native->view()->viewport()->width(), native->view()->sizeHintForColumn(0));
}

TEST(DropList, ANumberThatIsTypedMeansJustThatNumber) {
  ChoicesDialog dialog;
  auto* native = NativeView<QComboBox>(dialog.units);
  // Focus changes reach the list only in an active window, and the helper below relies on them to
  // separate one number from the next.
  EXPECT_TRUE(QTest::qWaitForWindowActive(native->window()));
  const auto type = [&](std::initializer_list<const char*> items, const char* typed) {
    dialog.units.ResetContent();
    for (const char* item : items) dialog.units.AddString(item);
    // Starting at the third item makes a failed search visible, because the selection then ends
    // where it began.
    dialog.units.SetCurSel(2);
    native->clearFocus();  // ends the number before
    native->setFocus();
    QTest::keyClicks(native, typed);
    return dialog.units.GetCurText().Std();
  };
  // Several numbers share their first digit. "1" must stop at "1 pass" although "10 passes" begins
  // with it too, and "15" must end at the starting item, not at the "1 pass" its first digit
  // matches.
  const auto passes = {"1 pass", "2 passes", "3 passes", "10 passes", "11 passes", "12 passes"};
  EXPECT_EQ(type(passes, "1"), "1 pass");
  EXPECT_EQ(type(passes, "11"), "11 passes");
  EXPECT_EQ(type(passes, "12"), "12 passes");
  EXPECT_EQ(type(passes, "15"), "3 passes") << "there is no such number";
  // A typed comma stands for the decimal point.
  EXPECT_EQ(type({"0.0 (None)", "0.25", "0.50"}, "0,25"), "0.25");
  EXPECT_EQ(type({"A4", "3 x 4", "Custom"}, "3"), "3 x 4");

  // Typing nothing just resets the selection to "3 passes". The same search then has to work in
  // the opened list, where the keys go to the view and Return takes the item.
  type(passes, "");
  native->showPopup();
  QTest::keyClicks(native->view(), "12");
  QTest::keyClick(native->view(), Qt::Key_Return);
  EXPECT_EQ(dialog.units.GetCurText(), "12 passes");
}

TEST(DropList, ItemsCanBeDrawnByTheProgram) {
  ChoicesDialog dialog;
  std::vector<long> drawn;
  dialog.units.EnableCustomDraw([&](const QV_DRAWITEM& item) {
    drawn.push_back(item.nItem);
    // The lowest byte is red, so this fills the item with the colour that is compared below.
    item.context.Erase(0x0000FF);
  });
  dialog.units.AddString("Plain");
  // The second argument hands this one item to the callback; "Plain" must not show up among the
  // drawn indexes.
  dialog.units.AddString("Drawn", true);
  auto* native = NativeView<QComboBox>(dialog.units);
  native->showPopup();
  const QWidget* list = native->view()->viewport();
  const QRect item = native->view()->visualRect(native->model()->index(1, 0));
  // grab() paints the view at once. The item's rectangle is in viewport coordinates and has to be
  // mapped, since the picture covers the whole view.
  EXPECT_EQ(native->view()->grab().toImage().pixelColor(list->mapTo(native->view(), item.center())),
            QColor(Qt::red));
  // Each(1) would also hold for an empty list; the red pixel is what proves that the callback ran.
  EXPECT_THAT(drawn, testing::Each(1));
}

TEST(ComboBox, TakesSuggestionsAndTypedText) {
  ChoicesDialog dialog;
  dialog.zoom.SetText("75%");
  // A QComboBox left to itself makes the first item added to an empty box the current one, which
  // would replace "75%" with "200%".
  for (const char* zoom : {"200%", "100%", "50%"}) dialog.zoom.AddString(zoom);
  EXPECT_EQ(dialog.zoom.GetEdit().GetText(), "75%") << "suggestions leave the text alone";
  EXPECT_EQ(dialog.zoom.GetCurSel(), -1);
  dialog.zoom.SetCurSel(1);
  EXPECT_EQ(dialog.zoom.GetEdit().GetInt(), 100);
  EXPECT_EQ(dialog.zoom.GetCurSel(), 1);
  EXPECT_THAT(dialog.commands, IsEmpty());

  auto* native = NativeView<QComboBox>(dialog.zoom);
  const QPoint digit(12, native->lineEdit()->height() / 2);
  // A double click arrives as a plain click followed by the double one. The selection has to
  // include the percent sign, although a digit is hit.
  QTest::mouseClick(native->lineEdit(), Qt::LeftButton, {}, digit);
  QTest::mouseDClick(native->lineEdit(), Qt::LeftButton, {}, digit);
  QTest::mouseRelease(native->lineEdit(), Qt::LeftButton, {}, digit);
  EXPECT_EQ(native->lineEdit()->selectedText(), "100%");

  dialog.zoom.GetEdit().SetFilter(JOV_ControlEditBox::kInteger);
  native->lineEdit()->selectAll();
  // The filter drops the "x", and "50" replaces the selected text.
  QTest::keyClicks(native->lineEdit(), "x50");
  QTest::keyClick(native->lineEdit(), Qt::Key_Return);
  EXPECT_EQ(dialog.zoom.GetEdit().GetText(), "50");
  EXPECT_THAT(dialog.edited, ElementsAre('zoom'));
  EXPECT_THAT(dialog.commands, IsEmpty());

  QTest::keyClick(native, Qt::Key_Down);
  EXPECT_THAT(dialog.commands, ElementsAre('zoom'));
  EXPECT_THAT(dialog.edited, ElementsAre('zoom'));

  // This text is typed but not finished. The command of another control has to report it first, or
  // the command's handler would work with the old value.
  Type(dialog, 'zoom', "75");
  dialog.units.PerformSelectionAction();
  EXPECT_THAT(dialog.edited, ElementsAre('zoom', 'zoom')) << "before the next command";
  Type(dialog, 'zoom', "80");
  // Closing the dialog this way drops the unfinished "80": no third edit is reported.
  dialog.EndModal('not!');
  EXPECT_EQ(dialog.edited.size(), 2u);
}

TEST(SegmentedView, SwitchesByMouseAndKeyboard) {
  ChoicesDialog dialog;
  dialog.view.SetSegmentImage(0, "viewlist", "List");
  dialog.view.SetSegmentImage(1, "viewicons", "Icons");
  EXPECT_EQ(dialog.view.GetSelectedSegment(), 0);
  dialog.view.SetSelectedSegment(1);
  EXPECT_EQ(dialog.view.GetSelectedSegment(), 1);
  EXPECT_THAT(dialog.commands, IsEmpty());

  auto* native = NativeView<JOVNS_NSSegmentedControl>(dialog.view);
  QTest::mouseClick(native->Segment(0), Qt::LeftButton);
  EXPECT_EQ(dialog.view.GetSelectedSegment(), 0);
  EXPECT_THAT(dialog.commands, ElementsAre('view'));
  native->Segment(0)->setFocus();
  // An arrow key moves the selection and reports it just as a click does.
  QTest::keyClick(native->Segment(0), Qt::Key_Right);
  EXPECT_EQ(dialog.view.GetSelectedSegment(), 1);
  EXPECT_THAT(dialog.commands, ElementsAre('view', 'view'));
}

TEST(ButtonMenu, IsBroughtUpToDateEachTimeItOpens) {
  ChoicesDialog dialog;
  ASSERT_TRUE(dialog.settings.SetMenu(TEST_FORM("menu")));
  int opened = 0;
  // The event comes before the popup is up, so the handler can still change the items. "copy" is
  // off at the first opening and on at the second.
  dialog.settings.m_EventOpen.Attach([&](JOV_ControlButtonMenu& button) {
    EXPECT_EQ(QApplication::activePopupWidget(), nullptr);
    button.GetMenu().EnableItem('copy', ++opened == 2);
  });
  QWidget* button = ViewOf(dialog, 'menu');
  for (int i = 0; i < 2; ++i) {
    // Queued before the click, because it has to run while the menu is open.
    platform::PostToMain([] {
      auto* menu = qobject_cast<QMenu*>(QApplication::activePopupWidget());
      ASSERT_TRUE(menu);
      QTest::mouseClick(menu, Qt::LeftButton, {},
                        menu->actionGeometry(menu->actions()[0]).center());
      // Clicking a disabled item leaves a menu open, so the first round needs this to end.
      menu->close();
    });
    QTest::mouseClick(button, Qt::LeftButton);
  }
  EXPECT_EQ(opened, 2);
  EXPECT_THAT(dialog.commands, ElementsAre('copy'));
}

TEST(Tab, ShowsPagesAndTellsOfChanges) {
  // Tab titles are looked up by text id, so the texts must be loaded before AddTab can succeed.
  ASSERT_TRUE(LoadEnglishBundle());
  struct Window : JOV_Dialog {
    JOV_ControlTab tabs;
  } window;
  JOV_Dialog pages[2];
  window.CreateWindow({0, 0, 400, 300}, JOV_Dialog::kShown);
  ASSERT_TRUE(window.tabs.Create(window, 'tabs', {}));
  for (JOV_Dialog& page : pages) ASSERT_TRUE(page.CreateChild(TEST_FORM("address")));
  int changes = 0;
  window.tabs.m_EventTabChanged.Attach([&](JOV_ControlTab& tabs) {
    EXPECT_EQ(&tabs, &window.tabs);
    ++changes;
  });

  EXPECT_EQ(window.tabs.AddTab(pages[0], 4'000'000'000u), -1) << "an id without a text";
  // Returns the new count; the refused tab before took no place. The tab added last becomes the
  // selected one, without an event.
  EXPECT_EQ(window.tabs.AddTab(pages[0], 10000), 1);
  EXPECT_EQ(window.tabs.AddTab(pages[1], 10000), 2);
  EXPECT_EQ(window.tabs.GetCurSel(), 1);
  EXPECT_TRUE(pages[1].IsVisible());
  EXPECT_EQ(changes, 0);

  EXPECT_TRUE(window.tabs.SetCurSel(1));
  EXPECT_EQ(changes, 1) << "also for the page that is shown already";
  EXPECT_FALSE(window.tabs.SetCurSel(2));
  EXPECT_EQ(changes, 1);
  auto* bar = NativeView<QTabWidget>(window.tabs)->tabBar();
  QTest::mouseClick(bar, Qt::LeftButton, {}, bar->tabRect(0).center());
  EXPECT_EQ(window.tabs.GetCurSel(), 0);
  EXPECT_EQ(changes, 2);

  // The remaining tab moves down to index 0, which puts index 1 out of range.
  EXPECT_TRUE(window.tabs.DeleteTab(0));
  EXPECT_FALSE(window.tabs.DeleteTab(1));
  window.tabs.DeleteAllTabs();
  EXPECT_EQ(window.tabs.GetCount(), 0);
  EXPECT_NE(pages[0].GetImpl()->View(), nullptr) << "the pages stay";
}

TEST(SplitBar, AsksForPlacesWithinItsLimits) {
  JOV_Dialog window;
  JOV_ControlSplitBar bar;
  window.CreateWindow({0, 0, 400, 300}, JOV_Dialog::kShown);
  ASSERT_TRUE(bar.Create(window, 'spli', {200, 0, 207, 300}));
  bar.SetLimits(100, 300);
  std::vector<long> places;
  // The bar asks for a place, and the handler is what moves it there.
  bar.m_EventDrag.Attach([&](long place) {
    places.push_back(place);
    bar.SetPos(place, 0);
  });
  QWidget* view = ViewOf(window, 'spli');
  const auto moveTo = [&](int x) {
    // The bar's own origin shifts with every move, so window coordinates are converted anew each
    // time.
    const QPoint point = view->mapFromParent(QPoint(x, 50));
    QTest::mouseMove(view, point);
  };
  moveTo(150);
  EXPECT_THAT(places, IsEmpty()) << "not taken yet";
  // Grabbed 3 pixels from its left edge, the bar asks for the pointer less 3: 253 gives 250, 390
  // gives 387 and is cut to 300, 395 gives 300 again and is not repeated, 50 gives 47 and is
  // raised to 100. The move after the release adds nothing.
  QTest::mousePress(view, Qt::LeftButton, {}, {3, 50});
  moveTo(253);
  moveTo(390);
  moveTo(395);
  moveTo(50);
  QTest::mouseRelease(view, Qt::LeftButton, {}, view->mapFromParent(QPoint(50, 50)));
  moveTo(153);
  EXPECT_THAT(places, ElementsAre(250, 300, 100));
  // An arrow key asks for a place 10 further on, here from 100 to 110.
  QTest::keyClick(view, Qt::Key_Right);
  EXPECT_EQ(places.back(), 110);
}
