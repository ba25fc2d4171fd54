/*
 * Makes a coloured copy of the united selection, moved by an offset, and puts it behind the
 * originals. The dialog fills the settings and hands them to RunDropShadow, which refuses bad
 * numbers before it does any geometry. The unmoved front is kept beside the shadow, because both
 * ways of cutting need it.
 */
#include "document/operations/offset.h"
#include "effects/outlines/shadows.h"
#include "effects/window/fx_dialog.h"
#include "geometry/units.h"

using namespace JOV_VektShapeClipper;

namespace {

enum DropShadowTexts { kDropShadow = 114121 };
using Settings = JOV_VektFxDropShadowSettings;

class JOV_VektFxDialog_DropShadow : public FxDialog<Settings> {
 public:
  explicit JOV_VektFxDialog_DropShadow(Workspace& workspace)
      : FxDialog(workspace, {"JOVNS_VektFxDropShadowWindowController", kDropShadow},
                 KeepInSight(workspace, RunDropShadow)) {
    AddLength('eOfx', m_Settings.fXOffset, {-100, 100, 0.1});
    AddLength('eOfy', m_Settings.fYOffset, {-100, 100, 0.1});
    AddLength('eIns', m_Settings.fInset, {0, 40, 0.1});
    AddColor('bCol', m_Settings.color);
    AddFlag('cRmf', m_Settings.bRemoveForeground);
  }
};

const CommandRows kCommands{{'mOds', ShowFx<JOV_VektFxDialog_DropShadow>, HasSelection}};

}  // namespace

OperationResult RunDropShadow(Sources sources, const Settings& settings, const Cancel& cancel) {
  const auto way = JOV_Point(settings.fXOffset, settings.fYOffset) * kDocumentUnitsPerInch;
  const double inset = settings.fInset * kDocumentUnitsPerInch;
  // Written as a negated comparison so that an offset that isn't a number is refused too.
  if (!(std::abs(way.x) + std::abs(way.y) < kFarthest / 1000))
    return OperationResult::Refuse(kRefusalBadNumbers);
  if (const int refusal = JOV_VektOffsetSettings{.fDistance = inset}.GetRefusal())
    return OperationResult::Refuse(refusal);

  const SeenLeaves leaves = GetSeenLeaves(sources, kCollectVisible | kWithPictures);
  const ClipOperand front = UnionForOffset(leaves);
  ClipOperand shadow = front;
  const Matrix3x3 shift = Matrix3x3::Translation(way.x, way.y);
  polygons::Transform(shadow.area, shift);
  // Area, lines and sources describe the same shadow in different forms, so they have to move by
  // the same shift.
  for (auto* paths : {&shadow.lines, &shadow.sources})
    for (JOV_VektPath& path : *paths) path.TransformAndBake(shift);
  if (cancel.IsCancelled()) return {};
  // The front is grown by the inset before it is cut out, which leaves a gap between it and the
  // shadow. As this already removes what lies under the front, the flag matters just without an
  // inset.
  if (inset > 0)
    shadow = CombineOperands(shadow, {OffsetPolygons(front, {.fMiterLimit = 8, .fDelta = inset})},
                             kFirstMinusSecond);
  else if (settings.bRemoveForeground)
    shadow = CombineOperands(shadow, front, kFirstMinusSecond);
  return AddBehind(sources, MakeShadowShape(leaves, shadow, settings.color), "Shadow");
}
