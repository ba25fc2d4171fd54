/*
 * Draws and measures one line of UTF-8 text on a cairo context, choosing fonts through fontconfig
 * and changing to another face for characters that the wanted one lacks. The exported functions
 * all go through ForEachRun, which cuts the text into stretches of one face, selects that face on
 * the context and hands each stretch to a callback. Faces are found once for each name, weight and
 * slant, and are shared by all threads behind one mutex. The context keeps the font that was
 * selected last.
 */
#include "graphics/gfx_text.h"

#include <cmath>
#include <map>
#include <memory>
#include <mutex>
#include <string>
#include <tuple>
#include <vector>

#include <cairo-ft.h>
#include <fontconfig/fontconfig.h>
#include <utf8.h>

#include "foundation/string.h"

namespace gfx_text {
namespace {

struct Release {
  void operator()(FcPattern* pattern) const { FcPatternDestroy(pattern); }
  void operator()(FcFontSet* fonts) const { FcFontSetDestroy(fonts); }
  void operator()(cairo_font_face_t* face) const { cairo_font_face_destroy(face); }
};
template <class T>
using Owned = std::unique_ptr<T, Release>;

/// A face and those that stand in for it, best first.
class Typeface {
 public:
  // The substitutions must come before the sort: they add the configured aliases and defaults that
  // the matching goes by.
  explicit Typeface(const JOV_FontDescription& font) : m_pWanted(FcPatternCreate()) {
    FcPattern* const wanted = m_pWanted.get();
    const char* family = font.sFaceName.empty() ? "sans-serif" : font.sFaceName.c_str();
    FcPatternAddString(wanted, FC_FAMILY, reinterpret_cast<const FcChar8*>(family));
    FcPatternAddInteger(wanted, FC_WEIGHT, font.bBold ? FC_WEIGHT_BOLD : FC_WEIGHT_NORMAL);
    FcPatternAddInteger(wanted, FC_SLANT, font.bItalic ? FC_SLANT_ITALIC : FC_SLANT_ROMAN);
    FcPatternAddBool(wanted, FC_SCALABLE, FcTrue);
    FcConfigSubstitute(nullptr, wanted, FcMatchPattern);
    FcDefaultSubstitute(wanted);
    FcResult result;
    // The first FcTrue trims the list, dropping fonts that add no characters to those before them.
    m_pFound.reset(FcFontSort(nullptr, wanted, FcTrue, nullptr, &result));
    // The slots start out null, one for each font found, and GetFace fills them on first use.
    m_faces.resize(m_pFound ? size_t(m_pFound->nfont) : 0);
  }

  /// The first face that has the character; the very first where none does.
  size_t FaceFor(uint32_t character) const {
    for (size_t i = 0; i < m_faces.size(); ++i) {
      // The set still belongs to the pattern, so it isn't destroyed here.
      FcCharSet* characters = nullptr;
      FcPatternGetCharSet(m_pFound->fonts[i], FC_CHARSET, 0, &characters);
      if (characters && FcCharSetHasChar(characters, character)) return i;
    }
    return 0;
  }

  /// Null on a machine without fonts.
  cairo_font_face_t* GetFace(size_t index) {
    if (index >= m_faces.size()) return nullptr;
    if (!m_faces[index]) {
      const Owned<FcPattern> ready(
          FcFontRenderPrepare(nullptr, m_pWanted.get(), m_pFound->fonts[index]));
      m_faces[index].reset(cairo_ft_font_face_create_for_pattern(ready.get()));
    }
    return m_faces[index].get();
  }

