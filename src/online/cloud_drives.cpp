/*
 * Keeps one set of cloud providers per owner, and remembers which set is current. Makers are
 * entered by kind; a set calls one when GetProvider first needs that kind, and owns what it makes.
 * The sets and the current pointer are shared without a lock.
 */
#include "online/cloud_drives.h"

#include <list>

namespace {

// A list, because callers and s_pCurrent hold pointers to sets, which must survive adding and
// removing others.
std::list<CloudStorageSet> s_Sets;
CloudStorageSet* s_pCurrent = nullptr;

auto FindExactly(const void* owner) {
  return std::ranges::find(s_Sets, owner, &CloudStorageSet::GetOwner);
}

}  // namespace

std::map<JOV_Path::LocationType, JOV_CloudDriveBase::Maker>& JOV_CloudDriveBase::GetMakers() {
  // Made on first use, so a maker can be entered even while other static objects are still being
  // set up.
  static std::map<JOV_Path::LocationType, Maker> makers;
  return makers;
}

JOV_CloudDriveBase* CloudStorageSet::GetProvider(JOV_Path::LocationType kind) {
  const auto maker = JOV_CloudDriveBase::GetMakers().find(kind);
  if (maker == JOV_CloudDriveBase::GetMakers().end()) return nullptr;
  auto& provider = m_Providers[kind];
  if (!provider) provider = maker->second();
  return provider.get();
}

JOV_CloudDriveBase* CloudStorageSet::GetCloudStorageForPath(const JOV_Path& path) const {
  const auto found = m_Providers.find(path.GetLocationType());
  return found == m_Providers.end() ? nullptr : found->second.get();
}

void CloudStorageSet::Release() {
  for (const auto& [kind, provider] : m_Providers) provider->RemoveAllEventHandlers();
}

CloudStorageSet* FindCloudStorageSet(const void* owner) {
  auto found = FindExactly(owner);
  // An exact match goes first, even for a null owner. GetOrCreateCloudStorageSet therefore makes a
  // set for null only when there is none at all.
  if (found == s_Sets.end() && !owner) found = s_Sets.begin();
  return found == s_Sets.end() ? nullptr : &*found;
}

CloudStorageSet& GetOrCreateCloudStorageSet(const void* owner) {
  CloudStorageSet* found = FindCloudStorageSet(owner);
  return *(s_pCurrent = found ? found : &s_Sets.emplace_back(owner));
}

void SetCurrentCloudStorageSet(CloudStorageSet* set) { s_pCurrent = set; }

CloudStorageSet* GetCurrentCloudStorageSet() { return s_pCurrent; }

bool RemoveCloudStorageSet(const void* owner) {
  // Looks for the exact owner, so that null can't remove the first set of somebody else.
  const auto found = FindExactly(owner);
  if (found == s_Sets.end()) return false;
  if (s_pCurrent == &*found) s_pCurrent = nullptr;
  s_Sets.erase(found);
  return true;
}

void RemoveAllCloudStorageSets() {
  s_pCurrent = nullptr;
  s_Sets.clear();
}
