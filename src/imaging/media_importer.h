#pragma once

#include <memory>
#include <span>
#include <string_view>
#include <vector>

#include "imaging/image.h"

class JOV_Path;

/// Reads a BMP, GIF, JPEG, PNG or TIFF file, whichever its bytes say it is: upright, with straight
/// colours and with its resolution. 24 or 32 bits for each pixel may be asked for; 0 takes what the
/// file has. False, leaving the picture, for anything foreign, cut off or too large. Any thread.
bool LoadPictureFile(const JOV_Path& path, JOV_Image& image, int bitsPerPixel = 0);
bool LoadPictureData(std::string_view data, JOV_Image& image, int bitsPerPixel = 0);

/// Many web pages and phones have pictures in formats that aren't read here. The name of the one
/// that a file begins as, "WebP" say, for the text below; null for any other file.
const char* FindForeignFormat(const JOV_Path& path);
enum ForeignFormatTexts : unsigned { kForeignFormatText = 137200 };

struct QV_MEDIA_INFO {
  long nWidth = 0;
  long nHeight = 0;
  long nBitsPerPixel = 0;
  const char* szFormat = "";
};

/// The same in steps, for who wants to know the format or needs only a part of the picture.
class JOV_MediaImporter {
 public:
  enum Kind : int { kJpeg = 6, kPng = 7, kBmp = 8, kGif = 9, kTiff = 11 };
  struct Format {
    Kind kind;
    const char* name;
    std::vector<const char*> extensions;
    bool (*probe)(std::string_view start);
    bool (*decode)(std::string_view data, JOV_Image& image);
  };

  explicit JOV_MediaImporter(const Format& format) : m_Format(format) {}
  Kind GetKind() const { return m_Format.kind; }

  bool LoadFile(const JOV_Path& path);
  bool LoadMemory(std::string_view data);

  void GetSize(long& width, long& height) const;
  void GetResolution(long& x, long& y) const;
  /// False while nothing is loaded.
  bool GetInfo(QV_MEDIA_INFO& info) const;

  /// A copy of what lies in the area, or of everything. False when that is nothing.
  bool ReadImage(JOV_Image& image, const JOV_Rect<long>* area, int bitsPerPixel) const;
  /// Hands over what was loaded, as it is.
  bool TakeImage(JOV_Image& image);

 private:
  const Format& m_Format;
  JOV_Image m_Image;
};

/// The table of picture formats.
class JOV_MediaImporterManager {
 public:
  static std::span<const JOV_MediaImporter::Format> GetFormats();
  /// By the first bytes of a file; null when they are of none of the formats.
  static const JOV_MediaImporter::Format* FindFormat(std::string_view start);
  /// A new importer for the file, whatever its name says; it has loaded nothing yet.
  static std::unique_ptr<JOV_MediaImporter> FindImporter(const JOV_Path& path);
};
