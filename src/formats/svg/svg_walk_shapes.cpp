/*
 * Turns shapes and pictures into objects with their fills, strokes, patterns and names. DrawShape
 * has the outline built in m_pBuilder, chooses paints from the style, lets the id change them and
 * then paints. ChoosePaint settles colours and gradients itself and hands a pattern back, which
 * MakePattern turns into a function that draws one cell. Boxes for gradients and patterns come
 * from the outline waiting in the builder, so paints have to be chosen after it is built and
 * before it is painted or taken.
 */
#include <cstdio>

#include "formats/color_steps.h"
#include "formats/object_builder.h"
#include "formats/svg/svg_image.h"
#include "formats/svg/svg_path_data.h"
#include "formats/svg/svg_walk.h"
#include "geometry/plane.h"
#include "geometry/units.h"

namespace {

using Point = JOV_Point<double>;
using Stop = JOV_VektGradient::GRADIENT_RECORD;
using enum SvgMeasure::Axis;

/// Files that are made for cutting say in a shape's id what is to be done with it.
struct IdSuffix {
  std::string_view text;
  CutDrawType type;
  bool isDashed = false;
};
// The first entry found in an id wins, in the order of this table and not of the id.
constexpr IdSuffix kIdSuffixes[] = {{".SCORE", CutDrawType::kCut, true},
                                    {".DRAW", CutDrawType::kDraw},
                                    {".P2CP", CutDrawType::kPrintCutPrint},
                                    {".P2CC", CutDrawType::kPrintCutCut},
                                    {".PERF", CutDrawType::kCut, true}};

/// In document units. ".PERF.72.36" gives dash and gap in points.
std::vector<double> GetSuffixDashes(std::string_view suffix) {
  // The widths of 31 leave room for the closing zero. Only digits are read, so ".PERF.72.36" is
  // two whole numbers and no fraction.
  char dash[32], gap[32];
  if (std::sscanf(std::string(suffix).c_str(), ".PERF.%31[0-9].%31[0-9]", dash, gap) == 2) {
    const auto toUnits = [](const char* points) {
      // 72 points are an inch. A dash or gap that is missing or rounds to 0 brings the default
      // lengths below.
      return std::round(JOV_String(points).ToDouble() * kDocumentUnitsPerInch / 72);
    };
    if (toUnits(dash) > 0 && toUnits(gap) > 0) return {toUnits(dash), toUnits(gap)};
  }
  return {4, 4};
}

// Changes the finished paint, so it has to come after fill and stroke are chosen. The name ends
// where the suffix begins: "door.PERF.72.36" is called "door".
void ApplyId(std::string_view id, double scale, ImportPaint& paint) {
  paint.name = id;
  for (const IdSuffix& suffix : kIdSuffixes) {
    const size_t at = id.find(suffix.text);
    if (at == id.npos) continue;
    paint.name = id.substr(0, at);
    paint.look.cutDrawType = suffix.type;
    if (!suffix.isDashed) return;
    paint.dashes = GetSuffixDashes(id.substr(at));
    // Lengths of a paint are in user units, but these are fixed in the document, so the scale is
    // taken out: at a scale of 2 a dash of 4 is given as 2.
    for (double& length : paint.dashes) length /= scale;
    // It is a line, whatever it inherits, and only strokes have dashes.
    paint.look.fillType = FillType::kNone;
    paint.pattern.reset();
    // The exchange turns the stroke on and tells whether there was one. If not, the line takes the
    // colour of the fill, which is still there although the fill is off, and a width of 0.
    if (std::exchange(paint.look.strokeType, StrokeType::kColor) == StrokeType::kNone) {
      paint.look.strokeColor = paint.look.fillColor;
      paint.look.strokeWidth = 0;
    }
    return;
  }
}

bool IsPainted(const JOV_VektAppearance& look) {
  return (look.fillType != FillType::kNone && look.fillAlpha > 0) ||
         (look.strokeType != StrokeType::kNone && look.strokeAlpha > 0);
}

}  // namespace

