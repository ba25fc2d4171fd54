// What lies on which, where each material or colour has a sheet of its own.

#include <algorithm>
#include <map>
#include <ranges>

#include "cutting/job/job_list.h"
#include "document/objects/artwork.h"
#include "document/paths/path_polygons.h"
#include "foundation/move_before.h"

namespace {

using Material = JOV_VektCutByMaterialPreset::CUT_MATERIAL_PRESET;
using Lines = std::vector<const JOV_VektObject*>;

struct Shape {
  CutSheet sheet;
  const JOV_VektObject* pObject;
  std::optional<PolygonRegion>& area;
  JOV_Rect<double> box = pObject->GetOutputBounds();

  bool Contains(JOV_Point<double> point) {
    if (!box.Contains(point)) return false;
    if (!area) area.emplace(GetShownArea(*pObject));
    return area->Contains(point);
  }
};

/// How much of some lines lies on which sheets. A card of their own colour is folded also where
/// another covers it.
std::map<CutSheet, size_t> CountPointsOn(std::vector<Shape>& shapes, const Lines& lines, int own) {
  constexpr double kStep = 10;
  std::map<CutSheet, size_t> points;
  for (const JOV_VektObject* line : lines) {
    const JOV_Rect<double> box = line->GetOutputBounds();
    std::vector<Shape*> near;
    for (Shape& shape : shapes)
      if (shape.box.Touches(box)) near.push_back(&shape);
    line->VisitOutputPaths([&](const JOV_VektPath& path) {
      for (const JOV_Point<double> point : path.BuildFlattenedNodes(kStep, true)) {
        const auto isBelow = [&](Shape* on) { return on->Contains(point); };
        auto top = std::ranges::find_if(
            near, [&](Shape* on) { return on->sheet.nColor == own && isBelow(on); });
        if (top == near.end()) top = std::ranges::find_if(near, isBelow);
        if (top != near.end()) ++points[(*top)->sheet];
      }
    });
  }
  return points;
}

}  // namespace

