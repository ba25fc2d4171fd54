/*
 * Turns a finished stroke into a shape and either cuts that shape out of what it touches or,
 * inverted, unites it with one outline. Finish first converts the welds that the cut would change,
 * then searches the page around the stroke, and then applies the cut or the join. Both changes lie
 * in one undo scope. The search has to follow the welds, as it must find the objects that are
 * there after their change.
 */
#include <ranges>

#include "document/operations/boolean.h"
#include "document/operations/results.h"
#include "document/operations/shape_clipper.h"
#include "document/pages/object_search.h"
#include "document/pages/page.h"
#include "editing/operations/marked_welds.h"
#include "editing/tools/drawing/stroke_tool.h"
#include "workspace/apply.h"
#include "workspace/tools/footer_section.h"
#include "workspace/tools/tool_table.h"
#include "workspace/undo_scope.h"
#include "workspace/workspace.h"

namespace {

using Settings = JOV_VektAppSettings;
using namespace JOV_VektShapeClipper;

enum Texts : unsigned {
  kRound = 1299,
  kSquare = 1300,
  kTip = 2180,
  kStep = 4089,
  kStatus = 109014
};

/// Adds a shape to the topmost outline that it touches, in the first source that has one; to one
/// that is cut rather than to one that isn't. All that is in one layer or group is one source.
ObjectChange JoinShapeWithObject(const JOV_VektObject& shape, JOV_VektSelection::Objects sources) {
  // Each object gives way to its topmost ancestor. unique drops only neighbours that are equal,
  // which is enough because the caller passes the objects in tree order: two from group A and one
  // from B give A, A, B and then A, B.
  std::ranges::transform(sources, sources.begin(), &JOV_VektObject::GetTopAncestor);
  sources.erase(std::ranges::unique(sources).begin(), sources.end());
  const ClipOperand area = ObjectToPolygons(shape);
  // Lives outside the loop because touched keeps pointers taken from these leaves, and they are
  // used until the rewriting is done.
  std::vector<SeenLeaves> seen;
  ObjectList touched;
  // Reversed, so that within a source the topmost leaf comes first. The boxes are compared before
  // the polygons are intersected, which spares that work for leaves far away; the intersection
  // then rules out those whose boxes alone meet.
  for (const JOV_VektObject* source : sources)
    for (const JOV_VektObject* leaf :
         seen.emplace_back(GetSeenLeaves(*source)) | std::views::reverse)
      if (leaf->GetOutputBounds().Touches(shape.GetBounds()) &&
          !CombineOperands(ObjectToPolygons(*leaf), area, kIntersection).IsEmpty())
        touched.push_back(leaf);
  if (touched.empty()) return {};
  // A leaf that can be cut wins even over one found earlier: if the first can't be cut and the
  // second can, the second is taken. If none can, the first one is.
  const auto cut = std::ranges::find_if(touched, &JOV_VektObject::CanBeCut);
  const int64_t id = (cut != touched.end() ? *cut : touched[0])->GetObjectId();
  return RewriteLeaves(sources, [&](const JOV_VektObject& leaf) -> Rewritten {
    if (leaf.GetObjectId() != id) return std::nullopt;
    return MakePart(leaf, UnionForOffset(ObjectList{&leaf, &shape}));
  });
}

/// Rubs out what its tip covers or, inverted, adds that to a shape.
class JOV_VektToolUI_Erase : public StrokeTool {
 public:
  using StrokeTool::StrokeTool;

 private:
  Look GetLook() const override {
    const Settings& settings = m_Workspace.GetSettings();
    return {settings.m_bEraseInverse ? std::optional(0u) : std::nullopt,
            {settings.erase_thick, settings.erase_shape == 1}};
  }

  void Finish(const ToolDrag&) override {
    // 1 / zoom is one pixel of the view in document units, so the outline is as fine as the zoom
    // at which it was drawn.
    const ObjectPointer stroke = GetStroke().ConvertToShape(GetLook().tip, 1 / m_Canvas.GetZoom());
    if (!stroke) return;
    const Settings& settings = m_Workspace.GetSettings();
    const auto rubOut = [&](Sources sources) {
      return JOV_VektObjectUtilsBoolOp::CutWithFirst(*stroke, sources,
                                                     {.bLinesOnly = !settings.erase_keep_closed});
    };
    UndoScope step(m_Workspace, kStep);
    // The cut is tried on one weld at a time and its result thrown away; what counts is whether it
    // would change anything. Welds that the stroke misses are thus left as they are. Joining, and
    // cutting with closed shapes kept, go without this.
    if (!settings.m_bEraseInverse && !settings.erase_keep_closed)
      Apply(m_Workspace, kStep,
            MakeMarkedWelds(GetPage().GetRoot(), [&rubOut](const JOV_VektObject& weld) {
              return !rubOut(ObjectList{&weld}).change.IsEmpty();
            }));
    JOV_VektSelection near;
    const ToolDrag box{stroke->GetPosition(), stroke->GetPosition() + stroke->GetSize()};
    SelectInBox(GetPage().GetRoot(), &near, box.GetRect(), kSearchTouched | kSearchNoImages);
    const JOV_VektSelection::Objects sources = near.GetObjectsInTreeOrder();
    Apply(m_Workspace, kStep,
          settings.m_bEraseInverse ? JoinShapeWithObject(*stroke, sources) : rubOut(sources));
    // The page ends up with nothing selected, whatever the cut or the join has left selected.
    GetPage().ClearSelection();
    step.Commit();
    m_Workspace.Notify(Workspace::kSelection);
  }
};

const ToolRow s_tool({.id = ToolId::kErase,
                      .make = Make<JOV_VektToolUI_Erase>,
                      .statusText = kStatus,
                      .button = 'bEra',
                      .icon = "tool_erase32",
                      .nameText = kTip});

const FooterSectionRow s_footer(
    {ToolId::kErase, "JOVNS_VektFooterSectionEraseViewController",
     MakeOptionsSection([](auto& fields, auto& settings) {
       fields.AddLength('eRad', settings.erase_thick, {0.002, 40, 0.05});
       fields.AddChoice('mShp', settings.erase_shape, {kRound, kSquare});
       fields.AddFlag('cCls', settings.erase_keep_closed);
       fields.AddFlag('cInv', settings.m_bEraseInverse);
     })});

}  // namespace
