/*
 * Asks Fontconfig once for the outline fonts of the machine, turns the patterns it finds into Font
 * values and keeps them as a catalogue with maps by name and by family. Lookups fetch a shared
 * pointer to the catalogue under a mutex and then read it without the lock. A rescan only drops
 * the stored pointer, so lookups under way finish on the old catalogue and the next one builds a
 * new one. FindSubstitute goes past the catalogue and lets Fontconfig's own matching choose.
 */
#include "graphics/installed_fonts.h"

#include <mutex>
#include <span>
#include <unordered_map>

#include <fontconfig/fontconfig.h>
#ifdef __SANITIZE_ADDRESS__
#include <sanitizer/lsan_interface.h>
#endif

namespace installed_fonts {
namespace {

// The keys view strings inside `fonts` and the values point at its elements, so the vector must
// not grow or change once the maps are being filled.
struct Catalogue {
  std::vector<Font> fonts;
  std::unordered_map<std::string_view, const Font*> byName;
  std::unordered_map<std::string_view, std::vector<const Font*>> byFamily;
};

// Guards the pointer below, and keeps the listing of fonts and the reloading of settings in Rescan
// from overlapping.
std::mutex s_mutex;
std::shared_ptr<const Catalogue> s_catalogue;

/// Fontconfig keeps its settings by offsets, which a search for leaks can't follow.
void LoadSettings(bool bAnew = false) {
#ifdef __SANITIZE_ADDRESS__
  const __lsan::ScopedDisabler unwatched;
#endif
  // FcInit returns at once when the settings are loaded already, so repeated calls cost little.
  // They are read again only on request, and only if Fontconfig finds that they have changed.
  if (FcInit() && bAnew && !FcConfigUptoDate(nullptr)) FcInitReinitialize();
}

// Null when the pattern has no such text at this index, which is what ends the loops over a key's
// values. The text belongs to the pattern and must be copied before the pattern is destroyed.
const char* GetText(const FcPattern* pattern, const char* key, int index = 0) {
  FcChar8* text = nullptr;
  FcPatternGetString(pattern, key, index, &text);
  return reinterpret_cast<const char*>(text);
}

// Fontconfig leaves the number alone when it finds none, so `otherwise` comes back unchanged.
int GetNumber(const FcPattern* pattern, const char* key, int otherwise) {
  FcPatternGetInteger(pattern, key, 0, &otherwise);
  return otherwise;
}

/// Projects name their fonts, so the name must not depend on the user's language.
std::string GetEnglishText(const FcPattern* pattern, const char* key, const char* languageKey) {
  // Names and their languages run in parallel: with "ja" and "en" in the language list, the second
  // name is taken. Without an "en" the first name has to do.
  for (int i = 0; const char* language = GetText(pattern, languageKey, i); ++i)
    if (const char* text = GetText(pattern, key, i); text && std::string_view(language) == "en")
      return text;
  const char* first = GetText(pattern, key);
  return first ? first : "";
}

std::optional<Font> Describe(const FcPattern* pattern) {
  const char* file = GetText(pattern, FC_FILE);
  Font font{.name = GetEnglishText(pattern, FC_FULLNAME, FC_FULLNAMELANG),
            .family = GetEnglishText(pattern, FC_FAMILY, FC_FAMILYLANG),
            .file = file ? file : "",
            .index = GetNumber(pattern, FC_INDEX, 0),
            .weight = GetNumber(pattern, FC_WEIGHT, FC_WEIGHT_REGULAR),
            .width = GetNumber(pattern, FC_WIDTH, FC_WIDTH_NORMAL),
            .italic = GetNumber(pattern, FC_SLANT, FC_SLANT_ROMAN) != FC_SLANT_ROMAN};
  const std::string styled = font.family + ' ' + GetEnglishText(pattern, FC_STYLE, FC_STYLELANG);
  // Some variable fonts call all their styles by the family's name.
  const bool isNameShared = font.index >> 16 || (font.italic && font.name == font.family);
  // An index of 0x20000 has 2 above its lower 16 bits, so such a font is called by its family and
  // style, which tells it from its siblings.
  if (font.name.empty() || isNameShared) font.name = styled;
  if (styled != font.name) font.otherNames.push_back(styled);
  // Full names in other languages, and one that was just replaced, still find the font this way.
  for (const char* key : {FC_POSTSCRIPT_NAME, FC_FULLNAME})
    for (int i = 0; const char* name = GetText(pattern, key, i); ++i)
      if (name != font.name) font.otherNames.push_back(name);
  // Names with a dot in front are a desktop's private fonts.
  if (font.file.empty() || font.family.empty() || font.name.starts_with('.')) return {};
  return font;
}

/// Some packages bring each font twice, as Type 1 and as OpenType, under one PostScript name. The
/// latter has the kerning and is the one listed; it answers to the names of both.
std::vector<Font> DescribeEachOnce(const FcFontSet& found) {
  std::vector<Font> fonts;
  // The keys view text inside the patterns, so the set must live until this function returns.
  std::unordered_map<std::string_view, size_t> byPostScriptName;
  // Type 1 fonts come in the second round, when their twins in other formats are listed already
  // and can take over their names.
  for (const bool takesType1 : {false, true})
    for (const FcPattern* pattern : std::span(found.fonts, size_t(found.nfont))) {
      const char* format = GetText(pattern, FC_FONTFORMAT);
      if ((format && std::string_view(format) == "Type 1") != takesType1) continue;
      std::optional<Font> font = Describe(pattern);
      if (!font) continue;
      if (const char* name = GetText(pattern, FC_POSTSCRIPT_NAME)) {
        // Notes the position the font is about to get, since pointers would break as the vector
        // grows. In the first round a repeated PostScript name is still listed, and the position
        // of the first one stays.
        const auto [twin, isNew] = byPostScriptName.emplace(name, fonts.size());
        if (!isNew && takesType1) {
          fonts[twin->second].otherNames.push_back(font->name);
          continue;
        }
      }
      fonts.push_back(std::move(*font));
    }
  return fonts;
}

std::vector<Font> List() {
  LoadSettings();
  // Without FC_VARIABLE set to false, the list would also have patterns that stand for a variable
  // font's whole range rather than for one of its styles.
  FcPattern* wanted = FcPatternBuild(nullptr, FC_OUTLINE, FcTypeBool, FcTrue, FC_VARIABLE,
                                     FcTypeBool, FcFalse, nullptr);
  // The patterns found hold only these keys. One that Describe reads but that is left out here
  // would silently fall back to its default.
  FcObjectSet* keys = FcObjectSetBuild(
      FC_FULLNAME, FC_FULLNAMELANG, FC_FAMILY, FC_FAMILYLANG, FC_STYLE, FC_STYLELANG,
      FC_POSTSCRIPT_NAME, FC_FILE, FC_INDEX, FC_WEIGHT, FC_WIDTH, FC_SLANT, FC_FONTFORMAT, nullptr);
  std::vector<Font> fonts;
  if (FcFontSet* found = FcFontList(nullptr, wanted, keys)) {
    fonts = DescribeEachOnce(*found);
    FcFontSetDestroy(found);
  }
  FcObjectSetDestroy(keys);
  FcPatternDestroy(wanted);
  return fonts;
}

std::shared_ptr<const Catalogue> GetCatalogue() {
  // Held while the fonts are listed, so that threads asking at the same time wait for one
  // catalogue instead of each making their own.
  const std::lock_guard lock(s_mutex);
  if (s_catalogue) return s_catalogue;
  auto made = std::make_shared<Catalogue>(List());
  for (const Font& font : made->fonts) {
    made->byName.emplace(font.name, &font);
    made->byFamily[font.family].push_back(&font);
  }
  // A second pass, since emplace keeps an entry that is there: a font's main name wins over the
  // same name among another font's others.
  for (const Font& font : made->fonts)
    for (const std::string& name : font.otherNames) made->byName.emplace(name, &font);
  return s_catalogue = std::move(made);
}

const Font& FindClosest(const std::vector<const Font*>& family, int weight, int width,
                        bool italic) {
  // The family must not be empty, as the result is dereferenced. An upright font 20 off in weight
  // costs 20, one 25 off in width costs 500 and one with the wrong slant costs 1000, so weight
  // gives way first. The first of equals wins.
  return **std::ranges::min_element(family, {}, [&](const Font* font) {
    return (font->italic != italic) * 1000 + std::abs(font->width - width) * 20 +
           std::abs(font->weight - weight);
  });
}

}  // namespace

bool Font::IsBold() const { return weight >= FC_WEIGHT_BOLD; }

std::shared_ptr<const std::vector<Font>> GetAll() {
  const auto catalogue = GetCatalogue();
  // Shares ownership of the whole catalogue while pointing at its fonts, so the list stays valid
  // after a Rescan.
  return {catalogue, &catalogue->fonts};
}

void Rescan() {
  const std::lock_guard lock(s_mutex);
  LoadSettings(true);
  s_catalogue = nullptr;
}

std::optional<Font> Find(std::string_view name) {
  const auto catalogue = GetCatalogue();
  // Tried before the families, so a name that is both gives the font called exactly that and not
  // the closest to regular.
  if (const auto found = catalogue->byName.find(name); found != catalogue->byName.end())
    return *found->second;
  if (const auto found = catalogue->byFamily.find(name); found != catalogue->byFamily.end())
    return FindClosest(found->second, FC_WEIGHT_REGULAR, FC_WIDTH_NORMAL, false);
  return {};
}

std::optional<Font> FindSubstitute(std::string_view name) {
  LoadSettings();
  const auto has = [name](const char* word) { return name.find(word) != name.npos; };
  std::string family(name);
  // Cuts the name at each style word in turn, so "Arial-BoldMT" becomes "Arial". "PSMT" must come
  // before "MT", or "TimesNewRomanPSMT" would keep its "PS".
  for (const char* style : {"-", " Bold", " Italic", " Oblique", " Regular", "PSMT", "MT"})
    family = family.substr(0, family.find(style));

  FcPattern* wanted = FcPatternBuild(
      nullptr, FC_FAMILY, FcTypeString, family.c_str(), FC_OUTLINE, FcTypeBool, FcTrue, FC_WEIGHT,
      FcTypeInteger, has("Bold") ? FC_WEIGHT_BOLD : FC_WEIGHT_REGULAR, FC_SLANT, FcTypeInteger,
      has("Italic") || has("Oblique") ? FC_SLANT_ITALIC : FC_SLANT_ROMAN, nullptr);
  // Fontconfig expects both steps before a match, in this order: the configured rules and aliases
  // first, then defaults for what is still unset.
  FcConfigSubstitute(nullptr, wanted, FcMatchPattern);
  FcDefaultSubstitute(wanted);
  FcResult result;
  std::optional<Font> font;
  if (FcPattern* found = FcFontMatch(nullptr, wanted, &result)) {
    font = Describe(found);
    FcPatternDestroy(found);
  }
  FcPatternDestroy(wanted);
  return font;
}

Font FindRelative(const Font& font, bool bold, bool italic) {
  const auto catalogue = GetCatalogue();
  const auto family = catalogue->byFamily.find(font.family);
  if (family == catalogue->byFamily.end()) return font;
  // A font that is already as bold as asked keeps its weight: the italic of a light font is looked
  // for among the light ones, not at regular weight.
  const int weight = font.IsBold() == bold ? font.weight
                     : bold                ? FC_WEIGHT_BOLD
                                           : FC_WEIGHT_REGULAR;
  return FindClosest(family->second, weight, font.width, italic);
}

}  // namespace installed_fonts
