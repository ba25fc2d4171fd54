#pragma once

#include <optional>

#include "foundation/files/path.h"
#include "foundation/string.h"
#include "imaging/image.h"

class JOV_GfxContext2d;

/// A project file in a list or a library: what its beginning says of it, and its picture.
class JOV_VektFileEntryDravo {
 public:
  explicit JOV_VektFileEntryDravo(JOV_Path path);
  const JOV_Path& GetPath() const { return m_path; }

  /// Reads title, id and whether there is help. False for a file without notes.
  bool ReadNotes();
  /// The file's name, unless the notes have one.
  const JOV_String& GetTitle() const { return m_sTitle; }
  uint64_t GetProjectId() const { return m_nProjectId; }
  bool HasHelp() const { return m_bHasHelp; }
  /// Makes the help ready to be shown in a folder. False without help.
  bool ReadProjectInfo(const JOV_Path& helpFolder) const;

  /// As large as it fits, in the middle. It is read at the first call and after a release. False
  /// for a file without a picture.
  bool DrawPreview(JOV_GfxContext2d& context, const JOV_Rect<long>& rect);
  void ReleasePreview() { m_Preview.reset(); }

 private:
  JOV_Path m_path;
  JOV_String m_sTitle;
  uint64_t m_nProjectId = 0;
  bool m_bHasHelp = false;
  std::optional<JOV_Image> m_Preview;
};
