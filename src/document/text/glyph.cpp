/*
 * Builds, styles and places single letters of a text. BuildOutline draws a letter from its font,
 * while SetRecord takes over a stored one; both fill m_Record, with sizes in inches, and
 * m_Natural, with the font's measures per em. StoreStyle derives the record's scaled values from
 * m_Natural, so that one has to be set first. Place then combines the shape, the letter's own turn
 * and the text's pen into a matrix, and remembers it to recognise later changes by hand. The cell
 * for highlight, cursor and hits follows from the same record and pen.
 */
#include "document/text/glyph.h"

#include <algorithm>

#include "document/paths/path_polygons.h"
#include "document/text/glyph_stamps.h"
#include "document/text/text_object.h"
#include "geometry/plane.h"
#include "geometry/units.h"
#include "graphics/font_face.h"
#include "graphics/gfx_context2d.h"

namespace {

using Step = JOV_VektFontFace::Step;
// Units to the em of the outlines built here. Stored records may use another number, which is why
// each carries its own.
constexpr double kEm = 96;
constexpr double kInch = kDocumentUnitsPerInch;

// Steps are measured from the baseline in parts of the em. Adding the ascent puts the top of the
// line at 0: with an ascent of 0.8, the baseline comes to 76.8. The first step has to be a move,
// because only a move creates a path.
void AddOutline(JOV_VektPathList& paths, const std::vector<Step>& steps, double ascent,
                bool bOpen) {
  const auto map = [=](JOV_Point<double> point) { return (point + JOV_Point(0.0, ascent)) * kEm; };
  std::unique_ptr<JOV_VektPath> path;
  const auto finish = [&] {
    // Lone points are anchors for accents.
    if (!path || path->GetCurveBounds().Width() + path->GetCurveBounds().Height() == 0) return;
    if (!bOpen) path->Close();
    paths.AddPath(std::move(path));
  };
  for (const Step& step : steps) {
    const auto end = map(step.end), c1 = map(step.control1), c2 = map(step.control2);
    if (step.kind == Step::kMove) {
      finish();
      path = std::make_unique<JOV_VektPath>();
    }
    // A move comes down to the last branch too, where the empty path takes its first node. A line
    // to the point where the path already ends adds nothing and is left out.
    if (step.kind == Step::kQuad)
      path->QuadTo(c1.x, c1.y, end.x, end.y);
    else if (step.kind == Step::kCubic)
      path->CurveTo(c1.x, c1.y, c2.x, c2.y, end.x, end.y);
    else if (path->IsEmpty() || path->GetNodes().back().Position() != end)
      path->LineTo(end.x, end.y);
  }
  // No move follows the last path, so it is handed over here.
  finish();
}

/// Many fonts build a letter of strokes that overlap, and set accents into it. It looks whole, and
/// is to be cut so. The strokes of a single-line font stay, open or drawn there and back.
void MergeStrokes(JOV_VektPathList& paths) {
  constexpr double kFitTolerance = 0.02;
  const auto isOpen = [](const auto& path) { return !path->IsClosed(); };
  if (std::ranges::any_of(paths.GetPaths(), isOpen)) return;
  const auto flatten = [&paths](double tolerance) {
    Polygons strokes;
    for (const auto& path : paths.GetPaths()) strokes.push_back(PathToPolyline(*path, tolerance));
    return strokes;
  };
  // A coarse flattening is enough to decide. The finer one below is made only for letters that
  // really are merged.
  const Polygons rough = flatten(kRefitTolerance);
  // A stroke drawn there and back encloses next to nothing and would be lost in a union.
  if (std::ranges::any_of(rough, IsSliver)) return;
  // Strokes that overlap have more area than the letter, and the two rules for filling differ.
  const Polygons whole = polygons::Clean(rough);
  const auto hasSameArea = [area = polygons::GetArea(whole)](const Polygons& other) {
    return std::abs(std::abs(polygons::GetArea(other)) - area) < kFineTolerance;
  };
  // Untouched if the number of outlines and the area both stay the same. Two squares of 100 that
  // overlap by 20 add up to 200, but their union is one outline of 180, so they are merged.
  if (whole.size() == rough.size() &&
      (hasSameArea(rough) || hasSameArea(polygons::Clean(rough, true))))
    return;
  std::vector<const JOV_VektPath*> strokes;
  for (const auto& path : paths.GetPaths()) strokes.push_back(path.get());
  JOV_VektPathList letter;
  // The pointers in strokes lead into paths, so paths may be cleared only after this call.
  AddPolygons(letter, polygons::Clean(flatten(kPolygonTolerance)), kFitTolerance, strokes);
  paths.Clear();
  paths.AppendCopies(letter);
}

/// The area of an untransformed outline, of so many units to the em, with its corner at the origin.
Polygons GetArea(const JOV_VektPathList& outline, double em) {
  JOV_VektPathList paths;
  paths.CopyFrom(outline);
  // Brings both sides of a comparison to the same em: an outline of 2048 units to the em shrinks
  // by 96 / 2048.
  paths.ApplyTransform(Matrix3x3::Scale(kEm / em, kEm / em));
  Polygons area;
  for (const auto& path : paths.GetPaths()) area.push_back(PathToPolyline(*path));
  area = polygons::Clean(area);
  const JOV_Rect<double> box = polygons::GetBounds(area);
  // Outlines may be stored with different offsets; with their corners at the origin only the shape
  // counts.
  polygons::Transform(area, Matrix3x3::Translation(-box.left, -box.top));
  return area;
}

}  // namespace

