/*
 * Checks how one computer hands a cut job to another: the command stream, the job's XML, the
 * password exchange and finding a server by name. The first tests feed the parsers directly. The
 * Peers fixture runs a real CutServer on the loopback interface; Serve starts it, Send delivers a
 * task through an ordinary device, and Try speaks raw bytes to it. Jobs that arrive are stored
 * under the mutex, and ExpectItReachesTheMachine then plays the stored one to a serial terminal
 * and compares the bytes with those the task gives directly.
 */
#include <chrono>
#include <deque>
#include <future>

#include <gtest/gtest.h>
#include <unistd.h>

#include "cutting/connection/local_services.h"
#include "cutting/connection/socket_device.h"
#include "cutting/road/real_ports.h"
#include "foundation/localized_text.h"
#include "online/cut_server.h"
#include "platform/file_replace.h"
#include "platform/process.h"
#include "support/test_home.h"

namespace {

using CutJob = JOV_VektLocalNetworkCommand_CutJob;

TEST(PeerCommands, AreTheSameHoweverTheStreamIsSplit) {
  // The 9 covers cmd:a;1;b, so text that looks like a command inside a payload must stay payload.
  // con has no length at all, cutjob has an empty payload, and x carries two semicolons that must
  // not be taken for separators.
  const std::string stream = "cmd:auth;9;cmd:a;1;bcmd:con;cmd:cutjob;0;cmd:x;2;;;";
  for (size_t size = 1; size <= stream.size(); ++size) {
    std::string seen;
    JOV_VektLocalNetworkCommandParser parser([&](auto name, auto payload) {
      seen.append(name).append("=").append(payload).append(" ");
    });
    // Sizes run from single bytes to the whole stream at once, so a split falls at each possible
    // place; substr shortens the last piece.
    for (size_t i = 0; i < stream.size(); i += size)
      ASSERT_TRUE(parser.Feed(stream.substr(i, size)));
    EXPECT_EQ(seen, "auth=cmd:a;1;b con= cutjob= x=;; ");
  }
  // Each input gets a parser of its own and must be refused without reporting a command. The name
  // of 40 letters has no semicolon yet, so it is refused before it is complete.
  for (const std::string& bad :
       {std::string("GET /"), std::string("cmd:auth;257;"), std::string("cmd:auth;-1;"),
        std::string("cmd:auth;;"), "cmd:" + std::string(40, 'a')})
    EXPECT_FALSE(JOV_VektLocalNetworkCommandParser([](auto, auto) { ADD_FAILURE(); }).Feed(bad))
        << bad;
}

TEST(PeerCommands, AJobNamesOneMachine) {
  const std::string session =
      "<vekt_cut_session><cutter company='A' model='m'/><data c='SU47'/></vekt_cut_session>";
  CutJob job;
  EXPECT_TRUE(job.Parse(session));
  EXPECT_TRUE(job.Parse("<any>" + session + session + "</any>"));
  // Two blocks, not three: the second Parse replaced what the first had put into the same job.
  // Sessions inside another element are joined as long as they name the same cutter.
  EXPECT_EQ(job.vBlocks, (std::vector<std::string>{"IN;", "IN;"}));
  EXPECT_FALSE(job.Parse("<any>" + session +
                         "<vekt_cut_session><cutter company='B'/></vekt_cut_session></any>"));
  // A session without a cutter is refused too, since nothing would say which machine the blocks
  // are for.
  EXPECT_FALSE(job.Parse("<vekt_cut_session><data c='SU47'/></vekt_cut_session>"));
  EXPECT_FALSE(job.Parse("IN;"));
}

class Peers : public testing::Test {
 protected:
  Peers() {
    LoadEnglishBundle();
    clock.bWithRealTime = true;
  }

  std::string Serve(const std::string& password, const std::string& name = "") {
    // Port 0 lets the server take a free port, which GetPort then tells. The handler may run while
    // the test is busy elsewhere, hence the lock around jobs.
    EXPECT_TRUE(server.Start({name, password, 0, true}, [this](CutJob job, CutServer::Reply reply) {
      const std::lock_guard lock(mutex);
      jobs.push_back(std::move(job));
      reply(refusal);
    }));
    return "127.0.0.1:" + std::to_string(server.GetPort());
  }

  // The task is taken by value, so choosing a port does not touch the fixture's own. Open's result
  // and the recorded fault have to agree: success exactly when the kind is kNone.
  ConnectionFault::Kind Send(CutTask task, const std::string& peer, const char* password) {
    ChoosePort(task.cutter, ConnectionType::kLocalNetwork, peer);
    const auto device = CreateDevice(task.cutter);
    device->SetNetworkPassword(password);
    const bool bSent = device->Open(task, nullptr);
    EXPECT_EQ(bSent, device->GetConnectionFault().nKind == ConnectionFault::kNone);
    return device->GetConnectionFault().nKind;
  }

