#pragma once

#include <vector>

#include "foundation/files/path.h"
#include "ui/dialogs/file_dialog.h"

class JOV_VektData;
class Workspace;

// Opening, saving and closing projects, with all that the user is asked and told on the way. They
// answer false when it wasn't done.

enum OpenFlags : unsigned {
  /// It comes untitled and changed, and the file goes once the document is safe.
  kOpenRecovered = 0x1,
};
/// Whatever its name.
bool IsProject(const JOV_Path& path);
/// A project that is open already comes to the front.
bool OpenDocument(Workspace& workspace, const JOV_Path& path, unsigned flags = 0);
/// Adds its pages to the current document as one undo step; without a document it is opened.
bool ImportFileAsProject(Workspace& workspace, const JOV_Path& path);

// Of the current document.
bool OnSave(Workspace& workspace);
bool OnSaveAs(Workspace& workspace);
bool SaveDocument(Workspace& workspace, const JOV_Path& path);
/// Asks first when it has unsaved changes.
bool OnCloseProject(Workspace& workspace);
/// Asks about one after the other that has unsaved changes, and closes none: who cancels at the
/// last still has the first.
bool AskToSaveAll(Workspace& workspace);
/// Without a question.
void CloseAll(Workspace& workspace);
bool OnCloseAllProjects(Workspace& workspace);

/// The newest first. All running copies of the program share them.
std::vector<JOV_Path> GetRecentProjects();
void ClearRecentProjects();

/// Asks for projects to open, and shows the picture of the one under the choice.
class JOV_VektOpenDravoDialog : public JOV_FileOpenDialog {
 public:
  JOV_VektOpenDravoDialog();
  bool DrawPreview(const JOV_Path& path, JOV_GfxContext2d& context) const override;
};

/// What to save a project or export its current page as: beside its file or, without one, under a
/// free name by its title, where its file lay or else in the folder.
JOV_Path SuggestFile(const JOV_VektData& data, const std::string& extension,
                     const JOV_Path& folder = {});
