/*
 * Connects a library with a folder tree, a search field and a view of entries. m_sPlace names what
 * is shown, a folder's path or one of two fixed words, and m_Items maps each place to its tree
 * row. A change in the library leads to UpdateControls, which rebuilds the tree and then shows the
 * entries; a click in the tree leads to GoTo. A path that should be selected but isn't listed yet
 * waits in m_sWantedPath until a later update finds it.
 */
#include "library/views/browser.h"

#include "foundation/localized_text.h"
#include "imaging/icon.h"
#include "library/views/libraries.h"
#include "platform/reveal.h"
#include "ui/dialogs/folder_commands.h"
#include "ui/dialogs/message_box.h"
#include "ui/menu.h"
#include "workspace/settings/app_folders.h"
#include "workspace/workspace.h"

namespace {

enum Texts : unsigned {
  kProgram = 10000,
  kFavoritesTitle = 122003,
  kRecentTitle = 122004,
  kGridTip = 122005,
  kListTip = 122006,
  kNothingFound = 122007,
  kNoFavorites = 122008,
  kEmptyFolder = 122009,
  kNotUnpacked = 122020,
};

// These share the keys of m_Items with the folder paths. GetFolder finds no folder for them, which
// is how ShowEntries tells them apart.
constexpr char kFavoritesPlace[] = "favorites";
constexpr char kRecentPlace[] = "recent";
constexpr long kWatchTimer = 1;
constexpr long kDropTimer = 2;
constexpr int kWatchMilliseconds = 2500;

// The values are positions in kIconNames, as InitControls adds the icons to the tree in that
// order. Both lists have to change together.
enum Icons : long { kFolderIcon, kLinkIcon, kBundleIcon, kFavoritesIcon, kRecentIcon };
constexpr const char* kIconNames[] = {"layer_folder", "library_link", "library_bundle",
                                      "library_favorites", "library_recent"};

// Null, as for the favorites or the recent downloads, counts as not writable.
bool IsWritable(const JOV_VektFileEntryFolder* folder) {
  return folder && !folder->isReadOnly && !folder->isBundle;
}

}  // namespace

LibraryBrowser::LibraryBrowser(Workspace& workspace, LibraryKind kind)
    : m_Library(workspace.Get<Libraries>().Get(kind)),
      m_bChoosesOne(kind == LibraryKind::kPatterns || kind == LibraryKind::kTemplates),
      m_Commands(workspace, kind, this) {
  m_Library.m_EventChanged.Attach([this](auto) { UpdateControls(); });
  m_Library.GetThumbnails().m_EventMade.Attach([this](auto) { m_View.Redraw(); });
  m_Search.m_EventTyped.Attach([this](auto) {
    ShowEntries();
    m_Scroll.ScrollToOrigin();
  });
  // The tree knows only its items, so the place is found by looking through m_Items.
  const auto goToItem = [this](QV_TVITEM* item) {
    for (const auto& [place, candidate] : m_Items)
      if (candidate == item) return GoTo(place);
  };
  m_Tree.m_EventSelChanged.Attach(goToItem);
  // A click on the row that is already selected changes no selection. During a search it should
  // still lead back to the folder, so clicks are handled as well while the field has text.
  m_Tree.m_EventClicked.Attach([this, goToItem](QV_TVITEM* item) {
    if (!m_Search.GetText().IsEmpty()) goToItem(item);
  });
  // The commands of the menu work on m_sPlace, so the row under the pointer has to become the
  // current place first.
  m_Tree.m_EventContextMenu.Attach([this, goToItem](const JOV_TreeMenuPoint& point) {
    goToItem(point.pItem);
    ShowFolderMenu(m_Tree, point.x, point.y);
  });
  m_View.m_EventMenu.Attach(this, &LibraryBrowser::ShowEntryMenu);
  m_View.m_EventUse.Attach([this](JOV_VektFileEntry::Ptr entry) {
    // A member of a bundle has no file of its own and is unpacked into the working folder, which
    // can fail.
    const JOV_Path file = entry->GetFile(JOV_VektAppFolders::GetWorkingFolder());
    if (file.IsEmpty())
      JOV_MessageBox(this, kProgram, kNotUnpacked, entry->title.c_str());
    else
      m_EventUse.Fire(file);
  });
}

