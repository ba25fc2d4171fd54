// Placed pictures and pattern fills.

#include <algorithm>

#include "document/pictures/fill_pattern.h"
#include "document/pictures/image_object.h"
#include "document/pictures/pattern_fill.h"
#include "foundation/binary/checksum.h"
#include "imaging/codecs/jpeg_image.h"
#include "project/dravo.h"
#include "project/elements/values.h"

namespace {

using Picture = JOV_VektPicture;

constexpr std::string_view kSourceTypes[] = {"library", "file", "vektpat"};
constexpr std::string_view kOffsetTypes[] = {"none", "row", "column"};

// Without a picture the type is still written, as "png".
void WriteDataType(const Picture* picture, JOV_XmlWriter& writer) {
  writer.Attribute("img_data_type",
                   picture && picture->GetDataType() == Picture::kJpeg ? "jpg" : "png");
}

void WriteData(const Picture& picture, JOV_XmlWriter& writer) {
  writer.Attribute("img_data_sz", picture.GetData().size());
  writer.AttributeBase64("img_data", picture.GetData());
}

/// To us the numbers mean something only in a table, so that no two projects can share a picture.
/// Other readers name their files after them, so different pictures need different ones.
void WriteNumbers(const Picture::Ptr& picture, PictureTable* table, JOV_XmlWriter& writer) {
  // Both numbers stay 0 when there is no picture. With a table, the first is the picture's own
  // number and the key under which ReadPicture finds it again; emplace keeps an existing entry, so
  // a picture used twice is entered once.
  uint64_t first = 0, second = 0;
  if (picture && table) {
    first = picture->GetNumber();
    table->emplace(first, picture);
  } else if (picture) {
    // Without a table the numbers come from the content: its size and a checksum brought into 1 to
    // 999,999, so that the second is never 0. A checksum of 1,000,000 gives 1 + 1 = 2.
    first = picture->GetData().size();
    second = Crc32Text(picture->GetData()) % 999'999 + 1;
  }
  writer.Attribute("img_data_id", first).Attribute("img_data_id2", second);
}

// Adds to a tag that the caller has opened. Both forms of the pattern fill use it, so a change
// here reaches the legacy form too.
void WriteTiling(const JOV_VektPatternFill& pattern, JOV_XmlWriter& writer) {
  writer.Attribute("src_type", ToWord(pattern.m_nSourceType, kSourceTypes))
      .Attribute("origin_x", pattern.m_fOriginX)
      .Attribute("origin_y", pattern.m_fOriginY)
      .Attribute("width", pattern.m_fWidth)
      .Attribute("height", pattern.m_fHeight)
      .Attribute("offset_type", ToWord(pattern.m_nOffsetType, kOffsetTypes))
      .Attribute("offset", pattern.m_fOffset)
      .Attribute("rotate", pattern.m_fRotate)
      .Attribute("skew", pattern.m_fSkew)
      .Attribute("transform_sync", pattern.m_bTransformSync)
      .Attribute("mirror_h", pattern.m_bMirrorH)
      .Attribute("mirror_v", pattern.m_bMirrorV);
}

void WriteThumbnailSize(JOV_XmlWriter& writer) {
  writer.Attribute("img_th_w", 1).Attribute("img_th_h", 1);
}

// The presence of "img_src" decides, even if it is empty. The current writers use "img_src2" and
// must not write the other name, or their data would be read as bare pixels.
bool IsEarlierForm(const JOV_XmlNode& element) { return element.FindAttribute("img_src").data(); }

/// Relative ones start at the project's folder.
JOV_Path ReadPath(const JOV_XmlNode& element, const char* name, const JOV_Path& project) {
  const JOV_Path path = ReadOr(element, name, std::string());
  // Empty and absolute paths come back as they stand, as do relative ones when the project has no
  // path yet to resolve them against.
  if (path.IsEmpty() || !path.IsRelative() || project.IsEmpty()) return path;
  return JOV_Path::ResolveRelativePathText(path, project);
}

JOV_Point<long> ReadSize(const JOV_XmlNode& element) {
  const auto read = [&](const char* name) {
    // The upper limit is 2 to the power of 28, so width times height stays within 2 to the power
    // of 56 and DecodePixels can multiply by up to 8 bytes without overflow in 64 bits.
    return std::clamp(ReadOr(element, name, 1L), 1L, 1L << 28);
  };
  return {read("img_w"), read("img_h")};
}

JOV_Point<long> ReadResolution(const JOV_XmlNode& element) {
  const auto read = [&](const char* name) {
    const long resolution = ReadOr(element, name, 72L);
    // Zero and negative resolutions become 72, as a missing one does.
    return resolution > 0 ? resolution : 72;
  };
  return {read("img_dpix"), read("img_dpiy")};
}

/// The earlier form holds the pixels themselves.
Picture::Ptr DecodePixels(const std::string& bytes, const JOV_XmlNode& element) {
  const auto [width, height] = ReadSize(element);
  const int bits = std::clamp(ReadOr(element, "img_d", 1), 0, 64);
  JOV_Image image;
  // The pixels are taken only if their number of bytes is exactly what the attributes promise,
  // with no padding between rows. At 100 by 50 and 24 bits that is 15,000. This keeps Create from
  // reading past the end of the data.
  if (uint64_t(width * height) * uint64_t(bits / 8) == bytes.size())
    image.Create(width, height, bits, reinterpret_cast<const uint8_t*>(bytes.data()));
  return Picture::FromImage(std::move(image));
}

Picture::Ptr DecodeFile(std::string bytes, const JOV_XmlNode& element) {
  const Picture::Ptr picture = Picture::FromData(std::move(bytes));
  if (!picture || picture->GetDataType() != Picture::kJpeg) return picture;
  // A program that doesn't turn photographs upright has left that to the user, who did it.
  const JOV_Point<long> turned(picture->GetHeight(), picture->GetWidth());
  // If the picture is 3000 by 4000 but the element says 4000 by 3000, the other program worked on
  // the photograph as stored, so it is loaded again that way. A square one gives no such hint and
  // is left alone, as is one that fails to load.
  JOV_ImageJpg stored;
  if (turned.x == turned.y || ReadSize(element) != turned || !stored.LoadMemory(picture->GetData()))
    return picture;
  return Picture::FromImage(std::move(stored));
}

// All four edges must be there, or there is no crop. Left and top are raised to 0 at least; right
// and bottom pass unchanged.
std::optional<JOV_Rect<long>> ReadCrop(const JOV_XmlNode& element) {
  JOV_Rect<long> crop;
  if (!element.GetAttribute("img_cropl", crop.left) ||
      !element.GetAttribute("img_cropr", crop.right) ||
      !element.GetAttribute("img_cropt", crop.top) ||
      !element.GetAttribute("img_cropb", crop.bottom))
    return {};
  return {{std::max(crop.left, 0L), std::max(crop.top, 0L), crop.right, crop.bottom}};
}

}  // namespace

