/*
 * Turns the drawing calls of a reader into a tree of document objects. Points are mapped to
 * document units as they come in and gather in one outline, which painting turns into shapes, so a
 * later change of matrix doesn't move them. Open groups form a stack: new objects go to the group
 * on top, and EndGroup takes that off, decides whether its clip or mask is needed, and hands the
 * rest to the group below. One pointer remembers the shape filled last, so that a stroke of the
 * same outline can join it. Objects, nodes and steps are counted on the way, and once a limit is
 * passed the result is refused as a whole.
 */
#include "formats/object_builder.h"

#include <numbers>
#include <ranges>

#include "document/objects/folder.h"
#include "document/objects/group.h"
#include "document/objects/seen.h"
#include "document/objects/shape.h"
#include "document/operations/repeated_cuts.h"
#include "document/output/output_weight.h"
#include "document/pictures/image_object.h"
#include "formats/code_modules.h"
#include "formats/color_steps.h"
#include "formats/cut_review.h"
#include "formats/hard_mask.h"
#include "formats/masked_picture.h"
#include "formats/page_edge.h"
#include "foundation/limits.h"
#include "geometry/plane.h"
#include "geometry/units.h"

namespace {

using Point = ObjectBuilder::Point;
using Outline = ObjectBuilder::Outline;

constexpr double kPi = std::numbers::pi;
/// Ends this close were meant to meet.
constexpr double kClosing = 0.01;
/// Groups within each other: a project file holds them with room to spare.
constexpr size_t kDeepest = limits::kNesting / 2;
/// Objects in the cells of a file's patterns, and patterns within each other.
constexpr double kMostInCells = 50'000;
constexpr int kDeepestPattern = 3;
/// No blade makes a shorter dash or gap.
constexpr double kShortestDash = 1;

bool EnclosesNothing(const JOV_VektPath& path) { return path.GetNodeCount() < 3; }

// Both sides have to be 0: a level line has a box without height, but is still a line.
bool IsPoint(const JOV_VektPath& path) {
  const JOV_Rect<double> box = path.GetCurveBounds();
  return box.Width() == 0 && box.Height() == 0;
}

/// The shape was made of this outline, perhaps with a line to close a path.
bool IsMadeOf(const JOV_VektObject& shape, const Outline& outline) {
  return std::ranges::equal(
      shape.GetOwnPaths().GetPaths(), outline, [](const auto& made, const JOV_VektPath& path) {
        const auto &nodes = path.GetNodes(), &others = made->GetNodes();
        // The difference is unsigned. A shape with fewer nodes than the outline gives a huge
        // number and fails here, before std::equal could read past its end. With 4 nodes in the
        // outline, 4 or 5 in the shape pass and 3 don't.
        return others.size() - nodes.size() <= 1 &&
               std::equal(nodes.begin(), nodes.end(), others.begin(),
                          [](const auto& a, const auto& b) {
                            return IsNear(a.Position(), b.Position(), kRounding);
                          });
      });
}

/// Whichever of fill and stroke is on top.
bool HasOneColor(const JOV_VektAppearance& look) {
  // With one opaque colour for both it can't be seen which lies on top, so AddStroke needs no
  // second object for a stroke below.
  return look.fillType == FillType::kColor && look.fillColor == look.strokeColor &&
         look.fillAlpha == 1 && look.strokeAlpha == 1;
}

/// A stroke of the outline shows no gap that its fill doesn't.
bool IsClosed(const Outline& outline) {
  // Paths of fewer than three nodes pass, because AddShape doesn't close them for a fill either.
  return std::ranges::all_of(
      outline, [](const JOV_VektPath& path) { return path.IsClosed() || EnclosesNothing(path); });
}

/// The clip is one upright rectangle around all that is drawn of the content.
bool HidesNothing(const JOV_VektObject& clip, const JOV_VektObject& content) {
  constexpr double kSlack = 0.01;
  const JOV_Rect<double> box = clip.GetBounds();
  bool isPlain = clip.GetPathCount() == 1;
  // The whole tree of the clip is looked at: a clip within the clip, or one path that isn't the
  // box itself, could hide more than the bounds tell.
  clip.VisitTree([&](const JOV_VektObject& part) {
    isPlain &= part.GetClipType() == JOV_VektObject::kNoClip;
    for (const auto& path : part.GetOwnPaths().GetPaths())
      isPlain &= AreCornersOf(
          box, std::views::transform(path->GetNodes(), &JOV_VektPoint::Position), kSlack);
  });
  if (!isPlain) return false;
  bool isInside = true;
  content.VisitLeaves([&](const JOV_VektObject& leaf) {
    double width = 0;
    if (leaf.HasStroke()) leaf.GetStrokeWidth(width);
    // The bounds are those of the path, and a stroke reaches half its width beyond them. For a
    // width of 4 the box shrinks by 1.99 on each side, so a leaf 2 within the clip still passes.
    isInside &= Grown(box, kSlack - width / 2).Contains(leaf.GetBounds());
  });
  return isInside;
}

/// A rectangle of the colour, as large as all that is drawn of the content.
std::unique_ptr<JOV_VektObject> MakeBackdrop(const JOV_Color& color,
                                             const JOV_VektObject& content) {
  // The widest stroke is added in full on each side, twice what a straight edge needs, which
  // leaves room for corners.
  double room = 0;
  content.VisitLeaves([&room](const JOV_VektObject& leaf) {
    if (leaf.HasStroke()) room = std::max(room, leaf.GetAppearance().strokeWidth);
  });
  // A builder of its own leaves the outline, matrix and open groups of the caller alone. It has no
  // units set, so the box, already in document units, goes through unchanged.
  ObjectBuilder builder;
  builder.AddRect(Grown(content.GetBounds(), room));
  ImportPaint paint = ImportPaint::Fill(color);
  paint.look.cutDrawType = CutDrawType::kPrintCutPrint;
  JOV_VektObject* backdrop = builder.Paint(paint);
  // The backdrop has to leave its parent before the builder goes, which would take it along.
  return backdrop ? backdrop->RemoveFromParent() : nullptr;
}

}  // namespace

