// Pictures as rows of the table of formats: they come in as picture objects, and a page goes out as
// the renderer draws it.

#include "document/pictures/image_object.h"
#include "formats/format_table.h"
#include "formats/object_builder.h"
#include "formats/object_renderer.h"
#include "graphics/gfx_context2d.h"
#include "imaging/codecs/bmp_image.h"
#include "imaging/codecs/jpeg_image.h"
#include "imaging/codecs/tiff_image.h"
#include "imaging/media_importer.h"
#include "imaging/png_image.h"
#include "trace/object_outlines.h"

namespace {

using enum JOV_MediaImporter::Kind;

// Brings a picture in as one object. It goes by the content of the bytes and not by a row of the
// table, which is why all the rows below can share it.
class PictureImporter : public JOV_VektObjectImporter {
 public:
  PictureImporter() : JOV_VektObjectImporter(kSingleAlone | kIsPicture) {}

 private:
  ImportFailure Read(std::string_view bytes, const ImportOptions& options,
                     ObjectBuilder& builder) override {
    if (!JOV_MediaImporterManager::FindFormat(bytes)) return ImportFailure::kOtherFormat;
    auto picture = std::make_unique<JOV_VektObjectImage>();
    // A TIFF of a foreign kind begins like a picture but is meant for something else, so it counts
    // as another format and not as damaged.
    if (!picture->SetPicture(JOV_VektPicture::FromData(std::string(bytes)), picture->kTrueSize,
                             options.file))
      return JOV_ImageTiff::IsForeignKind(bytes) ? ImportFailure::kOtherFormat
                                                 : ImportFailure::kDamaged;
    // With kKeepPicture the result is what MakePngCut makes of the picture. It may be null, which
    // is told as kEmpty.
    ObjectPointer result = options.flags & kKeepPicture ? MakePngCut(*picture, true, options.cancel)
                                                        : std::move(picture);
    if (!result) return ImportFailure::kEmpty;
    builder.AddObject(std::move(result));
    return ImportFailure::kNone;
  }
};

template <JOV_MediaImporter::Kind kKind>
class PictureExporter : public JOV_VektObjectExporter {
  std::optional<std::string> Finish() override {
    // A copy, since JPEG and BMP change it below. The exchange turns transparency off and tells
    // whether it was on, so the background chosen for an opaque picture stays as it is.
    JOV_VektExportOptions options = GetOptions();
    // Formats without alpha would show black where nothing is.
    if ((kKind == kJpeg || kKind == kBmp) && std::exchange(options.picture.transparent, false))
      options.picture.backgroundColor = JOV_Color::kWhite;
    JOV_GfxContext2d context;
    if (!JOV_VektObjectRenderer(GetParent(), options).Render(context)) return std::nullopt;
    JOV_Image image = context.CreateImage();
    // The image has to be made first; the surface is then given up before the encoder needs memory
    // of its own.
    context.ReleaseSurface();
    // Rounded to whole dots per inch: 299.6 becomes 300. The JPEG writer is given the number again
    // through its own options.
    const long dpi = std::lround(options.picture.resolution);
    image.SetResolution(dpi, dpi);
    // What is none of the first three goes out as JPEG, so a new kind needs a branch here. GIF
    // doesn't get this far, as MakeRow gives it no exporter.
    std::string bytes = kKind == kPng    ? JOV_ImagePng::WritePngMemory(image)
                        : kKind == kBmp  ? JOV_ImageBmp::WriteBmpMemory(image)
                        : kKind == kTiff ? JOV_ImageTiff::WriteTiffMemory(image)
                                         : JOV_ImageJpg::WriteJpegMemory(
                                               image, {.nResolutionX = dpi, .nResolutionY = dpi});
    return bytes.empty() ? std::nullopt : std::optional(std::move(bytes));
  }
};

template <JOV_MediaImporter::Kind kKind>
FileFormat MakeRow(const char* title, std::vector<std::string_view> extensions) {
  FileFormat row{title, std::move(extensions), FileFormat::kPicture};
  // The two letters that a bitmap file begins with may begin anything.
  if constexpr (kKind != kBmp)
    row.hasSignature = [](std::string_view bytes) {
      const JOV_MediaImporter::Format* format = JOV_MediaImporterManager::FindFormat(bytes);
      return format && format->kind == kKind;
    };
  row.makeImporter = Make<PictureImporter>;
  if constexpr (kKind != kGif) row.makeExporter = Make<PictureExporter<kKind>>;
  return row;
}

const FileFormatRow kRows{MakeRow<kBmp>("Bitmap", {"bmp"}), MakeRow<kGif>("GIF", {"gif"}),
                          MakeRow<kJpeg>("JPEG", {"jpg", "jpeg", "jfif"}), MakeRow<kPng>("PNG", {"png"}),
                          MakeRow<kTiff>("TIFF", {"tiff", "tif"})};

}  // namespace
