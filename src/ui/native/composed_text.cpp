/*
 * Shows the text that an input method is still composing, in one line near the caret. The
 * constructor takes text, marks and cursor from the event; GetCursor and Draw each lay the line
 * out anew through LayOut, so given the same caret and room they agree on its place.
 */
#include "ui/native/composed_text.h"

#include <QGuiApplication>
#include <QInputMethodEvent>
#include <QPainter>
#include <QPalette>

namespace {

constexpr int kSmallest = 14, kLargest = 48;  // pixels; the letters may be tiny or fill the screen

}  // namespace

void AskForComposedText() {
  QGuiApplication::inputMethod()->commit();
  QGuiApplication::inputMethod()->reset();  // some wait for this
}

ComposedText::ComposedText(const QInputMethodEvent& event) : m_sText(event.preeditString()) {
  // The cursor stands at the end unless the event places it; a cursor mark of length 0 hides it,
  // which is kept as -1.
  m_nCursor = int(m_sText.size());
  QTextCharFormat underlined;  // some input methods mark only a part, or nothing
  underlined.setFontUnderline(true);
  // Goes in first, so that the input method's own formats, appended after it, take precedence.
  m_Marks.append({0, int(m_sText.size()), underlined});
  for (const QInputMethodEvent::Attribute& mark : event.attributes())
    if (mark.type == QInputMethodEvent::Cursor)
      m_nCursor = mark.length ? mark.start : -1;
    else if (mark.type == QInputMethodEvent::TextFormat)
      m_Marks.append({mark.start, mark.length, mark.value.value<QTextFormat>().toCharFormat()});
}

void ComposedText::LayOut(QTextLayout& layout, const QRect& caret, const QRect& room) const {
  const auto setSize = [&layout](int pixels) {
    QFont font;
    font.setPixelSize(pixels);
    layout.setFont(font);
    layout.beginLayout();
    layout.createLine();
    layout.endLayout();
    return layout.lineAt(0).naturalTextWidth();
  };
  layout.setFormats(m_Marks);
  layout.setCacheEnabled(true);
  // The line is then as high as the caret, and covers it.
  const int size = std::clamp(std::max(caret.width(), caret.height()) * 7 / 8, kSmallest, kLargest);
  const double width = setSize(size);
  if (width > room.width()) setSize(std::max(int(size * room.width() / width), 1));

  // Read only now, because setting the size again replaces the line.
  const QTextLine line = layout.lineAt(0);
  const bool isLying = caret.width() > caret.height();  // that of a column
  const double top = isLying ? caret.top() : caret.center().y() - line.height() / 2;
  const double left = isLying ? caret.left() : caret.center().x();
  // The inner max keeps the upper bound from going below 0, which std::clamp requires. In a room
  // 400 wide, a line of 100 that would start at 350 starts at 300.
  layout.setPosition({std::clamp(left, 0.0, std::max(room.width() - line.naturalTextWidth(), 0.0)),
                      std::clamp(top, 0.0, std::max(room.height() - line.height(), 0.0))});
}

QRect ComposedText::GetCursor(const QRect& caret, const QRect& room) const {
  if (m_sText.isEmpty() || caret.isEmpty()) return caret;
  QTextLayout layout(m_sText);
  LayOut(layout, caret, room);
  const QTextLine line = layout.lineAt(0);
  // A hidden cursor is reported at the start of the line.
  const double x = m_nCursor < 0 ? 0 : line.cursorToX(m_nCursor);
  return QRectF(layout.position() + QPointF(x, 0), QSizeF(1, line.height())).toAlignedRect();
}

void ComposedText::Draw(QPainter& painter, const QRect& caret, const QRect& room) const {
  if (m_sText.isEmpty() || caret.isEmpty()) return;
  QTextLayout layout(m_sText);
  LayOut(layout, caret, room);
  const QPalette colors = QGuiApplication::palette();
  const QTextLine line = layout.lineAt(0);
  // Covers what is beneath the line, which would otherwise show through the letters.
  painter.fillRect(QRectF(layout.position(), QSizeF(line.naturalTextWidth(), line.height())),
                   colors.base());
  painter.setPen(colors.color(QPalette::Text));
  // The layout already holds its position, so the offset here and for the cursor is zero.
  layout.draw(&painter, {});
  if (m_nCursor >= 0) layout.drawCursor(&painter, {}, m_nCursor);
}
