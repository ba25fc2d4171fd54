/*
 * Runs windows built from forms, and some built in code, and checks how data, commands, focus,
 * closing, popups, panes and dropped files behave. DoModal blocks until the dialog ends, so the
 * user's part is queued before it with Later and runs inside its loop, where something has to end
 * the dialog. OrderDialog copies its members to the fields in UpdateControls and back in
 * UpdateData, and notes commands and finished edits in events, so that tests can compare their
 * order.
 */
#include "ui/dialog.h"

#include <QLineEdit>
#include <QMimeData>
#include <QScrollArea>

#include <gmock/gmock.h>

#include "support/test_home.h"
#include "ui/controls/edit_box.h"
#include "ui/controls/text_view_box.h"
#include "ui/native/form_loader.h"
#include "ui/user.h"

using testing::ElementsAre;

namespace {

class OrderDialog : public JOV_Dialog {
 public:
  JOV_String name = "Sign";
  long copies = 1;
  bool accepts = true;
  std::vector<std::string> events;
  std::function<void(long)> onCommand;

  // Appends the id's four characters, highest byte first, so 'copy' becomes "edited copy" and the
  // blanks of 'ok  ' are kept.
  void Note(std::string event, long id) {
    for (int shift = 24; shift >= 0; shift -= 8) event += char(id >> shift);
    events.push_back(std::move(event));
  }

  void UpdateControls() override {
    m_Name.SetText(name);
    m_Copies.SetInt(copies);
  }
  bool UpdateData() override {
    name = m_Name.GetText();
    copies = m_Copies.GetInt();
    return accepts;
  }
  bool OnCommand(long id) override {
    Note("command ", id);
    // False leaves the command to the dialog's own handling, by which 'ok  ' and 'not!' end it.
    if (!onCommand) return false;
    // The handler may delete this dialog and onCommand with it, so a copy runs, and nothing of the
    // dialog is touched afterwards.
    const auto handler = onCommand;
    handler(id);
    return true;
  }
  void OnEditEnd(long id) override { Note("edited ", id); }

  JOV_ControlEditBox m_Name{this, 'name'};
  JOV_ControlEditBox m_Copies{this, 'copy'};
};

const std::string kOrderForm = TEST_FORM("order");
const char* const kOrder = kOrderForm.c_str();

}  // namespace

TEST(Dialog, GivesBackWhatTheUserConfirmed) {
  OrderDialog dialog;
  Later([&] {
    EXPECT_TRUE(dialog.IsVisible());
    EXPECT_TRUE(dialog.IsModal());
    Type(dialog, 'name', "Door");
    Type(dialog, 'copy', "12");
    dialog.accepts = false;
    Click(dialog, 'ok  ');
    EXPECT_TRUE(dialog.IsVisible()) << "the data was refused";
    dialog.accepts = true;
    Click(dialog, 'ok  ');
  });
  EXPECT_EQ(dialog.DoModal(kOrder), 'ok  ');
  EXPECT_EQ(dialog.name, "Door");
  EXPECT_EQ(dialog.copies, 12);
  EXPECT_FALSE(dialog.IsVisible());
  EXPECT_EQ(dialog.m_Name.GetText(), "Door");
}

TEST(Dialog, OpensOverItsOwnerWithTheFirstTextSelected) {
  OrderDialog owner;
  owner.CreateModeless(kOrder);
  owner.SetRect({100, 100, 700, 500});
  owner.Show(true);
  OrderDialog dialog;
  Later([&] {
    JOV_Rect<long> rect;
    dialog.GetRect(rect);
    // The owner's middle is (100 + 700) / 2 = 400 and (100 + 500) / 2 = 300; an odd size may be
    // off by one.
    EXPECT_NEAR((rect.left + rect.right) / 2, 400, 1);
    EXPECT_NEAR((rect.top + rect.bottom) / 2, 300, 1);
    QTest::keyClick(dialog.GetImpl()->View()->focusWidget(), Qt::Key_X);
    EXPECT_EQ(dialog.m_Name.GetText(), "x");
    dialog.EndModal('ok  ');
  });
  dialog.DoModal(kOrder, &owner);
}

