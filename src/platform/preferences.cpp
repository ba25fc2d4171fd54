#include "platform/preferences.h"

#include <QFile>
#include <QJsonDocument>
#include <QJsonObject>
#include <chrono>
#include <filesystem>
#include <map>
#include <memory>
#include <mutex>

#include <sys/stat.h>

#include "platform/file_replace.h"
#include "platform/folders.h"
#include "platform/process.h"

namespace platform {
namespace {

using Values = std::map<std::string, PreferenceValue>;

// JSON knows neither bytes nor which numbers are whole by type: those two carry their type's name.
constexpr QLatin1String kDouble("double");
constexpr QLatin1String kBytes("bytes");

struct ToJson {
  QJsonValue operator()(bool value) const { return value; }
  QJsonValue operator()(int64_t value) const { return static_cast<qint64>(value); }
  QJsonValue operator()(const std::string& value) const { return QString::fromStdString(value); }
  QJsonValue operator()(double value) const { return QJsonObject{{kDouble, value}}; }
  QJsonValue operator()(const Bytes& value) const {
    const QByteArray bytes(reinterpret_cast<const char*>(value.data()),
                           static_cast<qsizetype>(value.size()));
    return QJsonObject{{kBytes, QString::fromLatin1(bytes.toBase64())}};
  }
};

std::optional<PreferenceValue> FromJson(const QJsonValue& value) {
  if (value.isBool()) return value.toBool();
  if (value.isDouble()) return static_cast<int64_t>(value.toInteger());
  if (value.isString()) return value.toString().toStdString();
  const QJsonObject typed = value.toObject();
  if (typed.contains(kDouble)) return typed[kDouble].toDouble();
  if (!typed.contains(kBytes)) return std::nullopt;
  const QByteArray bytes = QByteArray::fromBase64(typed[kBytes].toString().toLatin1());
  return Bytes(bytes.begin(), bytes.end());
}

// An empty set for no file. A file that can't be understood is moved aside when `repair` is set, so
// that preferences work again and what it held can still be looked at.
bool ReadFile(const std::string& name, bool repair, Values& values) {
  values.clear();
  QFile file(QString::fromStdString(name));
  if (!file.exists()) return true;
  if (!file.open(QIODevice::ReadOnly)) return false;
  const QByteArray content = file.readAll();
  if (file.error() != QFile::NoError) return false;
  const QJsonDocument document = QJsonDocument::fromJson(content);
  if (!document.isObject()) {
    std::error_code error;
    if (repair && !content.isEmpty()) std::filesystem::rename(name, name + ".damaged", error);
    return !error;
  }
  const QJsonObject object = document.object();
  for (auto it = object.begin(); it != object.end(); ++it)
    if (auto value = FromJson(it.value()))
      values.emplace(it.key().toStdString(), std::move(*value));
  return true;
}

bool WriteFile(const std::string& name, const Values& values) {
  QJsonObject object;
  for (const auto& [key, value] : values)
    object.insert(QString::fromStdString(key), std::visit(ToJson(), value));
  const QByteArray content = QJsonDocument(object).toJson();
  return WriteWholeFile(name, {content.data(), static_cast<size_t>(content.size())});
}

// Tells a file's contents apart without reading them: every write puts a new file in its place.
struct FileVersion {
  ino_t file = 0;
  off_t size = 0;
  time_t seconds = 0;
  long nanoseconds = 0;

  friend bool operator==(const FileVersion&, const FileVersion&) = default;
};

// All zeros for no file.
FileVersion GetVersion(const std::string& name) {
  struct stat info = {};
  if (stat(name.c_str(), &info) != 0) return {};
  return {info.st_ino, info.st_size, info.st_mtim.tv_sec, info.st_mtim.tv_nsec};
}

class Domain {
 public:
  explicit Domain(const std::string& name) : m_sFile(Preferences::File(name)) {
    ReadFile(m_sFile, false, m_stored);
  }

  std::optional<PreferenceValue> Get(const std::string& key) {
    std::lock_guard lock(m_valuesMutex);
    if (const auto changed = m_changes.find(key); changed != m_changes.end())
      return changed->second;
    const auto stored = m_stored.find(key);
    if (stored == m_stored.end()) return std::nullopt;
    return stored->second;
  }

  void Change(const std::string& key, std::optional<PreferenceValue> value) {
    std::lock_guard lock(m_valuesMutex);
    m_changes.insert_or_assign(key, std::move(value));
  }

  bool Synchronize() {
    std::lock_guard oneAtATime(m_fileMutex);
    if (TakeCopyOfChanges().empty() && m_version == GetVersion(m_sFile)) return true;
    const auto fileLock = LockFile::TryLock(m_sFile + ".lock", std::chrono::seconds(2));
    if (!fileLock) return false;
    Values values;
    if (!ReadFile(m_sFile, true, values)) return false;

    const Changes changes = TakeCopyOfChanges();
    for (const auto& [key, value] : changes) {
      if (value) {
        values.insert_or_assign(key, *value);
      } else {
        values.erase(key);
      }
    }
    if (!changes.empty() && !WriteFile(m_sFile, values)) return false;
    m_version = GetVersion(m_sFile);

    std::lock_guard lock(m_valuesMutex);
    m_stored = std::move(values);
    // What was changed again in the meantime is for the next time.
    std::erase_if(m_changes, [&](const auto& change) {
      const auto written = changes.find(change.first);
      return written != changes.end() && written->second == change.second;
    });
    return true;
  }

 private:
  using Changes = std::map<std::string, std::optional<PreferenceValue>>;  // without value: removed

  Changes TakeCopyOfChanges() {
    std::lock_guard lock(m_valuesMutex);
    return m_changes;
  }

  const std::string m_sFile;
  std::mutex m_fileMutex;
  std::optional<FileVersion> m_version;  // that m_stored was read from or written to
  std::mutex m_valuesMutex;
  Values m_stored;
  Changes m_changes;
};

Domain& GetDomain(const std::string& name) {
  static std::mutex s_mutex;
  static std::map<std::string, std::unique_ptr<Domain>>& s_domains =
      *new std::map<std::string, std::unique_ptr<Domain>>;
  std::lock_guard lock(s_mutex);
  auto& domain = s_domains[name];
  if (!domain) domain = std::make_unique<Domain>(name);
  return *domain;
}

}  // namespace

std::optional<PreferenceValue> Preferences::Get(const std::string& domain, const std::string& key) {
  return GetDomain(domain).Get(key);
}

void Preferences::Set(const std::string& domain, const std::string& key, PreferenceValue value) {
  GetDomain(domain).Change(key, std::move(value));
}

void Preferences::Remove(const std::string& domain, const std::string& key) {
  GetDomain(domain).Change(key, std::nullopt);
}

bool Preferences::Synchronize(const std::string& domain) { return GetDomain(domain).Synchronize(); }

std::string Preferences::File(const std::string& domain) {
  return GetFolder(Folder::kPreferences) + "/" + domain + ".json";
}

}  // namespace platform
