/*
 * Objects are asked for their type and access here, or converted between numbers, names and text.
 * Text conversions fill a string that the program supplies and push the part used. Operators
 * without operand letters, such as `cvx` and `readonly`, change the topmost object where it lies.
 */
#include <charconv>

#include "formats/postscript/operators.h"
#include "formats/postscript/scanner.h"
#include "foundation/number_text.h"

namespace ps {
namespace {

void Type(VM& vm, Operands a) {
  // Indexed by Object's type, so the order has to follow that enumeration.
  constexpr const char* kNames[] = {"nulltype",   "booleantype", "integertype",  "realtype",
                                    "marktype",   "nametype",    "operatortype", "arraytype",
                                    "stringtype", "dicttype",    "filetype",     "gstatetype",
                                    "savetype"};
  vm.Push(vm.Name(kNames[a->type]).Executable());
}

Object ToNumber(VM& vm, const Object& object) {
  // NextObject moves this view along, not the string. The first token decides, and what follows is
  // ignored: "12 abc" gives 12.
  std::string_view text = object.GetText();
  const std::optional<Object> number =
      object.type == Object::kString ? NextObject(vm, text) : object;
  if (!number || !number->IsNumber()) Fail("typecheck");
  return *number;
}

std::string ToText(const Object& object) {
  switch (object.type) {
    case Object::kBoolean:
      return object.integer ? "true" : "false";
    case Object::kInteger:
      return std::to_string(object.integer);
    case Object::kReal: {
      std::string text;
      // Narrowing to float keeps the digits few. The bounds come first because a float ends near
      // 3.4e38, and a larger double would not fit.
      AppendNumber(text, float(paint::Within(object.real, -1e38, 1e38)));
      // A whole real gets a ".0", so that it reads back as a real: 5 becomes "5.0", while text
      // with a point or an exponent stays as it is.
      return text.find_first_of(".e") == text.npos ? text + ".0" : text;
    }
    case Object::kOperator:
      return object.op->name;
    default:
      return object.IsText() ? std::string(object.GetText()) : "--nostringval--";
  }
}

// `filled` shares its bytes with the program's string, so writing to it fills that string from the
// start. Bytes beyond the text keep their old values.
void PushInto(VM& vm, const std::string& text, const Object& string) {
  const Object filled = string.Interval(0, text.size());
  vm.Step(text.size() / 64);
  std::ranges::copy(text, filled.bytes);
  vm.Push(filled);
}

void ToRadix(VM& vm, Operands a) {
  const int64_t radix = a[1].GetInt();
  if (radix < 2 || radix > 36) Fail("rangecheck");
  // Enough for 32 bits in base 2, the longest case, as the value is cut to uint32_t. In base 16,
  // -1 thus gives FFFFFFFF.
  char digits[32];
  std::string text(digits,
                   std::to_chars(digits, std::end(digits), uint32_t(a->GetInt()), int(radix)).ptr);
  for (char& c : text) c = c >= 'a' ? char(c - 'a' + 'A') : c;
  // Base 10 goes through ToText, which keeps the sign and the fraction that the unsigned digits
  // lose.
  PushInto(vm, radix == 10 ? ToText(*a) : text, a[2]);
}

void ToName(VM& vm, Operands a) {
  Object name = vm.Name(ToText(*a));
  // A name made from an executable string is executable too.
  name.isExecutable = a->isExecutable;
  vm.Push(name);
}

// Access levels are ordered from free to closed, and `rcheck` relies on it: what is no stricter
// than read-only can be read.
constexpr Operator kTable[] = {
    {"type", "x", Type},
    {"cvlit", "", [](VM& vm, Operands a) { vm.Peek().isExecutable = false; }},
    {"cvx", "", [](VM& vm, Operands a) { vm.Peek().isExecutable = true; }},
    {"xcheck", "x", [](VM& vm, Operands a) { vm.Push(Boolean(a->isExecutable)); }},
    {"readonly", "", [](VM& vm, Operands a) { vm.Peek().access = Object::kReadOnly; }},
    {"executeonly", "", [](VM& vm, Operands a) { vm.Peek().access = Object::kExecuteOnly; }},
    {"noaccess", "", [](VM& vm, Operands a) { vm.Peek().access = Object::kNoAccess; }},
    {"rcheck", "x", [](VM& vm, Operands a) { vm.Push(Boolean(a->access <= Object::kReadOnly)); }},
    {"wcheck", "x", [](VM& vm, Operands a) { vm.Push(Boolean(a->access == Object::kUnlimited)); }},
    {"cvi", "x", [](VM& vm, Operands a) { vm.Push(Integer(ToNumber(vm, *a).GetInt())); }},
    {"cvr", "x", [](VM& vm, Operands a) { vm.Push({ToNumber(vm, *a).GetReal()}); }},
    {"cvn", "x", ToName},
    {"cvs", "xs", [](VM& vm, Operands a) { PushInto(vm, ToText(*a), a[1]); }},
    {"cvrs", "nns", ToRadix},
};

}  // namespace

constinit const OperatorTable kTypeOperators = kTable;

}  // namespace ps
