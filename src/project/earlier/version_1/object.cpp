/*
 * Holds the size, place, angle and style that rows and members share, and turns them into one
 * matrix. GetPlacement follows the parent pointer, so a member's matrix already contains its
 * row's. SetSize is the way to change the width of an object in a row, because it corrects the
 * row's width too. The selection box lays its frame out with the same matrix and is tested against
 * points on the mat.
 */
#include "project/earlier/version_1/object.h"

#include <cmath>

#include "geometry/plane.h"
#include "geometry/units.h"
#include "project/elements/values.h"

namespace {

// In the order of Style, whose values pick the words. A row whose members differ is written as
// "mixed".
constexpr std::string_view kStyles[] = {"normal", "shadow", "blackout", "shadow_blackout", "mixed"};

}  // namespace

// The size goes through SetSize so that a row's width follows. The position is copied as it is,
// without the limits of SetPosition.
void JOV_CricutObject::CopyAttributesFrom(const JOV_CricutObject& other) {
  SetSize(other.m_Size);
  m_Position = other.m_Position;
  m_bIndependentSkew = other.m_bIndependentSkew;
  m_dAngle = other.m_dAngle;
  m_dSkew = other.m_dSkew;
  m_nStyle = other.m_nStyle;
  m_dShadowSize = other.m_dShadowSize;
  m_bWeld = other.m_bWeld;
}

void JOV_CricutObject::SetPosition(Point position) {
  m_Position = position;
  if (!m_pParent) return;
  // Keeps the centre between 0 and the row's size. A member of 1 x 1 in a row of 4 x 1 can go from
  // -0.5 to 3.5 across and from -0.5 to 0.5 down.
  const Point half = m_Size * 0.5, last = m_pParent->m_Size - half;
  m_Position = {std::max(-half.x, std::min(position.x, last.x)),
                std::clamp(position.y, -half.y, last.y)};
}

// Sideways there is no limit, which the row relies on when it shifts its members while growing.
// Without a row there is none up or down either.
void JOV_CricutObject::Move(double dx, double dy) {
  const double limit = m_pParent ? m_pParent->m_Size.y : HUGE_VAL;
  m_Position = {m_Position.x + dx, std::clamp(m_Position.y + dy, -limit, limit)};
}

void JOV_CricutObject::SetSize(Point size) {
  // Only the difference is added, so the other members still count: a member that goes from 1 to
  // 1.5 widens its row by 0.5. The members to its right are not moved.
  if (m_pParent) m_pParent->m_Size.x += size.x - m_Size.x;
  m_Size = size;
}

// With a saved size of 2 x 1 and the ratio kept, a width of 3 gives a height of 1.5. The present
// width is accepted without changing anything.
bool JOV_CricutObject::SetWidth(double width) {
  if (width > 0 && width != m_Size.x)
    SetSize({width, m_bKeepAspectRatio ? width * m_SavedSize.y / m_SavedSize.x : m_Size.y});
  return width > 0;
}

bool JOV_CricutObject::SetHeight(double height) {
  if (height > 0 && height != m_Size.y)
    SetSize({m_bKeepAspectRatio ? height * m_SavedSize.x / m_SavedSize.y : m_Size.x, height});
  return height > 0;
}

void JOV_CricutObject::GrowWidth(double by) {
  if (m_Size.x + by > 0) SetSize({m_Size.x + by, m_Size.y});
}

void JOV_CricutObject::GrowHeight(double by) {
  // Set directly, as a row's width doesn't depend on the height of its members.
  if (m_Size.y + by > 0) m_Size.y += by;
}

void JOV_CricutObject::SetKeepAspectRatio(bool bKeep) {
  m_bKeepAspectRatio = bKeep;
  // The width stays and the height gives way: 3 x 3 with a saved ratio of 2 x 1 becomes 3 x 1.5.
  if (bKeep && m_SavedSize.x > 0) SetHeight(m_Size.x * m_SavedSize.y / m_SavedSize.x);
}

void JOV_CricutObject::SetAngle(double angle) {
  if (!std::isfinite(angle)) return;
  // Keeps the sign: 450 becomes 90 and -450 becomes -90.
  m_dAngle = std::fmod(angle, 360);
  if (!m_bIndependentSkew) m_dSkew = m_dAngle;
}

void JOV_CricutObject::SetSkew(double skew) {
  if (std::isfinite(skew)) m_dSkew = std::fmod(skew, 360);
}

void JOV_CricutObject::SetIndependentSkew(bool bIndependent) {
  m_bIndependentSkew = bIndependent;
  // Setting the same angle again brings the skew back to it when the skew is no longer
  // independent; otherwise it changes nothing.
  SetAngle(m_dAngle);
}