  /// What the server says to some bytes, up to its hanging up or taking them.
  std::string Try(const std::function<std::string(const std::string& challenge)>& speak,
                  bool bMayStay = false) {
    SocketDevice socket;
    EXPECT_TRUE(socket.ConnectToHost("127.0.0.1", server.GetPort()));
    std::string heard;
    // Waits for the whole greeting of 45 characters. The first 13 are skipped, and the remaining
    // 32 are the challenge given to speak.
    WaitUntil([&] { return !socket.Read(heard) || heard.size() >= 45; });
    size_t written;
    socket.Write(speak(heard.substr(13)), written);
    heard.clear();
    // After a good proof the server keeps the connection open for a job, so waiting for it to hang
    // up would not end well; bMayStay stops at the bare ok instead.
    WaitUntil([&] { return !socket.Read(heard) || (bMayStay && heard == "cmd:ok;0;"); });
    return heard;
  }

  // Compares with the bytes of the fixture's own task and wants exactly one stored job, so call it
  // after that task has been accepted once.
  void ExpectItReachesTheMachine(JOV_VektCutter cutter) {
    FarEnd machine(FarEnd::kTerminal);
    ChoosePort(cutter, ConnectionType::kSerial, machine.GetPath());
    const std::lock_guard lock(mutex);
    ASSERT_EQ(jobs.size(), 1u);
    EXPECT_EQ(jobs[0].sModel, cutter.GetModelName().Std());
    EXPECT_TRUE(CreateDevice(cutter)->StartJob(jobs[0], nullptr));
    EXPECT_EQ(machine.WaitFor(GetBytes(task).size()), GetBytes(task));
  }

