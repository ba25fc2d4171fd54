#pragma once

#include <memory>

#include "cutting/connection/transport.h"

/// The file at the path of the port record; an old one stays until the new one is whole.
std::unique_ptr<JOV_Device> MakeFileDevice();

/// The print queue of that name, which gets the job raw.
std::unique_ptr<JOV_Device> MakePrinterQueueDevice();
JOV_VektDevicePortList FindPrinterQueues();