TEST(Dialog, LeavesTheKeysToItsOwnerWhereTheDesktopGivesThemToNobody) {
  OrderDialog owner, dialog;
  owner.CreateModeless(kOrder);
  owner.Show(true);
  Later([&] {
    // Leaves no window active, so that closing the dialog has to hand activation to its owner
    // itself.
    QApplication::setActiveWindow(nullptr);
    dialog.EndModal('ok  ');
  });
  dialog.DoModal(kOrder, &owner);
  EXPECT_EQ(QApplication::activeWindow(), owner.GetImpl()->View());
}

TEST(Dialog, GivesTheKeysToTheFirstFieldThatIsTypedIn) {
  OrderDialog dialog;
  ASSERT_TRUE(dialog.CreateModeless("JOVNS_VektObjectMoveWindowController"));
  auto* field = qobject_cast<QLineEdit*>(ViewOf(dialog, 'eOmx'));
  // Set before the window is shown, since showing it is what selects the text.
  field->setText("1.00 in");
  dialog.Show(true);
  EXPECT_EQ(dialog.GetImpl()->View()->focusWidget(), field) << "and not to the list before it";
  EXPECT_EQ(field->selectedText(), "1.00 in");
}

TEST(Dialog, ComesBackWhereItWasLeft) {
  OrderDialog dialog;
  ASSERT_TRUE(dialog.CreateModeless(kOrder));
  QWidget* window = dialog.GetImpl()->View();
  // The first round moves the window, and the second must find it there again although a false
  // move came in between.
  for (const bool first : {true, false}) {
    platform::PostToMain([&] {
      if (first) window->move(30, 40);
      EXPECT_EQ(window->pos(), QPoint(30, 40));
      dialog.EndModal('ok  ');
    });
    dialog.RunModal();
    // Some desktops put the hidden window elsewhere.
    window->windowHandle()->setPosition(30, 3);
    QMoveEvent moved({30, 3}, {30, 40});
    QCoreApplication::sendEvent(window->windowHandle(), &moved);
  }
  dialog.Show(true);
  EXPECT_EQ(window->pos(), QPoint(30, 40)) << "also when it isn't modal";
  dialog.Hide();
  // A position set by the program while the window is hidden replaces the remembered one. It is
  // compared with geometry(), which leaves out the frame that pos() includes.
  dialog.SetPos(70, 80);
  dialog.Show(true);
  EXPECT_EQ(window->geometry().topLeft(), QPoint(70, 80)) << "where it was put meanwhile";
}

TEST(Dialog, ReturnPressesTheButtonThatTheFormNames) {
  OrderDialog dialog;
  ASSERT_TRUE(dialog.CreateModeless("JOVNS_VektImageMissingWindowController"));
  dialog.Show(true);
  QTest::keyClick(dialog.GetImpl()->View(), Qt::Key_Return);
  EXPECT_THAT(dialog.events, ElementsAre("command bRep"));
}

