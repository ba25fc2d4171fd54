#pragma once

#include <atomic>
#include <functional>
#include <memory>
#include <optional>
#include <string>

#include "cutting/driver/device.h"
#include "cutting/driver/machine_clock.h"

using Point = JOV_Point<double>;

/// While it lives, pauses take no time and are added up.
class SkippingClock : public MachineClock {
 public:
  SkippingClock() { Set(this); }
  ~SkippingClock() override { Set(nullptr); }
  int64_t NowMs() override { return bWithRealTime ? MachineClock::NowMs() + nSkipped : +nSkipped; }
  void SleepMs(int ms) override {
    nSkipped += ms;
    if (onSleep) onSleep();
  }

  std::atomic<int64_t> nSkipped = 0;
  bool bWithRealTime = false;  // for real ports
  std::function<void()> onSleep;
};

/// The other end of a line. It needs a SkippingClock.
struct ScriptedMachine {
  /// Gives a driver its next connection.
  void PlugInto(JOV_VektDevice& device);

  std::string sReceived;
  bool bOpen = false;
  bool bSpooled = false;
  size_t nMostPerWrite = SIZE_MAX;
  size_t nMostPerRead = SIZE_MAX;
  size_t nUnplugAfter = SIZE_MAX;
  /// Asked before each write.
  std::function<bool()> holdsLine;
  /// Asked after each byte, with all that has come; `sReceived.ends_with(…)` finds a command.
  std::function<std::string(const std::string& received)> answer;
  std::string sOutgoing;
  JOV_DeviceSettings line;  // as it was opened
};

/// The first model with this driver, or with this name too.
JOV_VektCutter MakeCutter(Driver driver, std::string_view model = {});
/// So that the holder goes along the outline itself.
void TakeOutKnife(JOV_VektCutter& cutter);

/// Points in inches.
JOV_VektPath MakePolygon(const std::vector<Point>& corners, bool bClosed = true);
JOV_VektPath MakeCircle(Point centre, double radius);
/// An inch wide and two high, its corner at (2, 3).
JOV_VektPath MakeF();
CutTask MakeTask(const JOV_VektCutter& cutter, std::vector<JOV_VektPath> paths,
                 bool bVertical = false);

/// From (100, 200) by (400, 200) to (400, 600) in the machine, at speed 5 and force 15.
CutTask MakeSmallTask(JOV_VektCutter cutter);
/// With so many small circles that it takes thousands of commands.
CutTask MakeLongTask(const JOV_VektCutter& cutter);

/// What a job puts into a file.
std::string GetBytes(const CutTask& task, bool bPrintAndCut = false);

/// What a machine does for some bytes, read without the drivers' help.
struct Plot {
  /// As the machine was last told; the holder by its number on the wire.
  struct Values {
    std::optional<int64_t> speed, force, holder;
  };

  std::vector<Polyline> vStrokes;  // in the order of the numbers on the wire; curves in pieces
  bool bToolDown = false;
  Point last;
  std::vector<Values> vValues = {};  // at the end of each stroke

  JOV_Rect<double> GetBounds() const;
};
Plot Decode(std::string_view bytes, Driver driver = Driver::kPlotterGeneric);
/// From the numbers on the wire back to the machine's x and y, in its units.
Plot DecodeInMachine(std::string_view bytes, Driver driver);
