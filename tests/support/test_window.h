#pragma once

#include <QAbstractButton>
#include <QMainWindow>
#include <QMenuBar>
#include <QWindow>

#include "app/main/main_window.h"
#include "document/objects/object_defaults.h"
#include "foundation/localized_text.h"
#include "support/test_workspace.h"
#include "ui/native/form_loader.h"
#include "ui/user.h"

/// The real main window with the default settings and one empty document, and a user in front of
/// it: all that he does are real events. Points are on the page, in inches. A test program that
/// includes this says `WINDOWS QT Core Gui Widgets Test LINK marlune_app`.
///
///     class KnifeTest : public testing::Test, public TestWindow {};
///
///     TEST_F(KnifeTest, CutsABoxInTwo) {
///       AddBox(1, 1, 2, 2);
///       ChooseTool(ToolId::kCut);
///       Drag({2, 0.5}, {2, 3.5});
///       EXPECT_EQ(Page().GetRoot().GetChildren().size(), 2);
///       Press(Qt::Key_Z, Qt::ControlModifier);
///     }
///
/// The zoom is 1, with the mat's corner at the top left: a pixel is 1/96 inch, and about 8 by 5
/// inches are in sight. For a modal window say `Answer('ok  ')`, or `Later(...)`, beforehand.
class TestWindow {
 public:
  using Point = JOV_Point<double>;

  TestWindow() {
    workspace.NewDocument();
    window.Open();
    QObject::connect(qApp, &QGuiApplication::focusWindowChanged, &m_Watcher, [this](QWindow* to) {
      m_bHasWaited |= to && to->objectName().contains(QLatin1String("PleaseWait"));
    });
    QApplication::setActiveWindow(Native());
    Settle();
    Canvas().ZoomAt(1, {});
    const JOV_Rect<double> view = Canvas().GetViewRect();
    Canvas().ScrollBy(view.Width() / 2 - 48, view.Height() / 2 - 48);
    Settle();
  }

  JOV_VektData& Data() { return *workspace.GetCurrentData(); }
  JOV_VektPage& Page() { return *workspace.GetCurrentPage(); }
  JOV_VektSelection& Selection() { return *workspace.GetSelection(); }
  JOV_UndoManager_Vekt& History() { return *workspace.GetUndoManager(); }
  ToolCanvas& Canvas() { return *workspace.GetCanvas(); }
  QMainWindow* Native() const { return NativeView<QMainWindow>(window); }
  QWidget* CanvasView() const { return ViewOf(window, 'uPgv'); }

  /// On top of the page, in no undo step of its own and not selected.
  JOV_VektObject* AddBox(double x, double y, double width, double height) {
    workspace.Notify(Workspace::kObjects);
    return Page().AddObject(TestWorkspace::MakeBox(x, y, width, height));
  }
  void Select(const JOV_VektSelection::Objects& objects) {
    Selection().Select(objects);
    workspace.Notify(Workspace::kSelection);
    Settle();
  }
  void ChooseTool(ToolId id) {
    Canvas().SetTool(id);
    Settle();
  }
  /// Lets everything catch up that follows the workspace. All that the user does ends with it.
  void Settle() {
    workspace.DeliverNotifications();
    QCoreApplication::processEvents();
    // On a slow computer work brings up a please-wait window. A desktop gives the keys back after
    // it.
    if (!QApplication::activeModalWidget() && std::exchange(m_bHasWaited, false))
      QApplication::setActiveWindow(Native());
  }

  // The mouse on the canvas, with the keys that are held.

  QPoint Pixel(Point point) {
    const Point view = Canvas().DocumentToView(point);
    return QPointF(view.x, view.y).toPoint();
  }
  void MouseAt(QPoint pixel, QEvent::Type type, Qt::MouseButton button = Qt::LeftButton) {
    if (type == QEvent::MouseMove) button = Qt::NoButton;
    m_Buttons.setFlag(button, type != QEvent::MouseButtonRelease);
    if (type == QEvent::MouseButtonPress) CanvasView()->setFocus();
    QMouseEvent event(type, pixel, CanvasView()->mapToGlobal(pixel), button, m_Buttons,
                      m_Modifiers);
    QApplication::sendEvent(CanvasView(), &event);
    Settle();
  }
  void MoveTo(Point point) { MouseAt(Pixel(point), QEvent::MouseMove); }
  void MouseDown(Point point) {
    MoveTo(point);
    MouseAt(Pixel(point), QEvent::MouseButtonPress);
  }
  void MouseUp(Point point) {
    MoveTo(point);
    MouseAt(Pixel(point), QEvent::MouseButtonRelease);
  }
  void ClickAt(Point point) { Drag({point}); }
  void DoubleClickAt(Point point) {
    ClickAt(point);
    MouseAt(Pixel(point), QEvent::MouseButtonDblClick);
    MouseAt(Pixel(point), QEvent::MouseButtonRelease);
  }
  void Drag(Point from, Point to) { Drag({from, (from + to) * 0.5, to}); }
  void Drag(std::initializer_list<Point> way) {
    MouseDown(*way.begin());
    for (const Point* point = way.begin() + 1; point < way.end(); ++point) MoveTo(*point);
    MouseAt(Pixel(way.end()[-1]), QEvent::MouseButtonRelease);
  }
  /// Away from the user for positive notches.
  void Wheel(Point point, int notches) {
    QWheelEvent event(Pixel(point), CanvasView()->mapToGlobal(Pixel(point)), {}, {0, notches * 120},
                      m_Buttons, m_Modifiers, Qt::NoScrollPhase, false);
    QApplication::sendEvent(CanvasView(), &event);
    Settle();
  }