TEST(Dialog, ReturnEscapeAndCloseBoxEndIt) {
  // Runs a fresh dialog through one action and gives back its code. The close callback has to come
  // with each code but 0, which is what the close box yields.
  const auto run = [](std::function<void(OrderDialog&)> action) {
    OrderDialog dialog;
    bool closed = false;
    Later([&] { action(dialog); });
    const long result = dialog.DoModal(kOrder, nullptr, [&](JOV_Dialog*) { closed = true; });
    EXPECT_EQ(closed, result != 0);
    return result;
  };
  EXPECT_EQ(run([](auto& dialog) { PressKey(dialog, Qt::Key_Return); }), 'ok  ');
  EXPECT_EQ(run([](auto& dialog) { PressKey(dialog, Qt::Key_Escape); }), 'not!');
  EXPECT_EQ(run([](auto& dialog) { dialog.GetImpl()->View()->close(); }), 0);
  EXPECT_EQ(run([](auto& dialog) {
              // Stops after 20 steps, so a button that can't be reached fails the test rather than
              // hanging it.
              for (int i = 0; i < 20 && !ViewOf(dialog, 'not!')->hasFocus(); ++i)
                PressKey(dialog, Qt::Key_Tab);
              PressKey(dialog, Qt::Key_Return);
            }),
            'not!')
      << "Return presses the button that Tab has come to";
  EXPECT_EQ(run([](auto& dialog) {
              ViewOf(dialog, 'not!')->setFocus();
              PressKey(dialog, Qt::Key_Return);
            }),
            'ok  ')
      << "but not one whose focus isn't shown";
}

TEST(Dialog, EscapeClosesAPanelAsItsCloseBoxDoes) {
  struct Panel : OrderDialog {
    // Refuses the first request without asking the base class and passes the second on to it.
    bool OnClose() override { return ++closes > 1 && OrderDialog::OnClose(); }
    int closes = 0;
  } panel;
  ASSERT_TRUE(panel.CreateModeless(TEST_FORM("panel")));
  panel.Show(true);
  QTest::keyClick(panel.GetImpl()->View(), Qt::Key_Escape);
  EXPECT_EQ(panel.closes, 1);
  panel.Show(true);
  panel.GetImpl()->View()->close();
  EXPECT_EQ(panel.closes, 2);
  EXPECT_FALSE(panel.IsVisible());
}

TEST(Dialog, ButtonsAndEscapeCloseWindowsThatAreNotModalToo) {
  OrderDialog window;
  window.CreateModeless(kOrder);
  window.Show(true);
  window.accepts = false;
  Click(window, 'ok  ');
  EXPECT_TRUE(window.IsVisible());
  PressKey(window, Qt::Key_Escape);
  EXPECT_FALSE(window.IsVisible());
  EXPECT_EQ(window.GetResult(), 'not!');
}

TEST(Dialog, WithoutFormShowsNothing) {
  OrderDialog dialog;
  // The code -1 tells a window that could not be made from one that was closed with 0.
  EXPECT_EQ(dialog.DoModal("JOVNS_NoSuchController"), -1);
  EXPECT_FALSE(dialog.CreateModeless("JOVNS_NoSuchController"));
  EXPECT_FALSE(dialog.CreateChild("JOVNS_NoSuchController"));
  EXPECT_FALSE(dialog.IsVisible());
  EXPECT_EQ(dialog.RunModal(), -1);
}

TEST(Dialog, NestedRunsEndInAnyOrderWithTheirOwnCodes) {
  std::vector<int> order = {0, 1, 2};
  do {
    OrderDialog dialogs[3];
    long results[3] = {};
    // Each level queues the next and then blocks in its own DoModal, so open(3) runs inside all
    // three loops and ends them in the current order. The calls can still return only from the
    // innermost outwards: with the order 0, 1, 2, dialog 0 has to keep its code until the other
    // two are done.
    std::function<void(int)> open = [&](int i) {
      if (i == 3) {
        // The digit is the lowest byte of the code, so 'end0' + 2 is 'end2'.
        for (int which : order) dialogs[which].EndModal('end0' + which);
        return;
      }
      Later([&, i] { open(i + 1); });
      results[i] = dialogs[i].DoModal(kOrder);
    };
    open(0);
    EXPECT_THAT(results, ElementsAre('end0', 'end1', 'end2'));
  } while (std::next_permutation(order.begin(), order.end()));
}

