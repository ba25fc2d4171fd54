#pragma once

#include <functional>

#include "foundation/files/path.h"
#include "ui/controls/tree.h"

/// The commands of a tree that shows folders on the disk: add one, give one another name, delete
/// one. Each is for an item, or without one for the selected item, and tells the user what went
/// wrong.
class JOV_FolderCommands {
 public:
  /// Says which folder an item shows.
  using GetFolder = std::function<JOV_Path(const QV_TVITEM& item)>;
  /// The folder that an item shows is new or has another name. A new item has no data yet.
  using FolderChanged = std::function<void(QV_TVITEM& item, const JOV_Path& folder)>;

  JOV_FolderCommands(JOV_ControlTree& tree, JOV_Dialog* owner, GetFolder getFolder,
                     FolderChanged folderChanged);

  void AddFolder(QV_TVITEM* item = nullptr);
  void RenameFolder(QV_TVITEM* item = nullptr);
  /// Once the user has agreed. A folder with anything in it stays.
  void DeleteFolder(QV_TVITEM* item = nullptr);

 private:
  bool FindItem(QV_TVITEM*& item) const;

  JOV_ControlTree& m_Tree;
  JOV_Dialog* m_pOwner;
  GetFolder m_GetFolder;
  FolderChanged m_FolderChanged;
};
