/*
 * Saves a document as separate files in a folder and puts it together again from them.
 * WriteAutoSave writes the changed pages, then the index, and only then removes page files that
 * the index no longer names. ReadAutoSave goes the other way: the index gives the document's body
 * and the list of pages, and the pictures are loaded by number before the pages that refer to
 * them. Writing and reading meet in the file names, so a change to a prefix or to GetPageName cuts
 * off folders that exist already.
 */
#include "project/auto_save_files.h"

#include <algorithm>
#include <set>

#include "document/data.h"
#include "document/pages/page.h"
#include "document/pictures/picture.h"
#include "foundation/files/in_folder.h"
#include "foundation/files/path_list.h"
#include "project/dravo.h"
#include "project/elements/values.h"

namespace {

constexpr std::string_view kPagePrefix = "_sa_", kPicturePrefix = "_picture_";

// Page 12 becomes "_sa_12_0". The name holds the id and not the position, so moving a page changes
// the index but leaves its file valid.
std::string GetPageName(int64_t id) { return std::string(kPagePrefix) + std::to_string(id) + "_0"; }

std::vector<JOV_Path> ListFiles(const JOV_Path& folder, std::string_view prefix) {
  JOV_PathList all;
  folder.GetChildPaths(all);
  std::vector<JOV_Path> files;
  for (const JOV_Path& file : all)
    if (file.GetFileName().starts_with(prefix)) files.push_back(file);
  return files;
}

bool WritePage(const JOV_Path& folder, const JOV_VektPage& page, size_t index,
               JOV_Point<double> matSize) {
  // Filled by the format while it writes the page, because the context points to it. The page's
  // XML then only names its pictures by number.
  PictureTable pictures;
  JOV_VektDravoV5 format;
  format.context.pictures = &pictures;
  format.context.matSize = matSize;
  JOV_XmlWriter writer;
  if (!writer.Open(InFolder(folder, GetPageName(page.GetPageId())))) return false;
  (writer << "<vekt_auto_page").Attribute("p", index) << ">\n";
  format.WritePage(page, writer);
  writer << "</vekt_auto_page>\n";
  // A picture never changes, so once is enough; and it is there before the page that names it.
  for (const auto& [number, picture] : pictures) {
    const JOV_Path file = InFolder(folder, std::string(kPicturePrefix) + std::to_string(number));
    if (!file.FileExists() && !file.WriteFile(picture->GetData(), true)) return false;
  }
  // An overflow fails the save before Close is reached, since a page nested that deeply couldn't
  // be read again.
  return !format.HasOverflowed() && writer.Close();
}

// Two elements lie side by side in the index: the list of pages, then the document's body without
// any page.
bool WriteIndex(const JOV_Path& folder, const AutoSaveContents& contents) {
  JOV_XmlWriter writer;
  if (!writer.Open(GetAutoSaveIndex(folder))) return false;
  (writer << "<vekt_auto").Attribute("p", contents.pageIds.size());
  writer.Attribute("title", contents.settings->GetTitle().Std()) << " >\n";
  for (size_t i = 0; i < contents.pageIds.size(); ++i) {
    (writer << "<page").Attribute("f", GetPageName(contents.pageIds[i]));
    if (int(i) == contents.currentPage) writer.Attribute("current", true);
    writer << " />\n";
  }
  writer << "</vekt_auto>\n";
  return JOV_VektDravoV5().Write(*contents.settings, kWriteNoPreview | kWriteFolder, writer) &&
         writer.Close();
}

}  // namespace

JOV_Path GetAutoSaveIndex(const JOV_Path& folder) { return InFolder(folder, "_vektauto_0"); }

bool WriteAutoSave(const JOV_Path& folder, const AutoSaveContents& contents) {
  const std::vector<int64_t>& ids = contents.pageIds;
  if (!folder.CreateFolder()) return false;
  // The position comes from the id: with ids 4, 9, 7, page 9 gets 1. A page that isn't among the
  // ids gets their count, and its file is deleted again below.
  for (const auto& page : contents.changedPages)
    if (!WritePage(folder, *page, size_t(std::ranges::find(ids, page->GetPageId()) - ids.begin()),
                   contents.settings->GetMatSizeOriented()))
      return false;
  if (!WriteIndex(folder, contents)) return false;
  // Pages go only once the new index has stopped naming them. Picture files stay, as unchanged
  // pages may still need them and aren't looked through here.
  std::set<std::string> listed;
  for (const int64_t id : ids) listed.insert(GetPageName(id));
  for (const JOV_Path& file : ListFiles(folder, kPagePrefix))
    if (!listed.contains(file.GetFileName())) file.DeleteFile();
  return true;
}

void DeleteAutoSave(const JOV_Path& folder) {
  GetAutoSaveIndex(folder).DeleteFile();
  for (const std::string_view prefix : {kPagePrefix, kPicturePrefix})
    for (const JOV_Path& file : ListFiles(folder, prefix)) file.DeleteFile();
}

AutoSaveRead ReadAutoSave(const JOV_Path& folder, JOV_VektData& data) {
  JOV_XmlReader index;
  index.Open(GetAutoSaveIndex(folder));
  JOV_VektDravoV5 format;
  format.Read(data, index.GetRootNode());
  PictureTable pictures;
  format.context.pictures = &pictures;
  bool whole = true;
  for (const JOV_Path& file : ListFiles(folder, kPicturePrefix)) {
    // The number must come back as the same text: "12" does, "12.tmp" doesn't.
    const JOV_String number = file.GetFileName().substr(kPicturePrefix.size());
    if (number.Std() != std::to_string(number.ToULong())) continue;  // left by a write that died
    // A picture that can't be loaded stays in the table as null and makes the result partial.
    whole &= (pictures[number.ToULong()] = JOV_VektPicture::FromFile(file)) != nullptr;
  }

  const JOV_XmlNode list = index.GetRootNode().GetChild("vekt_auto");
  data.SetTitle(ReadOr(list, "title", JOV_String()));
  int current = 0;
  for (const JOV_XmlNode entry : list.GetChildren()) {
    JOV_XmlReader file;
    // Only the last part of the entry's path counts, so the page is looked for in this folder even
    // if the entry names another.
    file.Open(InFolder(folder, JOV_Path(entry.FindAttribute("f")).GetFileName()));
    const JOV_XmlNode element = file.GetRootNode().GetChild("vekt_auto_page").GetChild("page");
    whole &= bool(element);
    if (!element) continue;
    // The count before appending is the index this page will get. If the first of three pages is
    // lost and the third was current, this gives 1, not 2.
    if (ReadOr(entry, "current", false)) current = data.GetPageCount();
    auto page = std::make_unique<JOV_VektPage>(data);
    format.ReadPage(*page, element);
    // The keys are views into this file's text, which is gone when the loop's turn ends.
    format.context.embeddedPictures.clear();
    data.AppendPage(std::move(page));
  }
  data.SetCurrentPageIndex(current);
  if (data.GetPageCount() == 0) return AutoSaveRead::kNothing;
  // One format has read the body and all pages, so its count covers the whole document.
  whole &= format.context.damagedObjects == 0;
  return whole ? AutoSaveRead::kWhole : AutoSaveRead::kPartial;
}
