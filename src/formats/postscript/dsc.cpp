/*
 * Finds the PostScript program inside whatever wraps it, and uses the structure that DscScanner
 * reads from its comments to cut out single pages or to write a report. ReadDsc and
 * ReadEpsHeaderComments differ just in how far they feed the scanner. All ranges count from the
 * start of the whole file, wrapper included, so DscExtractPage must get the same bytes that were
 * read.
 */
#include "formats/postscript/dsc.h"

#include "formats/paint/function.h"
#include "formats/postscript/dsc_scanner.h"
#include "formats/postscript/scanner.h"
#include "foundation/string.h"

namespace {

using Text = std::string_view;

constexpr size_t kPiece = 4096;

uint32_t BigEndian(Text file, size_t at, int bytes = 4) {
  return paint::ReadBits(file, 8 * at, 8 * bytes);
}

// Files give a start and a length, while DscRange holds the end: (65, 4) is 65 to 69.
DscRange From(size_t offset, size_t length) { return {offset, offset + length}; }

// Feeding in pieces lets a reader of the header stop early, though the piece in which the header
// ends is still scanned whole. Finish must follow in either case, since it handles a last line
// without an end and completes the sections.
DscParser Read(Text file, bool bHeaderOnly) {
  DscScanner scanner;
  // What an answer does depends on the question. Cancel keeps a page that is out of sequence and
  // accepts an early trailer, while OK ignores an early %%EOF and lets a page in the trailer count
  // as a page.
  scanner.m_OnQuery = [](DscScanner::Question question, Text) {
    // Drawing programs put much of their own behind the trailer.
    return question == DscScanner::kPageOutOfSequence || question == DscScanner::kEarlyTrailer
               ? DscScanner::kCancel
               : DscScanner::kOk;
  };
  // With the limit known, the scanner can tell how far a trailer or %%EOF is from the end.
  scanner.SetDataLimit(file.size());
  for (size_t at = 0; at < file.size() && !(bHeaderOnly && scanner.IsPastHeader()); at += kPiece)
    scanner.Feed(file.substr(at, kPiece));
  return scanner.Finish();
}

/// Lines of a name and its values; one without values is left out.
struct Report {
  void Add(const std::string& name, const std::string& value) {
    if (!value.empty()) text += name + " " + value + "\n";
  }
  void Add(const std::string& name, const std::optional<DscParser::Box>& box,
           const char* format = "%.0f") {
    // As top is the smaller y, this is the order of the comment itself: left, lower, right and
    // upper edge.
    if (box) Add(name, Join({box->left, box->top, box->right, box->bottom}, format));
  }
  void AddMedia(const DscParser& dsc) {
    for (size_t index = 0; const auto& [name, width, height, weight, colour, type] : dsc.media)
      Add("media " + std::to_string(index++),
          "  (" + name + ") " + Join({width, height, weight}) + " (" + colour + ") (" + type + ")");
  }
  void AddPageValues(const std::string& start, const DscParser::DscPage& page) {
    Add(start + "page boundingbox", page.boundingBox);
    Add(start + "page media", page.media);
    Add(start + "page orientation", page.orientation);
    Add(start + "viewing orientation", Join(page.viewingOrientation, "%f"));
    Add(start + "pagecropbox", page.cropBox, "%f");
  }
  // No numbers give an empty text, which makes Add leave out the line.
  static std::string Join(const std::vector<double>& numbers, const char* format = "%g") {
    std::string all;
    for (const double number : numbers)
      all += (all.empty() ? "" : " ") + FormatString(format, number).Std();
    return all;
  }
  static std::string Ends(DscRange range) {
    return std::to_string(range.begin) + " " + std::to_string(range.end);
  }
  // Start and length instead of start and end: 128 to 628 gives "128 500".
  static std::string Part(DscRange range) { return Ends({range.begin, range.end - range.begin}); }

