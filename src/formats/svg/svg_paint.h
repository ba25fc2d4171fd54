#pragma once

#include <vector>

#include "formats/svg/svg_style.h"

class SvgDocument;

/// A gradient or pattern, with those that it takes after by "href".
class SvgPaintServer {
 public:
  SvgPaintServer(const SvgDocument& document, const SvgElement& element);

  /// From the nearest that has it.
  std::string_view GetAttribute(std::string_view name) const;
  /// From the nearest that has one which can be undone.
  Matrix3x3 GetTransform(const char* name, const SvgMeasure& measure) const;
  /// The nearest with stops or content; null for none.
  const SvgElement* GetContent() const;

  /// The gradient of an outline with this box, in the outline's coordinates. A gradient that has no
  /// extent is left with its last stop.
  JOV_VektGradient MakeGradient(std::vector<JOV_VektGradient::GRADIENT_RECORD> stops,
                                const JOV_Rect<double>& box, SvgMeasure measure) const;

 private:
  std::vector<const SvgElement*> m_vChain;
};

/// From the unit square to the box.
Matrix3x3 MapUnitSquareTo(const JOV_Rect<double>& box);

/// The region of a mask or filter: the box of what it works on and a tenth more all round, unless
/// the element says otherwise.
JOV_Rect<double> GetSvgRegion(const SvgElement& element, const JOV_Rect<double>& box,
                              SvgMeasure measure);
