#include "platform/stay_awake.h"

#include <QCoreApplication>
#include <QDBusConnection>
#include <QDBusMessage>
#include <QDBusPendingCall>

namespace platform {

/// The answer holds a descriptor, and the lock lasts until that is closed: nobody waits for it.
struct StayAwake::Lock {
  QDBusPendingCall answer;
};

StayAwake::StayAwake(const std::string& reason) {
  if (!QCoreApplication::instance()) return;
  QDBusMessage call = QDBusMessage::createMethodCall(
      QStringLiteral("org.freedesktop.login1"), QStringLiteral("/org/freedesktop/login1"),
      QStringLiteral("org.freedesktop.login1.Manager"), QStringLiteral("Inhibit"));
  call << QStringLiteral("sleep:idle") << QStringLiteral("Marlune")
       << QString::fromStdString(reason) << QStringLiteral("block");
  m_pLock = std::make_unique<Lock>(Lock{QDBusConnection::systemBus().asyncCall(call)});
}

StayAwake::~StayAwake() = default;

}  // namespace platform
