#pragma once

#include "foundation/point.h"
#include "workspace/settings/app_settings.h"

/// The sides of the mat that was used last, in thousandths of an inch. They are stored in
/// hundredths; those of the material, which is as large as a rule, are finer.
inline JOV_Point<int64_t> GetLastMatSize(const JOV_VektAppSettings& settings) {
  const auto refine = [](int64_t mat, int64_t material) {
    return (material + 5) / 10 == mat ? material : mat * 10;
  };
  return {refine(settings.last_mat_xu, settings.last_material_wu),
          refine(settings.last_mat_yu, settings.last_material_hu)};
}

inline void SetLastMatSize(JOV_VektAppSettings& settings, JOV_Point<int64_t> mat,
                           JOV_Point<int64_t> material) {
  settings.last_mat_xu = int((mat.x + 5) / 10);
  settings.last_mat_yu = int((mat.y + 5) / 10);
  settings.last_material_wu = int(material.x);
  settings.last_material_hu = int(material.y);
}
