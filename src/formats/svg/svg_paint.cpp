/*
 * Resolves gradients and patterns that borrow from each other by reference, and turns SVG
 * gradients into the document's own kind. The constructor follows the references once and keeps
 * the chain, nearest element first; the getters search it in that order, so an element's own
 * values win over borrowed ones. MakeGradient reads the geometry through them, writes repetitions
 * out and leaves the coordinates in the gradient's space, with a matrix that leads to the drawing.
 */
#include "formats/svg/svg_paint.h"

#include "formats/svg/svg_document.h"
#include "geometry/plane.h"

namespace {

using Point = JOV_Point<double>;
using Stops = std::vector<JOV_VektGradient::GRADIENT_RECORD>;
using enum SvgMeasure::Axis;

constexpr SvgLength Percent(double value) { return {value, SvgLength::kPercent}; }

/// Our gradients keep their last colour, so one that repeats is written out: the periods from
/// `first` up to `end`, as one gradient.
Stops Repeat(Stops stops, int first, int end, bool bReflect) {
  // Stops at 0 and 1 are added so that a period is filled to its ends and doesn't blend into its
  // neighbour.
  stops.insert(stops.begin(), stops.front())->fOffset = 0;
  stops.emplace_back(stops.back()).fOffset = 1;
  Stops repeated;
  for (int period = first; period < end; ++period) {
    // Odd periods run backwards, negative ones included, as -1 % 2 is -1 and not 0.
    const bool isTurned = bReflect && period % 2 != 0;
    for (size_t i = 0; i < stops.size(); ++i) {
      auto& stop = repeated.emplace_back(stops[isTurned ? stops.size() - 1 - i : i]);
      // With periods -1 and 0, an offset of 0.5 in period 0 becomes (0 + 1 + 0.5) / 2 = 0.75.
      stop.fOffset =
          (period - first + (isTurned ? 1 - stop.fOffset : stop.fOffset)) / (end - first);
    }
  }
  return repeated;
}

}  // namespace

// The element itself has to be a gradient or a pattern. Otherwise the chain stays empty, and the
// getters rely on its first entry.
SvgPaintServer::SvgPaintServer(const SvgDocument& document, const SvgElement& element) {
  constexpr size_t kLongest = 32;  // ends loops too
  const auto isKin = [&](const SvgElement* other) {
    return other && (element.name == "pattern" ? other->name == "pattern"
                                               : other->name.ends_with("Gradient"));
  };
  for (auto* next = &element; isKin(next) && m_vChain.size() < kLongest;
       next = document.Find(next->GetHref()))
    m_vChain.push_back(next);
}

std::string_view SvgPaintServer::GetAttribute(std::string_view name) const {
  // The geometry of one kind of gradient says nothing to the other.
  const bool isOfAnyKind = name.starts_with("gradient") || name == "spreadMethod";
  for (const SvgElement* element : m_vChain)
    if (const std::string_view value = element->FindAttribute(name);
        value.data() && (isOfAnyKind || element->name == m_vChain[0]->name))
      return value;
  return {};
}

Matrix3x3 SvgPaintServer::GetTransform(const char* name, const SvgMeasure& measure) const {
  for (const SvgElement* element : m_vChain) {
    const std::string_view text = element->FindAttribute(name);
    const std::optional<Matrix3x3> matrix = ParseSvgTransform(text);
    // A transform that can't be read or inverted is passed over for the next in the chain. The
    // origin comes from the same element as the transform.
    if (!text.empty() && matrix && matrix->IsInvertible())
      return matrix->About(ParseSvgOrigin(element->FindAttribute("transform-origin"), measure));
  }
  return {};
}

const SvgElement* SvgPaintServer::GetContent() const {
  const auto isContent = [isPattern = m_vChain[0]->name == "pattern"](const SvgElement* child) {
    const std::string& name = child->name;
    return isPattern ? name != "title" && name != "desc" && name != "metadata" : name == "stop";
  };
  for (const SvgElement* element : m_vChain)
    if (std::ranges::any_of(element->children, isContent)) return element;
  return nullptr;
}

