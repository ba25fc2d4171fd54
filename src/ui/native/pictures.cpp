#include "ui/native/pictures.h"

#include <QApplication>
#include <QFile>
#include <QIconEngine>
#include <QPainter>
#include <QPalette>
#include <QSvgRenderer>

#include "imaging/picture_table.h"

namespace {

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
    if (mode == QIcon::Disabled) painter->setOpacity(opacity * 0.45);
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

constexpr char kMissing[] =
    "<svg viewBox='0 0 16 16' xmlns='http://www.w3.org/2000/svg'>"
    "<path d='M2 2h12v12H2zl12 12M14 2L2 14' fill='none' stroke='#d0342c' stroke-width='1.5'/>"
    "</svg>";

}  // namespace

QIcon GetPicture(std::string_view name) {
  const auto source = FindPicture(name);
  if (source && !source->themeIcon.empty()) {
    const QIcon icon = QIcon::fromTheme(QString::fromStdString(source->themeIcon));
    if (!icon.isNull()) return icon;
  }
  QFile file(source ? QString::fromStdString(source->svgFile) : QString());
  const bool found = source && !source->svgFile.empty() && file.open(QIODevice::ReadOnly);
  return QIcon(new DrawingEngine(found ? file.readAll() : QByteArray(kMissing)));
}
