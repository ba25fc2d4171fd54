#pragma once

#include <optional>

#include "foundation/point.h"
#include "ui/dialogs/file_dialog.h"

class Workspace;

/// Reads a file of the table of formats on a worker and puts it onto the current page as one undo
/// step: at a point in inches, or where the user is looking and it fits onto the mat. Without a
/// document it makes one. The user is told unless the file came in whole. Of several pages the user
/// chooses one. False when nothing was added.
bool ImportFileIntoPage(Workspace& workspace, const JOV_Path& path,
                        std::optional<JOV_Point<double>> point = {});

/// The same for File > Import, where a PNG picture comes with an outline to cut around it, and a
/// plotter file lies in the mat's corner, as the job that it was.
bool ImportChosenFile(Workspace& workspace, const JOV_Path& path,
                      std::optional<JOV_Point<double>> point = {});

/// Asks for files to import. It lists every format that can be read, and shows the drawing under
/// the choice.
class JOV_VektImportDialog : public JOV_FileOpenDialog {
 public:
  JOV_VektImportDialog();
  bool DrawPreview(const JOV_Path& path, JOV_GfxContext2d& context) const override;
};
