#pragma once

#include <vector>

#include "cutting/models/cutter.h"

/// Cutters in the order of their shown names, one of them current. It doesn't own them.
class JOV_VektCutterList {
 public:
  /// Called when another cutter, or none, has become current.
  using Follower = void (*)(JOV_VektCutter* current);
  explicit JOV_VektCutterList(Follower follower = nullptr) : m_pFollower(follower) {}

  const std::vector<JOV_VektCutter*>& GetCutters() const { return m_vCutters; }
  JOV_VektCutter* GetAt(int index) const;           // null when out of range
  int IndexOf(const JOV_VektCutter* cutter) const;  // -1 for a stranger
  JOV_VektCutter* FindByCompany(const JOV_String& identifier) const;
  JOV_VektCutter* FindByCompanyKey(const JOV_String& key) const;
  JOV_VektCutter* FindByTypeId(int typeId) const;

  JOV_VektCutter* GetCurrent() const { return m_pCurrent; }
  /// False for a stranger; null means none.
  bool SetCurrent(JOV_VektCutter* cutter);
  bool SetCurrentByIndex(int index) { return GetAt(index) && SetCurrent(GetAt(index)); }

  /// False for one that is listed.
  bool Add(JOV_VektCutter* cutter);
  /// When it was current, the first one becomes so.
  bool Remove(const JOV_VektCutter* cutter);
  void Clear();
  void SetRegMarkMarginsOfAll(const JOV_Rect<double>& inches);

  void SaveToPreferences(JOV_Settings& store) const;
  /// Adds those that the catalogue has.
  void LoadFromPreferences(const JOV_Settings& store, const JOV_VektCutterList& catalogue);

 private:
  Follower m_pFollower;
  std::vector<JOV_VektCutter*> m_vCutters;
  JOV_VektCutter* m_pCurrent = nullptr;
};
