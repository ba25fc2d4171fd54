/*
 * Checks that key and mouse habits which differ between desktops give one behaviour here. The
 * first test sends Return to widgets that would report a failure if they got it, and counts
 * presses of the dialog's default button instead. The second wraps a style that activates list
 * items by one click in platform::ChosenStyle and counts activations.
 */
#include <QCheckBox>
#include <QComboBox>
#include <QDialog>
#include <QGroupBox>
#include <QLineEdit>
#include <QListWidget>
#include <QPushButton>
#include <QTest>

#include <gtest/gtest.h>

#include "platform/window_style.h"

namespace {

/// Is pressed by Return, as some desktops have it.
template <class View>
class Eager : public View {
 public:
  using View::View;

  // Lets other events through to View. A Return press that gets this far is a test failure, named
  // after the Qt base class because Eager has no meta-object of its own.
  bool event(QEvent* event) override {
    if (event->type() != QEvent::KeyPress ||
        static_cast<QKeyEvent*>(event)->key() != Qt::Key_Return)
      return View::event(event);
    event->accept();
    ADD_FAILURE() << this->metaObject()->className();
    return true;
  }
};

/// Opens by one click, as some desktops have it.
class HastyStyle : public QProxyStyle {
  int styleHint(StyleHint hint, const QStyleOption* option, const QWidget* widget,
                QStyleHintReturn* answer) const override {
    return hint == SH_ItemView_ActivateItemOnSingleClick ||
           QProxyStyle::styleHint(hint, option, widget, answer);
  }
};

}  // namespace

TEST(DesktopManners, ReturnPressesTheDefaultButtonOnEveryDesktop) {
  QDialog dialog;
  QPushButton button(&dialog);
  int presses = 0;
  QObject::connect(&button, &QPushButton::clicked, [&] { ++presses; });
  button.setDefault(true);
  Eager<QGroupBox> group(&dialog);
  Eager<QCheckBox> box(&group);
  Eager<QComboBox> list(&group);
  QLineEdit field(&group);
  dialog.show();
  // The count starts at zero for each widget, so a second press caused by one key is noticed as
  // well as a missing one.
  for (QWidget* focus : std::initializer_list<QWidget*>{&group, &box, &list, &field}) {
    presses = 0;
    QTest::keyClick(focus, Qt::Key_Return);
    EXPECT_EQ(presses, 1);
  }
  // Still held from the menu's key that has brought up the question.
  QTest::keyClick(&button, Qt::Key_Return, Qt::ControlModifier);
  // The last round of the loop left one press, and Ctrl+Return on the button itself adds the
  // second.
  EXPECT_EQ(presses, 2);
}

TEST(DesktopManners, OneClickOpensNothingOnAnyDesktop) {
  platform::ChosenStyle style(new HastyStyle);
  QListWidget list;
  list.setStyle(&style);
  list.addItem(QStringLiteral("a.svg"));
  list.show();
  int opened = 0;
  QObject::connect(&list, &QListWidget::itemActivated, [&] { ++opened; });
  const QPoint row = list.visualItemRect(list.item(0)).center();
  QTest::mouseClick(list.viewport(), Qt::LeftButton, {}, row);
  // The same click point serves both gestures, so a zero here followed by one activation below
  // shows that the double click alone opens the item.
  EXPECT_EQ(opened, 0);
  QTest::mouseDClick(list.viewport(), Qt::LeftButton, {}, row);
  EXPECT_EQ(opened, 1);
}
