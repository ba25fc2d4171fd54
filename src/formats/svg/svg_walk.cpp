/*
 * Walks the tree of an SVG document and hands what it shows to an object builder. Run settles
 * resolution, size and pages and calls Draw for the root; Draw derives a State for the element,
 * opens its clips and masks, calls the member function that FindDrawing chose and closes the
 * groups again. States are handed down as copies, so what an element changes reaches its
 * descendants but not its siblings. The member functions share m_pBuilder, which Measure exchanges
 * for a while, the stack m_vUnderWay, by which circular references are found, and the tables of
 * styles and boxes already worked out.
 */
#include "formats/svg/svg_walk.h"

#include "formats/object_builder.h"
#include "formats/svg/svg_path_data.h"
#include "foundation/limits.h"
#include "geometry/units.h"

namespace {

using enum SvgMeasure::Axis;
constexpr SvgLength kWhole{100, SvgLength::kPercent};

JOV_String GetName(const SvgElement& element, const char* mark = "") {
  return std::string(element.FindAttribute("id")) + mark;
}

/// An editor has given our file a size in pixels, of which 96 are an inch to it.
bool IsMeasuredElsewhere(const SvgElement& root) {
  // kPx is also the unit of a bare number. The tolerance is a thousandth of the view box, so one
  // that is 100 wide allows a width between 99.9 and 100.1. Without a view box there is nothing to
  // compare and the answer is no.
  const std::optional<SvgLength> width = ParseSvgLength(root.FindAttribute("width"));
  const auto viewBox = ParseSvgViewBox(root.FindAttribute("viewBox"));
  return width && width->unit == SvgLength::kPx && viewBox &&
         std::abs(width->value - viewBox->Width()) > 0.001 * viewBox->Width();
}

double GetResolution(const SvgElement& root, const ImportOptions& options) {
  // The order is one of precedence: the flags, then the resolution stored in our own files, then
  // one chosen in the options, then what the version of Inkscape implies.
  if (options.flags & kSvgAt72) return 72;
  if (options.flags & kSvgAt96) return 96;
  double own = 0;  // of a file that we wrote
  if (root.GetAttribute("vekt:dpi", own) && own >= 1) return IsMeasuredElsewhere(root) ? 96 : own;
  // An option that equals its default can't be told from one left alone, so it doesn't keep the
  // version from deciding.
  const bool isChosen = options.svgResolution != ImportOptions().svgResolution;
  double version = 0;
  if (isChosen || !root.GetAttribute("inkscape:version", version) || !(version > 0))
    return options.svgResolution;
  // Inkscape counted 90 pixels to the inch before 0.92 and 96 since then.
  return version < 0.92 ? 90 : 96;
}

/// The "width" or "height" of the drawing. A style tells it too, but in pixels and percentages only
/// how a web page is laid out.
SvgLength GetSide(const SvgElement& root, const SvgStyle& style, std::string_view name) {
  // A null data() means that the attribute is missing. One that is present but holds no length
  // counts as 100%, and the style isn't asked.
  if (const std::string_view given = root.FindAttribute(name); given.data())
    return ParseSvgLength(given).value_or(kWhole);
  const auto found = std::ranges::find(style.own.sizes, name, &SvgStyle::Size::first);
  if (found == style.own.sizes.end()) return kWhole;
  const SvgLength length = ParseSvgLength(found->second).value_or(kWhole);
  // Relies on the order of the enum: kPt to kMm are the units with a physical size, which leaves
  // out px, em, ex and percentages.
  return length.unit >= SvgLength::kPt && length.unit <= SvgLength::kMm ? length : kWhole;
}

/// The size of the drawing in user units; 0 where the file doesn't tell.
JOV_Point<double> GetSize(const SvgElement& root, const SvgStyle& style,
                          const std::optional<JOV_Rect<double>>& viewBox,
                          const SvgMeasure& measure) {
  const SvgLength width = GetSide(root, style, "width");
  SvgLength height = GetSide(root, style, "height");
  // Reads width="100mm" height="50" as 50 mm high. A height that is missing is a percentage by now
  // and isn't touched.
  if (viewBox && width.unit == SvgLength::kMm && height.unit == SvgLength::kPx)
    height.unit = SvgLength::kMm;
  JOV_Point<double> size{measure.ToUnits(width, kAcross), measure.ToUnits(height, kDown)};
  if (!viewBox) return size;
  const double aspect = viewBox->Width() / viewBox->Height();
  // The width is settled first because the height is derived from it. With a view box of 200 by
  // 100, a height of 50 alone gives a width of 100, and no size at all gives 200 by 100.
  if (!(size.x > 0)) size.x = size.y > 0 ? size.y * aspect : viewBox->Width();
  if (!(size.y > 0)) size.y = size.x / aspect;
  return size;
}

/// An alternative of a "switch" that asks for nothing we lack.
bool Applies(const SvgElement& element) {
  // Missing attributes set no condition, which is why data() is tested and not the length: an
  // empty "systemLanguage" names no English and fails.
  const std::string_view languages = element.FindAttribute("systemLanguage");
  return !element.FindAttribute("requiredExtensions").data() &&
         (!languages.data() || languages.find("en") != languages.npos);
}

/// What is in a mask often has one of three filters: the first paints everything white and keeps
/// its opacity, the second turns lightness into opacity, the third changes nothing. Nothing for any
/// other.
std::optional<bool> GoesByOpacity(const SvgElement* filter, bool bUsually) {
  // True means that the mask goes by opacity, false that it goes by lightness. `bUsually` is what
  // holds without a filter, and the filter that changes nothing hands it back.
  if (!filter || filter->children.size() != 1 || filter->children[0]->name != "feColorMatrix")
    return std::nullopt;
  const SvgElement& matrix = *filter->children[0];
  std::string_view text = matrix.FindAttribute("values");
  std::vector<double> values;
  for (double value; values.size() < 20 && TakeSvgNumber(text, value);) values.push_back(value);
  // The matrix has four rows of five, and the fifth number of a row is added whatever the colour
  // was. The first three rows thus set red, green and blue to 1, and `opacity` is the row that
  // makes the new opacity.
  const auto isWhiteWith = [&values](std::initializer_list<double> opacity) {
    std::vector<double> white{0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1};
    white.insert(white.end(), opacity);
    return values == white;
  };
  if (isWhiteWith({0, 0, 0, 1, 0})) return true;
  if (values == std::vector<double>{1, 0, 0, 0, 0, 0, 1, 0, 0, 0, 0, 0, 1, 0, 0, 0, 0, 0, 1, 0})
    return bUsually;
  // The result is white with the lightness as its opacity, which is what a mask without the filter
  // reads from the drawing anyway, so the filter can be dropped.
  const bool isLight = matrix.FindAttribute("color-interpolation-filters") == "sRGB" &&
                       isWhiteWith({0.2126, 0.7152, 0.0722, 0, 0});
  return isLight ? std::optional(false) : std::nullopt;
}

/// The colour that a filter lays below what it works on, as where a mask shows all but its shapes.
/// Null for any other filter.
const SvgElement* FindFlood(const SvgElement* filter) {
  if (!filter || filter->children.size() != 2) return nullptr;
  const SvgElement &flood = *filter->children[0], &blend = *filter->children[1];
  const std::string_view mode = blend.FindAttribute("mode");
  // The drawing has to be the upper input and the flood the lower one, blended normally. Otherwise
  // painting the flood first and the element over it would look different.
  const bool isBelow = flood.name == "feFlood" && blend.name == "feBlend" &&
                       blend.FindAttribute("in") == "SourceGraphic" &&
                       blend.FindAttribute("in2") == flood.FindAttribute("result") &&
                       (mode.empty() || mode == "normal");
  return isBelow ? &flood : nullptr;
}

}  // namespace

