/*
 * Transformation matrices are six numbers in an array for the program and a Matrix3x3 in here;
 * ToMatrix and StoreMatrix go between the two. Operators whose matrix operand may be left out have
 * no operand letters and pop for themselves, topmost first. The others find their operands in `a`.
 * The current matrix is part of the graphics state, and Current gives a reference to it, so
 * assigning to that changes the state directly.
 */
#include <array>
#include <numbers>

#include "formats/postscript/operators.h"

namespace ps {
namespace {

Matrix3x3& Current(VM& vm) { return vm.GetState().look.matrix; }

// Looks before it pops: if the top is no array, it stays there for the functions that take the
// numbers.
std::optional<Object> TakeMatrixOperand(VM& vm) {
  if (vm.Peek().type != Object::kArray) return {};
  return vm.Pop('m');
}

paint::Point TakePoint(VM& vm) {
  // y lies on top of x, so it has to be popped first.
  const double y = vm.Pop('n').GetReal();
  return {vm.Pop('n').GetReal(), y};
}

Matrix3x3 TakeTranslation(VM& vm) {
  const paint::Point by = TakePoint(vm);
  return Matrix3x3::Translation(by.x, by.y);
}

Matrix3x3 TakeScale(VM& vm) {
  const paint::Point by = TakePoint(vm);
  return Matrix3x3::Scale(by.x, by.y);
}

Matrix3x3 TakeRotation(VM& vm) {
  const double degrees = vm.Pop('n').GetReal(), angle = degrees * std::numbers::pi / 180;
  const auto exact = [&](double value) {
    // At multiples of 90 the cosine or sine comes out as something like 6e-17, and rounding makes
    // it 0. Adding 0.0 turns a -0 into 0. A turn by 90 is thus exactly 0 1 -1 0 0 0.
    return std::fmod(degrees, 90) == 0 ? std::round(value) + 0.0 : value;
  };
  const double sine = exact(std::sin(angle)), cosine = exact(std::cos(angle));
  return Matrix3x3::Affine(cosine, sine, 0 - sine, cosine, 0, 0);
}

// Into the matrix on the stack, or else ahead of the current one.
template <Matrix3x3 (*take)(VM&)>
void Change(VM& vm, Operands) {
  // The matrix lies above the numbers, so it must be taken before `take` runs. With one given, the
  // current matrix stays as it is and the filled array is the result.
  const std::optional<Object> target = TakeMatrixOperand(vm);
  const Matrix3x3 change = take(vm);
  if (target) return vm.Push(StoreMatrix(change, *target));
  // The left factor acts on a point first. Under a scale of 2, a translation by 10 therefore moves
  // things by 20 on the page.
  Current(vm) = change * Current(vm);
}

// Bits that combine: kBack | kDistance maps a distance back.
enum Mapping { kForward = 0, kDistance = 1, kBack = 2 };

template <int nMapping>
void Map(VM& vm, Operands) {
  const std::optional<Object> given = TakeMatrixOperand(vm);
  Matrix3x3 matrix = given ? ToMatrix(*given) : Current(vm);
  // A distance has no position, so the shift is dropped, from a copy and before any inversion.
  // With a scale of 2 and a shift of 10, the point 5 maps to 20 but the distance 5 to 10.
  if (nMapping & kDistance) matrix.m31 = matrix.m32 = 0;
  const paint::Point point = (nMapping & kBack ? matrix.Inverse() : matrix).Map(TakePoint(vm));
  vm.Push({point.x, point.y});
}

constexpr Operator kTable[] = {
    {"matrix", "", [](VM& vm, Operands a) { vm.Push(StoreMatrix({}, vm.NewArray(6))); }},
    {"identmatrix", "m", [](VM& vm, Operands a) { vm.Push(StoreMatrix({}, *a)); }},
    {"defaultmatrix", "m",
     [](VM& vm, Operands a) { vm.Push(StoreMatrix(GState::GetDefaultMatrix(), *a)); }},
    {"currentmatrix", "m", [](VM& vm, Operands a) { vm.Push(StoreMatrix(Current(vm), *a)); }},
    {"initmatrix", "", [](VM& vm, Operands a) { Current(vm) = GState::GetDefaultMatrix(); }},
    {"setmatrix", "m", [](VM& vm, Operands a) { Current(vm) = ToMatrix(*a); }},
    {"concat", "m", [](VM& vm, Operands a) { Current(vm) = ToMatrix(*a) * Current(vm); }},
    {"concatmatrix", "mmm",
     [](VM& vm, Operands a) { vm.Push(StoreMatrix(ToMatrix(a[0]) * ToMatrix(a[1]), a[2])); }},
    {"invertmatrix", "mm",
     [](VM& vm, Operands a) { vm.Push(StoreMatrix(ToMatrix(a[0]).Inverse(), a[1])); }},
    {"translate", "", Change<TakeTranslation>},
    {"scale", "", Change<TakeScale>},
    {"rotate", "", Change<TakeRotation>},
    {"transform", "", Map<kForward>},
    {"dtransform", "", Map<kDistance>},
    {"itransform", "", Map<kBack>},
    {"idtransform", "", Map<kBack | kDistance>},
};

}  // namespace

constinit const OperatorTable kMatrixOperators = kTable;

paint::Numbers ToNumbers(std::span<const Object> objects) {
  paint::Numbers numbers(objects.size());
  std::ranges::transform(objects, numbers.begin(), &Object::GetReal);
  return numbers;
}

Matrix3x3 ToMatrix(const Object& array) {
  const auto at = [&](size_t i) { return array.elements[i].GetReal(); };
  // `at` reads elements without looking at the length, so this check has to precede its first
  // call.
  if (array.GetElements().size() < 6) Fail("rangecheck");
  return Matrix3x3::Affine(at(0), at(1), at(2), at(3), at(4), at(5));
}

// Writes into the elements of `array` itself, so other references to it see the new numbers too.
// The order is the one ToMatrix reads. The array is returned for the caller to push.
Object StoreMatrix(const Matrix3x3& m, const Object& array) {
  std::ranges::transform(std::array{m.m11, m.m12, m.m21, m.m22, m.m31, m.m32},
                         array.Interval(0, 6).elements, Real);
  return array;
}

}  // namespace ps
