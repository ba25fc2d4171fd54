/*
 * Reads the structuring comments of a PostScript file that arrives in pieces. Feed holds back
 * unfinished lines, has Recognise find the program once, and passes each line to ScanLine, which
 * keeps track of the section and hands comments to ScanComment. That looks the key up in kRows and
 * enters a section, skips data or lets the row's reader store a value in m_dsc. Doubtful cases go
 * to the caller through Ask, whose answer may end the scan. Finish comes last and turns the
 * positions noted on the way into complete ranges.
 */
#include "formats/postscript/dsc_scanner.h"

#include "formats/paint/literals.h"
#include "formats/paint/value.h"
#include "formats/postscript/scanner.h"
#include "foundation/number_text.h"
#include "foundation/string.h"

namespace {

using Text = std::string_view;
using Dsc = DscParser;

// Longer lines are cut at the first limit and merely asked about at the second; the third keeps a
// broken file from growing the lists without end.
constexpr size_t kLongestLine = 4096, kLongestGoodLine = 255, kLongestList = 1000;
// These codes link kRows to the functions below. Takes relies on header comments being below 300,
// and ScanComment on the blocks having consecutive codes from kFirstBlock on, begin before end.
constexpr int kEndComments = 202, kFirstBlock = 503, kEndSetup = 602, kPage = 700, kTrailer = 800,
              kEndOfFile = 900;
// In the order of their codes: 503 and 504 are Font, 505 and 506 Feature, and so on.
constexpr const char* kBlocks[] = {"Font", "Feature", "Resource", "ProcSet"};

constexpr struct {
  const char* name;
  double width, height;
} kPapers[] = {{"11x17", 792, 1224}, {"A3", 842, 1190}, {"A4", 595, 842},      {"A5", 421, 595},
               {"B4", 709, 1002},    {"B5", 501, 709},  {"Ledger", 1224, 792}, {"Legal", 612, 1008},
               {"Letter", 612, 792}, {"Note", 612, 792}};

/// The one that a comment begins; kSections for any other comment.
int GetSection(int code) {
  // One entry for each section, in the order of the enum: 301 is at index 1, kPreview. A code that
  // isn't found gives the length, 7, which is kSections, so the two must grow together.
  constexpr int kBeginnings[] = {DscScanner::kVersion, 301, 401, 501, 601, kPage, kTrailer};
  return int(std::ranges::find(kBeginnings, code) - kBeginnings);
}

/// The one that a comment ends, likewise.
int GetEndedSection(int code) {
  // Pages and trailer have no end here, so the length is 5, which would mean kPages. A code that
  // isn't found therefore has to be mapped to kSections.
  constexpr int kEnds[] = {kEndComments, 302, 402, 502, kEndSetup};
  const int* found = std::ranges::find(kEnds, code);
  return found == std::end(kEnds) ? Dsc::kSections : int(found - kEnds);
}

// In a text of nothing but blanks the second search gives npos, and adding 1 makes that 0, so the
// result is empty.
Text Trimmed(Text text) {
  text.remove_prefix(std::min(text.find_first_not_of(" \t"), text.size()));
  return text.substr(0, text.find_last_not_of(" \t") + 1);
}

// A word, or a text in parentheses.
std::string TakeItem(Text& value) {
  value = Trimmed(value);
  if (value.starts_with('(')) return paint::TakeString(value).value_or("");
  const Text word = value.substr(0, value.find_first_of(" \t"));
  value.remove_prefix(word.size());
  return std::string(word);
}

// Stops at the first item that isn't a number and leaves it in the value: of "595 842 80 (White)",
// the text in parentheses remains for TakeItem.
paint::Numbers TakeNumbers(Text& value, size_t most) {
  paint::Numbers numbers;
  double number = 0;
  for (size_t length = 0; numbers.size() < most && TextToDoubleC(value, number, &length);) {
    numbers.push_back(number);
    value.remove_prefix(length);
  }
  return numbers;
}

// The range is enforced before the cast, which is undefined for negative or huge numbers. It also
// keeps an offset plus a count from wrapping around.
size_t TakeCount(Text& value) {
  return size_t(paint::Within(paint::NumberAt(TakeNumbers(value, 1), 0), 0, 1e15));
}

// Fewer than four numbers give no box at all rather than a partial one.
std::optional<Dsc::Box> ToBox(Text value) {
  const paint::Numbers n = TakeNumbers(value, 4);
  if (n.size() < 4) return {};
  return Dsc::Box{n[0], n[1], n[2], n[3]};
}

/// Null when it is new and there are too many.
template <class Entry>
Entry* FindOrAdd(std::vector<Entry>& list, const std::string& name) {
  // Case doesn't matter in names. The pointer leads into the vector and holds just until the next
  // entry is added.
  for (Entry& entry : list)
    if (StringCompareNoCase(entry.name, name) == 0) return &entry;
  return list.size() < kLongestList ? &list.emplace_back(name) : nullptr;
}

// Known measures are filled in just when the entry is new, so naming a medium again keeps what the
// file said about it. An unknown name keeps the defaults of DscMedia.
Dsc::DscMedia* AddMedia(Dsc& dsc, const std::string& name) {
  const size_t before = dsc.media.size();
  Dsc::DscMedia* media = FindOrAdd(dsc.media, name);
  for (const auto& paper : kPapers)
    if (dsc.media.size() > before && StringCompareNoCase(paper.name, name) == 0)
      *media = {name, paper.width, paper.height};
  return media;
}

}  // namespace

