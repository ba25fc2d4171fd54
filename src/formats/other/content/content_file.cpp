/*
 * Reads and writes content files, which are a head, a directory and tagged blocks, and bundles,
 * which hold whole content files behind a directory of their own. Load checks the head and the
 * directory and passes each block it needs to the reader of its tag. SaveMemory goes the other way
 * and writes the blocks to memory first, since the directory needs their lengths. The header block
 * leads in both directions, because one context runs through the blocks and the objects depend on
 * what the header puts there.
 */
#include "formats/other/content/content_file.h"

#include "foundation/binary/bit_reader.h"
#include "foundation/binary/bit_stream.h"
#include "foundation/limits.h"

namespace {

using File = JOV_VektDigiFile;

enum TagId : uint16_t { kHeaderTag = 1, kKeywordsTag = 2, kInstructionsTag = 4 };

// Ties the letter a file starts with to its extension and its content tags. FindKind gives null
// for a letter without a row; Load turns that into an error, but the other callers use the row at
// once, so nKind has to be one of the four.
struct KindRow {
  File::Kind kind;
  const char* extension;
  uint16_t mainTag;
  uint16_t extraTag;  // 0 for none
};
constexpr KindRow kKinds[] = {{File::kDesign, ".vekt", 5, 6},
                              {File::kPattern, ".vektpat", 7, 0},
                              {File::kFont, ".vektfont", 9, 0},
                              {File::kCanvas, ".vektmat", 10, 11}};

constexpr std::string_view kSignature = "VEKT";
constexpr uint16_t kVersion = 0x4d01;  // tells our container from others with this signature
constexpr uint32_t kEnciphered = 0x20;
// Kind 1, signature 4, version 2, kind value 1, flags 4, design id 4, content type 2 and tag count
// 2 make 20 bytes. An entry is an id of 2 with an offset and a length of 4 each.
constexpr size_t kHeadBytes = 20;
constexpr size_t kEntryBytes = 10;
// The signature 5, format numbers 4, a zero 4, kind value 1, flags and reserved 12, directory size
// 2 and item count 2 make 30 bytes. An entry is a kind value of 1 with an offset and a length of 4
// each.
constexpr size_t kBundleHeadBytes = 30;
constexpr size_t kBundleEntryBytes = 9;

const KindRow* FindKind(char letter) {
  const KindRow* row = std::ranges::find(kKinds, File::Kind(letter), &KindRow::kind);
  return row == std::end(kKinds) ? nullptr : row;
}

bool ReadTag(File& file, uint16_t id, JOV_BitReader& payload, JOV_VektDigiFileContext& context) {
  const KindRow& row = *FindKind(file.nKind);
  if (id == kHeaderTag) return file.header.Read(payload, context);
  if (id == kKeywordsTag) return file.keywords.Read(payload);
  if (id == kInstructionsTag) return file.instructions.Read(payload);
  // The test for 0 keeps a tag with that id from passing as the extra tag of a kind that has none.
  if (id != 0 && id == row.extraTag) return file.vExtras.emplace_back().Read(payload, context);
  // A tag that is not known for this kind is passed over without failing the file.
  if (id != row.mainTag) return true;
  if (file.nKind == File::kPattern) return file.pattern.Read(payload, context);
  if (file.nKind == File::kFont) return file.font.Read(payload, context);
  return file.contents.Read(payload, context);
}

ImportFailure Load(File& file, JOV_BitReader& reader, File::Depth depth) {
  // Cleared before any check, so after a failure nothing of the former file is left.
  file = {};
  const KindRow* row = FindKind(char(reader.ReadByte()));
  if (!row || reader.ReadBytes(kSignature.size()) != kSignature || reader.ReadUInt16() != kVersion)
    return ImportFailure::kOtherFormat;
  file.nKind = row->kind;
  file.nKindValue = reader.ReadByte();
  if (reader.ReadUInt32() & kEnciphered) return ImportFailure::kLocked;
  file.nDesignId = reader.ReadUInt32();
  file.nContentType = reader.ReadUInt16();

  struct Entry {
    uint16_t id;
    size_t offset, length;
  };
  std::vector<Entry> entries(reader.ReadUInt16());
  // Values in braces are evaluated from left to right, so id, offset and length are read in the
  // order they are stored.
  for (Entry& entry : entries)
    entry = {reader.ReadUInt16(), reader.ReadUInt32(), reader.ReadUInt32()};
  // The header holds the key to the objects.
  if (entries.empty() || entries[0].id != kHeaderTag ||
      std::ranges::count(entries, row->mainTag, &Entry::id) != 1)
    return ImportFailure::kDamaged;

  JOV_VektDigiFileContext context{file.nDesignId, 0, depth == File::kLoadContents};
  // With three tags the directory ends at 20 + 30 = 50. The first block may start there or later,
  // and if it starts at 50 with 100 bytes, the next may not start before 150.
  size_t end = reader.GetPosition();
  for (const Entry& entry : entries) {
    // Tags that overlapped could make much of little.
    if (entry.offset < end || (end = entry.offset + entry.length) > reader.GetDataSize())
      return ImportFailure::kDamaged;
    // Comes after the range check, so blocks that are skipped still have to lie inside the file.
    if (depth == File::kHeaderOnly && entry.id > kKeywordsTag) continue;
    reader.Seek(entry.offset);
    // A tag's reader gets a copy of its own block and can't run on into the next one.
    JOV_BitReader payload;
    payload.OpenMemory(reader.ReadBytes(entry.length));
    if (!ReadTag(file, entry.id, payload, context)) return ImportFailure::kDamaged;
  }
  // Waits until all tags are read, and does nothing when no object was loaded.
  if (file.contents.pObject && file.nContentType == File::kWithHiddenParts)
    file.contents.pObject->HideNamedParts();
  return ImportFailure::kNone;
}

}  // namespace