// Leaves the glyph as it was when it returns false: the checks for the face, the style, the
// character and the outline come before the first change.
bool JOV_VektObjectGlyph::BuildOutline(std::string_view character, const JOV_VektTextStyle& style) {
  JOV_VektFontRef font = style.font;
  if (font.GetSource() == JOV_VektFontRef::kNone) font.SetDefaultSystemFont();
  const auto face = font.GetFace();
  if (!face || !style.IsValid() || character.empty()) return false;
  const bool isBreak = character == "\n";
  // A line break borrows the measures of a space, so that it has an advance and a cell for the
  // cursor, but it gets no paths.
  const auto outline = face->GetOutline(isBreak ? " " : character, font.IsSingleLine());
  if (!outline) return false;

  const JOV_VektFontFace::Metrics metrics = face->GetMetrics();
  m_Natural = {metrics.ascent, metrics.descent, metrics.leading, outline->advance};
  GetOwnPaths().Clear();
  if (!isBreak) AddOutline(GetOwnPaths(), outline->steps, metrics.ascent, font.IsSingleLine());
  MergeStrokes(GetOwnPaths());
  // Without paths there is no outline to measure, so the advance and the ascent stand in for it
  // and the ink box still has a width.
  const JOV_Rect<double> box =
      GetOwnPaths().IsEmpty() ? JOV_Rect(0.0, 0.0, outline->advance * kEm, metrics.ascent * kEm)
                              : GetOwnPaths().GetCurveBounds();
  // Only the kind of text and the line survive from the old record. Size, fit and advance are
  // filled in by StoreStyle, which needs the box set here.
  m_Record = {.character = character,
              .glyph_type = m_Record.glyph_type,
              .line = m_Record.line,
              .left_bearing = outline->leftBearing,
              .em = kEm,
              .em_xmin = box.left,
              .em_xmax = box.right,
              .em_ymin = box.top,
              .em_ymax = box.bottom};

  SetFillRule(ObjectFillRule::kWinding);
  SetName(isBreak ? JOV_String() : m_Record.character);
  StoreFont(font);
  StoreStyle(style);
  // The old layout belonged to the old outline, so the next Place sets the matrix afresh. A glyph
  // outside a text has nobody to lay it out and is placed at once.
  m_bPlaced = false;
  if (!GetParent()) Place({}, true);
  return true;
}

void JOV_VektObjectGlyph::StoreFont(const JOV_VektFontRef& font) {
  // Has to run while m_fontRef is still the old font: a fill comes back only when a single-line
  // font is left for another, and otherwise the present one stays.
  if (font.IsSingleLine())
    SetFillType(FillType::kNone);
  else if (m_fontRef.IsSingleLine())
    SetFillType(FillType::kColor);
  RemoveZ(m_fontRef.GetContentId());
  AddZ(font.GetContentId());
  SetLabel(font.GetName());
  m_fontRef = font;
  MarkModified();
}