// What the readers of one comment get to work with. It refers to the scanner and to local texts of
// ScanComment, so it must not be kept.
struct DscScanner::Comment {
  DscScanner& scanner;
  const Row& row;
  Text line, key;
  // Mutable because the readers use it up item by item.
  mutable Text value;
  Dsc& dsc = scanner.m_dsc;
  // Before the first page, values go to the defaults. BeginPage enters the section and adds a page
  // together, so there is a last page whenever the section is kPages.
  Dsc::DscPage& page = scanner.m_nSection == Dsc::kPages ? dsc.pages.back() : dsc.defaults;

  template <std::string Dsc::*member>
  static void ReadText(const Comment& c) {
    // A value that merely starts with a parenthesis, such as "(Draft) letter", is kept as it
    // stands.
    const bool isQuoted = c.value.starts_with('(') && c.value.ends_with(')');
    c.dsc.*member = isQuoted ? TakeItem(c.value) : std::string(c.value);
  }

  static void ReadLevel(const Comment& c) {
    const size_t level = TakeCount(c.value);
    c.dsc.languageLevel = level <= 3 ? int(level) : 0;
  }

  static void ReadMedia(const Comment& c) {
    Dsc::DscMedia* media = AddMedia(c.dsc, TakeItem(c.value));
    // Braces are evaluated from left to right, so the first item is the colour and the second the
    // type. With fewer than three numbers, the measures from AddMedia stay.
    if (const paint::Numbers n = TakeNumbers(c.value, 3); media && n.size() == 3)
      *media = {media->name, n[0], n[1], n[2], TakeItem(c.value), TakeItem(c.value)};
  }

  static void ReadPaperSizes(const Comment& c) {
    for (std::string name; !(name = TakeItem(c.value)).empty();) AddMedia(c.dsc, name);
  }

  // Older files list one property of all their media in a comment.
  static void ReadPaperProperties(const Comment& c) {
    // The position belongs to the scanner, so a %%+ line goes on where the last one stopped. The
    // media must have been listed before: weights "80 120" go to the first and the second of them.
    for (size_t& at = c.scanner.m_nListed; at < c.dsc.media.size() && !c.value.empty(); ++at) {
      Dsc::DscMedia& media = c.dsc.media[at];
      const std::string item = TakeItem(c.value);
      if (c.key.ends_with("Forms")) media.type = item;
      if (c.key.ends_with("Colors")) media.colour = item;
      if (c.key.ends_with("Weights")) TextToDoubleC(item, media.weight);
    }
  }

