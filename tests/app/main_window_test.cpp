/*
 * Drives the whole main window through its menus, keys, tabs and dialogs and checks the resulting
 * documents, selections and settings. Almost all the tests share one fixture, whose window helpers
 * find widgets and menu items by four-character codes. Where a command opens a dialog, the code
 * that answers it is queued with Later or Answer before the command is given, because the command
 * does not return until the dialog is closed. Tests that read the places of tabs draw the strip
 * with grab first and then ask the accessibility interface for the tab rectangles. The last tests
 * build nested groups by hand to pin down which objects the select-same commands take.
 */
#include <QAccessible>
#include <QComboBox>
#include <QLineEdit>
#include <QTabWidget>
#include <set>

#include <gmock/gmock.h>

#include "app/frame/mat_sizes.h"
#include "document/objects/folder.h"
#include "document/objects/group.h"
#include "document/output/printed_sheet.h"
#include "document/pictures/image_object.h"
#include "document/pictures/pattern_fill.h"
#include "foundation/settings.h"
#include "geometry/units.h"
#include "platform/queue_pause.h"
#include "support/test_window.h"
#include "ui/dialogs/printer.h"
#include "workspace/data_list.h"
#include "workspace/tables/command_table.h"
#include "workspace/tables/list_table.h"
#include "workspace/tools/tool_table.h"

