/*
 * Checks the bytes that service commands for several makes of machine put on a wire. A recorder
 * stands in for the connection, takes every write whole and is emptied after each comparison of
 * text, so the next one sees only newer commands.
 */
#include "cutting/machines/service_commands.h"

#include <gtest/gtest.h>

#include "cutting/road/stand_ins.h"

namespace {

class Recorder : public SpooledDevice {
 public:
  bool Open(const JOV_DeviceSettings&) override { return true; }
  void Close() override {}
  bool Write(std::string_view bytes, size_t& nWritten) override {
    sBytes += bytes;
    nWritten = bytes.size();
    return true;
  }
  Delivery Deliver() override { return Delivery::kDone; }

  std::string sBytes;
};

TEST(ServiceCommands, AreSpeltAsTheMachinesTakeThem) {
  SkippingClock clock;
  Recorder line;
  Wire wire;
  wire.Attach(&line, nullptr);
  JOV_VektCutterSettings settings = MakeCutter(Driver::kSkyCut).GetSettings();
  settings.m_bCylinderMode = true;
  settings.m_bEnableMotor = false;
  EXPECT_TRUE(skycut::WriteMachineModes(wire, settings) && skycut::Adjust(wire, {0, -3}));
  EXPECT_TRUE(eclips::SendArc(wire, {100, 100}, {100, 128}, {128, 100}));
  // The arc has radius 28, and its points lie at 60 and 30 degrees: 100 + 28 * 0.5 = 114 and 100 +
  // 28 * 0.866 = 124, rounded.
  EXPECT_EQ(std::exchange(line.sBytes, {}), "MODE2;MEN0;MADJ0,-3;PD:114,124;PD:124,114;");

  auto& tool = settings.GetCutTool(0);
  tool.m_nMoveSpeed = 9;
  tool.m_nSpeed = 5;
  tool.m_nPressure = 15;
  EXPECT_TRUE(skycut::SelectPen(wire, 1) && skycut::WriteToolSpeedAndForce(wire, settings) &&
              graphtec::SendSpeedAndForce(wire, settings));
  EXPECT_EQ(std::exchange(line.sBytes, {}), "P1;US9;VS5;!FS15;!5,0\003FX15,0\003FH\003");

  EXPECT_TRUE(eclips::CutTestFigure(wire, eclips::TestFigure::kCircle));
  // Both sides measure 242, as for a circle of radius 121 round (1256, 2042).
  EXPECT_EQ(Decode(line.sBytes).GetBounds(), JOV_Rect<double>(1135, 1921, 1377, 2163));
  EXPECT_FALSE(eclips::QueryCut(wire)) << "nothing answers";
}

}  // namespace