ImportPaint ImportPaint::Fill(const JOV_Color& color, ObjectFillRule rule) {
  return {{.fillColor = color, .fillRule = rule, .strokeType = StrokeType::kNone}};
}

ImportPaint ImportPaint::Stroke(const JOV_Color& color, double width) {
  return {{.fillType = FillType::kNone, .strokeColor = color, .strokeWidth = width}};
}

void ImportPaint::SetLineType(double number) {
  // Set even if the number is of no use, since Paint goes by it to forget the pages. NaN fails
  // both comparisons below and leaves the type as it was, like a number out of range; a fraction
  // is cut off.
  isOwn = true;
  if (number >= 0 && number <= double(CutDrawType::kCreasing))
    look.cutDrawType = CutDrawType(int(number));
}

// What a few bytes make by repeating themselves has to be drawn, saved and cut too.
ObjectBuilder::ObjectBuilder(uint64_t fileSize)
    : m_nObjectsLeft(std::min(limits::kImportObjects / 4 + fileSize / 8, limits::kImportObjects)),
      m_nNodesLeft(GetWeightAllowed(fileSize)),
      m_nWeightLeft(m_nNodesLeft),
      m_fLeftInCells(kMostInCells) {
  // This lowest level stays until the end: EndGroup refuses to close it, so the stack isn't empty
  // and there is a group to add to.
  m_vLevels.push_back({std::make_unique<JOV_VektObjectGroupFolder>()});
}

// With 2 units and y up, the point (3, 5) becomes (6, -10) while the matrix changes nothing. The
// product is kept in m_mFull, which has to be made anew whenever either of its parts changes.
void ObjectBuilder::SetUnits(double documentUnitsPerUnit, YAxis yAxis) {
  m_mUnits = Matrix3x3::Scale(documentUnitsPerUnit,
                              yAxis == kYUp ? -documentUnitsPerUnit : documentUnitsPerUnit);
  m_mFull = m_mMatrix * m_mUnits;
}

void ObjectBuilder::SetMatrix(const Matrix3x3& matrix) {
  m_mMatrix = matrix;
  m_mFull = m_mMatrix * m_mUnits;
}

void ObjectBuilder::AddPage(const JOV_Rect<double>& box, bool bClips) {
  // With y up the mapped top lies below the mapped bottom, so the box is made between the two
  // corners, in whatever order they come.
  m_vPages.push_back(
      BoxBetween(m_mFull.Map({box.left, box.top}), m_mFull.Map({box.right, box.bottom})));
  if (bClips) m_rcShown = m_vPages.back();
}

double ObjectBuilder::GetScale() const {
  // The root of the factor by which areas grow: 4 times along x and 9 times along y give 6. The
  // absolute value keeps a mirrored matrix from giving the root of a negative number.
  return std::sqrt(std::abs(m_mFull.m11 * m_mFull.m22 - m_mFull.m12 * m_mFull.m21));
}

void ObjectBuilder::MoveTo(Point to) {
  if (!Count(0, 1 + kWeightOfAnOutline)) return;
  // A path that was begun but not drawn goes, so a row of moves leaves one start. What it counted
  // towards the limit isn't given back.
  if (!m_vOutline.empty() && m_vOutline.back().GetNodeCount() < 2) m_vOutline.pop_back();
  to = m_mFull.Map(to);
  m_vOutline.emplace_back().MoveTo(to.x, to.y);
}

