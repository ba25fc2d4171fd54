#pragma once

/// The tools of the canvas, as documents and preferences number them.
enum class ToolId : int {
  kArrow = 0,
  kNode = 1,
  kText = 2,
  kTextVertical = 3,
  kTextPath = 4,
  kZoom = 6,
  kZoomOut = 7,
  kHand = 8,
  kPen = 9,
  kDistort = 10,
  kKnife = 11,
  kEyeDropper = 13,
  kFreehand = 14,
  kLasso = 15,
  kBrush = 16,
  kEraser = 17,
  kGradient = 18,
  kRuler = 19,
  kCrop = 20,
  kRectangle = 21,
  kEllipse = 22,
  kStar = 23,
  kArrowShape = 24,
  kTriangle = 25,
  kRoundedRectangle = 26,
  kPolygon = 27,
  kStencilBridge = 28,
  kTextArch = 29,
  kSpiral = 30,
};

constexpr bool IsTextTool(ToolId id) {
  return id == ToolId::kText || id == ToolId::kTextVertical || id == ToolId::kTextPath ||
         id == ToolId::kTextArch;
}
