/*
 * Turns a CursorKind into the cursor to show: a built-in shape for some kinds, a named picture
 * with its hot spot for the others. Some kinds share one result.
 */
#include "workspace/tools/cursors.h"

#include "ui/drawn_control.h"

JOV_Cursor GetCursor(CursorKind kind) {
  const auto picture = [](const char* name, long hotX, long hotY) {
    return JOV_Cursor{JOV_Cursor::kArrow, name, hotX, hotY, 24};
  };
  // There is no default case, so a compiler that checks switches over enums can point out a new
  // kind that has no cursor yet.
  switch (kind) {
    using enum CursorKind;
    case kArrow:
      return {JOV_Cursor::kArrow};
    case kNode:
      return picture("cursor_arrownode", 2, 2);
    case kNodeEdge:
      return picture("cursor_nodeedge", 2, 2);
    case kNodeMove:
      return picture("cursor_nodemove", 2, 2);
    case kCross:
      return {JOV_Cursor::kCross};
    case kPen:
      return picture("cursor_bez", 2, 2);
    case kPenAdd:
      return picture("cursor_bezadd", 2, 2);
    case kPenRemove:
      return picture("cursor_bezminus", 2, 2);
    case kPenClose:
      return picture("cursor_beznode2", 2, 2);
    case kPenNode:
      return picture("cursor_beznode", 2, 2);
    case kPenStart:
      return picture("cursor_bezx", 2, 2);
    case kHand:
      return {JOV_Cursor::kOpenHand};
    case kHandClosed:
      return {JOV_Cursor::kClosedHand};
    case kArrowDrag:
      return {JOV_Cursor::kMove};
    case kResizeUpDown:
      return {JOV_Cursor::kResizeUpDown};
    case kResizeLeftRight:
      return {JOV_Cursor::kResizeLeftRight};
    case kResizeFalling:
      return {JOV_Cursor::kResizeFalling};
    case kResizeRising:
      return {JOV_Cursor::kResizeRising};
    case kHidden:
      return {JOV_Cursor::kHidden};
    case kText:
    case kTextArch:
      return {JOV_Cursor::kText};
    case kTextVertical:
      return picture("cursor_textvert", 12, 12);
    case kTextPath:
      return picture("cursor_textpath", 12, 12);
    case kZoomIn:
      return picture("cursor_zoomin", 9, 9);
    case kZoomOut:
      return picture("cursor_zoomout", 9, 9);
    case kDropper:
      // The one hot spot whose coordinates differ: x is 2 and y is 22. A new drawing of this
      // picture has to keep its tip there.
      return picture("cursor_dropper", 2, 22);
    case kRotateTopLeft:
      return picture("cursor_rotatetl", 12, 12);
    case kRotateTopRight:
      return picture("cursor_rotatetr", 12, 12);
    case kRotateBottomRight:
      return picture("cursor_rotatebr", 12, 12);
    case kRotateBottomLeft:
      return picture("cursor_rotatebl", 12, 12);
    // Opposite sides share a picture, so four skew kinds need only two, whereas each rotating
    // corner has its own.
    case kSkewTop:
    case kSkewBottom:
      return picture("cursor_skewt", 12, 12);
    case kSkewLeft:
    case kSkewRight:
      return picture("cursor_skewl", 12, 12);
  }
  // Reached only by a number that is no enumerator, such as 0 or 20. The caller then gets a cursor
  // made from empty braces.
  return {};
}
