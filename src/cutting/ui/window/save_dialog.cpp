/*
 * Asks for a file name and a folder, and hands them to the session once the user has agreed.
 * InitControls proposes a name from the page, the last folder and a setting for the marks. On OK,
 * UpdateData checks the name, adds the ending, lets GetFiles work out which files the jobs would
 * give, and asks about those that exist. The path and the choice of marks are stored after the
 * last answer, so a refusal leaves both as they were.
 */
#include "cutting/ui/window/save_dialog.h"

#include "cutting/models/page_marks.h"
#include "cutting/ui/form_rows.h"
#include "cutting/ui/run/cut_session.h"
#include "cutting/ui/run/job_loop.h"
#include "document/data.h"
#include "document/output/output_tree.h"
#include "foundation/files/in_folder.h"
#include "platform/folders.h"
#include "ui/dialogs/file_dialog.h"
#include "ui/dialogs/message_box.h"

namespace {

enum Texts : unsigned {
  kReplaceTitle = 1266,
  kNoFolder = 3047,
  kBadName = 3090,
  kProgram = 10000,
  kChooseFolder = 11193,
  kReplaceQuestion = 111027,
};

using Dialog = JOV_VektCutterSaveCutDialog;

}  // namespace

void Dialog::InitControls() {
  std::string name = NamePage(m_Session.document).Std();
  // UpdateData refuses a slash, so a page called "A/B" is proposed as "A-B".
  std::ranges::replace(name, '/', '-');
  m_Name.SetText(name + "." + m_Session.GetDevice().GetDumpExtension());
  if (!s_Folder.FolderExists()) s_Folder = platform::GetFolder(platform::Folder::kDocuments);
  m_Folder.SetText(s_Folder.GetPathText());
  // Nobody aims at the marks of a job that comes from a file.
  const bool bFindsMarks = m_Session.GetSettings().GetPrintCutKind() == PrintCutKind::kBySensor;
  ShowRow(*this, 'cReg', bFindsMarks);
  // What a printer-cutter is given, it has printed. Elsewhere copies and tiles are for plain vinyl,
  // even if the page was printed before.
  const CopyGrid copies = m_Session.jobs.GetLayout().copies;
  const bool bOnce =
      copies.nAlongLength * copies.nAlongWidth == 1 && m_Session.jobs.GetTileBounds().IsEmpty();
  m_Marks.SetCheck(m_Session.GetSettings().Has2(CAP2_PAGE_COUNT) ||
                   (bFindsMarks && bOnce && HasMarksOnPrint(m_Session.page, m_Session.cutter)));
}

bool Dialog::OnCommand(long id) {
  if (id != 'bLoc') return false;
  JOV_FolderChooseDialog chooser;
  chooser.settings.strTitle = JOV_String(kChooseFolder);
  chooser.settings.initialPath = s_Folder;
  if (chooser.DoModal(this)) s_Folder = chooser.GetPath();
  m_Folder.SetText(s_Folder.GetPathText());
  return true;
}

// The list of files depends on how the jobs are built, so they are built with the chosen marks,
// listed, and built again without them.
std::vector<JOV_Path> Dialog::GetFiles(const JOV_Path& path) const {
  m_Session.bToMarks = m_Marks.GetCheck();
  m_Session.BuildJobs(true);
  const std::vector<JOV_Path> files = GetJobFiles(m_Session, path);
  m_Session.bToMarks = false;
  m_Session.BuildJobs(true);  // the window behind this one lists their groups
  return files;
}

bool Dialog::UpdateData() {
  std::string name = TrimToStdString(m_Name.GetText().GetString());
  // An empty name and one of dots alone, such as "..", have no character other than a dot and are
  // refused.
  const bool bPlainName = name.find_first_not_of('.') != name.npos && name.find('/') == name.npos;
  if (!s_Folder.FolderExists() || !bPlainName) {
    JOV_MessageBox(this, kProgram, s_Folder.FolderExists() ? kBadName : kNoFolder);
    return false;
  }
  // By its ending a machine finds the file on a memory stick.
  const std::string ending = std::string(".") + m_Session.GetDevice().GetDumpExtension();
  // With the ending ".plt", "sign" becomes "sign.plt" and "sign.v2" becomes "sign.v2.plt".
  if (!JOV_String(JOV_Path(name).GetExtension(JOV_Path::kWithDot))
           .EqualsText(ending.c_str(), false))
    name += ending;
  const JOV_Path path = InFolder(s_Folder, name);
  for (const JOV_Path& file : GetFiles(path))
    if (file.FileExists() &&
        !Ask(this, kReplaceTitle, kReplaceQuestion, file.GetFileName().c_str()))
      return false;
  m_Session.savePath = path;
  m_Session.bSaveWithMarks = m_Marks.GetCheck();
  return true;
}
