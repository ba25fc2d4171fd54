/*
 * Gathers facts about the program and the machine into plain text for support. ReportProgram
 * covers version, folders, system and settings, while ReportDevices asks the printing system and
 * looks through the device folders. Each fills a Report of its own and hands it by reference from
 * one section writer to the next, so the order of the calls is the order of the text. Port paths
 * and the answers of the printer commands go through WithoutLogins before they are added.
 */
#include "app/main/system_report.h"

#include <cstdarg>
#include <fstream>

#include "app/main/edition.h"
#include "cutting/connection/usb.h"
#include "cutting/models/user_cutters.h"
#include "foundation/files/path_list.h"
#include "foundation/system.h"
#include "platform/process.h"
#include "workspace/length_fields.h"
#include "workspace/settings/app_settings.h"

namespace {

constexpr int kLongestWait = 3000;  // milliseconds, for each program that is asked

class Report {
 public:
  // The numbers 2 and 3 let the compiler check the arguments against the format; they count the
  // hidden object pointer as 1. Text from outside has to come in through "%s", since a percent
  // sign in the format itself would be read as a placeholder.
  void Line(const char* format, ...) __attribute__((format(printf, 2, 3))) {
    va_list arguments;
    va_start(arguments, format);
    JOV_String line;
    line.FormatList(format, arguments);
    va_end(arguments);
    text += line.Std() + '\n';
  }
  // The leading line break puts an empty line above the heading.
  void Section(const char* name) { Line("\n[%s]", name); }