  // The name also joins the document's media, so a medium that just a page mentions is listed too.
  static void ReadPageMedia(const Comment& c) { AddMedia(c.dsc, c.page.media = TakeItem(c.value)); }

  static void ReadColours(const Comment& c) {
    constexpr Text kInks[] = {"Cyan", "Magenta", "Yellow", "Black", "Red", "Green", "Blue"};
    // Comments that end in CustomColor put the components before the name; the others list names
    // alone.
    const paint::Numbers given = TakeNumbers(c.value, c.key.ends_with("CustomColor") ? 4 : 0);
    for (std::string name; !(name = TakeItem(c.value)).empty();) {
      Dsc::DscColour* colour = FindOrAdd(c.dsc.colours, name);
      const size_t ink = size_t(std::ranges::find(kInks, name) - kInks);
      if (colour && !given.empty()) colour->components = given;
      // Components that are already known stay. A name that isn't among the inks stays without
      // any.
      if (!colour || !colour->components.empty() || ink == std::size(kInks)) continue;
      // The first four inks are CMYK and the rest RGB. Magenta, at 1, becomes 0 1 0 0; Green, at
      // 5, has three components and 5 % 4 = 1, so it becomes 0 1 0.
      colour->components.resize(ink < 4 ? 4 : 3);
      colour->components[ink % 4] = 1;
    }
  }

  static void ReadPlate(const Comment& c) {
    if (c.dsc.plates.size() == kLongestList) return;
    Dsc::DscPlate& plate = c.dsc.plates.emplace_back();
    // PlateFile names colour and type in its value. In the other comments the key holds the
    // colour, as in CyanPlate, and the type is EPS.
    const bool isGeneral = c.key == "PlateFile";
    plate.colour = isGeneral ? TakeItem(c.value) : c.key.substr(0, c.key.find("Plate"));
    plate.type = isGeneral ? TakeItem(c.value) : "EPS";
    c.value = Trimmed(c.value);
    if (!c.value.starts_with('#')) {
      plate.location = isGeneral ? TakeItem(c.value) : "Local";
      plate.fileName = Trimmed(c.value);
      return;
    }
    c.value.remove_prefix(1);
    // An offset and a length: "#1000 500" is 1000 to 1500.
    plate.range.begin = TakeCount(c.value);
    plate.range.end = plate.range.begin + TakeCount(c.value);
    // The scan stops before the earliest plate, whose own comments would otherwise be taken for
    // those of the main file.
    c.scanner.m_nLimit = std::min(c.scanner.m_nLimit, plate.range.begin);
  }
};

struct DscScanner::Row {
  Text key;
  int code;
  void (*read)(const Comment& c) = nullptr;
  bool isList = false;  // more than one may add to it
};