const char* JOV_VektDigiFile::GetExtension() const { return FindKind(nKind)->extension; }

const ContentThumbnail& JOV_VektDigiFile::GetThumbnail() const {
  return nKind == kPattern ? pattern.thumbnail
         : nKind == kFont  ? font.thumbnail
                           : contents.thumbnail;
}

ImportFailure JOV_VektDigiFile::LoadFile(const JOV_Path& path, Depth depth) {
  JOV_BitReader reader;
  if (!reader.OpenFile(path)) return ImportFailure::kUnreadable;
  return reader.GetDataSize() > limits::kImportBytes ? ImportFailure::kTooLarge
                                                     : Load(*this, reader, depth);
}

ImportFailure JOV_VektDigiFile::LoadMemory(std::string bytes, Depth depth) {
  JOV_BitReader reader;
  reader.OpenMemory(std::move(bytes));
  return Load(*this, reader, depth);
}

std::optional<std::string> JOV_VektDigiFile::SaveMemory() const {
  const KindRow& row = *FindKind(nKind);
  std::vector<std::pair<uint16_t, JOV_BitStream>> tags;
  // The reference points into the vector and lasts until the next call, so each block is finished
  // before another is added.
  const auto add = [&](uint16_t id) -> JOV_BitStream& {
    return tags.emplace_back(id, JOV_BitStream()).second;
  };
  JOV_VektDigiFileContext context{nDesignId};
  bool fits = header.Write(add(kHeaderTag), context);
  fits &= nKind == kPattern ? pattern.Write(add(row.mainTag))
          : nKind == kFont  ? font.Write(add(row.mainTag))
                            : contents.Write(add(row.mainTag), context);
  // Extras in a kind without an extra tag make the save fail rather than vanish.
  for (const auto& extra : vExtras) fits &= row.extraTag && extra.Write(add(row.extraTag), context);
  if (!instructions.vFiles.empty()) fits &= instructions.Write(add(kInstructionsTag));

  JOV_BitStream stream;
  stream.WriteUInt8(uint8_t(nKind));
  stream.WriteBytes(kSignature);
  stream.WriteUInt16(kVersion);
  stream.WriteUInt8(nKindValue);
  stream.WriteUInt32(0);  // flags
  stream.WriteUInt32(nDesignId);
  stream.WriteUInt16(nContentType);
  stream.WriteUInt16(uint16_t(tags.size()));
  // Offsets count from the start of the file. Two tags put the first block at 20 + 2 * 10 = 40,
  // and if it has 100 bytes the second is at 140.
  size_t offset = kHeadBytes + kEntryBytes * tags.size();
  for (const auto& [id, payload] : tags) {
    stream.WriteUInt16(id);
    stream.WriteUInt32(uint32_t(offset));
    stream.WriteUInt32(uint32_t(payload.GetSize()));
    offset += payload.GetSize();
  }
  // The casts above may have cut numbers short, so nothing is handed out before this check. The
  // size limit is the one LoadFile applies.
  if (!fits || tags.size() > UINT16_MAX || offset > limits::kImportBytes) return {};
  for (const auto& tag : tags) stream.WriteBytes(tag.second.GetData());
  return stream.GetData();
}

