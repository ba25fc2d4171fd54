#include "editing/tools/drawing/new_shape.h"

#include <algorithm>

#include "document/objects/object.h"
#include "editing/text/ground.h"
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
  // White, as of art that lay on something dark, isn't seen on the mat, nor are pale lines, or
  // black ones where that is dark. Where a part is seen, it goes on with the white beside it, as
  // clouds do.
  const auto isFaint = [=](const JOV_Color& color) {
    const double light = color.GetLuminance();
    return isArea ? light > 0.99 : light > 0.85 || light < 0.02;
  };
  const JOV_VektAppearance& given = shape.GetAppearance();
  if (!IsNewLookChosen(workspace) &&
      (!isArea || (given.fillType == FillType::kColor && isFaint(given.fillColor))) &&
      (!shape.HasStroke() || isFaint(given.GetStrokeColor())))
    if (const std::optional<JOV_Color> color = FindColorOffGround(workspace, shape, 0.95)) {
      if (isArea) shape.SetFillColor(*color);
      shape.SetStrokeColor(*color);
    }
  // Without a stroke dashes wouldn't be seen, but cut all the same.
  shape.SetDashSettings(shape.HasStroke() ? &GetDefaultLineStyle(workspace) : nullptr);
}

JOV_VektObject* AddNewShape(Workspace& workspace, unsigned undoText,
                            std::unique_ptr<JOV_VektObject> shape, NewShapeLook look) {
  if (!shape || shape->GetNodeCount() < 2) return nullptr;
  shape->SetKeepAspectRatio(workspace.GetSettings().keep_proportions_by_default);
  UndoScope step(workspace, undoText);
  JOV_VektObject* added = workspace.AddObjectToPage(std::move(shape));
  ApplyNewLook(workspace, *added, look);
  step.Commit();
  return added;
}
