/*
 * Opens message boxes and answers them with steps queued by Later, since Show blocks until there
 * is an answer. The tests cover the result of each button, of Return, Escape and closing, and how
 * long texts fit. They also check that a box ignores input left over from the window before it,
 * yet still takes the user's next real key or click.
 */
#include "ui/dialogs/message_box.h"

#include <QLabel>
#include <QMenu>
#include <QPushButton>

#include "ui/user.h"

namespace {

using Box = JOV_MessageBoxOptions;

JOV_Dialog& OpenBox() {
  // Starts from the active modal widget, so with two boxes open it gives the newer one. It may
  // only be called while a box is open.
  return JOVNS_Dialog_Impl::Around(QApplication::activeModalWidget())->Dialog();
}

long Ask(unsigned style, std::function<void(JOV_Dialog&)> answer) {
  // Capturing by reference works because Show doesn't return before the answer has run.
  Later([&] { answer(OpenBox()); });
  return Box(nullptr, style).Show("Title", "Text");
}

}  // namespace

TEST(MessageBox, AnswersByButtonReturnAndEscape) {
  // Results go by the role of a button and not by its place: 'No!!' is the middle button of kYesNo
  // but the left one of kYesCancelNo. A lone OK button answers Escape too, and Return means no for
  // kYesNo unless kReturnIsYes is set.
  const struct {
    unsigned style;
    long left, middle, right;  // 0 for a button that isn't there
    long byReturn, byEscape;
  } cases[] = {
      {Box::kOk | Box::kError, 0, 0, 'ok  ', 'ok  ', 'ok  '},
      {Box::kOk | Box::kOkCancel, 0, 0, 'ok  ', 'ok  ', 'ok  '},
      {Box::kOkCancel, 0, 'not!', 'ok  ', 'ok  ', 'not!'},
      {Box::kRetryCancel, 0, 'not!', 'ok  ', 'ok  ', 'not!'},
      {Box::kYesNo | Box::kWarning, 0, 'No!!', 'ok  ', 'No!!', 'No!!'},
      {Box::kYesNo | Box::kReturnIsYes, 0, 'No!!', 'ok  ', 'ok  ', 'No!!'},
      {Box::kYesCancelNo, 'No!!', 'not!', 'ok  ', 'ok  ', 'not!'},
      {Box::kSaveCancelDontSave, 'No!!', 'not!', 'ok  ', 'ok  ', 'not!'},
      {Box::kRetryIgnoreAbort, 'No!!', 'not!', 'ok  ', 'ok  ', 'No!!'},
  };
  for (const auto& c : cases) {
    const long answers[] = {c.left, c.middle, c.right};
    // Adding i changes the last character of the id, so i = 2 turns 'btn1' into 'btn3'.
    for (int i = 0; i < 3; ++i) {
      if (!answers[i]) continue;
      EXPECT_EQ(Ask(c.style, [i](auto& box) { Click(box, 'btn1' + i); }), answers[i]) << c.style;
    }
    EXPECT_EQ(Ask(c.style, [](auto& box) { PressKey(box, Qt::Key_Return); }), c.byReturn);
    EXPECT_EQ(Ask(c.style, [](auto& box) { PressKey(box, Qt::Key_Escape); }), c.byEscape);
    EXPECT_EQ(Ask(c.style, [](auto& box) { box.GetImpl()->View()->close(); }), c.byEscape);
    Ask(c.style, [&](auto& box) {
      for (int i = 0; i < 3; ++i) EXPECT_EQ(ViewOf(box, 'btn1' + i)->isVisible(), answers[i] != 0);
      PressKey(box, Qt::Key_Escape);
    });
  }
}

