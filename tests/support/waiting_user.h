#pragma once

#include <QFileDialog>
#include <QLineEdit>
#include <QTimer>

#include "support/test_window.h"

/// A test in the main window whose user waits for windows that come one after the other, or only
/// after some work.
struct WaitingUser : testing::Test, TestWindow {
  ~WaitingUser() override {
    for (const auto& timer : m_vTimers) EXPECT_FALSE(timer->isActive()) << "a window never came";
  }

  static QWidget* Modal() { return QApplication::activeModalWidget(); }
  /// Does something, once, as soon as a modal window offers the control.
  void When(long tag, std::function<void()> action) {
    When([=, this] { return Find(tag, Modal()) && Find(tag, Modal())->isEnabled(); }, action);
  }
  void When(std::function<bool()> isReady, std::function<void()> action) {
    QTimer* timer = m_vTimers.emplace_back(std::make_unique<QTimer>()).get();
    QObject::connect(timer, &QTimer::timeout, [=] {
      if (!Modal() || !isReady()) return;
      timer->stop();
      QApplication::setActiveWindow(Modal());
      action();
    });
    timer->start(2);
  }
  void AnswerBox(long button) {
    When('btn3', [=, this] { ClickOn(button); });
  }
  void AnswerFile(const std::string& path) {
    When([] { return qobject_cast<QFileDialog*>(Modal()); },
         [path] {
           auto* name = Modal()->findChild<QLineEdit*>("fileNameEdit");
           name->setText(QString::fromStdString(path));
           QTest::keyClick(name, Qt::Key_Return);
         });
  }

 private:
  std::vector<std::unique_ptr<QTimer>> m_vTimers;
};