void JOV_VektObjectGlyph::StoreStyle(const JOV_VektTextStyle& style) {
  Record& r = m_Record;
  r.font_size = style.size;
  r.font_tracking = style.tracking;
  r.font_voffset = style.vOffset;
  r.font_width = style.width;
  r.font_rotate = style.rotate;
  // With the same angle for both, the letter is turned as a whole instead of slanted.
  r.font_skew = style.separateSkew ? style.skew : style.rotate;
  SetRotateType(style.separateSkew ? kSkew : kAngle);

  r.fixsm = style.fixMode;
  const double height = (r.em_ymax - r.em_ymin) / r.em;
  // An empty or flat outline can't be fitted, and its height would be a divisor.
  const bool isFitted = r.fixsm != GlyphFixMode::kNone && !GetOwnPaths().IsEmpty() && height > 0 &&
                        r.em_xmax > r.em_xmin;
  // Stretches the outline to one em: 48 of 96 units is a height of 0.5, which gives a factor of 2.
  // The width follows only in the proportional mode.
  r.fixsy = isFitted ? 1 / height : 1;
  r.fixsx = r.fixsm == GlyphFixMode::kProportional ? r.fixsy : 1;

  r.ascent = m_Natural.ascent * r.font_size;
  r.descent = m_Natural.descent * r.font_size;
  r.leading = m_Natural.leading * r.font_size;
  const bool isVertical = r.glyph_type == TextKind::kVertical;
  const double advance = isVertical ? 1 : m_Natural.advance * r.fixsx;
  r.advance_width = advance * r.font_size * r.font_tracking;
  // In a column a letter takes one em, and a fitted one also the height it has gained: at a height
  // of 0.5 and a size of 1 that is 0.5 more. Record::GetGrowth takes the same amount out again.
  if (isVertical && isFitted) r.advance_width += (1 - height) * r.font_size;
  MarkModified();
}

bool JOV_VektObjectGlyph::TakeStyle(const JOV_VektTextStyle& style, unsigned values) {
  using Style = JOV_VektTextStyle;
  const Style before = GetTextStyle();
  Style next = before;
  // Alignment and line spacing belong to the text, so they are masked out here.
  if (!next.Take(style, values & ~(Style::kJustify | Style::kLineSpacing))) return false;
  // What is saved of a font that is missing here has no other face.
  if (before.font.IsMissing() && next.font.IsSameFont(before.font)) next.font = before.font;
  JOV_VektFontRef own = before.font;
  const bool isChosen = values & Style::kFont;
  // Looks the stored font up again by source and name, as it may be available by now.
  if (isChosen && own.IsMissing()) own.SetStoredFont(own.GetSource(), own.GetName());
  const bool isOwn = isChosen && next.font == own && !own.IsMissing();  // by now, or once again
  // If the chosen font is the letter's own, it is redrawn only when something else drew it, which
  // keeps a stored outline that already matches. Otherwise any other font means a new outline.
  if (isOwn ? IsStandIn() : next.font != before.font)
    return BuildOutline(JOV_String(m_Record.character), next);
  if (next.font != before.font) StoreFont(next.font);
  if (next.Compare(before) & ~unsigned(Style::kFont)) StoreStyle(next);
  return true;
}

// True in two cases: the font is here but draws another outline, or it is missing and yet the
// outline is what its reference draws now.
bool JOV_VektObjectGlyph::IsStandIn() const {
  // Which font it was that drew the letter isn't known any more once the project was saved.
  return m_fontRef.IsMissing() == IsDrawnIn(m_fontRef);
}

