#pragma once

#include "app/frame/mat_sizes.h"
#include "ui/controls/button.h"
#include "ui/controls/drop_list.h"
#include "ui/controls/list_view.h"
#include "ui/controls/measure_edit_box.h"
#include "ui/dialog.h"

/// What the dialogs have in common that ask for a mat: its two sides, in units that the user
/// chooses. The width is measured across the cutter, and the height along the feed.
class MatSizeDialog : public JOV_Dialog {
 public:
  MatSizeDialog(MatSize size, DocumentUnits units) : m_Size(size), m_nUnits(units) {}

  MatSize GetSize() const { return m_Size; }
  DocumentUnits GetUnits() const { return m_nUnits; }

 protected:
  void InitControls() override;
  /// Tells the user of a size that no mat can have.
  bool UpdateData() override;
  bool OnCommand(long id) override;
  /// Shows what was typed with its unit, as everywhere.
  void OnEditEnd(long id) override;
  void ShowSize(MatSize size, DocumentUnits units);
  /// As it is typed now.
  MatSize ReadSize() const;

 private:
  MatSize m_Size;
  DocumentUnits m_nUnits;
  JOV_ControlEditBoxMeasure m_Width{this, 'eMtw'};
  JOV_ControlEditBoxMeasure m_Height{this, 'eMth'};
  JOV_ControlDropList m_Units{this, 'mUni'};
};

/// Any size, which can be kept in the user's list: "JOVNS_VektCustomMatSizeWindowController".
class JOV_VektCustomMatSizeDialog : public MatSizeDialog {
 public:
  using MatSizeDialog::MatSizeDialog;

 private:
  void InitControls() override;
  void UpdateControls() override;
  bool UpdateData() override;
  bool OnCommand(long id) override;

  JOV_ControlCheckBox m_Save{this, 'cSav'};
  JOV_ControlEditBox m_Name{this, 'eNam'};
  JOV_ControlListView m_List{this, 'lvSz'};
  JOV_ControlButton m_Remove{this, 'bRem'};
  JOV_ControlButton m_RemoveAll{this, 'bRma'};
};

/// The name and the mat of a new project: "JOVNS_VektNewProjectWindowController". It makes the
/// project itself.
class JOV_VektNewProjectDialog : public MatSizeDialog {
 public:
  explicit JOV_VektNewProjectDialog(Workspace& workspace);

 private:
  void InitControls() override;
  bool UpdateData() override;
  bool OnCommand(long id) override;
  void OnEditEnd(long id) override;

  Workspace& m_Workspace;
  std::vector<MatSize> m_vSizes;  // of the list's items but the last
  JOV_ControlEditBox m_Name{this, 'eNam'};
  JOV_ControlDropList m_Sizes{this, 'mSiz'};
  JOV_ControlDropList m_Orientation{this, 'mOri'};
};

/// The piece of material on the mat, in inches: "JOVNS_VektCustomMaterialSizeWindowController".
class JOV_VektCustomMaterialSizeDialog : public JOV_Dialog {
 public:
  MatSize size;

 private:
  void InitControls() override;
  bool UpdateData() override;

  // The fields are named for the turned mat.
  JOV_ControlEditBoxMeasure m_Across{this, 'eMtw'};
  JOV_ControlEditBoxMeasure m_Along{this, 'eMth'};
};
