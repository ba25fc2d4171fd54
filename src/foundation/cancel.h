#pragma once

#include <functional>

class JOV_Thread;

/// Asked now and then by long work, which gives up with an empty result. A default one never says
/// so.
class Cancel {
 public:
  Cancel() = default;
  explicit Cancel(std::function<bool()> isCancelled) : m_isCancelled(std::move(isCancelled)) {}
  explicit Cancel(const JOV_Thread& thread);
  bool IsCancelled() const { return m_isCancelled && m_isCancelled(); }

 private:
  std::function<bool()> m_isCancelled;
};
