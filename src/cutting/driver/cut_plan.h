#pragma once

#include <functional>
#include <map>
#include <vector>

#include "cutting/driver/drag_knife.h"
#include "cutting/job/cut_outline.h"

/// How a family of machines wants its paths.
struct PlanStyle {
  enum Curves {
    kBySettings,  // chords as long as the settings say
    kFineChords,  // chords of 12 units
    kKept,        // the machine cuts curves itself
  };
  enum Overcut {
    kNoOvercut,
    kToolOvercut,   // in whole units
    kExactOvercut,  // for motors whose steps are much finer
    kWholeSegments,
  };

  Curves nCurves = kBySettings;
  bool bDragKnife = true;  // unless the settings say that the machine sees to it
  Overcut nOvercut = kToolOvercut;
};

/// What one tool asks of a path, in machine units.
struct PlanTool {
  DragKnife::Settings knife;
  int nPasses = 1;
  int nHolder = 0;
};

/// One stroke: the tool goes down at its start and comes up at its end. In machine units, before
/// the job and its copies are moved into place.
struct CutPlanPath {
  struct Segment {
    JOV_BezierCurve curve;  // of a line, only start and end count
    bool bCurve = false;
  };

  /// The way of the holder. Of a style that keeps curves, only the first point.
  KnifeTrack track;
  std::vector<Segment> vSegments;  // only of a style that keeps curves
  CutAction nAction = CutAction::kCut;
  size_t nTool = 0;
  int nPass = 1;  // an open path is in the plan once for each
  bool bClosed = false;
  bool bPierce = false;  // the tool goes down and up in every point
  bool bInner = false;
};
using CutPlan = std::vector<CutPlanPath>;

/// Turns outlines, in the order of cutting, into the strokes of a machine.
class CutPlanBuilder {
 public:
  using Mapping = std::function<JOV_Point<double>(JOV_Point<double>)>;

  /// `toMachine` takes a point of the page; `dCurveStep` is the settings' chord length.
  CutPlanBuilder(PlanStyle style, Mapping toMachine, double dUnitsPerInch, double dCurveStep);

  /// Throws limits::Exceeded when the plan would have more points than any job.
  void Add(const CutOutline& outline, const PlanTool& tool, bool bInner);
  CutPlan Take() { return std::move(m_Plan); }

 private:
  void Append(CutPlanPath path);
  void CheckRoomFor(size_t points) const;
  void AddPierced(CutPlanPath path, const JOV_VektPath& source, int nPasses);
  void AddWithCurves(CutPlanPath path, const JOV_VektPath& source, const PlanTool& tool);
  CutPlanPath::Segment Map(const JOV_VektPath::Segment& segment) const;
  Polyline Flatten(const JOV_VektPath& source) const;

  PlanStyle m_Style;
  Mapping m_toMachine;
  double m_dMillimetre;
  double m_dCurveStep;
  std::map<int, DragKnife> m_Knives;  // by holder; one that rests keeps its direction
  CutPlan m_Plan;
  size_t m_nPoints = 0;
};

/// The points of a curve after its start, about a step apart and never fewer than `fewest`; closer
/// where it bends so much that a chord would miss it by more than the tolerance.
void AppendChords(Polyline& points, const JOV_BezierCurve& curve, double dStep, double dTolerance,
                  int fewest = 3);
