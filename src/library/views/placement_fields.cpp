/*
 * Shows and reads the fields for place, size and angle on behalf of a dialog that owns the values.
 * Show writes the values into the fields, and Read takes back the one field whose editing has
 * ended. Values holds references, so Read changes the caller's data directly although it is const
 * itself.
 */
#include "library/views/placement_fields.h"

#include <cmath>

#include "workspace/length_fields.h"

namespace {

// Bounds positions in both directions and also the greatest width and height.
constexpr double kFarthest = 1200;  // inches

}

PlacementFields::PlacementFields(JOV_Dialog* dialog, DocumentUnits units, double smallestSide)
    : keepRatio(dialog, 'cKep'),
      m_eUnits(units),
      m_fSmallestSide(smallestSide),
      m_X(dialog, 'ePoX'),
      m_Y(dialog, 'ePoY'),
      m_Width(dialog, 'eWid'),
      m_Height(dialog, 'eHei'),
      m_Angle(dialog, 'eAng') {
  m_Angle.SetFilter(m_Angle.kSignedDecimal);
}

void PlacementFields::Show(const Values& values) {
  ShowLength(m_X, m_eUnits, values.x);
  ShowLength(m_Y, m_eUnits, values.y);
  ShowLength(m_Width, m_eUnits, values.width);
  ShowLength(m_Height, m_eUnits, values.height);
  m_Angle.SetDouble(values.angle, 1);
}

void PlacementFields::Enable(bool bEnable) {
  for (JOV_Control* control :
       std::initializer_list<JOV_Control*>{&m_X, &m_Y, &m_Width, &m_Height, &m_Angle, &keepRatio})
    control->Enable(bEnable);
}

void PlacementFields::Read(long id, const Values& values) const {
  double value = 0;
  // An entry that can't be read or is out of range leaves the old value unchanged, without a
  // message.
  const auto holds = [&](const JOV_ControlEditBoxMeasure& field, double least) {
    return id == field.GetId() && ReadLength(field, m_eUnits, value) && value >= least &&
           value <= kFarthest;
  };
  const auto resize = [&](double& side, double& other) {
    // The other side must be scaled before this one is overwritten: 4 by 3 with a new width of 6
    // gives 3 * 6 / 4 = 4.5. A side of 0 has no ratio to keep.
    if (keepRatio.GetCheck() && side > 0) other *= value / side;
    side = value;
  };
  if (holds(m_X, -kFarthest)) values.x = value;
  if (holds(m_Y, -kFarthest)) values.y = value;
  if (holds(m_Width, m_fSmallestSide)) resize(values.width, values.height);
  if (holds(m_Height, m_fSmallestSide)) resize(values.height, values.width);
  if (id == m_Angle.GetId() && m_Angle.GetDoubleChecked(value))
    values.angle = std::fmod(std::fmod(value, 360) + 360, 360);
}