TEST(Dialog, TheWindowIsGoneBeforeTheCloseEventAndThatComesBeforeTheResult) {
  OrderDialog dialog;
  int step = 0;
  Later([&] { dialog.EndModal('ok  '); });
  const long result = dialog.DoModal(kOrder, nullptr, [&](JOV_Dialog* ended) {
    EXPECT_EQ(ended, &dialog);
    EXPECT_FALSE(dialog.IsVisible());
    EXPECT_FALSE(dialog.IsModal());
    EXPECT_EQ(dialog.GetResult(), 'ok  ');
    EXPECT_EQ(++step, 1);
  });
  EXPECT_EQ(++step, 2);
  EXPECT_EQ(result, 'ok  ');
}

TEST(Dialog, MayBeDeletedInItsOwnEvents) {
  // Deleted while its command is handled and DoModal is still on the stack, which then returns 0.
  auto* by_command = new OrderDialog;
  by_command->onCommand = [&](long) { delete by_command; };
  Later([&] { Click(*by_command, 'prev'); });
  EXPECT_EQ(by_command->DoModal(kOrder), 0);

  // By the time of the close callback the result stands, so it comes back although the dialog is
  // gone.
  auto* by_close = new OrderDialog;
  Later([&] { PressKey(*by_close, Qt::Key_Return); });
  EXPECT_EQ(by_close->DoModal(kOrder, nullptr, [](JOV_Dialog* ended) { delete ended; }), 'ok  ');

  auto* by_outer = new OrderDialog;
  OrderDialog inner;
  // Deletes the outer dialog from within the inner one's loop. The inner run goes on to its own
  // code even though its owner is gone, and only then does the outer DoModal return, with 0.
  by_outer->onCommand = [&](long) {
    Later([&] {
      delete by_outer;
      inner.EndModal('in  ');
    });
    EXPECT_EQ(inner.DoModal(kOrder, by_outer), 'in  ');
  };
  Later([&] { Click(*by_outer, 'prev'); });
  EXPECT_EQ(by_outer->DoModal(kOrder), 0);
}

TEST(Dialog, EndedWhileItIsFilledNeverAppears) {
  struct Hasty : OrderDialog {
    // Ends the run before its loop has begun; if that were forgotten, DoModal would never return,
    // as nothing else ends it.
    void UpdateControls() override { EndModal('not!'); }
  } dialog;
  EXPECT_EQ(dialog.DoModal(kOrder), 'not!');
}

TEST(Dialog, TabGoesToTheFieldThatAnEditBringsIntoUse) {
  struct Unfolding : OrderDialog {
    void UpdateControls() override { m_Copies.Enable(false); }
    void OnEditEnd(long id) override {
      OrderDialog::OnEditEnd(id);
      // The edit has to be reported before Tab looks for the next field; otherwise 'copy' would
      // still be disabled and be skipped.
      m_Copies.Enable(m_Name.GetText() == "A");
    }
  } dialog;
  Later([&] {
    const QWidget* window = dialog.GetImpl()->View();
    Type(dialog, 'name', "A");
    PressKey(dialog, Qt::Key_Tab);
    EXPECT_EQ(window->focusWidget(), ViewOf(dialog, 'copy'));
    PressKey(dialog, Qt::Key_Backtab);
    EXPECT_EQ(window->focusWidget(), ViewOf(dialog, 'name'));
    PressKey(dialog, Qt::Key_Tab);
    EXPECT_THAT(dialog.events, ElementsAre("edited name")) << "the others were only passed";

    Type(dialog, 'name', "B");
    PressKey(dialog, Qt::Key_Tab);
    EXPECT_NE(window->focusWidget(), ViewOf(dialog, 'copy'));
    EXPECT_NE(window->focusWidget(), ViewOf(dialog, 'name'));
    dialog.EndModal(0);
  });
  dialog.DoModal(kOrder);
}

