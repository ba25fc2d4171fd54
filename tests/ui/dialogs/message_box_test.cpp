#include "ui/dialogs/message_box.h"

#include <QLabel>
#include <QPushButton>

#include "ui/user.h"

namespace {

using Box = JOV_MessageBoxOptions;

JOV_Dialog& OpenBox() {
  return JOVNS_Dialog_Impl::Around(QApplication::activeModalWidget())->Dialog();
}

long Ask(unsigned style, std::function<void(JOV_Dialog&)> answer) {
  Later([&] { answer(OpenBox()); });
  return Box(nullptr, style).Show("Title", "Text");
}

}  // namespace

TEST(MessageBox, AnswersByButtonReturnAndEscape) {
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

TEST(MessageBox, IsNotAnsweredByAKeyHeldFromTheWindowBefore) {
  const auto repeat = [](JOV_Dialog& box, Qt::Key key) {
    QKeyEvent press(QEvent::KeyPress, key, Qt::NoModifier, {}, true);
    QApplication::sendEvent(box.GetImpl()->View()->focusWidget(), &press);
  };
  EXPECT_EQ(Ask(Box::kOkCancel,
                [&](auto& box) {
                  repeat(box, Qt::Key_Return);
                  repeat(box, Qt::Key_Escape);
                  EXPECT_TRUE(box.IsModal());
                  Click(box, 'btn2');
                }),
            'not!');
}

TEST(MessageBox, ShowsTheWholeTextAndOwnWords) {
  const std::string text(3000, 'x');
  Box box(nullptr, Box::kYesCancelNo);
  box.sCancel = "Later & more";
  Later([&] {
    EXPECT_EQ(qobject_cast<QLabel*>(ViewOf(OpenBox(), 'text'))->text().toStdString(), "5% " + text);
    EXPECT_EQ(qobject_cast<QPushButton*>(ViewOf(OpenBox(), 'btn2'))->text(), "&Later && more");
    EXPECT_LE(OpenBox().GetHeight(), 600);
    Click(OpenBox(), 'btn2');
  });
  EXPECT_EQ(box.Show("Title", "%d%% %s", 5, text.c_str()), 'not!');
}
