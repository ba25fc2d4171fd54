#pragma once

#include <vector>

#include "foundation/event.h"
#include "foundation/files/path.h"
#include "foundation/string.h"
#include "ui/dialogs/file_filter.h"

class JOV_Dialog;
class JOV_GfxContext2d;

struct JOV_FileDialogSettings {
  JOV_String strTitle;     // the window's; empty for the usual one
  JOV_String strPrompt;    // the main button's; empty for the usual one
  JOV_Path initialPath;    // where to begin: a folder, or the file whose name is suggested
  JOV_FileFilter filters;  // empty for any file
  bool bMultiple = false;  // several files may be opened at once
  bool bPreview = true;    // of the file under the choice; a folder's window has none
};

struct JOV_FileDialogResult {
  bool bChosen = false;
  std::vector<JOV_Path> vPaths;
  long nFilter = 0;  // the chosen format's place among the filters
};

/// Asks for files or a folder. The window shows a picture of the file under the choice and, with
/// filters, the list of formats.
///
///     JOV_FileSaveDialog dialog;
///     dialog.settings.filters.AddFilterFromString("*.svg");
///     dialog.settings.initialPath = "Untitled.svg";
///     if (dialog.DoModal(this)) Export(dialog.GetPath(), dialog.GetResult().nFilter);
///
/// A name typed without an extension that belongs to the format gets the format's own, and another
/// format exchanges it. Whether an existing file may be replaced is asked here, for the final name.
class JOV_FileDialog {
 public:
  virtual ~JOV_FileDialog();
  JOV_FileDialog(const JOV_FileDialog&) = delete;
  JOV_FileDialog& operator=(const JOV_FileDialog&) = delete;

  JOV_FileDialogSettings settings;

  /// True when the user has chosen something. `onClose` is called in any case once the window is
  /// gone, and may delete this object.
  virtual bool DoModal(JOV_Dialog* owner = nullptr, JOT_Delegate1<JOV_FileDialog*> onClose = {});

  const JOV_FileDialogResult& GetResult() const { return m_Result; }
  /// The first file chosen, or the folder; empty after a cancel.
  JOV_Path GetPath() const { return m_Result.bChosen ? m_Result.vPaths.front() : JOV_Path(); }

  /// Draws a picture of a file, to fit the context. False when there is none to show.
  virtual bool DrawPreview(const JOV_Path& path, JOV_GfxContext2d& context) const;

  /// Tells the user that a file can't be opened.
  static void ShowOpenError(const JOV_Path& path);

 protected:
  enum class Type { kSave, kOpen, kFolder };
  explicit JOV_FileDialog(Type type) : m_nType(type) {}

 private:
  class Window;

  Type m_nType;
  JOV_FileDialogResult m_Result;
};

class JOV_FileSaveDialog : public JOV_FileDialog {
 public:
  JOV_FileSaveDialog() : JOV_FileDialog(Type::kSave) {}
};

class JOV_FileOpenDialog : public JOV_FileDialog {
 public:
  JOV_FileOpenDialog() : JOV_FileDialog(Type::kOpen) {}
};

class JOV_FolderChooseDialog : public JOV_FileDialog {
 public:
  JOV_FolderChooseDialog() : JOV_FileDialog(Type::kFolder) {}
};