// Finds the picture in the element itself or, without data there, by its number in the table. A
// picture that isn't found gives null but doesn't count as damaged; only data that can't be
// decoded does.
Picture::Ptr JOV_VektDravo::ReadPicture(const JOV_XmlNode& element) {
  const std::string_view text = element.FindAttribute("img_data");
  if (text.empty()) {
    if (!context.pictures) return nullptr;
    const auto found = context.pictures->find(ReadOr(element, "img_data_id", 0UL));
    return found != context.pictures->end() ? found->second : nullptr;
  }
  Picture::Ptr own;  // bare pixels are another picture in another size
  // The text of the data is the key, so pictures embedded several times are decoded once and
  // shared. An entry that failed stays null, so each further use tries again and is counted again.
  Picture::Ptr& picture = IsEarlierForm(element) ? own : context.embeddedPictures[text];
  if (std::string bytes; !picture && ReadXmlBase64(text, bytes))
    picture = IsEarlierForm(element) ? DecodePixels(bytes, element)
                                     : DecodeFile(std::move(bytes), element);
  context.damagedObjects += !picture;
  context.damagedPictures += !picture;
  return picture;
}

void JOV_VektDravo::WriteImage(const JOV_VektObjectImage& image, JOV_XmlWriter& writer) {
  const auto& [picture, path, crop, size, resolution, isFromPath] = image.GetSource();
  (writer << "<image")
      .Attribute("img_src2", path)
      .Attribute("thumb_src", "")
      .Attribute("img_src_tmp", "");
  writer.Attribute("img_w", size.x).Attribute("img_h", size.y);
  writer.Attribute("img_dpix", resolution.x).Attribute("img_dpiy", resolution.y);
  if (crop && Has(Since::kPictureLinks)) {
    writer.Attribute("img_cropl", crop->left).Attribute("img_cropr", crop->right);
    writer.Attribute("img_cropt", crop->top).Attribute("img_cropb", crop->bottom);
  }
  // With a table the element holds only the numbers. Without one it must carry the picture itself
  // or a link to it.
  if (context.pictures) {
    WriteNumbers(picture, context.pictures, writer);
    WriteThumbnailSize(writer);
    if (isFromPath) writer.Attribute("img_linked", true);
  } else {
    WriteDataType(picture.get(), writer);
    // A picture in memory may be replaced by a link only if it came from that path and the file is
    // still there, or it would be lost. Without a picture there is nothing to lose, and any path
    // will do.
    const bool canLink = picture ? isFromPath && path.FileExists() : !path.IsEmpty();
    if (context.linkPictures && canLink && Has(Since::kPictureLinks))
      writer.Attribute("rel", JOV_Path::MakeRelativePathText(context.path, path));
    else if (picture)
      WriteData(*picture, writer);
    else
      writer.Attribute("img_data_sz", 0);
  }
  // The style goes into the open tag, so it has to come before the tag is closed; transform and
  // paths become children after it.
  WriteStyle(image, writer);
  writer << " >\n";
  WriteTransform(image, writer);
  WritePathList(image, writer);
  writer << "</image>\n";
}

