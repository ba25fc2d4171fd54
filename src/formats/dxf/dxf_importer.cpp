/*
 * Turns the entities of a DXF file into stroked outlines for cutting, grouped by block, with
 * hidden layers in groups of their own. Reading yields one flat list of entities. A first pass
 * over it collects blocks and layers, and a second draws the model through a table from entity
 * type to drawing method. These methods only add to the builder's outline and leave the line width
 * in a shared field; the caller then paints, and files the shape under its layer so that open ends
 * can be joined later. Inserts call the drawing again with a new matrix and layer, so both have to
 * be set or restored around each entity. If the size is implausible for the declared unit, all is
 * drawn once more in millimetres.
 */
#include "formats/dxf/dxf_importer.h"

#include <map>
#include <numbers>
#include <set>

#include "document/operations/join.h"
#include "formats/cut_review.h"
#include "formats/dxf/dxf_reader.h"
#include "formats/format_table.h"
#include "formats/object_builder.h"
#include "foundation/limits.h"
#include "geometry/nurbs.h"
#include "geometry/plane.h"
#include "geometry/units.h"

namespace {

using Point = JOV_Point<double>;
/// From an entity on: some are followed by their parts.
using Entities = std::span<const DxfEntity>;

constexpr double kTurn = 2 * std::numbers::pi;
// Bit of group 70, the same for both kinds of polyline and for splines.
constexpr int kClosed = 0x1;
// Codes of "$INSUNITS" that are doubted when the drawing comes out too large.
constexpr int kInches = 1, kMeters = 6;

/// The number of "$INSUNITS".
double GetUnits(Entities entities) {
  // The value stands in the group after the name, so the search looks back by one. Without the
  // variable the answer is 0, which counts as millimetres.
  double units = 0;
  for (const DxfEntity& entity : entities)
    for (size_t i = 1; entity.type == "SECTION" && i < entity.groups.size(); ++i)
      if (entity.groups[i - 1].text == "$INSUNITS") units = entity.groups[i].number;
  return units;
}

/// A drawing that doesn't say is in millimetres.
double GetMillimetersPerUnit(double code) {
  // A survey foot is 1200/3937 m, here in millimetres: about 304.8006 rather than 304.8.
  constexpr double kSurveyFoot = 1'200'000.0 / 3937;
  // The index is the code itself: 1 is an inch of 25.4 mm, 4 a millimetre, 6 a metre. The order
  // must not change.
  constexpr double kUnits[] = {1,
                               25.4,
                               304.8,
                               1'609'344,
                               1,
                               10,
                               1e3,
                               1e6,
                               25.4e-6,
                               0.0254,
                               914.4,
                               1e-7,
                               1e-6,
                               1e-3,
                               100,
                               1e4,
                               1e5,
                               1e12,
                               1.495978707e14,
                               9.4607304725808e18,
                               3.0856775814914e19,
                               kSurveyFoot,
                               kSurveyFoot / 12,
                               kSurveyFoot * 3,
                               kSurveyFoot * 5280};
  // The range is checked before the cast, so that a negative, huge or NaN code from the file can't
  // index outside the table.
  return code >= 0 && code < std::size(kUnits) ? kUnits[int(code)] : 1;
}

using Vector = std::array<double, 3>;

// A vector without length becomes the upward one, so a broken normal is treated as that of a flat
// drawing instead of dividing by zero.
Vector Normalized(const Vector& v) {
  const double length = std::hypot(v[0], v[1], v[2]);
  return length > 0 ? Vector{v[0] / length, v[1] / length, v[2] / length} : Vector{0, 0, 1};
}

Vector CrossProduct(const Vector& a, const Vector& b) {
  return {a[1] * b[2] - a[2] * b[1], a[2] * b[0] - a[0] * b[2], a[0] * b[1] - a[1] * b[0]};
}

// Without these groups the normal is (0, 0, 1), facing the viewer.
Vector GetNormal(const DxfEntity& entity) {
  return Normalized({entity.GetNumber(210), entity.GetNumber(220), entity.GetNumber(230, 1)});
}

/// From the plane that a flat entity is drawn in to the drawing as seen from above. One that faces
/// down is mirrored.
Matrix3x3 GetPlane(const DxfEntity& entity) {
  // The file holds only the normal, and the x axis has to be derived just as the format
  // prescribes, or the entity comes out turned. Normal (0, 0, -1) gives x = (-1, 0) and y = (0,
  // 1), so the point (3, 2) lands at (-3, 2).
  const Vector z = GetNormal(entity);
  // The limit of 1/64 belongs to the format's rule. Another one would pick the other helper axis
  // for some tilted planes and turn what lies in them.
  const bool isLevel = std::abs(z[0]) < 1.0 / 64 && std::abs(z[1]) < 1.0 / 64;
  const Vector x = Normalized(CrossProduct(isLevel ? Vector{0, 1, 0} : Vector{0, 0, 1}, z));
  const Vector y = CrossProduct(z, x);
  // The height moves the entity along its normal. Seen from above this shows only when the plane
  // is tilted, as z[0] and z[1] are 0 otherwise.
  const double height = entity.GetNumber(38, entity.GetNumber(30));
  return Matrix3x3::Affine(x[0], x[1], y[0], y[1], z[0] * height, z[1] * height);
}

/// Counter-clockwise from one angle to the other; all the way round when they are the same.
double GetSweep(double start, double end) {
  // The inner remainder may be negative, hence the added turn and the second remainder. From 350
  // to 10 degrees: -340, then 20. Equal angles give 0, which becomes a full turn.
  const double sweep = std::fmod(std::fmod(end - start, kTurn) + kTurn, kTurn);
  return sweep > 1e-9 ? sweep : kTurn;
}

// Names of layers and blocks are the same in any case, so "CUT" in an entity finds the layer
// "Cut".
struct LessNoCase {
  bool operator()(std::string_view a, std::string_view b) const {
    return StringCompareNoCase(a, b) < 0;
  }
};

std::vector<JOV_VektObject*> GetCut(JOV_VektObject& group) {
  std::vector<JOV_VektObject*> cut;
  group.CollectCuttable(cut);
  return cut;
}

/// Draws the entities of a drawing and of the blocks that it inserts.
class Drawing {
 public:
  // The constructor does all of the drawing. The blocks are kept as spans of the entities, which
  // must therefore outlive this object.
  Drawing(Entities entities, double millimetersPerUnit, ObjectBuilder& builder);

