#pragma once

#include <cstdint>
#include <functional>
#include <initializer_list>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "cutting/connection/transport.h"

class JOV_VektProgress;

/// A driver's end of the line: commands are appended, go out in paced packets, and replies come
/// back. Only bytes that the transport took count as sent. A packet ends where something that was
/// appended does, so a machine that stops taking them is not left with half a number.
///
/// A machine that holds the line is cutting, so writing waits until the user cancels. From then on
/// there is a grace in which to end the job properly. When that is over, or the transport has
/// failed, the wire is dead: everything answers false at once, and callers need not check each
/// step.
class Wire {
 public:
  struct Pacing {
    size_t nPacket = 64;
    int nPauseMs = 10;  // after each packet
  };
  /// Limits for replies.
  static constexpr int kQueryMs = 5000, kSearchMs = 120'000, kUntilCancelled = -1;

  void Attach(JOV_Device* transport, JOV_DebugLog* log);
  /// Without one nobody could cancel, so a held line is given up after a while.
  void SetProgress(JOV_VektProgress* progress);
  /// What follows may lower the tool, which is worth a longer grace.
  void BeginCutting() { m_nCutting = Cutting::kBegun; }
  /// The machine has taken some of that.
  bool MayHaveLoweredTool() const { return m_nCutting == Cutting::kTaken; }
  void SetPacing(Pacing pacing) { m_Pacing = pacing; }

  Wire& operator<<(std::string_view bytes);
  /// Each "%d" takes the next number.
  Wire& Put(std::string_view pattern, std::initializer_list<int64_t> numbers);

  bool Flush() { return Send(0); }
  /// Leaves what doesn't fill a packet.
  bool FlushPackets();
  /// Waits until all has left the computer; a spooled job is passed on, or dropped after a cancel.
  bool Deliver();

  /// A wait that the machine needs.
  void Pause(int ms);
  /// A wait for the machine to finish, which a cancel ends.
  void Linger(int ms);

  /// False where nothing can answer: a file, a print queue, another computer.
  bool CanRead() const { return m_pTransport && !m_pTransport->IsSpooled(); }
  /// Flushes, then reads until `take` has found its reply and taken it off what has come. False
  /// after the limit, a cancel or a failure.
  bool Receive(int nLimitMs, const std::function<bool(std::string& received)>& take);
  /// The text before the next terminator. What follows it is kept for the next reply.
  std::optional<std::string> ReadUntil(char terminator, int nLimitMs);
  /// The answer to a frame, without which the next can't be sent: a cancel leaves it the grace.
  std::optional<std::string> ReadBytes(size_t count, int nLimitMs);
  /// Passes over everything up to the end of this text.
  bool SkipPast(std::string_view text, int nLimitMs);
  void DiscardReplies() { m_sReceived.clear(); }

  bool IsCancelled() const;
  bool IsDead() const { return m_bDead; }
  /// Why it is dead; none after a cancel.
  const ConnectionFault& GetFault() const { return m_Fault; }

 private:
  enum class Cutting { kNo, kBegun, kTaken };

  /// Until no more than so many bytes are left.
  bool Send(size_t nLeft);
  size_t GetPacketEnd(size_t start) const;
  bool Await(int nLimitMs, bool bThroughGrace, const std::function<bool(std::string&)>& take);
  bool Die();
  /// Whether to wait on for a line that has taken nothing since then.
  bool KeepWaiting(int64_t nSince);
  int64_t GetGraceLeft();

  JOV_Device* m_pTransport = nullptr;
  JOV_DebugLog* m_pLog = nullptr;
  JOV_VektProgress* m_pProgress = nullptr;
  Pacing m_Pacing;
  std::string m_sPending;
  std::vector<size_t> m_vEnds;  // in it, of what was appended
  std::string m_sReceived;
  Cutting m_nCutting = Cutting::kNo;
  bool m_bDead = true;
  std::optional<int64_t> m_nCancelledAt;
  ConnectionFault m_Fault;
};

/// Reads the whole numbers that follow each other in a reply, parted by commas and maybe blanks.
/// False unless there are as many as asked for.
bool ReadReplyNumbers(std::string_view text, std::initializer_list<int64_t*> numbers);
