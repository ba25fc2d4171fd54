/*
 * Queues commands, sends them in packets at the machine's pace and waits for replies. operator<<
 * and Put append to m_sPending and note in m_vEnds where a command ends; FlushPackets passes the
 * queue to Send, and Await flushes it before reading. While the machine takes or finishes nothing,
 * Send and Deliver ask KeepWaiting whether to go on, which depends on cancelling and on whether a
 * window is there. Failures end in Die: from then on the wire drops what is written to it, until
 * Attach gives it a transport.
 */
#include "cutting/driver/wire.h"

#include <algorithm>
#include <charconv>

#include "cutting/driver/machine_clock.h"
#include "cutting/driver/progress.h"
#include "foundation/debug_log.h"

namespace {

constexpr int kGraceMs = 1400, kCuttingGraceMs = 8000;
constexpr int kHeldWithoutWindowMs = 20'000;
constexpr int kHeldUntilToldMs = 30'000;
constexpr int kSliceMs = 50;
constexpr size_t kSpoolBlock = 512;
constexpr size_t kLongestReply = 4096;

int64_t Now() { return MachineClock::Get().NowMs(); }

}  // namespace

// Without a transport the wire is dead from the start, and m_Fault keeps the reason of the last
// failure.
void Wire::Attach(JOV_Device* transport, JOV_DebugLog* log) {
  m_pTransport = transport;
  m_pLog = log;
  m_sPending.clear();
  m_vEnds.clear();
  m_sReceived.clear();
  m_nCancelledAt.reset();
  m_bDead = !transport;
  if (transport) m_Fault = {};
}

void Wire::SetProgress(JOV_VektProgress* progress) {
  m_pProgress = progress;
  m_nCancelledAt.reset();
  m_nCutting = Cutting::kNo;
}

// Each call has to bring a whole command, since its end is where GetPacketEnd may divide the
// stream.
Wire& Wire::operator<<(std::string_view bytes) {
  if (m_bDead) return *this;
  m_sPending += bytes;
  m_vEnds.push_back(m_sPending.size());
  return *this;
}

Wire& Wire::Put(std::string_view pattern, std::initializer_list<int64_t> numbers) {
  if (m_bDead) return *this;
  // Only the closing << notes an end, so the parts stay one command: "A%d,%d;" with 10 and 20
  // gives "A10,20;".
  for (const int64_t number : numbers) {
    const size_t place = pattern.find("%d");
    if (place == pattern.npos) break;
    char digits[24];
    m_sPending.append(pattern, 0, place)
        .append(digits, std::to_chars(digits, std::end(digits), number).ptr);
    pattern.remove_prefix(place + 2);
  }
  return *this << pattern;
}

bool Wire::FlushPackets() {
  // A spooled block ends with a command, so that whoever sends it on can stop after any of them.
  if (!CanRead()) return m_sPending.size() < kSpoolBlock ? !m_bDead : Flush();
  // Holds back less than a full packet: with packets of 64, at most 63 bytes stay.
  return Send(m_Pacing.nPacket - 1);
}

size_t Wire::GetPacketEnd(size_t start) const {
  if (!CanRead()) return m_sPending.size();
  const size_t full = start + m_Pacing.nPacket;
  // With ends at 20, 50 and 80 and packets of 64, the first packet ends at 50. A command longer
  // than a packet is cut at the packet's limit.
  const auto beyond = std::ranges::upper_bound(m_vEnds, full);
  return beyond != m_vEnds.begin() && beyond[-1] > start ? beyond[-1] : full;
}

bool Wire::Send(size_t nLeft) {
  size_t sent = 0;
  for (int64_t since = m_sPending.size() > nLeft ? Now() : 0; m_sPending.size() - sent > nLeft;) {
    const std::string_view packet(&m_sPending[sent], GetPacketEnd(sent) - sent);
    size_t written = 0;
    if (!m_pTransport->Write(packet, written)) {
      if (m_pLog) {
        m_pLog->MarkForKeeping();  // or the next try would write over it
        m_pLog->Printf("Write Err: %d -> %d", int(packet.size()), int(written));
      }
      return Die();
    }
    sent += written;
    if (written > 0) {
      if (m_nCutting == Cutting::kBegun && CanRead()) m_nCutting = Cutting::kTaken;
      Pause(m_Pacing.nPauseMs);
      // The wait is measured from the last accepted bytes, so slow progress isn't taken for a
      // halt.
      since = Now();
      if (m_pProgress) m_pProgress->SetHeld(false);
    }
    if (m_sPending.size() - sent > nLeft && !KeepWaiting(since)) return false;
  }
  if (sent == 0) return !m_bDead;
  m_sPending.erase(0, sent);
  std::erase_if(m_vEnds, [sent](size_t end) { return end <= sent; });
  // After 50 bytes are sent, an end at 80 becomes 30.
  for (size_t& end : m_vEnds) end -= sent;
  return true;
}

