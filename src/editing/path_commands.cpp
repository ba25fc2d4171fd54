/*
 * Binds menu codes to handlers that change the selected outlines, with a test for when each
 * command is enabled. Combining shapes goes through RunOnSelection, which hands the operation a
 * way to cancel; quick operations run directly through AtOnce, and edits of single paths or nodes
 * go through EachPath. Handlers that make several changes hold them in one UndoScope, so that they
 * are undone together. Some handlers rely on their enabling test, such as a selection that isn't
 * empty.
 */
#include "document/objects/artwork.h"
#include "document/operations/boolean.h"
#include "document/operations/break_apart.h"
#include "document/operations/common_place.h"
#include "document/operations/convert.h"
#include "document/operations/join.h"
#include "document/pages/page.h"
#include "document/pages/selection.h"
#include "document/paths/path_polygons.h"
#include "document/text/glyph.h"
#include "editing/operations/marked_welds.h"
#include "editing/operations/split_path.h"
#include "editing/operations/stroke_outline.h"
#include "editing/tools/nodes/node_selection.h"
#include "geometry/plane.h"
#include "geometry/units.h"
#include "workspace/apply.h"
#include "workspace/selection_summary.h"
#include "workspace/settings/app_settings.h"
#include "workspace/tables/command_table.h"
#include "workspace/undo_scope.h"
#include "workspace/workspace.h"

// The commands of the Path and Object menus that work on outlines and need no dialog.

