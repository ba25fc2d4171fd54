#pragma once

#include <optional>

#include "document/pictures/picture.h"
#include "foundation/files/path.h"
#include "foundation/string.h"
#include "imaging/image.h"

/// What a pattern file of the library ("vektpat") holds.
struct JOV_VektPatternFile {
  JOV_String title;
  std::string picture;  // a JPEG or PNG file

  /// Set by the code that knows those files, before the program starts. Nothing for a damaged one.
  inline static std::optional<JOV_VektPatternFile> (*s_pRead)(const JOV_Path& path) = nullptr;
};

/// The picture of a picture file or a pattern file; null when it can't be read.
JOV_VektPicture::Ptr LoadPatternPicture(const JOV_Path& path);

/// One of the pictures that the user can fill objects with.
class JOV_VektFillPattern {
 public:
  void SetFile(const JOV_Path& path);
  /// For a pattern file, whose title becomes the name. False, changing nothing, for a damaged one.
  bool SetFromLibraryFile(const JOV_Path& path);
  const JOV_Path& GetFile() const { return m_path; }
  const JOV_String& GetName() const { return m_strName; }

  /// With 32 bits for each pixel.
  bool LoadImage(JOV_Image& image) const;

  /// In the middle of the rectangle, on white. The size that was drawn first is kept until it is
  /// released.
  void DrawPreview(JOV_GfxContext2d& context, const JOV_Rect<long>& rect);
  void ReleasePreview() { m_preview.reset(); }

 private:
  JOV_Path m_path;
  JOV_String m_strName;
  std::optional<JOV_Image> m_preview;  // empty for a file that can't be read
};