  SkippingClock clock;
  const CutTask task = MakeLongTask(MakeCutter(Driver::kSilhouetteCameo));
  std::mutex mutex;
  std::vector<CutJob> jobs;
  // Empty means that the job is accepted. This is a view, so it has to point to text that outlives
  // the server's use of it.
  std::string_view refusal;
  // Declared last and so destroyed first, while the mutex and the jobs its handler uses still
  // exist.
  CutServer server;
};

TEST_F(Peers, OnlyWhoKnowsThePasswordMayCut) {
  const std::string peer = Serve("secret"), refused = "cmd:refused;8;password";
  EXPECT_EQ(Send(task, peer, ""), ConnectionFault::kPassword);
  EXPECT_EQ(Send(task, peer, "guess"), ConnectionFault::kPassword);
  const std::string job = peer::MakeCommand("cutjob", CutJob{"A", "m", {"IN;"}}.ToXml());
  // A job sent without any proof is refused, even though the job itself is well formed.
  EXPECT_EQ(Try([&](auto&) { return job; }), refused);
  std::string overheard;
  EXPECT_EQ(Try(
                [&](auto& challenge) {
                  return overheard =
                             peer::MakeCommand("auth", peer::MakeProof("secret", challenge));
                },
                true),
            "cmd:ok;0;");
  // The proof depends on the challenge, and a new connection brings a new one, so a recorded proof
  // does not open it.
  EXPECT_EQ(Try([&](auto&) { return overheard + job; }), refused);
  // Even with a good proof, the announced length alone is enough for a refusal; none of the
  // payload is sent.
  EXPECT_EQ(Try([&](auto& challenge) {
              return peer::MakeCommand("auth", peer::MakeProof("secret", challenge)) +
                     "cmd:cutjob;99999999999;";
            }),
            "cmd:ok;0;cmd:refused;3;job");

  EXPECT_EQ(Send(task, peer, "secret"), ConnectionFault::kNone);
  // Finding exactly one stored job also shows that none of the attempts above got through to the
  // handler.
  ExpectItReachesTheMachine(task.cutter);
}

TEST_F(Peers, GuessingThePasswordIsSlow) {
  const std::string peer = Serve("secret");
  const auto start = std::chrono::steady_clock::now();
  // The guesses follow one another, and together the three have to take at least a second of
  // steady time.
  for (const char* guess : {"a", "b", "c"})
    EXPECT_EQ(Send(task, peer, guess), ConnectionFault::kPassword);
  EXPECT_GE(std::chrono::steady_clock::now() - start, std::chrono::seconds(1));
}

TEST_F(Peers, SilenceShutsNobodyOut) {
  const std::string peer = Serve("");
  // These eight connections stay open without sending a byte until the test ends, and a ninth
  // sender must still be served.
  std::deque<SocketDevice> silent(8);
  for (SocketDevice& one : silent) ASSERT_TRUE(one.ConnectToHost("127.0.0.1", server.GetPort()));
  EXPECT_EQ(Send(task, peer, ""), ConnectionFault::kNone);
}

TEST_F(Peers, ARefusalOrNobodyIsNoSuccess) {
  // Set before the server starts, so the handler finds it when the job comes in.
  refusal = peer::kBusy;
  const std::string peer = Serve("");
  EXPECT_EQ(Send(task, peer, ""), ConnectionFault::kRefused);
  server.Stop();
  EXPECT_EQ(Send(task, peer, ""), ConnectionFault::kNoAnswer);
}

TEST_F(Peers, AJobIsNotWantedAnyMoreOnceItsSenderHasHungUp) {
  std::promise<CutServer::Reply> asked;
  // The handler gives its reply function away instead of calling it, which leaves the job
  // undecided until the test calls it. No password is set, so the job needs no proof.
  ASSERT_TRUE(server.Start({.bLoopbackOnly = true},
                           [&](auto, auto reply) { asked.set_value(std::move(reply)); }));
  CutServer::Reply reply;
  {
    SocketDevice socket;
    ASSERT_TRUE(socket.ConnectToHost("127.0.0.1", server.GetPort()));
    size_t written;
    socket.Write(peer::MakeCommand("cutjob", CutJob{"A", "m", {"IN;"}}.ToXml()), written);
    // Blocks until the handler has been called, while the sender's socket is still open.
    reply = asked.get_future().get();
    EXPECT_TRUE(reply({}));
  }
  // The socket was closed at the end of the block above, so the same reply now reports that nobody
  // is waiting.
  EXPECT_FALSE(reply({}));
}

TEST_F(Peers, FramesTravelAsTextAndAreAcknowledgedAtTheOtherEnd) {
  const CutTask framed = MakeSmallTask(MakeCutter(Driver::kEcraft));
  EXPECT_EQ(Send(framed, Serve(""), ""), ConnectionFault::kNone);
  const std::lock_guard lock(mutex);
  ASSERT_EQ(jobs.size(), 1u);
  // In the job a binary frame is written as hex bytes with spaces between them. StartJob has to
  // turn it back, which the comparison with GetBytes below shows.
  EXPECT_EQ(jobs[0].vBlocks.back(), "FE FE FE 68 00 0F 00 00 00 5E 00 00 00 6D 16");
  ScriptedMachine machine{
      .answer = [](auto& got) { return std::string(got.back() == 0x16 ? 16 : 0, '\0'); }};
  const auto device = CreateDevice(framed.cutter);
  machine.PlugInto(*device);
  EXPECT_TRUE(device->StartJob(jobs[0], nullptr));
  EXPECT_EQ(machine.sReceived, GetBytes(framed));
}

TEST_F(Peers, AreFoundByTheirNames) {
  // The daemon insists on its own user and its own folder under /run, and would share names and
  // port with the computer's own one, so it gets users, files and network apart.
  const std::string folder = MakeTestFolder();
  platform::WriteWholeFile(folder + "/passwd", "avahi:x:0:0::/:/bin/false\n");
  platform::WriteWholeFile(folder + "/group", "avahi:x:0:\n");
  platform::WriteWholeFile(folder + "/conf", "[server]\nallow-interfaces=lo\nuse-ipv6=no\n");
  // The new network namespace starts with its loopback down, so it is brought up with multicast
  // for the daemon. The mounts hide /run and the user files inside the namespace and leave the
  // computer's own untouched.
  const std::string prepare = "ip link set lo up multicast on && cd '" + folder +
                              "' && mount -t tmpfs none /run && "
                              "mount --bind passwd /etc/passwd && mount --bind group /etc/group";
  // Tries the preparation by itself first, as some systems do not allow such namespaces; the test
  // is then skipped, not failed.
  const auto probe = platform::RunProcess("unshare", {"-mrn", "sh", "-c", prepare});
  if (!probe || probe->exitCode != 0) GTEST_SKIP() << "no way to run a daemon of our own";

  // The bus has to be running before the daemon, which connects to it at its start.
  PrivateBus::Start();
  // exec puts the daemon in the shell's place, so no shell is left between it and the Daemon
  // object. Root is kept because -r maps a single user, which leaves no other to change to.
  const Daemon avahi({"unshare", "-mrn", "sh", "-c",
                      prepare + " && exec /usr/sbin/avahi-daemon --no-drop-root --no-chroot "
                                "--no-rlimits -f conf"});
  Serve("", "Workshop");
  const auto find = [] { return FindLocalServices(kPeerServiceType, false); };
  ASSERT_TRUE(WaitUntil([&] { return !find().empty(); }));
  const std::string name = find().at(0);
  // Compares just the beginning, so the published name may carry something after Workshop.
  EXPECT_TRUE(name.starts_with("Workshop"));
  EXPECT_TRUE(EnumeratePorts(ConnectionType::kLocalNetwork).empty()) << "it is this computer";
  EXPECT_EQ(Send(task, name, ""), ConnectionFault::kNone);
  ExpectItReachesTheMachine(task.cutter);
  // The daemon is a local and goes before the fixture's server would, so the server is stopped
  // while the daemon is still there.
  server.Stop();
}

}  // namespace
