/*
 * Sets the limit for the outlines of an imported file and works out what one leaf adds towards it.
 */
#include "document/output/output_weight.h"

#include <algorithm>

#include "document/objects/dash_object.h"
#include "foundation/limits.h"

// The least is what one attachment may be.
int64_t GetWeightAllowed(uint64_t fileSize) {
  // An empty file gets a fifth of kImportNodes; at two per byte the cap is reached when the size
  // is two fifths of it.
  return int64_t(std::min(limits::kImportNodes / 5 + 2 * fileSize, limits::kImportNodes));
}

int64_t WeighOutput(const JOV_VektObject& leaf) {
  // A dash weighs 3 + 4 = 7, like an outline of four nodes.
  constexpr int64_t kOfADash = kWeightOfAnOutline + 4;
  limits::Check(0);
  leaf.GetOwnPaths().ClassifyPaths();
  int64_t weight = kOfADash * int64_t(JOV_VektObjectDash::CountDashes(leaf));
  for (const auto& path : leaf.GetOutputPathList().GetPaths())
    weight += kWeightOfAnOutline + int64_t(path->GetNodeCount());
  return weight;
}