TEST(Dialog, ReportsEachEditOnceAndBeforeTheNextCommand) {
  OrderDialog dialog;
  Later([&] {
    Click(dialog, 'copy');  // from field to field without a change
    Click(dialog, 'name');
    EXPECT_THAT(dialog.events, ElementsAre());

    Type(dialog, 'name', "A");
    PressKey(dialog, Qt::Key_Tab);
    Type(dialog, 'copy', "2");
    // The click ends the edit in 'copy' first, but the button doesn't take the focus, and the
    // second click has no new edit to report.
    Click(dialog, 'prev');
    EXPECT_EQ(dialog.GetImpl()->View()->focusWidget(), ViewOf(dialog, 'copy'));
    Click(dialog, 'prev');
    EXPECT_THAT(dialog.events,
                ElementsAre("edited name", "edited copy", "command prev", "command prev"));

    dialog.events.clear();
    Type(dialog, 'copy', "3");
    PressKey(dialog, Qt::Key_Return);
  });
  dialog.DoModal(kOrder);
  EXPECT_THAT(dialog.events, ElementsAre("edited copy", "command ok  "));

  dialog.events.clear();
  Later([&] {
    Type(dialog, 'copy', "4");
    // Cancelling drops the unfinished edit without reporting it.
    Click(dialog, 'not!');
  });
  dialog.DoModal(kOrder);
  EXPECT_THAT(dialog.events, ElementsAre("command not!"));
}

namespace {

// Ends its run with whatever command arrives. Its field has the id 'name', just as one in
// OrderDialog has, which shows whether lookups keep the two apart.
struct AddressPane : JOV_Dialog {
  bool OnCommand(long id) override {
    EndModal(id);
    return true;
  }
  JOV_ControlEditBox m_Street{this, 'name'};
};

}  // namespace

TEST(Dialog, AnEditThatEndsItIsTheLastThingItReports) {
  struct Search : OrderDialog {
    // Notes nothing itself, so an empty events list proves that no command came after the edit.
    void OnEditEnd(long) override { EndModal('find'); }
  } dialog;
  // Both ways would give 'ok  ' if the code set first didn't stand.
  const std::function<void()> ways[] = {[&] { PressKey(dialog, Qt::Key_Return); },
                                        [&] { Click(dialog, 'ok  '); }};
  for (const auto& finish : ways) {
    Later([&] {
      Type(dialog, 'name', "Door");
      finish();
    });
    EXPECT_EQ(dialog.DoModal(kOrder), 'find');
    EXPECT_EQ(dialog.GetResult(), 'find');
    EXPECT_THAT(dialog.events, ElementsAre());
  }
}

TEST(Dialog, PanesKeepTheirIdsToThemselves) {
  OrderDialog dialog;
  AddressPane pane;
  ASSERT_TRUE(dialog.CreateModeless(kOrder));
  ASSERT_TRUE(pane.CreateChild(TEST_FORM("address"), &dialog, 'plac'));
  EXPECT_EQ(pane.GetParent(), &dialog);
  EXPECT_EQ(pane.GetImpl()->View()->parentWidget(), ViewOf(dialog, 'plac'));

  pane.m_Street.SetText("Main Street");
  EXPECT_EQ(dialog.m_Name.GetText(), "Sign");
  EXPECT_EQ(ViewOf(dialog, 'done'), nullptr);
  EXPECT_NE(ViewOf(dialog, 'name'), ViewOf(pane, 'name'));

  Later([&] { Click(pane, 'done'); });
  EXPECT_EQ(dialog.RunModal(), 'done') << "a pane ends the window it lies in";
}

