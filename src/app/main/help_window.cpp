#include "app/main/help_window.h"

#include <QEvent>
#include <QGuiApplication>
#include <QWidget>
#include <QWindow>

#include "ui/native/dialog_impl.h"
#include "workspace/workspace.h"

namespace {

/// Beside a modal window Qt lets only what belongs to it be used: the help joins the one in front.
class ModalFollower : public QObject {
 public:
  ModalFollower(QWidget* help, QWidget* owner) : QObject(help), m_pHelp(help), m_pOwner(owner) {
    help->installEventFilter(this);
  }

 private:
  bool eventFilter(QObject*, QEvent* event) override {
    // Later, when it's shown: to the desktop it stays the owner's, and above that.
    if (event->type() == QEvent::WindowBlocked)
      QMetaObject::invokeMethod(
          this, [this] { JoinFront(); }, Qt::QueuedConnection);
    return false;
  }

  void JoinFront() {
    QWindow* help = m_pHelp->windowHandle();
    QWindow* front = QGuiApplication::modalWindow();
    if (!front || help->isAncestorOf(front, QWindow::IncludeTransients)) return;
    help->setTransientParent(front);
    // On Wayland Qt closes it with the window that it belongs to.
    connect(
        front, &QWindow::visibleChanged, this,
        [this] { m_pHelp->windowHandle()->setTransientParent(m_pOwner->windowHandle()); },
        Qt::SingleShotConnection);
  }

  QWidget* const m_pHelp;
  QWidget* const m_pOwner;
};

}  // namespace

HelpWindow::HelpWindow(Workspace& workspace) {
  CreateModeless("JOVNS_VektHelpWindowController", workspace.GetOwner());
  if (const JOV_Dialog* owner = workspace.GetOwner())
    new ModalFollower(NativeView<QWidget>(*this), NativeView<QWidget>(*owner));
}

bool HelpWindow::ShowHelpPage(const std::string& page, const JOV_String& anchor) {
  if (!m_Page.ShowHelpPage(page, anchor)) return false;
  Show(true);
  BringToFront();
  m_Page.SetFocus();
  return true;
}

bool HelpWindow::OnCommand(long id) {
  if (id == 'back') m_Page.GoBack();
  if (id == 'forw') m_Page.GoForward();
  if (id == 'home') ShowHelpPage();
  return id != 'not!';
}
