#include "app/main/main_window.h"

#include <QAction>
#include <QMainWindow>

#include "app/main/about_box.h"
#include "app/main/mat_view.h"
#include "foundation/system.h"
#include "ui/native/dialog_impl.h"
#include "ui/native/pictures.h"

JOV_VektWorkspaceUI::JOV_VektWorkspaceUI() {
  CreateModeless("JOVNS_VektWorkspaceViewController");
  SetTitleById(1373);
  auto* window = NativeView<QMainWindow>(*this);
  window->setWindowIcon(GetPicture("marlune"));
  m_MenuBar.Create(*this);
  // Where plus is the shifted equals sign, nobody holds the shift key for it.
  auto* zoomIn = window->findChild<QAction*>(u"zoomIn"_qs);
  zoomIn->setShortcuts({zoomIn->shortcut(), Qt::CTRL | Qt::Key_Equal});
}

bool JOV_VektWorkspaceUI::OnCommand(long id) {
  auto* window = NativeView<QMainWindow>(*this);
  auto* mat = static_cast<JOVNS_VektMatNSView*>(window->centralWidget());
  switch (id) {
    case 'mZmi':
      mat->SetZoom(mat->GetZoom() + 0.1);
      return true;
    case 'mZmo':
      mat->SetZoom(mat->GetZoom() - 0.1);
      return true;
    case 'mZma':
      mat->SetZoom(1);
      return true;
    case 'mZmf':
      mat->ZoomToFit();
      return true;
    case 'full':
      window->setWindowState(window->windowState() ^ Qt::WindowFullScreen);
      return true;
    case 'abou':
      JOV_XAppAboutBox().DoModal("JOVNS_VektAboutBoxBigWindowController", this);
      return true;
    case 'quit':
      SysTerminateSoon();
      return true;
    default:
      return false;
  }
}

bool JOV_VektWorkspaceUI::OnClose() {
  SysTerminateSoon();
  return true;
}
