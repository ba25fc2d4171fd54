#pragma once

#include <bit>
#include <sstream>

#include "formats/drawings.h"
#include "formats/format_table.h"
#include "support/fuzzer.h"

/// Bytes as a file's description lists them, little-endian.
struct Laid : std::string {
  Laid& Bytes(std::initializer_list<int> values) { return Add(values, 1); }
  Laid& Shorts(std::initializer_list<int> values) { return Add(values, 2); }
  Laid& Words(std::initializer_list<int> values) { return Add(values, 4); }
  Laid& Floats(std::initializer_list<double> values) {
    for (const double value : values) Words({std::bit_cast<int>(float(value))});
    return *this;
  }
  Laid& Doubles(std::initializer_list<double> values) {
    for (const double value : values) Add({std::bit_cast<int64_t>(value)}, 8);
    return *this;
  }
  Laid& Raw(std::string_view bytes) { return append(bytes), *this; }
  Laid& Text(std::string_view text) { return Bytes({int(text.size())}).Raw(text); }
  /// Not zeros: a reader that takes them for a count is found out.
  Laid& Unused(size_t bytes) { return append(bytes, '\x55'), *this; }
  Laid& UnusedWords(size_t count) { return Unused(4 * count); }
  Laid& FillTo(size_t position) { return resize(position), *this; }

 private:
  template <class T>
  Laid& Add(std::initializer_list<T> values, int size) {
    for (const T value : values)
      for (int i = 0; i < size; ++i) push_back(char(value >> 8 * i));
    return *this;
  }
};

/// By the extension alone, and left where the file has it.
inline ImportResult ReadAs(const std::string& extension, std::string_view bytes, int page = 0) {
  return FindImportFormat("a." + extension)
      ->makeImporter()
      ->ImportBuffer(bytes, {.flags = kKeepCoordinates, .page = page});
}

/// The ends of a shape's segments in a unit: "0,0 1,0 C2,1 z" and " | " between paths.
inline std::string Describe(const JOV_VektObject* shape, double unit) {
  std::ostringstream text;
  for (const auto& path : shape->GetOwnPaths().GetPaths()) {
    const auto add = [&](const JOV_VektPoint& node) {
      text << std::round(node.Position().x / unit * 100) / 100 + 0.0 << ','
           << std::round(node.Position().y / unit * 100) / 100 + 0.0;
    };
    if (text.tellp() > 0) text << " | ";
    add(path->GetNodes().front());
    path->VisitSegments([&](const JOV_VektPath::Segment& segment) {
      text << (segment.IsCurve() ? " C" : " ");
      add(*segment.end);
    });
    if (path->IsClosed()) text << " z";
  }
  return text.str();
}

/// Whatever is made of the file, there is a result or a reason, and the sanitizers are content.
inline void ExpectToSurviveDamage(const std::string& extension, const std::string& valid) {
  Fuzzer fuzzer;
  for (int run = 0; run < 400; ++run) {
    const ImportResult result = ReadAs(extension, fuzzer.Next(valid));
    ASSERT_NE(result.object == nullptr, result.failure == ImportFailure::kNone) << extension;
  }
}

inline void ExpectNoPartToPass(const std::string& extension, std::string_view valid) {
  for (size_t size = 0; size < valid.size(); size += 1 + valid.size() / 300)
    ASSERT_FALSE(ReadAs(extension, valid.substr(0, size)).IsWhole()) << extension << size;
}
