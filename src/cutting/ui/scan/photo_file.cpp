#include "cutting/ui/scan/photo_file.h"

#include "imaging/media_importer.h"
#include "ui/dialogs/file_dialog.h"
#include "ui/dialogs/filter_sets.h"
#include "ui/dialogs/progress_hud.h"

bool ChoosePhoto(JOV_Dialog* owner, JOV_Path& path, JOV_Image& photo) {
  const JOV_Path chosen = ChoosePictureFile(owner);
  if (chosen.IsEmpty()) return false;
  bool isRead = false;
  JOV_ProgressHUD wait(owner);
  StartWorkerThread(
      {.work = [&](JOV_Thread&) { isRead = LoadPictureFile(chosen, photo, 24); }, .window = &wait});
  if (isRead)
    path = chosen;
  else
    JOV_FileDialog::ShowOpenError(chosen);
  return isRead;
}
