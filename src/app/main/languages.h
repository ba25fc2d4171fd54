#pragma once

#include <span>
#include <vector>

#include "foundation/string.h"

class JOV_Path;
class Workspace;

struct Language {
  const char* code;  // in the preferences
  const char* ownName;
  const char* folder;
  const char* toolkitLocale;
};

/// English first.
std::span<const Language> GetLanguages();
/// English for a code that nobody knows.
const Language& GetLanguage(std::string_view code);
/// The first that we have of a desktop's languages, as "de-AT"; else English.
const Language& MatchLanguage(const std::vector<std::string>& wanted);

/// Loads the texts of a language code, as "DE" or "ZH-HANT"; a code that nobody knows means
/// English. False, keeping the language, when its texts aren't there.
bool SelectLanguageFolder(const JOV_String& code);
/// Selects and stores it, and tells the user when the windows follow.
void ChangeLanguage(Workspace& workspace, const Language& language);

/// The language that the user chose in an installer, if the file is there. It is deleted.
void TakeLanguageHandOver(const JOV_Path& file, JOV_String& code);
