/*
 * Objects are copied, moved and counted on the operand stack, or gathered from it into arrays and
 * dictionaries. An opening bracket just pushes a mark; the closing one takes what lies above the
 * mark, removes both and pushes the new object. AboveMark returns a view into the stack itself, so
 * it must be used up before anything is pushed or removed.
 */
#include "formats/postscript/operators.h"

namespace ps {
namespace {

// The count itself is off the stack by now and isn't included. The negative case has to be ruled
// out before the unsigned comparison.
size_t ToCount(VM& vm, const Object& count) {
  if (count.GetInt() < 0) Fail("rangecheck");
  if (uint64_t(count.GetInt()) > vm.m_OperandStack.size()) Fail("stackunderflow");
  vm.Step(count.GetInt() / 8);
  return count.GetInt();
}

void Roll(VM& vm, Operands a) {
  const int64_t count = ToCount(vm, a[0]);
  // The remainder below would divide by zero.
  if (count == 0) return;
  const auto end = vm.m_OperandStack.end();
  // Brings the shift into 0 to count - 1, negative ones included: for a count of 3, -1 becomes 2,
  // and a b c turns into b c a.
  std::rotate(end - count, end - (a[1].GetInt() % count + count) % count, end);
}

void Copy(VM& vm, Operands a) {
  if (a[0].IsNumber()) {
    const size_t count = ToCount(vm, a[0]);
    // The index stays the same because each push sinks the others by one: with a b and a count of
    // 2, Peek(1) is first a, then b.
    for (size_t i = 0; i < count; ++i) vm.Push(Object(vm.Peek(count - 1)));
    return;
  }
  // The target came off the stack as a[0], leaving the source on top. The result takes the
  // source's place.
  const Object source = vm.Peek();
  if (source.type != a[0].type) Fail("typecheck");
  if (source.type == Object::kDict) {
    vm.Step(source.dict->entries.size());
    for (const auto& [key, value] : source.dict->entries) vm.Define(*a[0].dict, key, value);
    vm.Peek() = a[0];
  } else if (source.type == Object::kGState) {
    vm.Charge(source.state->path.GetNodes().size() * sizeof(paint::Path::Node));
    *a[0].state = *source.state;
    vm.Peek() = a[0];
  } else {
    vm.Peek() = CopyInto(vm, source, a[0], 0);
  }
}

std::span<const Object> AboveMark(VM& vm) {
  const size_t count = vm.CountToMark();
  vm.Step(count / 8);
  return std::span(vm.m_OperandStack).last(count);
}

void ClearToMark(VM& vm, Operands = nullptr) {
  // The 1 is the mark itself.
  vm.m_OperandStack.resize(vm.m_OperandStack.size() - AboveMark(vm).size() - 1);
}

void MakeArray(VM& vm, Operands) {
  // The array has to be made while its elements are still on the stack.
  const Object array = vm.NewArray(AboveMark(vm));
  ClearToMark(vm);
  vm.Push(array);
}

void MakeDict(VM& vm, Operands) {
  const std::span<const Object> pairs = AboveMark(vm);
  const Object dict = vm.NewDict();
  for (size_t i = 0; i + 1 < pairs.size(); i += 2) vm.Define(*dict.dict, pairs[i], pairs[i + 1]);
  ClearToMark(vm);
  vm.Push(dict);
}

void PushMark(VM& vm, Operands) { vm.Push(Mark()); }

// `pop` has no function, as taking the operand is all it does. `pdfmark` and the cache settings
// just drop what they were given, down to the mark.
constexpr Operator kTable[] = {
    {"pop", "x"},
    {"exch", "", [](VM& vm, Operands a) { std::swap(vm.Peek(1), vm.Peek()); }},
    {"dup", "", [](VM& vm, Operands a) { vm.Push(Object(vm.Peek())); }},
    {"copy", "x", Copy},
    {"index", "n", [](VM& vm, Operands a) { vm.Push(Object(vm.Peek(a[0].GetInt()))); }},
    {"roll", "nn", Roll},
    {"clear", "", [](VM& vm, Operands a) { vm.m_OperandStack.clear(); }},
    {"count", "", [](VM& vm, Operands a) { vm.Push(Integer(vm.m_OperandStack.size())); }},
    {"mark", "", PushMark},
    {"[", "", PushMark},
    {"<<", "", PushMark},
    {"]", "", MakeArray},
    {">>", "", MakeDict},
    {"cleartomark", "", ClearToMark},
    {"pdfmark", "", ClearToMark},
    {"setcacheparams", "", ClearToMark},
    {"setucacheparams", "", ClearToMark},
    {"counttomark", "", [](VM& vm, Operands a) { vm.Push(Integer(AboveMark(vm).size())); }},
};

}  // namespace

constinit const OperatorTable kStackOperators = kTable;

}  // namespace ps
