/*
 * Keeps a gradient in step with the letters that share it when their layout changes. FindGradients
 * groups the placed letters by gradient and measures a box around each group; its result from
 * before the layout goes to FollowLetters afterwards, which measures again and pairs the groups by
 * gradient. The gradients must therefore not change in between, or the old box isn't found.
 */
#include "document/text/letter_gradients.h"

#include <algorithm>

#include "document/paths/path_polygons.h"
#include "geometry/plane.h"

namespace {

using Box = JOV_Rect<double>;

// Equal gradients under different transforms make two groups, because a box is measured through
// the inverse of its group's transform.
auto FindSame(auto& gradients, const JOV_VektGradient& gradient) {
  return std::ranges::find_if(gradients, [&](const LetterGradient& other) {
    return other.gradient == gradient && other.gradient.GetTransform() == gradient.GetTransform();
  });
}

/// As it was laid across the box, where middles are whole numbers, and not dragged elsewhere since.
bool Spans(const JOV_VektGradient& gradient, const Box& box) {
  JOV_VektGradient laid = gradient;
  laid.ResetPoints(box);
  const JOV_VektGradient::Points &now = gradient.GetPlacedPoints(), &then = laid.GetPlacedPoints();
  return IsNear(then.start, now.start, 1) && IsNear(then.end, now.end, 1);
}

}  // namespace

LetterGradients FindGradients(const std::vector<JOV_VektObjectGlyph*>& glyphs) {
  LetterGradients found;
  for (JOV_VektObjectGlyph* glyph : glyphs) {
    const JOV_VektGradient* gradient = glyph->GetAppearance().gradient.Get();
    if (!gradient || !glyph->IsPlaced()) continue;
    auto shared = FindSame(found, *gradient);
    if (shared == found.end()) shared = found.insert(shared, {*gradient, {}, {}});
    shared->letters.push_back(glyph);
    const Matrix3x3 back = gradient->GetTransform().Inverse();
    for (const auto& path : glyph->GetOwnPaths().GetPaths())
      shared->box = Unite(shared->box, path->GetCurveBounds(back));
  }
  return found;
}

void FollowLetters(const LetterGradients& before, const std::vector<JOV_VektObjectGlyph*>& glyphs,
                   bool bTyped) {
  for (LetterGradient& now : FindGradients(glyphs)) {
    const auto old = FindSame(before, now.gradient);
    const Box from = old != before.end() ? old->box : Box{};
    if (now.box == from || now.box == Box{}) continue;
    // A text that is being read has its gradient in place already.
    if (from == Box{} && !bTyped) continue;
    const Matrix3x3 transform = now.gradient.GetTransform();
    // A gradient that spanned the old box, or is new while one types, is laid across the new box.
    // Any other stays put during typing and is otherwise stretched along: from a box 0 to 100 wide
    // to one 0 to 200 wide, a point at 25 goes to 50.
    if (from == Box{} || Spans(now.gradient, from)) {
      now.gradient.ResetPoints(now.box);
    } else {
      if (bTyped) continue;
      now.gradient.SetTransform(MapBox(from, now.box));
      now.gradient.CommitDisplayPoints();
    }
    // The stretch took the place of the gradient's own transform, which is put back here.
    now.gradient.SetTransform(transform);
    // The group holds a copy, so the letters see the change only when it is handed to them.
    for (JOV_VektObjectGlyph* letter : now.letters) letter->SetGradient(&now.gradient);
  }
}
