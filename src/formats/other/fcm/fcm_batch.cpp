/*
 * Gathers the drawings to convert from a file, a folder or an unpacked archive into one list, then
 * imports each and exports it as an FCM file. A Run does the work of one Convert call. The list is
 * complete before the first conversion, so the progress callback can be given the count and the
 * order is settled before any output is named. The map of outputs belongs to the converter and
 * outlives the Run, so names stay taken from one call to the next. Unpacked folders stay until the
 * Run is destroyed, because the list holds paths into them.
 */
#include "formats/other/fcm/fcm_batch.h"

#include <algorithm>
#include <cstdlib>

#include "document/objects/group.h"
#include "formats/other/fcm/fcm_exporter.h"
#include "formats/svg/svg_importer.h"
#include "foundation/files/in_folder.h"
#include "foundation/files/zip_archive.h"

namespace {

enum BatchTexts : unsigned {
  kNoSvgText = 120010,
  kForeignArchiveText = 120011,
  kDamagedArchiveText = 120012,
  kNotWrittenText = 120013,
  kNothingFoundText = 120014,
};

/// Archives within each other. One could hold itself.
constexpr int kMostNested = 5;

// Only A to Z change, so the bytes of UTF-8 letters pass through as they are and the result
// doesn't depend on the locale.
std::string ToLower(std::string text) {
  for (char& c : text) c = c >= 'A' && c <= 'Z' ? char(c + 'a' - 'A') : c;
  return text;
}

// Of an entry only the part before its first slash counts. A name without a slash is tested whole,
// because find then gives npos.
bool IsOfDesignSite(const JOV_Path& archive, const std::vector<std::string>& entries) {
  const auto namesSite = [](const std::string& name) {
    return ToLower(name.substr(0, name.find('/'))).find("svgcuts") != name.npos;
  };
  return namesSite(archive.GetFileName()) || std::ranges::any_of(entries, namesSite);
}

}  // namespace

class JOV_VektBatchFcmConverter::Run {
 public:
  Run(JOV_VektBatchFcmConverter& converter, const JOV_VektBatchFcmOptions& options)
      : m_sources(converter.m_Sources), m_options(options) {}
  ~Run() {
    for (const JOV_Path& folder : m_vUnpacked) folder.DeleteFolder(true);
  }

  Report Convert(const JOV_Path& source) {
    if (source.FolderExists())
      AddFolder(source, {});
    else if (!AddFile(source, {}))
      Note(source.GetFileName(), JOV_String(kNoSvgText));
    // AddFolder doesn't complain about a folder without drawings, so that is told here, unless an
    // archive has already been noted as the reason.
    if (m_vInputs.empty() && m_report.vProblems.empty())
      Note(source.GetFileName(), JOV_String(kNothingFoundText));
    // Of drawings with equal names those in inner archives get the numbers.
    std::ranges::stable_partition(m_vInputs,
                                  [](const Input& input) { return input.place.archives < 2; });
    for (size_t index = 0; index < m_vInputs.size() && !IsCancelled(); ++index) {
      if (m_options.onFile) m_options.onFile(index, m_vInputs.size(), m_vInputs[index].file);
      ConvertFile(m_vInputs[index]);
    }
    return std::move(m_report);
  }

 private:
  struct Place {
    std::string folders;  // below what was given, each with its slash
    std::string archive;  // the lasting path of the one that it came out of
    int archives = 0;     // around it
  };
  struct Input {
    JOV_Path file;
    Place place;
  };

  /// The same in each run, also for what lies in an archive.
  static std::string GetLastingPath(const JOV_Path& file, const Place& place) {
    // With "/in/a.zip" given, the entry "small/b.svg" has the path "/in/a.zip/small/b.svg". The
    // scratch folder's random name would make it a new source each time, and MakeTarget would then
    // give it another number.
    return place.archives == 0 ? file.GetPathText()
                               : place.archive + '/' + place.folders + file.GetFileName();
  }

  bool IsCancelled() const { return m_options.import.cancel.IsCancelled(); }
  void Note(const std::string& name, const JOV_String& reason) {
    m_report.vProblems.push_back({name, reason});
  }

  void AddFolder(const JOV_Path& folder, const Place& place) {
    JOV_PathList children;
    folder.GetChildPaths(children);
    for (const JOV_Path& child : children) {
      // Links to folders could lead round and round; "._a.svg" is no drawing but a note about one.
      if (IsCancelled() || child.GetFileName().starts_with("._")) continue;
      // A file that AddFile refuses is passed over in silence here, unlike one that was given by
      // itself. Folders in an archive are entered even without the option for subfolders.
      if (!child.FolderExists())
        AddFile(child, place);
      else if ((m_options.bIncludeSubfolders || place.archives > 0) && !child.IsShortcut())
        AddFolder(child,
                  {place.folders + child.GetFileName() + '/', place.archive, place.archives});
    }
  }