bool JOV_VektObjectGlyph::IsDrawnIn(const JOV_VektFontRef& font) const {
  // Parts of the em, the second a mean distance. Versions of a font differ by less, as a rule, and
  // those that stand for one another by more.
  constexpr double kSameAdvance = 0.001, kSameOutline = 0.001;
  // A trial letter without a text. Its size may be the default, since advance and outline are
  // compared per em.
  JOV_VektObjectGlyph drawn;
  if (!drawn.BuildOutline(m_Record.character, {.font = font})) return false;
  // In a column it isn't the font's.
  if (m_Record.glyph_type != TextKind::kVertical &&
      std::abs(drawn.m_Natural.advance - m_Natural.advance) > kSameAdvance)
    return false;
  // Equal nodes settle it cheaply; the areas are compared only when the nodes differ.
  if (HasSameOutline(drawn)) return true;
  const Polygons own = GetArea(GetOwnPaths(), m_Record.em),
                 others = GetArea(drawn.GetOwnPaths(), kEm);
  const Polygons between = polygons::Combine(own, others, polygons::Operation::kExclusiveOr);
  // The area between two outlines, divided by the perimeter, is their mean distance. With a
  // perimeter of 400 units, 0.001 * 96 * 400 allows 38.4 square units.
  return polygons::GetArea(between) <= kSameOutline * kEm * GetPerimeter(others);
}

void JOV_VektObjectGlyph::TakeLookOf(const JOV_VektObject& other) {
  other.CopyAppearanceTo(*this, kCopyAll & ~kCopyNames);
  // The copied look brings the other object's rule along, but overlapping strokes of a letter need
  // this one to look whole.
  SetFillRule(ObjectFillRule::kWinding);
  const JOV_VektObjectGlyph* glyph = AsGlyph(&other);
  if (m_fontRef.IsSingleLine())
    SetFillType(FillType::kNone);
  else if (glyph && glyph->m_fontRef.IsSingleLine())
    SetFillType(FillType::kColor);
}

void JOV_VektObjectGlyph::SetRecord(Record r, const JOV_VektFontRef& font) {
  constexpr double kLargest = 100'000, kSmallest = 1e-4;
  const Record defaults;
  // Values that are too large go back to their defaults. The negated test catches those that are
  // not numbers as well.
  for (const auto member :
       {&Record::ascent, &Record::descent, &Record::leading, &Record::left_bearing,
        &Record::right_bearing, &Record::advance_width, &Record::kerning, &Record::font_tracking,
        &Record::font_voffset, &Record::font_rotate, &Record::font_skew, &Record::em_xmin,
        &Record::em_xmax, &Record::em_ymin, &Record::em_ymax})
    if (!(std::abs(r.*member) < kLargest)) r.*member = defaults.*member;
  // These are used as factors and divisors, so zero and negative values are replaced too.
  for (const auto member :
       {&Record::font_size, &Record::font_width, &Record::em, &Record::fixsx, &Record::fixsy})
    if (!(r.*member >= kSmallest && r.*member < kLargest)) r.*member = defaults.*member;

  // Undoes what StoreStyle multiplied: an advance of 0.36 at size 0.5 and tracking 1.2 was 0.6 of
  // the em. When the product is almost 0, as with no tracking, the advance is estimated from the
  // right edge of the outline instead.
  const double stretch = r.font_size * r.font_tracking * r.fixsx;
  m_Natural = {r.ascent / r.font_size, r.descent / r.font_size, r.leading / r.font_size,
               std::abs(stretch) > 1e-9 ? r.advance_width / stretch
                                        : r.em_xmax / r.em + std::max(r.left_bearing, 0.0)};
  m_Record = std::move(r);
  m_fontRef = font;
  if (GetAppearance().fillRule == ObjectFillRule::kWinding) {
    // A new outline begins where it is seen, and the text needs it as the font draws it.
    const Matrix3x3 place = GetMatrix();
    // The matrix is taken off for the merge, so that the new paths are in the font's own
    // coordinates, and put back afterwards.
    SetMatrix({});
    MergeStrokes(GetOwnPaths());
    SetMatrix(place);
  }
  MarkModified();
}

JOV_VektTextStyle JOV_VektObjectGlyph::GetTextStyle() const {
  JOV_VektTextStyle style{.font = m_fontRef,
                          .size = m_Record.font_size,
                          .tracking = m_Record.font_tracking,
                          .vOffset = m_Record.font_voffset,
                          .width = m_Record.font_width,
                          .rotate = m_Record.font_rotate,
                          .skew = m_Record.font_skew,
                          .separateSkew = GetRotateType() == kSkew,
                          .fixMode = m_Record.fixsm};
  // Outside a text these two keep the defaults of the style.
  if (const JOV_VektObjectGroupText* text = AsText(GetParent())) {
    style.lineSpacing = text->GetLineSpacing();
    style.justify = text->GetJustify();
  }
  return style;
}

