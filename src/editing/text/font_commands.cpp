/*
 * Connects the font list to menus, settings and documents. Installing copies files to the user's
 * font folder, after which ReloadFonts sets the sources again and fills in missing fonts of the
 * current document. Choices from the menu or the preview end in ApplyFont, which sets the style
 * through the text defaults and records the font as recent. Both ways of replacing missing fonts
 * collect a table of names first and hand it to ReplaceFonts, which changes all pages in one undo
 * step.
 */
#include "editing/text/font_commands.h"

#include "document/data.h"
#include "document/pages/page.h"
#include "document/text/text_selection.h"
#include "editing/text/aligned_change.h"
#include "editing/text/font_preview.h"
#include "editing/text/font_samples.h"
#include "editing/text/glyph_table.h"
#include "editing/text/text_defaults.h"
#include "editing/text/text_dialogs.h"
#include "foundation/files/in_folder.h"
#include "foundation/support_log.h"
#include "geometry/units.h"
#include "ui/dialogs/file_dialog.h"
#include "ui/dialogs/file_report.h"
#include "ui/dialogs/message_box.h"
#include "workspace/data_list.h"
#include "workspace/settings/app_folders.h"
#include "workspace/settings/app_settings.h"
#include "workspace/start_up_steps.h"
#include "workspace/tables/command_table.h"
#include "workspace/tables/list_table.h"
#include "workspace/undo_scope.h"
#include "workspace/workspace.h"

