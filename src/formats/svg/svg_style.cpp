/*
 * Works out an element's style from the one around it. Cascade copies the outer style, begins
 * `own` anew and lets later values overwrite earlier ones: first the attributes, then the
 * declarations of fitting rules and of "style", the important ones last. Apply resolves variables
 * and finds the property's reader in a sorted table. Many values are kept as views, so the
 * document and the style sheet have to outlive the styles and stay unchanged.
 */
#include "formats/svg/svg_style.h"

#include "document/appearance/color_text.h"
#include "formats/svg/svg_document.h"
#include "foundation/limits.h"

namespace {

using Text = std::string_view;

// A value that can't be read leaves the property as it was.

void Read(Text text, SvgLength& length) { length = ParseSvgLength(text).value_or(length); }

void ReadOpacity(Text text, double& opacity) { opacity = ParseSvgShare(text).value_or(opacity); }

/// The words stand in the order of the enumeration.
template <class Enum>
void ReadWord(Text text, Enum& value, std::initializer_list<Text> words) {
  // The comparison is exact, and the place in the list becomes the value: "round" among the line
  // caps is 1.
  if (const auto found = std::ranges::find(words, text); found != words.end())
    value = Enum(found - words.begin());
}

bool Read(Text text, SvgColor& color) {
  // Kept as a mark and not looked up here, as "color" may still change, in this element or in one
  // that inherits the paint.
  if (StringCompareNoCase(text, "currentColor") == 0) {
    color = {.isCurrent = true};
    return true;
  }
  const std::optional<JOV_Color> read = ParseColorText(text);
  if (read) color = {read->GetPacked(), read->fAlpha};
  return read.has_value();
}

void Read(Text text, SvgPaint& paint) {
  SvgPaint read;
  if (text.starts_with("url(")) {
    // Up to the bracket, or the whole text if there is none, where npos + 1 would be 0. Of
    // "url(#a) red" the server is "url(#a)", and red is then read as the colour.
    read.server = text.substr(0, std::min(text.find(')'), text.size() - 1) + 1);
    text = TrimSvgText(text.substr(read.server.size()));
  }
  if (SvgColor color; Read(text, color)) read.color = color;
  // A "none" replaces the paint with an empty one, while a text that gives nothing leaves it
  // alone.
  if (read.color || !read.server.empty() || StringCompareNoCase(text, "none") == 0) paint = read;
}

// A "currentColor" is ignored here: `color` is what that mark refers to, so Resolve counts on it
// to be a colour itself.
void ReadColor(Text text, SvgStyle& style) {
  if (SvgColor color; Read(text, color) && !color.isCurrent) style.color = color;
}

void ReadFontSize(Text text, SvgStyle& style) {
  const std::optional<SvgLength> size = ParseSvgLength(text);
  if (!size) return;
  // From kEm on, units are relative and scale the size that stands, which keeps its own unit:
  // "2em" on 12 gives 24. The factors follow the order of the enumeration, and the index isn't
  // checked.
  if (size->unit < SvgLength::kEm)
    style.fontSize = *size;
  else
    style.fontSize.value *= size->value * std::array{1.0, 0.5, 0.01}[size->unit - SvgLength::kEm];
}

struct Property {
  Text name;
  void (*read)(Text, SvgStyle&);
};

/// By name. Fonts are not among them, as texts are not imported.
constexpr Property kProperties[] = {
    {"clip-path", [](Text t, SvgStyle& s) { s.own.clipPath = t; }},
    {"clip-rule",
     [](Text t, SvgStyle& s) {
       ReadWord(t, s.clipRule, {"evenodd", "nonzero"});
     }},
    {"color", ReadColor},
    {"display", [](Text t, SvgStyle& s) { s.own.isDisplayed = t != "none"; }},
    {"fill", [](Text t, SvgStyle& s) { Read(t, s.fill); }},
    {"fill-opacity", [](Text t, SvgStyle& s) { ReadOpacity(t, s.fillOpacity); }},
    {"fill-rule",
     [](Text t, SvgStyle& s) {
       ReadWord(t, s.fillRule, {"evenodd", "nonzero"});
     }},
    {"filter", [](Text t, SvgStyle& s) { s.own.filter = t; }},
    {"flood-color", [](Text t, SvgStyle& s) { Read(t, s.own.stopColor); }},
    {"font-size", ReadFontSize},
    {"marker", [](Text t, SvgStyle& s) { s.markers.fill(t); }},
    {"marker-end", [](Text t, SvgStyle& s) { s.markers[2] = t; }},
    {"marker-mid", [](Text t, SvgStyle& s) { s.markers[1] = t; }},
    {"marker-start", [](Text t, SvgStyle& s) { s.markers[0] = t; }},
    {"mask", [](Text t, SvgStyle& s) { s.own.mask = t; }},
    {"mask-type", [](Text t, SvgStyle& s) { s.own.isAlphaMask = t == "alpha"; }},
    {"mix-blend-mode", [](Text t, SvgStyle& s) { s.own.hasUnknownValue |= t != "normal"; }},
    {"opacity", [](Text t, SvgStyle& s) { ReadOpacity(t, s.own.opacity); }},
    {"overflow", [](Text t, SvgStyle& s) { s.own.showsOverflow = t == "visible" || t == "auto"; }},
    {"paint-order",
     [](Text t, SvgStyle& s) { s.isStrokeBelow = t.find("stroke") < t.find("fill"); }},
    {"pointer-events", [](Text t, SvgStyle& s) { s.own.catchesPointer = t == "all"; }},
    {"stop-color", [](Text t, SvgStyle& s) { Read(t, s.own.stopColor); }},
    {"stop-opacity", [](Text t, SvgStyle& s) { ReadOpacity(t, s.own.stopOpacity); }},
    {"stroke", [](Text t, SvgStyle& s) { Read(t, s.stroke); }},
    {"stroke-dasharray", [](Text t, SvgStyle& s) { s.dashArray = t; }},
    {"stroke-dashoffset", [](Text t, SvgStyle& s) { Read(t, s.dashOffset); }},
    {"stroke-linecap",
     [](Text t, SvgStyle& s) {
       ReadWord(t, s.lineCap, {"butt", "round", "square"});
     }},
    {"stroke-linejoin",
     [](Text t, SvgStyle& s) {
       ReadWord(t, s.lineJoin, {"miter", "round", "bevel"});
     }},
    {"stroke-miterlimit", [](Text t, SvgStyle& s) { TakeSvgNumber(t, s.miterLimit); }},
    {"stroke-opacity", [](Text t, SvgStyle& s) { ReadOpacity(t, s.strokeOpacity); }},
    {"stroke-width", [](Text t, SvgStyle& s) { Read(t, s.strokeWidth); }},
    {"transform", [](Text t, SvgStyle& s) { s.own.transform = t; }},
    {"transform-box", [](Text t, SvgStyle& s) { s.own.transformsInOwnBox = t != "view-box"; }},
    {"transform-origin", [](Text t, SvgStyle& s) { s.own.transformOrigin = t; }},
    {"vector-effect",
     [](Text t, SvgStyle& s) { s.own.keepsStrokeWidth = t == "non-scaling-stroke"; }},
    {"visibility", [](Text t, SvgStyle& s) { s.isVisible = t != "hidden" && t != "collapse"; }},
};
// Apply searches the table by halves, so a new property has to go in its sorted place.
static_assert(std::ranges::is_sorted(kProperties, {}, &Property::name));

/// What "var(--name, otherwise)" stands for. The names that the drawing lacks belong to the page
/// around it.
Text ResolveVariables(Text value, const SvgStyle& style) {
  // Names that go round in a ring stop here. The value then still starts with "var(", which Apply
  // marks as unknown.
  constexpr int kMostNames = 16;  // that stand for each other
  value = TrimSvgText(value);
  for (int i = 0; i < kMostNames && value.starts_with("var(") && value.ends_with(')'); ++i) {
    // Of "var(--a, red)" this is "--a, red". A definition wins over the text after the comma; with
    // neither, the value stays as it is.
    const Text inside = value.substr(4, value.size() - 5);
    const size_t comma = std::min(inside.find(','), inside.size());
    const Text name = TrimSvgText(inside.substr(0, comma));
    if (style.variables && style.variables->contains(name))
      value = style.variables->at(name);
    else if (comma < inside.size())
      value = TrimSvgText(inside.substr(comma + 1));
  }
  return value;
}

void Apply(Text name, Text value, const SvgStyle& outer, SvgStyle& style) {
  const auto found = std::ranges::lower_bound(kProperties, name, {}, &Property::name);
  if (found == std::end(kProperties) || found->name != name) return;
  value = ResolveVariables(value, style);
  for (const Text function : {"var(", "calc(", "color-mix(", "context-"})
    style.own.hasUnknownValue |= value.starts_with(function);
  // No reader gets to see "inherit". The two stop properties are fetched from the outer style
  // because Cascade has cleared them with the rest of `own`.
  if (value != "inherit") return found->read(value, style);
  if (name == "stop-color") style.own.stopColor = outer.own.stopColor;
  if (name == "stop-opacity") style.own.stopOpacity = outer.own.stopOpacity;
}

void ApplySize(Text name, Text value, SvgStyle& style) {
  constexpr Text kSizes[] = {"cx", "cy", "height", "r", "rx", "ry", "width", "x", "y"};
  value = ResolveVariables(value, style);
  // Put in front, as the first counts and later declarations are stronger. A value that is no
  // length leaves the earlier ones in force.
  if (std::ranges::count(kSizes, name) && ParseSvgLength(value))
    style.own.sizes.emplace(style.own.sizes.begin(), name, value);
}

/// Takes the names and values of those that are marked as important, or of the others.
template <class Take>
void VisitDeclarations(Text text, bool bImportant, const Take& take) {
  if (bImportant && text.find('!') == text.npos) return;
  while (!text.empty()) {
    limits::Check(0);
    const Text declaration = text.substr(0, text.find(';'));
    text.remove_prefix(std::min(declaration.size() + 1, text.size()));
    const size_t colon = declaration.find(':'), mark = declaration.find('!');
    // Drops what has no colon, or has it after the "!". In "fill: red !important" the colon is at
    // 4 and the mark at 10, so the value is " red ", which is trimmed later.
    if (colon >= mark || (mark != text.npos) != bImportant) continue;
    take(TrimSvgText(declaration.substr(0, colon)), declaration.substr(0, mark).substr(colon + 1));
  }
}

}  // namespace

