#pragma once

#include "foundation/files/path.h"
#include "ui/controls/static_text.h"
#include "ui/dialog.h"

class Workspace;
struct JOV_VektDravoContext;

/// Tells of a picture file that a project links to and that isn't there, and lets the user find it.
class JOV_VektImageMissingDialog : public JOV_Dialog {
 public:
  explicit JOV_VektImageMissingDialog(JOV_String fileName) : m_sFileName(std::move(fileName)) {}
  /// Empty when the user goes on without it.
  JOV_Path Run(JOV_Dialog* owner);

 private:
  void UpdateControls() override { m_Name.SetText(m_sFileName); }
  bool OnCommand(long id) override;

  JOV_String m_sFileName;
  JOV_Path m_Replacement;
  JOV_ControlStaticText m_Name{this, 'sFnt'};
};

/// For each file that the reader of the current document has missed.
void AskForMissingImages(Workspace& workspace, const JOV_VektDravoContext& found);
