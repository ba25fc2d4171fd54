#include "formats/postscript/operators.h"
#include "formats/postscript/scanner.h"

namespace ps {
namespace {

enum Painting { kNothing = 0, kFill = 1, kStroke = 2, kClose = 4 };

template <int nPainting>
void PaintNow(VM& vm) {
  if (nPainting & kFill) FillPath(vm, vm.m_Illustrator.rule);
  if (nPainting & kStroke) StrokePath(vm);
  if (std::exchange(vm.m_Illustrator.clipsNext, false)) ClipToPath(vm, vm.m_Illustrator.rule);
}

// The paths of a compound path are painted together at its end, so that they make holes.
template <int nPainting>
void Paint(VM& vm, Operands) {
  IllustratorState& state = vm.m_Illustrator;
  if (nPainting & kClose) vm.GetState().path.Close();
  if (state.compoundDepth > 0) {
    vm.Charge(vm.GetState().path.GetNodes().size() * sizeof(paint::Path::Node));
    state.compound.Append(vm.GetState().path);
    state.paintCompound = PaintNow<nPainting & ~kClose>;
  } else {
    PaintNow<nPainting & ~kClose>(vm);
  }
  vm.GetState().NewPath();
}

void EndCompound(VM& vm, Operands) {
  IllustratorState& state = vm.m_Illustrator;
  if (state.compoundDepth == 0 || --state.compoundDepth > 0 || !state.paintCompound) return;
  vm.GetState().path = std::exchange(state.compound, {});
  std::exchange(state.paintCompound, nullptr)(vm);
  vm.GetState().NewPath();
}

// Unlike the language's own, these clips use the path up.
template <ObjectFillRule rule>
void Clip(VM& vm, Operands) {
  ClipToPath(vm, rule);
  vm.GetState().NewPath();
}

void AddCurve(VM& vm, paint::Point control1, paint::Point control2, paint::Point to) {
  vm.Charge(3 * sizeof(paint::Path::Node));
  vm.GetState().path.CurveTo(control1, control2, to);
}

void CurveFromCurrent(VM& vm, Operands a) {
  AddCurve(vm, vm.GetState().path.GetCurrentPoint().value_or(ToPage(vm, a)), ToPage(vm, a),
           ToPage(vm, a + 2));
}

void CurveIntoEnd(VM& vm, Operands a) {
  AddCurve(vm, ToPage(vm, a), ToPage(vm, a + 2), ToPage(vm, a + 2));
}

using InkOf = paint::Ink paint::State::*;
constexpr InkOf kFillInk = &paint::State::fill, kStrokeInk = &paint::State::stroke;

template <InkOf ink, size_t nComponents>
void SetColor(VM& vm, Operands a) {
  (vm.GetState().look.*ink)
      .SetColor(paint::GetDeviceColorSpace(nComponents), ToNumbers({a, nComponents}));
}

// Components, name, and a tint that runs from 0 for the full colour to 1 for the paper.
void SetSpotColor(VM& vm, InkOf ink, size_t components) {
  const double strength = 1 - vm.Pop('n').GetReal();
  vm.Pop();
  paint::Numbers color(components);
  for (size_t i = components; i-- > 0;)
    color[i] = std::lerp(components == 4 ? 0.0 : 1.0, vm.Pop('n').GetReal(), strength);
  (vm.GetState().look.*ink).SetColor(paint::GetDeviceColorSpace(components), color);
}

template <InkOf ink>
void SetAnySpotColor(VM& vm, Operands a) {
  SetSpotColor(vm, ink, a->GetInt() == 1 ? 3 : 4);
}

// Some twenty operators set a text, and none of them draws.
void SkipText(VM& vm, Operands) {
  vm.NoteGap(kGapText);
  std::string_view& rest = vm.m_FileStack.back()->GetRest();
  std::string_view after = rest;
  while (!after.empty() && TakeLine(after) != "TO") vm.Step();
  if (!after.empty()) rest = after;
}

// For drawings that come without the prologue that would define these.
constexpr Operator kTable[] = {
    {"v", "nnnn", CurveFromCurrent},
    {"V", "nnnn", CurveFromCurrent},
    {"y", "nnnn", CurveIntoEnd},
    {"Y", "nnnn", CurveIntoEnd},
    {"n", "", Paint<kClose>},
    {"N", "", Paint<kNothing>},
    {"f", "", Paint<kFill | kClose>},
    {"F", "", Paint<kFill>},
    {"s", "", Paint<kStroke | kClose>},
    {"S", "", Paint<kStroke>},
    {"b", "", Paint<kFill | kStroke | kClose>},
    {"B", "", Paint<kFill | kStroke>},
    {"W", "", [](VM& vm, Operands a) { vm.m_Illustrator.clipsNext = true; }},
    {"clp", "", Clip<ObjectFillRule::kWinding>},
    {"eclp", "", Clip<ObjectFillRule::kEvenOdd>},
    {"*", "s", [](VM& vm, Operands a) { vm.GetState().NewPath(); }},  // a guide
    {"*u", "", [](VM& vm, Operands a) { ++vm.m_Illustrator.compoundDepth; }},
    {"*U", "", EndCompound},
    {"XR", "n",
     [](VM& vm, Operands a) {
       vm.m_Illustrator.rule = a->GetInt() ? ObjectFillRule::kEvenOdd : ObjectFillRule::kWinding;
     }},
    {"g", "n", SetColor<kFillInk, 1>},
    {"G", "n", SetColor<kStrokeInk, 1>},
    {"Xa", "nnn", SetColor<kFillInk, 3>},
    {"XA", "nnn", SetColor<kStrokeInk, 3>},
    {"k", "nnnn", SetColor<kFillInk, 4>},
    {"K", "nnnn", SetColor<kStrokeInk, 4>},
    {"x", "", [](VM& vm, Operands a) { SetSpotColor(vm, kFillInk, 4); }},
    {"X", "", [](VM& vm, Operands a) { SetSpotColor(vm, kStrokeInk, 4); }},
    {"Xx", "n", SetAnySpotColor<kFillInk>},
    {"XX", "n", SetAnySpotColor<kStrokeInk>},
    {"To", "n", SkipText},
    {"XI", "xxxxxxxxxxxxx", [](VM& vm, Operands a) { vm.NoteGap(kGapPictures); }},
    {"u", ""},
    {"U", ""},
    {"Lb", "xxxxxxxxx"},
    {"LB", ""},
    {"Ln", "s"},
    {"D", "x"},
    {"A", "x"},
    {"Ap", "x"},
    {"Ar", "x"},
    {"Np", ""},
    {"O", "x"},
    {"R", "x"},
};

}  // namespace

constinit const OperatorTable kIllustratorOperators = kTable;

}  // namespace ps
