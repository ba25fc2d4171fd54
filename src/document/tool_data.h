#pragma once

/// The tool with which a document is being edited.
struct JOV_VektToolData {
  /// A project is saved with the tool's word, which `kTools` in
  /// `project/elements/document_elements.cpp` has for each of these.
  enum VEKT_TOOL_TYPE : int {
    kArrow = 0,
    kArrowNode = 1,
    kText = 2,
    kTextVert = 3,
    kTextPath = 4,
    kZoom = 6,
    kZoomOut = 7,
    kHand = 8,
    kDraw = 9,
    kDistort = 10,
    kCut = 11,
    kEyeDropper = 13,
    kDrawFreehand = 14,
    kSelectLasso = 15,
    kDrawBrush = 16,
    kErase = 17,
    kGradient = 18,
    kRuler = 19,
    kCrop = 20,
    kShapeRect = 21,
    kShapeCircle = 22,
    kShapeStar = 23,
    kShapeArrow = 24,
    kShapeTriangle = 25,
    kShapeRectRounded = 26,
    kShapePolygon = 27,
    kStencilBridge = 28,
    kTextArch = 29,
    kShapeSpiral = 30,
    kToolCount,
  };

  int tool = kArrow;

  bool IsTextTool() const {
    return tool == kText || tool == kTextVert || tool == kTextPath || tool == kTextArch;
  }
};
