// With umockdev, which has to be loaded before all else: the first test runs the others in a
// process of their own.

#include <algorithm>
#include <cstring>
#include <deque>

#include <gtest/gtest.h>
#include <linux/usbdevice_fs.h>
#include <sys/ioctl.h>
#include <umockdev.h>

#include "cutting/road/real_ports.h"
#include "platform/process.h"

namespace {

// The variable marks the child process even where the library didn't load.
bool IsMocking() { return umockdev_in_mock_environment() || getenv("MARLUNE_MOCKS_USB"); }

TEST(Usb, InAProcessOfItsOwn) {
  if (IsMocking()) return;
  // The sharding variables are removed because the child would otherwise leave some of the tests
  // to other shards, which nobody runs. The program is named by this process's id, since
  // /proc/self would mean env by then. AddressSanitizer usually insists on being loaded first, and
  // has to put up with the preloaded library. The DISABLED_ prefix keeps the mocked tests out of
  // an ordinary run, so the child asks for them expressly.
  const auto result = platform::RunProcess(
      "env",
      {"-u", "GTEST_TOTAL_SHARDS", "-u", "GTEST_SHARD_INDEX", "MARLUNE_MOCKS_USB=1",
       "LD_PRELOAD=libumockdev-preload.so.0",
       "ASAN_OPTIONS=verify_asan_link_order=0:detect_leaks=0",
       "/proc/" + std::to_string(getpid()) + "/exe", "--gtest_also_run_disabled_tests",
       "--gtest_filter=DISABLED_MockedUsb.*"},
      200'000);
  ASSERT_TRUE(result);
  EXPECT_EQ(result->exitCode, 0) << result->output << result->errors;
}

// For nodes that are really there, such as a pseudo terminal: the request is carried out as it is,
// and its result and errno go back to the driver.
gboolean PassOnToKernel(UMockdevIoctlBase*, UMockdevIoctlClient* client, void*) {
  int error = 0;
  const int result = umockdev_ioctl_client_execute(client, &error, nullptr);
  umockdev_ioctl_client_complete(client, result, error);
  return true;
}

/// The kernel's side of a device with two pairs of bulk endpoints. It takes ten bytes at a time.
struct BareDevice {
  static gboolean OnIoctl(UMockdevIoctlBase*, UMockdevIoctlClient* client, BareDevice* device) {
    UMockdevIoctlData* argument = umockdev_ioctl_client_get_arg(client);
    const gulong request = umockdev_ioctl_client_get_request(client);
    int error = 0;
    if (request == USBDEVFS_SUBMITURB) {
      // The request and its buffer lie in the client's memory, so each pointer has to be resolved
      // before it can be followed.
      UMockdevIoctlData* data =
          umockdev_ioctl_data_resolve(argument, 0, sizeof(usbdevfs_urb), nullptr);
      auto* urb = reinterpret_cast<usbdevfs_urb*>(data->data);
      UMockdevIoctlData* bytes = umockdev_ioctl_data_resolve(data, offsetof(usbdevfs_urb, buffer),
                                                             urb->buffer_length, nullptr);
      // A longer transfer succeeds but is cut short, and the driver has to send the rest again: of
      // 25 bytes it would need 10, 10 and 5.
      urb->actual_length = std::min(urb->buffer_length, 10);
      device->nEndpoint = urb->endpoint;
      device->sReceived.append(reinterpret_cast<char*>(bytes->data), urb->actual_length);
      // Kept until the client collects it, in the order of submission.
      device->done.push_back(data);
      // The transfer that crosses the limit is still recorded, but reported as if the device had
      // gone.
      if (device->sReceived.size() > device->nUnplugAfter) error = ENODEV;
    } else if (request == USBDEVFS_REAPURBNDELAY && !device->done.empty()) {
      UMockdevIoctlData* place = umockdev_ioctl_data_resolve(argument, 0, sizeof(void*), nullptr);
      // The client gets back the address of its own request, by which it knows which transfer is
      // done.
      umockdev_ioctl_data_set_ptr(place, 0, device->done.front());
      device->done.pop_front();
    } else if (request == USBDEVFS_REAPURBNDELAY) {
      // As the kernel answers when no transfer has finished yet.
      error = EAGAIN;
    } else if (request != USBDEVFS_CLAIMINTERFACE && request != USBDEVFS_RELEASEINTERFACE &&
               request != USBDEVFS_DISCONNECT_CLAIM && request != USBDEVFS_CONNECTINFO) {
      // Any request outside this small set is refused as unknown to the device.
      error = ENOTTY;
    }
    umockdev_ioctl_client_complete(client, error ? -1 : 0, error);
    return true;
  }

  std::string sReceived;
  int nEndpoint = 0;
  size_t nUnplugAfter = SIZE_MAX;
  std::deque<UMockdevIoctlData*> done;
};

// Each test has a bed of its own, so sockets such as 1-1 can be used again.
class DISABLED_MockedUsb : public testing::Test {
 protected:
  ~DISABLED_MockedUsb() override { g_object_unref(bed); }

  /// With a real node below it, unless `node` is empty.
  void Plug(const std::string& socket, const std::string& vendor, const std::string& product,
            const std::string& subsystem = "", const std::string& node = "") {
    // The socket's last part numbers everything about the device: 1-3 gives bus/usb/001/003 and
    // Thing 3. It has to be a single digit, as two zeros are put before it.
    const std::string path = "/devices/usb1/" + socket, number = socket.substr(2);
    std::string text;
    if (!node.empty())
      text = "P: " + path + "/port/" + (subsystem == "tty" ? "ttyUSB" : "lp") + number +
             "\nE: DEVNAME=" + node + "\nE: SUBSYSTEM=" + subsystem + "\nA: dev=188:" + number +
             "\n\n";
    // The descriptor bytes are the same for every device; vendor and product differ only in the
    // attributes.
    text += "P: " + path + "\nN: bus/usb/001/00" + number +
            "=120100020000004048433755000100000001"
            "09022E000101008032"
            "0904000004FF000000"
            "07050102400000"
            "07058102400000"
            "07050202400000"
            "07058202400000"
            "\nE: DEVNAME=/dev/bus/usb/001/00" +
            number + "\nE: SUBSYSTEM=usb\nE: DEVTYPE=usb_device\nA: dev=189:" + number +
            "\nA: idVendor=" + vendor + "\nA: idProduct=" + product + "\nA: product=Thing " +
            number + "\n";
    ASSERT_TRUE(umockdev_testbed_add_from_string(bed, text.c_str(), nullptr));
  }

  // The handler gets `data` with each request, so it has to live as long as the node is in use.
  void HandleIoctls(const std::string& node, GCallback handle, void* data = nullptr) {
    UMockdevIoctlBase* handler = umockdev_ioctl_base_new();
    g_signal_connect(handler, "handle-ioctl", handle, data);
    ASSERT_TRUE(umockdev_testbed_attach_ioctl(bed, node.c_str(), handler, nullptr));
  }

  // Takes a copy, so the chosen port doesn't stay in the caller's task. An empty port leaves the
  // search to the driver. Success and the absence of a fault have to agree.
  ConnectionFault::Kind Cut(CutTask task, const std::string& port = "") {
    ChoosePort(task.cutter, ConnectionType::kUsb, port);
    const auto device = CreateDevice(task.cutter);
    const bool bSent = device->Open(task, nullptr);
    EXPECT_EQ(bSent, device->GetConnectionFault().nKind == ConnectionFault::kNone);
    return device->GetConnectionFault().nKind;
  }

  UMockdevTestbed* bed = umockdev_testbed_new();
  SkippingClock clock;
  const CutTask plotter = MakeTask(MakeCutter(Driver::kPlotterGeneric, "HPGL"), {MakeF()});
};

TEST_F(DISABLED_MockedUsb, TheOneThatFitsIsTakenAndNeverAnOfficePrinter) {
  Plug("1-1", "03f0", "0001", "usbmisc", "/dev/null");
  Plug("1-2", "046d", "c077");
  EXPECT_EQ(Cut(plotter), ConnectionFault::kNotFound);

  FarEnd machine(FarEnd::kTerminal);
  Plug("1-3", "1a86", "7523", "tty", machine.GetPath());
  HandleIoctls(machine.GetPath(), G_CALLBACK(PassOnToKernel));
  EXPECT_EQ(Cut(plotter), ConnectionFault::kNone);
  // The path names socket 2-9 while the device sits in 1-3, so vendor and product have to be
  // enough.
  EXPECT_EQ(Cut(plotter, "usb:1a86:7523:@2-9"), ConnectionFault::kNone) << "the cable was moved";

  Plug("1-4", "1a86", "7523", "tty", "/dev/zero");
  // Two devices now have the same ids, and without a chosen port neither is preferred.
  EXPECT_EQ(Cut(plotter), ConnectionFault::kSeveral);
  const JOV_VektDevicePortList ports = EnumeratePorts(ConnectionType::kUsb);
  ASSERT_EQ(ports.size(), 3u);
  EXPECT_EQ(ports[0].sName, "Thing 3");
  EXPECT_EQ(Cut(plotter, ports[0].sPath.Std()), ConnectionFault::kNone);
  const std::string bytes = GetBytes(plotter);
  // Three jobs got through, two before the second device came and one by its port; the undecided
  // one must have sent nothing.
  EXPECT_EQ(machine.WaitFor(3 * bytes.size()), bytes + bytes + bytes);
  EXPECT_NE(DescribeUsbDevices().find("46d, c077"), std::string::npos);
}

TEST_F(DISABLED_MockedUsb, APrinterClassDeviceGetsTheJob) {
  FarEnd machine(FarEnd::kTerminal);
  Plug("1-1", "0b4d", "1121", "usbmisc", machine.GetPath());
  // Far more than a terminal holds while FarEnd reads 37 bytes at a time, so the writer has to
  // wait for the reader.
  const CutTask task = MakeLongTask(MakeCutter(Driver::kSilhouetteCameo));
  EXPECT_EQ(Cut(task), ConnectionFault::kNone);
  EXPECT_EQ(machine.WaitFor(GetBytes(task).size()), GetBytes(task));
}

TEST_F(DISABLED_MockedUsb, ABareDeviceGetsTheJobInShortTransfers) {
  Plug("1-5", "4348", "5537");
  BareDevice machine;
  HandleIoctls("/dev/bus/usb/001/005", G_CALLBACK(BareDevice::OnIoctl), &machine);
  CutTask task = plotter;
  // Chooses the second pair of endpoints, which the check of nEndpoint below confirms.
  task.cutter.GetSettings().m_SerialSettings.nWriteEndpoint = 2;
  EXPECT_EQ(Cut(task), ConnectionFault::kNone);
  EXPECT_EQ(machine.sReceived, GetBytes(task));
  EXPECT_EQ(machine.nEndpoint, 2);
  // sReceived goes on from the first job, so the limit counts from its size: the second job gets
  // about 50 bytes out and breaks off while cutting.
  machine.nUnplugAfter = machine.sReceived.size() + 50;
  EXPECT_EQ(Cut(task), ConnectionFault::kLostInCut);
}

}  // namespace
