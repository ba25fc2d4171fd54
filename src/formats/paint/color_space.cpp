/*
 * Turns the colour spaces of PDF and PostScript into ColorSpace objects that convert to RGB. Read
 * picks a reader by the family's name and calls itself for the base of indexed, ink and pattern
 * spaces and for names that need looking up. The converters own or share what they need, so a
 * space can outlive the value it was read from. Colours should go through ToRgb, which fits their
 * count and limits the result; the converters index their input without checking.
 */
#include "formats/paint/color_space.h"

#include "formats/paint/function.h"
#include "foundation/color.h"
#include "imaging/codecs/icc_transform.h"

namespace paint {
namespace {

using Components = std::span<const double>;
using Resolve = std::function<Value(const std::string&)>;

// ToRgb has a buffer of this size, so no space may have more components.
constexpr size_t kMostInks = 32;

SharedColorSpace Read(const Value& value, const Resolve& resolve, int depth);

SharedColorSpace Share(ColorSpace space) { return std::make_shared<ColorSpace>(std::move(space)); }

double Unit(double value) { return Within(value, 0, 1); }

Rgb FromCmyk(Components c) {
  Rgb rgb;
  JOV_Color::CmykToRgb(Unit(c[0]), Unit(c[1]), Unit(c[2]), Unit(c[3]), rgb.red, rgb.green,
                       rgb.blue);
  return rgb;
}

// The paper's white is the screen's, whatever light the file was measured in.
Rgb FromLab(Components lab) {
  // The inverse of the Lab curve: a cube, with a straight line near black.
  const auto linear = [](double f) {
    return f * f * f > 0.008856 ? f * f * f : (f - 16.0 / 116) / 7.787;
  };
  // The sRGB curve. Negative light, which strong Lab colours can give, takes the straight branch
  // and so never reaches the power; ToRgb cuts it off later.
  const auto shown = [](double v) {
    return v > 0.0031308 ? 1.055 * std::pow(v, 1 / 2.4) - 0.055 : 12.92 * v;
  };
  // Lightness 100 with a and b at 0 makes f = 1, so x, y and z are 0.9505, 1 and 1.089, and red,
  // green and blue all come out at about 1.
  const double f = (lab[0] + 16) / 116;
  const double x = 0.9505 * linear(f + lab[1] / 500), y = linear(f);
  const double z = 1.089 * linear(f - lab[2] / 200);
  return {shown(3.240479 * x - 1.53715 * y - 0.498535 * z),
          shown(-0.969256 * x + 1.875992 * y + 0.041556 * z),
          shown(0.055648 * x - 0.204043 * y + 1.057311 * z)};
}

SharedColorSpace ReadLab(const Value& parameters) {
  const Numbers range = parameters.Get("Range").GetNumbers();
  return Share({ColorSpace::kLab,
                3,
                FromLab,
                {0, 100, NumberAt(range, 0, -100), NumberAt(range, 1, 100),
                 NumberAt(range, 2, -100), NumberAt(range, 3, 100)}});
}

// Only for inks does a profile make a difference that matters here, and pictures stay fast.
SharedColorSpace ReadProfile(const Value& stream) {
  const int components = stream.Get("N").GetInt();
  // Bytes 16 to 19 of an ICC header name the colour space of the data, hence the search for a
  // match at exactly 16.
  Numbers range = stream.Get("Range").GetNumbers();
  // Swatches of spot colours are measured in Lab, which is known by its lightness as below, or
  // where the profile names its colours.
  if (range.empty() && components == 3 && stream.Get("Alternate").GetName() != "DeviceRGB" &&
      stream.GetBytes().find("Lab ") == 16)
    range = {0, 100, -128, 127, -128, 127};
  if (NumberAt(range, 1) == 100) return Share({ColorSpace::kLab, 3, FromLab, range});
  const auto profile = std::make_shared<JOV_IccTransform>();
  // Anything but four inks with a usable profile falls back to the plain space of that many
  // components, which is null for a count such as 2.
  if (components != 4 || !profile->OpenSourceProfile(stream.GetBytes()) ||
      !profile->CreateTransform(JOV_IccTransform::kCmyk, JOV_IccTransform::kRgb))
    return GetDeviceColorSpace(components);
  // The converter holds the profile, so the transform lives as long as the space does.
  return Share({ColorSpace::kProfile, 4, [profile](Components color) {
                  uint8_t inks[4], rgb[3] = {};
                  for (size_t i = 0; i < 4; ++i) inks[i] = uint8_t(Unit(color[i]) * 255 + 0.5);
                  profile->Transform(inks, rgb, 1);
                  return Rgb{rgb[0] / 255.0, rgb[1] / 255.0, rgb[2] / 255.0};
                }});
}

SharedColorSpace ReadIndexed(const Value& array, const SharedColorSpace& base) {
  if (!base) return nullptr;
  const Procedure procedure = array.At(3).GetProcedure();
  // The value is the highest index, not the number of entries, so 255 makes 256 colours. All are
  // converted now, and a lookup costs no conversion.
  std::vector<Rgb> palette(std::clamp(array.At(2).GetInt(), 0, 4095) + 1);
  const std::string table =
      procedure ? "" : array.At(3).GetBytes(palette.size() * base->components);
  for (size_t entry = 0; entry < palette.size(); ++entry) {
    Numbers color(base->components);
    for (size_t i = 0; i < color.size(); ++i) {
      const double low = NumberAt(base->ranges, 2 * i), high = NumberAt(base->ranges, 2 * i + 1, 1);
      // A byte spans the range of its component: from -100 to 100, 0 gives -100 and 255 gives 100.
      // Bytes beyond the end of the table read as 0.
      color[i] = low + (high - low) * ReadBits(table, 8 * (entry * color.size() + i), 8) / 255;
    }
    palette[entry] = base->ToRgb(procedure ? procedure(Numbers{double(entry)}) : color);
  }
  // The index is rounded and kept inside the palette: with four entries, 1.6 picks entry 2 and 9
  // picks entry 3.
  return Share({ColorSpace::kIndexed, 1, [palette](Components index) {
                  return palette[size_t(Within(index[0] + 0.5, 0, double(palette.size() - 1)))];
                }});
}

SharedColorSpace ReadInks(const Value& array, size_t count, const SharedColorSpace& alternate) {
  const Function tint = ReadFunction(array.At(3));
  // Without inks the maximum below would have nothing to look at, and too many would overrun the
  // buffer in ToRgb.
  if (count == 0 || count > kMostInks) return nullptr;
  return Share({.family = ColorSpace::kInks,
                .components = count,
                .convert =
                    [=](Components inks) {
                      if (tint && alternate) return alternate->ToRgb(tint.evaluate(inks));
                      // Without a usable tint the strongest ink sets the darkness: 0.2 and 0.7
                      // give a grey of 0.3.
                      const double gray = 1 - std::ranges::max(inks);
                      return Rgb{gray, gray, gray};
                    },
                .isInvisible = array.At(1).GetName() == "None"});
}

// The calibrated families are close enough to the plain ones for telling vinyls apart.
size_t CountDeviceComponents(std::string_view family) {
  constexpr std::pair<std::string_view, size_t> kFamilies[] = {
      {"DeviceGray", 1},  {"G", 1},          {"CalGray", 1}, {"CIEBasedA", 1},
      {"DeviceRGB", 3},   {"RGB", 3},        {"CalRGB", 3},  {"CIEBasedABC", 3},
      {"CIEBasedDEF", 3}, {"DeviceCMYK", 4}, {"CMYK", 4},    {"CIEBasedDEFG", 4}};
  for (const auto& [name, components] : kFamilies)
    if (name == family) return components;
  // No family has 0 components here, so Read takes 0 to mean that it must look further.
  return 0;
}

SharedColorSpace Read(const Value& value, const Resolve& resolve, int depth) {
  constexpr int kDeepest = 8;
  // Looking up a name counts as a level too, so a name that leads back to itself ends in null.
  if (!value || depth > kDeepest) return nullptr;
  const auto inner = [&](size_t index) { return Read(value.At(index), resolve, depth + 1); };
  const std::string family = (value.GetSize() > 0 ? value.At(0) : value).GetName();
  // PostScript has no family for Lab, but it is known by its lightness, which runs to 100.
  if (const Numbers range = value.At(1).Get("RangeABC").GetNumbers(); NumberAt(range, 1) == 100)
    return Share({ColorSpace::kLab, 3, FromLab, range});
  if (const size_t components = CountDeviceComponents(family))
    return GetDeviceColorSpace(components);
  if (family == "Lab") return ReadLab(value.At(1));
  if (family == "ICCBased") return ReadProfile(value.At(1));
  if (family == "Indexed" || family == "I") return ReadIndexed(value, inner(1));
  if (family == "Separation") return ReadInks(value, 1, inner(2));
  if (family == "DeviceN") return ReadInks(value, value.At(1).GetSize(), inner(2));
  if (family == "Pattern") {
    // A pattern without colours of its own is painted in the base space, so it borrows that
    // converter. Without a base it takes no components and gives black.
    const SharedColorSpace base = inner(1);
    if (base) return Share({ColorSpace::kPattern, base->components, base->convert});
    return Share({ColorSpace::kPattern, 0, [](Components) { return Rgb(); }});
  }
  return resolve && !family.empty() ? Read(resolve(family), resolve, depth + 1) : nullptr;
}

}  // namespace

Rgb ColorSpace::ToRgb(std::span<const double> color) const {
  // The zeros stand in for missing components, and surplus ones are dropped.
  double all[kMostInks] = {};
  std::copy_n(color.begin(), std::min(color.size(), components), all);
  const Rgb rgb = convert({all, components});
  return {Unit(rgb.red), Unit(rgb.green), Unit(rgb.blue)};
}

Numbers ColorSpace::GetFirstColor() const {
  // Black in CMYK is full black ink, where zeros would be white. Ink spaces start at full tint,
  // the others at zeros.
  if (family == kCmyk) return {0, 0, 0, 1};
  return Numbers(components, family == kInks ? 1 : 0);
}

SharedColorSpace GetDeviceColorSpace(size_t components) {
  // Built once and shared by all callers. The position is the component count, so 0 and 2 hold
  // null.
  static const SharedColorSpace kSpaces[] = {nullptr,
                                             Share({ColorSpace::kGray, 1,
                                                    [](Components c) {
                                                      return Rgb{c[0], c[0], c[0]};
                                                    }}),
                                             nullptr,
                                             Share({ColorSpace::kRgb, 3,
                                                    [](Components c) {
                                                      return Rgb{c[0], c[1], c[2]};
                                                    }}),
                                             Share({ColorSpace::kCmyk, 4, FromCmyk})};
  return components < std::size(kSpaces) ? kSpaces[components] : nullptr;
}

SharedColorSpace ReadColorSpace(const Value& value, const Resolve& resolve) {
  return Read(value, resolve, 0);
}

}  // namespace paint
