#pragma once

#include "document/text/text_object.h"

class JOV_VektObjectGroupTextArch;
class JOV_VektObjectGroupTextPath;

// The texts among some objects, such as the selected ones.

/// A text itself, or the one of a shape with a text along it; null for other objects.
JOV_VektObjectGroupText* GetTextOf(JOV_VektObject* object);
/// The name that a text has until the user gives it one.
JOV_String GetNameFromContent(const JOV_VektObjectGroupText& text);
/// Whether it is that one. Copies have " <dup>" or a number behind it, as " (2)".
bool IsNameFromContent(std::string_view name, const JOV_VektObjectGroupText& text);

// All that follow reach into groups too.

/// Answers the number of texts that took the values (JOV_VektObjectGroupText::ApplyStyle). Line
/// spacing passes over texts on a path; alignment is for plain and arched ones.
size_t SetTextStyle(const std::vector<JOV_VektObject*>& objects, const JOV_VektTextStyle& style,
                    unsigned values, bool bAll);
/// Of all their glyphs, or of what is selected in the first one.
void CollectTextStyle(const std::vector<JOV_VektObject*>& objects, JOV_VektTextStyle& style,
                      bool bAll);

std::vector<JOV_VektObjectGroupText*> CollectTexts(const std::vector<JOV_VektObject*>& objects);
std::vector<JOV_VektObjectGroupText*> CollectPlainTexts(
    const std::vector<JOV_VektObject*>& objects);
std::vector<JOV_VektObjectGroupTextArch*> CollectArchTexts(
    const std::vector<JOV_VektObject*>& objects);
/// The first one, or null.
JOV_VektObjectGroupTextPath* FindTextOnPath(const std::vector<JOV_VektObject*>& objects);

/// The names of the fonts that a tree's glyphs have and this machine lacks, each once.
std::vector<JOV_String> CollectMissingFonts(const JOV_VektObject& tree);