// Rows are found by their exact key, so their order is free. One without a reader still counts as
// known: its value is dropped, but nobody is told about it.
const DscScanner::Row DscScanner::kRows[] = {
    {"BeginComments", 201},
    {"EndComments", kEndComments},
    {"Pages", 203, [](const Comment& c) { c.dsc.pageCount = long(TakeCount(c.value)); }},
    {"Creator", 204, Comment::ReadText<&Dsc::creator>},
    {"CreationDate", 205, Comment::ReadText<&Dsc::creationDate>},
    {"Title", 206, Comment::ReadText<&Dsc::title>},
    {"For", 207, Comment::ReadText<&Dsc::forWhom>},
    {"LanguageLevel", 208, Comment::ReadLevel},
    {"BoundingBox", 209, [](const Comment& c) { c.dsc.boundingBox = c.scanner.ReadWholeBox(c.value); }},
    {"Orientation", 210, Comment::ReadText<&Dsc::orientation>},
    {"PageOrder", 211, Comment::ReadText<&Dsc::pageOrder>},
    {"DocumentMedia", 212, Comment::ReadMedia, true},
    {"DocumentPaperSizes", 213, Comment::ReadPaperSizes, true},
    {"DocumentPaperForms", 214, Comment::ReadPaperProperties, true},
    {"DocumentPaperColors", 215, Comment::ReadPaperProperties, true},
    {"DocumentPaperWeights", 216, Comment::ReadPaperProperties, true},
    {"DocumentData", 217, Comment::ReadText<&Dsc::documentData>},
    {"Requirements", 218},
    {"DocumentNeededFonts", 219},
    {"DocumentSuppliedFonts", 220},
    {"HiResBoundingBox", 221, [](const Comment& c) { c.dsc.hiResBoundingBox = ToBox(c.value); }},
    {"CropBox", 222, [](const Comment& c) { c.dsc.cropBox = ToBox(c.value); }},
    {"PlateFile", 223, Comment::ReadPlate, true},
    {"CyanPlate", 223, Comment::ReadPlate, true},
    {"MagentaPlate", 223, Comment::ReadPlate, true},
    {"YellowPlate", 223, Comment::ReadPlate, true},
    {"BlackPlate", 223, Comment::ReadPlate, true},
    {"DocumentProcessColors", 224, Comment::ReadColours, true},
    {"DocumentCustomColors", 225, Comment::ReadColours, true},
    {"CMYKCustomColor", 226, Comment::ReadColours, true},
    {"RGBCustomColor", 227, Comment::ReadColours, true},
    {"BeginPreview", 301},
    {"EndPreview", 302},
    {"BeginDefaults", 401},
    {"EndDefaults", 402},
    {"BeginProlog", 501},
    {"EndProlog", 502},
    {"BeginFont", kFirstBlock},
    {"EndFont", 504},
    {"BeginFeature", 505},
    {"EndFeature", 506},
    {"BeginResource", 507},
    {"EndResource", 508},
    {"BeginProcSet", 509},
    {"EndProcSet", 510},
    {"BeginSetup", 601},
    {"EndSetup", kEndSetup},
    {"Feature", 603},
    {"PaperColor", 604},
    {"PaperForm", 605},
    {"PaperWeight", 606},
    {"PaperSize", 607, Comment::ReadPageMedia},
    {"Page", kPage},
    {"PageTrailer", 701},
    {"BeginPageSetup", 702},
    {"EndPageSetup", 703},
    {"PageMedia", 704, Comment::ReadPageMedia},
    {"PageOrientation", 705, [](const Comment& c) { c.page.orientation = c.value; }},
    {"PageBoundingBox", 706, [](const Comment& c) { c.page.boundingBox = c.scanner.ReadWholeBox(c.value); }},
    {"IncludeFont", 707},
    {"ViewingOrientation", 708, [](const Comment& c) {
       // The test counts as 0 or 1 and so removes the bracket if there is one.
       c.value.remove_prefix(c.value.starts_with('['));
       c.page.viewingOrientation = TakeNumbers(c.value, 4);
     }},
    {"PageCropBox", 709, [](const Comment& c) { c.page.cropBox = ToBox(c.value); }},
    {"Trailer", kTrailer},
    {"EOF", kEndOfFile}};

// Without a callback every question is answered with cancel. Stop ends the whole scan, except for
// a long line.
DscScanner::Answer DscScanner::Ask(Question question, Text line) {
  const Answer answer = m_OnQuery ? m_OnQuery(question, line) : kCancel;
  m_bStopped |= answer == kStop && question != kLongLine;
  return answer;
}

void DscScanner::Tell(const std::string& message) const {
  if (m_OnMessage) m_OnMessage(message);
}

void DscScanner::TellUnknown(Text line) const {
  if (!m_OnMessage) return;
  // Once a section is over, the next one is named: after %%EndProlog it says "pre-Setup". Pages
  // and trailer are not marked as over, so the index stays within the names.
  Tell(std::string("Unknown in ") + (m_bIsSectionOver ? "pre-" : "") +
       Dsc::kSectionNames[m_nSection + m_bIsSectionOver] + " section at line " +
       std::to_string(m_nLine) + ":\n  " + std::string(line.substr(0, kLongestGoodLine - 1)) +
       "\n");
}

