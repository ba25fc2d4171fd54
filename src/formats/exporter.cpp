#include "formats/exporter.h"

#include "document/attachments/rhinestones.h"
#include "document/drawing/painting.h"
#include "document/objects/artwork.h"
#include "document/objects/group.h"
#include "document/operations/crop.h"
#include "document/operations/results.h"
#include "document/operations/sources.h"
#include "document/output/output_tree.h"
#include "document/paths/path_polygons.h"
#include "document/tiling.h"
#include "formats/pattern_picture.h"
#include "foundation/limits.h"
#include "geometry/plane.h"
#include "geometry/units.h"

namespace {

struct Tile {
  JOV_Rect<double> area;
  /// A hair more where something whole reaches over the edge. What goes on there fills it.
  JOV_Rect<double> page;
  /// For a program that only cuts: pieces come off the sheet when they are closed along the edge.
  bool isCut = false;
};

/// A part of a shape that crosses the edge of a tile.
std::unique_ptr<JOV_VektObject> CutOutPart(const JOV_VektObject& shape, const Tile& tile) {
  using namespace JOV_VektObjectUtilsCrop;
  const Painting painting = GetPainting(shape);
  const bool hasStones = shape.GetRhinestoneSettings(), isInFrame = IsInClipFrame(shape);
  // Dashes would begin anew at the edge, and the pieces of an open area each be filled up to the
  // line between their own ends.
  bool staysWhole = painting.dash;
  shape.VisitOutputPaths([&](const JOV_VektPath& path) {
    staysWhole |= !hasStones && !path.IsClosed() && painting.Fills(path);
  });
  const Mode mode = painting.fill == FillType::kNone && !isInFrame ? kPieces : kArea;
  if (!isInFrame && (staysWhole || (painting.isStroked && !hasStones && !tile.isCut))) {
    // Others are closed along the edge, and the stroke of that line has to lie off the page.
    const double beyond = shape.GetAppearance().strokeWidth / 2 + kDocumentUnitsPerInch / 72;
    ObjectPointer part =
        staysWhole ? shape.Clone() : CropToRect(shape, mode, Grown(tile.page, beyond));
    JOV_VektPathList frame;
    return part ? PutIntoFrame(std::move(part), {*frame.AddRect(tile.page)}) : nullptr;
  }
  auto part = CropToRect(shape, mode, tile.page);
  if (part && hasStones) {
    part->SetFillType(painting.fill);
    part->SetFillColor(painting.fillColor);
    part->SetStrokeType(StrokeType::kNone);
  }
  return part;
}

/// A broad stroke is more than a hair.
JOV_Rect<double> GetPaintedBox(const JOV_VektObject& leaf) {
  const bool isStroked = GetPainting(leaf).isStroked;
  return Grown(leaf.GetOutputBounds(), isStroked ? leaf.GetAppearance().strokeWidth / 2 : 0);
}

/// A copy of what lies within a tile; null for nothing.
std::unique_ptr<JOV_VektObject> CutOut(const JOV_VektObject& object, const Tile& tile) {
  if (!object.IsContainer()) {
    const std::optional<JOV_Rect<double>> room = GetRoomInTile(tile.area, GetPaintedBox(object));
    if (!room) return nullptr;
    const bool isWhole =
        object.GetKind() == JOV_VektObject::kImage || room->Contains(object.GetOutputBounds());
    return isWhole ? object.Clone() : CutOutPart(object, tile);
  }
  auto group = std::make_unique<JOV_VektObjectGroup>();
  group->SetName(object.GetName());
  const JOV_VektObject* clip = GetClipFrame(object);
  for (const auto& child : object.GetChildren())
    if (!OnlyServes(*child)) group->AddChild(CutOut(*child, tile));
  if (group->GetChildren().empty() && !(clip && IsCutFrame(*clip))) return nullptr;
  // A frame that is cut ends at the tile as all else does.
  if (clip && !group->AddChild(IsCutFrame(*clip) ? CutOut(*clip, tile) : clip->Clone()))
    return nullptr;
  group->SetClipType(object.GetClipType());
  return group;
}

}  // namespace

