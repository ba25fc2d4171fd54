#pragma once

#include "document/pictures/pattern_fill.h"
#include "library/views/browser.h"
#include "library/views/placement_fields.h"
#include "ui/controls/drop_list.h"
#include "workspace/preview/object_preview.h"

class Workspace;

/// Chooses a pattern and how it is laid, for the selection and for what is drawn next. The page
/// shows each change at once. The command is 'mFPt'.
class JOV_VektMyPatternsDialog : public JOV_Dialog {
 public:
  explicit JOV_VektMyPatternsDialog(Workspace& workspace);

  /// One undo step; false, and nothing has changed, when the user cancels.
  bool Run();
  /// A picture of the user's own follows the shape that it fills; the library's patterns are cloth,
  /// from which the shape is cut.
  void ChooseFile(const JOV_Path& file, bool bOwnPicture = false);

 private:
  void InitControls() override;
  void UpdateControls() override;
  bool OnCommand(long id) override;
  void OnEditEnd(long id) override;
  PlacementFields::Values GetValues();
  /// Takes the selection's or the next shape's. Where one picture fills several shapes it is that
  /// of the largest tile, or a change would repeat a photograph in the largest shape.
  void ReadPattern();
  void Apply();
  /// Lays a photograph on each selected shape, as that is turned. False if there are only letters.
  bool CoverShapes();

  Workspace& m_Workspace;
  const DocumentUnits m_eUnits;
  JOV_VektPatternFill m_Pattern;

  LibraryBrowser m_Browser;
  PlacementFields m_Fields;
  JOV_VektControlObjectPreview m_Preview{this, 'uPrv'};
  JOV_ControlEditBox m_Skew{this, 'eSkw'};
  JOV_ControlDropList m_OffsetType{this, 'mOfs'};
  JOV_ControlEditBoxMeasure m_Offset{this, 'eOfs'};
  JOV_ControlCheckBox m_MirrorH{this, 'cMrH'};
  JOV_ControlCheckBox m_MirrorV{this, 'cMrV'};
  JOV_ControlButton m_Ok{this, 'ok  '};
};
