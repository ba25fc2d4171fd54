#include "formats/color_steps.h"

#include <algorithm>
#include <cstdlib>

#include "document/objects/artwork.h"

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
std::optional<JOV_Color> FindColorOfSteps(const JOV_VektObject& group) {
  constexpr size_t kFewest = 16;
  constexpr int kWidest = 16;
  const auto& steps = group.GetChildren();
  if (steps.size() == 1 && !GetClipFrame(*steps[0])) return FindColorOfSteps(*steps[0]);
  if (steps.size() < kFewest) return {};
  size_t changes = 0;
  for (size_t i = 0; i < steps.size(); ++i) {
    if (!IsStep(*steps[i])) return {};
    if (i == 0) continue;
    const int difference = GetDifference(steps[i - 1]->GetAppearance().fillColor.GetPacked(),
                                         steps[i]->GetAppearance().fillColor.GetPacked());
    if (difference > kWidest) return {};
    changes += difference > 0;
  }
  if (changes <= steps.size() / 3) return {};
  return steps[steps.size() / 2]->GetAppearance().fillColor;
}