// Expects a point in document units. The answer of Count is left aside, because a path has to be
// returned even at the limit; the reference holds until the next path is added.
JOV_VektPath& ObjectBuilder::GetOpenPath(Point first) {
  if (m_vOutline.empty() || m_vOutline.back().IsClosed()) {
    Count(0, 1 + kWeightOfAnOutline);
    // After a closed path the given point is overruled by the start of that path.
    if (!m_vOutline.empty()) first = m_vOutline.back().GetNodes().front().Position();
    m_vOutline.emplace_back().MoveTo(first.x, first.y);
  }
  return m_vOutline.back();
}

void ObjectBuilder::LineTo(Point to) {
  if (m_vOutline.empty()) return MoveTo(to);
  if (!Count(0, 1)) return;
  to = m_mFull.Map(to);
  GetOpenPath(to).LineTo(to.x, to.y);
}

void ObjectBuilder::CurveTo(Point control1, Point control2, Point to) {
  // Counted as three nodes: two control points and the end.
  if (!Count(0, 3)) return;
  const Point a = m_mFull.Map(control1), b = m_mFull.Map(control2), end = m_mFull.Map(to);
  GetOpenPath(a).CurveTo(a.x, a.y, b.x, b.y, end.x, end.y);
}

void ObjectBuilder::QuadTo(Point control, Point to) {
  if (!Count(0, 3)) return;
  const Point middle = m_mFull.Map(control), end = m_mFull.Map(to);
  GetOpenPath(middle).QuadTo(middle.x, middle.y, end.x, end.y);
}

void ObjectBuilder::Arc(Point center, Point a, Point b, double start, double sweep) {
  if (!std::isfinite(start) || !std::isfinite(sweep)) return;
  // More than a full turn would only draw over itself: a sweep of 10 becomes 2 pi. The sign, and
  // so the direction, stays.
  sweep = std::clamp(sweep, -2 * kPi, 2 * kPi);
  const auto at = [&](double t) { return center + a * std::cos(t) + b * std::sin(t); };
  const auto tangent = [&](double t) { return b * std::cos(t) - a * std::sin(t); };
  // The line to the start is left out when the current point is already there, or the outline
  // would get a tiny extra piece. The comparison is in document units, as kClosing is.
  if (m_vOutline.empty() || m_vOutline.back().IsEmpty() ||
      !IsNear(m_vOutline.back().GetNodes().back().Position(), m_mFull.Map(at(start)), kClosing))
    LineTo(at(start));
  // A curve misses a quarter of a circle by 0.03 % of the radius, and half as long a piece by 64
  // times less: large arcs get more curves.
  constexpr double kQuarterError = 0.000273, kTolerance = 0.015;
  const Point origin = m_mFull.Map({});
  // The longer of the two mapped vectors stands for the radius, so a flat ellipse gets as many
  // curves as a circle around it.
  const double radius = std::max(Length(m_mFull.Map(a) - origin), Length(m_mFull.Map(b) - origin));
  // The error falls with the sixth power of a piece's length, hence the sixth root. Up to a radius
  // of about 55 units one curve is enough for a quarter; at 64 times that, about 3516, it takes
  // two.
  const double perQuarter = std::pow(radius * kQuarterError / kTolerance, 1.0 / 6);
  // The small addition absorbs rounding: a full turn gives 3.9975 and so four curves, where a hair
  // above 4 would give five.
  const double quarters = std::abs(sweep) / (kPi / 2 + 0.001);
  // At most 16 curves for a quarter keeps a huge radius from making more than 64 in all. A sweep
  // of 0 makes none, and only the line to the start remains.
  const int count = int(std::ceil(quarters * (perQuarter > 1 ? std::min(perQuarter, 16.0) : 1)));
  for (int i = 0; i < count; ++i) {
    // Both ends are worked out from the start, not from the piece before, so errors don't add up
    // and neighbours meet.
    const double from = start + sweep * i / count, to = start + sweep * (i + 1) / count;
    // The usual handle of a Bezier curve along an arc: for a quarter it is 4/3 tan(pi/8), about
    // 0.5523 of the radius. A negative sweep makes it negative, which turns the handles round as
    // well.
    const double handle = 4.0 / 3 * std::tan((to - from) / 4);
    CurveTo(at(from) + tangent(from) * handle, at(to) - tangent(to) * handle, at(to));
  }
}

void ObjectBuilder::ClosePath() {
  if (!m_vOutline.empty()) m_vOutline.back().Close();
}

void ObjectBuilder::AddRect(const JOV_Rect<double>& rect) {
  MoveTo({rect.left, rect.top});
  LineTo({rect.right, rect.top});
  LineTo({rect.right, rect.bottom});
  LineTo({rect.left, rect.bottom});
  ClosePath();
}

void ObjectBuilder::AddEllipse(Point center, double radiusX, double radiusY) {
  MoveTo({center.x - radiusX, center.y});
  // Half by half, so that there are nodes at both ends of an axis.
  Arc(center, {-radiusX, 0}, {0, -radiusY}, 0, kPi);
  // Begins at the right end, where the first half stopped, so Arc adds no line between them.
  Arc(center, {radiusX, 0}, {0, radiusY}, 0, kPi);
  ClosePath();
}