void SvgWalk::DrawShape(const SvgElement& element, const State& state) {
  const SvgStyle& style = state.style;
  // What a group hides is kept, for the user to show.
  if (!style.isVisible && (!state.isInHiddenGroup || state.purpose != kArtwork)) return;
  m_pBuilder->SetMatrix(state.matrix);
  const auto& sizes = style.own.sizes;
  SvgElement sized;
  // The element is copied only where a style gives sizes. They go in front of the attributes, to
  // come before a "width" or "height" of the element.
  if (!sizes.empty()) sized = element;
  sized.attributes.insert(sized.attributes.begin(), sizes.begin(), sizes.end());
  FindSvgOutline(element.name)(sizes.empty() ? element : sized, state.measure, *m_pBuilder);
  if (m_pBuilder->GetOutline().empty()) return;
  const std::string_view id = element.FindAttribute("id");
  // Such a shape asks for the marks to be placed and isn't drawn itself.
  if (state.purpose == kArtwork && id.find(".REGMARKS") != id.npos) return m_result.PlaceMarks();

  // For a clip or a box this plain fill is enough, as the outline is what counts there. Colours
  // and strokes are left alone.
  ImportPaint paint = ImportPaint::Fill(JOV_Color::kBlack, style.clipRule);
  if (state.purpose != kClipping && state.purpose != kMeasuring) {
    paint.look.fillRule = style.fillRule;
    if (const SvgElement* pattern = ChoosePaint(style.fill, style.fillOpacity, state, paint.look))
      paint.pattern = MakePattern(*pattern, state);
    // ChoosePaint leaves the fill off for a pattern. It has to be on, or IsPainted would take the
    // shape for an unpainted one.
    if (paint.pattern) {
      paint.look.fillType = FillType::kColor;
      paint.look.fillColor = JOV_Color::kMidGrey;
    }
    ChooseStroke(state, paint);
  }
  ApplyId(id, m_pBuilder->GetScale(), paint);
  // An editor on the web keeps its page as such a shape, which stays as it was when that changes.
  if (id == "canvas_background" && state.purpose == kArtwork) m_result.AddPage(GetOutlineBox());
  if (double type; element.GetAttribute("vekt:linetype", type)) paint.SetLineType(type);
  // Offices on the web fill what has no fill without any opacity. Our own files keep the colour of
  // lines that are only cut in that.
  if (!paint.isOwn && !(paint.look.fillAlpha > 0)) {
    paint.look.fillType = FillType::kNone;
    paint.look.fillAlpha = 1;
    paint.pattern.reset();
  }
  // Programs lay unpainted shapes around others, to find them again or to catch the pointer, and
  // have texts run along them.
  const bool isHelper = style.own.catchesPointer || m_document.HasTextAlong(element) ||
                        element.FindAttribute("class") == "BoundingBox";
  if (isHelper && !paint.isOwn && !IsPainted(paint.look)) {
    // Nothing will paint this outline, so it is taken out of the builder.
    m_pBuilder->TakeOutline();
    return;
  }
  JOV_VektObject* shape = m_pBuilder->Paint(paint);
  if (shape && !style.isVisible) shape->SetVisible(false);
  // Adds 1 for a visible shape and 0 for a hidden one; DrawGroup compares the count to see whether
  // a group shows anything.
  m_nShown += style.isVisible;
}

SvgWalk::Rect SvgWalk::GetOutlineBox() const {
  // The waiting outline has been through the full matrix. The paths are taken back one by one and
  // measured after that, which gives a closer box for a rotated shape than turning a finished box
  // back would.
  const Matrix3x3 back = m_pBuilder->GetFullMatrix().Inverse();
  Rect box;
  for (JOV_VektPath path : m_pBuilder->GetOutline()) {
    path.TransformAndBake(back);
    if (path.GetNodeCount() > 1) box = Unite(box, path.GetCurveBounds());
  }
  return box;
}

