/*
 * Sends cutter jobs over the loopback network to the service inside the application and checks
 * what reaches the cutter's port and what the sender is told. A peer device on a second thread
 * plays the other computer, while the test thread keeps handling events so that the service can
 * answer. The tests with a shared cutter start the server, point the cutter at a file or a serial
 * port and then send; an empty fault text means success. The remaining tests settle when the
 * settings ask for a server at all.
 */
#include <future>

#include <gmock/gmock.h>

#include "app/network/network_service.h"
#include "cutting/connection/network_devices.h"
#include "cutting/models/user_cutters.h"
#include "cutting_ui/terminal.h"
#include "platform/main_queue.h"
#include "support/test_home.h"
#include "support/waiting_user.h"

namespace {

using testing::HasSubstr;

class NetworkTest : public WaitingUser {
 protected:
  // The list is reached through a free function and outlives the fixture, so cutters left in it
  // would turn up in the next test.
  ~NetworkTest() override { GetUserCutters().Clear(); }

  /// As another computer does, while this one goes on serving its windows. Empty when it was taken.
  std::string Send(const std::string& model, const std::string& bytes) {
    // Capturing by reference is sound only because Send does not return before the future is
    // ready.
    auto sent = std::async(std::launch::async, [&]() -> std::string {
      const auto peer = MakePeerDevice("Plotter Generic", model, "");
      peer->SetPortRecord({ConnectionType::kLocalNetwork, 0,
                           "127.0.0.1:" + std::to_string(service.GetServer().GetPort())});
      size_t written;
      // Jobs go out in pieces of 64 bytes, and substr shortens the last: 10,003 bytes make 157
      // writes.
      if (peer->Open({}))
        for (size_t i = 0; i < bytes.size(); i += 64) peer->Write(bytes.substr(i, 64), written);
      peer->Deliver();
      return peer->GetFault().GetText().Std();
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
  // A password is demanded but none is set, so no server is wanted, rather than one without
  // protection.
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

/// With the user's one cutter, whose port is chosen for its usual model.
class SharedCutter : public NetworkTest {
 protected:
  SharedCutter() {
    EXPECT_TRUE(service.Start({.bLoopbackOnly = true}));
    settings.show_cut_data_sent_window = false;
    AddUserCutter(cutter);
  }
  ~SharedCutter() override { cutter = m_Before; }

  void PlugIn(ConnectionType type, const std::string& path) {
    const JOV_VektDevicePort port{type, 0, path};
    cutter.GetSettings().m_nConnectionType = type;
    cutter.GetSettings().SetConnectionPort(&port);
  }

  JOV_VektCutter& cutter = *GetCutterCatalogue().FindByCompany("plottergeneric");
  const std::string model = cutter.GetModelName().Std();

 private:
  // Must stay declared below `cutter`: members are initialised in order, and this copy has to be
  // taken before PlugIn changes the catalogue's own entry.
  const JOV_VektCutter m_Before = cutter;
};

TEST_F(SharedCutter, GetsJobsForEachOfItsModelsButNoOthers) {
  const JOV_Path file(MakeTestFolder() + "/job.plt");
  PlugIn(ConnectionType::kFile, file.GetPathText());
  const std::string other = cutter.GetModelNames().back().Std();
  ASSERT_NE(other, model);
  for (const std::string& name : {model, other}) {
    EXPECT_EQ(Send(name, "IN;" + name), "");
    EXPECT_EQ(file.ReadFile(), "IN;" + name);
  }
  EXPECT_THAT(Send("another", "IN;"), HasSubstr("know this cutter"));
  // A job for another of its models leaves the model that the user chose as it was.
  EXPECT_EQ(cutter.GetModelName(), model);

  // A computer that only lends its cutter has no project open.
  workspace.CloseDocument(Data());
  EXPECT_EQ(Send("", "IN;PU3,4;"), "");
  EXPECT_EQ(file.ReadFile(), "IN;PU3,4;");

  GetUserCutters().Clear();
  EXPECT_THAT(Send(model, "IN;"), HasSubstr("know this cutter"));
}

TEST_F(SharedCutter, WhoseSenderIsToldWhenItsPortCannotBeOpened) {
  PlugIn(ConnectionType::kSerial, "/dev/none");
  EXPECT_THAT(Send(model, "IN;"), HasSubstr("can't reach the cutter"));
  // The failure goes back to the sender; a box here would wait for somebody who asked for nothing.
  EXPECT_FALSE(QApplication::activeModalWidget());
}

TEST_F(SharedCutter, IsNotStoppedByTheKeysOfWhoeverIsTypingThere) {
  const Terminal machine;
  PlugIn(ConnectionType::kSerial, machine.path);
  When('bPau', [&] {
    Press(Qt::Key_Escape);
    Modal()->close();
    // Neither Escape nor closing the window may have ended the job, so its stop button still
    // works.
    EXPECT_TRUE(Find('bStp', Modal())->isEnabled()) << "it was cancelled";
    ClickOn('bStp');
  });
  AnswerBox('ok  ');
  EXPECT_EQ(Send(model, "IN;" + std::string(10'000, ' ')), "");  // which takes a while
}

}  // namespace
