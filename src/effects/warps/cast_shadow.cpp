/*
 * Draws the shadow that upright artwork throws on the ground, as a new shape behind it.
 * RunCastShadow projects the visible shapes through the mapping, centres the result on the
 * artwork, turns it into polygons and, if asked, cuts the artwork out of them. The light's height
 * counts from the top of the artwork, and the ground lies at its bottom edge.
 */
#include "document/operations/results.h"
#include "effects/outlines/shadows.h"
#include "effects/warps/translate_curve.h"
#include "effects/warps/warps.h"
#include "effects/window/fx_dialog.h"
#include "geometry/units.h"

namespace {

enum CastShadowTexts { kCastShadow = 114111, kLightTooLow = 114015 };
using Settings = JOV_VektFxCastShadowSettings;

/// The artwork stands on the ground, and its shadow there is seen from above.
class JOV_VektTranslateCurve_CastShadow : public JOV_VektTranslateCurve {
 public:
  JOV_VektTranslateCurve_CastShadow(const JOV_Rect<double>& box, const Settings& settings)
      : JOV_VektTranslateCurve(box), m_Settings(settings) {}

  Point TranslatePoint(Point p) const override {
    constexpr double k = kDocumentUnitsPerInch;
    const double height = m_rcSource.Height(), lightY = height + m_Settings.fLightY * k;
    // The ray from the light meets the ground at so many times its way to the point.
    const double reach = lightY / (lightY - (m_rcSource.bottom - p.y));
    const double x = std::lerp(m_Settings.fLightX * k, p.x - m_ptCentre.x, reach);
    const double depth = m_Settings.fLightZ * k * (reach - 1);
    // All points get the same height here, so only the depth, 0 at the artwork's foot, spreads the
    // shadow up and down.
    return Project({x, -2 * height}, 1 + depth / (1.4 * height));
  }

 private:
  Settings m_Settings;
};

class JOV_VektFxDialog_CastShadow : public FxDialog<Settings> {
 public:
  explicit JOV_VektFxDialog_CastShadow(Workspace& workspace)
      : FxDialog(workspace, {"JOVNS_VektFxCastShadowWindowController", kCastShadow},
                 KeepInSight(workspace, RunCastShadow)) {
    AddLength('eOfx', m_Settings.fLightX, {-100, 100, 0.1});
    AddLength('eOfy', m_Settings.fLightY, {-100, 100, 0.1});
    AddLength('eOfz', m_Settings.fLightZ, {-100, 100, 0.1});
    AddColor('bCol', m_Settings.color);
    AddFlag('cRmf', m_Settings.bRemoveForeground);
  }
};

const CommandRows kCommands{{'mOcs', ShowFx<JOV_VektFxDialog_CastShadow>, HasShapesSelected}};

}  // namespace

OperationResult RunCastShadow(Sources sources, const Settings& settings, const Cancel& cancel) {
  const SeenLeaves leaves = GetSeenLeaves(sources, kCollectVisible | kFramesForPaint);
  const JOV_Rect<double> box = ComputeBounds(leaves);
  if (!(settings.fLightY > 0)) return OperationResult::Refuse(kLightTooLow);
  // Without fLightZ there is no depth and the shadow would be a line; without height the mapping
  // would divide by 0.
  if (settings.fLightZ == 0 || !(box.Height() > 0)) return OperationResult::Refuse(kRefusalEdgeOn);

  JOV_VektTranslateCurve_CastShadow mapping(box, settings);
  ObjectPointer images = MakeHolder(*leaves[0], false);
  for (const JOV_VektObject* leaf : leaves) {
    if (cancel.IsCancelled()) return {};
    images->AddChild(JOV_VektFx::TranslateObject(*leaf, mapping));
  }
  if (mapping.GetRefusal()) return OperationResult::Refuse(mapping.GetRefusal());
  // The projection does not keep the artwork's place, so the centres are brought together. This
  // must come before the foreground is cut out where it stands.
  const JOV_Point<double> way = box.Center() - images->GetBounds().Center();
  images->TransformPaths(Matrix3x3::Translation(way.x, way.y));

  using namespace JOV_VektShapeClipper;
  ClipOperand shadow = ObjectToPolygons(*images);
  if (settings.bRemoveForeground)
    shadow = CombineOperands(shadow, UnionForOffset(leaves), kFirstMinusSecond);
  const SeenLeaves all = GetSeenLeaves(sources, kCollectVisible | kFramesForPaint | kWithPictures);
  return AddBehind(sources, MakeShadowShape(all, shadow, settings.color), "Shadow");
}
