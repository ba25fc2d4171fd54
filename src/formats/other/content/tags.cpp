/*
 * Packs and unpacks the payloads of a content file: header, instructions, designs, patterns and
 * fonts. Each Read takes the fields in the order in which its Write puts them down, and larger
 * data goes out as a block led by its 32-bit size. SetObject, SetPatternFile and SetFontFile fill
 * a tag and make its thumbnail. The header has to be handled before the designs, since it puts
 * into the shared context the key that their object records are masked with. With bLoadContents
 * off, the data blocks of designs, patterns and fonts are passed over.
 */
#include "formats/other/content/tags.h"

#include "document/drawing/draw_flags.h"
#include "document/objects/shape.h"
#include "document/pictures/picture.h"
#include "formats/other/content/object_records.h"
#include "foundation/binary/bit_reader.h"
#include "foundation/binary/bit_stream.h"
#include "foundation/binary/checksum.h"
#include "foundation/files/in_folder.h"
#include "foundation/random.h"
#include "geometry/units.h"
#include "graphics/font_face.h"
#include "graphics/gfx_context2d.h"
#include "imaging/codecs/jpeg_image.h"
#include "imaging/media_importer.h"
#include "imaging/png_image.h"

namespace {

using Context = JOV_VektDigiFileContext;

// Opens the head of a design and fills the whole words of a block's padding. Reading doesn't
// compare it.
constexpr uint32_t kMarker = 0xAABBCCDD;
constexpr uint32_t kIsGroup = 1;
// This value and the next are skipped by their sizeof when a header is read, so a change of either
// type changes the layout.
constexpr uint16_t kHeaderNumber = 1;
constexpr uint16_t kHeaderValue = 96;

void WriteBlock(JOV_BitStream& stream, std::string_view bytes) {
  stream.WriteUInt32(uint32_t(bytes.size()));
  stream.WriteBytes(bytes);
}

/// With filler up to a multiple of 32 bytes, and 48 more.
void WritePaddedBlock(JOV_BitStream& stream, std::string_view bytes) {
  constexpr size_t kAlignment = 32, kExtra = 48;
  // From 1 to 32, never 0: a block of 64 bytes still gets 32 more. For 101 bytes it is 27, which
  // makes 6 marker words (24 bytes) and 3 + 48 random bytes, under a size of 101 + 27 + 48 = 176.
  const size_t missing = kAlignment - bytes.size() % kAlignment;
  // The size counts the filler too, so ReadBlock returns the filler behind the data.
  stream.WriteUInt32(uint32_t(bytes.size() + missing + kExtra));
  stream.WriteBytes(bytes);
  for (size_t i = 0; i < missing / 4; ++i) stream.WriteUInt32(kMarker);
  for (size_t i = 0; i < missing % 4 + kExtra; ++i) stream.WriteUInt8(uint8_t(RandomInt()));
}

/// Passes over it unless it is wanted.
bool ReadBlock(JOV_BitReader& reader, std::string& bytes, bool bWanted = true) {
  if (reader.GetRemaining() < 4) return false;
  const size_t size = reader.ReadUInt32();
  // Tested before the read, so that a damaged size can't ask for more than the payload has left.
  if (size > reader.GetRemaining()) return false;
  if (!bWanted) return reader.Skip(size);
  bytes = reader.ReadBytes(size);
  return true;
}

// Six bytes in this order. Seconds are dropped, and ReadStamp sets them to 0.
void WriteStamp(JOV_BitStream& stream, const JOV_Date& date) {
  stream.WriteUInt8(uint8_t(date.GetMonth()));
  stream.WriteUInt8(uint8_t(date.GetDay()));
  stream.WriteUInt16(uint16_t(date.GetYear()));
  stream.WriteUInt8(uint8_t(date.GetHour()));
  stream.WriteUInt8(uint8_t(date.GetMinute()));
}

void ReadStamp(JOV_BitReader& reader, JOV_Date& date) {
  // Initializers run from left to right. As arguments of a single call the reads could run in
  // another order and mix up the fields.
  const int month = reader.ReadByte(), day = reader.ReadByte(), year = reader.ReadUInt16();
  const int hour = reader.ReadByte(), minute = reader.ReadByte();
  date.SetDate(month, day, year);
  date.SetTime(hour, minute, 0);
}

ContentThumbnail DrawThumbnail(const JOV_VektObject& object, long width, long height, long margin) {
  JOV_GfxContext2d context;
  // The default thumbnail then stands in: kJpeg, 1 by 1, without bytes.
  if (!context.Create(width, height)) return {};
  context.Erase(0xFFFFFF);
  object.DrawScaled(context, JOV_Rect<long>(margin, margin, width - margin, height - margin),
                    kDrawStroke | kDrawFill);
  return {ContentThumbnail::kPng, uint16_t(width), uint16_t(height),
          JOV_ImagePng::WritePngMemory(context.CreateImage())};
}

/// Letters side by side as one black shape, with so many document units to the em.
std::unique_ptr<JOV_VektObject> MakeLetterShape(const JOV_VektFontFace& face,
                                                const std::vector<std::string>& characters,
                                                double em) {
  using Step = JOV_VektFontFace::Step;
  auto shape = std::make_unique<JOV_VektObjectShape>();
  JOV_VektPathList& paths = shape->GetOwnPaths();
  JOV_Point<double> pen;
  for (const std::string& character : characters) {
    const auto outline = face.GetOutline(character);
    // A character without an outline is left out and takes up no room.
    if (!outline) continue;
    for (const Step& step : outline->steps) {
      // Outlines are measured in ems: with em at 96, an advance of 0.5 moves the pen by 48 units.
      const auto to = pen + step.end * em, a = pen + step.control1 * em,
                 b = pen + step.control2 * em;
      if (step.kind == Step::kMove) paths.MoveTo(to.x, to.y, paths.kClosed);
      if (step.kind == Step::kLine) paths.LineTo(to.x, to.y);
      if (step.kind == Step::kQuad) paths.QuadTo(a.x, a.y, to.x, to.y);
      if (step.kind == Step::kCubic) paths.CurveTo(a.x, a.y, b.x, b.y, to.x, to.y);
    }
    pen.x += outline->advance * em;
  }
  // The last outline has no MoveTo behind it, so it is ended here.
  paths.EndPath(paths.kClosed);
  shape->SetFillRule(ObjectFillRule::kWinding);
  shape->SetStrokeType(StrokeType::kNone);
  return shape;
}

}  // namespace

