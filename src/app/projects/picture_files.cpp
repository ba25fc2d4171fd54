/*
 * Places a chosen picture file on the page, and reconnects pictures whose files were missing when
 * a project was read. AskForMissingImages takes the names and object ids that the reader collected
 * and shows the dialog for one name after the other. The file chosen there goes to Relink, which
 * looks up the ids on the pages and gives it to image objects and picture patterns that have no
 * picture yet. Each name that is settled becomes an undo step of its own.
 */
#include "app/projects/picture_files.h"

#include "app/files/import_files.h"
#include "document/data.h"
#include "document/objects/canvas_object.h"
#include "document/pages/page.h"
#include "document/pictures/image_object.h"
#include "document/pictures/pattern_fill.h"
#include "project/context.h"
#include "ui/dialogs/filter_sets.h"
#include "workspace/tables/command_table.h"
#include "workspace/undo_scope.h"
#include "workspace/workspace.h"

namespace {

enum Texts : unsigned { kRelinkText = 103000 };

void OnImportImage(Workspace& workspace) {
  if (const JOV_Path file = ChoosePictureFile(workspace.GetOwner()); !file.IsEmpty())
    ImportFileIntoPage(workspace, file);
}

const CommandRows kCommands{{.code = 'mImg', .run = OnImportImage, .enabled = Always}};

/// False when the file can't be read.
bool Relink(JOV_VektObject& object, const JOV_Path& file) {
  // An object that has its picture by now counts as done and keeps it.
  if (JOV_VektObjectImage* image = AsImage(object))
    return image->GetPicture() || image->ReloadFromFile(file);
  const auto& laid = object.GetAppearance().pattern;
  if (!laid || laid->m_pPicture) return true;
  // The file is loaded into a copy, so one that can't be read leaves the object's own fill as it
  // was.
  JOV_VektPatternFill pattern = *laid;
  if (!pattern.SetImageFile(file)) return false;
  object.SetPatternFill(&pattern);
  return true;
}

/// On the page or in its template; null where it isn't.
JOV_VektObject* Find(const JOV_VektPage& page, int64_t id) {
  JOV_VektObject* found = page.FindObjectById(id);
  if (JOV_VektObjectCanvas* canvas = page.GetCanvasObject(); canvas && !found)
    canvas->VisitTree([&](JOV_VektObject& part) {
      if (part.GetObjectId() == id) found = &part;
    });
  return found;
}

bool Relink(JOV_VektData& data, const std::vector<int64_t>& ids, const JOV_Path& file) {
  for (const auto& page : data.GetPages())
    for (const int64_t id : ids)
      if (JOV_VektObject* object = Find(*page, id); object && !Relink(*object, file)) return false;
  return true;
}

}  // namespace

JOV_Path JOV_VektImageMissingDialog::Run(JOV_Dialog* owner) {
  return DoModal("JOVNS_VektImageMissingWindowController", owner) == 'ok  ' ? m_Replacement
                                                                            : JOV_Path();
}

bool JOV_VektImageMissingDialog::OnCommand(long id) {
  if (id != 'bRep') return false;
  m_Replacement = ChoosePictureFile(this);
  if (!m_Replacement.IsEmpty()) EndModal('ok  ');
  return true;
}

void AskForMissingImages(Workspace& workspace, const JOV_VektDravoContext& found) {
  for (const auto& [name, ids] : found.missingImages) {
    // Asks again after a file that couldn't be read. An empty path ends the loop: that picture
    // stays missing, and the next name has its turn.
    for (JOV_Path file;
         !(file = JOV_VektImageMissingDialog(name).Run(workspace.GetOwner())).IsEmpty();) {
      UndoScope step(workspace, kRelinkText);
      if (Relink(*workspace.GetCurrentData(), ids, file)) {
        step.Commit();
        break;
      }
      JOV_FileDialog::ShowOpenError(file);
    }
  }
}
