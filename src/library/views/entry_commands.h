#pragma once

#include "library/data/manager.h"

class JOV_Dialog;
class Workspace;

/// What the user does to the files of a library. Each asks what it has to, tells what went wrong,
/// and has the library look at the disk again.
class LibraryFileCommands {
 public:
  LibraryFileCommands(Workspace& workspace, LibraryKind kind, JOV_Dialog* owner);

  /// Copies them, under other names where theirs are taken, links folders and unpacks archives of
  /// designs. Answers the last copy; empty for none.
  JOV_Path AddFiles(const std::vector<JOV_Path>& files, const JOV_Path& folder);
  JOV_Path ChooseFiles(const JOV_Path& folder);
  /// Answers the link.
  JOV_Path LinkFolder(const JOV_Path& source, const JOV_Path& folder);
  JOV_Path ChooseFolderToLink(const JOV_Path& folder);
  /// Only the link goes.
  void Unlink(const JOV_Path& link);

  void ToggleFavorite(const JOV_VektFileEntry& entry);
  void EditTags(const JOV_VektFileEntry& entry);
  /// These two answer where the file is now, or nothing when it has stayed.
  JOV_Path ChooseMoveFolder(const JOV_VektFileEntry& entry);
  JOV_Path OnMoveFolderChosen(const JOV_VektFileEntry& entry, const JOV_Path& folder);
  /// To be called with the new path of a file or folder that is moved: the projects in it that are
  /// open follow their files.
  std::function<void(const JOV_Path& moved)> HoldProjects(const JOV_Path& place);
  void MoveToTrash(const JOV_VektFileEntry& entry);
  void ShowInstructions(const JOV_VektFileEntry& entry);

 private:
  void Mark(LibraryMarks::Table table, const JOV_VektFileEntry& entry, const std::string& value);

  Workspace& m_Workspace;
  JOV_VektMyLibraryManager& m_Library;
  JOV_Dialog* const m_pOwner;
};