namespace {

class MainWindowTest : public testing::Test, public TestWindow {
 protected:
  // The page bar and the project bar each hold a widget with the code 'tabs', so the search has to
  // start from the bar that is meant.
  QWidget* Tabs(long bar) { return Find('tabs', Find(bar)); }
  std::vector<std::string> PageNames() {
    std::vector<std::string> names;
    for (const auto& page : Data().GetPages()) names.push_back(page->GetName().Std());
    return names;
  }
  // The queued lambda holds the name by reference, so the dialog has to open and close before this
  // method returns. A failing ASSERT_TRUE leaves only this method, and the calling test goes on.
  void AddPage(const char* name) {
    Later([&] {
      TypeInto('ePgn', name);
      ClickOn('ok  ');
    });
    ASSERT_TRUE(ChooseMenuItem('mPgn'));
  }
};

TEST_F(MainWindowTest, EveryMenuItemHasARowAndNoCodeOrKeyOccursTwice) {
  std::set<long> codes, tags;
  std::set<QKeySequence> keys;
  for (const Command& command : CommandRows::GetAll())
    EXPECT_TRUE(codes.insert(command.code).second) << std::hex << command.code;
  for (QAction* item : Native()->findChildren<QAction*>()) {
    // Actions with the id 0 are passed over, since they have no row to be compared with.
    const long tag = GetViewId(item);
    if (!tag) continue;
    SCOPED_TRACE(item->text().toStdString());
    EXPECT_TRUE(tags.insert(tag).second);
    // One set is used for the whole menu, so a shortcut given to two different actions fails at
    // the second insert.
    for (const QKeySequence& key : item->shortcuts()) EXPECT_TRUE(keys.insert(key).second);
    const Command* command = CommandRows::Find(tag);
    EXPECT_TRUE(command || MenuListRow::Find(tag));
    // The tag of a list has no command, so the right side is false and MenuItem has to return null
    // for it. For a command, the item has to be found exactly when the command says it is shown.
    ASSERT_EQ(MenuItem(tag) != nullptr, command && command->IsShown(workspace));
    if (command) {
      EXPECT_EQ(item->isEnabled(), command->IsEnabled(workspace));
    }
  }
  // Without this the loop above would also pass if it had found no actions at all.
  EXPECT_GT(tags.size(), 200u);
  for (const MenuList& list : MenuListRow::GetAll())
    EXPECT_TRUE(tags.contains(list.tag)) << std::hex << list.tag;
  std::set<ToolId> tools;
  for (const ToolInfo& tool : ToolRow::GetAll()) {
    EXPECT_TRUE(tools.insert(tool.id).second);
    // A tool whose button code is 0 needs no button; for the others one must be found in the
    // window.
    EXPECT_TRUE(!tool.button || Find(tool.button)) << tool.id;
  }
}

TEST_F(MainWindowTest, NoMenuFailsWithoutADocument) {
  workspace.CloseDocument(Data());
  Settle();
  // The result is dropped on purpose: looking up each command with no document open is the check,
  // and it only has to get through.
  for (const Command& command : CommandRows::GetAll()) MenuItem(command.code);
  EXPECT_FALSE(ChooseMenuItem('mZmi'));
  EXPECT_TRUE(MenuItem('new ')->isEnabled());
  EXPECT_EQ(Native()->windowTitle(), "Marlune");
  EXPECT_FALSE(Native()->grab().isNull());
}

TEST_F(MainWindowTest, AMenuBarInTheDesktopsPanelRunsNothingWhileTheWindowTakesNoClicks) {
  Select({AddBox(1, 1, 1, 1)});
  const auto count = [this] { return Page().GetRoot().GetChildren().size(); };
  // Runs while the dialog of 'mNof' is open. Choosing 'mOxx' still reports true, yet the box must
  // survive, which the count after the dialog shows.
  Later([this] {
    EXPECT_TRUE(ChooseMenuItem('mOxx'));
    ClickOn('not!');
  });
  ASSERT_TRUE(ChooseMenuItem('mNof'));
  EXPECT_EQ(count(), 1u);
  {
    // The pause lasts until the closing brace, so the command is tried once during it and again
    // after it.
    const platform::QueuePause whileSaving;
    EXPECT_TRUE(ChooseMenuItem('mOxx'));
  }
  EXPECT_EQ(count(), 1u);
  // The same command now removes the box, which proves that the two earlier counts of 1 came from
  // the blocking and not from a command that does nothing.
  EXPECT_TRUE(ChooseMenuItem('mOxx'));
  EXPECT_EQ(count(), 0u);
}

TEST_F(MainWindowTest, AKeyWorksAsSoonAsItsCommandCanRun) {
  EXPECT_FALSE(MenuItem('undV')->isEnabled());
  // The code 'undV' belongs to both a menu item and a button, and both have to follow the state of
  // the history.
  EXPECT_FALSE(Find('undV')->isEnabled());
  Select({AddBox(1, 1, 1, 1)});
  Press(Qt::Key_Delete);
  EXPECT_TRUE(Page().IsEmpty());
  EXPECT_TRUE(Find('undV')->isEnabled());
  EXPECT_THAT(Native()->windowTitle().toStdString(), testing::HasSubstr("*"));
  // The key is pressed without opening the menu first, so the shortcut must have been enabled by
  // the deletion itself.
  Press(Qt::Key_Z, Qt::ControlModifier);
  EXPECT_FALSE(Page().IsEmpty());
  Press(Qt::Key_Y, Qt::ControlModifier);
  EXPECT_TRUE(Page().IsEmpty());
}

TEST_F(MainWindowTest, AFocusedFieldKeepsDeleteAndSelectAll) {
  Select({AddBox(1, 1, 1, 1)});
  // The box is still selected here, so a Delete that got past the field to the window would empty
  // the page.
  TypeInto('mZmm', "");
  EXPECT_FALSE(Page().IsEmpty());
  TypeText("250");
  Press(Qt::Key_Return);
  // The field takes percent and the canvas a factor, so 250 becomes 2.5.
  EXPECT_DOUBLE_EQ(Canvas().GetZoom(), 2.5);
}

TEST_F(MainWindowTest, TheZoomBoxShowsAndLimitsTheZoom) {
  auto* box = qobject_cast<QComboBox*>(Find('mZmm'));
  // The order of the rows matters. 5 is raised to 10% and 50000 is lowered to 10000%, but 0 is not
  // raised to 10%: it is refused, and the box goes back to the 10000% of the row before.
  for (const auto& [typed, shown] :
       {std::pair("5", "10%"), {"50000", "10000%"}, {"0", "10000%"}, {"90%", "90%"}}) {
    TypeInto('mZmm', typed);
    Press(Qt::Key_Return);
    EXPECT_EQ(box->currentText().toStdString(), shown);
  }
}

TEST_F(MainWindowTest, TheBarsComeAndGoAndNothingIsClippedAtTheSmallestScreen) {
  EXPECT_EQ(Native()->size(), QSize(1280, 720));
  for (const QWidget* button : Native()->findChildren<QAbstractButton*>())
    if (button->isVisible() &&
        (Find('vQck')->isAncestorOf(button) || Find('vTls')->isAncestorOf(button))) {
      // The visible region shrinks when a parent cuts a widget off, so a bounding box equal to the
      // full rectangle means that the button shows to its edges.
      EXPECT_EQ(button->visibleRegion().boundingRect(), button->rect())
          << button->objectName().toStdString();
    }
  const int height = CanvasView()->height();
  ASSERT_TRUE(ChooseMenuItem('mVSt'));
  ASSERT_TRUE(ChooseMenuItem('mVSs'));
  // Find gives null for a bar that is hidden, so neither code may be found now.
  EXPECT_FALSE(Find('vQck') || Find('vSts'));
  // The room of the two bars has to go to the canvas. Choosing the same items again below must
  // give back exactly the old height.
  EXPECT_GT(CanvasView()->height(), height + 50);
  ChooseMenuItem('mVSt');
  ChooseMenuItem('mVSs');
  EXPECT_EQ(CanvasView()->height(), height);
}

TEST_F(MainWindowTest, PagesAreAddedMovedRenamedAndDeleted) {
  AddPage("B");
  AddPage("C");
  EXPECT_EQ(Data().GetCurrentPageIndex(), 2);

  QWidget* tabs = Tabs('uPgb');
  // Takes the first tab and drops it beyond the others, which turns Page 1, B, C into B, C, Page
  // 1.
  QTest::mousePress(tabs, Qt::LeftButton, {}, {20, 14});
  QTest::mouseMove(tabs, {600, 14});
  QTest::mouseRelease(tabs, Qt::LeftButton, {}, {600, 14});
  Settle();
  EXPECT_THAT(PageNames(), testing::ElementsAre("B", "C", "Page 1"));
  // The index is 2 as it was before the drag, but it now means Page 1 instead of C, so the rename
  // below turns Page 1 into Red.
  EXPECT_EQ(Data().GetCurrentPageIndex(), 2);

  const size_t steps = History().GetStepCount();
  // A blank name is refused with a second dialog on top of the first. The next step is therefore
  // queued before the click that opens the complaint, and the valid name is typed only after the
  // complaint is gone.
  Later([&] {
    TypeInto('ePgn', " ");
    Later([&] {
      ClickOn('ok  ');  // the complaint
      Later([&] {
        TypeInto('ePgn', "Red");
        ClickOn('ok  ');
      });
    });
    ClickOn('ok  ');
  });
  ChooseMenuItem('mPgp');
  // Renaming adds no step to the history, so the undo further down takes back the deletion and the
  // page returns under its new name.
  EXPECT_EQ(History().GetStepCount(), steps);

  Answer('ok  ');
  ChooseMenuItem('mPgd');
  EXPECT_THAT(PageNames(), testing::ElementsAre("B", "C"));
  ChooseMenuItem('undV');
  EXPECT_THAT(PageNames(), testing::ElementsAre("B", "C", "Red"));
}

TEST_F(MainWindowTest, TheCrossOfATabThatIsPartlyScrolledOutDeletesItsPage) {
  // Names of 41 characters make the nine tabs wider than the strip, which therefore has to scroll.
  for (const char* number : {"1", "2", "3", "4", "5", "6", "7", "8"})
    AddPage((number + std::string(40, 'W')).c_str());
  QWidget* tabs = Tabs('uPgb');
  tabs->grab();
  QAccessibleInterface* list = QAccessible::queryAccessibleInterface(tabs);
  const int left = tabs->mapToGlobal(QPoint()).x();
  // Looks for the first tab that ends at least 30 pixels inside the strip, so that its cross, 14
  // pixels from its right end, can be clicked. The assertion then makes sure that its left end
  // really is out of sight.
  int page = 0;
  while (list->child(page)->rect().right() < left + 30) ++page;
  const int end = list->child(page)->rect().right() - left;
  ASSERT_LT(list->child(page)->rect().left(), left);

  std::vector<std::string> names = PageNames();
  names.erase(names.begin() + page);
  const JOV_VektPage& own = Page();
  // Press and release are sent apart with a redraw between them. If the press made the strip
  // scroll, the release at the same spot would miss the cross. The answer is queued just before
  // the release because that is what asks.
  QTest::mousePress(tabs, Qt::LeftButton, {}, {end - 14, 14});
  Settle();
  tabs->grab();
  Answer('ok  ');
  QTest::mouseRelease(tabs, Qt::LeftButton, {}, {end - 14, 14});
  EXPECT_EQ(PageNames(), names);
  // Compares addresses, not indices, since deleting an earlier page shifts the index of the
  // current one.
  EXPECT_EQ(&Page(), &own) << "the user stays where they were";
}

TEST_F(MainWindowTest, ATabIsDraggedToAPlaceOutOfSightAndTheStripStaysWhenOneIsClosed) {
  for (const char* number : {"1", "2", "3", "4", "5", "6", "7", "8"})
    AddPage((number + std::string(40, 'W')).c_str());
  workspace.SelectPage(0);
  Settle();
  QWidget* tabs = Tabs('uPgb');
  tabs->grab();
  // The event is built by hand so that it names the left button as held while the point lies
  // outside the strip.
  const auto drag = [&](int x) {
    QMouseEvent move(QEvent::MouseMove, QPoint(x, 14), tabs->mapToGlobal(QPoint(x, 14)),
                     Qt::NoButton, Qt::LeftButton, {});
    QApplication::sendEvent(tabs, &move);
  };
  const std::vector<std::string> names = PageNames();
  QTest::mousePress(tabs, Qt::LeftButton, {}, {20, 14});
  drag(tabs->width() + 30);
  QTest::qWait(50);
  // Escape gives up the drag, so the release after it must leave the order as it was.
  Press(Qt::Key_Escape);
  QTest::mouseRelease(tabs, Qt::LeftButton, {}, {60, 14});
  EXPECT_EQ(PageNames(), names);

  QTest::mousePress(tabs, Qt::LeftButton, {}, {20, 14});
  drag(tabs->width() + 30);
  // The pointer is moved only once, so the strip has to go on scrolling by itself while the button
  // is held. Child 8 is the last of the nine tabs, and the wait ends when its right edge is within
  // the strip.
  EXPECT_TRUE(QTest::qWaitFor(
      [&] {
        tabs->grab();
        const QAccessibleInterface* last = QAccessible::queryAccessibleInterface(tabs)->child(8);
        return last->rect().right() <= tabs->mapToGlobal(tabs->rect().bottomRight()).x();
      },
      20'000));
  QTest::mouseRelease(tabs, Qt::LeftButton, {}, {tabs->width() + 30, 14});
  Settle();
  EXPECT_EQ(PageNames().back(), names.front());

  workspace.SelectPage(0);
  Settle();
  tabs->grab();
  TurnWheel(tabs);
  tabs->grab();
  QAccessibleInterface* list = QAccessible::queryAccessibleInterface(tabs);
  const QRect second = list->child(1)->rect();
  // Unscrolled, the second tab would begin where the first one's width ends. Lying further left
  // proves that the wheel has moved the strip, without which the last check would show nothing.
  ASSERT_LT(second.left(), list->child(0)->rect().width() + tabs->mapToGlobal(QPoint()).x());
  Answer('ok  ');
  QTest::mouseClick(tabs, Qt::LeftButton, {},
                    tabs->mapFromGlobal(second.topRight()) + QPoint(-14, 14));
  Settle();
  tabs->grab();
  // Child 1 is now the tab that used to be third, and it must begin exactly where the closed one
  // did.
  EXPECT_EQ(list->child(1)->rect().left(), second.left());
}

TEST_F(MainWindowTest, ProjectsAreClosedOneAfterAnotherByClicksOnOneSpot) {
  // Without the first document there are exactly 30 tabs, so child 29 is the last one.
  workspace.CloseDocument(Data());
  std::vector<std::string> titles;
  for (int i = 10; i < 40; ++i) {
    workspace.NewDocument();
    titles.push_back("Sign " + std::to_string(i));
    Data().SetTitle(titles.back());
  }
  Settle();
  QWidget* tabs = Tabs('uPjb');
  tabs->grab();
  QAccessibleInterface* list = QAccessible::queryAccessibleInterface(tabs);
  const int end = list->child(29)->rect().right();
  const QPoint cross = list->child(26)->rect().topRight() + QPoint(-14, 14);
  QCursor::setPos(cross);
  // Clicks the same point of the screen each time, then compares the remaining titles in order.
  // GetAt returns null past the last document, which ends the loop.
  const auto close = [&](size_t index) {
    QTest::mouseClick(tabs, Qt::LeftButton, {}, tabs->mapFromGlobal(cross));
    titles.erase(titles.begin() + ptrdiff_t(index));
    std::vector<std::string> left;
    for (int i = 0; const JOV_VektData* data = workspace.GetDocuments().GetAt(i); ++i)
      left.push_back(data->GetTitle().Std());
    EXPECT_EQ(left, titles);
  };
  for (const size_t index : {26, 26}) close(index);  // faster than the window is drawn
  // After the first two clicks 28 projects are left, with indices 0 to 27. Closing 26 twice leaves
  // 0 to 25, so nothing follows to move under the pointer and the last tab has to come there
  // instead: first 25, then 24. That leaves 24 projects.
  for (const size_t index : {26, 26, 25, 24}) {
    Settle();
    tabs->grab();
    close(index);
  }
  // Once the pointer has left, the tabs are laid out anew and the last one, now child 23, ends
  // where the last of the 30 did.
  QEvent leave(QEvent::Leave);
  QApplication::sendEvent(tabs, &leave);
  tabs->grab();
  EXPECT_EQ(list->child(23)->rect().right(), end);
}

TEST_F(MainWindowTest, EachProjectKeepsItsViewAndSelection) {
  Select({AddBox(1, 1, 1, 1)});
  const Point corner = Canvas().DocumentToView({});
  Later([&] {
    TypeInto('eNam', "Banner");
    TypeInto('eMtw', "48 in");
    ClickOn('ok  ');
  });
  Press(Qt::Key_N, Qt::ControlModifier);
  ASSERT_EQ(workspace.GetDocuments().GetCount(), 2);
  EXPECT_EQ(Data().GetTitle(), "Banner");
  // Only the width was typed, so the height keeps the 12 inches that the dialog offered.
  EXPECT_EQ(Data().GetMatSizeOriented(), Point(48, 12));
  EXPECT_FALSE(History().IsModified());
  EXPECT_LT(Canvas().GetZoom(), 0.3);

  QTest::mouseClick(Tabs('uPjb'), Qt::LeftButton, {}, {20, 14});
  Settle();
  // Going back to the first project must restore its scroll position and zoom as well as its
  // selection.
  EXPECT_EQ(Canvas().DocumentToView({}), corner);
  EXPECT_EQ(Selection().GetCount(), 1u);
}

TEST_F(MainWindowTest, MatSizesAreChosenSavedAndChecked) {
  ChooseMenuItem('mSz3');
  EXPECT_EQ(Data().GetMatSizeRaw(), MatSize(24000, 12000));
  EXPECT_TRUE(MenuItem('mSz3')->isChecked());
  EXPECT_FALSE(MenuItem('mSz2')->isChecked());

  // The width of 10 is refused, so the middle step first closes the complaint and the innermost
  // one then corrects the fields and saves the size under a name.
  Later([&] {
    TypeInto('eMtw', "10");  // millimetres
    Later([&] {
      ClickOn('ok  ');
      Later([&] {
        TypeInto('eMtw', "300");
        TypeInto('eMth', "2.01 in");
        ClickOn('cSav');
        TypeInto('eNam', "Board");
        ClickOn('ok  ');
      });
    });
    ClickOn('ok  ');
  });
  ChooseMenuItem('mSz5');
  // Raw sizes count thousandths of an inch: 300 mm / 25.4 is 11.811 in, hence 11811, and 2.01 in
  // is 2010. The raw pair has the sides the other way round from the typed ones, and the oriented
  // size puts the width first again.
  EXPECT_EQ(Data().GetMatSizeRaw(), MatSize(2010, 11811));
  EXPECT_EQ(Data().GetMatSizeOriented(), Point(11.811, 2.01)) << "as wide as was typed";
  Later([&] {
    // The search is kept to the open dialog. A new project is offered the width of the mat that
    // was used last.
    EXPECT_EQ(qobject_cast<QLineEdit*>(Find('eMtw', QApplication::activeModalWidget()))->text(),
              "300.00 mm");
    ClickOn('not!');
  });
  Press(Qt::Key_N, Qt::ControlModifier);

  // Emptying the list in memory before loading shows that the size was already stored when the
  // dialog closed.
  JOV_VektMatSizeList::Get().items.clear();
  workspace.GetSettings().LoadAll();
  const std::vector<MenuListEntry> saved = MenuListRow::Find('lMat')->entries(workspace);
  ASSERT_EQ(saved.size(), 1u);
  EXPECT_EQ(saved[0].title.Std(), "Board (300.00 x 51.05 mm)");
  EXPECT_TRUE(saved[0].checked);
  EXPECT_FALSE(MenuItem('mSz5')->isChecked());
  // Stored settings outlive the test, so the emptied list is written back to keep Board out of
  // later runs.
  JOV_VektMatSizeList::Get().items.clear();
  workspace.GetSettings().SaveAll();

  Answer('ok  ');
  workspace.GetCurrentData()->SetMatSizeRaw(8268, 11693);
  workspace.Run('mPz7');
  EXPECT_EQ(Data().GetMaterialSizeRaw(), MatSize(8268, 11693));
}

TEST(MatSizeList, SizesThatWereSavedWithTheLengthAsTheirWidthStayTheSameMats) {
  JOV_Settings store("earlier.mat.sizes");
  store.SetLong("custom_mat_sz", 1);
  store.SetString("custom_mat_name_0", "Roll");
  store.SetLong("custom_mat_w_0", 48000);
  store.SetLong("custom_mat_h_0", 12000);
  // The second round loads what the first one saved. A list that turned old sizes on loading and
  // saved them turned would differ in one of the rounds.
  for (int start = 0; start < 2; ++start) {
    JOV_VektMatSizeList list;
    list.Load(store);
    EXPECT_EQ(list.items.at(0).size, MatSize(48000, 12000)) << start;
    list.Save(store);
  }
}

TEST_F(MainWindowTest, ThePrintMarginsAreThoseOfARealPaperBeforeAnyPageSetup) {
  ClickOn('cSpm');
  // Draws the canvas with the margins switched on, before anything has opened a page setup.
  CanvasView()->grab();
  EXPECT_GT(GetPrintableArea(Data()).Width(), 7);
  EXPECT_EQ(GetPaper().size.y, workspace.Get<JOV_Printer>().GetGeometry().dHeight);
}

TEST_F(MainWindowTest, TurningTheMatAsksAboutTheDesignAndIsUndone) {
  // The box is looked up again by its id after each step, so the test does not depend on the same
  // object living through the turn and the undo.
  const int64_t id = AddBox(1, 1, 4, 1)->GetObjectId();
  const JOV_VektGuidelineList& guides = Page().GetGuides();
  Page().GetGuides().Add({.kind = JOV_VektGuideline::kHorizontal, .y = 2});  // below the box
  // This answer calls the whole command off: the mat stays vertical, and only the second try turns
  // it.
  Answer('not!');
  ChooseMenuItem('mMoH');
  EXPECT_EQ(Data().GetOrientation(), JOV_VektData::kVertical);
  Answer('ok  ');
  ChooseMenuItem('mMoH');
  EXPECT_NEAR(Page().FindObjectById(id)->GetSize().y, 4, 1e-9);
  ASSERT_TRUE(guides.GetHorizontals().empty() && guides.GetVerticals().size() == 1);
  // Guides are kept in inches and bounds in units of 1/96 inch, hence the division. The box
  // reaches from y 1 to y 2, so the guide at 2 lies along its lower edge, which the turn makes the
  // right edge.
  EXPECT_NEAR(guides.GetVerticals()[0]->x, Page().FindObjectById(id)->GetBounds().right / 96, 1e-9);
  ChooseMenuItem('undV');
  EXPECT_EQ(guides.GetHorizontals().at(0)->y, 2);
  EXPECT_TRUE(MenuItem('mMoV')->isChecked());
  EXPECT_NEAR(Page().FindObjectById(id)->GetSize().x, 4, 1e-9);
}

TEST_F(MainWindowTest, PreferencesChangeOnlyWithOkAndAreSavedAtOnce) {
  // Flips two options, types a new arrow step and closes the dialog with the given answer. Had the
  // cancelled first run kept its flips, the second run would flip them back and the checks on the
  // saved values would fail.
  const auto change = [&](long answer) {
    Later([&, answer] {
      ClickOn('cMvs');
      QApplication::activeModalWidget()->findChild<QTabWidget*>()->setCurrentIndex(1);
      ClickOn('cFpr');
      TypeInto('eArr', "12.7");
      ClickOn(answer);
    });
    ChooseMenuItem('pref');
  };
  change('not!');
  EXPECT_TRUE(workspace.GetSettings().keep_mat_visible);
  change('ok  ');
  // A separate object loads the stored values, so what the workspace holds in memory cannot hide a
  // missing save.
  JOV_VektAppSettings saved;
  saved.LoadAll();
  EXPECT_FALSE(saved.keep_mat_visible);
  EXPECT_TRUE(saved.keep_proportions_free_transform);
  // The field takes millimetres and the setting holds inches: 12.7 / 25.4 is 0.5.
  EXPECT_DOUBLE_EQ(saved.arrow_key_increment, 0.5);
  EXPECT_EQ(saved.nudge_increment, 0.01);
}

TEST_F(MainWindowTest, SelectsWhatHasTheSameFill) {
  JOV_VektObject* boxes[3];
  for (int i = 0; i < 3; ++i) {
    boxes[i] = AddBox(i, 1, 0.5, 0.5);
    boxes[i]->SetFillType(FillType::kColor);
    boxes[i]->SetFillColor(i == 1 ? JOV_Color::kBlue : JOV_Color::kRed);
  }
  // As in an imported drawing.
  JOV_VektObject* layer = Page().AddObject(std::make_unique<JOV_VektObjectGroupFolder>());
  // RemoveFromParent hands the object over to its new parent, so the pointers in boxes stay good
  // through all the regrouping below.
  for (JOV_VektObject* box : {boxes[0], boxes[1]}) layer->AddChild(box->RemoveFromParent());
  Select({boxes[2]});
  ChooseMenuItem('mSsf');
  EXPECT_THAT(Selection().GetObjects(), testing::UnorderedElementsAre(boxes[0], boxes[2]));

  for (int i = 0; i < 3; ++i) {
    JOV_VektPatternFill pattern;
    // All three boxes now have the same fill type and differ only in the width of the pattern, so
    // comparing types alone would wrongly take the second box.
    pattern.m_fWidth = i == 1 ? 2 : 1;
    boxes[i]->SetFillType(FillType::kPattern);
    boxes[i]->SetPatternFill(&pattern);
  }
  Select({boxes[2]});
  ChooseMenuItem('mSsf');
  EXPECT_THAT(Selection().GetObjects(), testing::UnorderedElementsAre(boxes[0], boxes[2]));

  // Who has gone into a group means what lies in groups.
  for (const auto& members : {std::vector{boxes[0], boxes[1]}, {boxes[2]}}) {
    JOV_VektObject* group = Page().AddObject(std::make_unique<JOV_VektObjectGroup>());
    for (JOV_VektObject* box : members) group->AddChild(box->RemoveFromParent());
  }
  // The starting box lies inside a group, so the match in the other group is taken by itself and
  // neither group is selected.
  Select({boxes[2]});
  ChooseMenuItem('mSsf');
  EXPECT_THAT(Selection().GetObjects(), testing::UnorderedElementsAre(boxes[0], boxes[2]));

  // Beside a loose one all of its look are meant, but the halves of a clip stay together.
  JOV_VektObject* loose = Page().AddObject(boxes[2]->Clone());
  // The group of the third box holds nothing but matches and is taken whole. The first box shares
  // its group with one that differs, so it is taken alone.
  Select({loose});
  ChooseMenuItem('mSsf');
  EXPECT_THAT(Selection().GetObjects(),
              testing::UnorderedElementsAre(boxes[0], boxes[2]->GetParent(), loose));
  // Nothing of a hidden group is seen, whatever is shown in it.
  boxes[0]->GetParent()->SetVisible(false);
  // The box itself counts as visible, so only its hidden group can keep it out.
  boxes[0]->SetVisible(true);
  Select({loose});
  ChooseMenuItem('mSsf');
  EXPECT_THAT(Selection().GetObjects(),
              testing::UnorderedElementsAre(boxes[2]->GetParent(), loose));
  boxes[0]->GetParent()->SetVisible(true);
  // As a clip the group may not be split, and its second box does not match, so neither the group
  // nor the first box is taken.
  boxes[0]->GetParent()->SetClipType(JOV_VektObject::kClipPath);
  Select({loose});
  ChooseMenuItem('mSsf');
  EXPECT_THAT(Selection().GetObjects(),
              testing::UnorderedElementsAre(boxes[2]->GetParent(), loose));
}

TEST_F(MainWindowTest, TakesNoPicturesByAFillThatIsntSeen) {
  // The last two are a clipped picture and its frame.
  JOV_VektObject* boxes[4];
  for (int i = 0; i < 4; ++i) {
    boxes[i] = AddBox(i, 1, 0.5, 0.5);
    boxes[i]->SetStrokeType(i == 1 ? StrokeType::kColor : StrokeType::kNone);
  }
  boxes[1]->SetFillColor(JOV_Color::kRed);
  JOV_VektObject* group = Page().AddObject(std::make_unique<JOV_VektObjectGroup>());
  JOV_VektObject* clip = group->AddChild(std::make_unique<JOV_VektObjectGroup>());
  JOV_VektObject* pictures[3];
  for (JOV_VektObject*& picture : pictures)
    picture = Page().AddObject(std::make_unique<JOV_VektObjectImage>());
  for (JOV_VektObject* member : {boxes[0], boxes[1], pictures[0]})
    group->AddChild(member->RemoveFromParent());
  for (JOV_VektObject* member : {pictures[1], boxes[3]}) clip->AddChild(member->RemoveFromParent());
  clip->SetClipType(JOV_VektObject::kClipPath);
  // Cloned only after the clip has both its members, so the copy also has the picture as child 0
  // and the frame as child 1.
  JOV_VektObject* sticker = Page().AddObject(clip->Clone());
  const auto select = [this](JOV_VektObject* object, long command) {
    Select({object});
    ChooseMenuItem(command);
    return Selection().GetObjects();
  };
  using testing::UnorderedElementsAre;
  // The second box is left out for its red fill, the pictures and the clip's frame although their
  // fill would match.
  EXPECT_THAT(select(boxes[2], 'mSsf'), UnorderedElementsAre(boxes[0], boxes[2]));
  for (JOV_VektObject* frame : {boxes[3], sticker->GetChild(1)})
    frame->SetCutDrawType(CutDrawType::kPrintCutPrint);
  EXPECT_THAT(select(boxes[2], 'mSss'), UnorderedElementsAre(boxes[0], boxes[2]));
  // Unless one of them asks for the others.
  EXPECT_THAT(select(pictures[0], 'mSsf'), testing::IsSupersetOf({pictures[0], pictures[1]}));
  EXPECT_THAT(select(pictures[2], 'mSsf'), UnorderedElementsAre(boxes[2], pictures[2], sticker))
      << "a loose one takes none out of its group";
}

}  // namespace
