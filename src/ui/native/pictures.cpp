/*
 * Turns named pictures into icons that are drawn from SVG text when they are needed. GetPicture
 * looks a name up in the picture table, loads a drawing for 16 and one for 22 pixels, and puts a
 * placeholder where the colour of the text belongs. DrawingEngine keeps both and fills in the
 * palette's colour as it paints, so an icon made earlier follows a change from light to dark
 * windows. Finished pixmaps go to Qt's pixmap cache, and the icons stay in a map of the calling
 * thread.
 */
#include "ui/native/pictures.h"

#include <QApplication>
#include <QFile>
#include <QIconEngine>
#include <QPainter>
#include <QPalette>
#include <QPixmapCache>
#include <QSvgRenderer>
#include <array>
#include <map>

#include "imaging/picture_table.h"

namespace {

constexpr float kPale = 0.45f;  // how strong a picture that is out of use looks

constexpr int kSizes[] = {16, 22};  // that the theme has drawings for

constexpr char kTextColor[] = "text-colour";  // stands in a drawing for that of the text around it

// Draws an SVG, at any density of the screen.
class DrawingEngine : public QIconEngine {
 public:
  /// One for each of kSizes.
  using Drawings = std::array<QByteArray, std::size(kSizes)>;

  DrawingEngine(QString name, Drawings drawings)
      : m_Name(std::move(name)), m_Drawings(std::move(drawings)) {}

  void paint(QPainter* painter, const QRect& rect, QIcon::Mode mode, QIcon::State) override {
    // The comparison is the index: a height of 16 or 21 gives 0, the smaller drawing, and 22 or 32
    // gives 1.
    QByteArray svg = m_Drawings[rect.height() >= kSizes[1]];
    svg.replace(kTextColor, TextColor(mode).name().toLatin1());
    QSvgRenderer renderer(svg);
    renderer.setAspectRatioMode(Qt::KeepAspectRatio);
    const double opacity = painter->opacity();
    // Multiplied, so that a painter that is half transparent already stays so: 0.5 gives 0.225.
    if (mode == QIcon::Disabled) painter->setOpacity(opacity * kPale);
    renderer.render(painter, rect);
    painter->setOpacity(opacity);
  }

  QPixmap pixmap(const QSize& size, QIcon::Mode mode, QIcon::State state) override {
    return scaledPixmap(size, mode, state, 1);
  }

  QPixmap scaledPixmap(const QSize& asked, QIcon::Mode mode, QIcon::State state,
                       qreal scale) override {
    // Before Qt 6.8 the size was in device pixels already.
    const bool isInPixels = QT_VERSION < QT_VERSION_CHECK(6, 8, 0);
    const QSize size = isInPixels ? asked : (QSizeF(asked) * scale).toSize();
    // The colour is part of the key, or a pixmap from before a change of palette would be found
    // again. The state is left out because paint ignores it.
    const QString key = u"%1 %2 %3 %4 %5 %6"_qs.arg(m_Name, TextColor(mode).name())
                            .arg(size.width())
                            .arg(size.height())
                            .arg(scale)
                            .arg(mode);
    QPixmap pixmap;
    if (QPixmapCache::find(key, &pixmap)) return pixmap;
    pixmap = QPixmap(size);
    pixmap.fill(Qt::transparent);
    QPainter painter(&pixmap);
    painter.scale(scale, scale);
    // The rectangle is in units before scaling, so the density doesn't choose the drawing: 32
    // pixels at a scale of 2 make a height of 16 and take the smaller one.
    paint(&painter, QRect(QPoint(), (QSizeF(size) / scale).toSize()), mode, state);
    painter.end();
    QPixmapCache::insert(key, pixmap);
    return pixmap;
  }

  QIconEngine* clone() const override { return new DrawingEngine(*this); }

 private:
  static QColor TextColor(QIcon::Mode mode) {
    return QApplication::palette().color(mode == QIcon::Selected ? QPalette::HighlightedText
                                                                 : QPalette::WindowText);
  }

  QString m_Name;
  Drawings m_Drawings;
};

QByteArray ReadFile(const QString& path) {
  QFile file(path);
  return file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray();
}

// Qt would choose among the theme's drawings by the density of the screen, and mix fine and heavy.
QByteArray ReadThemeIcon(const QString& name, int size) {
  for (const QString& folder : QIcon::themeSearchPaths())
    for (const QString& group : {u"actions"_qs, u"places"_qs, u"mimetypes"_qs, u"emblems"_qs})
      if (QByteArray svg = ReadFile(
              u"%1/breeze/%2/%3/%4.svg"_qs.arg(folder, group, QString::number(size), name));
          !svg.isEmpty())
        return svg.replace("#232629", kTextColor);
  return {};
}

constexpr char kMissing[] =
    "<svg viewBox='0 0 16 16' xmlns='http://www.w3.org/2000/svg'>"
    "<path d='M2 2h12v12H2zl12 12M14 2L2 14' fill='none' stroke='#d0342c' stroke-width='1.5'/>"
    "</svg>";

}  // namespace

QIcon GetPicture(std::string_view name) {
  // Drawn lists ask for each row anew.
  thread_local std::map<std::string, QIcon, std::less<>> t_pictures;
  if (const auto known = t_pictures.find(name); known != t_pictures.end()) return known->second;
  const auto source = FindPicture(name);
  DrawingEngine::Drawings drawings;
  for (size_t i = 0; source && i < drawings.size(); ++i)
    drawings[i] =
        source->themeIcon.empty()
            ? ReadFile(QString::fromStdString(source->svgFile)).replace("currentColor", kTextColor)
            : ReadThemeIcon(QString::fromStdString(source->themeIcon), kSizes[i]);
  // After this line the first is never empty, and the next relies on that. A picture with a
  // drawing for 22 alone uses it at both sizes; a name without any gets the crossed box twice.
  if (drawings[0].isEmpty()) drawings[0] = drawings[1].isEmpty() ? kMissing : drawings[1];
  if (drawings[1].isEmpty()) drawings[1] = drawings[0];
  auto* engine = new DrawingEngine(QString::fromUtf8(name), std::move(drawings));
  return t_pictures.emplace(name, QIcon(engine)).first->second;
}
