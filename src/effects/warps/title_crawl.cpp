/*
 * Warps the artwork in perspective, so that it narrows towards one end as if it lay on a receding
 * plane. The window's angle and height go to RunTitleCrawl, which builds a mapping around the
 * artwork's bounds and lets WarpInPlace take each outline through it. One point that comes too
 * near the eye refuses the whole warp.
 */
#include "effects/warps/translate_curve.h"
#include "effects/warps/warps.h"
#include "effects/window/fx_dialog.h"
#include "geometry/units.h"

namespace {

enum TitleCrawlTexts { kTitleCrawl = 114108 };
using Settings = JOV_VektFxTitleCrawlSettings;

class JOV_VektTranslateCurve_StarWars : public JOV_VektTranslateCurve {
 public:
  JOV_VektTranslateCurve_StarWars(const JOV_Rect<double>& box, const Settings& settings)
      : JOV_VektTranslateCurve(box),
        m_fEye(std::tan(settings.fAngle * kDegree) * settings.fHeight * kDocumentUnitsPerInch) {
    m_nNoImageText = kRefusalTooTall;
  }

  Point TranslatePoint(Point p) const override {
    // At -45 degrees and 3 inches m_fEye is -3 inches: a point 1.5 inches below the centre is at
    // distance 0.5 and doubles its offset, one 3 inches above is at 2 and halves it.
    return Project(p - m_ptCentre, 1 + (p.y - m_ptCentre.y) / m_fEye);
  }

 private:
  double m_fEye;  // how far above the middle it stands
};

class JOV_VektFxDialog_TitleCrawl : public FxDialog<Settings> {
 public:
  explicit JOV_VektFxDialog_TitleCrawl(Workspace& workspace)
      : FxDialog(workspace, {"JOVNS_VektFxTitleCrawlWindowController", kTitleCrawl},
                 RunTitleCrawl) {
    AddAngle('eAng', m_Settings.fAngle, 1, 1);
    AddLength('eHei', m_Settings.fHeight, {0.01, 1000, 1});
  }
};

const CommandRows kCommands{{'mOTc', ShowFx<JOV_VektFxDialog_TitleCrawl>, HasShapesSelected}};

}  // namespace

OperationResult RunTitleCrawl(Sources sources, const Settings& settings, const Cancel& cancel) {
  if (!(settings.fHeight > 0)) return OperationResult::Refuse(kRefusalBadNumbers);
  if (std::abs(std::remainder(settings.fAngle, 180)) == 90) return {};  // seen from straight above
  JOV_VektTranslateCurve_StarWars mapping(JOV_VektFx::GetBounds(sources), settings);
  return JOV_VektFx::WarpInPlace(sources, mapping, cancel);
}
