/*
 * Draws the outline of the artwork's box inwards, at the middles of its sides or at its corners,
 * depending on the sign of the amount. Both commands share the formula; the spherical map also
 * truncates the result to whole units and goes through WarpInPlace, the barrel distortion through
 * WarpIntoGroup. Each checks the amount before it builds its mapping from the sources' bounds.
 */
#include <numbers>

#include "effects/warps/translate_curve.h"
#include "effects/warps/warps.h"
#include "effects/window/fx_dialog.h"

namespace {

enum BarrelTexts { kBarrelDistortion = 114101, kSphericalMap = 114102 };
using Settings = JOV_VektFxBarrelDistortionSettings;

class JOV_VektTranslateCurve_BarrelDistortion : public JOV_VektTranslateCurve {
 public:
  JOV_VektTranslateCurve_BarrelDistortion(const JOV_Rect<double>& box, int64_t amount)
      : JOV_VektTranslateCurve(box), m_bCornersMove(amount < 0) {
    // The height alone sets the amplitude, for shifts across as well. At 100 units high, reach is
    // min(99, 51) = 51, so an amount of 100 gives 49 and -50 gives -24.5.
    const double height = box.Height();
    const double reach = std::min(std::trunc(height) - 1, std::ceil(height / 2) + 1);
    m_fAmplitude = double(amount) / 100 * (std::max(reach, 0.0) - 2);
  }

  Point TranslatePoint(Point p) const override {
    // From 0 to 1 across the box; a box without width or height has only its middle.
    const auto getShare = [](double way, double side) { return side > 0 ? way / side : 0.5; };
    const double across = getShare(p.x - m_rcSource.left, m_rcSource.Width());
    const double down = getShare(p.y - m_rcSource.top, m_rcSource.Height());
    // The first factor is 1 at the near edge, 0 in the middle and -1 at the far edge, so opposite
    // edges move towards each other. With amplitude 49 the sine moves a side's middle by 49 and
    // leaves corners alone; with -49 the subtracted 1 makes it the reverse.
    const auto getShift = [this](double own, double other) {
      return (1 - 2 * own) * m_fAmplitude * (std::sin(std::numbers::pi * other) - m_bCornersMove);
    };
    return p + Point(getShift(across, down), getShift(down, across));
  }

 private:
  bool m_bCornersMove;
  double m_fAmplitude;
};

class JOV_VektTranslateCurve_SphericalMap : public JOV_VektTranslateCurve_BarrelDistortion {
 public:
  JOV_VektTranslateCurve_SphericalMap(const JOV_Rect<double>& box, int64_t amount)
      : JOV_VektTranslateCurve_BarrelDistortion(box, amount) {
    m_fStep = 2;
    // Truncation makes the image jump from unit to unit.
    m_bContinuous = false;
  }

  Point TranslatePoint(Point p) const override {
    const Point corner(m_rcSource.left, m_rcSource.top);
    // The qualified call avoids this override. Counting from the box's corner makes the rounding
    // independent of its place on the page.
    const Point inBox = JOV_VektTranslateCurve_BarrelDistortion::TranslatePoint(p) - corner;
    return corner + Point(std::trunc(inBox.x), std::trunc(inBox.y));
  }
};

class JOV_VektFxDialog_BarrelDistortion : public FxDialog<Settings> {
 public:
  explicit JOV_VektFxDialog_BarrelDistortion(Workspace& workspace)
      : FxDialog(workspace, {"JOVNS_VektFxBarrelDistortionWindowController", kBarrelDistortion},
                 RunBarrelDistortion) {
    AddCount('eThr', m_Settings.nAmount, {-100, 100}).WithSlider('slTh');
  }
};

class JOV_VektFxDialog_SphericalMap : public FxDialog<Settings> {
 public:
  explicit JOV_VektFxDialog_SphericalMap(Workspace& workspace)
      : FxDialog(workspace, {"IDD_TOOLS_FX_SPHERICALMAP", kSphericalMap}, RunSphericalMap, {1}) {
    AddCount('eMax', m_Settings.nAmount, {-100, 100}).WithSlider('slMx');
  }
};

const CommandRows kCommands{
    {'mOBr', ShowFx<JOV_VektFxDialog_BarrelDistortion>, HasShapesSelected},
    {'mOSm', ShowFx<JOV_VektFxDialog_SphericalMap>, HasShapesSelected},
};

}  // namespace

OperationResult RunBarrelDistortion(Sources sources, const Settings& settings,
                                    const Cancel& cancel) {
  if (std::abs(settings.nAmount) > 100) return OperationResult::Refuse(kRefusalBadNumbers);
  if (settings.nAmount == 0) return {};
  JOV_VektTranslateCurve_BarrelDistortion mapping(JOV_VektFx::GetBounds(sources), settings.nAmount);
  return JOV_VektFx::WarpIntoGroup(sources, mapping, {"<barreldistort>"}, cancel);
}

OperationResult RunSphericalMap(Sources sources, const Settings& settings, const Cancel& cancel) {
  if (std::abs(settings.nAmount) > 100) return OperationResult::Refuse(kRefusalBadNumbers);
  // Not just a shortcut: with amplitude 0 the mapping would still truncate the points.
  if (settings.nAmount == 0) return {};
  JOV_VektTranslateCurve_SphericalMap mapping(JOV_VektFx::GetBounds(sources), settings.nAmount);
  return JOV_VektFx::WarpInPlace(sources, mapping, cancel);
}
