/*
 * Carries a project's notes and help between the Info record, XML elements and a folder of files.
 * Notes are attributes, written and read through the same tables. Help is either text or a packed
 * block, which WriteEmbeddedFiles builds and ReadEmbeddedFiles takes apart. ReadHelp starts from a
 * project file and PrepareHelpFolder from a record, and both end with files in a folder.
 */
#include "project/project_notes.h"

#include <algorithm>

#include "document/project_info.h"
#include "foundation/binary/bit_reader.h"
#include "foundation/binary/bit_stream.h"
#include "foundation/files/file_writer.h"
#include "foundation/files/in_folder.h"
#include "foundation/xml/xml_stream_reader.h"
#include "imaging/media_importer.h"
#include "project/elements/values.h"

namespace {

using Info = JOV_VektProjectInfo;

constexpr std::string_view kCutTypes[] = {"cut", "print2cut", "pattern", "font", "draw"};
constexpr std::string_view kHelpTypes[] = {"none", "text", "html"};
constexpr std::pair<const char*, JOV_String Info::*> kNotes[] = {{"title", &Info::title},
                                                                 {"author", &Info::author},
                                                                 {"email", &Info::email},
                                                                 {"website", &Info::website},
                                                                 {"notes", &Info::notes}};
// The loops run by the size of info.keywords, which must not exceed the names here.
constexpr const char* kKeywords[] = {"keyword1", "keyword2", "keyword3", "keyword4"};

/// Of a whole document's element or of a start tag alone.
template <class Element>
void TakeHelp(Info& info, const Element& element) {
  // The place in the table becomes the number, so "html" gives HelpType(2). A word that is absent
  // or unknown means no help.
  const auto type = std::ranges::find(kHelpTypes, element.FindAttribute("type"));
  info.helpType = type == std::end(kHelpTypes) ? Info::kNoHelp : Info::HelpType(type - kHelpTypes);
  element.GetAttribute("txt", info.helpText);
  element.GetAttributeBase64("data", info.packedHelpFiles);
}

}  // namespace

void WriteProjectNotes(const Info& info, JOV_XmlWriter& writer) {
  writer << "<project_notes";
  for (const auto& [name, member] : kNotes) writer.Attribute(name, info.*member);
  // Zero stands for no id and is left out.
  if (info.id > 0) writer.Attribute("id", info.id);
  writer.Attribute("category", info.category);
  for (size_t i = 0; i < info.keywords.size(); ++i)
    writer.Attribute(kKeywords[i], info.keywords[i]);
  writer.Attribute("description", info.description);
  writer.Attribute("cut_type", ToWord(info.cutType, kCutTypes));
  writer.Attribute("help", ToWord(info.helpType, kHelpTypes)) << " />\n";
}

void ReadProjectNotes(Info& info, const JOV_XmlNode& element) {
  // An absent attribute leaves its member alone, so without this a reused record would keep values
  // of another project. It clears the help too, so ReadProjectHelp has to come afterwards.
  info = {};
  for (const auto& [name, member] : kNotes) element.GetAttribute(name, info.*member);
  element.GetAttribute("id", info.id);
  element.GetAttribute("category", info.category);
  for (size_t i = 0; i < info.keywords.size(); ++i)
    element.GetAttribute(kKeywords[i], info.keywords[i]);
  element.GetAttribute("description", info.description);
  ReadWord(element, "cut_type", kCutTypes, info.cutType);
  ReadWord(element, "help", kHelpTypes, info.helpType);
}

void WriteProjectHelp(const Info& info, JOV_XmlWriter& writer) {
  if (info.helpType == Info::kNoHelp) return;
  (writer << "<project_help").Attribute("type", ToWord(info.helpType, kHelpTypes));
  if (info.helpType == Info::kTextHelp)
    writer.Attribute("txt", info.helpText);
  else
    writer.AttributeBase64("data", WriteEmbeddedFiles(info));
  writer << " />\n";
}

void ReadProjectHelp(Info& info, const JOV_XmlNode& element) {
  if (element) TakeHelp(info, element);
}

