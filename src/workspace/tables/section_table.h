#pragma once

#include <functional>
#include <memory>

#include "foundation/table_row.h"
#include "ui/dialog.h"
#include "workspace/subscription.h"
#include "workspace/tables/section_type.h"

class Workspace;

// A section of the side bar is a pane and a row in one file, and registers itself:
//
//     class StyleSection : public WorkspacePane {
//      public:
//       explicit StyleSection(Workspace& workspace)
//           : WorkspacePane(workspace, Workspace::kObjects | Workspace::kSelection) {}
//
//      private:
//       void UpdateControls() override;    // reads the selection
//       bool OnCommand(long id) override;  // changes it in an UndoScope
//     };
//
//     const SectionRow kRow({.type = SectionType::kStyle, .icon = "style", .title = kTextStyle,
//                            .form = "StyleSection", .make = Make<StyleSection>});

/// A pane that shows something of the workspace: UpdateControls is called whenever that has
/// changed. While the pane is hidden it only notes that it is stale.
class WorkspacePane : public JOV_Dialog {
 public:
  /// With the bits of Workspace::Changes that concern it.
  WorkspacePane(Workspace& workspace, unsigned changes);

  /// For whoever brings the pane into sight.
  void UpdateIfStale();

 protected:
  Workspace& GetWorkspace() const { return m_Workspace; }
  /// Within UpdateControls: what has changed since the last call, for panes that spare work.
  unsigned GetChanges() const { return m_nChanges ? m_nChanges : ~0u; }

 private:
  Workspace& m_Workspace;
  unsigned m_nChanges = 0;
  Subscription m_Subscription;
};

struct Section {
  SectionType type = SectionType::kDocument;
  const char* icon = "";  // the name of a picture
  unsigned title = 0;     // the id of a text
  const char* form = "";  // which the side bar loads with CreateChild
  std::function<std::unique_ptr<WorkspacePane>(Workspace&)> make;
};

using SectionRow = TableRow<Section, &Section::type>;
