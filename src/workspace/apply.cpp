#include "workspace/apply.h"

#include <algorithm>

#include "document/objects/artwork.h"
#include "document/pages/page.h"
#include "document/paths/path_polygons.h"
#include "document/text/text_on_path.h"
#include "geometry/plane.h"
#include "ui/dialogs/message_box.h"
#include "ui/dialogs/progress_hud.h"
#include "workspace/undo_scope.h"
#include "workspace/workspace.h"
#include "workspace/workspace_window.h"

namespace {

using Objects = std::vector<JOV_VektObject*>;

bool FitsPage(const ObjectChange& change, const JOV_VektObjectRoot& root) {
  const auto isThere = [&root](const auto& part) {
    return root.FindById(part.sourceId) != nullptr;
  };
  return std::ranges::all_of(change.replacements, isThere) &&
         std::ranges::all_of(change.moves, isThere) &&
         std::ranges::all_of(change.additions, [&](const ObjectChange::Addition& addition) {
           return addition.place == ObjectChange::kOnTop || isThere(addition);
         });
}

/// What is made of a source is marked by its colour in the layers panel.
void InsertBeside(const JOV_VektObject& source, bool above, ObjectChange::Objects& objects,
                  std::vector<int64_t>& made) {
  if (objects.empty()) return;
  int index = source.GetIndexInParent() + (above ? 1 : 0);
  for (auto& object : objects) {
    object->SetLayerColorRecursive(source.GetLayerColor());
    if (const JOV_VektObject* inserted =
            source.GetParent()->InsertChild(std::move(object), index++))
      made.push_back(inserted->GetObjectId());
  }
}

bool IsOnePath(const ObjectChange::Objects& objects) {
  return objects.size() == 1 && objects[0]->GetKind() == JOV_VektObject::kShape &&
         objects[0]->GetPathCount() == 1;
}

bool IsOneArea(const ObjectChange::Objects& objects) {
  return objects.size() == 1 && (objects[0]->IsContainer() || !GetShownArea(*objects[0]).empty());
}

void AddSources(JOV_VektObject& object, Objects& sources) {
  if (!object.IsLayer()) return sources.push_back(&object);
  for (const auto& child : object.GetChildren())
    if (!child->IsHiddenWithChildren() && !child->IsLocked()) AddSources(*child, sources);
}

/// The outermost clip around a source that would hide what its result has taken from outside.
JOV_VektObject* FindClipToLeave(JOV_VektObject& source, const ObjectChange::Objects& result,
                                const Objects& usedUp) {
  // What was only trimmed by another shape stays clipped.
  const JOV_Rect<double> reach = Grown(Unite(source.GetBounds(), source.GetOutputBounds()), 1);
  const auto isTrimmed = [&reach](const auto& part) { return reach.Contains(part->GetBounds()); };
  if (std::ranges::all_of(result, isTrimmed)) return nullptr;
  JOV_VektObject* found = nullptr;
  for (JOV_VektObject* around = &source; (around = around->GetParent());) {
    const auto isInside = [around](const JOV_VektObject* object) {
      while (object && object != around) object = object->GetParent();
      return object != nullptr;
    };
    if (GetClipFrame(*around) && !std::ranges::all_of(usedUp, isInside)) found = around;
  }
  return found;
}

}  // namespace

std::optional<std::vector<int64_t>> ApplyToPage(JOV_VektObjectRoot& root, ObjectChange change) {
  if (!FitsPage(change, root)) return std::nullopt;
  for (const ObjectChange::Move& move : change.moves)
    if (!root.FindById(move.sourceId)->TransformPaths(move.matrix)) return std::nullopt;

  std::vector<int64_t> made;
  for (ObjectChange::Addition& addition : change.additions) {
    const JOV_VektObject* source = root.FindById(addition.sourceId);
    if (addition.place != ObjectChange::kOnTop) {
      InsertBeside(GetWhole(*source), addition.place == ObjectChange::kAboveSource,
                   addition.objects, made);
      continue;
    }
    JOV_VektObject& layer = source && source->GetLayer() ? *source->GetLayer() : root;
    for (auto& object : addition.objects)
      if (const JOV_VektObject* added = layer.AddChild(std::move(object)))
        made.push_back(added->GetObjectId());
  }

  Objects usedUp;
  for (const ObjectChange::Replacement& replacement : change.replacements)
    if (replacement.objects.empty()) usedUp.push_back(root.FindById(replacement.sourceId));
  const bool usesUp = !usedUp.empty();
  Objects replaced, deleted;
  for (ObjectChange::Replacement& replacement : change.replacements) {
    JOV_VektObject* source = root.FindById(replacement.sourceId);
    // A text's line may get another course, and a frame another area. Whatever else is made of one
    // that is picked is a copy: without it the text would go, and the next object would be the
    // frame. Nobody wants the copy of a frame that is neither seen nor cut.
    if ((IsTextGuide(*source) && (usesUp || !IsOnePath(replacement.objects))) ||
        (IsClipFrame(*source) && (usesUp || !IsOneArea(replacement.objects)))) {
      if (IsTextGuide(*source) || IsCutFrame(*source))
        InsertBeside(GetWhole(*source), true, replacement.objects, made);
      continue;
    }
    JOV_VektObject* clip = usesUp ? FindClipToLeave(*source, replacement.objects, usedUp) : nullptr;
    (replacement.objects.empty() || clip ? deleted : replaced).push_back(source);
    InsertBeside(clip ? *clip : *source, true, replacement.objects, made);
  }
  const auto removed = JOV_VektObject::RemoveFromParents(replaced);
  TakeOut(GetWholes(std::move(deleted)));
  return made;
}

