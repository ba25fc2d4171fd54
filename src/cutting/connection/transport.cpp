#include "cutting/connection/transport.h"

#include <cerrno>
#include <cstring>
#include <future>
#include <thread>

#include <grp.h>
#include <sys/stat.h>

#include "foundation/debug_log.h"

namespace {

enum FaultTexts {
  kNotFoundText = 106000,
  kSeveralText = 106001,
  kNoPortText = 106002,
  kNoPermissionText = 106003,
  kBusyText = 106004,
  kNoDeviceText = 106005,
  kSettingsText = 106006,
  kNoAnswerText = 130306,
  kRefusedText = 106008,
  kPasswordText = 106009,
  kLostText = 106010,
  kUnsupportedText = 106011,
  kFileText = 106012,
  kNoRuleText = 106013,
  kLostInCutText = 144701,
};

/// By kind. Each may name the device and then the detail.
constexpr unsigned kFaultTexts[] = {kNotFoundText, kSeveralText,  kNoPortText,   kNoPermissionText,
                                    kBusyText,     kNoDeviceText, kSettingsText, kNoAnswerText,
                                    kRefusedText,  kPasswordText, kLostText,     kUnsupportedText,
                                    kFileText,     kLostInCutText};

/// Empty where joining it would be of no use.
JOV_String GetGroupOf(const std::string& node) {
  struct stat status;
  group entry, *found = nullptr;
  char buffer[4096];
  if (stat(node.c_str(), &status) != 0 || status.st_gid == 0) return {};
  getgrgid_r(status.st_gid, &entry, buffer, sizeof buffer, &found);
  return found ? found->gr_name : "";
}

}  // namespace

JOV_String ConnectionFault::GetText() const {
  if (nKind == kNone) return {};
  const unsigned id =
      nKind == kNoPermission && sDetail.IsEmpty() ? unsigned(kNoRuleText) : kFaultTexts[nKind - 1];
  return FormatString(id, sName.GetString(), sDetail.GetString());
}

bool JOV_Device::Fail(ConnectionFault::Kind kind, const JOV_String& detail) {
  m_Fault = {kind, m_Port.sName.IsEmpty() ? m_Port.sPath : m_Port.sName, detail};
  return false;
}

bool JOV_Device::FailToOpen(const std::string& node) {
  const int error = errno;
  if (m_pLog) m_pLog->Printf("Open failed: %s, %d, %s", node.c_str(), error, std::strerror(error));
  if (error == EBUSY) return Fail(ConnectionFault::kBusy);
  if (error != EACCES && error != EPERM) return Fail(ConnectionFault::kNotFound);
  m_Fault = {ConnectionFault::kNoPermission, node, GetGroupOf(node)};
  return false;
}

bool JOV_Device::FailStep(const char* step, ConnectionFault::Kind kind) {
  if (m_pLog) m_pLog->Printf("%s failed: %d, %s", step, errno, std::strerror(errno));
  return Fail(kind);
}

bool JOV_Device::Await(std::function<void()> work) const {
  std::packaged_task<void()> task(std::move(work));
  const std::future<void> done = task.get_future();
  std::thread thread(std::move(task));
  while (done.wait_for(std::chrono::milliseconds(kMomentMs)) != std::future_status::ready) {
    if (!ShouldGiveUp()) continue;
    thread.detach();
    return false;
  }
  thread.join();
  return true;
}
