#pragma once

#include "document/operations/shape_clipper.h"

struct JOV_VektOffsetSettings {
  static constexpr double kWidest = 40 * 96;

  int nJoinType = 2;     // 0 square, 1 round, any other mitred
  double fDistance = 1;  // document units; inwards below 0
  double fMiterLimit = 8;
  double fTolerance = kRefitTolerance;
  bool bFitCurves = true;
  bool bOuterPathsOnly = false;
  // For MakeOffset.
  bool bSkipLocked = false;
  bool bVisibleOnly = false;

  /// 0, or the id of the text that tells what is wrong with them.
  int GetRefusal() const;
  bool operator==(const JOV_VektOffsetSettings&) const = default;
};

/// Outlines at a distance from those of objects.
class JOV_VektObjectUtilsOffset {
 public:
  /// Gives each shape its offset as its outline. One that would vanish stays as it is. Open lines
  /// become strips; those in a closed shape or in one object with it stay, as do the notches on its
  /// edge, and inwards all do.
  static OperationResult Run(Sources sources, const JOV_VektOffsetSettings& settings,
                             const Cancel& cancel = {});
  /// A shape without a look; null for settings that are refused.
  static ObjectPointer OffsetObject(const JOV_VektObject& object,
                                    const JOV_VektOffsetSettings& settings);

  /// The sources have to outlast it, unchanged. Pictures take no part: add their traced shapes.
  explicit JOV_VektObjectUtilsOffset(Sources sources)
      : m_vSources(sources.begin(), sources.end()) {}
  /// One grey shape around all sources, possibly without paths; null for settings that are refused.
  /// Their union is kept for the next distance.
  ObjectPointer MakeOffset(const JOV_VektOffsetSettings& settings);

 private:
  ObjectList m_vSources;
  std::optional<ClipOperand> m_Union;
  ObjectList m_vUnited;
  bool m_bOuterPathsOnly = false;
};
