/*
 * Edits the items for the store through one set of fields, which stands for one selected item or
 * several. UpdateControls() fills the fields from the selection and remembers in m_Shown what they
 * then show; ApplyValues() reads them again and stores only what differs. So the fields have to be
 * applied before the selection changes and filled again afterwards. UpdateData() applies them,
 * checks every item, selects the first incomplete one, and calls `upload` only when all are
 * complete.
 */
#include "app/online/publish_dialog.h"

#include "document/fonts/font_ref.h"
#include "foundation/localized_text.h"
#include "imaging/media_importer.h"
#include "ui/dialogs/file_dialog.h"
#include "ui/dialogs/message_box.h"
#include "ui/refused_edit.h"

namespace {

using Dialog = JOV_VektPublishDialog;
using Item = JOV_VektPublishItem;

enum Texts : unsigned {
  kNoTitle = 3100,
  kLongTitle = 3158,
  kPleaseCheck = 10001,
  kNoCategory = 122140,
  kNeitherPatternNorFont = 122141,
  kNoPrice = 122142,
  kChoose = 122143,
  kItemsColumn = 122144,
  // The texts from kFirstType to kLastType fill the type list in this order, and the row is used
  // as the cut type: 122145 is row 0 and 122149 row 4.
  kFirstType = 122145,
  kLastType = 122149,
};

// The store knows them by these words, in any language.
constexpr const char* kCategories[] = {
    "Animals",  "Baby",   "Borders and Frames", "Boxes and Bags", "Cards",   "Celebrations",
    "Holidays", "Nature", "Patterns",           "Shapes",         "Wedding", "Words and Letters",
    "Other"};

}  // namespace

Dialog::JOV_VektPublishDialog() {
  // When this runs the list already shows the new selection, while m_vSelected still names the
  // rows that the fields belong to. ApplyValues() must store into those before they are replaced.
  // It refuses only a title, which is edited with a single row selected, so going back to
  // m_vSelected[0] restores the whole selection.
  m_List.m_EventSelChanged.Attach([this](long) {
    const std::vector<long> rows = m_List.GetSelectedItems();
    if (!ApplyValues(true)) return void(m_List.SelectItem(m_vSelected[0]));
    m_vSelected = rows;
    UpdateControls();
  });
}

// `items` must be filled before the dialog runs, with at least one entry. Selecting row 0 agrees
// with the initial m_vSelected.
void Dialog::InitControls() {
  m_List.AppendColumn({JOV_String(kItemsColumn), 190});
  for (const Item& item : items) m_List.AppendItem({item.title});
  m_List.SelectItem(0);
  // A project is shared alone, so nothing can be added to it.
  m_Add.Show(items[0].source != Item::kProject);
  for (unsigned text = kFirstType; text <= kLastType; ++text) m_Type.AddStringById(text);
  // Row 0 is the prompt, so category i stands in row i + 1. The user sees translated names, but
  // the items store the words of kCategories.
  m_Category.AddStringById(kChoose);
  for (const char* category : kCategories) m_Category.AddString(TranslateName(category));
  for (JOV_ControlDropList& list : m_Prices) {
    list.AddStringById(kNoPrice);
    // Row 0 means no price. The others show PriceFromIndex() in hundredths: 250 appears as "$
    // 2.50".
    for (long row = 1; row < kPriceRows; ++row)
      list.AddString(FormatString("$ %.2f", PriceFromIndex(row) / 100.0));
  }
}

void Dialog::UpdateControls() {
  // Gives the value that all selected items share, or `mixed` if they differ or none is selected.
  // Two items of type 2 give 2; types 2 and 3 give -1, which leaves the type list without a
  // choice.
  const auto common = [this]<class T>(T mixed, auto get) {
    const auto of = [&](long row) { return T(get(items[size_t(row)])); };
    const bool isSame = !m_vSelected.empty() && std::ranges::all_of(m_vSelected, [&](long row) {
      return of(row) == of(m_vSelected[0]);
    });
    return isSame ? of(m_vSelected[0]) : mixed;
  };
  const auto text = [&](size_t which) {
    return common(JOV_String(), [=](const Item& item) { return item.texts[which]; });
  };
  m_Title.SetText(m_vSelected.size() == 1 ? items[size_t(m_vSelected[0])].title : JOV_String());
  m_Title.Enable(m_vSelected.size() == 1);
  m_Type.SetCurSel(common(-1L, [](const Item& item) { return item.cut_type; }));
  const auto category = std::ranges::find(kCategories, text(Item::kCategory).Std());
  // A category that is mixed, empty or unknown shows the prompt. "Baby", at index 1, shows row 2.
  m_Category.SetCurSel(category == std::end(kCategories) ? 0 : category - kCategories + 1);
  // The five line fields are matched to the texts by position from kSku on, here and in
  // ReadFields(), so both orders must stay the same.
  for (size_t i = 0; i < std::size(m_Lines); ++i) m_Lines[i].SetText(text(Item::kSku + i));
  m_Description.SetText(text(Item::kDescription));
  m_Individual.SetCheckState(common(int(JOV_ControlCheckBox::kMixed),
                                    [](const Item& item) { return item.individual_purchase; }));
  for (size_t i = 0; i < std::size(m_Prices); ++i)
    m_Prices[i].SetCurSel(
        common(-1L, [=](const Item& item) { return IndexFromPrice(item.prices[i]); }));
  // Read back from the controls instead of taken from the items, so a value that a control changes
  // on display does not pass for an edit by the user.
  m_Shown = ReadFields();
}

