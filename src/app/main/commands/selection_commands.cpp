#include "document/pages/page.h"
#include "document/pictures/pattern_fill.h"
#include "workspace/tables/command_table.h"
#include "workspace/tools/tool.h"
#include "workspace/workspace.h"

namespace {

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
  workspace.GetCurrentPage()->SelectAll();
  selection.KeepSame(getType, type);
  selection.KeepSame(getValue, value);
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
