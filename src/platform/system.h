#pragma once

#include <cstdint>
#include <string>
#include <vector>

/// What only the desktop knows. foundation/system.h gives it to the program, with what is known of
/// the machine.
namespace platform {

/// In logical pixels, y down, from the top left corner of the desktop.
struct ScreenInfo {
  int left, top, width, height;                  // the whole screen
  int workLeft, workTop, workWidth, workHeight;  // without panels and docks
  double pixelRatio;
};
/// The primary screen first; none without a display.
std::vector<ScreenInfo> Screens();

enum class SystemColor {
  kText,
  kSelectedText,
  kTextBackground,
  kSelectedTextBackground,
  kLabel,
  kSelectedMenuText,
  kControl,
  kControlBackground,
  kWindowBackground,
  kHint,  // what stands where there is nothing yet
  kSelectedMenuBackground,
};
/// 0x00BBGGRR
uint32_t GetSystemColor(SystemColor color);
bool IsDarkMode();
/// Until the desktop changes its mind: for tests and for pictures of windows.
void SetDarkMode(bool dark);

struct Volume {
  std::string name;
  std::string path;
};
/// The mounted disks; no pseudo file systems.
std::vector<Volume> Volumes();

/// Opens a file, a folder or a web page with the program that the desktop has for it.
bool OpenWithDefaultApp(const std::string& pathOrUrl);

}  // namespace platform
