#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "geometry/matrix.h"

/// What PostScript and PDF have in common: colours, shadings, samples and the painting of paths.
namespace paint {

using Numbers = std::vector<double>;
using Procedure = std::function<Numbers(std::span<const double>)>;

/// An object of a PostScript program or a PDF file, as far as the dictionaries of colours,
/// functions, shadings and pictures need one. Asking for what isn't there gives a null value.
class Value {
 public:
  struct Source {
    virtual ~Source() = default;
    /// Of a boolean too.
    virtual std::optional<double> GetNumber() const = 0;
    virtual std::string GetName() const = 0;
    /// Of an array; 0 for everything else.
    virtual size_t GetSize() const = 0;
    virtual Value At(size_t index) const = 0;
    virtual Value Get(const char* key) const = 0;
    /// Of a string, or the decoded data that belongs to a dictionary. A reader may need to know how
    /// long a string has to be.
    virtual std::string GetBytes(size_t length) const = 0;
    /// Empty unless it is a program that makes numbers of numbers.
    virtual Procedure GetProcedure() const = 0;
    /// The same for the same object, and so a key for what is made of it once; null for none.
    virtual const void* GetIdentity() const { return nullptr; }
  };

  Value() = default;
  explicit Value(std::shared_ptr<const Source> source) : m_pSource(std::move(source)) {}

  explicit operator bool() const { return m_pSource != nullptr; }
  double GetNumber(double otherwise = 0) const;
  /// Within the range of an int, whatever the file says.
  int GetInt(int otherwise = 0) const;
  std::string GetName() const { return m_pSource ? m_pSource->GetName() : ""; }
  size_t GetSize() const { return m_pSource ? m_pSource->GetSize() : 0; }
  Value At(size_t index) const { return index < GetSize() ? m_pSource->At(index) : Value(); }
  Value Get(const char* key) const { return m_pSource ? m_pSource->Get(key) : Value(); }
  std::string GetBytes(size_t length = 0) const {
    return m_pSource ? m_pSource->GetBytes(length) : "";
  }
  Procedure GetProcedure() const { return m_pSource ? m_pSource->GetProcedure() : nullptr; }
  const void* GetIdentity() const { return m_pSource ? m_pSource->GetIdentity() : nullptr; }
  /// Of an array, or a single one.
  Numbers GetNumbers() const;
  /// The identity unless it has six numbers.
  Matrix3x3 GetMatrix() const;

 private:
  std::shared_ptr<const Source> m_pSource;
};

/// The number at an index of a list that may be too short.
inline double NumberAt(std::span<const double> numbers, size_t index, double otherwise = 0) {
  return index < numbers.size() ? numbers[index] : otherwise;
}

/// As std::clamp, for limits in any order and values that may be no numbers.
inline double Within(double value, double low, double high) {
  return value > high ? high : value > low ? value : low;
}

}  // namespace paint