bool JOV_VektObjectGlyph::HasSameOutline(const JOV_VektObjectGlyph& other) const {
  return std::ranges::equal(
      GetOwnPaths().GetPaths(), other.GetOwnPaths().GetPaths(), [](const auto& a, const auto& b) {
        return std::ranges::equal(a->GetNodes(), b->GetNodes(), {}, &JOV_VektPoint::BasePosition,
                                  &JOV_VektPoint::BasePosition);
      });
}

// Its place.

Matrix3x3 JOV_VektObjectGlyph::GetShapeMatrix() const {
  // Fit and width leave the outline's left and bottom edge where they are.
  const Record& r = m_Record;
  const double scale = r.font_size * kInch / r.em;
  const double sx = r.fixsx * r.font_width, sy = r.fixsy;
  // The offsets hold the left and bottom edges: with a left edge of 10 and a factor of 2, 20 - 10
  // is 10 again. Taking off the ascent puts the baseline at y = 0.
  return Matrix3x3::Affine(sx * scale, 0, 0, sy * scale, r.em_xmin * (1 - sx) * scale,
                           r.em_ymax * (1 - sy) * scale - r.ascent * kInch);
}

// In document units around the letter's origin on the baseline, before turn and pen. Two corners
// are enough because the shape matrix only scales and shifts.
JOV_Rect<double> JOV_VektObjectGlyph::GetInkBox() const {
  const Matrix3x3 shape = GetShapeMatrix();
  const auto topLeft = shape.Map({m_Record.em_xmin, m_Record.em_ymin});
  const auto bottomRight = shape.Map({m_Record.em_xmax, m_Record.em_ymax});
  return {topLeft.x, topLeft.y, bottomRight.x, bottomRight.y};
}

double JOV_VektObjectGlyph::Record::GetGrowth() const {
  return glyph_type == TextKind::kVertical && fixsm != GlyphFixMode::kNone
             ? advance_width - font_size * font_tracking
             : 0;
}

Matrix3x3 JOV_VektObjectGlyph::Record::GetTurn(JOV_Point<double> pivot) const {
  // Falling back to no turn keeps the matrix invertible, which Place and HitSide rely on.
  const Matrix3x3 turn = GetTurnMatrix(-font_rotate, -font_skew).About(pivot);
  // Angles a quarter turn apart would flatten the letter to a line.
  return std::abs(turn.m11 * turn.m22 - turn.m12 * turn.m21) < 1e-3 ? Matrix3x3() : turn;
}

// The pen is where the text puts the letter. Without bMove the layout is only noted and the glyph
// stays where it is.
void JOV_VektObjectGlyph::Place(const Matrix3x3& pen, bool bMove) {
  Matrix3x3 cell = pen;
  if (m_Record.font_rotate != 0 || m_Record.font_skew != 0) {
    const JOV_Rect<double> ink = GetInkBox();
    const bool isOnPath = m_Record.glyph_type == TextKind::kOnPath;
    // On a path the letter turns about its left end on the baseline, elsewhere about the middle of
    // its ink.
    cell = m_Record.GetTurn(isOnPath ? JOV_Point(ink.left, 0.0) : ink.Center()) * pen;
  }
  const Matrix3x3 layout = GetShapeMatrix() * cell;
  if (bMove && (!m_bPlaced || layout != m_mLayout)) {
    // What was done to the glyph on its own, by hand or by another program, goes along.
    const bool isAsLaidOut = !m_bPlaced || GetMatrix() == m_mLayout;
    // Takes the old layout out of the matrix and puts the new one in. A letter laid out at 100 and
    // pushed by hand to 105 lands at 305 when its new place is 300. If the matrix is refused, the
    // old layout stays on record, so later comparisons still fit.
    if (!SetMatrix(isAsLaidOut ? layout : GetMatrix() * m_mLayout.Inverse() * layout)) return;
  }
  m_mCell = cell;
  m_mLayout = layout;
  m_bPlaced = true;
}

