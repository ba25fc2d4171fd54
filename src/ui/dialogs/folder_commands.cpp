/*
 * Carries out folder commands on the disk first and then brings the tree into line. Each command
 * settles its item through FindItem, asks the owner's callback for the folder and changes the tree
 * only once the disk operation has succeeded. Adding and renaming share one name dialog, which
 * does the disk work itself and hands back the path in its folder field. The owner hears of a new
 * or renamed folder last, when the item already shows its name.
 */
#include "ui/dialogs/folder_commands.h"

#include "foundation/files/in_folder.h"
#include "ui/controls/edit_box.h"
#include "ui/dialog.h"
#include "ui/dialogs/message_box.h"

namespace {

enum Texts : unsigned {
  kProgram = 10000,
  kNotDeleted = 3033,
  kNoFolder = 3047,
  kNoName = 3090,
  kHiddenName = 130800,
  kDeleteText = 3188,
  kDeleteTitle = 3189,
  kNewFolder = 90053,
  kRenameFolder = 90054,
  kNameTaken = 90055,
};

/// Asks for a folder's name and makes the folder, or gives it that name.
class FolderNameDialog : public JOV_Dialog {
 public:
  /// In the folder `place`; or with `rename`, that folder itself.
  FolderNameDialog(const JOV_Path& place, bool rename) : folder(place), m_bRename(rename) {}

  // When adding, this is the parent until MakeFolder succeeds, and the new folder from then on.
  JOV_Path folder;  // the result

 private:
  void UpdateControls() override {
    SetTitleById(m_bRename ? kRenameFolder : kNewFolder);
    if (m_bRename) m_Name.SetText(folder.GetFileName());
  }

  // Does the disk work as well as the checks, and gives false after each message. A name of mere
  // spaces is empty once trimmed and gets kNoName, as "a/b" does, while ".a" gets kHiddenName.
  bool UpdateData() override {
    JOV_String name = m_Name.GetText();
    name.Trim();
    const bool isHidden = name.Std().starts_with('.');
    if (name.IsEmpty() || isHidden || name.Std().find('/') != std::string::npos) {
      JOV_MessageBox(this, kProgram, isHidden ? kHiddenName : kNoName);
      return false;
    }
    // An unchanged name counts as done, without a rename on the disk.
    if (m_bRename && name == JOV_String(folder.GetFileName())) return true;
    if (m_bRename ? folder.RenameFile(name) : MakeFolder(name)) return true;
    JOV_MessageBox(this, kProgram, kNameTaken, name.GetString());
    return false;
  }

  bool MakeFolder(const JOV_String& name) {
    const JOV_Path made = InFolder(folder, name);
    if (made.FileExists() || !made.CreateFolder()) return false;
    // Set only after success, so that another try after a failure still starts from the parent.
    folder = made;
    return true;
  }

  const bool m_bRename;
  JOV_ControlEditBox m_Name{this, 'eNam'};
};

constexpr char kForm[] = "JOVNS_FolderNameWindowController";

}  // namespace

JOV_FolderCommands::JOV_FolderCommands(JOV_ControlTree& tree, JOV_Dialog* owner,
                                       GetFolder getFolder, FolderChanged folderChanged)
    : m_Tree(tree),
      m_pOwner(owner),
      m_GetFolder(std::move(getFolder)),
      m_FolderChanged(std::move(folderChanged)) {}

// Writes the selected item into the caller's pointer when that is null. After true the pointer can
// be used; after false the user has been told.
bool JOV_FolderCommands::FindItem(QV_TVITEM*& item) const {
  if (!item) item = m_Tree.GetSelectedItem();
  if (!item) JOV_MessageBox(m_pOwner, kProgram, kNoFolder);
  return item;
}

void JOV_FolderCommands::AddFolder(QV_TVITEM* item) {
  if (!FindItem(item)) return;
  FolderNameDialog dialog(m_GetFolder(*item), false);
  if (dialog.DoModal(kForm, m_pOwner) != 'ok  ') return;
  // The new item goes under the parent's and takes over its two images.
  QV_TVITEM* added = m_Tree.AddItem(dialog.folder.GetFileName(), item, nullptr, item->nImage,
                                    item->nSelectedImage);
  m_FolderChanged(*added, dialog.folder);
}

void JOV_FolderCommands::RenameFolder(QV_TVITEM* item) {
  if (!FindItem(item)) return;
  FolderNameDialog dialog(m_GetFolder(*item), true);
  if (dialog.DoModal(kForm, m_pOwner) != 'ok  ') return;
  m_Tree.SetItemText(*item, dialog.folder.GetFileName());
  m_FolderChanged(*item, dialog.folder);
}

void JOV_FolderCommands::DeleteFolder(QV_TVITEM* item) {
  if (!FindItem(item)) return;
  // Fetched while the item still exists, since the question and the deletion both need the path.
  const JOV_Path folder = m_GetFolder(*item);
  if (!folder.FolderExists()) return;
  if (!Ask(m_pOwner, kDeleteTitle, kDeleteText, folder.GetFileName().c_str())) return;
  if (folder.DeleteFolder()) {
    // The item goes only after its folder has, so a folder that couldn't be deleted stays visible
    // in the tree.
    m_Tree.DeleteItem(*item);
  } else {
    JOV_MessageBox(m_pOwner, kProgram, kNotDeleted);
  }
}