namespace {

enum Texts : unsigned {
  kTextFontDamaged = 3028,
  kTextFont = 4044,
  kTextSize = 4051,
  kTextError = 10000,
  kTextFontFiles = 104000,
  kTextReplaceFonts = 104001,
  kTextFonts = 122023,
  kTextNotCopied = 151403,
  kTextFontLoaded = 151405,
  kTextFontIsListed = 151406,
  kTextFontNotLoaded = 151407,
};

// Sets the whole list of folders anew: downloads, the user's own fonts, then those delivered with
// the application.
void UpdateFontSources() {
  using Folders = JOV_VektAppFolders;
  JOV_Path delivered;
  delivered.SetSystemFolderFilePath("Fonts", platform::Folder::kApplication);
  SetFontSources({Folders::Get(Folders::kFontDownloads).GetPathText(),
                  Folders::Get(Folders::kMyFonts).GetPathText(), delivered.GetPathText()});
}

// Nothing is read then: projects that are opened just have to know where to look.
const bool s_bFollowsSettings = [] {
  // The constant exists for its initialiser, which attaches the handler during static
  // initialisation. From then on the folders follow whenever the settings are loaded.
  JOV_VektAppSettings::GetLoadEvent().Attach([](JOV_Settings&) { UpdateFontSources(); });
  return true;
}();

// A start that is recorded lists them at once, so that its log tells of every font.
const StartUpLoadRow kLoggedFonts({.name = "Fonts", .load = [] {
                                     if (g_pSupportLog) GetFontList();
                                   }});

void OnInstallFonts(Workspace& workspace) {
  JOV_FileOpenDialog dialog;
  dialog.settings.bMultiple = true;
  dialog.settings.filters.AddFilter(JOV_String(kTextFontFiles), {"*.ttf", "*.otf", "*.opf"});
  dialog.settings.filters.AddFilterFromString("*.ttf");
  dialog.settings.filters.AddFilterFromString("*.otf");
  if (!dialog.DoModal(workspace.GetOwner())) return;
  AddFontFiles(workspace, dialog.GetResult().vPaths);
}

/// Under the font's name: many files are called no more than "Regular.ttf". A font that was loaded
/// before is replaced.
bool CopyFont(const JOV_Path& file, const JOV_String& name) {
  const JOV_Path folder = JOV_VektAppFolders::Get(JOV_VektAppFolders::kMyFonts);
  std::string stem = name.Std();
  // A slash in the name would be taken for a folder: a font called "A/B" is stored as "A-B.ttf".
  std::ranges::replace(stem, '/', '-');
  JOV_Path copy = InFolder(folder, stem + file.GetExtension(JOV_Path::kWithDot));
  // Different names can lead to one file name, as "A/B" and "A-B" do. If the file already there
  // holds a font of another name, a free name is taken instead; if the name is the same, the file
  // is overwritten.
  if (JOV_VektFontRef other; other.SetFontFile(copy) && !(other.GetName() == name))
    copy = FindFreeName(folder, copy.GetFileName());
  // A file that is already in its place counts as copied, and isn't copied onto itself.
  return file.IsSameFile(copy) || file.CopyTo(folder, copy.GetFileName(), true);
}

void SetSize(Workspace& workspace, double inches) {
  GetTextDefaults(workspace).SetStyle({.size = inches}, JOV_VektTextStyle::kSize, kTextSize);
}

void OnOtherSize(Workspace& workspace) {
  JOV_VektFontSizeDialog dialog(GetTextDefaults(workspace).GetStyle().size,
                                workspace.GetCurrentData()->GetUnits());
  if (dialog.Run(workspace.GetOwner())) SetSize(workspace, dialog.GetSize());
}

Command SizeRow(long code, double inches) {
  return {.code = code,
          .run = [=](Workspace& workspace) { SetSize(workspace, inches); },
          .checked =
              [=](Workspace& workspace) {
                const JOV_VektTextStyle& style = GetTextDefaults(workspace).GetStyle();
                // Compared in document units with some slack, since a size that went through
                // conversions may miss the exact number. A selection of mixed sizes ticks no row.
                return std::abs(style.size - inches) * kDocumentUnitsPerInch < kSizeSlack &&
                       !style.IsMixed(JOV_VektTextStyle::kSize);
              }};
}

/// In a selected layer too.
JOV_VektObjectGroupText* GetTextToPreview(Workspace& workspace) {
  // Also serves as the enabling test of the preview, where null means disabled. OnFontPreview
  // relies on that and uses the result without a check.
  const JOV_VektSelection* selection = workspace.GetSelection();
  JOV_VektObjectGroupText* text = selection ? AsText(selection->GetSingleTextObject()) : nullptr;
  return text && !text->IsLocked() ? text : nullptr;
}

void OnFontPreview(Workspace& workspace) {
  JOV_VektObjectGroupText& text = *GetTextToPreview(workspace);
  JOV_VektFontPreviewDialog dialog(text, GetFonts(workspace, JOV_FontList::kAll));
  const JOV_VektFontRef* font = dialog.Run(workspace.GetOwner());
  if (!font) return;
  // It was the whole text that the user has seen in it, and no more than that.
  JOV_VektSelection& selection = *workspace.GetSelection();
  // The text may have been found inside a selected layer. It is then selected itself, because
  // ApplyFont works on the selection and would otherwise not be confined to this text.
  if (!GetSelectedText(workspace)) selection.Select({&GetWhole(text)});
  const bool isEdited = selection.HasTextCursor();
  // With the cursor off, the font goes to the whole text rather than to the letters at the cursor.
  // The cursor is put back afterwards.
  selection.SetTextCursor(false);
  ApplyFont(workspace, *font);
  selection.SetTextCursor(isEdited);
}

const CommandRows kCommands{
    {.code = 'mTlf', .run = OnInstallFonts, .enabled = Always},
    {.code = 'mFPv', .run = OnFontPreview, .enabled = GetTextToPreview},
    {.code = 'mTgt',
     .run = [](Workspace& workspace) { workspace.Get<JOV_VektKeyboardDialog>().Open(); }},
    {.code = 'mTso', .run = OnOtherSize},
    SizeRow('mTs1', 1),
    SizeRow('mTs2', 2),
    SizeRow('mTs3', 3),
    SizeRow('mTs4', 4),
    SizeRow('mTs5', 5),
    SizeRow('mTs6', 6),
    SizeRow('mTs7', 7),
    SizeRow('mTs8', 8),
    SizeRow('mTs9', 9),
    SizeRow('mTs0', 10),
};

using FontTable = std::map<JOV_String, JOV_VektFontRef>;

/// The letters of the document whose font has one of the names get the one given for it.
void ReplaceFonts(Workspace& workspace, const FontTable& table) {
  // Without this, a table with no entries would still open and commit an undo step.
  if (table.empty()) return;
  UndoScope step(workspace, kTextReplaceFonts);
  for (const auto& page : workspace.GetCurrentData()->GetPages())
    page->GetRoot().VisitTree([&](JOV_VektObject& object) {
      // Each text is changed through ChangeAligned on its own, so that new letter widths don't
      // shift it from where its alignment holds it.
      if (JOV_VektObjectGroupText* text = AsText(&object))
        ChangeAligned(workspace, {text}, [&] { text->ApplyFontTable(table); });
    });
  step.Commit();
}

std::vector<MenuListEntry> ListFonts(Workspace& workspace) {
  const JOV_VektTextStyle& style = GetTextDefaults(workspace).GetStyle();
  std::vector<MenuListEntry> entries;
  // The order matters: the index of the chosen entry is later used to look up the font in the same
  // list.
  for (const JOV_VektFontRef& font : GetFontList().GetList()) {
    entries.push_back({font.GetName(), !style.IsMixed(style.kFont) && font.IsSameFont(style.font)});
    if (!workspace.GetSettings().show_font_menu_sample) continue;
    // The font is captured by value, because the entry may be drawn after the list has changed.
    // The workspace is held by reference and must outlive the entries.
    entries.back().draw = [&workspace, font](QV_DRAWITEM item) {
      constexpr long kCheckMark = 20;
      // Leaves room for the tick on the left: a row 200 wide is drawn from 20 on and is 180 wide.
      item.context.Translate(kCheckMark, 0);
      item.rcItem.right -= kCheckMark;
      workspace.Get<JOV_VektFontSampleList>().DrawRow(item, font);
    };
  }
  return entries;
}

const MenuListRow kFonts({
    .tag = 'lFnt',
    .entries = ListFonts,
    .choose = [](Workspace& workspace,
                 int index) { ApplyFont(workspace, *GetFontList().GetFont(index)); },
});

}  // namespace

