/*
 * Lists the visible top-level windows in a combo box and shows the nested child widgets of the
 * chosen one as a tree; a click on a row covers its widget in red for a moment. Each row carries
 * an index into m_Views, so the tree and that list are cleared and filled together. Widgets are
 * held through QPointer, because an inspected window may be destroyed while the inspector is open.
 */
#include "app/frame/view_inspector.h"

#include <QApplication>
#include <QComboBox>
#include <QTimer>
#include <QTreeWidget>

#include "ui/dialog.h"
#include "ui/native/dialog_impl.h"

namespace {

constexpr int kLongestValue = 20;
constexpr int kFlashMilliseconds = 300;

QString Describe(const QRect& rect) {
  return u"{{%1, %2}, {%3, %4}}"_qs.arg(rect.x())
      .arg(rect.y())
      .arg(rect.width())
      .arg(rect.height());
}

// Numbers the rows parent first: a row takes the list's size before its own view is appended, so
// the window gets 0, its first child 1, and that child's first child 2.
QTreeWidgetItem* MakeRow(QWidget* view, QList<QPointer<QWidget>>& views) {
  QString name = QString::fromLatin1(view->metaObject()->className());
  const QString value = view->property("title").toString() + view->property("text").toString();
  if (!value.isEmpty()) name += u" \"%1\""_qs.arg(value.left(kLongestValue));
  auto* row = new QTreeWidgetItem({name, Describe(view->geometry()), Describe(view->rect())});
  row->setData(0, Qt::UserRole, views.size());
  views.append(view);
  // A child that is a window of its own is left out here; if visible, it has its own entry in the
  // combo box.
  for (QWidget* child : view->findChildren<QWidget*>(Qt::FindDirectChildrenOnly))
    if (!child->isWindow()) row->addChild(MakeRow(child, views));
  return row;
}

void Flash(QWidget* view) {
  // The pointer is null once the widget has been deleted, though its row is still in the tree.
  if (!view || !view->isVisible()) return QApplication::beep();
  auto* red = new QWidget(view);
  red->setPalette(QColor(Qt::red));
  red->setAutoFillBackground(true);
  red->setGeometry(view->rect());
  red->show();
  // The overlay is a child of the view and also the timer's context, so if the view dies first,
  // both the overlay and the pending call go with it.
  QTimer::singleShot(kFlashMilliseconds, red, &QObject::deleteLater);
}

class HTViewHierarchyCtl : public JOV_Dialog {
 private:
  void InitControls() override;
  bool OnCommand(long id) override;
  void RefreshWindowList();
  void ShowViewsOfCurrentWindow();

  QList<QPointer<QWidget>> m_Windows;
  QList<QPointer<QWidget>> m_Views;  // by the number that each row holds
};

void HTViewHierarchyCtl::InitControls() {
  auto* tree = qobject_cast<QTreeWidget*>(GetImpl()->FindView('tree'));
  tree->setHeaderLabels({u"class"_qs, u"frame"_qs, u"bounds"_qs});
  tree->setColumnWidth(0, 320);
  tree->setColumnWidth(1, 170);
  QObject::connect(tree, &QTreeWidget::itemClicked, GetImpl(), [this](const QTreeWidgetItem* row) {
    Flash(m_Views[row->data(0, Qt::UserRole).toInt()]);
  });
  RefreshWindowList();
  ShowViewsOfCurrentWindow();
}

bool HTViewHierarchyCtl::OnCommand(long id) {
  if (id == 'bRef') RefreshWindowList();
  ShowViewsOfCurrentWindow();
  return true;
}

void HTViewHierarchyCtl::RefreshWindowList() {
  auto* list = qobject_cast<QComboBox*>(GetImpl()->FindView('mWin'));
  // The index belongs to the old list, so it must be read before both are cleared. With no entry
  // it is -1, for which value() gives null.
  const QWidget* chosen = m_Windows.value(list->currentIndex());
  list->clear();
  m_Windows.clear();
  for (QWidget* window : QApplication::topLevelWidgets()) {
    if (!window->isVisible()) continue;
    // Hidden windows are skipped for both lists, which keeps a combo box index valid as an index
    // into m_Windows.
    m_Windows.append(window);
    list->addItem(u"%1 %2"_qs.arg(window->windowTitle()).arg(window->winId()));
    if (window == chosen) list->setCurrentIndex(list->count() - 1);
  }
}

void HTViewHierarchyCtl::ShowViewsOfCurrentWindow() {
  auto* tree = qobject_cast<QTreeWidget*>(GetImpl()->FindView('tree'));
  tree->clear();
  m_Views.clear();
  QWidget* window =
      m_Windows.value(qobject_cast<QComboBox*>(GetImpl()->FindView('mWin'))->currentIndex());
  // Null if the window has closed since the list was made; the tree then stays empty.
  if (!window) return;
  window->raise();
  tree->addTopLevelItem(MakeRow(window, m_Views));
  tree->topLevelItem(0)->setExpanded(true);
}

}  // namespace

std::unique_ptr<JOV_Dialog> MakeViewInspector() {
  auto inspector = std::make_unique<HTViewHierarchyCtl>();
  inspector->CreateModeless("HTViewHierarchyCtl");
  return inspector;
}
