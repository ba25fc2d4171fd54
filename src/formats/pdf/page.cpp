/*
 * Turns one page into objects of a builder. ParsePage works out the page's box and rotation, joins
 * its contents and has RunContent interpret them; RunForm does the same for a form, with the same
 * painter and with the outer resources to fall back on. What can't be brought in is recorded with
 * NoteGap while the work goes on, but contents over the size limit end it with Halt. Forms, color
 * spaces, pictures and fonts are kept by the identity of their objects, so that using one again
 * doesn't mean decoding it again.
 */
#include "document/pictures/picture.h"
#include "formats/paint/samples.h"
#include "formats/pdf/content.h"
#include "foundation/limits.h"
#include "geometry/plane.h"

using namespace pdf;

namespace {

/// What is drawn or written onto a page is left out. Links, notes and fields are no loss.
ImportGaps GetGap(const Value& annotation) {
  constexpr std::string_view kDrawn[] = {"Line",     "Square", "Circle", "Polygon",
                                         "PolyLine", "Ink",    "Stamp"};
  const std::string kind = annotation.Get("Subtype").GetName();
  return kind == "FreeText"                 ? kGapText
         : std::ranges::count(kDrawn, kind) ? kGapParts
                                            : ImportGaps();
}

/// Nothing where there is none, or one without a size.
std::optional<JOV_Rect<double>> ReadBox(const Value& page, const char* key,
                                        const Matrix3x3& toPage) {
  const paint::Numbers numbers = GetInherited(page, key).GetNumbers();
  if (numbers.size() < 4) return std::nullopt;
  const JOV_Rect<double> box =
      BoxBetween(toPage.Map({numbers[0], numbers[1]}), toPage.Map({numbers[2], numbers[3]}));
  return box.IsEmpty() ? std::nullopt : std::optional(box);
}

}  // namespace

Value Resources::Find(const char* category, const std::string& name) const {
  // A form's own resources come first; a name they lack is looked for in those around it.
  const Value found = dictionary.Get(category).Get(name.c_str());
  return found || !outer ? found : outer->Find(category, name);
}

JOV_PDFParser::JOV_PDFParser(const Document& document, ObjectBuilder& builder, bool bWithPictures)
    : m_document(document),
      m_layers(document.GetCatalog()),
      m_painter(builder, {.areCounted = true, .clipShape = "clippath", .picture = "img"}),
      m_bWithPictures(bWithPictures) {}

