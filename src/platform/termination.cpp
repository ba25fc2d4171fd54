/*
 * Replaces the handlers of three signals by one that stores the signal's number, for the work to
 * ask about with IsRequested(); a later signal overwrites an earlier one.
 */
#include "platform/termination.h"

#include <atomic>
#include <csignal>
#include <iterator>

namespace platform {
namespace {

constexpr int kSignals[] = {SIGTERM, SIGINT, SIGHUP};
std::atomic<int> s_nNoted = 0;

void Note(int signal) { s_nNoted = signal; }

}  // namespace

DeferredTermination::DeferredTermination() {
  for (size_t i = 0; i < std::size(kSignals); ++i) {
    m_aFormer[i] = std::signal(kSignals[i], Note);
    // What was ignored, such as SIGHUP under nohup, stays ignored.
    if (m_aFormer[i] == SIG_IGN) std::signal(kSignals[i], SIG_IGN);
  }
}

DeferredTermination::~DeferredTermination() {
  for (size_t i = 0; i < std::size(kSignals); ++i) std::signal(kSignals[i], m_aFormer[i]);
  // Raised after the former handlers are back, so it reaches them.
  if (const int noted = s_nNoted.exchange(0)) std::raise(noted);
}

bool DeferredTermination::IsRequested() { return s_nNoted != 0; }

}  // namespace platform
