/*
 * Drives a drawn control with real and synthetic Qt events and compares the strings that its
 * handlers note with the expected order. The rule behind most cases is that a press or key the
 * control accepted gets one matching end, even if the focus goes, a modal window opens or the
 * control is hidden before the real release. Other cases cover the pale look when disabled, the
 * pointer's shape, and keys, composed text, modifiers and the wheel. The fixture's window must be
 * in front and the pad focused before events are sent.
 */
#include "ui/drawn_control.h"

#include <gmock/gmock.h>

#include "ui/user.h"

using testing::ElementsAre;

namespace {

/// Notes what it hears, as the pads do that move a machine's head.
class Pad : public JOV_DrawnControl {
 public:
  std::vector<std::string> events;
  // Runs inside the mouse handler, so a test can open a modal window while the press is still
  // being handled.
  std::function<void()> onPress;

  void Render(JOV_GfxContext2d& context) override { context.Erase(0); }
  void OnMouseDown(const JOV_MouseEvent&) override {
    events.push_back("down");
    if (onPress) onPress();
  }
  void OnMouseUp(const JOV_MouseEvent& event) override {
    events.push_back("up " + std::to_string(event.x));
  }
  void OnContextMenu(long, long) override { events.push_back("menu"); }
  // Accepts the left arrow and refuses other keys; the check in OnKeyUp then fails if the release
  // of a refused key gets through.
  bool OnKeyDown(const JOV_KeyEvent& event) override {
    if (event.nKey != JOV_KeyEvent::kLeft) return false;
    events.push_back("key");
    return true;
  }
  void OnKeyUp(const JOV_KeyEvent& event) override {
    EXPECT_EQ(event.nKey, JOV_KeyEvent::kLeft);
    events.push_back("key up");
  }
};

struct DrawnControl : testing::Test {
  DrawnControl() {
    window.CreateWindow({0, 0, 400, 300}, JOV_Dialog::kShown);
    pad.Create(window, 'pad ', {10, 10, 110, 110});
    view = ViewOf(window, 'pad ');
    // Lets the view hold the keyboard focus, so that clearFocus() later has something to take
    // away.
    view->setFocusPolicy(Qt::StrongFocus);
    window.BringToFront();
    pad.SetFocus();
  }
  // Delivers the event straight to the view and returns when it has been handled. Building it by
  // hand allows the auto-repeat flag to be set.
  void SendKey(QEvent::Type type, Qt::Key key, bool repeated = false) {
    QKeyEvent event(type, key, Qt::NoModifier, {}, repeated);
    QApplication::sendEvent(view, &event);
  }

  JOV_Dialog window;
  Pad pad;
  QWidget* view;
};

}  // namespace

TEST_F(DrawnControl, HearsOfTheEndOfEveryKeyItTook) {
  SendKey(QEvent::KeyPress, Qt::Key_Left);
  SendKey(QEvent::KeyRelease, Qt::Key_Left, true);  // so a desktop repeats a key that is held
  SendKey(QEvent::KeyPress, Qt::Key_Left, true);
  SendKey(QEvent::KeyRelease, Qt::Key_Left);
  SendKey(QEvent::KeyPress, Qt::Key_Right);
  SendKey(QEvent::KeyRelease, Qt::Key_Right);
  // Two presses, one of them a repeat, but a single end: the release marked as a repeat is
  // dropped, and Right leaves no trace because it was refused.
  EXPECT_THAT(pad.events, ElementsAre("key", "key", "key up"));
}