 private:
  struct Vertex {
    Point at;
    double bulge = 0;  // of the segment that begins here, as the widths are
    double startWidth = 0;
    double endWidth = 0;
  };

  /// What lies on layers that are off, frozen or never plotted comes last, in a hidden group for
  /// each.
  void Draw(Entities entities, const Matrix3x3& matrix, bool bPaper = false);
  // Expects the entity first and those after it behind it, since an old polyline reads its
  // vertices from there.
  void DrawEntity(Entities from, const Matrix3x3& matrix);
  void Paint(const DxfEntity& entity, double width = 0);
  /// Of what has been painted in the group since the last time, but no cut to a fold: each layer's
  /// lines by themselves.
  void JoinEnds(JOV_VektObject& group);
  /// Layer "0" of a block is that of its insert.
  std::string_view GetLayer(const DxfEntity& entity) const;
  bool IsHidden(const DxfEntity& entity) const;
  // Puts the plane before the current matrix, so calling it twice for one entity would apply the
  // plane twice. DrawEntity sets the matrix afresh before each entity.
  void UsePlaneOf(const DxfEntity& entity) {
    m_builder.SetMatrix(GetPlane(entity) * m_builder.GetMatrix());
  }
  void DrawLine(Entities from);
  void DrawArc(Entities from);
  void DrawCircle(Entities from);
  void DrawEllipse(Entities from);
  void DrawLightPolyline(Entities from);
  void DrawPolyline(Entities from);
  static std::vector<Vertex> GetVertices(const DxfEntity& entity);
  void DrawVertices(const std::vector<Vertex>& vertices, bool bClosed);
  void DrawSpline(Entities from);
  void DrawInsert(Entities from);
  void DrawEdge(const DxfEntity& edge);
  void DrawHatch(Entities from);
  void NoteText(Entities) { m_builder.NoteGap(kGapText); }
  void NotePicture(Entities) { m_builder.NoteGap(kGapPictures); }
  void NoteNotch(Entities from);

  /// Of what is filled only the edges are cut, which most drawings hold as well.
  void NoteLostEdges(const std::vector<JOV_VektObject*>& cut);

