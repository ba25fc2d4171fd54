#include "formats/postscript/importer.h"

#include "formats/format_table.h"
#include "formats/postscript/dsc.h"
#include "formats/postscript/enclosed_drawing.h"
#include "formats/postscript/exporter.h"
#include "formats/postscript/operators.h"
#include "formats/postscript/scanner.h"
#include "formats/svg/svg_importer.h"

namespace {

using namespace ps;
using Text = std::string_view;

bool StartsWithAny(Text text, std::initializer_list<Text> starts) {
  return std::ranges::any_of(starts, [&](Text start) { return text.starts_with(start); });
}

/// "BeginRaster" of "%AI5_BeginRaster".
Text GetIllustratorWord(Text comment) {
  if (!comment.starts_with("%AI")) return {};
  const size_t mark = comment.find_first_not_of("0123456789", 3);
  return mark != Text::npos && comment[mark] == '_' ? comment.substr(mark + 1) : Text();
}

/// Runs a file section by section, as its comments divide it.
class DocumentRun {
 public:
  DocumentRun(VM& vm, Text program)
      : m_vm(vm), m_file(*vm.NewFile({.rest = program, .size = program.size()}).file) {
    vm.m_FileStack.push_back(&m_file);
  }

  /// False when damage has ended it, or the bytes have while something was open.
  bool Run() {
    while (!m_file.rest.empty()) {
      try {
        const size_t unknown = m_vm.m_nUnknownNames;
        RunNext();
        // The drawing needs what we lack, or what a failed prologue should have given.
        if (m_nPreparing == 0 && m_vm.m_nUnknownNames != unknown) m_vm.NoteGap(kGapParts);
      } catch (const Error&) {
        if (m_vm.m_bQuit) return true;
        if (m_nPreparing == 0 || !SkipPreparations()) return false;
      }
    }
    // Many whole files lack the comment that ends them.
    return m_file.isClosed ||
           (m_vm.m_GStateStack.size() == 1 && m_vm.m_DictStack.size() == VM::kPermanentDicts &&
            !std::ranges::count(m_vm.m_OperandStack, Object::kMark, &Object::type));
  }

 private:
  void RunNext() {
    Text comment;
    const std::optional<Object> object = NextObject(m_vm, m_file.rest, &comment);
    if (!comment.empty()) return HandleComment(comment);
    if (object) m_vm.ExecuteObject(*object);
    m_vm.m_bExit = false;
  }

  void FollowSections(Text comment) {
    if (StartsWithAny(comment, {"%%BeginProlog", "%%BeginResource", "%%BeginSetup",
                                "%%BeginPageSetup", "%%BeginDefaults"}))
      ++m_nPreparing;
    else if (StartsWithAny(comment, {"%%EndProlog", "%%EndSetup", "%%EndPageSetup", "%%Page:"}))
      m_nPreparing = 0;
    else if (StartsWithAny(comment, {"%%EndResource", "%%EndDefaults"}))
      m_nPreparing = std::max(m_nPreparing - 1, 0);
  }

  void HandleComment(Text comment) {
    const Text word = GetIllustratorWord(comment);
    if (m_nPreparing == 0) m_vDictsBefore = m_vm.m_DictStack;
    FollowSections(comment);
    if (comment.starts_with("%%BeginDocument")) {
      ++m_nDocuments;
    } else if (comment.starts_with("%%EndDocument")) {
      m_nDocuments = std::max(m_nDocuments - 1, 0);
    } else if (StartsWithAny(comment, {"%%Trailer", "%%EOF"}) && m_nDocuments == 0) {
      m_file.Close();
    } else if (comment.starts_with("%%BeginBinary")) {
      ReadOrphanedPicture();
    } else if (comment.starts_with("%ADOBeginClientInjection:")) {
      SkipPast([](Text line) { return line.starts_with("%ADOEndClientInjection:"); });
    } else if (StartsWithAny(word, {"BeginRaster", "Begin_NonPrinting", "BeginPalette"})) {
      if (word.starts_with("BeginRaster")) m_vm.NoteGap(kGapPictures);
      const std::string end = "End" + std::string(word.substr(5, 6));
      SkipPast([&](Text line) { return GetIllustratorWord(line).starts_with(end); });
    }
  }

