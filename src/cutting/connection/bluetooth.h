#pragma once

#include <memory>

#include "cutting/connection/transport.h"

/// The paired devices that offer a serial port; their paths are their addresses.
JOV_VektDevicePortList FindBluetoothPorts();

/// The serial port of the device whose address is the path of the port record.
std::unique_ptr<JOV_Device> MakeBluetoothDevice();
