#include "app/sidebar/layers/layer_commands.h"

#include <algorithm>

#include "app/sidebar/section.h"
#include "document/objects/folder.h"
#include "document/objects/shown_name.h"
#include "document/pages/page.h"
#include "ui/color/color_button.h"
#include "ui/controls/button.h"
#include "ui/controls/edit_box.h"
#include "workspace/tables/command_table.h"
#include "workspace/undo_scope.h"

namespace {

enum Texts : unsigned {
  kDeleteStep = 4032,
  kPropertiesStep = 4063,
  kNewLayerStep = 4066,
  kDuplicateStep = 4067,
  kMixedName = 123205,
};

using Object = JOV_VektObject;

/// Only what the user has touched is applied, so objects that differ go on differing.
class JOV_VektLayerPropertiesDialog : public JOV_Dialog {
 public:
  JOV_VektLayerPropertiesDialog(Workspace& workspace, std::vector<int64_t> ids)
      : m_Workspace(workspace), m_vIds(std::move(ids)) {}

 private:
  std::vector<Object*> GetObjects() const {
    std::vector<Object*> objects;
    if (const JOV_VektPage* page = m_Workspace.GetCurrentPage())
      for (const int64_t id : m_vIds)
        if (Object* object = page->FindObjectById(id)) objects.push_back(object);
    return objects;
  }

  void UpdateControls() override {
    const std::vector<Object*> objects = GetObjects();
    const auto common = [&objects](bool (Object::*get)() const) -> std::optional<bool> {
      const size_t count = size_t(std::ranges::count_if(objects, get));
      if (count > 0 && count < objects.size()) return std::nullopt;
      return count > 0;
    };
    m_Name.SetText(objects.size() == 1 ? GetShownName(*objects[0]) : JOV_String(kMixedName));
    m_Name.Enable(objects.size() == 1);
    m_Color.SetColor(objects[0]->GetLayerColor());
    ShowCheck(m_Show, common(&Object::IsVisible));
    ShowCheck(m_Lock, common(&Object::IsLocked));
  }

  bool OnCommand(long id) override {
    m_vTouched.push_back(id);
    return false;
  }

  bool UpdateData() override {
    const auto touched = [this](const JOV_Control& control) {
      return std::ranges::count(m_vTouched, control.GetId()) > 0;
    };
    UndoScope step(m_Workspace, kPropertiesStep);
    for (Object* object : GetObjects()) {
      if (m_Name.IsEnabled() && !(m_Name.GetText() == GetShownName(*object)))
        object->SetName(m_Name.GetText());
      if (touched(m_Color)) object->SetLayerColorRecursive(m_Color.GetColor());
      if (touched(m_Show)) object->SetVisible(m_Show.GetCheck());
      if (touched(m_Lock)) object->SetLocked(m_Lock.GetCheck());
    }
    if (JOV_VektSelection* selection = m_Workspace.GetSelection())
      selection->Keep([&](const Object& object) {
        return !object.IsLocked() && (object.IsVisible() || !touched(m_Show));
      });
    step.Commit();
    return true;
  }

  Workspace& m_Workspace;
  std::vector<int64_t> m_vIds;
  std::vector<long> m_vTouched;
  JOV_ControlEditBox m_Name{this, 'eLpn'};
  JOV_ControlColorButton m_Color{this, 'bLpc'};
  JOV_ControlCheckBox m_Show{this, 'cLps'};
  JOV_ControlCheckBox m_Lock{this, 'cLpl'};
};

// An empty layer counts here.
bool HasRowsSelected(Workspace& workspace) {
  return HasDocument(workspace) && !workspace.GetSelection()->IsEmpty();
}

void AddFolder(JOV_VektPage& page) {
  auto folder = std::make_unique<JOV_VektObjectGroupFolder>();
  folder->SetName("<Folder>");
  folder->SetExpanded(true);
  page.AddObject(std::move(folder));
}

Command Step(long code, unsigned textId, void (*change)(JOV_VektPage&),
             Command::Condition enabled) {
  return {.code = code,
          .run =
              [=](Workspace& workspace) {
                UndoScope step(workspace, textId);
                change(*workspace.GetCurrentPage());
                step.Commit();
              },
          .enabled = std::move(enabled)};
}

/// Showing and locking make no undo step.
Command ForAll(long code, void (*change)(JOV_VektPage&)) {
  return {.code = code, .run = [change](Workspace& workspace) {
            change(*workspace.GetCurrentPage());
            workspace.MarkChanged(Workspace::kObjects | Workspace::kSelection);
          }};
}

const CommandRows kCommands{
    Step('mLyf', kNewLayerStep, AddFolder, HasDocument),
    Step(
        'mLyc', kDuplicateStep, [](JOV_VektPage& page) { page.DuplicateObjects(); },
        HasRowsSelected),
    Step(
        'mLyd', kDeleteStep, [](JOV_VektPage& page) { page.DeleteSelection(); }, HasRowsSelected),
    Step(
        'mLxE', kDeleteStep,
        [](JOV_VektPage& page) { page.DeleteEmptyContainers(JOV_VektPage::kLayers); }, HasDocument),
    ForAll('mLsw', [](JOV_VektPage& page) { page.ShowAll(true); }),
    ForAll('mLhd', [](JOV_VektPage& page) { page.ShowAll(false); }),
    ForAll('mLvt', [](JOV_VektPage& page) { page.ToggleVisibleAll(); }),
    ForAll('mLlk', [](JOV_VektPage& page) { page.LockAll(true); }),
    ForAll('mLun', [](JOV_VektPage& page) { page.LockAll(false); }),
    ForAll('mLlt', [](JOV_VektPage& page) { page.ToggleLockedAll(); }),
    {.code = 'mLyp',
     .run = [](Workspace& workspace) { ShowLayerProperties(workspace, nullptr); },
     .enabled = HasRowsSelected},
};

}  // namespace

void ShowLayerProperties(Workspace& workspace, JOV_VektObject* object) {
  if (!object && !HasRowsSelected(workspace)) return;
  JOV_VektLayerPropertiesDialog(
      workspace, object ? std::vector{object->GetObjectId()} : workspace.GetSelection()->GetIds())
      .DoModal("JOVNS_VektLayerPropertiesWindowController", workspace.GetOwner());
}
