#pragma once

#include <QObject>
#include <QVariant>

class QDBusVariant;

namespace platform {

/// Gives the program's windows light or dark colours and icons, as the desktop says and as soon as
/// it says so. A style or theme that the user has chosen for Qt programs stays.
class Appearance : public QObject {
  Q_OBJECT

 public:
  Appearance();

  void SetDark(bool dark);

 private Q_SLOTS:
  void OnSettingChanged(const QString& group, const QString& key, const QDBusVariant& value);

 private:
  void Follow(const QVariant& colorScheme);
  void FollowLater();
};

}  // namespace platform
