#include "formats/color_steps.h"

#include <algorithm>
#include <cstdlib>

#include "document/objects/object.h"

namespace {

/// A shape in one colour, which may follow the one before in a gradient.
bool IsStep(const JOV_VektObject& shape) {
  return shape.GetKind() == JOV_VektObject::kShape && !shape.HasStroke() &&
         shape.GetAppearance().fillType == FillType::kColor;
}

int GetDifference(uint32_t a, uint32_t b) {
  int most = 0;
  for (const int shift : {0, 8, 16})
    most = std::max(most, std::abs(int(a >> shift & 255) - int(b >> shift & 255)));
  return most;
}

}  // namespace

// Drawings have many shapes in one colour, or in colours that differ; gradients have neither,
// though some run to both sides at once.
bool AreColorSteps(const JOV_VektObject& group) {
  constexpr size_t kFewest = 16;
  constexpr int kWidest = 16;
  const auto& steps = group.GetChildren();
  if (steps.size() < kFewest) return false;
  size_t changes = 0;
  for (size_t i = 0; i < steps.size(); ++i) {
    if (!IsStep(*steps[i])) return false;
    if (i == 0) continue;
    const int difference = GetDifference(steps[i - 1]->GetAppearance().fillColor.GetPacked(),
                                         steps[i]->GetAppearance().fillColor.GetPacked());
    if (difference > kWidest) return false;
    changes += difference > 0;
  }
  return changes > steps.size() / 3;
}