TEST(Dialog, HighPanesScrollInAScrollArea) {
  JOV_Dialog window;
  window.CreateWindow({0, 0, 300, 200}, JOV_Dialog::kShown);
  auto* area = new QScrollArea(window.GetImpl()->View());
  area->setGeometry(0, 0, 300, 40);
  SetViewId(area, 'area');
  AddressPane first;
  AddressPane second;
  ASSERT_TRUE(first.CreateChild(TEST_FORM("address"), &window, 'area'));
  EXPECT_GT(first.GetHeight(), 40);
  EXPECT_LT(area->viewport()->height(), first.GetHeight());
  // A QScrollArea deletes its old widget when it is given a new one, so the first pane has to be
  // taken out beforehand; its text field working afterwards shows that it lives on, hidden.
  ASSERT_TRUE(second.CreateChild(TEST_FORM("address"), &window, 'area'));
  EXPECT_FALSE(first.IsVisible());
  first.m_Street.SetText("still there");
  EXPECT_EQ(first.m_Street.GetText(), "still there");
}

TEST(Dialog, EnablesEachOfItsControlsByItself) {
  OrderDialog dialog;
  dialog.CreateModeless(kOrder);
  dialog.m_Copies.Enable(false);
  dialog.Enable(false);
  EXPECT_FALSE(dialog.m_Name.IsEnabled());
  EXPECT_FALSE(ViewOf(dialog, 'ok  ')->isEnabled());
  dialog.m_Name.Enable(true);
  EXPECT_TRUE(ViewOf(dialog, 'name')->isEnabled());
  // Enabling the window enables its controls, also the one that was disabled on its own before;
  // that earlier state is not kept.
  dialog.Enable(true);
  EXPECT_TRUE(dialog.m_Copies.IsEnabled());
}

TEST(Dialog, ServesTimersAndQueuedWorkWhileItRunsModally) {
  struct Ticking : OrderDialog {
    void OnTimer(long id) override {
      ASSERT_EQ(id, 7);
      if (++ticks == 3) EndModal('tick');
    }
    int ticks = 0;
  } dialog;
  // Started before there is a window; the ticks have to arrive inside the modal loop, and the
  // third ends it.
  dialog.StartTimer(7, 1);
  EXPECT_EQ(dialog.DoModal(kOrder), 'tick');
}

TEST(Dialog, APopupGoesAwayWithTheNextClickElsewhereAndLeavesItTheClick) {
  struct Panel : OrderDialog {
    void OnPopupClosed() override { ++closed; }
    int closed = 0;
  } panel;
  OrderDialog window;
  window.CreateModeless(kOrder);
  window.Show(true);
  panel.CreateModeless(kOrder, &window);
  panel.ShowAsPopup();
  Click(panel, 'prev');
  EXPECT_TRUE(panel.IsVisible());
  // The same click closes the popup and still presses the button that it hits.
  Click(window, 'prev');
  EXPECT_FALSE(panel.IsVisible());
  EXPECT_EQ(panel.closed, 1);
  EXPECT_THAT(window.events, ElementsAre("command prev"));
  Click(window, 'prev');
  EXPECT_EQ(panel.closed, 1);
  panel.ShowAsPopup();
  PressKey(panel, Qt::Key_Escape);
  EXPECT_FALSE(panel.IsVisible());
  EXPECT_EQ(panel.closed, 2);
  panel.ShowAsPopup();
  // Hiding must also end the watch for clicks elsewhere, or the next one would be reported as
  // closing it.
  panel.Hide();
  Click(window, 'prev');
  EXPECT_EQ(panel.closed, 2) << "the program has closed it";
}