  ObjectBuilder& m_builder;
  // Reset before each entity and read after its method has run. Zero stands for a thin line.
  double m_fWidth = 0;           // of the line that is drawn
  bool m_bDrawsHatches = false;  // their edges, where nothing else is seen
  bool m_bDrawsHidden = true;
  /// By name in any case, and then as it is written. Each begins with its BLOCK. One that is being
  /// drawn is taken out, so that it can't hold itself.
  std::map<std::string_view, std::map<std::string_view, Entities>, LessNoCase> m_mapBlocks;
  std::set<std::string_view, LessNoCase> m_off, m_frozen, m_unplotted;  // layers
  // What layer "0" stands for at the moment. DrawInsert changes it and puts it back.
  std::string_view m_insertLayer = "0";
  std::map<std::string_view, ObjectList, LessNoCase> m_mapShapes;  // by their layers
  // Candidates for edges that are filled but not cut. NoteLostEdges strikes out those it finds
  // among the cuts.
  std::multimap<double, JOV_Rect<double>> m_filled;  // boxes of edges, by their lengths
};

Drawing::Drawing(Entities entities, double millimetersPerUnit, ObjectBuilder& builder)
    : m_builder(builder) {
  Entities model;
  const DxfEntity* block = nullptr;
  // Blocks and layers are collected before anything is drawn, so that the drawing can look up any
  // of them.
  for (const DxfEntity& entity : entities) {
    if (entity.type == "BLOCK") block = &entity;
    // The span runs from BLOCK up to, but without, ENDBLK. A later block with the very same name
    // replaces the earlier one.
    if (entity.type == "ENDBLK" && block)
      m_mapBlocks[block->GetText(2)][block->GetText(2)] = {block, &entity};
    // A negative colour means that the layer is off. One that is both off and not plotted counts
    // as off only, which keeps it hidden when the guides are shown below.
    if (entity.type == "LAYER" && entity.GetInt(62) < 0)
      m_off.insert(entity.GetText(2));
    else if (entity.type == "LAYER" && !entity.GetInt(290, 1))
      m_unplotted.insert(entity.GetText(2));
    if (entity.type == "LAYER" && entity.GetInt(70) & 1) m_frozen.insert(entity.GetText(2));
    if (entity.type == "SECTION" && entity.GetText(2) == "ENTITIES")
      model = entities.subspan(&entity - entities.data());
    // A block that is clipped comes in whole.
    if (entity.type == "SPATIAL_FILTER" && entity.GetInt(71)) builder.Note(kNoteMasks);
  }
  // Without an ENDSEC, as in a file that was cut short, the model reaches to the end of the
  // entities.
  model = {model.begin(), std::ranges::find(model, "ENDSEC", &DxfEntity::type)};
  // With 25.4 mm per unit this is exactly kDocumentUnitsPerInch for each unit.
  builder.SetUnits(millimetersPerUnit * kDocumentUnitsPerInch / 25.4, builder.kYUp);
  // The sheet's frame and title are not part of what is drawn, unless there is nothing else.
  Draw(model, {});
  // A reference, so the checks below see what the later calls of Draw add.
  const auto& drawn = builder.GetTop().GetChildren();
  if (drawn.empty()) Draw(model, {}, true);
  // Still nothing to cut, so the edges of hatches are drawn themselves. What was noted of them
  // before is cleared, as this run gathers it again.
  if (GetCut(builder.GetTop()).empty()) {
    m_filled.clear();
    m_bDrawsHatches = true;
    // Groups for hidden layers may be there already from the first run, and would otherwise be
    // drawn twice.
    m_bDrawsHidden = drawn.empty();
    Draw(model, {}, true);
  }
  // Nor are guides, but some draw everything on the layer that is for them.
  if (std::ranges::none_of(drawn, [](const auto& child) { return child->IsVisible(); }))
    for (const auto& child : drawn) child->SetVisible(m_unplotted.contains(child->GetName().Std()));
  if (builder.IsStopped()) return;
  // Joining comes before the edges are compared: a border drawn as four lines matches a hatch only
  // once it is a single path with the whole length.
  JoinEnds(builder.GetTop());
  // Collected anew, since joining has replaced objects in the tree.
  const std::vector<JOV_VektObject*> cut = GetCut(builder.GetTop());
  if (std::ranges::any_of(cut, IsThickCut)) builder.Note(kNoteThickLines);
  NoteLostEdges(cut);
}

// Works through nested blocks. If an insert on "Cut" holds another on "0", the lines on "0" within
// that one end up on "Cut" too.
std::string_view Drawing::GetLayer(const DxfEntity& entity) const {
  const std::string_view layer = entity.GetText(8);
  return layer.empty() || layer == "0" ? m_insertLayer : layer;
}

// A frozen layer hides inserts along with all they hold, while one that is off or unplotted hides
// only the entities that are on it themselves.
bool Drawing::IsHidden(const DxfEntity& entity) const {
  const std::string_view layer = GetLayer(entity);
  // The layers within a block that is only off may be on.
  return m_frozen.contains(layer) ||
         (entity.type != "INSERT" && (m_off.contains(layer) || m_unplotted.contains(layer)));
}

void Drawing::Draw(Entities entities, const Matrix3x3& matrix, bool bPaper) {
  constexpr int kInvisible = 60, kOnPaper = 67;
  std::map<std::string_view, std::vector<Entities>, LessNoCase> hidden;
  // Moves on by one entity but passes on all the rest, so that vertices can be found behind their
  // polyline. On their own they are skipped as silent types.
  for (; !entities.empty(); entities = entities.subspan(1)) {
    const DxfEntity& entity = entities[0];
    // Larger entities use up more of the allowed work. Once that is spent, the hidden ones aren't
    // drawn either.
    if (!m_builder.Step(1 + entity.groups.size() / 4)) return;
    if (entity.GetInt(kInvisible) || (entity.GetInt(kOnPaper) && !bPaper)) continue;
    if (!IsHidden(entity))
      DrawEntity(entities, matrix);
    else if (m_bDrawsHidden)
      hidden[GetLayer(entity)].push_back(entities);
  }
  for (const auto& [layer, members] : hidden) {
    // The visible shapes are set aside so that JoinEnds connects only lines within this hidden
    // group. They are put back afterwards.
    auto shown = std::exchange(m_mapShapes, {});
    // The constructor finds unplotted layers again by this name.
    m_builder.BeginGroup(JOV_String(layer).CreateValidUtf8Copy());
    // Calls DrawEntity directly, because Draw would find these entities hidden again and put them
    // into yet another group.
    for (const Entities from : members) DrawEntity(from, matrix);
    if (JOV_VektObject* group = m_builder.EndGroup()) {
      JoinEnds(*group);
      group->SetVisible(false);
    }
    m_mapShapes = std::move(shown);
  }
}

void Drawing::DrawEntity(Entities from, const Matrix3x3& matrix) {
  static const std::map<std::string_view, void (Drawing::*)(Entities)> kEntities = {
      {"LINE", &Drawing::DrawLine},
      {"ARC", &Drawing::DrawArc},
      {"CIRCLE", &Drawing::DrawCircle},
      {"ELLIPSE", &Drawing::DrawEllipse},
      {"LWPOLYLINE", &Drawing::DrawLightPolyline},
      {"POLYLINE", &Drawing::DrawPolyline},
      {"SPLINE", &Drawing::DrawSpline},
      {"INSERT", &Drawing::DrawInsert},
      {"HATCH", &Drawing::DrawHatch},
      {"TEXT", &Drawing::NoteText},
      {"MTEXT", &Drawing::NoteText},
      {"ATTRIB", &Drawing::NoteText},
      {"IMAGE", &Drawing::NotePicture},
      {"POINT", &Drawing::NoteNotch}};
  // Parts of others, and what draws nothing.
  static const std::set<std::string_view> kSilent = {"SECTION", "BLOCK",    "VERTEX", "SEQEND",
                                                     "ATTDEF",  "VIEWPORT", "LIGHT",  "SUN"};
  const auto row = kEntities.find(from[0].type);
  if (row == kEntities.end()) {
    // Whatever is neither drawn nor known to be silent leaves a note, so that types this table
    // lacks aren't lost without a word.
    if (!kSilent.contains(from[0].type)) m_builder.NoteGap(kGapAnnotations);
    return;
  }
  // Set for each entity, since planes and inserts have changed it for the one before.
  m_builder.SetMatrix(matrix);
  m_fWidth = 0;
  (this->*row->second)(from);
  // Painted last, because the width is known only after the vertices have been gone through.
  Paint(from[0], m_fWidth);
}

// Shapes from inserts go into the same lists as those around them, so lines of different blocks on
// one layer are joined as well.
void Drawing::Paint(const DxfEntity& entity, double width) {
  if (const auto* shape = m_builder.Paint(ImportPaint::Stroke(JOV_Color::kBlack, width)))
    m_mapShapes[GetLayer(entity)].push_back(shape);
}

void Drawing::JoinEnds(JOV_VektObject& group) {
  // What is a gap in a large drawing is a slit in a small one, or in one whose unit isn't known.
  constexpr double kGapOfDrawing = 0.002;
  // The gap is 0.002 of the longer side, within the two limits: a drawing 1000 units wide would
  // allow 2, if kJoinTolerance isn't less.
  const JOV_Rect<double> box = group.GetBounds();
  const double gap =
      std::clamp(kGapOfDrawing * std::max(box.Width(), box.Height()), kSamePoint, kJoinTolerance);
  ObjectChange change;
  // The exchange empties the lists, so that no later call meets shapes that were replaced here.
  for (const auto& [layer, shapes] : std::exchange(m_mapShapes, {}))
    std::ranges::move(JoinOpenPathEnds(shapes, gap, EndsToJoin::kClear).change.replacements,
                      std::back_inserter(change.replacements));
  // Replaced in one go at the end, as the lists of the layers still to be joined point into the
  // tree.
  ReplaceInTree(group, std::move(change));
}

void Drawing::DrawLine(Entities from) {
  // The format gives the ends of a line in the coordinates of the drawing, so no plane is applied.
  m_builder.MoveTo(from[0].GetPoint(10));
  m_builder.LineTo(from[0].GetPoint(11));
}

void Drawing::DrawArc(Entities from) {
  const DxfEntity& arc = from[0];
  const double radius = arc.GetNumber(40), start = arc.GetNumber(50) * kDegree;
  // Written this way round, the test turns away NaN as well as zero and negative radii.
  if (!(radius > 0)) return;
  UsePlaneOf(arc);
  m_builder.Arc(arc.GetPoint(10), {radius, 0}, {0, radius}, start,
                GetSweep(start, arc.GetNumber(51) * kDegree));
}

void Drawing::DrawCircle(Entities from) {
  const double radius = from[0].GetNumber(40);
  UsePlaneOf(from[0]);
  if (radius > 0) m_builder.AddEllipse(from[0].GetPoint(10), radius, radius);
}

void Drawing::DrawEllipse(Entities from) {
  const DxfEntity& ellipse = from[0];
  const Point major = ellipse.GetPoint(11);
  // The minor axis is at right angles to the normal and the major one, and as long as that times
  // the ratio. Normal (0, 0, 1), major (4, 0) and ratio 0.5 give (0, 2). No plane is applied, as
  // the axes are in the drawing's own coordinates.
  const Vector minor = CrossProduct(GetNormal(ellipse), {major.x, major.y, ellipse.GetNumber(31)});
  const double start = ellipse.GetNumber(41);
  // A full turn is often written with too few digits.
  const double end = ellipse.GetNumber(42, kTurn);
  // An end written as 6.2832 is 0.00001 more than a turn. GetSweep alone would make a speck of
  // that instead of the whole ellipse.
  const double sweep = std::abs(end - start - kTurn) < 1e-4 ? kTurn : GetSweep(start, end);
  m_builder.Arc(ellipse.GetPoint(10), major, Point(minor[0], minor[1]) * ellipse.GetNumber(40, 1),
                start, sweep);
}

void Drawing::DrawLightPolyline(Entities from) {
  UsePlaneOf(from[0]);
  DrawVertices(GetVertices(from[0]), from[0].GetInt(70) & kClosed);
  // A constant width goes before those of the vertices, so it is set after DrawVertices, which
  // overwrites the field.
  if (const double width = from[0].GetNumber(43); width > 0) m_fWidth = width;
}

void Drawing::DrawPolyline(Entities from) {
  constexpr int kInSpace = 0x8, kMesh = 0x50, kOfSplineFrame = 0x10;
  const int flags = from[0].GetInt(70);
  // The two bits mark meshes of either kind, whose vertices aren't the points of one line.
  if (flags & kMesh) return m_builder.NoteGap(kGapAnnotations);
  std::vector<Vertex> vertices;
  // Ends at the first entity that is no vertex. The control points of a spline frame are left out,
  // and a vertex without widths takes those of the polyline.
  for (size_t i = 1; i < from.size() && from[i].type == "VERTEX"; ++i)
    if (!(from[i].GetInt(70) & kOfSplineFrame))
      vertices.push_back({from[i].GetPoint(10), from[i].GetNumber(42),
                          from[i].GetNumber(40, from[0].GetNumber(40)),
                          from[i].GetNumber(41, from[0].GetNumber(41))});
  // Polylines in space have their points in the drawing's coordinates, flat ones in their own
  // plane.
  if (!(flags & kInSpace)) UsePlaneOf(from[0]);
  DrawVertices(vertices, flags & kClosed);
}

std::vector<Drawing::Vertex> Drawing::GetVertices(const DxfEntity& entity) {
  std::vector<Vertex> vertices;
  for (const DxfGroup& group : entity.groups) {
    // Relies on the order of the groups: each 10 begins a vertex, and the values up to the next 10
    // belong to it. What comes before the first one, such as a count or flags, is passed over.
    if (group.code == 10) vertices.push_back({{group.number, 0}});
    if (group.code == 20 && !vertices.empty()) vertices.back().at.y = group.number;
    if (group.code == 42 && !vertices.empty()) vertices.back().bulge = group.number;
    if (group.code == 40 && !vertices.empty()) vertices.back().startWidth = group.number;
    if (group.code == 41 && !vertices.empty()) vertices.back().endWidth = group.number;
  }
  return vertices;
}

void Drawing::DrawVertices(const std::vector<Vertex>& vertices, bool bClosed) {
  if (vertices.empty()) return;
  m_builder.MoveTo(vertices[0].at);
  m_fWidth = vertices[0].startWidth;
  // An open line has a segment less than vertices, a closed one as many: four vertices give 3 or
  // 4. The last of a closed one leads back to vertex 0.
  for (size_t i = 0; i + !bClosed < vertices.size(); ++i) {
    const auto [from, bulge, startWidth, endWidth] = vertices[i];
    // One that tapers, as an arrow does, stays thin.
    if (startWidth != m_fWidth || endWidth != m_fWidth) m_fWidth = 0;
    const Point to = vertices[(i + 1) % vertices.size()].at, chord = to - from;
    // Repeated points have no chord, and an arc over them would have no radius.
    if (from == to) continue;
    // The centre is found by dividing by the bulge, so zero must not get there, and a tiny one
    // would put it absurdly far away.
    if (std::abs(bulge) < 1e-7) {
      m_builder.LineTo(to);
      continue;
    }
    // The bulge is the tangent of a quarter of the arc's angle.
    const Point center = from + chord * 0.5 + Point(-chord.y, chord.x) * ((1 / bulge - bulge) / 4);
    // From (0, 0) to (2, 0) with bulge 1, the centre is (1, 0), the radius (-1, 0) and the sweep
    // half a turn, passing through (1, -1). A negative bulge gives a negative sweep, which is
    // clockwise.
    const Point radius = from - center;
    m_builder.Arc(center, radius, {-radius.y, radius.x}, 0, 4 * std::atan(bulge));
  }
  if (bClosed) m_builder.ClosePath();
}

void Drawing::DrawSpline(Entities from) {
  constexpr double kTolerance = 0.01;  // document units
  const DxfEntity& entity = from[0];
  const bool isClosed = entity.GetInt(70) & kClosed;
  NurbsCurve spline{entity.GetPoints(10), entity.GetNumbers(40), entity.GetNumbers(41),
                    entity.GetInt(71, 3)};
  spline.NormalizeWeights();
  // Divided by the scale, since the curve is still in the units of the drawing.
  std::vector<CubicPoints> curves = spline.ToBeziers(kTolerance / m_builder.GetScale());
  // Straight pieces are written as lines and not as curves that happen to be straight.
  const bool isStraight = !curves.empty() && spline.degree == 1;
  // Without usable control points the curve is laid through the fit points, with the tangents at
  // its ends if there are any.
  if (curves.empty()) {
    std::vector<Point> points = entity.GetPoints(11);
    const Point start = entity.GetPoint(12), end = entity.GetPoint(13);
    // The first point is repeated, so that the curve comes back to its start.
    if (isClosed && !points.empty()) points.push_back(points.front());
    curves = isClosed && start == Point() && end == Point()
                 ? InterpolateClosedSpline(std::move(points))
                 : InterpolateSpline(std::move(points), start, end);
  }
  if (curves.empty()) return m_builder.NoteGap(kGapParts);
  if (!m_builder.Step(curves.size() * 8)) return;
  m_builder.MoveTo(curves[0][0]);
  for (const CubicPoints& curve : curves)
    isStraight ? m_builder.LineTo(curve[3]) : m_builder.CurveTo(curve[1], curve[2], curve[3]);
  if (isClosed) m_builder.ClosePath();
}

void Drawing::DrawInsert(Entities from) {
  const DxfEntity& insert = from[0];
  const auto found = m_mapBlocks.find(insert.GetText(2));
  // A name whose list is empty belongs to a block that is being drawn right now. This is where a
  // block that contains itself comes to an end.
  if (found == m_mapBlocks.end() || found->second.empty()) return m_builder.NoteGap(kGapParts);
  auto& named = found->second;
  const auto exact = named.find(insert.GetText(2));
  // The spelling of the insert is preferred, else the first in any case is taken. From here to the
  // end there must be no early return, or the block would stay missing for later inserts and the
  // layer would stay changed.
  auto taken = named.extract(exact == named.end() ? named.begin() : exact);
  constexpr int kOfOtherFile = 0x4;
  if (taken.mapped()[0].GetInt(70) & kOfOtherFile) m_builder.NoteGap(kGapParts);
  const Entities block = taken.mapped();
  const std::string_view outerLayer = std::exchange(m_insertLayer, GetLayer(insert));
  const Point base = block[0].GetPoint(10), at = insert.GetPoint(10);
  const double c = std::cos(insert.GetNumber(50) * kDegree);
  const double s = std::sin(insert.GetNumber(50) * kDegree);
  // Moves the base point to the origin before scaling, so that the block grows around that point.
  const Matrix3x3 sized = Matrix3x3::Translation(-base.x, -base.y) *
                          Matrix3x3::Scale(insert.GetNumber(41, 1), insert.GetNumber(42, 1));
  // Reads the matrix around the insert now, as drawing the block changes the one in the builder.
  const Matrix3x3 placed =
      Matrix3x3::Affine(c, s, -s, c, at.x, at.y) * GetPlane(insert) * m_builder.GetMatrix();
  const Point spacing{insert.GetNumber(44), insert.GetNumber(45)};
  // Without spacing the copies would lie on each other and be cut repeatedly. Counts of zero or
  // less mean one.
  const int columns = spacing.x != 0 ? std::max(insert.GetInt(70), 1) : 1;
  const int rows = spacing.y != 0 ? std::max(insert.GetInt(71), 1) : 1;
  constexpr size_t kLongestName = 255;  // as the format has it
  const JOV_String name = JOV_String(taken.key().substr(0, kLongestName)).CreateValidUtf8Copy();
  // Each copy uses up some of the allowed work even if the block is empty, so a grid with huge
  // counts ends too.
  for (int row = 0; row < rows && !m_builder.IsStopped(); ++row)
    for (int column = 0; column < columns && m_builder.Step(32); ++column) {
      m_builder.BeginGroup(name);
      // The offset stands between scaling and rotation, so the spacing is turned but not scaled:
      // at scale 2 and spacing 10 the copies are 10 apart. Within a block, entities marked as on
      // paper are drawn too.
      Draw(block, sized * Matrix3x3::Translation(column * spacing.x, row * spacing.y) * placed,
           true);
      m_builder.EndGroup();
    }
  m_insertLayer = outerLayer;
  named.insert(std::move(taken));
}

/// Sewing patterns have their notches as points on these layers. Others are no part of a drawing.
void Drawing::NoteNotch(Entities from) {
  constexpr std::string_view kNotches[] = {"4", "80", "81", "82", "83"};
  if (std::ranges::count(kNotches, GetLayer(from[0]))) m_builder.NoteGap(kGapParts);
}

/// One of a hatch's boundary.
void Drawing::DrawEdge(const DxfEntity& edge) {
  enum Kind { kLine = 1, kArc, kEllipticArc, kSpline };
  const int kind = edge.GetInt(72);
  if (kind == kLine) return DrawLine({&edge, 1});
  if (kind == kSpline) return DrawSpline({&edge, 1});
  // Group 40 is the radius of an arc, but the ratio of the axes of an ellipse.
  const Point major = kind == kArc ? Point{edge.GetNumber(40), 0} : edge.GetPoint(11);
  const double ratio = kind == kArc ? 1 : edge.GetNumber(40);
  // A zero in group 73 means clockwise. Flipping the second axis does that while the sweep stays
  // positive: from 0 to 90 degrees then ends at (0, -r). The plane isn't applied here, as
  // DrawHatch has done so for all edges.
  const double side = edge.GetInt(73, 1) ? ratio : -ratio, start = edge.GetNumber(50) * kDegree;
  m_builder.Arc(edge.GetPoint(10), major, Point{-major.y, major.x} * side, start,
                GetSweep(start, edge.GetNumber(51) * kDegree));
}

void Drawing::DrawHatch(Entities from) {
  enum Code { kEdge = 72, kPath = 92, kVertices = 93, kMore = 97 };
  const auto isBorder = [](const DxfGroup& group) {
    return group.code == kEdge || group.code == kPath || group.code == kMore;
  };
  // Finishes one border. It is painted only if hatches are drawn; otherwise the outline is taken
  // back out of the builder, and just its length and box are kept.
  const auto endPath = [this, from] {
    if (m_bDrawsHatches) Paint(from[0]);
    double length = 0;
    JOV_Rect<double> box;
    for (const JOV_VektPath& path : m_builder.TakeOutline()) {
      length += path.GetLength();
      box = Unite(box, path.GetCurveBounds());
    }
    if (length > 0) m_filled.emplace(length, box);
  };
  UsePlaneOf(from[0]);
  bool isPolyline = false;
  const size_t filled = m_filled.size();
  for (auto groups = from[0].groups; !groups.empty(); groups = groups.subspan(1)) {
    const int code = groups[0].code;
    DxfEntity part{from[0].type, groups};
    if (code == kPath) {
      // Finishes the border before this one. At the first there is nothing to finish, and the last
      // is finished after the loop.
      endPath();
      isPolyline = part.GetInt(kPath) & 2;
    }
    // Group 72 begins an edge, but in a polyline border it only tells whether there are bulges, so
    // there the count of vertices in 93 is the start. In borders made of edges, 93 counts these
    // and is passed over.
    if (code == (isPolyline ? kVertices : kEdge)) {
      // The search skips the group it starts from, which may be a border itself. Stopping at 97
      // keeps the hatch's later points from being read as vertices.
      part.groups = {groups.begin(), std::ranges::find_if(groups.subspan(1), isBorder)};
      isPolyline ? DrawVertices(GetVertices(part), true) : DrawEdge(part);
    }
  }
  endPath();
  // No border of any length was found, so the hatch has left no trace that could be compared
  // later.
  if (m_filled.size() == filled && !m_bDrawsHatches) m_builder.NoteGap(kGapAnnotations);
}

void Drawing::NoteLostEdges(const std::vector<JOV_VektObject*>& cut) {
  if (m_filled.empty()) return;
  // Edges count as cut when length and box agree within a thousandth of the length: 0.1 for a path
  // of 100. One path strikes out all edges that match it, as several hatches may share a border.
  for (const JOV_VektObject* object : cut)
    object->VisitOutputPaths([this](const JOV_VektPath& path) {
      const JOV_Rect<double>& box = path.GetCurveBounds();
      const double length = path.GetLength(), tolerance = 0.001 * length;
      const auto end = m_filled.upper_bound(length + tolerance);
      for (auto next = m_filled.lower_bound(length - tolerance); next != end;) {
        limits::Check(0);
        const auto [left, top, right, bottom] = next->second;
        const bool isSame =
            std::max({std::abs(left - box.left), std::abs(top - box.top),
                      std::abs(right - box.right), std::abs(bottom - box.bottom)}) <= tolerance;
        // Erasing hands back the next entry and leaves the end of the range valid, so the walk can
        // go on.
        next = isSame ? m_filled.erase(next) : std::next(next);
      }
    });
  if (!m_filled.empty()) m_builder.NoteGap(kGapAnnotations);
}

/// "AC1015" and the like: the format's version.
bool IsDwg(std::string_view bytes) { return bytes.starts_with("AC10") && bytes.find('\0') == 6; }

const FileFormatRow kRow({.title = "DXF",
                          .extensions = {"dxf"},
                          .hasSignature =
                              [](std::string_view bytes) {
                                // DWG files are claimed as well, so that Read can answer with a
                                // failure of their own.
                                return JOV_DxfReader::IsDxf(bytes) || IsDwg(bytes);
                              },
                          .makeImporter = Make<JOV_VektObjectImporterDxf>});

}  // namespace

