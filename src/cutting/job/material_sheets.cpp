// What lies on which, where each material or colour has a sheet of its own.

#include <algorithm>
#include <map>
#include <ranges>

#include "cutting/job/job_list.h"
#include "document/objects/artwork.h"
#include "document/operations/sources.h"
#include "document/paths/path_polygons.h"

namespace {

using Material = JOV_VektCutByMaterialPreset::CUT_MATERIAL_PRESET;

/// Drawn lines and folds lie on a shape, whatever material their tool is set for.
bool IsShape(const JOV_VektObject* object) {
  const CutAction work = object->GetAppearance().GetLineType().work;
  return object->GetKind() != JOV_VektObject::kImage && !IsColorKey(*object) &&
         work != CutAction::kDraw && !IsFold(work);
}

bool HasShapes(const Material& material) {
  return std::ranges::any_of(material.vEntries, IsShape, &Material::Entry::pObject);
}

/// Values set by hand name no material: two blades with one setting each work on the same sheet.
bool IsSheetForBoth(const std::vector<Material>& groups) {
  std::vector<const Material*> cut;
  for (const Material& group : groups)
    if (HasShapes(group)) cut.push_back(&group);
  return cut.size() == 2 && cut[0]->nTool != cut[1]->nTool &&
         (cut[0]->IsByHand() || cut[1]->IsByHand());
}

struct Shape {
  int nSheet;
  const JOV_VektObject* pObject;
  JOV_Rect<double> box = pObject->GetOutputBounds();
  std::optional<PolygonRegion> area = {};

  bool Contains(JOV_Point<double> point) {
    if (!box.Contains(point)) return false;
    if (!area) area.emplace(GetShownArea(*pObject));
    return area->Contains(point);
  }
};

/// Where most of some lines lies; -1 where that is on none.
int FindSheetBelow(const std::vector<const JOV_VektObject*>& lines, std::vector<Shape>& shapes) {
  constexpr double kStep = 10;
  std::map<int, size_t> points;
  for (const JOV_VektObject* line : lines) {
    std::vector<Shape*> near;
    for (Shape& shape : shapes)
      if (shape.box.Touches(line->GetOutputBounds())) near.push_back(&shape);
    line->VisitOutputPaths([&](const JOV_VektPath& path) {
      for (const JOV_Point<double> point : path.BuildFlattenedNodes(kStep, true)) {
        const auto top = std::ranges::find_if(near, [&](Shape* on) { return on->Contains(point); });
        if (top != near.end()) ++points[(*top)->nSheet];
      }
    });
  }
  const auto most =
      std::ranges::max_element(points, {}, [](const auto& own) { return own.second; });
  return most == points.end() ? -1 : most->first;
}

}  // namespace

std::unordered_map<const JOV_VektObject*, int> JOV_VektCutJobList::FindSheets() const {
  std::unordered_map<const JOV_VektObject*, int> sheets;
  const std::vector<Material>& groups = m_MaterialPresetGroups.GetGroups();
  const bool bForBoth = IsSheetForBoth(groups);
  for (const Material& group : groups) {
    // Both holders may have something of one material.
    const auto first = std::ranges::find_if(groups, [&](const Material& other) {
      return HasShapes(other) && (other.IsSameMaterial(group) || (bForBoth && HasShapes(group)));
    });
    for (const Material::Entry& entry : group.vEntries)
      if (first != groups.end()) sheets.emplace(entry.pObject, int(first - groups.begin()));
  }

  std::vector<Shape> shapes;  // from front to back
  std::set<int> used;
  for (const JOV_VektObject* object : m_vObjects | std::views::reverse)
    if (IsShape(object)) used.insert(shapes.emplace_back(sheets.at(object), object).nSheet);
  std::map<const JOV_VektObject*, std::vector<const JOV_VektObject*>> lines;  // a text's together
  for (JOV_VektObject* object : m_vObjects) {
    // What its tool is set for may be the material of other shapes.
    const bool isPlainFold =
        IsFold(object->GetAppearance().GetLineType().work) && !object->GetCutMaterialPreset();
    if (isPlainFold || !sheets.contains(object))
      lines[&GetWhole(*GetSource(object))].push_back(object);
  }
  for (const auto& [whole, own] : lines) {
    // A fold may be all that is done to a sheet of its own.
    const bool isDrawn = own[0]->GetAppearance().GetLineType().work == CutAction::kDraw;
    const int sheet = isDrawn && used.size() == 1 ? *used.begin() : FindSheetBelow(own, shapes);
    for (const JOV_VektObject* line : own)
      if (sheet >= 0) sheets.insert_or_assign(line, sheet);
  }
  return sheets;
}

void JOV_VektCutJobList::PutLinesBeforeTheirShapes() {
  auto& groups = m_ColorGroups.GetGroups();
  std::unordered_map<const JOV_VektObject*, int> colors;
  std::map<int, int> places;  // by what is the same in every order
  for (size_t i = 0; i < groups.size(); ++i) {
    places.emplace(groups[i].nSheet, int(i));
    for (const JOV_VektObject* object : groups[i].vObjects) colors.emplace(object, int(i));
  }

  std::vector<Shape> shapes;  // from front to back
  std::set<int> cut;
  std::map<std::pair<int, const JOV_VektObject*>, std::vector<const JOV_VektObject*>> lines;
  for (JOV_VektObject* object : m_vObjects | std::views::reverse) {
    if (object->GetKind() == JOV_VektObject::kImage || IsColorKey(*object)) continue;
    // For a machine that can't score, a fold is a dashed cut. Dashes enclose no area.
    const JOV_VektObject& source = *GetSource(object);
    const bool bDashed = source.GetDashSettings();
    const int color = colors.at(object);
    if (!IsShape(object) || (bDashed && IsOpenLine(source))) {
      lines[{color, &GetWhole(source)}].push_back(object);
    } else {
      shapes.emplace_back(groups[color].nSheet, bDashed ? &source : object);
      cut.insert(color);
    }
  }
  std::vector<std::set<int>> shapesBelow(groups.size());
  for (const auto& [own, parts] : lines) {
    const auto below = places.find(FindSheetBelow(parts, shapes));
    if (below == places.end()) continue;
    for (const JOV_VektObject* line : parts)
      groups[own.first].mapLines.emplace(line, groups[below->second].vObjects[0]);
    if (below->second != own.first) shapesBelow[own.first].insert(below->second);
  }
  for (size_t i = 0; i < groups.size(); ++i)
    if (!shapesBelow[i].empty() && !cut.contains(int(i)))
      groups[i].nSheet = groups[*shapesBelow[i].begin()].nSheet;
  m_ColorGroups.PutBefore(shapesBelow);
}
