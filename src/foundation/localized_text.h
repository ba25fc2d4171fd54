#pragma once

#include <string>
#include <string_view>

class JOV_Path;

/// The languages of the user interface. Each has a folder, "de.lproj" say, with its texts in the
/// file "texts.txt"; English has a text for every id and stands in where another language has none.
///
/// The languages are loaded and changed on the main thread; any thread may look texts up.

/// Looks up the text of a string id in the chosen language, then in English. False, leaving the
/// text, when neither has it; `loaded` tells whether there was a language to look in at all.
bool FindLocalizedText(unsigned id, std::string& text, bool* loaded = nullptr);
/// The words of a form in the chosen language; as they are where that has none for them.
std::string TranslateFormWords(const std::string& english);
/// What to show for a name that is stored in English in every language, as those of the built-in
/// materials, colours and shapes are. "en.lproj/names.txt" lists them; others stay as they are.
std::string TranslateName(std::string_view english);
/// Such a name, where it has a string id; the id itself when there is no text.
std::string GetEnglishText(unsigned id);

/// English, from the program's resources: once, at the start.
bool LoadEnglishBundle();
/// The chosen language. False, keeping the former one, for a folder without texts.
bool LoadLanguageModule(const JOV_Path& folder);
/// Leaves English alone.
void UnloadLanguageModule();

/// The folder of the chosen language, in which its own forms and pictures are looked for first;
/// null when there is none.
const JOV_Path* GetLanguageFolder();
/// A file of the resources, as "help/index.html": the chosen language's own where it has one.
JOV_Path GetLocalizedResource(const std::string& name);