TEST_F(DrawnControl, HearsOfReleasesThatHappenElsewhere) {
  SendKey(QEvent::KeyPress, Qt::Key_Left);
  view->clearFocus();
  // Losing the focus has already ended the key, so the real release must not add a second "key
  // up".
  SendKey(QEvent::KeyRelease, Qt::Key_Left);
  EXPECT_THAT(pad.events, ElementsAre("key", "key up"));

  pad.events.clear();
  pad.onPress = [&] {
    JOV_Dialog error;
    error.CreateWindow({0, 0, 100, 100}, JOV_Dialog::kCloseBox, &window);
    Later([&] {
      // The end must come before the modal window runs its events, not after it closes. It carries
      // 20, the place of the press, as no later position is known yet.
      EXPECT_THAT(pad.events, ElementsAre("down", "up 20"));
      error.EndModal('ok  ');
    });
    error.RunModal();
  };
  QTest::mousePress(view, Qt::LeftButton, {}, {20, 20});
  // This release at 30 belongs to a press that is already over, so the list stays as it was.
  QTest::mouseRelease(view, Qt::LeftButton, {}, {30, 30});
  EXPECT_THAT(pad.events, ElementsAre("down", "up 20"));

  pad.events.clear();
  pad.onPress = nullptr;
  QTest::mousePress(view, Qt::RightButton, {}, {40, 40});
  // The menu request comes while the right button is down. The pad first hears "up 40" and then
  // "menu", so a menu never opens over a press that is still running.
  QContextMenuEvent menu(QContextMenuEvent::Mouse, {40, 40}, {40, 40});
  QApplication::sendEvent(view, &menu);
  EXPECT_THAT(pad.events, ElementsAre("down", "up 40", "menu"));
  QTest::mouseRelease(view, Qt::RightButton, {}, {40, 40});
}

TEST_F(DrawnControl, HearsOfOneButtonAtATimeAndOfNoneAtTheSide) {
  // To the window, as a desktop does it: a right press asks for the menu, too.
  QWindow* native = view->window()->windowHandle();
  const QPoint at = view->mapTo(view->window(), QPoint(20, 20));
  const auto press = [&](Qt::MouseButton button) { QTest::mousePress(native, button, {}, at); };
  const auto release = [&](Qt::MouseButton button) { QTest::mouseRelease(native, button, {}, at); };
  press(Qt::BackButton);
  press(Qt::LeftButton);
  press(Qt::RightButton);
  release(Qt::RightButton);
  release(Qt::BackButton);
  // Back is not reported at all. Left starts a press, and while it lasts the right button brings
  // neither a second "down" nor a menu; the two releases don't end it either, as it waits for that
  // of the left button.
  EXPECT_THAT(pad.events, ElementsAre("down"));
  release(Qt::LeftButton);
  press(Qt::RightButton);
  EXPECT_THAT(pad.events, ElementsAre("down", "up 20", "down", "up 20", "menu"));
  release(Qt::RightButton);
}

TEST_F(DrawnControl, IsReleasedWhenItGoesOutOfUse) {
  view->setFocusPolicy(Qt::NoFocus);  // else losing that would tell
  // Each way takes the pad out of use with the button still down, and the press must end at its
  // last place, 50.
  const std::function<void()> ways[] = {
      [&] { pad.Enable(false); },
      [&] { pad.Show(false); },
      [&] { window.Hide(); },
      [&] {
        JOV_Dialog error;
        error.CreateWindow({0, 0, 100, 100}, JOV_Dialog::kCloseBox, &window);
        // Posted before RunModal, whose loop runs it; otherwise nothing would close the window.
        platform::PostToMain([&] { error.EndModal(0); });
        error.RunModal();
      },
  };
  for (const auto& leave : ways) {
    pad.events.clear();
    QTest::mousePress(view, Qt::LeftButton, {}, {50, 50});
    leave();
    EXPECT_THAT(pad.events, ElementsAre("down", "up 50"));
    // Undoes whichever way was taken, so that the next round starts with a pad that can be
    // pressed.
    pad.Enable(true);
    pad.Show(true);
    window.Show(true);
  }
}

TEST_F(DrawnControl, IsPaleWhileItIsDisabled) {
  // Pad paints itself with colour 0, so the sample is dark while enabled. Disabled, it must lie
  // between that and the window's background, which shows that the drawing is faded and not gone.
  const auto color = [&] { return view->grab().toImage().pixelColor(50, 50); };
  const QColor clear = color();
  pad.Enable(false);
  const QColor pale = color();
  EXPECT_GT(pale.red(), clear.red());
  EXPECT_LT(pale.red(), view->palette().color(QPalette::Window).red());
}

