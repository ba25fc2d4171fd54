/*
 * Shows the list, tree, choice and tab controls with sample rows. ListsPage fills its controls in
 * InitControls, when DoModal loads the form, and can disable them all afterwards, so one class
 * serves both the normal and the disabled page. Swatches supplies the size, name and drawing of
 * each item on request instead of storing ten thousand of them. The tabs page builds its window in
 * code and loads a form only for the tab contents.
 */
#include "gallery.h"
#include "ui/controls/button_menu.h"
#include "ui/controls/combo_box.h"
#include "ui/controls/drop_list.h"
#include "ui/controls/item_view.h"
#include "ui/controls/list_view.h"
#include "ui/controls/segmented_view.h"
#include "ui/controls/split_bar.h"
#include "ui/controls/tab.h"
#include "ui/controls/tree.h"
#include "ui/dialog.h"

namespace {

/// Ten thousand swatches, of which those in sight are drawn.
class Swatches : public JOV_ControlItemView {
 public:
  using JOV_ControlItemView::JOV_ControlItemView;

 private:
  long GetItemCount() const override { return 10'000; }
  JOV_String GetItemName(long item) const override { return std::to_string(item); }
  long GetItemHeight() const override { return 28; }
  long GetItemWidth() const override { return 28; }
  void DrawItem(const QV_DRAWITEM& item) override {
    JOV_Color color;
    // Hues step by 7 degrees and wrap at 360: item 75 gets 525 % 360 = 165. As 7 and 360 share no
    // factor, a hue comes back only after 360 items.
    color.SetHSV(double(item.nItem * 7 % 360), 0.6, 0.9);
    // Leaves 2 units free on each side of the 28-unit cell, so neighbours stand 4 apart.
    item.context.FillRoundRect({2, 2, 26, 26}, color, 4);
  }
};

class ListsPage : public JOV_Dialog {
 public:
  explicit ListsPage(bool enabled) : m_bEnabled(enabled) {}

 private:
  void InitControls() override {
    // Columns and icons come before the rows, because rows refer to both by zero-based index: 1 is
    // Size, 3 is Done, and the image number picks one of three swatches.
    m_List.AppendColumn({.strTitle = "Name", .nWidth = 170});
    m_List.AppendColumn({.strTitle = "Size", .nWidth = 70});
    m_List.AppendColumn({.strTitle = "Cut", .nWidth = 50, .nKind = QV_LVCOLUMN::kCheckBox});
    m_List.AppendColumn({.strTitle = "Done", .nWidth = 100, .nKind = QV_LVCOLUMN::kProgress});
    for (const uint32_t color : {0x3C5CD7u, 0x7FB23Bu, 0xC79B2Du})
      m_List.AddIcon(MakeColorSwatchIcon(color, 16));
    const char* names[] = {"Shop window", "Birthday card", "Lantern",      "Door sign",
                           "Stencil",     "Tractor seat",  "Paper flower", "Box lid"};
    // The bound must match the number of names. Sizes run from 12 to 61 cm and progress falls from
    // 100 to 2, so it stays within a percentage.
    for (long i = 0; i < 8; ++i) {
      m_List.AppendItem({.strText = names[i], .nImage = i % 3, .bChecked = i % 2 == 0});
      m_List.SetItemText(i, 1, std::to_string(12 + i * 7) + " cm");
      m_List.SetItemProgress(i, 3, 100 - i * 14);
    }
    m_List.SelectItem(2);

    JOV_Icon folder;
    folder.LoadFile("layer_folder");
    m_Tree.AddIcon(folder);
    QV_TVITEM* patterns = m_Tree.AddItem("Patterns", nullptr, nullptr, 0);
    for (const char* name : {"Animals", "Christmas", "Flowers", "Letters"})
      m_Tree.AddItem(name, patterns, nullptr, 0);
    m_Tree.AddItem("My library", nullptr, nullptr, 0);
    // Child 2 is "Flowers". The parent owns its children, so the tree is handed a plain pointer.
    m_Tree.SelectItem(patterns->vChildren[2].get());

    for (const char* name : {"Inches", "Millimetres", "Centimetres"}) m_Units.AddString(name);
    m_Units.SetCurSel(1);
    for (const char* zoom : {"Fit", "200%", "100%", "50%"}) m_Zoom.AddString(zoom);
    m_Zoom.SetText("100%");
    m_View.SetSegmentImage(0, "viewlist", "List");
    m_View.SetSegmentImage(1, "viewicons", "Icons");
    // The swatches are tied to their scroll view before an item is selected and the view is
    // scrolled.
    m_Swatches.SetScrollView(&m_Scroll);
    m_Swatches.SelectItem(75);
    m_Scroll.ScrollTo(0, 40);
    // Comes last, so the disabled page has the same contents and selections as the normal one.
    if (!m_bEnabled) Enable(false);
  }

  const bool m_bEnabled;

  JOV_ControlListView m_List{this, 'list'};
  JOV_ControlTree m_Tree{this, 'tree'};
  JOV_ControlDropList m_Units{this, 'drop'};
  JOV_ControlComboBox m_Zoom{this, 'zoom'};
  JOV_ControlSegmentedView m_View{this, 'view'};
  JOV_ControlButtonMenu m_Menu{this, 'menu'};
  JOV_ControlScrollView m_Scroll{this, 'scro'};
  Swatches m_Swatches{this, 'cont'};
  JOV_ControlSplitBar m_Split{this, 'spli'};
};

const GalleryPage s_page("lists", [] { ListsPage(true).DoModal(GALLERY_FORM("lists")); });
const GalleryPage s_disabled("lists_disabled",
                             [] { ListsPage(false).DoModal(GALLERY_FORM("lists")); });

const GalleryPage s_tabs("tabs", [] {
  JOV_Dialog window;
  // Locals are destroyed in reverse order: the tab control goes first, then its pages, then the
  // window that holds them.
  JOV_Dialog pages[3];
  JOV_ControlTab tabs;
  window.CreateWindow({0, 0, 640, 540}, JOV_Dialog::kCloseBox);
  tabs.Create(window, 'tabs', {});
  for (size_t i = 0; i < std::size(pages); ++i) {
    pages[i].CreateChild(GALLERY_FORM("controls"));
    // All three pages load the same form; their titles come from the consecutive ids 10025, 10026
    // and 10027.
    tabs.AddTab(pages[i], 10025 + unsigned(i));
  }
  tabs.SetCurSel(0);
  window.RunModal();
});

}  // namespace
