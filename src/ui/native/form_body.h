#pragma once

#include <QScrollArea>

/// What a window has above its buttons. It wants and needs as much as its content, but never more
/// than the screen has beside the buttons: the rest scrolls, whatever unfolds in it.
class FormBody : public QScrollArea {
  Q_OBJECT

 public:
  /// Where a window's last row are its buttons, puts what is above them into a body. To be done
  /// before anything in the window has the keys.
  static void AddTo(QWidget* window);

  /// Whether the content can't be made small enough for the screen.
  bool MustScroll() const;

  QSize sizeHint() const override;
  QSize minimumSizeHint() const override;
  bool hasHeightForWidth() const override;
  int heightForWidth(int width) const override;

 protected:
  bool eventFilter(QObject* watched, QEvent* event) override;

 private:
  FormBody(QWidget* window, QLayout* content);

  QSize GetRoom() const;
  QSize Limit(QSize size) const;
};
