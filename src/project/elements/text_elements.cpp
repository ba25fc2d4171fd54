// Texts. Every letter is saved with its outline, so a text looks the same without its font.

#include "document/objects/shape.h"
#include "document/text/arch_text.h"
#include "document/text/text_on_path.h"
#include "geometry/units.h"
#include "graphics/characters.h"
#include "project/dravo.h"
#include "project/elements/values.h"

namespace {

using Record = JOV_VektObjectGlyph::Record;
using Justify = JOV_VektTextJustifySettings;

// Indexed by int(TextKind), so the order has to follow that enum. The letters' words in
// kGlyphTypes stand in the same order.
constexpr const char* kTextElements[] = {"group_text", "group_text_vert", "group_text_path",
                                         "group_text_arch"};
constexpr std::string_view kGlyphTypes[] = {"h", "v", "p", "a"};
constexpr std::string_view kFixModes[] = {"n", "f", "p"};
constexpr std::string_view kAlignments[] = {"l", "c", "r", "f"};
constexpr std::string_view kArchTypes[] = {"ob", "ib", "ot", "it"};
constexpr std::string_view kAdjustments[] = {"both", "word", "width", "size"};
constexpr std::string_view kWidthModes[] = {"custom", "longest"};
constexpr std::string_view kLastLines[] = {"f", "l", "c", "r"};

// WriteGlyph and ReadGlyph both walk this table, so a metric added here is written and read under
// the same name. It takes members of type double; the others are handled one by one.
constexpr std::pair<const char*, double Record::*> kMetrics[] = {
    {"ascent", &Record::ascent},
    {"descent", &Record::descent},
    {"leading", &Record::leading},
    {"left_bearing", &Record::left_bearing},
    {"right_bearing", &Record::right_bearing},
    {"advance_width", &Record::advance_width},
    {"font_size", &Record::font_size},
    {"font_tracking", &Record::font_tracking},
    {"font_voffset", &Record::font_voffset},
    {"font_width", &Record::font_width},
    {"font_rotate", &Record::font_rotate},
    {"font_skew", &Record::font_skew},
    {"em", &Record::em},
    {"em_xmin", &Record::em_xmin},
    {"em_xmax", &Record::em_xmax},
    {"em_ymin", &Record::em_ymin},
    {"em_ymax", &Record::em_ymax}};

/// In a file a letter's outline is first turned by its angles, then by "transform_pathr" on an
/// arch, and then placed by "transform"; along a path readers lay it out anew. This element of our
/// own has the whole of it.
constexpr char kWholeTransform[] = "transform_placed";

/// The first of those steps. An aligned line has moved the outline, but not its box, by `shift`.
Matrix3x3 GetTurn(const Record& record, double shift = 0) {
  // Along a path the pivot is the left edge at the height of the ascent, converted to outline
  // units: an ascent of 54 at size 72 and an em of 1024 gives 768. Otherwise it is the centre of
  // the em box.
  const JOV_Point<double> pivot =
      record.glyph_type == TextKind::kOnPath
          ? JOV_Point(record.em_xmin, record.ascent * record.em / record.font_size)
          : JOV_Point(record.em_xmin + record.em_xmax, record.em_ymin + record.em_ymax) * 0.5;
  return record.GetTurn({pivot.x + shift, pivot.y});
}

/// Size and fit, which readers start from when they lay a letter out along a path or an arch. The
/// fit leaves the outline's left and bottom edge where they are.
Matrix3x3 GetBaseMatrix(const Record& record) {
  // Products apply their left factor first, so the fit works in outline units and the result is
  // then scaled. The em is a divisor and must not be 0.
  const double scale = record.font_size * kDocumentUnitsPerInch / record.em;
  return Matrix3x3::Scale(record.fixsx, record.fixsy).About({record.em_xmin, record.em_ymax}) *
         Matrix3x3::Scale(scale, scale);
}

/// Early versions don't say how a text is aligned, but its letters stand so.
TextJustify FindJustify(const std::vector<std::unique_ptr<JOV_VektObject>>& letters) {
  constexpr double kRounding = 0.1;
  TextJustify found = TextJustify::kLeft;
  double least = 4;  // by which letters are out of place; more than that is no alignment
  for (const TextJustify justify :
       {TextJustify::kLeft, TextJustify::kCenter, TextJustify::kRight}) {
    // Each alignment is tried on clones, so the letters keep the places that the file gave them.
    JOV_VektObjectGroupText model;
    for (const auto& letter : letters) model.AddChild(letter->Clone());
    model.SetJustify(justify);
    model.Relayout();
    double from = INFINITY, to = -INFINITY;
    for (size_t i = 0; i < letters.size(); ++i) {
      // What counts is how much this distance varies between letters, not how large it is: a text
      // that is shifted as a whole still fits its alignment.
      const double way = letters[i]->GetBounds().left - model.GetChild(int(i))->GetBounds().left;
      from = std::min(from, way);
      to = std::max(to, way);
    }
    // A later alignment has to beat the best one by at least 0.1, so near ties stay with the
    // earlier. A single letter has a spread of 0 in all three and therefore remains left aligned.
    if (to - from > least - kRounding) continue;
    least = to - from;
    found = justify;
  }
  return found;
}

/// The glyph's cell, in the coordinates of its outline. It follows from the metrics and isn't read.
void MakeHiliteBox(const Record& record, JOV_VektObjectShape& box) {
  // Metrics are in the font size's units and already stretched, so the width is freed from
  // font_width and fit before it is scaled. With em 1000, size 50, advance 30, font_width 1 and
  // fixsx 1.5, it is 30 / 1.5 * 20 = 400.
  const double scale = record.em / record.font_size;
  const double width = record.advance_width / (record.font_width * record.fixsx);
  box.GetOwnPaths().AddRect({0, 0, width * scale, (record.ascent + record.descent) * scale});
}

}  // namespace

