/*
 * Lists the ports of each connection type and turns a request into the transport that reaches the
 * machine. Connect drops the old transport and picks a new one without opening it; OpenTransport
 * does that as a second step. The finders work on a copy of the requested port and fill in the
 * device they settled on, so the transport learns its real port. A failure leaves no transport
 * behind, only a fault to read.
 */
#include "cutting/connection/connection.h"

#include <algorithm>

#include "cutting/connection/bluetooth.h"
#include "cutting/connection/local_services.h"
#include "cutting/connection/network_devices.h"
#include "cutting/connection/socket_device.h"
#include "cutting/connection/spooled_devices.h"

namespace {

// These stand in when a request names no ids of its own.
const std::vector<UsbId> kUsualBridges = {usb_ids::kFtdi, usb_ids::kCh340, usb_ids::kCp210x,
                                          usb_ids::kCh375};

JOV_VektDevicePortList FindServicePorts(ConnectionType type, const char* service) {
  JOV_VektDevicePortList ports;
  // A computer that shares its cutters would offer itself.
  for (const std::string& name : FindLocalServices(service, type == ConnectionType::kLocalNetwork))
    ports.push_back({type, std::ssize(ports), name, name});
  return ports;
}

// A path such as /dev/ttyUSB0 is a device file, which is opened as a serial line even if the
// request says USB or Bluetooth.
bool IsNode(const JOV_VektDevicePort& port) { return port.sPath.Std().starts_with('/'); }

}  // namespace

JOV_VektDevicePortList EnumeratePorts(ConnectionType type) {
  JOV_VektDevicePortList ports;
  switch (type) {
    case ConnectionType::kUsb:
      for (const UsbAttachment& attachment : FindUsbAttachments()) ports.push_back(attachment.port);
      return ports;
    case ConnectionType::kSerial:
      return FindSerialPorts();
    case ConnectionType::kBluetooth:
      return FindBluetoothPorts();
    case ConnectionType::kPrinter:
      return FindPrinterQueues();
    case ConnectionType::kLocalNetwork:
      return FindServicePorts(type, kPeerServiceType);
    case ConnectionType::kAirPrint:
      return FindServicePorts(type, kSharedPrinterServiceType);
    case ConnectionType::kArmsServer:
      return {{type, 9101, "127.0.0.1"}};  // it runs on this computer
    default:
      return ports;
  }
}

// Returning a null pointer lets a finder record the fault and give its empty result in one
// statement.
std::nullptr_t JOV_VektUsb_Base::Fail(ConnectionFault::Kind kind) {
  m_Fault = {kind};
  return nullptr;
}

bool JOV_VektUsb_Base::Connect(const ConnectionRequest& request) {
  // Closing comes first, so that the old transport is gone before its fault and USB record are
  // cleared.
  Close();
  m_Fault = {};
  m_Usb = {};
  JOV_VektDevicePort port = request.port;
  m_pTransport = MakeTransport(request, port);
  // The port is handed over only now, because MakeTransport may have replaced it with the one that
  // was found.
  if (m_pTransport) m_pTransport->SetPortRecord(port);
  return m_pTransport != nullptr;
}

std::unique_ptr<JOV_Device> JOV_VektUsb_Base::MakeTransport(const ConnectionRequest& request,
                                                            JOV_VektDevicePort& port) {
  switch (port.nType) {
    case ConnectionType::kUsb:
      return FindOnUsb(request, port);
    case ConnectionType::kSerial:
      return MakeSerialDevice(port.sPath.Std());
    case ConnectionType::kBluetooth:
      return FindOnBluetooth(request.sBluetoothName, port);
    case ConnectionType::kPrinter:
      return MakePrinterQueueDevice();
    case ConnectionType::kLocalNetwork:
      return MakePeerDevice(request.sCompany.Std(), request.sModel.Std(), request.sPassword.Std());
    case ConnectionType::kAirPrint:
      return MakeAirPrintDevice();
    case ConnectionType::kTcp:
    case ConnectionType::kArmsServer:
      return std::make_unique<SocketDevice>();
    case ConnectionType::kFile:
      return MakeFileDevice();
    default:
      return Fail(ConnectionFault::kUnsupported);
  }
}

std::unique_ptr<JOV_Device> JOV_VektUsb_Base::FindOnUsb(const ConnectionRequest& request,
                                                        JOV_VektDevicePort& port) {
  std::vector<UsbAttachment> attached = FindUsbAttachments();
  const UsbAttachment* found = nullptr;
  if (port.HasPath()) {
    found = FindRemembered(attached, port);
    // A remembered device that isn't among the attachments can still have a device file, so that
    // is tried before giving up.
    if (!found && IsNode(port)) return MakeSerialDevice(port.sPath.Std());
  } else {
    // An office printer would print the job as text, page after page: only known ids are taken.
    std::erase_if(attached, [&](const UsbAttachment& attachment) {
      return std::ranges::none_of(request.vUsbIds.empty() ? kUsualBridges : request.vUsbIds,
                                  [&](UsbId id) { return attachment.Fits(id); });
    });
    // Two fitting devices are not guessed between: the user gets kSeveral. One is taken, and none
    // ends in kNotFound.
    if (attached.size() > 1) return Fail(ConnectionFault::kSeveral);
    // The pointer goes into the vector, so it may be taken only after the erasing, which moves
    // elements.
    if (attached.size() == 1) found = &attached.front();
  }
  if (!found) return Fail(ConnectionFault::kNotFound);
  // The attachment is copied because the vector it lies in ends with this function.
  m_Usb = *found;
  port = found->port;
  return MakeUsbDevice(*found);
}

std::unique_ptr<JOV_Device> JOV_VektUsb_Base::FindOnBluetooth(const JOV_String& name,
                                                              JOV_VektDevicePort& port) {
  if (IsNode(port)) return MakeSerialDevice(port.sPath.Std());
  if (!port.HasPath() && !name.IsEmpty()) {
    JOV_VektDevicePortList paired = FindBluetoothPorts();
    std::erase_if(paired, [&](const auto& other) { return !other.sName.Equals(name, false); });
    // The name counts only if exactly one paired device bears it. With two of the same name the
    // port stays without a path, and the result is kNotFound.
    if (paired.size() == 1) port = paired.front();
  }
  return port.HasPath() ? MakeBluetoothDevice() : Fail(ConnectionFault::kNotFound);
}

bool JOV_VektUsb_Base::OpenTransport(const JOV_DeviceSettings& line, JOV_DebugLog* log,
                                     std::function<bool()> giveUp) {
  // A connection that is already open answers true and keeps its present log and giveUp.
  if (!m_pTransport || m_bOpen) return m_bOpen;
  // Both are set before opening, so that they already serve during a slow attempt.
  m_pTransport->SetLog(log);
  m_pTransport->SetGiveUp(std::move(giveUp));
  m_bOpen = m_pTransport->Open(line);
  if (!m_bOpen) {
    // The fault has to be copied before Close destroys the transport that holds it. Another
    // attempt then needs Connect or Adopt first.
    m_Fault = m_pTransport->GetFault();
    Close();
  }
  return m_bOpen;
}

// Calling this twice, or before anything was connected, does no harm: without a transport only the
// flag is reset.
void JOV_VektUsb_Base::Close() {
  if (m_pTransport) m_pTransport->Close();
  m_pTransport.reset();
  m_bOpen = false;
}