 private:
  Owned<FcPattern> m_pWanted;
  Owned<FcFontSet> m_pFound;
  std::vector<Owned<cairo_font_face_t>> m_faces;
};

/// Looking for fonts takes milliseconds, so what was found stays for the program's life. The lock
/// is for threads that draw thumbnails.
std::mutex s_mutex;

// Call with s_mutex held. The size isn't in the key, so 9 and 12 points of one font share an
// entry. Map entries don't move, so the reference outlasts later insertions.
Typeface& Find(const JOV_FontDescription& font) {
  static std::map<std::tuple<std::string, bool, bool>, Typeface> typefaces;
  return typefaces.try_emplace({font.sFaceName, font.bBold, font.bItalic}, font).first->second;
}

cairo_font_options_t* MakeOptions(cairo_hint_style_t hinting) {
  cairo_font_options_t* made = cairo_font_options_create();
  cairo_font_options_set_antialias(made, CAIRO_ANTIALIAS_GRAY);
  cairo_font_options_set_hint_style(made, hinting);
  // Keeps advances unrounded, so that text widths grow evenly with the scale.
  cairo_font_options_set_hint_metrics(made, CAIRO_HINT_METRICS_OFF);
  return made;
}

void SelectFace(cairo_t* cairo, const JOV_FontDescription& font, cairo_font_face_t* face) {
  // Fitted to the pixels, smaller figures are squashed: a 4 loses its top.
  constexpr double kSmallestHinted = 8;
  static cairo_font_options_t* const hinted = MakeOptions(CAIRO_HINT_STYLE_SLIGHT);
  static cairo_font_options_t* const plain = MakeOptions(CAIRO_HINT_STYLE_NONE);
  cairo_set_font_face(cairo, face);
  cairo_set_font_size(cairo, font.dSize);
  cairo_set_font_options(cairo, font.dSize < kSmallestHinted ? plain : hinted);
}

/// One text of a size that FreeType can't do would end all text in its font, for good.
bool HasPossibleSize(cairo_t* cairo, double size) {
  constexpr double kLargest = 30000;  // device pixels
  // Both edges of the em square go through the transform, so rotation doesn't matter. Size 12 at
  // scale 2 gives 24 + 24 = 48, compared with 60000.
  double x1 = size, y1 = 0, x2 = 0, y2 = size;
  cairo_user_to_device_distance(cairo, &x1, &y1);
  cairo_user_to_device_distance(cairo, &x2, &y2);
  return std::hypot(x1, y1) + std::hypot(x2, y2) < 2 * kLargest;
}

/// Calls `run` for each stretch of the text that one face can show, with that face selected.
template <class F>
void ForEachRun(cairo_t* cairo, const JOV_FontDescription& font, std::string_view text, F run) {
  if (text.empty() || cairo_status(cairo) != CAIRO_STATUS_SUCCESS) return;
  if (!HasPossibleSize(cairo, font.dSize)) return;
  // The unchecked decoding below relies on valid UTF-8; a cut-off sequence would take it past the
  // end.
  std::string valid = JOV_String(text).CreateValidUtf8Copy();
  for (char& c : valid)
    if (uint8_t(c) < ' ') c = ' ';

  // Held while `run` is called, so a callback must not call Show, Measure or MeasureHeight: the
  // mutex can't be locked twice.
  const std::lock_guard lock(s_mutex);
  Typeface& typeface = Find(font);
  // If only the second face has the third character of four, the runs are characters 1 and 2, then
  // 3, then 4.
  for (auto begin = valid.cbegin(), end = begin; begin != valid.cend(); begin = end) {
    const size_t face = typeface.FaceFor(utf8::unchecked::next(end));
    while (end != valid.cend()) {
      // Reads ahead on a copy, so that `end` stays before a character of another face.
      auto next = end;
      if (typeface.FaceFor(utf8::unchecked::next(next)) != face) break;
      end = next;
    }
    if (!typeface.GetFace(face)) return;
    SelectFace(cairo, font, typeface.GetFace(face));
    run(std::string(begin, end).c_str());
  }
}

}  // namespace

void Show(cairo_t* cairo, const JOV_FontDescription& font, std::string_view text) {
  // cairo_show_text moves the current point by the advance, so each run starts where the last one
  // ended.
  ForEachRun(cairo, font, text, [&](const char* run) { cairo_show_text(cairo, run); });
}

Extent Measure(cairo_t* cairo, const JOV_FontDescription& font, std::string_view text) {
  Extent extent;
  ForEachRun(cairo, font, text, [&](const char* run) {
    cairo_text_extents_t part;
    cairo_text_extents(cairo, run, &part);
    // Bearings count from the run's own origin, hence the advance so far: after 10, a bearing of 1
    // and a width of 5 cover 11 to 16.
    const double left = extent.advance + part.x_bearing;
    extent.ink = Unite(extent.ink, JOV_Rect<double>(left, part.y_bearing, left + part.width,
                                                    part.y_bearing + part.height));
    extent.advance += part.x_advance;
  });
  return extent;
}

Height MeasureHeight(cairo_t* cairo, const JOV_FontDescription& font) {
  Height height;
  // The letter only gets a face selected; the ascent and descent are the whole font's.
  ForEachRun(cairo, font, "x", [&](const char*) {
    cairo_font_extents_t extents;
    cairo_font_extents(cairo, &extents);
    height = {extents.ascent, extents.descent};
  });
  return height;
}

}  // namespace gfx_text
