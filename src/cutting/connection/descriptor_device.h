#pragma once

#include <memory>

#include "cutting/connection/transport.h"

/// A transport over a descriptor that never blocks.
class DescriptorDevice : public JOV_Device {
 public:
  ~DescriptorDevice() override { DescriptorDevice::Close(); }

  void Close() override;
  bool Write(std::string_view bytes, size_t& nWritten) override;
  bool Read(std::string& bytes) override;

 protected:
  /// A path from a settings file may name anything: only a character device is opened.
  bool OpenNode(const std::string& node);
  /// Waits a moment for POLLIN or POLLOUT. kFailed when the other end is gone.
  Delivery WaitFor(short event, int ms = kMomentMs);
  /// The bytes that the kernel still holds; -1 when the device is gone.
  virtual int CountQueued() const;
  virtual long Put(std::string_view bytes);

  int m_nDescriptor = -1;
  int m_nReadWaitMs = kMomentMs;
};

/// A serial port, also one on a USB bridge.
std::unique_ptr<JOV_Device> MakeSerialDevice(std::string node);
/// A USB device of the printer class.
std::unique_ptr<JOV_Device> MakePrinterClassDevice(std::string node);