// The resolution comes first, since lengths in inches or millimetres can't be measured without it.
void SvgWalk::Run() {
  const SvgElement& root = *m_document.GetRoot();
  State state;
  state.measure.resolution = GetResolution(root, m_options);
  m_result.SetUnits(kDocumentUnitsPerInch / state.measure.resolution);
  m_result.GetTop().SetName(GetName(root));
  const auto viewBox = ParseSvgViewBox(root.FindAttribute("viewBox"));
  const JOV_Point<double> size = GetSize(root, GetStyleInPlace(root), viewBox, state.measure);
  // Without a size, percentages are of what a browser would take.
  state.measure.viewport = {size.x > 0 ? size.x : 300, size.y > 0 ? size.y : 150};
  if (viewBox) {
    state.matrix =
        FitSvgViewBox(*viewBox, {0, 0, size.x, size.y}, root.FindAttribute("preserveAspectRatio"));
    // Inside a view box percentages are of its own sides. With a width of 200 and a view box 100
    // wide the matrix doubles, and 50% is 50 units in there.
    state.measure.viewport = {viewBox->Width(), viewBox->Height()};
  }
  // This page is in the units of the drawing's size, so it is added before the matrix is set. The
  // view box is in its own coordinates and is added after.
  m_result.AddPage({0, 0, size.x, size.y});
  if (viewBox) {
    m_result.SetMatrix(state.matrix);
    m_result.AddPage(*viewBox);
  }
  // A viewer has 96 units to the inch. With a view box it shows the same all the same.
  SvgMeasure viewer = state.measure;
  // Without a view box a width of 1in is 72 units at a resolution of 72, but a viewer shows 96
  // units of the drawing in it, so the clip must be measured anew.
  viewer.resolution = 96;
  const JOV_Point<double> page =
      viewBox ? size : GetSize(root, GetStyleInPlace(root), viewBox, viewer);
  if ((m_options.flags & kClipToPage) && page.x > 0 && page.y > 0)
    BeginClipRect({0, 0, page.x, page.y}, {});
  Draw(root, state);
}

