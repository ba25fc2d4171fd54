/*
 * Cuts along a dragged line, in three stages under one undo scope. Welds that the line would
 * change are converted first, then the objects along the line are cut, and at last the groups
 * around the pieces are turned into layers. The pieces are found through the selection, which is
 * therefore cleared before the cut and read right after it.
 */
#include "document/pages/page.h"
#include "editing/operations/grouping.h"
#include "editing/operations/knife.h"
#include "editing/operations/marked_welds.h"
#include "editing/tools/drag_tool.h"
#include "workspace/apply.h"
#include "workspace/tools/tool_table.h"
#include "workspace/undo_scope.h"
#include "workspace/workspace.h"

namespace {

enum Texts : unsigned { kName = 1261, kTip = 2175, kStep = 4092, kStatus = 136060 };

/// Cuts the outlines that a line crosses.
class JOV_VektToolUI_Cut : public LineTool {
 public:
  using LineTool::LineTool;

 private:
  uint32_t GetLineColor() const override { return 0x0000FF; }

  void Finish(const ToolDrag& line) override {
    if (IsClick(line)) return;
    UndoScope step(m_Workspace, kStep);
    const auto cut = [&line](Sources sources) {
      return JOV_VektObjectUtilsKnife::Cut(sources, line.from, line.to);
    };
    Apply(m_Workspace, kStep,
          MakeMarkedWelds(GetPage().GetRoot(), [&cut](const JOV_VektObject& weld) {
            return !cut(ObjectList{&weld}).change.IsEmpty();
          }));
    GetPage().ClearSelection();
    Apply(m_Workspace, kStep, cut(FindObjectsAlong(line)));
    // The groups around the pieces become layers, or the pieces couldn't be pulled apart.
    const JOV_VektSelection::Objects made = GetPage().GetSelection().GetObjects();
    GetPage().ClearSelection();
    // Climbs from each piece to the root. The walk goes on from what ReplaceByLayer returns, since
    // the group has been replaced by it. A layer met again from another piece is no kGroup any
    // more and is passed over.
    for (JOV_VektObject* object : made)
      for (; object; object = object->GetParent())
        if (object->GetKind() == JOV_VektObject::kGroup && CanUngroup(*object))
          object = ReplaceByLayer(*object);
    step.Commit();
  }
};

const ToolRow s_tool({.id = ToolId::kCut,
                      .make = Make<JOV_VektToolUI_Cut>,
                      .statusText = kStatus,
                      .button = 'bKnf',
                      .icon = "tool_knife32",
                      .nameText = kName,
                      .tipText = kTip});

}  // namespace
