#pragma once

#include <functional>
#include <optional>
#include <vector>

#include "foundation/files/path.h"
#include "foundation/point.h"
#include "foundation/rect.h"
#include "foundation/string.h"
#include "foundation/table_row.h"
#include "ui/dialogs/file_report.h"

class JOV_VektObject;
class Workspace;

// Files that come from the desktop, dropped on the window or named on the command line, go to the
// first row that takes them. A row stands with the code that reads the files:
//
//     const FileOpenerRow kProjects({.takes = IsProjectFile, .open = OpenDroppedProject});

struct FileOpener {
  std::function<bool(const JOV_Path&)> takes;
  /// With the point of the page on which it was dropped, in inches. There may be no document: make
  /// one if the file needs it. Failures are the opener's to tell.
  std::function<void(Workspace&, const JOV_Path&, std::optional<JOV_Point<double>> point)> open;
  /// Rows with a lower number are asked first.
  int order = 0;
};

using FileOpenerRow = TableRow<FileOpener, &FileOpener::order>;

/// Puts a text that was dropped onto the page there: it begins below and right of the point.
using TextDropRow =
    TableRow<std::function<void(Workspace&, const std::string& text, JOV_Point<double> point)>>;

/// The place that imported objects take up, in inches. What a drawing hides may lie far away, and
/// counts only where nothing is seen.
JOV_Rect<double> GetImportedRoom(const std::vector<JOV_VektObject*>& objects);

/// What the user has to know about files. Of those that are opened together he is told in the end.
class FileNotes {
 public:
  explicit FileNotes(Workspace& workspace) : m_Workspace(workspace) {}

  /// The title's text has a place for the file's name.
  void Tell(const JOV_Path& file, unsigned titleId, const JOV_String& text, bool bError);
  /// From here on he isn't told before the notes are shown.
  void Hold() { m_bHeld = true, m_bCancelled = false; }
  bool AreHeld() const { return m_bHeld; }
  void ShowHeld();

  /// The user has cancelled the last file, and means those after it too.
  void SetCancelled(bool cancelled) { m_bCancelled = cancelled; }
  bool AreCancelled() const { return m_bCancelled; }

 private:
  Workspace& m_Workspace;
  FileReport m_Report;
  bool m_bHeld = false;
  bool m_bCancelled = false;
};

/// Has each file opened in its turn, beside what those before have put on its page, or below that
/// at the mat's edge. What comes onto a page is one undo step, and selected in the end.
void OpenSideBySide(
    Workspace& workspace, const std::vector<JOV_Path>& files,
    std::optional<JOV_Point<double>> point,
    const std::function<void(const JOV_Path&, std::optional<JOV_Point<double>> point)>& open);

/// Side by side from the point on; the user is told once of those that nobody takes.
void OpenFiles(Workspace& workspace, const std::vector<JOV_Path>& files,
               std::optional<JOV_Point<double>> point = {});