  // False only means an extension that isn't handled. An archive that can't be used still gives
  // true, since AddArchive has noted the reason.
  bool AddFile(const JOV_Path& file, const Place& place) {
    const std::string extension = ToLower(file.GetExtension());
    if (extension == "svg" || extension == "svgz")
      m_vInputs.push_back({file, place});
    else if (extension == "zip")
      AddArchive(file, place);
    else
      return false;
    return true;
  }

  void AddArchive(const JOV_Path& archive, const Place& place) {
    const std::string name = place.folders + archive.GetFileName();
    const bool isGiven = place.archives == 0;
    if (isGiven) m_left = {};
    std::vector<std::string> entries;
    // The given archive has none around it and counts as 0, so five levels are opened and a sixth
    // is refused.
    if (place.archives == kMostNested || !ListZipEntries(archive, entries))
      return Note(name, JOV_String(kDamagedArchiveText));
    // What it holds is of the same site.
    if (isGiven && !IsOfDesignSite(archive, entries))
      return Note(name, JOV_String(kForeignArchiveText));
    // mkdtemp writes the chosen letters over the X's, so the path has to be a string of its own
    // that can be changed.
    std::string fresh = InFolder(m_options.pathScratch, "zip-XXXXXX").GetPathText();
    if (m_options.pathScratch.IsEmpty() || !mkdtemp(fresh.data()))
      return Note(name, JOV_String(kDamagedArchiveText));
    // Remembered before unpacking, so that the destructor also removes what a failed or cancelled
    // attempt leaves behind.
    m_vUnpacked.emplace_back(fresh);
    if (!UnzipArchive(archive, fresh, false, m_options.import.cancel, &m_left))
      return Note(name, JOV_String(kDamagedArchiveText));
    AddFolder(fresh, {place.folders, GetLastingPath(archive, place), place.archives + 1});
  }

  // Without mirroring, "x/a.svg" takes "a.fcm" and "y/A.svg" then finds that name taken and gets
  // "A 2.fcm". Converting "x/a.svg" again finds its own entry and replaces its own output.
  JOV_Path MakeTarget(const Input& input) {
    const std::string& folders = input.place.folders;
    JOV_Path folder = m_options.pathOutput;
    if (m_options.bMirrorFolders)
      for (size_t at = 0, end; (end = folders.find('/', at)) != std::string::npos; at = end + 1) {
        // Folders are made from the outside in: "x/y/" gives x and then y within it. The text ends
        // with a slash, so no last name is left over.
        folder = InFolder(folder, folders.substr(at, end - at));
        folder.CreateFolder();
      }
    const std::string source = GetLastingPath(input.file, input.place);
    const std::string stem = input.file.GetFileName(JOV_Path::kWithoutExtension);
    for (int number = 1;; ++number) {
      const JOV_Path target =
          InFolder(folder, stem + (number > 1 ? ' ' + std::to_string(number) : "") + ".fcm");
      // try_emplace leaves an existing entry alone and returns it, so this one call both reserves
      // a free name and tells whose a taken one is.
      if (m_sources.try_emplace(ToLower(target.GetPathText()), source).first->second == source)
        return target;
    }
  }

  void ConvertFile(const Input& input) {
    const std::string name = input.place.folders + input.file.GetFileName();
    const ImportResult result = JOV_VektObjectImporterSvg().Import(input.file, m_options.import);
    // An import that isn't whole may still have an object. It is noted here and then converted as
    // far as it goes.
    if ((!result.IsWhole() || result.notes) && !IsCancelled()) Note(name, result.GetMessage());
    if (!result.object) return;
    const JOV_Point<double> size = result.object->GetSize();
    JOV_VektObjectGroup page;
    // The exporter makes a piece of each child of the page, so the drawing's objects go into one
    // group within it.
    page.AddChild(std::make_unique<JOV_VektObjectGroup>())->TakeChildrenOf(*result.object);
    // The page tells which mat is needed; nothing is to be cropped.
    unsigned warning = 0;
    JOV_VektExportOptions options{.fPageWidth = size.x,
                                  .fPageHeight = size.y,
                                  .rcCutArea = {{-1, -1, size.x + 1, size.y + 1}}};
    options.pWarning = &warning;
    if (JOV_VektObjectExporterFcm().ExportObjects(page, MakeTarget(input), options))
      ++m_report.nWritten;
    else
      warning = kNotWrittenText;
    // A file can be written and still have a warning, such as a design beyond the mat; it is then
    // both counted and noted. A failed export replaces the warning, so there is one note from here
    // at most.
    if (warning) Note(name, JOV_String(warning));
  }

  std::map<std::string, std::string>& m_sources;
  const JOV_VektBatchFcmOptions& m_options;
  std::vector<Input> m_vInputs;
  std::vector<JOV_Path> m_vUnpacked;
  ZipAllowance m_left;  // of the given archive, with those in it
  Report m_report;
};

JOV_VektBatchFcmConverter::Report JOV_VektBatchFcmConverter::Convert(
    const JOV_Path& source, const JOV_VektBatchFcmOptions& options) {
  return Run(*this, options).Convert(source);
}
