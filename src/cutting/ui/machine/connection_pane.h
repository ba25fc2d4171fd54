#pragma once

#include <map>
#include <memory>

#include "cutting/models/cutter.h"
#include "ui/controls/drop_list.h"
#include "ui/controls/edit_box.h"
#include "ui/controls/static_text.h"
#include "ui/dialog.h"

class CutSession;

/// How a cutter is reached. What the user chooses goes into its settings at once, and nothing else
/// does: a port that is unplugged stays remembered.
class ConnectionPane : public JOV_Dialog {
 public:
  static constexpr char kForm[] = "JOVNS_VektCutSettingsPane_ConnectionViewController";

  explicit ConnectionPane(JOV_VektCutter& cutter) : m_Cutter(cutter) {}

  void UpdateControls() override;
  /// 'bTst' when the user asks for a test, and the control's id after a change.
  JOT_Event<long> m_EventUsed;

 private:
  bool OnCommand(long id) override;
  void OnEditEnd(long id) override;
  void FindPorts(ConnectionType type);
  void ShowPorts();

  JOV_VektCutter& m_Cutter;
  /// None while they are looked for. The searches outlive the pane, which doesn't wait for them.
  using Found = std::map<ConnectionType, std::optional<JOV_VektDevicePortList>>;
  std::shared_ptr<Found> m_pFound = std::make_shared<Found>();
  JOV_VektDevicePortList m_vListed;  // after the list's first entry

  JOV_ControlDropList m_Kind{this, 'mCnT'};
  JOV_ControlStaticText m_PortLabel{this, 'sPrt'};
  JOV_ControlDropList m_Port{this, 'mPrt'};
  JOV_ControlEditBox m_Address{this, 'ePrt'};
  JOV_Control m_Refresh{this, 'bRfh'};
};

/// The same in a window of its own, where Cancel changes nothing.
class JOV_VektCutterPortDialog : public JOV_Dialog {
 public:
  explicit JOV_VektCutterPortDialog(CutSession& session);
  long Run(JOV_Dialog* owner);

 private:
  void InitControls() override;

  CutSession& m_Session;
  ConnectionPane m_Connection;
};
