/*
 * Opens an effect's modal window by its command and has a queued function use it as a user would.
 * The helpers look for fields in the active modal window, so they belong inside the function given
 * to Open. Afterwards the tests compare the page.
 */
#pragma once

#include <QLabel>
#include <QLineEdit>
#include <QTimer>

#include "document/operations/sources.h"
#include "support/object_xml.h"
#include "support/test_window.h"

/// The main window, in inches, with what a user does in an effect's.
class EffectWindowTest : public testing::Test, public TestWindow {
 protected:
  EffectWindowTest() { Data().SetUnits(DocumentUnits::kInch); }

  void Open(long command, std::function<void()> use) {
    // Queued first, because the command returns only when its window has closed; the function
    // therefore has to close it.
    Later(std::move(use));
    ASSERT_TRUE(workspace.Run(command));
    QApplication::setActiveWindow(Native());
    Settle();
  }
  void SelectAll() {
    workspace.Run('sall');
    Settle();
  }
  std::string GetPageXml() {
    std::string xml;
    for (const ObjectPointer& object : Page().GetRoot().GetChildren()) {
      const ObjectPointer copy = object->Clone(true);
      // Keeps the selection from making two equal pages differ.
      copy->SetSelected(false, true);
      xml += WriteObjectsToXml({copy.get()});
    }
    return xml;
  }
  JOV_VektObject& At(size_t index) { return *Page().GetRoot().GetChildren().at(index); }

  template <class View = QWidget>
  View* In(long tag) {
    return qobject_cast<View*>(Find(tag, QApplication::activeModalWidget()));
  }
  std::string TextOf(long tag) { return In(tag)->property("text").toString().toStdString(); }
  void Enter(long tag, const char* text) {
    TypeInto(tag, text);
    Press(Qt::Key_Tab);
  }
  void Choose(long tag, int index) {
    In(tag)->setFocus();
    Press(Qt::Key_Home);
    for (int i = 0; i < index; ++i) Press(Qt::Key_Down);
  }
  /// Presses OK, which has to answer with a message, and cancels.
  void ExpectRefusal() {
    QWidget* dialog = QApplication::activeModalWidget();
    bool wasTold = false;
    // Confirms the message from a timer, since the click below doesn't return while it is open.
    QTimer reader;
    QObject::connect(&reader, &QTimer::timeout, [&] {
      if (!Find('btn3', QApplication::activeModalWidget())) return;
      wasTold = true;
      ClickOn('ok  ');
    });
    reader.start(10);
    ClickOn('ok  ');
    EXPECT_TRUE(wasTold);
    ASSERT_TRUE(dialog->isVisible());
    ClickOn('not!');
  }
};
