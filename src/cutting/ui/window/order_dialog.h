#pragma once

#include "cutting/job/cut_sequence.h"
#include "ui/controls/button.h"
#include "ui/controls/drop_list.h"
#include "ui/controls/list_view.h"
#include "ui/controls/measure_edit_box.h"
#include "ui/controls/value_controls.h"
#include "ui/dialog.h"
#include "workspace/preview/object_preview.h"

class CutSession;

/// A job in grey, and over it how far a replay of its paths has come.
class JOV_VektControlCutPathSorterPreview : public JOV_VektControlObjectPreview {
 public:
  using JOV_VektControlObjectPreview::JOV_VektControlObjectPreview;
  enum Phase { kChosen, kMoving, kArrived, kCutting, kCut };
  struct Step {
    long nRow = -1;
    Phase nPhase = kChosen;
    long nFirstDone = 0;  // the rows from this one on are shown as cut
  };

  void ShowStep(Step step);

  std::vector<const CutOutline*> vRows;  // in the order of cutting
  JOV_Point<double> origin;

 private:
  void DrawOverlay(JOV_GfxContext2d& context) override;

  Step m_Step;
};

/// Shows in which order the paths of the session's jobs are sent, plays it, and lets the user
/// choose another. Only OK changes the document.
class JOV_VektCutPathSorterDialog : public JOV_Dialog {
 public:
  explicit JOV_VektCutPathSorterDialog(CutSession& session);
  long Run(JOV_Dialog* owner) { return DoModal("JOVNS_VektCutOrderWindowController", owner); }
  const std::vector<const CutOutline*>& GetRows() const { return m_Preview.vRows; }

 private:
  enum class State { kStopped, kPlaying, kPaused };

  void InitControls() override;
  bool UpdateData() override;
  bool OnCommand(long id) override;
  void OnEditEnd(long id) override;
  void OnTimer(long id) override;

  void ShowJob();
  void Sort();
  void SetState(State state);
  long GetStepsPerRow() const { return m_ShowMoves.GetCheck() ? 4 : 2; }
  /// Where the slider is; a replay leaves what it has passed.
  void ShowPosition(bool bReplaying);

  CutSession& m_Session;
  JOV_VektCutOrderOptions m_Options;
  std::optional<CutTask> m_Task;
  std::optional<CutSequence> m_Sequence;
  State m_nState = State::kStopped;
  long m_nFirstPlayed = 0;

  JOV_VektControlCutPathSorterPreview m_Preview{this, 'uPrv'};
  JOV_ControlDropList m_Job{this, 'mJob'}, m_Sort{this, 'mSrt'}, m_Speed{this, 'mSpd'};
  JOV_ControlCheckBox m_Compound{this, 'cCmp'}, m_InnerFirst{this, 'cInp'}, m_Bands{this, 'cRmv'};
  JOV_ControlCheckBox m_ShowMoves{this, 'cShm'};
  JOV_ControlEditBoxMeasure m_Band{this, 'eRmv'};
  JOV_ControlListView m_Paths{this, 'lvFl'};
  JOV_ControlButton m_Play{this, 'bPly'};
  JOV_ControlSlider m_Position{this, 'slPl'};
};