void VisitPathOrStabs(const JOV_VektPath& path,
                      const std::function<void(const JOV_VektPath&)>& visit) {
  constexpr double kReach = 0.1 * kDocumentUnitsPerInch / 25.4;
  if (!path.IsPierce()) return visit(path);
  for (const JOV_VektPoint& hole : path.GetNodes()) {
    JOV_VektPath stab;
    stab.MoveTo(hole.m_dX - kReach, hole.m_dY);
    stab.LineTo(hole.m_dX + kReach, hole.m_dY);
    visit(stab);
  }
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
  if (index > 0)
    file.SetFileName(FormatString("%s_T%02zu.%s", path.GetFileName().c_str(), index + 1,
                                  path.GetExtension().c_str()));
  return file;
}

bool JOV_VektObjectExporter::ExportTiles(const JOV_VektObject& parent, const JOV_Path& path,
                                         const JOV_VektExportOptions& options) {
  // Parts in frames of their own are no longer welded.
  const ObjectPointer tree = MakeOutputTree(parent, options.bSelectionOnly * kSelectionOnly);
  WeldMarked(*tree);
  JOV_VektExportOptions all = options;
  all.bSelectionOnly = false;
  std::vector<JOV_Rect<double>> seen;
  for (const JOV_VektObject* leaf :
       GetSeenLeaves(*tree, kCollectVisible | kWithPictures | kWithCutFrames))
    seen.push_back(GetPaintedBox(*leaf));
  // Cutting leaves out tiles with nothing in them, too.
  const auto isEmpty = [&seen](const JOV_Rect<double>& tile) {
    return std::ranges::none_of(seen, [&tile](const JOV_Rect<double>& box) {
      return GetRoomInTile(tile, box).has_value();
    });
  };
  if (std::ranges::all_of(options.vTiles, isEmpty)) return false;
  for (size_t index = 0; index < options.vTiles.size(); ++index) {
    const JOV_Path file = GetTilePath(path, index);
    if (!isEmpty(options.vTiles[index])) {
      if (!ExportTile(index, *tree, file, all)) return false;
    } else if (!file.FolderExists()) {
      file.DeleteFile();  // of an earlier export: it shows what is there no longer
    }
  }
  return true;
}

bool JOV_VektObjectExporter::ExportTile(size_t index, const JOV_VektObject& parent,
                                        const JOV_Path& path,
                                        const JOV_VektExportOptions& options) {
  if (index >= options.vTiles.size()) return false;
  const JOV_Rect<double>& area = options.vTiles[index];
  JOV_VektObjectGroup pieces;
  const ObjectPointer tree = MakeOutputTree(parent, options.bSelectionOnly * kSelectionOnly);
  std::vector<JOV_Rect<double>> boxes;
  tree->VisitLeaves([&](const JOV_VektObject& leaf) { boxes.push_back(GetPaintedBox(leaf)); });
  const JOV_Rect<double> page = WidenTile(area, boxes);
  const Tile tile{area, page, options.bDesignSpaceCompatible};
  for (const auto& child : tree->GetChildren()) pieces.AddChild(CutOut(*child, tile));
  pieces.TransformPaths(Matrix3x3::Translation(-page.left, -page.top));
  JOV_VektExportOptions single = options;
  single.vTiles.clear();
  single.pMarks = nullptr;
  single.bSelectionOnly = false;
  single.bArrowAtLeft.reset();
  single.fPageWidth = page.Width() / kDocumentUnitsPerInch;
  single.fPageHeight = page.Height() / kDocumentUnitsPerInch;
  return ExportObjects(pieces, path, single);
}

std::optional<std::string> JOV_VektObjectExporter::ExportToMemory(
    const JOV_VektObject& parent, const JOV_VektExportOptions& options) {
  m_options = options;
  m_pParent = &parent;
  std::optional<std::string> bytes = Finish();
  // Drawing leaves out the rest when a budget is spent, and that is no file to keep.
  return limits::Step(0) ? std::move(bytes) : std::nullopt;
}

