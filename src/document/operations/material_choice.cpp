/*
 * Gives a preset to those looks in reach of the chosen objects that it suits, or to all of them if
 * it suits none that can be cut.
 */
#include "document/operations/material_choice.h"

#include <algorithm>
#include <vector>

#include "document/objects/looks_in_reach.h"
#include "document/operations/repeated_cuts.h"

void ChooseMaterial(std::span<JOV_VektObject* const> objects,
                    const JOV_VektCutMaterialPreset* preset) {
  const auto isMeant = [preset](const JOV_VektObject* leaf) {
    const JOV_VektAppearance& look = leaf->GetAppearance();
    const bool isDrawn = look.typeAlone.value_or(look.cutDrawType) == CutDrawType::kDraw;
    return !preset || isDrawn == (preset->m_nKind == kDrawTool);
  };
  std::vector<JOV_VektObject*> leaves;
  for (JOV_VektObject* object : objects)
    VisitLooksInReach(*object, [&leaves](JOV_VektObject& leaf) { leaves.push_back(&leaf); });
  // Decided before any preset is set. A drawing preset on three cut shapes suits none, so all
  // three get it; with a drawn, cuttable shape among them only that one does.
  const bool turnsAll = std::ranges::none_of(
      leaves, [&](const JOV_VektObject* leaf) { return leaf->CanBeCut() && isMeant(leaf); });
  for (JOV_VektObject* leaf : leaves)
    if (turnsAll || isMeant(leaf)) leaf->SetCutMaterialPreset(preset);
  if (turnsAll) CutRepeatsOnce(objects);
}
