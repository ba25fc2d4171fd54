/*
 * Shows the device's error text with one piece of advice; TCP is tested first, so a networked
 * cutter gets the network advice even when its profile sets placedByPad.
 */
#include "cutting/ui/cutters/not_found_dialog.h"

#include "cutting/ui/run/cut_session.h"

namespace {
enum Texts : unsigned { kCheckMatCutter = 3077, kCheckCable = 3107, kCheckNetwork = 111042 };
}

void JOV_VektCutterNotFoundDialog::InitControls() {
  const JOV_VektCutter& cutter = m_Device.GetCutter();
  m_Message.SetText(m_Device.GetErrorText());
  m_Advice.SetTextFromId(cutter.GetSettings().m_nConnectionType == ConnectionType::kTcp
                             ? kCheckNetwork
                         : cutter.GetProfile().placedByPad ? kCheckMatCutter
                                                           : kCheckCable);
}
