#include "app/main/main_window.h"

#include <QApplication>
#include <QMainWindow>
#include <QMenuBar>
#include <QTest>

#include <gmock/gmock.h>

#include "app/main/mat_view.h"
#include "platform/application.h"
#include "platform/timer.h"
#include "ui/native/dialog_impl.h"

namespace {

class MainWindowTest : public testing::Test {
 protected:
  MainWindowTest()
      : m_native(NativeView<QMainWindow>(m_window)),
        m_mat(static_cast<JOVNS_VektMatNSView*>(m_native->centralWidget())) {
    m_window.Show(true);
    QApplication::setActiveWindow(m_native);
  }

  void Press(int key, Qt::KeyboardModifiers modifiers = Qt::ControlModifier) {
    QTest::keyClick(m_native, static_cast<Qt::Key>(key), modifiers);
  }

  JOV_VektWorkspaceUI m_window;
  QMainWindow* m_native;
  JOVNS_VektMatNSView* m_mat;
};

TEST_F(MainWindowTest, TheMatFitsTheWindowUntilTheUserZooms) {
  const double fit = m_mat->GetZoom();
  m_native->resize(1200, 1000);
  EXPECT_GT(m_mat->GetZoom(), fit);

  Press(Qt::Key_1);
  EXPECT_DOUBLE_EQ(m_mat->GetZoom(), 1);
  Press(Qt::Key_Equal);
  Press(Qt::Key_Plus);
  EXPECT_DOUBLE_EQ(m_mat->GetZoom(), 1.2);
  m_native->resize(900, 700);
  EXPECT_DOUBLE_EQ(m_mat->GetZoom(), 1.2);
  for (int i = 0; i < 20; ++i) Press(Qt::Key_Minus);
  EXPECT_DOUBLE_EQ(m_mat->GetZoom(), 0.1);

  Press(Qt::Key_0);
  EXPECT_DOUBLE_EQ(m_mat->GetZoom(), fit);
}

TEST_F(MainWindowTest, EveryMenuItemDoesSomething) {
  int items = 0;
  platform::Timer close;  // the about box
  close.Start(1, [] {
    if (QWidget* modal = QApplication::activeModalWidget()) QTest::keyClick(modal, Qt::Key_Escape);
  });
  for (QAction* action : m_native->findChildren<QAction*>()) {
    if (!action->property("tag").isValid()) continue;
    const QByteArray tag = action->property("tag").toString().toLatin1();
    ASSERT_EQ(tag.size(), 4);
    ++items;
    long code = 0;
    for (const char c : tag) code = code << 8 | c;
    EXPECT_TRUE(m_window.OnCommand(code)) << tag.toStdString();
  }
  EXPECT_GE(items, 7);
  EXPECT_FALSE(m_window.OnCommand('none'));
}

TEST_F(MainWindowTest, ClosingItEndsTheProgram) {
  m_native->close();
  EXPECT_EQ(QApplication::exec(), 0);
}

}  // namespace