JOV_VektCutJobList::Sheets JOV_VektCutJobList::FindSheets(bool bOfColors) const {
  Sheets sheets;
  const auto isShape = [this](const JOV_VektObject* object) {
    return object->GetKind() != JOV_VektObject::kImage && !IsColorKey(*object) &&
           !m_Lines.contains(object);
  };
  if (bOfColors)
    for (int i = 0; const auto& color : m_ColorGroups.GetGroups()) {
      for (const JOV_VektObject* object : color.vObjects) sheets[object].nColor = i;
      ++i;
    }
  if (m_Options.bMaterialSheets) {
    const std::vector<Material>& groups = m_MaterialPresetGroups.GetGroups();
    // A dashed cut with a material of its own needs a sheet of that.
    const auto hasShapes = [](const Material& material) {
      return std::ranges::any_of(material.vEntries, [](const Material::Entry& entry) {
        const CutAction work = entry.pObject->GetAppearance().GetLineType().work;
        return entry.pObject->GetKind() != JOV_VektObject::kImage && !IsColorKey(*entry.pObject) &&
               work != CutAction::kDraw && !IsFold(work);
      });
    };
    std::vector<const Material*> cut;
    for (const Material& group : groups)
      if (hasShapes(group)) cut.push_back(&group);
    // Values set by hand name no material: two blades with one setting each work on the same sheet.
    const bool bForBoth = cut.size() == 2 && cut[0]->nTool != cut[1]->nTool &&
                          (cut[0]->IsByHand() || cut[1]->IsByHand());
    for (const Material& group : groups) {
      // Both holders may have something of one material.
      const auto first = std::ranges::find_if(cut, [&](const Material* other) {
        return other->IsSameMaterial(group) || (bForBoth && hasShapes(group));
      });
      for (const Material::Entry& entry : group.vEntries)
        if (first != cut.end()) sheets[entry.pObject].nMaterial = int(*first - groups.data());
    }
  }

  if (m_Lines.empty()) return sheets;

  // Unticked ones may be cut already, or in another run. Only a frame around what is cut below it
  // is no sheet.
  std::vector<JOV_Rect<double>> due;
  std::set<const JOV_VektObject*> frames;
  for (const JOV_VektObject* object : m_vObjects) {
    if (!isShape(object)) continue;
    const JOV_Rect<double> box = object->GetOutputBounds();
    if (IsDue(*object))
      due.push_back(box);
    else if (bOfColors &&
             std::ranges::any_of(due, [&box](const auto& cut) { return box.Contains(cut); }))
      frames.insert(object);
  }
  std::vector<Shape> shapes;  // from front to back
  std::set<int> materials;
  for (JOV_VektObject* object : m_vObjects | std::views::reverse) {
    if (!isShape(object) || frames.contains(object)) continue;
    // Dashes enclose no area, and yet the colour is cut out along them.
    const JOV_VektObject* source = GetSource(object);
    const JOV_VektObject* shape = bOfColors && source->GetDashSettings() ? source : object;
    shapes.emplace_back(sheets[object], shape, m_Areas[shape]);
    if (!bOfColors || IsDue(*object)) materials.insert(shapes.back().sheet.nMaterial);
  }
  // Nothing comes loose, and all colours are done on one sheet.
  if (bOfColors && due.empty()) return {};

  std::map<std::pair<CutSheet, const JOV_VektObject*>, Lines> lines;  // a text's together
  for (JOV_VektObject* object : m_vObjects)
    if (m_Lines.contains(object))
      lines[{sheets[object], &GetWhole(*GetSource(object))}].push_back(object);
  for (const auto& [key, parts] : lines) {
    CutSheet sheet = key.first;
    const bool isDrawn = parts[0]->GetAppearance().GetLineType().work == CutAction::kDraw;
    std::map<CutSheet, size_t> points = CountPointsOn(shapes, parts, isDrawn ? -1 : sheet.nColor);
    if (!bOfColors && sheet.nMaterial >= 0 && parts[0]->GetCutMaterialPreset())
      std::erase_if(points, [&](const auto& on) { return on.first.nMaterial != sheet.nMaterial; });
    const auto most =
        std::ranges::max_element(points, {}, [](const auto& on) { return on.second; });
    if (most != points.end())
      sheet = most->first;
    else if (isDrawn && materials.size() == 1)  // a fold may be all that is done to a sheet
      sheet.nMaterial = *materials.begin();
    for (const JOV_VektObject* line : parts) sheets[line] = sheet;
  }
  return sheets;
}

JOV_VektCutJobList::Sheets JOV_VektCutJobList::FindColorsBelow() {
  Sheets sheets = FindSheets(true);
  auto& groups = m_ColorGroups.GetGroups();
  for (auto& group : groups) group.bGoesAlong = false;
  if (sheets.empty()) return sheets;
  std::set<size_t> used, cards;
  std::vector<size_t> first(groups.size(), groups.size());  // of the sheets that others cut
  for (size_t i = 0; i < groups.size(); ++i)
    for (const JOV_VektObject* object : groups[i].vObjects) {
      if (IsColorKey(*object)) continue;
      if (!m_Lines.contains(object)) cards.insert(i);
      if (!IsDue(*object)) continue;
      const size_t sheet = sheets[object].nColor;
      used.insert(sheet);
      if (sheet != i) first[i] = std::min(first[i], sheet);
    }
  // The user gives the cards their order. Other colours go along with the first that they need.
  std::vector<size_t> places;
  for (size_t i = 0; i < groups.size(); ++i) {
    groups[i].bGoesAlong = !cards.contains(i) && first[i] < groups.size();
    const bool bStays = !groups[i].bGoesAlong ||
                        (i < first[i] && (used.contains(i) || *used.upper_bound(i) == first[i]));
    places.push_back(bStays ? 2 * i + 1 : 2 * first[i]);
  }
  if (std::ranges::is_sorted(places)) return sheets;
  SortByPlaces(groups, places);
  return FindColorsBelow();
}
