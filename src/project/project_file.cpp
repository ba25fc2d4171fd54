/*
 * Finds the version of a project file, writes and reads whole documents through that version's
 * format, and takes single facts from a file's head. Reading goes from Read through ReadMemory to
 * Parse, which tries formats until one accepts the text. LimitOutput then bounds what the result
 * may cost, and Insert or Restore carries it into the caller's document where a flag asks for
 * that. Reader and writer leave their result in m_nError, which each way out has to set.
 */
#include "project/project_file.h"

#include <algorithm>

#include "document/current_cutter.h"
#include "document/data.h"
#include "document/output/output_weight.h"
#include "document/pages/page.h"
#include "foundation/limits.h"
#include "foundation/xml/xml_reader.h"
#include "foundation/xml/xml_stream_reader.h"
#include "foundation/xml/xml_writer.h"
#include "imaging/png_image.h"

namespace {

/// Only read. Its elements are those of version 5.
class JOV_VektDravoV6 : public JOV_VektDravoV5 {
  bool Read(JOV_VektData& data, const JOV_XmlNode& file) override {
    // Parse fills the context before it calls Read, so this outranks the caller's flag.
    context.convertScores = true;
    return JOV_VektDravoV5::Read(data, file);
  }
  bool KnowsTool(int) const override { return true; }
};

// Version 6 leaves isWritten false, so saving under one of its extensions ends with
// kProjectNoWriter.
const ProjectVersionRow kVersions{{.number = ProjectVersion::kCurrent,
                                   .extensions = {kProjectExtension, "dravo5", "osp5", "oss5",
                                                  "pyr", "vnm", "create", "twl", "spl5", "vstate"},
                                   .make = Make<JOV_VektDravoV5>,
                                   .isWritten = true},
                                  {.number = 6,
                                   .extensions = {"mlu6", "dravo6", "osp6", "oss6", "spl6"},
                                   .make = Make<JOV_VektDravoV6>}};

bool HasExtension(const JOV_Path& path, std::string_view extension) {
  return StringCompareNoCase(path.GetExtension(), extension) == 0;
}

// Joining moves the objects of the first page into the current page; otherwise all pages are
// appended, after a lone empty page has been removed. From a file "Card" the page "Front" arrives
// as "Front (Card)".
void Insert(JOV_VektData& read, JOV_VektData& data, const JOV_Path& path, bool bReplaceEmptyPage) {
  const std::string suffix = " (" + path.GetFileName(JOV_Path::kWithoutExtension) + ")";
  for (const auto& page : read.GetPages()) page->SetName(page->GetName().Std() + suffix);
  JOV_VektPage* current = data.GetCurrentPage();
  const bool joins = current && !bReplaceEmptyPage;
  if (joins)
    current->GetRoot().TakeChildrenOf(read.GetPage(0)->GetRoot());
  else if (data.GetPageCount() == 1 && current->IsEmpty())
    data.SetPages({});
  // When joining, page 0 has already given its objects away, so copying starts at page 1.
  for (int i = joins ? 1 : 0; i < read.GetPageCount(); ++i)
    data.AppendPage(read.GetPage(i)->Clone());
}

void Restore(const JOV_VektData& read, JOV_VektData& data, int currentPage) {
  // Pages are matched by id and cloned, as the document they come from ends with ReadMemory.
  for (const auto& page : read.GetPages()) data.ReplacePage(page->Clone(), page->GetPageId());
  data.SetCurrentPageIndex(currentPage);
  data.SetToolState(read.GetToolData().tool);
}

/// What a page's objects would make beyond all measure is taken from them, and they count as
/// damaged. Their outlines stay.
void LimitOutput(JOV_VektData& data, uint64_t fileSize, JOV_VektDravoContext& context) {
  const uint64_t steps = limits::Budget::ForFile(0).steps;
  for (const auto& page : data.GetPages()) {
    // Each page starts with the full allowance, so a heavy page takes nothing from the next.
    int64_t left = GetWeightAllowed(fileSize);
    page->GetRoot().VisitLeaves([&](JOV_VektObject& leaf) {
      // A plain leaf is charged but loses nothing itself. It can still use up what the leaves
      // after it would need.
      if (!leaf.GetAttachment() && !leaf.GetDashSettings()) {
        left -= WeighOutput(leaf);
        return;
      }
      // Steps are counted for each, as a project may have any number of sound ones.
      const bool fits = left >= 0 && limits::Run({.steps = steps}, [&] {
                                       left -= WeighOutput(leaf);
                                     }) == limits::Outcome::kDone;
      limits::Check(0);
      // With 100 allowed, a leaf of 60 leaves 40 and stays whole; the next, of 50, brings it to
      // -10 and is stripped. Below zero nothing more is weighed for this test, so each later leaf
      // with an attachment or dashes on the page is stripped too.
      if (fits && left >= 0) return;
      leaf.SetAttachment(nullptr);
      leaf.SetDashSettings(nullptr);
      WeighOutput(leaf);
      ++context.damagedObjects;
    });
  }
}

/// The first element of that name before the body.
const XmlStartTag* FindHeadElement(JOV_XmlReaderSAX& reader, const JOV_Path& path,
                                   std::string_view name) {
  if (!reader.Open(path)) return nullptr;
  const XmlStartTag* element = reader.NextElement();
  // Stopping at "pages" spares reading all the objects when the head lacks the element.
  while (element && element->name != name && element->name != "pages")
    element = reader.NextElement();
  return element && element->name == name ? element : nullptr;
}

}  // namespace

