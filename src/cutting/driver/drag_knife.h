#pragma once

#include <optional>
#include <vector>

#include "foundation/point.h"

// The tip of a drag knife trails behind the axis of its holder. For the tip to follow an outline,
// the holder runs ahead by that offset, and circles a corner while the tip stands in it. All
// lengths are machine units.

using Polyline = std::vector<JOV_Point<double>>;

/// The beginning of a polyline after its first point, for so far; all of it when it is shorter.
Polyline GetStartOfPolyline(const Polyline& points, double length);

/// Where the holder goes for one outline.
struct KnifeTrack {
  struct Start {
    JOV_Point<double> tip, heading;
    double dOffset = 0;
    double dCorner = 0;  // the cosine of a turn that is worth a swivel
  };

  /// Puts the swivel from there before the rest, in place of an earlier one. In each copy and each
  /// job, the blade points where the last outline has left it.
  void TurnFrom(JOV_Point<double> from);

  Polyline vPoints;
  /// How many of them, at the start, only turn the blade in the outline's first point.
  size_t nSwivelPoints = 0;
  /// The points from which the second and further passes go on.
  std::vector<size_t> vPassStarts;
  Start start;
  /// Where the blade points in the end; nothing for a pen.
  std::optional<JOV_Point<double>> heading;
};

/// One blade through a plan: it remembers where it points.
class DragKnife {
 public:
  struct Settings {
    double dOffset = 0;  // 0 for a pen, and for a machine that sees to it by itself
    double dOvercut = 0;
    bool bExtendEnds = false;  // the overcut goes straight on from both ends, of any outline
    bool bStartJoined = false, bEndJoined = false;  // but not from an end on another outline
    bool bChooseStart = true;
    /// How far the tip may stray before a turn is worth a swivel.
    double dTolerance = 2;
  };

  /// A closed outline ends in its first point. It starts where the blade has to turn least, is gone
  /// round `nPasses` times without lifting and then for the overcut.
  KnifeTrack Follow(Polyline outline, bool bClosed, int nPasses, const Settings& settings);

 private:
  std::optional<JOV_Point<double>> m_Heading;
};

/// Another way, for holders in which the blade turns stiffly: a short stroke before each outline
/// brings it round, and the pieces keep their own points.
struct PiecewiseKnife {
  double dOffset;
  double dLeadIn;
  double dOvercut;
  double dCorner;       // degrees; a sharper joint of two pieces gets a swivel
  bool bStartAhead;     // the holder comes down ahead of the first point
  bool bLeadInByAngle;  // twice when the blade has to turn far, not at all when hardly

  /// The strokes for one outline, each cut without lifting. A piece is a line or a flattened
  /// curve, with both its ends. `heading` is the blade's, none at the start of a job.
  std::vector<Polyline> Follow(std::vector<Polyline> pieces, bool bOvercut,
                               std::optional<JOV_Point<double>>& heading) const;
};
constexpr PiecewiseKnife kEclipsPiecewise{28, 30, 64, 15, true, true};
constexpr PiecewiseKnife kKnkPiecewise{12, 10, 80, 0, false, false};
