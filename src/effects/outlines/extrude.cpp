/*
 * Builds the solid that a flat selection sweeps when it is pushed back, and puts it behind the
 * originals as one shape. GetProjection tells where each front point ends up, AddSideFaces spans
 * the faces between the outlines and their images, and BuildExtrusion merges these with the front.
 */
#include "effects/outlines/shadows.h"
#include "effects/window/fx_dialog.h"
#include "geometry/plane.h"
#include "geometry/units.h"

using namespace JOV_VektShapeClipper;

namespace {

enum ExtrudeTexts { kExtrude = 4062 };
using Settings = JOV_VektFxExtrudeMaker::EXTRUDE_SETTINGS;
using Point = JOV_Point<double>;

/// What takes the front face to the back one.
Matrix3x3 GetProjection(const Settings& settings, Point centre) {
  // Without perspective the depth multiplies the offset: half an inch at depth 2 shifts the back
  // by one inch. With it, the back shrinks towards the centre moved by the offset, to a half at
  // depth 1 and a quarter at depth 3.
  const Point offset = Point(settings.fXOffset, settings.fYOffset) * kDocumentUnitsPerInch;
  const double depth = settings.fDepth;
  if (!settings.bPerspective) return Matrix3x3::Translation(offset.x * depth, offset.y * depth);
  return Matrix3x3::Scale(1 / (1 + depth), 1 / (1 + depth)).About(centre + offset);
}

/// One face for each stretch of the line that is seen from the same side, where one for each edge
/// would keep the clipper busy with slivers. They all run the same way round.
void AddSideFaces(const Polygon& line, const Matrix3x3& projection, Polygons& faces) {
  // The sign tells on which side of the edge its first corner moves. It reads corner i + 1, so i
  // must stay below the last index.
  const auto isTurnedAway = [&](size_t i) {
    return Cross(line[i + 1] - line[i], projection.Map(line[i]) - line[i]) < 0;
  };
  for (size_t start = 0, end; start + 1 < line.size(); start = end) {
    // The next stretch starts at the corner where this one ends. A closed square shifted by (5, 5)
    // changes sides after its first and third edge, and gives three faces for four edges.
    for (end = start + 1; end + 1 < line.size() && isTurnedAway(end) == isTurnedAway(start);) ++end;
    Polygon& face = faces.emplace_back(line.begin() + long(start), line.begin() + long(end) + 1);
    // Goes back along the images from the end to the start, both included, which closes the face.
    for (size_t i = end + 1; i-- > start;) face.push_back(projection.Map(line[i]));
    if (isTurnedAway(start)) std::ranges::reverse(face);
  }
}

class JOV_VektFxExtrudeDialog : public FxDialog<Settings> {
 public:
  explicit JOV_VektFxExtrudeDialog(Workspace& workspace)
      : FxDialog(workspace,
                 {"JOVNS_VektFxExtrudeWindowController", kExtrude, kExtrude, FxWindow::kAutomatic},
                 KeepInSight(workspace, JOV_VektFxExtrudeMaker::BuildExtrusion)) {
    AddLength('eAnx', m_Settings.fXOffset, {-100, 100, 0.2, 1, 0.5}).Needed();
    AddLength('eAny', m_Settings.fYOffset, {-100, 100, 0.2, 1, 0.5}).Needed();
    AddLength('eDep', m_Settings.fDepth, {0, 100, 0.2, 1, 0.5}).Needed();
    AddFlag('cPrs', m_Settings.bPerspective);
    AddColor('bCol', m_Settings.color);
    AddFlag('cRmf', m_Settings.bRemoveForeground);
    AddFlag('cOut', m_Settings.bOutlineOnly);
  }
};

const CommandRows kCommands{{'mO3d', ShowFx<JOV_VektFxExtrudeDialog>, HasSelection}};

}  // namespace

OperationResult JOV_VektFxExtrudeMaker::BuildExtrusion(Sources sources, const Settings& settings,
                                                       const Cancel& cancel) {
  // Negated so that values that aren't numbers fail as well. A depth of at least 0 also keeps the
  // divisor of the perspective at 1 or more.
  if (!(settings.fDepth >= 0 && settings.fDepth <= 100 &&
        std::abs(settings.fXOffset) + std::abs(settings.fYOffset) <= 200))
    return OperationResult::Refuse(kRefusalBadNumbers);
  const SeenLeaves leaves = GetSeenLeaves(sources, kCollectVisible | kWithPictures);
  const ClipOperand front = UnionForOffset(leaves);
  const Matrix3x3 projection = GetProjection(settings, ComputeBounds(leaves).Center());
  // The back face isn't added: where it shows beyond the front, it was reached across the outline,
  // and so lies within the side faces.
  Polygons faces = front.area;
  for (Polygon outline : front.area) {
    // Repeats the first corner so that the closing edge gets a face too. Open lines below go
    // without this.
    outline.push_back(outline.front());
    AddSideFaces(outline, projection, faces);
  }
  for (const JOV_VektPath& line : front.lines)
    AddSideFaces(PathToPolyline(line), projection, faces);
  if (cancel.IsCancelled()) return {};

  Polygons solid = polygons::Clean(faces);
  if (settings.bRemoveForeground)
    solid = polygons::Combine(solid, front.area, polygons::Operation::kDifference);
  ObjectPointer shape =
      MakeShadowShape(leaves, {std::move(solid), {}, front.sources}, settings.color);
  // The stroke gets its colour in either case, since with `bOutlineOnly` it is all that remains to
  // be seen.
  shape->SetStrokeType(StrokeType::kColor);
  if (settings.bOutlineOnly) shape->SetFillType(FillType::kNone);
  return AddBehind(sources, std::move(shape), "3D Extrude");
}