bool Apply(Workspace& workspace, unsigned textId, ObjectChange change) {
  JOV_VektPage* page = workspace.GetCurrentPage();
  if (!page || change.IsEmpty()) return false;
  UndoScope step(workspace, textId);
  for (const ObjectChange::Addition& addition : change.additions)
    if (addition.place == ObjectChange::kOnTop)
      for (const auto& object : addition.objects)
        object->SetLayerColorRecursive(page->NextLayerColor());
  // What is made of a part of the selection joins the rest of it.
  const bool joins = std::ranges::any_of(change.replacements, [page](const auto& replacement) {
    const JOV_VektObject* source = page->FindObjectById(replacement.sourceId);
    return source && source->IsSelected();
  });
  const auto made = ApplyToPage(page->GetRoot(), std::move(change));
  if (!made) return false;
  if (!made->empty() && !joins) page->ClearSelection();
  for (const int64_t id : *made) page->GetSelection().Add(page->FindObjectById(id));
  return step.Commit();
}

bool Apply(Workspace& workspace, unsigned textId, OperationResult result) {
  if (!result.IsRefused()) {
    const bool isDone = Apply(workspace, textId, std::move(result.change));
    if (isDone && result.note)
      workspace.GetWindow().SetStatusText(JOV_String(unsigned(result.note)));
    return isDone;
  }
  const JOV_String reason{unsigned(result.refusal)};
  if (JOV_Dialog* owner = workspace.GetOwner())
    JOV_MessageBoxOptions(owner, JOV_MessageBoxOptions::kOk | JOV_MessageBoxOptions::kNotice)
        .Show(JOV_String(textId), "%s", reason.GetString());
  else
    workspace.GetWindow().SetStatusText(reason);
  return false;
}

Objects GetSelectedSources(const Workspace& workspace) {
  Objects sources;
  if (const JOV_VektSelection* selection = workspace.GetSelection())
    for (JOV_VektObject* object : selection->GetObjectsInTreeOrder()) AddSources(*object, sources);
  if (sources.size() > 1) sources = GetWholes(std::move(sources));
  return sources;
}

bool RunOperation(Workspace& workspace, unsigned textId, Sources sources,
                  const Operation& operation) {
  if (!workspace.GetCurrentPage()) return false;
  if (!workspace.GetOwner()) return Apply(workspace, textId, operation(sources, Cancel()));

  ObjectChange::Objects clones;
  std::vector<const JOV_VektObject*> cloned;
  for (const JOV_VektObject* source : sources)
    cloned.push_back(clones.emplace_back(source->Clone(true)).get());

  // The program goes on being served meanwhile, and the result fits only the page as it is now.
  const auto getPageState = [&workspace] {
    const JOV_VektPage* page = workspace.GetCurrentPage();
    return std::pair(page, page ? page->GetRoot().GetChangeNumber() : 0);
  };
  const auto before = getPageState();
  OperationResult result;
  const auto work = [&](const Cancel& cancel) { result = operation(cloned, cancel); };
  return WaitFor(workspace.GetOwner(), JOV_String(textId), work) && getPageState() == before &&
         Apply(workspace, textId, std::move(result));
}

bool RunOnSelection(Workspace& workspace, unsigned textId, const Operation& operation) {
  const Objects sources = GetSelectedSources(workspace);
  return !sources.empty() && RunOperation(workspace, textId, sources, operation);
}
