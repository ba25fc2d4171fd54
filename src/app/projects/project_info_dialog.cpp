/*
 * Shows and edits the notes of a project, and counts the colours, fonts and rhinestones on its
 * pages. Each counting tab is a TablePane that works from one row of kTables: it collects the
 * roots of the chosen page or of all pages, and the row's function fills the list and answers the
 * total. The notes pane copies the document's fields into its controls and, when the dialog's data
 * is taken over, writes them back if something differs.
 */
#include "app/projects/project_info_dialog.h"

#include "document/data.h"
#include "document/operations/counters.h"
#include "document/pages/page.h"
#include "ui/controls/drop_list.h"
#include "ui/controls/list_view.h"
#include "ui/controls/static_text.h"
#include "workspace/tables/command_table.h"
#include "workspace/workspace.h"

namespace {

enum Texts : unsigned {
  kColorText = 1147,
  kFontText = 1217,
  kFontsText = 1242,
  kAllPagesText = 1309,
  kNotesText = 1310,
  kColorsText = 1311,
  kRhinestonesText = 1312,
  kShapesText = 107040,
  kCharactersText = 107041,
  kSizeText = 107042,
  kStonesText = 107043,
};

constexpr char kNotesForm[] = "JOVNS_VektProjectInfoNotesViewController";

using Roots = std::vector<const JOV_VektObject*>;

// The lowest byte comes first: 0x336699 is shown as "99 66 33". The swatch is added to the list's
// own icons, and the cell keeps its number there.
QV_LVITEM MakeColorCell(JOV_ControlListView& list, uint32_t packed) {
  return {.strText = FormatString("%02X %02X %02X", packed & 0xFF, packed >> 8 & 0xFF,
                                  packed >> 16 & 0xFF),
          .nImage = list.AddIcon(MakeColorSwatchIcon(packed, 16))};
}

// Each of these fills the list and answers the total.

size_t ListColors(const Roots& roots, JOV_ControlListView& list) {
  // All roots are counted into the same map, so a colour on several pages gets a single row. The
  // rows follow the packed value, and the total is the number of colours, not of shapes.
  std::map<uint32_t, size_t> colors;
  for (const auto* root : roots) JOV_VektObjectUtilsColorCounter::CountColours(*root, colors);
  for (const auto& [color, shapes] : colors)
    list.SetItemText(list.AppendItem(MakeColorCell(list, color)), 1, std::to_string(shapes));
  return colors.size();
}

size_t ListFonts(const Roots& roots, JOV_ControlListView& list) {
  std::map<JOV_String, size_t> fonts;
  for (const auto* root : roots) JOV_VektObjectUtilsFontCounter::CountFonts(*root, fonts);
  for (const auto& [name, letters] : fonts)
    list.SetItemText(list.AppendItem({name}), 1, std::to_string(letters));
  return fonts.size();
}

size_t ListStones(const Roots& roots, JOV_ControlListView& list) {
  JOV_VektObjectUtilsRhinestoneCounter::StoneTable table;
  for (const auto* root : roots)
    JOV_VektObjectUtilsRhinestoneCounter::CountByColourAndSize(*root, table);
  // Here the total is the stones, not the rows: 30 of one size and 20 of another in the same
  // colour make two rows and a total of 50.
  size_t total = 0;
  for (const auto& [color, sizes] : table)
    for (const auto& [size, stones] : sizes) {
      const long row = list.AppendItem(MakeColorCell(list, color));
      list.SetItemText(row, 1, FormatString("%.2f mm", size));
      list.SetItemText(row, 2, std::to_string(stones));
      total += stones;
    }
  return total;
}

// The order has to match Tab in the header, where kNotes is 0 and these follow from 1, because the
// dialog selects its first tab by that number.
const struct Table {
  unsigned title;
  std::vector<unsigned> columns;
  size_t (*fill)(const Roots&, JOV_ControlListView&);
} kTables[] = {{kColorsText, {kColorText, kShapesText}, ListColors},
               {kFontsText, {kFontText, kCharactersText}, ListFonts},
               {kRhinestonesText, {kColorText, kSizeText, kStonesText}, ListStones}};

/// Counts what one page has, or all.
class TablePane : public JOV_Dialog {
 public:
  TablePane(const JOV_VektData& data, const Table& table) : m_Data(data), m_Table(table) {}