const ProjectVersion* FindProjectVersion(const JOV_Path& path) {
  // Case is ignored, so "MLU5" finds the current version as well.
  for (const ProjectVersion& version : ProjectVersionRow::GetAll())
    for (const std::string_view extension : version.extensions)
      if (HasExtension(path, extension)) return &version;
  return nullptr;
}

bool IsSavedInPlace(const JOV_Path& path) {
  const ProjectVersion* version = FindProjectVersion(path);
  // These two extensions belong to the current version's row and can be written, so the number
  // alone would let them through.
  return version && version->number == ProjectVersion::kCurrent && !HasExtension(path, "spl5") &&
         !HasExtension(path, "vstate");
}

bool JOV_VektDravoWriter::Write(const JOV_Path& path, const JOV_VektData& data, unsigned flags) {
  // Stores the error and answers whether there is none, so that each return leaves GetError up to
  // date.
  const auto end = [this](ProjectError error) { return (m_nError = error) == kProjectOk; };
  const ProjectVersion* version = FindProjectVersion(path);
  if (!version || !version->isWritten) return end(kProjectNoWriter);
  const std::unique_ptr<JOV_VektDravo> format = version->make();
  format->context.path = path;
  format->context.linkPictures = flags & kWriteLinkedImages;
  if (const CurrentCutter* cutter = GetCurrentCutter())
    format->context.cutter = {cutter->GetCompanyName(), cutter->GetModelName(), cutter->HasMarks()};
  JOV_XmlWriter writer;
  if (!writer.Open(path)) return end(kProjectNotWritten);
  if (!format->Write(data, flags, writer)) return end(kProjectTooDeep);
  bool isWritten = false;
  // The work has to be done when finish returns, since isWritten is read right after it. If finish
  // never calls it, the result is kProjectNotWritten.
  finish([&] { isWritten = writer.Close(); });
  return end(isWritten ? kProjectOk : kProjectNotWritten);
}

bool JOV_VektDravoReader::Read(const JOV_Path& path, JOV_VektData& data, unsigned flags) {
  // An unreadable file goes on as an empty text, and Parse names the error.
  return ReadMemory(path.ReadFile().value_or(""), path, data, flags);
}

bool JOV_VektDravoReader::ReadMemory(std::string_view text, const JOV_Path& path,
                                     JOV_VektData& data, unsigned flags) {
  m_Context = {};
  // Appending drops the other flags but kReadScoresAsCuts: 0x13 becomes 0x10, so nothing is
  // inserted. Below, inserting in turn outranks a snapshot.
  if (flags & kReadAppend) flags &= kReadScoresAsCuts;
  const bool inserts = flags & kReadInsert, restores = !inserts && (flags & kReadUndoSnapshot);
  JOV_VektData read;
  // Restore copies the tool state back from this document, so it starts with the caller's;
  // otherwise a snapshot that leaves the tool alone would reset it.
  read.SetToolState(data.GetToolData().tool);
  // Inserting and restoring parse into the local document and touch the caller's only after
  // success. Without them the formats read straight into data.
  JOV_VektData& target = inserts || restores ? read : data;

  limits::Budget budget = limits::Budget::ForFile(text.size());
  budget.seconds = HUGE_VAL;
  // Starts as exceeded, because m_nError may still be kProjectOk from an earlier call: a run that
  // never does its work must not pass for a success.
  limits::Outcome outcome = limits::Outcome::kExceeded;
  std::unique_ptr<JOV_VektDravo> format;
  run([&] {
    outcome = limits::Run(budget, [&] {
      format = Parse(text, path, target, flags);
      if (format && !restores) LimitOutput(target, text.size(), format->context);
    });
  });
  // Outranks what Parse has set: a text that parsed well and ran out of budget in LimitOutput
  // still ends here.
  if (outcome != limits::Outcome::kDone) m_nError = kProjectTooLarge;
  if (m_nError != kProjectOk) return false;

  // Insert relies on page 0 when it joins, so a project without pages gets one first.
  if (target.GetPageCount() == 0) target.AppendNewPage();
  if (inserts)
    Insert(read, data, path, (flags & kReadReplaceEmptyPage) || !format->Has(Since::kJoiningPages));
  if (restores) Restore(read, data, format->context.currentPageIndex);
  // Moved last, as the lines above still use the format and its context.
  m_Context = std::move(format->context);
  return true;
}

