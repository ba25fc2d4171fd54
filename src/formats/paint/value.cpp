/*
 * Reads numbers, lists and matrices out of an object that may be null or of another kind, and
 * falls back to defaults then.
 */
#include "formats/paint/value.h"

namespace paint {

double Value::GetNumber(double otherwise) const {
  const std::optional<double> number = m_pSource ? m_pSource->GetNumber() : std::nullopt;
  return number && std::isfinite(*number) ? *number : otherwise;
}

int Value::GetInt(int otherwise) const {
  return int(Within(GetNumber(otherwise), INT32_MIN, INT32_MAX));
}

Numbers Value::GetNumbers() const {
  constexpr size_t kMost = 65'536;
  if (m_pSource && m_pSource->GetNumber()) return {GetNumber()};
  // Items that are no numbers become 0 and keep their place; what lies beyond the limit is
  // dropped.
  Numbers numbers(std::min(GetSize(), kMost));
  for (size_t i = 0; i < numbers.size(); ++i) numbers[i] = At(i).GetNumber();
  return numbers;
}

Matrix3x3 Value::GetMatrix() const {
  const Numbers m = GetNumbers();
  return m.size() < 6 ? Matrix3x3{} : Matrix3x3::Affine(m[0], m[1], m[2], m[3], m[4], m[5]);
}

}  // namespace paint
