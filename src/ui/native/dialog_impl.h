#pragma once

#include <QSize>
#include <memory>

#include "ui/native/control_impl.h"

class JOV_Dialog;
class QLineEdit;

/// What title bar and borders add to a window; the desktop tells it only once that is shown.
inline constexpr QSize kWindowFrame(8, 32);

/// To a window that was behind a modal one: when that has closed, the desktop may give the keys to
/// nobody, or may have done so before, while Qt didn't let the window take them. Who has gone on to
/// another program keeps them there. Null for nothing.
void GiveKeysTo(QWidget* window);
/// Has the desktop open a menu or list as a part of a view's window. Left to themselves, some make
/// a window with a title of it, and choose its place.
void TieList(QWidget& list, const QWidget& view);
/// The same for the list of names that a field suggests, if it does.
void TieSuggestions(const QLineEdit& field);
/// The text field that has the window's focus, also one inside a combo box.
QLineEdit* FocusedField(const QWidget* window);
/// Gives each control in sight whose words name no letter for the Alt key one that is free.
void GiveAccessKeys(QWidget* window);
/// The controls in a view that Tab comes to now, in that order.
QList<QWidget*> GetTabStops(const QWidget* place);

/// The bridge between a dialog and its Qt widget, a pane inside a window. It owns the widget and
/// reports its events to the dialog. The dialog, and this with it, may be deleted in any of them,
/// so nothing here touches its members after a report.
class JOVNS_Dialog_Impl : public JOVNS_Control_Impl {
  Q_OBJECT
 public:
  JOVNS_Dialog_Impl(JOV_Dialog& dialog, QWidget* view);
  ~JOVNS_Dialog_Impl() override;

  JOV_Dialog& Dialog() const { return m_Dialog; }

  /// The dialog that a view belongs to; null when it is in none.
  static JOVNS_Dialog_Impl* Around(const QWidget* view);
  /// The view with this id. Panes inside have ids of their own and are not searched.
  QWidget* FindView(long id) const;
  /// Switches every view in the dialog by itself.
  void EnableAll(bool enable);

  /// Connects what the user does in a view, and in those inside it, to the dialog's reports. Done
  /// for all views of a form.
  static void ConnectReports(QWidget* view);
  /// Reports a command given in a view, by a menu item or by the view itself, once a pending edit
  /// has been reported.
  static void Command(QWidget* sender, long id);
  static void Spin(QWidget* sender, int direction);

 protected:
  bool eventFilter(QObject* watched, QEvent* event) override;

 private:
  JOV_Dialog& m_Dialog;
};

/// The same for a dialog that is a window.
class JOVNS_Window_Impl : public JOVNS_Dialog_Impl {
  Q_OBJECT
 public:
  JOVNS_Window_Impl(JOV_Dialog& dialog, QWidget* view);
  ~JOVNS_Window_Impl() override;

  /// Shows the window, modal to the whole program, and serves the desktop until EndModal. Runs may
  /// be nested and ended in any order; each returns its own code as soon as those above it are
  /// over.
  long RunModal();
  /// Hides the window, whether it runs or not.
  void EndModal(long code);
  bool IsModal() const { return m_pRun != nullptr; }

  /// Shows the window, above its owner's for as long as both are open.
  void Open();
  void OpenAsPopup();
  void BringToFront();

  QWidget* FindDefaultButton() const;
  QWidget* GetOwnerWindow() const;

 protected:
  bool eventFilter(QObject* watched, QEvent* event) override;

 private:
  struct Run;
  void TieTo(QWidget* window);
  void Appear();
  void TakeKeys();
  void FitInto(const QRect& screen);
  /// Answers the window that it is shown over, if any.
  QWidget* Center();
  void ClosePopup();

  std::shared_ptr<Run> m_pRun;  // while the window runs modally
  bool m_bPopup = false;
};
