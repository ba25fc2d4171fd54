#pragma once

#include <atomic>

#include "foundation/string.h"

/// What a driver on its worker and the window that shows it know of each other. The window sets
/// cancelled and paused, the driver everything else. By itself it only keeps the flags: a window
/// derives from it, and its overrides are called on the worker.
class JOV_VektProgress {
 public:
  virtual ~JOV_VektProgress() = default;

  /// For a new run: clears all flags but that of the hidden Pause button, the bar and the text.
  virtual void Reset();

  virtual void SetStatus(const JOV_String& text) {}
  void SetStatusId(unsigned id) { SetStatus(JOV_String(id)); }
  virtual void SetRange(long min, long max) {}
  virtual long GetProgress() const { return 0; }
  virtual void SetProgress(long value) {}
  void IncrementProgress(long delta) { SetProgress(GetProgress() + delta); }
  /// What a machine tells about itself while it works, for those that do.
  enum class Detail { kMachine, kFirmware, kMat };
  virtual void SetDetail(Detail detail, const JOV_String& text) {}

  void SetCancelled(bool bCancelled) { m_bCancelled = bCancelled; }
  bool IsCancelled() const { return m_bCancelled; }
  void SetPaused(bool bPaused) { m_bPaused = bPaused; }
  bool IsPaused() const { return m_bPaused; }
  /// The driver has come to a halt, or has gone on again.
  void AcknowledgePause(bool bAcknowledged);
  bool IsPauseAcknowledged() const { return m_bPauseAcknowledged; }
  /// The machine has long taken nothing.
  void SetHeld(bool bHeld) { m_bHeld = bHeld; }
  bool IsHeld() const { return m_bHeld; }
  void SetDone(bool bDone);

  /// Which buttons can be used.
  void SetCanCancel(bool bCan) { Allow(m_bCanCancel, bCan); }
  void SetCanPause(bool bCan) { Allow(m_bCanPause, bCan && !m_bPauseHidden); }
  void SetCanStart(bool bCan) { Allow(m_bCanStart, bCan); }
  void SetCanRefresh(bool bCan) { Allow(m_bCanRefresh, bCan); }
  void HidePause();
  bool CanCancel() const { return m_bCanCancel; }
  bool CanPause() const { return m_bCanPause; }
  bool CanStart() const { return m_bCanStart; }
  bool CanRefresh() const { return m_bCanRefresh; }
  bool IsPauseHidden() const { return m_bPauseHidden; }

 protected:
  virtual void OnButtonsChanged() {}
  virtual void OnPauseAcknowledged() {}
  virtual void OnDone() {}

 private:
  void Allow(std::atomic<bool>& flag, bool bCan);

  std::atomic<bool> m_bCancelled = false;
  std::atomic<bool> m_bPaused = false;
  std::atomic<bool> m_bHeld = false;
  std::atomic<bool> m_bDone = false;
  std::atomic<bool> m_bCanCancel = false;
  std::atomic<bool> m_bCanPause = false;
  std::atomic<bool> m_bCanStart = false;
  std::atomic<bool> m_bCanRefresh = false;
  std::atomic<bool> m_bPauseAcknowledged = false;
  std::atomic<bool> m_bPauseHidden = false;
};
