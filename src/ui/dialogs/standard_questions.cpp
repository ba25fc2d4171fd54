/*
 * Asks two recurring questions through message boxes, and uses their check box to remember or
 * widen the answer.
 */
#include "ui/dialogs/standard_questions.h"

#include "ui/dialogs/message_box.h"

using Options = JOV_MessageBoxOptions;

long JOV_WarningDialog::ShowWarning(JOV_Dialog* owner, unsigned titleId, unsigned textId,
                                    bool& bShow) {
  if (!bShow) return 'ok  ';
  Options warning(owner, Options::kOkCancel | Options::kWarning);
  warning.sCheck = JOV_String(90050);
  const long answer = warning.ShowById(titleId, textId);
  // A cancel leaves bShow alone; otherwise later calls would agree unasked.
  if (answer == 'ok  ') bShow = !warning.bChecked;
  return answer;
}

JOV_FileReplaceDialog::Answer JOV_FileReplaceDialog::Ask(const JOV_Path& path, JOV_Dialog* owner) {
  if (!path.FileExists()) return kNoFile;
  Options question(owner, Options::kYesCancelNo | Options::kWarning);
  question.sAgree = JOV_String(90045);
  question.sDecline = JOV_String(90051);
  question.sCancel = JOV_String(90014);
  question.sCheck = JOV_String(90052);
  const JOV_String title = FormatString(90043, path.GetFileName().c_str());
  // Passed through "%s", so that a percent sign in the text isn't read as a format.
  switch (question.Show(title, "%s", JOV_String(90044).GetString())) {
    case 'ok  ':
      return question.bChecked ? kReplaceAll : kReplace;
    case 'No!!':
      return question.bChecked ? kKeepAll : kKeep;
    // Escape and closing the window end here too, as 'not!'.
    default:
      return kStop;
  }
}
