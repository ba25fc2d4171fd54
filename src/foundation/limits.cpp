/*
 * A run keeps its account on the stack of Run, and a thread-local pointer links the accounts of
 * nested runs from the innermost outwards. Step and HasRoom charge the innermost one, which from
 * time to time measures the thread's time and the resident memory and hands the same readings to
 * the runs around it. The first reason to stop stays in the account, so work may leave its loops
 * by itself when Step says false, or by an exception that Run turns into an outcome.
 */
#include "foundation/limits.h"

#include <algorithm>
#include <cstdio>
#include <ctime>
#include <new>
#include <stdexcept>
#include <utility>

#include <unistd.h>

namespace limits {
namespace {

// Builds for finding faults are many times slower and larger, and must open the same files.
#if defined(__OPTIMIZE__) && !defined(__SANITIZE_ADDRESS__) && !defined(__SANITIZE_THREAD__)
constexpr double kSlowness = 1, kBulk = 1;
#else
constexpr double kSlowness = 30, kBulk = 3;
#endif

/// Half of what a thread has.
constexpr uintptr_t kStackBytes = 4 << 20;

double ReadClock(clockid_t clock) {
  timespec time{};
  clock_gettime(clock, &time);
  return double(time.tv_sec) + double(time.tv_nsec) * 1e-9;
}

/// Changes every few milliseconds, and costs next to nothing.
long ReadTick() {
  timespec time{};
  clock_gettime(CLOCK_MONOTONIC_COARSE, &time);
  return time.tv_nsec;
}

uint64_t ReadResidentBytes() {
  unsigned long pages = 0;
  if (std::FILE* file = std::fopen("/proc/self/statm", "re")) {
    if (std::fscanf(file, "%*s %lu", &pages) != 1) pages = 0;
    std::fclose(file);
  }
  return pages * uint64_t(sysconf(_SC_PAGESIZE));
}

struct Account;
thread_local Account* t_pAccount = nullptr;

struct Account {
  explicit Account(const Budget& budget) : budget(budget) {}
  ~Account() { t_pAccount = outer; }

  void Look(double now, uint64_t resident) {
    // The outer runs judge first, since an inner run takes over the outcome of one that has ended.
    if (outer) outer->Look(now, resident);
    if (outcome != Outcome::kDone) return;
    if (outer && outer->outcome != Outcome::kDone)
      outcome = outer->outcome;
    else if (budget.cancel.IsCancelled())
      outcome = Outcome::kCancelled;
    else if (now - start > budget.seconds ||
             (resident > before && resident - before > budget.bytes))
      outcome = Outcome::kExceeded;
  }
  void Look(uint64_t moreBytes = 0) {
    Look(ReadClock(CLOCK_THREAD_CPUTIME_ID), ReadResidentBytes() + moreBytes);
  }

  // Apart from Step, which is called millions of times and would save registers for it.
  [[gnu::noinline]] bool Measure() {
    // The stack grows downwards, so a frame more than 4 MiB below that of the outermost run is too
    // deep.
    if (steps > budget.steps || uintptr_t(__builtin_frame_address(0)) + kStackBytes < stack)
      Refuse();
    // By the clock and not by the count, since nobody knows how long a step takes. But where the
    // last few took no time, the next few hardly will.
    constexpr int kFewSteps = 16;
    if (const long now = ReadTick(); now == tick) {
      // The next 16 calls of Step only count down and the 17th measures again; after a slow step
      // the very next one does.
      unlooked = kFewSteps;
    } else {
      tick = now;
      unlooked = 0;
      Look();
    }
    return outcome == Outcome::kDone;
  }

  const Budget& budget;
  // Must stay above `stack`, which reads it: members are initialised in the order of their
  // declaration.
  Account* const outer = std::exchange(t_pAccount, this);
  const uintptr_t stack = outer ? outer->stack : uintptr_t(__builtin_frame_address(0));
  double start = ReadClock(CLOCK_THREAD_CPUTIME_ID);
  uint64_t before = ReadResidentBytes();
  uint64_t steps = 0;
  // No real tick is negative, so the first Measure always looks.
  long tick = -1;
  int unlooked = 0;  // steps that needn't be measured
  Outcome outcome = Outcome::kDone;
};

}  // namespace

// In an optimised build a file of 1,000,000 bytes gets 4 + 2 = 6 seconds, 1 GiB and 32,000,000
// bytes, and 150,000,000 steps.
Budget Budget::ForFile(uint64_t size) {
  Budget budget = ForSeconds(4 + 2e-6 * double(size));
  budget.bytes = uint64_t(kBulk * double(budget.bytes + 32 * size));
  budget.steps = 50'000'000 + 100 * size;
  return budget;
}

Budget Budget::ForSeconds(double seconds) { return {.seconds = seconds * kSlowness}; }

Outcome Run(const Budget& budget, const std::function<void()>& work) {
  Account account(budget);
  try {
    work();
  } catch (const Exceeded&) {
    Refuse();
  } catch (const std::bad_alloc&) {
    Refuse();
  } catch (const std::length_error&) {
    Refuse();
  }
  return account.outcome;
}

bool RunBeside(Budget budget, const std::function<void()>& work) {
  Account* const around = std::exchange(t_pAccount, nullptr);
  const double start = ReadClock(CLOCK_THREAD_CPUTIME_ID);
  const uint64_t before = ReadResidentBytes();
  if (around) budget.cancel = around->budget.cancel;
  const Outcome outcome = Run(budget, work);
  const double seconds = ReadClock(CLOCK_THREAD_CPUTIME_ID) - start;
  const uint64_t bytes = std::max(ReadResidentBytes(), before) - before;
  // Puts the former account back and moves the starting values of all runs around: one begun at 10
  // s whose side work took 3 s now counts from 13 s.
  for (Account* account = t_pAccount = around; account; account = account->outer) {
    account->start += seconds;
    account->before += bytes;
  }
  return outcome == Outcome::kDone;
}

bool Step(uint64_t steps) {
  Account* const account = t_pAccount;
  if (!account) return true;
  account->steps += steps;
  // The count is compared on every call, so an endless loop is noticed even between two
  // measurements.
  if (--account->unlooked < 0 || account->steps > account->budget.steps) return account->Measure();
  return account->outcome == Outcome::kDone;
}

bool HasRoom(uint64_t bytes) {
  constexpr uint64_t kWorthALook = 1 << 20;
  // Asking has an effect: a request that would go beyond the budget marks the run as exceeded,
  // whether or not the memory is then taken.
  if (t_pAccount && bytes >= kWorthALook) t_pAccount->Look(bytes);
  return Step(0);
}

void Refuse() {
  if (t_pAccount && t_pAccount->outcome == Outcome::kDone) t_pAccount->outcome = Outcome::kExceeded;
}

}  // namespace limits
