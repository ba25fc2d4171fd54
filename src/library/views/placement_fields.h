#pragma once

#include "document/data.h"
#include "ui/controls/button.h"
#include "ui/controls/measure_edit_box.h"

/// The fields for place, size and angle that the windows of patterns and templates share.
class PlacementFields {
 public:
  /// In inches and degrees.
  struct Values {
    double &x, &y, &width, &height, &angle;
  };

  PlacementFields(JOV_Dialog* dialog, DocumentUnits units, double smallestSide);

  void Show(const Values& values);
  void Enable(bool bEnable);
  /// Takes the field with this id, if it is one of them and holds something that can be.
  void Read(long id, const Values& values) const;

  JOV_ControlCheckBox keepRatio;

 private:
  const DocumentUnits m_eUnits;
  const double m_fSmallestSide;
  JOV_ControlEditBoxMeasure m_X, m_Y, m_Width, m_Height;
  JOV_ControlEditBox m_Angle;
};