// The library isn't owned by the browser, and the handlers hold a pointer to it, so they must not
// stay attached.
LibraryBrowser::~LibraryBrowser() {
  m_Library.m_EventChanged.Clear();
  m_Library.GetThumbnails().m_EventMade.Clear();
  m_Library.GetThumbnails().ForgetWishes();
}

void LibraryBrowser::Create(JOV_Dialog* parent, long place) {
  CreateChild("JOVNS_VektMyLibraryViewController", parent, place);
}

void LibraryBrowser::InitControls() {
  m_View.SetScrollView(&m_Scroll);
  m_Layout.SetSegmentImage(0, "viewicons", JOV_String(kGridTip));
  m_Layout.SetSegmentImage(1, "viewlist", JOV_String(kListTip));
  for (const char* name : kIconNames) {
    JOV_Icon icon;
    icon.LoadFile(name);
    m_Tree.AddIcon(icon);
  }
  AcceptDroppedFiles();
}

// The timer only asks for a scan. When nothing on the disk has changed, the library fires no event
// and the controls stay as they are.
void LibraryBrowser::Watch(bool bWatch) {
  if (!bWatch) return KillTimer(kWatchTimer);
  m_Library.Refresh();
  StartTimer(kWatchTimer, kWatchMilliseconds);
}

// An empty path, as from a choice that came to nothing, changes nothing. Otherwise the wish is
// tried at once, and stays if the file isn't listed yet.
void LibraryBrowser::ShowPath(const JOV_Path& path, bool bUse) {
  if (path.IsEmpty()) return;
  m_sWantedPath = path.GetPathText();
  m_bUsesWanted = bUse;
  UpdateControls();
}

void LibraryBrowser::UpdateControls() {
  // While a folder command works on the tree's items, rebuilding the tree would take them away
  // from under it. OnFolderCommand calls this again afterwards.
  if (m_bTreeInUse) return;
  FillTree();
  const auto& entries = m_Library.GetEntries();
  const auto file = m_sWantedPath.empty()
                        ? entries.end()
                        : std::ranges::find(entries, m_sWantedPath, &JOV_VektFileEntry::path);
  if (file != entries.end()) {
    // The folder is opened first, since SelectFile needs its entries in the view. For a bundle's
    // path the search above finds its first member, so the bundle itself is opened.
    GoTo(m_Library.FindFolder(**file)->path);
    // Taking the path out ends the wish; otherwise every later update would jump back to this
    // file.
    m_View.SelectFile(std::exchange(m_sWantedPath, {}));
    if (std::exchange(m_bUsesWanted, false)) m_View.m_EventUse.Fire(m_View.GetSelectedEntry());
  } else if (m_Items.contains(m_sWantedPath)) {
    GoTo(std::exchange(m_sWantedPath, {}));
  } else {
    ShowEntries();
  }
}

void LibraryBrowser::FillTree() {
  const auto& folders = m_Library.GetFolders();
  // Before the first scan is done there are no folders, and the fallback below needs at least one.
  if (folders.empty()) return;
  // places[i] names the place of rows[i], so the two must grow together.
  std::vector<std::string> places{kFavoritesPlace};
  std::vector<JOV_TreeRow> rows{{JOV_String(kFavoritesTitle), -1, kFavoritesIcon}};
  if (!m_Library.GetMarked(LibraryMarks::kRecentDownloads).empty()) {
    places.push_back(kRecentPlace);
    rows.push_back({JOV_String(kRecentTitle), -1, kRecentIcon});
  }
  // Parents are counted among the folders, but rows among everything in the tree. With both
  // special rows, first is 2, and a folder whose parent is 0 hangs below row 2.
  const long first = std::ssize(rows);
  for (const JOV_VektFileEntryFolder& folder : folders) {
    places.push_back(folder.path);
    rows.push_back({TranslateName(folder.title), folder.parent < 0 ? -1 : first + folder.parent,
                    folder.isBundle ? kBundleIcon
                    : folder.isLink ? kLinkIcon
                                    : kFolderIcon});
  }
  const std::vector<QV_TVITEM*> items = m_Tree.SetItems(rows);
  m_Items.clear();
  for (size_t i = 0; i < items.size(); ++i) m_Items[places[i]] = items[i];
  // When the current folder has gone, its nearest remaining parent takes over: "/a/b/c" gives way
  // to "/a/b", then to "/a". A place without a slash, such as the recent downloads when none are
  // left, falls back to the first folder, which is in the map, so the loop ends.
  while (!m_Items.contains(m_sPlace)) {
    const size_t slash = m_sPlace.rfind('/');
    m_sPlace = slash == std::string::npos ? folders.front().path : m_sPlace.substr(0, slash);
  }
  if (m_Tree.GetSelectedItem() != m_Items[m_sPlace]) m_Tree.SelectItem(m_Items[m_sPlace]);
}

