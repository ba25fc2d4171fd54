// The part of process.h that is about programs which we didn't start.

#include <QDBusConnection>
#include <QDBusMessage>
#include <QDir>
#include <QFile>

#include <unistd.h>

#include "platform/process.h"

namespace platform {

bool IsProcessRunning(const std::string& name) {
  const QDir processes(QStringLiteral("/proc"));
  for (const QFileInfo& process : processes.entryInfoList({QStringLiteral("[0-9]*")}, QDir::Dirs)) {
    QFile command(process.filePath() + QStringLiteral("/comm"));
    if (process.ownerId() == getuid() && command.open(QFile::ReadOnly) &&
        command.readLine().trimmed().toStdString() == name)
      return true;
  }
  return false;
}

bool PostSystemNotification(const std::string& name) {
  const QString whole = QString::fromStdString(name), interface = whole.section(u'.', 0, -2);
  const QString path = u'/' + QString(interface).replace(u'.', u'/');
  return QDBusConnection::sessionBus().send(
      QDBusMessage::createSignal(path, interface, whole.section(u'.', -1)));
}

}  // namespace platform
