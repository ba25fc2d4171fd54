#include <future>

#include <gtest/gtest.h>

#include "app/network/network_service.h"
#include "cutting/driver/device.h"
#include "cutting/models/user_cutters.h"
#include "platform/main_queue.h"
#include "support/test_home.h"
#include "support/test_window.h"

namespace {

class NetworkTest : public testing::Test, public TestWindow {
 protected:
  ~NetworkTest() override { GetUserCutters().Clear(); }

  /// As another computer does, while this one goes on serving its windows.
  bool Send(JOV_VektCutter cutter, const std::string& bytes) {
    const JOV_VektDevicePort port{ConnectionType::kLocalNetwork, 0,
                                  "127.0.0.1:" + std::to_string(service.GetServer().GetPort())};
    cutter.GetSettings().m_nConnectionType = port.nType;
    cutter.GetSettings().SetConnectionPort(&port);
    auto sent = std::async(std::launch::async, [&] {
      return CreateDevice(cutter)->StartJob({.vBlocks = {bytes}}, nullptr);
    });
    while (sent.wait_for(std::chrono::milliseconds(5)) != std::future_status::ready) Settle();
    return sent.get();
  }

  NetworkService& service = workspace.Get<NetworkService>();
  JOV_VektAppSettings& settings = workspace.GetSettings();
};

TEST_F(NetworkTest, IsOffUntilTurnedOnAndNeverOpenForWantOfAPassword) {
  EXPECT_FALSE(NetworkService::GetWanted(settings));
  settings.autostart_server = settings.server_pass = true;
  EXPECT_FALSE(NetworkService::GetWanted(settings));
  settings.networkPassword = "secret";
  EXPECT_EQ(NetworkService::GetWanted(settings).value().sPassword, "secret");
  settings.server_pass = false;
  EXPECT_EQ(NetworkService::GetWanted(settings).value().sPassword, "");
}

TEST_F(NetworkTest, TheWindowTurnsItOffAndKeepsThePassword) {
  settings.autostart_server = true;
  ASSERT_TRUE(service.Start({.bLoopbackOnly = true}));
  Later([&] {
    ClickOn('cSrv');
    TypeInto('ePas', "secret");
    ClickOn('ok  ');
  });
  ASSERT_TRUE(ChooseMenuItem('mWif'));
  EXPECT_FALSE(service.GetServer().IsRunning());
  EXPECT_FALSE(settings.autostart_server);
  EXPECT_EQ(settings.networkPassword, "secret");
}

TEST_F(NetworkTest, AJobReachesOnlyACutterThatTheUserHas) {
  ASSERT_TRUE(service.Start({.bLoopbackOnly = true}));
  JOV_VektCutter& cutter = *GetCutterCatalogue().FindByCompany("plottergeneric");
  const JOV_VektCutter before = cutter;
  EXPECT_FALSE(Send(cutter, "IN;"));

  settings.show_cut_data_sent_window = false;
  AddUserCutter(cutter);
  const JOV_Path file(MakeTestFolder() + "/job.plt");
  cutter.GetSettings().m_nConnectionType = ConnectionType::kFile;
  cutter.GetSettings().m_aPorts[size_t(ConnectionType::kFile)] = {ConnectionType::kFile, 0,
                                                                  file.GetPathText()};
  EXPECT_TRUE(Send(cutter, "IN;PU1,2;"));
  EXPECT_EQ(file.ReadFile(), "IN;PU1,2;");

  // A computer that only lends its cutter has no project open.
  workspace.CloseDocument(Data());
  EXPECT_TRUE(Send(cutter, "IN;PU3,4;"));
  cutter = before;
}

}  // namespace
