/*
 * Runs procedures on conditions, in loops and under `stopped`, and saves and restores graphics
 * states. The loops hand each turn to vm.RunTurn and end early when it answers false. Errors
 * travel as C++ exceptions: Stop throws one without a name, Stopped turns a caught one into a
 * boolean, and Quit sets m_bQuit before it throws, so that Stopped passes it on. Save and Restore
 * are tied by the stack depth kept in the save object.
 */
#include "formats/postscript/operators.h"
#include "foundation/limits.h"

namespace ps {
namespace {

void For(VM& vm, Operands a) {
  // The limit's type doesn't matter: from 1 by 1 to 3.5 pushes the integers 1, 2 and 3.
  const bool isWhole = a[0].type == Object::kInteger && a[1].type == Object::kInteger;
  const double step = a[1].GetReal();
  // The margin follows the sign of the step: 0 to 1 by 0.1 ends at 1.0000001, and 1 to 0 by -0.1
  // at -0.0000001.
  const double last = a[2].GetReal() + step * 1e-6;  // tenths and the like add up to a little more
  for (double at = a[0].GetReal(); step > 0 ? at <= last : at >= last; at += step) {
    vm.Push(isWhole ? Integer(Real(at).GetInt()) : Real(at));
    if (!vm.RunTurn(a[3])) return;
  }
}

void Repeat(VM& vm, Operands a) {
  for (int64_t left = a->GetInt(); left > 0 && vm.RunTurn(a[1]);) --left;
}

void Loop(VM& vm, Operands a) {
  while (vm.RunTurn(*a)) continue;
}

void Stop(VM&, Operands) { throw Error{nullptr, true}; }

void Stopped(VM& vm, Operands a) {
  bool isStopped = false;
  try {
    // Counted down again before the handler runs, since unwinding destroys it.
    const Nested catching(vm.m_nCatching);
    vm.Execute(*a);
  } catch (const Error& error) {
    if (vm.m_bQuit) throw;
    isStopped = true;
    // A plain stop has no name and leaves $error as it was.
    if (const Object record = vm.Get(vm.m_SystemDict, "$error");
        error.name && record.type == Object::kDict) {
      vm.Define(*record.dict, "newerror", Boolean(true));
      vm.Define(*record.dict, "errorname", vm.Name(error.name));
      vm.Define(*record.dict, "command", {});
    }
  }
  vm.Push(Boolean(isStopped));
}

void Quit(VM& vm, Operands a) {
  vm.m_bQuit = true;
  Stop(vm, a);
}

void Bind(VM& vm, const Object& procedure, int depth) {
  vm.Step(procedure.length);
  for (Object& element : procedure.GetElements()) {
    if (element.IsProcedure() && element.access == Object::kUnlimited && depth < limits::kNesting) {
      element.access = Object::kReadOnly;  // so that none is entered twice
      Bind(vm, Object(element), depth + 1);
    } else if (element.type == Object::kName && element.isExecutable) {
      Dict* const dict = vm.FindDict(element);
      // A name that means an operator now is replaced by it, so a later redefinition no longer
      // reaches this procedure. Other names stay as they are.
      if (dict && dict->Lookup(element)->type == Object::kOperator)
        element = *dict->Lookup(element);
    }
  }
}

// Arrays and strings keep what was put into them.
void Save(VM& vm, Operands) {
  // Taken before SaveState, so the object holds the depth to go back to, while m_vSaves notes the
  // depth after it.
  vm.Push({.type = Object::kSave, .integer = int64_t(vm.m_GStateStack.size())});
  vm.SaveState();
  vm.m_vSaves.push_back({vm.m_GStateStack.size()});
}

void Restore(VM& vm, Operands a) {
  if (a->type != Object::kSave) Fail("typecheck");
  vm.RestoreStates(a->integer);
}

void VmStatus(VM& vm, Operands) {
  // The save level, the memory in use and its limit; the use is reported as 0.
  for (const uint64_t number : {uint64_t(vm.m_vSaves.size()), uint64_t(0), limits::kImportBytes})
    vm.Push(Integer(number));
}

void PushZero(VM& vm, Operands) { vm.Push(Integer(0)); }

constexpr Operator kTable[] = {
    {"exec", "x", [](VM& vm, Operands a) { vm.Execute(*a); }},
    {"if", "bp",
     [](VM& vm, Operands a) {
       if (a->integer) vm.Execute(a[1]);
     }},
    {"ifelse", "bpp", [](VM& vm, Operands a) { vm.Execute(a[a->integer ? 1 : 2]); }},
    {"for", "nnnp", For},
    {"repeat", "np", Repeat},
    {"loop", "p", Loop},
    {"exit", "", [](VM& vm, Operands a) { vm.m_bExit = true; }},
    {"stop", "", Stop},
    {"break", "", Stop},
    {"stopped", "x", Stopped},
    {"quit", "", Quit},
    {"start", ""},
    {"countexecstack", "", PushZero},
    {"execstack", "a", [](VM& vm, Operands a) { vm.Push(a->Interval(0, 0)); }},
    {"bind", "", [](VM& vm, Operands a) { Bind(vm, Object(vm.Peek()), 0); }},

    {"save", "", Save},
    {"restore", "x", Restore},
    {"vmstatus", "", VmStatus},
    {"vmreclaim", "n"},
    {"setvmthreshold", "n"},
    {"setglobal", "b", [](VM& vm, Operands a) { vm.m_bGlobal = a->integer; }},
    {"currentglobal", "", [](VM& vm, Operands a) { vm.Push(Boolean(vm.m_bGlobal)); }},
    {"gcheck", "x", [](VM& vm, Operands a) { vm.Push(Boolean(true)); }},
    {"usertime", "", PushZero},
    {"realtime", "", PushZero},
    {"annotatepage", ""},
};

}  // namespace

constinit const OperatorTable kControlOperators = kTable;

}  // namespace ps
