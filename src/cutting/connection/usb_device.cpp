#include <span>

#include <libusb.h>

#include "cutting/connection/descriptor_device.h"
#include "cutting/connection/usb.h"

namespace {

/// Bulk transfers to a device for which the kernel has no driver.
class JOV_DeviceLibUsb : public DescriptorDevice {
 public:
  explicit JOV_DeviceLibUsb(std::string node) : m_sNode(std::move(node)) {}
  ~JOV_DeviceLibUsb() override { JOV_DeviceLibUsb::Close(); }

  bool Open(const JOV_DeviceSettings& settings) override {
    if (OpenNode(m_sNode) && Claim(settings)) return true;
    Close();
    return false;
  }

  void Close() override {
    if (m_nInterface >= 0) libusb_release_interface(m_pHandle, m_nInterface);
    if (m_pHandle) libusb_close(m_pHandle);
    if (m_pContext) libusb_exit(m_pContext);
    m_nInterface = -1;
    m_pHandle = nullptr;
    m_pContext = nullptr;
    DescriptorDevice::Close();
  }

  bool Write(std::string_view bytes, size_t& nWritten) override {
    return Transfer(m_nOut, const_cast<char*>(bytes.data()), bytes.size(), nWritten);
  }

  bool Read(std::string& bytes) override {
    char buffer[512];
    size_t count = 0;
    if (m_nIn == 0) return Fail(ConnectionFault::kNoAnswer);
    if (!Transfer(m_nIn, buffer, sizeof buffer, count)) return false;
    bytes.append(buffer, count);
    return true;
  }

  Delivery Deliver() override { return Delivery::kDone; }  // only what the device took is counted

 private:
  bool Claim(const JOV_DeviceSettings& settings) {
    libusb_config_descriptor* configuration = nullptr;
    if (libusb_init(&m_pContext) != 0 ||
        libusb_wrap_sys_device(m_pContext, m_nDescriptor, &m_pHandle) != 0 ||
        libusb_get_config_descriptor(libusb_get_device(m_pHandle), 0, &configuration) != 0)
      return Fail(ConnectionFault::kNotFound);
    int number = -1;
    for (const auto& choices : std::span(configuration->interface, configuration->bNumInterfaces))
      if (number < 0 && choices.num_altsetting > 0 && FindEndpoints(*choices.altsetting, settings))
        number = choices.altsetting->bInterfaceNumber;
    libusb_free_config_descriptor(configuration);
    if (number < 0) return Fail(ConnectionFault::kNoDevice);
    libusb_set_auto_detach_kernel_driver(m_pHandle, true);
    if (libusb_claim_interface(m_pHandle, number) != 0) return Fail(ConnectionFault::kBusy);
    m_nInterface = number;
    return true;
  }

  bool FindEndpoints(const libusb_interface_descriptor& face, const JOV_DeviceSettings& settings) {
    m_nOut = m_nIn = 0;
    for (const auto& endpoint : std::span(face.endpoint, face.bNumEndpoints)) {
      if ((endpoint.bmAttributes & LIBUSB_TRANSFER_TYPE_MASK) != LIBUSB_TRANSFER_TYPE_BULK)
        continue;
      const uint8_t address = endpoint.bEndpointAddress;
      uint8_t& chosen = address & LIBUSB_ENDPOINT_IN ? m_nIn : m_nOut;
      if (chosen == 0 || address == settings.nWriteEndpoint || address == settings.nReadEndpoint)
        chosen = address;
    }
    return m_nOut != 0;
  }

  bool Transfer(uint8_t endpoint, char* bytes, size_t size, size_t& nMoved) {
    int count = 0;
    const int result = m_pHandle ? libusb_bulk_transfer(m_pHandle, endpoint,
                                                        reinterpret_cast<unsigned char*>(bytes),
                                                        int(size), &count, 3 * kMomentMs)
                                 : LIBUSB_ERROR_NO_DEVICE;
    nMoved = count;
    return result == 0 || result == LIBUSB_ERROR_TIMEOUT || Fail(ConnectionFault::kLost);
  }

  std::string m_sNode;
  libusb_context* m_pContext = nullptr;
  libusb_device_handle* m_pHandle = nullptr;
  int m_nInterface = -1;
  uint8_t m_nOut = 0;
  uint8_t m_nIn = 0;
};

}  // namespace

std::unique_ptr<JOV_Device> MakeUsbDevice(const UsbAttachment& attachment) {
  if (attachment.nKind == UsbAttachment::kSerial) return MakeSerialDevice(attachment.sNode);
  if (attachment.nKind == UsbAttachment::kBare)
    return std::make_unique<JOV_DeviceLibUsb>(attachment.sNode);
  return MakePrinterClassDevice(attachment.sNode);
}
