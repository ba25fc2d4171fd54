#pragma once

#include "ui/controls/static_text.h"
#include "ui/dialog.h"

class JOV_VektDevice;

/// Tells why a driver could not reach its machine, and what to check for that kind of connection.
class JOV_VektCutterNotFoundDialog : public JOV_Dialog {
 public:
  explicit JOV_VektCutterNotFoundDialog(const JOV_VektDevice& device) : m_Device(device) {}
  void Run(JOV_Dialog* owner) { DoModal("JOVNS_VektCutterNotFoundWindowController", owner); }

 private:
  void InitControls() override;

  const JOV_VektDevice& m_Device;
  JOV_ControlStaticText m_Message{this, 'sMsg'};
  JOV_ControlStaticText m_Advice{this, 'sAdv'};
};
