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
  Presets user;         // by name, the greatest first
  const char* element;  // that holds them in a file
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

  /// The presets in a file; false when it has no such element.
  bool Read(const JOV_Path& file, std::vector<Preset>& presets);
  /// The user's presets, when they were modified or it is forced.
  bool Write(const JOV_Path& file, bool force);
};

/// The entry that is chosen in a list. Once its preset is removed, it means the custom entry.
template <class Preset>
struct PresetChoice {
  std::weak_ptr<Preset> preset;
  ToolKind kind = kCutTool;
};

/// The presets as one tool holder sees them: the model's, with a current entry and two custom
/// entries of its own. A copy is another view of the same presets.
template <class Preset>
class PresetList {
 public:
  /// The values that the custom entries have.
  void SetCustomFlags(uint64_t flags) {
    for (Preset& custom : m_Custom) custom.m_nFlags = flags;
  }
  Preset& GetCustomEntry(ToolKind kind) { return m_Custom[kind]; }
  const Preset& GetCustomEntry(ToolKind kind) const { return m_Custom[kind]; }

  /// All entries, by position.
  virtual std::vector<const Preset*> GetShown() const = 0;
  const Preset* GetPresetAt(int index) const;       // null when out of range
  virtual int IndexOf(const Preset* preset) const;  // -1 for one that isn't shown

  const Preset& GetCurrent() const { return Resolve(m_Current); }
  virtual void SetCurrent(const Preset* preset) = 0;
  const Preset& SelectAt(int index) {
    SetCurrent(GetPresetAt(index));
    return GetCurrent();
  }

  /// Whatever the case of the letters.
  const Preset* FindUserByName(const JOV_String& name) const { return m_pStore->FindUser(name); }
  virtual const Preset& AddUserPreset(Preset preset) {
    return *m_pStore->AddUser(std::move(preset));
  }
  /// It stays the same preset for all who have chosen it.
  void ChangeUserPreset(const Preset* preset, const Preset& values) {
    m_pStore->ChangeUser(preset, values);
  }

  /// The user's presets. Reading replaces them; writing is left out when nothing has changed.
  bool ReadXml(const JOV_Path& file);
  bool WriteXml(const JOV_Path& file, bool force = false) { return m_pStore->Write(file, force); }

 protected:
  explicit PresetList(const char* element)
      : m_pStore(std::make_shared<PresetStore<Preset>>(PresetStore<Preset>{.element = element})) {}
  ~PresetList() = default;

  const Preset& Resolve(const PresetChoice<Preset>& choice) const;

  std::shared_ptr<PresetStore<Preset>> m_pStore;
  Preset m_Custom[2];
  PresetChoice<Preset> m_Current;
};

/// The names of the two entries that hold values set by hand. They are stored in files.
inline constexpr const char* kCustomPresetNames[] = {"< Custom Cut Preset >",
                                                     "< Custom Draw Preset >"};
