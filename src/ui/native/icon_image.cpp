#include "ui/native/icon_image.h"

#include <QApplication>
#include <QIconEngine>
#include <QPainter>
#include <QPalette>

#include "graphics/gfx_context2d.h"
#include "graphics/picture_renderer.h"
#include "imaging/icon.h"
#include "ui/native/pictures.h"

namespace {

/// Draws what is grey, as most of the program's pictures are, in another colour.
void TintGrey(QImage& image, const QColor& color) {
  constexpr int kGreyEnough = 12;
  for (int y = 0; y < image.height(); ++y)
    for (int x = 0; x < image.width(); ++x) {
      const auto [least, most] = std::minmax(
          {qRed(image.pixel(x, y)), qGreen(image.pixel(x, y)), qBlue(image.pixel(x, y))});
      if (most - least > kGreyEnough) return;
    }
  QPainter painter(&image);
  painter.setCompositionMode(QPainter::CompositionMode_SourceIn);
  painter.fillRect(QRectF(QPointF(), image.deviceIndependentSize()), color);
}

class IconEngine : public QIconEngine {
 public:
  explicit IconEngine(const JOV_Icon& icon) : m_Icon(icon) {}

  QIconEngine* clone() const override { return new IconEngine(m_Icon); }

  void paint(QPainter* painter, const QRect& rect, QIcon::Mode mode, QIcon::State) override {
    JOV_GfxContext2d context;
    const double scale = painter->device()->devicePixelRatio();
    if (!context.Create(rect.width(), rect.height(), JOV_GfxContext2d::kArgb32, scale)) return;
    context.DrawIcon(m_Icon, context.GetRect());
    QImage image = ShareQImage(context);
    if (mode == QIcon::Selected && !m_Icon.GetName().empty())
      TintGrey(image, QApplication::palette().color(QPalette::HighlightedText));
    const double opacity = painter->opacity();
    if (mode == QIcon::Disabled) painter->setOpacity(opacity * 0.4);
    painter->drawImage(rect.topLeft(), image);
    painter->setOpacity(opacity);
  }

  QPixmap pixmap(const QSize& size, QIcon::Mode mode, QIcon::State state) override {
    QPixmap pixmap(size);
    pixmap.fill(Qt::transparent);
    QPainter painter(&pixmap);
    paint(&painter, pixmap.rect(), mode, state);
    return pixmap;
  }

 private:
  JOV_Icon m_Icon;
};

JOV_Image RenderWithQt(std::string_view name, long width, long height, double scale) {
  JOV_Image image;
  if (!image.Create(width, height, 32)) return image;
  image.SetPremultiplied(true);
  QImage pixels(image.GetData(), int(width), int(height), QImage::Format_RGBA8888_Premultiplied);
  pixels.fill(Qt::transparent);
  // Its logical size and the density choose among the drawings that the theme has of an icon.
  const QSize size = (QSizeF(pixels.size()) / scale).toSize();
  QPixmap pixmap = GetPicture(name).pixmap(size, scale);
  pixmap.setDevicePixelRatio(1);
  QPainter(&pixels).drawPixmap((pixels.width() - pixmap.width()) / 2,
                               (pixels.height() - pixmap.height()) / 2, pixmap);
  return image;
}

const bool s_registered = (SetPictureRenderer(RenderWithQt), true);

}  // namespace

QImage ShareQImage(JOV_GfxContext2d& context) {
  context.Flush();
  if (!context.GetData()) return {};
  QImage image(context.GetData(), int(context.GetPixelWidth()), int(context.GetPixelHeight()),
               qsizetype(context.GetStride()), QImage::Format_ARGB32_Premultiplied);
  image.setDevicePixelRatio(context.GetScale());
  return image;
}

QImage ToQImage(const JOV_Image& image) {
  if (image.IsEmpty()) return {};
  const auto format = image.GetBitsPerPixel() == 8    ? QImage::Format_Grayscale8
                      : image.GetBitsPerPixel() == 24 ? QImage::Format_RGB888
                      : image.IsPremultiplied()       ? QImage::Format_RGBA8888_Premultiplied
                                                      : QImage::Format_RGBA8888;
  return QImage(image.GetData(), int(image.GetWidth()), int(image.GetHeight()),
                qsizetype(image.GetRowBytes()), format)
      .copy();
}

QIcon ToQIcon(const JOV_Icon& icon) { return QIcon(new IconEngine(icon)); }
