#include "app/main/about_box.h"

#include <QLabel>

#include "ui/native/dialog_impl.h"
#include "ui/native/pictures.h"

void JOV_XAppAboutBox::OnInitDialog() {
  JOV_Dialog::OnInitDialog();
  auto* picture = qobject_cast<QLabel*>(GetImpl()->FindView('pict'));
  picture->setPixmap(GetPicture("marlune").pixmap(QSize(96, 96), picture->devicePixelRatio()));
  auto* version = qobject_cast<QLabel*>(GetImpl()->FindView('vers'));
  version->setText(version->text().arg(QStringLiteral(MARLUNE_VERSION)));
}
