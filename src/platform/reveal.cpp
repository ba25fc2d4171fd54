#include "platform/reveal.h"

#include <QDBusConnection>
#include <QDBusMessage>
#include <QDBusPendingCallWatcher>
#include <QFileInfo>
#include <QUrl>

#include "platform/system.h"

namespace platform {

void RevealInFinder(const std::string& path) {
  const QFileInfo file(QString::fromStdString(path));
  const QString service = QStringLiteral("org.freedesktop.FileManager1");
  QDBusMessage call =
      QDBusMessage::createMethodCall(service, QStringLiteral("/org/freedesktop/FileManager1"),
                                     service, QStringLiteral("ShowItems"));
  call << QStringList{QUrl::fromLocalFile(file.absoluteFilePath()).toString(QUrl::FullyEncoded)}
       << QString();
  auto* watcher = new QDBusPendingCallWatcher(QDBusConnection::sessionBus().asyncCall(call));
  QObject::connect(watcher, &QDBusPendingCallWatcher::finished, [watcher, file] {
    if (watcher->isError()) OpenWithDefaultApp(file.absolutePath().toStdString());
    watcher->deleteLater();
  });
}

}  // namespace platform
