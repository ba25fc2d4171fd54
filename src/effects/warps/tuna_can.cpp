/*
 * Wraps the artwork around an upright can that is seen at a tilt. RunTunaCan uses one mapping
 * twice: WarpInPlace takes the artwork through it, then MakeGuides takes straight lines through it
 * to draw the can. Artwork wider than half the can's circumference runs on around the back and
 * over itself.
 */
#include <numbers>

#include "effects/warps/translate_curve.h"
#include "effects/warps/warps.h"
#include "effects/window/fx_dialog.h"
#include "geometry/units.h"

namespace {

enum TunaCanTexts { kTunaCan = 114105 };
using Settings = JOV_VektFxTunaCanSettings;

class JOV_VektTranslateCurve_TunaCan : public JOV_VektTranslateCurve {
 public:
  JOV_VektTranslateCurve_TunaCan(const JOV_Rect<double>& box, const Settings& settings)
      : JOV_VektTranslateCurve(box),
        m_fRadius(settings.fDiameter * kDocumentUnitsPerInch / 2),
        m_fTilt(std::sin(-settings.fAngle * kDegree)) {
    // Half a radius is half a radian of turn, so that even a small can gets about 13 steps around
    // it.
    m_fStep = std::min(m_fStep, m_fRadius / 2);
    m_nNoImageText = kRefusalBadNumbers;
  }

  Point TranslatePoint(Point p) const override {
    const double turn = (p.x - m_ptCentre.x) / m_fRadius;
    return {m_ptCentre.x + m_fRadius * std::sin(turn), p.y + m_fRadius * m_fTilt * std::cos(turn)};
  }

  /// The can's rims and sides.
  std::vector<JOV_VektPath> MakeGuides() {
    constexpr double kMargin = 20;
    const double top = m_rcSource.top - kMargin, bottom = m_rcSource.bottom + kMargin;
    const double x = m_ptCentre.x, half = std::numbers::pi * m_fRadius;
    // A rim spans turns from -pi to pi and closes into an ellipse. The sides stand at -pi / 2 and
    // pi / 2, where the can looks widest.
    return {TranslateLine({x - half, top}, {x + half, top}),
            TranslateLine({x - half, bottom}, {x + half, bottom}),
            TranslateLine({x - half / 2, top}, {x - half / 2, bottom}),
            TranslateLine({x + half / 2, top}, {x + half / 2, bottom})};
  }

 private:
  double m_fRadius;
  double m_fTilt;
};

class JOV_VektFxDialog_TunaCan : public FxDialog<Settings> {
 public:
  explicit JOV_VektFxDialog_TunaCan(Workspace& workspace)
      : FxDialog(workspace, {"JOVNS_VektFxTunaCanWindowController", kTunaCan}, RunTunaCan) {
    // At 1.1 widths the artwork's edges turn by 1 / 1.1, about 0.91 radians, which is short of the
    // can's side at pi / 2.
    m_Settings.fDiameter = std::max(1.1 * GetSourceBounds().Width(), 0.01);
    AddAngle('eAng', m_Settings.fAngle, 1, 1);
    AddLength('eDia', m_Settings.fDiameter, {0.01, 1000, 1});
  }
};

const CommandRows kCommands{{'mOTu', ShowFx<JOV_VektFxDialog_TunaCan>, HasShapesSelected}};

}  // namespace

OperationResult RunTunaCan(Sources sources, const Settings& settings, const Cancel& cancel) {
  if (!(settings.fDiameter > 0)) return OperationResult::Refuse(kRefusalBadNumbers);
  JOV_VektTranslateCurve_TunaCan mapping(JOV_VektFx::GetBounds(sources), settings);
  OperationResult result = JOV_VektFx::WarpInPlace(sources, mapping, cancel);
  result.change.guides = mapping.MakeGuides();
  return result;
}
