/*
 * Reads fill pictures from two kinds of file and draws a small preview of them. ReadPatternFile
 * tells the kinds apart by extension, and where it gives nothing the loaders treat the path as an
 * ordinary picture file. The preview is made at the first drawing and lives until SetFile or
 * ReleasePreview drops it.
 */
#include "document/pictures/fill_pattern.h"

#include <cmath>

#include "graphics/gfx_context2d.h"
#include "imaging/media_importer.h"

namespace {

std::optional<JOV_VektPatternFile> ReadPatternFile(const JOV_Path& path) {
  const bool isOne = StringCompareNoCase(path.GetExtension(), "vektpat") == 0;
  return isOne && JOV_VektPatternFile::s_pRead ? JOV_VektPatternFile::s_pRead(path) : std::nullopt;
}

}  // namespace

JOV_VektPicture::Ptr LoadPatternPicture(const JOV_Path& path) {
  auto file = ReadPatternFile(path);
  return file ? JOV_VektPicture::FromData(std::move(file->picture))
              : JOV_VektPicture::FromFile(path);
}

void JOV_VektFillPattern::SetFile(const JOV_Path& path) {
  m_path = path;
  ReleasePreview();
}

bool JOV_VektFillPattern::SetFromLibraryFile(const JOV_Path& path) {
  // Read before anything is set, so that a failure leaves the path, the name and the preview
  // alone.
  const auto file = ReadPatternFile(path);
  if (!file) return false;
  SetFile(path);
  m_strName = file->title;
  return true;
}

bool JOV_VektFillPattern::LoadImage(JOV_Image& image) const {
  const auto file = ReadPatternFile(m_path);
  return file ? LoadPictureData(file->picture, image, 32) : LoadPictureFile(m_path, image, 32);
}

void JOV_VektFillPattern::DrawPreview(JOV_GfxContext2d& context, const JOV_Rect<long>& rect) {
  const long boxWidth = rect.Width() - 4, boxHeight = rect.Height() - 4;
  const double scale = context.GetScale();
  if (boxWidth <= 0 || boxHeight <= 0) return;
  // The image is put in place before loading, so a file that can't be read leaves an empty one and
  // isn't tried again at the next redraw. It is sized in device pixels: at scale 2, a box 60 wide
  // asks for 120.
  if (!m_preview && LoadImage(m_preview.emplace()))
    m_preview->Resize(std::lround(double(boxWidth) * scale), std::lround(double(boxHeight) * scale),
                      true);
  if (m_preview->IsEmpty()) return;
  const long width = std::lround(double(m_preview->GetWidth()) / scale);
  const long height = std::lround(double(m_preview->GetHeight()) / scale);
  const JOV_Rect<long> place =
      JOV_Rect<long>(0, 0, width, height)
          .Moved(rect.left + 2 + (boxWidth - width) / 2, rect.top + 2 + (boxHeight - height) / 2);
  context.FillRect(place, 0xFFFFFFu);
  context.PaintImage(*m_preview, place);
}
