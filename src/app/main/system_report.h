#pragma once

#include <string>

class JOV_VektData;

/// What the maker's support wants to know of this machine, as lines of plain text. It holds no
/// account and no password.
///
/// The program, the system and the settings; on the main thread.
std::string ReportProgram(const JOV_VektData* data);
/// Printers and what is plugged in. It may take some seconds; on any thread.
std::string ReportDevices();