bool JOV_VektDigiFile_TagKeywords::Write(JOV_BitStream& stream) const {
  stream.WriteUInt8(uint8_t(vKeywords.size()));
  for (const JOV_String& keyword : vKeywords) stream.WriteString8(keyword);
  // The count is a single byte, so 256 keywords would be stored as 0. This is known only after the
  // writing, so on false the stream already holds the bytes.
  return vKeywords.size() <= UINT8_MAX;
}

bool JOV_VektDigiFile_TagKeywords::Read(JOV_BitReader& reader) {
  vKeywords.resize(reader.ReadByte());
  for (JOV_String& keyword : vKeywords) keyword = reader.ReadString8();
  return true;
}

bool JOV_VektDigiFile_TagHeader::Write(JOV_BitStream& stream, Context& context) const {
  for (const JOV_String* text : {&strTitle, &strArtist, &strCategory}) stream.WriteString8(*text);
  std::string line = strDescription.Std();
  // The stored description is a single line; Read doesn't bring the line breaks back.
  std::ranges::replace(line, '\n', ' ');
  stream.WriteString16(line);
  if (!keywords.Write(stream)) return false;
  stream.WriteUInt16(kHeaderNumber);
  WriteStamp(stream, created);
  WriteStamp(stream, modified);
  // Sixteen random bits in a 32-bit field. The designs have to be written with this same context
  // afterwards, or their masks won't match the key in the file.
  context.nObjectKey = uint32_t(RandomInt()) & 0xffff;
  stream.WriteUInt32(context.nObjectKey);
  stream.WriteUInt16(kHeaderValue);
  return true;
}

