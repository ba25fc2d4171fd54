#pragma once

#include <optional>
#include <vector>

#include "document/appearance/material_preset.h"

class JOV_VektCutterSettings;

namespace JOV_VektCutByMaterialPreset {

/// The objects that are cut with one preset in one holder.
struct CUT_MATERIAL_PRESET : JOV_VektCutMaterialPreset {
  struct Entry {
    JOV_VektObject* pObject;
    bool bEnabled = true;
  };

  int nTool = 0;
  bool bImageGroup = false;
  bool bEnabled = true;
  bool bExpanded = false;  // the list shows its entries
  std::vector<Entry> vEntries;

  bool IsByHand() const;
  /// A name stands for the values that the cutter has under it now. Only values set by hand are the
  /// object's own, and they all have one name.
  bool IsSameMaterial(const JOV_VektCutMaterialPreset& other) const;
  /// With all its entries.
  void SetEnabled(bool bOn);
};

/// The objects of a cut by their materials: what is drawn first, then by name. Values set by hand
/// make a group for each set of them. The keys of colour layers belong to every group that is cut.
class CUT_MATERIAL_PRESET_GROUPS {
 public:
  /// A line of the list: a group, or one of its entries.
  struct Row {
    size_t nGroup;
    std::optional<size_t> nEntry;
  };

  /// Objects without a preset of their kind go with the one that the settings have chosen.
  void SetObjects(const std::vector<JOV_VektObject*>& objects,
                  const JOV_VektCutterSettings& settings);
  void Clear() { m_vGroups.clear(); }

  std::vector<CUT_MATERIAL_PRESET>& GetGroups() { return m_vGroups; }
  const std::vector<CUT_MATERIAL_PRESET>& GetGroups() const { return m_vGroups; }
  std::vector<Row> Flatten(bool bExpandedOnly) const;
  /// Puts a group before the one that is at `to` now, as the user wishes it.
  bool MoveGroup(int64_t from, int64_t to);
  /// Also when the groups have been made anew.
  bool HasUsersOrder() const { return m_bUsersOrder; }
  /// Moves the objects of a row to the group of another preset, and answers that group's place. The
  /// objects themselves are changed by JOV_VektCutJobList::ApplyPreset, which calls this.
  size_t Regroup(const Row& row, const JOV_VektCutMaterialPreset& preset);

  std::vector<JOV_VektObject*> CollectObjects(const Row& row) const;
  std::vector<JOV_VektObject*> CollectEnabledObjects() const;

 private:
  size_t FindOrInsert(const JOV_VektCutMaterialPreset& preset, int tool, bool bImages);

  std::vector<CUT_MATERIAL_PRESET> m_vGroups;
  bool m_bUsersOrder = false;
};

}  // namespace JOV_VektCutByMaterialPreset
