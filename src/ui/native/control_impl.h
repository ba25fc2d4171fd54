#pragma once

#include <QPointer>
#include <QWidget>
#include <memory>

#include "ui/control.h"

/// The bridge between a control and its Qt widget, which belongs to the form around it. Connections
/// that name the bridge as their context end with the binding. Without a view, because none was
/// found or the window is gone, everything here does nothing.
class JOVNS_Control_Impl : public QObject {
  Q_OBJECT
 public:
  explicit JOVNS_Control_Impl(QWidget* view) : m_pView(view) {}

  QWidget* View() const { return m_pView; }

  JOV_Rect<long> GetFrame() const;
  void SetFrame(const JOV_Rect<long>& rect);
  JOV_Rect<long> GetScreenRect() const;

  /// The view's own states, whatever those of the views around it are.
  bool IsVisible() const { return m_pView && !m_pView->isHidden(); }
  bool IsEnabled() const;
  void Show(bool show);
  void Enable(bool enable);
  void Redraw();

  /// Puts a view into this one: at the rectangle, or else at the end of the layout, which is made
  /// when there is none.
  bool Add(QWidget* child, const JOV_Rect<long>* rect);

 private:
  QPointer<QWidget> m_pView;
};

/// Lets the keyboard come to a view that was put into another right after what is in there already.
/// Qt itself puts it behind everything else in the window.
void FollowInTabOrder(const QWidget* container, const QWidget* added);

inline QString ToQString(const JOV_String& text) { return QString::fromStdString(text.Std()); }
inline JOV_String ToText(const QString& text) { return text.toStdString(); }
/// For titles, where Qt takes a single ampersand for the mark of a shortcut.
inline QString WithoutShortcut(const JOV_String& title) {
  return ToQString(title).replace(QLatin1Char('&'), QLatin1String("&&"));
}

/// The widget of a control or dialog; null when there is none or it is of another class.
template <class Widget, class Owner>
Widget* NativeView(const Owner& owner) {
  const auto* impl = owner.GetImpl();
  return impl ? qobject_cast<Widget*>(impl->View()) : nullptr;
}
