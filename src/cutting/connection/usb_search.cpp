#include <algorithm>

#include <libudev.h>

#include "cutting/connection/usb.h"

namespace {

constexpr UsbId kCutterIds[] = {usb_ids::kGraphtec, usb_ids::kRoland, usb_ids::kMutoh,
                                usb_ids::kCh375};

/// False when there is no way to look.
template <class Visit>
bool VisitDevices(const char* subsystem, Visit&& visit) {
  udev* context = udev_new();
  if (!context) return false;
  udev_enumerate* search = udev_enumerate_new(context);
  udev_enumerate_add_match_subsystem(search, subsystem);
  udev_enumerate_scan_devices(search);
  udev_list_entry* entry;
  udev_list_entry_foreach(entry, udev_enumerate_get_list_entry(search)) {
    udev_device* device = udev_device_new_from_syspath(context, udev_list_entry_get_name(entry));
    if (device && udev_device_get_devnode(device)) visit(device);
    udev_device_unref(device);
  }
  udev_enumerate_unref(search);
  udev_unref(context);
  return true;
}

std::string GetAttribute(udev_device* device, const char* name) {
  return TrimToStdString(udev_device_get_sysattr_value(device, name));
}

udev_device* GetUsbParent(udev_device* device) {
  return udev_device_get_parent_with_subsystem_devtype(device, "usb", "usb_device");
}

UsbId GetId(udev_device* usb) {
  return {uint16_t(HexTextToULong(GetAttribute(usb, "idVendor").c_str())),
          uint16_t(HexTextToULong(GetAttribute(usb, "idProduct").c_str()))};
}

/// Cheap bridges have no serial number: the socket, behind an "@", tells two of them apart.
UsbAttachment Describe(UsbAttachment::Kind kind, udev_device* node, udev_device* usb) {
  UsbAttachment found{kind, GetId(usb), udev_device_get_devnode(node), {ConnectionType::kUsb}};
  found.port.sPath.Format("usb:%04x:%04x:%s@%s", found.id.nVendor, found.id.nProduct,
                          GetAttribute(usb, "serial").c_str(), udev_device_get_sysname(usb));
  found.port.sName = GetAttribute(usb, "product");
  if (found.port.sName.IsEmpty())
    found.port.sName.Format("USB %04x:%04x", found.id.nVendor, found.id.nProduct);
  found.port.sDescription = found.sNode;
  return found;
}

std::string_view WithoutSocket(std::string_view path) { return path.substr(0, path.rfind('@')); }

}  // namespace

std::vector<UsbAttachment> FindUsbAttachments() {
  std::vector<UsbAttachment> attachments;
  const auto add = [&](UsbAttachment found) {
    found.port.nNumber = std::ssize(attachments) + 1;
    if (std::ranges::find(attachments, found.port, &UsbAttachment::port) == attachments.end())
      attachments.push_back(std::move(found));
  };
  VisitDevices("tty", [&](udev_device* node) {
    if (udev_device* usb = GetUsbParent(node)) add(Describe(UsbAttachment::kSerial, node, usb));
  });
  VisitDevices("usbmisc", [&](udev_device* node) {
    udev_device* usb = GetUsbParent(node);
    if (usb && std::string_view(udev_device_get_sysname(node)).starts_with("lp"))
      add(Describe(UsbAttachment::kPrinterClass, node, usb));
  });
  VisitDevices("usb", [&](udev_device* usb) {
    const UsbAttachment found = Describe(UsbAttachment::kBare, usb, usb);
    if (std::ranges::any_of(kCutterIds, [&](UsbId id) { return found.Fits(id); })) add(found);
  });
  return attachments;
}

const UsbAttachment* FindRemembered(const std::vector<UsbAttachment>& attachments,
                                    const JOV_VektDevicePort& port) {
  const UsbAttachment* moved = nullptr;
  int count = 0;
  for (const UsbAttachment& attachment : attachments) {
    if (attachment.port.sPath == port.sPath || attachment.sNode == port.sPath.Std())
      return &attachment;
    if (WithoutSocket(attachment.port.sPath) == WithoutSocket(port.sPath)) {
      moved = &attachment;
      ++count;
    }
  }
  return count == 1 ? moved : nullptr;
}

JOV_VektDevicePortList FindSerialPorts() {
  JOV_VektDevicePortList ports;
  VisitDevices("tty", [&](udev_device* node) {
    // Consoles have no hardware, and the kernel keeps ports of type 0 in store for cards to come.
    if (!udev_device_get_parent(node) || GetAttribute(node, "type") == "0") return;
    JOV_VektDevicePort port{ConnectionType::kSerial, std::ssize(ports) + 1,
                            udev_device_get_devnode(node), udev_device_get_sysname(node)};
    if (udev_device* usb = GetUsbParent(node)) port.sDescription = GetAttribute(usb, "product");
    ports.push_back(port);
  });
  return ports;
}

std::string DescribeUsbDevices() {
  std::string report;
  const bool bLooked = VisitDevices("usb", [&](udev_device* usb) {
    report += FormatString(
        "%x, %x\nManufacturer: %s\nProduct: %s\nSerial Number: %s\n\n", GetId(usb).nVendor,
        GetId(usb).nProduct, GetAttribute(usb, "manufacturer").c_str(),
        GetAttribute(usb, "product").c_str(), GetAttribute(usb, "serial").c_str());
  });
  return !bLooked ? "No conetxt\n" : report.empty() ? "No devices\n" : report;
}
