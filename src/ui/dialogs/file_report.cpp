/*
 * Gathers messages about files by their reason and shows them in one message box. Add joins names
 * that share a reason, and Show takes all notes out, puts the errors first and builds one text
 * from them. A lone file is named in the title instead of the text.
 */
#include "ui/dialogs/file_report.h"

#include <algorithm>

#include "ui/dialogs/message_box.h"

namespace {

enum ReportTexts : unsigned { kAndMore = 151400 };

JOV_String ListNames(const std::vector<std::string>& names) {
  constexpr size_t kMostNamed = 3;
  std::string listed = names[0];
  for (size_t i = 1; i < std::min(names.size(), kMostNamed); ++i) listed += ", " + names[i];
  // Five names give the first three and a count of 2.
  return names.size() <= kMostNamed
             ? JOV_String(listed)
             : FormatString(kAndMore, listed.c_str(), int(names.size() - kMostNamed));
}

}  // namespace

void FileReport::Add(const std::string& name, unsigned titleId, const JOV_String& reason,
                     bool bError) {
  const auto same = std::ranges::find(m_vNotes, reason, &Note::reason);
  if (same == m_vNotes.end())
    m_vNotes.push_back({{name}, titleId, reason, bError});
  else
    same->names.push_back(name);
}

void FileReport::Show(JOV_Dialog* owner, unsigned titleOfSeveral) {
  std::vector<Note> notes = std::exchange(m_vNotes, {});
  if (notes.empty()) return;
  // Each group keeps its order, and notes[0] now tells whether there is any error at all.
  std::ranges::stable_partition(notes, &Note::bError);
  const bool isOfOne = notes.size() == 1 && notes[0].names.size() == 1;
  std::string text;
  for (const Note& note : notes) {
    if (!text.empty()) text += "\n\n";
    if (!isOfOne) text += ListNames(note.names).Std() + ":\n";
    text += note.reason.Std();
  }
  using Box = JOV_MessageBoxOptions;
  // The text is passed as an argument, so a percent sign in a file name isn't read as a format.
  Box(owner, Box::kOk | (notes[0].bError ? Box::kError : Box::kNotice))
      .Show(isOfOne ? FormatString(notes[0].titleId, notes[0].names[0].c_str())
                    : JOV_String(titleOfSeveral),
            "%s", text.c_str());
}
