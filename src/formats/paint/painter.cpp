/*
 * Turns fills, strokes, shadings and pictures, each with its state, into calls on an
 * ObjectBuilder. A painting call first has EnterClip bring the builder's open groups in line with
 * the state's chain of clips, then traces the path in page coordinates and paints it. The clip at
 * depth d lies in m_vOpen at d - 1. Masks and tiling cells go through the same painter by way of
 * PaintApart, which sets the open clips and the line type aside meanwhile. Groups stay open after
 * painting, as the next call may need them.
 */
#include "formats/paint/painter.h"

#include <ranges>

#include "document/pictures/picture.h"
#include "formats/color_steps.h"
#include "geometry/plane.h"
#include "geometry/units.h"

namespace paint {
namespace {

/// Clips within each other. Programs that never undo theirs go deeper; the innermost then gives
/// way.
constexpr size_t kDeepestClip = 100;

/// With 256 levels, as a project keeps it: what looks the same is found and welded as one.
JOV_Color ToColor(const Rgb& rgb) {
  return JOV_Color(JOV_Color(rgb.red, rgb.green, rgb.blue).GetPacked());
}

/// Whether the path is the edge of the area, in which the matrix puts it.
bool IsBox(const Path& path, const Matrix3x3& matrix, const JOV_Rect<double>& area) {
  const auto points = std::views::transform(
      path.GetNodes(), [&](const Path::Node& node) { return matrix.Map(node.point); });
  // The slack is a thousandth of the shorter side: 0.05 for an area of 200 by 50.
  return AreCornersOf(area, points, 0.001 * std::min(area.Width(), area.Height()));
}

bool Holds(const Clip& clip, const JOV_Rect<double>& box, double slack) {
  return Grown(clip.path.GetBounds(), slack).Contains(box);
}

/// The innermost clip that somebody drew, if the frames within it hide nothing of it.
std::shared_ptr<const Clip> FindOutline(const std::shared_ptr<const Clip>& innermost,
                                        double slack) {
  std::shared_ptr<const Clip> outline = innermost;
  while (outline && (outline->isFrame || outline->paintMask)) outline = outline->outer;
  if (!outline) return nullptr;
  // Flattened, because GetBounds counts the controls of a curve, which may lie far outside it.
  const JOV_Rect<double> box = outline->path.Flattened().GetBounds();
  // Masks are passed over here, but a frame that cuts into the outline's box rules it out.
  for (auto clip = innermost; clip != outline; clip = clip->outer)
    if (clip->isFrame && !Holds(*clip, box, slack)) return nullptr;
  return outline;
}

}  // namespace

Tiling Tiling::Read(const Value& pattern, std::function<void(const State&)> paintCell) {
  // The corners may come in either order: 10 20 0 0 gives the box from 0, 0 to 10, 20.
  const Numbers box = pattern.Get("BBox").GetNumbers();
  const double x0 = NumberAt(box, 0), y0 = NumberAt(box, 1);
  const double x1 = NumberAt(box, 2), y1 = NumberAt(box, 3);
  return {{std::min(x0, x1), std::min(y0, y1), std::max(x0, x1), std::max(y0, y1)},
          std::abs(pattern.Get("XStep").GetNumber()),
          std::abs(pattern.Get("YStep").GetNumber()),
          std::move(paintCell)};
}

void Ink::SetColor(SharedColorSpace newSpace, std::span<const double> components) {
  // Has to come before the move below, which leaves newSpace empty.
  color = newSpace->ToRgb(components);
  space = std::move(newSpace);
  gradient = nullptr;
  tiling = nullptr;
}

void State::AddClip(Clip inner) {
  // At depth 100 the new clip replaces the innermost: its outer is the one at 99, so it gets 100
  // again. States that share the old chain keep it, since clips are const.
  inner.outer = clip && clip->depth >= kDeepestClip ? clip->outer : clip;
  inner.depth = inner.outer ? inner.outer->depth + 1 : 1;
  clip = std::make_shared<const Clip>(std::move(inner));
}

void State::ClipToBox(const Numbers& box) {
  if (box.size() < 4) return;
  Clip frame{.isFrame = true};
  // Corners given the other way round make a negative width or height, which spans the same box.
  frame.path.AddRect(box[0], box[1], box[2] - box[0], box[3] - box[1], matrix);
  AddClip(std::move(frame));
}

Painter::Painter(ObjectBuilder& builder, const Names& names, double unitsPerPoint)
    : m_builder(builder), m_names(names), m_fRounding(0.04 * unitsPerPoint) {
  // With 10 units to the point, a unit is a tenth of a point and the slack of 0.04 points is 0.4
  // units.
  builder.SetUnits(kDocumentUnitsPerInch / 72 / unitsPerPoint, ObjectBuilder::kYUp);
}

void Painter::EnterClip(const std::shared_ptr<const Clip>& clip) {
  const size_t depth = clip ? clip->depth : 0;
  // A clip that is open at its depth has its outer ones open too. Otherwise the outer is entered
  // first, which ends whatever lies deeper. With A and B open and C within A wanted, the inner
  // call keeps A and ends B, then C opens.
  if (clip && (depth > m_vOpen.size() || m_vOpen[depth - 1] != clip)) {
    EnterClip(clip->outer);
    Open(*clip);
    m_vOpen.push_back(clip);
  }
  // Null has depth 0, so it ends all the groups.
  for (; m_vOpen.size() > depth; m_vOpen.pop_back()) m_builder.EndGroup();
}

void Painter::Open(const Clip& clip) {
  const auto name = [this](const std::string& kind, int& count) {
    return '<' + kind + (m_names.areCounted ? ' ' + std::to_string(++count) : "") + '>';
  };
  if (clip.paintMask) {
    m_builder.BeginMask(name("masked", m_nMasks),
                        clip.backdrop ? std::optional(ToColor(*clip.backdrop)) : std::nullopt);
    // What the mask paints must come between BeginMask and BeginContent. The group is ended later,
    // in EnterClip.
    PaintApart(clip.paintMask);
    return m_builder.BeginContent();
  }
  ImportPaint white = ImportPaint::Fill(ToColor({1, 1, 1}), clip.rule);
  white.name = m_names.clipShape;
  m_builder.BeginClip(name("clipped", m_nClips), m_names.clipGroup);
  Trace(clip.path);
  m_builder.Paint(white);
  m_builder.BeginContent();
}

void Painter::Trace(const Path& path) {
  // The nodes have been through their matrix. Whoever needs another for the paint must set it
  // after this call.
  m_builder.SetMatrix({});
  const auto& nodes = path.GetNodes();
  for (size_t i = 0; i < nodes.size(); ++i) {
    const Point at = nodes[i].point;
    // Many programs end a path with a move, which draws nothing.
    if (nodes[i].kind == Path::kMove && i + 1 < nodes.size()) m_builder.MoveTo(at);
    if (nodes[i].kind == Path::kLine) m_builder.LineTo(at);
    // Path adds the three nodes of a curve together, so the two before its end are its controls.
    if (nodes[i].kind == Path::kCurve)
      m_builder.CurveTo(nodes[i - 2].point, nodes[i - 1].point, at);
    if (nodes[i].kind == Path::kClose) m_builder.ClosePath();
  }
}

bool Painter::IsSeen(const Ink& ink) const {
  // A line type keeps paint that is clear, but not that of an invisible space.
  return !ink.space->isInvisible && (ink.alpha > 0 || m_lineType);
}

ImportPaint Painter::MakeFill(const Ink& ink, ObjectFillRule rule) {
  // A space without components has no colour to give, so grey stands in for it.
  const bool isTexture = ink.tiling && ink.space->components == 0;
  ImportPaint paint = ImportPaint::Fill(ToColor(isTexture ? kUnknownPaint : ink.color), rule);
  paint.look.fillAlpha = ink.alpha;
  if (m_lineType) paint.SetLineType(*m_lineType);
  if (ink.gradient) {
    paint.look.fillType = FillType::kGradient;
    paint.look.gradient = *ink.gradient;
    // The gradient's points are in pattern coordinates. Trace resets the matrix, so the path must
    // be traced before this.
    m_builder.SetMatrix(ink.patternMatrix);
  }
  return paint;
}

void Painter::Fill(const Path& path, ObjectFillRule rule, const State& state) {
  if (path.GetNodes().size() < 2 || !IsSeen(state.fill)) return;
  EnterClip(state.clip);
  Trace(path);
  ImportPaint paint = MakeFill(state.fill, rule);
  paint.look.blendMode = state.blendMode;
  if (state.fill.tiling) paint.pattern = MakePattern(state.fill, path);
  m_builder.Paint(paint);
}

ImportPattern Painter::MakePattern(const Ink& ink, const Path& path) {
  const Tiling& tiling = *ink.tiling;
  // Holding the ink by value keeps the tiling alive as long as this function; the painter must
  // live as long too. The cell gets a fresh state, with the ink's colour for both fill and stroke.
  const auto drawCell = [this, ink](const Matrix3x3& place) {
    const JOV_Rect<double>& box = ink.tiling->box;
    State state{.matrix = place};
    state.fill.color = state.stroke.color = ink.color;
    Clip edge;
    edge.path.AddRect(box.left, box.top, box.Width(), box.Height(), place);
    state.AddClip(std::move(edge));
    PaintApart([&] { ink.tiling->paintCell(state); });
  };
  // Seen from the pattern, a rectangle along its axes coincides with its own bounds, which the
  // last value below tells.
  const Matrix3x3 toPattern = ink.patternMatrix.Inverse();
  return {tiling.box,
          {tiling.stepX, tiling.stepY},
          ink.patternMatrix,
          drawCell,
          IsBox(path, toPattern, path.GetBounds(toPattern))};
}

void Painter::PaintApart(const std::function<void()>& paint) {
  // Were the page's clips still listed, EnterClip would end their groups to open those of the mask
  // or cell.
  auto open = std::exchange(m_vOpen, {});
  const auto lineType = std::exchange(m_lineType, {});
  paint();
  // Ends the groups that paint() left open, before the outer list returns.
  EnterClip(nullptr);
  m_vOpen = std::move(open);
  m_lineType = lineType;
}

void Painter::Stroke(const Path& path, const State& state) {
  const Ink& ink = state.stroke;
  if (path.GetNodes().size() < 2 || !IsSeen(ink)) return;
  // A stroke has one colour.
  if (ink.gradient || ink.tiling) m_builder.Note(kNotePlainStrokes);
  const JOV_Color color =
      ink.gradient ? GetMean(ink.gradient->GetStops()).color : ToColor(ink.color);
  ImportPaint paint = ImportPaint::Stroke(color, std::abs(state.lineWidth));
  paint.look.strokeAlpha = ink.alpha;
  if (m_lineType) paint.SetLineType(*m_lineType);
  // Keeps the number within the enum: 5 becomes 2, and -1 becomes 0.
  paint.look.strokeCap = StrokeCap(std::clamp(state.lineCap, 0, 2));
  paint.look.strokeJoin = StrokeJoin(std::clamp(state.lineJoin, 0, 2));
  paint.look.miterLimit = Within(state.miterLimit, 1, 1000);
  paint.dashes = state.dashes;
  paint.look.blendMode = state.blendMode;
  EnterClip(state.clip);
  Trace(path);
  // Set after Trace, which resets it: the points are on the page, while the width and dashes are
  // still in the state's coordinates.
  m_builder.SetMatrix(state.matrix);
  m_builder.Paint(paint);
}

void Painter::Shade(const std::optional<JOV_VektGradient>& gradient, const Numbers& box,
                    const Path& page, State state) {
  auto outline = FindOutline(state.clip, m_fRounding);
  const auto isBox = [](const Clip& clip) { return IsBox(clip.path, {}, clip.path.GetBounds()); };
  if (!gradient) {
    // Grey over the whole page would hide the drawing, so boxes that hold the page don't count as
    // outlines here.
    while (outline && isBox(*outline) && Holds(*outline, page.GetBounds(), m_fRounding))
      outline = FindOutline(outline->outer, m_fRounding);
    if (!outline) return;
  }
  // The shading's box is its outline, where it has no other but the page's or a larger box.
  if (box.size() >= 4 && (!outline || isBox(*outline))) {
    Clip own;
    own.path.AddRect(box[0], box[1], box[2] - box[0], box[3] - box[1], state.matrix);
    // A box that holds the outline would cut nothing off it, so it adds no clip.
    if (!outline || !Holds(own, outline->path.GetBounds(), m_fRounding)) {
      state.AddClip(std::move(own));
      outline = state.clip;
    }
  }
  const Ink ink{.color = kUnknownPaint,
                .alpha = state.fill.alpha,
                .gradient = gradient ? std::make_shared<JOV_VektGradient>(*gradient) : nullptr,
                .patternMatrix = state.matrix};
  // Made anew for each attempt, as MakeFill also sets the builder's matrix, which Trace resets in
  // between.
  const auto makeFill = [&] {
    ImportPaint paint = MakeFill(ink, outline ? outline->rule : ObjectFillRule::kWinding);
    paint.look.blendMode = state.blendMode;
    // Without an outline, or when the last shading had the same one, this shape isn't to be cut
    // again.
    if (!outline || outline == m_pShaded) paint.look.cutDrawType = CutDrawType::kPrintCutPrint;
    return paint;
  };
  EnterClip(state.clip);
  // PaintClip is tried where the outline is the innermost clip or there is none. Otherwise, or
  // when it answers false, the shape is traced as an object of its own.
  if ((outline && outline != state.clip) || !m_builder.PaintClip(makeFill())) {
    Trace(outline ? outline->path : page);
    m_builder.Paint(makeFill());
  }
  // Sharing ownership keeps the clip alive, so no later clip can have its address and pass for it.
  m_pShaded = outline;
}

void Painter::SetLineType(std::string_view mark) {
  m_lineType.reset();
  // The number is the last character alone: a mark that ends in 7 gives 7.
  if (mark.starts_with(kLineTypeMark)) m_lineType = mark.back() - '0';
}

void Painter::BeginHidden(const JOV_String& name) {
  // Open clip groups must end first, or the hidden group would lie within them.
  EnterClip(nullptr);
  m_builder.BeginGroup(name);
}

void Painter::EndHidden() {
  // Without this, EndGroup would end a clip's group instead of the hidden one.
  EnterClip(nullptr);
  if (JOV_VektObject* group = m_builder.EndGroup()) group->SetVisible(false);
}

void Painter::Picture(JOV_VektPicture::Ptr picture, const Matrix3x3& placing, const State& state) {
  EnterClip(state.clip);
  m_builder.SetMatrix(placing);
  JOV_VektObject* placed =
      m_builder.Picture(std::move(picture), state.fill.alpha, state.hasWhitePictures);
  if (placed && *m_names.picture) placed->SetName(m_names.picture);
}

}  // namespace paint
