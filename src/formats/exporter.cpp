#include "formats/exporter.h"

#include "document/objects/group.h"
#include "document/operations/crop.h"
#include "document/output/cut_job_objects.h"
#include "document/text/text_on_path.h"
#include "geometry/units.h"

namespace {

const JOV_VektObject* GetClip(const JOV_VektObject& group) {
  const bool clips = group.GetClipType() != JOV_VektObject::kNoClip && !group.GetChildren().empty();
  return clips ? group.GetChildren().back().get() : nullptr;
}

/// A copy of what is exported of an object within a tile; null for nothing.
std::unique_ptr<JOV_VektObject> CutOut(const JOV_VektObject& object, const JOV_Rect<double>& tile,
                                       bool bSelectionOnly) {
  if (!IsExported(object, bSelectionOnly) || !tile.Touches(object.GetOutputBounds()))
    return nullptr;
  if (object.GetKind() == JOV_VektObject::kImage ||
      (!object.IsContainer() && tile.Contains(object.GetOutputBounds())))
    return object.Clone();
  if (!object.IsContainer())
    return JOV_VektObjectUtilsCrop::CropToRect(object, JOV_VektObjectUtilsCrop::kArea, tile);
  auto group = std::make_unique<JOV_VektObjectGroup>();
  group->SetName(object.GetName());
  const JOV_VektObject* clip = GetClip(object);
  for (const auto& child : object.GetChildren())
    group->AddChild(child.get() == clip
                        ? clip->Clone()
                        : CutOut(*child, tile, bSelectionOnly && !object.IsSelected()));
  group->SetClipType(object.GetClipType());
  return group;
}

}  // namespace

void VisitPathsAndStabs(const JOV_VektObject& shape,
                        const std::function<void(const JOV_VektPath&)>& visit) {
  constexpr double kReach = 0.1 * kDocumentUnitsPerInch / 25.4;
  shape.VisitOutputPaths([&](const JOV_VektPath& path) {
    if (!path.IsPierce()) return visit(path);
    for (const JOV_VektPoint& hole : path.GetNodes()) {
      JOV_VektPath stab;
      stab.MoveTo(hole.m_dX - kReach, hole.m_dY);
      stab.LineTo(hole.m_dX + kReach, hole.m_dY);
      visit(stab);
    }
  });
}

bool IsExported(const JOV_VektObject& object, bool bSelectionOnly) {
  if (object.IsHiddenWithChildren() || IsTextGuide(object)) return false;
  bSelectionOnly = bSelectionOnly && !object.IsSelected();
  if (!object.IsContainer()) return !bSelectionOnly;
  return std::ranges::any_of(object.GetChildren(),
                             [&](const auto& child) { return IsExported(*child, bSelectionOnly); });
}

bool JOV_VektObjectExporter::ExportObjects(const JOV_VektObject& parent, const JOV_Path& path,
                                           const JOV_VektExportOptions& options) {
  if (options.vTiles.size() >= 2) return ExportTiles(parent, path, options);
  m_path = path;
  const std::optional<std::string> bytes = ExportToMemory(parent, options);
  m_path = {};
  return bytes && path.WriteFile(*bytes, true);
}

JOV_Path JOV_VektObjectExporter::GetTilePath(const JOV_Path& path, size_t index) {
  JOV_Path file = path;
  JOV_String name;
  name.Format("%s_T%02zu.%s", path.GetFileName().c_str(), index + 1, path.GetExtension().c_str());
  if (index > 0) file.SetFileName(name);
  return file;
}

bool JOV_VektObjectExporter::ExportTiles(const JOV_VektObject& parent, const JOV_Path& path,
                                         const JOV_VektExportOptions& options) {
  for (size_t index = 0; index < options.vTiles.size(); ++index)
    if (!ExportTile(index, parent, GetTilePath(path, index), options)) return false;
  return !options.vTiles.empty();
}

bool JOV_VektObjectExporter::ExportTile(size_t index, const JOV_VektObject& parent,
                                        const JOV_Path& path,
                                        const JOV_VektExportOptions& options) {
  if (index >= options.vTiles.size()) return false;
  const JOV_Rect<double>& tile = options.vTiles[index];
  JOV_VektObjectGroup pieces;
  for (const auto& child : parent.GetChildren())
    pieces.AddChild(CutOut(*child, tile, options.bSelectionOnly));
  pieces.TransformPaths(Matrix3x3::Translation(-tile.left, -tile.top));
  JOV_VektExportOptions single = options;
  single.vTiles.clear();
  single.pMarks = nullptr;
  single.bSelectionOnly = false;
  single.fPageWidth = tile.Width() / kDocumentUnitsPerInch;
  single.fPageHeight = tile.Height() / kDocumentUnitsPerInch;
  return ExportObjects(pieces, path, single);
}

std::optional<std::string> JOV_VektObjectExporter::ExportToMemory(
    const JOV_VektObject& parent, const JOV_VektExportOptions& options) {
  m_options = options;
  m_pParent = &parent;
  Begin();
  for (const auto& child : parent.GetChildren()) Write(*child, options.bSelectionOnly);
  if (options.pMarks) WriteWhole(*options.pMarks);
  return Finish();
}

void JOV_VektObjectExporter::SetUpAsCut(JOV_VektCutJobObjects& objects,
                                        JOV_VektObject& copies) const {
  const JOV_Rect<double> page{0, 0, m_options.fPageWidth, m_options.fPageHeight};
  objects.AddCuttableObjects(copies);
  // A caller that doesn't know the mat has left the page at its least.
  objects.SetUp({.area = m_options.rcCutArea.value_or(page),
                 .bFitCurves = true,
                 .bClipToArea = m_options.rcCutArea || page.right > 1 || page.bottom > 1});
}

void JOV_VektObjectExporter::Write(const JOV_VektObject& object, bool bSelectionOnly) {
  if (!IsExported(object, bSelectionOnly)) return;
  if (object.GetKind() == JOV_VektObject::kImage) return Picture(object);
  if (!object.IsContainer()) return Shape(object);
  const JOV_VektObject* clip = GetClip(object);
  BeginGroup(object, clip);
  for (const auto& child : object.GetChildren())
    if (child.get() != clip && child->GetKind() != JOV_VektObject::kClipping)
      Write(*child, bSelectionOnly && !object.IsSelected());
  EndGroup(object, clip);
}
