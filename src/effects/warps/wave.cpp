/*
 * Shifts the artwork up and down along a sine wave that runs across the page. RunWave turns waves
 * per inch into a wave length, and WarpInPlace then moves each point by an amount that depends on
 * its x alone. The wave starts at x = 0 and not at the artwork, so pieces warped one by one still
 * fit together.
 */
#include <numbers>

#include "effects/warps/translate_curve.h"
#include "effects/warps/warps.h"
#include "effects/window/fx_dialog.h"
#include "geometry/units.h"

namespace {

enum WaveTexts { kWave = 114100 };

class JOV_VektTranslateCurve_Wave : public JOV_VektTranslateCurve {
 public:
  JOV_VektTranslateCurve_Wave(const JOV_Rect<double>& box, const JOV_VektFxWaveSettings& settings)
      : JOV_VektTranslateCurve(box),
        m_fWaveLength(kDocumentUnitsPerInch / settings.fFrequency),
        m_fAmplitude(settings.fAmplitude * kDocumentUnitsPerInch) {
    // In a step that held two whole waves, the three samples of AddImages would all lie at the
    // height of its ends and pass for straight.
    m_fStep = std::min(m_fStep, m_fWaveLength / 8);
    m_nNoImageText = kRefusalBadNumbers;
  }

  Point TranslatePoint(Point p) const override {
    return {p.x, p.y + std::sin(2 * std::numbers::pi * p.x / m_fWaveLength) * m_fAmplitude};
  }

 private:
  double m_fWaveLength;
  double m_fAmplitude;
};

class JOV_VektFxDialog_Wave : public FxDialog<JOV_VektFxWaveSettings> {
 public:
  explicit JOV_VektFxDialog_Wave(Workspace& workspace)
      : FxDialog(workspace, {"JOVNS_VektFxWaveWindowController", kWave}, RunWave) {
    AddNumber('eCyc', m_Settings.fFrequency, {0.01, 100, 0.1}, 2).Accepts(0, 100);
    AddLength('eAmp', m_Settings.fAmplitude, {-100, 100, 0.1});
  }
};

const CommandRows kCommands{{'mOWv', ShowFx<JOV_VektFxDialog_Wave>, HasShapesSelected}};

}  // namespace

OperationResult RunWave(Sources sources, const JOV_VektFxWaveSettings& settings,
                        const Cancel& cancel) {
  if (!(settings.fFrequency >= 0)) return OperationResult::Refuse(kRefusalBadNumbers);
  // Has to come before the mapping is made, which divides by the frequency.
  if (settings.fFrequency == 0 || settings.fAmplitude == 0) return {};
  JOV_VektTranslateCurve_Wave mapping(JOV_VektFx::GetBounds(sources), settings);
  return JOV_VektFx::WarpInPlace(sources, mapping, cancel);
}