// Lines

int DscScanner::Feed(Text piece) {
  // An empty piece means the end of the file. The answer is the code of the last comment that was
  // read, or one that says there is none yet or that the scan has stopped.
  if (m_bStopped) return kNotDsc;
  if (!m_bEnded) m_sHeld += piece;
  if (!m_bRecognised && !Recognise(piece.empty())) return kNoComment;
  // The positions in the file of the held bytes. m_nOffset moves on in the loop while this stays,
  // so their difference is the place in m_sHeld.
  const DscRange held{m_nOffset, m_nOffset + m_sHeld.size()};
  while (!m_bEnded && !m_bStopped) {
    // Data to skip may reach beyond what is held. The offset then goes to the end, the buffer is
    // emptied below, and the next piece goes on skipping.
    m_nOffset = std::clamp(m_nSkippedTo, m_nOffset, held.end);
    const size_t end = std::clamp(m_nLimit, m_nOffset, held.end);
    const Text next =
        Text(m_sHeld).substr(m_nOffset - held.begin, std::min(end - m_nOffset, kLongestLine));
    Text rest = next;
    const Text line = ps::TakeLine(rest);
    // A line feed may yet follow a carriage return.
    const bool isWhole = !rest.empty() || next.ends_with('\n') || next.ends_with('\x1A') ||
                         next.size() == kLongestLine;
    // An unfinished line waits for the next piece, unless the input or the limit ends here and
    // nothing more can follow.
    if (next.empty() || !(isWhole || piece.empty() || end == m_nLimit)) break;
    // The range includes the line's end, so successive lines leave no gaps.
    const DscRange place{m_nOffset, m_nOffset + next.size() - rest.size()};
    m_nOffset = place.end;
    ScanLine(line, place);
  }
  m_sHeld.erase(0, m_nOffset - held.begin);
  m_bEnded |= piece.empty() || m_nOffset >= m_nLimit;
  return m_bStopped ? kNotDsc : m_nCode;
}

bool DscScanner::Recognise(bool bAtEnd) {
  // A wrapper is recognised by bytes near the start, so enough of them must be there first. A file
  // that starts with a percent sign has none and need not wait.
  if (!bAtEnd && !m_sHeld.starts_with('%') && m_sHeld.size() < kLongestLine) return false;
  m_dsc.wrapper = DscWrapper::Find(m_sHeld);
  // The wrapper is passed over like data to skip, so the first line scanned is that of the
  // program. The limit below keeps previews behind it out of the scan.
  m_nSkippedTo = m_dsc.wrapper.program.begin;
  m_nLimit = std::min(m_nLimit, m_dsc.wrapper.program.end);
  return m_bRecognised = true;
}

void DscScanner::ScanLine(Text line, DscRange place) {
  // The first line decides: unless it claims to follow the conventions, the scan stops and just
  // isPdf may have been set.
  if (++m_nLine == 1) {
    m_dsc.isPdf = line.starts_with("%PDF-");
    m_dsc.isDsc = line.starts_with("%!PS-Adobe");
    if ((m_bStopped = !m_dsc.isDsc)) return;
    m_dsc.version = line;
    m_dsc.isEps = line.find("EPSF-") != Text::npos;
    m_dsc.sections[Dsc::kComments].begin = place.begin;
    m_nCode = kVersion;
  } else if (!SkipsData(line)) {
    // Asked once for a file, however many such lines it has.
    if (line.size() > kLongestGoodLine && !std::exchange(m_bHasLongLine, true))
      Ask(kLongLine, line);
    // The header ends at a line that isn't a comment, or at a percent sign with nothing or a space
    // behind it. The length is tested first, as line[1] needs two characters. Previews and
    // defaults go on until a line without a percent sign.
    const bool endsHeader = line.size() < 2 || line[0] != '%' || line[1] == ' ';
    if (m_nSection == Dsc::kComments ? endsHeader
                                     : m_nSection < Dsc::kProlog && !line.starts_with('%'))
      Enter(Dsc::kProlog, place.begin);
    if (line.starts_with("%%")) ScanComment(line, place);
  }
  // Comes after the comment was handled, so a line that begins a section or page belongs to the
  // new one. Skipped lines count as well.
  m_dsc.sections[m_nSection].end = place.end;
}

