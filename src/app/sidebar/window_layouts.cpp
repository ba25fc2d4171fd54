// Window > Layouts: the two that are built in, and those that the user has saved.
#include "app/main/window_place.h"
#include "app/sidebar/side_bar.h"
#include "document/data.h"
#include "ui/controls/button.h"
#include "ui/controls/list_view.h"
#include "ui/dialogs/message_box.h"
#include "ui/dialogs/rename_dialog.h"
#include "workspace/tables/command_table.h"
#include "workspace/tables/list_table.h"
#include "workspace/workspace.h"

namespace {

enum Texts : unsigned {
  kUntitled = 1152,
  kDeleteTitle = 1153,
  kNameEmpty = 3024,
  kReplaceQuestion = 3025,
  kDeleteQuestion = 3176,
  kProgramName = 10000,
  kSaveTitle = 107050,
  kSaveLabel = 107051,
  kLayoutColumn = 112011,
  kRenameTitle = 112012,
  kNameLabel = 112013,
  kNameTaken = 112014,
};

using Settings = JOV_VektAppSettings;

// The built-in layouts and the save command are enabled by this, because FillLayoutRecord and
// ApplyLayout use the pointer from Find without testing it.
bool HasSideBar(Workspace& workspace) { return JOV_VektPropSideBarUI::Find(workspace); }

/// Renames and deletes the saved layouts.
class JOV_VektManageWorkspaceDialog : public JOV_Dialog {
 public:
  explicit JOV_VektManageWorkspaceDialog(Settings& settings) : m_Settings(settings) {}

 private:
  void InitControls() override {
    m_List.AppendColumn({.strTitle = JOV_String(kLayoutColumn), .nWidth = 300});
    m_List.m_EventSelChanged.Attach([this](long) { EnableButtons(); });
  }

  // Rows are added in the order of the settings, so a row's number is also the index of its
  // record. OnCommand relies on that.
  void UpdateControls() override {
    m_List.DeleteAllItems();
    for (const JOV_VektWindowLayout& layout : m_Settings.layouts)
      m_List.AppendItem({.strText = layout.name});
    EnableButtons();
  }

  bool OnCommand(long id) override {
    // A negative row means that nothing is selected; it has to be ruled out before it is turned
    // into an index.
    const long row = m_List.GetSelectedItem();
    if (row < 0 || (id != 'bWrn' && id != 'bWdl')) return false;
    JOV_VektWindowLayout& layout = m_Settings.layouts[size_t(row)];
    if (id == 'bWrn') {
      Rename(layout);
      // The record was renamed in place and keeps its index, so rewriting one cell is enough.
      m_List.SetItemText(row, 0, layout.name);
    } else if (Ask(this, kDeleteTitle, kDeleteQuestion, layout.name.GetString())) {
      // The reference to the record must not be used after this. The list is rebuilt because later
      // records move up: when row 1 of three goes, the former row 2 becomes row 1.
      m_Settings.RemoveLayout(&layout);
      UpdateControls();
    }
    return true;
  }

  void EnableButtons() {
    m_Rename.Enable(m_List.GetSelectedItem() >= 0);
    m_Delete.Enable(m_List.GetSelectedItem() >= 0);
  }

  // A name is accepted when no record has it, or when the one that has it is this very record. The
  // test compares addresses, so confirming the unchanged name isn't refused as a duplicate.
  void Rename(JOV_VektWindowLayout& layout) {
    AskForName(this, {kRenameTitle, kNameLabel, kNameEmpty, kNameTaken}, layout.name,
               [&](const JOV_String& name) {
                 const JOV_VektWindowLayout* other = m_Settings.FindLayout(name);
                 return !other || other == &layout;
               });
  }

