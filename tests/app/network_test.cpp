#include <future>

#include <gtest/gtest.h>

#include "app/network/network_service.h"
#include "cutting/connection/network_devices.h"
#include "cutting/models/user_cutters.h"
#include "platform/main_queue.h"
#include "support/test_home.h"
#include "support/test_window.h"

namespace {

class NetworkTest : public testing::Test, public TestWindow {
 protected:
  ~NetworkTest() override { GetUserCutters().Clear(); }

  /// As another computer does, while this one goes on serving its windows.
  bool Send(const std::string& model, const std::string& bytes) {
    auto sent = std::async(std::launch::async, [&] {
      const auto peer = MakePeerDevice("Plotter Generic", model, "");
      peer->SetPortRecord({ConnectionType::kLocalNetwork, 0,
                           "127.0.0.1:" + std::to_string(service.GetServer().GetPort())});
      size_t written;
      return peer->Open({}) && peer->Write(bytes, written) &&
             peer->Deliver() == JOV_Device::Delivery::kDone;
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
  const std::string model = cutter.GetModelName().Std();
  EXPECT_FALSE(Send(model, "IN;"));

  settings.show_cut_data_sent_window = false;
  AddUserCutter(cutter);
  const JOV_Path file(MakeTestFolder() + "/job.plt");
  cutter.GetSettings().m_nConnectionType = ConnectionType::kFile;
  cutter.GetSettings().m_aPorts[size_t(ConnectionType::kFile)] = {ConnectionType::kFile, 0,
                                                                  file.GetPathText()};
  EXPECT_TRUE(Send(model, "IN;PU1,2;"));
  EXPECT_FALSE(Send("another", "IN;"));
  EXPECT_EQ(file.ReadFile(), "IN;PU1,2;");

  // A computer that only lends its cutter has no project open.
  workspace.CloseDocument(Data());
  EXPECT_TRUE(Send("", "IN;PU3,4;"));
  EXPECT_EQ(file.ReadFile(), "IN;PU3,4;");
  cutter = before;
}

}  // namespace
