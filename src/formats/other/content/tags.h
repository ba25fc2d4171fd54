#pragma once

#include <memory>
#include <string>
#include <vector>

#include "document/objects/object.h"
#include "foundation/date.h"
#include "imaging/image.h"

class JOV_BitReader;
class JOV_BitStream;

// What a content file is made of. Each Read gets its own payload alone, and is false for a damaged
// one; each Write is false for what the payload can't hold.

/// What the tags of one file share.
struct JOV_VektDigiFileContext {
  uint32_t nDesignId = 0;
  uint32_t nObjectKey = 0;     // the header tag sets it
  bool bLoadContents = false;  // else only names and thumbnails are read
};

struct JOV_VektDigiFile_TagKeywords {
  std::vector<JOV_String> vKeywords;

  bool Write(JOV_BitStream& stream) const;
  bool Read(JOV_BitReader& reader);
};

struct JOV_VektDigiFile_TagHeader {
  JOV_String strTitle, strArtist, strCategory, strDescription;
  JOV_VektDigiFile_TagKeywords keywords;
  JOV_Date created, modified;  // to the minute

  /// Draws a new object key.
  bool Write(JOV_BitStream& stream, JOV_VektDigiFileContext& context) const;
  bool Read(JOV_BitReader& reader, JOV_VektDigiFileContext& context);
};

/// A page of instructions with what it refers to.
struct JOV_VektDigiFile_TagInstructions {
  struct File {
    std::string name;
    std::string bytes;
  };
  std::vector<File> vFiles;

  /// False when it can't be read.
  bool AddFile(const JOV_Path& path);
  /// As the page "index.html".
  void AddText(const JOV_String& text);
  /// Into the folder and nowhere else; what is there stays. False when one is missing in the end.
  bool ExtractFiles(const JOV_Path& folder) const;
  bool Write(JOV_BitStream& stream) const;
  bool Read(JOV_BitReader& reader);
};

struct ContentThumbnail {
  enum Kind : uint8_t { kJpeg = 2, kPng = 3 };
  uint8_t nKind = kJpeg;
  uint16_t nWidth = 1;
  uint16_t nHeight = 1;
  std::string bytes;

  /// Empty when there is none.
  JOV_Image Load() const;
  void Write(JOV_BitStream& stream) const;
  bool Read(JOV_BitReader& reader);
};

/// A design, or a view of a template.
struct JOV_VektDigiFile_TagContents {
  JOV_String strName;
  ContentThumbnail thumbnail;
  std::unique_ptr<JOV_VektObject> pObject;

  /// With its name and a thumbnail. False for null.
  bool SetObject(std::unique_ptr<JOV_VektObject> object);
  bool Write(JOV_BitStream& stream, const JOV_VektDigiFileContext& context) const;
  bool Read(JOV_BitReader& reader, const JOV_VektDigiFileContext& context);
};

/// A named list of further designs.
struct JOV_VektDigiFile_TagContentsExtra {
  JOV_String strName;
  std::vector<JOV_VektDigiFile_TagContents> vItems;

  bool AddObject(std::unique_ptr<JOV_VektObject> object);
  bool Write(JOV_BitStream& stream, const JOV_VektDigiFileContext& context) const;
  bool Read(JOV_BitReader& reader, const JOV_VektDigiFileContext& context);
};

struct JOV_VektDigiFile_TagContentPattern {
  ContentThumbnail thumbnail;
  JOV_Point<long> size, resolution;
  uint8_t nDataKind = ContentThumbnail::kPng;
  std::string data;  // the picture as a file; one that was read has filler behind its end

  /// False for what is no picture.
  bool SetPatternFile(const JOV_Path& path);
  bool Write(JOV_BitStream& stream) const;
  bool Read(JOV_BitReader& reader, const JOV_VektDigiFileContext& context);
};

struct JOV_VektDigiFile_TagContentFont {
  JOV_String strName, strFileName;
  ContentThumbnail thumbnail;
  std::string data;  // the font file, as for the pattern

  /// False for what is no font.
  bool SetFontFile(const JOV_Path& path);
  bool Write(JOV_BitStream& stream) const;
  bool Read(JOV_BitReader& reader, const JOV_VektDigiFileContext& context);
};
