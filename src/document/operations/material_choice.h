#pragma once

#include <span>

class JOV_VektObject;
struct JOV_VektCutMaterialPreset;

/// Gives objects the material that the user has chosen for them, or none. Among others it is that
/// of what is already drawn, or else cut, as it says: one for vinyl leaves the lettering to its
/// pen. Where nothing is, all are from now on.
void ChooseMaterial(std::span<JOV_VektObject* const> objects,
                    const JOV_VektCutMaterialPreset* preset);
