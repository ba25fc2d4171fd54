/*
 * Finds paired Bluetooth devices through BlueZ on the system bus and talks to them over RFCOMM
 * sockets. The reply from the bus is nested, from objects to interfaces to properties, and the
 * visitors unpack it level by level until AddIfPaired can judge one device. Opening a device first
 * asks it by SDP for the channel of its serial service and then leaves the connection to
 * SocketDevice.
 */
#include "cutting/connection/bluetooth.h"

#include <algorithm>

#include <bluetooth/bluetooth.h>
#include <bluetooth/rfcomm.h>
#include <bluetooth/sdp.h>
#include <bluetooth/sdp_lib.h>
#include <dbus/dbus.h>

#include "cutting/connection/socket_device.h"

namespace {

// Only the first group is compared, as the rest of the UUID is the base that standard Bluetooth
// services share.
constexpr std::string_view kSerialPortService = "00001101-";
constexpr int kBusMs = 2000;

/// Calls `visit` with each element of an array.
template <class Visit>
void VisitArray(DBusMessageIter& array, Visit&& visit) {
  // Recursing into something that is no container is an error in libdbus, so a value of another
  // type is passed over without a visit.
  if (dbus_message_iter_get_arg_type(&array) != DBUS_TYPE_ARRAY) return;
  DBusMessageIter element;
  for (dbus_message_iter_recurse(&array, &element);
       dbus_message_iter_get_arg_type(&element) != DBUS_TYPE_INVALID;
       dbus_message_iter_next(&element))
    visit(element);
}

// Anything but a string gives an empty text. That includes object paths, which have a type of
// their own. The view points into the message and must not outlive it.
std::string_view GetText(DBusMessageIter& value) {
  const char* text = "";
  if (dbus_message_iter_get_arg_type(&value) == DBUS_TYPE_STRING)
    dbus_message_iter_get_basic(&value, &text);
  return text;
}

/// Calls `visit` with each key and value of a dictionary.
template <class Visit>
void VisitDictionary(DBusMessageIter& dictionary, Visit&& visit) {
  VisitArray(dictionary, [&](DBusMessageIter& entry) {
    DBusMessageIter field, value;
    dbus_message_iter_recurse(&entry, &field);
    const std::string_view key = GetText(field);
    dbus_message_iter_next(&field);
    // Property values come wrapped in a variant, which is opened here; the values of the outer
    // dictionaries are arrays and are passed on as they are.
    value = field;
    if (dbus_message_iter_get_arg_type(&field) == DBUS_TYPE_VARIANT)
      dbus_message_iter_recurse(&field, &value);
    visit(key, value);
  });
}

void AddIfPaired(DBusMessageIter& properties, JOV_VektDevicePortList& ports) {
  JOV_VektDevicePort port{ConnectionType::kBluetooth, std::ssize(ports) + 1};
  // D-Bus writes a boolean as four bytes, so a plain bool would be too small to receive it.
  dbus_bool_t bPaired = false;
  // Two flags tell a device that lists services without a serial port, which is left out, from one
  // that lists none at all, which gets the benefit of the doubt.
  bool bTellsServices = false, bSerial = false;
  VisitDictionary(properties, [&](std::string_view name, DBusMessageIter& value) {
    if (name == "Address") port.sPath = GetText(value);
    if (name == "Alias") port.sName = GetText(value);
    if (name == "Paired" && dbus_message_iter_get_arg_type(&value) == DBUS_TYPE_BOOLEAN)
      dbus_message_iter_get_basic(&value, &bPaired);
    if (name == "UUIDs")
      VisitArray(value, [&](DBusMessageIter& service) {
        bTellsServices = true;
        bSerial |= GetText(service).starts_with(kSerialPortService);
      });
  });
  port.sDescription = port.sPath;
  if (bPaired && port.HasPath() && (bSerial || !bTellsServices)) AddDevicePortUnique(ports, port);
}

/// The first channel where the device doesn't tell.
int FindSerialChannel(const bdaddr_t& device) {
  // The zero address leaves the choice of the local adapter to the system.
  const bdaddr_t any{};
  sdp_session_t* session = sdp_connect(&any, &device, SDP_RETRY_IF_BUSY);
  if (!session) return 1;
  uuid_t service;
  // The upper half is the first attribute and the lower half the last, so this asks for the range
  // from 0 to 0xffff.
  uint32_t attributes = 0xffff;
  sdp_list_t wanted{nullptr, sdp_uuid16_create(&service, SERIAL_PORT_SVCLASS_ID)};
  sdp_list_t range{nullptr, &attributes};
  sdp_list_t* records = nullptr;
  // The result needs no test: if the request fails, the list stays empty and the channel ends up
  // as 1.
  sdp_service_search_attr_req(session, &wanted, SDP_ATTR_REQ_RANGE, &range, &records);
  // Zero means not found yet. The first record that names a channel decides, but the loop runs on
  // because each record has to be freed.
  int channel = 0;
  for (sdp_list_t* entry = records; entry; entry = entry->next) {
    auto* record = static_cast<sdp_record_t*>(entry->data);
    sdp_list_t* protocols = nullptr;
    if (channel == 0 && sdp_get_access_protos(record, &protocols) == 0) {
      channel = sdp_get_proto_port(protocols, RFCOMM_UUID);
      // The protocols are a list of lists, so the inner ones are freed before the outer one.
      for (sdp_list_t* stack = protocols; stack; stack = stack->next)
        sdp_list_free(static_cast<sdp_list_t*>(stack->data), nullptr);
      sdp_list_free(protocols, nullptr);
    }
    sdp_record_free(record);
  }
  sdp_list_free(records, nullptr);
  sdp_close(session);
  return std::max(channel, 1);
}

class BluetoothDevice : public SocketDevice {
 public:
  bool Open(const JOV_DeviceSettings&) override {
    sockaddr_rc address{.rc_family = AF_BLUETOOTH};
    if (str2ba(m_Port.sPath.GetString(), &address.rc_bdaddr) != 0)
      return Fail(ConnectionFault::kNoDevice);
    // The lookup shares ownership of the result and has its own copy of the address, so it touches
    // nothing on this stack even if it is still running when Await gives up.
    const auto channel = std::make_shared<int>();
    if (!Await([channel, device = address.rc_bdaddr] { *channel = FindSerialChannel(device); }))
      return Fail(ConnectionFault::kNoAnswer);
    address.rc_channel = uint8_t(*channel);
    return Connect(reinterpret_cast<sockaddr*>(&address), sizeof address, BTPROTO_RFCOMM) ||
           Fail(ConnectionFault::kNoAnswer);
  }

