#pragma once

#include <memory>
#include <vector>

#include "document/appearance/pen.h"
#include "foundation/files/path.h"

struct JOV_VektAppearance;

/// The pens of one box, as the user has them. It is kept in a file with the extension "pens".
class JOV_VektPenSet {
 public:
  explicit JOV_VektPenSet(JOV_String name = {});

  /// For this run of the program only.
  int64_t GetId() const { return m_nId; }
  const JOV_String& GetName() const { return m_sName; }
  void SetName(const JOV_String& name);
  bool IsLocked() const { return m_bLocked; }
  void SetLocked(bool locked) { m_bLocked = locked; }
  /// Empty for a set that was never read or saved.
  const JOV_Path& GetFile() const { return m_File; }

  // Pointers to pens last until one is added or removed.

  const std::vector<JOV_VektPen>& GetPens() const { return m_vPens; }
  JOV_VektPen* GetAt(size_t index) { return index < m_vPens.size() ? &m_vPens[index] : nullptr; }
  JOV_VektPen& AddPen(JOV_VektPen pen);
  bool RemovePen(int64_t id);
  const JOV_VektPen* FindPen(const JOV_Color& color, const JOV_String& name) const;
  /// The distance is the sum of the three channels' differences. Null for an empty set.
  const JOV_VektPen* FindNearestPen(const JOV_Color& color, int* distance = nullptr) const;
  /// Whatever the case of its letters.
  bool IsPenNameFree(const JOV_String& name) const;

  bool LoadFile(const JOV_Path& file);
  bool SaveFile(const JOV_Path& file);

 private:
  int64_t m_nId;
  JOV_String m_sName;
  bool m_bLocked = false;
  JOV_Path m_File;
  std::vector<JOV_VektPen> m_vPens;
};

/// All pen sets. New pens go to the one called "Standard".
class JOV_VektPenSetList {
 public:
  const std::vector<std::unique_ptr<JOV_VektPenSet>>& GetSets() const { return m_vSets; }
  JOV_VektPenSet* GetSetAt(size_t index) const;  // null when out of range
  JOV_VektPenSet* FindSetById(int64_t id) const;
  JOV_VektPenSet* GetDefaultSet() const { return m_pDefault; }
  bool IsSetNameFree(const JOV_String& name) const;
  JOV_VektPenSet& AddSet(JOV_VektPenSet set);
  /// The first set becomes the default one.
  bool RemoveSet(int64_t id);

  /// Adds the sets of a folder that can be read.
  void LoadFolder(const JOV_Path& folder);
  /// Where new sets are saved.
  void SetFolder(const JOV_Path& folder) { m_Folder = folder; }
  /// Into its own file, or into a new one that is named after it.
  bool SaveSet(JOV_VektPenSet& set) const;

  const JOV_VektPen* FindPenInSet(const JOV_Color& color, const JOV_String& name,
                                  const JOV_String& setName) const;
  /// From the default set, unless that has no pens.
  const JOV_VektPen* FindClosestPen(const JOV_Color& color, int* distance = nullptr) const;
  bool HasPen(const JOV_VektPen& pen) const;
  /// For pens of projects that no set has. They are listed in a set of their own, which is in no
  /// file, and keep the name of the one that they are from.
  void AddPenToSet(const JOV_VektPen& pen);
  void RemoveProjectPens();

 private:
  std::vector<std::unique_ptr<JOV_VektPenSet>> m_vSets;
  JOV_VektPenSet* m_pDefault = nullptr;
  JOV_VektPenSet* m_pOfProjects = nullptr;
  JOV_Path m_Folder;
};

/// The program's own; the main thread's alone.
JOV_VektPenSetList& GetPenSets();
/// At the start: those that came with the program, then the user's.
void LoadPenSets(const JOV_Path& usersFolder);