Dialog::Values Dialog::ReadFields() const {
  Values values{m_Title.GetText(), m_Type.GetCurSel()};
  // The prompt in row 0 leaves the category empty, which UpdateData() later refuses.
  if (const long chosen = m_Category.GetCurSel(); chosen > 0)
    values.texts[Item::kCategory] = kCategories[chosen - 1];
  for (size_t i = 0; i < std::size(m_Lines); ++i)
    values.texts[Item::kSku + i] = m_Lines[i].GetText();
  values.texts[Item::kDescription] = m_Description.GetText();
  values.individual = m_Individual.GetCheckState();
  for (size_t i = 0; i < std::size(m_Prices); ++i) values.prices[i] = m_Prices[i].GetCurSel();
  return values;
}

bool Dialog::CheckTitle(const JOV_String& title, bool bReport) {
  if (!title.IsEmpty() && title.GetLength() <= Item::kLongestTitle) return true;
  if (bReport) RefuseInput(*this, m_Title.GetId(), title.IsEmpty() ? kNoTitle : kLongTitle);
  return false;
}

// Only fields that differ from m_Shown are stored. If two items have different prices, the list
// shows -1; left alone it is still -1 and both keep their own, while choosing row 3 gives both
// PriceFromIndex(3).
bool Dialog::ApplyValues(bool bReport) {
  const Values now = ReadFields();
  if (m_vSelected.size() == 1) {
    // Checked before anything is stored, so a refused title leaves the items untouched.
    if (!CheckTitle(now.title, bReport)) return false;
    items[size_t(m_vSelected[0])].title = now.title;
    m_List.SetItemText(m_vSelected[0], 0, now.title);
  }
  for (const long row : m_vSelected) {
    Item& item = items[size_t(row)];
    if (now.type != m_Shown.type) item.SetType(JOV_VektProjectInfo::CutType(now.type));
    for (size_t i = 0; i < now.texts.size(); ++i)
      if (now.texts[i] != m_Shown.texts[i]) item.texts[i] = now.texts[i];
    if (now.individual != m_Shown.individual) item.individual_purchase = now.individual;
    for (size_t i = 0; i < now.prices.size(); ++i)
      if (now.prices[i] != m_Shown.prices[i]) item.prices[i] = PriceFromIndex(now.prices[i]);
  }
  // The stored values are now the shown ones, so a second call without new edits changes nothing
  // more.
  m_Shown = now;
  return true;
}

// Fills the fields anew, so callers must have applied them first.
void Dialog::Select(long row) {
  m_vSelected = {row};
  m_List.SelectItem(row);
  UpdateControls();
}

bool Dialog::UpdateData() {
  if (!ApplyValues(true)) return false;
  for (long row = 0; row < std::ssize(items); ++row) {
    const Item& item = items[size_t(row)];
    // A silent check, because the item may not be the one in the fields. Once it is selected, the
    // title is checked again with a report; if that passes, the category must be what is lacking.
    if (CheckTitle(item.title, false) && !item.texts[Item::kCategory].IsEmpty()) continue;
    Select(row);
    if (CheckTitle(item.title, true)) RefuseInput(*this, m_Category.GetId(), kNoCategory);
    return false;
  }
  // Without an `upload` callback the dialog simply closes.
  return !upload || upload(m_Replace.GetCheck());
}

bool Dialog::OnCommand(long id) {
  if (id == 'bAdd' && ApplyValues(true)) ChooseFiles();
  return id == 'bAdd';
}

void Dialog::ChooseFiles() {
  JOV_FileOpenDialog dialog;
  dialog.settings.bMultiple = true;
  if (!dialog.DoModal(this)) return;
  for (const JOV_Path& file : dialog.GetResult().vPaths) {
    // A file that an importer takes becomes a pattern; otherwise it has to load as a font. A file
    // that is neither is reported and skipped, and the rest are still added.
    const bool isPicture = JOV_MediaImporterManager::FindImporter(file) != nullptr;
    if (!isPicture && !JOV_VektFontRef().SetFontFile(file)) {
      JOV_MessageBox(this, kPleaseCheck, kNeitherPatternNorFont, file.GetFileName().c_str());
      continue;
    }
    // Adding may move the vector's contents, so this reference serves only until the next file.
    Item& item = items.emplace_back(Item{.source = isPicture ? Item::kPattern : Item::kFont,
                                         .file = file,
                                         .title = file.GetFileName(JOV_Path::kWithoutExtension)});
    item.SetType(item.cut_type);
    // Items and rows are appended together, which keeps a row equal to its item's index. The last
    // file added ends up selected.
    Select(m_List.AppendItem({item.title}));
  }
}
