#pragma once

#include <memory>
#include <string>

namespace platform {

/// Keeps the computer from going to sleep for as long as it lives, where the system allows that.
/// The desktop may show the reason.
class StayAwake {
 public:
  explicit StayAwake(const std::string& reason);
  ~StayAwake();

 private:
  struct Lock;
  std::unique_ptr<Lock> m_pLock;
};

}  // namespace platform
