#pragma once

#include <cstdint>
#include <functional>
#include <span>
#include <string>
#include <string_view>
#include <unordered_map>

class JOV_PostscriptVM;
struct JOV_PostscriptVM_Object_Dict;
struct JOV_PostscriptVM_Object_File;
struct JOV_PostscriptVM_Object_GState;
struct JOV_PostscriptVM_Object_Operator;

/// A value of the PostScript language. It is small and copied freely; what it points to belongs to
/// the machine and lasts as long as that, so that values may refer to each other in circles.
struct JOV_PostscriptVM_Object {
  enum Type : uint8_t {
    kNull,
    kBoolean,
    kInteger,
    kReal,
    kMark,
    kName,
    kOperator,
    kArray,
    kString,
    kDict,
    kFile,
    kGState,
    kSave,
  };
  /// Reported, never enforced.
  enum Access : uint8_t { kUnlimited, kReadOnly, kExecuteOnly, kNoAccess };

  Type type = kNull;
  bool isExecutable = false;
  Access access = kUnlimited;
  uint32_t length = 0;  // of an array or a string
  union {
    int64_t integer = 0;  // also of a boolean, and the depth of graphics states at a save
    double real;
    const std::string* name;  // one for each text, so that names are compared by address
    const JOV_PostscriptVM_Object_Operator* op;
    JOV_PostscriptVM_Object* elements;
    char* bytes;
    JOV_PostscriptVM_Object_Dict* dict;
    JOV_PostscriptVM_Object_File* file;
    JOV_PostscriptVM_Object_GState* state;
  };

  bool IsNumber() const { return type == kInteger || type == kReal; }
  bool IsText() const { return type == kName || type == kString; }
  bool IsProcedure() const { return type == kArray && isExecutable; }
  /// These are 0 or empty for objects of other types.
  double GetReal() const { return type == kReal ? real : type <= kInteger ? double(integer) : 0; }
  int64_t GetInt() const;
  std::string_view GetText() const;
  std::span<JOV_PostscriptVM_Object> GetElements() const {
    return type == kArray ? std::span(elements, length) : std::span<JOV_PostscriptVM_Object>();
  }
  /// A part of an array or string that shares its elements.
  JOV_PostscriptVM_Object Interval(int64_t index, int64_t count) const;
  JOV_PostscriptVM_Object Executable() const;

  /// As the operator `eq` compares.
  bool operator==(const JOV_PostscriptVM_Object& other) const;
};

/// Keys are what JOV_PostscriptVM::ToKey makes of an object.
struct JOV_PostscriptVM_Object_Dict {
  using Object = JOV_PostscriptVM_Object;
  struct Hash {
    size_t operator()(const Object& key) const { return size_t(key.integer); }
  };
  struct Same {
    bool operator()(const Object& a, const Object& b) const {
      return a.integer == b.integer && a.type == b.type;
    }
  };

  std::unordered_map<Object, Object, Hash, Same> entries;
  size_t capacity = 0;    // what it was asked to have; it grows beyond
  bool isGlobal = false;  // so that `restore` takes nothing back

  Object* Lookup(const Object& key) {
    const auto entry = entries.find(key);
    return entry == entries.end() ? nullptr : &entry->second;
  }
};

/// Bytes to read: the imported file, or what a filter makes of them. No other file is ever opened.
struct JOV_PostscriptVM_Object_File {
  std::string_view rest;
  size_t size = 0;
  /// A filter decodes all of its data when the first byte is asked for.
  std::function<std::string_view()> open;
  bool isJpeg = false;  // it stays packed, for the picture that reads it
  bool isClosed = false;

  std::string_view& GetRest();
  std::string_view Read(size_t count);
  void Close();
};

namespace ps {

using VM = JOV_PostscriptVM;
using Object = JOV_PostscriptVM_Object;
using Dict = JOV_PostscriptVM_Object_Dict;
using File = JOV_PostscriptVM_Object_File;

/// An error of the language, which `stopped` catches.
struct Error {
  const char* name;
  bool hasOperandsBack = false;
};

[[noreturn]] void Fail(const char* errorName);

inline Object Boolean(bool value) { return {.type = Object::kBoolean, .integer = value}; }
inline Object Integer(int64_t value) { return {.type = Object::kInteger, .integer = value}; }
inline Object Real(double value) { return {.type = Object::kReal, .real = value}; }
inline Object Mark() { return {.type = Object::kMark}; }
inline Object Of(Dict* dict) { return {.type = Object::kDict, .dict = dict}; }

}  // namespace ps