TEST(Dialog, HearsOfDroppedFilesAndOfNothingElse) {
  struct Window : JOV_Dialog {
    void OnDropFile(const JOV_String& path) override { files.push_back(path.Std()); }
    std::vector<std::string> files;
  } window;
  window.CreateWindow({0, 0, 100, 100}, JOV_Dialog::kShown);
  window.AcceptDroppedFiles();
  const QWidget* view = window.GetImpl()->View();
  EXPECT_FALSE(DropFiles(view, {5, 5}, {QUrl("http://shapes.example/star.svg")}));
  EXPECT_THAT(window.files, ElementsAre());
  // Shift asks for a move, but a copy is taken when one is offered, so the other program keeps its
  // files.
  EXPECT_EQ(
      DropFiles(view, {5, 5},
                {QUrl::fromLocalFile("/my designs/Tür.svg"), QUrl::fromLocalFile("/star.png")},
                Qt::CopyAction | Qt::MoveAction, Qt::ShiftModifier),
      Qt::CopyAction);
  EXPECT_THAT(window.files, ElementsAre("/my designs/Tür.svg", "/star.png"));
  window.files.clear();
  // Where just one action is offered, it has to be accepted, or the drop would fail.
  for (const Qt::DropAction only : {Qt::MoveAction, Qt::LinkAction})
    EXPECT_EQ(DropFiles(view, {5, 5}, {QUrl::fromLocalFile("/heart.svg")}, only), only);
  EXPECT_THAT(window.files, ElementsAre("/heart.svg", "/heart.svg"));
}

TEST(Dialog, FieldsLeaveTheWordsOfOtherProgramsWhereTheyAre) {
  JOV_Dialog window;
  window.CreateWindow({0, 0, 300, 200}, JOV_Dialog::kShown);
  window.AcceptDroppedFiles();
  JOV_ControlEditBox field;
  JOV_ControlTextViewBox notes;
  field.Create(window, 'fiel', {10, 10, 110, 40}, "12 mm");
  notes.Create(window, 'note', {10, 50, 210, 140});
  QMimeData words;
  words.setText("42.5");
  // Qt's text fields take dropped text by themselves, and a move would remove it from where it
  // came from, so both have to refuse.
  for (const long id : {'fiel', 'note'})
    EXPECT_FALSE(DropOn(ViewOf(window, id), {20, 10}, words, Qt::CopyAction | Qt::MoveAction));
  EXPECT_EQ(field.GetText(), "12 mm");
  EXPECT_TRUE(notes.GetText().IsEmpty());
}

TEST(Dialog, BuiltInCodeTakesControlsAtTheirPlaces) {
  JOV_Dialog window;
  // Without kShown the window stays hidden. Its rectangle gives a client area of 500 - 100 = 400
  // by 380 - 80 = 300.
  ASSERT_TRUE(window.CreateWindow({100, 80, 500, 380}, JOV_Dialog::kCloseBox));
  EXPECT_FALSE(window.IsVisible());
  JOV_ControlEditBox field;
  ASSERT_TRUE(field.Create(window, 'fiel', {10, 20, 110, 44}, "text"));
  // A control that is bound already turns down a second Create and keeps what it has.
  EXPECT_FALSE(field.Create(window, 'more', {10, 20, 110, 44}));
  EXPECT_EQ(field.GetText(), "text");
  field.SetPos(50, 20);
  JOV_Rect<long> rect;
  field.GetRect(rect);
  EXPECT_EQ(rect, (JOV_Rect<long>{50, 20, 150, 44}));
  window.GetClientRect(rect);
  EXPECT_EQ(rect, (JOV_Rect<long>{0, 0, 400, 300}));
}

TEST(Control, UnboundHasNoEffect) {
  JOV_ControlEditBox field;
  JOV_Rect<long> rect{1, 2, 3, 4};
  field.SetRect({});
  field.GetRect(rect);
  EXPECT_EQ(rect, (JOV_Rect<long>{1, 2, 3, 4}));
  field.SetText("text");
  EXPECT_TRUE(field.GetText().IsEmpty());
  EXPECT_TRUE(field.IsEnabled() && field.IsVisible());
  // Unlike the text, this state is kept without a window.
  field.Enable(false);
  EXPECT_FALSE(field.IsEnabled());

  OrderDialog dialog;
  dialog.CreateModeless(kOrder);
  // Fails as the form has no such view, yet the id is taken over.
  EXPECT_FALSE(dialog.AttachControl('none', field));
  EXPECT_EQ(field.GetId(), 'none');
}
