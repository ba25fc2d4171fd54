/*
 * Fits the artwork between two edges, each a circular arc or a straight-sided roof, and to a new
 * width and height. The mapping finds the heights of both edges at a point's place across and sets
 * the point between them in proportion. RunBridgeWarp returns the mapped box as a guide, whether
 * or not the artwork changes. In the dialog, linked bends are computed from each other so that
 * both arcs share a centre.
 */
#include "effects/warps/translate_curve.h"
#include "effects/warps/warps.h"
#include "effects/window/fx_dialog.h"
#include "geometry/units.h"

namespace {

enum BridgeTexts { kBridgeWarp = 114104, kImpossibleBridge = 114014 };
using Settings = JOV_VektFxBridgeWarpSettings;

/// How far below its ends an arc has its centre.
double GetCentreDepth(double bend, double halfWidth) {
  // From Pythagoras: a bend of 1 over a half width of 2 gives 1.5, and a radius of 1.5 + 1 = 2.5.
  // A bend of 0 would divide by 0, so callers handle it first.
  return (halfWidth * halfWidth - bend * bend) / (2 * bend);
}

/// The bend of an arc about the same centre whose ends lie so much lower.
double GetConcentricBend(double bend, double halfWidth, double lower) {
  if (bend == 0) return 0;
  // With bend 1, half width 2 and ends 1 lower, the depth falls to 0.5 and the bend grows to
  // hypot(2, 0.5) - 0.5, about 1.56.
  const double depth = GetCentreDepth(bend, halfWidth) - lower;
  return std::copysign(std::hypot(halfWidth, depth), bend) - depth;
}

class JOV_VektTranslateCurve_BridgeWarp : public JOV_VektTranslateCurve {
 public:
  JOV_VektTranslateCurve_BridgeWarp(const JOV_Rect<double>& box, const Settings& settings)
      : JOV_VektTranslateCurve(box), m_Settings(settings) {
    m_nNoImageText = kImpossibleBridge;
  }

  Point TranslatePoint(Point p) const override {
    constexpr double k = kDocumentUnitsPerInch;
    const double width = m_rcSource.Width(), height = m_rcSource.Height();
    const double x = width > 0 ? (p.x - m_ptCentre.x) * m_Settings.fWidth * k / width : 0;
    const double top = -m_Settings.fHeight * k / 2 - GetRise(m_Settings.fTopBend * k, x);
    const double bottom = m_Settings.fHeight * k / 2 - GetRise(m_Settings.fBottomBend * k, x);
    // Also catches the NaN that GetRise gives beyond its circle, since a comparison with it is
    // false.
    if (!(bottom > top)) return kNoImage;
    const double share = height > 0 ? (p.y - m_rcSource.top) / height : 0.5;
    return m_ptCentre + Point(x, std::lerp(top, bottom, share));
  }

 private:
  /// Of an edge above its ends, which stand at the sources' sides. No number beyond its circle.
  double GetRise(double bend, double x) const {
    const double half = m_rcSource.Width() / 2;
    if (bend == 0 || half == 0) return bend;
    if (m_Settings.bStraight) return bend * (1 - std::abs(x) / half);
    const double radius = std::abs(GetCentreDepth(bend, half) + bend);
    const double room = radius * radius - x * x;
    // Equals the radius minus the root, but keeps its precision when a slight bend makes the
    // radius huge. Radius 2.5 at x = 2 gives 4 / (2.5 + 1.5) = 1, just the bend, so the arc's end
    // has no rise. The tolerance keeps rounding at the end of a half circle from giving NaN.
    const double sag = x * x / (radius + std::sqrt(std::abs(room) < kSamePoint ? 0 : room));
    return bend - std::copysign(sag, bend);
  }

  Settings m_Settings;
};

class JOV_VektFxDialog_BridgeWarp : public FxDialog<Settings> {
 public:
  explicit JOV_VektFxDialog_BridgeWarp(Workspace& workspace)
      : FxDialog(workspace, {"JOVNS_VektFxBridgeWarpWindowController", kBridgeWarp},
                 RunBridgeWarp) {
    constexpr double kThinnest = 0.001;
    const double width = GetSourceBounds().Width();
    m_Settings.fWidth = std::max(width, kThinnest);
    m_Settings.fHeight = std::max(GetSourceBounds().Height(), kThinnest);
    const auto followTop = [this, width] {
      if (m_bLinked) m_Settings.ComputeBottomBend(width);
    };
    AddLength('eTof', m_Settings.fTopBend, {-100, 100, 0.1}, 2).OnChange(followTop);
    AddLength('eBof', m_Settings.fBottomBend, {-100, 100, 0.1}, 2).OnChange([this, width] {
      if (m_bLinked) m_Settings.ComputeTopBend(width);
    });
    AddFlag('cSyc', m_bLinked).OnChange(followTop);
    AddFlag('cStr', m_Settings.bStraight).OnChange(followTop);
    AddLength('eScx', m_Settings.fWidth, {0.1, 1000, 0.1}, 2).Accepts(kThinnest, 1000);
    AddLength('eScy', m_Settings.fHeight, {0.1, 1000, 0.1}, 2).Accepts(kThinnest, 1000);
  }

 private:
  void ShowResult(ObjectChange::Objects scene, const OperationResult& result) override {
    JOV_VektStrokeDash dashes;
    dashes.Set({6, 4});
    // Must happen before the scene is moved on. Without guides the last object is left as it is.
    if (!result.change.guides.empty()) scene.back()->SetDashSettings(&dashes);
    FxDialog::ShowResult(std::move(scene), result);
  }

  bool m_bLinked = false;
};

const CommandRows kCommands{{'mObW', ShowFx<JOV_VektFxDialog_BridgeWarp>, HasShapesSelected}};

}  // namespace

// Takes the width of the sources, not of the result, because GetRise puts the ends of the arcs
// there too.
void JOV_VektFxBridgeWarpSettings::ComputeBottomBend(double sourceWidth) {
  fBottomBend = bStraight ? fTopBend : GetConcentricBend(fTopBend, sourceWidth / 2, fHeight);
}

void JOV_VektFxBridgeWarpSettings::ComputeTopBend(double sourceWidth) {
  // The top's ends lie higher than the bottom's, hence the negative height.
  fTopBend = bStraight ? fBottomBend : GetConcentricBend(fBottomBend, sourceWidth / 2, -fHeight);
}

OperationResult RunBridgeWarp(Sources sources, const Settings& settings, const Cancel& cancel) {
  if (!(settings.fWidth > 0 && settings.fHeight > 0))
    return OperationResult::Refuse(kRefusalBadNumbers);
  const JOV_Rect<double> box = JOV_VektFx::GetBounds(sources);
  const bool isNeutral =
      settings.fTopBend == 0 && settings.fBottomBend == 0 &&
      std::abs(settings.fWidth * kDocumentUnitsPerInch - box.Width()) < kSamePoint &&
      std::abs(settings.fHeight * kDocumentUnitsPerInch - box.Height()) < kSamePoint;
  JOV_VektTranslateCurve_BridgeWarp mapping(box, settings);
  OperationResult result;
  if (!isNeutral) result = JOV_VektFx::WarpInPlace(sources, mapping, cancel);
  // Comes after the warp, whose result would otherwise overwrite the guides.
  result.change.guides = mapping.TranslateBox();
  return result;
}
