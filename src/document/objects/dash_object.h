#pragma once

#include "document/objects/shape.h"
#include "geometry/point_grid.h"
#include "geometry/units.h"

/// The dashes of an outline as paths of their own: what is cut or drawn for an object whose stroke
/// is dashed.
class JOV_VektObjectDash : public JOV_VektObjectShape {
 public:
  JOV_VektObjectDash() : JOV_VektObjectShape(kDash) {}

  /// Takes the place of what the shape held. Every path starts with a whole dash, and dashes and
  /// gaps run on across its nodes. For a stroke that is widened, the last dash of a closed path may
  /// run on into its first. False, leaving the shape empty, for an object without dashes and for a
  /// pattern too fine to tell from a solid line.
  bool Build(const JOV_VektObject& source, bool bRunOn = false);
  /// About how many that would make; 0 where it answers false.
  static double CountDashes(const JOV_VektObject& source);

  /// The share of the outline that has dashes.
  double GetDensity() const { return m_dDensity; }
  /// The way from the end of a dash to the next one, along the outline. Null for one that has no
  /// gap after it, or was cropped there.
  const JOV_VektPath* FindGapAfter(const JOV_VektPath& dash) const;

  std::unique_ptr<JOV_VektObject> CreateInstance() const override {
    return std::make_unique<JOV_VektObjectDash>();
  }

 private:
  double m_dDensity = 1;
  std::vector<JOV_VektPath> m_vGaps;
  PointGrid m_GapStarts{kSamePoint};
};
