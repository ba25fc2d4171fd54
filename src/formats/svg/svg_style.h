#pragma once

#include <array>
#include <map>
#include <memory>
#include <string_view>
#include <vector>

#include "document/appearance/appearance.h"
#include "formats/svg/svg_values.h"

class JOV_SvgStyleSheet;
struct SvgElement;

struct SvgColor {
  uint32_t packed = 0;
  double alpha = 1;
  bool isCurrent = false;  // whatever "color" is where it is used
};

struct SvgPaint {
  std::string_view server;        // "url(#id)" of a gradient or pattern
  std::optional<SvgColor> color;  // or this, where there is no such thing
};

/// The properties of an element, as they come out of its attributes, the rules, its "style" and
/// what it inherits. Texts point into the document.
struct SvgStyle {
  // Inherited
  SvgColor color;
  SvgPaint fill{.color = SvgColor()};
  double fillOpacity = 1;
  ObjectFillRule fillRule = ObjectFillRule::kWinding;
  ObjectFillRule clipRule = ObjectFillRule::kWinding;
  SvgPaint stroke;
  double strokeOpacity = 1;
  SvgLength strokeWidth{1};
  StrokeCap lineCap = StrokeCap::kButt;
  StrokeJoin lineJoin = StrokeJoin::kMiter;
  double miterLimit = 4;
  std::string_view dashArray;
  SvgLength dashOffset{0};
  SvgLength fontSize{12};
  bool isVisible = true;
  std::array<std::string_view, 3> markers;  // at the start, amid and at the end
  bool isStrokeBelow = false;               // the fill, as "paint-order" says
  /// What "var(--name)" stands for; null where the drawing defines nothing.
  std::shared_ptr<const std::map<std::string_view, std::string_view>> variables;

  using Size = std::pair<std::string, std::string>;
  /// What every element begins anew.
  struct Own {
    bool isDisplayed = true;
    bool showsOverflow = false;
    bool catchesPointer = false;  // where nothing is painted, too
    double opacity = 1;
    std::string_view clipPath;
    std::string_view mask;
    bool isAlphaMask = false;
    std::string_view filter;
    std::string_view transform;
    std::string_view transformOrigin;
    bool transformsInOwnBox = false;
    bool hasUnknownValue = false;   // that a browser would heed
    bool keepsStrokeWidth = false;  // whatever the scale
    SvgColor stopColor;             // of a flood, too
    double stopOpacity = 1;
    /// "cx", "r", "width" and their like, which a style may give as well; the first counts.
    std::vector<Size> sizes;
  } own;

  /// The style of an element within this one. `work` grows with the effort.
  SvgStyle Cascade(const SvgElement& element, const JOV_SvgStyleSheet& sheet, uint64_t& work) const;
  /// With the colour's own alpha.
  JOV_Color Resolve(const SvgColor& given) const;
};
