/*
 * Fills the top row with those buttons of the form whose tag has a row in the command table, and
 * runs that command on a click. InitControls drops the others for good, and UpdateControls relies
 * on that when it looks the commands up.
 */
#include <QPushButton>

#include "app/frame/frame_panes.h"
#include "ui/native/dialog_impl.h"
#include "ui/native/form_loader.h"
#include "workspace/tables/command_table.h"
#include "workspace/tools/tool_canvas.h"
#include "workspace/workspace.h"

namespace {

/// The row of buttons along the top. Each one's tag is the code of its command.
class JOV_VektQuickbarUI : public FramePane {
 public:
  explicit JOV_VektQuickbarUI(Workspace& workspace)
      : FramePane(workspace, Workspace::kEverything & ~Workspace::kView) {}

 private:
  void InitControls() override {
    m_Buttons = NativeView<QWidget>(*this)->findChildren<QAbstractButton*>();
    // Parents are hidden first and shown again below if a button in them remains, so one without
    // commands leaves no gap.
    for (QAbstractButton* button : m_Buttons) button->parentWidget()->hide();
    m_Buttons.removeIf([](QAbstractButton* button) {
      // isHidden tells the button's own state; isVisible would be false here for all, because the
      // parents are hidden.
      button->setVisible(CommandRows::Find(GetViewId(button)));
      return button->isHidden();
    });
    for (QAbstractButton* button : m_Buttons) {
      button->parentWidget()->show();
      if (qobject_cast<QPushButton*>(button)) button->setProperty("accent", true);  // Cut
    }
  }

  void UpdateControls() override {
    const bool previewing = GetWorkspace().GetCanvas()->IsPreviewing();
    for (QAbstractButton* button : m_Buttons) {
      const long code = GetViewId(button);
      // Can't be null: buttons without a command were removed in InitControls.
      const Command& command = *CommandRows::Find(code);
      // During a preview just these two commands stay available, and they too must be enabled by
      // their own rule.
      button->setEnabled(command.IsEnabled(GetWorkspace()) &&
                         (!previewing || code == 'new ' || code == 'open'));
      if (command.title) button->setToolTip(ToQString(command.title(GetWorkspace())));
    }
  }

  bool OnCommand(long id) override { return GetWorkspace().Run(id); }

  QList<QAbstractButton*> m_Buttons;
};

const FramePaneRow kRow({FramePlace::kQuickBar, "JOVNS_VektQuickbarViewController",
                         Make<JOV_VektQuickbarUI>});

}  // namespace
