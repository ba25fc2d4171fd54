#pragma once

#include <cstdint>
#include <vector>

#include "foundation/rect.h"
#include "foundation/string.h"

class JOV_Color;
class JOV_Path;

/// What the program asks of the machine and its desktop. Where there is no answer, it is 0, false
/// or empty.

/// The primary screen in logical pixels, y down, whole or without panels and docks.
JOV_Rect<long> SysGetScreenFrame();
JOV_Rect<long> SysGetScreenWorkArea();

/// False, leaving the colour, for an index outside 0 to 7: text, selected text, text background,
/// selected text background, label, selected menu text, control, control background.
bool SysGetSystemColor(int index, JOV_Color& color);
bool SysIsDarkMode();

JOV_String SysGetOsName();
int SysGetOsMajorVersion();
int SysGetOsMinorVersion();
JOV_String SysGetHardwareModel();
int SysGetProcessorCount();
double SysGetCpuGHz();
long SysGetPhysicalMemoryMB();

/// A disk, or a folder of the network that is used like one.
class SysVolume {
 public:
  SysVolume(JOV_String name, std::string folder)
      : m_sName(std::move(name)), m_sFolder(std::move(folder)) {}

  const JOV_String& GetName() const { return m_sName; }
  /// In bytes. False when the disk has gone.
  bool GetSizes(int64_t& total, int64_t& free) const;
  bool GetSizeGB(double& total, double& free) const;

 private:
  JOV_String m_sName;
  std::string m_sFolder;
};
/// Those that hold the user's files, the system's first.
std::vector<SysVolume> SysListVolumes();

/// Asks the desktop's program for this kind of file to open it.
bool SysOpenFileWithDefaultApp(const JOV_Path& path);

/// Ends the program on the next turn of the main loop, unless the user has something to save.
void SysTerminateSoon();
