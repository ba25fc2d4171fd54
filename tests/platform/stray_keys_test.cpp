#include <QAbstractItemView>
#include <QAction>
#include <QComboBox>
#include <QDialog>
#include <QInputMethodEvent>
#include <QLineEdit>
#include <QMenu>
#include <QMenuBar>
#include <QPushButton>
#include <QTest>
#include <QVBoxLayout>

#include <gtest/gtest.h>

namespace {

/// A window with a field and with a letter that is a command while the field has the keys.
class Window : public QDialog {
 public:
  explicit Window(QWidget* parent = nullptr) : QDialog(parent) {
    auto* column = new QVBoxLayout(this);
    column->addWidget(&m_Field);
    column->addWidget(&m_List);
    m_List.addItems({QStringLiteral("A4"), QStringLiteral("A3")});
    m_Letter.setShortcut(Qt::Key_T);
    m_Letter.setShortcutContext(Qt::WidgetShortcut);
    m_Field.setReadOnly(true);  // which leaves letters to the commands
    m_Field.addAction(&m_Letter);
    connect(&m_Letter, &QAction::triggered, [this] { ++m_nCommands; });
  }

  void Open() {
    show();
    activateWindow();
    m_Field.setFocus();
    ASSERT_TRUE(QTest::qWaitForWindowActive(this));
  }

  void Compose() {
    m_Field.setReadOnly(false);
    QInputMethodEvent event;
    event.setCommitString(QStringLiteral("é"));
    QCoreApplication::sendEvent(&m_Field, &event);
  }

  QLineEdit m_Field;
  QComboBox m_List;
  QAction m_Letter;
  int m_nCommands = 0;
};

void PressT() {
  QTest::qSleep(2);  // two presses of the same millisecond would be one that is held
  QTest::keyClick(QGuiApplication::focusWindow(), Qt::Key_T);
  QCoreApplication::processEvents();
}

}  // namespace

TEST(StrayKeys, ALetterInAnOpenMenuIsForItsItems) {
  Window window;
  window.Open();
  PressT();
  EXPECT_EQ(window.m_nCommands, 1);

  QMenu menu;
  int chosen = 0;
  QObject::connect(menu.addAction(QStringLiteral("&Transform")), &QAction::triggered,
                   [&] { ++chosen; });
  menu.popup(window.pos());
  PressT();
  EXPECT_EQ(chosen, 1);
  EXPECT_EQ(window.m_nCommands, 1);

  QMenuBar bar(&window);
  QMenu* withoutT = bar.addMenu(QStringLiteral("&Edit"));
  withoutT->addAction(QStringLiteral("&Copy"));
  bar.show();
  bar.setActiveAction(withoutT->menuAction());
  window.m_Field.setFocus();  // as after a click on the menu
  ASSERT_TRUE(withoutT->isVisible());
  PressT();
  EXPECT_EQ(window.m_nCommands, 1);
}

// As some desktops do when a key has led to it from the menu before.
TEST(StrayKeys, AMenuStaysOpenWhenTheProgramLosesTheKeysBeforeItIsSeen) {
  const auto deactivate = [] {
    QEvent event(QEvent::ApplicationDeactivate);
    QCoreApplication::sendEvent(qApp, &event);
  };
  QMenu menu;
  menu.addAction(QStringLiteral("Copy"));
  menu.popup({});
  deactivate();
  EXPECT_TRUE(menu.isVisible());

  ASSERT_TRUE(QTest::qWaitForWindowExposed(&menu));
  deactivate();
  EXPECT_FALSE(menu.isVisible());
}

TEST(StrayKeys, WhatIsTypedBesideAModalWindowIsForThatOneAndItsOwnWindows) {
  Window behind;
  behind.Open();
  Window modal;
  modal.setModal(true);
  modal.Open();
  Window inner(&modal);
  inner.Open();
  inner.Compose();
  EXPECT_EQ(inner.m_Field.text(), QStringLiteral("é"));

  behind.activateWindow();
  EXPECT_TRUE(QTest::qWaitForWindowActive(&modal));
  PressT();
  EXPECT_EQ(modal.m_nCommands, 1);
  // Before the desktop has given them back:
  QApplication::setActiveWindow(&behind);
  PressT();
  behind.Compose();
  EXPECT_EQ(behind.m_nCommands, 0);
  EXPECT_EQ(behind.m_Field.text(), QString());
}

// Some desktops have the list's window hear the key that has closed the list.
TEST(StrayKeys, ReturnInAnOpenListDoesNotAnswerItsWindowToo) {
  Window window;
  window.Open();
  window.m_List.showPopup();
  const auto press = [](QEvent::Type type, QWidget* view, unsigned long time) {
    QKeyEvent key(type, Qt::Key_Escape, Qt::NoModifier);
    key.setTimestamp(time);
    QCoreApplication::sendEvent(view, &key);
  };
  press(QEvent::ShortcutOverride, window.m_List.view(), 1000);
  window.m_List.hidePopup();  // Qt 6.4 has done so
  press(QEvent::KeyPress, &window, 1000);
  EXPECT_TRUE(window.isVisible());
  press(QEvent::KeyPress, &window, 1500);
  EXPECT_FALSE(window.isVisible());
}

TEST(StrayKeys, AKeyIsOnlyHeldWhereTimePasses) {
  QPushButton button;
  button.show();
  int clicks = 0;
  QObject::connect(&button, &QPushButton::clicked, [&] { ++clicks; });
  const auto send = [&](QEvent::Type type, unsigned long time) {
    QKeyEvent key(type, Qt::Key_Space, Qt::NoModifier, QStringLiteral(" "));
    key.setTimestamp(time);
    QCoreApplication::sendEvent(&button, &key);
  };
  const auto click = [&](unsigned long down, unsigned long up) {
    send(QEvent::ShortcutOverride, down);
    send(QEvent::KeyPress, down);
    send(QEvent::KeyRelease, up);
  };
  click(1000, 1500);
  click(1500, 1530);
  click(1530, 1560);
  EXPECT_EQ(clicks, 1) << "X11 repeats it so";
  // In menus KDE's Wayland has one and the same time for all.
  click(2000, 2000);
  click(2000, 2000);
  EXPECT_EQ(clicks, 3);
}
