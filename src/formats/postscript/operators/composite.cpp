/*
 * Makes arrays and strings and reads, writes, cuts and searches them, along with dictionaries
 * where the operators allow it. Access by index goes through Object::Interval, which checks type
 * and range and yields a part that shares its storage, so a write to the part changes the
 * original. Get and Put let null and names pass as containers: the one then answers null, the
 * other does nothing.
 */
#include <cstring>

#include "formats/postscript/operators.h"

namespace ps {
namespace {

size_t ToLength(const Object& number) {
  if (number.GetInt() < 0) Fail("rangecheck");
  return number.GetInt();
}

// What stands where a dictionary of a missing prologue should.
bool IsMissing(VM& vm, const Object& container) {
  if (container.type != Object::kNull && container.type != Object::kName) return false;
  vm.FailIfCaught("typecheck");
  return true;
}

void Get(VM& vm, Operands a) {
  if (IsMissing(vm, a[0])) return vm.Push(Object());
  if (a[0].type == Object::kDict) {
    const Object* value = a[0].dict->Lookup(vm.ToKey(a[1]));
    if (!value) vm.FailIfCaught("undefined");
    return vm.Push(value ? *value : Object());
  }
  // An index equal to the length fails too, since no element is left for the count of 1.
  const Object one = a[0].Interval(a[1].GetInt(), 1);
  // Bytes are read unsigned: 0xE9 gives 233, not -23.
  vm.Push(one.type == Object::kArray ? *one.elements : Integer(uint8_t(*one.bytes)));
}

void Put(VM& vm, Operands a) {
  if (IsMissing(vm, a[0])) return;
  if (a[0].type == Object::kDict) return vm.Define(*a[0].dict, a[1], a[2]);
  // In a string a number beyond one byte keeps its low 8 bits: 321 stores 65.
  const Object one = a[0].Interval(a[1].GetInt(), 1);
  if (one.type == Object::kArray)
    *one.elements = a[2];
  else
    *one.bytes = char(a[2].GetInt());
}

void Length(VM& vm, Operands a) {
  vm.Push(Integer(a->type == Object::kDict ? a->dict->entries.size()
                  : a->IsText()            ? a->GetText().size()
                                           : a->length));
}

void ForAllEntries(VM& vm, const Dict& dict, const Object& body) {
  // A copy, for the procedure may change the dictionary; sorted, so that every run is the same.
  std::vector<std::pair<Object, Object>> entries(dict.entries.begin(), dict.entries.end());
  vm.Step(entries.size());
  // Keys that are no text come first, sorted by number, then names and strings by their text.
  std::ranges::sort(entries, {}, [](const auto& entry) {
    return std::pair(entry.first.GetText(), entry.first.GetInt());
  });
  for (const auto& [key, value] : entries) {
    vm.Push(key);
    vm.Push(value);
    if (!vm.RunTurn(body)) return;
  }
}

void ForAll(VM& vm, Operands a) {
  if (a->type == Object::kDict) return ForAllEntries(vm, *a->dict, a[1]);
  // Unlike a dictionary, the elements are not copied, so the procedure's changes to later ones are
  // seen.
  for (uint32_t i = 0; i < a->length; ++i) {
    vm.Push(a->type == Object::kArray ? a->elements[i] : Integer(uint8_t(a->bytes[i])));
    if (!vm.RunTurn(a[1])) return;
  }
}

void Load(VM& vm, Operands a) {
  vm.Step(a->length / 8);
  for (const Object& element : a->GetElements()) vm.Push(element);
  vm.Push(*a);
}

void Store(VM& vm, Operands a) {
  std::vector<Object>& stack = vm.m_OperandStack;
  // The array itself is already off the stack here. With 1 2 3 left and a length of 2, it takes 2
  // 3, and 1 stays below it.
  if (stack.size() < a->length) Fail("stackunderflow");
  std::copy(stack.end() - a->length, stack.end(), a->elements);
  stack.resize(stack.size() - a->length);
  vm.Push(*a);
}

void PackedArray(VM& vm, Operands a) {
  const Object array = vm.NewArray(ToLength(*a));
  Store(vm, &array);
}

template <bool bAnchored>
void Search(VM& vm, Operands a) {
  const std::string_view text = a[0].GetText(), seek = a[1].GetText();
  const void* found = bAnchored ? (text.starts_with(seek) ? text.data() : nullptr)
                                : memmem(text.data(), text.size(), seek.data(), seek.size());
  vm.Step(text.size() / 64);
  const size_t at = found ? static_cast<const char*>(found) - text.data() : 0;
  // Searching abcd for bc gives at 1 and end 3: d, bc, a and true are pushed. Without a match end
  // is 0, so the whole string goes back, then false.
  const size_t end = found ? at + seek.size() : 0;
  vm.Push(a->Interval(end, text.size() - end));
  if (found) vm.Push(a->Interval(at, seek.size()));
  if (found && !bAnchored) vm.Push(a->Interval(0, at));
  vm.Push(Boolean(found));
}

constexpr Operator kTable[] = {
    {"array", "n", [](VM& vm, Operands a) { vm.Push(vm.NewArray(ToLength(*a))); }},
    {"string", "n", [](VM& vm, Operands a) { vm.Push(vm.NewString(ToLength(*a))); }},
    {"packedarray", "n", PackedArray},
    {"get", "xx", Get},
    {"put", "xxx", Put},
    {"length", "x", Length},
    {"getinterval", "xnn",
     [](VM& vm, Operands a) { vm.Push(a->Interval(a[1].GetInt(), a[2].GetInt())); }},
    {"putinterval", "xnx", [](VM& vm, Operands a) { CopyInto(vm, a[2], a[0], a[1].GetInt()); }},
    {"forall", "xp", ForAll},
    {"aload", "a", Load},
    {"astore", "a", Store},
    {"search", "st", Search<false>},
    {"anchorsearch", "st", Search<true>},
    {"setpacking", "b", [](VM& vm, Operands a) { vm.m_bPacking = a->integer; }},
    {"currentpacking", "", [](VM& vm, Operands a) { vm.Push(Boolean(vm.m_bPacking)); }},
};

}  // namespace

constinit const OperatorTable kCompositeOperators = kTable;

Object CopyInto(VM& vm, const Object& source, const Object& target, int64_t index) {
  if (source.type != target.type) Fail("typecheck");
  const Object part = target.Interval(index, source.length);
  const size_t bytes = source.length * (source.type == Object::kArray ? sizeof(Object) : 1);
  vm.Step(bytes / 64);
  // Both may be parts of one array or string and overlap, which memmove allows. For arrays, bytes
  // shares its place in the union with elements.
  std::memmove(part.bytes, source.bytes, bytes);
  return part;
}

}  // namespace ps