// Null for what draws nothing where it stands, such as definitions. Draw and DrawSwitch both rely
// on that.
SvgWalk::Drawing SvgWalk::FindDrawing(const SvgElement& element, const State& state) {
  constexpr std::pair<std::string_view, Drawing> kDrawings[] = {
      {"g", &SvgWalk::DrawGroup},       {"use", &SvgWalk::DrawUse},
      {"svg", &SvgWalk::DrawViewport},  {"a", &SvgWalk::DrawChildren},
      {"switch", &SvgWalk::DrawSwitch}, {"image", &SvgWalk::DrawImage},
      {"text", &SvgWalk::DrawText},     {"flowRoot", &SvgWalk::DrawText}};
  // Browsers don't clip by these. Nor by groups, but the programs that write those do.
  if (state.purpose == kClipping && (element.name == "switch" || element.name == "symbol"))
    return nullptr;
  // Must come before the table, which would send a root "svg" to DrawViewport, although Run has
  // applied its size and view box already.
  if (!element.parent) return &SvgWalk::DrawChildren;
  if (FindSvgOutline(element.name)) return &SvgWalk::DrawShape;
  // DrawChildren clears `use`, so a symbol shows only where a "use" names it directly.
  if (element.name == "symbol" && state.use) return &SvgWalk::DrawViewport;
  for (const auto& [name, drawing] : kDrawings)
    if (name == element.name) return drawing;
  return nullptr;
}

SvgStyle SvgWalk::Cascade(const SvgElement& element, const SvgStyle& outer) {
  uint64_t work = 16;
  const SvgStyle style = outer.Cascade(element, m_document.GetStyleSheet(), work);
  m_result.Step(work);
  return style;
}

// Goes up to the root once and keeps the style of each ancestor on the way. The references stay
// valid while entries are added, as an unordered_map doesn't move its elements.
const SvgStyle& SvgWalk::GetStyleInPlace(const SvgElement& element) {
  static const SvgStyle s_initial;
  if (const auto found = m_mapStyles.find(&element); found != m_mapStyles.end())
    return found->second;
  const SvgStyle& outer = element.parent ? GetStyleInPlace(*element.parent) : s_initial;
  return m_mapStyles.emplace(&element, Cascade(element, outer)).first->second;
}

// Null also for an element that is being drawn, which ends circles such as a "use" that names a
// group around itself. An empty `name` accepts an element of whatever kind.
const SvgElement* SvgWalk::FindUnused(std::string_view reference, std::string_view name) const {
  const SvgElement* element = m_document.Find(reference);
  if (!element || (!name.empty() && element->name != name)) return nullptr;
  return std::ranges::find(m_vUnderWay, element) == m_vUnderWay.end() ? element : nullptr;
}

Matrix3x3 SvgWalk::GetTransform(const SvgStyle::Own& style, SvgMeasure measure,
                                std::optional<Rect> box) {
  if (style.transform.empty()) return {};
  // Percentages in the transform and its origin are then of the box.
  if (box) measure.viewport = {box->Width(), box->Height()};
  const std::optional<Matrix3x3> matrix = ParseSvgTransform(style.transform, measure);
  // A list with a mistake is noted and works as no transform. So is a transform that asks for the
  // element's own box where the caller has passed none, as for a clip path; it is then measured by
  // the viewport.
  if (!matrix || style.transformsInOwnBox != box.has_value()) m_result.NoteGap(kGapParts);
  // The origin counts from the corner of the box: for a box of 40 by 40 at (10, 20), "50% 50%" is
  // the point (30, 40).
  const JOV_Point<double> corner = box ? JOV_Point(box->left, box->top) : JOV_Point<double>();
  return matrix.value_or(Matrix3x3())
      .About(corner + ParseSvgOrigin(style.transformOrigin, measure));
}