std::optional<Point> ObjectBuilder::GetCurrentPoint() const {
  if (m_vOutline.empty() || m_vOutline.back().IsEmpty()) return std::nullopt;
  // Mapped back through the matrix as it is now, which may not be the one the point was drawn
  // with.
  return m_mFull.Inverse().Map(m_vOutline.back().GetNodes().back().Position());
}

// A fill comes first and is left in m_pFilled, where AddStroke finds it. The same happens when a
// reader fills and strokes one outline in two calls.
JOV_VektObject* ObjectBuilder::Paint(const ImportPaint& paint) {
  if (paint.isOwn) {
    m_vPages.clear();  // what looks like a page is a card
    m_rcShown.reset();
  }
  Outline outline = TakeOutline();
  std::erase_if(outline, [](const JOV_VektPath& path) { return path.GetNodeCount() < 2; });
  if (outline.empty()) return nullptr;
  for (JOV_VektPath& path : outline) {
    const auto& nodes = path.GetNodes();
    // A triangle drawn with a fourth point on its first is closed here. A line there and back has
    // three nodes and stays open.
    if (nodes.size() > 3 && IsNear(nodes.front().Position(), nodes.back().Position(), kClosing))
      path.Close();
  }
  const bool isStroked = paint.look.strokeType != StrokeType::kNone;
  const bool isFilled = (paint.pattern || paint.look.fillType != FillType::kNone) &&
                        !std::ranges::all_of(outline, EnclosesNothing);
  // A point with a stroke stays, as it can show as a dot. A line that was to be filled goes on
  // too, and becomes a shape without fill or stroke that can still be cut.
  if (!isFilled && !isStroked && std::ranges::all_of(outline, IsPoint)) return nullptr;
  if (!isFilled && isStroked) return AddStroke(std::move(outline), paint);
  // The outline is copied here, because the stroke below needs it again.
  JOV_VektObject* filled = isFilled && paint.pattern ? AddPattern(outline, paint)
                                                     : AddShape(outline, paint, isFilled, false);
  return isStroked ? AddStroke(std::move(outline), paint) : filled;
}

CutDrawType ObjectBuilder::GetCutType(const ImportPaint& paint) const {
  // The cells of a pattern are only printed, whatever type the paint asks for.
  return m_bIsInPattern ? CutDrawType::kPrintCutPrint : paint.look.cutDrawType;
}

JOV_VektObject* ObjectBuilder::AddStroke(Outline outline, const ImportPaint& paint) {
  // Taken out at once, so that a fill gets one stroke at most; a second stroke of the outline
  // becomes a shape of its own.
  JOV_VektObject* filled = std::exchange(m_pFilled, nullptr);
  const CutDrawType type = GetCutType(paint);
  if (!filled || filled->GetAppearance().cutDrawType != type || !IsMadeOf(*filled, outline))
    return AddShape(std::move(outline), paint, false, true);
  const bool isFrame = IsClipFrame(*filled);
  const bool isBelow = paint.isStrokeBelow && !HasOneColor(paint.look);
  const bool isWhole = IsClosed(outline) && GetDashes(paint)[0] == 0 && !isBelow;
  // A shape without a fill takes even a dashed or open stroke, as there is no area that would need
  // another edge. The frame of a pattern can't take one, being a clip.
  if (!isFrame && (!filled->HasFill() || isWhole)) {
    ApplyStroke(*filled, paint);
    return filled;
  }
  // For a pattern the whole clipping group is wrapped, not just its frame.
  JOV_VektObject& area = isFrame ? *filled->GetParent() : *filled;
  // Finding a child to remove may take longer the more there are, so this counts as work in
  // proportion to the children.
  Step(area.GetParent()->GetChildren().size() / 64);
  std::unique_ptr<JOV_VektObject> taken = area.RemoveFromParent();
  BeginGroup(taken->GetName());
  // Add and not AddObject: the object was counted when it was made.
  Add(std::move(taken));
  JOV_VektObject* stroke = AddShape(std::move(outline), paint, false, true);
  if (stroke) {
    // A pen draws the stroke.
    JOV_VektObject& repeat = type == CutDrawType::kDraw ? *filled : *stroke;
    // Both objects follow the same outline. One of them is set to printing, or the line would be
    // cut twice.
    repeat.SetCutDrawType(CutDrawType::kPrintCutPrint);
    repeat.SetTypeAlone(type);
    if (isBelow) m_vLevels.back().group->InsertChild(stroke->RemoveFromParent(), 0);
  }
  return EndGroup();
}

