#include "formats/postscript/dsc.h"

#include "formats/paint/function.h"
#include "formats/paint/literals.h"
#include "formats/postscript/scanner.h"
#include "foundation/number_text.h"
#include "foundation/string.h"

namespace {

using Text = std::string_view;

constexpr struct {
  const char* name;
  double width, height;
} kPapers[] = {{"11x17", 792, 1224}, {"A3", 842, 1190}, {"A4", 595, 842},      {"A5", 421, 595},
               {"B4", 709, 1002},    {"B5", 501, 709},  {"Ledger", 1224, 792}, {"Legal", 612, 1008},
               {"Letter", 612, 792}, {"Note", 612, 792}};

constexpr std::pair<Text, Text DscParser::*> kTexts[] = {
    {"%%Title", &DscParser::title},
    {"%%Creator", &DscParser::creator},
    {"%%CreationDate", &DscParser::creationDate},
    {"%%For", &DscParser::forWhom},
    {"%%Orientation", &DscParser::orientation},
    {"%%PageOrder", &DscParser::pageOrder}};

constexpr std::pair<Text, std::optional<DscParser::Box> DscParser::*> kBoxes[] = {
    {"%%BoundingBox", &DscParser::boundingBox},
    {"%%HiResBoundingBox", &DscParser::hiResBoundingBox},
    {"%%CropBox", &DscParser::cropBox}};

// In the order in which they come; pages lie between the last two.
constexpr struct {
  const char* name;
  Text begin, end;
  Text DscParser::*code;
} kSections[] = {{"comments", "%!", "%%EndComments", &DscParser::comments},
                 {"preview", "%%BeginPreview", "%%EndPreview", &DscParser::preview},
                 {"defaults", "%%BeginDefaults", "%%EndDefaults", &DscParser::defaults},
                 {"prolog", "%%BeginProlog", "%%EndProlog", &DscParser::prolog},
                 {"setup", "%%BeginSetup", "%%EndSetup", &DscParser::setup},
                 {"trailer", "%%Trailer", "%%EOF", &DscParser::trailer}};
constexpr size_t kProlog = 3, kSetup = 4, kTrailer = 5;

Text Part(Text file, uint64_t offset, uint64_t length) {
  return offset <= file.size() ? file.substr(offset, length) : Text();
}

uint32_t BigEndian(Text file, size_t at, int bytes) {
  return paint::ReadBits(file, 8 * at, 8 * bytes);
}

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

std::vector<double> TakeNumbers(Text& value, size_t most) {
  std::vector<double> numbers;
  double number = 0;
  for (size_t length = 0; numbers.size() < most && TextToDoubleC(value, number, &length);) {
    numbers.push_back(number);
    value.remove_prefix(length);
  }
  return numbers;
}

std::optional<DscParser::Box> ToBox(Text value) {
  const std::vector<double> n = TakeNumbers(value, 4);
  if (n.size() < 4) return {};
  return DscParser::Box{n[0], n[1], n[2], n[3]};
}

void ReadColours(DscParser& dsc, Text key, Text value) {
  const bool isDefined = key.ends_with("CustomColor");
  const std::vector<double> components = TakeNumbers(value, isDefined ? 4 : 0);
  for (std::string name; !(name = TakeItem(value)).empty() && name != "atend";) {
    constexpr size_t kMost = 1000;
    const auto known = std::ranges::find(dsc.colours, name, &DscParser::DscColour::name);
    if (known != dsc.colours.end() && isDefined) known->components = components;
    if (known == dsc.colours.end() && dsc.colours.size() < kMost)
      dsc.colours.push_back({name, components});
  }
}

// The first of two values holds, but the trailer has the last word.
void ReadHeaderValue(DscParser& dsc, Text key, Text value, bool bReplaces) {
  if (value == "(atend)" || value == "atend") return;
  for (const auto& [name, text] : kTexts)
    if (key == name && (bReplaces || (dsc.*text).empty())) dsc.*text = value;
  for (const auto& [name, box] : kBoxes)
    if (key == name && (bReplaces || !(dsc.*box))) dsc.*box = ToBox(value);
  if (key == "%%LanguageLevel")
    dsc.languageLevel = int(paint::Within(paint::NumberAt(TakeNumbers(value, 1), 0), 0, 3));
  if (key.ends_with("Plate") || key == "%%PlateFile") dsc.plates.push_back(value);
  if (key.ends_with("CustomColor") || key == "%%DocumentProcessColors" ||
      key == "%%DocumentCustomColors")
    ReadColours(dsc, key, value);
  if (key == "%%DocumentMedia" || key == "%%DocumentPaperSizes" || key == "%%PaperSize") {
    DscParser::DscMedia media{TakeItem(value), 595, 842};
    for (const auto& paper : kPapers)
      if (JOV_String(paper.name).EqualsText(media.name.c_str(), false))
        media = {media.name, paper.width, paper.height};
    if (const auto size = TakeNumbers(value, 2); size.size() == 2)
      media = {media.name, size[0], size[1]};
    dsc.media.push_back(media);
  }
}

void ReadPageValue(DscParser::DscPage& page, Text key, Text value) {
  if (key == "%%PageMedia") page.media = value;
  if (key == "%%PageOrientation") page.orientation = value;
  if (key == "%%PageBoundingBox") page.boundingBox = ToBox(value);
}

// Whatever looks like a comment in these is data.
void SkipData(Text key, Text value, Text& rest) {
  if (key == "%%BeginData" || key == "%%BeginBinary") {
    const size_t count =
        size_t(paint::Within(paint::NumberAt(TakeNumbers(value, 1), 0), 0, rest.size()));
    if (!value.ends_with("Lines")) return rest.remove_prefix(count);
    for (size_t i = 0; i < count; ++i) ps::TakeLine(rest);
  }
  for (int depth = key == "%%BeginDocument"; depth > 0 && !rest.empty();) {
    const Text line = ps::TakeLine(rest);
    depth += line.starts_with("%%BeginDocument") - line.starts_with("%%EndDocument");
  }
}

DscParser Read(Text rest, bool bHeaderOnly) {
  DscParser dsc;
  if (!rest.starts_with("%!PS-Adobe")) return dsc;
  dsc.isDsc = true;
  dsc.version = rest.substr(0, rest.find_first_of("\r\n"));
  dsc.isEps = dsc.version.find("EPSF-") != Text::npos;
  size_t section = 0;
  Text* code = &dsc.comments;
  Text lastKey;
  while (!rest.empty() && !(bHeaderOnly && section > 0)) {
    const char* start = rest.data();
    const Text line = ps::TakeLine(rest);
    const size_t colon = line.starts_with("%%+") ? 2 : std::min(line.find(':'), line.size());
    const Text key = lastKey = line.starts_with("%%+") ? lastKey : Trimmed(line.substr(0, colon));
    const Text value = Trimmed(Part(line, colon + 1, Text::npos));

    const size_t before = section;
    const bool isInHeader = section == 0 && !dsc.comments.ends_with("%%EndComments");
    if (section < kProlog && (!line.starts_with('%') || (section == 0 && !isInHeader)))
      section = kProlog;
    for (size_t i = before + 1; i < std::size(kSections); ++i)
      if (key == kSections[i].begin && (dsc.pages.empty() || i == kTrailer)) section = i;
    if (section != before) code = &(dsc.*kSections[section].code);
    if (key == "%%Page") {
      Text label = value;
      section = kSetup;
      dsc.trailer = {};  // one that came too early
      code = &dsc.pages.emplace_back(TakeItem(label)).code;
      start = rest.data();
    } else if (line.starts_with("%%") && (dsc.pages.empty() || section == kTrailer)) {
      ReadHeaderValue(dsc, key, value, section == kTrailer);
    } else if (line.starts_with("%%")) {
      ReadPageValue(dsc.pages.back(), key, value);
    }
    SkipData(key, value, rest);
    const char* const end =
        key == "%%EndComments" && section == 0 ? line.data() + line.size() : rest.data();
    *code = {code->data() ? code->data() : start, end};
    if (key == "%%EOF") break;
  }
  return dsc;
}

std::string Describe(const char* name, const std::vector<double>& numbers) {
  std::string line = name;
  for (const double number : numbers) line += " " + NumberToText(number);
  return line + "\n";
}

}  // namespace

