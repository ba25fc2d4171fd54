/*
 * Numbers the pointer shapes that tools can ask for and declares the function that turns one into
 * a cursor.
 */
#pragma once

struct JOV_Cursor;

/// The shapes of the pointer over the canvas.
enum class CursorKind : int {
  kArrow = 1,
  kNode = 2,
  kNodeEdge = 3,
  kNodeMove = 4,
  kCross = 5,
  kPen = 6,
  kPenAdd = 7,
  kPenRemove = 8,
  kPenClose = 9,
  kPenNode = 10,
  kPenStart = 11,
  kHand = 12,
  kHandClosed = 13,
  kArrowDrag = 14,
  kResizeUpDown = 15,
  kResizeLeftRight = 16,
  kResizeFalling = 17,  // between top left and bottom right
  kResizeRising = 18,
  kHidden = 19,
  kText = 21,
  kTextVertical = 22,
  kTextPath = 23,
  kTextArch = 24,
  kZoomIn = 25,
  kZoomOut = 26,
  kDropper = 27,
  // From here the numbers follow overlay::Handle, each being 27 plus the handle: kRight is 4, and
  // 27 + 4 = 31 is kSkewRight. Keep both orders alike.
  kRotateTopLeft = 28,
  kSkewTop = 29,
  kRotateTopRight = 30,
  kSkewRight = 31,
  kRotateBottomRight = 32,
  kSkewBottom = 33,
  kRotateBottomLeft = 34,
  kSkewLeft = 35,
};

JOV_Cursor GetCursor(CursorKind kind);
