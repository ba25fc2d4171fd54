#pragma once

#include <map>

#include "cutting/job/job_list.h"
#include "cutting/ui/preview/cut_preview.h"
#include "cutting/ui/tools/tool_controls.h"
#include "ui/controls/image_well.h"

/// Its name and holder, and a warning if the cutter has none of that name, so that other values are
/// used.
JOV_String GetMaterialTitle(const JOV_VektCutByMaterialPreset::CUT_MATERIAL_PRESET& group,
                            const JOV_VektCutterSettings& settings);
/// Of the step that begins at a place among the jobs: its colour, materials and tile, in the user's
/// language.
JOV_String GetJobTitle(CutSession& session, size_t step);

/// A pen with the set that it is from, which may have others of its name.
JOV_String GetPenTitle(const JOV_VektPen& pen);

/// Waits before one job of several, while the user changes the material or the pen. What is set
/// here holds for the rest of the run, wherever that goes on with the same colour and pen.
class JOV_VektCutColorJobDialog4 : public JOV_Dialog {
 public:
  JOV_VektCutColorJobDialog4(CutSession& session, size_t index);
  /// 'bCut', 'bSkp' to pass this job over, or 'bStp' to end the run.
  long Run(JOV_Dialog* owner) { return DoModal("JOVNS_VektCutColorJobWindowController", owner); }
  const JOV_VektControlCutPreview& GetPreview() const { return m_Preview; }

 private:
  void InitControls() override;
  /// Nothing is cut or creased.
  bool OnlyDraws() const;
  /// The user has to change what is in the holder.
  bool IsToBePutIn(int holder, ToolKind kind) const;
  /// On which something is drawn or folded here. Empty where the run has no other, or it has no
  /// name.
  std::string GetNameOfMaterialBelow() const;
  /// What is to be put in where, and then pressed.
  std::string GetAdvice() const;
  void StoreTools();
  bool OnCommand(long id) override;
  bool OnClose() override { return OnCommand('bStp'); }

  CutSession& m_Session;
  const size_t m_nIndex;
  JOV_VektCutJob& m_Job;
  const CutTask m_Task;
  const std::map<int, JOV_VektCutJob::Tool> m_Tools;  // of the step, by holder
  JOV_VektCutter m_Cutter;                            // a copy, with the job's tools

  JOV_VektCutSettingsMaterialControls4 m_Tool;
  JOV_VektControlCutPreview m_Preview{this};
  JOV_ControlStaticText m_Number{this, 'sJob'}, m_Title{this, 'sJbt'}, m_Advice{this, 'sSet'};
  JOV_ControlStaticText m_PenName{this, 'sPCn'};
  JOV_ControlImage m_Color{this, 'uCol'}, m_PenColor{this, 'uPCl'};
  JOV_ControlButton m_Cut{this, 'bCut'};
};
