// Drivers against machines that answer, dawdle, refuse, fall silent or are unplugged.

#include <gtest/gtest.h>

#include "cutting/driver/progress.h"
#include "cutting/road/stand_ins.h"
#include "foundation/localized_text.h"
#include "support/test_home.h"

namespace {

using namespace std::string_literals;
using enum Driver;

const Driver kAll[] = {
    kPlotterGeneric, kTovak,       kBrenmoor,   kBrother,          kEcraft,
    kGraphtec,       kKeyedCutter, kKnkForce,   kKnkOrbit,         kPazzlesVue,
    kPazzlesMighty,  kSaga,        kSilhouette, kSilhouetteCameo3, kSizzixEclips,
    kSizzixEclips2,  kSkyCut,      kSumma,      kWembry,           kBrenmoorPrinter};

/// How a machine in good order answers.
std::function<std::string(const std::string&)> Behave(Driver driver) {
  return [driver, next = size_t(0)](const std::string& got) mutable -> std::string {
    if (driver == kSizzixEclips)
      return got.ends_with("!MS;")                              ? "!1;"
             : got.ends_with("!GBX;") || got.ends_with("!GBY;") ? "!0;"
             : got.ends_with("PG;")                             ? "!OK;"
                                                                : "";
    const std::string_view frame = std::string_view(got).substr(std::min(next, got.size()));
    size_t size = SIZE_MAX;
    if (driver == kKeyedCutter) size = frame[0] + 1;
    if (driver == kPazzlesVue) size = next == 0 ? 16 : 2 + 2 * uint8_t(frame[0]);
    if (driver == kEcraft && frame.size() > 4)
      size = 7 + (frame[4] < 2 ? 8 : frame[4] < 4 ? 16 : frame[4] == 7 ? 3 : 0);
    if (frame.size() != size) return "";
    next = got.size();
    if (driver == kPazzlesVue) return frame == "\0\x38"s ? "\x60\x60\x06\x60\x04" : "";
    return std::string(driver == kEcraft ? 16 : size == 14 ? 5 : 0, '\0');
  };
}

class MachineTalk : public testing::Test {
 protected:
  MachineTalk() { LoadEnglishBundle(); }

  void Connect(const JOV_VektCutter& cutter) {
    device.reset();
    machine = {.answer = Behave(cutter.GetProfile().driver)};
    progress.Reset();
    clock.onSleep = nullptr;
    device = CreateDevice(cutter);
    device->SetMatLoaded(true);
    machine.PlugInto(*device);
  }

  CutError Run(const CutTask& task) {
    const bool bSent = device->Open(task, &progress);
    EXPECT_FALSE(machine.bOpen);
    EXPECT_EQ(bSent, device->GetLastError() == CutError::kNone);
    EXPECT_EQ(bSent, device->GetErrorText().IsEmpty());
    return device->GetLastError();
  }

