#include "document/operations/common_place.h"

#include <unordered_map>

#include "document/objects/root.h"
#include "document/operations/shape_clipper.h"

namespace {

/// What leaves cover, worked out once for all that they are held against.
class Covers {
 public:
  /// If the object is in front.
  bool Hides(const JOV_VektObject& object, const JOV_VektObject& other) {
    if (!(object.HasFill() || object.GetKind() == JOV_VektObject::kImage) ||
        !object.GetBounds().Touches(other.GetBounds()))
      return false;
    const ClipOperand hidden = JOV_VektShapeClipper::CombineOperands(
        Get(other), {Get(object).area}, JOV_VektShapeClipper::kIntersection);
    return !hidden.lines.empty() || polygons::GetArea(hidden.area) > 1;  // neighbours share an edge
  }

 private:
  const ClipOperand& Get(const JOV_VektObject& leaf) {
    const auto [cover, isNew] = m_covers.try_emplace(&leaf);
    if (isNew) cover->second = JOV_VektShapeClipper::ObjectToPolygons(leaf);
    return cover->second;
  }

  std::unordered_map<const JOV_VektObject*, ClipOperand> m_covers;
};

}  // namespace

const JOV_VektObject* FindCommonPlace(Sources sources, const JOV_VektObject& wanted,
                                      unsigned flags) {
  const JOV_VektObjectRoot* root = wanted.GetRoot();
  if (!root) return &wanted;
  const ObjectList leaves = GetLeaves(*root, kCollectVisible | kWithPictures);
  std::unordered_map<const JOV_VektObject*, const JOV_VektObject*> owners;
  for (const JOV_VektObject* source : sources)
    for (const JOV_VektObject* leaf : GetLeaves(*source, flags)) owners[leaf] = source;
  ObjectList places;  // the source of each leaf, or null
  for (const JOV_VektObject* leaf : leaves) places.push_back(owners[leaf]);
  Covers covers;
  size_t first = 0, end = leaves.size();
  for (size_t other = 0; other < leaves.size(); ++other) {
    if (places[other]) continue;
    for (size_t i = 0; i < other && other < end; ++i)
      if (places[i] && covers.Hides(*leaves[i], *leaves[other])) end = other;
    for (size_t i = other; i < leaves.size() && first < other; ++i)
      if (places[i] && covers.Hides(*leaves[other], *leaves[i])) first = other;
  }
  const JOV_VektObject* found = nullptr;
  for (size_t i = first; i < end; ++i)
    if (places[i] == &wanted || !found) found = places[i];
  return found;
}
