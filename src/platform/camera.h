#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <thread>
#include <vector>

#include "foundation/event.h"

struct CameraFrame {
  long nWidth = 0;
  long nHeight = 0;
  std::vector<uint8_t> vPixels;  // red, green and blue; rows from the top, without gaps
};

/// Where frames come from. It is read on a thread of its own.
class CameraSource {
 public:
  enum Result { kFrame, kNotYet, kGone };
  virtual ~CameraSource() = default;
  /// Waits a moment at most.
  virtual Result Read(CameraFrame& frame) = 0;
};

/// The live picture of a video camera.
///
///     camera.m_ImageEvent.Attach([this](const CameraFrame* frame) { Show(frame); });
///     if (camera.Init("HDCAM")) camera.Start();
///
/// Main thread only. The frames come there too, also while a modal window is open; one that wasn't
/// fetched before the next is dropped.
class JOV_WebCamera {
 public:
  ~JOV_WebCamera() { Kill(); }

  /// Opens the first camera whose name contains this one. False, changing nothing, without one.
  bool Init(const std::string& name);
  /// False before Init.
  bool Start();
  /// Also removes all who listen.
  void Stop();
  /// Stops, and frees the camera for other programs.
  void Kill();

  /// Null when the camera was pulled out.
  JOT_Event<const CameraFrame*> m_ImageEvent;

  /// How a name becomes a source; tests put in their own.
  static std::function<std::unique_ptr<CameraSource>(const std::string& name)> s_Open;

 private:
  struct Mailbox;
  void StopReading();

  std::unique_ptr<CameraSource> m_pSource;
  std::shared_ptr<Mailbox> m_pMailbox;
  std::jthread m_Reader;
};
