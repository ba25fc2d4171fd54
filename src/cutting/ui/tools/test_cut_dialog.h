#pragma once

#include "cutting/ui/tools/tool_controls.h"

class CutSession;

/// Cuts a small figure as often as the user likes, with values that only OK keeps.
class JOV_VektCutterTestCutDialog : public JOV_Dialog {
 public:
  explicit JOV_VektCutterTestCutDialog(CutSession& session);
  long Run(JOV_Dialog* owner);

 private:
  void InitControls() override;
  bool OnCommand(long id) override;

  CutSession& m_Session;
  JOV_VektCutSettingsMaterialControls4 m_Tool;
};