void JOV_VektDravo::WriteTextGroup(const JOV_VektObjectGroupText& text, JOV_XmlWriter& writer) {
  TextKind kind = text.GetTextKind();
  // A version without text layout doesn't know the arch, so the text becomes a plain group and the
  // arch attributes below are skipped.
  if (kind == TextKind::kArch && !Has(Since::kTextLayout)) kind = TextKind::kPlain;
  const char* name = kTextElements[int(kind)];
  BeginObject(name, text, writer);
  if (Has(Since::kTextLayout))
    writer.Attribute("justify", ToWord(text.GetJustify(), kAlignments))
        .Attribute("lspace", text.GetLineSpacing());
  if (kind == TextKind::kArch) {
    const TextArch& arch = static_cast<const JOV_VektObjectGroupTextArch&>(text).GetArch();
    writer.Attribute("arch_tp", ToWord(arch.type, kArchTypes));
    writer.Attribute("arch_radius", arch.radius).Attribute("arch_angle", arch.angle);
  }
  // Left out when all is as usual; ReadTextGroup starts from the same default settings.
  if (const Justify& full = text.GetJustifySettings(); full != Justify())
    writer.Attribute("full_adjust", ToWord(full.nAdjust, kAdjustments))
        .Attribute("full_mode", ToWord(full.nWidthMode, kWidthModes))
        .Attribute("full_last", ToWord(full.nLastLine, kLastLines))
        .Attribute("full_width", full.fWidth);
  writer << " >\n";
  WriteTransform(text, writer);
  if (const JOV_VektObject* first = text.GetChild(0)) WriteAttachment(*first, writer);
  WriteChildren(text, writer);
  writer << "</" << name << ">\n";
}

