/*
 * Holds what generators of codes share: the size fields with the choice of a place, and the step
 * from an area to a finished shape. AddCodeBoxFields keeps the box's corner up to date, and
 * AddCode later reads it.
 */
#include "effects/generators/generator_dialog.h"

#include "document/objects/shape.h"
#include "document/paths/path_polygons.h"
#include "editing/commands/placing.h"
#include "geometry/units.h"
#include "workspace/workspace.h"

namespace {
constexpr double kSmallest = 0.1, kLargest = 99999;
}  // namespace

void AddCodeBoxFields(FxFields& fields, CodeBox& box, Workspace& workspace) {
  // Runs once at the start and after every change of size, since a larger box may need another
  // place. Box and workspace are held by reference and must outlive the fields.
  const auto place = [&box, &workspace] {
    box.corner =
        StepAside(*workspace.GetCurrentPage(), FindPlace(workspace, {box.fWidth, box.fHeight}),
                  [](const auto&) { return true; });
  };
  place();
  fields.AddLength('eWid', box.fWidth, {kSmallest, kLargest, 1, 1, 1}).OnChange(place);
  fields.AddLength('eHei', box.fHeight, {kSmallest, kLargest, 1, 1, 1}).OnChange(place);
}

OperationResult AddCode(Polygons area, const CodeBox& box, const char* name) {
  // Written as a negated condition so that NaN is refused as well.
  if (!(box.fWidth > 0 && box.fHeight > 0 && std::max(box.fWidth, box.fHeight) <= kLargest))
    return OperationResult::Refuse(kRefusalBadNumbers);
  const JOV_Rect<double> given = polygons::GetBounds(area);
  // The steps apply from left to right: to the origin, to the box's size in inches, to its corner,
  // then to document units. Bars from 0 to 95 in a box 1.5 wide at 2 end up from 2 to 3.5 inches.
  polygons::Transform(
      area, Matrix3x3::Translation(-given.left, -given.top) *
                Matrix3x3::Scale(box.fWidth / given.Width(), box.fHeight / given.Height()) *
                Matrix3x3::Translation(box.corner.x, box.corner.y) *
                Matrix3x3::Scale(kDocumentUnitsPerInch, kDocumentUnitsPerInch));
  ObjectPointer shape = std::make_unique<JOV_VektObjectShape>();
  for (const Polygon& outline : area) AddPolygon(shape->GetOwnPaths(), outline, true);
  shape->SetName(name);
  shape->SetFillType(FillType::kColor);
  shape->SetFillColor(JOV_Color::kBlack);
  shape->SetStrokeType(StrokeType::kNone);  // it would widen the bars
  ObjectChange change;
  change.Add(ObjectChange::kOnTop, nullptr, std::move(shape));
  return change;
}
