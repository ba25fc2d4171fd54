#pragma once

#include <optional>

#include "formats/import_result.h"
#include "formats/other/content/tags.h"

/// A design, pattern, font or template as it is published and downloaded: tags in a container
/// (docs/content-files.md).
///
///     JOV_VektDigiFile file;
///     file.header.strTitle = "Rose";
///     file.contents.SetObject(rose->Clone());
///     file.SaveFile(path);
struct JOV_VektDigiFile {
  /// The first letter of the signature.
  enum Kind : char { kDesign = 'D', kPattern = 'P', kFont = 'F', kCanvas = 'M' };
  enum Depth {
    kHeaderOnly,    // the container's fields, header and keywords
    kDescriptions,  // names and thumbnails too
    kLoadContents,
  };
  /// Such a design comes with its pieces and embellishments hidden.
  static constexpr uint16_t kWithHiddenParts = 23;

  Kind nKind = kDesign;
  uint8_t nKindValue = 0;  // what it is made for: JOV_VektProjectInfo::CutType
  uint32_t nDesignId = 0;
  uint16_t nContentType = 0;

  JOV_VektDigiFile_TagHeader header;
  JOV_VektDigiFile_TagKeywords keywords;  // further ones; read, never written
  JOV_VektDigiFile_TagInstructions instructions;
  // One of these three, by the kind; extras go with the first.
  JOV_VektDigiFile_TagContents contents;
  JOV_VektDigiFile_TagContentPattern pattern;
  JOV_VektDigiFile_TagContentFont font;
  std::vector<JOV_VektDigiFile_TagContentsExtra> vExtras;

  /// With its dot.
  const char* GetExtension() const;
  const ContentThumbnail& GetThumbnail() const;

  /// In place of what it held. kLocked is for an enciphered file, kOtherFormat for one of another
  /// program too.
  ImportFailure LoadFile(const JOV_Path& path, Depth depth = kLoadContents);
  ImportFailure LoadMemory(std::string bytes, Depth depth = kLoadContents);
  /// Nothing for what a content file can't hold.
  std::optional<std::string> SaveMemory() const;
  bool SaveFile(const JOV_Path& path) const;
};

/// Several content files in one.
class JOV_VektDigiBundle {
 public:
  static constexpr size_t kMostItems = 7281;  // the directory's size has 16 bits
  static constexpr char kExtension[] = "vektb";

  explicit JOV_VektDigiBundle(uint8_t kindValue = 0) : m_nKindValue(kindValue) {}
  static bool HasSignature(std::string_view bytes) { return bytes.starts_with("BVEKT"); }

  /// False for what can't be written, or read. The file at the path stays.
  bool AddFile(const JOV_VektDigiFile& file);
  bool AddPath(const JOV_Path& path);
  /// Each a whole content file, for JOV_VektDigiFile::LoadMemory.
  const std::vector<std::string>& GetItems() const { return m_vItems; }

  /// False, leaving no items, when the bundle or the head of an item is damaged.
  bool Read(const JOV_Path& path);
  bool ReadMemory(std::string_view bytes);
  bool Write(const JOV_Path& path) const;

 private:
  uint8_t m_nKindValue;
  std::vector<std::string> m_vItems;
};
