/*
 * Measures objects in inches by uniting their bounds with those of the cut frames in them, still
 * in document units, and dividing at the end.
 */
#include "document/objects/room.h"

#include "document/objects/clip_area.h"
#include "geometry/units.h"

JOV_Rect<double> GetRoom(const JOV_VektObject& object) {
  JOV_Rect<double> box = object.GetBounds();
  object.VisitTree([&](const JOV_VektObject& inner) {
    // The object's own frame counts whole, while one deeper inside is measured within the clips
    // around it.
    const JOV_VektObject* frame = GetClipFrame(inner);
    if (frame && IsCutFrame(*frame))
      box = Unite(
          box, &inner == &object ? frame->GetBounds() : ClipArea::Around(inner).GetBounds(*frame));
  });
  constexpr double k = kDocumentUnitsPerInch;
  return {box.left / k, box.top / k, box.right / k, box.bottom / k};
}

JOV_Rect<double> GetRoom(const std::vector<JOV_VektObject*>& objects) {
  JOV_Rect<double> room;
  for (const JOV_VektObject* object : objects) room = Unite(room, GetRoom(*object));
  return room;
}