bool JOV_VektDigiFile_TagHeader::Read(JOV_BitReader& reader, Context& context) {
  for (JOV_String* text : {&strTitle, &strArtist, &strCategory}) *text = reader.ReadString8();
  strDescription = reader.ReadString16();
  keywords.Read(reader);
  reader.Skip(sizeof kHeaderNumber);
  ReadStamp(reader, created);
  ReadStamp(reader, modified);
  context.nObjectKey = reader.ReadUInt32();
  return reader.Skip(sizeof kHeaderValue);
}

bool JOV_VektDigiFile_TagInstructions::AddFile(const JOV_Path& path) {
  auto bytes = path.ReadFile();
  // The name is kept without its folder, so files from different folders can end up under the same
  // name.
  if (bytes) vFiles.push_back({path.GetFileName(), std::move(*bytes)});
  return bytes.has_value();
}

void JOV_VektDigiFile_TagInstructions::AddText(const JOV_String& text) {
  std::string page = "<html><body>\n";
  // "a<b & c" becomes "a&lt;b &amp; c"; other bytes go through as they are.
  for (const char c : text.Std())
    page += c == '<' ? "&lt;" : c == '&' ? "&amp;" : std::string(1, c);
  vFiles.push_back({"index.html", page + "</body></html>"});
}

bool JOV_VektDigiFile_TagInstructions::ExtractFiles(const JOV_Path& folder) const {
  bool isWhole = true;
  for (const File& file : vFiles) {
    // "img/a.png" becomes "a.png". Without a separator find_last_of gives npos, and npos + 1 wraps
    // to 0, which keeps the whole name.
    const JOV_Path target = InFolder(folder, file.name.substr(file.name.find_last_of("/\\") + 1));
    // The loop goes on after a failure, while && keeps WriteFile from running where something
    // exists. Of two entries with the same last part, the second is refused once the first is
    // written, and the result is false.
    isWhole &= !target.FileExists() && !target.IsShortcut() && target.WriteFile(file.bytes, false);
  }
  return isWhole;
}

bool JOV_VektDigiFile_TagInstructions::Write(JOV_BitStream& stream) const {
  // Gathered apart, because the size of all entries together stands ahead of them.
  JOV_BitStream block;
  for (const File& file : vFiles) {
    block.WriteString8(file.name);
    WriteBlock(block, file.bytes);
  }
  stream.WriteUInt32(0);
  stream.WriteUInt16(uint16_t(vFiles.size()));
  WriteBlock(stream, block.GetData());
  return vFiles.size() <= UINT16_MAX;
}

bool JOV_VektDigiFile_TagInstructions::Read(JOV_BitReader& reader) {
  reader.Skip(4);
  vFiles.resize(reader.ReadUInt16());
  // The size of the whole block isn't needed, as each entry brings its own.
  if (!reader.Skip(4)) return false;
  for (File& file : vFiles) {
    file.name = reader.ReadString8();
    if (!ReadBlock(reader, file.bytes)) return false;
  }
  return true;
}

JOV_Image ContentThumbnail::Load() const {
  JOV_Image image;
  // The loader gets the bytes alone; the stored kind and dimensions play no part.
  LoadPictureData(bytes, image, 32);
  return image;
}

// Nine bytes lead the picture: one for the kind, two each for width and height, four for the size.
// A picture of 500 bytes takes 509.
void ContentThumbnail::Write(JOV_BitStream& stream) const {
  stream.WriteUInt8(nKind);
  stream.WriteUInt16(nWidth);
  stream.WriteUInt16(nHeight);
  WriteBlock(stream, bytes);
}

bool ContentThumbnail::Read(JOV_BitReader& reader) {
  nKind = reader.ReadByte();
  nWidth = reader.ReadUInt16();
  nHeight = reader.ReadUInt16();
  return ReadBlock(reader, bytes);
}

bool JOV_VektDigiFile_TagContents::SetObject(std::unique_ptr<JOV_VektObject> object) {
  if (!object) return false;
  pObject = std::move(object);
  strName = pObject->GetName();
  // The margin of 2 on each side leaves 96 by 96 for the drawing.
  thumbnail = DrawThumbnail(*pObject, 100, 100, 2);
  return true;
}

