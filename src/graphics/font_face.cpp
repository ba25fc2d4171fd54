/*
 * Opens scalable fonts and turns their characters into outlines, advances and kerning in parts of
 * the em. FreeType and HarfBuzz read the same blob of font bytes: the first gives glyphs and
 * metrics, the second places the glyphs of combined characters and tells the kerning. A face is
 * complete once it has been opened, and its mutex then guards the calls that use the libraries'
 * changing state. The cache keeps the latest faces under a lock of its own.
 */
#include "graphics/font_face.h"

#include <freetype/freetype.h>
#include <freetype/ftoutln.h>
#include <hb.h>

#include "graphics/characters.h"

struct JOV_VektFontFace::Data {
  // The blob points into these bytes without a copy, so they must neither change nor go before it.
  // They stay empty for a mapped file.
  std::string bytes;
  hb_blob_t* blob = nullptr;
  FT_Library library = nullptr;  // its own, so that faces need no lock in common
  FT_Face face = nullptr;
  hb_font_t* shaper = nullptr;

  // The blob goes last, since the shaper and the face read from it. FT_Done_FreeType also closes
  // the library's faces, so the face needs no call of its own.
  ~Data() {
    hb_font_destroy(shaper);
    FT_Done_FreeType(library);
    hb_blob_destroy(blob);
  }

  /// Symbol fonts keep their signs in a private range, and are typed like any other.
  FT_UInt GetGlyphIndex(char32_t code) const {
    // Glyph 0 stands for a lacking character. In a symbol font 'A', 0x41, is then looked up again
    // as 0xF041.
    const FT_UInt index = FT_Get_Char_Index(face, code);
    return index == 0 && code < 0x100 && IsSymbolFont() ? FT_Get_Char_Index(face, 0xF000 + code)
                                                        : index;
  }
  bool IsSymbolFont() const {
    return face->charmap && face->charmap->encoding == FT_ENCODING_MS_SYMBOL;
  }
};

namespace {

using Step = JOV_VektFontFace::Step;

struct PlacedGlyph {
  unsigned index = 0;
  JOV_Point<double> place;  // font units, y up
};
struct Run {
  std::vector<PlacedGlyph> glyphs;
  double advance = 0;
};

/// Every character is an object of its own, so none may be merged with a neighbour.
Run Shape(hb_font_t* shaper, std::string_view text, bool bKerning) {
  const auto feature = [](hb_tag_t tag, bool on) {
    return hb_feature_t{tag, on, HB_FEATURE_GLOBAL_START, HB_FEATURE_GLOBAL_END};
  };
  // Ligatures and contextual forms are off, as they would make a glyph depend on its neighbours.
  // Kerning is left to the caller, so that two runs can be compared.
  const hb_feature_t features[] = {
      feature(HB_TAG('l', 'i', 'g', 'a'), false), feature(HB_TAG('c', 'l', 'i', 'g'), false),
      feature(HB_TAG('c', 'a', 'l', 't'), false), feature(HB_TAG('k', 'e', 'r', 'n'), bKerning)};
  hb_buffer_t* buffer = hb_buffer_create();
  hb_buffer_add_utf8(buffer, text.data(), int(text.size()), 0, -1);
  // Set before the guess, which fills in just what is still open: otherwise the language would
  // come from the user's locale and could change the result.
  hb_buffer_set_language(buffer, hb_language_from_string("en", -1));
  hb_buffer_guess_segment_properties(buffer);
  hb_shape(shaper, buffer, features, std::size(features));
  unsigned count = 0;
  const hb_glyph_info_t* infos = hb_buffer_get_glyph_infos(buffer, &count);
  const hb_glyph_position_t* positions = hb_buffer_get_glyph_positions(buffer, nullptr);
  Run run;
  for (unsigned i = 0; i < count; ++i) {
    // After shaping, codepoint holds a glyph index. An offset moves this glyph alone, while the
    // advance moves the pen for those that follow.
    run.glyphs.push_back(
        {infos[i].codepoint, {run.advance + positions[i].x_offset, double(positions[i].y_offset)}});
    run.advance += positions[i].x_advance;
  }
  hb_buffer_destroy(buffer);
  return run;
}

// What FreeType hands back to the callbacks as a bare pointer. The steps are a reference, so they
// reach the caller's outline although the walk itself is copied.
struct Walk {
  std::vector<Step>& steps;
  JOV_Point<double> place;
  double unitsPerEm;

