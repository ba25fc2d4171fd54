#pragma once

#include <optional>

#include "document/objects/object.h"
#include "document/pictures/picture.h"

/// A picture on the page. It is printed and never cut, and takes no stroke, fill or style.
///
/// Its outline is its frame, at first one document unit for each pixel from (0, 0) on; the picture
/// lies wherever transforms take the frame. Copies share the pixels.
class JOV_VektObjectImage : public JOV_VektObject {
 public:
  JOV_VektObjectImage() : JOV_VektObject(kImage) {}

  /// Takes the picture of a file, or a part of it, with the file's name, in its true size. False,
  /// changing nothing, when it can't be read.
  bool LoadFromFile(const JOV_Path& path, const JOV_Rect<long>* crop = nullptr);
  /// Another file in place of the present one; the crop and the transform stay, and the frame as
  /// far as the picture fits it.
  bool ReloadFromFile(const JOV_Path& path);

  enum BitmapFlags : unsigned { kTrueSize = 8 };  // scaled by its resolution
  /// These take pixels and a new frame for them; the transform stays. False, changing nothing, for
  /// none. A project can link to the file that holds just these.
  bool SetBitmap(JOV_Image bitmap, unsigned flags = 0);
  bool SetPicture(JOV_VektPicture::Ptr picture, unsigned flags = 0, const JOV_Path& file = {});

  /// Null while there is none.
  const JOV_VektPicture::Ptr& GetPicture() const { return m_Source.picture; }
  /// All pixels, for effects and exports.
  bool LoadImageFile(JOV_Image& bitmap) const;
  /// From the picture's pixels to the page.
  Matrix3x3 GetImageMatrix() const;

  /// The picture and what project files say about it.
  struct Source {
    JOV_VektPicture::Ptr picture;
    JOV_Path path;                       // the file that it came from, if any
    std::optional<JOV_Rect<long>> crop;  // the part of that file
    JOV_Point<long> size{1, 1};          // in pixels
    JOV_Point<long> resolution{72, 72};
    bool isFromPath = false;  // else the file may hold something else by now
  };
  const Source& GetSource() const { return m_Source; }
  /// For readers: the frame stays as it is.
  void SetSource(Source source);
  /// Makes the frame anew for the size in pixels, under the present transform.
  void ResetOutline(double pixelSize = 1);
  /// After another picture has taken the place of one with so many pixels: the frame stays if that
  /// was the same in another resolution, and else keeps its width.
  void FitFrame(JOV_Point<long> before);

  bool Draw(JOV_GfxContext2d& context, unsigned flags, const JOV_Color* fill = nullptr,
            const JOV_Color* stroke = nullptr) const override;
  /// Paints white wherever the picture is opaque.
  void DrawSilhouette(JOV_GfxContext2d& context) const;

  std::unique_ptr<JOV_VektObject> CreateInstance() const override {
    return std::make_unique<JOV_VektObjectImage>();
  }

 protected:
  void CopyMembersFrom(const JOV_VektObject& source) override {
    m_Source = static_cast<const JOV_VektObjectImage&>(source).m_Source;
  }

 private:
  enum : unsigned { kSameFrame = 1 };
  bool Take(Source source, unsigned flags);

  Source m_Source;
};

/// Null for any other kind of object.
inline const JOV_VektObjectImage* AsImage(const JOV_VektObject& object) {
  return object.GetKind() == JOV_VektObject::kImage
             ? static_cast<const JOV_VektObjectImage*>(&object)
             : nullptr;
}
inline JOV_VektObjectImage* AsImage(JOV_VektObject& object) {
  return const_cast<JOV_VektObjectImage*>(AsImage(std::as_const(object)));
}