bool JOV_VektDigiFile_TagContents::Write(JOV_BitStream& stream, const Context& context) const {
  // Both are built apart, since the size of each stands ahead of its bytes.
  JOV_BitStream head, record;
  head.WriteUInt32(kMarker);
  head.WriteString8(strName);
  thumbnail.Write(head);
  WriteBlock(stream, head.GetData());
  const uint8_t kind = pObject ? GetRecordKind(*pObject) : 0;
  stream.WriteUInt32(kind == JOV_VektObject::kGroup ? kIsGroup : 0);
  stream.WriteUInt32(0);
  stream.WriteUInt8(kind);
  if (pObject && !WriteBinary(*pObject, record, context.nObjectKey)) return false;
  // Without an object there is a bare size of 0 and no filler, which Read takes for "no object". A
  // padded block is never that short: even an empty one has 32 + 48 = 80 bytes.
  pObject ? WritePaddedBlock(stream, record.GetData()) : stream.WriteUInt32(0);
  return true;
}

bool JOV_VektDigiFile_TagContents::Read(JOV_BitReader& reader, const Context& context) {
  reader.Skip(8);  // the head's size and the marker
  strName = reader.ReadString8();
  if (!thumbnail.Read(reader)) return false;
  const bool isGroup = reader.ReadUInt32() & kIsGroup;
  reader.Skip(4);
  const uint8_t kind = reader.ReadByte();
  std::string block;
  if (!ReadBlock(reader, block, context.bLoadContents)) return false;
  // Reached for an entry stored without an object and also when contents aren't wanted; name and
  // thumbnail are set in both cases.
  if (block.empty()) return true;

  JOV_BitReader record;
  record.OpenMemory(std::move(block));
  // The group flag outweighs the stored kind.
  pObject =
      ReadBinary(record, isGroup ? uint8_t(JOV_VektObject::kGroup) : kind, context.nObjectKey);
  if (!pObject) return false;
  // A group around a single object gives way to that object. RemoveFromParent runs before the
  // assignment deletes the group, which would otherwise take its child along.
  if (isGroup && pObject->GetChildren().size() == 1)
    pObject = pObject->GetChild(0)->RemoveFromParent();
  // Set after the unwrapping, so that the stored name goes to the object that is kept.
  pObject->SetName(strName);
  pObject->AddZ(context.nDesignId);
  return true;
}

bool JOV_VektDigiFile_TagContentsExtra::AddObject(std::unique_ptr<JOV_VektObject> object) {
  // Null stops the expression before emplace_back, so no empty item is left in the list.
  return object && vItems.emplace_back().SetObject(std::move(object));
}

bool JOV_VektDigiFile_TagContentsExtra::Write(JOV_BitStream& stream, const Context& context) const {
  stream.WriteUInt32(0);
  stream.WriteString8(strName);
  stream.WriteUInt16(uint16_t(vItems.size()));
  JOV_BitStream items;
  for (const JOV_VektDigiFile_TagContents& item : vItems) {
    // The sizes go straight to the stream while the items wait in their own, so the whole table
    // comes first. For items of 300 and 500 bytes, the second starts at 300 and its size is 800 -
    // 300 = 500.
    const size_t start = items.GetSize();
    if (!item.Write(items, context)) return false;
    stream.WriteUInt32(uint32_t(items.GetSize() - start));
  }
  stream.WriteBytes(items.GetData());
  return vItems.size() <= UINT16_MAX;
}

bool JOV_VektDigiFile_TagContentsExtra::Read(JOV_BitReader& reader, const Context& context) {
  reader.Skip(4);
  strName = reader.ReadString8();
  std::vector<uint32_t> sizes(reader.ReadUInt16());
  for (uint32_t& size : sizes) size = reader.ReadUInt32();
  for (const uint32_t size : sizes) {
    if (size > reader.GetRemaining()) return false;
    // A reader for each item keeps a damaged one from running on into the next.
    JOV_BitReader payload;
    payload.OpenMemory(reader.ReadBytes(size));
    JOV_VektDigiFile_TagContents item;
    if (!item.Read(payload, context)) return false;
    // Moved, because an item owns its object and can't be copied. Items read before a damaged one
    // stay in the list when the result is false.
    vItems.push_back(std::move(item));
  }
  return true;
}