  // Data that no procedure is there to read would run as a program.
  void ReadOrphanedPicture() {
    Text rest = m_file.rest;
    const Text reader = TakeLine(rest);
    if ((reader != "img" && reader != "beginimage") || m_vm.FindValue(m_vm.Name(reader))) return;
    const Text data = rest.substr(0, rest.find("%%EndBinary"));
    const size_t size = std::exchange(m_file.size, data.size());
    m_file.rest = data;
    try {
      PaintAnnouncedImage(m_vm);
    } catch (const Error&) {
      m_vm.NoteGap(kGapPictures);
    }
    m_file.size = size;
    m_file.rest = rest.substr(data.size());
  }

  // Most of a prologue is for printers, and the drawing may well do without. False if it never
  // ends.
  bool SkipPreparations() {
    SkipPast([this](Text line) {
      FollowSections(line);
      return m_nPreparing == 0;
    });
    m_vm.m_DictStack = m_vDictsBefore;
    return m_nPreparing == 0;
  }

  void SkipPast(const std::function<bool(Text)>& isLast) {
    while (!m_file.rest.empty() && !isLast(TakeLine(m_file.rest))) m_vm.Step();
  }

  VM& m_vm;
  File& m_file;
  int m_nPreparing = 0;  // open sections that only define things
  int m_nDocuments = 0;  // files placed in this one, which have ends of their own
  std::vector<Dict*> m_vDictsBefore;
};

// Only a drawing that is to be placed in others has one page for certain. What is read with the
// header holds only the first pages.
bool HasPages(const DscParser& header, Text program) {
  return !header.isEps && (header.pageCount != 1 || ReadDsc(program).pageCount != 1);
}

paint::Path ToPath(const DscParser::Box& box) {
  paint::Path path;
  path.AddRect(box.left, box.top, box.Width(), box.Height(), GState::GetDefaultMatrix());
  return path;
}

bool IsPostScript(Text bytes) { return FindPostScript(bytes).starts_with("%!"); }

const FileFormatRow kEps({.title = "EPS",
                          .extensions = {"eps", "ps"},
                          .hasSignature = IsPostScript,
                          .makeImporter = Make<JOV_VektObjectImporterPs>,
                          .makeExporter = Make<JOV_VektObjectExporterEps>,
                          .hasPages = true});
// The newer ones are PDF files, and are known by that format's signature.
const FileFormatRow kIllustrator({.title = "Illustrator",
                                  .extensions = {"ai"},
                                  .makeImporter = Make<JOV_VektObjectImporterPs>});

}  // namespace

int JOV_VektObjectImporterPs::CountPages(Text bytes) {
  const Text program = FindPostScript(bytes);
  if (!HasPages(ReadEpsHeaderComments(program), program)) return 1;
  ObjectBuilder builder;
  VM vm(builder);
  vm.m_bHasPages = true;
  vm.m_nWantedPage = INT_MAX;
  const bool isWhole = DocumentRun(vm, program).Run();
  return std::max(vm.m_nPage + !isWhole, 1);
}

ImportFailure JOV_VektObjectImporterPs::Read(Text bytes, const ImportOptions& options,
                                             ObjectBuilder& builder) {
  if (!IsPostScript(bytes)) return ImportFailure::kOtherFormat;
  const Text program = FindPostScript(bytes);
  if (const std::string svg = FindEnclosedDrawing(program); !svg.empty())
    return JOV_VektObjectImporterSvg().Read(svg, {.flags = options.flags & kClipToPage}, builder);
  VM vm(builder);
  const DscParser header = ReadEpsHeaderComments(program);
  vm.m_bHasPages = HasPages(header, program);
  vm.m_nWantedPage = options.page;
  if (header.boundingBox) vm.m_Page = ToPath(*header.boundingBox);
  builder.AddPage(vm.m_Page.GetBounds());
  // One that is only given at the end is too late for programs that ask for their page.
  if (const auto box = header.boundingBox ? std::nullopt : ReadDsc(program).boundingBox)
    builder.AddPage(ToPath(*box).GetBounds());
  if (!DocumentRun(vm, program).Run()) builder.NoteGap(kGapDamaged);
  return ImportFailure::kNone;
}
