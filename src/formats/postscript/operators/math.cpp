/*
 * Arithmetic, comparison and bit operators work on operands that are already off the stack and
 * arrive as `a`, and push one result back. kTable ties a name to its operand letters and its
 * function, so a template such as Compute or Divide serves several names with one body. The letter
 * `x` lets different types in, and those functions check types themselves. The random operators
 * share one number, m_nRandom in the VM: `srand` sets it, `rand` moves it on and `rrand` shows it.
 */
#include "formats/postscript/operators.h"
#include "geometry/units.h"

namespace ps {
namespace {

// Integers stay integers as long as they fit.
template <class Operation>
void Compute(VM& vm, Operands a) {
  // Just below 2^53, about 9.007e15, up to which a double holds whole numbers exactly. A larger
  // result may have been rounded, so it goes out as a real: 3 and 4 add up to the integer 7, but
  // 1e15 as an integer times 10 gives a real.
  constexpr double kExact = 9e15;
  const double result = Operation()(a[0].GetReal(), a[1].GetReal());
  const bool isWhole = a[0].type == Object::kInteger && a[1].type == Object::kInteger;
  vm.Push(isWhole && std::abs(result) < kExact ? Integer(int64_t(result)) : Real(result));
}

// The result takes the type of the operand: the integer -7 gives the integer 7 for `abs`, while
// 3.2 gives the real 4.0 for `ceiling`.
void PushLike(VM& vm, const Object& operand, double result) {
  vm.Push(operand.type == Object::kInteger ? Integer(Real(result).GetInt()) : Real(result));
}

template <class Operation>
void Divide(VM& vm, Operands a) {
  // Both cases would be undefined in C++: division by zero, and INT64_MIN / -1, whose quotient
  // does not fit. INT64_MIN is refused with other divisors too. Otherwise division truncates
  // toward zero: -7 and 2 give -3 for `idiv` and -1 for `mod`.
  if (a[1].GetInt() == 0 || a[0].GetInt() == INT64_MIN) Fail("undefinedresult");
  vm.Push(Integer(Operation()(a[0].GetInt(), a[1].GetInt())));
}

// Exact at the right angles, which programs compare.
double Sine(double degrees) {
  // std::sin of pi is about 1.2e-16 and not 0, hence the case for multiples of 180. `cos` comes
  // here with 90 added, so the cosine of 90 is the sine of 180 and also exactly 0.
  return std::fmod(degrees, 180) == 0 ? 0 : std::sin(std::fmod(degrees, 360) * kDegree);
}

void Atan(VM& vm, Operands a) {
  const double angle = std::atan2(a[0].GetReal(), a[1].GetReal()) / kDegree;
  // atan2 answers from -180 to 180, and the lower half moves up a turn: -1 and 0 give -90, pushed
  // as 270.
  vm.Push({angle < 0 ? angle + 360 : angle});
}

void Rand(VM& vm, Operands) {
  // A seed of 0 would stay 0 for good, so it counts as 1, which gives 16807. The product needs the
  // 64 bits that std::max is told to use, and the remainder is below INT32_MAX, so it fits back
  // into the seed.
  vm.m_nRandom = uint32_t(std::max<uint64_t>(vm.m_nRandom, 1) * 16807 % INT32_MAX);
  vm.Push(Integer(vm.m_nRandom));
}

template <class Order>
void Compare(VM& vm, Operands a) {
  // Two texts compare as text and two numbers by value; a text against a number is a typecheck.
  if (a[0].IsText() && a[1].IsText())
    return vm.Push(Boolean(Order()(a[0].GetText(), a[1].GetText())));
  if (!a[0].IsNumber() || !a[1].IsNumber()) Fail("typecheck");
  vm.Push(Boolean(Order()(a[0].GetReal(), a[1].GetReal())));
}

template <class Operation>
void Combine(VM& vm, Operands a) {
  const int64_t bits = Operation()(a[0].GetInt(), a[1].GetInt());
  // Booleans have to stay booleans, since true and 1 are different types to the program. Integers
  // combine bit by bit: 12 and 10 give 8 for `and`, 14 for `or`, 6 for `xor`.
  if (a[0].type == Object::kBoolean && a[1].type == Object::kBoolean) return vm.Push(Boolean(bits));
  if (!a[1].IsNumber()) Fail("typecheck");
  vm.Push(Integer(bits));
}

void Not(VM& vm, Operands a) {
  if (a[0].type != Object::kBoolean && a[0].type != Object::kInteger) Fail("typecheck");
  // A boolean is negated logically and an integer bit by bit, so 5 becomes -6.
  vm.Push(a[0].type == Object::kBoolean ? Boolean(!a[0].integer) : Integer(~a[0].integer));
}

void BitShift(VM& vm, Operands a) {
  // C++ leaves shifts by 64 or more undefined, so the distance is kept within 63 either way. A
  // negative one shifts right and keeps the sign: 48 by -4 gives 3, and -8 by -1 gives -4.
  const int64_t value = a[0].GetInt(), shift = std::clamp<int64_t>(a[1].GetInt(), -63, 63);
  vm.Push(Integer(shift > 0 ? value << shift : value >> -shift));
}

// `div` gives a real even for 6 and 3. `round` takes halves upward, 2.5 to 3 and -2.5 to -2, and
// `neg` subtracts from 0 so that a real 0 does not become -0.
constexpr Operator kTable[] = {
    {"add", "nn", Compute<std::plus<>>},
    {"sub", "nn", Compute<std::minus<>>},
    {"mul", "nn", Compute<std::multiplies<>>},
    {"div", "nn", [](VM& vm, Operands a) { vm.Push({a[0].GetReal() / a[1].GetReal()}); }},
    {"idiv", "nn", Divide<std::divides<>>},
    {"mod", "nn", Divide<std::modulus<>>},
    {"abs", "n", [](VM& vm, Operands a) { PushLike(vm, *a, std::abs(a->GetReal())); }},
    {"neg", "n", [](VM& vm, Operands a) { PushLike(vm, *a, 0 - a->GetReal()); }},
    {"ceiling", "n", [](VM& vm, Operands a) { PushLike(vm, *a, std::ceil(a->GetReal())); }},
    {"floor", "n", [](VM& vm, Operands a) { PushLike(vm, *a, std::floor(a->GetReal())); }},
    {"round", "n", [](VM& vm, Operands a) { PushLike(vm, *a, std::floor(a->GetReal() + 0.5)); }},
    {"truncate", "n", [](VM& vm, Operands a) { PushLike(vm, *a, std::trunc(a->GetReal())); }},
    {"sqrt", "n", [](VM& vm, Operands a) { vm.Push({std::sqrt(a->GetReal())}); }},
    {"exp", "nn", [](VM& vm, Operands a) { vm.Push({std::pow(a->GetReal(), a[1].GetReal())}); }},
    {"ln", "n", [](VM& vm, Operands a) { vm.Push({std::log(a->GetReal())}); }},
    {"log", "n", [](VM& vm, Operands a) { vm.Push({std::log10(a->GetReal())}); }},
    {"sin", "n", [](VM& vm, Operands a) { vm.Push({Sine(a->GetReal())}); }},
    {"cos", "n", [](VM& vm, Operands a) { vm.Push({Sine(a->GetReal() + 90)}); }},
    {"atan", "nn", Atan},
    {"rand", "", Rand},
    {"srand", "n", [](VM& vm, Operands a) { vm.m_nRandom = uint32_t(a->GetInt()); }},
    {"rrand", "", [](VM& vm, Operands a) { vm.Push(Integer(vm.m_nRandom)); }},

    {"eq", "xx", [](VM& vm, Operands a) { vm.Push(Boolean(a[0] == a[1])); }},
    {"ne", "xx", [](VM& vm, Operands a) { vm.Push(Boolean(a[0] != a[1])); }},
    {"ge", "xx", Compare<std::greater_equal<>>},
    {"gt", "xx", Compare<std::greater<>>},
    {"le", "xx", Compare<std::less_equal<>>},
    {"lt", "xx", Compare<std::less<>>},
    {"and", "xx", Combine<std::bit_and<>>},
    {"or", "xx", Combine<std::bit_or<>>},
    {"xor", "xx", Combine<std::bit_xor<>>},
    {"not", "x", Not},
    {"bitshift", "nn", BitShift},
};

}  // namespace

constinit const OperatorTable kMathOperators = kTable;

}  // namespace ps
