#pragma once

#include <vector>

#include "foundation/files/path.h"
#include "foundation/string.h"
#include "imaging/gradient.h"

/// A gradient with a name, as it is kept in a file with the extension "grad".
struct GradientPreset {
  JOV_String name;
  JOV_VektGradient gradient;
  bool builtIn = false;  // it can't be removed, and its name is free for the user's own
  JOV_Path file;         // that it was read from or written to

  /// False, changing nothing, for a file that holds no gradient.
  bool ReadFile(const JOV_Path& path);
  bool WriteFile(const JOV_Path& path);
};

/// The gradients that the user can choose from.
class GRADIENT_PRESET_SET {
 public:
  /// With the two from black to white.
  GRADIENT_PRESET_SET();

  const std::vector<GradientPreset>& GetPresets() const { return m_vPresets; }
  /// Whatever the case of its letters.
  bool IsGradientPresetNameFree(const JOV_String& name) const;

  /// Adds those of a folder that can be read.
  void LoadGradientPresets(const JOV_Path& folder, bool builtIn);
  /// Adds one at the end, with a new file in the folder. False, adding none, when that can't be
  /// written.
  bool AddGradientPreset(const JOV_String& name, const JOV_VektGradient& gradient,
                         const JOV_Path& folder);
  /// With its file. False for one that is built in or whose file stays.
  bool RemoveGradientPreset(size_t index);

 private:
  std::vector<GradientPreset> m_vPresets;
};
