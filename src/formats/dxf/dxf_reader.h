#pragma once

#include <span>
#include <string_view>
#include <vector>

#include "formats/import_result.h"

/// A value and the code that says what it is. Texts point into the file's bytes.
struct DxfGroup {
  int code = 0;
  double number = 0;
  std::string_view text;
};

/// What stands from one code 0 to the next: an entity, the start of a block or section, and so on.
struct DxfEntity {
  std::string_view type;
  std::span<const DxfGroup> groups;

  double GetNumber(int code, double fallback = 0) const;
  /// 0 for what is no small whole number.
  int GetInt(int code, int fallback = 0) const;
  std::string_view GetText(int code) const;
  /// By the code of its x.
  JOV_Point<double> GetPoint(int code) const { return {GetNumber(code), GetNumber(code + 10)}; }
  std::vector<double> GetNumbers(int code) const;
  std::vector<JOV_Point<double>> GetPoints(int code) const;
};

/// Takes a DXF file apart, text or binary.
class JOV_DxfReader {
 public:
  static bool IsDxf(std::string_view bytes);

  /// With kDamaged the entities before the damage are there. The bytes have to stay.
  ImportFailure Read(std::string_view bytes);
  const std::vector<DxfEntity>& GetEntities() const { return m_vEntities; }

 private:
  std::vector<DxfGroup> m_vGroups;
  std::vector<DxfEntity> m_vEntities;
};
