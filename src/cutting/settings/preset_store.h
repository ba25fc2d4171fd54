#pragma once

#include <memory>
#include <vector>

#include "document/appearance/material_preset.h"

class JOV_Path;

/// The presets of one model, which the lists of all its holders show.
template <class Preset>
struct PresetStore {
  using Presets = std::vector<std::shared_ptr<Preset>>;

  Presets builtIn;
  Presets user;  // by name, the greatest first
  JOV_String name;
  bool modified = false;

  Preset* AddBuiltIn(Preset preset);
  Preset* AddUser(Preset preset);
  bool RemoveUser(const Preset* preset);
  /// Gives a user's preset other values under the same name.
  void ChangeUser(const Preset* preset, const Preset& values) {
    *Share(preset) = values;
    modified = true;
  }
  /// Whatever the case of its letters, unless another has just these.
  const Preset* FindUser(const JOV_String& presetName) const;
  /// Null for one that isn't here.
  std::shared_ptr<Preset> Share(const Preset* preset) const;

  /// The presets in a file's elements of that name; false when it has no such element.
  bool Read(const JOV_Path& file, const char* element, std::vector<Preset>& presets);
  /// The user's presets, when they were modified or it is forced.
  bool Write(const JOV_Path& file, const char* element, bool force);
};

/// The entry that is chosen in a list. Once its preset is removed, it means the custom entry.
template <class Preset>
struct PresetChoice {
  std::weak_ptr<Preset> preset;
  ToolKind kind = kCutTool;
};

/// The names of the two entries that hold values set by hand. They are stored in files.
inline constexpr const char* kCustomPresetNames[] = {"< Custom Cut Preset >",
                                                     "< Custom Draw Preset >"};
