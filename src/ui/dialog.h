#pragma once

#include <map>
#include <memory>
#include <vector>

#include "foundation/event.h"
#include "foundation/rect.h"
#include "foundation/string.h"
#include "platform/timer.h"

class JOV_Control;
class JOVNS_Dialog_Impl;

/// A window, or a pane inside one. Every dialog, panel and side-bar section of the program is a
/// class derived from this one, with a form of the same purpose in resources/forms.
///
/// A dialog declares its controls as members, each bound by its four-character id to the view that
/// carries this id as `tag` in the form, fills them and reads them back:
///
///     class RenameDialog : public JOV_Dialog {
///      public:
///       JOV_String name;
///
///      private:
///       void UpdateControls() override { m_Name.SetText(name); }
///       bool UpdateData() override {
///         name = m_Name.GetText();
///         return !name.IsEmpty();
///       }
///
///       JOV_ControlEditBox m_Name{this, 'name'};
///     };
///
///     RenameDialog dialog;
///     dialog.name = "Sign";
///     if (dialog.DoModal("JOVNS_RenameWindowController", this) == 'ok  ') Rename(dialog.name);
///
/// A window needs no more than that: its button 'ok  ' and Return end it once UpdateData agrees;
/// its button 'not!' and Escape end it as it is. Buttons stand at the bottom right, 'ok  ' last.
///
/// Long work goes on a thread of its own, behind a please-wait window: ui/dialogs/progress_hud.h.
///
/// Main thread only. A dialog may be deleted at any time, also in an event that it is handling; its
/// window goes with it. Rectangles are in logical pixels, y down: a window's content on the
/// desktop, a pane in the view around it.
class JOV_Dialog {
 public:
  JOV_Dialog();
  virtual ~JOV_Dialog();
  JOV_Dialog(const JOV_Dialog&) = delete;
  JOV_Dialog& operator=(const JOV_Dialog&) = delete;

  /// Shows the form as a modal window above its owner and returns when the dialog has ended, with
  /// the code given to EndModal, or 0 when the user closed the window. -1, showing nothing, when
  /// there is no such form. `onClose` is called once the window is gone, before this returns; not
  /// when the user closed it. The controls can still be read afterwards.
  long DoModal(const char* form, JOV_Dialog* owner = nullptr,
               JOT_Delegate1<JOV_Dialog*> onClose = {});

  /// Loads the form as a window without showing it. False when there is no such form.
  bool CreateModeless(const char* form, JOV_Dialog* owner = nullptr);

  enum WindowStyle : unsigned { kShown = 0x2, kCloseBox = 0x4, kResizable = 0x10 };
  /// A window without a form, to be filled in code; the rectangle is its content's.
  bool CreateWindow(const JOV_Rect<long>& rect, unsigned style, JOV_Dialog* owner = nullptr);

  /// Runs a window that exists already as a modal one.
  long RunModal();

  /// Loads the form as a pane. With a parent it is added there: filling the parent's view that
  /// carries the id `place`, or else at the end of the parent's layout. A QScrollArea as the place
  /// gives a high pane scroll bars.
  bool CreateChild(const char* form, JOV_Dialog* parent = nullptr, long place = 0);

  /// Ends the modal run of this window, or of the window this pane lies in, and hides it.
  void EndModal(long result);
  bool IsModal() const;
  long GetResult() const { return m_nResult; }

  /// Adds a pane, at a place of its own or at the end of the layout. A child that is a window stays
  /// one and is kept above this one.
  bool AddChildDialog(JOV_Dialog& child, const JOV_Rect<long>* rect = nullptr);
  bool AddChildView(JOV_Control& control, const JOV_Rect<long>* rect = nullptr);
  /// Takes a pane out of its parent; hides a window.
  void DetachFromParent();

  /// Binds a control to the view with this id, for those that were not declared with it. Without
  /// such a view the control stays without effect. False then.
  bool AttachControl(long id, JOV_Control& control);

  /// The owner of a window, the dialog around a pane.
  JOV_Dialog* GetParent() const { return m_pParent; }
  void SetParent(JOV_Dialog* parent) { m_pParent = parent; }

  void SetTitle(const JOV_String& title);
  void SetTitleById(unsigned id) { SetTitle(JOV_String(id)); }
  void Show(bool show);
  void Hide() { Show(false); }
  bool IsVisible() const;
  /// All controls of the dialog, each one by itself: single ones can be enabled again after it.
  void Enable(bool enable);
  void BringToFront();
  void Redraw();

  void GetRect(JOV_Rect<long>& rect) const;
  void GetScreenRect(JOV_Rect<long>& rect) const;
  /// From (0, 0) to the size.
  void GetClientRect(JOV_Rect<long>& rect) const;
  void SetRect(const JOV_Rect<long>& rect);
  void SetPos(long x, long y);
  void SetSize(long width, long height);
  long GetWidth() const;
  long GetHeight() const;

  /// Calls OnTimer with the id every so many milliseconds, also during modal runs.
  void StartTimer(long id, int milliseconds = 1000);
  void KillTimer(long id);

  /// Makes this window a panel that goes away, with OnPopupClosed, as soon as the user clicks
  /// outside it, presses Escape, opens a menu or leaves the program. The click still reaches what
  /// it meets.
  void ShowAsPopup();

  /// Reports files dropped on this dialog to OnDropFile.
  void AcceptDroppedFiles();

  // What a dialog is told. Each of these may end it, and from OnCommand on also delete it.

  /// The form is loaded and not yet shown. This calls the next three.
  virtual void OnInitDialog();
  /// Binds the controls that were declared with an id.
  virtual void AttachControls();
  /// Fills lists and other fixed contents.
  virtual void InitControls() {}
  /// Shows the dialog's data in its controls.
  virtual void UpdateControls() {}
  /// Takes the data back from the controls. False keeps a dialog from ending with 'ok  '.
  virtual bool UpdateData() { return true; }

  /// The user used the control with this id. True when that is dealt with.
  virtual bool OnCommand(long id) { return false; }
  /// The user has changed the text of this field and is done with it, or has clicked its arrows.
  /// Called once for each edit, before the command of the button that is pressed next.
  virtual void OnEditEnd(long id) {}
  /// A stepper was clicked: +1 or -1.
  virtual void OnSpin(long id, int direction) {}
  virtual void OnSize(long width, long height) {}
  virtual void OnTimer(long id) {}
  virtual void OnPopupClosed() {}
  virtual void OnDropFile(const JOV_String& path) {}
  /// The user wants to close the window. This hides it and ends a modal run with 0. False leaves
  /// closing to the window system.
  virtual bool OnClose();

  /// The native window or pane; null until one is created.
  JOVNS_Dialog_Impl* GetImpl() const { return m_pImpl.get(); }

 private:
  friend class JOV_Control;
  void Start(std::unique_ptr<JOVNS_Dialog_Impl> impl, JOV_Dialog* parent);

  std::unique_ptr<JOVNS_Dialog_Impl> m_pImpl;
  JOV_Dialog* m_pParent = nullptr;
  std::vector<JOV_Control*> m_Declared;  // the members that were given an id
  JOT_Delegate1<JOV_Dialog*> m_OnClose;  // of the modal run
  bool m_bEnded = false;
  long m_nResult = 0;
  std::map<long, platform::Timer> m_Timers;
};