TEST(MessageBox, IsNotAnsweredByWhatWasMeantForTheWindowBefore) {
  // Sends what a user may still be doing as the box opens: held keys that repeat, presses with a
  // timestamp from long before, and the tail of a double-click on the middle button.
  const auto leave = [](JOV_Dialog& box) {
    QWidget* focus = box.GetImpl()->View()->focusWidget();
    for (const auto& [key, modifiers] : {std::pair(Qt::Key_Return, Qt::NoModifier),
                                         {Qt::Key_Escape, Qt::NoModifier},
                                         {Qt::Key_Space, Qt::NoModifier},
                                         {Qt::Key_C, Qt::AltModifier}}) {
      QTest::simulateEvent(focus, true, key, modifiers, {}, true);
      // So X11 repeats it, and Qt misses that on a busy computer.
      for (const auto type : {QEvent::KeyRelease, QEvent::ShortcutOverride, QEvent::KeyPress}) {
        QKeyEvent event(type, key, modifiers);
        event.setTimestamp(1000);
        QApplication::sendEvent(focus, &event);
      }
      QTest::simulateEvent(focus, false, key, modifiers, {}, false);
    }
    QTest::mouseDClick(ViewOf(box, 'btn2'), Qt::LeftButton);
    QTest::mouseRelease(ViewOf(box, 'btn2'), Qt::LeftButton);
    QTest::qWait(150);  // a letter's button is seen to go down first
  };
  // Also when it is seen again once another question is answered.
  EXPECT_EQ(Ask(Box::kOkCancel,
                [&](auto& box) {
                  leave(box);
                  EXPECT_TRUE(box.IsModal());
                  EXPECT_EQ(Ask(Box::kYesNo, [](auto& next) { Click(next, 'btn2'); }), 'No!!');
                  leave(box);
                  EXPECT_TRUE(box.IsModal());
                  // A fresh Alt+C still cancels, so the box has not simply gone deaf.
                  QTest::keyClick(box.GetImpl()->View(), Qt::Key_C, Qt::AltModifier);
                }),
            'not!');
}

TEST(MessageBox, IsNotAnsweredByTheSecondClickOfAHandThatMoves) {
  const auto click = [](JOV_Dialog& box, int x, quint64 time) {
    QWidget* button = ViewOf(box, 'btn2');
    const QPointF at(x, 5);
    for (const auto type : {QEvent::MouseButtonPress, QEvent::MouseButtonRelease}) {
      QMouseEvent event(type, at, button->mapToGlobal(at), Qt::LeftButton, {}, {});
      event.setTimestamp(time);
      QApplication::sendEvent(button, &event);
    }
  };
  // The first box is answered at kStart. In the next one a click 300 ms later and 7 pixels further
  // right is ignored, though it arrives as a plain press. The click at 600 ms counts, only 300 ms
  // after the ignored one, so an ignored click must not start the wait again.
  constexpr quint64 kSoon = 300, kStart = 1'000'000'000;
  EXPECT_EQ(Ask(Box::kOkCancel, [&](auto& box) { click(box, 5, kStart); }), 'not!');
  EXPECT_EQ(Ask(Box::kOkCancel,
                [&](auto& box) {
                  click(box, 12, kStart + kSoon);
                  EXPECT_TRUE(box.IsModal());
                  click(box, 12, kStart + 2 * kSoon);  // of someone who clicks on and on
                }),
            'not!');
}

TEST(MessageBox, IsAnsweredByTheClickAfterTheOneThatClosedAMenu) {
  EXPECT_EQ(Ask(Box::kOkCancel,
                [](auto& box) {
                  QMenu menu;
                  menu.addAction("Copy");
                  menu.popup({});
                  // This click beside the menu only closes it. The next one reaches the box as a
                  // double-click but is the first meant for it, so it has to count.
                  QTest::mouseClick(&menu, Qt::LeftButton, {}, {-5, -5});
                  EXPECT_FALSE(menu.isVisible());
                  QTest::mouseDClick(ViewOf(box, 'btn2'), Qt::LeftButton);
                  QTest::mouseRelease(ViewOf(box, 'btn2'), Qt::LeftButton);
                  // If the click was ignored, Return ends the box with 'ok  ', and the test fails
                  // instead of hanging.
                  if (box.IsModal()) PressKey(box, Qt::Key_Return);
                }),
            'not!');
}

TEST(MessageBox, ShowsTheWholeTextAndOwnWords) {
  const std::string text(3000, 'x'), name(120, 'M');
  Box box(nullptr, Box::kYesCancelNo);
  box.sCancel = "Later & more";
  Later([&] {
    for (const auto& [id, words] : {std::pair('text', "5% " + text), {'titl', name}}) {
      const auto* label = qobject_cast<QLabel*>(ViewOf(OpenBox(), id));
      // Zero-width spaces give a long word places to wrap; they are taken out before the
      // comparison.
      EXPECT_EQ(label->text().remove(QChar(0x200B)).toStdString(), words);
      EXPECT_LE(label->minimumSizeHint().width(), label->width()) << "a long word is cut off";
    }
    // Qt reads a single & as the mark of a shortcut letter, so the caller's own & has to be
    // doubled to be shown.
    EXPECT_EQ(qobject_cast<QPushButton*>(ViewOf(OpenBox(), 'btn2'))->text(), "&Later && more");
    EXPECT_LE(OpenBox().GetHeight(), 600);
    Click(OpenBox(), 'btn2');
  });
  EXPECT_EQ(box.Show(name, "%d%% %s", 5, text.c_str()), 'not!');
}
