#pragma once

#include "library/views/entry_commands.h"
#include "library/views/thumb_view.h"
#include "ui/controls/button.h"
#include "ui/controls/search_box.h"
#include "ui/controls/segmented_view.h"
#include "ui/controls/static_text.h"
#include "ui/controls/tree.h"
#include "ui/dialog.h"

/// The pane in which the user looks through a library: folders, pictures and a search field. A
/// library has one at a time.
///
///     m_Browser.m_EventUse.Attach([this](const JOV_Path& file) { Place(file); });
///     m_Browser.Create(this, 'vLib');
class LibraryBrowser : public JOV_Dialog {
 public:
  LibraryBrowser(Workspace& workspace, LibraryKind kind);
  ~LibraryBrowser() override;

  /// The user has clicked an entry.
  JOT_Event<const JOV_Path&> m_EventUse;

  void Create(JOV_Dialog* parent = nullptr, long place = 0);
  /// While it is watched, what is changed outside the program shows within seconds.
  void Watch(bool bWatch);
  /// Goes to the folder, or to the file in its folder, as soon as the library has found it, and
  /// uses the file if asked to.
  void ShowPath(const JOV_Path& path, bool bUse = false);
  JOV_VektControlMyLibraryThumbView& GetView() { return m_View; }

 private:
  void InitControls() override;
  void UpdateControls() override;
  bool OnCommand(long id) override;
  void OnTimer(long id) override;
  void OnDropFile(const JOV_String& path) override;

  void FillTree();
  void ShowEntries();
  /// A folder's path, or the name of a list of marked entries.
  void GoTo(const std::string& place);
  /// Null for a list.
  const JOV_VektFileEntryFolder* GetFolder() const;
  /// Where what is added goes.
  JOV_Path GetTargetFolder() const;
  void ShowFolderMenu(const JOV_Control& control, long x, long y);
  void OnFolderCommand(long id);
  void ShowEntryMenu(JOV_Point<long> point);
  void OnEntryCommand(long id, const JOV_VektFileEntry& entry);

  JOV_VektMyLibraryManager& m_Library;
  const bool m_bChoosesOne;  // for a modal window: also that which has just come
  LibraryFileCommands m_Commands;
  std::map<std::string, QV_TVITEM*> m_Items;
  std::string m_sPlace;
  std::vector<JOV_Path> m_vDropped;  // together, until they are added
  std::string m_sWantedPath;
  bool m_bUsesWanted = false;
  bool m_bTreeInUse = false;  // a command holds one of its items

  JOV_ControlSearchBox m_Search{this, 'eFnd'};
  JOV_ControlSegmentedView m_Layout{this, 'sgVw'};
  JOV_ControlButton m_Add{this, 'bAdd'};
  JOV_ControlTree m_Tree{this, 'uTre'};
  JOV_ControlScrollView m_Scroll{this, 'uScr'};
  JOV_VektControlMyLibraryThumbView m_View{this, 'uThm', m_Library, !m_bChoosesOne};
};
