#pragma once

#include "library/data/manager.h"

/// The program's libraries with their folders: `workspace.Get<Libraries>()`. None is looked at
/// before it is asked for.
class Libraries {
 public:
  JOV_VektMyLibraryManager& Get(LibraryKind kind);
  /// Where what the user adds goes, unless a folder is chosen.
  static JOV_Path GetUserFolder(LibraryKind kind);
  /// After the user has chosen another library or artwork folder.
  void FollowSettings();

 private:
  std::map<LibraryKind, JOV_VektMyLibraryManager> m_Managers;
};
