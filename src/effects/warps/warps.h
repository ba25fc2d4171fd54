#pragma once

#include "document/operations/operation.h"

// The warps: each has a file of its own with its mapping and its window. Lengths are in inches,
// angles in degrees. Settings that move no point give no change.

struct JOV_VektFxWaveSettings {
  double fFrequency = 0.1;  // waves in an inch, counted from the page's left edge
  double fAmplitude = 0.2;
  bool operator==(const JOV_VektFxWaveSettings&) const = default;
};

/// Also of the spherical map, which is the same on whole document units and in place.
struct JOV_VektFxBarrelDistortionSettings {
  int64_t nAmount = 10;  // up to 100 pulls the sides in, down to -100 the corners
  bool operator==(const JOV_VektFxBarrelDistortionSettings&) const = default;
};

struct JOV_VektFxBulgeSettings {
  struct Side {
    double fAmount = 0;    // how far its middle moves outwards
    int64_t nPercent = 0;  // from round to pointed
    bool operator==(const Side&) const = default;
  };
  enum Link : int { kIndependent = 0, kOpposite = 1, kSame = 2 };

  Side top, bottom, left, right;
  int nTopBottomMode = kIndependent;
  int nLeftRightMode = kIndependent;

  /// Lets the bottom follow the top and the right the left, as the modes say.
  void ApplyLinks();
  bool operator==(const JOV_VektFxBulgeSettings&) const = default;
};

struct JOV_VektFxBridgeWarpSettings {
  double fTopBend = 0;  // how far the middle of the edge rises
  double fBottomBend = 0.1;
  double fWidth = 1;
  double fHeight = 1;
  bool bStraight = false;  // a gable in place of an arc

  // These give one edge the centre of the other's arc, for sources of this width.
  void ComputeBottomBend(double sourceWidth);
  void ComputeTopBend(double sourceWidth);
  bool operator==(const JOV_VektFxBridgeWarpSettings&) const = default;
};

struct JOV_VektFxTunaCanSettings {
  double fAngle = -10;
  double fDiameter = 3;
  bool operator==(const JOV_VektFxTunaCanSettings&) const = default;
};

/// Without perspective it is the effect of that name.
struct JOV_VektFx3dRotateSettings {
  double fAngleX = 0;
  double fAngleY = 0;
  double fAngleZ = 0;
  double fPerspective = 0;  // percent
  bool operator==(const JOV_VektFx3dRotateSettings&) const = default;
};

struct JOV_VektFxTitleCrawlSettings {
  double fAngle = -45;
  double fHeight = 3;
  bool operator==(const JOV_VektFxTitleCrawlSettings&) const = default;
};

/// The ellipse on which the artwork stands.
struct JOV_VektFxArchSettings {
  double fWidth = 3;
  double fHeight = 2;
  bool operator==(const JOV_VektFxArchSettings&) const = default;
};

struct JOV_VektFxRandomEdgeSettings {
  double fAmount = 10;  // document units from the least to the most that a point moves
  uint32_t nSeed = 1;
  bool operator==(const JOV_VektFxRandomEdgeSettings&) const = default;
};

struct JOV_VektFxCastShadowSettings {
  double fLightX = 2;  // right of the middle
  double fLightY = 2;  // above the top
  double fLightZ = 1;  // off the artwork's plane
  JOV_Color color = JOV_Color(0.5, 0.5, 0.5);
  bool bRemoveForeground = true;
  bool operator==(const JOV_VektFxCastShadowSettings&) const = default;
};

/// The side of a cup, laid flat.
struct JOV_VektFxWrapperSettings {
  double fTopDiameter = 2.25;
  double fBottomDiameter = 1.5;
  double fSideHeight = 2.25;  // along the slant
  bool bAddTemplate = true;
  double fXOffset = 0;
  double fYOffset = 0;
  double fXScale = 100;  // percent
  double fYScale = 100;
  bool bKeepProportions = true;
  bool operator==(const JOV_VektFxWrapperSettings&) const = default;
};

OperationResult RunWave(Sources, const JOV_VektFxWaveSettings&, const Cancel& = {});
OperationResult RunBarrelDistortion(Sources, const JOV_VektFxBarrelDistortionSettings&,
                                    const Cancel& = {});
OperationResult RunSphericalMap(Sources, const JOV_VektFxBarrelDistortionSettings&,
                                const Cancel& = {});
OperationResult RunBulge(Sources, const JOV_VektFxBulgeSettings&, const Cancel& = {});
OperationResult RunBridgeWarp(Sources, const JOV_VektFxBridgeWarpSettings&, const Cancel& = {});
OperationResult RunTunaCan(Sources, const JOV_VektFxTunaCanSettings&, const Cancel& = {});
OperationResult Run3dRotate(Sources, const JOV_VektFx3dRotateSettings&, const Cancel& = {});
OperationResult RunTitleCrawl(Sources, const JOV_VektFxTitleCrawlSettings&, const Cancel& = {});
OperationResult RunArch(Sources, const JOV_VektFxArchSettings&, const Cancel& = {});
OperationResult RunRandomEdge(Sources, const JOV_VektFxRandomEdgeSettings&, const Cancel& = {});
OperationResult RunCastShadow(Sources, const JOV_VektFxCastShadowSettings&, const Cancel& = {});
OperationResult RunWrapper(Sources, const JOV_VektFxWrapperSettings&, const Cancel& = {});
