#pragma once

#include <vector>

#include "document/objects/object.h"

namespace JOV_VektCutByColor {

struct CUT_COLOR {
  enum Kind { kNoColor = 0, kColor = 1, kPattern = 2, kGradient = 3, kImages = 4095 };

  Kind nKind = kNoColor;
  JOV_Color Color = JOV_Color::kBlack;  // black for every kind but kColor
  bool bEnabled = true;
  bool bGoesAlong = false;  // with the other colours on whose sheets alone it draws or folds
  /// The first shows what a group of a pattern or a gradient looks like.
  std::vector<JOV_VektObject*> vObjects;
};

/// They fall into one group, by the colours of their strokes or of their fills.
bool HaveOneColor(const JOV_VektObject& first, const JOV_VektObject& second, bool bStrokeColors);

/// The objects of a cut by their colours, in the order in which those are cut: at first as they
/// were met. The keys of colour layers belong to every group that needs them.
class CUT_COLOR_GROUPS {
 public:
  /// All groups are enabled afterwards.
  void SetObjects(std::vector<JOV_VektObject*> objects);
  void Clear() { SetObjects({}); }
  /// By the colours of the strokes, or of the fills. True when it has grouped them anew.
  bool SetColorSource(bool bStrokeColors);
  bool UsesStrokeColors() const { return m_bStrokeColors; }

  std::vector<CUT_COLOR>& GetGroups() { return m_vGroups; }
  const std::vector<CUT_COLOR>& GetGroups() const { return m_vGroups; }
  /// Puts a group before the one that is at `to` now.
  bool MoveGroup(int64_t from, int64_t to);

  size_t CountEnabled() const;
  /// For any object of the page: its colour is in a group that isn't enabled.
  bool IsUnticked(const JOV_VektObject& object) const;
  std::vector<JOV_VektObject*> CollectEnabledObjects() const;

 private:
  std::vector<CUT_COLOR> m_vGroups;
  std::vector<JOV_VektObject*> m_vSourceObjects;
  bool m_bStrokeColors = false;
};

}  // namespace JOV_VektCutByColor
