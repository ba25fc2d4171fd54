#pragma once

#include <string>
#include <string_view>

class JOV_Path;
class JOV_XmlNode;
class JOV_XmlWriter;
struct JOV_VektProjectInfo;

// What a project says about itself, in its file: the notes, and the help that a bought project
// brings along.

void WriteProjectNotes(const JOV_VektProjectInfo& info, JOV_XmlWriter& writer);
/// In place of all that the record held.
void ReadProjectNotes(JOV_VektProjectInfo& info, const JOV_XmlNode& element);

/// Nothing for a project without help.
void WriteProjectHelp(const JOV_VektProjectInfo& info, JOV_XmlWriter& writer);
/// Files stay packed in the record, so that they are saved again.
void ReadProjectHelp(JOV_VektProjectInfo& info, const JOV_XmlNode& element);

/// The help of a project file, made ready to be shown in the folder. False when it has none.
bool ReadHelp(const JOV_Path& project, const JOV_Path& folder, JOV_VektProjectInfo& info);
/// Writes a page "index.html" of the help text, or copies the help's files. False without help.
bool PrepareHelpFolder(const JOV_VektProjectInfo& info, const JOV_Path& folder);

/// The help's files in one block.
std::string WriteEmbeddedFiles(const JOV_VektProjectInfo& info);
/// Unpacks them into the folder, and nowhere else, and adds them to the record.
bool ReadEmbeddedFiles(JOV_VektProjectInfo& info, std::string block, const JOV_Path& folder);

/// The picture that shows what a project needs, in place of the one before. False for a file that
/// is no picture.
bool SetRequiredImage(JOV_VektProjectInfo& info, const JOV_Path& picture);
