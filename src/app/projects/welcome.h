#pragma once

#include "app/frame/frame_panes.h"
#include "project/project_entry.h"
#include "ui/controls/button.h"
#include "ui/controls/image_well.h"
#include "ui/controls/item_view.h"
#include "ui/controls/static_text.h"

/// A grid of projects by their pictures, of which a click chooses one.
class ProjectThumbnails : public JOV_ControlItemView {
 public:
  using JOV_ControlItemView::JOV_ControlItemView;

  /// The text is shown while there are none.
  void SetFiles(const std::vector<JOV_Path>& files, unsigned emptyTextId);

  JOT_Event<JOV_Path> m_EventChosen;
  /// With the name of the file under the pointer, or none.
  JOT_Event<JOV_String> m_EventHover;

  void OnMouseMove(const JOV_MouseEvent& event) override { Hover(HitTest(event.x, event.y)); }
  void OnMouseLeave() override { Hover(-1); }

 private:
  long GetItemCount() const override { return long(m_vEntries.size()); }
  JOV_String GetItemName(long item) const override;
  long GetItemWidth() const override;
  long GetItemHeight() const override;
  void DrawItem(const QV_DRAWITEM& item) override;
  bool UseItem(long item) override;
  void Hover(long item);

  std::vector<JOV_VektFileEntryDravo> m_vEntries;
  long m_nHovered = -1;
};

/// The projects that were brought back after crashes.
class JOV_VektRecoveredDocsUI : public JOV_Dialog {
 public:
  /// Shows them, and opens the one that the user chooses.
  static void Run(Workspace& workspace);

 private:
  void InitControls() override;
  bool OnCommand(long id) override;

  std::vector<JOV_Path> m_vFiles;
  JOV_Path m_Chosen;
  JOV_ControlScrollView m_Scroll{this, 'uThs'};
  ProjectThumbnails m_Thumbnails{this, 'uThb'};
  JOV_ControlStaticText m_FileName{this, 'sRnm'};
  JOV_ControlButton m_RemoveAll{this, 'bRem'};
};

/// What the main window shows while no document is open.
class JOV_VektWelcomeUI : public FramePane {
 public:
  explicit JOV_VektWelcomeUI(Workspace& workspace);

 private:
  void InitControls() override;
  void UpdateControls() override;
  bool OnCommand(long id) override;

  JOV_ControlImage m_Logo{this, 'uLog'};
  JOV_ControlScrollView m_Scroll{this, 'uThs'};
  ProjectThumbnails m_Thumbnails{this, 'uThb'};
  JOV_ControlStaticText m_FileName{this, 'sRnm'};
  JOV_ControlButton m_Recovered{this, 'bRec'};
  JOV_ControlButton m_Clear{this, 'bClr'};
};

/// Asks whether what crashed runs have left is to be brought back, and does it.
void OfferRecovery(Workspace& workspace);
