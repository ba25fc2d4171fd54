/*
 * Turns files of the library into entries and gets from an entry what is to be shown or placed:
 * thumbnail, date, file and instructions. Describe makes one entry for a file, or one for each
 * item of a bundle, with the item's index in `member`. The later calls keep no contents; they read
 * the file again through path and member. Which way a file is read depends mostly on its
 * extension.
 */
#include "library/data/entry.h"

#include "document/drawing/thumbnails.h"
#include "formats/format_table.h"
#include "formats/other/content/content_file.h"
#include "foundation/binary/checksum.h"
#include "foundation/files/in_folder.h"
#include "graphics/gfx_context2d.h"
#include "imaging/media_importer.h"
#include "imaging/png_image.h"
#include "project/project_entry.h"
#include "project/project_file.h"

namespace {

using Entry = JOV_VektFileEntry;

std::string GetSmallExtension(std::string_view name) {
  const size_t dot = name.rfind('.');
  JOV_String extension(dot == name.npos ? "" : name.substr(dot + 1));
  extension.MakeLower();
  return extension.Std();
}

bool IsContentFile(std::string_view name) { return GetSmallExtension(name).starts_with("vekt"); }

// A format without an importer doesn't count, even if it lists the extension. The comparison is
// exact, so the extension has to come in lower case.
bool IsImported(std::string_view extension, FileFormat::Kind kind) {
  return std::ranges::any_of(FileFormatRow::GetAll(), [&](const FileFormat& format) {
    return format.kind == kind && format.makeImporter &&
           std::ranges::count(format.extensions, extension);
  });
}

// An empty title in the header leaves the one made from the file name. The keywords are replaced,
// not added to, and end up as one text with spaces between them.
void TakeHeader(Entry& entry, const JOV_VektDigiFile& file) {
  if (!file.header.strTitle.IsEmpty()) entry.title = file.header.strTitle.Std();
  entry.designId = file.nDesignId;
  entry.keywords = file.header.strArtist.Std() + ' ' + file.header.strCategory.Std();
  for (const auto* list : {&file.header.keywords, &file.keywords})
    for (const JOV_String& keyword : list->vKeywords) entry.keywords += ' ' + keyword.Std();
}

std::optional<std::string> ReadBytes(const Entry& entry) {
  if (!entry.IsInBundle()) return JOV_Path(entry.path).ReadFile();
  JOV_VektDigiBundle bundle;
  // The bundle may have changed since it was described, so the index is checked against what it
  // holds now.
  if (!bundle.Read(entry.path) || size_t(entry.member) >= bundle.GetItems().size()) return {};
  return bundle.GetItems()[size_t(entry.member)];
}

bool LoadDescriptions(const Entry& entry, JOV_VektDigiFile& file) {
  return file.LoadMemory(ReadBytes(entry).value_or(""), file.kDescriptions) == ImportFailure::kNone;
}

JOV_Image DrawFile(const JOV_Path& path, const Cancel& cancel) {
  constexpr double kSize = Entry::kThumbnailSize, kMargin = 3;
  const ImportResult result = ImportFile(path, {.cancel = cancel});
  JOV_GfxContext2d context;
  if (!result.object || !context.Create(Entry::kThumbnailSize, Entry::kThumbnailSize)) return {};
  DrawFileInRect(*result.object, context, {kMargin, kMargin, kSize - kMargin, kSize - kMargin});
  return context.CreateImage();
}

}  // namespace

bool IsLibraryFile(LibraryKind kind, std::string_view name) {
  const std::string extension = GetSmallExtension(name);
  // Bundles count as patterns and as templates, since the name doesn't tell what is inside.
  const bool isBundle = extension == JOV_VektDigiBundle::kExtension;
  switch (kind) {
    case LibraryKind::kDesigns:
      return IsImported(extension, FileFormat::kDrawing);
    case LibraryKind::kProjects:
      return FindProjectVersion(name);
    case LibraryKind::kPatterns:
      return isBundle || extension == "vektpat" || IsImported(extension, FileFormat::kPicture);
    case LibraryKind::kTemplates:
      return isBundle || extension == "vektmat" || extension == "svg";
  }
  return false;
}