void JOV_VektDravo::ReadTextGroup(JOV_VektObjectGroupText& text, const JOV_XmlNode& element) {
  // Has to come first, because the id that it may set is the one noted in m_TextsToLayOut below.
  ReadStyle(text, element);
  TextJustify justify{};
  const bool isAligned = ReadWord(element, "justify", kAlignments, justify);
  if (isAligned) text.SetJustify(justify);
  text.SetLineSpacing(ReadOr(element, "lspace", 0.0));
  if (text.GetTextKind() == TextKind::kArch) {
    TextArch arch{ReadOr(element, "arch_radius", 2.0), ReadOr(element, "arch_angle", 0L)};
    ReadWord(element, "arch_tp", kArchTypes, arch.type);
    static_cast<JOV_VektObjectGroupTextArch&>(text).SetArch(arch);
  }
  Justify full;
  ReadWord(element, "full_adjust", kAdjustments, full.nAdjust);
  ReadWord(element, "full_mode", kWidthModes, full.nWidthMode);
  ReadWord(element, "full_last", kLastLines, full.nLastLine);
  element.GetAttribute("full_width", full.fWidth);
  text.SetJustifySettings(full);

  // The letters are collected before they join the text, since FindJustify compares the places
  // from the file, and the alignment should be set when they are added.
  std::vector<std::unique_ptr<JOV_VektObject>> letters;
  for (const JOV_XmlNode child : element.GetChildren())
    if (child.GetName() == "glyph" || child.GetName() == "shape")
      if (auto letter = CreateObjectByName(child)) letters.push_back(std::move(letter));
  if (!isAligned && text.GetTextKind() == TextKind::kPlain) text.SetJustify(FindJustify(letters));
  for (auto& letter : letters) text.AddChild(std::move(letter));
  // The first glyph speaks for all. If it has the whole transform, or there is no glyph, the
  // places are adopted. Otherwise a text on a path waits for AttachText, as its path isn't at hand
  // yet, and an arch without "transform_pathr" is laid out at once.
  const JOV_XmlNode first = element.GetChild("glyph");
  const bool isUnplaced = first && !first.GetChild(kWholeTransform);
  if (isUnplaced && text.GetTextKind() == TextKind::kOnPath)
    m_TextsToLayOut.insert(text.GetObjectId());
  else if (isUnplaced && text.GetTextKind() == TextKind::kArch &&
           !first.GetChild("transform_pathr"))
    text.Relayout();
  else
    text.AdoptLayout();
  ReadTransform(text, element);
}

void JOV_VektDravo::AttachText(JOV_VektObject& group, const JOV_XmlNode& element) {
  if (group.GetKind() != JOV_VektObject::kGroupPath) return;
  auto& pair = static_cast<JOV_VektObjectGroupPath&>(group);
  const double start = ReadOr(element, "start_length", 0.0);
  // The erase both asks whether the text is waiting and takes it off the list, so it is laid out
  // once.
  if (auto* text = pair.GetTextChild(); text && m_TextsToLayOut.erase(text->GetObjectId())) {
    // The matrix and the start offset are set before Relayout, so that the letters are laid out
    // from these values and not from the ones in the file.
    text->SetMatrix({});
    text->SetStartOffset(start);
    text->Relayout();
  }
  pair.AttachTextToPath(start);
}

