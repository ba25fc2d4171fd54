/*
 * Reads values of the language as numbers or text, cuts and compares them, and hands out a file's
 * bytes from the front, decoding at the first request.
 */
#include "formats/postscript/object.h"

#include "formats/paint/value.h"

using ps::Object;

int64_t Object::GetInt() const {
  constexpr double kMost = 9e18;
  // Casting a double that int64_t can't hold is undefined, so it is first kept within 9e18, just
  // under the largest value.
  if (type == kReal) return std::isnan(real) ? 0 : int64_t(paint::Within(real, -kMost, kMost));
  return type <= kInteger ? integer : 0;
}

std::string_view Object::GetText() const {
  if (type == kName) return *name;
  return type == kString ? std::string_view(bytes, length) : std::string_view();
}

Object Object::Interval(int64_t index, int64_t count) const {
  if (type != kArray && type != kString) ps::Fail("typecheck");
  // Comparing with length - index can't overflow, as index + count could.
  if (index < 0 || count < 0 || index > length || count > length - index) ps::Fail("rangecheck");
  Object part = *this;
  part.length = uint32_t(count);
  if (type == kArray)
    part.elements += index;
  else
    part.bytes += index;
  return part;
}

Object Object::Executable() const {
  Object copy = *this;
  copy.isExecutable = true;
  return copy;
}

bool Object::operator==(const Object& other) const {
  if (IsText() && other.IsText()) return GetText() == other.GetText();
  // Two integers skip this and are compared exactly below, for a double loses digits beyond 2^53.
  if (IsNumber() && other.IsNumber() && (type == kReal || other.type == kReal))
    return GetReal() == other.GetReal();
  return type == other.type && integer == other.integer && length == other.length;
}

std::string_view& ps::File::GetRest() {
  if (open) {
    rest = std::exchange(open, nullptr)();
    size = rest.size();
  }
  return rest;
}

std::string_view ps::File::Read(size_t count) {
  const std::string_view read = GetRest().substr(0, count);
  rest.remove_prefix(read.size());
  return read;
}

void ps::File::Close() {
  isClosed = true;
  // Cleared first, so that the read below drops the rest without decoding it.
  open = nullptr;
  Read(SIZE_MAX);
}

void ps::Fail(const char* errorName) { throw Error{errorName}; }