// `opacity` is that of the fill or stroke, which is multiplied with the colour's own and that of
// the groups. The result lands in the fill of `look` even for a stroke, from where ChooseStroke
// fetches it.
const SvgElement* SvgWalk::ChoosePaint(const SvgPaint& paint, double opacity, const State& state,
                                       JOV_VektAppearance& look) {
  const auto setColor = [&](const JOV_Color& color, double alpha) {
    // With an alpha of 0 the fill is off, but fillAlpha still gets the other opacities, which a
    // pattern needs. Otherwise 0.5 of each of the three gives 0.125.
    look.fillType = alpha > 0 ? FillType::kColor : FillType::kNone;
    look.fillColor = state.isAlphaMask ? JOV_Color::kWhite : JOV_Color(color.GetPacked());
    look.fillAlpha = (alpha > 0 ? alpha : 1) * opacity * state.opacity;
  };
  // The start is no fill, which is what stays where a return below sets nothing else.
  setColor(JOV_Color::kWhite, 0);
  const SvgElement* element = FindUnused(paint.server);
  if (element && element->name == "pattern") return element;
  if (!element || !element->name.ends_with("Gradient")) {
    // Something was found that is no paint server. This is noted, and the fallback colour is used,
    // as it is where nothing was found.
    if (element) m_result.NoteGap(kGapLooks);
    if (!paint.color) return nullptr;
    const JOV_Color color = state.style.Resolve(*paint.color);
    setColor(color, color.fAlpha);
    return nullptr;
  }

  const SvgPaintServer server(m_document, *element);
  const SvgElement* content = server.GetContent();
  if (!content || !m_result.Step(8 * content->children.size())) return nullptr;
  std::vector<Stop> stops;
  for (const SvgElement* stop : content->children) {
    if (stop->name != "stop") continue;
    const SvgStyle& style = GetStyleInPlace(*stop);
    const double offset = ParseSvgShare(stop->FindAttribute("offset")).value_or(0);
    JOV_Color color = style.Resolve(style.own.stopColor);
    // Moves the colour's own opacity into `alpha`: a colour at 0.5 with a "stop-opacity" of 0.5
    // gives a stop at 0.25.
    double alpha = std::exchange(color.fAlpha, 1) * style.own.stopOpacity;
    if (state.isAlphaMask) color = JOV_Color::kWhite;
    // A mask goes by the brightness of a gradient alone.
    if (state.purpose == kMasking) {
      // The opacity is worked into the brightness: white at 0.5 becomes an opaque middle grey.
      color = JOV_Color(color.fRed * alpha, color.fGreen * alpha, color.fBlue * alpha);
      alpha = 1;
    }
    // Offsets may not fall, so 0.5 followed by 0.2 becomes 0.5 twice.
    stops.push_back(
        {float(std::max(offset, stops.empty() ? 0.0 : stops.back().fOffset)), color, float(alpha)});
  }
  if (stops.empty()) return nullptr;
  JOV_VektGradient gradient = server.MakeGradient(std::move(stops), GetOutlineBox(), state.measure);
  const Stop mean = GetMean(gradient.GetStops());
  // In a mask that goes by opacity the stops were white times their opacity, so the red part holds
  // it.
  const double opaque = state.isAlphaMask ? mean.color.fRed : mean.fOpacity;
  // The mean is set even beside a gradient, because strokes are painted with it. A gradient has
  // the opacity in its stops and gets 1 here; one left with a single stop becomes a plain colour
  // with that stop's opacity.
  setColor(mean.color, gradient.GetStops().size() > 1 ? 1 : opaque);
  if (gradient.GetStops().size() > 1) {
    look.fillType = FillType::kGradient;
    look.gradient = std::move(gradient);
  }
  return nullptr;
}

void SvgWalk::ChooseStroke(const State& state, ImportPaint& paint) {
  const SvgStyle& style = state.style;
  JOV_VektAppearance& look = paint.look;
  // The builder's scale includes the step from user to document units, which `perUnit` takes out
  // again.
  const double perUnit = kDocumentUnitsPerInch / state.measure.resolution;
  const double scale = style.own.keepsStrokeWidth ? m_pBuilder->GetScale() / perUnit : 1;
  // Divides by the scale that painting will apply: a width of 2 that is to be kept in a drawing
  // enlarged three times is set to 2/3. The dashes below are treated alike.
  look.strokeWidth = state.measure.ToUnits(style.strokeWidth) / scale;
  if (!(look.strokeWidth > 0)) return;
  // Strokes are of one colour here.
  JOV_VektAppearance ink;
  // The fill in `ink` is borrowed to receive the stroke's paint, which leaves the fill in `look`
  // untouched.
  const bool isPattern = ChoosePaint(style.stroke, style.strokeOpacity, state, ink);
  if (ink.fillType == FillType::kNone && !isPattern) return;
  if (isPattern || ink.gradient) m_result.Note(kNotePlainStrokes);
  look.strokeType = StrokeType::kColor;
  look.strokeColor = isPattern ? JOV_Color::kMidGrey : ink.fillColor;
  // The stops' opacity isn't in fillAlpha for a gradient, so their mean is multiplied in.
  look.strokeAlpha =
      ink.fillAlpha * (ink.gradient ? GetMean(ink.gradient->GetStops()).fOpacity : 1);
  look.strokeCap = style.lineCap;
  look.strokeJoin = style.lineJoin;
  look.miterLimit = std::max(style.miterLimit, 1.0);
  paint.isStrokeBelow = style.isStrokeBelow;

  constexpr size_t kMostDashes = 10;
  std::string_view dashes = style.dashArray;
  // Ends at the first text that is no length, such as "none", or at the tenth dash.
  while (const std::optional<SvgLength> length = TakeSvgLength(dashes)) {
    paint.dashes.push_back(state.measure.ToUnits(*length) / scale);
    if (paint.dashes.size() == kMostDashes) break;
  }
  if (!paint.dashes.empty() && state.measure.ToUnits(style.dashOffset) != 0)
    m_result.NoteGap(kGapLooks);
}

