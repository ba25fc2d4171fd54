#pragma once

#include <utility>

class QEvent;
class QKeyEvent;
class QObject;
class QWidget;
class QWindow;

namespace platform {

/// Finds the keys that come to a window although they were meant for another one: those still held
/// from the window before, the one that has closed a list, and what is typed behind a modal window.
/// What an input method makes of keys counts as they do.
class StrayKeys {
 public:
  /// After a click beside a modal window, the keys go back to that one.
  StrayKeys();

  /// Whether the receiver mustn't hear of an event. Asked for all of them, before they are sent.
  bool Include(const QObject& receiver, const QEvent& event);
  /// Whether the key was down already. Its moment is told by each release.
  bool IsRepeated(const QEvent& press) const;

 private:
  using Moment = std::pair<int, unsigned long long>;  // the key and the desktop's time

  static Moment GetMoment(const QEvent& event);
  bool HasClosedList(const QEvent& press) const;

  Moment m_Released;
  bool m_bRepeated = false;
  Moment m_Offered;                  // last, as a shortcut
  const QWidget* m_pList = nullptr;  // the list or menu that was open then
};

}  // namespace platform
