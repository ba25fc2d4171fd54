/*
 * The graphics state is saved, restored and set here. The last entry of m_GStateStack is the
 * current state, and the entries below it are saved ones; setters write into the current entry, so
 * a restore undoes them. A `save` also records how many states there were, which tells Restore
 * whether the state beneath belongs to it.
 */
#include "formats/postscript/operators.h"

namespace ps {
namespace {

void Restore(VM& vm, Operands) {
  const size_t count = vm.m_GStateStack.size();
  // The state of a `save` stays until its `restore`.
  const bool isSaved = !vm.m_vSaves.empty() && vm.m_vSaves.back().states == count;
  if (isSaved) {
    vm.Step(vm.m_GStateStack[count - 2].path.GetNodes().size() / 8);
    // Copied and not popped, so that further `grestore` calls find it again. If `save` made 4
    // states, a `gsave` makes 5 and the first `grestore` goes back to 4; a second one copies the
    // third state into the fourth and leaves 4.
    vm.GetState() = vm.m_GStateStack[count - 2];
  } else {
    vm.RestoreStates(count - 1);
  }
}

void RestoreAll(VM& vm, Operands a) {
  // Drops what came after the innermost `save`; Restore then sees its count and copies the saved
  // state back.
  vm.RestoreStates(vm.m_vSaves.empty() ? 1 : vm.m_vSaves.back().states);
  Restore(vm, a);
}

void CopyState(VM& vm, const GState& from, GState& to) {
  // A state carries its whole path, so the memory is charged before the copy is made.
  vm.Charge(from.path.GetNodes().size() * sizeof(paint::Path::Node));
  to = from;
}

void CurrentState(VM& vm, Operands a) {
  CopyState(vm, vm.GetState(), *a->state);
  vm.Push(*a);
}

void SetDash(VM& vm, Operands a) {
  constexpr size_t kMost = 32;
  // Dashes after the 32nd are dropped. The smaller of the two lengths is needed, since first()
  // must not ask for more than the array has.
  vm.GetState().look.dashes = ToNumbers(a->GetElements().first(std::min<size_t>(a->length, kMost)));
  vm.GetState().dashOffset = a[1].GetReal();
}

void CurrentDash(VM& vm, Operands) {
  // Array first, then offset, the order in which `setdash` takes them back.
  vm.Push(vm.NewNumbers(vm.GetState().look.dashes));
  vm.Push({vm.GetState().dashOffset});
}

// A reference, so the setters below can assign through it.
paint::State& Look(VM& vm) { return vm.GetState().look; }

// `initgraphics` builds a fresh state in which just the font is carried over; the other members
// return to their defaults, the path among them.
constexpr Operator kTable[] = {
    {"gsave", "", [](VM& vm, Operands a) { vm.SaveState(); }},
    {"grestore", "", Restore},
    {"grestoreall", "", RestoreAll},
    {"initgraphics", "", [](VM& vm, Operands a) { vm.GetState() = {.font = vm.GetState().font}; }},
    {"gstate", "", [](VM& vm, Operands a) { vm.Push(vm.NewGState()); }},
    {"currentgstate", "g", CurrentState},
    {"setgstate", "g", [](VM& vm, Operands a) { CopyState(vm, *a->state, vm.GetState()); }},
    {"setlinewidth", "n", [](VM& vm, Operands a) { Look(vm).lineWidth = a->GetReal(); }},
    {"currentlinewidth", "", [](VM& vm, Operands a) { vm.Push({Look(vm).lineWidth}); }},
    {"setlinecap", "n", [](VM& vm, Operands a) { Look(vm).lineCap = int(a->GetInt()); }},
    {"currentlinecap", "", [](VM& vm, Operands a) { vm.Push(Integer(Look(vm).lineCap)); }},
    {"setlinejoin", "n", [](VM& vm, Operands a) { Look(vm).lineJoin = int(a->GetInt()); }},
    {"currentlinejoin", "", [](VM& vm, Operands a) { vm.Push(Integer(Look(vm).lineJoin)); }},
    {"setmiterlimit", "n", [](VM& vm, Operands a) { Look(vm).miterLimit = a->GetReal(); }},
    {"currentmiterlimit", "", [](VM& vm, Operands a) { vm.Push({Look(vm).miterLimit}); }},
    {"setdash", "an", SetDash},
    {"currentdash", "", CurrentDash},
    {"setflat", "n", [](VM& vm, Operands a) { vm.GetState().flatness = a->GetReal(); }},
    {"currentflat", "", [](VM& vm, Operands a) { vm.Push({vm.GetState().flatness}); }},
    {"setstrokeadjust", "x",
     [](VM& vm, Operands a) { vm.GetState().isStrokeAdjusted = a->GetInt(); }},
    {"currentstrokeadjust", "",
     [](VM& vm, Operands a) { vm.Push(Boolean(vm.GetState().isStrokeAdjusted)); }},
};

}  // namespace

constinit const OperatorTable kStateOperators = kTable;

}  // namespace ps
