#pragma once

#include "cutting/connection/descriptor_device.h"

struct sockaddr;

/// A stream socket. By itself it goes by TCP to the host of its port record, which may end in
/// ":port" where that is not the one of the settings.
class SocketDevice : public DescriptorDevice {
 public:
  ~SocketDevice() override { SocketDevice::Close(); }

  bool Open(const JOV_DeviceSettings& settings) override;
  void Close() override;
  bool Write(std::string_view bytes, size_t& nWritten) override;
  Delivery Deliver() override;

  bool ConnectToHost(const std::string& host, int port);
  /// Takes over a socket that is connected.
  void Adopt(int descriptor);

 protected:
  bool Connect(const sockaddr* address, unsigned size, int protocol);
  long Put(std::string_view bytes) override;
};

/// Takes ":port" off "host:port" and "[v6 address]:port". False, leaving both, without one.
bool SplitHostAndPort(std::string& host, int& port);
