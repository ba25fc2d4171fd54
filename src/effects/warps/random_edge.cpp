/*
 * Roughens edges by moving the points of the flattened outlines at random. RunRandomEdge uses one
 * mapping for the whole run, so its generator and its table of moves carry over from leaf to leaf.
 * Closed outlines are moved, then cleaned of self-crossings and crumbs; open paths go straight
 * into the new shape.
 */
#include <random>

#include "document/operations/results.h"
#include "document/paths/path_polygons.h"
#include "effects/warps/warps.h"
#include "effects/window/fx_dialog.h"
#include "foundation/random.h"

namespace {

enum RandomEdgeTexts { kRandomEdge = 114110 };
using Settings = JOV_VektFxRandomEdgeSettings;

/// Moves points by whole document units, as far to one side as to the other.
class JOV_VektTranslateCurve_Random {
 public:
  explicit JOV_VektTranslateCurve_Random(const Settings& settings)
      : m_nSpread(unsigned(settings.fAmount)), m_Random(settings.nSeed) {}

  ObjectPointer TranslateObject(const JOV_VektObject& leaf) {
    ObjectPointer shape = MakeShapeLike(leaf);
    Polygons outlines;
    double smallest = m_nSpread * m_nSpread;
    for (const JOV_VektPath* path : GetOperandPaths(leaf)) {
      Polygon points = path->BuildFlattenedNodes(2, true);
      if (path->IsClosed()) {
        points.pop_back();
        // Lowers the limit to a quarter of the smallest outline, so that small shapes and holes
        // are not taken for crumbs: at a spread of 10 it is 100, but 10 beside an outline with an
        // area of 40.
        smallest = std::min(smallest, std::abs(polygons::GetArea({points})) / 4);
      }
      for (Point& point : points) point = point + GetMove(point);
      if (path->IsClosed())
        outlines.push_back(std::move(points));
      else
        AddPolygon(shape->GetOwnPaths(), points, false);
    }
    // Where the edge crosses itself it leaves crumbs and pinholes, and points that touch.
    constexpr double kFinest = 0.25;
    const polygons::OffsetStyle style{polygons::Join::kMiter};
    const bool isOddEven = leaf.GetAppearance().fillRule == ObjectFillRule::kEvenOdd;
    // Growing by 0.25 closes gaps narrower than 0.5 and joins points that touch; shrinking by as
    // much below restores the size. Crumbs are sought again afterwards, as shrinking can split off
    // new ones.
    Polygons area = polygons::Offset(polygons::Clean(outlines, isOddEven), kFinest, style);
    const auto isCrumb = [&](const Polygon& p) {
      return std::abs(polygons::GetArea({p})) < smallest;
    };
    std::erase_if(area, isCrumb);
    area = polygons::Offset(area, -kFinest, style);
    std::erase_if(area, isCrumb);
    AddPolygons(shape->GetOwnPaths(), area);
    return shape;
  }

 private:
  using Point = JOV_Point<double>;

  /// The same for outlines that share a point: a fill and the stroke around it stay together.
  Point GetMove(Point point) {
    // Rounds to eighths of a unit: 10.01 and 10.05 both give 80 and share a move.
    const auto [move, isNew] =
        m_Moves.try_emplace({std::lround(point.x * 8), std::lround(point.y * 8)});
    if (isNew) move->second = {Draw(), Draw()};
    return move->second;
  }
  // A spread of 5 gives -2 to 2; one of 4 gives -1.5 to 1.5 in steps of 1.
  double Draw() { return double(m_Random() % m_nSpread) - (m_nSpread - 1) / 2.0; }

  unsigned m_nSpread;
  std::mt19937 m_Random;
  std::map<std::pair<long, long>, Point> m_Moves;
};

class JOV_VektFxDialog_RandomEdge : public FxDialog<Settings> {
 public:
  // The seed is drawn once per window, so that running again with the same amount gives the same
  // edge.
  explicit JOV_VektFxDialog_RandomEdge(Workspace& workspace)
      : FxDialog(workspace, {"IDD_TOOLS_FX_RANDOMEDGE", kRandomEdge}, RunRandomEdge,
                 {.nSeed = uint32_t(RandomInt())}) {
    AddNumber('eMax', m_Settings.fAmount, {0, 100, 1}, 1);
  }
};

const CommandRows kCommands{{'mORe', ShowFx<JOV_VektFxDialog_RandomEdge>, HasShapesSelected}};

}  // namespace

OperationResult RunRandomEdge(Sources sources, const Settings& settings, const Cancel& cancel) {
  if (!(settings.fAmount >= 0 && settings.fAmount <= 100))
    return OperationResult::Refuse(kRefusalBadNumbers);
  // Below 2 the spread is cut to 1 or 0: the one moves nothing, the other would divide by 0 in
  // Draw.
  if (settings.fAmount < 2) return {};
  JOV_VektTranslateCurve_Random mapping(settings);
  const auto roughen = [&](const JOV_VektObject& leaf) -> Rewritten {
    ObjectPointer shape = mapping.TranslateObject(leaf);
    return shape->GetPathCount() > 0 ? Rewritten(std::move(shape)) : std::nullopt;
  };
  return RewriteLeaves(sources, roughen, cancel);
}
