/*
 * Two optional languages, English and the chosen one, lie behind one shared lock: lookups share
 * it, and replacing or dropping a language takes it alone. Lookups by id try the chosen language
 * and then English, while lookups by words go from the English wording to the chosen text. What is
 * found is copied out before the lock is released.
 */
#include "foundation/localized_text.h"

#include <mutex>
#include <optional>
#include <shared_mutex>

#include "foundation/files/in_folder.h"
#include "foundation/files/path.h"
#include "foundation/text_table.h"

namespace {

struct Language {
  JOV_Path folder;
  TextTable texts;
};

std::shared_mutex s_lock;
std::optional<Language> s_english;
std::optional<Language> s_chosen;

bool Load(const JOV_Path& folder, std::optional<Language>& language) {
  // Reads the file before taking the lock, so lookups go on meanwhile and a failure leaves the
  // former language in place.
  Language loaded{folder, {}};
  if (!loaded.texts.Load(InFolder(folder, "texts.txt").GetPathText())) return false;
  const std::unique_lock lock(s_lock);
  language = std::move(loaded);
  return true;
}

}  // namespace

bool FindLocalizedText(unsigned id, std::string& text, bool* loaded) {
  const std::shared_lock lock(s_lock);
  if (loaded) *loaded = s_english || s_chosen;
  for (const auto* language : {&s_chosen, &s_english}) {
    const std::string* found = *language ? (*language)->texts.Find(id) : nullptr;
    if (!found) continue;
    text = *found;
    return true;
  }
  return false;
}

std::string TranslateFormWords(const std::string& english) {
  const std::shared_lock lock(s_lock);
  const std::string* found = s_chosen ? s_chosen->texts.FindWords(english) : nullptr;
  return found ? *found : english;
}

std::string TranslateName(std::string_view english) {
  const std::string name(english);
  const std::shared_lock lock(s_lock);
  const auto& shown = s_chosen ? s_chosen : s_english;
  const std::string* found = shown ? shown->texts.FindWords(name) : nullptr;
  // Second way, for a name that the chosen language doesn't list by its words: English gives its
  // id, and the chosen language the text for that id.
  if (!found && s_chosen && s_english) found = s_chosen->texts.Find(s_english->texts.FindId(name));
  return found ? *found : name;
}

std::string GetEnglishText(unsigned id) {
  const std::shared_lock lock(s_lock);
  const std::string* found = s_english ? s_english->texts.Find(id) : nullptr;
  return found ? *found : std::to_string(id);
}

bool LoadEnglishBundle() {
  JOV_Path folder;
  return folder.SetResourcePath("en.lproj") && Load(folder, s_english);
}

bool LoadLanguageModule(const JOV_Path& folder) { return Load(folder, s_chosen); }

void UnloadLanguageModule() {
  const std::unique_lock lock(s_lock);
  s_chosen.reset();
}

// Points into s_chosen: loading another language changes the folder behind it, and unloading ends
// its life.
const JOV_Path* GetLanguageFolder() { return s_chosen ? &s_chosen->folder : nullptr; }

JOV_Path GetLocalizedResource(const std::string& name) {
  JOV_Path file;
  if (s_chosen) file.SetFolderAndFileName(name, s_chosen->folder);
  // Also reached without a chosen language, since the path is still unset then.
  if (!file.FileExists()) file.SetResourcePath(name);
  return file;
}
