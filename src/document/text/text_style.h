#pragma once

#include <span>

#include "document/fonts/font_ref.h"

class JOV_VektObjectGlyph;

// The numbers are those of the project files.
enum class TextKind : int { kPlain = 0, kVertical = 1, kOnPath = 2, kArch = 3 };
enum class TextJustify : int { kLeft = 0, kCenter = 1, kRight = 2, kFull = 3 };
/// Whether a letter is made as high as the font's size, whatever letter it is.
enum class GlyphFixMode : int { kNone = 0, kHeight = 1, kProportional = 2 };

/// How letters are set: those typed next, or what some letters have in common. Its lengths are
/// those on the page, also of a text that was resized; only a glyph's own style has the glyph's.
struct JOV_VektTextStyle {
  enum Value : unsigned {
    kFont = 1 << 0,
    kSize = 1 << 1,
    kTracking = 1 << 2,
    kLineSpacing = 1 << 3,
    kVOffset = 1 << 4,
    kWidth = 1 << 5,
    kRotateType = 1 << 6,
    kRotate = 1 << 7,
    kSkew = 1 << 8,
    kJustify = 1 << 9,
    kFixMode = 1 << 10,
    kBold = 1 << 11,
    kItalic = 1 << 12,
    kAllValues = (1 << 13) - 1,
  };

  JOV_VektFontRef font;  // without one, letters take the default font
  double size = 1;       // of the em, inches
  double tracking = 1;   // factor of the advance
  double vOffset = 0;    // inches above the baseline
  double width = 1;      // factor of the outline alone
  double rotate = 0;     // degrees
  double skew = 0;
  bool separateSkew = false;  // else the skew follows the rotation, and the letter only turns
  GlyphFixMode fixMode = GlyphFixMode::kNone;
  // Of the text that the letters are in.
  double lineSpacing = 0;  // inches between lines
  TextJustify justify = TextJustify::kLeft;

  unsigned mixed = 0;  // the values in which the letters summarized differ

  bool IsMixed(Value value) const { return mixed & value; }
  /// Sizes and widths are above 0, and nothing is beyond reason.
  bool IsValid() const;
  /// Takes over some of the other's values. False, changing nothing, when they aren't valid.
  bool Take(const JOV_VektTextStyle& other, unsigned values);
  /// With all lengths so many times as long.
  JOV_VektTextStyle Scaled(double factor) const;
  /// The values in which the two differ.
  unsigned Compare(const JOV_VektTextStyle& other) const;
  /// Takes the first glyph's values and notes where the others differ. Without glyphs the values
  /// stay.
  void Summarize(std::span<JOV_VektObjectGlyph* const> glyphs);
};

/// How the lines of a fully justified text are brought to one width.
struct JOV_VektTextJustifySettings {
  enum Adjust : int { kCharAndWord = 0, kWord = 1, kCharWidth = 2, kCharSize = 3 };
  enum WidthMode : int { kCustom = 0, kLongestLine = 1 };
  enum LastLine : int { kLastFull = 0, kLastLeft = 1, kLastCenter = 2, kLastRight = 3 };

  Adjust nAdjust = kWord;
  WidthMode nWidthMode = kLongestLine;
  LastLine nLastLine = kLastFull;
  double fWidth = 1;  // inches

  friend bool operator==(const JOV_VektTextJustifySettings&,
                         const JOV_VektTextJustifySettings&) = default;
};

/// The circle of an arched text.
struct TextArch {
  /// Outside the circle's top or inside its bottom, with the letters' baseline or top on the
  /// circle.
  enum Type : int { kOutsideBase = 0, kInsideBase = 1, kOutsideTop = 2, kInsideTop = 3 };

  double radius = 3;  // inches
  long angle = 0;     // degrees, -359 to 359
  Type type = kOutsideBase;

  friend bool operator==(const TextArch&, const TextArch&) = default;
};
