#include "document/output/output_objects.h"

#include "document/objects/dash_object.h"
#include "geometry/plane.h"
#include "geometry/units.h"

JOV_VektObject* JOV_VektOutputObjects::SetReplacement(const JOV_VektObject& object,
                                                      std::unique_ptr<JOV_VektObject> other) {
  if (other) other->SetSelected(object.IsSelected());
  auto& place = m_mapReplacements[object.GetObjectId()];
  place = std::move(other);
  return place.get();
}

bool JOV_VektOutputObjects::ReplaceByDashes(JOV_VektObject& object) {
  JOV_VektObject* solid = ResolveOutputObject(object);
  auto dashes = std::make_unique<JOV_VektObjectDash>();
  // Built before the map changes, since storing the dashes may free `solid`. On failure the map
  // stays as it was.
  if (!solid || !dashes->Build(*solid)) return false;
  SetReplacement(*solid, std::move(dashes));
  return true;
}

const JOV_VektObjectDash* JOV_VektOutputObjects::FindDashes(const JOV_VektObject& object) const {
  const JOV_VektObject* result = &object;
  while (result && result->GetKind() != JOV_VektObject::kDash) {
    const auto found = m_mapReplacements.find(result->GetObjectId());
    result = found == m_mapReplacements.end() || found->second.get() == result
                 ? nullptr
                 : found->second.get();
  }
  return static_cast<const JOV_VektObjectDash*>(result);
}

JOV_VektObject* JOV_VektOutputObjects::ResolveOutputObject(JOV_VektObject& object) const {
  JOV_VektObject* result = &object;
  while (result) {
    const auto found = m_mapReplacements.find(result->GetObjectId());
    // A copy may have the same id.
    if (found == m_mapReplacements.end() || found->second.get() == result) break;
    // A null entry ends the loop and is the answer.
    result = found->second.get();
  }
  return result;
}

const JOV_VektObject& GetPiece(const JOV_VektObject& leaf) {
  const JOV_VektObject* piece = &leaf;
  // Climbs to the top, so for a leaf in group A in group B the answer is B.
  for (const JOV_VektObject* around = &leaf; around; around = around->GetParent())
    if (!around->IsLayer() && around->GetKind() != JOV_VektObject::kRoot) piece = around;
  return *piece;
}

bool ReachesOutOf(const JOV_Rect<double>& box, const JOV_Rect<double>& area) {
  // What reaches out by less than a document unit is cut as it is.
  const JOV_Rect<double> most = Grown(area * kDocumentUnitsPerInch, 1);
  // An empty box never reaches out; an overhang of exactly one unit does.
  return box != JOV_Rect<double>{} && (box.left <= most.left || box.top <= most.top ||
                                       box.right >= most.right || box.bottom >= most.bottom);
}

std::vector<JOV_VektObject*> FlagOutsideArea(const std::vector<JOV_VektObject*>& objects,
                                             const JOV_Rect<double>& area) {
  std::vector<JOV_VektObject*> outside;
  for (JOV_VektObject* object : objects)
    if (ReachesOutOf(object->GetOutputBounds(), area)) outside.push_back(object);
  return outside;
}

void CollectOutputPaths(const JOV_VektObject& object, std::vector<JOV_VektOutputPath>& paths) {
  if (!object.CanBeCut()) return;
  JOV_Color color;
  object.GetStrokeColor(color);
  // The pointers are borrowed from the object.
  object.VisitOutputPaths([&](const JOV_VektPath& path) { paths.push_back({&path, color}); });
}
