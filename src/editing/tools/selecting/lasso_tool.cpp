/*
 * When the drag ends, the stroke is turned into a loop and the page's selection is built anew from
 * it; the row at the end enters the tool in the tool table.
 */
#include "document/pages/object_search.h"
#include "document/pages/page.h"
#include "editing/tools/drawing/stroke_tool.h"
#include "workspace/tools/overlay.h"
#include "workspace/tools/tool_table.h"
#include "workspace/workspace.h"

namespace {

enum Texts : unsigned { kTip = 2181, kStatus = 109000 };

/// Selects what lies in a loop, and with Shift also what the loop touches.
class JOV_VektToolUI_SelectLasso : public StrokeTool {
 public:
  using StrokeTool::StrokeTool;

 private:
  Look GetLook() const override { return {.color = overlay::kAccent}; }

  void Finish(const ToolDrag&) override {
    GetPage().ClearSelection();
    // A stroke that gives no closed path selects nothing, and as the old selection is already
    // gone, the page is then left without one.
    if (const JOV_VektPath lasso = GetStroke().ConvertToLoop(1 / m_Canvas.GetZoom());
        lasso.IsClosed())
      SelectInLasso(GetPage().GetRoot(), &GetPage().GetSelection(), lasso,
                    m_Canvas.GetModifiers() & kModifierShift ? kSearchTouched : 0u);
    // Sent without a loop too, since clearing has changed the selection.
    m_Workspace.Notify(Workspace::kSelection);
  }
};

const ToolRow s_tool({.id = ToolId::kSelectLasso,
                      .make = Make<JOV_VektToolUI_SelectLasso>,
                      .statusText = kStatus,
                      .button = 'bLas',
                      .icon = "tool_lasso32",
                      .nameText = kTip});

}  // namespace
