/*
 * Opens a window with a single field, the spacing of the holes, and leaves reading the selection
 * and attaching the result to the base classes.
 */
#include "effects/fills/attachment_dialog.h"

namespace {

enum PierceTexts { kPierce = 4097 };

class JOV_VektPierceDialog : public AttachmentDialog<JOV_VektPierceData> {
 public:
  explicit JOV_VektPierceDialog(Workspace& workspace)
      : AttachmentDialog(workspace, {"JOVNS_VektPierceWindowController", kPierce, kPierce,
                                     FxWindow::kAutomatic}) {
    AddLength('eSpc', m_Settings.dSpacing, {0.002, 99, 0.01});
  }
};

const CommandRows kCommands{{'mOpc', ShowFx<JOV_VektPierceDialog>, HasShapesSelected}};

}  // namespace