JOV_VektObject* ObjectBuilder::AddPattern(const Outline& outline, const ImportPaint& paint) {
  const auto& [cell, step, matrix, drawCell, isPlaced] = *paint.pattern;
  // The pattern's matrix already leads to the reader's page, so the current matrix stays out of
  // toPage. It is kept aside because drawCell sets others.
  const Matrix3x3 toPage = matrix * m_mUnits, reader = m_mMatrix;
  JOV_Rect<double> area;  // in the pattern's coordinates
  for (JOV_VektPath path : outline) {
    // The path is a copy, so the outline stays in document units for the frame.
    path.TransformAndBake(toPage.Inverse());
    area = Unite(area, path.GetCurveBounds());
  }
  // A path that is as large as the cell, but for rounding, doesn't reach its neighbours.
  const double slack = 1e-4 * std::min(area.Width(), area.Height());
  // The first cell that reaches into the area. With a cell from 0 to 10, a step of 10 and an area
  // from 25 to 52 it is number 2, from 20 to 30; the columns below come to 6 - 2 = 4, up to 60.
  const Point first{std::floor((area.left + slack - cell.right) / step.x) + 1,
                    std::floor((area.top + slack - cell.bottom) / step.y) + 1};
  const double columns = std::ceil((area.right - slack - cell.left) / step.x) - first.x;
  const double rows = std::ceil((area.bottom - slack - cell.top) / step.y) - first.y;
  const auto fillPlainly = [&] {
    NoteGap(kGapLooks);
    return AddShape(outline, paint, true, false);
  };
  // Put as a negation so that NaN, which a step of 0 can give, ends in the plain fill as well.
  if (!(columns >= 1 && rows >= 1 && columns * rows <= m_fLeftInCells) ||
      m_nPatternDepth >= kDeepestPattern)
    return fillPlainly();

  const bool isDrawing = isPlaced && columns * rows == 1;
  // Once inside a pattern that is printed only, a drawing placed in it stays printed only.
  const bool wasInPattern = std::exchange(m_bIsInPattern, m_bIsInPattern || !isDrawing);
  if (isDrawing) {
    SetOutline(outline);
    Clip(paint.look.fillRule);
  } else {
    BeginGroup(paint.name);
  }
  BeginGroup();
  ++m_nPatternDepth;
  // The shift comes before the matrix, so it is by whole steps in the pattern's own coordinates.
  drawCell(Matrix3x3::Translation(first.x * step.x, first.y * step.y) * matrix);
  --m_nPatternDepth;
  JOV_VektObject* drawn = EndGroup();
  SetMatrix(reader);
  // Put back before the frame is made, which is to be cut even though the cells aren't.
  m_bIsInPattern = wasInPattern;
  if (isDrawing) return EndGroup();

  size_t parts = 0;
  if (drawn) drawn->VisitTree([&parts](const auto&) { ++parts; });
  // Each copy costs all its parts: 20 objects in 50 by 40 cells take 40,000 of the 50,000. What is
  // taken isn't given back on failure, so the rest is then below 0 and later patterns are filled
  // plainly at once.
  if (!drawn || !((m_fLeftInCells -= double(parts) * columns * rows) >= 0)) {
    // Throws away the group with the cell in it; EndGroup would have kept it.
    m_vLevels.pop_back();
    // A cell without content shows nothing, so the outline is kept without a fill.
    return drawn ? fillPlainly() : AddShape(outline, paint, false, false);
  }
  for (int row = 0; row < rows; ++row)
    for (int column = row == 0; column < columns && Count(parts - 1, 0); ++column) {
      std::unique_ptr<JOV_VektObject> copy = drawn->Clone();
      // The difference of two mapped points leaves out the matrix's own shift, which the drawn
      // cell already has.
      const Point to = toPage.Map({column * step.x, row * step.y}) - toPage.Map({});
      copy->TransformPaths(Matrix3x3::Translation(to.x, to.y));
      AddObject(std::move(copy));
    }
  // Added last, because the clip of a group is its last child.
  JOV_VektObject* frame = AddShape(outline, paint, true, false);
  JOV_VektObject* group = EndGroup();
  if (!group || !frame) return nullptr;
  // Set only after EndGroup, which would otherwise look for a separate clip and find none.
  group->SetClipType(JOV_VektObject::kClipPath);
  // EndGroup has cleared this, so it is set afterwards, for a stroke that may follow.
  m_pFilled = frame;
  return group;
}