bool ReadHelp(const JOV_Path& project, const JOV_Path& folder, Info& info) {
  JOV_XmlReaderSAX reader;
  const XmlStartTag* element = reader.Open(project) ? reader.FindElement("project_help") : nullptr;
  if (!element) return false;
  // This takes no title. The caller has to supply it in info, as PrepareHelpFolder makes it the
  // heading of the page.
  TakeHelp(info, *element);
  return info.helpType == Info::kHtmlHelp ? ReadEmbeddedFiles(info, info.packedHelpFiles, folder)
                                          : PrepareHelpFolder(info, folder);
}

bool PrepareHelpFolder(const Info& info, const JOV_Path& folder) {
  if (info.helpType == Info::kHtmlHelp) {
    // The new paths are collected in a record of their own, so info keeps its list. Going through
    // the block serves help that is still packed as well as help in files.
    Info unpacked;
    return ReadEmbeddedFiles(unpacked, WriteEmbeddedFiles(info), folder);
  }
  const JOV_Path page = InFolder(folder, "index.html");
  JOV_HtmlWriter writer;
  // The type is tested before Open, so a record without help creates no page.
  if (info.helpType != Info::kTextHelp || !writer.Open(page, true)) return false;
  writer.WriteRaw(
      "<!DOCTYPE html>\n<style>body { font-family: sans-serif; margin: 2em }</style>\n<h1>");
  // Title and text are escaped, so a "<" in them is shown and starts no tag.
  writer.WriteEscaped(info.title).WriteRaw("</h1>\n<p>");
  writer.WriteEscaped(info.helpText).WriteRaw("</p>\n");
  return writer.Close();
}

std::string WriteEmbeddedFiles(const Info& info) {
  // A record that was read but never unpacked has a block and no files. Passing the block on keeps
  // its help when the project is saved again; building a new one would give a count of 0.
  if (info.helpFiles.empty() && !info.packedHelpFiles.empty()) return info.packedHelpFiles;
  // The block is a 16-bit count, the 32-bit size of the rest, and then name, 32-bit size and bytes
  // for each file. The files go into a stream of their own first, because their total size stands
  // ahead of them.
  JOV_BitStream files, block;
  for (const JOV_Path& file : info.helpFiles) {
    const std::string bytes = file.ReadFile().value_or("");
    files.WriteString8(file.GetFileName());
    files.WriteUInt32(uint32_t(bytes.size()));
    files.WriteBytes(bytes);
  }
  block.WriteUInt16(uint16_t(info.helpFiles.size()));
  block.WriteUInt32(uint32_t(files.GetSize()));
  block.AppendStream(files);
  return block.GetData();
}

bool ReadEmbeddedFiles(Info& info, std::string block, const JOV_Path& folder) {
  JOV_BitReader reader;
  reader.OpenMemory(std::move(block));
  const int count = reader.ReadUInt16();
  // The total is not needed, as each file has its own size, but it has to be read to reach the
  // first name.
  reader.ReadUInt32();
  for (int i = 0; i < count; ++i) {
    std::string name = reader.ReadString8();
    // Keeps what follows the last slash of either kind: "a/b.html" becomes "b.html". Without one,
    // npos + 1 is 0 and nothing is erased.
    name.erase(0, name.find_last_of("/\\") + 1);
    const size_t size = reader.ReadUInt32();
    const JOV_Path file = InFolder(folder, name);
    // The size is compared with what remains before any bytes are read, so a damaged one ends the
    // loop. Files written before that stay in the folder and in info.helpFiles.
    if (name.empty() || name == "." || name == ".." || size > reader.GetRemaining() ||
        !file.WriteFile(reader.ReadBytes(size), true))
      return false;
    info.helpFiles.push_back(file);
  }
  return true;
}

bool SetRequiredImage(Info& info, const JOV_Path& picture) {
  if (JOV_Image image; !LoadPictureFile(picture, image)) return false;
  auto& items = info.requiredItems;
  // A flagged item is overwritten and only otherwise is one added, so repeated calls do not pile
  // up pictures.
  const auto before = std::ranges::find(items, true, &Info::RequiredItem::flagged);
  (before != items.end() ? *before : items.emplace_back()) = {picture, "<Required>", true};
  return true;
}
