#include "editing/tools/drawing/new_shape.h"

#include <algorithm>

#include "document/objects/object.h"
#include "workspace/settings/app_settings.h"
#include "workspace/undo_scope.h"
#include "workspace/workspace.h"

JOV_VektStrokeDash& GetDefaultLineStyle(Workspace& workspace) {
  struct DefaultLineStyle {
    JOV_VektStrokeDash style;
  };
  return workspace.Get<DefaultLineStyle>().style;
}

void ApplyNewLook(Workspace& workspace, JOV_VektObject& shape, NewShapeLook look) {
  if (look == NewShapeLook::kArea) {
    workspace.GetDefaultAppearance().ApplyTo(shape);
  } else {
    workspace.GetDefaultAppearance().ApplyStrokeTo(shape);
    shape.SetFillType(FillType::kNone);
  }
  // What is cut has to be seen, and the fill of an open path may be nothing.
  const bool isArea = shape.HasFill() &&
                      std::ranges::all_of(shape.GetOwnPaths().GetPaths(), &JOV_VektPath::IsClosed);
  if (!isArea && !shape.HasStroke()) shape.SetStrokeType(StrokeType::kColor);
  // Without a stroke dashes wouldn't be seen, but cut all the same.
  shape.SetDashSettings(shape.HasStroke() ? &GetDefaultLineStyle(workspace) : nullptr);
}

JOV_VektObject* AddNewShape(Workspace& workspace, unsigned undoText,
                            std::unique_ptr<JOV_VektObject> shape, NewShapeLook look) {
  if (!shape || shape->GetNodeCount() < 2) return nullptr;
  ApplyNewLook(workspace, *shape, look);
  shape->SetKeepAspectRatio(workspace.GetSettings().keep_proportions_by_default);
  UndoScope step(workspace, undoText);
  JOV_VektObject* added = workspace.AddObjectToPage(std::move(shape));
  step.Commit();
  return added;
}
