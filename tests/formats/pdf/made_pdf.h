/*
 * Builds small PDF files in memory: Deflate packs bytes, Stream wraps data as a stream object, and
 * MakePdf numbers the objects in order and adds the table of their offsets.
 */
#pragma once

#include <string>
#include <vector>

#include <zlib.h>

inline std::string Deflate(const std::string& bytes) {
  uLongf size = compressBound(bytes.size());
  std::string packed(size, 0);
  compress2(reinterpret_cast<Bytef*>(packed.data()), &size,
            reinterpret_cast<const Bytef*>(bytes.data()), bytes.size(), Z_BEST_SPEED);
  // compress2 has put the real length into size, which held the room available before.
  return packed.substr(0, size);
}

inline std::string Stream(const std::string& keys, const std::string& data) {
  return "<<" + keys + "/Length " + std::to_string(data.size()) + ">>stream\n" + data +
         "\nendstream";
}

/// One page; the further objects have the numbers from 5 on.
inline std::string MakePdf(const std::string& content, const std::string& resources = "",
                           const std::vector<std::string>& more = {}, const std::string& page = "",
                           const std::string& catalog = "") {
  std::vector<std::string> objects = {
      "<</Type/Catalog/Pages 2 0 R" + catalog + ">>",
      "<</Type/Pages/Kids[3 0 R]/Count 1/MediaBox[0 0 200 150]>>",
      "<</Type/Page/Parent 2 0 R/Contents 4 0 R/Resources<<" + resources + ">>" + page + ">>",
      Stream("", content)};
  objects.insert(objects.end(), more.begin(), more.end());
  const std::string count = std::to_string(objects.size() + 1);
  std::string file = "%PDF-1.6\n", table = "xref\n0 " + count + "\n0000000000 65535 f \n";
  for (size_t i = 0; i < objects.size(); ++i) {
    // The offset is taken before the object is appended. Adding ten thousand million and dropping
    // the first digit pads it to ten digits: the first object follows 9 bytes of header, so it
    // gets 0000000009.
    table += std::to_string(10'000'000'000 + file.size()).substr(1) + " 00000 n \n";
    file += std::to_string(i + 1) + " 0 obj\n" + objects[i] + "\nendobj\n";
  }
  return file + table + "trailer\n<</Size " + count + "/Root 1 0 R>>\nstartxref\n" +
         std::to_string(file.size()) + "\n%%EOF\n";
}
