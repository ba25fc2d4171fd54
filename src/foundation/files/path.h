#pragma once

#include <cstdio>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "platform/folders.h"

class JOV_PathList;

/// What a cloud storage knows a file by; empty where it says nothing.
struct JOV_CloudDriveFileData {
  std::string id;
  std::string type;
  std::string revision;
  std::string lastWrite;
  std::vector<std::string> parentIds;  // of its folders
};

/// A C stream that closes itself.
struct JOV_FileCloser {
  void operator()(FILE* file) const { std::fclose(file); }
};
using JOV_File = std::unique_ptr<FILE, JOV_FileCloser>;

/// Names a file or a folder, and does with it what the program does to files.
///
/// A path is a plain value: its text, in UTF-8 with '/' between the names, and for a file in a
/// cloud storage what that storage needs to find it again. Nothing here shows a message; an
/// operation that fails answers false and leaves what was on the disk as it was.
class JOV_Path {
 public:
  enum LocationType : int {
    kLocal = 0,
    kDropBox = 1,
    kGoogleDrive = 2,
    kSkyDrive = 4,
    kBookmark = 6,  // reached through the bytes of a bookmark
  };
  enum Flags : unsigned {
    kWithSlash = 1,         // GetDirectory: with a '/' at its end
    kWithoutExtension = 2,  // GetFileName
    kWithDot = 4,           // GetExtension
    kCloudName = 8,         // GetFileName: the name that a cloud file has in its storage
  };

  JOV_Path() = default;
  JOV_Path(const char* text) : m_sPath(text ? text : "") {}
  JOV_Path(std::string text) : m_sPath(std::move(text)) {}
  JOV_Path(std::string_view text) : m_sPath(text) {}

  /// These two leave what is known of the file's storage.
  void SetPath(const char* text) { m_sPath = std::string(text ? text : ""); }
  void SetPath(std::string text) { m_sPath = std::move(text); }
  const std::string& GetPathText() const { return m_sPath; }
  bool IsEmpty() const { return m_sPath.empty(); }

  // Where the file lives.

  LocationType GetLocationType() const;
  bool IsCloudPath() const { return !IsBookmark() && m_eCloudType != kLocal; }
  bool IsBookmark() const { return m_BookmarkData.has_value(); }
  /// Makes this the path of a file in that storage, or a local one. The linked path is the one
  /// under which the user knows the file.
  void SetCloudType(LocationType type, std::optional<std::string> linkedPath = {});
  const std::optional<std::string>& GetLinkedPath() const { return m_sLinkedPath; }
  /// Null for a path that is in no cloud storage.
  JOV_CloudDriveFileData* GetCloudData() { return m_eCloudType == kLocal ? nullptr : &m_CloudData; }
  const JOV_CloudDriveFileData* GetCloudData() const {
    return m_eCloudType == kLocal ? nullptr : &m_CloudData;
  }
  void SetBookmarkData(std::optional<std::string> bytes) { m_BookmarkData = std::move(bytes); }
  const std::optional<std::string>& GetBookmarkData() const { return m_BookmarkData; }

  // The text.

  /// The folder part: "/a" of "/a/b.png" and of "/a/b/".
  std::string GetDirectory(unsigned flags = 0) const;
  /// True when that folder exists. The folder may be this path itself.
  bool GetParentFolder(JOV_Path& folder) const;
  std::string GetFileName(unsigned flags = 0) const;
  /// What follows the last '.' of the file name; empty when there is none.
  std::string GetExtension(unsigned flags = 0) const;
  /// With or without its dot.
  void ChangeExtension(std::string_view extension);
  /// Replaces the last name, or appends one to a text that ends in '/'.
  void SetFileName(std::string_view name);
  void SetFolderAndFileName(std::string_view name, const JOV_Path& folder);
  void AddTrailingSlash();
  bool IsRelative() const;
  /// Equal texts, whatever the case of their ASCII letters and with or without a '/' at the end;
  /// but two files whose names differ in case only are different.
  bool Equals(const JOV_Path& other) const;

  /// The target as seen from the folder of the reference file, "./img.png" or "../img.png"; and
  /// back again. Both '/' and '\' separate the names of a relative text.
  static std::string MakeRelativePathText(const JOV_Path& reference, const JOV_Path& target);
  static std::string ResolveRelativePathText(const JOV_Path& relative, const JOV_Path& base);

  // The disk. A link is followed to what it names, except where something is moved or deleted: then
  // it is the link itself.

  /// A file or a folder.
  bool FileExists() const;
  bool FolderExists() const;
  /// Whether both lead to one and the same existing file, however they are written.
  bool IsSameFile(const JOV_Path& other) const;

  /// Only the last folder of the path is made. True when it exists already; errno tells why it
  /// can't be made.
  bool CreateFolder() const;
  /// A folder goes with all that is in it. True when there is nothing to delete.
  bool DeleteFile() const;
  /// Only an empty folder, unless forced.
  bool DeleteFolder(bool bForce = false) const;
  /// Deletes the files in the folder, and its subfolders when recursive.
  bool DeleteFolderContents(bool bRecursive) const;
  /// Into the desktop's bin, from where the user can bring it back.
  bool MoveFileToTrash() const;

  /// Into a folder that exists, or to the destination itself. The path then names the new place.
  /// Only a file takes the place of a file, and a folder that of an empty folder.
  bool MoveTo(const JOV_Path& destination, bool bOverwrite);
  /// The name must be free.
  bool RenameFile(std::string_view name);
  /// As MoveTo; an empty name keeps the file's own. Links within a copied folder stay links.
  bool CopyTo(const JOV_Path& destination, std::string_view name, bool bOverwrite,
              JOV_Path* copy = nullptr) const;

  /// Appends the folder's entries to the list, hidden ones too, in the order of their names.
  bool GetChildPaths(JOV_PathList& list) const;

  bool IsShortcut() const;
  bool ResolveShortcut(JOV_Path& target) const;
  /// Makes a link to this path at the location.
  bool CreateShortcut(const JOV_Path& location) const;

  /// The bytes of a regular file; nothing when it can't be read to its end.
  std::optional<std::string> ReadFile() const;
  /// Without bReplace only a new file is written.
  bool WriteFile(std::string_view content, bool bReplace) const;
  bool CreateEmptyFile(bool bReplace) const { return WriteFile({}, bReplace); }
  /// For reading in pieces and for logs: a regular file with a mode of fopen. What a user keeps is
  /// written by WriteFile or platform::FileReplace.
  JOV_File OpenFile(const char* mode) const;

  // Well-known folders. Their texts end in '/'. False, leaving the path, when there is no such
  // folder.

  bool SetSystemFolder(platform::Folder folder);
  bool SetSystemFolderFilePath(std::string_view name, platform::Folder folder);
  /// In the temporary folder, or in the program's own subfolder of it.
  bool SetTempFilePath(std::string_view name, bool bAppSubfolder);
  /// A file that came with the program.
  bool SetResourcePath(std::string_view name);

 private:
  std::string m_sPath;
  std::optional<std::string> m_sLinkedPath;
  std::optional<std::string> m_BookmarkData;
  LocationType m_eCloudType = kLocal;
  JOV_CloudDriveFileData m_CloudData;
};

/// Names the program's subfolder of the temporary folder and makes it.
bool SetAppTempSubfolder(std::string_view name);
/// The system's error number of the last attempt to make it; 0 after a success.
int GetLastTempFolderError();
