#pragma once

#include <deque>
#include <functional>

#include "cutting/driver/device.h"
#include "cutting/driver/progress.h"
#include "foundation/event.h"

class JOV_Dialog;
class JOV_VektControlBladeMover;

/// Lets a window work with a machine without ever waiting for it: the driver's calls run on a
/// worker, in the order in which they were posted. Until Finish, nobody else uses the driver.
///
///     m_Head.Post([&](JOV_VektDevice& device) { return device.BeginJob(mat,
///     &m_Head.GetProgress()); },
///                 [this](bool bDone) { m_Pad.Enable(bDone); });
///     m_Head.Connect(m_Pad);
class HeadSession {
 public:
  using Call = std::function<bool(JOV_VektDevice&)>;

  explicit HeadSession(JOV_VektDevice& device);
  ~HeadSession() { Finish(nullptr); }

  /// `then` gets the call's answer on the main thread, while the driver is at rest.
  void Post(Call call, std::function<void(bool)> then = {});
  /// The pad's arrows move the head for as long as this lives.
  void Connect(JOV_VektControlBladeMover& pad);
  /// What one of its arrows does.
  void Jog(JOV_VektDevice::Direction direction, int nStep);
  /// Stops the head and waits for all calls behind a window; a machine that doesn't take them is
  /// given up. No `then` is called any more. The driver stays connected.
  void Finish(JOV_Dialog* owner);

  JOV_VektProgress& GetProgress() { return m_Progress; }
  /// After a move by the pad: where the head is, or none when the machine was lost.
  JOT_Event<std::optional<JOV_VektDevice::Position>> m_EventMoved;

 private:
  struct Entry {
    Call call;
    std::function<void(bool)> then;
  };

  void StartNext();
  void PostMove(std::function<void(JOV_VektDevice&)> move);

  JOV_VektDevice& m_Device;
  JOV_VektProgress m_Progress;
  JOV_VektControlBladeMover* m_pPad = nullptr;
  std::deque<Entry> m_Queue;
  std::shared_ptr<bool> m_pAlive = std::make_shared<bool>();
  bool m_bWorking = false;
  bool m_bMoving = false;
  bool m_bFinished = false;
};
