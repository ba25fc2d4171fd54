#pragma once

#include <vector>

#include "foundation/boxed.h"
#include "foundation/color.h"
#include "foundation/string.h"

/// A line across the page that helps to place things. Inches.
struct JOV_VektGuideline {
  enum Kind : int { kHorizontal = 0, kVertical = 1 };

  Kind kind = kHorizontal;
  double x = 0;      // of a vertical one
  double y = 0;      // of a horizontal one
  double extra = 0;  // only kept for the project file
  JOV_Color color{0.0, 0.0, 1.0};
  JOV_String name;
  bool locked = false;
  bool visible = true;

  double GetPosition() const { return kind == kHorizontal ? y : x; }
  /// Only kind and place count.
  bool operator==(const JOV_VektGuideline& other) const {
    return kind == other.kind && x == other.x && y == other.y;
  }
};

/// The guides of a page. A guide keeps its address as long as it is in the list, and its kind.
///
///     page.GetGuides().Add({.kind = JOV_VektGuideline::kVertical, .x = 2});
///     workspace.MarkChanged(Workspace::kView);
class JOV_VektGuidelineList {
 public:
  using Guides = std::vector<Boxed<JOV_VektGuideline>>;

  const Guides& GetHorizontals() const { return m_vHorizontal; }
  const Guides& GetVerticals() const { return m_vVertical; }
  /// Null when out of range.
  JOV_VektGuideline* GetHorizontal(int index);
  JOV_VektGuideline* GetVertical(int index);
  bool IsEmpty() const { return m_vHorizontal.empty() && m_vVertical.empty(); }

  /// Answers the list's own copy; null when an equal guide is there, or its place is no number.
  JOV_VektGuideline* Add(const JOV_VektGuideline& guide);
  bool Remove(const JOV_VektGuideline* guide);
  void Clear() { *this = {}; }
  void ClearHorizontal() { m_vHorizontal.clear(); }
  void ClearVertical() { m_vVertical.clear(); }
  void SetAllLocked(bool locked);

  /// The first guide less than two pixels away that can be picked up: visible and not locked.
  JOV_VektGuideline* FindHorizontalAt(double y, double zoom);
  JOV_VektGuideline* FindVerticalAt(double x, double zoom);

 private:
  Guides m_vHorizontal;
  Guides m_vVertical;
};
