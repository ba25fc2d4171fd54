/*
 * Bends the artwork around an ellipse, its lower edge on the curve and its height pointing
 * outwards. RunArch makes radii from the size in inches and passes the mapping to WarpIntoGroup,
 * with the ellipse as a guide. The mapping measures the curve once, on construction, and looks up
 * each point in that table.
 */
#include <algorithm>
#include <numbers>

#include "effects/warps/translate_curve.h"
#include "effects/warps/warps.h"
#include "effects/window/fx_dialog.h"
#include "geometry/plane.h"
#include "geometry/units.h"

namespace {

enum ArchTexts { kArch = 114109 };
using Settings = JOV_VektFxArchSettings;

/// Lays the box's lower edge along an ellipse about the origin, from its top to both sides.
class JOV_VektTranslateCurve_Arch : public JOV_VektTranslateCurve {
 public:
  JOV_VektTranslateCurve_Arch(const JOV_Rect<double>& box, Point radii)
      : JOV_VektTranslateCurve(box), m_Radii(radii), m_vWays{0} {
    m_fStep = std::min({m_fStep, radii.x / 2, radii.y / 2});
    m_nNoImageText = kRefusalBadNumbers;
    // Adds up chords, starting from the 0 set above. The last of the 4097 entries is the whole way
    // round.
    for (int i = 0; i < kSteps; ++i)
      m_vWays.push_back(m_vWays.back() + GetPointDistance(GetPoint(i), GetPoint(i + 1)));
  }

  Point TranslatePoint(Point p) const override {
    double way = p.x - m_ptCentre.x;
    // Wraps into one round, also from left of the centre: if that is 100 long, -10 becomes 90.
    way -= std::floor(way / m_vWays.back()) * m_vWays.back();
    // The last entry is kept out of the search, so there is one to read even if rounding makes the
    // way a full round.
    const auto after = std::upper_bound(m_vWays.begin() + 1, m_vWays.end() - 1, way);
    const Point foot =
        GetPoint(double(after - m_vWays.begin()) - (*after - way) / (*after - after[-1]));
    // The gradient of the ellipse's equation is square to the curve, unlike the line from the
    // centre.
    const Point outwards =
        Unit({foot.x / (m_Radii.x * m_Radii.x), foot.y / (m_Radii.y * m_Radii.y)});
    return foot + outwards * (m_rcSource.bottom - p.y);
  }

 private:
  static constexpr int kSteps = 4096;

  Point GetPoint(double step) const {
    const double angle = 2 * std::numbers::pi * step / kSteps;
    return {m_Radii.x * std::sin(angle), -m_Radii.y * std::cos(angle)};
  }

  Point m_Radii;
  std::vector<double> m_vWays;  // from the top to each step
};

class JOV_VektFxDialog_Arch : public FxDialog<Settings> {
 public:
  explicit JOV_VektFxDialog_Arch(Workspace& workspace)
      : FxDialog(workspace, {"IDD_TOOLS_FX_ARCH", kArch}, RunArch) {
    AddLength('eXdi', m_Settings.fWidth, {0.01, 1000, 0.25});
    AddLength('eYdi', m_Settings.fHeight, {0.01, 1000, 0.25});
  }
};

const CommandRows kCommands{{'mOAr', ShowFx<JOV_VektFxDialog_Arch>, HasShapesSelected}};

}  // namespace

OperationResult RunArch(Sources sources, const Settings& settings, const Cancel& cancel) {
  if (!(settings.fWidth > 0 && settings.fHeight > 0))
    return OperationResult::Refuse(kRefusalBadNumbers);
  const auto radii = JOV_Point(settings.fWidth, settings.fHeight) * (kDocumentUnitsPerInch / 2);
  JOV_VektTranslateCurve_Arch mapping(JOV_VektFx::GetBounds(sources), radii);
  JOV_VektPathList ellipse;
  ellipse.AddOval({-radii.x, -radii.y, radii.x, radii.y});
  JOV_VektFx::Gathering gathering;
  for (const auto& path : ellipse.GetPaths()) gathering.guides.push_back(*path);
  return JOV_VektFx::WarpIntoGroup(sources, mapping, std::move(gathering), cancel);
}
