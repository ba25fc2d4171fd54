/*
 * Sets and reports the current colour, colour space and pattern of the graphics state. Plain
 * colours end in SetColor, which gives fill and stroke the same ink, keeps the components as they
 * came and drops the pattern, so SetDeviceColor and SetColorSpace store colorSpace after it. A
 * pattern takes two steps: MakePattern builds an ink and files it in m_Patterns under a new
 * dictionary, and SetPattern finds it there and adds colour and space.
 */
#include "formats/paint/shading.h"
#include "formats/postscript/operators.h"

namespace ps {
namespace {

void SetColor(VM& vm, paint::SharedColorSpace space, paint::Numbers components) {
  // The state is looked up afterwards, for a spot colour runs a program.
  paint::Ink ink;
  ink.SetColor(space, components);
  GState& state = vm.GetState();
  state.look.fill = state.look.stroke = ink;
  state.color = std::move(components);
  state.pattern = {};
}

template <size_t nComponents>
void SetDeviceColor(VM& vm, Operands a) {
  SetColor(vm, paint::GetDeviceColorSpace(nComponents), ToNumbers({a, nComponents}));
  // Empty tells CurrentColorSpace to name the space by its number of components.
  vm.GetState().colorSpace = {};
}

void SetHsb(VM& vm, Operands a) {
  double rgb[3] = {};
  // A hue of 1 wraps to 0, the same red, while 0.5 becomes 180 degrees.
  JOV_Color::HsvToRgb(std::fmod(paint::Within(a[0].GetReal(), 0, 1), 1) * 360,
                      paint::Within(a[1].GetReal(), 0, 1), paint::Within(a[2].GetReal(), 0, 1),
                      rgb[0], rgb[1], rgb[2]);
  const Object color[] = {Real(rgb[0]), Real(rgb[1]), Real(rgb[2])};
  SetDeviceColor<3>(vm, color);
}

paint::Rgb GetRgb(VM& vm) { return vm.GetState().look.stroke.color; }

void CurrentHsb(VM& vm, Operands) {
  const auto [red, green, blue] = GetRgb(vm);
  double hue = 0, saturation = 0, value = 0;
  JOV_Color(red, green, blue).GetHSV(hue, saturation, value);
  vm.Push({std::max(hue, 0.0) / 360, saturation, value});
}

void CurrentCmyk(VM& vm, Operands) {
  paint::Numbers inks = vm.GetState().color;
  // Inks set as CMYK come back unchanged; from another space they are worked out from the RGB
  // colour.
  if (vm.GetState().look.stroke.space->family != paint::ColorSpace::kCmyk || inks.size() != 4) {
    inks.resize(4);
    const auto [red, green, blue] = GetRgb(vm);
    JOV_Color::RgbToCmyk(red, green, blue, inks[0], inks[1], inks[2], inks[3]);
  }
  vm.Push({inks[0], inks[1], inks[2], inks[3]});
}

void SetColorSpace(VM& vm, Operands a) {
  paint::SharedColorSpace space = paint::ReadColorSpace(vm.ToValue(*a));
  // If this returns, the program goes on in the device space of one component and the gap is
  // noted.
  if (!space) vm.FailIfCaught("undefined");
  if (!space) {
    vm.NoteGap(kGapLooks);
    space = paint::GetDeviceColorSpace(1);
  }
  SetColor(vm, space, space->GetFirstColor());
  // Stored as an array in either case: a bare name is wrapped in one of length 1.
  vm.GetState().colorSpace = a->type == Object::kArray ? *a : vm.NewArray({a, 1});
}

void CurrentColorSpace(VM& vm, Operands) {
  if (vm.GetState().colorSpace.type == Object::kArray) return vm.Push(vm.GetState().colorSpace);
  const size_t count = vm.GetState().look.stroke.space->components;
  const Object name = vm.Name(count == 4 ? "DeviceCMYK" : count == 3 ? "DeviceRGB" : "DeviceGray");
  vm.Push(vm.NewArray({&name, 1}));
}

void TakeColor(VM& vm, paint::SharedColorSpace space) {
  paint::Numbers components(space->components);
  // The last component lies on top of the stack: after 0.1 0.2 0.3 the 0.3 is popped first, into
  // index 2.
  for (size_t i = components.size(); i-- > 0;) components[i] = vm.Pop('n').GetReal();
  SetColor(vm, space, std::move(components));
}

void MakePattern(VM& vm, Operands a) {
  // A copy, so that the caller's dictionary gets no Implementation entry and the new address can
  // serve as the key for this pattern alone.
  const Object pattern = vm.NewDict();
  for (const auto& [key, value] : a->dict->entries) vm.Define(*pattern.dict, key, value);
  vm.Define(*pattern.dict, "Implementation", {});
  const paint::Value value = vm.ToValue(pattern), shading = value.Get("Shading");
  // The matrix in force now is folded in, so later changes to it don't move the pattern.
  paint::Ink ink{.patternMatrix = ToMatrix(a[1]) * vm.GetState().look.matrix};
  if (!shading) {
    ink.tiling = std::make_shared<paint::Tiling>(
        paint::Tiling::Read(value, [&vm, pattern](const paint::State& cell) {
          RunInState(vm, cell, [&] { vm.Call(vm.Get(pattern, "PaintProc"), {&pattern, 1}); });
        }));
  } else if (auto gradient =
                 paint::ReadShading(shading, paint::ReadColorSpace(shading.Get("ColorSpace")))) {
    ink.gradient = std::make_shared<JOV_VektGradient>(*gradient);
    vm.Charge(gradient->GetStops().size() * sizeof gradient->GetStops()[0]);
  } else {
    // The pattern is still filed below, with neither tiling nor gradient, so setpattern finds it.
    vm.NoteGap(kGapLooks);
  }
  vm.m_Patterns[pattern.dict] = ink;
  vm.Push(pattern);
}

void SetPattern(VM& vm, Operands a) {
  // What makepattern didn't make is not found, and the colour stays as it was.
  const auto made = vm.m_Patterns.find(a->type == Object::kDict ? a->dict : nullptr);
  if (made == vm.m_Patterns.end()) return;
  paint::Ink ink = made->second;
  // A pattern without colours of its own comes with one, in the space that is set.
  paint::ColorSpace space = *vm.GetState().look.fill.space;
  space.family = paint::ColorSpace::kPattern;
  // With PaintType 2 the components still lie on the stack. TakeColor replaces the ink and clears
  // the pattern, so the space is copied before it and the pattern set after.
  if (vm.Get(*a, "PaintType").GetInt() == 2) TakeColor(vm, vm.GetState().look.fill.space);
  GState& state = vm.GetState();
  ink.space = std::make_shared<paint::ColorSpace>(space);
  ink.color = vm.Get(*a, "PaintType").GetInt() == 2 ? state.look.fill.color : paint::kUnknownPaint;
  state.look.fill = state.look.stroke = ink;
  state.pattern = *a;
}

void SetAnyColor(VM& vm, Operands) {
  const paint::SharedColorSpace space = vm.GetState().look.fill.space;
  // A number on top means plain components, even in a pattern space. Otherwise the pattern is
  // popped, and components it may need stay beneath for SetPattern.
  if (space->family != paint::ColorSpace::kPattern || vm.Peek().IsNumber())
    return TakeColor(vm, space);
  const Object pattern = vm.Pop();
  SetPattern(vm, &pattern);
}

void CurrentColor(VM& vm, Operands) {
  const GState& state = vm.GetState();
  const bool isPattern = state.look.stroke.space->family == paint::ColorSpace::kPattern;
  const bool isIndex = state.look.stroke.space->family == paint::ColorSpace::kIndexed;
  // Pushed in the order setcolor takes them: components first, the pattern on top. A pattern with
  // colours of its own has no components to report.
  if (!isPattern || vm.Get(state.pattern, "PaintType").GetInt() == 2)
    for (const double component : state.color)
      vm.Push(isIndex ? Integer(Real(component).GetInt()) : Real(component));
  if (isPattern) vm.Push(state.pattern);
}

constexpr Operator kTable[] = {
    {"setgray", "n", SetDeviceColor<1>},
    {"setrgbcolor", "nnn", SetDeviceColor<3>},
    {"setcmykcolor", "nnnn", SetDeviceColor<4>},
    {"sethsbcolor", "nnn", SetHsb},
    {"currentgray", "",
     [](VM& vm, Operands a) {
       const auto [red, green, blue] = GetRgb(vm);
       vm.Push({(red + green + blue) / 3});
     }},
    {"currentrgbcolor", "",
     [](VM& vm, Operands a) {
       const auto [red, green, blue] = GetRgb(vm);
       vm.Push({red, green, blue});
     }},
    {"currentcmykcolor", "", CurrentCmyk},
    {"currenthsbcolor", "", CurrentHsb},
    {"setcolorspace", "x", SetColorSpace},
    {"currentcolorspace", "", CurrentColorSpace},
    {"setcolor", "", SetAnyColor},
    {"currentcolor", "", CurrentColor},
    {"makepattern", "dm", MakePattern},
    {"setpattern", "x", SetPattern},
};

}  // namespace

constinit const OperatorTable kColorOperators = kTable;

}  // namespace ps