void JOV_VektDravo::ReadImage(JOV_VektObjectImage& image, const JOV_XmlNode& element) {
  const bool isEarlier = IsEarlierForm(element);
  JOV_VektObjectImage::Source source{
      ReadPicture(element),    ReadPath(element, isEarlier ? "img_src" : "img_src2", context.path),
      ReadCrop(element),       ReadSize(element),
      ReadResolution(element), ReadOr(element, "img_linked", false)};
  const JOV_Path linked = ReadPath(element, "rel", context.path);
  // Kept apart because the size in the source is replaced below when the picture comes from a file
  // that may have changed since. FitFrame needs the size that the stored outline was made for.
  const JOV_Point<long> storedSize = source.size;
  // Files are searched only when there is no table. The link is tried first, then the source path,
  // and the first that loads also sets path and size.
  if (!source.picture && !context.pictures) {
    for (const JOV_Path& path : {linked, source.path}) {
      source.picture = Picture::FromFile(path, source.crop ? &*source.crop : nullptr);
      if (!source.picture) continue;
      source.path = path;
      source.size = {source.picture->GetWidth(), source.picture->GetHeight()};
      source.isFromPath = true;
      break;
    }
    // This one was cropped when it was made.
    if (!source.picture)
      source.picture = Picture::FromFile(ReadPath(element, "img_src_tmp", context.path));
    // If nothing could be loaded, the link is kept as the path, so that the image is listed as
    // missing under it.
    if (!source.picture && !linked.IsEmpty()) source.path = linked;
  }
  image.SetSource(source);
  ReadStyle(image, element);
  ReadLeaf(image, element);
  // Images that lack the same file gather under one path, each with its id.
  if (!source.picture && !source.path.IsEmpty())
    context.missingImages[source.path.GetPathText()].push_back(image.GetObjectId());

  // Outline and position are noted before the next step changes the frame. An earlier image that
  // came with an outline gets its position back after the reset; one without keeps what the reset
  // gives.
  const bool hasOutline = !image.GetOwnPaths().IsEmpty();
  const JOV_Point<double> position = image.GetPosition();
  isEarlier ? image.ResetOutline() : image.FitFrame(storedSize);
  if (hasOutline && isEarlier) image.SetPosition(position.x, position.y);
}

