/*
 * Passes calls on a control to the bridge of its Qt view, m_pImpl, while there is one. A control
 * starts unbound; Attach takes over a bridge and then calls OnCreate, and RemoveFromParent unbinds
 * it again. Without a bridge, setters reach no view and getters fall back on defaults or leave
 * their arguments alone.
 */
#include "ui/control.h"

#include <QLineEdit>

#include "ui/dialog.h"
#include "ui/native/control_impl.h"
#include "ui/native/dialog_impl.h"
#include "ui/native/form_loader.h"

// Only the address is noted, for binding when the form is loaded, so the control must stay where
// it is.
JOV_Control::JOV_Control(JOV_Dialog* dialog, long id) : m_nId(id), m_pDialog(dialog) {
  dialog->m_Declared.push_back(this);
}

JOV_Control::JOV_Control() = default;

// Defined here, where JOVNS_Control_Impl is complete, as unique_ptr needs that to delete it.
JOV_Control::~JOV_Control() = default;

bool JOV_Control::Create(JOV_Dialog& dialog, long id, const JOV_Rect<long>& rect,
                         const JOV_String& title) {
  if (m_pImpl || !dialog.GetImpl()) return false;
  QWidget* view = MakeView(GetViewClass());
  if (!view) return false;
  SetViewId(view, id);
  JOVNS_Dialog_Impl::ConnectReports(view);
  dialog.GetImpl()->Add(view, &rect);
  Attach(&dialog, id, std::make_unique<JOVNS_Control_Impl>(view));
  // Comes last, since only now is there a view to take the title.
  SetText(title);
  return true;
}

void JOV_Control::Attach(JOV_Dialog* dialog, long id, std::unique_ptr<JOVNS_Control_Impl> impl) {
  m_pDialog = dialog;
  m_nId = id;
  m_pImpl = std::move(impl);
  // OnCreate finds dialog, id and bridge in place. A null bridge leaves the control unbound.
  if (m_pImpl) OnCreate();
}

void JOV_Control::RemoveFromParent() {
  if (!m_pImpl) return;
  if (QWidget* view = m_pImpl->View()) {
    view->hide();
    // Deleted only once the event loop runs again, as this may be called from one of the view's
    // own signals; hide makes it vanish at once.
    view->deleteLater();
  }
  m_pImpl.reset();
}

void JOV_Control::ReportCommand() { JOVNS_Dialog_Impl::Command(NativeView<QWidget>(*this), m_nId); }

void JOV_Control::Enable(bool enable) {
  // Kept also without a view, for IsEnabled to answer. Show keeps nothing, and IsVisible is then
  // true.
  m_bEnabled = enable;
  if (m_pImpl) m_pImpl->Enable(enable);
}

bool JOV_Control::IsEnabled() const { return m_pImpl ? m_pImpl->IsEnabled() : m_bEnabled; }

void JOV_Control::Show(bool show) {
  if (m_pImpl) m_pImpl->Show(show);
}

bool JOV_Control::IsVisible() const { return !m_pImpl || m_pImpl->IsVisible(); }

void JOV_Control::Redraw() {
  if (m_pImpl) m_pImpl->Redraw();
}

void JOV_Control::SetFocus() {
  if (auto* view = NativeView<QWidget>(*this)) view->setFocus(Qt::TabFocusReason);
  // By itself Qt does so only in the active window.
  if (auto* field = NativeView<QLineEdit>(*this)) field->selectAll();
}

bool JOV_Control::IsMouseOver() const {
  const auto* view = NativeView<QWidget>(*this);
  return view && view->rect().contains(view->mapFromGlobal(QCursor::pos()));
}

void JOV_Control::SetToolTip(const JOV_String& text) {
  auto* view = NativeView<QWidget>(*this);
  if (!view) return;
  // The accessible name follows the tooltip only while the two are equal, as when both are empty;
  // a name of its own stays. They are compared before setToolTip changes one side.
  if (view->accessibleName() == view->toolTip()) view->setAccessibleName(ToQString(text));
  view->setToolTip(ToQString(text));
}

void JOV_Control::GetRect(JOV_Rect<long>& rect) const {
  if (m_pImpl) rect = m_pImpl->GetFrame();
}

void JOV_Control::SetRect(const JOV_Rect<long>& rect) {
  if (m_pImpl) m_pImpl->SetFrame(rect);
}

void JOV_Control::GetClientRect(JOV_Rect<long>& rect) const {
  if (!m_pImpl) return;
  const JOV_Rect<long> frame = m_pImpl->GetFrame();
  // A frame of (10, 20, 110, 50) becomes (0, 0, 100, 30).
  rect = {0, 0, frame.Width(), frame.Height()};
}

void JOV_Control::GetScreenRect(JOV_Rect<long>& rect) const {
  if (m_pImpl) rect = m_pImpl->GetScreenRect();
}

void JOV_Control::GetPos(long& x, long& y) const {
  x = GetPosX();
  y = GetPosY();
}

// SetRect takes edges, not a size: a control 100 wide moved to x = 30 ends at 130.
void JOV_Control::SetPos(long x, long y) { SetRect({x, y, x + GetWidth(), y + GetHeight()}); }

void JOV_Control::GetSize(long& width, long& height) const {
  width = GetWidth();
  height = GetHeight();
}

void JOV_Control::SetSize(long width, long height) {
  SetRect({GetPosX(), GetPosY(), GetPosX() + width, GetPosY() + height});
}

long JOV_Control::GetPosX() const {
  JOV_Rect<long> rect;
  GetRect(rect);
  return rect.left;
}

long JOV_Control::GetPosY() const {
  JOV_Rect<long> rect;
  GetRect(rect);
  return rect.top;
}

long JOV_Control::GetWidth() const {
  JOV_Rect<long> rect;
  // Goes through the virtual GetClientRect, so an override there changes the width that SetPos
  // keeps.
  GetClientRect(rect);
  return rect.Width();
}

long JOV_Control::GetHeight() const {
  JOV_Rect<long> rect;
  GetClientRect(rect);
  return rect.Height();
}

bool JOV_Control::AddChildDialog(JOV_Dialog& child, const JOV_Rect<long>* rect) {
  // False unless both sides have a view, so a child has to be created before it is added.
  return m_pImpl && child.GetImpl() && m_pImpl->Add(child.GetImpl()->View(), rect);
}

bool JOV_Control::AddChildControl(JOV_Control& child, const JOV_Rect<long>* rect) {
  return m_pImpl && child.m_pImpl && m_pImpl->Add(child.m_pImpl->View(), rect);
}
