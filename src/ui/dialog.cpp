/*
 * Ties a dialog's native window or pane to its controls and its modal run. CreateModeless,
 * CreateWindow and CreateChild build an impl and pass it to Start, which stores it and calls
 * OnInitDialog; from there the controls are bound, filled and updated. DoModal adds RunModal to
 * this, and EndModal ends the run with a result. Whether the impl is a window or a pane decides
 * how showing, ending and detaching work.
 */
#include "ui/dialog.h"

#include "ui/control.h"
#include "ui/native/dialog_impl.h"
#include "ui/native/form_loader.h"

namespace {

// Null for a pane and also before anything is created, so callers need one check for both.
JOVNS_Window_Impl* Window(const JOV_Dialog& dialog) {
  return qobject_cast<JOVNS_Window_Impl*>(dialog.GetImpl());
}

}  // namespace

JOV_Dialog::JOV_Dialog() = default;

JOV_Dialog::~JOV_Dialog() = default;

long JOV_Dialog::DoModal(const char* form, JOV_Dialog* owner, JOT_Delegate1<JOV_Dialog*> onClose) {
  m_OnClose = std::move(onClose);
  if (!CreateModeless(form, owner)) return -1;
  // OnInitDialog may have called EndModal already. That must be looked at here, since RunModal
  // clears the flag and would wait for an end that has come and gone.
  return m_bEnded ? m_nResult : RunModal();
}

bool JOV_Dialog::CreateModeless(const char* form, JOV_Dialog* owner) {
  QWidget* view = LoadForm(form);
  if (!view) return false;
  Start(std::make_unique<JOVNS_Window_Impl>(*this, view), owner);
  return true;
}

bool JOV_Dialog::CreateWindow(const JOV_Rect<long>& rect, unsigned style, JOV_Dialog* owner) {
  auto* view = new QWidget(nullptr, Qt::Dialog | Qt::CustomizeWindowHint | Qt::WindowTitleHint);
  view->setWindowFlag(Qt::WindowCloseButtonHint, style & kCloseBox);
  auto window = std::make_unique<JOVNS_Window_Impl>(*this, view);
  window->SetFrame(rect);
  // Comes after SetFrame, so that the size being fixed is the one asked for.
  if (!(style & kResizable)) view->setFixedSize(view->size());
  Start(std::move(window), owner);
  if (style & kShown) Show(true);
  return true;
}

long JOV_Dialog::RunModal() {
  m_bEnded = false;
  auto* window = Window(*this);
  return window ? window->RunModal() : -1;
}

bool JOV_Dialog::CreateChild(const char* form, JOV_Dialog* parent, long place) {
  QWidget* view = LoadForm(form);
  if (!view) return false;
  auto impl = std::make_unique<JOVNS_Dialog_Impl>(*this, view);
  if (auto* around = parent ? parent->GetImpl() : nullptr) {
    QWidget* spot = around->FindView(place);
    spot ? JOVNS_Control_Impl(spot).Add(view, nullptr) : around->Add(view, nullptr);
  }
  // The pane already lies in its parent when OnInitDialog runs.
  Start(std::move(impl), parent);
  return true;
}

void JOV_Dialog::Start(std::unique_ptr<JOVNS_Dialog_Impl> impl, JOV_Dialog* parent) {
  // All of this is set before OnInitDialog: binding controls searches m_pImpl, and an EndModal
  // called from there must not have its flag cleared afterwards.
  m_pImpl = std::move(impl);
  m_pParent = parent;
  m_bEnded = false;
  OnInitDialog();
}

void JOV_Dialog::EndModal(long result) {
  m_nResult = result;
  m_bEnded = true;
  if (auto* window = Window(*this)) {
    // Taken out first, so that it runs at most once for a modal run, even if EndModal is called
    // again meanwhile. The local copy also lets it delete this dialog: nothing here touches a
    // member after the call.
    const auto onClose = std::exchange(m_OnClose, {});
    window->EndModal(result);
    if (onClose) onClose(this);
  } else if (auto* view = NativeView<QWidget>(*this)) {
    // A pane passes the result on to the dialog of the window it lies in, which is ended only if
    // it is running modally.
    auto* around = JOVNS_Dialog_Impl::Around(view->window());
    if (around && around->Dialog().IsModal()) around->Dialog().EndModal(result);
  }
}

bool JOV_Dialog::IsModal() const {
  const auto* window = Window(*this);
  return window && window->IsModal();
}