void SvgWalk::NoteLostLooks(const SvgElement& element, const SvgStyle& style) {
  // A reference to nothing shows nothing in a browser either.
  const auto isFound = [this](std::string_view reference) { return m_document.Find(reference); };
  // Tells a function such as blur(2px) from a reference, which isFound deals with.
  const auto isFunction = [](std::string_view value) {
    return value.ends_with(')') && !value.starts_with("url(");
  };
  const bool takesMarkers =
      element.name == "path" || element.name == "line" || element.name.starts_with("poly");
  if (style.own.hasUnknownValue || isFound(style.own.filter) || isFunction(style.own.filter) ||
      isFunction(style.own.clipPath) ||
      (takesMarkers && std::ranges::any_of(style.markers, isFound)))
    m_result.NoteGap(kGapLooks);
}

// Comes back early, with nothing opened, for what isn't displayed, can't be drawn or lies too
// deep. `outer` is the state of the parent or of the "use" that leads here.
void SvgWalk::Draw(const SvgElement& element, const State& outer) {
  const Drawing drawing = FindDrawing(element, outer);
  // It has no drawing of its own; DrawText merely notes that its text is lost.
  if (element.name == "foreignObject") DrawText(element, outer);
  if (!m_result.Step() || !drawing) return;
  // The stack grows with each nested Draw, so its size bounds the recursion.
  if (m_vUnderWay.size() >= limits::kNesting) return m_result.NoteGap(kGapParts);
  State state = outer;
  state.style = Cascade(element, outer.style);
  if (!state.style.own.isDisplayed) return;
  // The measure still holds the outer font size here, so an em in "font-size" is that of the
  // surroundings, while later lengths use the new one.
  state.measure.fontSize = state.measure.ToUnits(state.style.fontSize);
  JOV_Point<double> at;
  if (drawing == &SvgWalk::DrawUse)
    at = {state.measure.ToUnits(element.FindAttribute("x"), kAcross),
          state.measure.ToUnits(element.FindAttribute("y"), kDown)};
  const SvgStyle::Own& own = state.style.own;
  std::optional<Rect> box;
  if (own.transformsInOwnBox && !own.transform.empty())
    box = Measure(element, drawing, state).Moved(at.x, at.y);
  // A point is moved by x and y first, then goes through the element's transform, and last through
  // the matrix of the surroundings.
  state.matrix =
      Matrix3x3::Translation(at.x, at.y) * GetTransform(own, state.measure, box) * outer.matrix;
  // A scale of 0 leaves nothing to see, and GetOutlineBox needs the inverse.
  if (!state.matrix.IsInvertible()) return;
  std::string_view& filter = state.style.own.filter;
  if (state.purpose == kMasking) {
    const SvgElement* used = m_document.Find(filter);
    const std::optional<bool> isByOpacity = GoesByOpacity(used, state.isAlphaMask);
    const SvgElement* flood = FindFlood(used);
    // The filter is dealt with here, so it is cleared before NoteLostLooks would report it.
    if (isByOpacity || flood) filter = {};
    state.isAlphaMask = isByOpacity.value_or(state.isAlphaMask);
    if (flood) {
      const SvgStyle& style = GetStyleInPlace(*flood);
      m_pBuilder->SetMatrix(state.matrix);
      // Painted before the element, so that the flood lies below it.
      m_pBuilder->AddRect(GetSvgRegion(*used, Measure(element, drawing, state), state.measure));
      m_pBuilder->Paint(ImportPaint::Fill(style.Resolve(style.own.stopColor)));
    }
  }
  NoteLostLooks(element, state.style);
  // Opacities multiply down the tree: 0.5 within 0.5 paints at 0.25.
  state.opacity *= state.style.own.opacity;
  state.isInHiddenGroup = !outer.style.isVisible;

  // The element goes on the stack before its clips are drawn, so that neither they nor its content
  // can draw it again.
  m_vUnderWay.push_back(&element);
  int groups = BeginClips(element, drawing, state);
  (this->*drawing)(element, state);
  while (groups-- > 0) m_pBuilder->EndGroup();
  m_vUnderWay.pop_back();
}