// Whatever looks like a comment in these is data.
bool DscScanner::SkipsData(Text line) {
  if (m_nSkippedLines > 0) return --m_nSkippedLines, true;
  if (m_nDocuments == 0) return false;
  // Documents may be nested, so their depth is counted. The line that brings it to 0 still belongs
  // to the document and is skipped.
  m_nDocuments += line.starts_with("%%BeginDocument") - line.starts_with("%%EndDocument");
  return true;
}

void DscScanner::ScanComment(Text line, DscRange place) {
  // A %%+ line continues the last comment, whose key is kept for that in m_sLastKey. Any other
  // comment sets a new key and starts the count of listed media again.
  const bool goesOn = line.starts_with("%%+");
  const size_t colon = goesOn ? 2 : std::min(line.find(':'), line.size());
  if (!goesOn) m_sLastKey = Trimmed(line.substr(2, colon - 2)), m_nListed = 0;
  const Text key = m_sLastKey;
  Text value = Trimmed(line.substr(std::min(colon + 1, line.size())));
  const Row* row = std::ranges::find(kRows, key, &Row::key);
  m_nCode = row == std::end(kRows) ? kUnknown : row->code;

  // The prolog may start without being announced: with %%BeginFont in the header, for example, or
  // with any comment after the end of an earlier section. Comments that begin a section themselves
  // are left to the code below.
  const bool isOver = m_bIsSectionOver || (m_nSection == Dsc::kComments &&
                                           key.starts_with("Begin") && key != "BeginComments");
  // A continued comment carries the code of the first line but must not begin its section or page
  // again.
  const int section = goesOn ? Dsc::kSections : GetSection(m_nCode);
  if (m_nSection < Dsc::kProlog && isOver && section == Dsc::kSections)
    Enter(Dsc::kProlog, place.begin);
  if (IsMisplaced(m_nCode, line, place.end)) return;

  if (section == Dsc::kPages) {
    BeginPage(line, value, place.begin);
  } else if (section != Dsc::kSections) {
    // Sections go forward only, so %%BeginSetup within a page changes nothing.
    if (section > m_nSection) Enter(section, place.begin);
  } else if (m_nCode == kEndOfFile) {
    m_bEnded = true;
  } else if (GetEndedSection(m_nCode) == m_nSection) {
    m_bIsSectionOver = true;
    if (m_nCode == kEndSetup) m_nSetupEnd = place.end;
    CheckBlocks();
  } else if (const size_t block = size_t(m_nCode - kFirstBlock); block < 2 * std::size(kBlocks)) {
    // Even numbers begin a block and odd ones end it: %%EndResource, 508, is block 5 and takes one
    // from count 2. Codes below the first block wrap around to huge numbers and don't get here.
    m_OpenBlocks[block / 2] += block % 2 ? -1 : 1;
  } else if (key == "BeginData" || key == "BeginBinary") {
    // The count is of lines or of bytes, the latter from behind this line. With a count of 0
    // nothing is skipped, and the data is scanned like anything else.
    const size_t count = TakeCount(value);
    if (count == 0) Ask(kDataWithoutCount, line);
    if (value.ends_with("Lines"))
      m_nSkippedLines = count;
    else
      m_nSkippedTo = place.end + count;
  } else if (key == "BeginDocument") {
    m_nDocuments = 1;
  } else if (m_nCode != kUnknown) {
    const Comment comment{*this, *row, line, key, value};
    // Takes goes last because it asks questions and notes the value as given, which must not
    // happen for a comment without a reader.
    if (row->read && (!goesOn || row->isList) && Takes(comment)) row->read(comment);
  } else if (key != "EndData" && key != "EndBinary") {
    TellUnknown(line);
  }
}

