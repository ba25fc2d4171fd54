#include "cutting/ui/run/machine_windows.h"

#include <ranges>

const MachineWindow* FindMachineWindow(long code, const JOV_VektCutter& cutter) {
  for (const MachineWindow& row : std::views::reverse(MachineWindowRow::GetAll()))
    if (row.code == code && row.offered(cutter)) return &row;
  return nullptr;
}
