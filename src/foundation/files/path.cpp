#include "foundation/files/path.h"

#include <algorithm>
#include <filesystem>

#include "foundation/string.h"

namespace {

constexpr std::string_view kSeparators = "/\\";

std::string_view WithoutSlashes(std::string_view text, std::string_view slashes = "/") {
  return text.substr(0, text.find_last_not_of(slashes) + 1);
}

std::string_view LastName(std::string_view text) {
  text = WithoutSlashes(text);
  return text.substr(text.rfind('/') + 1);
}

/// A name that only begins with a dot has no extension.
std::string_view WithoutExtension(std::string_view name) {
  const size_t dot = name.rfind('.');
  return dot == 0 ? name : name.substr(0, dot);
}

std::string Join(std::string_view folder, std::string_view name) {
  if (folder.empty()) return std::string(name);
  return std::string(WithoutSlashes(folder, kSeparators)).append("/").append(name);
}

std::string Directory(std::string_view text) {
  const std::string_view name = LastName(text);
  if (name.empty()) return text.empty() ? "" : "/";
  const std::string_view before = text.substr(0, static_cast<size_t>(name.data() - text.data()));
  const std::string_view folder = WithoutSlashes(before);
  return folder.empty() && !before.empty() ? "/" : std::string(folder);
}

}  // namespace

JOV_Path::LocationType JOV_Path::GetLocationType() const {
  return IsBookmark() ? kBookmark : m_eCloudType;
}

void JOV_Path::SetCloudType(LocationType type, std::optional<std::string> linkedPath) {
  const LocationType cloud = type == kBookmark ? kLocal : type;
  if (cloud != m_eCloudType) m_CloudData = {};
  m_eCloudType = cloud;
  m_sLinkedPath = type == kLocal ? std::nullopt : std::move(linkedPath);
}

std::string JOV_Path::GetDirectory(unsigned flags) const {
  std::string folder = Directory(m_sPath);
  if (flags & kWithSlash && !folder.empty() && folder.back() != '/') folder += '/';
  return folder;
}

bool JOV_Path::GetParentFolder(JOV_Path& folder) const {
  JOV_Path parent(GetDirectory());
  if (IsCloudPath() && m_sLinkedPath) parent.SetCloudType(m_eCloudType, Directory(*m_sLinkedPath));
  folder = std::move(parent);
  return folder.FolderExists();
}

std::string JOV_Path::GetFileName(unsigned flags) const {
  const bool linked = m_sLinkedPath && (IsBookmark() || (flags & kCloudName && IsCloudPath()));
  const std::string_view name = LastName(linked ? *m_sLinkedPath : m_sPath);
  return std::string(flags & kWithoutExtension ? WithoutExtension(name) : name);
}

std::string JOV_Path::GetExtension(unsigned flags) const {
  const std::string name = GetFileName();
  const size_t dot = name.rfind('.');
  if (dot == std::string::npos) return {};
  return name.substr(flags & kWithDot ? dot : dot + 1);
}

void JOV_Path::ChangeExtension(std::string_view extension) {
  const std::string_view name = LastName(m_sPath);
  if (name.empty()) return;
  const size_t before = static_cast<size_t>(name.data() - m_sPath.data());
  std::string text = m_sPath.substr(0, before + WithoutExtension(name).size());
  if (!extension.empty() && extension[0] != '.') text += '.';
  m_sPath = text.append(extension);
}

void JOV_Path::SetFileName(std::string_view name) {
  m_sPath = Join(std::string_view(m_sPath).substr(0, m_sPath.rfind('/') + 1), name);
}

void JOV_Path::SetFolderAndFileName(std::string_view name, const JOV_Path& folder) {
  m_sPath = Join(folder.m_sPath, name);
  if (folder.m_eCloudType != kSkyDrive) return;
  // That storage finds a new file by its folder's id, not by a path.
  JOV_CloudDriveFileData fresh;
  if (!folder.m_CloudData.id.empty()) fresh.parentIds.push_back(folder.m_CloudData.id);
  m_eCloudType = kSkyDrive;
  m_CloudData = std::move(fresh);
}

void JOV_Path::AddTrailingSlash() { m_sPath = Join(m_sPath, ""); }

bool JOV_Path::IsRelative() const {
  return !m_sPath.empty() && kSeparators.find(m_sPath[0]) == std::string_view::npos;
}

bool JOV_Path::Equals(const JOV_Path& other) const {
  const auto plain = [](std::string_view text) {
    return text.substr(0, text.size() - text.ends_with('/'));
  };
  const std::string_view a = plain(m_sPath), b = plain(other.m_sPath);
  if (a == b) return true;
  if (StringCompareNoCase(a, b) != 0) return false;
  return !FileExists() || !other.FileExists() || IsSameFile(other);
}

std::string JOV_Path::MakeRelativePathText(const JOV_Path& reference, const JOV_Path& target) {
  const std::string_view text = target.m_sPath;
  if (text.empty()) return {};
  const std::string_view from =
      std::string_view(reference.m_sPath).substr(0, reference.m_sPath.rfind('/') + 1);
  const std::string_view to = text.substr(0, text.rfind('/') + 1);
  const auto differ = std::mismatch(from.begin(), from.end(), to.begin(), to.end()).first;
  const size_t common = std::string_view(from.begin(), differ).rfind('/') + 1;
  std::string steps;
  for (const char c : from.substr(common))
    if (c == '/') steps += "../";
  return (steps.empty() ? "./" : steps).append(text.substr(common));
}

std::string JOV_Path::ResolveRelativePathText(const JOV_Path& relative, const JOV_Path& base) {
  if (!relative.IsRelative()) return relative.m_sPath;
  std::error_code error;
  const std::filesystem::path start = std::filesystem::current_path(error) /
                                      (base.FolderExists() ? base.m_sPath : base.GetDirectory());
  JOV_Path result(WithoutSlashes(start.lexically_normal().string(), kSeparators));
  std::string& text = result.m_sPath;
  std::string_view rest = relative.m_sPath;
  while (!rest.empty()) {
    const std::string_view name = rest.substr(0, rest.find_first_of(kSeparators));
    rest.remove_prefix(std::min(name.size() + 1, rest.size()));
    if (name == "..") {
      const size_t slash = text.rfind('/');
      text.resize(slash == std::string::npos ? 0 : slash);
    } else if (!name.empty() && name != ".") {
      text.append("/").append(name);
    }
  }
  if (text.empty()) return "/";
  if (result.FolderExists()) result.AddTrailingSlash();
  return text;
}
