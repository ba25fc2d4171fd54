/*
 * Lets a file leave a control through Qt's own drag, as an address that other programs can open.
 */
#include "ui/file_drag.h"

#include <QApplication>
#include <QDrag>
#include <QMimeData>
#include <QUrl>

#include "foundation/files/path.h"
#include "imaging/png_image.h"
#include "platform/file_address.h"
#include "ui/control.h"
#include "ui/native/control_impl.h"

bool IsDragDistance(long dx, long dy) {
  // Across and down are added: at a distance of 10, 6 and 5 are enough.
  return std::abs(dx) + std::abs(dy) >= QApplication::startDragDistance();
}

void DragFile(const JOV_Control& from, const JOV_Path& file, const JOV_Image* picture) {
  constexpr int kSide = 64;
  QWidget* view = NativeView<QWidget>(from);
  if (!view) return;
  auto* data = new QMimeData;
  data->setUrls({QUrl::fromEncoded(platform::AddressOfFile(file.GetPathText()).c_str())});
  auto* drag = new QDrag(view);
  // The drag owns the data from here, and Qt deletes the drag itself.
  drag->setMimeData(data);
  if (QPixmap shown; picture && shown.loadFromData(QByteArray::fromStdString(
                                    JOV_ImagePng::WritePngMemory(*picture))))
    drag->setPixmap(shown.scaled(kSide, kSide, Qt::KeepAspectRatio, Qt::SmoothTransformation));
  drag->exec(Qt::CopyAction);
}