Text FindPostScript(Text file) {
  if (file.starts_with("\xC5\xD0\xD3\xC6"))
    return Part(file, __builtin_bswap32(BigEndian(file, 4, 4)),
                __builtin_bswap32(BigEndian(file, 8, 4)));
  if (const uint32_t magic = BigEndian(file, 0, 4); magic == 0x51600 || magic == 0x51607)
    for (size_t i = 0; i < BigEndian(file, 24, 2); ++i)
      if (const size_t entry = 26 + 12 * i; BigEndian(file, entry, 4) == 1)
        return Part(file, BigEndian(file, entry + 4, 4), BigEndian(file, entry + 8, 4));
  if (file.starts_with('\0') && Part(file, 65, 4) == "EPSF")
    return Part(file, 128, BigEndian(file, 83, 4));
  if (file.starts_with("\x1B%-12345X"))
    while (!file.empty() && !file.starts_with('%')) ps::TakeLine(file);
  return Part(file, file.find_first_not_of("\x04 \r\n"), Text::npos);
}

DscParser ReadDsc(Text program) { return Read(program, false); }

DscParser ReadEpsHeaderComments(Text program) { return Read(program, true); }

std::string DscExtractPage(const DscParser& dsc, size_t ordinal) {
  if (ordinal < 1 || ordinal > dsc.pages.size()) return {};
  const auto& page =
      dsc.pages[dsc.pageOrder == "Descend" ? dsc.pages.size() - ordinal : ordinal - 1];
  std::string file = std::string(dsc.version) + "\r\n";
  file.append(dsc.defaults).append(dsc.prolog).append(dsc.setup);
  file.append("%%Page: " + page.label + " 1\r\n").append(page.code);
  for (Text rest = dsc.trailer; !rest.empty();)
    if (const Text line = ps::TakeLine(rest); !line.starts_with("%%Pages:"))
      file.append(line) += "\r\n";
  return file;
}