  // The keys go where the focus is, past the menus' shortcuts.

  void Press(Qt::Key key, Qt::KeyboardModifiers modifiers = {}) {
    for (QMenu* menu : std::exchange(m_OpenMenus, {})) Q_EMIT menu->aboutToHide();
    QTest::keyClick(Focus(), key, modifiers | m_Modifiers);
    Settle();
  }
  /// Shift, Control, Alt or the space bar, until it is let go.
  void Hold(Qt::Key key) { SendKey(QEvent::KeyPress, key); }
  void LetGo(Qt::Key key) { SendKey(QEvent::KeyRelease, key); }
  void TypeText(const char* text) {
    for (const QChar c : QString::fromUtf8(text))
      for (const QEvent::Type type : {QEvent::KeyPress, QEvent::KeyRelease}) {
        QKeyEvent event(type, c.toUpper().unicode(), Qt::NoModifier, c);
        QApplication::sendEvent(Focus(), &event);
      }
    Settle();
  }
  /// As an input method does.
  void Compose(const char* text) {
    QInputMethodEvent event;
    event.setCommitString(QString::fromUtf8(text));
    QApplication::sendEvent(Focus(), &event);
    Settle();
  }

  // Menus, bars and dialogs.

  /// The item of the menu bar as the user finds it on opening its menu; null when it isn't shown.
  QAction* MenuItem(long code) {
    for (QMenu* menu : Native()->menuBar()->findChildren<QMenu*>())
      for (QAction* item : menu->actions())
        if (GetViewId(item) == code) return Open(menu) && item->isVisible() ? item : nullptr;
    return nullptr;
  }
  /// False when there is no such item or it is greyed.
  bool ChooseMenuItem(long code) {
    QAction* item = MenuItem(code);
    const bool enabled = item && item->isEnabled();
    if (enabled) item->trigger();
    Settle();
    return enabled;
  }
  /// What is seen with this tag in any pane of a window, or of the main one; null when nothing is.
  QWidget* Find(long tag, const QWidget* in = nullptr) const {
    for (QWidget* view : (in ? in : Native())->findChildren<QWidget*>())
      if (GetViewId(view) == tag && view->isVisible()) return view;
    return nullptr;
  }
  /// In the modal window if one is open.
  void ClickOn(long tag) {
    const QWidget* modal = QApplication::activeModalWidget();
    QWidget* view = Find(tag, modal);
    if (!view && modal) {  // a message box numbers its buttons
      const bool third = tag == 'No!!' && Find('btn1', modal);
      view = Find(tag == 'ok  ' ? 'btn3' : third ? 'btn1' : 'btn2', modal);
    }
    ASSERT_TRUE(view) << "nothing is seen with this tag";
    ClickView(view);
    // As a desktop does when the click has closed a window.
    QWidget* front = QApplication::activeModalWidget();
    if (modal && front != modal) QApplication::setActiveWindow(front ? front : Native());
    Settle();
  }
  /// In place of a field's text; the edit ends when something else is clicked, or with Return.
  void TypeInto(long tag, const char* text) {
    QWidget* field = Find(tag, QApplication::activeModalWidget());
    ASSERT_TRUE(field) << "nothing is seen with this tag";
    field->setFocus();
    Press(Qt::Key_A, Qt::ControlModifier);
    *text ? TypeText(text) : Press(Qt::Key_Delete);
  }
  /// Presses this button of the next modal window.
  void Answer(long button) {
    Later([this, button] { ClickOn(button); });
  }

  /// What the canvas shows at a point.
  QColor ColorAt(Point point) {
    Settle();
    const QImage picture = CanvasView()->grab().toImage();
    return picture.pixelColor(Pixel(point) * picture.devicePixelRatio());
  }

 private:
  static bool Prepare() {
    JOV_VektAppSettings::Get().SetDefaults();
    GetObjectDefaults() = {};  // an earlier test may have applied preferences
    return LoadEnglishBundle();
  }
  QWidget* Focus() const {
    return QApplication::focusWidget() ? QApplication::focusWidget() : CanvasView();
  }
  void SendKey(QEvent::Type type, Qt::Key key) {
    const Qt::KeyboardModifier modifier = key == Qt::Key_Shift     ? Qt::ShiftModifier
                                          : key == Qt::Key_Control ? Qt::ControlModifier
                                          : key == Qt::Key_Alt     ? Qt::AltModifier
                                                                   : Qt::NoModifier;
    m_Modifiers.setFlag(modifier, type == QEvent::KeyPress);
    QKeyEvent event(type, key, m_Modifiers, key == Qt::Key_Space ? u" "_qs : QString());
    QApplication::sendEvent(Focus(), &event);
    Settle();
  }
  bool Open(QMenu* menu) {
    m_OpenMenus.append(menu);
    Q_EMIT menu->aboutToShow();
    return menu->menuAction()->isVisible();
  }

  const bool m_bPrepared = Prepare();
  Qt::KeyboardModifiers m_Modifiers;
  Qt::MouseButtons m_Buttons;
  QList<QMenu*> m_OpenMenus;
  bool m_bHasWaited = false;
  QObject m_Watcher;

 public:
  JOV_VektWorkspaceUI window;
  Workspace& workspace = window.GetWorkspace();
};