JOV_VektObject* ObjectBuilder::AddShape(Outline outline, const ImportPaint& paint, bool bFill,
                                        bool bStroke) {
  // Only the object is counted; its nodes were when they were drawn.
  if (!Count(1, 0)) return nullptr;
  const JOV_VektAppearance& look = paint.look;
  auto shape = std::make_unique<JOV_VektObjectShape>();
  for (JOV_VektPath& path : outline) {
    if (bFill && !EnclosesNothing(path)) path.Close();
    shape->GetOwnPaths().AddPath(std::make_unique<JOV_VektPath>(std::move(path)));
  }
  shape->SetName(paint.name);
  shape->SetCutDrawType(GetCutType(paint));
  shape->SetBlendMode(look.blendMode);
  shape->SetFillRule(look.fillRule);
  shape->SetFillColor(look.fillColor);
  shape->SetFillAlpha(look.fillAlpha);
  shape->SetFillType(bFill ? look.fillType : FillType::kNone);
  if (bFill && look.fillType == FillType::kGradient && look.gradient) {
    // A copy, since the paint belongs to the caller and may be used again under another matrix.
    JOV_VektGradient gradient = *look.gradient;
    gradient.Transform(m_mFull);
    gradient.CommitDisplayPoints();
    shape->SetGradient(&gradient);
  }
  if (bStroke)
    ApplyStroke(*shape, paint);
  else
    shape->SetStrokeType(StrokeType::kNone);
  JOV_VektObject* added = Add(std::move(shape));
  // Has to follow Add, which clears the pointer.
  if (!bStroke) m_pFilled = added;
  return added;
}

void ObjectBuilder::ApplyStroke(JOV_VektObject& shape, const ImportPaint& paint) const {
  const double scale = GetScale();
  paint.look.ApplyStrokeTo(shape);
  // A width that the shape refuses becomes 1.
  if (!shape.SetStrokeWidth(paint.look.strokeWidth * scale)) shape.SetStrokeWidth(1);
  JOV_VektStrokeDash dash;
  dash.Set(GetDashes(paint));
  if (dash.m_nCount > 0) shape.SetDashSettings(&dash);
}

std::array<double, 10> ObjectBuilder::GetDashes(const ImportPaint& paint) const {
  const double scale = GetScale();
  // An odd row is given twice, so that its dashes are the gaps the second time.
  const size_t given = paint.dashes.size(), count = given * (1 + given % 2);
  std::array<double, 10> lengths = {};
  size_t used = 0;
  bool hasGap = false;
  for (size_t i = 0; i < count; i += 2) {
    const double dash = paint.dashes[i % given] * scale;
    double gap = paint.dashes[(i + 1) % given] * scale;
    if (dash < 0 || gap < 0) return {};
    if (dash == 0 && gap == 0) continue;  // some programs fill up with such pairs
    hasGap |= gap > 0;
    // What a dash gains is taken from its gap, so the rhythm stays: 0 and 4 become 1 and 3. A gap
    // that gets too short by this is raised to the shortest length below.
    gap -= std::max(kShortestDash - dash, 0.0);  // a dot is made longer
    for (const double length : {dash, gap})
      if (used < lengths.size())
        lengths[used++] = length > kShortestDash ? std::min(length, kFarthest) : kShortestDash;
  }
  // Without a gap the line is solid, and zeros say so to AddStroke and ApplyStroke.
  return hasGap ? lengths : std::array<double, 10>();
}

JOV_VektObject* ObjectBuilder::PaintClip(const ImportPaint& paint) {
  // Looks from the innermost level outwards and passes over masks and clips still being drawn.
  const auto level = std::find_if(m_vLevels.rbegin(), m_vLevels.rend(), [](const Level& level) {
    return level.clip && level.clipType == JOV_VektObject::kClipPath;
  });
  if (level == m_vLevels.rend()) return nullptr;
  JOV_VektObject* area = PaintClip(*level->clip, paint);
  // Counted only for a direct child of the clipped group, since EndGroup compares the number with
  // that group's children.
  if (area && level == m_vLevels.rbegin()) ++level->clipFills;
  return area;
}

JOV_VektObject* ObjectBuilder::PaintClip(const JOV_VektObject& clip, ImportPaint paint) {
  if (!Count(0, clip.GetNodeCount())) return nullptr;
  Outline outline;
  clip.VisitLeaves([&outline](const JOV_VektObject& leaf) {
    for (const auto& path : leaf.GetOwnPaths().GetPaths()) outline.push_back(*path);
  });
  // The paint is a copy and takes over the clip's own rule, if it has one; another rule could fill
  // its holes.
  clip.GetFillRule(paint.look.fillRule);
  return outline.empty() ? nullptr : AddShape(std::move(outline), paint, true, false);
}

