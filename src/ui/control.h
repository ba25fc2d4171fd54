#pragma once

#include <memory>

#include "foundation/rect.h"
#include "foundation/string.h"

class JOV_Dialog;
class JOVNS_Control_Impl;

/// The base of all controls: a member of a dialog that stands for one view of its form. See
/// JOV_Dialog for how the two are bound.
///
/// Until it is bound a control has no effect: it can be asked and told everything, shows nothing
/// and answers with its defaults. What the user does reaches the dialog, through OnCommand,
/// OnEditEnd and OnSpin; what the program sets is never reported.
///
/// A new kind of control talks to its Qt widget in its own source file, through
/// `NativeView<QSlider>(*this)` of ui/native/control_impl.h, and connects to it in OnCreate.
class JOV_Control {
 public:
  JOV_Control();
  /// For a member of `dialog`: bound to the view with this id when the dialog's form is loaded.
  JOV_Control(JOV_Dialog* dialog, long id);
  virtual ~JOV_Control();
  JOV_Control(const JOV_Control&) = delete;
  JOV_Control& operator=(const JOV_Control&) = delete;

  /// Makes the view in code and adds it to the dialog; an all-zero rectangle puts it at the end of
  /// the dialog's layout. False when the control has a view already or the kind can't be made so.
  bool Create(JOV_Dialog& dialog, long id, const JOV_Rect<long>& rect,
              const JOV_String& title = {});
  /// The class of Create's view, as in forms; null for the kinds that only forms can hold.
  virtual const char* GetViewClass() const { return nullptr; }
  /// Binds the control to a view that exists; JOV_Dialog::AttachControl does it for those of forms.
  void Attach(JOV_Dialog* dialog, long id, std::unique_ptr<JOVNS_Control_Impl> impl);
  /// Takes the view away and leaves the control unbound.
  void RemoveFromParent();

  long GetId() const { return m_nId; }
  JOV_Dialog* GetParentDialog() const { return m_pDialog; }

  virtual void Enable(bool enable);
  /// Its own state, whatever is around it.
  bool IsEnabled() const;
  virtual void Show(bool show);
  bool IsVisible() const;
  virtual void Redraw();
  /// Brings the keyboard here, with the text of a field selected.
  void SetFocus();
  bool IsMouseOver() const;
  void SetToolTip(const JOV_String& text);

  /// The title or text, of the kinds that have one.
  virtual void SetText(const JOV_String& text) {}
  void SetTextFromId(unsigned id) { SetText(JOV_String(id)); }

  // Where the view lies in the one around it, in logical pixels, y down. The getters leave their
  // arguments as they are while there is no view.
  void GetRect(JOV_Rect<long>& rect) const;
  virtual void SetRect(const JOV_Rect<long>& rect);
  /// From (0, 0) to the size.
  virtual void GetClientRect(JOV_Rect<long>& rect) const;
  void GetScreenRect(JOV_Rect<long>& rect) const;
  void GetPos(long& x, long& y) const;
  void SetPos(long x, long y);
  void GetSize(long& width, long& height) const;
  void SetSize(long width, long height);
  long GetPosX() const;
  long GetPosY() const;
  long GetWidth() const;
  long GetHeight() const;
  void SetWidth(long width) { SetSize(width, GetHeight()); }
  void SetHeight(long height) { SetSize(GetWidth(), height); }

  /// Puts a pane or another control into this one, filling it where there is no rectangle.
  bool AddChildDialog(JOV_Dialog& child, const JOV_Rect<long>* rect = nullptr);
  bool AddChildControl(JOV_Control& child, const JOV_Rect<long>* rect = nullptr);

  /// The native view's bridge; null while the control is not bound.
  JOVNS_Control_Impl* GetImpl() const { return m_pImpl.get(); }

 protected:
  /// Called each time the control has been bound to a view: the place to connect to it and to show
  /// what was set before.
  virtual void OnCreate() {}
  /// Tells the dialog's OnCommand that the user has used the control, for those that draw
  /// themselves. The dialog may delete the control in it.
  void ReportCommand();

 private:
  long m_nId = 0;
  JOV_Dialog* m_pDialog = nullptr;
  std::unique_ptr<JOVNS_Control_Impl> m_pImpl;
  bool m_bEnabled = true;
};
