#include "cutting/connection/spooled_devices.h"

#include <optional>

#include <cups/cups.h>

#include "platform/file_replace.h"

namespace {

enum QueueTexts : unsigned { kPaused = 133300, kEarlierJobWaits = 133440 };

constexpr int kPrinterPortNumber = 999;

class FileDevice : public SpooledDevice {
 public:
  bool Open(const JOV_DeviceSettings&) override {
    if (!m_Port.HasPath()) return Fail(ConnectionFault::kNoPort);
    return m_file.emplace(m_Port.sPath.Std()).IsOpen() || Fail(ConnectionFault::kFile);
  }
  void Close() override { m_file.reset(); }

  bool Write(std::string_view bytes, size_t& nWritten) override {
    nWritten = m_file && m_file->Write(bytes) ? bytes.size() : 0;
    return nWritten == bytes.size() || Fail(ConnectionFault::kFile);
  }

  Delivery Deliver() override {
    const bool bWhole = (m_file && m_file->Commit()) || Fail(ConnectionFault::kFile);
    m_file.reset();
    return bWhole ? Delivery::kDone : Delivery::kFailed;
  }

 private:
  std::optional<platform::FileReplace> m_file;
};

/// Empty when the job is in the queue, else the reason.
std::string Print(const char* queue, std::string_view bytes) {
  const int job = cupsCreateJob(CUPS_HTTP_DEFAULT, queue, "Marlune", 0, nullptr);
  if (job > 0 &&
      cupsStartDocument(CUPS_HTTP_DEFAULT, queue, job, "Marlune", CUPS_FORMAT_RAW, true) ==
          HTTP_STATUS_CONTINUE &&
      cupsWriteRequestData(CUPS_HTTP_DEFAULT, bytes.data(), bytes.size()) == HTTP_STATUS_CONTINUE &&
      cupsFinishDocument(CUPS_HTTP_DEFAULT, queue) <= IPP_STATUS_OK_CONFLICTING)
    return {};
  const JOV_String reason = cupsLastErrorString();
  if (job > 0) cupsCancelJob(queue, job);
  return reason.IsEmpty() ? ippErrorString(IPP_STATUS_ERROR_INTERNAL) : reason.Std();
}

/// The text that says why the queue would keep a job, and cut it over another some time later; 0
/// when it wouldn't.
unsigned FindHindrance(const cups_dest_t& queue) {
  const auto get = [&](const char* option) {
    return JOV_String(cupsGetOption(option, queue.num_options, queue.options)).Std();
  };
  const std::string state = get("printer-state"), reasons = get("printer-state-reasons");
  const auto has = [&](const char* reason) { return reasons.find(reason) != reasons.npos; };
  if (state == std::to_string(IPP_PSTATE_STOPPED) || has("hold-new-jobs")) return kPaused;
  // An idle queue may still have the reasons of its last job.
  const bool bWorks = state == std::to_string(IPP_PSTATE_PROCESSING);
  return bWorks && (has("connecting-to-device") || has("offline-report")) ? kEarlierJobWaits : 0u;
}

class PrinterQueueDevice : public SpooledDevice {
 public:
  bool Open(const JOV_DeviceSettings&) override {
    if (!m_Port.HasPath()) return Fail(ConnectionFault::kNoPort);
    const auto found = std::make_shared<std::shared_ptr<cups_dest_t>>();
    const auto lookUp = [found, queue = m_Port.sPath] {
      found->reset(cupsGetNamedDest(CUPS_HTTP_DEFAULT, queue.GetString(), nullptr),
                   [](cups_dest_t* record) { cupsFreeDests(record ? 1 : 0, record); });
    };
    if (!Await(lookUp) || !*found) return Fail(ConnectionFault::kNoAnswer);
    const unsigned hindrance = FindHindrance(**found);
    return !hindrance || Fail(ConnectionFault::kRefused, JOV_String(hindrance));
  }
  void Close() override { m_sJob.clear(); }

  bool Write(std::string_view bytes, size_t& nWritten) override {
    m_sJob += bytes;
    nWritten = bytes.size();
    return true;
  }

  Delivery Deliver() override {
    if (m_sJob.empty()) return Delivery::kDone;
    const std::string reason = Print(m_Port.sPath.GetString(), m_sJob);
    m_sJob.clear();
    return reason.empty() || Fail(ConnectionFault::kRefused, reason) ? Delivery::kDone
                                                                     : Delivery::kFailed;
  }

 private:
  std::string m_sJob;
};

}  // namespace

std::unique_ptr<JOV_Device> MakeFileDevice() { return std::make_unique<FileDevice>(); }

std::unique_ptr<JOV_Device> MakePrinterQueueDevice() {
  return std::make_unique<PrinterQueueDevice>();
}

JOV_VektDevicePortList FindPrinterQueues() {
  JOV_VektDevicePortList ports;
  cups_dest_t* queues = nullptr;
  const int count = cupsGetDests2(CUPS_HTTP_DEFAULT, &queues);
  for (int i = 0; i < count; ++i)
    AddDevicePortUnique(
        ports, {ConnectionType::kPrinter, kPrinterPortNumber, queues[i].name, queues[i].name,
                cupsGetOption("printer-info", queues[i].num_options, queues[i].options)});
  cupsFreeDests(count, queues);
  return ports;
}
