#pragma once

#include "foundation/rect.h"

class JOV_GfxContext2d;
struct Profile;

/// A picture of a machine at the end of the material that goes in first, so that the user sees how
/// to load it. All is in document units.
class JOV_VektControlCutPreview_Cutter {
 public:
  /// The material moves up and down when the mat is vertical, else sideways. The machine stands at
  /// the end that is nearer to its origin.
  JOV_VektControlCutPreview_Cutter(const Profile& profile, const JOV_Rect<double>& material,
                                   bool bVertical, JOV_Point<double> origin);

  JOV_Rect<double> GetBounds() const;
  /// With arrows that show the way into it.
  void Draw(JOV_GfxContext2d& context) const;

 private:
  struct Look;
  static const Look& FindLook(const Profile& profile);

  const Look* m_pLook;
  JOV_Point<double> m_Middle;  // of the material's edge
  JOV_Point<double> m_Away;    // from the material, along an axis
  double m_dOpening;           // half of it
  double m_dUnit;              // in which the look is given
};