std::unique_ptr<JOV_VektDravo> JOV_VektDravoReader::Parse(std::string_view text,
                                                          const JOV_Path& path, JOV_VektData& data,
                                                          unsigned flags) {
  // Stays only for a text that does not open as XML; the ways out below replace it.
  m_nError = kProjectDamaged;
  JOV_XmlReader file;
  if (!file.OpenMemory(text)) return nullptr;

  // The extension's version comes first and the whole table follows, so for "dravo6" the order
  // begins 6, 5, 6. An unknown extension gives null, which is erased, and leaves the table alone.
  std::vector<const ProjectVersion*> versions = {FindProjectVersion(path)};
  for (const ProjectVersion& version : ProjectVersionRow::GetAll()) versions.push_back(&version);
  std::erase(versions, nullptr);
  for (const ProjectVersion* version : versions) {
    // A new format for each try, so that nothing a failed one has put into its context carries
    // over.
    std::unique_ptr<JOV_VektDravo> format = version->make();
    format->context.path = path;
    format->context.lineFill = lineFillDefaults;
    format->context.freshIds = flags & kReadInsert;
    format->context.convertScores = flags & kReadScoresAsCuts;
    if (!format->Read(data, file.GetRootNode())) continue;
    // The context moves on to the reader's m_Context, which would otherwise hold these pictures
    // until the next read.
    format->context.embeddedPictures.clear();
    m_nError = kProjectOk;
    return format;
  }
  m_nError = kProjectWithoutBody;
  return nullptr;
}

bool ProbeProjectFile(const JOV_Path& path) {
  JOV_XmlReaderSAX reader;
  return reader.Open(path) && reader.FindElement("kelvo");
}

bool HasProjectSignature(std::string_view bytes) {
  constexpr size_t kBeginning = 256;
  // The tag has to lie whole within the first 256 bytes: its six characters may start at 250 at
  // the latest.
  return bytes.starts_with("<xml") && bytes.substr(0, kBeginning).find("<kelvo") != bytes.npos;
}

bool ReadProjectPreview(const JOV_Path& path, JOV_Image& image) {
  JOV_XmlReaderSAX reader;
  const XmlStartTag* element = FindHeadElement(reader, path, "preview");
  std::string bytes;
  JOV_ImagePng png;
  if (!element || !element->GetAttributeBase64("data", bytes) || !png.LoadMemory(bytes))
    return false;
  // Assigned only after decoding, so a failure leaves the caller's image as it was. DrawPreview
  // counts on that.
  image = std::move(png);
  return true;
}

std::optional<ProjectSpoolData> ReadSpoolData(const JOV_Path& path) {
  JOV_XmlReaderSAX reader;
  const XmlStartTag* element = FindHeadElement(reader, path, "spool_data");
  ProjectSpoolData spool;
  // These four are required; what follows may be absent.
  if (!element || !element->GetAttribute("name", spool.name) ||
      !element->GetAttribute("cutter", spool.cutter) ||
      !element->GetAttribute("model", spool.model) || !element->GetAttribute("app", spool.app))
    return {};
  spool.regmark = element->FindAttribute("regmark") == "true";
  element->GetAttribute("directcut", spool.directCut);
  // Marks need all four edges; with three, spool.marks stays empty.
  if (JOV_Rect<double> marks; element->GetAttribute("directcut_regmark_l", marks.left) &&
                              element->GetAttribute("directcut_regmark_t", marks.top) &&
                              element->GetAttribute("directcut_regmark_r", marks.right) &&
                              element->GetAttribute("directcut_regmark_b", marks.bottom))
    spool.marks = marks;
  return spool;
}

bool ConvertOtherProductFile(const JOV_Path& path) {
  const std::string text = path.ReadFile().value_or("");
  // Without a line break first is npos and first + 1 wraps to 0, but the second search fails as
  // well and the file is refused.
  const size_t first = text.find('\n'), second = text.find('\n', first + 1);
  if (second == text.npos || text.substr(first, second - first).find("\"plexa\"\"") == text.npos)
    return false;
  return path.WriteFile(
      "<xml version=\"1.0\">\n<kelvo version_major=\"1\" version_minor=\"0\" product=\"plexa\">\n" +
          text.substr(second + 1),
      true);
}
