/*
 * Keeps a short list of recent projects in memory and moves it to and from an XML file. AddPath is
 * the way in for new entries and for those from a file, so order, uniqueness and the limit hold
 * for both. WriteEntry and ReadEntry use the same words for where a project lies, and the cloud
 * details travel with the path.
 */
#include "project/recent_projects.h"

#include "project/elements/values.h"

namespace {

/// By JOV_Path::LocationType.
constexpr std::string_view kLocations[] = {"l", "db", "gd", "", "sd", "", "uidoc"};

bool IsSameEntry(const JOV_Path& a, const JOV_Path& b) {
  if (!a.IsCloudPath() && !b.IsCloudPath()) return a.Equals(b);
  return a.GetLocationType() == b.GetLocationType() && a.GetLinkedPath() == b.GetLinkedPath();
}

void WriteEntry(const JOV_Path& path, JOV_XmlWriter& writer) {
  (writer << "<recent")
      .Attribute("path", path)
      .Attribute("t", ToWord(path.GetLocationType(), kLocations));
  if (path.IsCloudPath() && path.GetLinkedPath()) writer.Attribute("cp", *path.GetLinkedPath());
  if (path.IsCloudPath() && path.GetLocationType() != JOV_Path::kDropBox) {
    const JOV_CloudDriveFileData& cloud = *path.GetCloudData();
    if (!cloud.id.empty()) writer.Attribute("id", cloud.id);
    if (!cloud.type.empty()) writer.Attribute("mt", cloud.type);
    writer.Attribute("rv", TextToLong(cloud.revision.c_str()));
  }
  writer << " />\n";
}

JOV_Path ReadEntry(const JOV_XmlNode& element) {
  JOV_Path path = ReadOr(element, "path", std::string());
  JOV_Path::LocationType location = JOV_Path::kLocal;
  ReadWord(element, "t", kLocations, location);
  std::string text;
  if (location == JOV_Path::kBookmark) {
    if (element.GetAttributeBase64("bm", text)) path.SetBookmarkData(text);
  } else if (location != JOV_Path::kLocal && element.GetAttribute("cp", text)) {
    path.SetCloudType(location, text);
    // Filled in place through the reference, once SetCloudType has set the location and the linked
    // path.
    JOV_CloudDriveFileData& cloud = *path.GetCloudData();
    element.GetAttribute("id", cloud.id);
    element.GetAttribute("mt", cloud.type);
    element.GetAttribute("rv", cloud.revision);
    element.GetAttribute("lw", cloud.lastWrite);
  }
  return path;
}

}  // namespace

void JOV_RecentMenuData::AddPath(const JOV_Path& path) {
  JOV_Path added = path;  // which may be one of the list
  Remove(added);
  m_vPaths.insert(m_vPaths.begin(), std::move(added));
  // One pop is enough, since a call adds one entry to a list of at most ten.
  if (m_vPaths.size() > kMaximum) m_vPaths.pop_back();
}

void JOV_RecentMenuData::Remove(const JOV_Path& path) {
  // The lambda keeps a copy, because `path` may refer to an entry that is moved or erased while
  // the list closes up.
  std::erase_if(m_vPaths, [path](const JOV_Path& entry) { return IsSameEntry(entry, path); });
}

void JOV_RecentMenuData::RemoveMissingFiles() {
  std::erase_if(m_vPaths, [](const JOV_Path& entry) { return !entry.FileExists(); });
}

bool JOV_RecentMenuData::ReadFile(const JOV_Path& file) {
  Clear();
  JOV_XmlReader reader;
  if (!reader.Open(file)) return false;
  // Gathered first and then added from the back, since AddPath inserts at the front: A, B, C in
  // the file go in as C, B, A and stand as A, B, C again.
  std::vector<JOV_Path> paths;
  for (const JOV_XmlNode list : reader.GetRootNode().GetChildren())
    for (const JOV_XmlNode entry : list.GetChildren())
      if (list.GetName() == "recent_projects" && entry.GetName() == "recent")
        paths.push_back(ReadEntry(entry));
  for (; !paths.empty(); paths.pop_back())
    if (!paths.back().IsEmpty()) AddPath(paths.back());
  return true;
}

bool JOV_RecentMenuData::WriteFile(const JOV_Path& file) const {
  JOV_XmlWriter writer;
  if (!writer.Open(file)) return false;
  writer << "<recent_projects>\n";
  for (const JOV_Path& path : m_vPaths) WriteEntry(path, writer);
  writer << "</recent_projects>\n";
  return writer.Close();
}