bool JOV_VektDigiFile_TagContentPattern::SetPatternFile(const JOV_Path& path) {
  constexpr long kLargest = 80, kQuality = 80;
  const JOV_VektPicture::Ptr picture = JOV_VektPicture::FromFile(path);
  if (!picture) return false;
  size = {picture->GetWidth(), picture->GetHeight()};
  resolution = picture->GetResolution();
  nDataKind = picture->GetDataType() == picture->kJpeg ? thumbnail.kJpeg : thumbnail.kPng;
  // The bytes of the picture are stored as they are; only the thumbnail is encoded anew.
  data = picture->GetData();
  JOV_Image small = picture->Decode();
  // A picture of 60 by 40 keeps its size. The thumbnail's dimensions are taken after this step and
  // so match its pixels.
  if (std::max(size.x, size.y) > kLargest) small.Resize(kLargest, kLargest, true);
  thumbnail = {ContentThumbnail::kJpeg, uint16_t(small.GetWidth()), uint16_t(small.GetHeight()),
               JOV_ImageJpg::WriteJpegMemory(small, kQuality)};
  return true;
}

bool JOV_VektDigiFile_TagContentPattern::Write(JOV_BitStream& stream) const {
  stream.WriteUInt32(0);
  thumbnail.Write(stream);
  stream.WriteUInt16(uint16_t(size.x));
  stream.WriteUInt16(uint16_t(size.y));
  stream.WriteUInt8(32);
  stream.WriteUInt16(uint16_t(resolution.x));
  stream.WriteUInt16(uint16_t(resolution.y));
  stream.WriteUInt8(nDataKind);
  WritePaddedBlock(stream, data);
  // Width and height have 16 bits each: 70,000 would be stored as 4,464.
  return !data.empty() && std::max(size.x, size.y) <= UINT16_MAX;
}

bool JOV_VektDigiFile_TagContentPattern::Read(JOV_BitReader& reader, const Context& context) {
  if (!reader.Skip(4) || !thumbnail.Read(reader)) return false;
  // Braces fix the order of the two reads, x before y; parentheses would leave it open.
  size = {reader.ReadUInt16(), reader.ReadUInt16()};
  reader.ReadByte();  // bits for each pixel
  resolution = {reader.ReadUInt16(), reader.ReadUInt16()};
  nDataKind = reader.ReadByte();
  return ReadBlock(reader, data, context.bLoadContents);
}

bool JOV_VektDigiFile_TagContentFont::SetFontFile(const JOV_Path& path) {
  auto bytes = path.ReadFile();
  const auto face = bytes ? JOV_VektFontFace::FromMemory(*bytes) : nullptr;
  if (!face) return false;
  data = std::move(*bytes);
  strName = face->GetName();
  strFileName = path.GetFileName();
  const auto sample =
      MakeLetterShape(*face, {"a", "b", "c", "d", "e", "A", "B", "C", "D", "E"}, 96);
  const JOV_Point<double> box = sample->GetSize();
  const double height = kDocumentUnitsPerInch;
  // The height is fixed and the width follows the letters, up to 40 times the height: a sample of
  // 480 by 96 gets 5 times. The test also avoids a division by zero when no letter has an outline.
  if (box.y > 0)
    thumbnail =
        DrawThumbnail(*sample, long(std::min(box.x / box.y, 40.0) * height), long(height), 0);
  return true;
}

bool JOV_VektDigiFile_TagContentFont::Write(JOV_BitStream& stream) const {
  stream.WriteUInt32(0);
  stream.WriteString8(strName);
  stream.WriteString8(strFileName);
  stream.WriteUInt32(Crc32Text(strName));
  stream.WriteUInt8(0);
  thumbnail.Write(stream);
  WritePaddedBlock(stream, data);
  return !data.empty() && strName.GetLength() <= UINT8_MAX;
}

bool JOV_VektDigiFile_TagContentFont::Read(JOV_BitReader& reader, const Context& context) {
  reader.Skip(4);
  strName = reader.ReadString8();
  strFileName = reader.ReadString8();
  // The checksum shows whether the name came back as it was written. The && chain also keeps the
  // order of the fields and stops at the first that fails.
  return reader.ReadUInt32() == Crc32Text(strName) && reader.Skip(1) && thumbnail.Read(reader) &&
         ReadBlock(reader, data, context.bLoadContents);
}
