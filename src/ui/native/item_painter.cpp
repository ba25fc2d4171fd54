/*
 * Has the callback draw into a context of its own, as dense as the painter's device, and paints
 * the result at the rectangle's corner. The context must live until then, since the image shares
 * its pixels.
 */
#include "ui/native/item_painter.h"

#include <QApplication>
#include <QPalette>

#include "graphics/gfx_context2d.h"
#include "ui/native/icon_image.h"

void DrawItem(const JOV_DrawItemCallback& draw, QPainter& painter, const QRect& rect, long item,
              bool selected) {
  JOV_GfxContext2d context;
  const double scale = painter.device()->devicePixelRatio();
  if (!draw || !context.Create(rect.width(), rect.height(), JOV_GfxContext2d::kArgb32, scale))
    return;
  const QColor text =
      QApplication::palette().color(selected ? QPalette::HighlightedText : QPalette::Text);
  // Red is in the lowest byte: red 255, green 128 and blue 0 give 0x0080FF.
  context.SetColor(uint32_t(text.red() | text.green() << 8 | text.blue() << 16));
  draw({context, item, context.GetRect(), selected});
  painter.drawImage(rect.topLeft(), ShareQImage(context));
}
