#include "document/output/cut_job_objects.h"

#include <algorithm>
#include <numeric>

#include "document/operations/crop.h"
#include "document/operations/shape_clipper.h"
#include "geometry/units.h"

namespace {

using Objects = std::vector<JOV_VektObject*>;

/// The sets of objects whose boxes touch, directly or by way of others; each from back to front.
std::vector<Objects> FindClusters(const Objects& objects) {
  std::vector<JOV_Rect<double>> boxes;
  for (const JOV_VektObject* object : objects) boxes.push_back(object->GetOutputBounds());
  std::vector<size_t> leader(objects.size());
  std::iota(leader.begin(), leader.end(), 0);
  std::vector<size_t> fromLeft = leader, open;
  const auto findLeader = [&](size_t i) {
    while (leader[i] != i) i = leader[i] = leader[leader[i]];
    return i;
  };
  std::ranges::sort(fromLeft, {}, [&](size_t i) { return boxes[i].left; });
  for (const size_t next : fromLeft) {
    std::erase_if(open, [&](size_t i) { return boxes[i].right < boxes[next].left; });
    for (const size_t i : open)
      if (boxes[i].Touches(boxes[next]) && ArePiercedAlike(*objects[i], *objects[next]))
        leader[findLeader(i)] = findLeader(next);
    open.push_back(next);
  }
  std::vector<Objects> clusters(objects.size());
  for (size_t i = 0; i < objects.size(); ++i) clusters[findLeader(i)].push_back(objects[i]);
  return clusters;
}

bool Passes(const JOV_VektObject& object, unsigned flags) {
  const CutDrawType type = object.GetAppearance().cutDrawType;
  using Output = JOV_VektCutJobObjects;
  return object.IsVisible() && (!(flags & Output::kSelectedOnly) || object.IsSelected()) &&
         !(flags & Output::kSkipImages && object.GetKind() == JOV_VektObject::kImage) &&
         !(flags & Output::kSkipCutOnly && type == CutDrawType::kPrintCutCut) &&
         !(flags & Output::kSkipPrintOnly && type == CutDrawType::kPrintCutPrint);
}

}  // namespace

void JOV_VektCutJobObjects::Reset() { *this = JOV_VektCutJobObjects(); }

void JOV_VektCutJobObjects::AddCuttableObjectsAndImages(JOV_VektObject& root) {
  AddCuttableObjects(root);
  root.CollectVisibleImages(m_vImages);
}

void JOV_VektCutJobObjects::SetUp(const SETTINGS& settings) {
  m_Replacements.Clear();
  m_mapSources.clear();
  m_vOutput.clear();
  m_nUnwelded = 0;
  if (settings.bWeld) Weld(settings);
  if (settings.bClipToArea) ClipToArea(settings.area);
  for (JOV_VektObject* object : m_vObjects) {
    if (settings.bDashes) m_Replacements.ReplaceByDashes(*object);
    JOV_VektObject* output = m_Replacements.ResolveOutputObject(*object);
    if (output && m_mapSources.emplace(output, object).second) m_vOutput.push_back(output);
  }
}

void JOV_VektCutJobObjects::Weld(const SETTINGS& settings) {
  Objects marked;
  std::ranges::copy_if(m_vObjects, std::back_inserter(marked), [](const JOV_VektObject* object) {
    return !object->IsContainer() && object->GetKind() != JOV_VektObject::kImage &&
           object->GetAppearance().weld;
  });
  for (const Objects& cluster : FindClusters(marked)) {
    if (cluster.size() < 2) continue;
    auto united = JOV_VektShapeClipper::UnionShapes(
        ObjectList(cluster.rbegin(), cluster.rend()),
        {.bFitCurves = settings.bFitCurves, .fTolerance = settings.fTolerance});
    if (!united || united->GetPathList().GetPaths().empty()) {
      m_nUnwelded += cluster.size();
      continue;
    }
    for (const JOV_VektObject* member : cluster) m_Replacements.SetReplacement(*member, nullptr);
    m_Replacements.SetReplacement(*cluster.back(), std::move(united))
        ->SetSelected(std::ranges::any_of(cluster, &JOV_VektObject::IsSelected));
  }
}

void JOV_VektCutJobObjects::ClipToArea(const JOV_Rect<double>& area) {
  Objects present;
  for (JOV_VektObject* object : m_vObjects) {
    // Pictures and what is clipped have no outline that could stand for them.
    JOV_VektObject* output = m_Replacements.ResolveOutputObject(*object);
    if (output && !output->IsContainer() && output->GetKind() != JOV_VektObject::kImage)
      present.push_back(output);
  }
  const double scale = kDocumentUnitsPerInch;
  const JOV_Rect<double> rect{area.left * scale, area.top * scale, area.right * scale,
                              area.bottom * scale};
  for (const JOV_VektObject* object : FlagOutsideArea(present, area))
    m_Replacements.SetReplacement(*object, JOV_VektObjectUtilsCrop::CropToRect(
                                               *object, JOV_VektObjectUtilsCrop::kLines, rect));
}

Objects JOV_VektCutJobObjects::FilterObjects(unsigned flags) const {
  Objects passed;
  for (JOV_VektObject* object : m_vOutput)
    if (Passes(*object, object->GetClipType() ? flags & kSelectedOnly : flags))
      passed.push_back(object);
  return passed;
}

Objects JOV_VektCutJobObjects::FilterObjectsWithImages(unsigned flags) const {
  Objects passed;
  for (JOV_VektObject* object : m_vOutput)
    if (Passes(*object, flags | kSkipImages)) passed.push_back(object);
  for (JOV_VektObject* image : m_vImages)
    if (Passes(*image, flags & kSelectedOnly)) passed.push_back(image);
  return passed;
}

JOV_VektObject* JOV_VektCutJobObjects::GetSource(JOV_VektObject* output) const {
  const auto found = m_mapSources.find(output);
  return found != m_mapSources.end() ? found->second : output;
}
