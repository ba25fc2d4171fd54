/*
 * Keeps the tab widget's pages and reports when another is shown. The user's changes come through
 * Qt's currentChanged; the methods that change pages block that signal, and SetCurSel fires the
 * event itself.
 */
#include "ui/controls/tab.h"

#include <QSignalBlocker>
#include <QTabWidget>

#include "foundation/localized_text.h"
#include "ui/dialog.h"
#include "ui/native/control_impl.h"
#include "ui/native/dialog_impl.h"

void JOV_ControlTab::OnCreate() {
  auto* tabs = NativeView<QTabWidget>(*this);
  if (!tabs) return;
  tabs->setDocumentMode(true);  // no frame around the pages
  QObject::connect(tabs, &QTabWidget::currentChanged, GetImpl(), [this, tabs] {
    if (tabs->window()->isModal()) GiveAccessKeys(tabs->window());
    m_EventTabChanged.Fire(*this);
  });
}

long JOV_ControlTab::AddTab(JOV_Dialog& page, unsigned titleId) {
  auto* tabs = NativeView<QTabWidget>(*this);
  auto* view = NativeView<QWidget>(page);
  std::string title;
  if (!tabs || !view || !FindLocalizedText(titleId, title)) return -1;
  // Without this, showing the new page would fire m_EventTabChanged.
  const QSignalBlocker silent(tabs);
  tabs->setCurrentIndex(tabs->addTab(view, QString::fromStdString(title)));
  FollowInTabOrder(tabs, view);
  return tabs->count();
}

bool JOV_ControlTab::DeleteTab(long index) {
  auto* tabs = NativeView<QTabWidget>(*this);
  // Without a view GetCount is 0, so this check also keeps a null tabs from being used.
  if (index < 0 || index >= GetCount()) return false;
  const QSignalBlocker silent(tabs);
  tabs->removeTab(int(index));
  return true;
}

void JOV_ControlTab::DeleteAllTabs() {
  while (DeleteTab(0)) {
  }
}

long JOV_ControlTab::GetCount() const {
  const auto* tabs = NativeView<QTabWidget>(*this);
  return tabs ? tabs->count() : 0;
}

bool JOV_ControlTab::SetCurSel(long index) {
  if (index < 0 || index >= GetCount()) return false;
  auto* tabs = NativeView<QTabWidget>(*this);
  {
    const QSignalBlocker silent(tabs);
    tabs->setCurrentIndex(int(index));
  }
  // Fired by hand once the blocker is gone, so it comes even if the page was already shown, for
  // which Qt emits nothing.
  m_EventTabChanged.Fire(*this);
  return true;
}

long JOV_ControlTab::GetCurSel() const {
  const auto* tabs = NativeView<QTabWidget>(*this);
  return tabs ? tabs->currentIndex() : -1;
}
