#pragma once

#include <functional>
#include <map>
#include <memory>

#include "foundation/files/path.h"

// Files in cloud storages are reached through providers. Main thread only.

class JOV_CloudDriveBase {
 public:
  using Maker = std::function<std::unique_ptr<JOV_CloudDriveBase>()>;

  virtual ~JOV_CloudDriveBase() = default;
  virtual void RemoveAllEventHandlers() = 0;

  /// A provider enters itself here. None comes with the program, as each needs a registration with
  /// its service; a folder that the service's own program keeps in step is a folder like any other.
  static std::map<JOV_Path::LocationType, Maker>& GetMakers();
};

/// One owner's providers, at most one of each kind.
class CloudStorageSet {
 public:
  explicit CloudStorageSet(const void* owner) : m_pOwner(owner) {}

  const void* GetOwner() const { return m_pOwner; }
  /// Made when it is first asked for. Null for a kind without a maker.
  JOV_CloudDriveBase* GetProvider(JOV_Path::LocationType kind);
  /// Makes none.
  JOV_CloudDriveBase* GetCloudStorageForPath(const JOV_Path& path) const;
  /// Detaches all handlers; the providers stay.
  void Release();

 private:
  const void* m_pOwner;
  std::map<JOV_Path::LocationType, std::unique_ptr<JOV_CloudDriveBase>> m_Providers;
};

/// Without an owner, the first set will do. Null when there is none.
CloudStorageSet* FindCloudStorageSet(const void* owner);
/// It becomes the current one.
CloudStorageSet& GetOrCreateCloudStorageSet(const void* owner);
void SetCurrentCloudStorageSet(CloudStorageSet* set);
/// Null once it has been removed.
CloudStorageSet* GetCurrentCloudStorageSet();
bool RemoveCloudStorageSet(const void* owner);
void RemoveAllCloudStorageSets();
