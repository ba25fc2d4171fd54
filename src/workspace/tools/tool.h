#pragma once

#include <string>

#include "foundation/point.h"
#include "ui/drawn_control.h"
#include "workspace/tools/tool_canvas.h"

class JOV_VektObject;
class JOV_VektPage;
class Workspace;

/// Where the pointer is and which keys are held.
struct ToolMouse {
  JOV_Point<double> point;  // on the page, in inches
  JOV_Point<double> view;   // in the canvas, in pixels
  unsigned nModifiers = 0;  // of JOV_Modifiers
  int64_t nTextId = 0;      // of the text that a text tool edits where it finds no other

  bool HasShift() const { return nModifiers & kModifierShift; }
  bool HasAlt() const { return nModifiers & kModifierAlt; }
};

/// The base of all tools. One tool is one file: its class and its row (tool_table.h).
///
///     class JOV_VektToolUI_Ruler : public JOV_VektToolUI {
///      public:
///       using JOV_VektToolUI::JOV_VektToolUI;
///
///       void OnMouseDown(const ToolMouse& mouse) override { m_Line = {mouse.point, mouse.point}; }
///       void OnMouseMove(const ToolMouse& mouse) override {
///         if (!m_Line) return;
///         m_Line->second = mouse.point;
///         m_Canvas.InvalidateOverlay();
///       }
///       void OnMouseUp(const ToolMouse&) override { CancelAction(); }
///       void CancelAction() override { m_Line.reset(); }
///       void DrawOverlay(JOV_GfxContext2d& context) override {
///         if (!m_Line) return;
///         overlay::DrawLine(context, m_Canvas.DocumentToView(m_Line->first),
///                           m_Canvas.DocumentToView(m_Line->second));
///       }
///       ...
///     };
///
/// A tool is made when it is first needed and lives as long as the canvas. It keeps its own drag
/// state, holds objects by id, and changes the page inside an UndoScope, one for a whole drag.
///
/// The canvas sees to this: there is a current page in every call but CancelAction and
/// OnDeactivate; only the left button comes here, but for OnMenuPress; a release follows every
/// press and double click, also after CancelAction; while the button is down no key but Escape
/// arrives, no other tool is pushed, and a change of the modifiers repeats the last move; the
/// overlay is drawn anew after everything but a move.
class JOV_VektToolUI {
 public:
  explicit JOV_VektToolUI(ToolCanvas& canvas)
      : m_Canvas(canvas), m_Workspace(canvas.GetWorkspace()) {}
  virtual ~JOV_VektToolUI() = default;

  /// The tool has been chosen or pushed, or another page has come under it.
  virtual void OnActivate() {}
  virtual void OnDeactivate() {}
  /// A temporary tool has been pushed over this one, and has gone again.
  virtual void OnSuspend() {}
  virtual void OnResume() {}
  /// Ends whatever is under way, before a command, a dialog, or another tool, page or document. No
  /// UndoScope may stay open.
  virtual void CancelAction() {}
  /// Its footer section has changed a setting.
  virtual void OnOptionsChanged() {}
  /// The selection or its objects have changed, whoever did it.
  virtual void OnSelectionChanged() {}

  virtual void OnMouseDown(const ToolMouse& mouse) {}
  /// With the button held and without.
  virtual void OnMouseMove(const ToolMouse& mouse) {}
  virtual void OnMouseUp(const ToolMouse& mouse) {}
  /// Comes in place of the second press.
  virtual void OnDoubleClick(const ToolMouse& mouse) { OnMouseDown(mouse); }
  virtual void OnMouseLeave() {}
  /// The right button's press: selects what the menu that comes next is for, unless that is
  /// selected already. True when the menu's Delete is for all that is selected, whatever the key
  /// does.
  virtual bool OnMenuPress(const ToolMouse& mouse);
  /// False leaves it to the canvas, which zooms.
  virtual bool OnGesture(const JOV_GestureEvent& gesture) { return false; }

  /// The place to call PushTool for as long as a key is held: the canvas pops by itself.
  virtual void OnModifiersChanged(unsigned modifiers) {}
  /// Every key comes here first; this hands it to one of those below. False for a key that means
  /// nothing to the tool: a letter then chooses another.
  virtual bool OnKeyEvent(const JOV_KeyEvent& key);
  /// Letters, the space and what an input method has composed, in UTF-8; never control characters.
  virtual bool OnText(const std::string& text) { return false; }
  /// An input method is composing what OnText gets later. It is shown at the text cursor.
  virtual void OnComposing() {}
  virtual bool OnKeyReturn(unsigned modifiers) { return false; }
  /// On the keypad.
  virtual bool OnKeyEnter(unsigned modifiers) { return OnKeyReturn(modifiers); }
  virtual bool OnKeyEscape() { return false; }
  /// The Delete key and the menu's item; this deletes the selection.
  virtual bool OnKeyDeleteForward();
  /// Backspace.
  virtual bool OnKeyDelete() { return OnKeyDeleteForward(); }
  virtual bool OnKeyTab(unsigned modifiers) { return false; }
  /// One of dx and dy is -1 or 1; y is down.
  virtual bool OnKeyArrow(int dx, int dy, unsigned modifiers) { return false; }
  /// Every command is offered here before the action is ended for it. True when the tool has done
  /// it in its own way, as a text tool does Select All, Copy and Paste.
  virtual bool OnCommand(long code) { return false; }

  /// Something has been begun that isn't in the history yet. Undo is then the tool's: it takes that
  /// away.
  virtual bool HasBegun() const { return false; }

  /// What the canvas shows of the selection, under the tool's own drawing.
  enum SelectionLook : unsigned { kNothing = 0, kBox = 1, kGrips = 2, kNodes = 4 };
  virtual unsigned GetSelectionLook() const { return kBox; }
  /// Feedback over the page, in the canvas's pixels: see overlay.h, and ApplyViewTransform.
  virtual void DrawOverlay(JOV_GfxContext2d& context) {}

  /// Pixels. Less high letters are hard to hit by their strokes, and tiny ones hard to aim between.
  static constexpr double kSmallLetter = 60, kTinyLetter = 20;
  /// The object at a point in inches, by its outline or the area inside: the topmost that is
  /// neither hidden nor locked, or a part of that if it is selected there; else a selected one by
  /// its box. Null when there is none. `search` says whether an area without a fill counts
  /// (JOV_VektPathList::Search). Letters less than `letterHeight` pixels high are hit by their
  /// boxes, between their strokes too (FindLetteringAt).
  JOV_VektObject* FindObjectAt(JOV_Point<double> point, unsigned search = 0,
                               double letterHeight = 0) const;

 protected:
  /// What a click takes where there is no object: the topmost with an outline close by.
  JOV_VektObject* FindObjectNear(JOV_Point<double> point) const;
  /// The object itself is there or a small letter's box, not just the box around everything.
  bool IsAt(const JOV_VektObject& object, JOV_Point<double> point, unsigned search) const;
  /// Whether a selected object is there, also under others.
  bool IsOnSelection(JOV_Point<double> point, unsigned search = 0) const;
  /// Selects the object in place of the others, or with Shift beside them. Null selects nothing.
  void Select(JOV_VektObject* object, const ToolMouse& mouse);
  JOV_VektPage& GetPage() const;

  ToolCanvas& m_Canvas;
  Workspace& m_Workspace;
};

/// Of the current page, in one undo step.
void DeleteSelection(Workspace& workspace);