void JOV_VektDravo::WriteGlyph(const JOV_VektObjectGlyph& glyph, JOV_XmlWriter& writer) {
  const Record& record = glyph.GetRecord();
  const char32_t code = GetFirstCodePoint(record.character);
  // "glyph_id" holds one 16-bit unit. A character beyond that, such as U+1F600, is written as
  // 0xFFFD, and "character" below carries the real text; for an A, the 65 is enough.
  const uint32_t unit = code <= 0xFFFF ? code : 0xFFFD;
  BeginObject("glyph", glyph, writer);
  writer.Attribute("glyph_id", unit);
  if (GetVersion() > 2) writer.Attribute("line", record.line);
  for (const auto& [name, member] : kMetrics) writer.Attribute(name, record.*member);
  // Zero, because the matrices below already contain a line's shift; GetTurn is called without one
  // to match.
  if (Has(Since::kTextLayout)) writer.Attribute("justx", 0).Attribute("justy", 0);
  const Matrix3x3 base = GetBaseMatrix(record);
  if (Has(Since::kLetterFit)) {
    writer.Attribute("fixsm", ToWord(record.fixsm, kFixModes));
    writer.Attribute("fixsx", record.fixsx).Attribute("fixsy", record.fixsy);
    // The vertical shift that the fit causes, in inches: with fixsy 0.5, em_ymax 800, em 1000 and
    // size 1 it is 800 * 0.5 / 1000 = 0.4.
    writer.Attribute("fixty", base.m32 / kDocumentUnitsPerInch);
  }
  const Words types = Words(kGlyphTypes).first(Has(Since::kTextLayout) ? 4 : 3);
  writer.Attribute("glyph_type", ToWord(record.glyph_type, types));
  if (record.kerning != 0) writer.Attribute("kerning", record.kerning);
  if (unit != 0 && record.character.Std() != CodePointToText(unit))
    writer.Attribute("character", record.character);
  writer << " >\n";

  glyph.GetFont().WriteXml(writer);
  WriteMatrix("transform_glypho", base, writer);
  // The bend of the arch is part of "transform", so this step is the identity. It must still be
  // there: an unturned letter has no whole transform, and without either one ReadTextGroup would
  // lay the arch out anew.
  if (record.glyph_type == TextKind::kArch && Has(Since::kTextLayout))
    WriteMatrix("transform_pathr", {}, writer);
  const Matrix3x3 turn = GetTurn(record), whole = GetWrittenMatrix(glyph);
  // Takes the turn out of the whole, so that turn * placing gives the whole again for readers that
  // go step by step.
  const Matrix3x3 placing = turn.IsIdentity() ? whole : turn.Inverse() * whole;
  WriteMatrix("transform", placing, writer);
  // On a path it is written even without a turn, since its absence makes ReadTextGroup queue the
  // text for a new layout.
  if (!turn.IsIdentity() || record.glyph_type == TextKind::kOnPath)
    WriteMatrix(kWholeTransform, whole, writer);
  WritePathList(glyph, writer);
  WriteEffects(glyph, writer);

  JOV_VektObjectShape box;
  MakeHiliteBox(record, box);
  // The box borrows the glyph's attributes and placing, but has its own outline.
  BeginObject("hilite_box", glyph, writer);
  writer << " >\n";
  WriteMatrix("transform", placing, writer);
  WritePathList(box, writer);
  writer << "</hilite_box>\n</glyph>\n";
}

void JOV_VektDravo::ReadGlyph(JOV_VektObjectGlyph& glyph, const JOV_XmlNode& element) {
  ReadStyle(glyph, element);
  // Stays in force if the file names no em, which later serves as a divisor.
  Record record{.em = 1024};
  if (const auto unit = ReadOr(element, "glyph_id", uint16_t{0}); unit != 0)
    record.character = CodePointToText(unit);
  // Read after "glyph_id" so that the full text replaces the single unit.
  element.GetAttribute("character", record.character);
  for (const auto& [name, member] : kMetrics) element.GetAttribute(name, record.*member);
  element.GetAttribute("kerning", record.kerning);
  element.GetAttribute("fixsx", record.fixsx);
  element.GetAttribute("fixsy", record.fixsy);
  ReadWord(element, "fixsm", kFixModes, record.fixsm);
  ReadWord(element, "glyph_type", kGlyphTypes, record.glyph_type);

  // Without a font element, the label that ReadStyle has set serves as the name of a system font.
  JOV_VektFontRef font;
  if (const JOV_XmlNode named = element.GetChild("font"))
    font.ReadXml(named);
  else if (!glyph.GetLabel().IsEmpty())
    font.SetStoredFont(JOV_VektFontRef::kSystem, glyph.GetLabel());
  if (!font.GetName().IsEmpty() && GetVersion() > 2) context.fontNames.insert(font.GetName());

  // Must come before the matrix is composed below, which builds on the glyph's current one.
  ReadLeaf(glyph, element);
  glyph.SetRecord(std::move(record), font);
  // The whole transform is used as it stands. Otherwise the steps are multiplied in the order
  // turn, arch, placing, with "justx" moving the pivot. The record has been moved away by now, so
  // it is taken from the glyph.
  if (const JOV_XmlNode placed = element.GetChild(kWholeTransform))
    glyph.SetMatrix(ReadAffineMatrix(placed));
  else
    glyph.SetMatrix(GetTurn(glyph.GetRecord(), ReadOr(element, "justx", 0.0)) *
                    ReadAffineMatrix(element.GetChild("transform_pathr")) * glyph.GetMatrix());
}
