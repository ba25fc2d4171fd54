#pragma once

#include "foundation/string.h"

class JOV_Path;

/// Loads the texts of a language code, as "DE" or "ZH-HANT"; a code that nobody knows means
/// English. False, keeping the language, when its texts aren't there.
bool SelectLanguageFolder(const JOV_String& code);

/// The language that the user chose in an installer, if the file is there. It is deleted.
void TakeLanguageHandOver(const JOV_Path& file, JOV_String& code);
