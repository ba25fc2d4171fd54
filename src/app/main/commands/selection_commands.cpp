#include <algorithm>
#include <functional>
#include <ranges>

#include "document/objects/seen.h"
#include "document/pages/page.h"
#include "workspace/tables/command_table.h"
#include "workspace/tools/tool.h"
#include "workspace/workspace.h"

namespace {

bool IsInGroup(const JOV_VektObject* object) {
  while ((object = object->GetParent()))
    if (object->IsGroupKind() && !object->IsLayer()) return true;
  return false;
}

/// All that a click could select: a layer is entered, a group is one thing unless `entersGroup`.
void SelectMembers(JOV_VektSelection& selection, const JOV_VektObject& layer,
                   const std::function<bool(const JOV_VektObject&)>& entersGroup) {
  for (const auto& child : layer.GetChildren() | std::views::reverse) {
    if (OnlyServes(*child)) continue;
    const bool isEntered = child->IsLayer() || (child->IsGroupKind() && entersGroup(*child));
    isEntered ? SelectMembers(selection, *child, entersGroup) : selection.Add(child.get());
  }
}

/// Selects all that has the kind of fill or stroke that the selection has, and its value.
template <class Type, class Value>
void SelectSame(Workspace& workspace, Common (JOV_VektObject::*getType)(Type&) const,
                Common (JOV_VektObject::*getValue)(Value&) const) {
  JOV_VektSelection& selection = *workspace.GetSelection();
  Type type{};
  Value value{};
  if (selection.GetCommon(getType, type) != Common::kSame ||
      selection.GetCommon(getValue, value) != Common::kSame)
    return;
  const JOV_VektSelection::Objects before = selection.GetObjects();
  const bool isInGroup = std::ranges::any_of(before, IsInGroup);
  // Nobody sees the fill that a picture has as well, or the frame of a clip.
  const auto isSeen = [](const JOV_VektObject* object) {
    constexpr unsigned kFrames = std::same_as<Type, StrokeType> ? kWithCutFrames : kCollectAll;
    bool found = false;
    VisitSeen(*object, kFrames, [&found](const auto&) { found = true; });
    return found;
  };
  const bool isAnySeen = std::ranges::any_of(before, isSeen);
  // Of a group in several colours a part may be meant, but halves of a clip would slide apart.
  SelectMembers(selection, workspace.GetCurrentPage()->GetRoot(), [&](const JOV_VektObject& group) {
    Type ownType{};
    Value ownValue{};
    return isInGroup ||
           (isAnySeen && group.IsVisible() && group.GetClipType() == JOV_VektObject::kNoClip &&
            ((group.*getType)(ownType) == Common::kMixed ||
             (group.*getValue)(ownValue) == Common::kMixed));
  });
  selection.KeepSame(getType, type);
  selection.KeepSame(getValue, value);
  if (isAnySeen) selection.Keep([&](const JOV_VektObject& object) { return isSeen(&object); });
  for (JOV_VektObject* object : before) selection.Add(object);  // its group may have been dropped
  workspace.Notify(Workspace::kSelection);
}

void SelectSameFill(Workspace& workspace) {
  constexpr auto kType = &JOV_VektObject::GetFillType;
  FillType type = FillType::kMixed;
  workspace.GetSelection()->GetCommon(kType, type);
  if (type == FillType::kNone) SelectSame(workspace, kType, kType);
  if (type == FillType::kColor) SelectSame(workspace, kType, &JOV_VektObject::GetFillColor);
  if (type == FillType::kPattern) SelectSame(workspace, kType, &JOV_VektObject::GetPatternFill);
  if (type == FillType::kGradient) SelectSame(workspace, kType, &JOV_VektObject::GetGradient);
}

void SelectSameStroke(Workspace& workspace) {
  constexpr auto kType = &JOV_VektObject::GetStrokeType;
  StrokeType type = StrokeType::kMixed;
  workspace.GetSelection()->GetCommon(kType, type);
  if (type == StrokeType::kNone) SelectSame(workspace, kType, kType);
  if (type == StrokeType::kColor) SelectSame(workspace, kType, &JOV_VektObject::GetStrokeColor);
  if (type == StrokeType::kPen) SelectSame(workspace, kType, &JOV_VektObject::GetPen);
}

const CommandRows kCommands{
    {.code = 'mOxx', .run = DeleteSelection, .enabled = HasSelection},  // where no tool takes it
    {.code = 'mSsf', .run = SelectSameFill, .enabled = HasSelection},
    {.code = 'mSss', .run = SelectSameStroke, .enabled = HasSelection},
};

}  // namespace
