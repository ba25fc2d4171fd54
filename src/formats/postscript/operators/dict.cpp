#include "formats/postscript/operators.h"
#include "foundation/limits.h"

namespace ps {
namespace {

void Begin(VM& vm, Operands a) {
  // Some prologues hand over the procedure that yields their dictionary.
  if (a->type != Object::kDict && a->IsProcedure()) vm.Execute(*a);
  const Object dict = a->IsProcedure() ? vm.Pop() : *a;
  if (dict.type != Object::kDict) Fail("typecheck");
  if (vm.m_DictStack.size() >= limits::kNesting) throw Halt();
  vm.m_DictStack.push_back(dict.dict);
}

void End(VM& vm, Operands) {
  if (vm.m_DictStack.size() <= VM::kPermanentDicts) return vm.FailIfCaught("dictstackunderflow");
  vm.m_DictStack.pop_back();
}

void Load(VM& vm, Operands a) {
  const Object* value = vm.FindValue(vm.ToKey(*a));
  if (!value) Fail("undefined");
  vm.Push(*value);
}

void Where(VM& vm, Operands a) {
  Dict* const dict = vm.FindDict(vm.ToKey(*a));
  if (dict) vm.Push(Of(dict));
  vm.Push(Boolean(dict));
}

void Store(VM& vm, Operands a) {
  Dict* const dict = vm.FindDict(vm.ToKey(a[0]));
  vm.Define(dict ? *dict : *vm.m_DictStack.back(), a[0], a[1]);
}

void Known(VM& vm, Operands a) {
  if (a->type != Object::kDict && a->type != Object::kNull) Fail("typecheck");
  vm.Push(Boolean(a->type == Object::kDict && a->dict->Lookup(vm.ToKey(a[1]))));
}

void DictStack(VM& vm, Operands a) {
  const Object filled = a->Interval(0, vm.m_DictStack.size());
  std::ranges::transform(vm.m_DictStack, filled.elements, Of);
  vm.Push(filled);
}

void MaxLength(VM& vm, Operands a) {
  vm.Push(Integer(std::max(a->dict->capacity, a->dict->entries.size() + 1)));
}

// Only what the file itself defines is a resource.
Dict& GetCategory(VM& vm, const Object& name) {
  if (vm.Get(vm.m_Resources, name.GetText()).type != Object::kDict)
    vm.Define(*vm.m_Resources.dict, name, vm.NewDict());
  return *vm.Get(vm.m_Resources, name.GetText()).dict;
}

void FindResource(VM& vm, Operands a) {
  if (a[1].GetText() == "Font") return vm.Push(FindFont(vm, a[0]));
  const Object* instance = GetCategory(vm, a[1]).Lookup(vm.ToKey(a[0]));
  if (!instance) vm.FailIfCaught("undefinedresource");
  vm.Push(instance ? *instance : Object());
}

void DefineResource(VM& vm, Operands a) {
  vm.Define(GetCategory(vm, a[2]), a[0], a[1]);
  vm.Push(a[1]);
}

void ResourceStatus(VM& vm, Operands a) {
  // Programs ask so whether the machine has a filter, or a kind of shading or picture.
  const std::string_view category = a[1].GetText();
  const bool isKnown = category == "Filter" || category == "ColorSpaceFamily" ||
                       category.ends_with("Type") || GetCategory(vm, a[1]).Lookup(vm.ToKey(a[0]));
  for (int i = 0; isKnown && i < 2; ++i) vm.Push(Integer(0));
  vm.Push(Boolean(isKnown));
}

constexpr Operator kTable[] = {
    {"dict", "n",
     [](VM& vm, Operands a) {
       vm.Push(vm.NewDict(std::clamp<int64_t>(a->GetInt(), 0, INT32_MAX)));
     }},
    {"begin", "x", Begin},
    {"end", "", End},
    {"def", "xx", [](VM& vm, Operands a) { vm.Define(*vm.m_DictStack.back(), a[0], a[1]); }},
    {"load", "x", Load},
    {"where", "x", Where},
    {"store", "xx", Store},
    {"known", "xx", Known},
    {"undef", "dx", [](VM& vm, Operands a) { vm.Undefine(*a->dict, a[1]); }},
    {"maxlength", "d", MaxLength},
    {"currentdict", "", [](VM& vm, Operands a) { vm.Push(Of(vm.m_DictStack.back())); }},
    {"countdictstack", "", [](VM& vm, Operands a) { vm.Push(Integer(vm.m_DictStack.size())); }},
    {"dictstack", "a", DictStack},
    {"cleardictstack", "", [](VM& vm, Operands a) { vm.m_DictStack.resize(VM::kPermanentDicts); }},
    {"internaldict", "x",
     [](VM& vm, Operands a) { vm.Push(vm.Get(vm.m_SystemDict, ".internaldict")); }},

    {"findresource", "xt", FindResource},
    {"defineresource", "xxt", DefineResource},
    {"undefineresource", "xt", [](VM& vm, Operands a) { vm.Undefine(GetCategory(vm, a[1]), *a); }},
    {"resourcestatus", "xt", ResourceStatus},
    {"resourceforall", "xxxx"},
};

}  // namespace

constinit const OperatorTable kDictOperators = kTable;

}  // namespace ps
