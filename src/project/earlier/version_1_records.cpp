/*
 * Places the objects of the first version on the mat and keeps the frame and the font that go with
 * them. The matrices apply from left to right, so a point goes from the object to its row and from
 * there to the mat. The frame's handles are worked out once, when it is made, and its bounds and
 * hit test use nothing else.
 */
#include "project/earlier/version_1_records.h"

#include <numbers>

#include "foundation/xml/xml_writer.h"
#include "geometry/plane.h"
#include "project/elements/values.h"

JOV_CricutObject::JOV_CricutObject(const JOV_XmlNode& element)
    : position{ReadOr(element, "x", 0.0), ReadOr(element, "y", 0.0)},
      size{ReadOr(element, "w", 1.0), ReadOr(element, "h", 1.0)},
      angle(std::fmod(ReadOr(element, "angle", 0.0), 360)),
      flip(ReadOr(element, "flip", false)) {
  // Written as a negation so that a size that is not a number becomes 1 as well, like zero and
  // negative ones.
  if (!(size.x > 0)) size.x = 1;
  if (!(size.y > 0)) size.y = 1;
}

Matrix3x3 JOV_CricutObject::GetPlacement() const {
  const double turn = angle * std::numbers::pi / 180, cosine = std::cos(turn),
               sine = std::sin(turn);
  return Matrix3x3::Affine(cosine, sine, -sine, cosine, 0, 0).About(size * 0.5) *
         Matrix3x3::Translation(position.x, position.y);
}

JOV_CricutObjectSelectionBox::JOV_CricutObjectSelectionBox(const JOV_CricutObject& owner,
                                                           const JOV_CricutObject* row)
    : handles{{{0, 0}, {0.5, 0}, {1, 0}, {1, 0.5}, {1, 1}, {0.5, 1}, {0, 1}, {0, 0.5}}} {
  // Stretches the unit square to the size with a margin on both sides, then moves it back by one
  // margin. For a width of 2 the corners land at -0.2 and 2.2, and only then do the object and its
  // row turn them.
  const Matrix3x3 toMat = Matrix3x3::Scale(owner.size.x + 2 * kMargin, owner.size.y + 2 * kMargin) *
                          Matrix3x3::Translation(-kMargin, -kMargin) * owner.GetPlacement() *
                          (row ? row->GetPlacement() : Matrix3x3());
  for (JOV_Point<double>& handle : handles) toMat.Transform(handle);
}

JOV_Rect<double> JOV_CricutObjectSelectionBox::GetBounds() const {
  const auto [left, right] = std::ranges::minmax(handles, {}, &JOV_Point<double>::x);
  const auto [top, bottom] = std::ranges::minmax(handles, {}, &JOV_Point<double>::y);
  return {left.x, top.y, right.x, bottom.y};
}

bool JOV_CricutObjectSelectionBox::HitTest(JOV_Point<double> point) const {
  // Even handles are corners and the next one is the middle of the side that starts there, which
  // gives its direction. Clockwise with y downwards, the inside has a positive cross product on
  // all four sides, and a point on the edge counts as a hit. This holds at any angle, but needs
  // the handles in their order.
  for (size_t corner = 0; corner < handles.size(); corner += 2)
    if (Cross(handles[corner + 1] - handles[corner], point - handles[corner]) < 0) return false;
  return true;
}

void JOV_CricutFont::ReadXml(const JOV_XmlNode& element) {
  element.GetAttribute("name", name);
  element.GetAttribute("bold", bold);
  element.GetAttribute("italic", italic);
}

void JOV_CricutFont::WriteXml(JOV_XmlWriter& writer) const {
  writer << "<font";
  writer.Attribute("name", name).Attribute("bold", bold).Attribute("italic", italic);
  writer << " >\n</font>\n";
}
