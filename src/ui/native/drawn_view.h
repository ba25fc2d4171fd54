#pragma once

#include <QPointer>
#include <QWidget>
#include <map>

#include "graphics/gfx_context2d.h"
#include "ui/drawn_control.h"
#include "ui/native/composed_text.h"
#include "ui/native/control_impl.h"

class QNativeGestureEvent;

/// The view of a control that draws itself. Screen readers hear the rows of a list.
class JOVNS_DrawnView : public QWidget {
  Q_OBJECT

 public:
  explicit JOVNS_DrawnView(QWidget* parent = nullptr);

  void SetControl(JOV_DrawnControl& control);
  /// Null once it is gone.
  JOV_DrawnControl* Control() const { return m_pImpl ? m_pControl : nullptr; }
  /// Has the control draw anew before the view is shown next.
  void Redraw();
  void HearLetter(char letter);
  void FinishComposing();

  QVariant inputMethodQuery(Qt::InputMethodQuery query) const override;

 protected:
  bool event(QEvent* event) override;
  /// While a button is held: Escape is for what is being dragged, wherever the keys are.
  bool eventFilter(QObject* watched, QEvent* event) override;
  void paintEvent(QPaintEvent* event) override;
  void resizeEvent(QResizeEvent* event) override;
  void mousePressEvent(QMouseEvent* event) override;
  void mouseDoubleClickEvent(QMouseEvent* event) override;
  void mouseMoveEvent(QMouseEvent* event) override;
  void mouseReleaseEvent(QMouseEvent* event) override;
  void contextMenuEvent(QContextMenuEvent* event) override;
  void keyPressEvent(QKeyEvent* event) override;
  void keyReleaseEvent(QKeyEvent* event) override;
  void inputMethodEvent(QInputMethodEvent* event) override;
  void wheelEvent(QWheelEvent* event) override;
  void dragEnterEvent(QDragEnterEvent* event) override;
  void dragMoveEvent(QDragMoveEvent* event) override;
  void dropEvent(QDropEvent* event) override;

 private:
  static void OfferToReaders();
  /// Tells a screen reader of another row that the keys are at, or another tick in it.
  void TellReader();
  void ReleaseAll();
  void HoldMouse(bool held);
  void ReportModifiers(unsigned modifiers);
  void ReportGesture(const QNativeGestureEvent& event);
  /// Empty when there is none.
  QRect GetCaret() const;
  /// Input methods show their choices beside the caret, wherever the control has drawn it.
  void TellCaret();

  JOV_DrawnControl* m_pControl = nullptr;
  QPointer<JOVNS_Control_Impl> m_pImpl;  // goes with the control
  JOV_GfxContext2d m_Context;
  bool m_bDrawn = false;
  std::map<int, JOV_KeyEvent> m_HeldKeys;
  JOV_MouseEvent m_Mouse{};  // the press, at the place of the last move
  bool m_bMouseHeld = false;
  bool m_bClicked = false;    // since it is shown
  unsigned m_nModifiers = 0;  // as last reported
  JOV_GestureEvent m_Gesture{};
  ComposedText m_Composed;
  bool m_bTextCame = false;  // since somebody asked for it
  QString m_sFinished;       // asked for; some input methods hand it over once more, late
  QRect m_ToldCaret;
  long m_nToldRow = -1;
  std::optional<bool> m_bToldTick;
};

/// The same inside a JOVNS_NSScrollView, which it fills whatever the size of its content.
class JOVNS_NSScrollContentView : public JOVNS_DrawnView {
  Q_OBJECT

 public:
  using JOVNS_DrawnView::JOVNS_DrawnView;
};
