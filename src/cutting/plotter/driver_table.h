#pragma once

#include "cutting/plotter/hpgl_device.h"
#include "foundation/table_row.h"

/// What drives the machines whose profile names it, and the dialect if they speak one. The row
/// stands in the driver's own file:
///
///     const DriverRow kRow({Driver::kSkyCut, Make<JOV_VektDeviceSkyCut>, SkyCut});
///
/// Machines that differ in nothing but their dialect are rows of dialect.cpp.
struct MachineDriver {
  Driver driver;
  std::function<std::unique_ptr<JOV_VektDevice>(const JOV_VektCutter&)> make =
      Make<JOV_VektDeviceHpgl>;
  Dialect (*dialect)(const JOV_VektCutter& cutter) = nullptr;
};
using DriverRow = TableRow<MachineDriver, &MachineDriver::driver>;