ObjectPointer JOV_VektObjectExporter::MakeTree() const {
  return MakeOutputTree(*m_pParent, m_options.bSelectionOnly * kSelectionOnly);
}

void JOV_VektObjectExporter::WriteObjects() {
  const ObjectPointer tree = MakeTree();
  WeldMarked(*tree);
  for (const auto& child : tree->GetChildren())
    if (!m_options.bDesignSpaceCompatible)
      Write(*child);
    else if (const ObjectPointer seen = CopyAsSeen(*child, true))  // that program knows no clips
      Write(*seen);
  if (m_options.pMarks) Write(*m_options.pMarks);
}

void JOV_VektObjectExporter::Write(const JOV_VektObject& object) {
  limits::Check(0);
  if (object.GetKind() == JOV_VektObject::kImage) return Picture(object);
  if (!object.IsContainer()) return WriteShape(object);
  const JOV_VektObject* clip = GetClipFrame(object);
  BeginGroup(object, clip);
  for (const auto& child : object.GetChildren())
    if (!OnlyServes(*child)) Write(*child);
  EndGroup(object, clip);
  if (!clip || !IsCutFrame(*clip)) return;
  clip->VisitLeaves([this](const JOV_VektObject& leaf) {
    if (!leaf.CanBeCut()) return;
    const ObjectPointer line = MakePlainCopy(leaf);
    line->SetFillType(FillType::kNone);
    line->SetStrokeType(StrokeType::kNone);
    WriteShape(*line);
  });
}

void JOV_VektObjectExporter::WriteShape(const JOV_VektObject& shape) {
  Painting painting = GetPainting(shape);
  // With marks the file is printed, and what is only cut has to be found in it all the same.
  if (m_options.pMarks && !m_options.bDesignSpaceCompatible && !IsPrinted(shape) &&
      !IsInClipFrame(shape)) {
    if (painting.fill == FillType::kNone) painting.fillColor = painting.strokeColor;
    painting.fill = FillType::kNone, painting.isStroked = false;
  }
  const bool isPattern = painting.fill == FillType::kPattern && !TakesPatterns();
  const bool isCut = shape.GetAppearance().GetLineType().IsCut();
  // These are cut without a stroke, too. A program that knows no line types gets nothing else.
  const bool isDashed = isCut && !painting.isStroked && GetLineDash(shape);
  const bool showsFill = !isDashed || !m_options.bDesignSpaceCompatible;
  const ObjectPointer area = MakeOutputLike(shape), line = MakeOutputLike(shape);
  const auto add = [&](const JOV_VektPath& path) {
    const bool isFilled = showsFill && painting.Fills(path);
    const bool isLine = isDashed || (!isFilled && (painting.isStroked || !path.IsClosed()));
    if (isFilled || !isLine) AddCopy(area->GetOwnPaths(), path);
    if (isLine) AddCopy(line->GetOwnPaths(), path);
  };
  VisitWholeStones(shape, ClipArea::Around(shape),
                   [&](const JOV_VektPath& path) { VisitPathOrStabs(path, add); });

  area->SetFillType(painting.fill);
  area->SetFillColor(painting.fillColor);
  if (isPattern || painting.fill == FillType::kNone) {
    area->SetFillType(FillType::kColor);
    area->SetFillAlpha(0);
  }
  area->SetDashSettings(nullptr);
  if (isDashed) area->SetCutDrawType(CutDrawType::kPrintCutPrint);
  line->SetFillType(FillType::kNone);
  for (JOV_VektObject* part : {area.get(), line.get()}) {
    part->SetStrokeType(StrokeType::kColor);
    part->SetStrokeColor(painting.isStroked ? painting.strokeColor : painting.fillColor);
  }
  if (!painting.isStroked) {
    area->SetStrokeType(StrokeType::kNone);
    line->SetStrokeAlpha(0);
  }
  if (isPattern && !area->GetOwnPaths().IsEmpty()) Write(*MakePatternPicture(shape, *area));
  for (const ObjectPointer& part : {std::cref(area), std::cref(line)})
    if (!part->GetOwnPaths().IsEmpty()) Shape(*part);
}
