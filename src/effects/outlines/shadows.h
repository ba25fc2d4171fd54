#pragma once

#include <functional>
#include <map>
#include <set>

#include "document/operations/shape_clipper.h"

class Workspace;

// What lies behind artwork: shadow layer, drop shadow and extrusion. They go around all that is
// seen of their sources, locked or not. Lengths are in inches.

struct JOV_VektShadowLayerSettings {
  enum Corner : int { kMiter = 0, kRound = 1, kSquare = 2 };

  double fSize = 0.1;
  int nCorner = kMiter;
  double fMiterLimit = 1;
  bool bInset = false;
  bool bBlackout = false;  // without holes
  bool bSoftened = false;  // around a blurred picture of the sources
  bool bOutlineOnly = false;
  bool bPrintCut = false;  // the sources are printed, and this is cut
  int64_t nLayers = 1;
  double fGrowth = 1;  // of the distance from layer to layer
  JOV_Color color = JOV_Color(0x888888u);
  JOV_Color endColor = JOV_Color(0x000000u);
  bool operator==(const JOV_VektShadowLayerSettings&) const = default;
};

/// Keeps what its sources show from run to run: they have to be the same each time.
class JOV_VektShadowLayerMaker {
 public:
  explicit JOV_VektShadowLayerMaker(bool bApart = false) : m_bApart(bApart) {}
  OperationResult Run(Sources sources, const JOV_VektShadowLayerSettings& settings,
                      const Cancel& cancel = {});

 private:
  void Collect(Sources sources, const Cancel& cancel);
  const ClipOperand& GetSilhouette(Sources sources, const JOV_VektShadowLayerSettings& settings,
                                   bool bSoftened, const Cancel& cancel);
  OperationResult RunOnce(Sources sources, const JOV_VektShadowLayerSettings& settings,
                          const Cancel& cancel);

  bool AreFormerLines(const auto& leaves) const {
    return std::ranges::all_of(leaves,
                               [this](const auto* leaf) { return m_FormerLines.contains(leaf); });
  }

  const bool m_bApart;
  std::map<const JOV_VektObject*, SeenLeaves> m_Seen;
  std::set<const JOV_VektObject*> m_FormerLines;  // the cuts whose place a new one takes
  ObjectChange::Objects m_vTraced;                // stand for pictures in there
  /// By bSoftened and bBlackout, and by the leaves that they are made of.
  std::map<ObjectList, ClipOperand> m_Silhouettes[2][2];
};

struct JOV_VektFxDropShadowSettings {
  double fXOffset = 0.1;
  double fYOffset = 0.1;
  double fInset = 0;  // the shadow keeps this far from the sources
  JOV_Color color = JOV_Color(0.5, 0.5, 0.5);
  bool bRemoveForeground = false;
  bool operator==(const JOV_VektFxDropShadowSettings&) const = default;
};

OperationResult RunDropShadow(Sources, const JOV_VektFxDropShadowSettings&, const Cancel& = {});

namespace JOV_VektFxExtrudeMaker {

struct EXTRUDE_SETTINGS {
  /// The way for each inch of depth or, with perspective, from the middle to the vanishing point.
  double fXOffset = 1;
  double fYOffset = 1;
  double fDepth = 0.5;
  bool bPerspective = false;
  bool bRemoveForeground = false;
  bool bOutlineOnly = false;
  JOV_Color color = JOV_Color(0.5, 0.5, 0.5);
  bool operator==(const EXTRUDE_SETTINGS&) const = default;
};

OperationResult BuildExtrusion(Sources, const EXTRUDE_SETTINGS&, const Cancel& = {});

}  // namespace JOV_VektFxExtrudeMaker

/// Filled in one colour, with the library ids of the objects. It is only printed or drawn when they
/// are, and has a stroke for open lines alone.
ObjectPointer MakeShadowShape(Sources objects, const ClipOperand& outline, const JOV_Color& color);
/// Refused when the shadow has no outline.
OperationResult AddBehind(Sources sources, ObjectPointer shadow, const char* name);

/// Runs once for all sources whose areas touch, or lie in a hole of another's.
using ShadowRun = std::function<OperationResult(Sources sources)>;
OperationResult RunApart(Sources sources, const std::vector<Polygons>& areas, const ShadowRun& run);
/// The same for those that touch each other or their shadows.
OperationResult RunApart(Sources sources, const ShadowRun& run);

/// Other artwork lies between the sources, and would hide one shadow behind them all.
bool HasOthersBetween(const Workspace& workspace);
/// For the window of an effect: each shadow goes right behind its own source where that is so.
template <class Settings>
auto KeepInSight(const Workspace& workspace,
                 OperationResult (*run)(Sources, const Settings&, const Cancel&)) {
  return [run, isApart = HasOthersBetween(workspace)](Sources sources, const Settings& settings,
                                                      const Cancel& cancel) {
    const auto runOnce = [&](Sources some) { return run(some, settings, cancel); };
    return isApart ? RunApart(sources, runOnce) : runOnce(sources);
  };
}
