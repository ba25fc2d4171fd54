#pragma once

#include <memory>
#include <utility>

/// A value that may be absent and is kept on the heap, for parts that few objects have. A copy of
/// the owner gets a copy of the value.
template <class T>
class Boxed {
 public:
  Boxed() = default;
  Boxed(std::nullptr_t) {}
  Boxed(T value) : m_pValue(std::make_unique<T>(std::move(value))) {}
  Boxed(const Boxed& other) : m_pValue(other ? std::make_unique<T>(*other) : nullptr) {}
  Boxed(Boxed&&) noexcept = default;
  Boxed& operator=(Boxed other) noexcept {
    m_pValue = std::move(other.m_pValue);
    return *this;
  }

  explicit operator bool() const { return m_pValue != nullptr; }
  T* Get() { return m_pValue.get(); }
  const T* Get() const { return m_pValue.get(); }
  T& operator*() { return *m_pValue; }
  const T& operator*() const { return *m_pValue; }
  T* operator->() { return m_pValue.get(); }
  const T* operator->() const { return m_pValue.get(); }

  /// Both absent, or both there and equal.
  friend bool operator==(const Boxed& a, const Boxed& b) { return a && b ? *a == *b : !a == !b; }

 private:
  std::unique_ptr<T> m_pValue;
};