  std::string text;
};

void AddKinds(Report& report, const DscParser& dsc) {
  const DscWrapper& wrapper = dsc.wrapper;
  const bool isDos = wrapper.kind == wrapper.kDosEps, isMac = wrapper.kind == wrapper.kMacBinary;
  for (const auto& [isSo, kind] : {std::pair(dsc.isDsc, "DSC "),
                                   {dsc.isEps, "EPSF "},
                                   {isDos, "DOSEPS "},
                                   {isMac, "MacBinary "},
                                   {dsc.isPdf, "PDF "},
                                   {wrapper.hasPjl, "PJL "},
                                   {wrapper.hasCtrlD, "CTRLD "},
                                   {!dsc.plates.empty(), "DCS2.0 "}})
    if (isSo) report.text += kind;
  report.text += "\n";
  const std::string program = "ps=" + Report::Part(wrapper.program);
  if (isDos)
    report.Add("doseps:", program + "  wmf=" + Report::Part(wrapper.metafile) +
                              "  tiff=" + Report::Part(wrapper.tiff));
  if (isMac) report.Add("macbin", program + "  resource=" + Report::Part(wrapper.resources));
  // The first that fits wins, so a file with both a metafile and a TIFF reports the metafile.
  // Without a preview the text is empty and the line is left out.
  report.Add("preview type", !wrapper.metafile.IsEmpty()             ? "Windows MetaFile"
                             : !wrapper.tiff.IsEmpty()               ? "TIFF"
                             : isMac                                 ? "Mac PICT"
                             : !dsc.sections[dsc.kPreview].IsEmpty() ? "Interchange"
                                                                     : "");
}

}  // namespace

DscWrapper DscWrapper::Find(Text head) {
  DscWrapper wrapper;
  // The DOS header has three pairs of offset and length, for the program, the metafile and the
  // TIFF. They are stored low byte first, so what BigEndian reads has to be swapped.
  if (head.starts_with("\xC5\xD0\xD3\xC6")) {
    const auto part = [head](size_t at) {
      return From(__builtin_bswap32(BigEndian(head, at)),
                  __builtin_bswap32(BigEndian(head, at + 4)));
    };
    return {kDosEps, part(4), part(12), part(20)};
  }
  // AppleSingle and AppleDouble: a count at byte 24, then from byte 26 on entries of 12 bytes with
  // id, offset and length. The second entry is thus at 38. Id 1 is the data fork, which holds the
  // program, and 2 the resource fork.
  if (const uint32_t magic = BigEndian(head, 0); magic == 0x51600 || magic == 0x51607) {
    wrapper.kind = kMacBinary;
    for (size_t i = 0; i < BigEndian(head, 24, 2); ++i) {
      const size_t entry = 26 + 12 * i;
      const DscRange fork = From(BigEndian(head, entry + 4), BigEndian(head, entry + 8));
      if (BigEndian(head, entry) == 1) wrapper.program = fork;
      if (BigEndian(head, entry) == 2) wrapper.resources = fork;
    }
    return wrapper;
  }
  // MacBinary: the file type is at byte 65 and the data fork starts behind a header of 128 bytes.
  // The resource fork begins at the next multiple of 128: 1000 bytes of data end at 1128, so it
  // starts at 1152.
  if (head.starts_with('\0') && From(65, 4).In(head) == "EPSF") {
    const DscRange data = From(128, BigEndian(head, 83));
    return {.kind = kMacBinary,
            .program = data,
            .resources = From((data.end + 127) / 128 * 128, BigEndian(head, 87))};
  }
  Text rest = head;
  wrapper.hasCtrlD = head.starts_with('\x04');
  wrapper.hasPjl = head.substr(wrapper.hasCtrlD).starts_with("\x1B%-12345X");
  while (wrapper.hasPjl && !rest.empty() && !rest.starts_with('%')) ps::TakeLine(rest);
  // The sizes differ by what the printer commands took up. If nothing but blanks is left, the
  // start becomes npos and the program an empty range.
  wrapper.program.begin = head.find_first_not_of("\x04 \r\n", head.size() - rest.size());
  return wrapper;
}