  SkippingClock clock;
  ScriptedMachine machine;
  JOV_VektProgress progress;
  std::unique_ptr<JOV_VektDevice> device;
};

TEST_F(MachineTalk, AllArrivesThroughShortWritesSplitRepliesAndMinutesOfWaiting) {
  for (const Driver driver : kAll) {
    SCOPED_TRACE(int(driver));
    const CutTask task = MakeTask(MakeCutter(driver), {MakeF(), MakeCircle({5, 5}, 0.5)});
    Connect(task.cutter);
    ASSERT_EQ(Run(task), CutError::kNone);
    const std::string whole = machine.sReceived;
    if (driver != kSizzixEclips && driver != kEcraft) {
      EXPECT_EQ(whole, GetBytes(task)) << "but for its questions, a file gets the same";
    }

    Connect(task.cutter);
    machine.nMostPerWrite = 3;
    machine.nMostPerRead = 1;
    machine.holdsLine = [&, end = clock.NowMs() + 600'000] {
      return machine.sReceived.size() > 150 && clock.NowMs() < end;
    };
    EXPECT_EQ(Run(task), CutError::kNone);
    EXPECT_EQ(machine.sReceived, whole);
  }
}

TEST_F(MachineTalk, UnpluggingIsNeverSuccessAndTellsOfABladeThatMayBeDown) {
  for (const Driver driver : kAll) {
    const CutTask task = MakeTask(MakeCutter(driver), {MakeF()});
    Connect(task.cutter);
    Run(task);
    for (const size_t bytes :
         {size_t(0), machine.sReceived.size() / 2, machine.sReceived.size() - 1}) {
      Connect(task.cutter);
      machine.nMostPerWrite = 1;
      machine.nUnplugAfter = bytes;
      EXPECT_EQ(Run(task), CutError::kNotSent) << int(driver) << " after " << bytes;
      EXPECT_EQ(device->GetConnectionFault().nKind,
                bytes > 0 ? ConnectionFault::kLostInCut : ConnectionFault::kLost);
    }
  }
}

TEST_F(MachineTalk, CancelEndsWithTheToolUpOrSaysThatItMayNotBe) {
  for (const Driver driver : kAll)
    for (const int heldMs : {0, 5000, 600'000}) {
      SCOPED_TRACE(testing::Message() << int(driver) << " held for " << heldMs);
      const CutTask task = MakeLongTask(MakeCutter(driver));
      Connect(task.cutter);
      std::optional<int64_t> cancelledAt;
      machine.holdsLine = [&] {
        if (machine.sReceived.size() > 1000 && !cancelledAt) cancelledAt = clock.NowMs();
        progress.SetCancelled(cancelledAt.has_value());
        return cancelledAt && clock.NowMs() - *cancelledAt < heldMs;
      };
      const bool bStuck = heldMs > 10'000;
      EXPECT_EQ(Run(task), bStuck ? CutError::kCancelledWithToolDown : CutError::kCancelled);
      EXPECT_LT(clock.NowMs() - cancelledAt.value_or(0), std::min(heldMs + 2000, 9000));
      EXPECT_LT(machine.sReceived.size(), 1800u);
      if (!bStuck) {
        EXPECT_TRUE(driver == kPazzlesVue ? machine.sReceived.ends_with("\x16\x18\x18")
                                          : !Decode(machine.sReceived, driver).bToolDown);
      }
    }
}

TEST_F(MachineTalk, AfterACancelTheNextJobBeginsWhereItWouldAfterTheWholeOne) {
  for (const Driver driver : {kPlotterGeneric, kKnk, kSumma, kGraphtec})
    for (const AfterCut after : {AfterCut::kRewind, AfterCut::kAdvance, AfterCut::kNothing}) {
      SCOPED_TRACE(testing::Message() << int(driver) << ", " << int(after));
      CutTask task = MakeLongTask(MakeCutter(driver));
      task.cutter.GetSettings().m_nAfterCut = after;
      Connect(task.cutter);
      machine.holdsLine = [&] {
        progress.SetCancelled(machine.sReceived.size() > 1000);
        return false;
      };
      EXPECT_EQ(Run(task), CutError::kCancelled);
      const Plot cut = Decode(machine.sReceived, driver);
      if (after == AfterCut::kRewind) {
        EXPECT_EQ(cut.last, Point());
      }
      if (after == AfterCut::kAdvance) {
        EXPECT_GT(cut.last.x, cut.GetBounds().right);
      }
      if (after == AfterCut::kNothing) {
        EXPECT_NE(cut.last, Point());
      }
    }
}

TEST_F(MachineTalk, ACancelMovesTheOriginPastWhatWasCutAndOnlyThen) {
  for (const bool bCuts : {false, true}) {
    CutTask task = MakeLongTask(MakeCutter(kKnkForce));
    JOV_VektCutterSettings& settings = task.cutter.GetSettings();
    settings.m_nAfterCut = AfterCut::kAdvance;
    settings.m_nOriginOffsetY = 300;
    Connect(task.cutter);
    machine.holdsLine = [&] {
      progress.SetCancelled(machine.sReceived.size() > (bCuts ? 1000 : 0));
      return false;
    };
    EXPECT_EQ(Run(task), CutError::kCancelled);
    device->StoreSettings(settings);
    const Plot cut = Decode(machine.sReceived, kKnkForce);
    EXPECT_EQ(cut.vStrokes.empty(), !bCuts) << machine.sReceived;
    EXPECT_EQ(settings.m_nOriginOffsetY, bCuts ? cut.GetBounds().bottom + 1016 : 300);
    EXPECT_EQ(cut.last, Point(0, double(settings.m_nOriginOffsetY)));
  }
}

TEST_F(MachineTalk, CancelIsHeededWhileAJobThatWasSentIsWaitedFor) {
  size_t waits = 0;
  for (const Driver driver : kAll) {
    SCOPED_TRACE(int(driver));
    const CutTask task = MakeSmallTask(MakeCutter(driver));
    Connect(task.cutter);
    EXPECT_EQ(Run(task), CutError::kNone);
    const std::string whole = machine.sReceived;
    Connect(task.cutter);
    clock.onSleep = [&] {
      if (machine.sReceived.size() == whole.size()) progress.SetCancelled(true);
    };
    const CutError error = Run(task);
    EXPECT_EQ(error, progress.IsCancelled() ? CutError::kCancelled : CutError::kNone);
    EXPECT_TRUE(machine.sReceived == whole || driver == kSizzixEclips) << "which tells its end";
    waits += progress.IsCancelled();
  }
  EXPECT_GT(waits, std::size(kAll) / 2);
}

TEST_F(MachineTalk, ACancelAfterASheetLeavesTheNextOneAlone) {
  CutTask task = MakeSmallTask(MakeCutter(kBrenmoorPrinter, "Tarsk2"));
  task.cutter.GetSettings().m_nPageCount = 2;
  const auto run = [&] {
    device->SetPrintAndCut(true);
    return Run(task);
  };
  Connect(task.cutter);
  ASSERT_EQ(run(), CutError::kNone);
  const size_t second = machine.sReceived.rfind("TB28");
  ASSERT_GT(second, machine.sReceived.find("TB28")) << machine.sReceived;
  Connect(task.cutter);
  clock.onSleep = [&] { progress.SetCancelled(machine.sReceived.size() >= second); };
  EXPECT_EQ(run(), CutError::kCancelled);
  EXPECT_EQ(machine.sReceived.find("TB28", second), std::string::npos);
}

TEST_F(MachineTalk, AMachineThatStopsTakingIsNotLeftWithHalfANumber) {
  for (const Driver driver : kAll) {
    if (driver == kEcraft || driver == kKeyedCutter || driver == kPazzlesVue) continue;
    const CutTask task = MakeTask(MakeCutter(driver), {MakeCircle({5, 5}, 2), MakeF()});
    Connect(task.cutter);
    Run(task);
    const std::string whole = machine.sReceived;
    for (size_t taken = 60; taken < std::min<size_t>(whole.size(), 700); taken += 130) {
      Connect(task.cutter);
      machine.holdsLine = [&] {
        progress.SetCancelled(machine.sReceived.size() > taken);
        return progress.IsCancelled();
      };
      Run(task);
      const size_t end = machine.sReceived.size();
      EXPECT_TRUE(end == whole.size() ||
                  !(whole[end - 1] == ',' || std::isdigit(uint8_t(whole[end]))))
          << int(driver) << ": " << machine.sReceived.substr(end - 20);
    }
  }
}

TEST_F(MachineTalk, AMachineThatTookNothingIsCancelledAtOnceAndWithoutAWarning) {
  const CutTask task = MakeLongTask(MakeCutter(kGraphtec));
  Connect(task.cutter);
  machine.holdsLine = [&] {
    progress.SetCancelled(true);
    return true;
  };
  EXPECT_EQ(Run(task), CutError::kCancelled);
  EXPECT_LT(clock.NowMs(), 3000);
}

// The eclips stands at (3000, 3000), and keeps its head and its pointer from one driver to the
// next.
TEST_F(MachineTalk, AnEclipsMovesByItsPointersOffsetOnlyWhenThatIsSwitched) {
  JOV_VektCutter cutter = MakeCutter(kSizzixEclips);
  const auto& settings = cutter.GetSettings();
  const JOV_Point<int64_t> start{3000, 3000};
  const auto aside = start + JOV_Point<int64_t>{settings.m_nLaserOffsetX, settings.m_nLaserOffsetY};
  JOV_Point<int64_t> head = start;
  const auto connect = [&] {
    Connect(cutter);
    machine.answer = [&, usual = machine.answer](const std::string& got) {
      if (!got.ends_with(';')) return ""s;
      const std::string command = got.substr(got.rfind(';', got.size() - 2) + 1);
      if (command.starts_with("!SBP") || command.starts_with("PU"))
        ReadReplyNumbers(command.substr(command[0] == '!' ? 4 : 2), {&head.x, &head.y});
      if (!command.starts_with("!GB")) return usual(got);
      return "!" + std::to_string(command[3] == 'X' ? head.x : head.y) + ";";
    };
    ASSERT_TRUE(device->BeginJob());
  };
  connect();
  device->SwitchPointerOff(true);
  EXPECT_EQ(head, start);
  device->SetCutMode(CutMode::kCenter);
  EXPECT_EQ(head, aside);
  device->SwitchPointerOff(true);
  EXPECT_EQ(head, start);

  cutter.GetSettings().m_nCutMode = CutMode::kCenter;
  for (int run = 0; run < 2; ++run) {
    connect();
    ASSERT_EQ(Run(MakeTask(cutter, {MakeF()})), CutError::kNone);
    EXPECT_EQ(head, aside);
  }
  connect();
  device->SetCutMode(CutMode::kOrigin);
  EXPECT_TRUE(machine.sReceived.starts_with("!LOF;"));
  EXPECT_EQ(head, start);
}

TEST_F(MachineTalk, AnEclips2KeepsThePlaceThatWasShownThroughSkipsAndNewDrivers) {
  for (const CutMode mode : {CutMode::kOrigin, CutMode::kCenter}) {
    const auto cut = [&](int nJob, bool bRenewed) {
      JOV_VektCutter cutter = MakeCutter(kSizzixEclips2);
      Connect(cutter);
      device->BeginJob();
      device->SetCutMode(cutter.GetSettings().m_nCutMode = mode);
      device->MoveTo({3048, 3860});
      if (bRenewed) {
        device->SwitchPointerOff(true);
        device->Close();
        Connect(cutter);
      }
      CutTask task = MakeTask(cutter, {MakeF()});
      task.nJobNumber = nJob;
      EXPECT_EQ(Run(task), CutError::kNone);
      return Decode(machine.sReceived).GetBounds();
    };
    EXPECT_GT(cut(1, false).right, 2000);
    EXPECT_EQ(cut(2, false), cut(1, false));
    EXPECT_EQ(cut(1, true), cut(1, false));
  }
}

TEST_F(MachineTalk, APauseLeavesTheToolUpUntilTheJobIsResumedOrCancelled) {
  for (const Driver driver : kAll)
    for (const bool bCancelled : {false, true}) {
      SCOPED_TRACE(testing::Message() << int(driver) << bCancelled);
      JOV_VektCutter cutter = MakeCutter(driver);
      if (driver == kPlotterGeneric)
        cutter.GetSettings().m_nCommandLanguage = CommandLanguage::kDmpl;
      const CutTask task = MakeLongTask(cutter);
      Connect(cutter);
      Run(task);
      const std::string whole = machine.sReceived;

      Connect(cutter);
      std::string atPause;
      machine.holdsLine = [&] {
        if (machine.sReceived.size() > 1000 && atPause.empty()) progress.SetPaused(true);
        return false;
      };
      clock.onSleep = [&, naps = 0]() mutable {
        if (!progress.IsPauseAcknowledged() || progress.IsCancelled()) return;
        if (atPause.empty()) atPause = machine.sReceived;
        EXPECT_EQ(machine.sReceived, atPause);
        if (++naps == 20) bCancelled ? progress.SetCancelled(true) : progress.SetPaused(false);
      };
      EXPECT_EQ(Run(task), bCancelled ? CutError::kCancelled : CutError::kNone);
      ASSERT_NE(atPause, "");
      std::string stop, go;
      if (driver == kSizzixEclips) stop = "!PAU;", go = "!CON;";
      if (driver == kPazzlesVue) stop = go = "\x16";
      if (driver == kPlotterGeneric) stop = " ";  // which ends the last number
      EXPECT_TRUE(atPause.ends_with(stop));
      if (stop.size() < 2 && driver != kPazzlesVue) {
        EXPECT_FALSE(Decode(atPause, driver).bToolDown);
      }
      const size_t before = atPause.size() - stop.size();
      EXPECT_EQ(whole.substr(0, before), atPause.substr(0, before));
      if (bCancelled)
        EXPECT_LT(machine.sReceived.size(), atPause.size() + 100);
      else
        EXPECT_EQ(machine.sReceived, atPause + go + whole.substr(before));
    }
}

TEST_F(MachineTalk, RefusalsRubbishAndSilenceEndWithAMessage) {
  const auto always = [](std::string reply) {
    return [reply](const std::string&) { return reply; };
  };
  const auto refuseFrame = [](char command, char status) {
    return [=, behave = Behave(kEcraft)](const std::string& got) mutable {
      std::string reply = behave(got);
      if (!reply.empty() && got[got.rfind("\xfe\x68") + 2] == command && got.size() > 30)
        reply[13] = status;
      return reply;
    };
  };
  const struct {
    Driver driver;
    std::function<std::string(const std::string&)> answer;
    CutError error;
  } kRows[] = {
      {kSizzixEclips, always(""), CutError::kNoReply},
      {kSizzixEclips, always(std::string(500, 'x')), CutError::kNoReply},
      {kSizzixEclips, [](auto& got) { return got.ends_with("!MS;") ? "!0;" : ""; },
       CutError::kNotReady},
      {kSizzixEclips,
       [](auto& got) { return got.ends_with("!MS;") ? "!1;"
                              : got.back() == ';'   ? "?;"
                                                    : ""; },
       CutError::kNoPosition},
      {kEcraft, always(""), CutError::kNoStatus},
      {kEcraft, refuseFrame(0x0e, 0x20), CutError::kPaper2},
      {kEcraft, refuseFrame(0x0c, 0x10), CutError::kRefused},
      {kPazzles, always(""), CutError::kNoReply},
      {kPazzles, always("\x60\x15"), CutError::kRefused},
      {kKeyedCutter, always(""), CutError::kNoReply},
  };
  for (const auto& row : kRows) {
    CutTask task = MakeSmallTask(MakeCutter(row.driver));
    task.cutter.GetSettings().m_nPaperMode = JOV_VektCutterSettings::kTray;
    Connect(task.cutter);
    machine.answer = row.answer;
    const int64_t start = clock.NowMs();
    EXPECT_EQ(Run(task), row.error) << &row - kRows;
    EXPECT_LT(clock.NowMs() - start, 150'000);
  }
}

TEST_F(MachineTalk, AJobTakesNoLongerThanItsPauses) {
  for (const auto& [driver, packet, pause, fixed] : {std::tuple(kPlotterGeneric, 64, 10, 2000),
                                                     {kSilhouette, 300, 20, 1500},
                                                     {kSaga, 64, 10, 4000}}) {
    const CutTask task = MakeLongTask(MakeCutter(driver));
    Connect(task.cutter);
    const int64_t start = clock.NowMs();
    Run(task);
    EXPECT_LE(clock.NowMs() - start, 1.1 * (machine.sReceived.size() / packet * pause + fixed));
  }
}

TEST_F(MachineTalk, WhatAMachineCannotReachIsNotSent) {
  for (const auto& [driver, x] :
       {std::pair(kPlotterGeneric, 13.0), {kPazzles, -200.0}, {kSumma, 9e6}}) {
    CutTask task = MakeTask(MakeCutter(driver), {MakeCircle({x, 1}, 0.5)});
    task.cutter.GetSettings().m_nCutMode = CutMode::kWysiwyg;
    Connect(task.cutter);
    EXPECT_EQ(Run(task), CutError::kOutOfReach) << int(driver);
    EXPECT_EQ(machine.sReceived, "");
  }
}

TEST_F(MachineTalk, TheHeadIsMovedByHand) {
  const std::string dmpl = ";:H A L0 ECN U ";
  for (const auto& [driver, model, bytes] :
       {std::tuple(kPlotterGeneric, "HPGL", "IN;PA;PU;PU0,10;PU1016,10;;PU0,0;!PG; "s),
        {kKnk, "Zing", "ZG;PN1;PA;SLF;P1;US11;VS11;SLN;U0,10;U1016,10;;SLF;U0,0; !PG;"},
        {kSizzixEclips2, "", dmpl + "P1;US8;VS8;;PU0,-10;;PU-1016,-10;PU0,0;!LOF;!PG;"},
        {kSilhouetteCameo3, "", "\x1b\0\x02\x1b\0\x04\x1b\0\0"s}}) {
    JOV_VektCutter cutter = MakeCutter(driver, model);
    cutter.GetSettings().m_bUseMoveSpeed = false;
    Connect(cutter);
    ASSERT_TRUE(device->BeginJob());
    device->SendJobHeader();
    device->Jog(device->kUp, 1);
    device->Jog(device->kRight, 4);
    device->KeepAlive();
    device->SendJobTrailer(device->kReturnHome);
    EXPECT_TRUE(device->Close());
    EXPECT_EQ(machine.sReceived, bytes);
  }
}

TEST_F(MachineTalk, APrintIsCutWhereItLiesThoughTheHeadHasStayedElsewhere) {
  const CutTask task = MakeSmallTask(MakeCutter(kSaga));
  const auto cutAfter = [&](unsigned flags, const char* end) {
    Connect(task.cutter);
    EXPECT_TRUE(device->BeginJob());
    device->SendJobHeader();
    device->MoveTo({30, 70});
    device->SendJobTrailer(flags);
    EXPECT_TRUE(std::exchange(machine.sReceived, {}).ends_with(end));
    device->SetPrintAndCut(true);
    EXPECT_EQ(Run(task), CutError::kNone);
    return Decode(machine.sReceived).GetBounds();
  };
  EXPECT_EQ(cutAfter(JOV_VektDevice::kKeepPosition, "PU30,70;!PG;").Moved(30, 70),
            cutAfter(JOV_VektDevice::kReturnHome, "U0,0;!PG; "));
}

TEST_F(MachineTalk, NoKindLowersItsToolForATrace) {
  for (const Driver driver : kAll) {
    if (driver == kSizzixEclips) continue;  // it has a mode of its own for that
    const CutTask task = MakeTask(MakeCutter(driver), {MakeF(), MakeCircle({5, 5}, 0.5)});
    Connect(task.cutter);
    device->SetLaserMode(true);
    EXPECT_EQ(Run(task), CutError::kNone) << int(driver);
    EXPECT_TRUE(Decode(machine.sReceived, driver).vStrokes.empty()) << int(driver);
  }
}

TEST_F(MachineTalk, TheEclipsParksBesideAllCopies) {
  CutTask task = MakeSmallTask(MakeCutter(kSizzixEclips));
  task.cutter.GetSettings().m_nCutMode = CutMode::kOrigin;
  task.layout.copies = {2, 2, 0.1, 0.1};
  const Plot plot = Decode(GetBytes(task), kSizzixEclips);
  EXPECT_NEAR(plot.last.x, plot.GetBounds().right + 63, 1);
}

TEST_F(MachineTalk, EveryKindAnswersATestAndCutsATestFigure) {
  for (const Driver driver : kAll) {
    const JOV_VektCutter cutter = MakeCutter(driver);
    Connect(cutter);
    EXPECT_TRUE(device->TestConnection()) << int(driver);
    EXPECT_FALSE(machine.sReceived.empty() || machine.bOpen);
    Connect(cutter);
    EXPECT_TRUE(device->TestCut(cutter.GetSettings().GetCutTool(0))) << int(driver);
    EXPECT_FALSE(machine.sReceived.empty() || machine.bOpen);
  }
}

TEST_F(MachineTalk, ATestCutOnASilhouetteHasItsToolsDepthHolderAndPasses) {
  for (const Driver driver : {kSilhouetteCameo3, kSilhouettePortrait2, kSilhouetteCurio}) {
    const JOV_VektCutter cutter = MakeCutter(driver);
    const bool bTwoHolders = driver == kSilhouetteCurio;
    auto tool = cutter.GetSettings().GetCutTool(bTwoHolders);
    tool.m_nBladeDepth = 8;
    const auto cut = [&](int passes) {
      tool.m_nPasses = passes;
      Connect(cutter);
      EXPECT_TRUE(device->TestCut(tool));
      EXPECT_NE(machine.sReceived.find(bTwoHolders ? "J2\x03"
                                                     "FC18"
                                                   : "TF9,1"),
                std::string::npos);
      return machine.sReceived.size();
    };
    EXPECT_GT(cut(2), cut(1)) << int(driver);
  }
}

TEST_F(MachineTalk, TheMatIsLoadedOnceForAllDriversOfACutter) {
  const CutTask task = MakeSmallTask(MakeCutter(kSizzixEclips2));
  Connect(task.cutter);
  device->SetMatLoaded(false);
  EXPECT_EQ(Run(task), CutError::kNoMat);
  EXPECT_EQ(machine.sReceived, "");
  machine.PlugInto(*device);
  EXPECT_TRUE(device->BeginJob() && device->ToggleMat() && device->Close());
  EXPECT_EQ(machine.sReceived, ";:H A L0 ECN U P1;US8;US5;PU1344,0;US6;PU2368,0;PU320,0;!PG;");
  EXPECT_TRUE(CreateDevice(task.cutter)->IsMatLoaded());
}

TEST_F(MachineTalk, FirmwareArrivesWholeOrTheUploadSaysSo) {
  const std::string body = ";;P" + std::string(1000, '\xa5');
  const JOV_Path file(MakeTestFolder() + "/update.bin"), other(MakeTestFolder() + "/other.bin");
  ASSERT_TRUE(file.WriteFile("PPGZINGA1.2;;" + body, true) && other.WriteFile("PGZINGA;;x", true));
  for (const bool bConfirms : {true, false}) {
    Connect(MakeCutter(kSkyCut));
    machine.nMostPerWrite = 5;
    machine.nMostPerRead = 2;
    machine.answer = [&](const std::string& got) {
      return got == "PGZINGA1.2;PGZINGA1.2;"    ? "\x11\x60PGREADY;"
             : bConfirms && got.ends_with(body) ? "PGOK;"
                                                : "";
    };
    EXPECT_FALSE(device->CheckFirmwareFile(other) || device->UploadFirmware());
    EXPECT_EQ(device->GetLastError(), CutError::kFirmwareFile);
    ASSERT_TRUE(device->CheckFirmwareFile(file));
    EXPECT_EQ(device->UploadFirmware(), bConfirms);
    EXPECT_EQ(machine.sReceived, "PGZINGA1.2;PGZINGA1.2;" + body);
  }
  EXPECT_EQ(device->GetLastError(), CutError::kFirmwareUpload);
}

}  // namespace