// Gives a cell, its step and a function that draws it. `state` is a copy, so what is changed here
// doesn't reach the shape.
std::optional<ImportPattern> SvgWalk::MakePattern(const SvgElement& pattern, State state) {
  const SvgPaintServer server(m_document, pattern);
  const SvgElement* content = server.GetContent();
  const Rect box = GetOutlineBox();
  const bool isOfBox = server.GetAttribute("patternUnits") != "userSpaceOnUse";
  SvgMeasure measure = state.measure;
  // Lengths are shares of the box then: both 0.25 and 25% give 0.25, which `units` maps to a
  // quarter of its side.
  if (isOfBox) measure.viewport = {1, 1};
  const Matrix3x3 units = isOfBox ? MapUnitSquareTo(box) : Matrix3x3();
  const auto get = [&](const char* x, const char* y) {
    return units.Map({measure.ToUnits(server.GetAttribute(x), kAcross),
                      measure.ToUnits(server.GetAttribute(y), kDown)});
  };
  // A size must not carry the box's position, so the mapped zero point is subtracted. For a box
  // from x = 10 that is 200 wide, a width of 0.1 maps to 30, and 30 - 10 = 20.
  const Point origin = get("x", "y"), size = get("width", "height") - units.Map({});
  const Matrix3x3 toUser = Matrix3x3::Translation(origin.x, origin.y) *
                           server.GetTransform("patternTransform", state.measure);
  const Rect tile{0, 0, size.x, size.y};
  if (!content || tile.IsEmpty()) return std::nullopt;
  // Content is in user units unless a view box or shares of the box are asked for, and the view
  // box goes first.
  Matrix3x3 toTile;
  if (const auto viewBox = ParseSvgViewBox(server.GetAttribute("viewBox")))
    toTile = FitSvgViewBox(*viewBox, tile, server.GetAttribute("preserveAspectRatio"));
  else if (server.GetAttribute("patternContentUnits") == "objectBoundingBox")
    toTile = Matrix3x3::Scale(box.Width(), box.Height());
  // DrawDefinition replaces the style, so the shape's fill opacity has to travel in the state's
  // opacity to reach the cell.
  state.opacity *= state.style.fillOpacity;
  // The function is called later, with the place of a cell. It holds copies of the state and
  // matrices, but also `this` and the pattern by reference, so the walk and the document must
  // outlive it.
  return ImportPattern{tile, size, toUser * state.matrix,
                       [=, this, &pattern](const Matrix3x3& place) {
                         State inside = state;
                         inside.matrix = toTile * place;
                         // The content may belong to another pattern than the one named, and
                         // DrawDefinition puts just that one on the stack. Both have to be there
                         // to stop a pattern that fills itself.
                         m_vUnderWay.push_back(&pattern);
                         BeginClipRect(tile, place);
                         DrawDefinition(*content, inside, kPattern);
                         m_pBuilder->EndGroup();
                         m_vUnderWay.pop_back();
                       }};
}

void SvgWalk::DrawImage(const SvgElement& element, const State& state) {
  if (!state.style.isVisible || state.purpose == kClipping) return;
  const auto get = [&](const char* name, SvgMeasure::Axis axis, double fallback) {
    return state.measure.ToUnits(element.FindAttribute(name), axis, {fallback});
  };
  // Asks whether a given size is zero or less before the picture is loaded. The 1 lets a missing
  // size pass.
  if (!(get("width", kAcross, 1) > 0 && get("height", kDown, 1) > 0)) return;
  // A picture is loaded once however often it is used. One that failed is kept as null and isn't
  // tried again.
  const auto [known, isNew] = m_mapPictures.try_emplace(element.GetHref());
  if (isNew) known->second = LoadSvgImage(element.GetHref(), m_options.folder);
  const JOV_VektPicture::Ptr image = known->second;
  if (!image) return m_result.NoteGap(kGapPictures);
  const Rect pixels = JOV_Rect<long>(0, 0, image->GetWidth(), image->GetHeight());
  // Without a width or height the picture takes its own, one user unit to the pixel.
  const Rect port =
      Rect(0, 0, get("width", kAcross, pixels.right), get("height", kDown, pixels.bottom))
          .Moved(get("x", kAcross, 0), get("y", kDown, 0));
  // With "slice" the picture is larger than its port, so it is clipped to that.
  BeginClipRect(port, state.matrix);
  // The builder places a picture in the unit square. From there it goes to pixels, then into the
  // port and last through the element's matrix.
  m_pBuilder->SetMatrix(MapUnitSquareTo(pixels) *
                        FitSvgViewBox(pixels, port, element.FindAttribute("preserveAspectRatio")) *
                        state.matrix);
  if (JOV_VektObject* picture = m_pBuilder->Picture(image, state.opacity, state.isAlphaMask))
    picture->SetName(element.FindAttribute("id"));
  m_pBuilder->EndGroup();
  ++m_nShown;
}
