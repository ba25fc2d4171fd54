/*
 * Shows the selected outlines as a list of path commands in inches, next to a preview that draws
 * the chosen one on top. When the dialog opens, it walks the selection down to its leaves and adds
 * one row and one stored command for each piece of path. Row number and index into the stored
 * commands are therefore the same, and a click in the list leads straight to the command to
 * highlight. The selection is only read.
 */
#include "document/pages/selection.h"
#include "document/paths/path_command.h"
#include "geometry/units.h"
#include "ui/controls/list_view.h"
#include "ui/dialog.h"
#include "workspace/preview/object_preview.h"
#include "workspace/tables/command_table.h"
#include "workspace/tools/overlay.h"
#include "workspace/workspace.h"

namespace {

enum Texts : unsigned { kColumnTitle = 109011 };

// Coordinates are turned from document units into inches, so a line that ends 1.5 inches across
// and 2 down reads "L (1.5000, 2.0000)". A curve lists its two control points before its end.
JOV_String Describe(const JOV_VektPathCommand& command, bool bCloses) {
  auto points = command.points;
  for (auto& point : points) point = point * (1 / kDocumentUnitsPerInch);
  const JOV_Point<double> end = command.GetEnd() * (1 / kDocumentUnitsPerInch);
  const char* closing = bCloses ? " close" : "";
  JOV_String text;
  if (command.type == JOV_VektPathCommand::kCubic)
    text.Format("C (%.04f, %.04f), (%.04f, %.04f), (%.04f, %.04f)%s", points[1].x, points[1].y,
                points[2].x, points[2].y, end.x, end.y, closing);
  else
    text.Format("%c (%.04f, %.04f)%s", command.type == JOV_VektPathCommand::kMove ? 'M' : 'L',
                end.x, end.y, closing);
  return text;
}

class CommandPreview : public JOV_VektControlObjectPreview {
 public:
  using JOV_VektControlObjectPreview::JOV_VektControlObjectPreview;

  // Keeps its own copy of the command, which stays drawn until another one replaces it.
  void Highlight(const JOV_VektPathCommand& command) {
    m_Command = command;
    Redraw();
  }

 private:
  void DrawOverlay(JOV_GfxContext2d& context) override {
    // Nothing is highlighted until a row has been chosen.
    if (!m_Command) return;
    // In pixels, so that line and marks have one size at every zoom.
    JOV_VektPathCommand shown = *m_Command;
    // The points are converted here, so the context's own zoom must be off while drawing, or they
    // would be scaled twice. Save and Restore give the caller its zoom back.
    for (auto& point : shown.points) point = GetView().DocumentToView(point);
    context.Save();
    context.SetZoomFactor(1);
    context.SetColor(overlay::kAccent);
    context.SetLineWidth(3);
    shown.Draw(context);
    context.Restore();
  }

  std::optional<JOV_VektPathCommand> m_Command;
};

/// Lists the lines and curves of the selected outlines, and shows where each of them lies.
class JOV_VektPathDetailDialog : public JOV_Dialog {
 public:
  // Only a reference is kept, so the selection has to outlive the dialog. OnPathDetails sees to
  // that by running it modally.
  explicit JOV_VektPathDetailDialog(const JOV_VektSelection& selection) : m_Selection(selection) {}

 private:
  void InitControls() override {
    m_Preview.SetLook(CommandPreview::Look::Outlines(true));
    m_Preview.EnableZoom(true);
    m_Preview.SetObjects(m_Selection.GetObjects());
    m_List.AppendColumn({.strTitle = JOV_String(kColumnTitle), .nWidth = 400});
    for (const JOV_VektObject* object : m_Selection.GetObjects())
      object->VisitLeaves([this](const JOV_VektObject& leaf) {
        for (const auto& path : leaf.GetOwnPaths().GetPaths()) AddRows(*path);
      });
    // A negative row means that none is selected; the last highlight then stays.
    m_List.m_EventSelChanged.Attach([this](long row) {
      if (row >= 0) m_Preview.Highlight(m_vCommands[size_t(row)]);
    });
  }

  void AddRows(const JOV_VektPath& path) {
    const std::vector<JOV_VektPathCommand> commands = path.BuildCommands();
    for (const JOV_VektPathCommand& command : commands) {
      // The last command is recognised by its address, not its value, so an equal one earlier in
      // the path isn't marked as closing. This needs the loop to go by reference.
      m_List.AppendItem({Describe(command, path.IsClosed() && &command == &commands.back())});
      m_vCommands.push_back(command);
    }
  }

  const JOV_VektSelection& m_Selection;
  std::vector<JOV_VektPathCommand> m_vCommands;
  CommandPreview m_Preview{this, 'uPrv'};
  JOV_ControlListView m_List{this, 'lvFl'};
};

void OnPathDetails(Workspace& workspace) {
  JOV_VektPathDetailDialog(*workspace.GetSelection())
      .DoModal("JOVNS_VektPathDetailsWindowController", workspace.GetOwner());
}

const CommandRows kCommands{{'mNdt', OnPathDetails, HasShapesSelected}};

}  // namespace