bool Wire::Deliver() {
  if (!CanRead() && IsCancelled()) return Die();
  if (!Flush()) return false;
  for (const int64_t since = Now();;) {
    const JOV_Device::Delivery state = m_pTransport->Deliver();
    if (state != JOV_Device::Delivery::kWaiting) {
      if (m_pProgress) m_pProgress->SetHeld(false);
      return state == JOV_Device::Delivery::kDone || Die();
    }
    if (!KeepWaiting(since)) return false;
  }
}

bool Wire::Die() {
  // Only the first failure reads the fault. A wire without a transport is dead already, so a null
  // one isn't asked.
  if (!m_bDead) m_Fault = m_pTransport->GetFault();
  if (m_Fault.nKind == ConnectionFault::kLost && MayHaveLoweredTool())
    m_Fault.nKind = ConnectionFault::kLostInCut;
  m_bDead = true;
  m_sPending.clear();
  m_vEnds.clear();
  return false;
}

bool Wire::KeepWaiting(int64_t nSince) {
  if (IsCancelled()) return GetGraceLeft() > 0 || Die();
  if (m_pProgress) m_pProgress->SetHeld(Now() - nSince > kHeldUntilToldMs);
  if (m_pProgress || Now() - nSince < kHeldWithoutWindowMs) return true;
  Die();
  // Set after Die, which would put the transport's own fault in its place.
  m_Fault = {ConnectionFault::kNoAnswer, m_pTransport->GetPortRecord().sName};
  return false;
}

bool Wire::IsCancelled() const { return m_pProgress && m_pProgress->IsCancelled(); }

int64_t Wire::GetGraceLeft() {
  if (!m_nCancelledAt) m_nCancelledAt = Now();
  return *m_nCancelledAt + (MayHaveLoweredTool() ? kCuttingGraceMs : kGraceMs) - Now();
}

void Wire::Pause(int ms) {
  // Sleeps in slices, 120 ms as 50, 50 and 20, so that cancelling is noticed in between; after
  // that it goes on only while some grace is left.
  for (; ms > 0 && CanRead() && !m_bDead && (!IsCancelled() || GetGraceLeft() > 0); ms -= kSliceMs)
    MachineClock::Get().SleepMs(std::min(ms, kSliceMs));
}

void Wire::Linger(int ms) {
  for (; ms > 0 && !IsCancelled(); ms -= kSliceMs) Pause(std::min(ms, kSliceMs));
}

bool Wire::Receive(int nLimitMs, const std::function<bool(std::string&)>& take) {
  return Await(nLimitMs, false, take);
}

bool Wire::Await(int nLimitMs, bool bThroughGrace, const std::function<bool(std::string&)>& take) {
  if (!Flush() || !CanRead()) return false;
  if (nLimitMs == kUntilCancelled && !m_pProgress) nLimitMs = kSearchMs;
  // take is tried before the first read, as bytes left over from an earlier reply may already be
  // enough.
  for (const int64_t start = Now(); !take(m_sReceived);) {
    if (IsCancelled() && !(bThroughGrace && KeepWaiting(start))) return false;
    if (nLimitMs != kUntilCancelled && Now() - start > nLimitMs) return false;
    if (m_sReceived.size() > kLongestReply) m_sReceived.erase(0, kLongestReply / 2);
    if (m_bDead || !m_pTransport->Read(m_sReceived)) return Die();
  }
  return true;
}

std::optional<std::string> Wire::ReadUntil(char terminator, int nLimitMs) {
  std::optional<std::string> reply;
  Receive(nLimitMs, [&](std::string& received) {
    const size_t end = received.find(terminator);
    if (end == received.npos) return false;
    reply = received.substr(0, end);
    received.erase(0, end + 1);
    return true;
  });
  return reply;
}

// Goes on through the grace after cancelling, unlike ReadUntil. count must stay within
// kLongestReply, or Await may drop the beginning of the reply.
std::optional<std::string> Wire::ReadBytes(size_t count, int nLimitMs) {
  if (!Await(nLimitMs, true, [&](std::string& received) { return received.size() >= count; }))
    return {};
  std::string reply = m_sReceived.substr(0, count);
  m_sReceived.erase(0, count);
  return reply;
}

bool Wire::SkipPast(std::string_view text, int nLimitMs) {
  return Receive(nLimitMs, [&](std::string& received) {
    std::erase(received, '\0');
    const size_t start = received.find(text);
    if (start != received.npos) received.erase(0, start + text.size());
    return start != received.npos;
  });
}

bool ReadReplyNumbers(std::string_view text, std::initializer_list<int64_t*> numbers) {
  for (int64_t* number : numbers) {
    // from_chars takes neither leading blanks nor a plus sign, so they are skipped: " +12 ,-7"
    // gives 12 and -7. When a number fails, those before it are already stored.
    text.remove_prefix(std::min(text.find_first_not_of(" \t\r\n+"), text.size()));
    int32_t value = 0;
    if (std::from_chars(text.begin(), text.end(), value).ec != std::errc{}) return false;
    *number = value;
    const size_t comma = text.find(',');
    text.remove_prefix(comma == text.npos ? text.size() : comma + 1);
  }
  return true;
}
