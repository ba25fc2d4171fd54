#include "formats/hard_mask.h"

#include "document/objects/artwork.h"
#include "document/objects/group.h"
#include "document/objects/shape.h"
#include "document/operations/results.h"
#include "document/paths/path_polygons.h"
#include "foundation/limits.h"

namespace {

using Object = JOV_VektObject;

constexpr double kSlack = 0.02;

/// How much is seen of what lies below a plain shape; nothing for any other.
std::optional<double> GetShare(const Object& leaf) {
  const JOV_VektAppearance& look = leaf.GetAppearance();
  const bool isPlain = leaf.GetKind() == Object::kShape && look.fillType == FillType::kColor &&
                       look.strokeType == StrokeType::kNone && look.blendMode == BlendMode::kNormal;
  const double light = look.fillColor.GetLuminance();
  // What is dark and see-through lets some of the shapes below it show.
  if (!isPlain || (light < kSlack && look.fillAlpha < 1 - kSlack)) return std::nullopt;
  return light < kSlack ? 0 : light * look.fillAlpha;
}

struct SeenArea {
  Polygons area;
  double share = 0;
};

/// Nothing for a mask that is soft anywhere.
std::optional<SeenArea> FindSeenArea(const Object& mask) {
  SeenArea seen;
  Polygons next;  // shapes that lie on each other and all show what is below them, or all hide it
  bool isHard = true, isNextShown = true;
  const auto add = [&] {
    seen.area = polygons::Combine(
        seen.area, next,
        isNextShown ? polygons::Operation::kUnion : polygons::Operation::kDifference);
    next.clear();
  };
  mask.VisitTree([&](const Object& part) {
    isHard &= part.GetClipType() == Object::kNoClip;
    if (part.IsContainer() || !isHard) return;
    const std::optional<double> share = GetShare(part);
    const bool isShown = share > 0.0;
    if (isShown && seen.share == 0) seen.share = *share;
    isHard &= share && (!isShown || std::abs(*share - seen.share) < kSlack);
    if (isShown != isNextShown) add();
    isNextShown = isShown;
    polygons::Append(next, GetShownArea(part));
  });
  add();
  return isHard && !seen.area.empty() ? std::optional(seen) : std::nullopt;
}

/// What overlaps would shine through itself if each were see-through alone: then the mask stays.
void LetShine(Object& content, std::unique_ptr<Object>& mask, double share) {
  std::vector<Object*> looks;
  VisitLooks(content, [&looks](Object& leaf) { looks.push_back(&leaf); });
  if (looks.size() == 1) {
    const JOV_VektAppearance look = looks[0]->GetAppearance();
    looks[0]->SetFillAlpha(look.fillAlpha * share);
    looks[0]->SetStrokeAlpha(look.strokeAlpha * share);
    return;
  }
  auto masked = std::make_unique<JOV_VektObjectGroup>();
  masked->TakeChildrenOf(content);
  masked->AddChild(std::move(mask));
  masked->SetClipType(Object::kClipMask);
  content.AddChild(std::move(masked));
}

}  // namespace

bool MakeClip(std::unique_ptr<Object>& mask, Object& content) {
  constexpr double kSeconds = 1;
  bool isClip = false;
  limits::Run(limits::Budget::ForSeconds(kSeconds), [&] {
    const std::unique_ptr<Object> shapes = CopyAsSeen(*mask);
    const std::optional<SeenArea> seen = shapes ? FindSeenArea(*shapes) : std::nullopt;
    if (!seen) return;
    std::vector<const JOV_VektPath*> edges;
    shapes->VisitLeaves([&edges](const Object& leaf) {
      for (const auto& path : leaf.GetOwnPaths().GetPaths()) edges.push_back(path.get());
    });
    auto clip = std::make_unique<JOV_VektObjectShape>();
    AddPolygons(clip->GetOwnPaths(), seen->area, kRefitTolerance, edges);
    clip->SetCutDrawType(CutDrawType::kPrintCutPrint);
    clip->SetFillType(FillType::kNone);
    clip->SetName(mask->GetName());
    if (seen->share < 1 - kSlack) LetShine(content, mask, seen->share);
    mask = std::move(clip);
    isClip = true;
  });
  return isClip;
}