bool JOV_VektDigiFile::SaveFile(const JOV_Path& path) const {
  const auto bytes = SaveMemory();
  return bytes && path.WriteFile(*bytes, true);
}

bool JOV_VektDigiBundle::AddFile(const JOV_VektDigiFile& file) {
  auto bytes = file.SaveMemory();
  if (bytes) m_vItems.push_back(std::move(*bytes));
  // Moving the string out leaves the optional filled, so this still tells whether the save worked.
  return bytes.has_value();
}

bool JOV_VektDigiBundle::AddPath(const JOV_Path& path) {
  auto bytes = path.ReadFile();
  // Reading to header depth also checks the directory, so a broken file is refused here while its
  // contents stay unread.
  if (!bytes || File().LoadMemory(*bytes, File::kHeaderOnly) != ImportFailure::kNone) return false;
  m_vItems.push_back(std::move(*bytes));
  return true;
}

bool JOV_VektDigiBundle::Read(const JOV_Path& path) {
  return ReadMemory(path.ReadFile().value_or(""));
}

bool JOV_VektDigiBundle::ReadMemory(std::string_view bytes) {
  constexpr size_t kKindPlace = 13, kCountPlace = 28;
  m_vItems.clear();
  if (!HasSignature(bytes) || bytes.size() < kBundleHeadBytes) return false;
  JOV_BitReader reader;
  // Only the head and the directory go through the reader, which spares a copy of the whole
  // bundle; items are cut from the bytes themselves.
  reader.OpenMemory(std::string(bytes.substr(0, kBundleHeadBytes + UINT16_MAX)));
  m_nKindValue = uint8_t(bytes[kKindPlace]);
  reader.Seek(kCountPlace);
  std::vector<std::string> items(reader.ReadUInt16());
  size_t end = kBundleHeadBytes + kBundleEntryBytes * items.size();
  // Items gather in a local list that is moved over at the end, so any early return leaves the
  // bundle empty.
  for (std::string& item : items) {
    reader.ReadByte();  // the item tells its kind itself
    const size_t offset = reader.ReadUInt32(), length = reader.ReadUInt32();
    if (offset < end || (end = offset + length) > bytes.size()) return false;
    item = bytes.substr(offset, length);
    if (File().LoadMemory(item, File::kHeaderOnly) != ImportFailure::kNone) return false;
  }
  m_vItems = std::move(items);
  return true;
}

bool JOV_VektDigiBundle::Write(const JOV_Path& path) const {
  constexpr size_t kKindValuePlace = 7;
  // The directory's size is stored in 16 bits with 4 added: 7281 items give 9 * 7281 + 4 = 65533,
  // and one more would not fit.
  if (m_vItems.size() > kMostItems) return false;
  JOV_BitStream stream;
  stream.WriteBytes("BVEKT");
  stream.WriteUInt16(1);  // the two format numbers
  stream.WriteUInt16(0);
  stream.WriteUInt32(0);
  stream.WriteUInt8(m_nKindValue);
  for (const uint32_t flagsAndReserved : {1, 0, 0}) stream.WriteUInt32(flagsAndReserved);
  stream.WriteUInt16(uint16_t(kBundleEntryBytes * m_vItems.size() + 4));
  stream.WriteUInt16(uint16_t(m_vItems.size()));
  size_t offset = kBundleHeadBytes + kBundleEntryBytes * m_vItems.size();
  for (const std::string& item : m_vItems) {
    // The byte behind the item's kind letter, signature and version, 1 + 4 + 2 = 7. It is there
    // because items come from SaveMemory or have passed Load.
    stream.WriteUInt8(uint8_t(item[kKindValuePlace]));
    stream.WriteUInt32(uint32_t(offset));
    stream.WriteUInt32(uint32_t(item.size()));
    offset += item.size();
  }
  // By now the offset has passed the last item and equals the size of the whole bundle.
  if (offset > limits::kFileBytes) return false;
  for (const std::string& item : m_vItems) stream.WriteBytes(item);
  return path.WriteFile(stream.GetData(), true);
}