void JOV_VektDravo::WritePatternFill(const JOV_VektPatternFill& pattern, JOV_XmlWriter& writer) {
  const Picture::Ptr& picture = pattern.m_pPicture;
  WriteTiling(pattern, (writer << "<pattern_fill").Attribute("img_src2", pattern.m_pathSource));
  // A fill without a picture is written with a size of 1 by 1, the least that ReadSize accepts.
  writer.Attribute("img_w", picture ? picture->GetWidth() : 1)
      .Attribute("img_h", picture ? picture->GetHeight() : 1)
      .Attribute("img_dpix", pattern.m_nDpiX)
      .Attribute("img_dpiy", pattern.m_nDpiY);
  WriteNumbers(picture, context.pictures, writer);
  // Version 2 gets these two numbers even when they are 0; other versions only when one of them
  // isn't.
  if (GetVersion() == 2 || pattern.m_nDataId3 != 0 || pattern.m_nDataId4 != 0)
    writer.Attribute("img_data_id3", pattern.m_nDataId3)
        .Attribute("img_data_id4", pattern.m_nDataId4);
  WriteThumbnailSize(writer);
  if (!context.pictures) {
    WriteDataType(picture.get(), writer);
    if (picture) WriteData(*picture, writer);
  }
  writer << " />\n";
}

// Writes the decoded pixels instead of the picture's file. Reading depends on "img_src" to
// recognize this form and on "img_w", "img_h" and "img_d" to make sense of the bytes. Without a
// picture the image is empty.
void JOV_VektDravo::WritePatternFillLegacy(const JOV_VektPatternFill& pattern,
                                           JOV_XmlWriter& writer) {
  const JOV_Image image = pattern.m_pPicture ? pattern.m_pPicture->Decode() : JOV_Image();
  (writer << "<pattern_fill").Attribute("img_src", pattern.m_pathSource);
  WriteTiling(pattern, writer.Attribute("thumb_src", "").Attribute("img_src_tmp", ""));
  writer.Attribute("img_w", image.GetWidth()).Attribute("img_h", image.GetHeight());
  writer.Attribute("img_d", image.GetBitsPerPixel()).Attribute("img_rb", image.GetRowBytes());
  // Only a view of the image's memory, so the image must live until the attribute is written.
  const std::string_view pixels(reinterpret_cast<const char*>(image.GetData()), image.GetSize());
  writer.AttributeBase64("img_data", pixels) << " />\n";
}

void JOV_VektDravo::ReadPatternFill(JOV_VektPatternFill& pattern, const JOV_XmlNode& element) {
  const char* source = IsEarlierForm(element) ? "img_src" : "img_src2";
  pattern.m_pathSource = ReadPath(element, source, context.path);
  pattern.m_pPicture = ReadPicture(element);
  // Tries the paths in this order and stops loading once there is a picture. As with images, files
  // aren't searched when there is a table.
  for (const char* name : {"img_src_tmp", "img_srci", source})
    if (!pattern.m_pPicture && !context.pictures)
      pattern.m_pPicture = LoadPatternPicture(ReadPath(element, name, context.path));
  pattern.m_nDpiX = ReadResolution(element).x;
  pattern.m_nDpiY = ReadResolution(element).y;
  ReadWord(element, "src_type", kSourceTypes, pattern.m_nSourceType);
  element.GetAttribute("img_data_id3", pattern.m_nDataId3);
  element.GetAttribute("img_data_id4", pattern.m_nDataId4);
  element.GetAttribute("origin_x", pattern.m_fOriginX);
  element.GetAttribute("origin_y", pattern.m_fOriginY);
  element.GetAttribute("width", pattern.m_fWidth);
  element.GetAttribute("height", pattern.m_fHeight);
  element.GetAttribute("rotate", pattern.m_fRotate);
  element.GetAttribute("skew", pattern.m_fSkew);
  // Upper and lower case don't matter here, so "Row" is found as "row". The position in the table
  // becomes the type, and an unknown word leaves the pattern's own.
  for (size_t type = 0; type < std::size(kOffsetTypes); ++type)
    if (StringCompareNoCase(element.FindAttribute("offset_type"), kOffsetTypes[type]) == 0)
      pattern.m_nOffsetType = JOV_VektPatternFill::OffsetType(type);
  element.GetAttribute("offset", pattern.m_fOffset);
  element.GetAttribute("transform_sync", pattern.m_bTransformSync);
  element.GetAttribute("mirror_h", pattern.m_bMirrorH);
  element.GetAttribute("mirror_v", pattern.m_bMirrorV);
}
