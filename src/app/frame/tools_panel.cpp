/*
 * Shows a button for each group of tools that share its tag, and makes the tool it stands for
 * current when pressed. A press goes through Choose to the canvas, and UpdateControls reads the
 * workspace's tool back into icons, tips and checks. The button class here adds the ways to ask
 * for a group's list: holding, the context menu and the right arrow key.
 */
#include <QKeyEvent>
#include <QMenu>
#include <QPainter>
#include <QScrollArea>
#include <QScrollBar>
#include <QTimer>
#include <map>

#include "app/frame/frame_panes.h"
#include "app/frame/tool_button.h"
#include "ui/native/dialog_impl.h"
#include "ui/native/form_loader.h"
#include "ui/native/pictures.h"
#include "workspace/tools/tool_canvas.h"
#include "workspace/tools/tool_table.h"
#include "workspace/workspace.h"

namespace {

constexpr int kHoldMilliseconds = 300;

const FormView<JOVNS_VektToolNSButton> s_formView;

QString GetTip(const ToolInfo& tool) {
  const QString tip = ToQString(JOV_String(tool.tipText ? tool.tipText : tool.nameText));
  // The key is added in upper case: a tip "Pen" with the key 'p' becomes "Pen (P)".
  return tool.key && !tip.isEmpty() ? u"%1 (%2)"_qs.arg(tip, QChar::fromLatin1(tool.key).toUpper())
                                    : tip;
}

/// The column of tools beside the canvas.
class JOV_VektToolsPanel : public FramePane {
 public:
  explicit JOV_VektToolsPanel(Workspace& workspace)
      : FramePane(workspace, Workspace::kTool | Workspace::kDocuments) {}

 private:
  void InitControls() override {
    const auto buttons = NativeView<QWidget>(*this)->findChildren<JOVNS_VektToolNSButton*>();
    // Hidden before the loop rather than in it, so that a later button without tools can't hide a
    // parent that an earlier one has shown.
    for (JOVNS_VektToolNSButton* button : buttons) button->parentWidget()->hide();
    for (JOVNS_VektToolNSButton* button : buttons) {
      const long id = GetViewId(button);
      const auto count = std::ranges::count(ToolRow::GetAll(), id, &ToolInfo::button);
      button->setVisible(count > 0);
      if (count == 0) continue;
      button->parentWidget()->show();
      button->SetHasExtras(count > 1);
      // Until another is chosen, a button stands for its first tool in the table.
      m_Shown[button] = &*std::ranges::find(ToolRow::GetAll(), id, &ToolInfo::button);
      // On the press, not the click, so the tool is already chosen when a hold opens the list. The
      // tool is looked up at that moment, as UpdateControls may have changed it.
      QObject::connect(button, &QToolButton::pressed, GetImpl(),
                       [this, button] { Choose(*m_Shown[button]); });
      QObject::connect(button, &JOVNS_VektToolNSButton::ExtrasWanted, GetImpl(),
                       [this, button] { ShowExtras(button); });
    }
    // On a low screen there is a scroll bar beside them.
    auto* column = NativeView<QWidget>(*this)->findChild<QScrollArea*>();
    QObject::connect(column->verticalScrollBar(), &QScrollBar::rangeChanged, column,
                     [column, width = column->minimumWidth()](int, int below) {
                       const int bar = column->verticalScrollBar()->sizeHint().width();
                       column->setFixedWidth(width + (below > 0 ? bar : 0));
                     });
  }

  void UpdateControls() override {
    const ToolInfo* chosen = ToolRow::Find(ToolId(GetWorkspace().GetTool()));
    for (auto& [button, tool] : m_Shown) {
      // Only the chosen tool's own button changes; the others keep the tool they last stood for.
      if (chosen && chosen->button == tool->button) tool = chosen;
      button->setIcon(GetPicture(tool->icon));
      if (const QString tip = GetTip(*tool); !tip.isEmpty()) button->setToolTip(tip);
      button->setEnabled(GetWorkspace().GetCurrentData());
      // A click doesn't check the button by itself, since nextCheckState does nothing. Both
      // pointers lead to rows of the tool table, so comparing addresses is enough.
      button->setChecked(tool == chosen && GetWorkspace().GetCurrentData());
    }
  }

  void Choose(const ToolInfo& tool) {
    GetWorkspace().GetCanvas()->TakeFocus();
    GetWorkspace().GetCanvas()->SetTool(tool.id);
  }

  void ShowExtras(JOVNS_VektToolNSButton* button) {
    QMenu list(button);
    for (const ToolInfo& tool : ToolRow::GetAll()) {
      if (tool.button != GetViewId(button)) continue;
      QAction* item =
          list.addAction(GetPicture(tool.icon), WithoutShortcut(JOV_String(tool.nameText)));
      item->setData(int(tool.id));
      if (&tool == m_Shown[button]) list.setDefaultAction(item);
    }
    const QAction* chosen = list.exec(button->mapToGlobal(QPoint(button->width() + 4, 0)));
    // The open list may have taken the mouse release, which would leave a held button looking
    // pressed.
    button->setDown(false);
    // Null if the list was dismissed; then the tool stays as it was.
    if (chosen) Choose(*ToolRow::Find(ToolId(chosen->data().toInt())));
  }

  std::map<JOVNS_VektToolNSButton*, const ToolInfo*> m_Shown;  // the tool that each stands for now
};

const FramePaneRow kRow({FramePlace::kTools, "JOVNS_VektToolsPanelViewController",
                         Make<JOV_VektToolsPanel>});

}  // namespace

JOVNS_VektToolNSButton::JOVNS_VektToolNSButton(QWidget* parent) : QToolButton(parent) {
  auto* hold = new QTimer(this);
  hold->setSingleShot(true);
  // A new press restarts the time. Releasing doesn't stop it, which is why the timeout asks
  // isDown: after a press of 100 milliseconds it fires at 300 and does nothing.
  connect(this, &QToolButton::pressed, hold, [hold] { hold->start(kHoldMilliseconds); });
  connect(hold, &QTimer::timeout, this, [this] {
    if (m_bHasExtras && isDown()) Q_EMIT ExtrasWanted();
  });
}

void JOVNS_VektToolNSButton::paintEvent(QPaintEvent* event) {
  QToolButton::paintEvent(event);
  if (!m_bHasExtras) return;
  QPainter painter(this);
  painter.setRenderHint(QPainter::Antialiasing);
  painter.setPen(Qt::NoPen);
  painter.setBrush(palette().windowText());
  painter.setOpacity(0.6);
  // A small triangle in the lower right corner: for a button of 30 by 30 its right angle is at
  // 27.5, 27.5.
  painter.drawPolygon(
      QPolygonF({{0, 0}, {-4, 0}, {0, -4}}).translated(width() - 2.5, height() - 2.5));
}

void JOVNS_VektToolNSButton::contextMenuEvent(QContextMenuEvent*) {
  if (m_bHasExtras) Q_EMIT ExtrasWanted();
}

void JOVNS_VektToolNSButton::keyPressEvent(QKeyEvent* event) {
  // Without a list the arrow goes to the base class like other keys.
  if (m_bHasExtras && event->key() == Qt::Key_Right)
    Q_EMIT ExtrasWanted();
  else
    QToolButton::keyPressEvent(event);
}
