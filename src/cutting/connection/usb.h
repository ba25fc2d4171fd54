#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "cutting/connection/transport.h"

/// What a machine may call itself on the bus.
struct UsbId {
  uint16_t nVendor = 0;
  uint16_t nProduct = 0;  // 0 for all of this vendor
};

namespace usb_ids {
constexpr UsbId kGraphtec{0x0b4d}, kRoland{0x0b75}, kMutoh{0x0c30};
// The bridges that plotters are built with.
constexpr UsbId kFtdi{0x0403, 0x6001}, kCh340{0x1a86, 0x7523}, kCp210x{0x10c4, 0xea60},
    kCh375{0x4348, 0x5537};
}  // namespace usb_ids

/// Something on the bus that may be a cutter.
struct UsbAttachment {
  enum Kind { kSerial, kPrinterClass, kBare };

  Kind nKind = kBare;
  UsbId id;
  std::string sNode;
  JOV_VektDevicePort port;

  bool Fits(UsbId wanted) const {
    return id.nVendor == wanted.nVendor && (wanted.nProduct == 0 || id.nProduct == wanted.nProduct);
  }
};

/// Every serial bridge and printer, and the other devices that have a cutter's ids.
std::vector<UsbAttachment> FindUsbAttachments();
/// The one that a remembered port means, wherever it is plugged in now.
const UsbAttachment* FindRemembered(const std::vector<UsbAttachment>& attachments,
                                    const JOV_VektDevicePort& port);
std::unique_ptr<JOV_Device> MakeUsbDevice(const UsbAttachment& attachment);

/// The computer's own serial ports and those on bridges.
JOV_VektDevicePortList FindSerialPorts();
/// All that is on the bus, for the system report.
std::string DescribeUsbDevices();