  static int Add(void* walk, Step::Kind kind, const FT_Vector* end,
                 const FT_Vector* control1 = nullptr, const FT_Vector* control2 = nullptr) {
    const Walk& self = *static_cast<Walk*>(walk);
    const auto map = [&](const FT_Vector* point) -> JOV_Point<double> {
      // Moves and lines have no control points; theirs stay at the origin and mean nothing.
      if (!point) return {};
      // Halves the doubled coordinates, adds the glyph's place, and turns y down. With 1000 units
      // per em and no offset, a point that arrives as (1000, 1400) becomes (0.5, -0.7).
      return {(point->x / 2.0 + self.place.x) / self.unitsPerEm,
              -(point->y / 2.0 + self.place.y) / self.unitsPerEm};
    };
    self.steps.push_back({kind, map(end), map(control1), map(control2)});
    return 0;
  }
};

bool AddSteps(FT_Outline& outline, Walk walk) {
  using P = const FT_Vector*;
  // In half units, for the points halfway between two control points.
  static constexpr FT_Outline_Funcs kCalls = {
      [](P to, void* walk) { return Walk::Add(walk, Step::kMove, to); },
      [](P to, void* walk) { return Walk::Add(walk, Step::kLine, to); },
      [](P c, P to, void* walk) { return Walk::Add(walk, Step::kQuad, to, c); },
      [](P c1, P c2, P to, void* walk) { return Walk::Add(walk, Step::kCubic, to, c1, c2); },
      1,
      0};
  // FreeType doubles the coordinates because of the shift of 1 in the table. The middle between 1
  // and 2 is then 3 half units, where whole units would lose the half.
  return FT_Outline_Decompose(&outline, &kCalls, &walk) == 0;
}

/// In fonts whose own sign for what they lack is empty.
const JOV_VektFontFace::Outline kBox = {.steps = {{Step::kMove, {0.05, 0}},
                                                  {Step::kLine, {0.45, 0}},
                                                  {Step::kLine, {0.45, -0.7}},
                                                  {Step::kLine, {0.05, -0.7}},
                                                  {Step::kLine, {0.05, 0}}},
                                        .advance = 0.5,
                                        .leftBearing = 0.05};

// FreeType ends a contour with a line back to its start unless a curve leads there. So the last
// step before the next move, or at the end, is dropped if it is a line; a closing curve stays.
void RemoveClosingLines(std::vector<Step>& steps) {
  std::vector<Step> kept;
  for (size_t i = 0; i < steps.size(); ++i) {
    const bool isLast = i + 1 == steps.size() || steps[i + 1].kind == Step::kMove;
    if (!isLast || steps[i].kind != Step::kLine) kept.push_back(steps[i]);
  }
  steps = std::move(kept);
}

}  // namespace

JOV_VektFontFace::JOV_VektFontFace(std::unique_ptr<Data> data) : m_pData(std::move(data)) {}
JOV_VektFontFace::~JOV_VektFontFace() = default;

std::shared_ptr<JOV_VektFontFace> JOV_VektFontFace::FromMemory(std::string bytes) {
  auto data = std::make_unique<Data>();
  // Moved to its final place before the blob takes the address: a short string keeps its bytes
  // inside the object, and moving it later would leave the blob pointing at the old place.
  data->bytes = std::move(bytes);
  data->blob = hb_blob_create(data->bytes.data(), unsigned(data->bytes.size()),
                              HB_MEMORY_MODE_READONLY, nullptr, nullptr);
  return Open(std::move(data), 0);
}