// Sections

// Files that are placed in others without being announced bring such comments along.
bool DscScanner::IsMisplaced(int code, Text line, size_t end) {
  constexpr size_t kLongestTrailer = 32768, kMostAfterEnd = 100;
  // Nothing is left when the limit is unknown, so an early trailer or end then raises no question.
  const size_t left = m_nLimit == Text::npos ? 0 : m_nLimit - std::min(end, m_nLimit);
  if (code == kTrailer) return left > kLongestTrailer && Ask(kEarlyTrailer, line) == kOk;
  if (code == kEndOfFile) return left > kMostAfterEnd && Ask(kEarlyEnd, line) == kOk;
  // Here OK means the opposite of the lines above: the page counts, and BeginPage discards the
  // trailer.
  if (code == kPage) return m_nSection == Dsc::kTrailer && Ask(kPageInTrailer, line) != kOk;
  if (m_nSection == Dsc::kPages && GetSection(code) < Dsc::kPages) Ask(kSectionInPage, line);
  return false;
}

void DscScanner::CheckBlocks() {
  // The counts go back to 0, so an open block is reported once and not again in later sections.
  for (size_t i = 0; i < std::size(kBlocks); ++i)
    if (std::exchange(m_OpenBlocks[i], 0) != 0)
      Ask(kUnbalancedBlock, std::string("%%Begin") + kBlocks[i] + ": / %%End" + kBlocks[i]);
}

void DscScanner::Enter(int section, size_t begin) {
  CheckBlocks();
  // Every section, and every page, may give its values anew.
  m_Given.clear();
  m_bIsSectionOver = false;
  // A section that is entered again keeps its first start. For pages this means that of the first
  // page.
  if (m_dsc.sections[section].IsEmpty()) m_dsc.sections[section].begin = begin;
  m_nSection = section;
}

void DscScanner::BeginPage(Text line, Text value, size_t begin) {
  // The label is taken before the ordinal. The range is empty for now; JoinSections sets its end.
  const Dsc::DscPage page{TakeItem(value), long(TakeCount(value)), {begin, begin}};
  // The sequence goes on from the last ordinal as written, so after a page 5 the next should be 6,
  // however many came before.
  const long expected = m_dsc.pages.empty() ? 1 : m_dsc.pages.back().ordinal + 1;
  if ((page.label.empty() || page.ordinal != expected) && Ask(kPageOutOfSequence, line) == kOk)
    return;
  if (m_nSection == Dsc::kTrailer) {
    Tell("Ignoring earlier misplaced trailer\nand extending last page to start of trailer\n");
    // The trailer is emptied, so JoinSections gives its lines to the page before.
    m_dsc.sections[Dsc::kTrailer] = {};
  }
  Enter(Dsc::kPages, begin);
  m_dsc.pages.push_back(page);
}

// Values

// The first of two holds, but the trailer has the last word.
bool DscScanner::Takes(const Comment& comment) {
  const int code = comment.row.code;
  const bool isOfHeader = code < 300;
  if (comment.value == "atend") Ask(kBareAtEnd, comment.line);
  if (comment.value == "atend" || comment.value == "(atend)") {
    // Notes the promise, so that the value in the trailer is taken without a question.
    if (m_nSection == Dsc::kComments) m_Deferred.insert(code);
    if (m_nSection != Dsc::kComments && m_nSection != Dsc::kTrailer) TellUnknown(comment.line);
    return false;
  }
  if (m_nSection == Dsc::kTrailer)
    return isOfHeader &&
           (m_Deferred.contains(code) || Ask(kUnannouncedValue, comment.line) != kStop);
  if (isOfHeader && m_nSection != Dsc::kComments) return false;
  // For values that aren't lists, insert tells whether this is the first in the section. Enter
  // clears the set.
  if (comment.row.isList || m_Given.insert(code).second) return true;
  return Ask(kSecondValue, comment.line), false;
}

