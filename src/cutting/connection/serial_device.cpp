// The kernel's own terminal structures take any speed; they can't be mixed with <termios.h>.
#include <algorithm>
#include <cerrno>

#include <asm/termbits.h>
#include <poll.h>
#include <sys/file.h>
#include <sys/ioctl.h>

#include "cutting/connection/descriptor_device.h"
#include "foundation/debug_log.h"

namespace {

/// So long a machine may take to say that it is there, before the first byte.
constexpr int kSwitchedOffMs = 5000;
constexpr int kPollMs = 5;

termios2 MakeRaw(termios2 line, const JOV_DeviceSettings& settings) {
  line.c_iflag = IGNBRK | (settings.UsesXonXoff() ? IXON | IXOFF | IXANY : 0);
  line.c_oflag = 0;
  line.c_lflag = 0;
  line.c_cflag = (line.c_cflag & HUPCL) | CLOCAL | CREAD | BOTHER;
  line.c_cflag |= settings.nDataBits == 7 ? CS7 : CS8;
  if (settings.nStopBits == JOV_DeviceSettings::kTwoStopBits) line.c_cflag |= CSTOPB;
  if (settings.nParity == JOV_DeviceSettings::kEven) line.c_cflag |= PARENB;
  if (settings.nParity == JOV_DeviceSettings::kOdd) line.c_cflag |= PARENB | PARODD;
  if (settings.UsesRtsCts()) line.c_cflag |= CRTSCTS;
  line.c_ispeed = line.c_ospeed = speed_t(settings.nBaudRate);
  line.c_cc[VSTART] = settings.cXon;
  line.c_cc[VSTOP] = settings.cXoff;
  line.c_cc[VMIN] = 1;  // waiting is done by poll
  line.c_cc[VTIME] = 0;
  return line;
}

/// Linux has no DTR/DSR handshake, and not every bridge obeys CTS. So the lines are looked at here
/// before each packet, and the kernel gets the next one only when the last has gone.
class SerialDevice : public DescriptorDevice {
 public:
  explicit SerialDevice(std::string node) : m_sNode(std::move(node)) {}
  ~SerialDevice() override { SerialDevice::Close(); }

  bool Open(const JOV_DeviceSettings& settings) override {
    if (m_sNode.empty()) {
      if (m_pLog) m_pLog->Printf("Empty path");
      return Fail(ConnectionFault::kNoPort);
    }
    if (OpenNode(m_sNode) && SetUp(settings)) return true;
    Close();
    return false;
  }

  void Close() override {
    if (m_nDescriptor >= 0 && m_bSetUp) {
      // With bytes left, closing would wait half a minute for a machine that holds the line.
      if (CountQueued() > 0) ioctl(m_nDescriptor, TCFLSH, TCOFLUSH);
      ioctl(m_nDescriptor, TCSETS2, &m_Former);
      ioctl(m_nDescriptor, TIOCNXCL);
    }
    m_bSetUp = false;
    DescriptorDevice::Close();
  }

  bool Write(std::string_view bytes, size_t& nWritten) override {
    nWritten = 0;
    const Delivery turn = WaitUntil([this] { return IsMachineReady(); });
    if (turn == Delivery::kDone) {
      m_bSpoken = true;
      return DescriptorDevice::Write(bytes, nWritten);
    }
    if (turn == Delivery::kFailed) return false;
    m_nSilentMs += kMomentMs;
    return m_bSpoken || m_nSilentMs < kSwitchedOffMs || Fail(ConnectionFault::kNoAnswer);
  }

  Delivery Deliver() override {
    return WaitUntil([this] {
      // Not every driver can tell whether the chip itself is empty.
      unsigned status = TIOCSER_TEMT;
      ioctl(m_nDescriptor, TIOCSERGETLSR, &status);
      return (status & TIOCSER_TEMT) && (!m_bSpoken || IsMachineReady());
    });
  }

 private:
  bool SetUp(const JOV_DeviceSettings& settings) {
    if (ioctl(m_nDescriptor, TCGETS2, &m_Former) != 0)
      return FailStep("Get Attributes", ConnectionFault::kNoDevice);
    if (flock(m_nDescriptor, LOCK_EX | LOCK_NB) != 0 || ioctl(m_nDescriptor, TIOCEXCL) != 0)
      return FailStep("CEXCL", ConnectionFault::kBusy);
    m_bSetUp = true;
    termios2 line = MakeRaw(m_Former, settings);
    // A driver that can't make a speed takes another one and says nothing.
    if (settings.nBaudRate <= 0 || ioctl(m_nDescriptor, TCSETS2, &line) != 0 ||
        ioctl(m_nDescriptor, TCGETS2, &line) != 0 ||
        std::abs(line.c_ospeed - settings.nBaudRate) > settings.nBaudRate / 25)
      return FailStep("Set Attributes", ConnectionFault::kSettings);
    ioctl(m_nDescriptor, TCFLSH, TCIFLUSH);
    // Raised with any handshake or none: some machines stay silent without them.
    const int raised = TIOCM_DTR | TIOCM_RTS;
    ioctl(m_nDescriptor, TIOCMBIS, &raised);
    m_nNeededLines =
        (settings.UsesRtsCts() ? TIOCM_CTS : 0) | (settings.UsesDtrDsr() ? TIOCM_DSR : 0);
    m_nReadWaitMs = std::clamp(settings.nReadTimeout, 1, 5) * 100;
    return true;
  }

  bool IsMachineReady() const {
    int lines = m_nNeededLines;  // for a port that has none
    if (m_nNeededLines) ioctl(m_nDescriptor, TIOCMGET, &lines);
    return (lines & m_nNeededLines) == m_nNeededLines;
  }

  /// A moment, for the kernel's queue to empty and something more to hold.
  template <class Condition>
  Delivery WaitUntil(Condition&& holds) {
    for (int waited = 0; waited < kMomentMs; waited += kPollMs) {
      const int queued = CountQueued();
      if (queued == 0 && holds()) return Delivery::kDone;
      if (queued < 0) {
        FailStep("Write", ConnectionFault::kLost);
        return Delivery::kFailed;
      }
      poll(nullptr, 0, kPollMs);
    }
    return Delivery::kWaiting;
  }

  std::string m_sNode;
  termios2 m_Former{};
  bool m_bSetUp = false;
  int m_nNeededLines = 0;
  bool m_bSpoken = false;
  int m_nSilentMs = 0;
};

}  // namespace

std::unique_ptr<JOV_Device> MakeSerialDevice(std::string node) {
  return std::make_unique<SerialDevice>(std::move(node));
}
