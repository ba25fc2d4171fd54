/*
 * Turns the flat artwork in space about the middle of its box and projects it back onto the page.
 * Run3dRotate builds the turn from three angles, refuses views that are nearly edge-on and warps
 * in place. Both windows run it; the second has no field for fPerspective, which keeps its initial
 * value there.
 */
#include "effects/warps/translate_curve.h"
#include "effects/warps/warps.h"
#include "effects/window/fx_dialog.h"
#include "geometry/matrix_3d.h"

namespace {

enum RotateTexts { k3dRotate = 114106, kPerspective = 114107 };
using Settings = JOV_VektFx3dRotateSettings;

class JOV_VektTranslateCurve_3dRotate : public JOV_VektTranslateCurve {
 public:
  JOV_VektTranslateCurve_3dRotate(const JOV_Rect<double>& box, const JOV_Matrix3D& turn,
                                  double perspective)
      : JOV_VektTranslateCurve(box), m_Turn(turn) {
    // Measured by the larger side, so that size does not alter the look: for 200 units, a
    // perspective of 50 puts the eye at 200 and 100 puts it at 100. The cap stops it from coming
    // nearer.
    if (perspective != 0)
      m_fEye = (1.5 - std::min(perspective, 100.0) / 100) * std::max(box.Width(), box.Height());
  }

  Point TranslatePoint(Point p) const override {
    // The artwork lies at z = 0 until TransformPoint changes all three in place.
    double x = p.x - m_ptCentre.x, y = p.y - m_ptCentre.y, z = 0;
    m_Turn.TransformPoint(x, y, z);
    // Factor 1 for the parallel view also avoids dividing by an eye distance of 0.
    return Project({x, y}, m_fEye != 0 ? 1 + z / m_fEye : 1);
  }

 private:
  JOV_Matrix3D m_Turn;
  double m_fEye = 0;  // its distance; none for a parallel view
};

class JOV_VektFxDialog_3dRotate : public FxDialog<Settings> {
 public:
  explicit JOV_VektFxDialog_3dRotate(Workspace& workspace)
      : FxDialog(workspace, {"JOVNS_VektFx3dRotateWindowController", k3dRotate}, Run3dRotate) {
    AddAngle('eOfx', m_Settings.fAngleX, 10).WithSlider('sOfx');
    AddAngle('eOfy', m_Settings.fAngleY, 10).WithSlider('sOfy');
    AddAngle('eOfz', m_Settings.fAngleZ, 10).WithSlider('sOfz');
    AddNumber('ePer', m_Settings.fPerspective, {0, 100, 5}).WithSlider('sPer');
  }
};

class JOV_VektFxDialog_Perspective : public FxDialog<Settings> {
 public:
  explicit JOV_VektFxDialog_Perspective(Workspace& workspace)
      : FxDialog(workspace, {"IDD_TOOLS_FX_PERSPECTIVE", kPerspective}, Run3dRotate) {
    AddAngle('eOfx', m_Settings.fAngleX, 1, 3);
    AddAngle('eOfy', m_Settings.fAngleY, 1, 3);
    AddAngle('eOfz', m_Settings.fAngleZ, 1, 3);
  }
};

const CommandRows kCommands{
    {'mO3r', ShowFx<JOV_VektFxDialog_3dRotate>, HasShapesSelected},
    {'mOPr', ShowFx<JOV_VektFxDialog_Perspective>, HasShapesSelected},
};

}  // namespace

OperationResult Run3dRotate(Sources sources, const Settings& settings, const Cancel& cancel) {
  JOV_Matrix3D turn;
  turn.RotateXYZ(settings.fAngleX, settings.fAngleY, settings.fAngleZ);
  if (turn.IsIdentity()) return {};
  // The determinant is the share of area left in the view. Its sign is dropped, since artwork seen
  // from behind, at -1 for a half turn about x, is still allowed.
  if (std::abs(turn.Determinant2D()) < 0.005) return OperationResult::Refuse(kRefusalEdgeOn);
  JOV_VektTranslateCurve_3dRotate mapping(JOV_VektFx::GetBounds(sources), turn,
                                          settings.fPerspective);
  return JOV_VektFx::WarpInPlace(sources, mapping, cancel);
}
