#include "foundation/system.h"

#include "foundation/color.h"
#include "foundation/path.h"
#include "platform/system.h"

JOV_Rect<long> SysGetScreenFrame() {
  const auto screens = platform::Screens();
  if (screens.empty()) return {};
  const auto& s = screens.front();
  return {s.left, s.top, s.left + s.width, s.top + s.height};
}

JOV_Rect<long> SysGetScreenWorkArea() {
  const auto screens = platform::Screens();
  if (screens.empty()) return {};
  const auto& s = screens.front();
  return {s.workLeft, s.workTop, s.workLeft + s.workWidth, s.workTop + s.workHeight};
}

bool SysGetSystemColor(int index, JOV_Color& color) {
  using platform::SystemColor;
  static constexpr SystemColor kColors[] = {
      SystemColor::kText,           SystemColor::kSelectedText,
      SystemColor::kTextBackground, SystemColor::kSelectedTextBackground,
      SystemColor::kLabel,          SystemColor::kSelectedMenuText,
      SystemColor::kControl,        SystemColor::kControlBackground};
  if (index < 0 || index >= static_cast<int>(std::size(kColors))) return false;
  const JOV_Color found(platform::GetSystemColor(kColors[index]));
  color.SetRGB(found.fRed, found.fGreen, found.fBlue);
  return true;
}

long SysGetPhysicalMemoryMB() { return static_cast<long>(platform::PhysicalMemoryBytes() >> 20); }

bool SysOpenFileWithDefaultApp(const JOV_Path& path) {
  return platform::OpenWithDefaultApp(path.GetPathText());
}
