#pragma once

#include <memory>
#include <vector>

#include "cutting/connection/transport.h"
#include "cutting/connection/usb.h"

/// The ports that can be chosen for a type of connection now; none for those that are typed in.
/// Printers, Bluetooth and the local network take up to a few seconds: ask on a worker.
JOV_VektDevicePortList EnumeratePorts(ConnectionType type);

/// All that is needed to reach a machine.
struct ConnectionRequest {
  /// Its type is the connection's. Without a path, the one device that fits is taken.
  JOV_VektDevicePort port;
  JOV_DeviceSettings line;
  /// Empty for the usual serial bridges.
  std::vector<UsbId> vUsbIds;
  JOV_String sBluetoothName;
  /// For another computer.
  JOV_String sCompany, sModel, sPassword;
};

/// The connection to a machine: picks the transport and keeps it.
class JOV_VektUsb_Base {
 public:
  /// Finds the machine, without opening anything. False with a fault.
  bool Connect(const ConnectionRequest& request);
  /// Takes a transport that was made elsewhere.
  void Adopt(std::unique_ptr<JOV_Device> transport) { m_pTransport = std::move(transport); }
  bool OpenTransport(const JOV_DeviceSettings& line, JOV_DebugLog* log,
                     std::function<bool()> giveUp);
  void Close();

  bool IsOpen() const { return m_bOpen; }
  /// Null until the machine is found.
  JOV_Device* GetTransport() const { return m_pTransport.get(); }
  /// Of a machine that was found on the bus.
  const UsbAttachment& GetUsbAttachment() const { return m_Usb; }
  const ConnectionFault& GetFault() const { return m_Fault; }

 private:
  std::unique_ptr<JOV_Device> MakeTransport(const ConnectionRequest& request,
                                            JOV_VektDevicePort& port);
  std::unique_ptr<JOV_Device> FindOnUsb(const ConnectionRequest& request, JOV_VektDevicePort& port);
  std::unique_ptr<JOV_Device> FindOnBluetooth(const JOV_String& name, JOV_VektDevicePort& port);
  std::nullptr_t Fail(ConnectionFault::Kind kind);

  std::unique_ptr<JOV_Device> m_pTransport;
  bool m_bOpen = false;
  UsbAttachment m_Usb;
  ConnectionFault m_Fault;
};