void SvgWalk::DrawChildren(const SvgElement& element, const State& state) {
  State inner = state;
  // `use` is meant for the element it names and not for what is within that, whose sizes it would
  // replace.
  inner.use = nullptr;
  for (const SvgElement* child : element.children) Draw(*child, inner);
}

// The caller's matrix, opacity and measure stay in force, but the style is that of the
// definition's own place. Being on the stack, the definition can't be used by its own content.
void SvgWalk::DrawDefinition(const SvgElement& definition, State state, Purpose purpose) {
  state.style = GetStyleInPlace(definition);
  state.purpose = purpose;
  m_vUnderWay.push_back(&definition);
  DrawChildren(definition, state);
  m_vUnderWay.pop_back();
}

void SvgWalk::DrawGroup(const SvgElement& element, const State& state) {
  const size_t shown = m_nShown;
  m_pBuilder->BeginGroup(GetName(element));
  DrawChildren(element, state);
  JOV_VektObject* group = m_pBuilder->EndGroup();
  // No visible object was added since the group began, so the group itself is hidden too.
  if (group && shown == m_nShown) group->SetVisible(false);
}

// The first child that can be drawn and whose conditions hold is drawn, and the rest are passed
// over.
void SvgWalk::DrawSwitch(const SvgElement& element, const State& state) {
  State inner = state;
  inner.use = nullptr;
  for (const SvgElement* child : element.children)
    if (m_result.Step() && FindDrawing(*child, inner) && Applies(*child))
      return Draw(*child, inner);
}

void SvgWalk::DrawUse(const SvgElement& element, const State& state) {
  const SvgElement* target = FindUnused(element.GetHref());
  // Of another file.
  if (!element.GetHref().empty() && element.GetHref()[0] != '#') m_result.NoteGap(kGapParts);
  if (!target) return;
  State inner = state;
  // The target inherits the style of the "use", not that of its own parent, since `inner` becomes
  // its outer state.
  inner.use = &element;
  m_pBuilder->BeginGroup(GetName(element));
  Draw(*target, inner);
  m_pBuilder->EndGroup();
}

void SvgWalk::DrawViewport(const SvgElement& element, const State& state) {
  const auto getSide = [&](const char* name, SvgMeasure::Axis axis) {
    // A width or height on the "use" goes before the element's own, and without either it is 100%
    // of the viewport.
    const std::string_view given = state.use ? state.use->FindAttribute(name) : "";
    return state.measure.ToUnits(given.empty() ? element.FindAttribute(name) : given, axis, kWhole);
  };
  // Uses x and y of the element itself; those of a "use" are in the matrix already.
  const Rect port = Rect(0, 0, getSide("width", kAcross), getSide("height", kDown))
                        .Moved(state.measure.ToUnits(element.FindAttribute("x"), kAcross),
                               state.measure.ToUnits(element.FindAttribute("y"), kDown));
  if (port.IsEmpty()) return;
  // Without a view box the port's own size serves, which makes the fit a plain move to the port's
  // corner.
  const Rect viewBox = ParseSvgViewBox(element.FindAttribute("viewBox"))
                           .value_or(Rect(0, 0, port.Width(), port.Height()));
  State inner = state;
  inner.matrix =
      FitSvgViewBox(viewBox, port, element.FindAttribute("preserveAspectRatio")) * state.matrix;
  inner.measure.viewport = {viewBox.Width(), viewBox.Height()};
  const bool clips = !state.style.own.showsOverflow && state.purpose != kClipping;
  // The port is in the coordinates around it, so it takes the outer matrix and not that of the
  // content.
  if (clips) BeginClipRect(port, state.matrix);
  DrawGroup(element, inner);
  if (clips) m_pBuilder->EndGroup();
}

// Draws nothing, but notes once that visible text is lost. Where the element's own paint doesn't
// show, its children are searched, as they may have colours of their own.
void SvgWalk::DrawText(const SvgElement& element, const State& state) {
  if (!element.hasText || !(state.opacity > 0) || !m_result.Step()) return;
  const SvgStyle& style = state.style;
  const auto isSeen = [&style](const SvgPaint& paint, double opacity) {
    // A paint server counts as visible without a look at its colours.
    return opacity > 0 &&
           (!paint.server.empty() || (paint.color && style.Resolve(*paint.color).fAlpha > 0));
  };
  // Other languages within the drawing have colours of their own.
  const bool isPainted = element.name == "foreignObject" || isSeen(style.fill, style.fillOpacity) ||
                         isSeen(style.stroke, style.strokeOpacity);
  if (style.isVisible && isPainted) return m_result.NoteGap(kGapText);
  for (const SvgElement* child : element.children) {
    State inner = state;
    inner.style = Cascade(*child, style);
    DrawText(*child, inner);
  }
}