// The place must be a key of m_Items, as the lookup would otherwise add an empty item. The search
// text is cleared before ShowEntries, which would prefer it to the place.
void LibraryBrowser::GoTo(const std::string& place) {
  m_sPlace = place;
  m_Tree.SelectItem(m_Items[place]);
  m_Search.SetText({});
  ShowEntries();
  m_Scroll.ScrollToOrigin();
}

void LibraryBrowser::ShowEntries() {
  // A search covers the whole library, not just the current folder.
  if (const JOV_String words = m_Search.GetText(); !words.IsEmpty())
    m_View.SetEntries(m_Library.Search(words), JOV_String(kNothingFound));
  else if (const JOV_VektFileEntryFolder* folder = GetFolder())
    m_View.SetEntries(m_Library.GetEntries(*folder), JOV_String(kEmptyFolder));
  else if (m_sPlace == kFavoritesPlace)
    m_View.SetEntries(m_Library.GetMarked(LibraryMarks::kFavorites), JOV_String(kNoFavorites));
  else
    m_View.SetEntries(m_Library.GetMarked(LibraryMarks::kRecentDownloads), {});
}

const JOV_VektFileEntryFolder* LibraryBrowser::GetFolder() const {
  const auto& folders = m_Library.GetFolders();
  const auto found = std::ranges::find(folders, m_sPlace, &JOV_VektFileEntryFolder::path);
  return found == folders.end() ? nullptr : &*found;
}

// Read-only folders, bundles and the special places can't take files, so the user's own folder
// stands in for them.
JOV_Path LibraryBrowser::GetTargetFolder() const {
  return IsWritable(GetFolder()) ? m_sPlace : Libraries::GetUserFolder(m_Library.GetKind());
}

// Only these two controls are handled here; the result tells whether the command was one of them.
bool LibraryBrowser::OnCommand(long id) {
  if (id == 'sgVw') m_View.ShowAsList(m_Layout.GetSelectedSegment() == 1);
  if (id == 'bAdd') ShowFolderMenu(m_Add, 0, m_Add.GetHeight());
  return id == 'sgVw' || id == 'bAdd';
}

void LibraryBrowser::OnDropFile(const JOV_String& path) {
  // An entry that was dragged and let go again.
  const JOV_VektFileEntry::Ptr dragged = m_View.GetSelectedEntry();
  // GetFile gives the path under which the selected entry would be dragged, unpacked if it is in a
  // bundle. Without this check, letting go over the browser would add the entry to the library
  // again.
  if (dragged && dragged->GetFile(JOV_VektAppFolders::GetWorkingFolder()).Equals(path.Std()))
    return;
  // Files arrive one by one. The timer with no delay gathers them, so that AddFiles gets them all
  // in one call.
  m_vDropped.push_back(path.Std());
  StartTimer(kDropTimer, 0);
}

void LibraryBrowser::OnTimer(long id) {
  if (id == kWatchTimer) return m_Library.Refresh();
  KillTimer(kDropTimer);
  // The list is emptied as it is taken, so the next drop starts with a new one.
  const std::vector<JOV_Path> files = std::exchange(m_vDropped, {});
  ShowPath(m_Commands.AddFiles(files, GetTargetFolder()), m_bChoosesOne);
}

