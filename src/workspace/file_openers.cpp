/*
 * Opens files that come from outside, each through the first FileOpenerRow that takes it, and lays
 * out what they import on the page. OpenFiles picks the openers and OpenSideBySide calls them one
 * after the other, learning what each did from the page's change number and selection. FileNotes
 * gathers messages meanwhile, so several files end in one report.
 */
#include "workspace/file_openers.h"

#include <algorithm>

#include "document/data.h"
#include "document/pages/page.h"
#include "geometry/units.h"
#include "ui/dialogs/message_box.h"
#include "workspace/undo/undo_manager.h"
#include "workspace/undo_scope.h"
#include "workspace/workspace.h"
#include "workspace/workspace_window.h"

namespace {

constexpr unsigned kImportText = 1013;
constexpr double kGap = 0.1;  // inches

JOV_Rect<double> GetShownBounds(const JOV_VektObject& object) {
  if (object.IsHiddenWithChildren()) return {};
  // A layer is measured child by child so that its hidden children don't count.
  if (!object.IsLayer()) return object.GetBounds();
  JOV_Rect<double> box;
  for (const auto& child : object.GetChildren()) box = Unite(box, GetShownBounds(*child));
  return box;
}

}  // namespace

JOV_Rect<double> GetImportedRoom(const std::vector<JOV_VektObject*>& objects) {
  JOV_Rect<double> box;
  for (const JOV_VektObject* object : objects) box = Unite(box, GetShownBounds(*object));
  if (box == JOV_Rect<double>()) box = JOV_VektObject::GetBoundsOfObjects(objects);
  return box / kDocumentUnitsPerInch;
}

void FileNotes::Tell(const JOV_Path& file, unsigned titleId, const JOV_String& text, bool bError) {
  m_Report.Add(file.GetFileName(), titleId, text, bError);
  if (!m_bHeld) ShowHeld();
}

void FileNotes::ShowHeld() {
  m_bHeld = false;
  m_Report.Show(m_Workspace.GetOwner(), kImportText);
}

void OpenSideBySide(
    Workspace& workspace, const std::vector<JOV_Path>& files,
    std::optional<JOV_Point<double>> point,
    const std::function<void(const JOV_Path&, std::optional<JOV_Point<double>> point)>& open) {
  FileNotes& notes = workspace.Get<FileNotes>();
  if (files.size() > 1) notes.Hold();
  if (JOV_UndoManager_Vekt* history = workspace.GetUndoManager()) history->EndRun();
  std::optional<UndoScope> step;
  // What the files before have put onto this page, and the room that it takes up.
  std::vector<int64_t> added;
  std::optional<JOV_Rect<double>> placed;
  for (const JOV_Path& file : files) {
    // A single file gets no step from here. After a change of page the next file begins a new one.
    if (files.size() > 1 && !step) step.emplace(workspace, kImportText);
    const JOV_VektPage* before = workspace.GetCurrentPage();
    const int64_t change = before ? before->GetRoot().GetChangeNumber() : 0;
    open(file, point);
    JOV_VektPage* page = workspace.GetCurrentPage();
    // The opener went to another page, so the step ends, and positions and ids that belong to the
    // old page are dropped.
    if (page != before) {
      if (step) step->Commit(UndoScope::kJoinPrevious);
      step.reset();
      added.clear();
      point.reset();
      placed.reset();
    }
    if (page && page->GetRoot().GetChangeNumber() != change && !page->GetSelection().IsEmpty()) {
      JOV_Rect<double> box = GetImportedRoom(page->GetSelection().GetObjects());
      const JOV_Rect<double> area = workspace.GetCurrentData()->GetCutAreaOriented();
      // Past the mat's right edge the objects go below the rest. With a mat from 0 to 12, and 0 to
      // 8 taken down to 5, a box 6 wide that was opened at 8.1 moves to 0 across and 5.1 down. One
      // wider than the mat starts at the mat's left edge.
      if (placed && box.right > area.right) {
        const double left = std::max(std::min(placed->left, area.right - box.Width()), area.left);
        const JOV_Point<double> way{left - box.left, placed->bottom + kGap - box.top};
        page->GetSelection().Move(way.x, way.y);
        box = box.Moved(way.x, way.y);
      }
      placed = placed ? Unite(*placed, box) : box;
      // Where the next file's opener is asked to put its objects.
      point = {box.right + kGap, box.top};
      // A project opens with what was selected when it was saved.
      if (page == before || workspace.GetUndoManager()->IsModified()) {
        std::ranges::copy(page->GetSelection().GetIds(), std::back_inserter(added));
        page->GetSelection().SelectIds(added);
      }
    }
    if (notes.AreCancelled()) break;
  }
  if (step) step->Commit(UndoScope::kJoinPrevious);
  if (files.size() > 1) notes.ShowHeld();
}

void OpenFiles(Workspace& workspace, const std::vector<JOV_Path>& files,
               std::optional<JOV_Point<double>> point) {
  workspace.GetWindow().EndToolAction();
  // Only the first file that nobody takes is named in the message.
  std::string unknown;
  OpenSideBySide(workspace, files, point, [&](const JOV_Path& file, auto place) {
    const auto& openers = FileOpenerRow::GetAll();
    const auto opener =
        std::ranges::find_if(openers, [&](const auto& row) { return row.takes(file); });
    if (opener != openers.end())
      opener->open(workspace, file, place);
    else if (unknown.empty())
      unknown = file.GetFileName();
  });
  if (!unknown.empty()) JOV_MessageBox(workspace.GetOwner(), 1088, 1089, unknown.c_str());
}
