/*
 * Changes the atomic flags first and calls the overridable hooks afterwards, so that an override
 * already reads the new state.
 */
#include "cutting/driver/progress.h"

void JOV_VektProgress::Reset() {
  m_bCancelled = m_bPaused = m_bDone = m_bPauseAcknowledged = false;
  m_bCanCancel = m_bCanPause = m_bCanStart = m_bCanRefresh = false;
  OnButtonsChanged();
  SetProgress(0);
  SetStatus("");
}

void JOV_VektProgress::AcknowledgePause(bool bAcknowledged) {
  m_bPauseAcknowledged = bAcknowledged;
  OnPauseAcknowledged();
}

void JOV_VektProgress::SetDone(bool bDone) {
  m_bDone = bDone;
  if (bDone) OnDone();
}

void JOV_VektProgress::HidePause() {
  // Reset leaves this set, so a later SetCanPause(true) has no effect.
  m_bPauseHidden = true;
  SetCanPause(false);
}

void JOV_VektProgress::Allow(std::atomic<bool>& flag, bool bCan) {
  flag = bCan;
  OnButtonsChanged();
}