std::vector<Entry::Ptr> JOV_VektFileEntry::Describe(const std::string& path,
                                                    const FileStamp& stamp) {
  Entry entry{.path = path, .stamp = stamp};
  entry.title =
      JOV_String(JOV_Path(path).GetFileName(JOV_Path::kWithoutExtension)).CreateValidUtf8Copy();
  // "rose_border.svg" gets the title "rose border".
  std::ranges::replace(entry.title, '_', ' ');
  std::vector<Ptr> entries;
  if (IsContentFile(path)) {
    JOV_VektDigiFile file;
    JOV_VektDigiBundle bundle;
    // Tried as a single file first. If that succeeds the bundle stays empty, the loop below does
    // nothing, and the one entry is added at the end.
    if (file.LoadFile(path, file.kHeaderOnly) == ImportFailure::kNone)
      TakeHeader(entry, file);
    else
      bundle.Read(path);
    for (const std::string& item : bundle.GetItems()) {
      Entry member = entry;
      // The number of entries so far is the item's index, because every item adds one. Skipping an
      // item here would make ReadBytes fetch the wrong one for those after it.
      member.member = std::ssize(entries);
      file.LoadMemory(item, file.kHeaderOnly);
      TakeHeader(member, file);
      entries.push_back(std::make_shared<Entry>(std::move(member)));
    }
  } else if (FindProjectVersion(path)) {
    if (JOV_VektFileEntryDravo project(path); project.ReadNotes()) {
      // The project's own title takes over, and the one from the file name lives on as keywords.
      entry.keywords = std::exchange(entry.title, project.GetTitle().Std());
      entry.designId = uint32_t(project.GetProjectId());
    }
  }
  // Reached with nothing in the list by single files, projects, pictures and bundles without
  // items, so the answer has at least one entry.
  if (entries.empty()) entries.push_back(std::make_shared<Entry>(std::move(entry)));
  return entries;
}

std::string JOV_VektFileEntry::GetDateText() const {
  JOV_Date date;
  // The stamp counts nanoseconds, and a time_t seconds: 86'400'000'000'000 becomes 86'400.
  date.SetFromTimeT(stamp.time / 1'000'000'000);
  return FormatString("%04d-%02d-%02d", date.GetYear(), date.GetMonth(), date.GetDay()).Std();
}

std::string JOV_VektFileEntry::MakeThumbnail(const Cancel& cancel) const {
  JOV_Image image;
  if (IsContentFile(path)) {
    JOV_VektDigiFile file;
    if (!LoadDescriptions(*this, file)) return "";
    // A stored thumbnail is handed out as it is, without scaling. Just a pattern that has none
    // goes on to be drawn from its picture; other kinds answer with the empty bytes.
    if (!file.GetThumbnail().bytes.empty() || file.nKind != file.kPattern)
      return file.GetThumbnail().bytes;
    // The first load took in the descriptions alone, so the pattern's data needs a second one.
    file.LoadMemory(ReadBytes(*this).value_or(""), file.kLoadContents);
    LoadPictureData(file.pattern.data, image, 32);
  } else if (FindProjectVersion(path)) {
    ReadProjectPreview(path, image);
  } else if (IsImported(GetSmallExtension(path), FileFormat::kPicture)) {
    LoadPictureFile(path, image, 32);
  } else {
    image = DrawFile(path, cancel);
  }
  // Larger pictures are scaled down, while smaller ones keep their size.
  if (std::max(image.GetWidth(), image.GetHeight()) > kThumbnailSize)
    image.Resize(kThumbnailSize, kThumbnailSize, true);
  return image.IsEmpty() ? "" : JOV_ImagePng::WritePngMemory(image);
}

JOV_Path JOV_VektFileEntry::GetFile(const JOV_Path& scratchFolder) const {
  if (!IsInBundle()) return path;
  const auto bytes = ReadBytes(*this);
  JOV_VektDigiFile file;
  if (!bytes || scratchFolder.IsEmpty()) return {};
  // Loaded for the extension that the unpacked file gets below.
  file.LoadMemory(*bytes, file.kHeaderOnly);
  // What is placed is called after its file, and the title comes from outside.
  std::string name = title.substr(0, 100);
  // A slash would make the name a path into another folder: "A/B" becomes "A-B".
  std::ranges::replace(name, '/', '-');
  // The folder's name comes from the entry's key, so items with the same title don't meet in one
  // folder, and the same entry finds its folder again.
  const JOV_Path folder = InFolder(scratchFolder, "bundle" + Sha256Hex(GetKey()).substr(0, 16));
  const JOV_Path unpacked = InFolder(folder, name + file.GetExtension());
  return folder.CreateFolder() && unpacked.WriteFile(*bytes, true) ? unpacked : JOV_Path();
}

// True is no promise: ExtractInstructions still answers false for a content file that holds none.
bool JOV_VektFileEntry::CanHaveInstructions() const {
  return FindProjectVersion(path) || IsContentFile(path);
}

bool JOV_VektFileEntry::ExtractInstructions(const JOV_Path& folder) const {
  if (FindProjectVersion(path)) {
    JOV_VektFileEntryDravo project(path);
    // The notes are read first, and if that fails nothing is extracted.
    return project.ReadNotes() && project.ReadProjectInfo(folder);
  }
  JOV_VektDigiFile file;
  return IsContentFile(path) && LoadDescriptions(*this, file) &&
         !file.instructions.vFiles.empty() && file.instructions.ExtractFiles(folder);
}