// Needs at least one stop. The measure is a copy, so its viewport can be changed here.
JOV_VektGradient SvgPaintServer::MakeGradient(Stops stops, const JOV_Rect<double>& box,
                                              SvgMeasure measure) const {
  const bool isOfBox = GetAttribute("gradientUnits") != "userSpaceOnUse";
  // In units of the box 50% has to mean 0.5. The matrix then takes the unit square to the box,
  // after the gradient's own transform.
  if (isOfBox) measure.viewport = {1, 1};
  Matrix3x3 matrix = GetTransform("gradientTransform", measure);
  if (isOfBox) matrix = matrix * MapUnitSquareTo(box);
  const auto getPoint = [&](const char* x, const char* y, SvgLength usualX, SvgLength usualY) {
    return Point{measure.ToUnits(GetAttribute(x), kAcross, usualX),
                 measure.ToUnits(GetAttribute(y), kDown, usualY)};
  };
  const bool isRadial = m_vChain[0]->name == "radialGradient";
  Point end = isRadial ? getPoint("cx", "cy", Percent(50), Percent(50))
                       : getPoint("x2", "y2", Percent(100), {});
  // A focus that isn't given lies in the centre.
  Point start = isRadial ? getPoint("fx", "fy", {end.x}, {end.y}) : getPoint("x1", "y1", {}, {});
  double radius = measure.ToUnits(GetAttribute("r"), kOther, Percent(50));
  const double inner = std::max(measure.ToUnits(GetAttribute("fr"), kOther), 0.0);
  const Point axis = end - start;
  // Without an extent the last colour fills everything. The single stop also keeps such a gradient
  // out of the block below, which inverts the matrix and divides by the axis.
  if (!matrix.IsInvertible() || (isRadial ? !(radius > 0) : start == end)) stops = {stops.back()};

  const std::string_view spread = GetAttribute("spreadMethod");
  if (stops.size() > 1 && (spread == "repeat" || spread == "reflect")) {
    // Bounds the periods on either side so that the stops don't grow without end: 4 stops allow 64
    // each way.
    const double most = std::max(1.0, 256.0 / double(stops.size()));
    double first = 0, last = 1;
    for (const double x : {box.left, box.right})
      for (const double y : {box.top, box.bottom}) {
        const Point corner = matrix.Inverse().Map({x, y}) - start;
        // Tells how many periods away a corner lies. Corners at -0.4 and 2.3 along a line give
        // periods -1 up to 3. Circles are counted by the side where they grow slowest, and the
        // eighth keeps the divisor above zero when the focus is near the rim or beyond it.
        const double at = isRadial
                              ? Length(corner) / std::max(radius - inner - Length(axis), radius / 8)
                              : Dot(corner, axis) / Dot(axis, axis);
        first = std::max(std::min(first, std::floor(at)), -std::floor(most));
        last = std::min(std::max(last, std::ceil(at)), std::floor(most));
      }
    stops = Repeat(std::move(stops), int(first), int(last), spread == "reflect");
    // The end is moved first, as it needs the old start. For circles `first` is still 0, so the
    // start and `inner` stay, and a radius of 10 with `inner` 0 becomes 30 after three periods.
    end = start + axis * last;
    start = start + axis * first;
    radius = std::lerp(inner, radius, last);
  }

  JOV_VektGradient gradient;
  gradient.ClearStops();
  // Two colours at one offset make an edge; here each needs an offset of its own.
  constexpr float kApart = 1e-6f;
  float before = -1;
  for (size_t i = 0; i < stops.size(); ++i) {
    // Leaves room for the stops still to come: two stops at 1 end up at 1 - 1e-6 and 1. Offsets
    // that run backwards are raised past the one before.
    const float latest = 1 - kApart * float(stops.size() - 1 - i);
    before = std::min(std::max(stops[i].fOffset, before + kApart), latest);
    gradient.SetStop(stops[i].color, before, stops[i].fOpacity);
  }
  if (isRadial) {
    gradient.SetKind(JOV_VektGradient::kRadial);
    gradient.SetRadialPoints(start.x, start.y, inner, end.x, end.y, radius);
  } else {
    gradient.SetLinearPoints(start.x, start.y, end.x, end.y);
  }
  gradient.SetTransform(matrix);
  return gradient;
}

Matrix3x3 MapUnitSquareTo(const JOV_Rect<double>& box) {
  // A box without width or height gives a matrix that can't be inverted, which MakeGradient checks
  // for.
  return Matrix3x3::Affine(box.Width(), 0, 0, box.Height(), box.left, box.top);
}

JOV_Rect<double> GetSvgRegion(const SvgElement& element, const JOV_Rect<double>& box,
                              SvgMeasure measure) {
  Matrix3x3 matrix;
  // The attribute is named after the element, as "maskUnits" is for a "mask".
  if (element.FindAttribute(element.name + "Units") != "userSpaceOnUse") {
    matrix = MapUnitSquareTo(box);
    measure.viewport = {1, 1};
  }
  const Point at{measure.ToUnits(element.FindAttribute("x"), kAcross, Percent(-10)),
                 measure.ToUnits(element.FindAttribute("y"), kDown, Percent(-10))};
  const Point size{measure.ToUnits(element.FindAttribute("width"), kAcross, Percent(120)),
                   measure.ToUnits(element.FindAttribute("height"), kDown, Percent(120))};
  // With the default values, a box from 100 to 200 gives a region from 90 to 210.
  const Point from = matrix.Map(at), to = matrix.Map(at + size);
  return {from.x, from.y, to.x, to.y};
}
