/*
 * Puts the list of layers in the sidebar, with its column names and the buttons for adding,
 * deleting and the menu. Workspace changes come in through UpdateControls, which brings the list
 * up to date, while button presses go out through OnUse as workspace commands. kRow ties the
 * section's type, title and form to the class that is made for it.
 */
#include "app/frame/command_menus.h"
#include "app/sidebar/layers/layer_list.h"
#include "app/sidebar/section.h"
#include "ui/controls/button.h"

namespace {

enum Texts : unsigned { kTitle = 1255 };

class JOV_VektPropertiesSectionUI4Layers : public JOV_VektPropertiesSectionUI4 {
 public:
  explicit JOV_VektPropertiesSectionUI4Layers(Workspace& workspace)
      : JOV_VektPropertiesSectionUI4(workspace, Workspace::kObjects | Workspace::kSelection) {}

 private:
  void InitControls() override { m_List.SetScrollView(&m_ScrollView); }

  void UpdateControls() override {
    // Redrawing is enough when the selection is the sole change. If any other flag comes with it,
    // the rows may be out of date and are rebuilt, which has to happen before RevealSelection
    // looks for its row.
    GetChanges() == Workspace::kSelection ? m_List.Redraw() : m_List.RefreshRows();
    m_List.RevealSelection();
    m_Add.Enable(GetWorkspace().GetCurrentPage());
    m_Delete.Enable(GetSelected());
  }

  void OnUse(long id) override {
    if (id == 'bLfl') GetWorkspace().Run('mLyf');
    if (id == 'bLtr') GetWorkspace().Run('mLyd');
    if (id == 'bMnu')
      ShowCommandMenu(GetWorkspace(), "IDR_MENU_LAYERS", m_Menu, 0, m_Menu.GetHeight());
  }

  JOV_VektControlLayerHeader m_Header{this, 'uLhr'};
  JOV_ControlButton m_Add{this, 'bLfl'};
  JOV_ControlButton m_Delete{this, 'bLtr'};
  JOV_ControlButton m_Menu{this, 'bMnu'};
  JOV_ControlScrollView m_ScrollView{this, 'uLys'};
  JOV_VektControlLayers m_List{this, 'uLyv', GetWorkspace()};
};

const SectionRow kRow({.type = SectionType::kLayers,
                       .icon = "prop_layers",
                       .title = kTitle,
                       .form = "JOVNS_VektPropLayersViewController",
                       .make = Make<JOV_VektPropertiesSectionUI4Layers>});

}  // namespace
