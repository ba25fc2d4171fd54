#pragma once

#include <optional>

#include "document/appearance/line_type.h"
#include "document/appearance/material_preset.h"
#include "document/appearance/pen.h"
#include "foundation/boxed.h"
#include "foundation/color.h"
#include "imaging/gradient.h"

class JOV_VektObject;
struct JOV_VektPatternFill;

// How a document object looks and what a cutter does with it. The numbers are those of the project
// files; "mixed" is only ever an answer, for objects that differ.

enum class FillType : int { kNone = 0, kColor = 1, kPattern = 2, kGradient = 3, kMixed = 4 };
enum class StrokeType : int { kNone = 0, kColor = 1, kPen = 2, kMixed = 3 };
enum class StrokeCap : int { kButt = 0, kRound = 1, kSquare = 2 };
enum class StrokeJoin : int { kMiter = 0, kRound = 1, kBevel = 2 };
enum class ObjectFillRule : int { kEvenOdd = 0, kWinding = 1 };

enum class ObjectStyle : int {
  kNormal = 0,
  kShadow = 1,          // an outline around the object stands in its place
  kBlackout = 2,        // its holes are left out
  kShadowBlackout = 3,  // both
  kMixed = 4,
};
enum class ShadowType : int { kStraight = 0, kRounded = 1, kPointed = 2, kMixed = 3 };

enum class BlendMode : int {
  kNormal,
  kMultiply,
  kScreen,
  kOverlay,
  kDarken,
  kLighten,
  kColorDodge,
  kColorBurn,
  kHardLight,
  kSoftLight,
  kDifference,
  kExclusion,
};

/// Both absent, or both there and equal: each letter of a saved text is read with one of its own.
bool operator==(const std::shared_ptr<const JOV_VektPatternFill>& a,
                const std::shared_ptr<const JOV_VektPatternFill>& b);

/// One complete look: fill, stroke, style and what is done with the outline.
///
/// Every object holds one. The program also keeps one for the objects that the drawing tools make
/// next, shown in the properties panel.
struct JOV_VektAppearance {
  FillType fillType = FillType::kColor;
  JOV_Color fillColor;
  double fillAlpha = 1;
  ObjectFillRule fillRule = ObjectFillRule::kEvenOdd;
  Boxed<JOV_VektGradient> gradient;                    // of FillType::kGradient
  std::shared_ptr<const JOV_VektPatternFill> pattern;  // of FillType::kPattern

  StrokeType strokeType = StrokeType::kColor;
  JOV_Color strokeColor;
  double strokeAlpha = 1;
  double strokeWidth = 1;  // document units
  StrokeCap strokeCap = StrokeCap::kButt;
  StrokeJoin strokeJoin = StrokeJoin::kMiter;
  double miterLimit = 10;
  Boxed<JOV_VektPen> pen;  // of StrokeType::kPen

  CutDrawType cutDrawType = CutDrawType::kCut;
  /// Of a shape that only repeats the edge of another: its line type once it stands alone.
  std::optional<CutDrawType> typeAlone;
  BlendMode blendMode = BlendMode::kNormal;
  ObjectStyle style = ObjectStyle::kNormal;
  ShadowType shadowType = ShadowType::kRounded;
  double shadowSize = 0.05;     // inches
  double shadowMiterLimit = 1;  // of ShadowType::kPointed, in shadow sizes
  bool weld = false;            // cut as one with the welded objects that it touches
  int tool = 0;                 // number of the cutter's tool
  Boxed<JOV_VektCutMaterialPreset> materialPreset;

  /// The pen's for StrokeType::kPen.
  const JOV_Color& GetStrokeColor() const {
    return strokeType == StrokeType::kPen && pen ? pen->color : strokeColor;
  }

  LineType GetLineType() const { return ::GetLineType(cutDrawType); }
  bool HasShadow() const {
    return style == ObjectStyle::kShadow || style == ObjectStyle::kShadowBlackout;
  }
  bool LeavesOutHoles() const {
    return style == ObjectStyle::kBlackout || style == ObjectStyle::kShadowBlackout;
  }

  /// These give an object the stroke and the fill, but not what is done with the outline. A
  /// gradient is laid across the object.
  void ApplyTo(JOV_VektObject& object) const;
  void ApplyStrokeTo(JOV_VektObject& object) const;
  void ApplyFillTo(JOV_VektObject& object) const;
};