// Favourites and fonts in use are rebuilt on request, from the settings and from all open
// documents. The result refers to the shared list, so a later call for the same kind can change
// what an earlier caller still holds.
const JOV_FontList::Fonts& GetFonts(Workspace& workspace, JOV_FontList::Kind kind) {
  JOV_FontList& list = GetFontList();
  if (kind == JOV_FontList::kFavorites) {
    // Goes through a copy, since RemoveFavorite changes the list that is being read.
    for (const JOV_VektFontRef& font : JOV_FontList::Fonts(list.GetList(kind)))
      list.RemoveFavorite(font);
    for (const JOV_String& name : workspace.GetSettings().favorite_fonts)
      if (const JOV_VektFontRef* font = list.FindFont(name)) list.AddFavorite(*font);
  }
  if (kind == JOV_FontList::kInUse) {
    list.ClearUsedFonts();
    const JOV_VektDataList& documents = workspace.GetDocuments();
    for (int i = 0; i < documents.GetCount(); ++i)
      for (const auto& page : documents.GetAt(i)->GetPages())
        list.AddUsedFontsOfTree(page->GetRoot());
  }
  return list.GetList(kind);
}

bool IsFavoriteFont(Workspace& workspace, const JOV_VektFontRef& font) {
  return std::ranges::count(workspace.GetSettings().favorite_fonts, font.GetName()) > 0;
}

void SetFavoriteFont(Workspace& workspace, const JOV_VektFontRef& font, bool bFavorite) {
  // Those that aren't installed just now stay in the settings.
  std::vector<JOV_String>& names = workspace.GetSettings().favorite_fonts;
  // Removing the name first avoids duplicates. A font that is marked again moves to the end.
  std::erase(names, font.GetName());
  if (bFavorite) names.push_back(font.GetName());
  workspace.Notify(Workspace::kFonts);
}

// Taken by value, because callers pass entries of the font list, which AddRecent may change. A
// font without a face never reaches SetStyle; that case and a failed SetStyle both end in the
// message.
void ApplyFont(Workspace& workspace, JOV_VektFontRef font) {
  if (font.GetFace() &&
      GetTextDefaults(workspace).SetStyle({.font = font}, JOV_VektTextStyle::kFont, kTextFont)) {
    GetFontList().AddRecent(font);
    return;
  }
  workspace.Notify(Workspace::kSettings);
  JOV_MessageBox(workspace.GetOwner(), kTextError, kTextFontDamaged);
}

void ReloadFonts(Workspace& workspace) {
  // The folders must be set before the missing names are looked up, or newly copied files wouldn't
  // be found. This and the notice to listeners happen without a document too.
  UpdateFontSources();
  workspace.Notify(Workspace::kFonts);
  if (!workspace.GetCurrentData()) return;
  FontTable found;
  for (const auto& page : workspace.GetCurrentData()->GetPages())
    for (const JOV_String& name : CollectMissingFonts(page->GetRoot()))
      if (JOV_VektFontRef font; font.SetStoredFont(font.kSystem, name), !font.IsMissing())
        found[name] = font;
  ReplaceFonts(workspace, found);
}

void AddFontFiles(Workspace& workspace, const std::vector<JOV_Path>& files) {
  const JOV_Path folder = JOV_VektAppFolders::Get(JOV_VektAppFolders::kMyFonts);
  FileReport report;
  // A file that fails is reported and the rest go on. The reload waits until all are copied, so
  // that texts are changed once, and the report comes last.
  for (const JOV_Path& file : files) {
    JOV_VektFontRef font;
    if (!font.SetFontFile(file))
      report.Add(file.GetFileName(), kTextFontNotLoaded, JOV_String(kTextFontDamaged), true);
    else if (!CopyFont(file, font.GetName()))
      report.Add(file.GetFileName(), kTextFontNotLoaded, JOV_String(kTextNotCopied), true);
    else
      report.Add(font.GetName().Std(), kTextFontLoaded,
                 FormatString(kTextFontIsListed, folder.GetPathText().c_str()), false);
  }
  ReloadFonts(workspace);
  report.Show(workspace.GetOwner(), kTextFonts);
}

void AskForMissingFonts(Workspace& workspace) {
  if (!workspace.GetCurrentData()) return;
  // A copy of the list, so that the loop doesn't depend on the document's own list while dialogs
  // are open.
  const JOV_VektData::Pages pages = workspace.GetCurrentData()->GetPages();
  std::vector<JOV_String> asked;
  FontTable table;
  for (const auto& page : pages)
    for (const JOV_String& name : CollectMissingFonts(page->GetRoot())) {
      if (std::ranges::count(asked, name) > 0) continue;
      // Noted before the answer is known, so a name that the user declined isn't asked for again
      // on another page. Declined names stay out of the table and their letters unchanged.
      asked.push_back(name);
      JOV_VektFontMissingDialog dialog(name, GetFontList().GetList());
      if (const JOV_VektFontRef* font = dialog.Run(workspace.GetOwner())) table[name] = *font;
    }
  ReplaceFonts(workspace, table);
}