bool JOV_Dialog::AddChildDialog(JOV_Dialog& child, const JOV_Rect<long>* rect) {
  if (!m_pImpl || !child.m_pImpl) return false;
  child.m_pParent = this;
  if (Window(child)) {
    if (rect) child.SetRect(*rect);
    child.Show(true);
    return true;
  }
  return m_pImpl->Add(child.m_pImpl->View(), rect);
}

bool JOV_Dialog::AddChildView(JOV_Control& control, const JOV_Rect<long>* rect) {
  return m_pImpl && control.GetImpl() && m_pImpl->Add(control.GetImpl()->View(), rect);
}

void JOV_Dialog::DetachFromParent() {
  m_pParent = nullptr;
  auto* view = NativeView<QWidget>(*this);
  if (!view) return;
  view->hide();
  // A Qt parent deletes its children, so a pane has to be taken out to outlive the view around it.
  if (!Window(*this)) view->setParent(nullptr);
}

bool JOV_Dialog::AttachControl(long id, JOV_Control& control) {
  QWidget* view = m_pImpl ? m_pImpl->FindView(id) : nullptr;
  control.Attach(this, id, view ? std::make_unique<JOVNS_Control_Impl>(view) : nullptr);
  return view != nullptr;
}

void JOV_Dialog::SetTitle(const JOV_String& title) {
  if (auto* view = NativeView<QWidget>(*this)) view->setWindowTitle(ToQString(title));
}

void JOV_Dialog::Show(bool show) {
  if (auto* window = Window(*this); window && show) {
    window->Open();
  } else if (m_pImpl) {
    m_pImpl->Show(show);
  }
}

bool JOV_Dialog::IsVisible() const { return m_pImpl && m_pImpl->IsVisible(); }

void JOV_Dialog::Enable(bool enable) {
  if (m_pImpl) m_pImpl->EnableAll(enable);
}

void JOV_Dialog::BringToFront() {
  if (auto* window = Window(*this)) window->BringToFront();
}

void JOV_Dialog::Redraw() {
  if (m_pImpl) m_pImpl->Redraw();
}

void JOV_Dialog::GetRect(JOV_Rect<long>& rect) const {
  if (m_pImpl) rect = m_pImpl->GetFrame();
}

void JOV_Dialog::GetScreenRect(JOV_Rect<long>& rect) const {
  if (m_pImpl) rect = m_pImpl->GetScreenRect();
}

void JOV_Dialog::GetClientRect(JOV_Rect<long>& rect) const {
  rect = {0, 0, GetWidth(), GetHeight()};
}

void JOV_Dialog::SetRect(const JOV_Rect<long>& rect) {
  if (m_pImpl) m_pImpl->SetFrame(rect);
}

// Keeps the size: at 300 by 200, SetPos(10, 20) sets {10, 20, 310, 220}.
void JOV_Dialog::SetPos(long x, long y) { SetRect({x, y, x + GetWidth(), y + GetHeight()}); }

void JOV_Dialog::SetSize(long width, long height) {
  JOV_Rect<long> rect;
  GetRect(rect);
  SetRect({rect.left, rect.top, rect.left + width, rect.top + height});
}

long JOV_Dialog::GetWidth() const { return m_pImpl ? m_pImpl->GetFrame().Width() : 0; }

long JOV_Dialog::GetHeight() const { return m_pImpl ? m_pImpl->GetFrame().Height() : 0; }

void JOV_Dialog::StartTimer(long id, int milliseconds) {
  m_Timers[id].Start(milliseconds, [this, id] { OnTimer(id); });
}

void JOV_Dialog::KillTimer(long id) { m_Timers.erase(id); }

void JOV_Dialog::ShowAsPopup() {
  if (auto* window = Window(*this)) window->OpenAsPopup();
}

void JOV_Dialog::AcceptDroppedFiles() {
  if (auto* view = NativeView<QWidget>(*this)) view->setAcceptDrops(true);
}

// Controls have no view until they are attached, so filling and updating come after that. An
// override has to call this, or attach the controls itself, before it uses them.
void JOV_Dialog::OnInitDialog() {
  AttachControls();
  InitControls();
  UpdateControls();
}

void JOV_Dialog::AttachControls() {
  for (JOV_Control* control : m_Declared) AttachControl(control->GetId(), *control);
}

// Goes to the window's EndModal and not to this class's own, so m_OnClose is not called when the
// user closes the window.
bool JOV_Dialog::OnClose() {
  if (auto* window = Window(*this)) window->EndModal(0);
  return true;
}