std::optional<Dsc::Box> DscScanner::ReadWholeBox(Text value) {
  const std::optional<Dsc::Box> box = ToBox(value);
  if (!box) return {};
  // Rounded outwards, so nothing drawn is cut off: 10.4 20 100.2 200 becomes 10 20 101 200. Unless
  // the question is answered with OK, a box with fractions is dropped.
  const Dsc::Box whole{std::floor(box->left), std::floor(box->top), std::ceil(box->right),
                       std::ceil(box->bottom)};
  if (whole != *box && Ask(kRealBoundingBox, value) != kOk) return {};
  return whole;
}

// The end

DscParser DscScanner::Finish() {
  // The empty piece releases a last line that has no end.
  Feed({});
  if (!m_dsc.isDsc) return m_dsc;
  m_dsc.sections[m_nSection].end = m_nOffset;
  if (m_nSetupEnd > 0 && !m_dsc.pages.empty() && m_nSetupEnd != m_dsc.pages[0].range.begin)
    Tell("Warning: code included between setup and first page\n");
  // Must come before the plates are added, as it sets the end of every page in the list and would
  // overwrite their ranges. The count of pages below leaves plates out for the same reason of
  // order.
  JoinSections();
  const long found = std::ssize(m_dsc.pages);
  // A single page in a file that announces none is accepted without a question.
  if (found != m_dsc.pageCount &&
      ((found == 1 && m_dsc.pageCount == 0) || Ask(kWrongPageCount) == kOk))
    m_dsc.pageCount = found;
  if (m_dsc.isEps && !m_dsc.boundingBox) m_dsc.isEps = Ask(kEpsWithoutBox) == kOk;
  if (m_dsc.isEps && found > 1) m_dsc.isEps = Ask(kEpsWithManyPages) == kOk;
  if (!m_dsc.plates.empty()) AddPlatePages();
  // With one medium the choice is clear; with several the first is taken if the answer is OK.
  if (m_dsc.defaults.media.empty() && !m_dsc.media.empty() &&
      (m_dsc.media.size() == 1 || Ask(kNoDefaultMedia) == kOk))
    m_dsc.defaults.media = m_dsc.media[0].name;
  for (size_t i = 0; i < m_dsc.pages.size(); ++i)
    if (m_dsc.pages[i].label.empty()) m_dsc.pages[i].label = std::to_string(i + 1);
  return m_dsc;
}

void DscScanner::JoinSections() {
  DscRange* last = nullptr;
  for (DscRange& section : m_dsc.sections) {
    if (section.IsEmpty()) continue;
    // Whatever lies between two sections goes to the earlier one. Empty sections are passed over.
    if (last) last->end = section.begin;
    last = &section;
  }
  // Read after the loop, which may have moved it to the start of the trailer. From the last page
  // back, each ends where the next begins: pages at 100 and 300 in a section up to 500 become 100
  // to 300 and 300 to 500.
  size_t end = m_dsc.sections[Dsc::kPages].end;
  for (auto page = m_dsc.pages.rbegin(); page != m_dsc.pages.rend(); ++page)
    page->range.end = std::exchange(end, page->range.begin);
}

// The first page shows all inks together, and each further one is the plate of one.
void DscScanner::AddPlatePages() {
  std::vector<Dsc::DscPage>& pages = m_dsc.pages;
  if (pages.empty()) pages.emplace_back();
  // A main file with at most one page is shown whole, header included; several pages are kept as
  // they are.
  if (pages.size() == 1)
    pages[0] = {"Composite", 1, {m_dsc.sections[Dsc::kComments].begin, m_nOffset}};
  // Plates in other files are added just when they are local EPS files. Their range is empty, and
  // the page serves as a place for them.
  for (const Dsc::DscPlate& plate : m_dsc.plates)
    if (!plate.range.IsEmpty() || (plate.location == "Local" && plate.type.starts_with("EPS")))
      pages.push_back({plate.colour, std::ssize(pages) + 1, plate.range});
}