void JOV_PDFParser::ParsePage(const Value& page) {
  const double unit = paint::Within(page.Get("UserUnit").GetNumber(1), 0.001, 75'000);
  State state;
  state.matrix = Matrix3x3::Scale(unit, unit);
  // Masking with 3 brings the quarter turns into 0 to 3: 450 / 90 is 5 and gives 1, while -90
  // gives -1, which becomes 3.
  for (int turns = GetInherited(page, "Rotate").GetInt() / 90 & 3; turns > 0; --turns)
    state.matrix = state.matrix * Matrix3x3::Affine(0, -1, 1, 0, 0, 0);
  const JOV_Rect<double> sheet =
      ReadBox(page, "MediaBox", state.matrix)
          .value_or(BoxBetween(state.matrix.Map({}), state.matrix.Map({612, 792})));
  JOV_Rect<double> shown = Intersect(sheet, ReadBox(page, "CropBox", state.matrix).value_or(sheet));
  // A CropBox that lies off the sheet leaves nothing, so it is ignored.
  if (shown.IsEmpty()) shown = sheet;
  m_page.AddRect(shown.left, shown.top, shown.Width(), shown.Height(), {});
  m_painter.GetBuilder().AddPage(shown, true);
  m_painter.GetBuilder().AddPage(ReadBox(page, "BleedBox", state.matrix).value_or(shown));

  const Value contents = page.Get("Contents");
  // Contents may be one stream or an array of them. A stream has size 0 and an array has no bytes,
  // so one of the two steps adds nothing.
  std::string content = contents.GetBytes();
  for (size_t i = 0; i < contents.GetSize(); ++i) {
    if (!contents.At(i)) NoteGap(kGapParts);
    // The line end keeps the last word of one stream apart from the first of the next: "10" and "0
    // m" must not become "100 m".
    content += contents.At(i).GetBytes() + '\n';
    if (content.size() > limits::kImportBytes) throw Halt();
  }
  RunContent(*this, content, state,
             std::make_shared<Resources>(Resources{GetInherited(page, "Resources")}));
  // Asked after the run, since streams are decoded while the contents use them.
  if (m_document.HasBrokenStream()) NoteGap(kGapParts);
  ObjectBuilder& builder = m_painter.GetBuilder();
  for (int i = 0; i < limits::kNesting; ++i) builder.EndGroup();  // clips may be open still
  // A page that holds nothing else is empty, and not damaged.
  const bool isEmpty = builder.GetTop().GetChildren().empty();
  const Value annotations = page.Get("Annots");
  for (size_t i = 0; i < annotations.GetSize(); ++i)
    if (const ImportGaps gap = GetGap(annotations.At(i)); gap != kGapParts || !isEmpty)
      NoteGap(gap);
}

void JOV_PDFParser::RunForm(const Value& form, State state,
                            std::shared_ptr<const Resources> outer) {
  constexpr size_t kDeepest = 40;
  const void* const identity = form.GetIdentity();
  // The forms now running are kept as a stack. One that is in it already would draw itself without
  // end, directly or through others.
  if (m_vRunning.size() >= kDeepest || std::ranges::count(m_vRunning, identity))
    return NoteGap(kGapParts);
  constexpr uint64_t kStepsOfACall = 64;
  // Forms that each draw the next one twice double the runs at each level, and 20 levels make
  // about a million. So a call has a price of its own, even when the form is empty.
  limits::Check(kStepsOfACall);
  const auto [content, isNew] = m_forms.try_emplace(identity);
  if (isNew) content->second = form.GetBytes();
  m_vRunning.push_back(identity);
  RunContent(*this, content->second, state,
             std::make_shared<Resources>(Resources{form.Get("Resources"), std::move(outer)}));
  m_vRunning.pop_back();
}

paint::SharedColorSpace JOV_PDFParser::GetColorSpace(const Value& value,
                                                     const Resources& resources) {
  const auto find = [&](const std::string& name) { return resources.Find("ColorSpace", name); };
  const Value named = value.GetName().empty() ? Value() : find(value.GetName());
  // A name that the resources don't define, such as DeviceRGB, is read as it stands.
  const Value& space = named ? named : value;
  // Values without an identity would all share the null key, so they are read anew and not cached.
  if (!space.GetIdentity()) return paint::ReadColorSpace(space, find);
  const auto [entry, isNew] = m_spaces.try_emplace(space.GetIdentity());
  if (isNew) entry->second = paint::ReadColorSpace(space, find);
  return entry->second;
}

paint::Rows JOV_PDFParser::ReadImage(const Value& image, paint::SharedColorSpace space,
                                     const std::string* inlineData) {
  paint::SampleFormat format = paint::SampleFormat::Read(image, std::move(space));
  format.colorKey = image.Get("Mask").GetNumbers();
  std::string data =
      inlineData ? m_document.Decode(image, *inlineData).value_or("") : image.GetBytes();
  return IsJpeg(image) ? paint::DecodeJpeg(format, data) : paint::DecodeSamples(format, {&data, 1});
}

JOV_PDFParser::Picture JOV_PDFParser::MakePicture(paint::Rows rows) {
  if (!rows.isWhole) NoteGap(kGapParts);
  // Taken before the image is moved out of rows.
  const double share = rows.GetShare();
  return {JOV_VektPicture::FromImage(std::move(rows.image)), share};
}

JOV_PDFParser::Picture JOV_PDFParser::GetPicture(const Value& image, const Resources& resources,
                                                 paint::Rgb color, const std::string* inlineData) {
  const paint::SharedColorSpace gray = paint::GetDeviceColorSpace(1);
  // A stencil is painted in the color passed in, so its result isn't cached: the next use may have
  // another color.
  if (image.Get("ImageMask").GetInt())
    return MakePicture(paint::PaintThroughStencil(ReadImage(image, gray, inlineData), color));
  if (m_pictures.contains(image.GetIdentity())) return m_pictures[image.GetIdentity()];
  paint::Rows pixels =
      ReadImage(image, GetColorSpace(image.Get("ColorSpace"), resources), inlineData);
  const bool isSoft = bool(image.Get("SMask"));
  // SMask goes before Mask. A Mask may also be an array of color key numbers, which has no Width
  // and was dealt with in ReadImage.
  if (const Value mask = image.Get(isSoft ? "SMask" : "Mask"); mask.Get("Width")) {
    const paint::Rows opacity = ReadImage(mask, gray, nullptr);
    if (opacity.image.IsEmpty() && !pixels.image.IsEmpty()) NoteGap(kGapLooks);
    paint::ApplyMask(pixels, opacity, !isSoft);
  }
  const Picture picture = MakePicture(std::move(pixels));
  if (image.GetIdentity()) m_pictures[image.GetIdentity()] = picture;
  return picture;
}

void JOV_PDFParser::ShowText(const JOV_PDFParser_TextObject& text, std::string_view codes) {
  constexpr size_t kMostLookedAt = 256;
  constexpr int kInvisible = 3;
  const bool isSeen = text.m_nRenderMode != kInvisible, isNews = isSeen && !m_bHasText;
  if (isSeen && !isNews) NoteGap(kGapText);  // a mask has to know what is missing in it
  // Leaves early once text is known and nobody listens, which spares the font and the decoding.
  if (!isNews && !m_OnText) return;
  const JOV_PDFParser_Font& font =
      m_fonts.try_emplace(text.m_Font.GetIdentity(), text.m_Font).first->second;
  if (m_OnText) m_OnText(text, font, font.Decode(codes));
  if (!isNews) return;
  // Three blanks alone don't count as text, and the next call looks again. More than 256 codes are
  // taken for text without a look.
  m_bHasText = codes.size() > kMostLookedAt ||
               font.Decode(codes).find_first_not_of(U' ') != std::u32string::npos;
  if (m_bHasText) NoteGap(kGapText);
}
