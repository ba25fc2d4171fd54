#pragma once

#include <functional>
#include <memory>
#include <mutex>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "foundation/point.h"

/// A font that is open: its outlines, advances and kerning as its designer made them, unhinted.
///
/// Lengths are parts of the em; points are seen from the pen on the baseline, y down. Any thread
/// may ask.
class JOV_VektFontFace {
 public:
  struct Metrics {
    double ascent = 1;
    double descent = 0;  // positive below the baseline
    double leading = 0;
  };
  struct Step {
    enum Kind { kMove, kLine, kQuad, kCubic } kind;
    JOV_Point<double> end, control1, control2;
  };
  struct Outline {
    std::vector<Step> steps;
    double advance = 0;
    double leftBearing = 0;
  };

  /// Null for what is damaged or no font with outlines.
  static std::shared_ptr<JOV_VektFontFace> FromMemory(std::string bytes);
  /// For installed fonts, which can be huge and aren't written over: only what is used is read.
  static std::shared_ptr<JOV_VektFontFace> FromMappedFile(const std::string& file, int index);
  ~JOV_VektFontFace();

  /// Family and style.
  std::string GetName() const;
  Metrics GetMetrics() const;
  /// All that can be typed in it, ascending.
  std::vector<char32_t> GetCharacterList() const;
  bool HasCharacter(char32_t code) const;

  /// Of one character of SplitCharacters; the font's own sign for one that it lacks, or a box
  /// where that is empty. The strokes of a single-line font don't lead back to their start. Nothing
  /// when the outline is damaged.
  std::optional<Outline> GetOutline(std::string_view character, bool bSingleLine = false) const;
  /// How much further right the second character stands after the first.
  double GetKerning(std::string_view first, std::string_view second) const;

 private:
  struct Data;
  explicit JOV_VektFontFace(std::unique_ptr<Data> data);
  static std::shared_ptr<JOV_VektFontFace> Open(std::unique_ptr<Data> data, int index);

  std::unique_ptr<Data> m_pData;
  mutable std::mutex m_mutex;
};

/// The faces used last. One that drops out lives on while somebody holds it.
class JOV_VektFontFaceCache {
 public:
  static constexpr size_t kLimit = 20;
  using Face = std::shared_ptr<JOV_VektFontFace>;

  /// Null, and nothing is kept, when the face isn't there and can't be loaded.
  Face FindOrLoad(const std::string& file, int index, const std::function<Face()>& load);
  void Clear();

 private:
  struct Entry {
    std::string file;
    int index;
    Face face;
  };
  std::vector<Entry> m_vEntries;  // the latest first
  std::mutex m_mutex;
};
