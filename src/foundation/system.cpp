/*
 * Answers come from three sources: the platform layer for screens, colours, volumes and the
 * desktop, Linux's own text files under /etc, /sys and /proc, and the standard and system
 * libraries for processors, memory and disk space. Nothing is kept between calls, so each call
 * asks its source anew. The version, system name and fallback clock speed share one search for a
 * named line.
 */
#include "foundation/system.h"

#include <algorithm>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <thread>

#include <unistd.h>

#include "foundation/color.h"
#include "foundation/files/path.h"
#include "platform/application.h"
#include "platform/system.h"

namespace {

/// What stands behind a name in a file of lines "name=value" or "name : value".
std::string FindValue(const char* file, std::string_view name, char separator) {
  std::ifstream in(file);
  for (std::string line; std::getline(in, line);) {
    if (!line.starts_with(name)) continue;
    const size_t at = line.find_first_not_of(" \t", name.size());
    // A longer name that begins with the wanted one has some other character here, so its line is
    // passed over. The tabs before the colon in /proc/cpuinfo are skipped above.
    if (at == std::string::npos || line[at] != separator) continue;
    std::string value = line.substr(at + 1);
    // Quotes go wherever they stand, but a blank after the separator stays; atof skips it.
    std::erase(value, '"');
    return value;
  }
  return {};
}

/// 0 for the major part of the version.
int GetOsVersionPart(int part) {
  int parts[2] = {};
  const std::string version = FindValue("/etc/os-release", "VERSION_ID", '=');
  // "22.04" gives 22 and 4. With "12" the minor part keeps its 0, and an empty text leaves both at
  // 0.
  std::sscanf(version.c_str(), "%d.%d", &parts[0], &parts[1]);
  return parts[part];
}

}  // namespace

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
  // Callers pass the position in the table above, so the order of its entries must stay.
  if (index < 0 || index >= int(std::size(kColors))) return false;
  const JOV_Color found(platform::GetSystemColor(kColors[index]));
  color.SetRGB(found.fRed, found.fGreen, found.fBlue);
  return true;
}

bool SysIsDarkMode() { return platform::IsDarkMode(); }

JOV_String SysGetOsName() { return FindValue("/etc/os-release", "NAME", '='); }
int SysGetOsMajorVersion() { return GetOsVersionPart(0); }
int SysGetOsMinorVersion() { return GetOsVersionPart(1); }

JOV_String SysGetHardwareModel() {
  std::string model;
  std::ifstream pc("/sys/devices/virtual/dmi/id/product_name");
  if (!std::getline(pc, model)) {
    std::ifstream board("/proc/device-tree/model");
    // The device tree ends its text with a zero byte instead of a line break; reading up to it
    // keeps it out of the model's name.
    std::getline(board, model, '\0');
  }
  return model;
}

// The library returns 0 when it can't tell the number.
int SysGetProcessorCount() { return std::max(int(std::thread::hardware_concurrency()), 1); }

double SysGetCpuGHz() {
  double kilohertz = 0;
  // This file counts in kilohertz: 3600000 gives 3.6.
  if (std::ifstream("/sys/devices/system/cpu/cpu0/cpufreq/cpuinfo_max_freq") >> kilohertz)
    return kilohertz / 1e6;
  // The first processor's line counts in megahertz: 2400 gives 2.4. Without such a line atof makes
  // 0 of the empty text.
  return std::atof(FindValue("/proc/cpuinfo", "cpu MHz", ':').c_str()) / 1e3;
}

long SysGetPhysicalMemoryMB() {
  // The product is made in 64 bits before the shift divides it by 2 to the 20th: 4194304 pages of
  // 4096 bytes give 16384.
  return long(int64_t(sysconf(_SC_PHYS_PAGES)) * sysconf(_SC_PAGESIZE) >> 20);
}

bool SysVolume::GetSizes(int64_t& total, int64_t& free) const {
  std::error_code error;
  const auto space = std::filesystem::space(m_sFolder, error);
  if (error) return false;
  total = int64_t(space.capacity);
  // What an ordinary user may still fill, which can be less than all the free blocks of the disk.
  free = int64_t(space.available);
  return true;
}

bool SysVolume::GetSizeGB(double& total, double& free) const {
  constexpr double kGB = 1 << 30;
  int64_t totalBytes, freeBytes;
  if (!GetSizes(totalBytes, freeBytes)) return false;
  total = double(totalBytes) / kGB;
  free = double(freeBytes) / kGB;
  return true;
}

std::vector<SysVolume> SysListVolumes() {
  std::vector<SysVolume> volumes;
  for (auto& [name, folder] : platform::Volumes()) volumes.emplace_back(name, folder);
  return volumes;
}

bool SysOpenFileWithDefaultApp(const JOV_Path& path) {
  return platform::OpenWithDefaultApp(path.GetPathText());
}

void SysTerminateSoon() { platform::Application::QuitSoon(); }