JOV_VektObject* ObjectBuilder::Picture(JOV_VektPicture::Ptr picture, double opacity, bool bWhite) {
  if (picture && bWhite) {
    // Kept by number, so a picture used in many masks is made white once.
    JOV_VektPicture::Ptr& white = m_White[picture->GetNumber()];
    if (!white) white = MakeWhite(*picture);
    picture = white;
  }
  auto object = std::make_unique<JOV_VektObjectImage>();
  if (!object->SetPicture(picture)) {
    NoteGap(kGapPictures);
    return nullptr;
  }
  // A project holds a picture as often as it lies on the page.
  constexpr uint64_t kBytesOfText = 4, kBytesInText = 3;
  // The first placing is free. A picture of 3000 bytes placed three times adds 4000 twice, as
  // three bytes become four characters of text.
  if (!m_Placed.insert(picture->GetNumber()).second)
    m_nRepeatedBytes += picture->GetData().size() * kBytesOfText / kBytesInText;
  if (!limits::HasRoom(m_nRepeatedBytes)) Stop();
  object->SetFillAlpha(opacity);
  // The object begins at the picture's size in pixels: 200 by 100 is first scaled by 1/200 and
  // 1/100 to the unit square, then by the full matrix.
  const Matrix3x3 toSquare =
      Matrix3x3::Scale(1.0 / picture->GetWidth(), 1.0 / picture->GetHeight());
  return object->TransformPaths(toSquare * m_mFull) ? AddObject(std::move(object)) : nullptr;
}

JOV_VektObject* ObjectBuilder::AddObject(std::unique_ptr<JOV_VektObject> object) {
  return object && Count(1, object->GetNodeCount()) ? Add(std::move(object)) : nullptr;
}

JOV_VektObject* ObjectBuilder::Add(std::unique_ptr<JOV_VektObject> object) {
  // Whatever is added lies over the last fill, so a stroke that comes later can't join that
  // without changing the order.
  m_pFilled = nullptr;
  return m_vLevels.back().group->AddChild(std::move(object));
}

void ObjectBuilder::BeginGroup(const JOV_String& name) {
  // The level is opened even at the limit, so that the reader's EndGroup still finds its own.
  if (m_vLevels.size() > kDeepest) Stop();
  Step();
  m_pFilled = nullptr;
  m_vLevels.push_back({std::make_unique<JOV_VektObjectGroup>()});
  m_vLevels.back().group->SetName(name);
}

void ObjectBuilder::BeginClipped(JOV_VektObject::ClipType type, const JOV_String& name,
                                 const char* clipName) {
  // Opens two levels: the outer for the content, the inner for the clip, which is drawn first.
  BeginGroup(name);
  m_vLevels.back().clipType = type;
  BeginGroup(clipName);
  m_vLevels.back().isClip = true;
}

void ObjectBuilder::BeginClip(const JOV_String& name, const char* clipName) {
  BeginClipped(JOV_VektObject::kClipPath, name, clipName);
}

void ObjectBuilder::BeginMask(const JOV_String& name, std::optional<JOV_Color> backdrop) {
  BeginClipped(JOV_VektObject::kClipMask, name, "<Mask>");
  m_vLevels.rbegin()[1].backdrop = backdrop;
  // Gaps noted so far wait in the outer level while the mask is drawn, so that those of the mask
  // can be told apart.
  m_vLevels.rbegin()[1].gaps = std::exchange(m_nGaps, 0);
}

void ObjectBuilder::BeginContent() {
  // Outside a clip this does nothing, which lets EndGroup call it for a group of whatever kind.
  if (!m_vLevels.back().isClip) return;
  std::unique_ptr<JOV_VektObject> clip = std::move(m_vLevels.back().group);
  m_vLevels.pop_back();
  clip->SetCutDrawType(CutDrawType::kPrintCutPrint);
  m_vLevels.back().clip = std::move(clip);
  // The level keeps the gaps of the mask, and the builder gets the sum. With flag 1 noted before
  // and 2 in the mask, the level ends with 2 and the builder with 3.
  std::swap(m_vLevels.back().gaps, m_nGaps);
  m_nGaps |= m_vLevels.back().gaps;
  m_pFilled = nullptr;
}

void ObjectBuilder::Clip(ObjectFillRule rule) {
  BeginClip();
  Paint(ImportPaint::Fill(JOV_Color::kBlack, rule));
  BeginContent();
}

JOV_VektObject* ObjectBuilder::EndGroup() {
  if (m_vLevels.size() < 2) return nullptr;
  // Moves the clip into its group if the reader ended without any content.
  BeginContent();
  Level level = std::move(m_vLevels.back());
  m_vLevels.pop_back();
  m_pFilled = nullptr;
  const size_t count = level.group->GetChildren().size();
  // Before the test for an empty clip: a mask in which nothing was painted still shows its
  // backdrop.
  if (level.backdrop) level.clip->InsertChild(MakeBackdrop(*level.backdrop, *level.group), 0);
  // An empty clip hides all of the content, so the group goes with it.
  if (count == 0 || (level.clip && level.clip->GetChildren().empty())) return nullptr;
  // A gap in the mask means that something in it wasn't understood, and a clip made from the rest
  // could crop wrongly.
  if (level.clipType == JOV_VektObject::kClipMask && level.gaps == 0 &&
      MakeClip(level.clip, *level.group))
    level.clipType = JOV_VektObject::kClipPath;
  if (level.clipType == JOV_VektObject::kClipPath) {
    const bool hidesNothing = HidesNothing(*level.clip, *level.group);
    const std::optional<JOV_Color> steps =
        FindColorOfSteps(*level.group, level.clip->GetBounds(), hidesNothing);
    // The clip isn't needed if the children are just fills of it, or if it hides nothing. They
    // move to the group below, so null doesn't mean here that the content is lost.
    if (level.clipFills == count || (hidesNothing && !steps)) {
      m_vLevels.back().group->TakeChildrenOf(*level.group);
      return nullptr;
    }
    if (steps) {
      // The area beneath them also keeps the paper from shining through.
      JOV_VektObject* area = PaintClip(*level.clip, ImportPaint::Fill(*steps));
      // Before the area is put in, which keeps its own type: the steps are printed and the area
      // beneath is cut.
      level.group->SetCutDrawType(CutDrawType::kPrintCutPrint);
      if (area) level.group->InsertChild(area->RemoveFromParent(), 0);
    }
  }
  if (level.clip) level.group->AddChild(std::move(level.clip));
  level.group->SetClipType(level.clipType);
  return Count(1, 0) ? Add(std::move(level.group)) : nullptr;
}