// The caller has to end one group for this, either directly or by adding the answer to its count.
int SvgWalk::BeginClipRect(const Rect& rect, const Matrix3x3& matrix) {
  m_pBuilder->SetMatrix(matrix);
  m_pBuilder->AddRect(rect);
  m_pBuilder->Clip(ObjectFillRule::kWinding);
  return 1;
}

int SvgWalk::BeginClips(const SvgElement& element, Drawing drawing, const State& state) {
  // A box is measured without clips, and shapes inside a clip aren't clipped in turn.
  if (state.purpose == kMeasuring || state.purpose == kClipping) return 0;
  constexpr int kMostClips = 8;  // a clip may be clipped in its turn, and that by the first
  int groups = 0;
  // Follows the clip of the clip, and so on. A finished clip has left the stack, so two that name
  // each other are stopped by the limit.
  for (const SvgElement* clip = FindUnused(state.style.own.clipPath, "clipPath");
       clip && groups < kMostClips;
       clip = FindUnused(GetStyleInPlace(*clip).own.clipPath, "clipPath"), ++groups) {
    State inner = state;
    // The content of the clip goes through the clip's own transform and then the element's matrix.
    // Where its units are shares of the box, they are mapped to the box before both.
    inner.matrix = GetTransform(GetStyleInPlace(*clip).own, state.measure) * inner.matrix;
    if (clip->FindAttribute("clipPathUnits") == "objectBoundingBox")
      inner.matrix = MapUnitSquareTo(Measure(element, drawing, state)) * inner.matrix;
    m_pBuilder->BeginClip(GetName(element, "<clipped>"));
    m_pBuilder->BeginGroup(GetName(*clip, " <clipping>"));
    DrawDefinition(*clip, inner, kClipping);
    m_pBuilder->EndGroup();
    // The group with the clipping shapes is closed by now, while the one from BeginClip stays open
    // for what is clipped and is counted in `groups`.
    m_pBuilder->BeginContent();
  }
  if (const SvgElement* mask = FindUnused(state.style.own.mask, "mask")) {
    const Rect box = Measure(element, drawing, state);
    State inner = state;
    // The element's opacity reaches what is masked through its own state. In the mask it would
    // count twice.
    inner.opacity = 1;
    inner.isAlphaMask = GetStyleInPlace(*mask).own.isAlphaMask;
    if (mask->FindAttribute("maskContentUnits") == "objectBoundingBox")
      inner.matrix = MapUnitSquareTo(box) * inner.matrix;
    // Two groups stay open for a mask: the clip to its region and the mask itself.
    groups += BeginClipRect(GetSvgRegion(*mask, box, state.measure), state.matrix) + 1;
    m_pBuilder->BeginMask(GetName(element, "<masked>"));
    m_pBuilder->BeginGroup(GetName(*mask, " <mask>"));
    DrawDefinition(*mask, inner, kMasking);
    m_pBuilder->EndGroup();
    m_pBuilder->BeginContent();
  }
  return groups;
}

// Draws the element into a scratch builder and takes the bounds. It calls `drawing` directly and
// not Draw, so the element's own transform isn't in the box, and it starts from an identity
// matrix. The result is kept by element, as clip, mask and transform may each ask for it.
SvgWalk::Rect SvgWalk::Measure(const SvgElement& element, Drawing drawing, State state) {
  if (const auto known = m_mapBoxes.find(&element); known != m_mapBoxes.end()) return known->second;
  ObjectBuilder scratch;
  ObjectBuilder* builder = std::exchange(m_pBuilder, &scratch);
  state.matrix = {};
  state.purpose = kMeasuring;
  m_vUnderWay.push_back(&element);
  (this->*drawing)(element, state);
  m_vUnderWay.pop_back();
  // Must be put back before the end, as the scratch builder is gone after that.
  m_pBuilder = builder;
  return m_mapBoxes[&element] = scratch.GetTop().GetBounds();
}