void JOV_CricutObject::SetStyle(Style style) {
  if (m_nStyle != kMixed) m_nStyle = style;
}

void JOV_CricutObject::SetShadowSize(double size) {
  // NaN isn't above 0 and becomes 0 as well.
  m_dShadowSize = size > 0 ? std::min(size, 10.0) : 0;
}

// Turns about the object's own centre, moves it to its place in the row, then applies the row's
// placement. With equal angle and skew the matrix is a plain turn. A row's centre depends on its
// width, so a wrong width would shift all members of a turned row.
Matrix3x3 JOV_CricutObject::GetPlacement() const {
  const double a = m_dAngle * kDegree, s = m_dSkew * kDegree;
  const Matrix3x3 turn =
      Matrix3x3::Affine(std::cos(a), std::sin(s), -std::sin(a), std::cos(s), 0, 0);
  return turn.About(m_Size * 0.5) * Matrix3x3::Translation(m_Position.x, m_Position.y) *
         (m_pParent ? m_pParent->GetPlacement() : Matrix3x3());
}

const JOV_CricutObject* JOV_CricutObject::HitTest(Point point) const {
  return ContainsPoint(point) ? this : nullptr;
}

// The skew isn't read: nothing in a file says that it is independent.
void JOV_CricutObject::ReadCommonAttributes(const JOV_XmlNode& element) {
  element.GetAttribute("x", m_Position.x);
  element.GetAttribute("y", m_Position.y);
  // Sizes that aren't above 0 leave the old one. The field is set without telling a row, so this
  // belongs before AddChild, which adds the width.
  if (const double width = ReadOr(element, "w", 0.0); width > 0) m_Size.x = width;
  if (const double height = ReadOr(element, "h", 0.0); height > 0) m_Size.y = height;
  element.GetAttribute("slant", m_dSlant);
  // A missing angle counts as 0, and the skew follows it.
  SetAngle(ReadOr(element, "angle", 0.0));
  element.GetAttribute("flip", m_bFlip);
  element.GetAttribute("weld", m_bWeld);
  element.GetAttribute("keep_aspect_ratio", m_bKeepAspectRatio);
  ReadWord(element, "style", kStyles, m_nStyle);
  SetShadowSize(ReadOr(element, "shadow_size", m_dShadowSize));
}

void JOV_CricutObject::WriteCommonAttributes(JOV_XmlWriter& writer) const {
  writer.Attribute("x", m_Position.x).Attribute("y", m_Position.y);
  writer.Attribute("w", m_Size.x).Attribute("h", m_Size.y).Attribute("slant", m_dSlant);
  writer.Attribute("angle", m_dAngle).Attribute("skew", m_dSkew).Attribute("flip", m_bFlip);
  writer.Attribute("weld", m_bWeld).Attribute("keep_aspect_ratio", m_bKeepAspectRatio);
  writer.Attribute("style", ToWord(GetStyle(), kStyles)).Attribute("shadow_size", m_dShadowSize);
}

JOV_CricutObjectSelectionBox::JOV_CricutObjectSelectionBox(const JOV_CricutObject& owner)
    : handles{{{0, 0}, {0.5, 0}, {1, 0}, {1, 0.5}, {1, 1}, {0.5, 1}, {0, 1}, {0, 0.5}}} {
  const JOV_Point<double> size = owner.GetSize();
  // Stretches the unit square to the object plus a margin on each side, then places it. For an
  // upright object of 1 x 1 at the origin, the corners lie at -0.2 and 1.2.
  const Matrix3x3 toMat = Matrix3x3::Scale(size.x + 2 * kMargin, size.y + 2 * kMargin) *
                          Matrix3x3::Translation(-kMargin, -kMargin) * owner.GetPlacement();
  for (JOV_Point<double>& handle : handles) toMat.Transform(handle);
}

JOV_Rect<double> JOV_CricutObjectSelectionBox::GetBounds() const {
  const auto [left, right] = std::ranges::minmax(handles, {}, &JOV_Point<double>::x);
  const auto [top, bottom] = std::ranges::minmax(handles, {}, &JOV_Point<double>::y);
  return {left.x, top.y, right.x, bottom.y};
}

// Even handles are corners, and the next one gives the direction of the side. Going clockwise, a
// point inside is never on the negative side of any of the four; a point on the edge counts as a
// hit. The order of the handles must stay as it is for this.
bool JOV_CricutObjectSelectionBox::HitTest(JOV_Point<double> point) const {
  for (size_t corner = 0; corner < handles.size(); corner += 2)
    if (Cross(handles[corner + 1] - handles[corner], point - handles[corner]) < 0) return false;
  return true;
}
