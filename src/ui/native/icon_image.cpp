/*
 * Carries pixels from the program's contexts, images and icons over to Qt, and hands the picture
 * renderer a Qt implementation at startup. A context's pixels are shared, an image's are copied,
 * and an icon with a name is looked up by GetPicture without touching its pixels.
 */
#include "ui/native/icon_image.h"

#include <QPainter>

#include "graphics/gfx_context2d.h"
#include "graphics/picture_renderer.h"
#include "imaging/icon.h"
#include "ui/native/pictures.h"

namespace {

JOV_Image RenderWithQt(std::string_view name, long width, long height, double scale) {
  JOV_Image image;
  if (!image.Create(width, height, 32)) return image;
  image.SetPremultiplied(true);
  QImage pixels(image.GetData(), int(width), int(height), QImage::Format_RGBA8888_Premultiplied);
  pixels.fill(Qt::transparent);
  // Its logical size and the density choose among the drawings that the theme has of an icon.
  const QSize size = (QSizeF(pixels.size()) / scale).toSize();
  // 32 pixels at a scale of 2 ask for a drawing of 16. The theme may return a smaller one, which
  // is then centred.
  QPixmap pixmap = GetPicture(name).pixmap(size, scale);
  // From here on sizes count in pixels: with a ratio of 2, those 32 would be drawn only 16 wide.
  pixmap.setDevicePixelRatio(1);
  QPainter(&pixels).drawPixmap((pixels.width() - pixmap.width()) / 2,
                               (pixels.height() - pixmap.height()) / 2, pixmap);
  return image;
}

// The variable exists only so that the call runs during static initialization.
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
  // A QImage made from foreign memory only borrows it. The copy lets the result outlive the image.
  return QImage(image.GetData(), int(image.GetWidth()), int(image.GetHeight()),
                qsizetype(image.GetRowBytes()), format)
      .copy();
}

QIcon ToQIcon(const JOV_Icon& icon) {
  if (!icon.GetName().empty()) return GetPicture(icon.GetName());
  const QPixmap pixmap = QPixmap::fromImage(ToQImage(icon.GetImage()));
  QIcon result(pixmap);
  result.addPixmap(pixmap, QIcon::Selected);  // Qt would tint it there
  return result;
}
