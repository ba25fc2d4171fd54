#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "document/objects/object.h"

/// The pictures that rhinestones are drawn with, each named like the file that it came from. The
/// list is filled at the start and only read from then on, by any thread.
class JOV_VektRhinestoneStoneList {
 public:
  /// The program's own.
  static JOV_VektRhinestoneStoneList& Get();

  /// Answers null for a file that can't be read.
  using Importer = std::function<std::unique_ptr<JOV_VektObject>(const JOV_Path& file)>;
  /// Adds a stone for each SVG file of a folder, in the order of their names.
  void LoadFile(const JOV_Path& folder, const Importer& import);
  void Clear() { m_vStones.clear(); }

  size_t GetCount() const { return m_vStones.size(); }
  /// Both answer null where there is no such stone. The first is the usual one.
  const JOV_VektObject* GetStone(size_t index) const;
  const JOV_VektObject* FindByName(const JOV_String& name) const;

  static void DrawStone(const JOV_VektObject& stone, JOV_GfxContext2d& context,
                        const JOV_Rect<double>& rect);

 private:
  std::vector<std::unique_ptr<JOV_VektObject>> m_vStones;
};