  // Open to the section writers, which add to it directly where Line would end the line or read
  // the text as a format.
  std::string text;
};

/// What the system tells in a file of one line; empty when it doesn't.
std::string ReadValue(const std::string& folder, const char* name) {
  std::string value;
  // If the file can't be opened, getline fails and the value stays empty, which callers take as
  // "not there".
  std::getline(std::ifstream(folder + '/' + name), value);
  return value;
}

// The ids in sysfs are hexadecimal without a prefix: "046d" becomes 1133. Empty text gives 0.
long ReadHex(const std::string& digits) { return std::strtol(digits.c_str(), nullptr, 16); }

/// The address of a shared printer may begin with a name and a password.
std::string WithoutLogins(std::string text) {
  for (size_t at = 0; (at = text.find("://", at)) != text.npos;) {
    at += 3;
    const size_t end = text.find_first_of("@/ \n", at);
    // An at sign counts only when it comes before a slash, a blank or the end of the line; later
    // ones belong to something else.
    if (end != text.npos && text[end] == '@') text.erase(at, end + 1 - at);
  }
  return text;
}

JOV_PathList List(const char* folder) {
  JOV_PathList entries;
  JOV_Path(folder).GetChildPaths(entries);
  return entries;
}

void WriteSystemSection(Report& report) {
  report.Section("SYSTEM");
  report.Line("System: %s; %d;%d", SysGetOsName().GetString(), SysGetOsMajorVersion(),
              SysGetOsMinorVersion());
  // The pointer size tells how this program was built, not what the system could run.
  report.Line("%s\nVEKT_32", sizeof(void*) == 8 ? "64b" : "32b");
  report.Line("HW: %f Ghz\nCPU: %s", SysGetCpuGHz(), SysGetHardwareModel().GetString());
  report.Line("Processors: %d\nRAM: %ld MB", SysGetProcessorCount(), SysGetPhysicalMemoryMB());
  JOV_Path temporary;
  temporary.SetTempFilePath("vekttemp", true);
  report.Line("Temp: %s", temporary.GetDirectory().c_str());

  report.Section("HOST");
  // If the file can't be read, the loop doesn't run and the section has only its heading.
  std::ifstream hosts("/etc/hosts");
  for (std::string line; std::getline(hosts, line);)
    if (!line.starts_with('#')) report.Line("%s", line.c_str());

  report.Section("SCREEN");
  const JOV_Rect<long> screen = SysGetScreenWorkArea();
  report.Line("Screen: %ld, %ld (%ldx%ld)", screen.left, screen.top, screen.Width(),
              screen.Height());

  report.Section("DRIVE");
  const std::vector<SysVolume> volumes = SysListVolumes();
  report.Line("Total volumes: %zu", volumes.size());
  // A volume that doesn't tell its size is left out but keeps its number, so the numbers may have
  // gaps. The letter is counted from the index and starts over after Z: index 26 is A again.
  for (size_t i = 0; i < volumes.size(); ++i)
    if (double total = 0, free = 0; volumes[i].GetSizeGB(total, free))
      report.Line("%zu: %c; (%f, %f), %s", i, char('A' + i % 26), free, total,
                  volumes[i].GetName().GetString());
}

void WriteConnection(Report& report, const JOV_VektCutterSettings& settings) {
  // Indexed by the connection type, so the order has to follow that enumeration. A type without a
  // name, such as index 9, writes no line.
  constexpr const char* kNames[kConnectionTypeCount] = {
      "USB",      "Serial", "BT",   "Parallel", "Printer",         "Local",
      "AirPrint", "TCPIP",  "BTLE", nullptr,    "SAGA ARMS Server"};
  // As an unsigned number a negative type becomes huge, and the range check below catches it too.
  const auto type = size_t(settings.m_nConnectionType);
  if (type >= std::size(kNames) || !kNames[type]) return;
  const JOV_VektDevicePort& port = settings.GetConnectionPort();
  report.Line("%s: %ld; %s; %s", kNames[type], long(port.nNumber), port.sName.GetString(),
              WithoutLogins(port.sPath.Std()).c_str());
}

// The data may be null; then only the line with the material size is missing.
void WritePrefsSection(Report& report, const JOV_VektData* data) {
  const JOV_VektAppSettings& settings = JOV_VektAppSettings::Get();
  report.Section("PREFS");
  report.Line("units: %s", GetUnitName(DocumentUnits(settings.last_mat_units)));
  for (const auto& [name, window] :
       {std::pair("work", settings.mainWindow), {"lib", settings.shapesWindow}})
    report.Line("%s: %ld,%ld, %ldx%ld", name, window.left, window.top, window.Width(),
                window.Height());
  report.Line("outline: %d\nwork alpha: %d", settings.outlines_only, settings.workspace_alpha_fill);
  report.Line("ratio: %d\nratio transform: %d", settings.keep_proportions_by_default,
              settings.keep_proportions_free_transform);
  report.Line("cut color: %s", settings.cutcolor_j ? "sep" : "single");
  report.Line("cut color: %s", settings.cutcolor_c ? "stroke" : "fill");
  report.Line("material preset: %d", settings.cutmpreset);
  report.Line("cut material: %s", settings.cutmpreset_j ? "sep" : "single");
  report.Line("tiles: %d", settings.cuttiles);

  report.Section("DATA");
  const JOV_VektCutter* cutter = GetUserCutters().GetCurrent();
  // Without a current cutter the section ends here, and the material line is left out as well,
  // even if there is data.
  if (!cutter) return report.Line("CUTTER: NA");
  report.Line("CUTTER: %s, %s", cutter->GetCompanyName().GetString(),
              cutter->GetModelName().GetString());
  WriteConnection(report, cutter->GetSettings());
  if (data)
    report.Line("MAT: %f x %f, %s", data->GetMatSize().x, data->GetMatSize().y,
                data->GetOrientation() == JOV_VektData::kHorizontal ? "H" : "V");
}

void WriteUsbPrintSection(Report& report) {
  report.Section("USBPRINT");
  // The programs run one after the other, so their waits add up, to about 6 seconds at worst. One
  // that gives no answer leaves only empty lines.
  for (const auto& answer :
       {platform::RunProcess("lpinfo", {"-h", "127.0.0.1:631", "-v"}, kLongestWait),
        platform::RunProcess("lpstat", {"-p", "-d"}, kLongestWait)})
    report.Line("\n%s", answer ? WithoutLogins(answer->output).c_str() : "");
}

void WriteMacUsbSection(Report& report) {
  report.Section("MAC USB");
  report.text += "\nDev: ";
  for (const JOV_Path& device : List("/dev")) report.Line("%s", device.GetFileName().c_str());
  // Added as it is and not through Line, so a percent sign in a device's name does no harm.
  report.text += DescribeUsbDevices();
}

void WriteMacUsbIoSection(Report& report) {
  constexpr int kDeepest = 4;  // from a port up to the device that has it
  report.Section("MAC USB IO");
  for (const JOV_Path& port : List("/sys/class/tty")) {
    std::string device = port.GetPathText() + "/device";
    // Virtual terminals have no device behind them and are passed over.
    if (!JOV_Path(device).FolderExists()) continue;
    report.Line("Dev: /dev/%s", port.GetFileName().c_str());
    // The "device" entry is a link into the device tree, so each "/.." climbs from its target. For
    // a ttyUSB port the first step typically reaches the USB interface, and the second the device
    // that has idVendor.
    for (int i = 0; i < kDeepest && ReadValue(device, "idVendor").empty(); ++i) device += "/..";
    // The loop ends after four steps without looking at the last folder, so it is tested once
    // more. A port that isn't on USB keeps its "Dev" line and gets no product.
    if (ReadValue(device, "idVendor").empty()) continue;
    report.Line("Product: %s\nvid: %ld\npid: %ld", ReadValue(device, "product").c_str(),
                ReadHex(ReadValue(device, "idVendor")), ReadHex(ReadValue(device, "idProduct")));
  }
}

}  // namespace

std::string ReportProgram(const JOV_VektData* data) {
  Report report;
  report.Line("VEKT: %d;%d", kVersionMajor, kVersionMinor);
  report.Line("[App]: %s", platform::GetFolder(platform::Folder::kApplication).c_str());
  report.Line("[Desktop] %s", platform::GetFolder(platform::Folder::kDesktop).c_str());
  WriteSystemSection(report);
  WritePrefsSection(report, data);
  return report.text;
}

// Reads neither settings nor document and shares no state with ReportProgram.
std::string ReportDevices() {
  Report report;
  report.Section("FTDI");
  report.Section("COM");
  WriteUsbPrintSection(report);
  WriteMacUsbSection(report);
  WriteMacUsbIoSection(report);
  return report.text;
}
