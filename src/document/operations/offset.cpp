#include "document/operations/offset.h"

#include <cmath>

#include "document/objects/shape.h"
#include "document/operations/results.h"

using namespace JOV_VektShapeClipper;

namespace {

enum OffsetTexts { kTooWide = 102004 };

JOV_VektClipSettings GetClipSettings(const JOV_VektOffsetSettings& settings) {
  return {.bOuterPathsOnly = settings.bOuterPathsOnly,
          .bFitCurves = settings.bFitCurves,
          .fTolerance = settings.fTolerance,
          .nJoinType = settings.nJoinType,
          .fMiterLimit = settings.fMiterLimit,
          .fDelta = settings.fDistance};
}

}  // namespace

int JOV_VektOffsetSettings::GetRefusal() const {
  if (!std::isfinite(fDistance) || !std::isfinite(fTolerance) ||
      !(fMiterLimit >= 0 && fMiterLimit <= 1000))
    return kRefusalBadNumbers;
  return std::abs(fDistance) > kWidest ? kTooWide : 0;
}

OperationResult JOV_VektObjectUtilsOffset::Run(Sources sources,
                                               const JOV_VektOffsetSettings& settings,
                                               const Cancel& cancel) {
  if (const int refusal = settings.GetRefusal()) return OperationResult::Refuse(refusal);
  if (settings.fDistance == 0 && !settings.bOuterPathsOnly) return {};
  JOV_VektClipSettings clip = GetClipSettings(settings);
  clip.bWithAttachments = false;
  const auto offset = [&](const JOV_VektObject& leaf) -> Rewritten {
    ObjectPointer shape = MakeReworked(leaf);
    AddOperand(*shape, {OffsetPolygons(ObjectToPolygons(leaf, clip), clip)}, clip);
    return shape->GetPathCount() > 0 ? Rewritten(std::move(shape)) : std::nullopt;
  };
  return RewriteLeaves(sources, offset, cancel, Clipped::kAsAreas);
}

ObjectPointer JOV_VektObjectUtilsOffset::OffsetObject(const JOV_VektObject& object,
                                                      const JOV_VektOffsetSettings& settings) {
  if (settings.GetRefusal()) return nullptr;
  return JOV_VektShapeClipper::OffsetObject(object, GetClipSettings(settings));
}

ObjectPointer JOV_VektObjectUtilsOffset::MakeOffset(const JOV_VektOffsetSettings& settings) {
  if (settings.GetRefusal()) return nullptr;
  const JOV_VektClipSettings clip = GetClipSettings(settings);
  const unsigned flags = (settings.bVisibleOnly ? kCollectVisible : kCollectAll) |
                         (settings.bSkipLocked ? kCollectUnlocked : kCollectAll);
  ObjectList leaves = GetLeaves(m_vSources, flags);
  if (!m_Union || leaves != m_vUnited || m_bOuterPathsOnly != settings.bOuterPathsOnly) {
    m_Union = UnionForOffset(GetSeenLeaves(m_vSources, flags), clip);
    m_vUnited = std::move(leaves);
    m_bOuterPathsOnly = settings.bOuterPathsOnly;
  }
  auto shape = std::make_unique<JOV_VektObjectShape>();
  AddOperand(*shape, {OffsetPolygons(*m_Union, clip)}, clip);
  for (const JOV_VektObject* leaf : m_vUnited) shape->MergeZList(*leaf);
  const JOV_Color grey(0x88, 0x88, 0x88);
  shape->SetFillColor(grey);
  shape->SetStrokeColor(grey);
  return shape;
}
