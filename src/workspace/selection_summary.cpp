#include "workspace/selection_summary.h"

#include "document/objects/artwork.h"
#include "document/pages/selection.h"

SelectionSummary::SelectionSummary(const JOV_VektSelection& selection)
    : count(selection.GetCount()), members(selection.CountObjects()) {
  using Object = JOV_VektObject;
  for (const Object* object : selection.GetObjects()) {
    const Object::Kind kind = object->GetKind();
    layers += kind == Object::kFolder;
    groups += kind == Object::kGroup;
    texts += kind == Object::kText || kind == Object::kGroupPath;
    images += kind == Object::kImage;

    object->VisitTree([&](const Object& inner) {
      const bool image = inner.GetKind() == Object::kImage;
      hasText |= inner.IsTextGroup();
      hasImage |= image;
      const JOV_VektPathList& outline = inner.GetOwnPaths();
      if (image || outline.IsEmpty() || IsInClipFrame(inner) != IsInClipFrame(*object)) return;
      ++shapes;
      paths += outline.GetPathCount();
      for (const auto& path : outline.GetPaths()) hasOpenPaths |= !path->IsClosed();
    });
  }
}