void LibraryBrowser::ShowFolderMenu(const JOV_Control& control, long x, long y) {
  const JOV_VektFileEntryFolder* folder = GetFolder();
  // A root has no parent and can be neither renamed nor deleted, though files may be added to it.
  const bool isOwn = IsWritable(folder) && folder->parent >= 0;
  JOV_Menu menu;
  menu.LoadMenu("IDR_CMENU_LIBRARY_FOLDER");
  menu.EnableItem('mRen', isOwn);
  menu.EnableItem('mDel', isOwn);
  menu.EnableItem('mRvl', folder != nullptr);
  // Exactly one of the two items goes: a linked folder can be unlinked but not deleted, any other
  // the reverse.
  menu.DeleteItem(folder && folder->isLink ? 'mDel' : 'cUnl');
  // The button uses the same menu cut off after 'mNew'. If that is at position 2, three items are
  // left.
  if (&control == &m_Add)
    while (menu.GetItemCount() > menu.FindItem('mNew') + 1) menu.DeleteLastItem();
  menu.TrackPopupMenu(control, x, y, [this](long id) { OnFolderCommand(id); });
}

void LibraryBrowser::OnFolderCommand(long id) {
  if (id == 'mAdd') return ShowPath(m_Commands.ChooseFiles(GetTargetFolder()), m_bChoosesOne);
  if (id == 'cLnk') return ShowPath(m_Commands.ChooseFolderToLink(GetTargetFolder()));
  if (id == 'cUnl') return m_Commands.Unlink(m_sPlace);
  if (id == 'mRvl') return platform::RevealInFinder(m_sPlace);

  std::string target = GetTargetFolder().GetPathText();
  // The keys of m_Items have no slash at the end, so the target must not have one either.
  if (target.ends_with('/')) target.pop_back();
  if (!m_Items.contains(target)) return;
  // Taken before the folder is renamed and called afterwards with the folder that the command
  // reports.
  const auto follow = m_Commands.HoldProjects(target);
  JOV_FolderCommands commands(
      m_Tree, this, [&](const QV_TVITEM&) { return target; },
      [&](QV_TVITEM&, const JOV_Path& folder) {
        // UpdateControls goes to this folder at the end, once the scan has listed it.
        m_sWantedPath = folder.GetPathText();
        if (id == 'mRen') follow(folder);
      });
  // Covers both the command and the wait for the scan, during which the change event would
  // otherwise rebuild the tree.
  m_bTreeInUse = true;
  if (id == 'mNew') commands.AddFolder(m_Items[target]);
  if (id == 'mRen') commands.RenameFolder(m_Items[target]);
  if (id == 'mDel') commands.DeleteFolder(m_Items[target]);
  m_Library.RefreshAndWait();  // until then the tree is ahead of it
  m_bTreeInUse = false;
  UpdateControls();
}

// An entry has to be selected, as it is used without a check. The pointer held here keeps it alive
// even if a scan replaces the library's contents while the menu is open.
void LibraryBrowser::ShowEntryMenu(JOV_Point<long> point) {
  const JOV_VektFileEntry::Ptr entry = m_View.GetSelectedEntry();
  // For a member of a bundle this finds the bundle, which isn't writable, so it can be neither
  // moved nor put in the trash.
  const bool isOwn = IsWritable(m_Library.FindFolder(*entry));
  JOV_Menu menu;
  menu.LoadMenu("IDR_CMENU_LIBRARY");
  menu.CheckItem('mFav', !m_Library.GetMarks().Get(LibraryMarks::kFavorites, *entry).empty());
  menu.EnableItem('mMov', isOwn);
  menu.EnableItem('mTrs', isOwn);
  if (!entry->CanHaveInstructions()) menu.DeleteItem('mIns');
  menu.TrackPopupMenu(m_View, point.x, point.y, [&](long id) { OnEntryCommand(id, *entry); });
}

void LibraryBrowser::OnEntryCommand(long id, const JOV_VektFileEntry& entry) {
  if (id == 'mFav') m_Commands.ToggleFavorite(entry);
  if (id == 'mTag') m_Commands.EditTags(entry);
  if (id == 'mIns') m_Commands.ShowInstructions(entry);
  if (id == 'mMov') {
    const JOV_Path moved = m_Commands.ChooseMoveFolder(entry);
    // A folder shows what is in its subfolders, too, so nothing would seem to have moved.
    if (moved.GetPathText().starts_with(m_sPlace + '/')) ShowPath(moved);
  }
  if (id == 'mRvl') platform::RevealInFinder(entry.path);
  if (id == 'mTrs') m_Commands.MoveToTrash(entry);
  // Changed favorites or tags fire no library event, yet they can alter the list of favorites or
  // the result of a search.
  ShowEntries();
}
