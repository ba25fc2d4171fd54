#include "ui/native/pictures.h"

#include <QApplication>
#include <QFile>
#include <QIconEngine>
#include <QPainter>
#include <QPalette>
#include <QSvgRenderer>

#include "imaging/picture_table.h"

namespace {

constexpr float kPale = 0.45f;  // how strong a picture that is out of use looks

// Draws an SVG whose "currentColor" is that of the text around it.
class DrawingEngine : public QIconEngine {
 public:
  explicit DrawingEngine(QByteArray svg) : m_svg(std::move(svg)) {}

  void paint(QPainter* painter, const QRect& rect, QIcon::Mode mode, QIcon::State) override {
    QByteArray svg = m_svg;
    svg.replace("currentColor", TextColor(mode).name().toLatin1());
    QSvgRenderer renderer(svg);
    renderer.setAspectRatioMode(Qt::KeepAspectRatio);
    const double opacity = painter->opacity();
    if (mode == QIcon::Disabled) painter->setOpacity(opacity * kPale);
    renderer.render(painter, rect);
    painter->setOpacity(opacity);
  }

  QPixmap pixmap(const QSize& size, QIcon::Mode mode, QIcon::State state) override {
    return scaledPixmap(size, mode, state, 1);
  }

  // The size is in device pixels already.
  QPixmap scaledPixmap(const QSize& size, QIcon::Mode mode, QIcon::State state, qreal) override {
    QPixmap pixmap(size);
    pixmap.fill(Qt::transparent);
    QPainter painter(&pixmap);
    paint(&painter, QRect(QPoint(), size), mode, state);
    return pixmap;
  }

  QIconEngine* clone() const override { return new DrawingEngine(m_svg); }

 private:
  static QColor TextColor(QIcon::Mode mode) {
    return QApplication::palette().color(mode == QIcon::Selected ? QPalette::HighlightedText
                                                                 : QPalette::WindowText);
  }

  QByteArray m_svg;
};

// An icon of the theme, pale when it is out of use. Qt leaves a light one in a dark window as it
// is.
class ThemeEngine : public QIconEngine {
 public:
  explicit ThemeEngine(const QIcon& icon) : m_Icon(icon) {}

  void paint(QPainter* painter, const QRect& rect, QIcon::Mode mode, QIcon::State state) override {
    const double opacity = painter->opacity();
    if (mode == QIcon::Disabled) painter->setOpacity(opacity * kPale);
    m_Icon.paint(painter, rect, Qt::AlignCenter, Enabled(mode), state);
    painter->setOpacity(opacity);
  }

  QPixmap pixmap(const QSize& size, QIcon::Mode mode, QIcon::State state) override {
    return scaledPixmap(size, mode, state, 1);
  }

  // The size is in device pixels already.
  QPixmap scaledPixmap(const QSize& size, QIcon::Mode mode, QIcon::State state,
                       qreal scale) override {
    QPixmap pixmap = m_Icon.pixmap((QSizeF(size) / scale).toSize(), scale, Enabled(mode), state);
    if (mode != QIcon::Disabled) return pixmap;
    QPainter painter(&pixmap);
    painter.setCompositionMode(QPainter::CompositionMode_DestinationIn);
    painter.fillRect(pixmap.rect(), QColor::fromRgbF(0, 0, 0, kPale));
    return pixmap;
  }

  QIconEngine* clone() const override { return new ThemeEngine(m_Icon); }

 private:
  static QIcon::Mode Enabled(QIcon::Mode mode) {
    return mode == QIcon::Disabled ? QIcon::Normal : mode;
  }

  QIcon m_Icon;
};

constexpr char kMissing[] =
    "<svg viewBox='0 0 16 16' xmlns='http://www.w3.org/2000/svg'>"
    "<path d='M2 2h12v12H2zl12 12M14 2L2 14' fill='none' stroke='#d0342c' stroke-width='1.5'/>"
    "</svg>";

}  // namespace

QIcon GetPicture(std::string_view name) {
  const auto source = FindPicture(name);
  if (source && !source->themeIcon.empty()) {
    const QIcon icon = QIcon::fromTheme(QString::fromStdString(source->themeIcon));
    if (!icon.isNull()) return QIcon(new ThemeEngine(icon));
  }
  QFile file(source ? QString::fromStdString(source->svgFile) : QString());
  const bool found = source && !source->svgFile.empty() && file.open(QIODevice::ReadOnly);
  return QIcon(new DrawingEngine(found ? file.readAll() : QByteArray(kMissing)));
}
