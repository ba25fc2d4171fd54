#include <cmath>

#include "document/appearance/shadow.h"
#include "document/objects/object.h"

namespace {

/// Moves, turns and flips: nothing changes its size.
bool KeepsLengths(const Matrix3x3& m) {
  constexpr double kTolerance = 1e-9;
  return std::abs(m.m11 * m.m11 + m.m12 * m.m12 - 1) < kTolerance &&
         std::abs(m.m21 * m.m21 + m.m22 * m.m22 - 1) < kTolerance &&
         std::abs(m.m11 * m.m21 + m.m12 * m.m22) < kTolerance;
}

/// What a transform does besides moving, turning and flipping. It is rounded, so that no turn
/// leaves a trace in it.
Matrix3x3 GetStretch(const Matrix3x3& m) {
  if (!m.IsInvertible()) return {};
  const double width = std::hypot(m.m11, m.m12);
  const double shear = (m.m11 * m.m21 + m.m12 * m.m22) / width;
  const double height = std::abs(m.m11 * m.m22 - m.m12 * m.m21) / width;
  const double step = std::ldexp(1, std::ilogb(std::min(width, height)) - 36);
  const auto round = [step](double value) { return std::round(value / step) * step; };
  return Matrix3x3::Affine(round(width), 0, round(shear), round(height), 0, 0);
}

}  // namespace

const JOV_VektPathList& JOV_VektObject::GetPathList() const {
  if (!m_Properties.appearance.HasShadow()) return m_PathList;
  if (!m_pShadow) {
    // It is made before the outline is moved and turned, so it has the same nodes wherever the
    // object stood when it was first asked for: in a copy too, and after the project was opened.
    const Matrix3x3 full = GetFullTransform(), stretch = GetStretch(full);
    JOV_VektPathList outline;
    outline.CopyFrom(m_PathList);
    outline.ApplyTransform(stretch);
    m_pShadow = std::make_unique<DerivedPaths>(stretch.Inverse());
    MakeShadow(outline, m_Properties.appearance, m_pShadow->paths);
    m_pShadow->paths.ApplyTransform(m_pShadow->undo * full);
  }
  return m_pShadow->paths.IsEmpty() ? m_PathList : m_pShadow->paths;
}

void JOV_VektObject::MoveShadow(const Matrix3x3& full) {
  if (!m_pShadow) return;
  const Matrix3x3 way = m_pShadow->undo * full;
  if (KeepsLengths(way))
    m_pShadow->paths.ApplyTransform(way);
  else
    m_pShadow = nullptr;
}

void JOV_VektObject::ForgetShadow() {
  m_pAttached = nullptr;
  m_pShadow = nullptr;
  InvalidateBoxes();
}

void JOV_VektObject::ApplyStyle() {
  for (const auto& child : m_vChildren) child->ApplyStyle();
  if (IsContainer() || m_Properties.appearance.style == ObjectStyle::kNormal) return;
  SetPathsFrom(CreateOutlineCopy()->m_PathList);
  SetStyle(ObjectStyle::kNormal);
}
