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

}  // namespace

const JOV_VektPathList& JOV_VektObject::GetPathList() const {
  if (!m_Properties.appearance.HasShadow()) return m_PathList;
  if (!m_pShadow) {
    m_pShadow = std::make_unique<DerivedPaths>(GetFullTransform().Inverse());
    MakeShadow(m_PathList, m_Properties.appearance, m_pShadow->paths);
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
