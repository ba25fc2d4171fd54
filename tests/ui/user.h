#pragma once

#include <QApplication>
#include <QDropEvent>
#include <QKeyEvent>
#include <QMimeData>
#include <QTest>
#include <QUrl>
#include <QWindow>
#include <optional>

#include <gtest/gtest.h>

#include "platform/main_queue.h"
#include "support/source_folder.h"
#include "ui/dialog.h"
#include "ui/native/dialog_impl.h"

/// A form of the tests' own, for DoModal and its like.
#define TEST_FORM(name) InSourceTree("tests/ui/data/" name).c_str()

// What a user does with a dialog, by real events.

inline QWidget* ViewOf(const JOV_Dialog& dialog, long id) { return dialog.GetImpl()->FindView(id); }

/// Where a person presses it: in the middle, but a check box or radio button on the mark, since it
/// may be far wider than its words and takes no click beyond them.
inline QPoint PlaceToPress(const QWidget* view) {
  const bool marked = view->inherits("QCheckBox") || view->inherits("QRadioButton");
  return marked ? QPoint(8, view->height() / 2) : view->rect().center();
}

inline void ClickView(QWidget* view) {
  QTest::mouseClick(view, Qt::LeftButton, {}, PlaceToPress(view));
}

inline void Click(const JOV_Dialog& dialog, long id) { ClickView(ViewOf(dialog, id)); }

inline void PressKey(const JOV_Dialog& dialog, Qt::Key key) {
  QWidget* focus = dialog.GetImpl()->View()->focusWidget();
  QTest::keyClick(focus ? focus : dialog.GetImpl()->View(), key);
}

/// Types into a field in place of its text.
inline void Type(const JOV_Dialog& dialog, long id, const char* text) {
  QWidget* field = ViewOf(dialog, id);
  QTest::mouseClick(field, Qt::LeftButton);
  QTest::keyClick(field, Qt::Key_A, Qt::ControlModifier);
  for (const QChar c : QString::fromUtf8(text)) {
    QKeyEvent press(QEvent::KeyPress, 0, Qt::NoModifier, c);
    QApplication::sendEvent(field, &press);
  }
}

/// Drags something from another program over a point of a view, and drops it there if the pointer
/// says so. Returns what that program is told: it deletes what is moved.
inline std::optional<Qt::DropAction> DropOn(const QWidget* view, QPoint point, QMimeData& data,
                                            Qt::DropActions offered = Qt::CopyAction,
                                            Qt::KeyboardModifiers keys = {}) {
  QWindow* window = view->window()->windowHandle();
  point = view->mapTo(view->window(), point);
  QDragEnterEvent enter(point, offered, &data, Qt::LeftButton, keys);
  QApplication::sendEvent(window, &enter);
  QDragMoveEvent move(point, offered, &data, Qt::LeftButton, keys);
  QApplication::sendEvent(window, &move);
  QDropEvent drop(point, offered, &data, Qt::LeftButton, keys);
  if (move.isAccepted()) {
    QApplication::sendEvent(window, &drop);
  } else {
    QDragLeaveEvent leave;
    QApplication::sendEvent(window, &leave);
  }
  if (!drop.isAccepted()) return {};
  EXPECT_EQ(move.dropAction(), drop.dropAction()) << "the pointer has shown something else";
  return drop.dropAction();
}

inline std::optional<Qt::DropAction> DropFiles(const QWidget* view, QPoint point,
                                               const QList<QUrl>& files,
                                               Qt::DropActions offered = Qt::CopyAction,
                                               Qt::KeyboardModifiers keys = {}) {
  QMimeData data;
  data.setUrls(files);
  return DropOn(view, point, data, offered, keys);
}

/// One notch of the wheel, towards the user.
inline void TurnWheel(QWidget* view) {
  const QPointF point = view->rect().center();
  QWheelEvent wheel(point, view->mapToGlobal(point), {}, {0, -120}, Qt::NoButton, Qt::NoModifier,
                    Qt::NoScrollPhase, false);
  QSpontaneKeyEvent::setSpontaneous(&wheel);  // others stay with the view they are sent to
  qApp->notify(view, &wheel);
}

/// Does it once the next modal window is open.
inline void Later(std::function<void()> action) {
  platform::PostToMain([action] {
    EXPECT_TRUE(QTest::qWaitFor(
        [] { return QApplication::activeWindow() == QApplication::activeModalWidget(); }));
    action();
  });
}