 private:
  void InitControls() override {
    for (const unsigned title : m_Table.columns)
      m_List.AppendColumn({JOV_String(title), m_List.GetColumnCount() == 0 ? 220 : 100});
    m_Pages.AddStringById(kAllPagesText);
    for (const auto& page : m_Data.GetPages()) m_Pages.AddString(page->GetName());
    // Entry 0 stands for all pages, so the page with index 0 is entry 1. UpdateControls counts the
    // same way.
    m_Pages.SetCurSel(m_Data.GetCurrentPageIndex() + 1);
  }

  void UpdateControls() override {
    Roots roots;
    for (int i = 0; i < m_Data.GetPageCount(); ++i)
      if (m_Pages.GetCurSel() == 0 || m_Pages.GetCurSel() == i + 1)
        roots.push_back(&m_Data.GetPage(i)->GetRoot());
    // The icons go together with the rows, since each filling adds its swatches anew and they
    // would pile up with every change of page.
    m_List.DeleteAllItems();
    m_List.ClearIcons();
    m_Total.SetText(std::to_string(m_Table.fill(roots, m_List)));
  }

  bool OnCommand(long id) override {
    if (id == 'mPag') UpdateControls();
    return id == 'mPag';
  }

  const JOV_VektData& m_Data;
  const Table& m_Table;
  JOV_ControlDropList m_Pages{this, 'mPag'};
  JOV_ControlStaticText m_Total{this, 'sCnt'};
  JOV_ControlListView m_List{this, 'lvSz'};
};

const CommandRows kCommands{{.code = 'mWNt', .run = [](Workspace& workspace) {
                               JOV_VektProjectInfoDialog(workspace).Run();
                             }}};

}  // namespace

void JOV_VektProjectInfoPane_Notes::UpdateControls() {
  const JOV_VektProjectInfo& info = m_Workspace.GetCurrentData()->GetProjectInfo();
  m_Title.SetText(info.title);
  m_Author.SetText(info.author);
  m_Email.SetText(info.email);
  m_Website.SetText(info.website);
  m_Notes.SetText(info.notes);
}

bool JOV_VektProjectInfoPane_Notes::UpdateData() {
  JOV_VektProjectInfo& info = m_Workspace.GetCurrentData()->GetProjectInfo();
  // The tie refers to the document's own fields, so the assignment below writes all five at once,
  // while edited holds copies of the texts.
  auto notes = std::tie(info.title, info.author, info.email, info.website, info.notes);
  const std::tuple edited(m_Title.GetText(), m_Author.GetText(), m_Email.GetText(),
                          m_Website.GetText(), m_Notes.GetText());
  // Returns before the project is marked as changed, so confirming the dialog without an edit
  // leaves no unsaved change. True in both cases, as there is nothing here to refuse.
  if (notes == edited) return true;
  notes = edited;
  m_Workspace.MarkChanged(Workspace::kDocuments);
  return true;
}

void JOV_VektProjectNotesDialog::InitControls() { m_Notes.CreateChild(kNotesForm, this, 'vInf'); }

JOV_VektProjectInfoDialog::JOV_VektProjectInfoDialog(Workspace& workspace, Tab first)
    : m_pOwner(workspace.GetOwner()), m_nFirst(first), m_Notes(workspace) {
  // The panes keep a reference to the document that is current now, so there must be one, and it
  // has to stay open as long as the dialog. The notes ask the workspace each time instead.
  for (const Table& table : kTables)
    m_vTables.push_back(std::make_unique<TablePane>(*workspace.GetCurrentData(), table));
}

void JOV_VektProjectInfoDialog::InitControls() {
  m_Notes.CreateChild(kNotesForm);
  m_Tabs.AddTab(m_Notes, kNotesText);
  // Pane and title are matched by index, which holds because the constructor made one pane for
  // each row of kTables in order.
  for (size_t i = 0; i < m_vTables.size(); ++i) {
    m_vTables[i]->CreateChild("JOVNS_VektProjectInfoTableViewController");
    m_Tabs.AddTab(*m_vTables[i], kTables[i].title);
  }
  m_Tabs.SetCurSel(m_nFirst);
}
