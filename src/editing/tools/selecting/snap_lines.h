#pragma once

#include <array>
#include <optional>
#include <vector>

#include "foundation/rect.h"

class ClipArea;
class JOV_GfxContext2d;
class JOV_VektAppSettings;
class JOV_VektObject;
class JOV_VektPage;
class ToolCanvas;

/// A vertical or horizontal line to snap to. Inches.
struct SNAP_LINE {
  double position = 0;
  /// How far its object reaches along it. The grid's and the guides' have no end.
  std::optional<std::pair<double, double>> extent;
  bool bOnGrid = false;
};

/// For x and for y, the lines found for a box's start, its middle and its end.
struct SNAP_HITS {
  enum Place { kStart, kCentre, kEnd };
  using Axis = std::array<std::optional<SNAP_LINE>, 3>;
  std::array<Axis, 2> axes;

  /// Each from its object to the box.
  void Draw(JOV_GfxContext2d& context, const ToolCanvas& canvas, const JOV_Rect<double>& box) const;
};

/// What a dragged selection snaps to, gathered once when the drag begins: in each direction the
/// grid before the guides, and those before the edges and centres of the other objects. Inches.
class JOV_VektSnapLines {
 public:
  /// A copy snaps to the selection too, where that lies now.
  JOV_VektSnapLines(const JOV_VektPage& page, const JOV_VektAppSettings& settings,
                    bool bToSelection = false);

  enum Edges : unsigned { kLeft = 1, kTop = 2, kRight = 4, kBottom = 8, kAllEdges = 15 };
  /// A centre is tried when both edges beside it are.
  SNAP_HITS Snap(const JOV_Rect<double>& box, unsigned edges, double reach) const;

 private:
  using Lines = std::array<std::vector<SNAP_LINE>, 2>;  // for x and y, by position

  void AddObject(const JOV_VektObject& object, const ClipArea& area, bool bLookInside);

  const bool m_bToSelection;
  const double m_fGridSpacing;
  const bool m_bCentres;
  Lines m_Guides;
  Lines m_Objects;
};
