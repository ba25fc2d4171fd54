#pragma once

#include <cstdint>
#include <vector>

#include "foundation/string.h"

class JOV_XmlNode;
class JOV_XmlWriter;

/// The ways to reach a machine. The numbers are stored in settings files.
enum class ConnectionType {
  kUsb = 0,  // whatever the cable turns out to be: a serial bridge, a printer, a bare device
  kSerial = 1,
  kBluetooth = 2,
  kParallel = 3,
  kPrinter = 4,       // a print queue
  kLocalNetwork = 5,  // another computer that runs this program and has the machine
  kAirPrint = 6,
  kTcp = 7,
  kBluetoothLE = 8,
  kFile = 9,
  kArmsServer = 10,
  kNone = 0xffff,
};
constexpr int kConnectionTypeCount = 11;

/// The word for a type in files: "usb", "serial" and so on; "usb" for one that has none.
const char* GetConnectionTypeWord(ConnectionType type);
/// False, leaving the type, for any other word.
bool ReadConnectionTypeWord(std::string_view word, ConnectionType& type);

/// A port as it is listed and remembered.
struct JOV_VektDevicePort {
  ConnectionType nType = ConnectionType::kNone;
  int64_t nNumber = 0;
  /// A device node, a host, a queue, a service, a Bluetooth address or a file. For USB it is
  /// "usb:<vendor>:<product>:<serial number>", which still holds when the cable was moved.
  JOV_String sPath;
  JOV_String sName;         // for the user
  JOV_String sDescription;  // more for the user; not stored

  bool HasPath() const { return !sPath.IsEmpty(); }
  /// Forgets the port. kNone keeps the type.
  void Clear(ConnectionType type = ConnectionType::kNone);

  /// One element "devport". Reading leaves what the element doesn't have.
  void WriteXml(JOV_XmlWriter& writer) const;
  void ReadXml(const JOV_XmlNode& element);

  /// The same port, wherever it stands in a list and whatever it is called.
  friend bool operator==(const JOV_VektDevicePort& a, const JOV_VektDevicePort& b) {
    return a.nType == b.nType && a.sPath == b.sPath;
  }
};

using JOV_VektDevicePortList = std::vector<JOV_VektDevicePort>;
/// False when an equal one is listed.
bool AddDevicePortUnique(JOV_VektDevicePortList& list, const JOV_VektDevicePort& port);

/// How a line is set up when it is opened.
struct JOV_DeviceSettings {
  /// Bits of nHandshake. Files hold either of two bits for each pair of wires.
  enum Handshake : uint64_t {
    kNoHandshake = 0,
    kRtsCts = 0x1,
    kDtrDsr = 0x2,
    kXonXoff = 0x4,
    kRtsCts2 = 0x8,
    kDtrDsr2 = 0x10,
  };
  enum Parity { kNoParity = 0, kOdd = 1, kEven = 2 };
  enum StopBits { kOneStopBit = 0, kTwoStopBits = 2 };

  uint64_t nHandshake = kXonXoff;
  int64_t nBaudRate = 9600;
  int nParity = kNoParity;
  int nDataBits = 8;
  int nStopBits = kOneStopBit;
  char cXon = 0x11;
  char cXoff = 0x13;
  int nMinReadCount = 1;
  int nReadTimeout = 1;  // tenths of a second that one read waits

  int nTcpPort = 0;
  JOV_String sAddress;  // the host, where the port record names none

  /// The USB endpoints to take when the device has them; 0 for its first ones.
  int nWriteEndpoint = 0;
  int nReadEndpoint = 0;

  bool UsesRtsCts() const { return nHandshake & (kRtsCts | kRtsCts2); }
  bool UsesDtrDsr() const { return nHandshake & (kDtrDsr | kDtrDsr2); }
  bool UsesXonXoff() const { return nHandshake & kXonXoff; }

  friend bool operator==(const JOV_DeviceSettings&, const JOV_DeviceSettings&) = default;
};
