/*
 * Binds a parsed procedure and the VM it runs on into one function object. Copies of the function
 * share both, so what one call leaves behind meets the next.
 */
#include "formats/postscript/calculator.h"

#include "formats/postscript/operators.h"
#include "formats/postscript/scanner.h"

namespace ps {
namespace {

struct Calculator {
  ObjectBuilder nowhere;
  // Built on nowhere, which must therefore be declared first.
  VM vm{nowhere};
  paint::Procedure procedure;
};

}  // namespace

paint::Procedure MakeCalculator(std::string_view program) {
  const auto calculator = std::make_shared<Calculator>();
  try {
    VM& vm = calculator->vm;
    calculator->procedure = vm.ToValue(NextObject(vm, program).value_or(Object())).GetProcedure();
  } catch (const Error&) {
  } catch (const Halt&) {
  }
  if (!calculator->procedure) return nullptr;
  return [calculator](std::span<const double> in) -> paint::Numbers {
    try {
      if (calculator->procedure) return calculator->procedure(in);
    } catch (const Error&) {
      // Leftover operands would otherwise reach the next call.
      calculator->vm.m_OperandStack.clear();
    } catch (const Halt&) {
      // After a halt, all later calls answer nothing.
      calculator->procedure = nullptr;
    }
    return {};
  };
}

}  // namespace ps
