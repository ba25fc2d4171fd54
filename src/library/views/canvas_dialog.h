#pragma once

#include "document/objects/canvas_object.h"
#include "library/data/mats.h"
#include "library/views/browser.h"
#include "library/views/placement_fields.h"
#include "ui/color/color_button.h"
#include "ui/controls/drop_list.h"

class Workspace;

/// Chooses the template that lies under the current page's design, a shirt or a bag, and lays it
/// out. The page shows each change at once. The command is 'mCnv'.
class JOV_VektMyCanvasDialog : public JOV_Dialog {
 public:
  explicit JOV_VektMyCanvasDialog(Workspace& workspace);

  /// False, and the page is as it was, when the user cancels.
  bool Run();
  void ChooseFile(const JOV_Path& file);

 private:
  void InitControls() override;
  void UpdateControls() override;
  bool OnCommand(long id) override;
  void OnEditEnd(long id) override;
  PlacementFields::Values GetValues(double& angle);
  JOV_VektObjectCanvas* GetCanvas() const;
  /// Puts the view on the page in the size of its file; with the flips of the one before, as the
  /// same template's are. Null when it can't be read.
  JOV_VektObjectCanvas* LoadView(const MatTemplate::View& view, bool bFlipped);
  void Resize(double width, double height);
  void Apply();

  Workspace& m_Workspace;
  MatCatalogue m_Catalogue;
  MatTemplate m_Template;
  JOV_VektCanvasSettings m_Settings;

  LibraryBrowser m_Browser;
  PlacementFields m_Fields;
  JOV_ControlDropList m_View{this, 'mViw'};
  JOV_ControlDropList m_Size{this, 'mSiz'};
  JOV_ControlCheckBox m_FlipH{this, 'cFlH'};
  JOV_ControlCheckBox m_FlipV{this, 'cFlV'};
  JOV_ControlCheckBox m_Fill{this, 'cFil'};
  JOV_ControlColorButton m_Color{this, 'bCol'};
  JOV_ControlButton m_Remove{this, 'bRem'};
};