ImportFailure JOV_VektObjectImporterDxf::Read(std::string_view bytes, const ImportOptions&,
                                              ObjectBuilder& builder) {
  if (IsDwg(bytes)) return ImportFailure::kDwg;
  JOV_DxfReader reader;
  const ImportFailure failure = reader.Read(bytes);
  // A damaged file is still drawn as far as it could be read, and gets a note at the end.
  if (failure != ImportFailure::kNone && failure != ImportFailure::kDamaged) return failure;
  const double units = GetUnits(reader.GetEntities());
  Drawing(reader.GetEntities(), GetMillimetersPerUnit(units), builder);
  constexpr double kTenMeters = 10'000 / 25.4 * kDocumentUnitsPerInch;
  constexpr double kWidestMaterial = 64 * kDocumentUnitsPerInch;
  const JOV_Rect<double> box = JOV_VektObject::GetBoundsOfObjects(GetCut(builder.GetTop()));
  const auto [shorter, longer] = std::minmax({box.Width(), box.Height()});
  // For metres the longer side decides, for inches the shorter, as a long strip may still fit the
  // material. A drawing of 300 by 200 "inches" is wider than 64 and so is taken as millimetres.
  if ((units == kMeters && longer > kTenMeters) ||
      (units == kInches && shorter > kWidestMaterial)) {
    // A much used library declares metres unless it is told otherwise, and some programs inches.
    builder = ObjectBuilder(bytes.size());
    // Drawn from the same entities into a fresh builder, so that shapes and notes of the first
    // attempt don't remain.
    Drawing(reader.GetEntities(), 1, builder);
    builder.Note(kNoteMillimeters);
  }
  // Noted only now, since a note made earlier would be lost with the replaced builder.
  if (failure == ImportFailure::kDamaged) builder.NoteGap(kGapDamaged);
  return ImportFailure::kNone;
}