bool ObjectBuilder::Step(uint64_t steps) {
  if (!limits::Step(steps)) Stop();
  return !IsStopped();
}

void ObjectBuilder::Stop() {
  // The flag stays set, and the limits are told too, so that work outside this builder can stop as
  // well.
  m_bStopped = true;
  limits::Refuse();
}

bool ObjectBuilder::Count(uint64_t objects, uint64_t nodes) {
  // The counters are signed, so going below 0 shows. Using up the last one is still allowed. A
  // file of 800 bytes has 100 objects more than the basic quarter of the limit.
  if ((m_nObjectsLeft -= objects) < 0 || (m_nNodesLeft -= nodes) < 0) Stop();
  return Step();
}

void ObjectBuilder::PlaceMarks() {
  JOV_Rect<double> box;
  for (const JOV_VektPath& path : TakeOutline()) box = Unite(box, path.GetCurveBounds());
  // An outline without an area leaves earlier marks as they were.
  if (!box.IsEmpty()) m_rcMarks = box;
}

void ObjectBuilder::ReviewCuts() {
  while (m_vLevels.size() > 1 && Step()) EndGroup();
  if (IsStopped()) return;
  // Masks come first, because the steps after them, and the review at the end, have to see the
  // objects that remain.
  if (!TakeInMasks(GetTop())) NoteGap(kGapLooks);
  UniteModules(GetTop());
  if (m_rcShown) ClipToPage(GetTop(), *m_rcShown);
  Note(::ReviewCuts(GetTop(), m_vPages));
}

ImportResult ObjectBuilder::Finish(bool bToOrigin) {
  while (m_vLevels.size() > 1 && Step()) EndGroup();
  GetTop().VisitLeaves([this](const JOV_VektObject& leaf) {
    // The visit can't be broken off, so after a stop the remaining leaves are passed over without
    // being weighed.
    if (!IsStopped() && (m_nWeightLeft -= WeighOutput(leaf)) < 0) Stop();
  });
  // A stop at whatever point refuses the whole import; a part of the artwork isn't handed out.
  if (IsStopped()) return {.failure = ImportFailure::kTooLarge};
  ImportResult result{.gaps = m_nGaps};
  if (GetTop().GetChildren().empty())
    result.failure = result.IsDamaged() ? ImportFailure::kDamaged : ImportFailure::kEmpty;
  if (result.failure != ImportFailure::kNone) return result;

  result.notes = m_nNotes;
  if (HasMaskedOutlines(GetTop())) result.notes |= kNoteMasks;
  // A new empty folder takes its place, so GetTop still has something to refer to.
  result.object = std::exchange(m_vLevels[0].group, std::make_unique<JOV_VektObjectGroupFolder>());
  const JOV_Rect<double> box = Unite(result.object->GetBounds(), result.object->GetOutputBounds());
  if (m_rcMarks) {
    constexpr double kInch = kDocumentUnitsPerInch;
    // They are laid around what is cut.
    std::vector<JOV_VektObject*> cut;
    result.object->CollectCuttable(cut);
    // With nothing to cut, the margins are measured from the box of everything.
    const JOV_Rect<double> in = cut.empty() ? box : JOV_VektObject::GetBoundsOfObjects(cut);
    // Marks one inch outside the cut give 1 on that side; marks within it give a negative margin.
    result.markMargins = {(in.left - m_rcMarks->left) / kInch, (in.top - m_rcMarks->top) / kInch,
                          (m_rcMarks->right - in.right) / kInch,
                          (m_rcMarks->bottom - in.bottom) / kInch};
  }
  // Last, because the marks aren't moved along and the margins need both in the same coordinates.
  if (bToOrigin) result.object->TransformPaths(Matrix3x3::Translation(-box.left, -box.top));
  return result;
}