  Settings& m_Settings;
  JOV_ControlListView m_List{this, 'lvWn'};
  JOV_ControlButton m_Rename{this, 'bWrn'};
  JOV_ControlButton m_Delete{this, 'bWdl'};
};

// Takes a snapshot of the present state. Without a current document the mat fields keep what the
// record held before. The side bar must exist.
void FillLayoutRecord(Workspace& workspace, JOV_VektWindowLayout& layout) {
  if (const JOV_VektData* data = workspace.GetCurrentData()) {
    layout.matUnits = int(data->GetUnits());
    layout.matOrientation = data->GetOrientation();
    // Divides by ten and rounds to the nearest: 3044 gives 304, and 3045 gives 305.
    layout.matWidth = (data->GetMatSizeRaw().x + 5) / 10;
    layout.matHeight = (data->GetMatSizeRaw().y + 5) / 10;
  }
  layout.shapesWindow = workspace.GetSettings().shapesWindow;
  layout.shapesVisible = workspace.GetSettings().lstwnd_shape_sh;
  GetWindowPlace(*workspace.GetOwner(), layout.mainWindow, layout.mainMaximized);
  layout.splits = JOV_VektPropSideBarUI::Find(workspace)->GetGroupList().GetLayout();
}

// Nothing is stored until the dialog has been confirmed, so cancelling leaves the settings as they
// were.
void OnSaveWorkspace(Workspace& workspace) {
  Settings& settings = workspace.GetSettings();
  JOV_VektRenameRequest request{kSaveTitle, kSaveLabel, JOV_String(kUntitled), {}};
  request.validator = [&](const JOV_String& name, JOV_Dialog* window) {
    // An empty name gets its message here and then fails the first test below, so the question
    // about replacing isn't asked as well.
    if (name.IsEmpty()) JOV_MessageBox(window, kProgramName, kNameEmpty);
    return !name.IsEmpty() &&
           (!settings.FindLayout(name) || Ask(window, kProgramName, kReplaceQuestion));
  };
  if (!JOV_VektRenameDialog(request).Run(workspace.GetOwner())) return;
  JOV_VektWindowLayout layout;
  layout.name = request.sName;
  FillLayoutRecord(workspace, layout);
  // The name may belong to a saved layout already, since the validator lets it through once the
  // user has agreed to replace that one.
  settings.StoreLayout(layout);
  settings.SaveAll();
}

void OnManageWorkspaces(Workspace& workspace) {
  JOV_VektManageWorkspaceDialog(workspace.GetSettings())
      .DoModal("JOVNS_VektManageWorkspaceWindowController", workspace.GetOwner());
  // The dialog changes the settings directly, so they are written however it was closed.
  workspace.GetSettings().SaveAll();
}

/// Documents stay as they are: the mat in the record only tells what it was saved with.
void ApplyLayout(Workspace& workspace, int number, const JOV_VektWindowLayout& layout) {
  Settings& settings = workspace.GetSettings();
  // The number goes into the settings first, because ApplyCurrentLayout below is given no layout.
  // It is also what the menu compares to set its tick.
  settings.current_workspace = number;
  settings.shapesWindow = layout.shapesWindow;
  settings.lstwnd_shape_sh = layout.shapesVisible;
  PlaceWindow(*workspace.GetOwner(), layout.mainWindow, layout.mainMaximized);
  JOV_VektPropSideBarUI::Find(workspace)->ApplyCurrentLayout();
  workspace.ApplyPreferences();
  // Fitting the mat comes last, when the main window has been placed and the preferences are
  // applied.
  if (settings.auto_scale_mat_to_fit_window) workspace.Run('mZmf');
}

// Both actions capture the number by value, so they stay valid after this function has returned.
// The record is made anew at each run, with cleared window places and the shapes shown.
Command BuiltIn(long code, int number) {
  return {.code = code,
          .run =
              [number](Workspace& workspace) {
                JOV_VektWindowLayout layout;
                layout.mainWindow = layout.shapesWindow = {};
                layout.shapesVisible = true;
                ApplyLayout(workspace, number, layout);
              },
          .enabled = HasSideBar,
          .checked =
              [number](Workspace& workspace) {
                return workspace.GetSettings().current_workspace == number;
              }};
}

std::vector<MenuListEntry> ListLayouts(Workspace& workspace) {
  const Settings& settings = workspace.GetSettings();
  std::vector<MenuListEntry> entries;
  // The number advances once per entry, inside the initializer, so it keeps step with the index
  // that ApplySavedLayout receives. If the first saved number were 10, the third layout would have
  // 12.
  for (int number = Settings::kFirstSavedLayout; const auto& layout : settings.layouts)
    entries.push_back({layout.name, settings.current_workspace == number++, HasSideBar(workspace)});
  return entries;
}

// The index must be that of an entry from ListLayouts. The record is passed by reference into the
// settings, so the list of layouts must not change while it is being applied.
void ApplySavedLayout(Workspace& workspace, int index) {
  ApplyLayout(workspace, Settings::kFirstSavedLayout + index,
              workspace.GetSettings().layouts[size_t(index)]);
}

// The numbers 1 and 0 are the values kept in current_workspace, so changing them would move the
// tick for settings that are already stored. Managing needs no side bar, as its dialog works on
// the settings alone.
const CommandRows kCommands{
    BuiltIn('mWka', 1),
    BuiltIn('mWkb', 0),
    {.code = 'mWks', .run = OnSaveWorkspace, .enabled = HasSideBar},
    {.code = 'mWkm', .run = OnManageWorkspaces, .enabled = Always},
};

const MenuListRow kLayouts({.tag = 'lLay', .entries = ListLayouts, .choose = ApplySavedLayout});

}  // namespace
