#include "cutting/connection/descriptor_device.h"

#include <cerrno>

#include <fcntl.h>
#include <poll.h>
#include <sys/ioctl.h>
#include <sys/stat.h>
#include <unistd.h>

void DescriptorDevice::Close() {
  if (m_nDescriptor >= 0) close(m_nDescriptor);
  m_nDescriptor = -1;
}

bool DescriptorDevice::OpenNode(const std::string& node) {
  struct stat status;
  if (stat(node.c_str(), &status) != 0) return FailToOpen(node);
  if (!S_ISCHR(status.st_mode)) return Fail(ConnectionFault::kNoDevice);
  m_nDescriptor = open(node.c_str(), O_RDWR | O_NOCTTY | O_NONBLOCK | O_CLOEXEC);
  return m_nDescriptor >= 0 || FailToOpen(node);
}

JOV_Device::Delivery DescriptorDevice::WaitFor(short event, int ms) {
  pollfd entry{m_nDescriptor, event, 0};
  if (m_nDescriptor >= 0 && poll(&entry, 1, ms) <= 0) return Delivery::kWaiting;
  // The last words of a machine that has hung up can still be read.
  if (entry.revents == event || entry.revents & POLLIN) return Delivery::kDone;
  Fail(ConnectionFault::kLost);
  return Delivery::kFailed;
}

int DescriptorDevice::CountQueued() const {
  int count = 0;
  return ioctl(m_nDescriptor, TIOCOUTQ, &count) == 0 || errno == ENOTTY ? count : -1;
}

long DescriptorDevice::Put(std::string_view bytes) {
  return write(m_nDescriptor, bytes.data(), bytes.size());
}

bool DescriptorDevice::Write(std::string_view bytes, size_t& nWritten) {
  nWritten = 0;
  const Delivery ready = WaitFor(POLLOUT);
  if (ready != Delivery::kDone) return ready == Delivery::kWaiting;
  const long count = Put(bytes);
  if (count < 0 && errno != EAGAIN && errno != EINTR)
    return FailStep("Write", ConnectionFault::kLost);
  if (count > 0)
    nWritten = count;
  else
    poll(nullptr, 0, 10);  // a stopped terminal says that it has room all the same
  return true;
}

bool DescriptorDevice::Read(std::string& bytes) {
  const Delivery ready = WaitFor(POLLIN, m_nReadWaitMs);
  if (ready != Delivery::kDone) return ready == Delivery::kWaiting;
  char buffer[512];
  const long count = read(m_nDescriptor, buffer, sizeof buffer);
  if (count > 0) bytes.append(buffer, count);
  return count > 0 || (count < 0 && (errno == EAGAIN || errno == EINTR)) ||
         FailStep("Read", ConnectionFault::kLost);
}

namespace {

class PrinterClassDevice : public DescriptorDevice {
 public:
  explicit PrinterClassDevice(std::string node) : m_sNode(std::move(node)) {}

  bool Open(const JOV_DeviceSettings&) override { return OpenNode(m_sNode); }

  bool Read(std::string& bytes) override {
    // These answer with empty packets while they have nothing to say, or can't answer at all.
    char buffer[512];
    const Delivery ready = WaitFor(POLLIN);
    const long count = ready == Delivery::kDone ? read(m_nDescriptor, buffer, sizeof buffer) : 0;
    if (count < 0 && errno == ENODEV) return FailStep("Read", ConnectionFault::kLost);
    if (count > 0)
      bytes.append(buffer, count);
    else if (ready == Delivery::kDone)
      poll(nullptr, 0, 10);
    return ready != Delivery::kFailed;
  }

  // A write counts as done while its transfer is still under way, and closing would end that.
  Delivery Deliver() override { return WaitFor(POLLOUT); }

 private:
  std::string m_sNode;
};

}  // namespace

std::unique_ptr<JOV_Device> MakePrinterClassDevice(std::string node) {
  return std::make_unique<PrinterClassDevice>(std::move(node));
}