std::string DscWriteReport(const DscParser& dsc) {
  std::string report = "== DSC dump ==\n";
  report.append(dsc.isDsc ? "DSC " : "").append(dsc.isEps ? "EPSF " : "") += "\n";
  for (const auto& [name, text] : {std::pair("version ", dsc.version),
                                   {"title ", dsc.title},
                                   {"creator ", dsc.creator},
                                   {"date ", dsc.creationDate},
                                   {"for ", dsc.forWhom},
                                   {"page order ", dsc.pageOrder},
                                   {"page orientation ", dsc.orientation}})
    if (!text.empty()) report.append(name).append(text) += "\n";
  for (const auto& [name, box] : {std::pair("boundingbox", dsc.boundingBox),
                                  {"hiresboundingbox", dsc.hiResBoundingBox},
                                  {"cropbox", dsc.cropBox}})
    if (box) report += Describe(name, {box->left, box->top, box->right, box->bottom});
  report += Describe("language level", {double(dsc.languageLevel)});
  for (const auto& media : dsc.media)
    report += Describe(("media (" + media.name + ")").c_str(), {media.width, media.height});
  const auto range = [&](const std::string& name, Text code) {
    const double begin = code.empty() ? 0 : double(code.data() - dsc.version.data());
    report += Describe(name.c_str(), {begin, begin + double(code.size())});
  };
  for (const auto& section : kSections) range(section.name, dsc.*section.code);
  report += Describe("pages", {double(dsc.pages.size())});
  for (const auto& page : dsc.pages) range("page " + page.label, page.code);
  for (const Text plate : dsc.plates) report.append("plate ").append(plate) += "\n";
  for (const auto& [name, components] : dsc.colours)
    report += Describe(("colour " + name +
                        (components.size() == 4 ? " CMYK"
                         : components.empty()   ? ""
                                                : " RGB"))
                           .c_str(),
                       components);
  return report + "== END DSC dump ==\n";
}