SvgStyle SvgStyle::Cascade(const SvgElement& element, const JOV_SvgStyleSheet& sheet,
                           uint64_t& work) const {
  SvgStyle style = *this;
  style.own = {};
  const std::vector<Text> rules = sheet.Lookup(element, work);
  const auto visitDeclarations = [&](const auto& take) {
    // An important declaration of a rule thus beats a plain one in "style", which in turn beats
    // the plain ones of rules.
    for (const bool bImportant : {false, true}) {
      for (const Text rule : rules) VisitDeclarations(rule, bImportant, take);
      VisitDeclarations(element.FindAttribute("style"), bImportant, take);
    }
  };
  // Gathered before anything is applied, as a value may use a name that is defined further on.
  std::map<Text, Text> defined;
  visitDeclarations([&defined](Text name, Text value) {
    if (name.starts_with("--")) defined[name] = TrimSvgText(value);
  });
  if (!defined.empty()) {
    // Names that are there already are left alone by insert, so the element's own definitions win
    // over inherited ones. The result goes into a new map, as the old one is shared with the outer
    // style.
    if (variables) defined.insert(variables->begin(), variables->end());
    work += defined.size();
    style.variables = std::make_shared<const std::map<Text, Text>>(std::move(defined));
  }
  for (const auto& [name, value] : element.attributes) {
    Apply(name, value, *this, style);
    work += 1 + value.size() / 16;
  }
  visitDeclarations([&](Text name, Text value) {
    Apply(name, value, *this, style);
    ApplySize(name, value, style);
  });
  return style;
}

JOV_Color SvgStyle::Resolve(const SvgColor& given) const {
  // The colour in force where it is used: a fill of "currentColor" that was set further out takes
  // the inner element's `color`.
  const SvgColor& used = given.isCurrent ? color : given;
  JOV_Color resolved(used.packed);
  resolved.fAlpha = used.alpha;
  return resolved;
}
