#include "effects/outlines/shadows.h"

#include "document/objects/shape.h"

namespace {
enum ShadowTexts { kNoShadow = 114018 };
}  // namespace

ObjectPointer MakeShadowShape(Sources objects, const ClipOperand& outline, const JOV_Color& color) {
  ObjectPointer shape = std::make_unique<JOV_VektObjectShape>();
  // A hatching would be cut through the shadow and not be seen there.
  using namespace JOV_VektShapeClipper;
  AddOperand(*shape, outline.lines.empty()
                         ? outline
                         : CombineOperands(outline.WithoutLines(), {{}, outline.lines}, kUnion));
  for (const JOV_VektObject* object : objects) shape->MergeZList(*object);
  shape->SetFillType(FillType::kColor);
  shape->SetFillColor(color);
  shape->SetStrokeType(StrokeType::kColor);
  shape->SetStrokeColor(color);
  return shape;
}

OperationResult AddBehind(Sources sources, ObjectPointer shadow, const char* name) {
  if (shadow->GetPathCount() == 0) return OperationResult::Refuse(kNoShadow);
  shadow->SetName(name);
  ObjectChange change;
  change.Add(ObjectChange::kBehindSource, sources[0], std::move(shadow));
  return change;
}