JOV_VektObjectHiliteBox JOV_VektObjectGlyph::GetHiliteBox() const {
  const Record& r = m_Record;
  // A fitted letter in a column grows upwards from its bottom edge, so the cell begins higher by
  // that growth.
  const double top = -(r.ascent + r.GetGrowth()) * kInch, advance = r.advance_width * kInch;
  JOV_Rect<double> cell(0, top, advance, r.descent * kInch);
  if (r.glyph_type == TextKind::kVertical) {
    // A column cell is one em wide around the middle of the ink, and its length is the advance.
    const double middle = GetInkBox().Center().x, half = r.font_size * kInch / 2;
    cell = {middle - half, top, middle + half, top + advance};
  }
  return {cell, m_mCell * GetParentTransform()};
}

JOV_VektObjectHiliteBox::Edge JOV_VektObjectGlyph::GetCursorLine(bool bLeading) const {
  const JOV_VektObjectHiliteBox box = GetHiliteBox();
  if (m_Record.glyph_type == TextKind::kVertical)
    return bLeading ? box.GetTopEdge() : box.GetBottomEdge();
  return bLeading ? box.GetLeftEdge() : box.GetRightEdge();
}

int JOV_VektObjectGlyph::HitSide(JOV_Point<double> point) const {
  const JOV_VektObjectHiliteBox box = GetHiliteBox();
  // Back through pen and parent, so that a turned letter can be tested against an upright cell.
  // The result is 0 outside, -1 in the first half and 1 from the middle on: in a cell 10 wide, 4
  // gives -1 and 5 gives 1.
  const JOV_Point<double> inCell = box.matrix.Inverse().Map(point), middle = box.rect.Center();
  if (!box.rect.Contains(inCell)) return 0;
  const bool isVertical = m_Record.glyph_type == TextKind::kVertical;
  return (isVertical ? inCell.y < middle.y : inCell.x < middle.x) ? -1 : 1;
}

void JOV_VektObjectGlyph::AddCell(JOV_GfxContext2d& context) const {
  const auto corners = GetHiliteBox().GetCorners();
  context.MoveTo(corners[0].x, corners[0].y);
  for (const JOV_Point<double> corner : corners) context.LineTo(corner.x, corner.y);
  context.ClosePath();
}

void JOV_VektObjectGlyph::DrawHighlight(JOV_GfxContext2d& context) const {
  JOV_Color fill;
  GetFillColor(fill);
  // The darkest channel decides. White letters get the strong blue to stand out from; black or
  // pure yellow ones, with a channel at 0, get the pale one.
  const bool isLight = std::min({fill.fRed, fill.fGreen, fill.fBlue}) > 170 / 255.0;
  AddCell(context);
  context.SetColorValue(isLight ? JOV_Color(50, 137, 255) : JOV_Color(181, 213, 255));
  context.Fill();
}

JOV_Rect<double> JOV_VektObjectGlyph::GetDrawnBounds() const {
  const JOV_Rect<double> box = Unite(GetBounds(), GetOutputBounds());
  // An empty box is not grown, or nothing would turn into an area to be drawn.
  if (box == JOV_Rect<double>{}) return box;
  const JOV_VektAppearance& look = GetAppearance();
  // A mitred corner reaches half the stroke width times the limit: width 4 and limit 4 give 8. The
  // factor of at least 2 leaves room for other corners and ends.
  return Grown(box, look.strokeWidth / 2 * std::max(look.miterLimit, 2.0));
}

bool JOV_VektObjectGlyph::Draw(JOV_GfxContext2d& context, unsigned flags, const JOV_Color* fill,
                               const JOV_Color* stroke) const {
  // The ordinary drawing runs only when the stamp reports that it didn't draw.
  return DrawByStamp(*this, context, flags) || JOV_VektObject::Draw(context, flags, fill, stroke);
}

void JOV_VektObjectGlyph::CopyMembersFrom(const JOV_VektObject& source) {
  // The cast isn't checked, so the source has to be a glyph. The layout is copied too, so that
  // Place can still tell what was moved by hand in the copy.
  const auto& glyph = static_cast<const JOV_VektObjectGlyph&>(source);
  m_Record = glyph.m_Record;
  m_Natural = glyph.m_Natural;
  m_fontRef = glyph.m_fontRef;
  m_mCell = glyph.m_mCell;
  m_mLayout = glyph.m_mLayout;
  m_bPlaced = glyph.m_bPlaced;
}
