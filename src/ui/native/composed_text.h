#pragma once

#include <QList>
#include <QRect>
#include <QTextLayout>

class QInputMethodEvent;
class QPainter;

/// Has the input method hand over what it is composing to the view with the focus, before something
/// happens that leaves the focus there.
void AskForComposedText();

/// What an input method is composing, in a line of its own over the place where it will stand. The
/// input method says by underlines and colours what it is about to change.
class ComposedText {
 public:
  ComposedText() = default;
  explicit ComposedText(const QInputMethodEvent& event);

  const QString& GetText() const { return m_sText; }
  /// The input method's cursor in it, or else the caret itself. It stays within the room.
  QRect GetCursor(const QRect& caret, const QRect& room) const;
  void Draw(QPainter& painter, const QRect& caret, const QRect& room) const;

 private:
  /// Laid out at the place where it is drawn.
  void LayOut(QTextLayout& layout, const QRect& caret, const QRect& room) const;

  QString m_sText;
  QList<QTextLayout::FormatRange> m_Marks;
  int m_nCursor = -1;  // none
};