TEST_F(DrawnControl, ShowsItsPointer) {
  pad.SetCursor({.nKind = JOV_Cursor::kCross});
  EXPECT_EQ(view->cursor().shape(), Qt::CrossCursor);
  pad.SetCursor({.sPicture = "zoomin", .nHotX = 8, .nHotY = 8});
  EXPECT_EQ(view->cursor().hotSpot(), QPoint(8, 8));
  pad.SetCursor({});
  EXPECT_EQ(view->cursor().shape(), Qt::ArrowCursor);
}

TEST(DrawnControlKeys, TabBackspaceModifiersAndComposedTextReachTheControl) {
  struct Editor : Pad {
    bool OnKeyDown(const JOV_KeyEvent& event) override {
      if (event.nKey == JOV_KeyEvent::kOther) return false;
      events.push_back(event.nKey == JOV_KeyEvent::kTab         ? "tab"
                       : event.nKey == JOV_KeyEvent::kBackspace ? "backspace"
                                                                : "another");
      return true;
    }
    // Replaces the check in Pad, which would fail for the release of Tab or Backspace.
    void OnKeyUp(const JOV_KeyEvent&) override {}
    void OnModifiersChanged(unsigned held) override { events.push_back(std::to_string(held)); }
    void OnTextInput(const std::string& text) override { events.push_back(text); }
    bool OnWheel(const JOV_WheelEvent& event) override {
      events.push_back(event.dy == -1 ? "wheel" : "another");
      return true;
    }
  } editor;
  JOV_Dialog window;
  window.CreateWindow({0, 0, 400, 300}, JOV_Dialog::kShown);
  editor.Create(window, 'edit', {10, 10, 110, 110});
  QWidget* view = ViewOf(window, 'edit');
  view->setFocusPolicy(Qt::StrongFocus);
  QApplication::setActiveWindow(view->window());
  editor.SetFocus();

  QTest::keyClick(view, Qt::Key_Tab);
  QTest::keyClick(view, Qt::Key_Backspace);
  QInputMethodEvent composed;
  composed.setCommitString(u"é"_qs);
  QApplication::sendEvent(view, &composed);
  TurnWheel(view);
  QTest::keyPress(view, Qt::Key_Alt);
  view->clearFocus();
  // "4" is Alt being held. The "0" comes from losing the focus, since no release of Alt was sent.
  EXPECT_THAT(editor.events, ElementsAre("tab", "backspace", "é", "wheel", "4", "0"));

  // With Shift held, keyboards call Alt Meta.
  editor.events.clear();
  editor.SetFocus();
  for (const QEvent::Type type : {QEvent::KeyPress, QEvent::KeyRelease}) {
    QKeyEvent alt(type, Qt::Key_Meta, Qt::ShiftModifier, 64, 0xFFE7, 0);
    QApplication::sendEvent(view, &alt);
  }
  // The press gives 5, which is Alt's 4 plus 1 for Shift, and the release leaves the 1.
  EXPECT_THAT(editor.events, ElementsAre("5", "1"));
}

// A window that closes above the pointer leaves its own shape there.
TEST_F(DrawnControl, ShowsItsPointerAfterAnotherWindowWasAboveIt) {
  pad.SetCursor({JOV_Cursor::kMove});
  QWindow* native = view->window()->windowHandle();
  // Puts the wrong shape on the native window behind the view's back; the mouse move that follows
  // has to bring the pad's own shape back.
  native->setCursor(Qt::ArrowCursor);
  QMouseEvent move(QEvent::MouseMove, QPointF(21, 20), view->mapToGlobal(QPointF(21, 20)),
                   Qt::NoButton, Qt::NoButton, Qt::NoModifier);
  QApplication::sendEvent(view, &move);
  EXPECT_EQ(native->cursor().shape(), Qt::SizeAllCursor);
}