Text FindPostScript(Text file) { return DscWrapper::Find(file).program.In(file); }

DscParser ReadDsc(Text file) { return Read(file, false); }

DscParser ReadEpsHeaderComments(Text file) { return Read(file, true); }

// Puts together the first line, the defaults, prolog and setup, the page and the trailer. The
// other header comments stay behind, since they describe the whole document.
std::string DscExtractPage(const DscParser& dsc, Text file, size_t ordinal) {
  if (ordinal < 1 || ordinal > dsc.pages.size()) return {};
  // The ordinal counts in reading order. Of 5 pages in descending order, page 1 is the last in the
  // file, at index 4.
  const auto& page =
      dsc.pages[dsc.pageOrder == "Descend" ? dsc.pages.size() - ordinal : ordinal - 1];
  Text code = page.range.In(file);
  if (!dsc.plates.empty()) return std::string(code);  // each is a whole file
  std::string result = dsc.version + "\r\n";
  for (const int section : {dsc.kDefaults, dsc.kProlog, dsc.kSetup})
    result += dsc.sections[section].In(file);
  // The page range starts with its own %%Page line, which is replaced by one with the same label
  // and ordinal 1.
  ps::TakeLine(code);
  result.append("%%Page: " + page.label + " 1\r\n").append(code);
  // A page count in the trailer would be that of the whole document, so it is dropped. Taking the
  // trailer line by line also gives all its lines the same ending.
  for (Text rest = dsc.sections[dsc.kTrailer].In(file); !rest.empty();)
    if (const Text line = ps::TakeLine(rest); !line.starts_with("%%Pages:"))
      result.append(line) += "\r\n";
  return result;
}

std::string DscWriteReport(const DscParser& dsc) {
  Report report{"== DSC dump ==\n"};
  AddKinds(report, dsc);
  report.Add("version", dsc.version);
  report.Add("title", dsc.title);
  report.Add("creator", dsc.creator);
  report.Add("date", dsc.creationDate);
  report.Add("for", dsc.forWhom);
  report.Add("boundingbox", dsc.boundingBox);
  report.Add("hiresboundingbox", dsc.hiResBoundingBox, "%f");
  report.Add("cropbox", dsc.cropBox, "%f");
  report.Add("language level", std::to_string(dsc.languageLevel));
  report.Add("document data", dsc.documentData);
  report.Add("page order", dsc.pageOrder);
  report.Add("page orientation", dsc.orientation);
  report.AddMedia(dsc);
  report.AddPageValues("default ", dsc.defaults);
  // The names must follow the order of DscParser::Section, as the index runs along with them.
  // Pages and trailer are added separately below.
  for (size_t index = 0; const char* name : {"comments", "preview", "defaults", "prolog", "setup"})
    report.Add(name, Report::Ends(dsc.sections[index++]));
  report.Add("pages", std::to_string(dsc.pages.size()));
  for (const auto& page : dsc.pages) {
    report.Add("page " + page.label + " " + std::to_string(page.ordinal), Report::Ends(page.range));
    report.AddPageValues("  ", page);
  }
  report.Add("trailer", Report::Ends(dsc.sections[dsc.kTrailer]));
  report.Add("separations", std::to_string(dsc.plates.size()));
  // A plate without a range is in another file, so its location and name are shown instead of
  // bytes.
  for (const auto& [colour, type, location, fileName, range] : dsc.plates)
    report.Add("plate " + colour + " " + type,
               range.IsEmpty() ? location + " " + fileName : Report::Ends(range));
  report.Add("colours", std::to_string(dsc.colours.size()));
  // The count of components tells the colour model; a colour that the file just names is listed
  // without one.
  for (const auto& [name, components] : dsc.colours)
    report.Add("colour", name +
                             (components.empty()       ? ""
                              : components.size() == 4 ? " CMYK "
                                                       : " RGB ") +
                             Report::Join(components));
  report.AddMedia(dsc);
  return report.text + "== END DSC dump ==\n";
}