namespace {

enum UndoTexts {
  kBreakApart = 4007,
  kMerge = 4008,
  kWeld = 4017,
  kIntersect = 4018,
  kExclude = 4019,
  kFrontMinusBack = 4020,
  kBackMinusFront = 4021,
  kReverse = 4022,
  kClose = 4023,
  kSplit = 4024,
  kConvert = 4036,
  kCornerNodes = 4038,
  kCuspNodes = 4039,
  kSmoothNodes = 4040,
  kSymmetricNodes = 4041,
  kJoin = 4086,
  kStrokeToPath = 102007,
  kRemoveEffects = 102008,
  kUnjoin = 125000,
};

using Handler = std::function<void(Workspace&)>;

using Combine = OperationResult (*)(Sources, const BooleanSettings&, const Cancel&);

// A tolerance of 0 stands for automatic simplifying being off; otherwise the setting counts
// hundredths, so 5 gives 0.05. The settings are captured by value, because the operation may run
// after this function has returned.
void RunCombine(Workspace& workspace, unsigned textId, Combine run, int64_t anchorId = 0) {
  const JOV_VektAppSettings& app = workspace.GetSettings();
  const BooleanSettings settings{
      .fTolerance = app.auto_simplify ? app.auto_simplify_thresh / 100.0 : 0,
      .nAnchorId = anchorId};
  RunOnSelection(workspace, textId, [=](Sources sources, const Cancel& cancel) {
    return run(sources, settings, cancel);
  });
}

Handler Combining(unsigned textId, Combine run) {
  return [=](Workspace& workspace) { RunCombine(workspace, textId, run); };
}

void OnWeld(Workspace& workspace) {
  using namespace JOV_VektObjectUtilsBoolOp;
  const ObjectList sources = GetWorkedAlike(GetSelectedSources(workspace));
  const JOV_VektSelection::Objects& chosen = workspace.GetSelection()->GetObjects();
  // A new shape joins the layer of the one that it is welded to.
  const auto wanted = std::ranges::find_if(chosen, [&sources](const JOV_VektObject* object) {
    // Only an object that takes part in the weld itself can name the layer, so the first chosen
    // one that is both in a layer and among the sources is looked for.
    return object->GetLayer() && std::ranges::find(sources, object) != sources.end();
  });
  // Falls back on the first chosen object, which must exist; CanWeld sees to that by asking for
  // more than one shape.
  const JOV_VektObject& place =
      FindCommonPlace(sources, wanted != chosen.end() ? **wanted : *chosen[0]);
  RunCombine(workspace, kWeld, Union, place.GetObjectId());
}

/// For what takes no longer than copying the objects for a worker would.
Handler AtOnce(unsigned textId, OperationResult (*run)(Sources)) {
  return
      [=](Workspace& workspace) { Apply(workspace, textId, run(GetSelectedSources(workspace))); };
}

// Marked welds are made real first, and only then is the selection read for unjoining, so that it
// includes their results. One step covers both changes.
void OnUnjoin(Workspace& workspace) {
  UndoScope step(workspace, kUnjoin);
  Apply(workspace, kUnjoin,
        MakeMarkedWelds(workspace.GetCurrentPage()->GetRoot(), &JOV_VektObject::IsSelected));
  Apply(workspace, kUnjoin, UnjoinPaths(GetSelectedSources(workspace)));
  step.Commit();
}

void OnSplit(Workspace& workspace) {
  UndoScope step(workspace, kSplit);
  JOV_VektPage& page = *workspace.GetCurrentPage();
  const JOV_VektNodeSelection nodes(page);
  // The places of the selected nodes are copied before any weld is made, because the new outlines
  // have nodes of their own. SelectNodesAt then marks those at the same places, and its answer
  // decides whether a selected weld is made at all.
  const auto isOpened = [places = nodes.GetPlaces()](JOV_VektObject& weld) {
    return weld.IsSelected() && JOV_VektNodeSelection::SelectNodesAt(weld, places);
  };
  Apply(workspace, kSplit, MakeMarkedWelds(page.GetRoot(), isOpened));
  // Asked for only after the welds are made, so that their new shapes are found too.
  std::vector<JOV_VektObject*> shapes = nodes.GetShapes();
  std::erase_if(shapes, [&](const JOV_VektObject* shape) {
    return OnlyServes(*shape) && !workspace.GetSelection()->Contains(shape);
  });
  OperationResult split = SplitPathObject(shapes);
  // A refused split also takes back the welds made above. The result still goes to Apply, and the
  // step is committed only if that returns true.
  if (split.IsRefused()) step.Restore();
  if (Apply(workspace, kSplit, std::move(split))) step.Commit();
}

/// A straight line would be cut there and back.
void CloseUnlessStraight(JOV_VektPath& path) {
  // The path stays open if all its points lie near the segment between its ends. With ends at (0,
  // 0) and (10, 0), a middle point at (5, 0) leaves it open, while one well off that line, such as
  // (5, 3), closes it. A path without points is left alone as well.
  const Polygon points = PathToPolyline(path);
  const auto isBetweenEnds = [&points](JOV_Point<double> point) {
    return GetPointSegmentDistance(point, points.front(), points.back()) < kRefitTolerance;
  };
  if (!std::ranges::all_of(points, isBetweenEnds)) path.Close();
}

/// Edits each path where it is. Letters get theirs from the font, and pictures keep their frames.
Handler EachPath(unsigned textId, std::function<void(JOV_VektPath&)> edit) {
  return [=](Workspace& workspace) {
    UndoScope step(workspace, textId);
    for (JOV_VektObject* source : GetSelectedSources(workspace))
      source->VisitLeaves([&](JOV_VektObject& leaf) {
        // Leaves in a clip frame are edited only if the source is in one itself. Selecting clipped
        // artwork therefore doesn't change the frame along with it.
        if (leaf.GetKind() != JOV_VektObject::kShape || !leaf.IsVisible() || leaf.IsLocked() ||
            IsInClipFrame(leaf) != IsInClipFrame(*source))
          return;
        for (const auto& path : leaf.GetOwnPaths().GetPaths()) edit(*path);
      });
    step.Commit();
  };
}

/// Between two lines a node may have a kind without the handles that belong to it.
bool HasHandles(const JOV_VektPath& path, size_t index) {
  // Looks at the entries before and after the node. In a closed path the first and last entries
  // are the same node, so with 7 entries both index 0 and index 6 look at 5 and 1. At the end of
  // an open path only the side that exists is asked. A handle that lies on its node doesn't count.
  // The path must have at least one node.
  const std::vector<JOV_VektPoint>& nodes = path.GetNodes();
  const size_t last = nodes.size() - 1;
  const bool isSeam = path.IsClosed() && (index == 0 || index == last);
  const size_t in = isSeam ? last : index, out = isSeam ? 0 : index;
  const auto isHandle = [&](size_t at) {
    return nodes[at].IsControlPoint() &&
           GetPointDistance(nodes[at].Position(), nodes[index].Position()) > kSamePoint;
  };
  return (in == 0 || isHandle(in - 1)) && (out == last || isHandle(out + 1));
}

Handler NodesTo(unsigned textId, JOV_VektPoint::Kind kind) {
  const Handler convert = EachPath(textId, [kind](JOV_VektPath& path) {
    // The count and the node are fetched anew in each round, as SetNodeType may change the list.
    // The reference isn't used after that call.
    for (size_t i = 0; i < path.GetNodeCount(); ++i) {
      const JOV_VektPoint& node = path.GetNodes()[i];
      // A corner is done once its kind matches. The other kinds must have their handles too, or
      // choosing the same kind again would do nothing for a node between two lines.
      const bool isDone =
          node.m_nKind == kind && (kind == JOV_VektPoint::kCorner || HasHandles(path, i));
      if (node.m_bSelected && !node.IsControlPoint() && !isDone) path.SetNodeType(i, kind);
    }
  });
  // The outer step encloses the one that EachPath opens, so that changes to the node selection and
  // to the nodes belong together. The selection must be dealt with first, because the conversion
  // goes by the selected flag of the nodes.
  return [=](Workspace& workspace) {
    UndoScope step(workspace, textId);
    JOV_VektNodeSelection nodes(*workspace.GetCurrentPage());
    nodes.ApplyStyles();
    nodes.DropHandle();  // it may lie on its node then
    convert(workspace);
    step.Commit();
  };
}

void OnStrokeToPath(Workspace& workspace) {
  RunOnSelection(workspace, kStrokeToPath, JOV_VektObjectUtilsStrokePath::OutlineAll);
}

void OnRemoveEffects(Workspace& workspace) {
  UndoScope step(workspace, kRemoveEffects);
  for (JOV_VektObject* source : GetSelectedSources(workspace)) source->RemoveAttachments();
  step.Commit();
}

bool CanWeld(Workspace& workspace) { return workspace.GetSelectionSummary().shapes > 1; }
// Exactly two, since a difference needs one front and one back object.
bool HasTwoSelected(Workspace& workspace) { return workspace.GetSelectionSummary().members == 2; }
bool HasPathsToMerge(Workspace& workspace) { return workspace.GetSelectionSummary().paths > 1; }
/// Also among other things: all is often converted before a file is passed on.
bool HasText(Workspace& workspace) {
  return std::ranges::any_of(GetLeaves(GetSelectedSources(workspace)),
                             [](const JOV_VektObject* leaf) { return AsGlyph(leaf); });
}
bool HasEffects(Workspace& workspace) {
  return HasSelection(workspace) &&
         std::ranges::any_of(GetSelectedSources(workspace), &JOV_VektObject::HasAttachments);
}

// AtOnce takes a pointer to a function of the sources alone, which this and the next two wrappers
// provide.
OperationResult Convert(Sources sources) { return JOV_VektObjectUtilsPath::MakeCompound(sources); }
OperationResult Break(Sources sources) {
  return JOV_VektObjectUtilsBreakApart::BreakApart(sources);
}
OperationResult Join(Sources sources) { return JoinOpenPathEnds(sources); }

using namespace JOV_VektObjectUtilsBoolOp;

// Two codes share the conversion and differ only in when they are enabled: one needs selected
// shapes, the other a letter somewhere in the selection.
const CommandRows kCommands{
    {'mNun', OnWeld, CanWeld},
    {'mNin', Combining(kIntersect, Intersection), HasTwoSelected},
    {'mNex', Combining(kExclude, Exclude), HasTwoSelected},
    {'mNab', Combining(kFrontMinusBack, FrontMinusBack), HasTwoSelected},
    {'mNba', Combining(kBackMinusFront, BackMinusFront), HasTwoSelected},
    {'mNrv', EachPath(kReverse, &JOV_VektPath::Reverse), HasShapesSelected},
    {'mNcl', EachPath(kClose, CloseUnlessStraight), HasShapesSelected},
    {'mNjn', AtOnce(kJoin, Join), HasShapesSelected},
    {'mNuj', OnUnjoin, HasShapesSelected},
    {'mNsp', OnSplit, HasShapesSelected},
    {'mN2p', OnStrokeToPath, HasShapesSelected},
    {'mO2P', AtOnce(kConvert, Convert), HasShapesSelected},
    {'mNtx', AtOnce(kConvert, Convert), HasText},
    {'mN2C', NodesTo(kCornerNodes, JOV_VektPoint::kCorner), HasShapesSelected},
    {'mN2P', NodesTo(kCuspNodes, JOV_VektPoint::kCusp), HasShapesSelected},
    {'mN2S', NodesTo(kSmoothNodes, JOV_VektPoint::kSmooth), HasShapesSelected},
    {'mN2E', NodesTo(kSymmetricNodes, JOV_VektPoint::kSymmetric), HasShapesSelected},
    {'mObb', AtOnce(kBreakApart, Break), HasShapesSelected},
    {'mOmg', AtOnce(kMerge, JOV_VektObjectUtilsMerge::Merge), HasPathsToMerge},
    {'mOrx', OnRemoveEffects, HasEffects},
};

}  // namespace
