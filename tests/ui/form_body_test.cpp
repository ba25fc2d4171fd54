/*
 * Opens long forms and checks what stays visible when their content outgrows the window. Raising
 * the minimum height of one view makes a form grow; the window follows as far as the screen
 * allows, and beyond that the body scrolls while "OK" stays in sight. The checks run in Later from
 * inside the modal loop, and each such block must end the dialog, or the call that runs it
 * wouldn't return.
 */
#include "ui/native/form_body.h"

#include <QComboBox>
#include <QDialog>
#include <QLabel>
#include <QLineEdit>
#include <QScreen>
#include <QScrollBar>

#include "support/test_home.h"
#include "ui/native/dialog_impl.h"
#include "ui/user.h"

namespace {

/// A preview beside a column of settings, above "OK".
class LongDialog : public JOV_Dialog {
 public:
  void SetHeight(int height) { ViewOf(*this, 'more')->setMinimumHeight(height); }

  QScrollBar& Bar() const {
    return *GetImpl()->View()->findChild<FormBody*>()->verticalScrollBar();
  }

  // The visible region is clipped by the parents, so it equals the whole rectangle only if no edge
  // is scrolled away.
  bool IsInSight(long id) const {
    const QWidget* view = ViewOf(*this, id);
    return view->visibleRegion().boundingRect() == view->rect();
  }

  bool IsOnScreen() const {
    const QWidget* window = GetImpl()->View();
    return window->screen()->availableGeometry().contains(window->frameGeometry());
  }
};

const std::string kLong = TEST_FORM("long");

}  // namespace

TEST(FormBody, WhatHasNoRoomScrollsAboveTheButtons) {
  LongDialog dialog;
  ASSERT_TRUE(dialog.CreateModeless(kLong.c_str()));
  dialog.SetHeight(2000);
  Later([&] {
    // An earlier test may have left a button pressed.
    QTest::mouseRelease(dialog.GetImpl()->View()->windowHandle(), Qt::LeftButton);
    // The focus goes elsewhere first, so that giving it to 'copy' is a real change and scrolls the
    // field into sight.
    ViewOf(dialog, 'ok  ')->setFocus();
    ViewOf(dialog, 'copy')->setFocus();
    EXPECT_TRUE(dialog.IsOnScreen());
    EXPECT_TRUE(dialog.IsInSight('ok  '));
    EXPECT_TRUE(dialog.IsInSight('copy')) << "it has the keys";

    dialog.Bar().setValue(0);
    // The wheel turns over a combo box, yet the form must scroll and the chosen paper must stay
    // "Matt".
    TurnWheel(ViewOf(dialog, 'papr'));
    EXPECT_GT(dialog.Bar().value(), 0);
    EXPECT_EQ(qobject_cast<QComboBox*>(ViewOf(dialog, 'papr'))->currentText(), "Matt");

    dialog.Bar().setValue(0);
    ViewOf(dialog, 'ok  ')->setFocus();
    ViewOf(dialog, 'copy')->setFocus();
    EXPECT_TRUE(dialog.IsInSight('copy')) << "what is typed must be seen";

    dialog.Bar().setValue(0);
    // Closes the empty dialog opened on the next line. The focus then returns to 'copy', which is
    // out of place at scroll position 0, and this return must not scroll.
    Later([] { QApplication::activeModalWidget()->close(); });
    QDialog(dialog.GetImpl()->View()).exec();
    GiveKeysTo(dialog.GetImpl()->View());
    EXPECT_EQ(QApplication::focusWidget(), ViewOf(dialog, 'copy'));
    EXPECT_EQ(dialog.Bar().value(), 0) << "another window doesn't change what is shown";
    Click(dialog, 'ok  ');
  });
  EXPECT_EQ(dialog.RunModal(), 'ok  ');
}

TEST(FormBody, AWindowGrowsWithWhatUnfoldsAsFarAsTheScreenGoes) {
  LongDialog dialog;
  ASSERT_TRUE(dialog.CreateModeless(kLong.c_str()));
  const QWidget* window = dialog.GetImpl()->View();
  Later([&] {
    auto* field = qobject_cast<QLineEdit*>(ViewOf(dialog, 'copy'));
    field->setFocus();
    QTest::keyClicks(field, "1");
    const int height = window->height();
    dialog.SetHeight(500);
    // The new size arrives through the event loop, so the test waits for it. The minimum of 500
    // makes the form 200 taller, and the window has to take up just that.
    EXPECT_TRUE(QTest::qWaitFor([&] { return window->height() == height + 200; }));
    EXPECT_EQ(dialog.Bar().maximum(), 0) << "nothing scrolls while there is room";

    dialog.SetHeight(2000);
    EXPECT_TRUE(QTest::qWaitFor([&] { return dialog.Bar().maximum() > 0; }));
    EXPECT_LT(window->height(), window->screen()->availableGeometry().height());
    EXPECT_TRUE(dialog.IsInSight('ok  '));
    EXPECT_EQ(QApplication::focusWidget(), field);
    // The "2" must land behind the "1": had the change of layout selected the text, typing would
    // replace it and leave "2".
    QTest::keyClicks(field, "2");
    EXPECT_EQ(field->text(), "12");
    dialog.EndModal(0);
  });
  dialog.RunModal();
}

TEST(FormBody, WhatUnfoldsIsInSightBesideATextThatJustFillsItsLine) {
  LongDialog dialog;
  Later([&] {
    ViewOf(dialog, 'eErr')->hide();
    const auto unfold = [&dialog](bool isShown) {
      for (const long id : {'pbEx', 'sSta'}) ViewOf(dialog, id)->setVisible(isShown);
      QTest::qWait(20);
    };
    auto* path = qobject_cast<QLabel*>(ViewOf(dialog, 'sOut'));
    path->setText(u"a/"_qs);
    unfold(false);
    const QFontMetricsF font(path->font());
    // How many letters "a" fit in the room that "a/" leaves on the line.
    const int letters =
        int((path->width() - font.horizontalAdvance(path->text())) / font.horizontalAdvance(u'a'));
    for (int wider = 0; wider < letters; wider += 3) {  // each time by less than a pixel
      unfold(false);
      // Trades three more "a" for "n" each round at the same count of letters, which shifts the
      // text's width in tiny steps around the point where it fills the line.
      path->setText(u"a/"_qs + QString(letters - wider, u'a') + QString(wider, u'n'));
      unfold(true);
      EXPECT_TRUE(dialog.IsInSight('sSta')) << wider;
    }
    dialog.EndModal(0);
  });
  dialog.DoModal("JOVNS_VektBatchFcmWindowController");
}
