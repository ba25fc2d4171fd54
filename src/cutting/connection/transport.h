#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "cutting/connection/connection_settings.h"

class JOV_DebugLog;

/// Why bytes don't get to a machine.
struct ConnectionFault {
  enum Kind {
    kNone,
    kNotFound,      // nothing that fits is attached
    kSeveral,       // more than one thing fits, and none was chosen
    kNoPort,        // the connection needs a port to be chosen
    kNoPermission,  // sDetail is the group that may use it
    kBusy,
    kNoDevice,  // the path names something else
    kSettings,  // the line can't be set up as asked
    kNoAnswer,
    kRefused,  // sDetail is the reason given
    kPassword,
    kLost,
    kUnsupported,
    kFile,
    kLostInCut,  // the tool may be down
  };
  Kind nKind = kNone;
  JOV_String sName;  // of the device, host or file
  JOV_String sDetail;

  /// What happened and what to do about it, for the user.
  JOV_String GetText() const;
};

/// One way for bytes to a machine. No call waits for long, so that its caller can give up in time;
/// one that fails leaves the reason in GetFault. Used by one thread at a time.
class JOV_Device {
 public:
  enum class Delivery { kDone, kWaiting, kFailed };

  virtual ~JOV_Device() = default;

  virtual bool Open(const JOV_DeviceSettings& settings) = 0;
  /// Drops what was not delivered. Closing twice is harmless.
  virtual void Close() = 0;

  /// Hands over what the line takes now. Nothing at all is no failure: the machine is cutting.
  virtual bool Write(std::string_view bytes, size_t& nWritten) = 0;
  /// Appends what has come, or comes within a moment.
  virtual bool Read(std::string& bytes) = 0;
  /// Whether all that was written has left the computer; asked again until it has.
  virtual Delivery Deliver() = 0;

  /// It collects a whole job, which Deliver passes on: nothing answers, and pauses are of no use.
  virtual bool IsSpooled() const { return false; }

  void SetPortRecord(const JOV_VektDevicePort& port) { m_Port = port; }
  const JOV_VektDevicePort& GetPortRecord() const { return m_Port; }
  void SetLog(JOV_DebugLog* log) { m_pLog = log; }
  /// Ends the few waits that can be longer, as for a host that doesn't answer.
  void SetGiveUp(std::function<bool()> giveUp) { m_giveUp = std::move(giveUp); }
  const ConnectionFault& GetFault() const { return m_Fault; }

 protected:
  static constexpr int kMomentMs = 100;

  /// All of these answer false.
  bool Fail(ConnectionFault::Kind kind, const JOV_String& detail = {});
  /// By errno, after a device node could not be opened.
  bool FailToOpen(const std::string& node);
  /// "<step> failed" with errno in the log.
  bool FailStep(const char* step, ConnectionFault::Kind kind);

  bool ShouldGiveUp() const { return m_giveUp && m_giveUp(); }
  /// Runs a library call that can't be interrupted on a thread of its own, so the work must own
  /// all that it touches. False when it was given up.
  bool Await(std::function<void()> work) const;

  JOV_VektDevicePort m_Port;
  JOV_DebugLog* m_pLog = nullptr;

 private:
  std::function<bool()> m_giveUp;
  ConnectionFault m_Fault;
};

/// A transport that collects the job.
class SpooledDevice : public JOV_Device {
 public:
  bool Read(std::string& bytes) override { return true; }
  bool IsSpooled() const override { return true; }
};
