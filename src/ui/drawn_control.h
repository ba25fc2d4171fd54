#pragma once

#include <optional>
#include <string>
#include <vector>

#include "graphics/gfx_context2d.h"
#include "ui/control.h"

enum JOV_Modifiers : unsigned { kModifierShift = 1, kModifierControl = 2, kModifierAlt = 4 };

struct JOV_MouseEvent {
  enum Button { kNone, kLeft, kRight, kMiddle };

  long x;  // in the control
  long y;
  Button nButton;       // the one that this event is about; while moving, the one that is held
  unsigned nModifiers;  // of JOV_Modifiers
  bool bDoubleClick = false;
};

struct JOV_KeyEvent {
  enum Key {
    kText,  // whatever sText holds
    kLeft,
    kRight,
    kUp,
    kDown,
    kPageUp,
    kPageDown,
    kHome,
    kEnd,
    kReturn,
    kEscape,
    kDelete,
    kBackspace,
    kTab,  // with Shift for the way back
    kSpace,
    kOther,
  };

  Key nKey;
  std::string sText;
  unsigned nModifiers;
  bool bKeypad = false;  // tells Enter from Return

  /// A step to the right and down for the arrow keys, or none.
  JOV_Point<int> GetArrow() const {
    return {(nKey == kRight) - (nKey == kLeft), (nKey == kDown) - (nKey == kUp)};
  }
};

struct JOV_WheelEvent {
  long x;  // in the control
  long y;
  double dx;  // in notches, to the left and away from the user; a touch pad gives fractions
  double dy;
  unsigned nModifiers;
};

/// Two fingers on a touch pad. The amounts are counted from the gesture's beginning.
struct JOV_GestureEvent {
  enum Kind { kBegin, kMagnify, kRotate, kEnd };

  Kind nKind;
  long x;  // in the control
  long y;
  double fFactor = 1;
  double fDegrees = 0;  // clockwise
};

/// What was dragged to a control: files, or else a picture, or the text that this only shows.
struct JOV_DropEvent {
  long x;  // in the control
  long y;
  std::vector<std::string> vFiles;
  std::string sPng;  // the bytes of a PNG file
  std::string sText;
};

/// The shape of the mouse pointer: one of the desktop's, or a picture of the program's own.
struct JOV_Cursor {
  enum Kind {
    kArrow = 1,
    kCross = 2,
    kOpenHand = 3,
    kText = 4,
    kResizeUpDown = 6,
    kResizeLeftRight = 7,
    kResizeFalling,  // between top left and bottom right
    kResizeRising,
    kClosedHand,
    kMove,
    kHidden,
  };

  Kind nKind = kArrow;
  std::string sPicture;  // its name, as for JOV_Icon; drawn nSize pixels square
  long nHotX = 0;        // the point of the picture that points
  long nHotY = 0;
  long nSize = 16;

  friend bool operator==(const JOV_Cursor&, const JOV_Cursor&) = default;
};

/// A row of a drawn list, or a tile or tab, as a screen reader tells it.
struct JOV_DrawnRow {
  JOV_String sText;
  JOV_Rect<long> rect;  // in the control, or outside what is in sight
  bool bSelected = false;
  std::optional<bool> bTicked = {};  // of one that can be ticked
};

/// The base of controls that draw themselves, on a JOVNS_DrawnView: previews, grids, maps of
/// colours. The form says by `focusPolicy` whether the keyboard reaches the control, and by a tool
/// tip or `accessibleName` what a screen reader calls it.
///
/// The drawing is kept until Redraw asks for another, or the size, the screen or the desktop's
/// colours change. A disabled control is shown pale.
class JOV_DrawnControl : public JOV_Control {
 public:
  using JOV_Control::JOV_Control;
  const char* GetViewClass() const override { return "JOVNS_DrawnView"; }

  void Redraw() override;
  bool HasFocus() const;
  /// The pointer's shape over this control from now on, also while the mouse is moving.
  void SetCursor(const JOV_Cursor& cursor);
  /// Whether input methods compose text for OnTextInput. Until it is finished, it is shown at the
  /// caret and is no part of anything.
  void TakeText(bool on);
  /// What is being composed comes to OnTextInput at once, as it stands. So it does before a press
  /// of the mouse, a key that the input method leaves to the control, and when the focus leaves.
  void FinishComposing();
  void AcceptDrops();
  /// Has this small letter come to OnKeyDown also while another alphabet is written: from the key
  /// that has it in the user's Latin layout.
  void HearLetter(char letter);

  /// On a transparent context of the control's size.
  virtual void Render(JOV_GfxContext2d& context) = 0;
  virtual void OnSize(long width, long height) {}

  /// How many rows a screen reader hears of, for lists.
  virtual std::optional<long> CountRows() const { return {}; }
  virtual JOV_DrawnRow ReadRow(long row) const { return {}; }
  /// The one that the keys are at, or -1.
  virtual long GetCurrentRow() const { return -1; }

  // What the user does. Moves come while a button is held and while none is; after a press they and
  // the release come from outside the control too. Whatever was pressed is always released, even
  // when a window opens meanwhile or the control goes out of use: a machine that moves as long as a
  // key is down stops. Each of these may delete the control.

  virtual void OnMouseDown(const JOV_MouseEvent& event) {}
  virtual void OnMouseMove(const JOV_MouseEvent& event) {}
  virtual void OnMouseUp(const JOV_MouseEvent& event) {}
  virtual void OnMouseLeave() {}
  /// The right button or the menu key: the place to call JOV_Menu::TrackPopupMenu.
  virtual void OnContextMenu(long x, long y) {}
  /// False hands the key on to what is around the control. A key that is held comes again and
  /// again.
  virtual bool OnKeyDown(const JOV_KeyEvent& event) { return false; }
  /// The end of a key that OnKeyDown has taken.
  virtual void OnKeyUp(const JOV_KeyEvent& event) {}
  /// True for a key that comes to OnKeyDown although it is a shortcut of the menus.
  virtual bool ClaimsKey(const JOV_KeyEvent& event) const { return false; }
  /// Shift, Ctrl or Alt went down or up. None is held once the focus has left.
  virtual void OnModifiersChanged(unsigned modifiers) {}
  /// What an input method has composed; see TakeText.
  virtual void OnTextInput(const std::string& text) {}
  /// It is composing: the moment to see to it that there is a caret in sight.
  virtual void OnComposing() {}
  /// Where the next letters go, in the control; asked anew whenever that is drawn.
  virtual std::optional<JOV_Rect<long>> GetTextCaret() const { return {}; }
  /// False hands it on to the scroll view around the control.
  virtual bool OnWheel(const JOV_WheelEvent& event) { return false; }
  virtual void OnGesture(const JOV_GestureEvent& event) {}
  /// See AcceptDrops.
  virtual void OnDrop(const JOV_DropEvent& event) {}

 protected:
  void OnCreate() override;

 private:
  JOV_Cursor m_Cursor;
};