 protected:
  // These sockets tell the room that is left where others tell what they hold.
  int CountQueued() const override {
    int size = 0;
    socklen_t length = sizeof size;
    // With a buffer of 8192 bytes and room for 8000, 192 are still queued. A negative answer means
    // that the number can't be told, and a room larger than the buffer counts as nothing queued.
    const int room = SocketDevice::CountQueued();
    if (room < 0 || getsockopt(m_nDescriptor, SOL_SOCKET, SO_SNDBUF, &size, &length) != 0)
      return -1;
    return std::max(size - room, 0);
  }
};

}  // namespace

JOV_VektDevicePortList FindBluetoothPorts() {
  JOV_VektDevicePortList ports;
  // A private connection may be closed here; the shared one belongs to the whole process.
  DBusConnection* bus = dbus_bus_get_private(DBUS_BUS_SYSTEM, nullptr);
  if (!bus) return ports;
  // By default libdbus ends the process when a bus connection from this call is lost.
  dbus_connection_set_exit_on_disconnect(bus, false);
  DBusMessage* call = dbus_message_new_method_call(
      "org.bluez", "/", "org.freedesktop.DBus.ObjectManager", "GetManagedObjects");
  // A Bluetooth service that isn't running is not started just for this search; the list is then
  // empty.
  dbus_message_set_auto_start(call, false);
  if (DBusMessage* reply = dbus_connection_send_with_reply_and_block(bus, call, kBusMs, nullptr)) {
    DBusMessageIter objects;
    // Checking the whole signature first assures the visitors of the nesting they expect.
    if (dbus_message_has_signature(reply, "a{oa{sa{sv}}}") &&
        dbus_message_iter_init(reply, &objects))
      VisitDictionary(objects, [&](std::string_view, DBusMessageIter& interfaces) {
        VisitDictionary(interfaces, [&](std::string_view name, DBusMessageIter& properties) {
          if (name == "org.bluez.Device1") AddIfPaired(properties, ports);
        });
      });
    dbus_message_unref(reply);
  }
  dbus_message_unref(call);
  // A private connection has to be closed before its last reference is dropped.
  dbus_connection_close(bus);
  dbus_connection_unref(bus);
  return ports;
}

std::unique_ptr<JOV_Device> MakeBluetoothDevice() { return std::make_unique<BluetoothDevice>(); }
