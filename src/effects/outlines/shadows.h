#pragma once

#include "document/operations/shape_clipper.h"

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

/// Keeps the union of its sources from run to run: they have to be the same each time.
class JOV_VektShadowLayerMaker {
 public:
  OperationResult Run(Sources sources, const JOV_VektShadowLayerSettings& settings,
                      const Cancel& cancel = {});

 private:
  std::optional<ClipOperand> m_Silhouettes[2][2];  // by bSoftened and bBlackout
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

/// Filled and stroked in one colour, with the library ids of the objects.
ObjectPointer MakeShadowShape(Sources objects, const ClipOperand& outline, const JOV_Color& color);
/// Refused when the shadow has no outline.
OperationResult AddBehind(Sources sources, ObjectPointer shadow, const char* name);
