// The part of process.h that is about programs which we didn't start.

#include <QDBusConnection>
#include <QDBusMessage>

#include "platform/process.h"

namespace platform {

bool PostSystemNotification(const std::string& name) {
  const QString whole = QString::fromStdString(name), interface = whole.section(u'.', 0, -2);
  const QString path = u'/' + QString(interface).replace(u'.', u'/');
  return QDBusConnection::sessionBus().send(
      QDBusMessage::createSignal(path, interface, whole.section(u'.', -1)));
}

}  // namespace platform
