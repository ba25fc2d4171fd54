/*
 * Gallery pages for the side bar's sections and for the dialogs about layers, layouts, gradients,
 * lines, pens and hints. SideBarWindow builds a small document in its constructor, and its Run
 * opens the window, unfolds two sections and then stays in the modal loop. The other dialogs run
 * directly, with a bare workspace or none at all.
 */
#include "app/main/main_window.h"
#include "app/sidebar/appearance/gradient_dialog.h"
#include "app/sidebar/appearance/line_style_dialog.h"
#include "app/sidebar/appearance/pen_dialog.h"
#include "app/sidebar/hints.h"
#include "app/sidebar/side_bar.h"
#include "document/objects/folder.h"
#include "document/objects/shape.h"
#include "document/pages/page.h"
#include "gallery.h"

namespace {

/// The smallest main window, with a layer of two shapes of which one is selected.
class SideBarWindow : public JOV_VektWorkspaceUI {
 public:
  SideBarWindow() {
    JOV_VektPage& page = *GetWorkspace().NewDocument().GetCurrentPage();
    // Goes into the root before the layer exists, so the locked oval stays outside the layer.
    AddOval(page.GetRoot(), "Backing", 500, {60, 120, 200})->SetLocked(true);
    JOV_VektObject* layer = page.AddObject(std::make_unique<JOV_VektObjectGroupFolder>());
    layer->SetName("Flowers");
    layer->SetExpanded(true);
    AddOval(*layer, "Leaf", 300, {70, 160, 90})->SetVisible(false);
    JOV_VektObject* petal = AddOval(*layer, "Petal", 100, {214, 69, 65});
    petal->SetStyle(ObjectStyle::kShadow);
    // The selected petal is visible, unlocked and has a shadow, so the sections have an object
    // with a style to describe.
    page.GetSelection().Add(petal);
    // Comes after the last change to objects and selection, so that listeners see the finished
    // document.
    GetWorkspace().Notify(Workspace::kEverything);
    SetSize(1280, 720);
  }

  void Run(SectionType upper, SectionType lower = SectionType::kLayers) {
    // The window is opened before the side bar is looked up, since the result of Find is used
    // without a null check.
    Open();
    // The upper section is opened first. The lower one is the layer list unless the caller names
    // another, as the position page does with the hints.
    for (const SectionType type : {upper, lower})
      JOV_VektPropSideBarUI::Find(GetWorkspace())->OpenEntry(type);
    Hide();
    RunModal();
  }

 private:
  static JOV_VektObject* AddOval(JOV_VektObject& parent, const char* name, double place,
                                 const JOV_Color& color) {
    JOV_VektObject* oval = parent.AddChild(std::make_unique<JOV_VektObjectShape>());
    // Place shifts the oval equally along both axes: 100 covers 100 to 500 across and 100 to 360
    // down, 300 starts at 300, so petal and leaf overlap a little.
    oval->GetOwnPaths().AddOval(JOV_Rect<double>(0, 0, 400, 260).Moved(place, place));
    oval->SetName(name);
    oval->SetFillType(FillType::kColor);
    oval->SetFillColor(color);
    oval->SetLayerColorRecursive(color);
    return oval;
  }

  bool OnClose() override { return JOV_Dialog::OnClose(); }
};

using enum SectionType;

// The temporary window lives until the end of the full expression, so it is still there throughout
// Run.
const GalleryPage s_document("side_bar_document", [] { SideBarWindow().Run(kDocument); });
const GalleryPage s_position("side_bar_position", [] { SideBarWindow().Run(kPosition, kHints); });
const GalleryPage s_appearance("side_bar_appearance", [] { SideBarWindow().Run(kAppearance); });
const GalleryPage s_style("side_bar_style", [] { SideBarWindow().Run(kStyle); });
const GalleryPage s_text("side_bar_text", [] { SideBarWindow().Run(kText); });
const GalleryPage s_edition("side_bar_edition", [] { SideBarWindow().Run(kEdition); });
// The window itself is never opened here; it only supplies a workspace in which an object is
// already selected.
const GalleryPage s_layer("layer_properties", [] { SideBarWindow().GetWorkspace().Run('mLyp'); });
const GalleryPage s_layouts("manage_layouts", [] { Workspace().Run('mWkm'); });
const GalleryPage s_gradient("gradient", [] {
  // Takes the last preset, so the list must hold at least one.
  JOV_VektGradientDialog(&GetGradientPresets().GetPresets().back().gradient).Run(nullptr);
});
const GalleryPage s_lineStyle("line_style", [] {
  JOV_VektStrokeDash style;
  style.Set({12, 4, 2, 4});
  JOV_VektEditLineStyleDialog(style).Run(nullptr);
});
const GalleryPage s_pens("pens", [] {
  // The sets are loaded before the dialog's arguments ask for them and for the pen nearest to this
  // red.
  LoadPenSets({});
  Workspace workspace;
  JOV_VektPenColorDialog(workspace, GetPenSets(), GetPenSets().FindClosestPen({200, 0, 0}))
      .Run(nullptr);
});
const GalleryPage s_hints("hints", [] {
  Workspace workspace;
  JOV_VektHintsDialog(workspace, nullptr).RunModal();
});

}  // namespace
