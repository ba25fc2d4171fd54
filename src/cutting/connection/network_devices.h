#pragma once

#include <memory>

#include "cutting/connection/transport.h"

/// Another computer with this program and this machine. The path of the port record is the name
/// under which it announces itself, or "host:port".
std::unique_ptr<JOV_Device> MakePeerDevice(std::string company, std::string model,
                                           std::string password);

/// A machine that is shared as a network printer under the name in the path of the port record.
std::unique_ptr<JOV_Device> MakeAirPrintDevice();
