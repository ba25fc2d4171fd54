/*
 * Builds the line fill window and remembers its settings between uses. GetLastLineFill supplies
 * the starting values, which the base class replaces if the first selected shape has a line fill
 * of its own. Commit writes the confirmed values back to the application settings, where the next
 * window finds them.
 */
#include "effects/fills/line_fill_dialog.h"

#include "effects/fills/attachment_dialog.h"
#include "workspace/settings/app_settings.h"
#include "workspace/workspace.h"

namespace {

enum LineFillTexts { kLineFill = 4096 };

class JOV_VektLineFillDialog : public AttachmentDialog<JOV_VektLineFillSettings> {
 public:
  explicit JOV_VektLineFillDialog(Workspace& workspace)
      : AttachmentDialog(workspace, {"JOVNS_VektLineFillWindowController", kLineFill, kLineFill},
                         GetLastLineFill(workspace)) {
    AddLength('eSpc', m_Settings.fSpacing, {0.002, 99, 0.1, 0.1, 0.1});
    AddDirection('eAng', m_Settings.fAngle, 15);
    AddCount('eHat', m_Settings.nCrossHatch, {0, 10});
    AddFlag('cAlt', m_Settings.bAlternate);
    AddFlag('cKep', m_Settings.bKeepOutline);
  }

 private:
  // The values are stored before the base class commits, whatever that returns.
  bool Commit(ObjectChange change) override {
    JOV_VektAppSettings& last = m_Workspace.GetSettings();
    last.linefill_angle = m_Settings.fAngle;
    last.linefill_spacing = m_Settings.fSpacing;
    last.linefill_crosshatch = int(m_Settings.nCrossHatch);
    last.linefill_alternate = m_Settings.bAlternate;
    last.linefill_original = m_Settings.bKeepOutline;
    return FxDialog::Commit(std::move(change));
  }
};

const CommandRows kCommands{{'mOlf', ShowFx<JOV_VektLineFillDialog>, HasShapesSelected}};

}  // namespace

JOV_VektLineFillSettings GetLastLineFill(const Workspace& workspace) {
  const JOV_VektAppSettings& last = workspace.GetSettings();
  // The values are matched by position, so their order must follow the fields of the settings
  // struct.
  return {last.linefill_angle, last.linefill_spacing, last.linefill_crosshatch,
          last.linefill_alternate, last.linefill_original};
}