std::shared_ptr<JOV_VektFontFace> JOV_VektFontFace::FromMappedFile(const std::string& file,
                                                                   int index) {
  auto data = std::make_unique<Data>();
  // A file that can't be read gives an empty blob, which Open turns down.
  data->blob = hb_blob_create_from_file(file.c_str());
  return Open(std::move(data), index);
}

// The low 16 bits of the index choose a face in a collection, the high ones a named instance of a
// variable font, counted from 1, with 0 for none. On failure the data cleans up whatever was
// opened so far.
std::shared_ptr<JOV_VektFontFace> JOV_VektFontFace::Open(std::unique_ptr<Data> data, int index) {
  unsigned size = 0;
  const auto* bytes = reinterpret_cast<const FT_Byte*>(hb_blob_get_data(data->blob, &size));
  if (size == 0 || FT_Init_FreeType(&data->library) ||
      FT_New_Memory_Face(data->library, bytes, size, index, &data->face) ||
      !FT_IS_SCALABLE(data->face) || data->face->units_per_EM == 0)
    return nullptr;
  // FreeType chooses a Unicode table by itself. Without one the symbol table is preferred, then
  // simply the first, since glyph lookups need some table to be selected.
  if (!data->face->charmap && data->face->num_charmaps > 0 &&
      FT_Select_Charmap(data->face, FT_ENCODING_MS_SYMBOL))
    FT_Set_Charmap(data->face, data->face->charmaps[0]);

  hb_face_t* tables = hb_face_create(data->blob, unsigned(index) & 0xFFFF);
  // Its scale starts as the font's units per em, so positions come in the same units as FreeType's
  // unscaled glyphs.
  data->shaper = hb_font_create(tables);
  hb_face_destroy(tables);
  // HarfBuzz counts instances from 0: index 0x20001 is face 1 with FreeType's instance 2, which is
  // 1 here.
  if (index >> 16) hb_font_set_var_named_instance(data->shaper, unsigned(index >> 16) - 1);
  return std::shared_ptr<JOV_VektFontFace>(new JOV_VektFontFace(std::move(data)));
}

std::string JOV_VektFontFace::GetName() const {
  const FT_Face face = m_pData->face;
  const std::string family = face->family_name ? face->family_name : "";
  return face->style_name && !family.empty() ? family + ' ' + face->style_name : family;
}

JOV_VektFontFace::Metrics JOV_VektFontFace::GetMetrics() const {
  const FT_Face face = m_pData->face;
  const double em = face->units_per_EM, ascent = face->ascender;
  // Taken without its sign, as the metrics want a positive depth. With 1000 units per em, 800 up,
  // -200 down and a height of 1200, the result is 0.8, 0.2 and a leading of 0.2.
  const double descent = std::abs(face->descender);
  if (ascent <= 0) return {};
  return {ascent / em, descent / em, std::max(face->height - ascent - descent, 0.0) / em};
}

std::vector<char32_t> JOV_VektFontFace::GetCharacterList() const {
  const std::lock_guard lock(m_mutex);
  std::vector<char32_t> codes;
  // FreeType sets the index to 0 after the last character, which ends the loop. Control codes are
  // skipped without ending it.
  FT_UInt index = 0;
  for (FT_ULong code = FT_Get_First_Char(m_pData->face, &index); index != 0 && code <= 0x10FFFF;
       code = FT_Get_Next_Char(m_pData->face, code, &index))
    if (code >= ' ' && (code < 0x7F || code >= 0xA0)) codes.push_back(char32_t(code));
  return codes;
}

bool JOV_VektFontFace::HasCharacter(char32_t code) const {
  const std::lock_guard lock(m_mutex);
  return m_pData->GetGlyphIndex(code) != 0;
}

