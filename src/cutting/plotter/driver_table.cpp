/*
 * Finds the row of the driver that a cutter's profile names, and has it make the device or the
 * dialect.
 */
#include "cutting/plotter/driver_table.h"

std::unique_ptr<JOV_VektDevice> CreateDevice(const JOV_VektCutter& cutter) {
  const MachineDriver* row = DriverRow::Find(cutter.GetProfile().driver);
  return row ? row->make(cutter) : nullptr;
}

Dialect GetDialect(const JOV_VektCutter& cutter) {
  const MachineDriver* row = DriverRow::Find(cutter.GetProfile().driver);
  // An unknown driver and a row without a dialect both get the defaults.
  return row && row->dialect ? row->dialect(cutter) : Dialect();
}
