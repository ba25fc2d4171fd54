/*
 * Sends jobs over terminals, sockets, files and print queues and checks what arrives, what is
 * reported on failure and what is left behind. The fixture builds one long task, a device for it
 * and the bytes it should yield; Cut picks a port in the task's cutter and sends through that same
 * device. FarEnd plays the machine, and a test steps into a running job through clock.onSleep,
 * which is called when the sender sleeps. Other tests bring up a print service, a Bluetooth daemon
 * or a full disk.
 */
#include <future>

#include <gmock/gmock.h>
#include <sys/fsuid.h>
#include <sys/socket.h>
#include <sys/stat.h>
#include <unistd.h>

#include "cutting/connection/socket_device.h"
#include "cutting/driver/progress.h"
#include "cutting/models/user_cutters.h"
#include "cutting/road/real_ports.h"
#include "foundation/files/path_list.h"
#include "foundation/localized_text.h"
#include "foundation/xml/xml_reader.h"
#include "foundation/xml/xml_writer.h"
#include "platform/process.h"
#include "support/full_disk.h"
#include "support/test_home.h"

namespace {

using enum ConnectionType;

class Connections : public testing::Test {
 protected:
  // The members below are set up before this body, in the order they are declared. The device and
  // the bytes are made from the task, so it has to stand before them. The baud rate is set later
  // and reaches the device with the task in Open. English texts are loaded because tests search
  // the messages.
  Connections() {
    LoadEnglishBundle();
    clock.bWithRealTime = true;
    task.cutter.GetSettings().m_SerialSettings = {.nBaudRate = 200'000};
  }

  bool Cut(ConnectionType type, const std::string& path) {
    ChoosePort(task.cutter, type, path);
    return device->Open(task, &progress);
  }

  SkippingClock clock;
  JOV_VektProgress progress;
  CutTask task = MakeLongTask(MakeCutter(Driver::kPlotterGeneric, "HPGL"));
  std::unique_ptr<JOV_VektDevice> device = CreateDevice(task.cutter);
  const std::string bytes = GetBytes(task);
  const std::string folder = MakeTestFolder();
};

TEST_F(Connections, AFileATerminalAndASocketGetTheSame) {
  const JOV_Path named(folder + "/job.txt");
  device->SetDumpPath(&named);
  // The dump takes the place of the port, so it doesn't matter that this path names none. The file
  // gets the extension plt instead of the txt it was given.
  ASSERT_TRUE(Cut(kSerial, "/dev/none"));
  EXPECT_EQ(JOV_Path(folder + "/job.plt").ReadFile(), bytes);
  device->SetDumpPath(nullptr);
  for (const auto& [kind, type] :
       {std::pair(FarEnd::kTerminal, kSerial), {FarEnd::kSocket, kTcp}}) {
    FarEnd machine(kind);
    ASSERT_TRUE(Cut(type, machine.GetPath())) << device->GetErrorText().Std();
    EXPECT_EQ(machine.WaitFor(bytes.size()), bytes);
  }
}

TEST_F(Connections, AMachineThatSaysStopIsWaitedForOrCancelled) {
  for (const bool bCancel : {false, true}) {
    FarEnd machine(FarEnd::kTerminal);
    std::atomic<bool> bStopped = false;
    // Runs on the sending thread, hence the atomic flag that the test's own thread waits for. The
    // first sleep sends XOFF, once, and gives the byte time to arrive.
    clock.onSleep = [&] {
      if (bStopped.exchange(true)) return;
      machine.Say("\x13");
      usleep(100'000);
    };
    auto sent = std::async([&] { return Cut(kSerial, machine.GetPath()); });
    ASSERT_TRUE(WaitUntil([&] { return +bStopped; }));
    // A halted machine isn't given up however much time seems to pass: after this jump the job has
    // to be still running, with part of its bytes unsent.
    clock.nSkipped += 600'000;
    ASSERT_EQ(sent.wait_for(std::chrono::milliseconds(400)), std::future_status::timeout);
    EXPECT_LT(machine.GetReceived().size(), bytes.size());
    // XON lets the job go on to its last byte. After a cancel the clock is pushed on until the job
    // returns, so that waits counted by the clock run out.
    bCancel ? progress.SetCancelled(true) : machine.Say("\x11");
    while (bCancel && sent.wait_for(std::chrono::milliseconds(50)) == std::future_status::timeout)
      clock.nSkipped += 1000;
    EXPECT_EQ(sent.get(), !bCancel);
    if (bCancel)
      EXPECT_THAT(device->GetLastError(),
                  testing::AnyOf(CutError::kCancelled, CutError::kCancelledWithToolDown));
    else
      EXPECT_EQ(machine.WaitFor(bytes.size()), bytes);
  }
}

TEST_F(Connections, PullingThePlugIsNoticed) {
  for (const auto& [kind, type] :
       {std::pair(FarEnd::kTerminal, kSerial), {FarEnd::kSocket, kTcp}}) {
    FarEnd machine(kind);
    clock.onSleep = [&] {
      // Some bytes have to come through first, so that the loss falls within the cut and not into
      // the opening.
      if (machine.GetReceived().size() > 100) machine.Unplug();
    };
    EXPECT_FALSE(Cut(type, machine.GetPath()));
    EXPECT_EQ(device->GetConnectionFault().nKind, ConnectionFault::kLostInCut);
    EXPECT_NE(device->GetErrorText().Std().find(machine.GetPath()), std::string::npos);
  }
}

TEST_F(Connections, WhatCannotBeOpenedSaysWhyAndIsLeftAlone) {
  const JOV_Path letter(folder + "/letter.txt");
  ASSERT_TRUE(letter.WriteFile("Dear", true));
  // Held open by another device until the test ends, which is what makes this port busy in the
  // table below.
  FarEnd taken(FarEnd::kTerminal);
  const auto other = MakeSerialDevice(taken.GetPath());
  ASSERT_TRUE(other->Open({}));
  // The letter and /dev/null exist and can be opened, so that alone doesn't prove a port: a serial
  // one has to be a terminal. The letter is read again at the end to show that no job was written
  // into it.
  for (const auto& [type, path, kind] :
       {std::tuple(kSerial, letter.GetPathText(), ConnectionFault::kNoDevice),
        {kSerial, "/dev/null", ConnectionFault::kNoDevice},
        {kSerial, folder + "/none", ConnectionFault::kNotFound},
        {kSerial, "", ConnectionFault::kNoPort},
        {kSerial, taken.GetPath(), ConnectionFault::kBusy},
        {kUsb, "usb:ffff:ffff:", ConnectionFault::kNotFound},
        {kTcp, "127.0.0.1:" + std::to_string(FindFreePort()), ConnectionFault::kNoAnswer},
        {kTcp, "", ConnectionFault::kNoPort},
        {kBluetooth, "rubbish", ConnectionFault::kNoDevice},
        {kBluetoothLE, "CUTTER BLE", ConnectionFault::kUnsupported},
        {kParallel, "/dev/lp0", ConnectionFault::kUnsupported},
        {kFile, folder + "/none/job.plt", ConnectionFault::kFile}}) {
    EXPECT_FALSE(Cut(type, path));
    EXPECT_EQ(device->GetLastError(), CutError::kCannotOpen) << path;
    EXPECT_EQ(device->GetConnectionFault().nKind, kind) << path;
    EXPECT_GT(device->GetErrorText().GetLength(), 30u);
  }
  EXPECT_EQ(letter.ReadFile(), "Dear");
}

TEST_F(Connections, JobsAndTheTestOfAConnectionHaveTheirOwnLogs) {
  JOV_VektCutter cutter = *GetCutterCatalogue().FindByCompany("plottergeneric");
  cutter.GetSettings().m_nConnectionType = kSerial;
  const auto plotter = CreateDevice(cutter);
  plotter->SetLogFolder(JOV_Path(folder));
  EXPECT_FALSE(plotter->TestConnection());
  EXPECT_FALSE(plotter->Open(MakeSmallTask(cutter), nullptr));
  // A log that wasn't written reads as empty text and so fails the search as well.
  for (const char* name : {"/VEKT_CutLog.txt", "/VEKT_PlotterGeneric.txt"})
    EXPECT_NE(JOV_Path(folder + name).ReadFile().value_or("").find("Open Device Failed"),
              std::string::npos)
        << name;
}

TEST_F(Connections, TheLogOfARunThatFindsNoCutterIsKept) {
  device->SetLogFolder(JOV_Path(folder));
  EXPECT_FALSE(Cut(kUsb, "no such cutter"));
  JOV_PathList logs;
  JOV_Path(folder).GetChildPaths(logs);
  ASSERT_EQ(logs.GetCount(), 1u);
  EXPECT_TRUE(logs.GetAt(0)->GetFileName().starts_with("VEKT_PlotterGeneric_2"));
  EXPECT_EQ(logs.GetAt(0)->ReadFile(), "No Device Found\n");
}

TEST_F(Connections, AMissingPermissionNamesTheDevice) {
  FarEnd machine(FarEnd::kTerminal);
  chmod(machine.GetPath().c_str(), 0);
  // Permission bits alone don't stop the administrator. setfsuid changes the user for file access
  // on this thread and returns the one before. For an ordinary user it changes nothing, but mode 0
  // already shuts the owner out.
  const int user = setfsuid(65534);  // for the administrator, who may open anything
  const bool bSent = Cut(kSerial, machine.GetPath());
  setfsuid(user);
  EXPECT_FALSE(bSent);
  EXPECT_EQ(device->GetConnectionFault().nKind, ConnectionFault::kNoPermission);
  EXPECT_NE(device->GetErrorText().Std().find(machine.GetPath()), std::string::npos);
}

TEST_F(Connections, AFullDiskLeavesTheOldFile) {
  const JOV_Path file(folder + "/job.plt");
  ASSERT_TRUE(file.WriteFile("old", true));
  {
    // Full only within this block, so the file is read back under normal conditions. The old text
    // survives only if the job isn't written straight over it.
    const FullDisk full(1000);
    EXPECT_FALSE(Cut(kFile, file.GetPathText()));
  }
  EXPECT_EQ(device->GetConnectionFault().nKind, ConnectionFault::kFile);
  EXPECT_EQ(file.ReadFile(), "old");
}

TEST_F(Connections, ASocketIsClosedOnlyWhenItsBytesAreTaken) {
  int pair[2];
  ASSERT_EQ(socketpair(AF_UNIX, SOCK_STREAM, 0, pair), 0);
  SocketDevice link;
  link.Adopt(pair[0]);
  size_t written = 0;
  EXPECT_TRUE(link.Write("PU;", written));
  // Write succeeds once the bytes are handed on, but Deliver reports them as waiting until the
  // other side has read them. Closing before that could lose the end of a job.
  EXPECT_EQ(link.Deliver(), JOV_Device::Delivery::kWaiting);
  char taken[8];
  EXPECT_EQ(read(pair[1], taken, sizeof taken), 3);
  EXPECT_EQ(link.Deliver(), JOV_Device::Delivery::kDone);
  close(pair[1]);
  // Writing to a closed stream normally raises SIGPIPE, which by default ends the process; here it
  // has to come back as a plain failure.
  EXPECT_FALSE(link.Write("PU;", written));
}

TEST_F(Connections, ASharedPrinterGetsTheJobOrTheEndOfACancelledOne) {
  for (const bool bCancel : {false, true}) {
    FarEnd machine(FarEnd::kSocket);
    // Sets the flag both ways: the first round runs to its end, the second is cancelled after 200
    // bytes.
    clock.onSleep = [&] { progress.SetCancelled(bCancel && machine.GetReceived().size() > 200); };
    ASSERT_EQ(Cut(kAirPrint, machine.GetPath()), !bCancel);
    if (!bCancel) {
      EXPECT_EQ(machine.WaitFor(bytes.size()), bytes);
    }
    // Even a cancelled job isn't just broken off: its closing command still arrives, and the tool
    // is up.
    EXPECT_TRUE(WaitUntil([&] { return machine.GetReceived().ends_with("!PG;"); }));
    EXPECT_FALSE(Decode(machine.GetReceived()).bToolDown);
  }
}

TEST_F(Connections, APrintQueuePassesTheJobOnRawWhateverItsNameUnlessItWouldKeepIt) {
  // A shell would split this name and run a part of it, so it has to travel as a plain argument.
  const std::string queue = "cut;$(true)";
  const PrintService service({{queue, "State Idle\nReason offline-report\nAccepting Yes"},
                              {"off", "State Idle\nAccepting Yes"},
                              {"holding", "State Idle\nReason hold-new-jobs\nAccepting Yes"},
                              {"paused", "State Stopped\nAccepting Yes"},
                              {"refusing", "State Idle\nAccepting No"}});
  ASSERT_TRUE(WaitUntil([&] { return EnumeratePorts(kPrinter).size() == 5; }));
  EXPECT_FALSE(Cut(kPrinter, "other"));
  for (const char* other : {"holding", "paused", "refusing"}) {
    EXPECT_FALSE(Cut(kPrinter, other));
    EXPECT_EQ(device->GetConnectionFault().nKind, ConnectionFault::kRefused) << other;
  }
  ASSERT_TRUE(Cut(kPrinter, "off")) << device->GetErrorText().Std();
  // The queue takes a first job, then refuses once that one shows up as waiting, which may need a
  // few tries.
  EXPECT_TRUE(WaitUntil([&] { return !Cut(kPrinter, "off"); }));
  EXPECT_NE(device->GetErrorText().Std().find("An earlier job still waits"), std::string::npos);
  ASSERT_TRUE(Cut(kPrinter, queue)) << device->GetErrorText().Std();
  EXPECT_TRUE(WaitUntil([&] { return service.GetReceived() == bytes; }));
}

TEST_F(Connections, PairedBluetoothDevicesAreListed) {
  PrivateBus::Start();
  const Daemon bluez({"/usr/bin/python3", "-m", "dbusmock", "--system", "--template", "bluez5"});
  const auto call = [](const std::string& method, std::vector<std::string> arguments) {
    arguments.insert(arguments.begin(), {"--system", "--print-reply", "--dest=org.bluez", "/",
                                         "org.bluez.Mock." + method});
    return platform::RunProcess("dbus-send", arguments)
               .value_or(platform::ProcessResult{})
               .exitCode == 0;
  };
  // Repeated because the daemon needs a moment before it answers on the bus.
  ASSERT_TRUE(WaitUntil([&] { return call("AddAdapter", {"string:hci0", "string:here"}); }));
  for (const char* address : {"string:11:22:33:44:55:66", "string:11:22:33:44:55:77"})
    ASSERT_TRUE(call("AddDevice", {"string:hci0", address, "string:CUTTER"}));
  // Neither device is paired yet, so none is listed. Setting Paired on the one ending in 77 has to
  // bring up that one alone.
  EXPECT_TRUE(EnumeratePorts(kBluetooth).empty());
  platform::RunProcess(
      "dbus-send", {"--system", "--print-reply", "--dest=org.bluez",
                    "/org/bluez/hci0/dev_11_22_33_44_55_77", "org.freedesktop.DBus.Properties.Set",
                    "string:org.bluez.Device1", "string:Paired", "variant:boolean:true"});
  const JOV_VektDevicePortList ports = EnumeratePorts(kBluetooth);
  ASSERT_EQ(ports.size(), 1u);
  EXPECT_EQ(ports[0].sPath, "11:22:33:44:55:77");
  EXPECT_EQ(ports[0].sName, "CUTTER");
}

TEST(PortRecord, ComesBackFromItsXml) {
  // The path holds characters that XML has to escape, and the name one outside ASCII.
  const JOV_VektDevicePort port{kLocalNetwork, 3, "a<\"b", "Küche"};
  JOV_XmlWriterMemory writer;
  writer.Open();
  port.WriteXml(writer);
  writer.Close();
  JOV_XmlReader reader;
  ASSERT_TRUE(reader.OpenMemory(writer.GetText()));
  JOV_VektDevicePort read;
  read.ReadXml(reader.GetRootNode().GetChild("devport"));
  // Number and name are compared on their own, so the check doesn't rest on what operator== takes
  // in.
  EXPECT_TRUE(read == port && read.nNumber == 3 && read.sName == port.sName);
}

}  // namespace