std::optional<JOV_VektFontFace::Outline> JOV_VektFontFace::GetOutline(std::string_view character,
                                                                      bool bSingleLine) const {
  const std::lock_guard lock(m_mutex);
  const FT_Face face = m_pData->face;
  const double em = face->units_per_EM;
  const char32_t code = GetFirstCodePoint(character);
  const FT_UInt index = m_pData->GetGlyphIndex(code);
  // A blank is none of the signs that come as a box, nor is the one between ideographs.
  if (index == 0 && (code == ' ' || code == 0x3000))
    return Outline{.advance = code == ' ' ? 0.25 : 1};
  // Shaping also makes a lacked letter of its parts, and hides what nobody sees. Some fonts have a
  // sign for the joiner.
  constexpr char32_t kJoiner = 0x200D;
  // More bytes than the first code point needs means that marks or joined parts follow, and these
  // have to be placed by shaping.
  const bool isCombined = character.size() > CodePointToText(code).size();
  Run run;
  // The shaper reads the tables of an SFNT font; other formats fall through to the single glyph
  // found above.
  if (FT_IS_SFNT(face) && (index == 0 || code == kJoiner || isCombined))
    run = Shape(m_pData->shaper, character, false);
  const bool isPlain = run.glyphs.empty();
  if (isPlain) run.glyphs.push_back({index});

  Outline outline{.advance = run.advance / em};
  for (const PlacedGlyph& glyph : run.glyphs) {
    const bool isFirst = &glyph == run.glyphs.data();
    // Unscaled loading keeps the designer's units and leaves out hinting. One glyph that fails
    // gives up the whole character, instead of drawing it in part.
    if (FT_Load_Glyph(face, glyph.index, FT_LOAD_NO_SCALE | FT_LOAD_NO_BITMAP) ||
        !AddSteps(face->glyph->outline, {outline.steps, glyph.place, em}))
      return {};
    // The box replaces the whole outline, including parts that were already added.
    if (glyph.index == 0 && face->glyph->metrics.width == 0) return kBox;
    if (isFirst) outline.leftBearing = face->glyph->metrics.horiBearingX / em;
    // A shaped run brought its advance along, which the glyphs' own must not overwrite.
    if (isPlain) outline.advance = face->glyph->metrics.horiAdvance / em;
  }
  if (bSingleLine) RemoveClosingLines(outline.steps);
  return outline;
}

// Shapes the pair twice, with kerning and without, so that the advances themselves cancel out. For
// 1180 against 1250 units at 1000 per em the result is -0.07: the second character moves closer.
double JOV_VektFontFace::GetKerning(std::string_view first, std::string_view second) const {
  const std::lock_guard lock(m_mutex);
  const std::string pair = std::string(first).append(second);
  return (Shape(m_pData->shaper, pair, true).advance -
          Shape(m_pData->shaper, pair, false).advance) /
         m_pData->face->units_per_EM;
}

JOV_VektFontFaceCache::Face JOV_VektFontFaceCache::FindOrLoad(const std::string& file, int index,
                                                              const std::function<Face()>& load) {
  // Held while loading too, so that two threads can't load the same face twice. The load function
  // must therefore not call this cache, or it would wait for itself.
  const std::lock_guard lock(m_mutex);
  const auto found = std::ranges::find_if(
      m_vEntries, [&](const Entry& entry) { return entry.index == index && entry.file == file; });
  if (found != m_vEntries.end()) {
    // Brings the found entry to the front and keeps the order of the others: A, B, C becomes C, A,
    // B when C is asked for.
    std::rotate(m_vEntries.begin(), found, found + 1);
    return m_vEntries.front().face;
  }
  Face face = load();
  if (!face) return nullptr;
  m_vEntries.insert(m_vEntries.begin(), {file, index, face});
  // The last entry is the one unused for longest; it goes as soon as a 21st comes in.
  if (m_vEntries.size() > kLimit) m_vEntries.pop_back();
  return face;
}

void JOV_VektFontFaceCache::Clear() {
  const std::lock_guard lock(m_mutex);
  m_vEntries.clear();
}
